#include "screens/ride/trip.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

#include "app/display/dialogs.h"
#include "app/display/layout.h"
#include "app/display/listeners.h"
#include "app/display/screens.h"
#include "app/display/timers.h"
#include "app/display/visit.h"
#include "app/platform/campaigns.h"
#include "app/platform/location.h"
#include "app/platform/outbox.h"
#include "app/platform/poll.h"
#include "app/platform/query.h"
#include "app/values/dates.h"
#include "app/values/dictionary.h"
#include "app/values/globals.h"
#include "app/values/numbers.h"
#include "app/values/text.h"
#include "engine/clock.h"
#include "screens/maps/drive_map.h"
#include "screens/ride/cancellation_news.h"
#include "screens/ride/ride.h"
#include "screens/ride/step.h"
#include "screens/wallet/order_line.h"
#include "trip.sql.h"

namespace app {
namespace {

Response Resp_Trip{"Resp_Trip"};
Response Resp_Trip_Loaded{"Resp_Trip_Loaded"};
Response Resp_Trip_Payment_Changed{"Resp_Trip_Payment_Changed"};
Response Vehic_Position_Get_Order_Type_Updated_Resp{"Vehic_Position_Get_Order_Type_Updated_Resp",
                                                    answers::any};
Response Resp_Job{"Resp_Job"};

std::string followed;  // the code of the trip that the passenger's phone follows; "" is none

// A driver may have two phones, and one of them may lie at home. The one in the car tells where that is. The
// other one follows the job, until the car comes to it or falls silent.
bool in_car = true;
std::optional<std::pair<double, double>> left_from;  // where this phone was when it took the job up

}  // namespace

// ---- what it is

Deadline::Deadline(double seconds_left)
    : is_set_(true), ends_at_(engine::lasting_ms() / 1000 + seconds_left) {}

double Deadline::seconds_left() const {
    return is_set_ ? std::round(ends_at_ - engine::lasting_ms() / 1000) : 0;
}

static Deadline deadline_of(const Value& seconds_left) {
    return seconds_left.text().empty() ? Deadline() : Deadline(seconds_left.number());
}

bool Trip::is_mine_to_drive() const { return id != 0 && driver.id == UserID; }
bool Trip::is_mine_to_pay() const { return id != 0 && passenger.id == UserID; }
bool Trip::is_mine_to_send() const { return store_order != 0 && (id == 0 || is_mine_to_pay()); }
bool Trip::is_only_watched() const { return store_order != 0 && !is_mine_to_drive() && !is_mine_to_send(); }

Trip trip_of(const Record& record) {
    const auto value = [&](const char* column) { return record[column][1]; };
    Trip found{ride_of(record)};
    found.id = value("ID").number();
    found.passenger = {value("PASSENGER_ID").number(), value("PASSENGER_NAME"), value("PASSENGER_PHONE")};
    found.driver = {value("DRIVER_ID").number(), value("DRIVER_NAME"), value("DRIVER_PHONE")};
    found.customer = {value("CUSTOMER_ID").number(), value("CUSTOMER_NAME"), value("CUSTOMER_PHONE")};
    found.car = {value("MAKE"),
                 value("MODEL"),
                 value("COLOR"),
                 value("YEAR"),
                 value("LICENSEPLATE"),
                 value("CURRENT_LAT").number(),
                 value("CURRENT_LON").number(),
                 value("CURRENT_ANGLE").number()};
    if (found.car.lat != 0 || found.car.lon != 0)
        found.car.seen_at = lasting_now() - value("POSITION_AGE").number();
    found.arrival = deadline_of(value("SECONDS_TO_ARRIVAL"));
    found.wait = deadline_of(value("SECONDS_TO_WAIT"));
    found.payment = value("PAYMENT_METHOD").text();
    found.method = found.payment == "Credit Card" ? value("CREDIT_CARD").text() : found.payment + "|";
    found.is_started = value("TRIP_STARTED_BY_DRIVER").text() == "T";
    found.is_ended = value("TRIP_ENDED_BY_DRIVER").text() == "T";
    found.is_paid = value("PAID").text() == "T";
    return found;
}

std::string screen_of_trip() {
    const bool is_driver = trip.is_mine_to_drive();
    if (!trip.is_started) return is_driver ? screens::driver_console : screens::driver_coming;
    if (!trip.is_ended) return screens::trip;
    return is_driver || trip.store_order == 0 ? screens::charge : screens::order;
}

void show_trip() {
    end_step();
    const std::string screen = screen_of_trip();
    if (screen != screens::order) return _Goto(screen);
    if (visit_is_over()) return;
    stop_following();  // what is left to do belongs to the order
    show_order(std::exchange(trip, {}).store_order);
}

static std::string without_leading_zeros(const std::string& code) {
    return code.substr(std::min(code.find_first_not_of('0'), code.size()));
}

bool is_right_code(const std::string& typed, const std::string& code) {
    const std::string given = _Trim(typed);
    return !given.empty() && !code.empty() && without_leading_zeros(given) == without_leading_zeros(code);
}

constexpr double _Min_Distance_Detection = 80;  // metres

bool knows_where_it_is() { return position_is_known() && GPS_Type_Detected != "GPS Fail"; }

static bool is_near(const Place& place, double lat, double lon, double metres) {
    return place.has_position() && 1000 * _Geo_Distance(place.lat(), place.lon(), lat, lon) <= metres;
}

bool has_reached(const Place& place) {
    return knows_where_it_is() && is_near(place, _Global_Lat, _Global_Lon, _Min_Distance_Detection);
}

bool car_is_at(const Place& place, bool was_there) {
    constexpr double clearly = 3;
    const auto& [lat, lon] = std::pair(trip.car.lat, trip.car.lon);
    return is_news(trip.car.seen_at) &&
           is_near(place, lat, lon, _Min_Distance_Detection * (was_there ? clearly : 1));
}

// ---- its end before its time

static bool shows_trip() { return _a == screens::driver_coming || _a == screens::trip; }

void lead_to_trip(const std::string& news, const std::string& button) {
    const auto show = [id = trip.id] {
        if (trip.id == id) show_trip();
    };
    if (shows_trip()) return show();
    if (!lead_on(news, button, show)) goes_with_step();
}

// `state` tells who has cancelled it: it may also be this user, if the answer to his cancellation was lost.
// He isn't taken away from what he does on another screen, such as paying.
static void leave_cancelled(const std::string& state) {
    const Trip left = trip;
    const bool drove = left.is_mine_to_drive(), sent = left.is_mine_to_send();
    const bool by_other = state == (drove ? cancelled_by_customer : cancelled_by_driver);
    const std::string news = news_of({!by_other, state == cancelled_by_driver, left.store_order != 0});
    stop_following();
    end_step();
    trip = {};
    if (drove) _Driving_a_Vehicle = false;
    whatever_shows([&] {
        const bool is_at_trip = shows_trip() || (drove && _a == screens::driver_console);
        if (left.is_only_watched()) {
            if (is_at_trip) show_order(left.store_order);
            return _Flying_Box(_Word("Another driver will bring your order."));
        }
        if (is_at_trip) _Goto(drove ? screens::driver_console : sent ? screens::store_orders : screens::home);
        tell_cancellation({left.id, news, by_other && !drove, is_at_trip});
    });
}

bool leave_if_cancelled(const std::string& state) {
    const bool is_cancelled = state == cancelled_by_driver || state == cancelled_by_customer;
    if (is_cancelled) leave_cancelled(state);
    return is_cancelled;
}

void load_trip(double id, std::function<void()> on_known, std::function<void()> on_unknown) {
    const auto answered = [id, before = trip.code, on_known = std::move(on_known)] {
        if (trip.code != before) return;  // this phone has gone on to another trip meanwhile
        if (Resp_Trip_Loaded.found())
            trip = trip_of(Resp_Trip_Loaded.DB_REC);
        else if (trip.is_mine_to_drive() || (id != 0 && trip.id == id))
            trip = {};
        if (trip.code != followed) stop_following();  // his own ride is over once he drives
        on_known();
    };
    if (id == 0)
        _DB_Retrieve_Light(_Server_URL, sql::job_in_hand, {{"UID", UserID}}, Resp_Trip_Loaded, answered,
                           std::move(on_unknown));
    else
        _DB_Retrieve_Light(_Server_URL, sql::trip, {{"id", id}, {"code", ""}, {"UID", UserID}},
                           Resp_Trip_Loaded, answered, std::move(on_unknown));
}

// ---- another way to pay

void change_payment(const std::string& method, std::function<void()> on_known,
                    std::function<void()> on_unknown) {
    const auto answered = [id = trip.id, on_known = std::move(on_known), on_unknown] {
        if (trip.id != id) return;
        if (!Resp_Trip_Payment_Changed.found()) return on_unknown();
        trip = trip_of(Resp_Trip_Payment_Changed.DB_REC);
        on_known();
    };
    _DB_Retrieve_Light(_Server_URL, sql::change_payment,
                       {{"id", trip.id}, {"UID", UserID}, {"method", method}}, Resp_Trip_Payment_Changed,
                       answered, std::move(on_unknown));
}

// ---- the passenger's phone

namespace {

Listeners trip_news;

void ask();
// Nothing comes between a passenger in danger and her SOS control. She would also read it as news of her
// alert.
bool tells_silence() { return shows_trip() && !msgbox_is_open() && !Panic_Activated; }
Poll progress{{.ask = ask, .tells_silence = tells_silence}};

// The start leads there from everywhere, unless a store goes on with its other orders. At its end the
// passenger may be doing something else.
void show_progress() {
    if (trip.is_mine_to_send() && !shows_trip()) return;
    const bool rides = trip.kind == Ride::Kind::ride;
    if (!trip.is_ended)
        return lead_to_trip(rides ? _Word("Your trip has begun.") : _Word("Your delivery is on its way."),
                            _Word("See it on the map"));
    const auto show = [id = trip.id] {
        if (trip.id == id) show_trip();
    };
    if (shows_trip()) return show();
    tell_way_on(rides ? _Word("Your trip has ended.") : _Word("Your delivery has arrived."), _Word("Cancel"),
                _Word("Review this Trip"), [show] { leave_form(show); });
}

void take_news(const Record& record) {
    const std::string before = trip.id == 0 ? screens::driver_coming : screen_of_trip();
    trip = trip_of(record);
    if (leave_if_cancelled(record["ORDER_TYPE"][1])) return;
    trip_news.tell();
    if (screen_of_trip() != before) {
        end_step();  // also for a store that goes on with its other orders
        show_progress();
    }
    if (trip.is_ended && (trip.is_paid || !trip.is_mine_to_pay())) stop_following();
}

void take_answer_of_trip() {
    Resp_Trip.found() ? take_news(Resp_Trip.DB_REC) : leave_cancelled(cancelled_by_driver);
}

void ask() {
    if (trip.is_only_watched() && !shows_trip())
        return stop_following();  // he may be ordering something else
    const auto answered = progress.answer(Resp_Trip, take_answer_of_trip);
    _DB_Retrieve_Light(
        _Server_URL, sql::trip, {{"id", 0}, {"code", followed}, {"UID", UserID}}, Resp_Trip,
        [answered] { whatever_shows(answered); }, either_way);
}

}  // namespace

void on_trip_news(std::function<void()> show) { trip_news.add(std::move(show)); }

void follow_trip() {
    if (followed == trip.code) return;
    if (!followed.empty()) watch_cancellations();
    stop_following();
    followed = trip.code;
    whatever_shows([] { progress.begin(); });
}

bool is_followed() { return !followed.empty() && followed == trip.code; }

// From the driver's "accept" until it is paid. A store that sends something has other things to do meanwhile.
static bool is_under_way() {
    return !trip.is_mine_to_send() && (is_followed() || (trip.id != 0 && !trip.is_ended));
}
static const bool keeps_ads_away = (no_ads_while(is_under_way), true);

void stop_following() {
    followed = "";
    progress.end();
}

static const OfUser trip_of_user{[] {
    stop_following();  // `followed` is empty then
    trip = {};
}};

// ---- the driver's phone

static bool is_sending = false;             // of two under way, the older might arrive last
static std::optional<double> silent_since;  // the first question without an answer, by engine::lasting_ms()

bool driver_is_offline() {
    constexpr double long_silence_ms = 15000;
    return silent_since && engine::lasting_ms() - *silent_since > long_silence_ms;
}

static void ask_server() {
    is_sending = true;
    if (!silent_since) silent_since = engine::lasting_ms();
}

static void server_has_answered() {
    silent_since.reset();
    deliver_what_is_due();  // without a pause
}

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

static void find_car() { in_car = !trip.is_mine_to_drive() || has_left() || !is_elsewhere(trip.car); }

// Another phone of the driver has charged it.
static void leave_finished() {
    const bool is_at_trip = shows_trip() || _a == screens::driver_console;
    end_step();
    trip = {};
    _Driving_a_Vehicle = false;
    if (is_at_trip) _Goto(screens::home);
    _Flying_Box(_Word("Your trip has ended."));
}

// Another phone of the driver may have gone on with the job. What this one has begun itself, such as the end
// of the trip, leads him on by its own answer.
static void take_news_of_job() {
    const Record& record = Resp_Job.DB_REC;
    if (leave_if_cancelled(record["ORDER_TYPE"][1])) return;
    const Trip told = trip_of(record);
    const std::string before = screen_of_trip();
    const bool has_gone_on = told.is_started > trip.is_started || told.is_ended > trip.is_ended;
    trip.car = told.car;
    if (!told.is_ended) find_car();  // after the end nobody is told where it is
    // His other phone may fetch the next passenger by now. Two that tell where the car is confuse her.
    if (told.is_ended && told.is_paid && _a != before) _Driving_a_Vehicle = false;
    const bool is_idle = _a == before && !waits_for_server();
    if (in_car ? !has_gone_on || !is_idle : trip.is_ended) return;
    if (told.is_ended && told.is_paid) return leave_finished();
    trip = told;
    if (screen_of_trip() != before && _a == before) show_trip();
}

// Where the phone was once isn't told as where it is.
static void tell_position() {
    if (!_Driving_a_Vehicle || !Vehic_Id_Selected || !knows_where_it_is()) return;
    const auto answered = [job = trip.id] {
        const Response& answer = Vehic_Position_Get_Order_Type_Updated_Resp;
        is_sending = false;
        if (answer.failed()) return;
        server_has_answered();
        if (job == trip.id && trip.is_mine_to_drive() && _Instr(1, answer, cancelled_by_customer))
            leave_if_cancelled(cancelled_by_customer);
    };
    ask_server();
    _Plain_Request("/Update_Driver_Location_Get_Order_Type.asp",
                   {{"Db", _ASP_Db},
                    {"Pwd", _ASP_Pwd},
                    {"vehicle_id", *Vehic_Id_Selected},
                    {"Vehicle_lat", _Global_Lat},
                    {"Vehicle_lon", _Global_Lon},
                    {"Vehicle_ang", _Global_Ang},
                    {"JobID", trip.id == 0 ? Value("") : Value(trip.id)}},
                   Vehic_Position_Get_Order_Type_Updated_Resp, answered);
}

static void look_at_job() {
    const auto answered = [job = trip.id] {
        is_sending = false;
        if (Resp_Job.failed()) return;
        server_has_answered();
        if (job == trip.id && trip.is_mine_to_drive() && Resp_Job.found()) whatever_shows(take_news_of_job);
        if (in_car) tell_position();
    };
    ask_server();
    _DB_Retrieve_Light(_Server_URL, sql::trip, {{"id", trip.id}, {"code", ""}, {"UID", UserID}}, Resp_Job,
                       answered, either_way);
}

// The answer to a position tells only that the passenger has cancelled, not what the staff has done, or the
// driver on another phone. So now and then, and after a silence, the phone looks at the job before it tells
// the next one: by then another phone has told its own.
static void send_position() {
    constexpr int beats_between_looks = 3;
    static int beats = 0;
    if (is_sending || !_Driving_a_Vehicle || !Vehic_Id_Selected) return;
    const bool is_time_to_look = ++beats % beats_between_looks == 0 || silent_since;
    if (trip.is_mine_to_drive() && (!knows_where_it_is() || !in_car || is_time_to_look)) return look_at_job();
    tell_position();
}

void report_position() {
    constexpr double every_ms = 5000;
    left_from.reset();
    find_car();
    silent_since.reset();
    whatever_shows([] {
        static const Timer beat = _Timer_Create(every_ms, send_position, 0);
        static_cast<void>(beat);
        send_position();
    });
}

}  // namespace app
