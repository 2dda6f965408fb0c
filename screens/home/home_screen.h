#pragma once
#include <string>

#include "app/display/registry.h"

// What other screens use of the home screen.
namespace app {

extern Object table_services;  // the store portal's list

// Whether a business is open: bold at the right of its card or banner, `x` is the right edge.
void draw_state_of_business(bool open, double x, double y);
// Shows the cart button while the cart holds items.
void Set_Basket_Visible();
// What the portal shows has changed on the server: it asks anew, at once while it shows.
void renew_portal();
// Opens the portal on a business of a category; and the item `_Automatic_Instructions_Click_Product_Id` when
// `_Automatic_Instructions_Click_Product` is set.
void Load_Display_Automatically(double level, const std::string& category, const std::string& business);

}  // namespace app
