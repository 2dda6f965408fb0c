// Follows a vehicle of the user's fleet on the map, online or not.
#include "app/platform/runtime.h"
#include "engine/letters.h"
#include "fleet_map_screen.sql.h"
#include "screens/business/fleet_vehicle.h"
#include "screens/maps/drive_map.h"

namespace app::fleet_map_screen {

static Response Resp_Get_Last_Fleet_Position{"Resp_Get_Last_Fleet_Position"};
static const std::string map_name = "luc_map_last_position";
static DriveMap luc_map_last_position{map_name, 560};
static bool is_asking = false;

constexpr double sheet_top = 868;

static std::string description(const Record& car) {
    std::string text;
    const auto add = [&](const char* caption, const std::string& value) {
        text += (text.empty() ? "" : " · ") + captioned(_Word(caption), value);
    };
    add("Car Type", car["CARTYPE1"][1]);
    add("Vehicle Make", car["MAKE"][1]);
    add("Vehicle Model", car["MODEL"][1]);
    add("License Plate", engine::in_capitals(car["LICENSEPLATE"][1]));
    return text;
}

static void _Get_Last_Fleet_Position() {
    if (visit_is_over()) return;
    is_asking = false;
    if (Resp_Get_Last_Fleet_Position.failed())
        return show_trip_status(_Word("We can't reach our server right now."), "");
    if (Resp_Get_Last_Fleet_Position.none())
        return show_trip_status(_Word("This vehicle is no longer in your fleet."), "");
    const Record& car = Resp_Get_Last_Fleet_Position.DB_REC;
    const double lat = _Val(car["CURRENT_LAT"][1]), lon = _Val(car["CURRENT_LON"][1]);
    if (lat == 0 && lon == 0)
        return show_trip_status(_Word("This vehicle has not told its position yet."), description(car));
    const std::string state = car["CURRENT_STATE"][1];
    show_trip_status(state == "T" ? _Word("Vehicle Online") : _Word("Vehicle Offline"), description(car));
    luc_map_last_position.move_car(lat, lon, _Val(car["CURRENT_ANGLE"][1]));
}

// One question at a time: a slow server doesn't get one each second.
static void timercode_refresh_fleet_map_current_position_timer_listener() {
    if (std::exchange(is_asking, true)) return;
    _DB_Retrieve_Light(_Server_URL, sql::fleet_position, {{"vid", fleet_vehicle}, {"UID", UserID}},
                       Resp_Get_Last_Fleet_Position, _Get_Last_Fleet_Position, either_way);
}

static void img_back_to_fleet_car_details_ended_touch() { _Goto(screens::fleet_vehicle); }

static void create() {
    luc_map_last_position.create();
    band_head("back_to_fleet_car_details", _Word("Last Position"));
    luc_map_last_position.compass("fleet_compass", 0);
    create_trip_sheet(sheet_top);
    constexpr double three_lines = 64;  // there is no tab bar below them
    const Object vehicle = _objItem("label_trip_details");
    vehicle.resize(look::inner_width, three_lines);
    vehicle.move(look::center, sheet_top + 86);
    screen_timer(1000, timercode_refresh_fleet_map_current_position_timer_listener);
}

static void form72_Portrait_scene_beforeLoad() {
    is_asking = false;
    _Remove_Map(map_name);  // another vehicle isn't where the last one was
    luc_map_last_position.begin();
    show_trip_status(_Word("Waiting for the position"), "");
    timercode_refresh_fleet_map_current_position_timer_listener();
}

static const Screen screen{{.number = 72,
                            .create = create,
                            .before_load = form72_Portrait_scene_beforeLoad,
                            .back = img_back_to_fleet_car_details_ended_touch}};

}  // namespace app::fleet_map_screen
