#pragma once

namespace app::trip_screen {

void img_cancel_trip3_ended_touch();  // asks, and shows the reasons to choose from
void create_reasons();
void close_reasons();

}  // namespace app::trip_screen
