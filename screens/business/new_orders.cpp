/*
 * Keeps the number of waiting orders up to date by asking the server through a Poll. Each answer
 * passes New_Orders_Received() to set_waiting(), which marks the tab and tells the listeners if
 * the number has changed. A new user starts again from 0.
 */
#include "screens/business/new_orders.h"

#include "app/display/listeners.h"
#include "app/platform/poll.h"
#include "app/platform/runtime.h"
#include "new_orders.sql.h"

namespace app {

static Response Resp_New_Orders{"Resp_New_Orders"};
static double waiting = 0;
static bool is_watching = false;
static Listeners listeners;

static void ask_server();
static Poll poll{{.ask = ask_server, .pause_ms = 10000, .tells_silence = [] { return false; }}};

static void set_waiting(double count) {
    // exchange() stores the new count and returns the old one, so an unchanged count ends here.
    if (std::exchange(waiting, count) == count) return;
    constexpr int business_tab = 2;
    whatever_shows([=] {
        mark_tab(business_tab, count);
        listeners.tell();
    });
}

static void New_Orders_Received() {
    set_waiting(_Val(Resp_New_Orders["N"]));
    if (Resp_New_Orders.none()) poll.end();
}

static void ask_server() {
    _DB_Retrieve_Light(_Server_URL, sql::new_orders, {{"UID", UserID}}, Resp_New_Orders,
                       poll.answer(Resp_New_Orders, New_Orders_Received), either_way);
}

void look_for_new_orders() { poll.begin(); }

void watch_new_orders() {
    // UserID is tested first, so that a call without a user does not use up the one start that
    // is_watching allows.
    if (UserID != 0 && !std::exchange(is_watching, true)) look_for_new_orders();
}

double new_orders() { return waiting; }
void on_new_orders(std::function<void()> changed) { listeners.add(std::move(changed)); }

static const OfUser watch_of_user{[] {
    is_watching = false;
    set_waiting(0);
}};

}  // namespace app
