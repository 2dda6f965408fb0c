#pragma once

namespace app {

// What the platform keeps about its signed-in user, to be changed: plan, SOS code, name and address. It leads
// back to the account hub, unless another screen has opened it by go_for().
void Load_Profile_Data();

}  // namespace app
