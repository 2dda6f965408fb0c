#pragma once
#include <string>

namespace server {

// Charges a trip under way to the card that it was requested with, as a request of the driver's phone does.
// False when the card is refused: then nothing has changed.
bool charge_trip_to_card(const std::string& trip);

}  // namespace server
