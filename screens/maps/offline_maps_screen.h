#pragma once
#include <string>
#include "app/display/screens.h"
#include "app/values/of_user.h"

namespace app {

// The pack of offline maps to install, set before going to screens::offline_maps.
inline std::string map_to_download_text;  // the area's name
inline std::string map_to_download;       // address of the archive
inline bool _Maps_Downloading = false;
inline const OfUser map_of_user{map_to_download_text, map_to_download, _Maps_Downloading};

}  // namespace app
