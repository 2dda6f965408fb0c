#pragma once
#include <string>

// The phone of a driver tells the server where his car is, as long as he is online or has a job.
namespace app {

void report_position();                           // from the start of the app on, for each who uses it
void go_online_with(const std::string& vehicle);  // "": he isn't any more

// All phones of a driver know of his job, and he has one of them with him. One that lies still while another
// one tells the car elsewhere was left behind: it says nothing of the car, its arrival and its wait, also
// when the other one falls silent. It does again once it moves.
bool is_in_car();
bool is_on_the_move();  // this phone, within the last minute
// He looks after his job on this one. If no other tells the car just now, he drives with it.
void drive_with_this_phone();

}  // namespace app
