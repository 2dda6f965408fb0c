#pragma once
#include <functional>
#include <string>

#include "screens/ride/ride.h"

// A ride that has its driver, from his "accept" to the rating, on the phones of both. The server holds it:
// whatever one of them does or misses, `trip` follows what the server says.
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

struct Trip : Ride {
    double id = 0;             // 0: this phone is on no trip, or waits for the first news of its own
    Person passenger, driver;  // a store sends its deliveries, so it is their passenger
    Person customer;           // whom the store sends it to
    Car car;
    Deadline arrival;  // of the driver at the pickup, as the platform has estimated it
    Deadline wait;     // for the passenger there; not set before he has come
    bool is_started = false, is_ended = false, is_paid = false;

    bool is_mine_to_drive() const;  // this phone has the driver's seat
    bool is_mine_to_pay() const;
    bool is_mine_to_send() const;  // the store's own phone, which has other orders too
    bool is_only_watched() const;  // by the customer whom a store sends something
};
inline Trip trip;  // `trip = {}` when it is over: nothing that still arrives acts on it then

Trip trip_of(const Record& trip);

// Where it belongs on this phone, as far as it has come, and the way there.
std::string screen_of_trip();
void show_trip();
// The same when something has happened to it, from whatever screen its user is on (see lead_on()).
void lead_to_trip(const std::string& news, const std::string& button);

// ---- following it

// The passenger's phone asks how the trip stands, and goes on with it from whatever screen its user is on: to
// the trip when the driver starts it, to the end with the driver. Until then its payer sees what it costs.
// When somebody has cancelled it, its screens lead home, and on others he is told. This ends with the
// payment, with stop_following(), or when another trip begins.
void follow_trip();
void stop_following();
bool is_followed();

// While the driver is online or has a job (`_Driving_a_Vehicle`), his phone tells the server where the car
// is. It learns in return when somebody has cancelled the job.
void report_position();
// Whether it has heard nothing for a while: the job may have been cancelled, and he drives on for nothing.
bool driver_is_offline();

// Called when the passenger's phone has heard how things stand. A screen enters here once it is built, and
// shows what `trip` holds.
void on_trip_news(std::function<void()> show);

// ---- changing it

// Asks the server for a trip of this user by its id, or with 0 for the job that he has in hand, and puts it
// into `trip`. If there is none, this phone has no job any more, nor that trip. Another trip that it waits
// for stays.
void load_trip(double id, std::function<void()> on_known, std::function<void()> on_unknown);

// The ORDER_TYPE of a cancelled trip.
inline const std::string cancelled_by_driver = "Ride Cancelled by Driver",
                         cancelled_by_customer = "Ride Cancelled by Customer";
// For the answer to any change: whether somebody has cancelled the trip, which is then told and left. `state`
// is the ORDER_TYPE that was answered.
bool leave_if_cancelled(const std::string& state);

// When the card of the trip that this user drives was refused: the passenger pays from the "Wallet" or in
// "Cash", without the card's fee. Then `trip` is as the server has it: `payment` is still the card where the
// wallet holds too little, and a trip that is paid already stays as it was. on_unknown: nobody knows.
void change_payment(const std::string& method, std::function<void()> on_known,
                    std::function<void()> on_unknown);

// Whether a code is the one that the other side was given.
bool is_right_code(const std::string& typed, const std::string& code);
// Whether this phone has come to a place.
bool has_reached(const Place&);
// Whether the car has, for those who follow it. It is there until it has clearly left: receivers waver. A
// position that is no news is no arrival.
bool car_is_at(const Place&, bool was_there);
// Where the phone can't tell that it has arrived, the driver has to.
bool knows_where_it_is();

}  // namespace app
