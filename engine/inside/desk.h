#pragma once
// For the engine's own sources only: what stands in for a phone's devices at a developer's desk.
#include <string>

namespace engine {

// The environment variable PHONE_<name>, "" when it is not set. Read anew at each call.
std::string desk_setting(const std::string& name);

// True when the desktop's services can be asked without waiting for them to be started.
bool has_desktop_services();

}  // namespace engine
