#pragma once
#include <functional>

#include "screens/friends/address_book.h"

namespace app {

// Lets the user find one of the phone's own contacts, for another screen. It leads back there by calling one
// of both.
void choose_phone_contact(std::function<void(const PhoneContact&)> on_chosen,
                          std::function<void()> on_cancel);

}  // namespace app
