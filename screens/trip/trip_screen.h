#pragma once
#include "app/display/layout.h"

// The trip under way. What both seats see is in trip_screen.cpp. Only its driver charges the card that pays
// before the ride (prepaid_card.h), ends it (driver_ends_trip.h) and cancels it (driver_cancels.h).
namespace app::trip_screen {

inline Wait wait_for_server;  // locks all that changes the trip

}  // namespace app::trip_screen
