#pragma once
#include <string>

#include "server/web.h"

// The platform's server belongs to somebody else; the local one only stands in for it. Here it talks as the
// other one may: it ends its lines, says more than is read and says it in other words, stores names with
// their markers, hears only what every version of the app has ever asked, and lacks what only the local
// server has.
//
//     SERVER_VOICE=other ./test -R Journey
namespace tests {

bool speaks_with_other_voice();
// A text as such a server keeps it: with markers in place of some letters and signs.
std::string with_markers(std::string text);
void hear_as_others(server::Request&);
void answer_as_others(const server::Request&, server::Response&);

}  // namespace tests
