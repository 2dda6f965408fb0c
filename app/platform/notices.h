#pragma once
#include <string>

#include "app/platform/query.h"

// Messages to other people on which money or an order depends: a new order for its store, a driver who has
// arrived and whose passenger pays for the wait. Such a notice is kept on the device and sent until the
// gateway has taken it, also through a lost network, a sign-off and a restart of the app, but only as long as
// it is news, and for a day at most.
namespace app {

struct Notice {
    std::string system, phone, name;  // the two settings of its event, and the number in any writing
    std::string text1 = "", text2 = "", text3 = "";
};

// To nobody where there is no number. `news` answers a row while the notice is still worth reading. It is
// asked before each late attempt.
void send_notice(const Notice&, const Statement& news, const Parameters&);

// Tries anew at once; deliver_what_is_due() (outbox.h) does it, too.
void deliver_due_notices();

}  // namespace app
