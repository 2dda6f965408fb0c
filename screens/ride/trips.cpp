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
#include "screens/ride/step.h"
#include "screens/ride/trip_news.h"
#include "screens/wallet/order_line.h"
#include "trips.sql.h"

namespace app {
namespace {

Response Resp_Trips{"Resp_Trips"}, Resp_Trips_Now{"Resp_Trips_Now"};
Response Resp_Trip_Payment_Changed{"Resp_Trip_Payment_Changed"};

std::vector<Trip> known;
Listeners trip_news;

// Questions are numbered: an answer counts only if nothing newer is known.
int asked = 0, newest_known = 0;

// ---- what its user has been told of each, as "12:5|15:7|", by id and step. Without it he is new here: what
// was over before he came is no news.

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

std::string home_of(const Trip& left) {
    if (left.is_mine_to_drive() && !left.is_ended) return screens::driver_console;
    return left.is_mine_to_send() ? screens::store_orders : screens::home;
}

// ---- telling

// Until he has, an app that ends tells it again.
void tell_until_read(News news, double id) {
    unread.insert(id);
    news.on_read = [id] {
        unread.erase(id);
        keep_told();
    };
    tell_news(news);
}

void tell_and_lead(const Trip& now, Step before, const std::string& text) {
    const auto open = [now] {
        const Trip* const latest = find_trip(now.code);  // none once it is over
        open_trip(latest ? *latest : now);
    };
    const bool has_arrived = !now.is_started && step_of(now, before) == Step::arrived;
    const News news{.about = now.code,
                    .text = text + "\n" + now.destination.address,  // he may have several
                    .lead = open,
                    .goes_by_itself = !has_arrived};
    const bool leads = before == Step::searching && !now.is_mine_to_send() && !is_busy();
    if (leads) return lead_on(news);
    has_arrived ? tell_until_read(news, now.id) : tell_news(news);
}

// Names it by its address, because he may have had several.
void tell_cancellation(const Row& row, bool was_shown, bool was_under_way) {
    const Trip left = trip_of(row);
    const bool by_reader = (left.state == cancelled_by_driver) == left.is_mine_to_drive(),
               has_moved = has_moved_money(row),
               is_known = by_reader || left.is_only_watched() || row.is("IS_BROUGHT");
    const std::string news = news_of(left, Step::cancelled),
                      which = was_shown ? "" : left.destination.address + "\n",
                      cost = left.is_only_watched() ? "" : "\n" + which + cost_of(row);
    if (!was_shown && !has_moved && is_known) return was_under_way ? _Flying_Box(news) : void();
    if (was_shown && !has_moved && (is_known || left.is_mine_to_drive())) return _Flying_Box(news + cost);
    tell_until_read({.about = left.code,
                     .text = news + cost,
                     .lead = [id = left.id] { show_order(id); },
                     .can_wait = true},
                    left.id);
}

// Her driver has changed it, and she may owe him cash now.
void tell_payment(const Trip& known_before) {
    const Trip* now = find_trip(known_before.code);
    const std::string news = now ? news_of_payment(known_before, *now) : "";
    if (news.empty()) return;
    tell_news({.about = "payment " + now->code, .text = news, .lead = [id = now->id] { show_order(id); }});
}

void leave(const Trip& left, bool was_shown) {
    take_back_news(left.code);
    if (trip.code == left.code) trip = {};
    if (!was_shown) return;
    end_step();
    left.is_only_watched() ? show_order(left.store_order) : _Goto(home_of(left));
}

void go_on_with(const Trip& now, Step step) {
    end_step();
    if (screen_of(now) != _a) open_trip(now);
    if (step == Step::arrived) _Flying_Box(news_of(now, step));
}

// Another phone of his goes on with the job, or the answer to this one was lost.
void go_on_driving(const Trip& now, Step step) {
    if (_a == screens::charge) return;
    if (step < Step::over) return go_on_with(now, step);
    leave(now, true);
    _Flying_Box(_Word("Your trip has ended."));
}

// What this phone has done itself is no news.
void know_already(const Trip& now) {
    if (now.is_cancelled()) return;
    Step& step = told_steps()[now.id];
    step = step_of(now, step);
    keep_told();
}

// The end that this phone tells the server leads on by its own answer.
bool is_being_ended(const Trip& now) {
    return now.is_mine_to_drive() && now.is_ended && !now.is_cancelled() && waits_for_server();
}

void tell_step(const Row& row, const std::string& shown) {
    const Trip now = trip_of(row);
    const bool was_shown = now.code == shown;
    const auto known_step = told_steps().find(now.id);
    const Step before = known_step == told_steps().end() ? Step::none : known_step->second,
               step = step_of(now, before);
    if (step == before || (was_shown && is_being_ended(now))) return;
    told_steps()[now.id] = step;
    if (before == Step::ended && step == Step::over) return;  // that it is paid is no news
    take_back_news(now.code);                                 // it is old
    unread.erase(now.id);
    if (step < before) return;  // the car has left again
    const bool is_old = before == Step::none && is_new_here && !was_shown && step != Step::arrived;
    if (step == Step::cancelled) leave(now, was_shown);
    if (is_old) return;
    if (step == Step::cancelled)
        return tell_cancellation(row, was_shown, before != Step::none && !row.is("IS_BROUGHT"));
    const std::string news = news_of(now, step);
    if (step == Step::arrived && !news.empty()) _Play_Sound("Kessaro_car-horn-4_55.mp3");
    if (was_shown && now.is_mine_to_drive()) return go_on_driving(now, step);
    if (was_shown) return go_on_with(now, step);
    if (!news.empty()) tell_and_lead(now, before, news);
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
    const bool has_driven = drives();
    const Trip* const driven = find_job();
    job = driven ? *driven : Trip();
    if (driven) last_job = job.code;
    if (has_driven && !drives()) _Driving_a_Vehicle = false;  // until he goes online again
    if (const Trip* shown = find_trip(trip.code)) trip = *shown;
}

// The staff may take a trip away, or this phone has slept for a day. A driver and a store have others to go
// on with. A request that is gone was deleted, which its own screen tells.
void tell_if_gone(Trip before, bool was_shown) {
    if (before.is_searching() || before.is_ended || before.is_over() || find_trip(before.code)) return;
    leave(before, was_shown);
    if (before.is_mine_to_drive() || before.is_mine_to_send()) return;
    before.state = cancelled_by_driver;
    const Step last = before.is_started ? Step::ended : Step::cancelled;
    tell_news({.about = before.code, .text = news_of(before, last), .lead = {}});
}

void take(const Record& rows) {
    const std::string shown = shown_code();
    const std::vector<Trip> known_before = std::exchange(known, {});
    for (const Row row : rows) known.push_back(trip_of(row));
    renew_values();
    for (const Trip& before : known_before) tell_if_gone(before, before.code == shown);
    const std::map<double, Step> told_before = told_steps();
    for (const Row row : rows) tell_step(row, shown);
    for (const Trip& one : known_before) tell_payment(one);
    is_new_here = false;
    if (told_steps() != told_before || !_Exists(told_key)) keep_told();
    trip_news.tell();
}

bool is_under_way() {
    return std::any_of(known.begin(), known.end(), [](const Trip& one) { return !one.is_over(); });
}

// ---- asking

std::optional<double> silent_since;  // the first question without an answer, by engine::lasting_ms()

// An answer that is older than what is known tells nothing.
std::function<void()> answer_to(Response& response, std::function<void()> then) {
    if (!silent_since) silent_since = engine::lasting_ms();
    return [&response, number = ++asked, then = std::move(then)] {
        silent_since.reset();
        const bool is_news = number > newest_known;
        newest_known = std::max(newest_known, number);
        whatever_shows([&] {
            if (is_news) take(response.DB_REC);
            if (then) then();
        });
    };
}

Parameters question() { return {{"UID", UserID}, {"told", told_to_the_end()}}; }

void ask_server();
// Nothing comes between a passenger in danger and her SOS control. She would also read it as news of her
// alert.
bool tells_silence() {
    return shows_trip() && !trip.is_mine_to_drive() && !msgbox_is_open() && !Panic_Activated;
}
Poll watch{{.ask = ask_server, .tells_silence = tells_silence}};

void ask_server() {
    if (UserID == 0) return watch.end();  // he has signed off meanwhile
    constexpr double while_it_shows_ms = 1000, elsewhere_ms = 4000;
    watch.set_pause(shows_trip() ? while_it_shows_ms : elsewhere_ms);
    const auto go_on = [] {
        if (!is_under_way()) watch.end();
    };
    const auto answered = watch.answer(Resp_Trips, answer_to(Resp_Trips, go_on));
    _DB_Retrieve_Light(
        _Server_URL, sql::trips_of_user, question(), Resp_Trips, [answered] { whatever_shows(answered); },
        either_way);
}

const OfUser trips_of_user{[] {
    watch.end();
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

}  // namespace

void on_trip_news(std::function<void()> show) { trip_news.add(std::move(show)); }

const Trip* find_trip(const std::string& code) {
    const auto found =
        std::find_if(known.begin(), known.end(), [&](const Trip& one) { return one.code == code; });
    return code.empty() || found == known.end() ? nullptr : &*found;
}

bool trips_are_silent() {
    constexpr double long_silence_ms = 15000;
    return silent_since && engine::lasting_ms() - *silent_since > long_silence_ms;
}

void look_at_trips(std::function<void()> on_known, std::function<void()> on_unknown) {
    if (UserID == 0) return;
    const auto go_on = [on_known = std::move(on_known)] {
        if (is_under_way()) watch.go_on();
        if (on_known) on_known();
    };
    const auto failed = [on_unknown = std::move(on_unknown)] {
        whatever_shows([] { watch.begin(); });  // until somebody knows
        if (on_unknown) on_unknown();
    };
    _DB_Retrieve_Light(_Server_URL, sql::trips_of_user, question(), Resp_Trips_Now,
                       answer_to(Resp_Trips_Now, go_on), failed);
}

void take_trip(const Row& row) {
    newest_known = ++asked;
    const Trip now = trip_of(row);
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
