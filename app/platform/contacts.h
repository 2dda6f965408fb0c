#pragma once
#include <functional>
#include <string>

#include "app/values/tree.h"

namespace app {

// The phone's contacts. `status` is "access granted" when the app may read them.
std::string contacts_access();
void ask_for_contacts(std::function<void(const std::string& status)>);

// Hands on the fields "name" ("contacts"), "status" ("success", or why there are none), "type" and
// "contacts": a list in which each contact has a "name" and its "phoneNumbers", each with "type" and
// "number".
void fetch_contacts(std::function<void(const Tree& answer)>);

}  // namespace app
