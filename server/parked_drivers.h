#pragma once
#include <map>
#include <string>
#include <thread>
#include <utility>
#include <vector>

#include "server/world.h"

// Drivers of the demo world without an account stand parked on the map. They take the rides and deliveries
// that nobody else does, and see them through: to the pickup, to the destination, the payment. They do so
// only while Options::parked_drivers_wait is above 0. A driver with an account is left to the person who has
// signed in.
namespace server {

// The closest one takes the request with this code when it has waited long enough, also if nobody asks again.
void let_parked_driver_accept(const std::string& code);
// A driver with a phone sees the request: the parked ones leave it to him for a good while, or until he
// rejects it.
void leave_to_driver(const std::string& request);
void driver_has_rejected(const std::string& request);

// The parked drivers who have a job. Only the way that they are on is kept here: after a restart they go on
// from where their cars stand.
class ParkedDrivers {
  public:
    // Lets this time pass. False when none has a job.
    bool go_on(double seconds);

  private:
    using Part = std::pair<std::string, bool>;  // the trip, and whether its passenger is in the car
    struct Drive {
        std::vector<world::Flat> points;  // from where the car stood
        double meters = 0, driving_seconds = 0;
        double seconds = 0;  // that have passed
    };
    static Drive set_out(world::Place from, world::Place to, double longest_seconds);
    static void move_car(const std::string& vehicle, const Drive&);

    std::map<Part, Drive> drives_;
};

// Lets them go on in real time, on a thread that sleeps while none has a job, until its end is requested.
std::jthread start_parked_drivers();

}  // namespace server
