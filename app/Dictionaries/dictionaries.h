#pragma once
#include <initializer_list>

// One table a language, in _Dictionary_<CODE>.cpp. The build lists these files as LANGUAGE(CODE), one a line.
namespace app {

#define LANGUAGE(code) void _Set_Dictionary_##code();
#include "languages.inc"
#undef LANGUAGE

struct Translation {
    const char* english;
    const char* translated;
};

// Adds to the dictionary; a text that is there already gets the new translation.
void add_words(std::initializer_list<Translation> words);

}  // namespace app
