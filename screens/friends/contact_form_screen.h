#pragma once
#include <functional>
#include <string>

#include "app/display/screens.h"
#include "app/values/globals.h"

namespace app {

// Somebody whom the user's alerts and shared trips reach or, while `_Delivery_Contacts` holds, who delivers
// the orders of his businesses.
struct Contact {
    std::string id;  // "" until the server has it
    std::string name, phone;
    bool is_primary = false;

    static std::string mode() { return _Delivery_Contacts ? "delivery" : "emergency"; }
};

// Where the editor leads to: to the list of contacts, unless the screen that opens it says more.
struct ContactRoad {
    std::function<void(const Contact& saved)> on_saved;
    std::function<void()> on_cancel;
};

// Opens the editor for a contact. Without one, as after a plain _Goto(screens::contact_form), it adds
// another.
void edit_contact(const Contact& = {}, const ContactRoad& = {});
std::string add_contact_caption();  // of what leads there, and of what saves a new one

}  // namespace app
