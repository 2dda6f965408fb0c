#pragma once
#include <initializer_list>

// One table a language, in _Dictionary_<CODE>.cpp. A new one is declared here and listed in
// load_dictionary().
namespace app {

void _Set_Dictionary_EN();

struct Translation {
    const char* english;
    const char* translated;
};

// Adds to the dictionary; a text that is there already gets the new translation.
void add_words(std::initializer_list<Translation> words);

}  // namespace app
