#include "app/values/dictionary.h"

#include "app/Dictionaries/dictionaries.h"
#include "app/values/text.h"

namespace app {

std::string _Word(const std::string& text) {
    const auto found = _Dictionary.find(text);
    return found == _Dictionary.end() ? text : found->second;
}

std::string captioned(const std::string& caption, const std::string& value) {
    const std::string wide_colon = "：";
    const bool has_colon = caption.ends_with(":") || caption.ends_with(wide_colon);
    const std::string begin = has_colon ? caption : caption + _Word(":");
    return begin + (begin.ends_with(wide_colon) ? "" : " ") + value;
}

// Hebrew's table has the older code.
static std::string table_code(const std::string& language_code) {
    const std::string code = _Ucase(_Left(language_code, 2));
    return code == "HE" ? "IW" : code;
}

bool runs_leftwards(const std::string& language_code) {
    const std::string code = table_code(language_code);
    return code == "AR" || code == "FA" || code == "IW";
}

void load_dictionary(const std::string& language_code) {
    static const std::unordered_map<std::string, void (*)()> tables = {
        {"EN", _Set_Dictionary_EN}, {"AR", _Set_Dictionary_AR}, {"DE", _Set_Dictionary_DE},
        {"EL", _Set_Dictionary_EL}, {"ES", _Set_Dictionary_ES}, {"FA", _Set_Dictionary_FA},
        {"FR", _Set_Dictionary_FR}, {"HI", _Set_Dictionary_HI}, {"HT", _Set_Dictionary_HT},
        {"IT", _Set_Dictionary_IT}, {"IW", _Set_Dictionary_IW}, {"JA", _Set_Dictionary_JA},
        {"KO", _Set_Dictionary_KO}, {"PL", _Set_Dictionary_PL}, {"PT", _Set_Dictionary_PT},
        {"RU", _Set_Dictionary_RU}, {"SW", _Set_Dictionary_SW}, {"TH", _Set_Dictionary_TH},
        {"TR", _Set_Dictionary_TR}, {"TT", _Set_Dictionary_TT}, {"UK", _Set_Dictionary_UK},
        {"UZ", _Set_Dictionary_UZ}, {"VI", _Set_Dictionary_VI}, {"ZH", _Set_Dictionary_ZH},
    };
    _Dictionary.clear();
    const auto table = tables.find(table_code(language_code));
    table == tables.end() ? _Set_Dictionary_EN() : table->second();
}

void add_words(std::initializer_list<Translation> words) {
    _Dictionary.reserve(_Dictionary.size() + words.size());
    for (const auto& [english, translated] : words) _Dictionary[english] = translated;
}

}  // namespace app
