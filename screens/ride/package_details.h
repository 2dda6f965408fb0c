#pragma once
#include <functional>
#include <string>

#include "app/display/layout.h"

namespace app {

// Asks for a photo and a description of a package, both as the user likes, until he goes on. He can also
// leave the question: what he has given stays for the next time.
struct PackageQuestion {
    std::string title, text, photo_title;
    std::string &photo_id, &description;  // the answers; the server has the photo whose id stands here
    Wait& wait;                           // while the photo is sent
    std::function<void()> on_continue;
};
void ask_for_package_details(const PackageQuestion&);

}  // namespace app
