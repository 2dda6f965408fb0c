#pragma once
#include <string>

// What an answer of plain text looks like. One that doesn't is no answer of the server, whatever its status
// says: on the way stand hotels with sign-in pages, and proxies with errors. Most endpoints may answer in any
// words, so that only a page is none of theirs. A response variable names the form of its answers where it is
// narrower:
//
//     static Response Resp_Coins{"Resp_Coins", answers::number};
namespace app {

using AnswerForm = bool (*)(const std::string& text);

namespace answers {
bool any(const std::string&);       // a page, too: where only its arrival counts, or a text somewhere in it
bool no_page(const std::string&);   // whatever the endpoint says, but no web page
bool words(const std::string&);     // the same, and it does say something
bool no_error(const std::string&);  // whatever it says, but "ERR" or "error ...": then it has done nothing
bool done(const std::string&);      // of what changes something: neither that nor a page
bool number(const std::string&);    // a whole one
bool json(const std::string&);      // an object or a list
}  // namespace answers

}  // namespace app
