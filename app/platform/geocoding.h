#pragma once
#include <functional>

#include "app/values/place.h"

namespace app {

// Says that there is no connection to the map server.
void tell_no_map_server();

// Asks the map service what lies at a point. Each question has an answer of its own: on_found gets the place,
// which has an address, or on_failed runs when the patience ends, by default tell_no_map_server().
// `_Last_Address` and its like hold the latest answer and are empty from the question on, so that no old
// address stays beside a new point.
void _Map_Reverse_Geocoding3(const std::string& latitude, const std::string& longitude,
                             std::function<void(const Place&)> on_found, std::function<void()> on_failed = {},
                             double patience_seconds = 2);

}  // namespace app
