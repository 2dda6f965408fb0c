// E-mail association: gives the account that a phone number found its address, and finishes the recovery.
#include "add_email_screen.sql.h"
#include "app/platform/runtime.h"
#include "screens/account/recovery.h"

namespace app::add_email_screen {

static Object textfield_email_address_to_associate, button_associate_email_and_continue;
// Switches the button and the waiting picture together. It is assigned in create(), as it needs
// both objects.
static Wait wait_for_server;

static Response Resp_Email_Associated_to_User{"Resp_Email_Associated_to_User"};

// The second request of the recovery. The wait from the first one is still on and ends in this
// callback.
static void _Send_Whasapp_for_Recovery_Password_Mode2b() {
    send_recovery_link(sql::open_account_by_id, {{"uid", _Id_to_Recovery}}, [] { wait_for_server(false); });
}

// A row means that the address has been stored, and the wait stays on for the next request. No row
// can mean two things, so a failed connection is told apart first; what remains is an address that
// is already taken.
static void _Email_Associated_to_User(const std::string& email) {
    if (Resp_Email_Associated_to_User.found()) {
        _Email_Address_to_Recovery = email;
        return _Send_Whasapp_for_Recovery_Password_Mode2b();
    }
    wait_for_server(false);
    if (Resp_Email_Associated_to_User.failed()) return network_error();
    _Msgbox("", _Word("That email address is already in use. Please provide a different one."));
}

static void button_associate_email_and_continue_onRelease() {
    const std::string email = _Replace(_Lcase(_Get_Text(textfield_email_address_to_associate)), " ", "");
    if (!_Instr(1, email, "@") || !_Instr(1, email, "."))
        return _Msgbox(_Word("Invalid Email Address"), _Word("Please enter a valid email address"));
    wait_for_server(true);
    // The callback holds the address that was sent, whatever the field contains when the answer
    // comes. It also runs after a failure, which is why _Email_Associated_to_User() asks failed().
    _DB_Retrieve_Light(_Server_URL, sql::set_first_email, {{"uid", _Id_to_Recovery}, {"email", email}},
                       Resp_Email_Associated_to_User,
                       unless_left([email] { _Email_Associated_to_User(email); }), either_way);
}

static void button_cancel_to_add_email_onRelease() { _Goto(screens::recover_account); }

static void create() {
    create_brand_header();
    close_button("cancel_to_add_email", button_cancel_to_add_email_onRelease);
    title("set_email", page_top + 16, _Word("Set Email"));
    paragraph("set_email_instruction", 198, 64,
              _Word("Please provide an Email Address to complete your Request."));
    textfield_email_address_to_associate =
        entry("email_address_to_associate", 278, _Word("Email"), engine::Typing::email);
    button_associate_email_and_continue =
        button("associate_email_and_continue", 358, _Word("Complete Recovery"),
               button_associate_email_and_continue_onRelease);
    paragraph("set_email_note", 442, 84,
              _Word("That email address will be associated to your account. You can use your email and the "
                    "temporary password to login."));
    wait_for_server = {button_associate_email_and_continue,
                       wait_picture("wait_for_association", look::center, 534)};
}

// An answer that comes after the user has left is dropped, and with it the end of the wait.
// Without this line the next visit could begin with a locked button.
static void form67_Portrait_scene_beforeLoad() { wait_for_server(false); }

static const Screen screen{
    {.number = 67, .create = create, .before_load = form67_Portrait_scene_beforeLoad, .active = [] {
         _Focus_Keyboard(textfield_email_address_to_associate);
     }}};

}  // namespace app::add_email_screen
