#include "screens/business/new_orders.h"

#include "app/display/listeners.h"
#include "app/platform/poll.h"
#include "app/platform/runtime.h"
#include "new_orders.sql.h"
#include "screens/ride/trip.h"
#include "screens/wallet/wallet.h"

namespace app {

static Response Resp_New_Orders{"Resp_New_Orders"};
static double waiting = 0;
static bool is_watching = false, are_closed = false;  // by what their owner owes
static Listeners listeners;

static void ask();
static Poll poll{{.ask = ask, .pause_ms = 10000, .tells_silence = [] { return false; }}};

static void set_waiting(double count) {
    if (std::exchange(waiting, count) == count) return;
    constexpr int business_tab = 2;
    whatever_shows([=] {
        mark_tab(business_tab, count);
        listeners.tell();
    });
}

// Once for each time that it happens, and never while the owner drives.
static void tell_closed_stores(double debt, double credit_limit) {
    if (debt > 0 && trip.is_mine_to_drive()) return;
    if (std::exchange(are_closed, debt > 0) || debt == 0) return;
    whatever_shows([=] {
        tell_debt(_Word("Your stores are closed to customers until you add funds to your wallet."), debt,
                  credit_limit);
    });
}

static void New_Orders_Received() {
    const Record& answer = Resp_New_Orders.DB_REC;
    tell_closed_stores(_Val(answer["DEBT"][1]), _Val(answer["CREDIT_LIMIT"][1]));
    set_waiting(_Val(Resp_New_Orders.DB_REC["N"][1]));
    if (Resp_New_Orders.none()) poll.end();
}

static void ask() {
    _DB_Retrieve_Light(_Server_URL, sql::new_orders, {{"UID", UserID}}, Resp_New_Orders,
                       poll.answer(Resp_New_Orders, New_Orders_Received), either_way);
}

void look_for_new_orders() {
    whatever_shows([] { poll.begin(); });
}

void watch_new_orders() {
    if (UserID != 0 && !std::exchange(is_watching, true)) look_for_new_orders();
}

double new_orders() { return waiting; }
void on_new_orders(std::function<void()> changed) { listeners.add(std::move(changed)); }

static const OfUser watch_of_user{[] {
    poll.end();
    is_watching = are_closed = false;
    set_waiting(0);
}};

}  // namespace app
