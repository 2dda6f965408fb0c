// Sign-up: takes a visitor's data, checks that e-mail and phone are free, and sends a code to the phone.
#include "screens/account/sign_up_screen.h"

#include "app/platform/runtime.h"
#include "app/platform/sent_code.h"
#include "engine/input.h"
#include "screens/account/session.h"
#include "sign_up_screen.sql.h"

namespace app {

void send_phone_code(std::function<void(bool is_sent)> done) {
    if (code_in_hand.empty()) code_in_hand = codigo_telefono;
    codigo_telefono = _Random_Digits(4);
    send_code(codigo_telefono,
              {.name = registration_first + " " + registration_last,
               .phone = registration_phone,
               .email = registration_email,
               .by_template = _Whatsapp_Verification},
              [done = std::move(done)](bool is_sent) {
                  if (is_sent) code_in_hand = "";
                  done(is_sent);
              });
}

bool is_phone_code(const std::string& typed) {
    return typed == codigo_telefono || (!code_in_hand.empty() && typed == code_in_hand);
}

// At the beginning and the end of a registration. In between, a user who comes back from the next step finds
// what he has typed.
static void forget_entries() {
    for (std::string* entry :
         {&registration_first, &registration_last, &registration_email, &registration_phone,
          &registration_pwd, &referral_code_used_during_registration, &codigo_telefono, &code_in_hand})
        entry->clear();
}

void end_registration() {
    forget_entries();
    _Registration_Just_Completed = true;
}

void enter_own_account(std::function<void()> taken, std::function<void()> go_on) {
    const std::string email = _Lcase(registration_email);
    const auto and_tell = [go_on](void (*tell)()) {
        return [=] {
            go_on();
            tell();
        };
    };
    sign_in(email, password_digest(email, registration_pwd),
            {.unknown = std::move(taken),
             .disabled = and_tell(account_disabled),
             .unreachable = and_tell([] { network_error(); }),
             .accepted = end_registration});
}

}  // namespace app

