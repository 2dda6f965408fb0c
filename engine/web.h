#pragma once
#include <functional>
#include <string>

#include "engine/make.h"

namespace engine {

// Hears each address that the page is about to load, and each that it changes to by itself (a new fragment).
// False stops the load.
using AddressListener = std::function<bool(const std::string& address)>;

// A web page within the screen. Object::set_text() loads another address, "" loads nothing; text() gives the
// address that shows. Where no page can be shown, `notice` stands there with the name of the host.
Object make_web(const Place&, const std::string& address, AddressListener = {},
                const std::string& notice = "This page can't be shown here");

// Pages that open from now on know nothing of what earlier ones have kept, such as a login.
void forget_web_visits();

}  // namespace engine
