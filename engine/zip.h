#pragma once
#include <functional>
#include <string>
#include <vector>

namespace engine {

struct Unzipped {
    std::string error;                      // not empty: the archive was not unpacked
    bool is_device_full = false;            // that is why
    std::vector<std::string> entries = {};  // names of the files, as the archive has them
};

// Unpacks an archive into `folder` beside the event loop, and reports on it. An archive with an entry that
// would land outside the folder, or with a link, or with more than there is room for, is refused as a whole.
void unzip(const std::string& archive, const std::string& folder, std::function<void(const Unzipped&)> done);

}  // namespace engine
