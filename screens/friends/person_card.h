#pragma once
#include <string>

#include "app/display/objects.h"

namespace app {

// A row of a list of people: a card with name and number. `mark_width` keeps room at its left for a picture
// or control, which goes into the card that is returned, at half its height.
Object person_card(const std::string& name, const std::string& number, double mark_width = 0);
constexpr double person_row_height = 76, person_card_height = person_row_height - 12;

}  // namespace app
