#pragma once
#include <string>

struct sqlite3;

namespace server {

// Makes the platform's own functions known to a connection. Records tell the time of the place, as NOW()
// does; deadlines, positions and alerts are kept and compared as UTC(), and AGE() tells how many seconds ago
// a local time was: both are right also in the night when the clock is changed.
void add_functions(sqlite3*);

// The platform's date and time, "2026-03-05 14:20:00".
std::string now();
// Stops the platform's clock at a date and time, on all connections; "" lets it run again.
void set_clock(const std::string& date_time);

}  // namespace server
