#pragma once
#include "app/display/layout.h"

// The trip under way. What both seats see is in trip_screen.cpp. Only its driver charges the card that
// pays before the ride (prepaid_card.cpp), ends it (driver_ends_trip.cpp) and cancels it
// (driver_cancels.cpp).
namespace app::trip_screen {

inline Wait wait_for_server;  // locks all that changes the trip

// Where the platform wants card rides to be paid at their start: charges the card once, and asks what to do
// instead while it is declined. Called again and again.
void settle_card();

void begin_end();  // of another trip
void button_end_trip_onRelease();

void create_reasons();
void img_cancel_trip3_ended_touch();
void close_reasons();

}  // namespace app::trip_screen
