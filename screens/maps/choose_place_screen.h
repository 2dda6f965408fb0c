#pragma once

namespace app {

// What the address picker is asked for. It keeps the place that is chosen and goes on with it; its cross
// leads back.
enum class PlaceFor {
    user,         // where he is: home shows what is near
    ride_origin,  // a ride then goes on with where to
    destination,  // ... and with its prices
    order,        // the screen that asked goes on, chosen or not
};
void choose_place(PlaceFor);

}  // namespace app
