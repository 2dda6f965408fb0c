#pragma once
#include <functional>
#include <string>

#include "app/display/dialogs.h"

// The panic alert. While it runs (`Panic_Activated`), the server gets every position, and what is heard
// around the phone in six recordings of ten seconds. What can't be sent is kept and sent with the next one.
namespace app {

// Raises the alert of the signed-in user, or takes up one that still runs. It reaches the server as soon as
// the network allows; asked again after the six recordings it records six more.
void Activate_Panic_Button();
// The answer to the question whether an alert is meant: 2 is "Yes".
void Manual_Panic_Activaction_Response_During_Ride(const MsgboxEvent&);

// Ends the alert with the user's SOS code, which the server compares. `done` is told whether the alert is
// over: false means a wrong code. Without an answer `unreachable` is called, by default the standard network
// error; the alert goes on.
void Deactivate_Panic_Button(const std::string& code, std::function<void(bool is_over)> done,
                             std::function<void()> unreachable = {});

// Called whenever an alert begins or ends, also when the platform's staff has ended it.
void on_panic_change(std::function<void()> changed);

// ---- for the services that sign users in and follow the position

void send_panic_position();  // learns from the answer when the alert is over
void forget_panic_alert();   // this phone no longer follows it: its user has left, or it has ended
void Record_SOS_Audio();     // the next recording, or the end of the six

}  // namespace app
