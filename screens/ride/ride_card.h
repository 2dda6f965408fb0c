#pragma once
#include <string>

#include "app/display/objects.h"
#include "app/values/record.h"

namespace app {

// A trip as lists show it: what it is and when, the vehicle, both addresses, how it is paid and its number.
// It is as high as its addresses need: they may be long, and tell one trip from another. `ride` has columns
// of `Trips`; `head` stands above all else, for example who is on the way, and "" takes no room.
class RideCard {
  public:
    RideCard(Row ride, std::string head = "") : ride_(std::move(ride)), head_(std::move(head)) {}

    double height() const;
    // From margin to margin of the active display, registered as "img_ride_" and the trip's id.
    Object draw(double top, TouchHandler on_tap = {}) const;

  private:
    std::string kind() const;

    Row ride_;
    std::string head_;
};

}  // namespace app
