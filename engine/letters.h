#pragma once
#include <string>

// Letters of every alphabet, as people read and type them.
namespace engine {

std::string in_capitals(const std::string& text);
std::string in_small_letters(const std::string& text);
// For comparing and sorting names: small letters without accents.
std::string plain_letters(const std::string& text);
// Digits, and what people write in and beside a number, as ASCII has them: "−٣٤٫٥ €" is "-34.5 $".
std::string plain_figures(const std::string& text);

}  // namespace engine
