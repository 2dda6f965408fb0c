#include "app/platform/needs_account.h"

#include "app/display/dialogs.h"
#include "app/display/screens.h"
#include "app/display/tabbar.h"
#include "app/values/dictionary.h"
#include "app/values/globals.h"

namespace app {

bool needs_account(const std::string& reason, bool leads_back) {
    if (UserID != 0) return false;
    Selected_Tabbar = 0;
    _Msgbox(_Word("Sign In"), reason.empty() ? _Word("You need to Sign In in order to continue") : reason,
            _Word("Continue"), _Word("Cancel"), "", [leads_back](const MsgboxEvent& event) {
                if (event.index != 1) return;
                after_sign_in = leads_back ? _a : "";
                _Goto(screens::sign_in);
            });
    return true;
}

}  // namespace app
