#pragma once
#include <string>
#include <vector>

#include "app/values/tree.h"

namespace app {

// Somebody in the phone's own contacts.
struct PhoneContact {
    std::string name, number;  // digits, and the "+" that may stand before them
};

// The contacts that can be called (see fetch_contacts), by name, each with the first mobile number.
std::vector<PhoneContact> phone_contacts(const Tree& answer);
// Those whose name or number holds the text, however it is written: "raul" finds "Raúl".
std::vector<PhoneContact> phone_contacts_with(const std::vector<PhoneContact>&, const std::string& text);

}  // namespace app
