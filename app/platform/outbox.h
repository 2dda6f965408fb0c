#pragma once
#include <functional>
#include <string>

#include "app/display/visit.h"
#include "app/platform/query.h"

// What must reach the server however long that takes: debits, payments, bookings. Such a request is due from
// the moment it is handed over until the server has done it, also through a lost network, a refusal, a
// sign-off and a restart of the app. Each is sent on its own: what fails holds up nothing else.
namespace app {

using DueId = int;

// How a due request stands.
struct DueState {
    enum class How {
        late,           // the first attempt has failed: told once
        refused_again,  // it is sent on, ever more rarely
        done
    } how = How::done;
    DueId id = 0;
    double user = 0;
    const Parameters& parameters;
    const Response& response;
    int refusals = 0;          // one after the other
    bool may_be_done = false;  // by an attempt that has brought no answer

    bool is_done() const { return how == How::done; }
    Value operator[](const std::string& parameter) const;
};
// Tells of all requests of a kind, also of those that an earlier run of the app has left. One for each kind.
// It runs as part of no visit: what it shows, shows on any screen. What it keeps on the device is kept
// together with what becomes of the request: should the app end meanwhile, it hears the same once more at the
// next start.
void on_due_state(const std::string& kind, std::function<void(const DueState&)> listener);

// Keeps the request on the device and sends it until the server has done it.
// - It may arrive more than once, because an answer can get lost: the statement does its work only the first
//   time (give the row a number that is made before, and ON CONFLICT DO NOTHING).
// - It says itself whose it is, in its parameters: somebody else may be signed in when it arrives. `user` is
//   the one who owes it; `nobody` where it moves no money.
// - Those `about` the same thing, such as one favourite place, arrive in their order.
// - It lies in a plain file: no passwords, keys or card numbers. On a full phone it is sent all the same, as
//   long as the app runs.
DueId send_until_answered(double user, const Statement&, const Parameters&, const std::string& kind = "",
                          const std::string& about = "");

// The same for what something else has to come before: it waits for send_due(), or for the next start of the
// app. 0: the phone has no room to keep it, and nothing is due. What mustn't happen without it, such as the
// charge of a card, doesn't begin then.
DueId keep_due(double user, const Statement&, const Parameters&, const std::string& kind,
               const std::string& about = "");
void send_due(DueId);
void forget_due(DueId);  // takes it back, unless it is on its way

// Whether the server still lacks something of this user, or what he has asked for about one thing.
bool is_due(double user);
bool is_due(double user, const std::string& about);

// Tries anew at once, as where the server has just answered something, and goes on with what the last run of
// the app could not deliver, files (due_files.h) and notices (notices.h) among it. What was refused keeps its
// pauses.
void deliver_what_is_due();

}  // namespace app
