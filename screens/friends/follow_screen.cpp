// Follows somebody on the map: the car of a ride that is shared with the user, or a person who has raised an
// alert. It ends with the ride or the alert, and tells so.
#include "screens/friends/follow_screen.h"

#include "app/platform/runtime.h"
#include "screens/maps/drive_map.h"
#include "screens/ride/ride.h"

namespace app {

static Tracked tracked;

void follow(const Tracked& whom) {
    tracked = whom;
    _Goto(screens::follow);
}

namespace follow_screen {

static const std::string map_name = "luc_map_tracking";
static DriveMap luc_map_tracking{map_name, look::height / 2};
static Object img_tracking_compass;
static double heard_at = 0;  // as _Timer()

static void ask_for_position();
static Poll positions{{.ask = ask_for_position, .tells_silence = [] { return false; }}};  // the sheet does

constexpr double details_top = page_top, sheet_top = 880;

// ---- where they are

static void end() {
    positions.end();
    _Msgbox("",
            tracked.kind == Tracked::Kind::alert ? _Word("This user no longer has the panic button active!")
                                                 : _Word("This ride has ended."),
            _Word("Ok"), "", "", [](const MsgboxEvent&) { _Goto(screens::tracking); });
}

// A receiver or a phone can fall silent: what it told last is shown as what it is.
static std::string age_in_words(double seconds) {
    const double minutes = _Int(seconds / 60), hours = _Int(minutes / 60);
    if (minutes < 1) return _Word("Live position");
    return hours < 2 ? _Word("Last position {minutes} min ago", {{"minutes", _Str(minutes)}})
                     : _Word("Last position {hours} h ago", {{"hours", _Str(hours)}});
}

// Latitude, longitude, for a car its heading, whether it goes on, and how many seconds ago that was.
static void show_position(const std::string& answer) {
    const bool is_car = tracked.kind == Tracked::Kind::ride;
    const List position = _String_to_Table(answer, "|");
    const double goes_on = is_car ? 4 : 3;
    if (position[goes_on] == "F") return end();
    const double lat = _Val(position[1]), lon = _Val(position[2]);
    if (lat == 0 && lon == 0) return;
    luc_map_tracking.move_car(lat, lon, is_car ? _Val(position[3]) : 0);
    show_trip_status(age_in_words(_Val(position[goes_on + 1])), "");
}

static void ask_for_position() {
    static Response Acquired_Tracking_Vehicle_Location_Resp{"Acquired_Tracking_Vehicle_Location_Resp",
                                                            answers::row};
    constexpr double silence_ms = 10000, given_up_seconds = 15;  // or what hangs takes all connections
    if (_Timer() - heard_at > silence_ms) show_trip_status(_Word("We can't reach our server right now."), "");
    const auto Acquired_Tracking_Vehicle_Location_Received = [] {
        heard_at = _Timer();
        show_position(Acquired_Tracking_Vehicle_Location_Resp);
    };
    Parameters who{{"Db", _ASP_Db}, {"Pwd", _ASP_Pwd}};
    if (tracked.kind == Tracked::Kind::ride)
        who.insert(who.end(), {{"Vehicle_Id", tracked.value("VEHICLE_ID")}, {"JobId", tracked.value("ID")}});
    else
        who.emplace_back("User_Id", tracked.value("ID"));
    who.emplace_back("My_Id", UserID);
    _Plain_Request(
        tracked.kind == Tracked::Kind::ride ? "/Verify_Driver_Location.asp" : "/Verify_User_Location.asp",
        who, Acquired_Tracking_Vehicle_Location_Resp,
        positions.answer(Acquired_Tracking_Vehicle_Location_Resp,
                         Acquired_Tracking_Vehicle_Location_Received),
        given_up_seconds);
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
    luc_map_tracking.show_as(tracked.kind == Tracked::Kind::ride ? "Map_Icons/small_car_gps_icon.png"
                                                                 : "Other_Icons/profile.png");
    show_details();
    show_trip_status(_Word("Waiting for the position"), "");
    heard_at = _Timer();
    positions.begin();
    _Create_Floating_Tabbar(0);
}

static const Screen screen{
    {.number = 49, .create = create, .before_load = form49_Portrait_scene_beforeLoad, .leave = [] {
         positions.end();
     }}};

}  // namespace follow_screen
}  // namespace app
