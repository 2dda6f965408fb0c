/*
 * Turns an instruction into an action: a web address is opened, anything else is split at its dots
 * and handed to the function entered with `on_open_portal`.
 */
#include "app/platform/instruction.h"

#include "app/display/device.h"
#include "app/values/globals.h"
#include "app/values/numbers.h"
#include "app/values/of_user.h"
#include "app/values/text.h"

namespace app {

static void (*Load_Display_Automatically)(double, const std::string&, const std::string&) = nullptr;

void on_open_portal(void (*open)(double, const std::string&, const std::string&)) {
    Load_Display_Automatically = open;
}

void reset_portal() {
    _Nivel_ECommerce = 0;
    _Business_Type = _Business_Main_Category = _Business_Secondary_Category = "";
    isLoaded = false;
    after_sign_in = "";
}

static const OfUser portal_of_user{reset_portal};

void open_instruction(const std::string& instruction) {
    // Cleared before any return, so that an item of an earlier instruction isn't opened by this
    // one.
    _Automatic_Instructions_Click_Product = false;
    _Automatic_Instructions_Click_Product_Id = "";
    const std::string text = _Trim(instruction), place = _Lcase(text);
    if (place.empty()) return;
    if (place.starts_with("https:")) return void(_OpenURL(text));  // addresses know capital letters
    const List parts = _String_to_Table(place, ".");
    // "2.food.12.7" gives level 2, category "food", business "12" and item "7"; without a fourth
    // part no item is to be opened.
    _Automatic_Instructions_Click_Product = parts.has(4);
    _Automatic_Instructions_Click_Product_Id = parts[4];
    if (Load_Display_Automatically) Load_Display_Automatically(_Val(parts[1]), parts[2], parts[3]);
}

}  // namespace app
