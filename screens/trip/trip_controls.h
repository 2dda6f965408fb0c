#pragma once
#include <functional>
#include <string>

#include "app/values/of_user.h"
#include "screens/maps/drive_map.h"
#include "screens/ride/trips.h"

// What the screens of a trip offer beside their map. Names are those of the controls, places those of
// map_control().
namespace app {

// The panic alert, after a question. As long as it hasn't arrived, that is told beside the control. Hidden
// where the platform has no such service: call show_sos() at each visit.
Object sos_control(const std::string& name, int place);
void show_sos(const std::string& name);

// A note that is spoken while the control is held down, and sent to the other person when it is lifted. If
// the finger slides away from it, nothing is sent. `recipient` is asked when it goes out.
void voice_control(const std::string& name, int place, std::function<double()> recipient);

// Leads to a place in one of the two other apps that navigate. `warning` tells what this one can't do
// meanwhile, beside the panic alert and the shared ride.
struct NavigationNames {
    std::string waze, google;
};
void navigation_controls(const NavigationNames&, int place, std::function<Place()> target,
                         const std::string& warning = "");

// The codes that a passenger tells the driver, at the pickup and at the delivery. `y` is that of their
// captions.
void create_trip_codes(double y);
void show_trip_codes();

}  // namespace app
