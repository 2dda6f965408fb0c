#pragma once
#include <functional>
#include <string>

namespace app {

// Goes on to the confirmation with one of the user's own contacts, by its id: the picker with the one that
// was chosen, the editor with the one that was saved for it (`_Sharing_Current_Ride`). When that doesn't lead
// on, the user is told why, and `on_stay` frees the controls.
void go_on_with_contact(const std::string& id, std::function<void()> on_stay);

}  // namespace app
