#pragma once
#include <optional>
#include <string>

#include "app/display/look.h"
#include "app/values/array.h"
#include "screens/ride/ride.h"
#include "screens/ride/trip.h"

// What a ride costs. Amounts are cut, never rounded up, to what the settings of the area charge in: cents or
// whole units.
namespace app {

struct Trip;

// The types of vehicles that serve the ride's route, priced for this moment by the server's clock. In its
// order.
Array<VehicleType> offered_vehicles(const Ride&);

// With the payment method that is selected. What is cut off the driver's share stays with the platform.
Fare fare_of(const Ride&, const VehicleType&);
// Gives the ride the fare of its vehicle and, to go with it, that method.
void price(Ride&);

// What the platform keeps of each trip by the plan of a vehicle.
struct Commission {
    std::string type;   // "% per Transaction", "Fixed per Transaction"; all others take nothing of a trip
    double amount = 0;  // a fraction where the type is in %, else money
};
// The fare of a job that its driver has just accepted, with the shares that his plan gives. What the
// passenger pays stays as he was told.
Fare accepted_fare(const Trip&, const Commission&);

// What the passenger pays when he offers the driver so many percent on top, the card's fee included. All tell
// this, and the server books the same once a driver has the job (WITH_BONUS in server/functions.cpp).
double with_bonus(double amount, double percent);
// In which a bonus is told, to the driver too: the higher, the warmer.
engine::Color color_of_bonus(double percent);

// When the closest vehicle can be there, in words; "" without one.
std::string arrival_estimate(const VehicleType&);
// "Sedan (1.5X)", when the time of day has its own price.
std::string name_with_factor(const VehicleType&);

// The fare between two zones for a type of vehicle. The first rate that fits them decides, also when it isn't
// for this type: then, as without any, the way has its price.
std::optional<double> fixed_fare(const Record& rates, const std::string& from, const std::string& to,
                                 const std::string& vehicle_type);

// The factor when `now`, a date-time, lies in the band of the day, both ends included, else 1. Times as in
// "07:00 AM".
double _Validate_Times(const std::string& start, const std::string& end, double factor,
                       const std::string& now);

}  // namespace app
