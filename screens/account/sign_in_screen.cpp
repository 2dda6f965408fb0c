// Sign-in: turns a visitor into the signed-in user.
#include "app/platform/runtime.h"
#include "app/values/build_settings.h"
#include "screens/account/session.h"

namespace app::sign_in_screen {

static Object textfield_email_address, textfield_password, button_login, button_cancel_login;
static Wait wait_for_server;

static void stop_with(const std::string& title, const std::string& text) {
    wait_for_server(false);
    _Msgbox(title, text);
}

static void login_failed() {
    stop_with(_Word("Login Failed"),
              _Word("It seems that you have entered wrong account details, please try again or recover your "
                    "password using the option 'Forgot Your Password'."));
}

// At a desk, one letter stands for a whole demo account.
static void fill_in_demo_account() {
    const std::string letter = _Ucase(_Get_Text(textfield_email_address));
    if (!_Simulator_Version || _Len(letter) != 1) return;
    const build::DemoAccounts& demo = build::demo_accounts;
    const double number = _Asc(letter) - 64;
    const bool is_named = letter == "X" || letter == "Y";
    const std::string in_row = number == 1 ? "" : _Str(number);
    _Text(textfield_email_address, letter == "X"   ? demo.x
                                   : letter == "Y" ? demo.y
                                                   : demo.prefix + in_row + demo.domain);
    _Text(textfield_password, is_named ? demo.named_password : demo.numbered_password);
}

static void button_login_onRelease() {
    fill_in_demo_account();
    const std::string user = _Trim(_Lcase(_Get_Text(textfield_email_address)));
    const std::string pwd = _Trim(_Get_Text(textfield_password));
    if (!_Instr(1, user, "@") || !_Instr(1, user, "."))
        return stop_with(_Word("Invalid Email Address"), _Word("Please enter a valid email address"));
    if (_Len(pwd) < 6)
        return stop_with(_Word("Invalid Password"), _Word("Password must be six or more character long"));

    wait_for_server(true);
    sign_in(user, password_digest(user, pwd),
            {.unknown = login_failed,
             .disabled =
                 [] {
                     wait_for_server(false);
                     account_disabled();
                 },
             .unreachable =
                 [] {
                     wait_for_server(false);
                     network_error();
                 }});
}

static void button_cancel_login_onRelease() { _Goto(screens::welcome); }
static void label_sign_up_now_release() { _Goto(screens::sign_up); }
static void label_forgot_your_password_release() {
    _Hide_Keyboard();
    _Goto(screens::recover_account);
}
static void img_view_password1_ended_touch() { _Set_Secure(textfield_password, false); }

static void create() {
    create_brand_header();
    button_cancel_login = close_button("cancel_login", button_cancel_login_onRelease);
    title("login_title", page_top + 16, _Word("Login"));

    textfield_email_address = entry("email_address", 218, _Word("Email"), engine::Typing::email);
    text("enter_your_email", look::margin, 260, look::inner_width, 20, _Word("Enter your Email."),
         look::caption, look::muted);
    textfield_password = secret_entry("password", 312, _Word("Password"));
    icon("view_password1", entry_icon_x, 312, 32, "Other_Icons/View_Password.png",
         img_view_password1_ended_touch);
    link("forgot_your_password", 368, _Word("Forgot Your Password ?"), label_forgot_your_password_release);

    button_login = button("login", 438, _Word("LOGIN"), button_login_onRelease);
    wait_for_server = {button_login, wait_picture("wait_hourglass3", look::center, 506)};
    picture("login_line", look::center, 562.5, look::inner_width, 1, "Logos/Div_Line.png");
    link("already_account_sign_up", 596, _Word("Already have an account? Sign up now"),
         label_sign_up_now_release);
    create_gps_status("current_gps_situation2");
}

static void form2_Portrait_scene_beforeLoad() {
    _Current_Alert_SOS_Status = false;
    wait_for_server(false);
    renew_brand_header();
    _Set_Secure(textfield_password, true);
    _Text("textfield_*", "");
}

static const Screen screen{{.number = 2,
                            .create = create,
                            .before_load = form2_Portrait_scene_beforeLoad,
                            .active = [] { _Focus_Keyboard(textfield_email_address); },
                            .back = button_cancel_login_onRelease}};

}  // namespace app::sign_in_screen
