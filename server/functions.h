#pragma once
#include <string>

struct sqlite3;

namespace server {

// Makes NOW, PHONE_KEY, METERS, PLAIN, GEO, FOLD, BASE54, WHOLE_CENTS and SETTINGS_OF known to a connection.
// The last answers which row of Settings holds in a zone: its own, or else the general one.
void add_functions(sqlite3*);

// The platform's date and time, "2026-03-05 14:20:00".
std::string now();
// Stops the platform's clock at a date and time, on all connections; "" lets it run again.
void set_clock(const std::string& date_time);

}  // namespace server
