#include "app/values/answer_form.h"

#include <algorithm>
#include <cctype>

#include "app/values/json.h"

namespace app::answers {

bool any(const std::string&) { return true; }

bool no_page(const std::string& text) { return !text.starts_with('<'); }

bool words(const std::string& text) { return !text.empty() && no_page(text); }

bool number(const std::string& text) {
    return !text.empty() &&
           std::all_of(text.begin(), text.end(), [](unsigned char c) { return std::isdigit(c) || c == '-'; });
}

bool json(const std::string& text) {
    return (text.starts_with('{') || text.starts_with('[')) && !_Json_to_Array(text).missing();
}

}  // namespace app::answers
