#pragma once
#include <functional>
#include <string>

// Files that the server must have however long that takes, and that nobody would send again: photos of people
// and records, recordings of an alert. Such a file is due from the moment it is handed over until the server
// has it, also through a lost network, a sign-off and a restart of the app.
namespace app {

// Takes over a file of the device ("$D_Profile__7.jpg") whose bare name is that on the server. It takes the
// place of one of the same name that is still due. A picture shows on this phone from now on, as "$T_" and
// its name; a recording (".wav2") is made playable there, too.
void send_file_until_there(const std::string& file);

// The key under which a file waits that the server lacks, by its bare name; "" when it has it.
std::string due_file(const std::string& name);

// Runs whenever the server has got one, also of an earlier run of the app.
void on_file_arrival(std::function<void(const std::string& name)> listener);

// Tries anew at once; deliver_what_is_due() (outbox.h) does it, too.
void deliver_due_files();

}  // namespace app
