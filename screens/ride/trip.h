#pragma once
#include <string>

#include "screens/ride/ride.h"

// A ride from its request to the rating, on the phones of all whom it concerns. The server holds it: whatever
// one of them does or misses, they follow what it says. Which of them a phone knows, tells trips.h.
namespace app {

struct Person {
    double id = 0;
    std::string name, phone;
};

struct Car {
    std::string make, model, color, year, plate;
    double lat = 0, lon = 0, heading = 0;  // (0, 0): nobody knows
    double seen_at = 0;                    // when it was there, by lasting_now(); 0: never
};

// A moment that the server has set: how a phone's clock is set changes nothing about it.
class Deadline {
  public:
    Deadline() = default;
    explicit Deadline(double seconds_left);
    bool is_set() const { return is_set_; }
    double seconds_left() const;  // below 0: since it has passed

  private:
    bool is_set_ = false;
    double ends_at_ = 0;
};

// What a cancelled trip has moved.
struct Bookings {
    double fee = 0;                   // all that who cancelled late, or let the driver wait, has paid
    bool is_own_fee = false;          // the reader did
    double earned = 0, refunded = 0;  // what he got
    bool is_back_on_card = false;     // the refund; else it is in his wallet
};

struct Trip : Ride {
    double id = 0;             // 0: none, or the server is yet to tell it
    std::string state;         // its ORDER_TYPE
    Person passenger, driver;  // a store sends its deliveries, so it is their passenger
    Person customer;           // whom the store sends it to
    Car car;
    Deadline arrival;       // of the driver at the pickup, as the platform has estimated it
    Deadline wait;          // for the passenger there; not set before he has come
    double came_at = 0;     // there, by lasting_now(); 0: he hasn't, or has left again
    bool is_away = false;   // since then
    bool has_come = false;  // also if he has left again
    bool is_started = false, is_ended = false, is_paid = false;
    double stars = 0;  // that its passenger has given, with her comment; 0: none yet
    std::string review;
    Bookings booked;
    bool is_brought = false;    // the order that a cancelled one was for waits for no driver any more
    double silence = 0;         // of a request: seconds since somebody has last waited for its driver
    bool is_forgotten = false;  // nobody has for long, so it has ended

    bool is_mine_to_drive() const;  // this user has the driver's seat
    bool is_mine_to_pay() const;
    bool is_mine_to_send() const;  // the store's own phone, which has other orders too
    bool is_only_watched() const;  // by the customer whom a store sends something
    bool is_searching() const;
    bool is_cancelled() const;
    bool is_over() const;  // this user has nothing to do with it any more, but to rate it
};
Trip trip_of(const Row& trip);

// The ORDER_TYPE of a cancelled trip.
inline const std::string cancelled_by_driver = "Ride Cancelled by Driver",
                         cancelled_by_customer = "Ride Cancelled by Customer";

// Whether a code is the one that the other side was given.
bool is_right_code(const std::string& typed, const std::string& code);
// Whether this phone has come to a place, or the car of a trip, for those who follow it. It is there until it
// has clearly left: receivers waver. A position that is old changes nothing, as in a garage.
bool is_at(const Place&, bool was_there);
bool car_is_at(const Place&, const Car&, bool was_there);
// Whether the driver waits at the pickup: what both phones show and tell, and who pays when one of the two
// cancels. Who has come is there until his car is clearly elsewhere, or lost.
bool driver_waits(const Trip&);
bool is_lost(const Car&);  // nobody has heard of it for much longer than it stands in any garage
// Where the phone can't tell that it has arrived, the driver has to.
bool knows_where_it_is();

}  // namespace app
