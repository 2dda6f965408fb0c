#pragma once
#include <functional>
#include <string>

#include "app/values/of_user.h"
#include "screens/maps/drive_map.h"

// Where a driver stands, for the parts of his console: what he is offered while he is online (offers.h), and
// the way to his passenger (pickup.h).
namespace app::driver_console_screen {

// From going_online to accepting he is at work, also behind other screens.
enum class State { checking, offline, choosing, going_online, online, offered, accepting, driving };

State state();
// Leads on to another state: shows it, and begins and ends what goes on in it. If that waits for the server,
// the driver is told after some seconds that there is no connection, and can then `give_up`.
void go_on_with(State, std::function<void()> give_up = {});
// What is asked in a state has a say only as long as that lasts. While he is at work it shows on any screen.
std::function<void()> in_this_state(std::function<void()> work);
// Asks for what leads on from this state until it does, with the patience of one question. One that has
// failed says so, and is asked again a second later.
void ask_until_answered(std::function<void()> ask);
void ask_again();

// While he is online: whether the server is silent.
void show_silence(bool is_silent);
// The same place tells for some seconds what has become of an offer: there it never covers the next one.
void tell_of_offer(const std::string& text, const std::string& advice);

// Asks the server for the job that this driver has in hand, and goes on with it. Without one he is offline.
void look_for_job_in_hand();
void take_up_job();  // the one in `job`

inline std::string _Current_Vehicle_Type;  // of the vehicle that is online
inline const OfUser vehicle_type_of_user{_Current_Vehicle_Type};

inline DriveMap console_map{"luc_map_driver", 500};
constexpr double sheet_top = 788;

}  // namespace app::driver_console_screen
