// Change of password: the signed-in user sets a new one.
#include "app/platform/runtime.h"
#include "change_password_screen.sql.h"
#include "screens/account/session.h"

namespace app::change_password_screen {

static Object textfield_pwd_change1, textfield_pwd_change2, button_change_password, button_make_pwds_visible;
static Wait wait_for_server;
static bool secured_pwds = true;

static Response Resp_Password_Updated{"Resp_Password_Updated"};

static void secure_passwords(bool secure) {
    secured_pwds = secure;
    _Set_Secure(textfield_pwd_change1, secure);
    _Set_Secure(textfield_pwd_change2, secure);
    _Text(button_make_pwds_visible,
          secure ? _Word("Make Passwords Visible") : _Word("Make Passwords Secure"));
}

static void img_return_to_profile_from_pwd_ended_touch() { _Goto(screens::account); }

static void Password_Updated_Completed(const std::string& email, const std::string& digest) {
    wait_for_server(false);
    if (Resp_Password_Updated.failed()) return network_error();
    if (Resp_Password_Updated.none())
        return _Msgbox("",
                       _Word("Your password was changed on another device. Please sign in again to set a new "
                             "one."));
    store_login(email, digest);  // for the next start
    _Msgbox("", _Word("The password has been updated."), img_return_to_profile_from_pwd_ended_touch);
}

static void button_change_password_onRelease() {
    const std::string pwd = _Trim(_Get_Text(textfield_pwd_change1));
    const std::string confirmation = _Trim(_Get_Text(textfield_pwd_change2));
    _Text(textfield_pwd_change1, pwd);
    _Text(textfield_pwd_change2, confirmation);
    if (pwd != confirmation) return _Msgbox("", _Word("Passwords do not match. Please check and try again."));
    if (_Len(pwd) < 6)
        return _Msgbox("", _Word("The password must have a minimum length of six characters."));

    const std::string email = _Lcase(_User_Email);
    const std::string digest = password_digest(email, pwd);
    wait_for_server(true);
    _DB_Retrieve_Light(
        _Server_URL, sql::change_password,
        {{"email", email}, {"pwd", digest}, {"current", _Read_From_Disk("$D_Pwd_Login")}},
        Resp_Password_Updated, [=] { Password_Updated_Completed(email, digest); }, either_way);
}

static void button_make_pwds_visible_onRelease() { secure_passwords(!secured_pwds); }

static void create() {
    band_head("return_to_profile_from_pwd", _Word("Change Password"));
    entry_caption("provide_new_password", 156, _Word("Provide a new Password"));
    textfield_pwd_change1 = entry("pwd_change1", 156, _Word("Password"));
    entry_caption("confirm_new_password", 242, _Word("Confirm your Password"));
    textfield_pwd_change2 = entry("pwd_change2", 242, _Word("Confirm Password"));
    paragraph("password_length_note", 304, 44,
              _Word("The password must have a minimum length of six characters."));
    button_change_password =
        button("change_password", 370, _Word("Change Password"), button_change_password_onRelease);
    button_make_pwds_visible = button("make_pwds_visible", 434, _Word("Make Passwords Visible"),
                                      button_make_pwds_visible_onRelease, ButtonRole::plain);
    wait_for_server = {button_change_password, wait_picture("wait_for_change_password", look::center, 514)};
}

static void form22_Portrait_scene_beforeLoad() {
    secure_passwords(true);
    _Text("textfield_pwd_change*", "");
    wait_for_server(false);
}

static const Screen screen{{.number = 22,
                            .create = create,
                            .before_load = form22_Portrait_scene_beforeLoad,
                            .active = [] { _Focus_Keyboard(textfield_pwd_change1); },
                            .back = img_return_to_profile_from_pwd_ended_touch}};

}  // namespace app::change_password_screen
