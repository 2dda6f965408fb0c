#pragma once

namespace app {

// Where the user's money goes, to be changed. It leads back as the profile does.
void Load_Bank_Data();

}  // namespace app
