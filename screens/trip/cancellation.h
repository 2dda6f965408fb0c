#pragma once
#include <functional>
#include <string>

#include "app/display/layout.h"
#include "screens/ride/trip.h"

// Cancelling a trip: who pays for it, how much, and from when.
//
// - The passenger, until the start: nothing in time, nor for a driver who had come and has gone, or whose
//   phone is dead; later `_Cancellation_Fee_Percentage_Before_Arrival`.
// - The driver, until the start: in time the passenger pays, for whom he has waited in vain
//   (`_Cancellation_Fee_Percentage_for_Passenger_After_Accepting_Ride`). Before that wait and after it he
//   pays himself (`_Cancellation_Fee_Percentage_After_Accepting_Ride`).
// - The driver, on the way: he pays (`_Driver_Cancellation_Fee_Percentage`).
// - A card that is refused at the start costs nobody anything.
//
// The fees are settings, as parts of the fare. "In time" is what the counter shows in green: enough minutes
// are left until the driver should arrive, or of his wait for the passenger.
namespace app {

struct Cancellation {
    std::string reason;
    double fee = 0;            // the part of the fare that this costs who cancels
    double passenger_fee = 0;  // or the passenger, though the driver cancels
    bool stops_vehicle = false;
};
// What it costs this user to cancel a trip now. `seconds_left` are those of the time limit, before the start.
Cancellation cancellation_terms(const Trip&, double seconds_left);

// One of the deadlines of a trip. The server counts it for all phones: neither a restart nor another clock
// gives any new time. Its counter shows what is left, and then how long it is over.
class TimeLimit {
  public:
    TimeLimit(const Trip& trip, Deadline Trip::*deadline) : trip_(trip), deadline_(deadline) {}

    void create(const std::string& name, int place);  // the counter, in the right column below its control
    void begin(double minutes);  // until the server tells it for this trip, unless it has
    void end();                  // it has begun too early
    bool has_begun();
    double seconds_left();  // below 0: since it was over
    void show();

  private:
    Deadline deadline() const;

    const Trip& trip_;
    Deadline Trip::*deadline_;
    std::string counter_;
    double top_ = 0;
    Object card_, late_;
    std::string begun_for_;  // the code of a trip
    Deadline begun_;
};

// Tells what cancelling costs, and asks whether the user agrees.
void ask_to_cancel(const Trip&, const Cancellation&, std::function<void()> on_yes);

// Cancels it for both, with its fee and once, however long it takes until the server hears of it. Then all
// phones leave it (see trips.h). Meanwhile its controls are locked.
void cancel_trip(const Trip&, const Cancellation&);
bool is_being_cancelled(const Trip&);

}  // namespace app
