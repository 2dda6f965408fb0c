#pragma once

namespace app {

// A contact has changed after its editor was left: the list of them, if the user is there already, loads
// again.
void renew_contacts();

}  // namespace app
