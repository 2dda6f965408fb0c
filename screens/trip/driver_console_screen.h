#pragma once
#include "screens/maps/drive_map.h"

// The two halves of the driver's console: at rest, online and with an offer (driver_console_screen.cpp), and
// on the way to a passenger (pickup.cpp).
namespace app::driver_console_screen {

inline DriveMap console_map{"luc_map_driver", 500};
constexpr double sheet_top = 788;

// ---- the way to the passenger of `trip`

void create_pickup();            // its controls, hidden
void show_pickup(bool is_held);  // begins when the console holds a job, and takes everything away otherwise
void pickup_position_changed();  // also while the driver looks at another screen

}  // namespace app::driver_console_screen