namespace app::sign_up_screen {

static Response resp_verify_email{"resp_verify_email"}, resp_verify_phone{"resp_verify_phone"};

static Object textfield_first_name, textfield_last_name, textfield_email, textfield_pwd,
    textfield_phone_number, textfield_referral_code, button_sign_up;
static Wait wait_for_server;
static std::string first, last, email, phone;
static const OfUser names_of_user{first, last, email, phone};

static void stop_with(const std::string& title, const std::string& text) {
    wait_for_server(false);
    _Msgbox(title, text);
}

static void failed_verification_completed() {
    wait_for_server(false);
    network_error();
}

static void phone_verification_completed() {
    if (resp_verify_phone.found())
        return stop_with(_Word("Invalid Phone Number"),
                         _Word("This phone number belongs to an existing account. Please try to recover your "
                               "password or provide a different phone number."));
    if (!resp_verify_phone.none()) return failed_verification_completed();
    codigo_telefono = code_in_hand = "";
    if (!_Phone_Verification) return _Goto(screens::confirm_phone);
    send_phone_code(
        [](bool is_sent) { is_sent ? _Goto(screens::confirm_phone) : failed_verification_completed(); });
}

static void tell_taken_email() {
    stop_with(_Word("Invalid Email"),
              _Word("This email belongs to an existing account. Please try to recover your password or "
                    "provide a different email address."));
}

static void email_verification_completed() {
    if (resp_verify_email.found()) return enter_own_account(tell_taken_email, [] { wait_for_server(false); });
    if (!resp_verify_email.none()) return failed_verification_completed();
    _DB_Retrieve_Light(_Server_URL, sql::user_with_phone, {{"phone", phone}}, resp_verify_phone,
                       unless_left(phone_verification_completed), either_way);
}

// The number with its country code, "" when it is too short.
static std::string normalised_phone(const std::string& typed) {
    const std::string number = full_number(typed);
    return _Len(_Replace(number, "+", "")) >= phone_length ? number : "";
}

// What the user must correct first, as title and text; none when the form is complete.
static std::pair<std::string, std::string> fault_of_entries() {
    if (_Len(first) < 2)
        return {_Word("Invalid Name"), _Word("First Name must be two or more character long")};
    if (_Len(last) < 2)
        return {_Word("Invalid Last Name"), _Word("Last Name must be two or more character long")};
    if (!_Instr(1, email, "@") || !_Instr(1, email, "."))
        return {_Word("Invalid Email Address"), _Word("Please enter a valid email address")};
    if (_Len(registration_pwd) < 6)
        return {_Word("Invalid Password"), _Word("Password must be six or more character long")};
    if (phone.empty())
        return {_Word("Invalid Phone Number"),
                _Word("Phone number must be {digits} or more digits long", {{"digits", _Str(phone_length)}})};
    return {};
}

static void button_sign_up_onRelease() {
    first = _Trim(_Get_Text(textfield_first_name));
    last = _Trim(_Get_Text(textfield_last_name));
    email = _Trim(_Get_Text(textfield_email));
    phone = normalised_phone(_Trim(_Get_Text(textfield_phone_number)));
    registration_pwd = _Trim(_Get_Text(textfield_pwd));
    referral_code_used_during_registration = _Get_Text(textfield_referral_code);
    const auto [title, text] = fault_of_entries();
    if (!title.empty()) return stop_with(title, text);

    wait_for_server(true);
    registration_first = first;
    registration_last = last;
    registration_email = email;
    registration_phone = phone;
    _DB_Retrieve_Light(_Server_URL, sql::user_with_email, {{"email", email}}, resp_verify_email,
                       email_verification_completed, either_way);
}

static void leave_for(const char* screen) {
    forget_entries();
    _Goto(screen);
}
static void button_cancel_sign_up_onRelease() { leave_for(screens::welcome); }
static void label_already_account_sign_in_release() {
    leave_form([] { leave_for(screens::sign_in); });
}
static void label_terms_and_conditions_release() { _OpenURL(_Server_URL + "/terms"); }
static void img_view_password2_ended_touch() { _Set_Secure(textfield_pwd, false); }

static void create() {
    create_brand_header();
    close_button("cancel_sign_up", form0_Portrait_back_key_press);
    title("registration_title", page_top + 16, _Word("Registration"));

    textfield_first_name = captioned_entry("first_name", 208, _Word("Nombre"));
    textfield_last_name = captioned_entry("last_name", 288, _Word("Last Name"));
    textfield_email = captioned_entry("email", 368, _Word("Email"), engine::Typing::email);
    entry_caption("pwd", 448, _Word("Password"));
    textfield_pwd = secret_entry("pwd", 448, _Word("Password"));
    icon("view_password2", entry_icon_x, 448, 32, "Other_Icons/View_Password.png",
         img_view_password2_ended_touch);
    textfield_phone_number = captioned_entry("phone_number", 528, _Word("Phone Number"),
                                             engine::Typing::phone, _Word("Country Code+Phone Number"));
    textfield_referral_code = captioned_entry("referral_code", 608, _Word("Optional Invitation Code"));

    paragraph("by_signing_up", 674, 64,
              _Word("By clicking Sign up you agree to the following Terms and Conditions without "
                    "reservation."));
    link("terms_and_conditions", 728, _Word("Terms and Conditions"), label_terms_and_conditions_release);
    button_sign_up = button("sign_up", 786, _Word("Register"), button_sign_up_onRelease);
    wait_for_server = {button_sign_up, wait_picture("wait_hour_glass", look::center, 848)};
    link("already_account_sign_in", 908, _Word("Already have an account? Login now"),
         label_already_account_sign_in_release);
    create_gps_status("current_gps_situation");
}

static void form3_Portrait_scene_beforeLoad() {
    Get_App_Settings();
    renew_brand_header();
    wait_for_server(false);
    _Set_Secure(textfield_pwd, true);
    engine::put_back(textfield_first_name, registration_first);
    engine::put_back(textfield_last_name, registration_last);
    engine::put_back(textfield_email, registration_email);
    engine::put_back(textfield_pwd, registration_pwd);
    engine::put_back(textfield_phone_number, registration_phone);
    engine::put_back(textfield_referral_code, referral_code_used_during_registration);
    _default_keyboard_slide_dy_(80);
}

static const Screen screen{{.number = 3,
                            .create = create,
                            .before_load = form3_Portrait_scene_beforeLoad,
                            .back = button_cancel_sign_up_onRelease}};

}  // namespace app::sign_up_screen
