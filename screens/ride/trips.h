#pragma once
#include <functional>
#include <string>

#include "screens/ride/trip.h"

// All that this phone knows of its user's trips: the rides and packages that he has asked for, what he sends
// or is sent from a store, and the job that he drives. One question tells it all. It is asked every few
// seconds while something is under way, every half a minute while he only waits for a store, and not at all
// otherwise. Each change is told once, wherever its user is and whatever he looks at (see telling.h).
namespace app {

// The one that the screens of a trip show, found by its code. Each answer renews it. Opening one changes
// nothing for the others. `trip = {}` when its user is through with it.
inline Trip trip;
// The one that he drives, until it is paid. What he looks at never replaces it.
inline Trip job;
inline bool drives() { return job.id != 0; }
// As the server has told it last; nullptr when it isn't under way any more.
const Trip* find_trip(const std::string& code);

// Asks at once, and goes on asking if there is something. Then those who asked go on, as part of their visit.
// on_unknown: nobody has answered, or not yet.
void look_at_trips(std::function<void()> on_known = {}, std::function<void()> on_unknown = {});
// What has come of a change: newer than all that was asked before it.
void take_trip(const Row&);
// Called with each answer. A screen enters here once it is built, and shows what `trip` holds.
void follow_trip(std::function<void()> show);
// Whether the server has been silent for a while: what this user waits for may be over.
bool trips_are_silent();

// Opens the one where it belongs, as far as it has come, for who hasn't gone on to something else.
std::string screen_of(const Trip&);
void open_trip(const Trip&);
void open_job();

// When the card of the trip that this user drives was refused: the passenger pays from the "Wallet" or in
// "Cash", without the card's fee. Then `trip` is as the server has it: `payment` is still the card where the
// wallet holds too little, and a trip that is paid already stays as it was. on_unknown: nobody knows.
void change_payment(const std::string& method, std::function<void()> on_known,
                    std::function<void()> on_unknown);

}  // namespace app
