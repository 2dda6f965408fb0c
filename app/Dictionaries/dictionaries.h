#pragma once
#include <initializer_list>

// One table a language, in _Dictionary_<CODE>.cpp. A new one is declared here and listed in
// load_dictionary().
namespace app {

void _Set_Dictionary_EN();
void _Set_Dictionary_AR();
void _Set_Dictionary_DE();
void _Set_Dictionary_EL();
void _Set_Dictionary_ES();
void _Set_Dictionary_FA();
void _Set_Dictionary_FR();
void _Set_Dictionary_HI();
void _Set_Dictionary_HT();
void _Set_Dictionary_IT();
void _Set_Dictionary_IW();
void _Set_Dictionary_JA();
void _Set_Dictionary_KO();
void _Set_Dictionary_PL();
void _Set_Dictionary_PT();
void _Set_Dictionary_RU();
void _Set_Dictionary_SW();
void _Set_Dictionary_TH();
void _Set_Dictionary_TR();
void _Set_Dictionary_TT();
void _Set_Dictionary_UK();
void _Set_Dictionary_UZ();
void _Set_Dictionary_VI();
void _Set_Dictionary_ZH();

struct Translation {
    const char* english;
    const char* translated;
};

// Adds to the dictionary; a text that is there already gets the new translation.
void add_words(std::initializer_list<Translation> words);

}  // namespace app
