#pragma once
#include <string>

namespace app {

// The person who follows the user's trip or delivers an order for him: one of his own contacts, or the user
// of the app who has that contact's number.
struct Companion {
    double id = 0;  // of the app's user, or of the contact
    std::string name, phone;
    bool uses_app = false;
    std::string contact_name;  // as the user calls him
};

// Asks for the last word, then shares the trip with him or hands him the order, as `_Delivery_Contacts` says.
void confirm(const Companion&);

}  // namespace app
