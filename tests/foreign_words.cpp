/*
 * Gives each text of the loaded dictionary a number that leads to a stored original, and finds
 * such texts again inside longer strings. mark() fills that list and has to run before anything is
 * read back. in_english() and original() call each other, because a value filled into a text may
 * be a marked text itself.
 */
#include "tests/foreign_words.h"

#include <cstdlib>
#include <map>
#include <regex>
#include <utility>
#include <vector>

#include "app/display/tabbar.h"
#include "app/values/dictionary.h"
#include "app/values/text.h"

namespace foreign_words {
namespace {

// None of them shows. A text stands between the first two, and so does each of its values between its own
// two.
const std::string begin = "\u2063", end = "\u2064", value_begins = "\u206A", value_ends = "\u206B",
                  signs[] = {"\u2061", "\u2062"};
// Tells 0 to 4095 apart; a higher number would lose its upper bits and lead to another text.
constexpr size_t bits = 12;
const size_t number_length = bits * signs[0].size();

std::vector<std::string> english;

// The lowest bit comes first: 5 gives signs 1, 0, 1 and then nine times 0.
std::string sign(size_t number) {
    std::string text;
    for (size_t bit = 0; bit < bits; ++bit) text += signs[number >> bit & 1];
    return text;
}

size_t read_number(const std::string& text, size_t at) {
    size_t number = 0;
    for (size_t bit = 0; bit < bits; ++bit)
        number |= size_t(text.compare(at + bit * signs[1].size(), signs[1].size(), signs[1]) == 0) << bit;
    return number;
}

// "{price}" and the like, with a number for each that is the same in all languages.
std::map<std::string, size_t> places_in(const std::string& text) {
    static const std::regex place(R"(\{[a-z]+\})");
    std::map<std::string, size_t> places;
    for (std::sregex_iterator at(text.begin(), text.end(), place), none; at != none; ++at) places[at->str()];
    // The map is sorted by name, so word order doesn't matter: "{to} {from}" and "{from} {to}"
    // both give from 0 and to 1.
    size_t number = 0;
    for (auto& [name, own_number] : places) own_number = number++;
    return places;
}

// captioned() looks for a colon at the end of a caption, so that has to stay there.
std::string take_colon(std::string& text) {
    for (const std::string colon : {":", "："}) {
        if (!text.ends_with(colon) || text == colon) continue;
        text.resize(text.size() - colon.size());
        return colon;
    }
    return "";
}

// The colon goes behind the end sign and out of the stored original: "Nombre:" for "Name:" is kept
// as "Name", and its own colon follows the signs.
std::string marked(std::string text, std::string original) {
    const std::string colon = original.ends_with(":") ? take_colon(text) : "";
    if (!colon.empty()) take_colon(original);
    // The place stays between its signs, so that whatever is filled in for it can be found by
    // number.
    for (const auto& [place, number] : places_in(text))
        text = app::replace_plain(text, place, value_begins + sign(number) + place + value_ends);
    english.push_back(original);
    return begin + sign(english.size() - 1) + text + end + colon;
}

// Where what begins at `at` ends: others may stand in it.
size_t end_of(const std::string& text, size_t at, const std::string& opening, const std::string& closing) {
    for (int depth = 0; at < text.size(); ++at) {
        if (text.compare(at, opening.size(), opening) == 0) ++depth;
        if (text.compare(at, closing.size(), closing) == 0 && --depth == 0) return at;
    }
    return text.npos;
}

// Expects a text without its outer signs, so that it begins with the number.
std::string original(const std::string& text) {
    std::string sentence = english.at(read_number(text, 0));
    const auto places = places_in(sentence);
    for (size_t at = 0; (at = text.find(value_begins, at)) != text.npos;) {
        const size_t until = end_of(text, at, value_begins, value_ends), from = at + value_begins.size();
        if (until == text.npos) break;
        const size_t number = read_number(text, from), value = from + number_length;
        for (const auto& [place, own_number] : places)
            if (own_number == number)
                sentence = app::replace_plain(sentence, place, in_english(text.substr(value, until - value)));
        // Goes on behind values nested in this one: they belong to an inner text, which
        // in_english() has already turned back.
        at = until;
    }
    return sentence;
}

}  // namespace

void mark() {
    auto words = std::exchange(app::_Dictionary, {});
    app::load_dictionary("en");
    const auto shown = std::exchange(app::_Dictionary, {});
    const auto in_english = [&](const std::string& key) { return shown.contains(key) ? shown.at(key) : key; };
    if (words == shown) {  // English lists none but its exceptions
        // The Spanish list lends its keys, as English alone would leave most texts without signs.
        app::load_dictionary("es");
        words = std::exchange(app::_Dictionary, {});
        for (auto& [key, text] : words) text = in_english(key);
    }
    const char *foreign = std::getenv("JOURNEY_LANGUAGE"), *language = std::getenv("PHONE_LANGUAGE");
    const bool is_of_journey = language && language == std::string(foreign ? foreign : "en");
    // In the journey's language the original is English; otherwise the text is its own original
    // and reads back in the phone's language.
    for (auto& [key, text] : words) text = marked(text, is_of_journey ? in_english(key) : text);
    app::_Dictionary = std::move(words);
    for (std::string& tab : app::tabbar_opciones)  // translated before
        for (const char* word : {"Home", "Business", "Favorite", "Wallet", "Profile"})
            if (app::_Word(word).ends_with(tab + end)) tab = app::_Word(word);
}

std::string in_english(std::string text) {
    for (size_t at = 0; (at = text.find(begin, at)) != text.npos;) {
        const size_t until = end_of(text, at, begin, end), from = at + begin.size();
        if (until == text.npos || until < from + number_length) return text;  // a piece of one
        const std::string sentence = original(text.substr(from, until - from));
        text.replace(at, until + end.size() - at, sentence);
        at += sentence.size();
    }
    // A full-width colon may have stayed outside the signs, where no original replaces it.
    return app::replace_plain(text, "：", ": ");
}

// The numbers go too, being made of signs; the words stay in their language.
std::string without_signs(std::string text) {
    for (const std::string& none : {begin, end, value_begins, value_ends, signs[0], signs[1]})
        text = app::replace_plain(text, none, "");
    return text;
}

// Looks for the opening sign alone, so a piece cut off behind it doesn't count.
bool has_signs(const std::string& text) { return text.find(begin) != text.npos; }

}  // namespace foreign_words
