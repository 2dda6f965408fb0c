#include "screens/account/profile_forms.h"

#include "app/display/screens.h"

namespace app {

void Load_Profile_Data() { _Goto("30p"); }
void Load_Bank_Data() { _Goto("130p"); }

}  // namespace app
