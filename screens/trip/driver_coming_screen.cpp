// A driver has taken the ride: who comes in which car, where it is, and how long the passenger can still
// cancel without a fee. The driver's start leads on to the trip.
#include <cmath>

#include "app/display/news.h"
#include "app/platform/runtime.h"
#include "screens/chat/chat.h"
#include "screens/maps/drive_map.h"
#include "screens/maps/place_maps.h"
#include "screens/ride/trips.h"
#include "screens/trip/cancellation.h"
#include "screens/trip/trip_controls.h"

namespace app::driver_coming_screen {

static DriveMap luc_map_passenger{"luc_map_passenger", 500};
static Chat chat{"Driver_Passenger", "chat_with_driver", "hide_chat2"};
static Object driver_card, img_driver_photo, img_vehicle_photo, img_vehic_type_driver;
static Wait wait_for_cancellation;

constexpr double sheet_top = 748;

// ---- the estimated arrival, up to which cancelling costs nothing

static TimeLimit estimate{trip, &Trip::arrival};
constexpr double least_minutes = 5;  // until the first news tell it

// ---- the driver

static bool is_here() { return !trip.is_only_watched() && driver_waits(trip); }

// The car itself tells best; the estimate holds until its way is known. Of a silent one nobody knows.
static std::string time_to_wait() {
    const bool is_silent = trip.car.seen_at != 0 && !is_news(trip.car.seen_at);
    if (is_here() || is_silent) return "";
    const auto rest = luc_map_passenger.rest_of_way();
    const double seconds = rest ? rest->seconds : estimate.seconds_left();
    return _Str(std::max(std::ceil(seconds / 60), 1.0)) + " " + _Word("Mins");
}

static std::string what_to_expect() {
    if (trip.is_mine_to_send())
        return is_here() ? _Word("The driver has arrived and is waiting for you. [store]")
                         : _Word("Please wait at the pick up location [store]");
    return is_here() ? _Word("The driver has arrived and is waiting for you.")
                     : _Word("Please wait at the pick up location");
}

static void show_wait() {
    if (trip.is_only_watched())  // he waits at his door, not where the driver comes first
        return show_trip_status(_Word("The driver is on his way to the store"), trip.origin.address);
    show_trip_status(what_to_expect(), with_time_of_position(time_to_wait(), trip.car.seen_at));
}

static void show_photos() {
    show_remote_picture(img_driver_photo, "profile__" + _Str(trip.driver.id) + ".jpg",
                        "$T_Driver" + _Str(trip.driver.id) + ".jpg");
    show_remote_picture(img_vehicle_photo, "vehicle_1__" + trip.vehicle_id + ".jpg",
                        "$T_Vehicle" + trip.vehicle_id + ".jpg");
    show_remote_picture(img_vehic_type_driver, "icon_vehicle_type__" + trip.vehicle.id + ".png",
                        trip.vehicle.icon_key());
}

static void show_driver() {
    const Car& car = trip.car;
    _Text("label_driver_name", trip.driver.name);
    _Text("label_car", car.make + " " + car.model);
    _Text("label_car_color", car.color + " " + car.year);
    _Text("label_plate", car.plate);
    show_trip_codes();
    for (const char* control : {"img_cancel_trip", "img_cancellation_counter_card"})
        _Visible(control, trip.is_mine_to_pay() && !is_here());  // the first news tell which trip it is
    const bool is_driver_known = trip.driver.id != 0;
    _Visible("img_voice_message", is_driver_known);
    if (is_driver_known) show_photos();
    chat.begin(trip);
}

static void show_trip() {
    if (_a != screens::driver_coming) return;
    show_driver();
    luc_map_passenger.move_car(trip.car.lat, trip.car.lon, trip.car.heading);
    show_wait();
}

static void every_second() {
    estimate.show();
    show_wait();
    wait_for_cancellation(is_being_cancelled(trip));
}

// ---- cancelling

static void img_cancel_trip_ended_touch() {
    const Cancellation how = cancellation_terms(trip, estimate.seconds_left());
    ask_to_cancel(trip, how, [how] { cancel_trip(trip, how); });
}

// ---- other controls

// The ride goes on: it is found among the active ones, and she hears its news.
static void img_back_to_main_menu_ended_touch() {
    reset_portal();
    _Goto(trip.is_mine_to_send() ? screens::store_orders : screens::home);
}

// ---- the screen

static void create_driver_card() {
    constexpr double left = 84, width = look::width - left - look::margin, text_x = 132,
                     text_width = width - text_x - 16;
    driver_card = card("driver", left + width / 2, 104, width, 160);
    keep_free_of_news(driver_card);
    const Inside inside(driver_card);
    text("driver_name", text_x, 32, text_width, 40, "", look::strong, look::ink);
    text("plate", text_x, 68, text_width, 28, "", look::heading, look::ink);
    text("car", text_x, 104, text_width, 22, "", look::body, look::ink);
    text("car_color", text_x, 130, text_width, 20, "", look::caption, look::muted);
}

// New ones at each visit: nobody is to look out for the last driver and his car.
static void create_photos() {
    const Inside inside(driver_card);
    img_driver_photo = picture("driver_photo", 68, 48, 64, 64, "Other_Icons/profile.png", {}, 32);
    img_vehicle_photo = picture("vehicle_photo", 68, 116, 100, 64, "", {}, 8);
    _Texture(img_vehic_type_driver, "");
}

static void create() {
    luc_map_passenger.create();
    map_back("back_to_main_menu", img_back_to_main_menu_ended_touch);
    create_driver_card();
    chat.create(0);
    voice_control("voice_message", 1, [] { return trip.driver.id; });
    sos_control("sos3", 2);
    map_control("recalculate_trip2", Side::right, 0, "Map_Icons/map_route.png",
                [] { luc_map_passenger.look_for_way(); });
    const Object cancel =
        map_control("cancel_trip", Side::right, 1, "Map_Icons/cancel_trip.png", img_cancel_trip_ended_touch);
    estimate.create("cancellation_counter", 2);
    zoom_controls("map2", look::width - look::margin - 58, sheet_top - 44, [] { luc_map_passenger.draw(); });
    img_vehic_type_driver = picture("vehic_type_driver", 64, sheet_top - 48, 80, 80, "");
    create_trip_sheet(sheet_top);
    create_trip_codes(sheet_top + 110);
    wait_for_cancellation = {cancel, wait_picture("wait_for_cancellation", look::center, 500)};
    screen_timer(1000, every_second);
    follow_trip(show_trip);
}

static void form14_Portrait_scene_beforeLoad() {
    use_settings_of(area_of(trip));
    create_photos();
    show_sos("sos3");
    estimate.begin(least_minutes);
    every_second();
    luc_map_passenger.begin(trip.origin);
    luc_map_passenger.go_to(DriveMap::Mark::pickup, trip.origin);
    look_at_trips();
    show_trip();
    _Create_Floating_Tabbar(0);
}

static const Screen screen{{.number = 14,
                            .create = create,
                            .before_load = form14_Portrait_scene_beforeLoad,
                            .back = img_back_to_main_menu_ended_touch}};

}  // namespace app::driver_coming_screen
