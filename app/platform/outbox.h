#pragma once
#include <functional>
#include <string>

#include "app/platform/query.h"

// What must reach the server however long that takes: debits, payments, bookings. Such a request is due from
// the moment it is handed over until the server has answered it, also through a lost network, a sign-off and
// a restart of the app.
namespace app {

// How a due request stands: without an answer when the first attempt has brought none, then once with it.
struct DueNews {
    double user = 0;
    const Parameters& parameters;
    bool is_answered = false;
    const Response& response;  // found(), none() or done(); refused when DB_WARNINGERROR is true
};
// Tells of all requests of a kind, also of those that an earlier run of the app has left. One for each kind.
// It runs as part of no visit: what it shows, shows on any screen.
void on_due_news(const std::string& kind, std::function<void(const DueNews&)> listener);

// Keeps the request on the device and sends it until the server has done or refused it. They go out one at a
// time, in their order, with pauses while nobody answers.
// - It may arrive more than once, because an answer can get lost: the statement does its work only the first
//   time (give the row a number that is made before, and ON CONFLICT DO NOTHING).
// - It says itself whose it is, in its parameters: somebody else may be signed in when it arrives. `user` is
//   the one who owes it; `nobody` where it moves no money.
// - It lies in a plain file: no passwords, keys or card numbers. On a full phone it is sent all the same, as
//   long as the app runs.
constexpr double nobody = 0;
using DueId = int;
DueId send_until_answered(double user, const Statement&, const Parameters&, const std::string& kind = "");

// The same for what something else has to come before: it waits for send_due(), or for the next start of the
// app. Until then forget_due() takes it back. 0: the phone has no room to keep it, and nothing is due. What
// mustn't happen without it, such as the charge of a card, doesn't begin then.
DueId keep_due(double user, const Statement&, const Parameters&, const std::string& kind);
void send_due(DueId);
void forget_due(DueId);

// Whether the server still lacks something of this user: what it tells of the wallet is then without it.
bool is_due(double user);

// Goes on with what the last run of the app could not deliver, files (due_files.h) and notices (notices.h)
// among it.
void deliver_what_is_due();

}  // namespace app
