#pragma once
#include <initializer_list>

// One table a language, in _Dictionary_<CODE>.cpp. The build lists these files as LANGUAGE(CODE), one a line.
namespace app {

#define LANGUAGE(code) void _Set_Dictionary_##code();
#include "languages.inc"
#undef LANGUAGE

// Its constructor keeps the tables of all languages out of the data, in which the system would have to put
// every pointer right whenever the app starts.
struct Translation {
    Translation(const char* in_english, const char* in_language)
        : english(in_english), translated(in_language) {}
    const char* english;
    const char* translated;
};

// Adds to the dictionary; a text that is there already gets the new translation.
void add_words(std::initializer_list<Translation> words);

}  // namespace app
