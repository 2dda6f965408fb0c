#pragma once

// The half of the driver's console that shows on the way to the passenger of `trip`.
namespace app::driver_console_screen {

void create_pickup();            // its controls, hidden
void show_pickup(bool is_held);  // begins when the console holds a job, and takes everything away otherwise
void pickup_position_changed();  // also while the driver looks at another screen

}  // namespace app::driver_console_screen
