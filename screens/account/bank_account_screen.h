#pragma once

namespace app {

// Where the user's money goes, to be changed. It leads back to the account hub.
void Load_Bank_Data();

}  // namespace app
