#pragma once
#include <string>
#include <unordered_map>
#include <vector>

namespace app {

// The device language's translations, by the English text exactly as the screens write it.
inline std::unordered_map<std::string, std::string> _Dictionary;

// The translation of an English text, or the text itself. `tools/words` lists what the tables lack.
std::string _Word(const std::string& text);

// A sentence with values in it, where each language wants them: "{price}" stands for that of "price".
struct Inserted {
    std::string name, value;
};
std::string _Word(const std::string& text, const std::vector<Inserted>& values);

// "Passenger: Ana", with the colon that the language has: French puts a blank before it, and the wide one of
// Chinese and Japanese needs none behind it. A caption may bring its colon along.
std::string captioned(const std::string& caption, const std::string& value);

// Fills the dictionary for a language code such as "es" or "pt-BR"; without a table for it texts show in
// English. Called once, before the window opens.
void load_dictionary(const std::string& language_code);

bool runs_leftwards();  // its screens begin at the right

}  // namespace app
