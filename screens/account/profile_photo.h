#pragma once
#include <functional>
#include <string>

// The signed-in user's own photo. A new one shows at once, and goes out until the server has it.
namespace app {

std::string profile_photo();  // the picture that stands for the user; a general one while there is no photo
bool has_profile_photo();     // on this phone
// Brings the photo from the server, unless the phone has a newer one. `loaded` runs once it is there.
void load_profile_photo(std::function<void()> loaded = {});
// Lets the user pick and frame a new one. `chosen` runs once he has.
void choose_profile_photo(std::function<void()> chosen);

}  // namespace app
