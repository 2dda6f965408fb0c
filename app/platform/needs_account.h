#pragma once
#include <string>

namespace app {

// True for a guest, who is told that he needs an account here, and can go on to the sign-in.
bool needs_account(const std::string& reason = "");

}  // namespace app
