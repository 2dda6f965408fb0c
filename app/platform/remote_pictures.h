#pragma once
#include <string>

#include "app/display/registry.h"

namespace app {

// Shows a picture of the server's users' images on an object: at once when the device has it, and again when
// a newer one has arrived. A picture that has arrived is asked for once in a run. `key` names the copy on the
// device.
void show_remote_picture(Object picture, const std::string& server_name, const std::string& key);
// When it is shown next: an editor has to show the picture that the server has now.
void ask_again_for_picture(const std::string& key);

// The device's copies of store pictures; the server's address keeps those of different brands apart.
std::string business_icon_key(const std::string& business);
std::string business_banner_key(const std::string& business);
std::string business_advertisement_key(const std::string& business);
std::string item_icon_key(const std::string& item);
std::string item_picture_key(const std::string& item);

}  // namespace app
