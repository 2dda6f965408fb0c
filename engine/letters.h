#pragma once
#include <string>

// Letters of every alphabet, as people read and type them.
namespace engine {

std::string in_capitals(const std::string& text);
std::string in_small_letters(const std::string& text);
// For comparing and sorting names: small letters without accents.
std::string plain_letters(const std::string& text);

}  // namespace engine
