#pragma once
#include <functional>
#include <string>

// Where the user works, and his vehicles' way back to work.
namespace app {

// Tells the server that the user's vehicles are here again, and whether they take only jobs of businesses
// that name this driver (`_Delivery_Own_Driver_Vehicle`).
void Update_Vehicles_State();
// The same with another choice, which is not kept: `done` hears whether the server has it.
void Update_Vehicles_State(bool only_for_businesses, std::function<void(bool is_told)> done);

// A user without a work zone gets the one around the current position.
void _Verify_and_Update_GeoFence_Reg();

}  // namespace app
