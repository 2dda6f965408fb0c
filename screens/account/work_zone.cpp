#include "screens/account/work_zone.h"

#include "app/platform/geofences.h"
#include "app/platform/query.h"
#include "app/platform/settings.h"
#include "app/values/globals.h"
#include "screens/friends/referrals.h"
#include "work_zone.sql.h"

namespace app {

static Response Resp_Vehicles_State{"Resp_Vehicles_State"};
static Response Resp_GeoFence_Reg{"Resp_GeoFence_Reg"};

void Update_Vehicles_State() {
    Update_Vehicles_State(_Delivery_Own_Driver_Vehicle, [](bool) {});
}

void Update_Vehicles_State(bool only_for_businesses, std::function<void(bool is_told)> done) {
    const auto received = [done = std::move(done)] { done(Resp_Vehicles_State.done()); };
    _DB_Retrieve_Light(_Server_URL, sql::vehicles_state,
                       {{"UID", UserID}, {"only_business", only_for_businesses ? "T" : "F"}},
                       Resp_Vehicles_State, received, either_way);
}

void _Verify_and_Update_GeoFence_Reg() {
    const std::string here = GPS_Type_Detected == "Real GPS" ? _Current_Global_GeoFence : "";
    _DB_Retrieve_Light(
        _Server_URL, sql::work_zone, {{"UID", UserID}, {"GeoF", here}}, Resp_GeoFence_Reg,
        [] {
            const std::string zone = Resp_GeoFence_Reg["GEOFENCE_REG"];
            if (zone.empty() || zone == _Current_UserPay_Geofence) return;
            _Current_UserPay_Geofence = zone;
            _Verify_ZelPay_Id();
            _Get_Raffle_Referrals_Values(zone);
        },
        either_way);
}

}  // namespace app
