#include "screens/ride/car_report.h"

#include <utility>

#include "app/display/timers.h"
#include "app/display/visit.h"
#include "app/platform/location.h"
#include "app/platform/outbox.h"
#include "app/platform/query.h"
#include "app/values/dates.h"
#include "app/values/globals.h"
#include "app/values/numbers.h"
#include "app/values/of_user.h"
#include "app/values/text.h"
#include "screens/ride/trips.h"

namespace app {

static Response Vehic_Position_Get_Order_Type_Updated_Resp{"Vehic_Position_Get_Order_Type_Updated_Resp",
                                                           answers::any};
static bool is_sending = false;  // of two under way, the older might arrive last

// ---- whether this phone is in the car

static bool is_left_behind = false;
static double moved_at = 0;                   // by lasting_now()
static std::pair<double, double> told{0, 0};  // where this phone has told the car last

static void follow_own_moves() {
    constexpr double step_km = 0.25;
    if (!position_is_known()) return;
    static std::pair stands_at{_Global_Lat, _Global_Lon};
    if (_Geo_Distance(stands_at.first, stands_at.second, _Global_Lat, _Global_Lon) <= step_km) return;
    stands_at = {_Global_Lat, _Global_Lon};
    moved_at = lasting_now();
    is_left_behind = false;
}

bool is_on_the_move() {
    constexpr double a_minute = 60;
    return moved_at != 0 && lasting_now() - moved_at <= a_minute;
}

// Two phones side by side look the same until one of them drives away. That one doesn't believe the other,
// which needs some time to hear of it.
static bool is_believed(const Car& car) {
    constexpr double silence_seconds = 30;
    return lasting_now() - car.seen_at < silence_seconds && !is_on_the_move();
}

bool is_in_car() {
    constexpr double same_place_km = 0.5;
    const Car& car = job.car;
    const auto is_far_from = [&](double lat, double lon) {
        return _Geo_Distance(car.lat, car.lon, lat, lon) > same_place_km;
    };
    if (car.seen_at == 0) return !is_left_behind;  // the server tells nobody where it is after the trip
    const bool is_elsewhere = is_far_from(_Global_Lat, _Global_Lon) && is_far_from(told.first, told.second);
    is_left_behind = is_elsewhere && (is_left_behind || is_believed(car));
    return !is_left_behind;
}

// ---- telling

static std::string online_vehicle;
static const OfUser vehicle_of_user{online_vehicle};

static std::string driven_vehicle() {
    if (!drives()) return online_vehicle;
    return is_in_car() ? job.vehicle_id : "";
}

static void Vehic_Position_Get_Order_Type_Updated() {
    is_sending = false;
    if (Vehic_Position_Get_Order_Type_Updated_Resp.failed()) return;
    deliver_what_is_due();  // without a pause
    const bool is_cancelled =
        _Instr(1, Vehic_Position_Get_Order_Type_Updated_Resp, cancelled_by_customer) > 0;
    if (is_cancelled && drives()) look_at_trips();
}

// Where the phone was once isn't told as where it is.
static void send_position() {
    const std::string vehicle = driven_vehicle();
    if (is_sending || vehicle.empty() || !knows_where_it_is()) return;
    is_sending = true;
    told = {_Global_Lat, _Global_Lon};
    _Plain_Request("/Update_Driver_Location_Get_Order_Type.asp",
                   {{"Db", _ASP_Db},
                    {"Pwd", _ASP_Pwd},
                    {"vehicle_id", vehicle},
                    {"Vehicle_lat", _Global_Lat},
                    {"Vehicle_lon", _Global_Lon},
                    {"Vehicle_ang", _Global_Ang},
                    {"JobID", drives() ? Value(job.id) : Value("")}},
                   Vehic_Position_Get_Order_Type_Updated_Resp, Vehic_Position_Get_Order_Type_Updated);
}

void drive_with_this_phone() {
    is_left_behind = false;
    work_for(nobody, send_position);
}

void go_online_with(const std::string& vehicle) {
    if (std::exchange(online_vehicle, vehicle) != vehicle) work_for(nobody, send_position);
}

void report_position() {
    constexpr double every_ms = 5000;
    on_position(follow_own_moves);
    work_for(nobody, [] { _Timer_Create(every_ms, send_position, 0); });
}

}  // namespace app
