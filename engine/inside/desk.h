#pragma once
// For the engine's own sources only: what stands in for a phone's devices at a developer's desk.
#include <string>

namespace engine {

// The environment variable PHONE_<name>, "" when it is not set. Read anew at each call.
std::string desk_setting(const std::string& name);

// True when the desktop's services can be asked without waiting for them to be started.
bool has_desktop_services();

// Before the sound library is first used: a machine without a sound card is no reason for complaints.
void choose_sound_drivers();

}  // namespace engine
