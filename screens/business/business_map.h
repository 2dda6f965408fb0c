#pragma once
#include <functional>

#include "app/values/place.h"

namespace app {

// Lets the user choose where a business is, on the server's map page over the whole screen. `on_accept` gets
// the point that he has accepted. The back key closes the map only.
void choose_business_place(const Place& start, std::function<void(const Place&)> on_accept);

// Where the map begins for a business without a position. Nobody's business is there.
bool is_default_place(const Place&);

}  // namespace app
