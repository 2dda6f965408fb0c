#pragma once

namespace app {

// Opens the address picker, which keeps the place that the user chooses. Then it goes on as this says;
// closing it leads back.
enum class PlaceFor {
    user,         // where he is: on to home, which shows what is near
    ride_origin,  // on to "Where to?"
    destination,  // on to the prices of the ride
    order,        // back to the screen that asked
};
void choose_place(PlaceFor);

}  // namespace app
