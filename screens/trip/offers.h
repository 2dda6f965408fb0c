#pragma once
#include <functional>
#include <string>

// Where a driver stands, and the jobs that he is offered while he is online.
namespace app::driver_console_screen {

// From going_online to accepting he is at work, also behind other screens.
enum class State { checking, offline, choosing, going_online, online, offered, accepting, driving };

State state();
// Leads on to another state: shows it, and begins and ends what goes on in it.
void go_on_with(State);
// What is asked in a state has a say only as long as that lasts.
std::function<void()> in_this_state(std::function<void()> work);

// Asks the server for a job of this driver by its id, or with 0 for the one that he has in hand, and goes on
// with it. Without one he is offline.
void look_for_job_in_hand(double id = 0);

inline std::string _Current_Vehicle_Type;  // of the vehicle that is online

void create_offers();
void search(bool is_on);      // once a second
void show_offer(bool is_on);  // the one that was found, until it is taken, left or five seconds old

}  // namespace app::driver_console_screen
