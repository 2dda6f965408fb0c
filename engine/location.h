#pragma once
#include <functional>
#include <string>

namespace engine {

struct LocationEvent {
    double latitude = 0, longitude = 0;
    double heading = 0;   // degrees from north
    std::string error;    // not empty: no position, and why
    double accuracy = 0;  // metres; 0: the receiver doesn't say
    double age = 0;       // seconds: many receivers begin with the place that they have known last
};

// Reports positions from now on. They come from the device's receiver or, at a desk, from PHONE_LOCATION:
// "20.64,-87.08" stays there, the name of an NMEA file is a journey played at its recorded pace, and "none"
// is a device that never finds its position. A receiver that has told nothing for half a minute, though it
// was asked anew meanwhile, is reported as an error once.
void location_start(std::function<void(const LocationEvent&)>);
void location_stop();

// For tests: reports this event, whatever the source. A device that stays at one place stays here from now
// on.
void push_location(const LocationEvent&);
// For tests: how a device that stays at one place tells it, which is again and again, only when it is asked
// anew, or not any more.
enum class StillReceiver { talks, answers, silent };
void set_still_receiver(StillReceiver);

}  // namespace engine
