#pragma once
#include "app/display/objects.h"
#include "app/values/record.h"

namespace app {

// Somebody whom the user can follow on the map: he has raised an alert, or shares a ride. Its row tells all
// that is known of it.
struct Tracked {
    enum class Kind { alert, ride } kind = Kind::ride;
    Row row;

    double height() const;  // of the card that tells it
    void draw(double top, TouchHandler on_tap = {}) const;
};

}  // namespace app
