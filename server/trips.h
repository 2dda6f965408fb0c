#pragma once
#include <string>

namespace server {

// Gives a request to a driver and his vehicle. False when somebody else has it, it is not for them, or its
// bonus is below the one that he was told, in percent.
bool give_to(const std::string& driver, const std::string& vehicle, const std::string& request,
             const std::string& bonus = "");

}  // namespace server
