#pragma once
#include <functional>

// A driver gets jobs only while the app is in front: the server hears when it leaves and returns.
namespace app {

void _applicationSuspend();
void _applicationResume();  // also checks the vehicle, and what has become of trips meanwhile

// The staff may turn a vehicle off or withdraw its approval, and its driver may go on with another phone:
// then those that have entered here show so. The driver's console enters once it is built, and checks while it
// is online.
void check_vehicle();
void on_vehicle_off(std::function<void()> show);

}  // namespace app
