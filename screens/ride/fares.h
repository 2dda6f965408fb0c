#pragma once
#include <optional>
#include <string>

#include "app/values/array.h"
#include "screens/ride/ride.h"
#include "screens/ride/trip.h"

// What a ride costs. Amounts are cut, never rounded up, to what the settings of the area charge in: cents or
// whole units.
namespace app {

struct Trip;

// The types of vehicles that serve the ride's route, priced for this moment. In the order of the server.
Array<VehicleType> offered_vehicles(const Ride&);

// With the payment method that is selected. What is cut off the driver's share stays with the platform.
Fare fare_of(const Ride&, const VehicleType&);

// What the platform keeps of each trip by the plan of a vehicle.
struct Commission {
    std::string type;   // "% per Transaction", "Fixed per Transaction"; all others take nothing of a trip
    double amount = 0;  // a fraction where the type is in %, else money
};
// The fare of a job that its driver has just accepted: with the bonus that was offered for it, and the shares
// that his plan gives. What costs nothing stays so.
Fare accepted_fare(const Trip&, const Commission&);

// When the closest vehicle can be there, in words; "" without one.
std::string arrival_estimate(const VehicleType&);
// "Sedan (1.5X)", when the time of day has its own price.
std::string name_with_factor(const VehicleType&);

// The fare between two zones for a type of vehicle. The first rate that fits them decides, also when it isn't
// for this type: then, as without any, the way has its price.
std::optional<double> fixed_fare(const Record& rates, const std::string& from, const std::string& to,
                                 const std::string& vehicle_type);

// The factor when the phone's time lies in the band, both ends included, else 1. Times as in "07:00 AM".
double _Validate_Times(const std::string& start, const std::string& end, double factor);

}  // namespace app
