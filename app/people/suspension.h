#pragma once

// A driver gets jobs only while the app is in front: the server hears when it leaves and returns.
namespace app {

void _applicationSuspend();
// Also asks for the vehicle's state. When the server has turned it off meanwhile, the function registered as
// "setting_vehicles_off_completed" shows so; the driver's console registers it once it is built.
void _applicationResume();

}  // namespace app
