#include "screens/account/tester.h"

#include <algorithm>

#include "app/display/timers.h"
#include "app/display/visit.h"
#include "app/platform/location.h"
#include "app/platform/query.h"
#include "app/platform/settings.h"
#include "app/values/build_settings.h"
#include "app/values/dates.h"
#include "app/values/globals.h"
#include "app/values/numbers.h"
#include "app/values/of_user.h"
#include "app/values/text.h"

namespace app {

static Response Resp_Get_VGPS{"Resp_Get_VGPS"};

static const OfPhone admin_of_phone{"Virtual_Admin_User"};

static Timer timercode_virtual_gps_onoff = 0;
static std::string _VirtualGPS_Last_Lat = "-1", _VirtualGPS_Last_Lon = "-1";  // stays: as said in the header
static bool _Initial_Position_After_On = false;  // the next one counts, though it may be the last one again

bool is_tester() {
    if (_Simulator_Version || build::web_model == std::string("QUORVIA")) return true;
    const List testers = _String_to_Table(_Replace(_Lcase(_App_GPS_Users), " ", ""), ",");
    const std::string email = _Lcase(_User_Email);
    return !email.empty() && std::find(testers.begin(), testers.end(), email) != testers.end();
}

// ---- virtual GPS

static void take_position(const std::string& lat, const std::string& lon) {
    if (lat == _VirtualGPS_Last_Lat && lon == _VirtualGPS_Last_Lon && !_Initial_Position_After_On) return;
    _Initial_Position_After_On = false;
    const std::string angle = _Str(_Deg(_Angle_Between_Two_Points(
        _Val(_VirtualGPS_Last_Lat), _Val(_VirtualGPS_Last_Lon), _Val(lat), _Val(lon))));
    _VirtualGPS_Last_Lat = lat;
    _VirtualGPS_Last_Lon = lon;
    Execute_Location_Functionality(lat, lon, angle);
}

static void Get_VGPS() {
    if (!_VirtualGPS_Set_ON) return;
    _Timer_Resume(timercode_virtual_gps_onoff);
    const List position = _String_to_Table(Resp_Get_VGPS.text(), "|");
    if (Resp_Get_VGPS.failed() || position.count() < 2) return;
    // It is for whatever screen shows, as the device's own ones are.
    whatever_shows([&] { take_position(_Trim(position[1]), _Trim(position[2])); });
}

static void timercode_virtual_gps_onoff_timer_listener() {
    _Timer_Pause(timercode_virtual_gps_onoff);
    _Plain_Request("/__Get_Virtual_GPS2.asp",
                   {{"pwd", _ASP_Pwd}, {"Db", _ASP_Db}, {"adminuser", _Virtual_GPS_AdminUser}}, Resp_Get_VGPS,
                   Get_VGPS);
}

void switch_virtual_gps(bool on) {
    constexpr double period_ms = 1000;
    _VirtualGPS_Set_ON = _Initial_Position_After_On = on;
    if (!on) return _Timer_Pause(timercode_virtual_gps_onoff);
    if (timercode_virtual_gps_onoff) return _Timer_Resume(timercode_virtual_gps_onoff);
    work_for(nobody, [] {  // it stays on for whoever signs in next
        timercode_virtual_gps_onoff = _Timer_Create(period_ms, timercode_virtual_gps_onoff_timer_listener, 0);
    });
}

// ---- test date

void set_test_date_time(const std::string& typed) {
    _System_Date_Time_Forced = typed;
    pretend_date_time(typed);
}

bool has_test_tools() { return is_tester() || _VirtualGPS_Set_ON || !_System_Date_Time_Forced.empty(); }

}  // namespace app
