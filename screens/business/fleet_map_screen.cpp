// Follows a vehicle of the user's fleet on the map, online or not.
#include "app/platform/runtime.h"
#include "engine/letters.h"
#include "fleet_map_screen.sql.h"
#include "screens/business/fleet_vehicle.h"
#include "screens/maps/drive_map.h"

namespace app::fleet_map_screen {

// Polls the server for the last known position of fleet_vehicle and shows it on a map, with a
// sheet below that describes the vehicle. Each opening clears what was known, empties the map and
// starts the poll; ask_server() sends the request and _Get_Last_Fleet_Position() takes the answer.
// From there show_answer() keeps the description and the time of the position, which show() adds
// to whatever state is to be told. Leaving the screen ends the poll.
static Response Resp_Get_Last_Fleet_Position{"Resp_Get_Last_Fleet_Position"};
// The map is created and removed by this same name. It stands before luc_map_last_position because
// that object is built from it.
static const std::string map_name = "luc_map_last_position";
static DriveMap luc_map_last_position{map_name, 560};

constexpr double sheet_top = 868;

// The separator goes in only once there is some text, so the description doesn't begin with a dot.
static std::string description(const Row& car) {
    std::string text;
    const auto add = [&](const char* caption, const std::string& value) {
        text += (text.empty() ? "" : " · ") + captioned(_Word(caption), value);
    };
    add("Car Type", car["CARTYPE1"]);
    add("Vehicle Make", car["MAKE"]);
    add("Vehicle Model", car["MODEL"]);
    add("License Plate", engine::in_capitals(car["LICENSEPLATE"]));
    return text;
}

static std::string details;  // of the vehicle
static const OfUser details_of_user{details};
// 0 stands for a position that isn't known.
static double seen_at = 0;  // when it was where the map shows it

static void show(const std::string& state) {
    show_trip_status(state, with_time_of_position(details, seen_at));
}

static void show_answer(const Row& car) {
    const double lat = _Val(car["CURRENT_LAT"]), lon = _Val(car["CURRENT_LON"]);
    // Only 0, 0 counts as no position; a vehicle on the equator, with latitude 0 and another
    // longitude, is still shown.
    const bool has_position = lat != 0 || lon != 0;
    details = description(car);
    // The age becomes a moment: at 1000 with an age of 30, seen_at is 970. Kept this way, it
    // remains right when show() runs again later without a new answer.
    seen_at = has_position ? lasting_now() - _Val(car["POSITION_AGE"]) : 0;
    if (!has_position) return show(_Word("This vehicle has not told its position yet."));
    show(car.is("CURRENT_STATE") ? _Word("Vehicle Online") : _Word("Vehicle Offline"));
    luc_map_last_position.move_car(lat, lon, _Val(car["CURRENT_ANGLE"]));
}

static void _Get_Last_Fleet_Position() {
    const Response& answer = Resp_Get_Last_Fleet_Position;
    // Goes past show(), so that the details of a vehicle that has left the fleet aren't repeated.
    if (answer.none()) return show_trip_status(_Word("This vehicle is no longer in your fleet."), "");
    show_answer(answer.DB_REC);
}

static void ask_server();
// The poll and ask_server() name each other, hence the declaration above. On silence, show() still
// tells the last details and their time.
static Poll position{
    {.ask = ask_server, .on_silence = [] { show(_Word("We can't reach our server right now.")); }}};

static void ask_server() {
    _DB_Retrieve_Light(_Server_URL, sql::fleet_position, {{"vid", fleet_vehicle}, {"UID", UserID}},
                       Resp_Get_Last_Fleet_Position,
                       position.answer(Resp_Get_Last_Fleet_Position, _Get_Last_Fleet_Position), either_way);
}

static void img_back_to_fleet_car_details_ended_touch() { _Goto(screens::fleet_vehicle); }

static void create() {
    luc_map_last_position.create();
    band_head("back_to_fleet_car_details", _Word("Last Position"));
    constexpr double sign = 44, sign_x = look::width - look::margin - sign / 2;
    _Create_Animation(true, "fleet_sonar", "Other_Icons/SOS3.png", sign_x, look::header_height / 2, sign,
                      sign, 2, 1, 500, 2);
    luc_map_last_position.compass("fleet_compass", 0);
    create_trip_sheet(sheet_top);
    constexpr double three_lines = 64;  // there is no tab bar below them
    // create_trip_sheet() makes this label, so it has to run before the label is looked up and
    // given room for three lines.
    const Object vehicle = _objItem("label_trip_details");
    vehicle.resize(look::inner_width, three_lines);
    vehicle.move(look::center, sheet_top + 86);
}

// details and seen_at are cleared before show(), or the last vehicle's description would stand
// beside the waiting message. The poll begins last, once the map is ready for an answer.
static void form72_Portrait_scene_beforeLoad() {
    details = "";
    seen_at = 0;
    _Remove_Map(map_name);  // another vehicle isn't where the last one was
    luc_map_last_position.begin();
    show(_Word("Waiting for the position"));
    position.begin();
}

static const Screen screen{{.number = 72,
                            .create = create,
                            .before_load = form72_Portrait_scene_beforeLoad,
                            .back = img_back_to_fleet_car_details_ended_touch,
                            .leave = [] { position.end(); }}};

}  // namespace app::fleet_map_screen
