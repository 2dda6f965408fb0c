/*
 * Translates texts through the shared table _Dictionary, which has the English text as its key,
 * and builds sentences from the results. load_dictionary() has to fill the table before texts are
 * shown; what has no entry comes out as it went in. The direction of writing isn't stored but read
 * off the loaded table, so it changes with the language.
 */
#include "app/values/dictionary.h"

#include <algorithm>

#include "app/Dictionaries/dictionaries.h"
#include "app/values/text.h"
#include "engine/make.h"

namespace app {

std::string _Word(const std::string& text) {
    const auto found = _Dictionary.find(text);
    return found == _Dictionary.end() ? text : found->second;
}

// An Arabic name at its beginning would turn the whole sentence around.
static std::string in_our_direction(const std::string& sentence) {
    constexpr const char* runs_rightwards = "\u200E";
    const bool is_turned = !runs_leftwards() && engine::where_it_begins(sentence) == engine::Align::right;
    return is_turned ? runs_rightwards + sentence : sentence;
}

// In one pass: a value with braces in it stays as it is.
std::string _Word(const std::string& text, const std::vector<Inserted>& values) {
    std::string sentence = _Word(text);
    for (size_t at = 0; (at = sentence.find('{', at)) != sentence.npos;) {
        const auto stands_here = [&](const Inserted& inserted) {
            return sentence.compare(at, inserted.name.size() + 2, "{" + inserted.name + "}") == 0;
        };
        const auto inserted = std::find_if(values.begin(), values.end(), stands_here);
        if (inserted == values.end()) {
            // A brace that begins none of the given names stays in the sentence, and the search
            // goes on behind it.
            ++at;
            continue;
        }
        sentence.replace(at, inserted->name.size() + 2, inserted->value);
        // Continues behind the value: with a = "{b}" and b = "x", "{a} {b}" becomes "{b} x".
        at += inserted->value.size();
    }
    return in_our_direction(sentence);
}

std::string captioned(const std::string& caption, const std::string& value) {
    const std::string wide_colon = "：";
    const bool has_colon = caption.ends_with(":") || caption.ends_with(wide_colon);
    const std::string begin = has_colon ? caption : caption + _Word(":");
    // The wide colon of Chinese and Japanese type brings its own space, so no blank follows it.
    return begin + (begin.ends_with(wide_colon) ? "" : " ") + value;
}

// Hebrew's table has the older code.
static std::string table_code(const std::string& language_code) {
    // Drops the region: "he-IL" gives "HE" and "en_US" gives "EN". A code without a separator is
    // taken whole.
    const std::string code = _Ucase(language_code.substr(0, language_code.find_first_of("-_")));
    return code == "HE" ? "IW" : code;
}

bool runs_leftwards() {
    const std::string word = _Word("Home");
    // Strings compare by unsigned bytes, which in UTF-8 keeps the order of the code points, so the
    // first letter decides.
    return word >= "\u0590" && word < "\u0900";  // Hebrew, Arabic and their neighbours
}

void load_dictionary(const std::string& language_code) {
    static const std::unordered_map<std::string, void (*)()> tables = {
#define LANGUAGE(code) {#code, _Set_Dictionary_##code},
#include "languages.inc"
#undef LANGUAGE
    };
    // Emptied first, so that a word the new table lacks shows in English and not in the language
    // before.
    _Dictionary.clear();
    const auto table = tables.find(table_code(language_code));
    // A language without a table gets English.
    table == tables.end() ? _Set_Dictionary_EN() : table->second();
}

void add_words(std::initializer_list<Translation> words) {
    _Dictionary.reserve(_Dictionary.size() + words.size());
    // A text that is already there takes the new translation.
    for (const auto& [english, translated] : words) _Dictionary[english] = translated;
}

}  // namespace app
