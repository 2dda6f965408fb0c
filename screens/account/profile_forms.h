#pragma once

// What the platform keeps about its signed-in user, to be changed. Both lead back to the account hub, which
// renews what it shows.
namespace app {

void Load_Profile_Data();  // plan, SOS code, name and address
void Load_Bank_Data();     // where the user's money goes

}  // namespace app
