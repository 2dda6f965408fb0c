#pragma once

namespace app::trip_screen {

// Where the platform wants card rides to be paid at their start: charges the card once, and asks what to do
// instead while it is declined. Called again and again.
void settle_card();

}  // namespace app::trip_screen
