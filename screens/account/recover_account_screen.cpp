// Account recovery: finds an account by its phone number and sends that phone a link.
#include "app/platform/runtime.h"
#include "recover_account_screen.sql.h"
#include "screens/account/recovery.h"
#include "screens/account/session.h"

namespace app::recover_account_screen {

static Object textfield_recovery_phone_number, button_recovery_of_password;
static Wait wait_for_server;

static Response Resp_Get_Email_Recovery_Password{"Resp_Get_Email_Recovery_Password"};

static void _Send_Whasapp_for_Recovery_Password_Mode1b() {
    send_recovery_link(sql::open_account_by_email, {{"usr", _Email_Address_to_Recovery}},
                       [] { wait_for_server(false); });
}

static void _Get_Email_Recovery_Password() {
    wait_for_server(false);
    if (Resp_Get_Email_Recovery_Password.failed()) return network_error();
    if (Resp_Get_Email_Recovery_Password.none())
        return _Msgbox("", _Word("That phone number is not associated with any account. Please check and try "
                                 "again"));
    const Row account = Resp_Get_Email_Recovery_Password.DB_REC;
    if (account["STATUS"] == "F") return account_disabled();

    _First_Name_to_Recovery = account["FIRST_NAME"];
    _Email_Address_to_Recovery = account["EMAIL"];
    _Phone_Number_to_Recovery = account["PHONE"];
    _Id_to_Recovery = account["ID"];
    if (_Email_Address_to_Recovery.empty()) return _Goto(screens::add_email);
    wait_for_server(true);
    _Send_Whasapp_for_Recovery_Password_Mode1b();
}

static void button_recovery_of_password_onRelease() {
    const std::string typed = _Get_Text(textfield_recovery_phone_number);
    _Phone_Number_to_Recovery = without_dialled_plus(_Replace(_Replace(typed, " ", ""), "+", ""));
    if (_Len(_Phone_Number_to_Recovery) < 10)
        return _Msgbox("", _Word("The telephone number must consist of at least ten digits."));
    wait_for_server(true);
    _DB_Retrieve_Light(_Server_URL, sql::account_by_phone,
                       {{"phone", _Phone_Number_to_Recovery}, {"N", _Len(_Phone_Number_to_Recovery)}},
                       Resp_Get_Email_Recovery_Password, unless_left(_Get_Email_Recovery_Password),
                       either_way);
}

static void button_cancel_forgot_password_onRelease() { _Goto(screens::sign_in); }

static void create() {
    create_brand_header();
    close_button("cancel_forgot_password", button_cancel_forgot_password_onRelease);
    title("recover_password", page_top + 16, _Word("Recover Password"));
    paragraph("recover_password_instruction", 198, 64,
              _Word("Please provide your phone number and touch the button Recover Password to continue."));
    textfield_recovery_phone_number =
        entry("recovery_phone_number", 278, _Word("Phone Number"), engine::Typing::phone);
    button_recovery_of_password =
        button("recovery_of_password", 358, _Word("Recover Password"), button_recovery_of_password_onRelease);
    paragraph(
        "recover_password_note", 442, 84,
        _Word("You will receive a message to Whatsapp with a temporary password. You can use your email "
              "and that password to login."));
    wait_for_server = {button_recovery_of_password, wait_picture("wait_for_recovery", look::center, 534)};
}

static void form66_Portrait_scene_beforeLoad() {
    renew_brand_header();
    wait_for_server(false);
}

static const Screen screen{{.number = 66,
                            .create = create,
                            .before_load = form66_Portrait_scene_beforeLoad,
                            .active = [] { _Focus_Keyboard(textfield_recovery_phone_number); },
                            .back = button_cancel_forgot_password_onRelease}};

}  // namespace app::recover_account_screen
