#pragma once

namespace app {

// While the driver is online or has a job (`_Driving_a_Vehicle`), his phone tells the server where the car
// is. Of two phones the one in the car does: the other one may lie at home.
void report_position();

}  // namespace app
