#pragma once
#include <ostream>

namespace tests {

// What somebody in the network does with a request for the server.
enum class Stranger {
    sign_in_page,  // a hotel's, with status 200 and a button "OK"; the server hears nothing
    error_page,    // a proxy's, also with status 200
    half_answer,   // the server does it, but its answer breaks off in the middle
    cut_answer,    // the same, and nothing has told how long the answer is
    trickle,       // the answer comes whole, in drops
    silence,       // nobody answers, until the phone gives up
    repeat,        // the server is asked twice, and its second answer comes
    refusal        // an answer as of the server, which hears nothing: it could not do it this time
};
struct NamedStranger {
    const char* name;
    Stranger stranger;
};
inline constexpr NamedStranger all_strangers[] = {
    {"SignInPage", Stranger::sign_in_page},
    {"ErrorPage", Stranger::error_page},
    {"HalfAnswer", Stranger::half_answer},
    {"Trickle", Stranger::trickle},
    {"Silence", Stranger::silence},
    {"Repeat", Stranger::repeat},
};
inline void PrintTo(const NamedStranger& named, std::ostream* out) { *out << named.name; }

}  // namespace tests
