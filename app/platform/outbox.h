#pragma once
#include <functional>

#include "app/platform/query.h"

// What must reach the server however long that takes: debits, payments, bookings. Such a request is due from
// the moment it is handed over until the server has answered it, also through a lost network, a sign-off and
// a restart of the app.
namespace app {

// Keeps the request on the device and sends it until the server has done or refused it. They go out one at a
// time, in their order, with pauses while nobody answers.
// - It may arrive more than once, because an answer can get lost: the statement does its work only the first
//   time (give the row a number that is made before, and ON CONFLICT DO NOTHING).
// - It says itself whose it is, in its parameters: somebody else may be signed in when it arrives. `user` is
//   the one who owes it.
// - It lies in a plain file: no passwords, keys or card numbers.
// `on_answer` hears how it ended, as long as the app runs and the same user is signed in.
void send_until_answered(double user, const Statement&, const Parameters&,
                         std::function<void(const Response&)> on_answer = {});

// Whether the server still lacks something of this user: what it tells of the wallet is then without it.
bool is_due(double user);

// Goes on with what the last run of the app could not deliver.
void deliver_what_is_due();

}  // namespace app
