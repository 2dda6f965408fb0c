#pragma once
#include <functional>
#include <string>

#include "app/values/of_user.h"
#include "screens/maps/drive_map.h"
#include "screens/ride/trip.h"

// What the screens of a trip offer beside their map. Names are those of the controls, places those of
// map_control().
namespace app {

// The panic alert, after a question. Hidden where the platform has no such service: call show_sos() at each
// visit.
void sos_control(const std::string& name, int place);
void show_sos(const std::string& name);

// A note that is spoken while the control is held down, and sent to the other person when it is lifted. Who
// slides away from it sends nothing. `recipient` is asked when it goes out.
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

// ---- cancelling before the start

// A time limit that belongs to `trip`: neither leaving the screen, nor a look at another trip, nor a restart
// gives any new time. Its counter shows what is left, and then how long it is over. As long as it is green,
// cancelling costs nothing.
class TimeLimit {
  public:
    // `free_minutes` is a setting: the least that must be left for that.
    TimeLimit(std::string device_key, const double& free_minutes)
        : device_key_(std::move(device_key)), free_minutes_(free_minutes) {}

    void create(const std::string& name, int place);  // the counter, in the right column below its control
    void begin(double minutes);                       // unless it has begun for this trip
    bool has_begun();
    double seconds_left();  // below 0: since it was over
    bool can_cancel_free();
    void show();

  private:
    std::string device_key_;
    OfPhone kept_{device_key_.substr(3)};  // nobody gets new time by signing off
    const double& free_minutes_;
    std::string counter_, trip_, end_;
};

// Tells what cancelling would cost and, when the user agrees, does it. `wait` belongs to the screen and shows
// that the server is asked.
void offer_cancellation(const Cancellation&, Wait& wait);

}  // namespace app
