#include "screens/ride/car_report.h"

#include <optional>
#include <utility>

#include "app/display/timers.h"
#include "app/display/visit.h"
#include "app/platform/location.h"
#include "app/platform/outbox.h"
#include "app/platform/query.h"
#include "app/values/dates.h"
#include "app/values/globals.h"
#include "app/values/numbers.h"
#include "app/values/text.h"
#include "screens/ride/trips.h"

namespace app {

static Response Vehic_Position_Get_Order_Type_Updated_Resp{"Vehic_Position_Get_Order_Type_Updated_Resp",
                                                           answers::any};
static bool is_sending = false;                             // of two under way, the older might arrive last
static std::optional<std::pair<double, double>> left_from;  // where this phone was when it took the job up

constexpr double same_place_km = 0.5;

// Two phones that took the job up side by side look the same, until one of them drives away.
static bool has_left() {
    if (!position_is_known()) return false;
    if (!left_from) left_from = {_Global_Lat, _Global_Lon};
    return _Geo_Distance(left_from->first, left_from->second, _Global_Lat, _Global_Lon) > same_place_km;
}

static bool is_elsewhere(const Car& car) {
    constexpr double silence_seconds = 15;
    return car.seen_at != 0 && lasting_now() - car.seen_at < silence_seconds &&
           _Geo_Distance(car.lat, car.lon, _Global_Lat, _Global_Lon) > same_place_km;
}

static bool is_in_car() { return !drives() || has_left() || !is_elsewhere(job.car); }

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
    if (is_sending || !_Driving_a_Vehicle || !Vehic_Id_Selected || !knows_where_it_is() || !is_in_car())
        return;
    is_sending = true;
    _Plain_Request("/Update_Driver_Location_Get_Order_Type.asp",
                   {{"Db", _ASP_Db},
                    {"Pwd", _ASP_Pwd},
                    {"vehicle_id", *Vehic_Id_Selected},
                    {"Vehicle_lat", _Global_Lat},
                    {"Vehicle_lon", _Global_Lon},
                    {"Vehicle_ang", _Global_Ang},
                    {"JobID", drives() ? Value(job.id) : Value("")}},
                   Vehic_Position_Get_Order_Type_Updated_Resp, Vehic_Position_Get_Order_Type_Updated);
}

void report_position() {
    constexpr double every_ms = 5000;
    left_from.reset();
    work_for(nobody, [] {  // for each driver who uses this phone
        static const Timer beat = _Timer_Create(every_ms, send_position, 0);
        static_cast<void>(beat);
        send_position();
    });
}

}  // namespace app
