#pragma once

namespace app {

// Opens the address picker, which keeps the place that the user chooses, and goes on as this says. Closed
// without a choice, it leads home where a place of departure was asked for, and otherwise one step back.
enum class PlaceFor {
    user,         // where he is: on to home, which shows what is near
    ride_origin,  // on to "Where to?"
    destination,  // on to the prices of the ride
    order,        // back to the screen that asked
};
void choose_place(PlaceFor);

}  // namespace app
