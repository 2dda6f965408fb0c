#pragma once
#include <functional>
#include <string>

namespace engine {

struct LocationEvent {
    double latitude = 0, longitude = 0;
    double heading = 0;  // degrees from north
    std::string error;   // not empty: no position, and why
};

// Reports positions from now on. They come from the device's receiver or, at a desk, from PHONE_LOCATION:
// "20.64,-87.08" stays there, the name of an NMEA file is a journey played at its recorded pace, and "none"
// is a device that never finds its position.
void location_start(std::function<void(const LocationEvent&)>);
void location_stop();

// For tests: reports this event, whatever the source. A device that stays at one place stays here from now
// on.
void push_location(const LocationEvent&);

}  // namespace engine
