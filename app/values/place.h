#pragma once
#include <string>

#include "app/values/numbers.h"

namespace app {

// A point with its address, each text as its source gave it. A place that nobody has chosen yet has no
// address.
struct Place {
    std::string address, latitude, longitude, zone, city, state, country;

    double lat() const { return _Val(latitude); }
    double lon() const { return _Val(longitude); }
    bool has_position() const { return lat() != 0 || lon() != 0; }
    friend bool operator==(const Place&, const Place&) = default;
};

}  // namespace app
