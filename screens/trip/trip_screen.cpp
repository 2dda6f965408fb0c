// The trip under way, for both seats: the passenger sees the car on its way, the driver the way to the
// destination, and there he ends the trip. Both may do something else meanwhile and come back.
#include "screens/trip/trip_screen.h"

#include "app/display/news.h"
#include "app/platform/runtime.h"
#include "screens/maps/drive_map.h"
#include "screens/ride/car_report.h"
#include "screens/ride/trip_notices.h"
#include "screens/ride/trips.h"
#include "screens/trip/cancellation.h"
#include "screens/trip/driver_cancels.h"
#include "screens/trip/driver_ends_trip.h"
#include "screens/trip/job_card.h"
#include "screens/trip/prepaid_card.h"
#include "screens/trip/trip_controls.h"
#include "trip_screen.sql.h"

namespace app::trip_screen {

static DriveMap luc_map_trip{"luc_map_trip", 500};
static Object passenger_view, job_layer;  // what tells each of them of the other
static Object sheet, codes, button_end_trip;

static double shown_trip = 0;  // the one that this screen is set up for
static bool has_arrived = false;

// The codes of a passenger need the whole sheet. A driver's rises when there is something to do on it, to
// where his console has the same.
constexpr double sheet_top = 748, sunk = 64, half_sunk = 40;

// ---- how far it is

static std::string distance_left() {
    const auto rest = luc_map_trip.rest_of_way();
    const double metres = rest ? rest->metres : trip.metres;
    return captioned(_Word("Distance:"), _Str(_Int(metres / 100) / 10) + " " + _Word("Kms."));
}

static void show_way() {
    constexpr double room_of_details = 18;
    const bool drives = trip.is_mine_to_drive(), is_offline = drives && trips_are_silent();
    place_trip_status(sheet_top + (drives && has_arrived && !is_offline ? room_of_details : 0));
    if (is_ending()) return show_ending();
    const bool is_on_board = drives || trip.kind == Ride::Kind::ride;
    const std::string status = !has_arrived  ? _Word("On the way to the destination")
                               : is_on_board ? _Word("You have arrived at the destination")
                                             : _Word("The driver has arrived at the destination");
    if (is_offline) return show_trip_silence(status);
    const std::string details = has_arrived ? "" : distance_left();
    show_trip_status(status, drives ? details : with_time_of_position(details, trip.car.seen_at));
}

// ---- the driver

// Of the job, also while its driver looks at another screen or trip.
static const std::string arrival_key = "$D_Destination_Reached";  // the one that has come there
static bool job_has_arrived() { return drives() && _Read_From_Disk(arrival_key) == _Str(job.id); }

static void show_end() {
    const bool drives = trip.is_mine_to_drive(), can_change = drives && !is_ending(),
               can_end = can_change && (has_arrived || !knows_where_it_is());
    _Visible("img_cancel_trip3", can_change);
    button_end_trip.show(can_end);
    _Y(sheet, !drives ? 0 : can_end ? half_sunk : sunk);
}

static void show_arrival(bool arrived) {
    has_arrived = arrived;
    for (const char* control : {"img_recalculate_trip_2", "img_waze_maps", "img_google_maps"})
        _Visible(control, !arrived);
    show_end();
}

static void tell_arrival() {
    const std::string text = "ha llegado a su destino";
    _Play_Sound("Kessaro_collect-di_80.mp3");
    send_trip_notice(car_arrived, job.passenger.phone, text, job.id, TripStage::under_way);
    send_trip_notice(delivery_goes_on, job.customer.phone, text, job.id, TripStage::under_way);
}

static bool shows_job() { return _a == screens::trip && drives() && trip.code == job.code; }

static void follow_own_car() {
    if (!drives() || !job.is_started || job.is_ended) return;
    if (shows_job() && position_is_known()) luc_map_trip.move_car(_Global_Lat, _Global_Lon, _Global_Ang);
    const bool was_there = job_has_arrived(), is_there = is_at(job.destination, was_there);
    if (is_there == was_there) return;
    keep_latest(arrival_key, is_there ? _Str(job.id) : "");
    if (is_there && is_in_car()) tell_arrival();
    if (!shows_job()) return;
    show_arrival(is_there);
    show_way();
}

// ---- the passenger

static void show_trip() {
    if (_a != screens::trip || trip.is_mine_to_drive()) return;
    luc_map_trip.move_car(trip.car.lat, trip.car.lon, trip.car.heading);
    show_arrival(car_is_at(trip.destination, trip.car, has_arrived));
}

// Its customer may have paid the store in another way meanwhile: nobody pays twice.
static void look_for_payment() {
    static Response Resp_Customer_Owes{"Resp_Customer_Owes"};
    if (!trip.is_mine_to_drive() || trip.customer_owes == 0) return;
    const auto answered = [id = trip.id] {
        if (trip.id == id && Resp_Customer_Owes.found())
            trip.customer_owes = Resp_Customer_Owes["CUSTOMER_OWES"].number();
    };
    _DB_Retrieve_Light(_Server_URL, sql::customer_owes, {{"id", trip.id}, {"UID", UserID}},
                       Resp_Customer_Owes, answered, either_way);
}

// ---- both

constexpr double driver_height = 132;  // of his card

// A new one for each trip: the last driver is not to be seen beside the name of this one.
static void show_driver_photo() {
    const Inside inside(passenger_view);
    const std::string id = _Str(trip.driver.id);
    const Object photo =
        picture("driver_photo", 56, driver_height / 2, 72, 72, "Other_Icons/profile.png", {}, 36);
    show_remote_picture(photo, "profile__" + id + ".jpg", "$T_Driver" + id + ".jpg");
}

static void show_people() {
    const Car& car = trip.car;
    const bool drives = trip.is_mine_to_drive();
    passenger_view.show(!drives);
    job_layer.show(drives);
    codes.show(!drives);
    _Text("label_driver_name", trip.driver.name);
    _Text("label_car", car.make + " " + car.model + ", " + car.color + " " + car.year);
    _Text("label_plate", car.plate);
    show_trip_codes();
    if (!drives) show_driver_photo();
}

static void set_up() {
    shown_trip = trip.id;
    has_arrived = false;
    begin_end();
    show_people();
    luc_map_trip.begin();
    luc_map_trip.go_to(DriveMap::Mark::destination, trip.destination);
}

static bool was_leaving = false;

static void every_second() {
    show_way();
    show_end();
    if (trip.is_mine_to_drive()) show_job_in_hand(job_layer);  // the payer may have changed
    const bool is_leaving = is_ending() || is_being_cancelled(trip);
    if (std::exchange(was_leaving, is_leaving) != is_leaving) wait_for_server(is_leaving);
    if (!is_leaving) settle_card();
}

// ---- the screen

static void create_passenger_view() {
    constexpr double left = 108, width = look::inner_width - left - 16;
    passenger_view = card("driver", look::center, 24 + driver_height / 2, look::inner_width, driver_height);
    keep_free_of_news(passenger_view);
    const Inside inside(passenger_view);
    text("driver_name", left, 30, width, 36, "", look::strong, look::ink);
    text("car", left, 64, width, 36, "", look::body, look::muted);
    text("plate", left, 102, width, 28, "", look::heading, look::ink);
}

static Object create_layer() {
    return engine::make_group({_scene_globalScene, 0, 0, look::width, look::height, 0, 0});
}

static void create_sheet() {
    sheet = create_layer();
    const Inside inside(sheet);
    zoom_controls("map", look::width - look::margin - 58, sheet_top - 44, [] { luc_map_trip.draw(); });
    create_trip_sheet(sheet_top);
    codes = create_layer();
    const Inside inside_codes(codes);
    create_trip_codes(sheet_top + 110);
}

// With one of the emergency contacts, not with a delivery person of a business.
static void img_share_ride_ended_touch() {
    _Delivery_Contacts = false;
    _Goto(screens::choose_contact);
}

static void create_controls() {
    luc_map_trip.compass("compass", 0);
    map_control("recalculate_trip_2", Side::right, 1, "Map_Icons/map_route.png",
                [] { luc_map_trip.look_for_way(); });
    navigation_controls({"waze_maps", "google_maps"}, 3, [] { return trip.destination; });
    map_control("share_ride", Side::left, 1, "Map_Icons/share_ride.png", img_share_ride_ended_touch);
    sos_control("sos_icon", 2);
}

// The controls that change the trip are locked together.
static void create_changes() {
    const Object changes = create_layer();
    const Inside inside(changes);
    map_control("cancel_trip3", Side::right, 2, "Map_Icons/cancel_trip.png", img_cancel_trip3_ended_touch);
    button_end_trip =
        button("end_trip", sheet_top + half_sunk + 126, _Word("Finalize Trip"), button_end_trip_onRelease);
    wait_for_server = {changes, wait_picture("wait_for_trip", look::center, 500)};
}

static void create() {
    shown_trip = 0;
    luc_map_trip.create();
    luc_map_trip.add_pulse("sonar");
    create_passenger_view();
    job_layer = create_layer();
    create_controls();
    create_sheet();
    create_changes();
    create_reasons();
    screen_timer(1000, every_second);
    screen_timer(5000, look_for_payment);
    on_position(follow_own_car);
    follow_trip(show_trip);
}

static void form19_Portrait_scene_beforeLoad() {
    if (shown_trip != 0 && trip.id == 0)
        return _Goto(screens::home);  // cancelled while its user was somewhere else
    if (trip.is_ended) return open_trip(trip);
    use_settings_of(area_of(trip));
    was_leaving = false;
    wait_for_server(false);
    close_reasons();
    show_sos("sos_icon");
    if (trip.id != shown_trip) set_up();
    follow_own_car();
    show_arrival(trip.is_mine_to_drive() ? job_has_arrived() : has_arrived);
    show_trip();
    every_second();
    look_at_trips();
    _Create_Floating_Tabbar(0);
}

static void back() {
    Close_More_Info();
    close_reasons();
}

static const Screen screen{
    {.number = 19, .create = create, .before_load = form19_Portrait_scene_beforeLoad, .back = back}};

}  // namespace app::trip_screen
