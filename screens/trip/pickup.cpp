// On the way to the passenger: the route, the arrival, the wait, the start, and cancelling before it.
#include "app/runtime.h"
#include "screens/trip/console.h"

namespace app::form32 {

void create_pickup() {
    map_control("recalculate_trip", Side::right, 1, "Map_Icons/map_route.png",
                [] { console_map.look_for_way(); });
}

void show_pickup(bool is_held) {
    _Visible("img_recalculate_trip", is_held);
    if (is_held) show_trip_status(_Word("Passenger") + ": " + trip.passenger.name, trip.origin.address);
}

void pickup_position_changed() {}

}  // namespace app::form32
