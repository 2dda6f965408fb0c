#pragma once
#include <string>

// What an answer of plain text looks like. One that doesn't is no answer of the server, whatever its status
// says: on the way stand hotels with sign-in pages, and proxies with errors. A response variable names the
// form of its answers:
//
//     static Response Resp_Coins{"Resp_Coins", answers::number};
namespace app {

using AnswerForm = bool (*)(const std::string& text);

namespace answers {
bool no_page(const std::string&);  // whatever the endpoint says, but no web page
bool word(const std::string&);     // "OK", "GONE", "TAKEN_BY_ANOTHER", "17"; an empty text too
bool number(const std::string&);   // a whole one
bool row(const std::string&);      // fields joined by "|"
bool json(const std::string&);     // an object or a list
}  // namespace answers

}  // namespace app
