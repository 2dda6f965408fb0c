#pragma once
#include <string>

// The vehicle of his fleet that an owner looks at: chosen on "68p", shown on "69p" and "72p".
namespace app {

inline std::string fleet_vehicle;  // its id

}  // namespace app
