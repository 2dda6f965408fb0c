/*
 * Checks whether the text of an answer has the form that its reader expects, mostly by how it
 * begins.
 */
#include "app/values/answer_form.h"

#include <algorithm>
#include <cctype>

#include "app/values/json.h"
#include "app/values/text.h"

namespace app::answers {

bool any(const std::string&) { return true; }

bool no_page(const std::string& text) { return !text.starts_with('<'); }

bool words(const std::string& text) { return !text.empty() && no_page(text); }

// By the first word that people read; markup may stand before it.
bool no_error(const std::string& text) {
    size_t at = 0;
    // Passes over blanks, a byte order mark and whole tags: in "<b> Error" it stops at the E. A
    // tag that never closes takes the rest of the text with it, which then counts as no error.
    while ((at = text.find_first_not_of(" \t\r\n\xEF\xBB\xBF", at)) != text.npos && text[at] == '<')
        at = std::min(text.find('>', at), text.size() - 1) + 1;
    return at == text.npos || _Lcase(text.substr(at, 3)) != "err";
}

bool done(const std::string& text) { return no_page(text) && no_error(text); }

bool number(const std::string& text) {
    return !text.empty() &&
           std::all_of(text.begin(), text.end(), [](unsigned char c) { return std::isdigit(c) || c == '-'; });
}

bool json(const std::string& text) {
    // The look at the first character refuses a bare value such as 12 before any parsing.
    return (text.starts_with('{') || text.starts_with('[')) && !_Json_to_Array(text).missing();
}

}  // namespace app::answers
