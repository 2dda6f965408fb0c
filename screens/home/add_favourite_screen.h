#pragma once
#include <string>
#include "app/display/screens.h"

// The favourites of a user: items of the stores, and the businesses that sell them.
namespace app {

// Lets the user add an item, or its business, to his favourites, or take out there what is one already. A
// guest is asked to sign in.
void change_favourites(const std::string& item, bool is_favourite);  // goes to screens::add_favourite

}  // namespace app
