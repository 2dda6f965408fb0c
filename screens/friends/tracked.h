#pragma once
#include <string>

#include "app/display/objects.h"
#include "app/values/record.h"

namespace app {

// Somebody whom the user can follow on the map: he has raised an alert, or shares a ride. It is a row of the
// list's answers, which tells all that is known of it.
struct Tracked {
    enum class Kind { alert, ride } kind = Kind::ride;
    Record rows;
    double row = 0;

    double height() const;  // of the card that tells it
    void draw(double top, TouchHandler on_tap = {}) const;
    std::string value(const char* column) const { return rows[column][row]; }
};

}  // namespace app
