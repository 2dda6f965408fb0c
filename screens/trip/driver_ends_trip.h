#pragma once

namespace app::trip_screen {

void begin_end();  // of another trip
void button_end_trip_onRelease();

}  // namespace app::trip_screen
