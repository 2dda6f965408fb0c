#pragma once
#include <string>

// What a cancelled trip has cost, and why: told to both who had a part in it, on each of their phones, once.
namespace app {

// This phone has just left the trip. `news` says who has cancelled it; what that has cost follows as soon as
// the server tells. A passenger who has lost his driver closes the message himself. Over a driver's console
// it goes by itself if nothing was charged: the next offer comes there.
struct LeftTrip {
    double id = 0;
    std::string news;
    bool has_lost_driver = false, was_watching = false;
};
void tell_cancellation(const LeftTrip&);

// Says to one of the two who has cancelled the trip. A store that sends an order isn't called a passenger.
struct Canceller {
    bool is_reader = false, is_driver = false, is_for_store = false;
};
std::string news_of(const Canceller&);

// Whenever somebody takes the phone into his hand: tells of trips that were cancelled while it was away, or
// from another one.
void look_for_cancellations();
// From now on each minute: this phone follows one trip, and its user has another one, too.
void watch_cancellations();

// Says to one of the two why somebody pays for it.
struct CancellationFee {
    bool by_driver = false;    // the driver has cancelled, else the passenger
    bool driver_pays = false;  // else the passenger does
    bool to_driver = false;    // the driver reads it, else the passenger
};
std::string reason_of(const CancellationFee&);

}  // namespace app
