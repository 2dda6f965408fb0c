#include "app/language.h"

#include <cctype>
#include <cstdlib>

namespace app {

std::string _System_Language_Code() {
    for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
        const char* locale = std::getenv(name);
        if (!locale || !std::isalpha(static_cast<unsigned char>(locale[0]))) continue;
        const std::string code(locale, 2);
        return code == "C." || code == "PO" || locale[1] == '\0' ? "en" : code;
    }
    return "en";
}

}  // namespace app
