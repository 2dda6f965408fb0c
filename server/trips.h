#pragma once
#include <string>

namespace server {

// Gives a request to a driver and his vehicle. False when somebody else has it, or it is not for them.
bool give_to(const std::string& driver, const std::string& vehicle, const std::string& request);

}  // namespace server
