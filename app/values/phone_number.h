#pragma once
#include <string>

namespace app {

// A phone number as it is stored and called, however it was typed: digits behind a "+", with the country code
// that it lacks. One of less than `shortest_number` characters is none, and gets no code.
std::string full_number(const std::string& typed);
constexpr double shortest_number = 10;

// The digits that were typed, behind the "+" that may stand before them.
std::string plain_number(const std::string& typed);

// Much of the world dials and writes "00" for the "+"; no country's code begins with a zero.
std::string without_dialled_plus(const std::string& digits);

}  // namespace app
