/*
 * Asks several sources at once for what a price needs and collects the answers in `asked`, a copy
 * of `ride`. Each question leaves open_questions when it is answered; the last one copies `asked`
 * back to `ride` and runs when_known. Callbacks are bound to `asking`, so that answers to an
 * attempt that has ended change nothing. ask_for_prices and renew_old_prices both start through
 * begin, the second without telling of failures. agree_to_price renews an old price and compares
 * it with the one seen.
 */
#include "screens/ride/prices.h"

#include <algorithm>
#include <set>
#include <utility>

#include "app/display/dialogs.h"
#include "app/display/screens.h"
#include "app/display/visit.h"
#include "app/platform/directions.h"
#include "app/platform/geocoding.h"
#include "app/platform/geofences.h"
#include "app/platform/query.h"
#include "app/platform/settings.h"
#include "app/values/dictionary.h"
#include "app/values/numbers.h"
#include "app/values/of_user.h"
#include "engine/clock.h"
#include "prices.sql.h"
#include "screens/ride/fares.h"
#include "screens/ride/ride.h"

namespace app {
namespace {

Response Resp_Get_Geo_Zones_Fixed_Rates{"Resp_Get_Geo_Zones_Fixed_Rates"};
Response VehicleTypes{"VehicleTypes"};
Response Cars_NearBy_Results{"Cars_NearBy_Results"};

Ride asked;  // `ride` with the answers that have come
const OfUser asked_of_user{asked};

// ---- what is asked for. One message stands for all that got no answer, and "Try again" asks for just that

using Question = void (*)();
// A question is known by the address of its function, so the sets hold each one once, and asking
// again is just a call.
std::set<Question> open_questions, failed_questions;
double began_at = 0;  // by engine::lasting_ms()
Attempt asking;
bool somebody_waits = true;  // who is told when something got no answer
std::function<void()> when_known, when_left;

void ask_all();

// A question that failed stays open, so when_known can't run without it. With three of four
// answered, the retry of the fourth finishes the attempt.
void answered(Question question) {
    open_questions.erase(question);
    if (!open_questions.empty()) return;
    asking.end();
    ride = asked;
    // A copy, because next() may come to begin(), which replaces when_known while it would still
    // be running.
    const auto next = when_known;  // which may ask anew
    next();
}

// After some minutes the other answers are old, too.
void ask_again() {
    if (is_some_minutes_old(began_at)) return ask_all();
    // The set is emptied before the questions run, so that a new failure counts as the first again
    // and gets its message.
    for (const Question question : std::exchange(failed_questions, {})) question();
}

// when_left may be empty: agree_to_price passes none.
void leave_question() {
    asking.end();
    if (when_left) when_left();
}

void not_answered(Question question) {
    // In a silent renewal one failure ends the whole attempt; renew_old_prices starts another
    // after its pause.
    if (!somebody_waits) return asking.end();
    failed_questions.insert(question);
    // The first failure has already brought up the message, and its "again" will find this one in
    // the set, too.
    if (failed_questions.size() > 1) return;
    // The waiting signs stop while the message shows. They are kept here, to be switched on again
    // when the user tries once more.
    const auto again = [waits = end_waiting()] {
        for (Wait wait : waits) wait(true);
        ask_again();
    };
    network_error(again, {.on_left = leave_question});
}

// `result` names the field of Ride that takes the record. An on_done replaces the call of
// answered(), so it has to call that itself or end the attempt.
void ask_server(Question question, const Statement& statement, const Parameters& parameters,
                Response& response, Record Ride::*result, std::function<void()> on_done = {}) {
    const auto received = [=, &response] {
        if (response.failed()) return not_answered(question);
        asked.*result = response.DB_REC;
        on_done ? on_done() : answered(question);
    };
    _DB_Retrieve_Light(_Server_URL, statement, parameters, response, asking.unless_over(received),
                       either_way);
}

// Ends the attempt even if other questions are still open, and also in a silent renewal, since no
// later answer could help.
void nothing_goes(const std::string& title, const std::string& text,
                  const std::string& button = _Word("OK")) {
    asking.end();
    end_waiting();
    _Msgbox(title, text, leave_prices, button);
}

// ---- the questions

void Get_Address() {
    const auto found = [](const Place& place) {
        // Replaces the whole origin, not just the missing address.
        asked.origin = place;
        answered(Get_Address);
    };
    _Map_Reverse_Geocoding3(asked.origin.latitude, asked.origin.longitude, asking.unless_over(found),
                            asking.unless_over([] { not_answered(Get_Address); }),
                            _default_network_timer_secs);
}

void Get_Settings() {
    Get_App_Settings(asked.origin.lat(), asked.origin.lon(),
                     asking.unless_over([] { answered(Get_Settings); }),
                     asking.unless_over([] { not_answered(Get_Settings); }));
}

void Get_Directions() {
    const auto found = [](const Route& route) {
        asked.metres = route.metres;
        asked.seconds = route.seconds;
        answered(Get_Directions);
    };
    const auto failed = [](NoRoute reason) {
        // A service that wasn't reached can be asked again; any other reason means that there is
        // no way, which ends the attempt.
        if (reason == NoRoute::not_reached) return not_answered(Get_Directions);
        nothing_goes(_Word("No Route"), _Word("No Route Available To Destination"), _Word("Try Again"));
    };
    find_route(asked.origin, asked.destination, asking.unless_over(found), asking.unless_over(failed));
}

void Get_Geo_Zones_Fixed_Rates();

// Not a question of its own: it loads the zones, then goes on with Get_Geo_Zones_Fixed_Rates or
// reports the failure under that name, the one that stands in open_questions.
void Get_Fare_Zones() {
    Get_GeoFences_fixed_rates(asking.unless_over([] {
        fare_zones_are_known() ? Get_Geo_Zones_Fixed_Rates() : not_answered(Get_Geo_Zones_Fixed_Rates);
    }));
}

void Get_Geo_Zones_Fixed_Rates() {
    if (!fare_zones_are_known()) return Get_Fare_Zones();
    const auto zone_of = [](const Place& place) {
        return _Find_GeoFence_Fixed_Rates(place.lat(), place.lon(), false).name;
    };
    ask_server(Get_Geo_Zones_Fixed_Rates, sql::fixed_fares,
               {{"PickUp_Zone", zone_of(asked.origin)}, {"DropOff_Zone", zone_of(asked.destination)}},
               Resp_Get_Geo_Zones_Fixed_Rates, &Ride::fixed_fares);
}

void Get_CarsNearby() {
    // With an own driver the search is for him by his id; otherwise for drivers who take rides
    // ("F") or deliveries ("T").
    const bool has_own_driver = asked.own_driver != 0;
    Parameters around{{"GeoF", area_of(asked)},
                      {"CurrentLat", asked.origin.latitude},
                      {"CurrentLon", asked.origin.longitude},
                      {"MaxDistance", _Driver_Dispatch_Radius_Mts}};
    around.push_back(has_own_driver
                         ? std::pair("DID", Value(asked.own_driver))
                         : std::pair("Delivery", Value(asked.kind == Ride::Kind::ride ? "F" : "T")));
    ask_server(Get_CarsNearby, has_own_driver ? sql::own_closest_cars : sql::closest_cars, around,
               Cars_NearBy_Results, &Ride::closest);
}

void Get_VehicleTypes();

void VehicleTypes_Ready() {
    // has_old_price measures the age of the prices from here.
    asked.types_came_at = engine::lasting_ms();
    if (asked.types.RECORDCOUNT > 0) return answered(Get_VehicleTypes);
    if (asked.kind != Ride::Kind::store_delivery)
        return nothing_goes("", _Word("There is no service yet where this trip begins. Please choose another "
                                      "place to start from."));
    const std::string nothing = _Word("No vehicles available for this business");
    // The store with its own driver reads in addition what he has to do to be found.
    asked.own_driver == 0 ? nothing_goes("", nothing) : nothing_goes(nothing, _Word(own_driver_is_away));
}

void Get_VehicleTypes() {
    Parameters parameters{{"Current_Area_Found", area_of(asked)}};
    const Statement* statement = asked.kind == Ride::Kind::ride ? &sql::ride_types : &sql::delivery_types;
    // Takes precedence over the kind of ride, chosen just before.
    if (asked.own_driver != 0) {
        statement = &sql::own_driver_types;
        parameters.push_back({"Own_Driver", asked.own_driver});
    }
    ask_server(Get_VehicleTypes, *statement, parameters, VehicleTypes, &Ride::types, VehicleTypes_Ready);
}

void ask_all() {
    began_at = engine::lasting_ms();
    failed_questions.clear();
    // The set has to be complete before the first question runs: one that is answered at once
    // would otherwise find it empty and finish too early.
    open_questions = {Get_Settings, Get_Geo_Zones_Fixed_Rates, Get_VehicleTypes, Get_CarsNearby};
    if (asked.seconds == 0) open_questions.insert(Get_Directions);
    if (asked.origin.address.empty()) open_questions.insert(Get_Address);
    // Goes through a copy, since answered() erases from open_questions during the loop.
    for (const Question question : std::set(open_questions)) question();
}

void begin(std::function<void()> on_known) {
    when_known = std::move(on_known);
    asked = ride;
    asking.begin();
    ask_all();
}

// ---- the price that its passenger has seen

// A ride without a fare has none that could change.
bool has_old_price() { return ride.own_driver == 0 && is_some_minutes_old(ride.types_came_at); }

// The screen changes first, so that the message shows over the one with the new price.
void tell_price(const std::string& price_screen, const std::string& change) {
    _Goto(price_screen);
    _Msgbox("", captioned(ride.vehicle.name, change));
}

// `ride` has new types by now but still the vehicle and fare that were seen. They are copied
// before price() writes the new fare. The same type at 12.50 then and now goes on; at 13.00, or
// with another method of payment, the user is told.
void compare_price(const std::string& price_screen, const std::function<void()>& on_agreed) {
    const Ride seen = ride;
    const Array<VehicleType> offered = offered_vehicles(ride);
    const auto now = std::find_if(offered.begin(), offered.end(),
                                  [&](const VehicleType& type) { return type.id == seen.vehicle.id; });
    if (now == offered.end()) return tell_price(screens::choose_vehicle, _Word("not available any more"));
    ride.vehicle = *now;
    price(ride);
    if (ride.fare.total == seen.fare.total && ride.method == seen.method) return on_agreed();
    tell_price(price_screen,
               _Word("the price is now {price}", {{"price", _Currency_Format(ride.fare.total)}}));
}

}  // namespace

void ask_for_prices(std::function<void()> on_known, std::function<void()> on_left) {
    somebody_waits = true;
    when_left = std::move(on_left);
    begin(std::move(on_known));
}

void leave_prices() {
    _Goto(ride.kind == Ride::Kind::store_delivery ? screens::store_orders : screens::where_to);
}

// A price that is still fresh runs on_agreed at once, within this call. Otherwise the waiting ends
// before the comparison, which may change the screen.
void agree_to_price(Wait wait, const std::string& price_screen, std::function<void()> on_agreed) {
    if (!has_old_price()) return on_agreed();
    wait(true);
    ask_for_prices([=]() mutable {
        wait(false);
        compare_price(price_screen, on_agreed);
    });
}

void renew_old_prices(std::function<void()> on_known) {
    constexpr double pause_ms = 30'000;  // after an answer that failed
    // Can be called often: it does nothing while prices are fresh, while any attempt runs, or
    // within 30 seconds of the last beginning. After 20 seconds nothing happens, after 31 it asks
    // again.
    if (!has_old_price() || asking.goes_on() || engine::lasting_ms() - began_at < pause_ms) return;
    somebody_waits = false;
    begin(std::move(on_known));
}

}  // namespace app
