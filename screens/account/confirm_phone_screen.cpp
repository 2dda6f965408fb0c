// Completes a registration: checks the code from the phone, creates the account and signs it in.
#include "app/platform/runtime.h"
#include "confirm_phone_screen.sql.h"
#include "screens/account/session.h"
#include "screens/account/sign_up_screen.h"
#include "screens/friends/referrals.h"

namespace app::confirm_phone_screen {

static Response Resp_Get_Referral{"Resp_Get_Referral"}, Resp_Get_Referral_Step2{"Resp_Get_Referral_Step2"};
static Response Resp_Registration{"Resp_Registration"};

static Object textfield_sms_code, label_enter_sms_code, label_no_phone_confirmation, label_send_code_again,
    button_complete_registration, img_wait_for_reg;

// The same in every try, so that the server creates the account once even if its answers are lost.
static std::string rowid;
static std::string email, pwd, first_no_spaces;
static const OfUser registration_of_user{rowid, email, pwd, first_no_spaces};

static void show_waiting(bool waiting) {
    _Visible(img_wait_for_reg, waiting);
    _Visible(button_complete_registration, !waiting);
    _Enabled(button_complete_registration, !waiting);
}
static void disable_button_complete_registration() { show_waiting(true); }
static void enable_button_complete_registration() { show_waiting(false); }

static void Registration_Failed() {
    enable_button_complete_registration();
    network_error();
}

// ---- the account exists: sign it in

static void enter_app() {
    end_registration();
    store_login(email, pwd);
    // From here on the launch screen can do it too, and tells what is in the way.
    const auto launch = [] { _Goto(screens::launch); };
    sign_in(email, pwd, {.unknown = launch, .disabled = launch, .unreachable = launch});
}

// ---- creating the account. A visitor who leaves the screen wants none, or tries again: one that is made all
// the same then lets him in.

static void tell_taken_email() {
    _Goto(screens::sign_up);
    _Msgbox(
        _Word("Invalid Email"),
        _Word("This email belongs to an existing account. Please try to recover your password or provide a "
              "different email address."));
}

static void Registration_Completed() {
    if (!Resp_Registration.found()) return Registration_Failed();
    if (Resp_Registration.is("IS_NEW")) return enter_app();
    enter_own_account(tell_taken_email, enable_button_complete_registration);
}

// "20260303_09_05"
static std::string minute_stamp(const std::string& date_time) {
    return _Replace(_Replace(_Replace(_Left(date_time, 16), "-", ""), " ", "_"), ":", "_");
}

static void _Insert_User_on_DB(const std::string& referral_code) {
    _DB_Retrieve_Light(_Server_URL, sql::create_user,
                       {{"address", _Last_Address},
                        {"Country", _Last_Country},
                        {"Country_Code2", _Last_Country_Code},
                        {"City", _Last_City},
                        {"Region", _Last_Zone},
                        {"State", _Last_State},
                        {"referral_code_used_during_registration", referral_code_used_during_registration},
                        {"rowid", rowid},
                        {"First_Name", registration_first},
                        {"referral_code", _Lcase(referral_code)},
                        {"Last_Name", registration_last},
                        {"Email", email},
                        {"Password", pwd},
                        {"Phone", registration_phone},
                        {"RegistrationDateTime", _Date() + " " + _Time24()},
                        {"LastOnline_YYYYMMDD_HHMM", minute_stamp(_Date_Time24())},
                        {"Current_Profile_GeoFence", _Current_Profile_GeoFence},
                        {"DEVINFO", "Version=" + _System_Info("build") + ", Manufacturer=" +
                                        _System_Info("manufacturer") + ", Model=" + _System_Info("model")},
                        {"LatReg", _Global_Lat},
                        {"LonReg", _Global_Lon},
                        {"Gps_Type", GPS_Type_Detected}},
                       Resp_Registration, unless_left(Registration_Completed), either_way);
}

// ---- the user's own referral code: the first name, with a number when others have it

static void Execute_Registration_Step2() {
    if (Resp_Get_Referral_Step2.failed()) return Registration_Failed();
    const double highest = Resp_Get_Referral_Step2.none() ? 1 : _Val(Resp_Get_Referral_Step2["N"]);
    _Insert_User_on_DB(first_no_spaces + _Str(highest + 1));
}

static void Execute_Registration() {
    if (Resp_Get_Referral.failed()) return Registration_Failed();
    if (_Val(Resp_Get_Referral["N"]) == 0) return _Insert_User_on_DB(first_no_spaces);
    _DB_Retrieve_Light(_Server_URL, sql::highest_code, {{"firstname", first_no_spaces}},
                       Resp_Get_Referral_Step2, unless_left(Execute_Registration_Step2), either_way);
}

// The user's own from now on. The phone may have found its place only while he waited for the code.
static void find_area() {
    const std::string area = work_zone();
    _Current_Profile_GeoFence = _Current_UserPay_Geofence = area;
    if (area.empty()) return;
    _Get_Raffle_Referrals_Values(area);
    _Verify_ZelPay_Id();
}

static void button_complete_registration_onRelease() {
    if (!codigo_telefono.empty() && !is_phone_code(_Trim(_Get_Text(textfield_sms_code))))
        return _Msgbox("", _Word("Phone verification code does not match. Please check and try again."));
    disable_button_complete_registration();
    find_area();
    email = _Lcase(registration_email);
    pwd = password_digest(email, registration_pwd);
    first_no_spaces = _Pick_Value_C(_Trim(registration_first), 1, " ");
    if (first_no_spaces.empty()) first_no_spaces = "abc";
    _DB_Retrieve_Light(_Server_URL, sql::users_with_code, {{"firstname", first_no_spaces}}, Resp_Get_Referral,
                       unless_left(Execute_Registration), either_way);
}

// ---- another code

static void label_send_code_again_release() {
    show_waiting(true);
    send_phone_code([](bool is_sent) {
        show_waiting(false);
        if (!is_sent) return network_error(label_send_code_again_release);
        _Text(textfield_sms_code, "");
        _Flying_Box(_Word("A new code is on its way. The earlier one is no longer valid."));
    });
}

// ---- the screen

static void create() {
    create_brand_header();
    title("complete_registration_title", page_top + 16, _Word("Complete your registration"));
    textfield_sms_code = entry("sms_code", 216, _Word("Code"), engine::Typing::number);
    label_enter_sms_code = paragraph("enter_sms_code", 276, 48,
                                     _Word("Enter above the Code that we sent to your phone number."));
    label_no_phone_confirmation =
        paragraph("no_phone_confirmation", 216, 48, _Word("No Phone Confirmation is needed."));
    button_complete_registration = button("complete_registration", 356, _Word("Complete Registration"),
                                          button_complete_registration_onRelease);
    img_wait_for_reg = wait_picture("wait_for_reg", look::center, 356);
    label_send_code_again =
        link("send_code_again", 420, _Word("Send again [code]"), label_send_code_again_release);
    close_button("cancel_registration", [] { _Goto(screens::sign_up); });
    paragraph(
        "do_not_close", 514, 120,
        _Word("If you close this screen you will have to start the registration process all over again. "
              "You can leave it on background while you check your codes."));
}

static void form31_Portrait_scene_beforeLoad() {
    Settings_Ready = false;  // the next position loads zones and settings again
    rowid = _Random_Digits(15);
    _Last_Address = _Last_Zone = _Last_City = _Last_State = _Last_Country_Code = _Last_Country = "";
    renew_brand_header();

    const bool needs_no_code = !_Phone_Verification;
    _Text(textfield_sms_code, "");
    _Visible(textfield_sms_code, !needs_no_code);
    _Visible(label_enter_sms_code, !needs_no_code);
    _Visible(label_send_code_again, !needs_no_code);
    _Visible(label_no_phone_confirmation, needs_no_code);
    if (!needs_no_code) return enable_button_complete_registration();
    disable_button_complete_registration();
    _Timer_Create(1000, unless_left(button_complete_registration_onRelease));
}

static void begin_typing() {
    if (_Is_Visible(textfield_sms_code)) _Focus_Keyboard(textfield_sms_code);
}

static const Screen screen{{.number = 31,
                            .create = create,
                            .before_load = form31_Portrait_scene_beforeLoad,
                            .active = begin_typing,
                            .back = [] { _Goto(screens::sign_up); }}};

}  // namespace app::confirm_phone_screen
