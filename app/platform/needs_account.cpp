/*
 * A signed-in user passes at once; a guest gets the question and the caller gets true straight
 * away, so it must stop there: the sign-in follows from the button later.
 */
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
    const auto sign_in = [leads_back] {
        after_sign_in = leads_back ? _a : "";
        _Goto(screens::sign_in);
    };
    ask(reason.empty() ? _Word("You need to Sign In in order to continue") : reason,
        {.title = _Word("Sign In"), .yes = _Word("Continue"), .on_yes = sign_in});
    return true;
}

}  // namespace app
