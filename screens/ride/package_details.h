#pragma once
#include <functional>
#include <string>

#include "app/display/layout.h"

namespace app {

// Asks for a photo and a description of a package, both as the user likes, until he goes on. Who gives up one
// of them comes back to the question.
struct PackageQuestion {
    std::string title, text, photo_title;
    std::string &photo_id, &description;  // the answers; the server has the photo whose id stands here
    Wait& wait;                           // while the photo is sent
    std::function<void()> on_continue;
};
void ask_for_package_details(const PackageQuestion&);

}  // namespace app
