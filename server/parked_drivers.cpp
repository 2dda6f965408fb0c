/*
 * Cars whose drivers have no account take waiting requests here and drive them to the end.
 * Endpoint threads leave request codes and ids in the shared news, under its lock, and wake one
 * background thread. While there is work, that thread goes round about once a second: it first
 * tries to give remembered requests to the closest free car, then moves the cars under way and
 * starts or ends their trips. The trips themselves live in the database; memory holds just the
 * news and the routes being driven.
 */
#include "server/parked_drivers.h"

#include <algorithm>
#include <cmath>
#include <condition_variable>
#include <mutex>
#include <set>

#include "server/cards.h"
#include "server/database.h"
#include "server/directions.h"
#include "server/trips.h"
#include "server/web.h"

namespace server {

namespace {

// Nobody at a desk waits longer for a ride than two minutes: on long ways the cars hurry.
constexpr double longest_way_to_pickup = 35, longest_way_to_destination = 70;  // seconds
// Counted on top of the drive: after a way of 20 seconds the trip starts at second 30.
constexpr double wait_at_pickup = 10;  // the passenger's phone looks every five seconds where the car is

// What the threads of the endpoints tell the parked drivers.
struct News {
    std::mutex lock;
    // The "any" kind has waits that take a stop token, so a request to end also interrupts the
    // sleep.
    std::condition_variable_any changed;
    // Stays set until the thread consumes it, so a wake that comes while it is busy is not lost.
    bool have_work = false;
    std::set<std::string>
        looking;  // codes of requests whose phones have asked for a driver, and may be off now
    std::set<std::string> left_to_drivers;  // requests on the phones of others, also unanswered ones
} news;

// The closest one with the right vehicle.
constexpr const char* parked_driver_statement = R"(
SELECT o.ID, c.DRIVER_ID, c.ID AS VEHICLE_ID, AGE(o.FECHO) AS SECONDS,
       METERS(c.CURRENT_LAT,c.CURRENT_LON,o.LAT1,o.LON1) AS DISTANCE
FROM Open_Requests o
JOIN Cars_Free c ON c.CARTYPE1=o.VEHICLE_TYPE AND (o.DELIVERY='F' OR c.DELIVERIES='T')
                   AND c.DRIVER_ID NOT IN (o.PASSENGER_ID,o.CUSTOMER_ID)
                   AND NOT OTHER_MONEY(c.CURRENCY,CURRENCY_OF(o.GEOFENCE))
JOIN Users d ON d.ID=c.DRIVER_ID AND d.EMAIL=''
WHERE o.TEMPORARY_TRANSACTION_CODE=? AND o.TEMPORARY_TRANSACTION_CODE<>'' AND o.OWN_DRIVER_ID=0 AND DISTANCE<=10000
ORDER BY DISTANCE LIMIT 1)";

// A place that the request lacks is where the car stands.
constexpr const char* jobs_statement = R"(
SELECT o.ID, o.VEHICLE_ID, o.TRIP_STARTED_BY_DRIVER AS STARTED, v.CURRENT_LAT AS LAT, v.CURRENT_LON AS LON,
       COALESCE(NULLIF(IIF(o.TRIP_STARTED_BY_DRIVER='T',o.LAT2,o.LAT1),''),v.CURRENT_LAT) AS TO_LAT,
       COALESCE(NULLIF(IIF(o.TRIP_STARTED_BY_DRIVER='T',o.LON2,o.LON1),''),v.CURRENT_LON) AS TO_LON
FROM Orders o
JOIN Users d ON d.ID=o.DRIVER_ID AND d.EMAIL=''
JOIN Vehicles v ON v.ID=o.VEHICLE_ID AND v.CURRENT_LAT<>'' AND v.CURRENT_LON<>''
WHERE o.KIND='TRIP' AND o.ORDER_TYPE='Ride in Progress')";

// The passenger may cancel at any moment.
constexpr const char* start_statement = R"(
UPDATE Orders SET TRIP_STARTED_BY_DRIVER='T',TRIP_STARTED_BY_PASSENGER='T',FECHO_STARTED_BY_DRIVER=NOW()
WHERE ID=? AND ORDER_TYPE='Ride in Progress')";

// Changes no row once the trip has left 'Ride in Progress'; end_trip relies on that count.
constexpr const char* end_statement = R"(
UPDATE Orders SET TRIP_ENDED_BY_DRIVER='T',FECHO_ENDED_BY_DRIVER=NOW()
WHERE ID=? AND ORDER_TYPE='Ride in Progress')";

// Gives a row when a card really has to be charged. IS NOT 'T' also holds for a missing setting,
// where <>'T' would yield NULL and drop the row.
constexpr const char* card_to_charge_statement = R"(
SELECT 1 FROM Orders o
WHERE ID=? AND PAID='F' AND PAYMENT_METHOD NOT IN ('Cash','Wallet') AND WHOLE_CENTS(AMOUNT_TOTAL_PAID)>0
  AND (SELECT PAYMENTS_DEMO FROM Settings WHERE ID=SETTINGS_OF(o.GEOFENCE)) IS NOT 'T')";

