#include "screens/account/test_tools.h"

#include "app/platform/runtime.h"
#include "screens/account/account_actions.h"
#include "screens/account/tester.h"
#include "screens/friends/panic.h"
#include "test_tools.sql.h"

namespace app::account_screen {

static Response Resp_Virtual_GPS_Admin_Password_Verification{"Resp_Virtual_GPS_Admin_Password_Verification"};

void set_test_date() {
    const std::string date = _System_Date_Time_Forced.empty() ? _Date_Time() : _System_Date_Time_Forced;
    _Inputbox("Test Date", "Set the test date_time",
              {.yes = "Set", .on_yes = set_test_date_time, .no = "", .typed = date});
}

void switch_virtual_gps_on() {
    if (alert_needs_code()) return ask_to_end_alert();
    if (_Virtual_GPS_AdminUser.empty())
        return _Msgbox("", _Word("To User Virtual GPS you must set a Virtual GPS Admin User !"));
    switch_virtual_gps(true);
    _Msgbox("", _Word("Virtual GPS has been turned ON"));
}

void switch_virtual_gps_off() {
    switch_virtual_gps(false);
    _Msgbox("", _Word("Virtual GPS has been turned OFF"));
}

// ---- whose position it is

static void _Virtual_GPS_Admin_Password_Verification(const std::string& user) {
    const Response& answer = Resp_Virtual_GPS_Admin_Password_Verification;
    if (_Val(answer["N"]) != 1) return _Msgbox("", _Word("Admim user or password incorrect !"));
    _Virtual_GPS_AdminUser = _Lcase(user);
    _Save_To_Disk("$D_Virtual_Admin_User", _Virtual_GPS_AdminUser);
    options.renew();
    _Msgbox("", _Word("Admin user") + " (" + user + ") " + _Word("Set !"));
}

static void verify(const std::string& user, const std::string& digest) {
    options.wait_for_server(true);
    _DB_Retrieve_Light(
        _Server_URL, sql::virtual_gps_user, {{"user", user}, {"pwd", digest}},
        Resp_Virtual_GPS_Admin_Password_Verification,
        [user] {
            options.wait_for_server(false);
            _Virtual_GPS_Admin_Password_Verification(user);
        },
        [=] {
            options.wait_for_server(false);
            network_error([=] { verify(user, digest); });
        });
}

static void _Set_The_Virtual_GPS_AdminUser(const std::string& typed) {
    if (_Instr(1, typed, "****")) return;  // as it was offered
    const double comma = _Instr(1, typed, ",");
    if (comma == 0)
        return _Msgbox("", _Word("You must provide the pair User,Password in order to set the Admin User "
                                 "Virtual GPS !"));
    verify(_Trim(_Left(typed, comma - 1)), _Sha256(_Trim(_Right(typed, _Len(typed) - comma))));
}

void choose_virtual_gps_user() {
    _Inputbox("Set Admin User for Virtual GPS", "Username,Password",
              {.yes = "Set",
               .on_yes = _Set_The_Virtual_GPS_AdminUser,
               .no = "",
               .typed = _Virtual_GPS_AdminUser + ",******"});
}

}  // namespace app::account_screen
