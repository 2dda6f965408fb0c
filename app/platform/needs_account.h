#pragma once
#include <string>

namespace app {

// True for a guest, who is told that he needs an account here, and can go on to the sign-in. Where something
// that he has chosen waits for it, that leads him back to this screen, and home otherwise.
bool needs_account(const std::string& reason = "", bool leads_back = false);

}  // namespace app