// A refused card: the wallet pays if it holds the fare, which has no fee for the card in it any more.
constexpr const char* cash_statement = R"(
UPDATE Orders SET PAYMENT_METHOD='Cash',CREDIT_CARD_FEE=0,AMOUNT_TOTAL_PAID=AMOUNT_TOTAL_PAID-CREDIT_CARD_FEE,
                  AMOUNT_FOR_PLATFORM=MAX(0,AMOUNT_FOR_PLATFORM-CREDIT_CARD_FEE)
WHERE ID=?)";

constexpr const char* wallet_statement = R"(
UPDATE Orders SET PAYMENT_METHOD='Wallet'
WHERE ID=? AND (SELECT WHOLE_CENTS(WALLET_BALANCE) FROM Wallets WHERE USER_ID=PASSENGER_ID)>=WHOLE_CENTS(AMOUNT_TOTAL_PAID))";

void charge(const std::string& trip) {
    Database& db = Database::local();
    if (!db.run(card_to_charge_statement, {trip}).empty() && !charge_trip_to_card(trip)) {
        // The order matters: of a total of 103 with a fee of 3 the first statement leaves 100, and
        // the second compares the wallet with those 100. Too little in the wallet leaves the trip
        // at cash.
        db.run(cash_statement, {trip});
        db.run(wallet_statement, {trip});
    }
    db.run("UPDATE Orders SET PAID='T' WHERE ID=? AND PAID='F'", {trip});
}

void start_trip(const std::string& trip) { Database::local().run(start_statement, {trip}); }

// The charge depends on the row count of the update, so a trip cancelled a moment before costs
// nothing. The two belong to one transaction.
void end_trip(const std::string& trip) {
    Database& db = Database::local();
    db.transaction([&] {
        db.run(end_statement, {trip});
        if (db.changed() == 1) charge(trip);
    });
}

double length(world::Flat a, world::Flat b) { return std::hypot(b.x - a.x, b.y - a.y); }

// Degrees from north.
long heading(world::Flat from, world::Flat to) {
    // Flat y grows to the south, hence from.y - to.y. Due west gives -90, which becomes 270; -0.3
    // rounds to 360, and the remainder makes it 0.
    return std::lround(std::atan2(to.x - from.x, from.y - to.y) * 180 / M_PI + 360) % 360;
}

bool is_left_to_driver(const std::string& request) {
    const std::lock_guard locked(news.lock);
    return news.left_to_drivers.contains(request);
}

// Takes the lock itself, so the caller must have released it.
void wake_drivers() {
    const std::lock_guard locked(news.lock);
    news.have_work = true;
    news.changed.notify_all();
}

}  // namespace

void leave_to_driver(const std::string& request) {
    if (options().parked_drivers_wait == 0) return;
    const std::lock_guard locked(news.lock);
    news.left_to_drivers.insert(request);
}

// From now on the normal, configured wait counts again for this request.
void driver_has_rejected(const std::string& request) {
    const std::lock_guard locked(news.lock);
    news.left_to_drivers.erase(request);
}

namespace {

// Does nothing when no car fits or the request is too young. The age counts from the request's own
// time: with a patience of 20 seconds, one that is 40 seconds old is taken, but if it is left to a
// driver with a phone it waits until 90.
void accept_if_due(const std::string& code) {
    constexpr double seconds_for_others = 90;
    const double patience = options().parked_drivers_wait;
    Database& db = Database::local();
    db.transaction([&] {  // or two passengers get the same car
        const Rows found = db.run(parked_driver_statement, {code});
        if (found.empty()) return;
        const std::string id = found.get("ID");
        const double wait = is_left_to_driver(id) ? seconds_for_others : patience;
        if (std::stod(found.get("SECONDS")) < wait) return;
        give_to(found.get("DRIVER_ID"), found.get("VEHICLE_ID"), id);
    });
}

bool looks_for_driver(const std::string& code) {
    return !Database::local()
                .run("SELECT 1 FROM Open_Requests WHERE TEMPORARY_TRANSACTION_CODE=?", {code})
                .empty();
}

// False when nobody looks for a driver.
bool take_requests() {
    // A copy, because accept_if_due takes the same lock further down and the database work should
    // not hold up the endpoints.
    const auto looking = [] {
        const std::lock_guard locked(news.lock);
        return news.looking;
    }();
    for (const std::string& code : looking) {
        accept_if_due(code);
        if (looks_for_driver(code)) continue;
        const std::lock_guard locked(news.lock);
        news.looking.erase(code);
    }
    // Judged by the copy, so the pass that drops the last code still reports work.
    return !looking.empty();
}

}  // namespace

