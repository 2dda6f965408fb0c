#pragma once
#include <functional>
#include <string>

// The driver's console between "GO" and the way to a passenger: where the driver stands, and the jobs that he
// is offered meanwhile.
namespace app::form32 {

enum class State { checking, offline, choosing, going_online, online, offered, accepting, driving };

State state();
// Leads from one state to the next, with all that shows it and all that goes on in it.
void go_on_with(State);
// What is asked in a state has a say as long as that lasts, whatever screen shows when the answer comes.
std::function<void()> in_this_state(std::function<void()> work);

// `trip` is a job of this driver: shows how far it has come.
void take_up_job();

inline std::string _Current_Vehicle_Type;  // of the vehicle that is online

// ---- offers

void create_offer();          // the card for them, out of sight
void search(bool is_on);      // once a second
void show_offer(bool is_on);  // the one that was found, for five seconds

}  // namespace app::form32
