
#include "tests/foreign_words.h"

#include <cstdlib>
#include <utility>
#include <vector>

#include "app/display/tabbar.h"
#include "app/values/dictionary.h"

namespace foreign_words {
namespace {

const std::string begin = "\u2063", signs[] = {"\u2061", "\u2062"};
constexpr size_t bits = 12;

std::vector<std::string> english;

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

}  // namespace

void mark() {
    if (!std::getenv("JOURNEY_LANGUAGE")) return;
    auto words = std::exchange(app::_Dictionary, {});
    app::load_dictionary("en");
    const auto shown = std::exchange(app::_Dictionary, {});
    for (auto& [key, text] : words) {
        text = begin + sign(english.size()) + sign(text.size()) + text;
        english.push_back(shown.contains(key) ? shown.at(key) : key);
    }
    app::_Dictionary = std::move(words);
    for (std::string& tab : app::tabbar_opciones)  // translated before
        for (const char* word : {"Home", "Business", "Favorite", "Wallet", "Profile"})
            if (app::_Word(word).ends_with(tab)) tab = app::_Word(word);
}

std::string in_english(std::string text) {
    const size_t length = bits * signs[0].size();
    for (size_t at; (at = text.find(begin)) != text.npos && text.size() >= at + begin.size() + 2 * length;) {
        const size_t word = at + begin.size();
        const std::string& original = english.at(read_number(text, word));
        text.replace(at, begin.size() + 2 * length + read_number(text, word + length), original);
    }
    return text;
}

}  // namespace foreign_words
