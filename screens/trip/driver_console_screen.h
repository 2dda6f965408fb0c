#pragma once
#include "screens/maps/drive_map.h"

// The driver's console. At rest, online and with an offer it is in driver_console_screen.cpp and offers.h, on
// the way to a passenger in pickup.h.
namespace app::driver_console_screen {

inline DriveMap console_map{"luc_map_driver", 500};
constexpr double sheet_top = 788;

}  // namespace app::driver_console_screen
