#pragma once
#include <functional>
#include <string>
#include <vector>

namespace engine {

// "platform" ("linux", "android", "ios" ...), "model", "manufacturer", "build" (the version of the system).
// PHONE_PLATFORM, PHONE_MODEL ... in the environment make a desk look like another device.
std::string system_info(const std::string& key);
std::string language_code();  // of the device, two small letters

std::string program_folder();  // where the running program's file lies

void set_app_version(const std::string&);
std::string app_version();

// Off: the device neither dims nor locks its screen.
void set_idle_timer(bool on);

// Opens an address in the app of the device that handles it. False when there is none, or when the address is
// no web page, phone number or place on a map.
bool open_address(const std::string& address);
bool dial(const std::string& phone);
void set_opener(std::function<bool(const std::string& address)>);  // in place of the device's own apps

// Names of the permissions that the user has denied. A desktop denies none but those in PHONE_DENIED
// ("Camera,Location"), until they are granted.
std::vector<std::string> denied_permissions();
void grant_permissions(const std::vector<std::string>& names);

// How the bars of the system show: "default", "immersiveSticky" ... A desktop only remembers the mode.
void set_system_bars(const std::string& mode);
std::string system_bars();
// The same for the bar with the time and the battery: "default", "light", "dark", "translucent", or "hidden".
// Another name changes nothing.
void set_status_bar(const std::string& mode);
std::string status_bar();

}  // namespace engine
