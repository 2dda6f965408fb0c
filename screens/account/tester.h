#pragma once
#include <string>

// What testers of the platform can do with their phone, and nobody else: follow a position that the server
// gives, and live at another date.
namespace app {

// Those whom the settings name; on a desk and in a build for testers everybody.
bool is_tester();
// Also whoever finds a phone on which one of these is on: he can end it. They outlast the sign-off, so that a
// tester can look at the same place and day as somebody else, and end with the app.
bool has_test_tools();

// The virtual GPS: about once a second the phone takes the position of the account `_Virtual_GPS_AdminUser`,
// in place of its own, on every screen.
void switch_virtual_gps(bool on);

inline std::string _System_Date_Time_Forced;  // stays: as above. As the tester typed it; "" for none
// The phone's date and time go on from there. What is no date-time, such as "", brings the real ones back.
void set_test_date_time(const std::string& typed);

}  // namespace app
