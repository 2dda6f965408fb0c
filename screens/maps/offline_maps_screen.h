#pragma once
#include "app/display/screens.h"
#include <string>

namespace app {

// The pack of offline maps to install, set before going to screens::offline_maps.
inline std::string map_to_download_text;  // the area's name
inline std::string map_to_download;       // address of the archive
inline std::string map_to_download_prefix;

}  // namespace app
