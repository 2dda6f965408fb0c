#pragma once
#include <string>
#include "app/display/screens.h"

namespace app {

// The pack of offline maps to install, set before going to screens::offline_maps.
inline std::string map_to_download_text;  // the area's name
inline std::string map_to_download;       // address of the archive

inline bool _Maps_Downloading = false;

}  // namespace app
