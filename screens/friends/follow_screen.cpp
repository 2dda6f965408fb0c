// Follows somebody on the map: the car of a ride that is shared with the user, or a person who has raised an
// alert. It ends with the ride or the alert, and tells so.
#include "screens/friends/follow_screen.h"

#include "app/platform/runtime.h"
#include "follow_screen.sql.h"
#include "screens/maps/drive_map.h"
#include "screens/ride/ride.h"
#include "screens/store/store_card.h"

namespace app {

static Tracked tracked;
static const OfUser tracked_by_user{tracked};

void follow(const Tracked& whom) {
    tracked = whom;
    _Goto(screens::follow);
}

namespace follow_screen {

static const std::string map_name = "luc_map_tracking";
static DriveMap luc_map_tracking{map_name, look::height / 2};
static Object img_tracking_compass;
static double heard_at = 0;            // the latest answer about the position, as _Timer()
static bool is_on_map = false;         // some answer had a position
static std::optional<double> aged_at;  // when the server has told its age
static double age = 0;                 // in seconds
static double metres_off = 0;          // that it may be
static std::string told_alert;         // the ride whose follower knows that its friend needs help
static const OfUser told_alert_of_user{told_alert};

static void ask_server();
static Poll news{{.ask = ask_server, .tells_silence = [] { return false; }}};  // the sheet does

constexpr double details_top = page_top, sheet_top = 860;

// ---- where they are

static bool is_car() { return tracked.kind == Tracked::Kind::ride; }

static void back_to_list() { _Goto(screens::tracking); }

static void end() {
    news.end();
    _Msgbox(
        "",
        is_car() ? _Word("This ride has ended.") : _Word("This user no longer has the panic button active!"),
        back_to_list);
}

// The alert has its own place in the list, first of all: it tells how to call her, and where she is herself.
static void look_for_alert(bool has_alert) {
    const std::string ride = has_alert ? tracked.row["ID"].text() : "";
    if (std::exchange(told_alert, ride) == ride || !has_alert) return;
    _Msgbox(_Word("Panic Button"), _Word("{name} needs help.", {{"name", tracked.row["FULL_NAME"]}}),
            back_to_list);
}

// A receiver or a phone can fall silent: what it told last is shown as what it is.
static std::string age_in_words(double seconds) {
    const double minutes = _Int(seconds / 60), hours = _Int(minutes / 60);
    if (minutes < 1) return _Word("Live position");
    return hours < 2 ? _Word("Last position {minutes} min ago", {{"minutes", _Str(minutes)}})
                     : _Word("Last position {hours} h ago", {{"hours", _Str(hours)}});
}

// The phone of somebody in danger tells its place also where it knows that only roughly, as indoors.
static std::string roughness_in_words() {
    constexpr double exact_metres = 100;
    if (metres_off <= exact_metres) return "";
    return _Word("May be up to {distance} from here", {{"distance", distance_to_read(metres_off)}});
}

// Latitude and longitude; then the heading of a car, or "F" when a person's alert has ended. Any other answer
// means that nobody knows where they are.
static void show_position(const std::string& answer) {
    const List position = _String_to_Table(answer, "|");
    if (!is_car() && position[3] == "F") return end();
    const double lat = _Val(position[1]), lon = _Val(position[2]);
    if (position.count() > 1 && (lat != 0 || lon != 0)) {
        luc_map_tracking.move_car(lat, lon, is_car() ? _Val(position[3]) : 0);
        is_on_map = true;
    }
    is_on_map ? show_trip_status(age_in_words(age), roughness_in_words())
              : show_trip_status(_Word("Waiting for the position"), "");
}

static void ask_for_position() {
    static Response Acquired_Tracking_Vehicle_Location_Resp{"Acquired_Tracking_Vehicle_Location_Resp"};
    constexpr double given_up_seconds = 15;  // or what hangs takes all connections
    const auto Acquired_Tracking_Vehicle_Location_Received = [] {
        heard_at = _Timer();
        show_position(Acquired_Tracking_Vehicle_Location_Resp);
    };
    Parameters who{{"Db", _ASP_Db}, {"Pwd", _ASP_Pwd}};
    who.emplace_back(is_car() ? "Vehicle_Id" : "User_Id", tracked.row[is_car() ? "VEHICLE_ID" : "ID"]);
    who.emplace_back("My_Id", UserID);
    _Plain_Request(
        is_car() ? "/Verify_Driver_Location.asp" : "/Verify_User_Location.asp", who,
        Acquired_Tracking_Vehicle_Location_Resp,
        news.answer(Acquired_Tracking_Vehicle_Location_Resp, Acquired_Tracking_Vehicle_Location_Received),
        given_up_seconds);
}

// A position doesn't say how old it is, nor that of a car whether the ride still goes on.
static void ask_for_age() {
    static Response Resp_Tracked{"Resp_Tracked"};
    const auto received = [] {
        if (Resp_Tracked.none()) return end();
        aged_at = _Timer();
        age = _Val(Resp_Tracked["POSITION_AGE"]);
        metres_off = is_car() ? 0 : _Val(Resp_Tracked["POSITION_METRES"]);
        if (is_car()) look_for_alert(Resp_Tracked.is("HAS_ALERT"));
        ask_for_position();
    };
    _DB_Retrieve_Light(_Server_URL, is_car() ? sql::shared_ride : sql::alert,
                       {{"id", UserID}, {"who", tracked.row["ID"]}}, Resp_Tracked,
                       news.answer(Resp_Tracked, received), either_way);
}

static void ask_server() {
    constexpr double silence_ms = 10000, between_ages_ms = 5000;
    if (_Timer() - heard_at > silence_ms) show_trip_status(_Word("We can't reach our server right now."), "");
    const bool is_known = aged_at && _Timer() - *aged_at < between_ages_ms;
    is_known ? ask_for_position() : ask_for_age();
}

// ---- the screen

static void create() {
    luc_map_tracking.create();
    _Create_Animation(true, "tracking_sonar", "Map_Icons/sonar.png", look::center, look::height / 2, 300, 300,
                      7, 4, 6000, 28);
    band_title(_Word("Tracking Ride"));
    img_tracking_compass = luc_map_tracking.compass("tracking_compass", 0);
    create_trip_sheet(sheet_top);
}

static void show_details() {
    _Remove("_group_tracking_details");
    _Active_Display("tracking_details", 0, details_top, look::width, tracked.height());
    tracked.draw(0);
    _Active_Display("main");
    _Y(img_tracking_compass, details_top + tracked.height() + 12 + control_size / 2);
}

static void form49_Portrait_scene_beforeLoad() {
    _Remove_Map(map_name);  // nobody is where the last one was
    luc_map_tracking.begin();
    luc_map_tracking.show_as(is_car() ? "Map_Icons/small_car_gps_icon.png" : "Other_Icons/profile.png");
    show_details();
    show_trip_status(_Word("Waiting for the position"), "");
    heard_at = _Timer();
    aged_at.reset();
    is_on_map = false;
    news.begin();
    _Create_Floating_Tabbar(0);
}

static const Screen screen{
    {.number = 49, .create = create, .before_load = form49_Portrait_scene_beforeLoad, .leave = [] {
         news.end();
     }}};

}  // namespace follow_screen
}  // namespace app
