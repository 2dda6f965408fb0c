#pragma once
#include <string>

#include "screens/ride/trip.h"

// What a trip's reader is told of it. He may be its passenger, the store that sends it, the customer who
// waits for it, or its driver.
namespace app {

// How far a trip has come, as far as anybody is told.
enum class Step { none, searching, coming, arrived, started, ended, over, cancelled };
// `before`: what he knows. A car that has arrived is there until it has clearly left.
Step step_of(const Trip&, Step before);

// "" where the reader needs no word of it.
std::string words_of(const Trip&, Step);

// Of a trip whose payer finds another method than she knows: her card was refused. "" where nothing has
// changed.
std::string words_of_payment(const Trip& known, const Trip& now);
std::string words_of_method(const std::string& payment);

// What a cancelled trip has cost and why, as it was booked.
std::string cost_of(const Trip&);

// Why somebody pays, also once it stands in his wallet.
struct CancellationFee {
    bool by_driver = false;    // he has cancelled it
    bool driver_pays = false;  // or its passenger
    bool to_driver = false;    // the reader is the driver
};
std::string reason_of(const CancellationFee&);

}  // namespace app
