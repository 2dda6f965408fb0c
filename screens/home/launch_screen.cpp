// Launch: leads a started or signed-off app to the home screen or to the welcome screen.
#include "app/platform/runtime.h"
#include "screens/account/session.h"

namespace app::launch_screen {

// The stored login no longer holds: the user can correct it at once.
static void ask_to_sign_in(const std::string& email) {
    _Delete_File("$D_Pwd_Login");
    _Goto(screens::sign_in);
    _Text("textfield_email_address", email);
}

static void enter() {
    std::string email, digest;
    if (!stored_login(email, digest)) {
        deliver_what_is_due();
        return _Goto(screens::welcome);
    }
    sign_in(email, digest,
            {.unknown =
                 [email] {
                     ask_to_sign_in(email);
                     _Msgbox(
                         _Word("Login Failed"),
                         _Word("Your stored login is no longer valid. Please enter your password again."));
                 },
             .disabled =
                 [email] {
                     ask_to_sign_in(email);
                     account_disabled();
                 },
             .unreachable = [] { network_error(enter, {.can_wait = false}); }});
}

static void create() {
    picture("launch_logo", look::center, 420, 200, 64, brand_picture("Logos/Launch"));
    _Visible(wait_picture("wait_for_launch", look::center, 540), true);
    text("p12", look::center, 960, look::inner_width, 24, "", look::caption, look::muted_on_dark,
         engine::Align::center);
}

static const Screen screen{{.number = 73, .create = create, .active = enter, .background = look::ink}};

}  // namespace app::launch_screen
