#include "app/values/answer_form.h"

#include <algorithm>
#include <cctype>

#include "app/values/json.h"
#include "app/values/text.h"

namespace app::answers {

static char first_letter(const std::string& text) {
    const size_t first = text.find_first_not_of(" \t\r\n\xEF\xBB\xBF");
    return first == text.npos ? '\0' : text[first];
}

static bool has_only(const std::string& text, bool (*fits)(unsigned char)) {
    const std::string inner = _Trim(text);
    return std::all_of(inner.begin(), inner.end(), fits);
}

bool no_page(const std::string& text) { return first_letter(text) != '<'; }

bool word(const std::string& text) {
    return has_only(text, [](unsigned char c) { return std::isalnum(c) || c == '_' || c == '-'; });
}

bool number(const std::string& text) {
    return first_letter(text) != '\0' &&
           has_only(text, [](unsigned char c) { return std::isdigit(c) || c == '-'; });
}

bool row(const std::string& text) { return no_page(text) && text.find('|') != text.npos; }

bool json(const std::string& text) {
    const char first = first_letter(text);
    return (first == '{' || first == '[') && !_Json_to_Array(text).missing();
}

}  // namespace app::answers
