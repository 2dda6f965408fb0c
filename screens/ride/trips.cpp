#include "screens/ride/trips.h"

#include <algorithm>
#include <map>
#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "app/display/device.h"
#include "app/display/dialogs.h"
#include "app/display/layout.h"
#include "app/display/listeners.h"
#include "app/display/news.h"
#include "app/display/screens.h"
#include "app/display/visit.h"
#include "app/platform/campaigns.h"
#include "app/platform/outbox.h"
#include "app/platform/poll.h"
#include "app/platform/query.h"
#include "app/values/at_start.h"
#include "app/values/dictionary.h"
#include "app/values/globals.h"
#include "app/values/numbers.h"
#include "app/values/storage.h"
#include "app/values/text.h"
#include "engine/clock.h"
#include "engine/window.h"
#include "screens/ride/step.h"
#include "screens/ride/telling.h"
#include "screens/wallet/order_line.h"
#include "screens/wallet/payments.h"
#include "trips.sql.h"

namespace app {
namespace {

Response Resp_Trips{"Resp_Trips"}, Resp_Trips_Now{"Resp_Trips_Now"};
Response Resp_Trip_Payment_Changed{"Resp_Trip_Payment_Changed"};

std::vector<Trip> known;
Listeners followers;

const Trip* find(const std::vector<Trip>& trips, const std::string& code) {
    const auto found =
        std::find_if(trips.begin(), trips.end(), [&](const Trip& one) { return one.code == code; });
    return found == trips.end() ? nullptr : &*found;
}

// Questions are numbered: an answer counts only if nothing newer is known.
int asked = 0, newest_known = 0;

// ---- what its user has been told of each, as "12:5|15:7|", by id and step. Without it he is new here: what
// was over before he came is nothing to tell.

constexpr const char* told_key = "$D_Told_Trips";
const KeptByUser kept_steps{"Told_Trips"};
std::optional<std::map<double, Step>> told;
std::set<double> unread;
bool is_new_here = false;

std::map<double, Step>& told_steps() {
    if (told) return *told;
    told.emplace();
    is_new_here = !_Exists(told_key);
    for (const std::string& entry : _String_to_Table(_Read_From_Disk(told_key), "|"))
        if (!entry.empty()) (*told)[_Val(entry)] = Step(int(_Val(_Pick_Value_C(entry, 2, ":"))));
    return *told;
}

// The server tells the latest of each kind anew. A store has many deliveries a day, and few are cancelled.
void forget_oldest(Step last) {
    constexpr long most = 60;
    const auto is_last = [last](const auto& one) { return one.second == last; };
    long surplus = std::count_if(told_steps().begin(), told_steps().end(), is_last) - most;
    std::erase_if(told_steps(), [&](const auto& one) { return is_last(one) && surplus-- > 0; });
}

void keep_told() {
    std::string text;
    for (const Step last : {Step::over, Step::cancelled}) forget_oldest(last);
    for (const auto& [id, step] : told_steps())
        if (!unread.contains(id)) text += _Str(id) + ":" + _Str(int(step)) + "|";
    keep_latest(told_key, text);
}

// The server leaves out what is over and told.
std::string told_to_the_end() {
    std::string ids = "|";
    for (const auto& [id, step] : told_steps())
        if (step >= Step::over) ids += _Str(id) + "|";
    return ids;
}

// ---- where its user is

std::string last_job;  // by its code: the console shows it until it is left
const OfUser last_job_of_user{last_job};

bool shows_trip() { return _a == screens::driver_coming || _a == screens::trip || _a == screens::charge; }

std::string shown_code() {
    if (_a == screens::find_driver) return ride.code;
    if (_a == screens::driver_console) return last_job;
    return shows_trip() ? trip.code : "";
}

// Nothing leads away from a search, from another trip, or from what he has to answer. Nor a store from its
// orders.
bool is_busy() {
    return shows_trip() || _a == screens::find_driver || _a == screens::driver_console || msgbox_is_open() ||
           Panic_Activated || waits_for_server();
}

// Who waits for her ride, or sits in it, would take the driver of a package for her own.
bool comes_after_ride(const Trip& package) {
    return package.kind != Ride::Kind::ride && std::any_of(known.begin(), known.end(), [](const Trip& one) {
               return one.kind == Ride::Kind::ride && one.is_mine_to_pay() && !one.is_ended && !one.is_over();
           });
}

std::string home_of(const Trip& left) {
    if (left.is_mine_to_drive() && !left.is_ended) return screens::driver_console;
    return left.is_mine_to_send() ? screens::store_orders : screens::home;
}

// ---- telling

void tell(const Trip& now, const Telling& telling) {
    if (telling.text.empty()) return;
    if (telling.way == Telling::Way::in_passing) return _Flying_Box(telling.text);
    const bool is_cancelled = telling.known == Step::cancelled;
    const auto open = [now, is_cancelled] {
        if (is_cancelled) return show_order(now.id);
        const Trip* const latest = find_trip(now.code);  // none once it is over
        open_trip(latest ? *latest : now);
    };
    News news{.about = now.code,
              .text = telling.text,
              .lead = open,
              .goes_by_itself = telling.way != Telling::Way::card_until_read};
    if (now.is_forgotten) news.lead = {};  // there is nothing to see
    if (telling.way == Telling::Way::lead) return lead_on(news);
    if (telling.way == Telling::Way::card_until_read) {  // until then, an app that ends tells it again
        unread.insert(now.id);
        news.on_read = [id = now.id] {
            unread.erase(id);
            keep_told();
        };
    }
    tell_news(news);
}

std::string payment_of(const Trip& trip) { return "payment " + trip.code; }

// Her driver has changed it, and she may owe him cash now. Nobody pays any for a trip that was cancelled, or
// twice for one that is paid.
void tell_payment(const Trip& known_before) {
    const Trip* now = find_trip(known_before.code);
    if (!now) return;
    const bool is_settled = now->is_cancelled() || (now->is_paid && now->payment == "Cash");
    if (is_settled) return take_back_news(payment_of(*now));
    const std::string words = words_of_payment(known_before, *now);
    if (words.empty()) return;
    tell_news({.about = payment_of(*now), .text = words, .lead = [id = now->id] { show_order(id); }});
}

void leave(const Trip& left, bool was_shown) {
    take_back_news(left.code);
    if (trip.code == left.code) trip = {};
    if (!was_shown) return;
    end_step();
    left.is_only_watched() ? show_order(left.store_order) : _Goto(home_of(left));
}

// What this phone has done itself is told already.
void know_already(const Trip& now) {
    if (now.is_cancelled()) return;
    Step& step = told_steps()[now.id];
    step = step_of(now, step);
    keep_told();
}

// She has asked for it, and her app has ended before the answer. As long as it runs, she waits for the answer
// or is asked whether to try again.
void tell_arrival(const Trip& request) {
    request_is_answered(request.code);
    if (!request.is_searching() || waits_for_server() || msgbox_is_open()) return;
    tell(request, {.known = Step::searching,
                   .way = Telling::Way::card,
                   .text = _Word("Requesting the trip.") + "\n" + request.destination.address});
}

void tell_step(const Trip& now, const std::string& shown) {
    const bool is_shown = now.code == shown;
    Step& step = told_steps()[now.id];
    if (step == Step::none && now.code == unanswered_request()) {
        step = Step::searching;
        tell_arrival(now);
    }
    const Telling telling = telling_of(now, step,
                                       {.sees_it = is_shown,
                                        .is_charging = _a == screens::charge,
                                        .is_away = engine::is_in_background(),
                                        .waits_for_server = waits_for_server(),
                                        .is_busy = is_busy() || comes_after_ride(now),
                                        .is_new = is_new_here});
    step = telling.known;
    if (!telling.is_change) return;
    take_back_news(now.code);
    unread.erase(now.id);
    if (now.is_forgotten) cancel_request(now.code);
    if (waits_for_reader(telling.known) && !telling.text.empty()) _Play_Sound("Kessaro_car-horn-4_55.mp3");
    if (telling.view == Telling::View::closes) leave(now, is_shown);
    if (telling.view == Telling::View::follows) {
        end_step();
        if (screen_of(now) != _a) open_trip(now);
    }
    tell(now, telling);
}

// ---- the answers

const Trip* find_job() {
    const auto drives = [](const Trip& one) {
        return one.is_mine_to_drive() && !one.is_searching() && !one.is_over();
    };
    const auto found = std::find_if(known.rbegin(), known.rend(), drives);  // the newest
    return found == known.rend() ? nullptr : &*found;
}

void renew_values() {
    const Trip* const driven = find_job();
    job = driven ? *driven : Trip();
    if (driven) last_job = job.code;
    if (const Trip* shown = find_trip(trip.code)) trip = *shown;
}

// The staff may take a trip away, or this phone has slept for a day. A driver and a store have others to go
// on with. A request that is gone was deleted, which its own screen tells.
void tell_if_gone(Trip before, bool was_shown) {
    if (before.is_searching() || before.is_ended || before.is_over() || find_trip(before.code)) return;
    leave(before, was_shown);
    take_back_news(payment_of(before));
    if (before.is_mine_to_drive() || before.is_mine_to_send()) return;
    before.state = cancelled_by_driver;
    const Step last = before.is_started ? Step::ended : Step::cancelled;
    tell_news({.about = before.code,
               .text = words_of(before, last) + lines_about(before),
               .lead = {},
               .goes_by_itself = true});
}

// Drivers hear of a request as long as its passenger's phone says so.
void wait_on(const Trip& request) {
    static Response Resp_Still_Waiting{"Resp_Still_Waiting"};
    constexpr double often_enough = 60;  // seconds
    if (request.is_searching() && request.silence > often_enough)
        _DB_Retrieve_Light(
            _Server_URL, sql::wait_on, {{"id", request.id}, {"UID", UserID}}, Resp_Still_Waiting, [] {},
            either_way);
}

// Not every driver's phone tells that he has come. He is there as long as his car doesn't leave.
Trip renewed(const Row& row, const std::vector<Trip>& known_before) {
    Trip now = trip_of(row);
    const Trip* const before = find(known_before, now.code);
    if (!before) return now;
    const bool waited = driver_waits(*before);
    if (now.came_at == 0 && waited) now.came_at = std::max(before->came_at, before->car.seen_at);
    now.is_away = before->came_at != 0 && !waited;
    return now;
}

void take(const Record& rows) {
    const std::string shown = shown_code();
    const std::vector<Trip> known_before = std::exchange(known, {});
    for (const Row row : rows) known.push_back(renewed(row, known_before));
    renew_values();
    for (const Trip& one : known) wait_on(one);
    for (const Trip& before : known_before) tell_if_gone(before, before.code == shown);
    const std::map<double, Step> told_before = told_steps();
    for (const Trip& now : std::vector(known)) tell_step(now, shown);
    for (const Trip& one : known_before) tell_payment(one);
    is_new_here = false;
    if (told_steps() != told_before || !_Exists(told_key)) keep_told();
    followers.tell();
}

bool is_under_way() {
    return !unanswered_request().empty() ||
           std::any_of(known.begin(), known.end(), [](const Trip& one) { return !one.is_over(); });
}

// What a store sends takes its time, and its customer does other things. A driver at the door still stands
// there after half a minute, and the phone sleeps in between.
constexpr double while_it_shows_ms = 1000, elsewhere_ms = 4000, for_store_ms = 30000;

double pause_ms() {
    const auto is_close = [](const Trip& one) { return !one.is_over() && !one.is_only_watched(); };
    if (shows_trip()) return while_it_shows_ms;
    const bool is_awaited =
        !unanswered_request().empty() || std::any_of(known.begin(), known.end(), is_close);
    return is_awaited ? elsewhere_ms : for_store_ms;
}

// ---- asking

std::optional<double> silent_since;  // the first question without an answer, by engine::lasting_ms()

// An answer that is older than what is known tells nothing.
std::function<void()> answer_to(Response& response) {
    if (!silent_since) silent_since = engine::lasting_ms();
    return [&response, number = ++asked] {
        silent_since.reset();
        if (number <= newest_known) return;
        newest_known = number;
        take(response.DB_REC);
    };
}

Parameters question() { return {{"UID", UserID}, {"told", told_to_the_end()}}; }

void ask_server();
void watch_on();
// Nothing comes between a passenger in danger and her SOS control. She would also take it for one about her
// alert.
bool tells_silence() {
    return shows_trip() && !trip.is_mine_to_drive() && !msgbox_is_open() && !Panic_Activated;
}
Poll watch{{.ask = ask_server, .tells_silence = tells_silence}};

// While nothing is under way, a driver may still take what a store is to send.
void ask_for_orders();
Poll orders{{.ask = ask_for_orders, .pause_ms = for_store_ms, .tells_silence = [] { return false; }}};

void ask_for_orders() {
    static Response Resp_Awaited_Orders{"Resp_Awaited_Orders"};
    const auto answered = orders.answer(Resp_Awaited_Orders, [] {
        if (Resp_Awaited_Orders.none()) return orders.end();
        if (Resp_Awaited_Orders.is("HAS_DRIVER")) look_at_trips();
    });
    _DB_Retrieve_Light(
        _Server_URL, sql::awaited_orders, {{"UID", UserID}}, Resp_Awaited_Orders,
        [answered] { whatever_shows(answered); }, either_way);
}

void watch_on() {
    const bool is_needed = is_under_way();
    watch.set_pause(pause_ms());
    is_needed ? watch.go_on() : watch.end();
    is_needed ? orders.end() : orders.go_on();
}

void ask_server() {
    if (UserID == 0) return watch.end();  // he has signed off meanwhile
    const auto answered = watch.answer(Resp_Trips, [take = answer_to(Resp_Trips)] {
        take();
        watch_on();
    });
    _DB_Retrieve_Light(
        _Server_URL, sql::trips_of_user, question(), Resp_Trips, [answered] { whatever_shows(answered); },
        either_way);
}

const OfUser trips_of_user{[] {
    watch.end();
    orders.end();
    known.clear();
    told.reset();
    unread.clear();
    silent_since.reset();
    trip = job = {};
}};

// Who waits for a store's order, or sends one, goes on with other things.
bool is_in_trip() {
    return std::any_of(known.begin(), known.end(), [](const Trip& one) {
        return !one.is_ended && !one.is_over() && (one.store_order == 0 || one.is_mine_to_drive());
    });
}
const AtStart keeps_ads_away{[] { no_ads_while(is_in_trip); }};
const AtStart hears_of_orders{[] {
    on_booked([](double, const Row& order) {
        if (order.has("CART_LINES")) look_at_trips();  // from a store
    });
}};

}  // namespace

void follow_trip(std::function<void()> show) { followers.add(std::move(show)); }

const Trip* find_trip(const std::string& code) { return find(known, code); }

bool trips_are_silent() {
    constexpr double long_silence_ms = 15000;
    return silent_since && engine::lasting_ms() - *silent_since > long_silence_ms;
}

void look_at_trips(std::function<void()> on_known, std::function<void()> on_unknown) {
    if (UserID == 0) return;
    const auto answered = [take = answer_to(Resp_Trips_Now), on_known = std::move(on_known)] {
        whatever_shows([&] {
            take();
            watch_on();
        });
        if (on_known) on_known();
    };
    const auto failed = [on_unknown = std::move(on_unknown)] {
        whatever_shows([] { watch.begin(); });  // until somebody knows
        if (on_unknown) on_unknown();
    };
    _DB_Retrieve_Light(_Server_URL, sql::trips_of_user, question(), Resp_Trips_Now, answered, failed);
}

void take_trip(const Row& row) {
    newest_known = ++asked;
    const Trip now = renewed(row, known);
    know_already(now);
    const auto found =
        std::find_if(known.begin(), known.end(), [&](const Trip& one) { return one.code == now.code; });
    found == known.end() ? known.push_back(now) : void(*found = now);
    renew_values();
}

// ---- on its screen

std::string screen_of(const Trip& which) {
    const bool drives = which.is_mine_to_drive();
    if (which.is_searching()) return screens::find_driver;
    if (!which.is_started) return drives ? screens::driver_console : screens::driver_coming;
    if (!which.is_ended) return screens::trip;
    return drives || which.store_order == 0 ? screens::charge : screens::order;
}

void open_trip(const Trip& which) {
    if (visit_is_over()) return;
    const Trip opened = which;
    end_step();
    take_back_news(opened.code);
    const std::string screen = screen_of(opened);
    if (screen == screens::order) return show_order(opened.store_order);
    if (screen == screens::find_driver)
        ride = opened;
    else
        trip = opened;
    _Goto(screen);
}

void open_job() { open_trip(job); }

// ---- another way to pay

void change_payment(const std::string& method, std::function<void()> on_known,
                    std::function<void()> on_unknown) {
    const auto answered = [id = trip.id, on_known = std::move(on_known), on_unknown] {
        if (trip.id != id) return;
        if (!Resp_Trip_Payment_Changed.found()) return on_unknown();
        take_trip(Resp_Trip_Payment_Changed.DB_REC);
        on_known();
    };
    _DB_Retrieve_Light(_Server_URL, sql::change_payment,
                       {{"id", trip.id}, {"UID", UserID}, {"method", method}}, Resp_Trip_Payment_Changed,
                       answered, std::move(on_unknown));
}

}  // namespace app
