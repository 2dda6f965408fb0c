// On the way to the passenger: the arrival, the wait, the start with his code, and cancelling before it.
#include "screens/trip/pickup.h"

#include "app/platform/runtime.h"
#include "engine/clock.h"
#include "pickup.sql.h"
#include "screens/chat/chat.h"
#include "screens/maps/drive_map.h"
#include "screens/ride/car_report.h"
#include "screens/ride/ride.h"
#include "screens/ride/step.h"
#include "screens/ride/trip_notices.h"
#include "screens/ride/trips.h"
#include "screens/trip/cancellation.h"
#include "screens/trip/driver_console_screen.h"
#include "screens/trip/job_card.h"
#include "screens/trip/offers.h"
#include "screens/trip/trip_controls.h"

namespace app::driver_console_screen {

static Chat chat{"Driver_Passenger2", "chat_with_passenger", "hide_chat"};
static Object controls, job_layer, controls_of_way, button_start_trip;
static Wait wait_for_server;  // that the trip has started, or that it is cancelled
static bool is_starting = false;

// It begins with the arrival at the pickup point, so that it also tells whether the car has been there.
static TimeLimit standard_wait{job, &Trip::wait};

// ---- how things stand

static bool is_fetching() { return controls.is_shown() && drives() && !job.is_started; }

static void show_start(bool shown, bool has_details = true) {
    constexpr double room_of_button = 28, room_of_details = 18;
    button_start_trip.show(shown);
    place_trip_status(sheet_top + (shown ? 0 : room_of_button) + (has_details ? 0 : room_of_details));
}

static void show_job() {
    const bool has_arrived = standard_wait.has_begun(), is_offline = trips_are_silent();
    show_job_in_hand(job_layer);
    is_offline ? show_trip_silence(person_of_job()) : show_trip_status(person_of_job(), job.description);
    standard_wait.show();
    controls_of_way.show(!has_arrived);
    show_start(has_arrived || !knows_where_it_is(), is_offline || !job.description.empty());
}

// The server counts the wait for all his phones. It may hear of it late, so it is told since when. What it is
// told last holds: an arrival, or that the car has left again. It answers the arrival of the phone that was
// first: of two side by side, one tells the passenger.
static Attempt telling;

static void tell_passenger() {
    send_trip_notice(car_arrived, job.passenger.phone, "ha llegado al punto de recogida", job.id,
                     TripStage::to_pickup);
}

static void tell_server(const Statement& what, double since, const std::string& code) {
    static Response Resp_Driver_Arrived{"Resp_Driver_Arrived"};
    telling.begin(anywhere);
    constexpr double pause_ms = 2000;
    const auto if_under_way = [id = job.id](auto work) {
        return telling.unless_over([=] {
            if (job.id == id && !job.is_started) work();
        });
    };
    const auto told = if_under_way([] {
        if (Resp_Driver_Arrived.found()) tell_passenger();
    });
    const auto again = if_under_way([=] { tell_server(what, since, code); });
    _DB_Retrieve_Light(_Server_URL, what,
                       {{"id", job.id},
                        {"UID", UserID},
                        {"waited", _Int((engine::lasting_ms() - since) / 1000)},
                        {"arrival", code}},
                       Resp_Driver_Arrived, told, [again] { _Timer_Create(pause_ms, again); });
}

// Only a phone that has been there, or drives, can tell that he has left: another one of his may lie at home.
static const std::string arrival_key = "$D_Pickup_Reached";  // the trip of which this one has

static void arrive() {
    keep_latest(arrival_key, _Str(job.id));
    if (standard_wait.has_begun()) return;  // another one has told it
    job.came_at = lasting_now();
    standard_wait.begin(_Driver_Standard_Waiting_Time);
    tell_server(sql::arrive, engine::lasting_ms(), _RandomCod());
    _Play_Sound("Kessaro_app-done-d_25.mp3");
    show_job();
}

// The receiver had jumped, or he has driven past: nobody pays for a wait that isn't one.
static void leave_pickup() {
    keep_latest(arrival_key, "");
    standard_wait.end();
    job.wait = {};
    job.came_at = 0;
    tell_server(sql::leave_pickup, engine::lasting_ms(), "");
    show_job();
}

void pickup_position_changed() {
    if (!is_fetching() || !is_in_car()) return;
    const bool can_leave = _Read_From_Disk(arrival_key) == _Str(job.id) || is_on_the_move(),
               was_there = standard_wait.has_begun() && can_leave, is_there = is_at(job.origin, was_there);
    if (is_there != was_there) is_there ? arrive() : leave_pickup();
}

static void every_second() {
    if (!is_fetching()) return;
    show_job();
    wait_for_server(is_starting || is_being_cancelled(job));
}

// ---- the start

static void wait_for_start(bool waits) {
    is_starting = waits;
    wait_for_server(waits);
}

static void start() {
    static Response Resp_Trip_Started_Driver{"Resp_Trip_Started_Driver"};
    const auto go_on = [id = job.id] {
        if (job.id != id) return;
        if (!Resp_Trip_Started_Driver.found()) return look_for_job_in_hand();
        take_trip(Resp_Trip_Started_Driver.DB_REC);
        if (!job.is_started) return look_at_trips();    // somebody has cancelled it
        if (_a == screens::driver_console) open_job();  // the next visit leads there, too
    };
    const auto answered = [go_on] {
        wait_for_start(false);
        whatever_shows(go_on);  // the driver may have left and come back
    };
    wait_for_start(true);
    _DB_Retrieve_Light(_Server_URL, sql::start_trip, {{"id", job.id}, {"UID", UserID}},
                       Resp_Trip_Started_Driver, answered, [] {
                           wait_for_start(false);
                           network_error(start);
                           goes_with_step();
                       });
}

static void ask_for_code();

static void check_code(const std::string& typed) {
    if (is_right_code(typed, job.pickup_code)) return start();
    _Msgbox(_Word("Security Code"), _Word("The Security Code is not correct. Please verify and try again."),
            ask_for_code);
    goes_with_step();
}

static void ask_for_code() {
    _Inputbox(_Word("Security Code"), _Word("Provide the security code to start the ride"),
              {.yes = _Word("Ok"), .on_yes = check_code, .typing = engine::Typing::number});
}

// A phone may lose its position close to the passenger, as in a car park. "Start Trip" then also counts as
// the arrival.
static bool arrives_unseen() {
    constexpr double close_km = 0.5;
    return !knows_where_it_is() && !standard_wait.has_begun() && position_is_known() &&
           _Geo_Distance(job.origin.lat(), job.origin.lon(), _Global_Lat, _Global_Lon) <= close_km;
}

static void button_start_trip_onRelease() {
    if (arrives_unseen()) arrive();
    const bool is_ride = job.kind == Ride::Kind::ride;
    const bool needs_code = is_ride ? _Ride_Security_Code : _eCommerce_Security_Code;
    needs_code ? ask_for_code() : start();
}

// ---- cancelling

static void img_cancel_trip2_ended_touch();

// He may have driven on while he was asked: his passenger pays for no wait that has ended.
static void offer_cancellation(const Cancellation& how) {
    ask_to_cancel(job, how, [how] {
        const bool was_left = how.passenger_fee > 0 && !driver_waits(job);
        was_left ? img_cancel_trip2_ended_touch() : cancel_trip(job, how);
    });
}

static void ask_for_reason(Cancellation how) {
    const auto go_on = [how](const std::string& reason) mutable {
        how.reason = reason;
        offer_cancellation(how);
    };
    _Inputbox(_Word("Cancel Trip Reason"),
              _Word("Please describe in a few words the reason for this cancellation"),
              {.yes = _Word("Cancel Ride"), .on_yes = go_on, .no = _Word("Continue with Ride")});
}

static void img_cancel_trip2_ended_touch() {
    const Cancellation how = cancellation_terms(job, standard_wait.seconds_left());
    how.stops_vehicle ? ask_for_reason(how) : offer_cancellation(how);
}

// ---- its controls

static Object create_layer() {
    return engine::make_group({_scene_globalScene, 0, 0, look::width, look::height, 0, 0});
}

static void create_controls_of_way() {
    controls_of_way = create_layer();
    const Inside inside(controls_of_way);
    map_control("recalculate_trip", Side::right, 1, "Map_Icons/map_route.png",
                [] { console_map.look_for_way(); });
    navigation_controls(
        {"waze_maps2", "google_maps2"}, 4, [] { return job.origin; },
        _Word("Additionally your passenger won't be able to see how you are approximating to "
              "the picking location."));
}

// The controls that change the trip are locked together.
static void create_changes() {
    const Object changes = create_layer();
    const Inside inside(changes);
    map_control("cancel_trip2", Side::right, 2, "Map_Icons/cancel_trip.png", img_cancel_trip2_ended_touch);
    button_start_trip =
        button("start_trip", sheet_top + 126, _Word("Start Trip"), button_start_trip_onRelease);
    wait_for_server = {changes, wait_picture("wait_for_start", look::center, 500)};
}

void create_pickup() {
    controls = create_layer();
    const Inside inside(controls);
    chat.create(0);
    voice_control("voice_message_driver", 1, [] { return job.passenger.id; });
    standard_wait.create("cancellation_counter2", 3);
    create_controls_of_way();
    create_changes();
    job_layer = create_layer();
    controls.show(false);
    screen_timer(1000, every_second);
}

void show_pickup(bool is_held) {
    controls.show(is_held);
    if (!is_held) return show_start(false);
    is_starting = false;
    if (_a == screens::driver_console) use_settings_of(area_of(job));  // a late answer finds him elsewhere
    chat.begin(job);
    every_second();
    pickup_position_changed();
}

}  // namespace app::driver_console_screen
