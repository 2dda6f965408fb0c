#pragma once
#include <string>

#include "screens/ride/trip.h"

// What is new of a trip, in words for its reader: he may be its passenger, the store that sends it, the
// customer who waits for it, or its driver.
namespace app {

// How far a trip has come, as far as anybody is told.
enum class Step { none, searching, coming, arrived, started, ended, over, cancelled };
// `before`: what he knows. A car that has arrived is there until it has clearly left.
Step step_of(const Trip&, Step before);

// "" where the reader needs no word of it.
std::string news_of(const Trip&, Step);

// Of a trip whose payer finds another method than she knows: her card was refused. "" where there is nothing
// new.
std::string news_of_payment(const Trip& known, const Trip& now);
std::string news_of_method(const std::string& payment);

// What a cancelled trip has cost and why, as it was booked. `trip` is a row of trips_of_user.
bool has_moved_money(const Row& trip);
std::string cost_of(const Row& trip);

// Why somebody pays, also once it stands in his wallet.
struct CancellationFee {
    bool by_driver = false;    // he has cancelled it
    bool driver_pays = false;  // or its passenger
    bool to_driver = false;    // the reader is the driver
};
std::string reason_of(const CancellationFee&);

}  // namespace app
