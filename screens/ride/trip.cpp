/*
 * Turns a row from the server into a Trip and answers what is asked about it: whose it is, how far
 * it has come, whether a code fits, whether phone or car is at a place. Ages and remaining seconds
 * become moments on this phone's lasting clock, so they run on between answers. Nearness depends
 * on the answer before, so that small movements don't flip it.
 */
#include "screens/ride/trip.h"

#include <algorithm>
#include <cmath>

#include "app/platform/location.h"
#include "app/values/dates.h"
#include "app/values/globals.h"
#include "app/values/numbers.h"
#include "app/values/text.h"
#include "engine/clock.h"
#include "screens/maps/drive_map.h"
#include "screens/ride/car_report.h"

namespace app {

Deadline::Deadline(double seconds_left)
    : is_set_(true), ends_at_(engine::lasting_ms() / 1000 + seconds_left) {}

// Falls below zero once the moment has passed; without a deadline it is 0, like one due now. A
// deadline of 90 seconds gives 60 after 30.4.
double Deadline::seconds_left() const {
    return is_set_ ? std::round(ends_at_ - engine::lasting_ms() / 1000) : 0;
}

static Deadline deadline_of(const Value& seconds_left) {
    return seconds_left.empty() ? Deadline() : Deadline(seconds_left.number());
}

bool Trip::is_mine_to_drive() const { return id != 0 && driver.id == UserID; }
bool Trip::is_mine_to_pay() const { return id != 0 && passenger.id == UserID; }
bool Trip::is_mine_to_send() const { return store_order != 0 && (id == 0 || is_mine_to_pay()); }
bool Trip::is_only_watched() const { return store_order != 0 && !is_mine_to_drive() && !is_mine_to_send(); }
bool Trip::is_searching() const { return state == "Ride Pending" && !is_forgotten; }
bool Trip::is_cancelled() const {
    return state == cancelled_by_driver || state == cancelled_by_customer || is_forgotten;
}
bool Trip::is_over() const { return is_cancelled() || (is_ended && (is_paid || is_only_watched())); }

static Car car_of(const Row& trip) {
    Car car{trip["MAKE"],
            trip["MODEL"],
            trip["COLOR"],
            trip["YEAR"],
            trip["LICENSEPLATE"],
            trip["CURRENT_LAT"].number(),
            trip["CURRENT_LON"].number(),
            trip["CURRENT_ANGLE"].number()};
    // Latitude and longitude both 0 stand for no position, so no time of sighting is set.
    if (car.lat != 0 || car.lon != 0) car.seen_at = lasting_now() - trip["POSITION_AGE"].number();
    return car;
}

Trip trip_of(const Row& row) {
    Trip found{ride_of(row)};
    found.id = row["ID"].number();
    found.state = row["ORDER_TYPE"];
    found.passenger = {row["PASSENGER_ID"].number(), row["PASSENGER_NAME"], row["PASSENGER_PHONE"]};
    found.driver = {row["DRIVER_ID"].number(), row["DRIVER_NAME"], row["DRIVER_PHONE"]};
    found.customer = {row["CUSTOMER_ID"].number(), row["CUSTOMER_NAME"], row["CUSTOMER_PHONE"]};
    found.car = car_of(row);
    found.arrival = deadline_of(row["SECONDS_TO_ARRIVAL"]);
    found.wait = deadline_of(row["SECONDS_TO_WAIT"]);
    if (!row["SECONDS_WAITED"].empty()) found.came_at = lasting_now() - row["SECONDS_WAITED"].number();
    found.has_come = row.is("HAS_COME");
    found.payment = row["PAYMENT_METHOD"];
    found.method = found.payment == "Credit Card" ? row["CREDIT_CARD"].text() : found.payment + "|";
    found.is_started = row.is("TRIP_STARTED_BY_DRIVER");
    found.is_ended = row.is("TRIP_ENDED_BY_DRIVER");
    found.is_paid = row.is("PAID");
    found.silence = row["SILENCE"].number();
    // Needs `state` from above. A column that is there but empty marks a searching trip as
    // forgotten: from then on it counts as cancelled, no longer as searching. A row without the
    // column leaves it unmarked.
    found.is_forgotten = found.is_searching() && row.has("SILENCE") && row["SILENCE"].empty();
    if (row.has("OWN_STARS")) found.stars = row["OWN_STARS"].number(), found.review = row["OWN_REVIEW"];
    if (row.has("FEE")) {
        found.booked = {row["FEE"].number(), row.is("IS_OWN_FEE"), row["EARNED"].number(),
                        row["REFUNDED"].number(), row.is("IS_BACK_ON_CARD")};
        found.is_brought = row.is("IS_BROUGHT");
    }
    if (found.code.empty()) found.code = _Str(found.id);  // entered by the staff
    return found;
}

// For "000" nothing is found, and min turns npos into the size: the result is "", where substr
// would throw.
static std::string without_leading_zeros(const std::string& code) {
    return code.substr(std::min(code.find_first_not_of('0'), code.size()));
}

// "007" and "7" are the same code. Blank input is refused first, as it would otherwise match a
// code of zeros.
bool is_right_code(const std::string& typed, const std::string& code) {
    const std::string given = _Trim(typed);
    return !given.empty() && !code.empty() && without_leading_zeros(given) == without_leading_zeros(code);
}

constexpr double _Min_Distance_Detection = 80;  // metres

// In a garage many receivers tell no more than the quarter.
bool knows_where_it_is() {
    constexpr double patience_seconds = 35;
    // An unknown age counts as 35 seconds and so fails the test.
    return GPS_Type_Detected != "GPS Fail" && position_age().value_or(patience_seconds) < patience_seconds;
}

static bool is_near(const Place& place, double lat, double lon, double metres) {
    return place.has_position() && 1000 * _Geo_Distance(place.lat(), place.lon(), lat, lon) <= metres;
}

// Who looks for a place to stop drives around the block.
bool is_at(const Place& place, bool was_there) {
    // It takes 80 metres to arrive and more than 1000 to leave: at 500 the answer stays what it
    // was, as it does without a usable position.
    constexpr double clearly_left = 1000;
    if (!knows_where_it_is()) return was_there;
    return is_near(place, _Global_Lat, _Global_Lon, was_there ? clearly_left : _Min_Distance_Detection);
}

static bool is_near(const Place& place, const Car& car, bool was_there) {
    // A car arrives within 80 metres and leaves beyond 240; at 150 the earlier answer holds.
    constexpr double clearly = 3;
    return is_near(place, car.lat, car.lon, _Min_Distance_Detection * (was_there ? clearly : 1));
}

bool car_is_at(const Place& place, const Car& car, bool was_there) {
    return is_news(car.seen_at) ? is_near(place, car, was_there) : was_there;
}

// The phone in the car knows it before the server does.
static Car latest_car(const Trip& trip) {
    Car car = trip.car;
    if (!trip.is_mine_to_drive() || !is_in_car() || !knows_where_it_is()) return car;
    // Changes the copy only. The time moves along with the position, or driver_waits would take
    // the new place for an old sighting.
    car.lat = _Global_Lat, car.lon = _Global_Lon, car.seen_at = lasting_now();
    return car;
}

bool is_lost(const Car& car) {
    constexpr double longest_silence = 20 * 60;  // seconds
    return car.seen_at != 0 && lasting_now() - car.seen_at > longest_silence;
}

bool driver_waits(const Trip& trip) {
    constexpr double a_moment = 1;
    const Car car = latest_car(trip);
    if (trip.came_at == 0) return car_is_at(trip.origin, car, false);
    if (is_lost(car)) return false;
    // One that was last seen on its way into a garage has told the rest itself.
    return car.seen_at < trip.came_at - a_moment || is_near(trip.origin, car, !trip.is_away);
}

}  // namespace app
