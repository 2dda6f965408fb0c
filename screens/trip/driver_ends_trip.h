#pragma once

namespace app::trip_screen {

void begin_end();  // of another trip
void button_end_trip_onRelease();

// From his touch until the server has heard of it, however long that takes. He may do something else
// meanwhile.
bool is_ending();
void show_ending();

}  // namespace app::trip_screen