// Tries at once on the caller's thread, then remembers the code for the later passes; a repeated
// code changes nothing in the set.
void let_parked_driver_accept(const std::string& code) {
    if (options().parked_drivers_wait == 0 || code.empty()) return;
    accept_if_due(code);
    {
        const std::lock_guard locked(news.lock);
        news.looking.insert(code);
    }
    wake_drivers();
}

// Without a route the car goes straight to the destination in the longest time allowed.
ParkedDrivers::Drive ParkedDrivers::set_out(world::Place from, world::Place to, double longest_seconds) {
    Drive drive;
    drive.points = {world::flat(from)};
    const std::optional<Route> route = find_route(from, to);
    for (const world::Place place : route ? route->points : std::vector{to}) {
        const world::Flat point = world::flat(place);
        const double meters = length(drive.points.back(), point);
        // It also keeps every stretch at a meter or more, so move_car never divides by a length of
        // zero.
        if (meters < 1) continue;  // it would only turn the car
        drive.points.push_back(point);
        drive.meters += meters;
    }
    drive.driving_seconds = route ? std::min(route->seconds, longest_seconds) : longest_seconds;
    return drive;
}

// Finds the place by the share of time passed. On streets of 100 and 50 meters, 120 meters driven
// leave 20 for the second, so part is 0.4. The loop stops at the last street and part at 1, so a
// late car stays at the destination.
void ParkedDrivers::move_car(const std::string& vehicle, const Drive& drive) {
    if (drive.points.size() < 2) return;  // it is there already
    double meters = drive.meters * std::min(1.0, drive.seconds / drive.driving_seconds);
    size_t next = 1;
    for (; next + 1 < drive.points.size(); next++) {
        const double street = length(drive.points[next - 1], drive.points[next]);
        if (meters < street) break;
        meters -= street;
    }
    const world::Flat from = drive.points[next - 1], to = drive.points[next];
    const double part = std::min(1.0, meters / length(from, to));
    const world::Place place =
        world::place({from.x + (to.x - from.x) * part, from.y + (to.y - from.y) * part});
    Database::local().run(
        "UPDATE Vehicles SET CURRENT_LAT=?,CURRENT_LON=?,CURRENT_ANGLE=? WHERE ID=?",
        {std::to_string(place.lat), std::to_string(place.lon), std::to_string(heading(from, to)), vehicle});
}

// Drives are carried over from the last pass by trip and part; those whose job is gone vanish when
// the map is replaced. Once the passenger is in, the key changes, and a new drive starts where the
// car stands.
bool ParkedDrivers::go_on(double seconds) {
    const Rows jobs = Database::local().run(jobs_statement);
    std::map<Part, Drive> under_way;
    for (size_t n = 0; n < jobs.rows.size(); n++) {
        const auto value = [&](const char* column) { return jobs.get(column, n); };
        const auto place = [&](const char* lat, const char* lon) {
            return world::Place{std::atof(value(lat).c_str()), std::atof(value(lon).c_str())};
        };
        const bool has_passenger = value("STARTED") == "T";
        const Part part{value("ID"), has_passenger};
        const auto known = drives_.find(part);
        Drive& drive = under_way[part] =
            known != drives_.end()
                ? std::move(known->second)
                : set_out(place("LAT", "LON"), place("TO_LAT", "TO_LON"),
                          has_passenger ? longest_way_to_destination : longest_way_to_pickup);
        // Keeps growing past the arrival, so a start or end that failed is due again in the next
        // pass.
        drive.seconds += seconds;
        try {
            move_car(value("VEHICLE_ID"), drive);
            if (drive.seconds < drive.driving_seconds + (has_passenger ? 0 : wait_at_pickup)) continue;
            has_passenger ? end_trip(value("ID")) : start_trip(value("ID"));
        } catch (const Database::Failure&) {  // he tries it again, and the others go on
        }
    }
    drives_ = std::move(under_way);
    return !jobs.empty();
}

// The returned thread asks for its own end and joins when destroyed. The drives belong to it alone
// and need no lock.
std::jthread start_parked_drivers() {
    if (options().parked_drivers_wait == 0) return {};
    return std::jthread([](const std::stop_token& end) {
        ParkedDrivers drivers;
        while (!end.stop_requested()) {
            // Remains true after a failure, so the next try comes in a second and not at the next
            // wake.
            bool have_jobs = true;
            try {
                const bool have_requests = take_requests();
                // go_on stands first, or the || would skip it whenever there are requests.
                have_jobs = drivers.go_on(1) || have_requests;
            } catch (const Database::Failure&) {  // it may pass
            }
            std::unique_lock locked(news.lock);
            if (have_jobs)
                news.changed.wait_for(locked, end, std::chrono::seconds(1), [] { return false; });
            else
                news.changed.wait(locked, end, [] { return std::exchange(news.have_work, false); });
        }
    });
}

}  // namespace server
