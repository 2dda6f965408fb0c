#pragma once
#include <functional>
#include <string>

// The panic alert. While it lasts (`Panic_Activated`), the server gets every position, also a rough one, and
// what is heard around the phone in six recordings of ten seconds. What can't be sent stays on the device and
// goes out as soon as the network allows, also after a restart of the app: the alert, its end and the
// recordings.
namespace app {

// Raises the alert of the signed-in user; asked again after the six recordings it records six more.
void Activate_Panic_Button();
// The "Yes" to the question whether an alert is meant.
void Manual_Panic_Activaction_Response_During_Ride();

// Ends the alert with the user's SOS code, "" where he never chose one. The server compares it, and the user
// is told whether it was right, or how long to wait after too many wrong ones. An alert of which the server
// hasn't heard yet is held back until then, and never comes up after its end.
void Deactivate_Panic_Button(const std::string& code);

// For every control that raises an alert: asks whether one is meant. While an alert runs, it says so and
// offers to end it.
void ask_for_alert();
// For its user, who is safe: asks for the SOS code that he has chosen, if any, and ends the alert.
void ask_to_end_alert();

enum class PanicState {
    none,
    being_sent,  // nobody knows of it yet
    running,
    ending,  // a code is on its way
};
PanicState panic_state();
struct PanicNotice {
    std::string title, hint;  // how the alert stands, and what its user can do
};
PanicNotice panic_notice();
// Called whenever that changes, also when the platform's staff has ended the alert.
void on_panic_change(std::function<void()> changed);

// ---- somebody else may hold the phone: only the SOS code silences an alert that has one.

// Whether it has to end the alert before anything may take its user or his place from the phone:
//
//     if (alert_needs_code()) return ask_to_end_alert();
bool alert_needs_code();
// Meanwhile the code is neither shown nor changed. Of an alert that another phone has raised only the server
// may know.
bool sos_code_is_closed();
constexpr const char* sos_code_stays = "Your SOS code can't be seen or changed while an alert is active.";

// ---- for the services that start the app, sign users in and follow the position

// At a start of the app: what the last run has left unsent. An alert that runs goes on, also where its user's
// stored login has ended, until he or somebody else has signed in.
void go_on_with_panic_alert();
// Of the user who has just signed in, as the server knows.
void take_up_panic_alert(bool is_running, bool has_code);
void ask_about_old_alert();  // once a screen shows: whether he still needs the help of long ago
void send_panic_position();  // learns from the answer when the alert is over
void Record_SOS_Audio();     // the next recording, or the end of the six

}  // namespace app
