#pragma once
#include <string>

// What testers of the platform can do with their phone, and nobody else: follow a position that the server
// gives, and live at another date.
namespace app {

// Those whom the settings name; on a desk everybody.
bool is_tester();

// The virtual GPS: about once a second the phone takes the position of the account `_Virtual_GPS_AdminUser`,
// in place of its own, on every screen. It ends with the user's right to it.
void switch_virtual_gps(bool on);

inline std::string _System_Date_Time_Forced;  // as the tester typed it; "" for none
// The phone's date and time go on from there. What is no date-time, such as "", brings the real ones back.
void set_test_date_time(const std::string& typed);

void end_test_tools();  // for the sign-off

}  // namespace app
