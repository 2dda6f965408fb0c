#include "app/values/dictionary.h"

#include "app/Dictionaries/dictionaries.h"
#include "app/values/text.h"

namespace app {

std::string _Word(const std::string& text) {
    const auto found = _Dictionary.find(text);
    return found == _Dictionary.end() ? text : found->second;
}

void load_dictionary(const std::string& language_code) {
    static const std::unordered_map<std::string, void (*)()> tables = {
        {"EN", _Set_Dictionary_EN},
    };
    _Dictionary.clear();
    std::string code = _Ucase(_Left(language_code, 2));
    if (code == "HE") code = "IW";  // Hebrew's table has the older code
    const auto table = tables.find(code);
    if (table != tables.end()) table->second();
}

void add_words(std::initializer_list<Translation> words) {
    _Dictionary.reserve(_Dictionary.size() + words.size());
    for (const auto& [english, translated] : words) _Dictionary[english] = translated;
}

}  // namespace app
