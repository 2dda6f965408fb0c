#pragma once
#include <string>
#include "app/display/screens.h"

// The vehicle of his fleet that an owner looks at: chosen on screens::fleet, shown on screens::fleet_vehicle
// and screens::fleet_map.
namespace app {

inline std::string fleet_vehicle;  // its id
inline const OfUser vehicle_of_user{fleet_vehicle};

}  // namespace app
