#pragma once
#include <optional>
#include <string>

#include "app/values/of_user.h"
#include "app/values/place.h"
#include "app/values/record.h"

// What a passenger, or a store, asks a driver for. One value travels from screen to screen, from the choice
// of the places to the driver on the way. Make it anew at the beginning of a request (`ride = {.kind =
// ...}`), so that nothing of the last one is left in it.
namespace app {

// A type of vehicle that serves the route, with what was true when it was offered.
struct VehicleType {
    std::string id, name;
    double price_per_km = 0, base_fare = 0, minimum_fare = 0;
    double factor = 1;                 // of the time of day, on the price of the way
    std::optional<double> fixed_fare;  // between the zones of this route, in place of the price of the way
    double surcharges = 0;             // of the zones where it begins and ends
    double usage_charge = 0, usage_charge_driver = 0;  // the platform's, from passenger and driver
    double seats = 0;
    std::optional<double> nearest_metres;  // from the origin to the closest free one

    std::string icon_key() const;  // its picture on the device, see show_remote_picture
};

struct Fare {
    double total = 0;     // what the passenger pays
    double card_fee = 0;  // part of it
    double for_driver = 0, for_platform = 0;
};

struct Ride {
    enum class Kind { ride, package, store_delivery } kind = Kind::ride;
    double store_order = 0;  // that a store sends to its customer
    std::string store_name;
    double customer_owes = 0;  // the store for that, in cash
    double own_driver = 0;     // the store's own delivery person: only he is asked, and without a fare
    std::string own_driver_name;

    Place origin, destination;
    double metres = 0, seconds = 0;  // of the way between them

    // What can carry it, as the server answered: types of vehicles, the closest of each, and fixed fares.
    Record types, closest, fixed_fares;
    double types_came_at = 0;  // by engine::lasting_ms()
    VehicleType vehicle;       // the one chosen

    Fare fare;                     // of this vehicle, when it is paid as follows
    std::string payment = "Cash";  // "Wallet" or "Credit Card"
    std::string method;            // the same for people to read: "Cash|", "Wallet|", "Visa|1234"
    std::string card_token;

    std::string photo_id, description;  // of a package

    // ---- of the request on the server; "" before there is one
    // Finds it: for drivers, chat and receipts, and for what the device keeps of it, as a user can have
    // several.
    std::string code;
    std::string pickup_code, delivery_code;  // six digits each, which the driver is told by people
    double bonus = 0;                        // percent, on top of `fare.total`
    std::string vehicle_id;                  // of the driver who took it; "0" while nobody has

    double cost() const;  // what the passenger pays in the end: the fare with its bonus
};
inline Ride ride;
inline const OfUser ride_of_user{ride};

// While he isn't there for them, a store learns why nobody comes.
inline constexpr const char* own_driver_is_away =
    "To get your orders, your delivery driver must be online and drive only for businesses.";

// The service area whose money and rules it goes by: where it begins.
std::string area_of(const Ride&);

// The one that the server knows, to go on with after a restart or on another phone: a row of `Trips` with the
// type's id and the name of the store's driver. It has all that a trip needs: places, codes, fare and
// vehicle. What only a choice needs is empty: `types`, prices, the closest vehicle; so is `seconds`. Once a
// driver has taken it, the bonus is part of the fare: `cost()` is the same before and after.
Ride ride_of(const Row& trip);
// One of the two places of any order: "1" is where it begins, "2" where it ends.
Place place_of(const Row& order, const std::string& which);

// Ends the request with this code, also one that is still on its way to the server. This stays due until
// there is an answer, which has a row when a driver was faster: `request_end` is its kind, see outbox.h.
void cancel_request(const std::string& code);
inline constexpr const char* request_end = "ride request";

// The latest request, by its code, as long as it has no answer. It may reach the server late, also once the
// app has ended and begun again: whoever has asked for it hears of it then (see trips.h). "": there is none.
std::string unanswered_request();
void request_is_sent(const std::string& code);
void request_is_answered(const std::string& code);  // or given up

}  // namespace app
