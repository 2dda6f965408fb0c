// The orders that are under way: the user's own, or those of his stores.
#include "active_orders_screen.sql.h"
#include "app/platform/runtime.h"
#include "screens/orders/order_state.h"
#include "screens/store/store_card.h"
#include "screens/wallet/order_line.h"

namespace app::active_orders_screen {

static Response Resp_Active_Orders{"Resp_Active_Orders"};
static ServerList orders;

namespace {
// What differs between the two readers of this screen. The texts are keys for _Word(), so they are
// translated where they are shown and not here.
struct Kind {
    const char *title, *nothing;
    Statement statement;
};
}  // namespace

static constexpr Kind of_customer{"Customer - Tracking Orders", "You are not waiting for any order.",
                                  sql::orders_of_customer},
    of_businesses{"Business - Tracking Orders", "Nobody is waiting for an order of yours.",
                  sql::orders_of_businesses};

// Evaluated at each call, so the title, the notice and the query follow Recent_Orders_Type as it
// is then. Any value but 2 means the customer.
static const Kind& kind() { return Recent_Orders_Type == 2 ? of_businesses : of_customer; }

// ---- rows

static void choose(const Row& order) {
    const double id = _Val(order["ID"]);
    order.is("CAN_BE_FOLLOWED") ? follow_delivery(id) : show_order(id);
}

// The upper two lines share the row with the amount column: with an inner width of 448, `right` is
// 432, `text_width` 328 and `beside_amount` 220, which leaves 8 before the 100 of the amount. The
// last line lies below that column and takes the full 328.
static void table_orders_onRowRender(const Row& order) {
    constexpr double text_x = 104, right = look::inner_width - 16, text_width = right - text_x,
                     amount_width = 100, beside_amount = text_width - amount_width - 8;
    const std::string place = order["PLACE"];
    const Object box = StoreCard{.of = StoreCard::Of::business,
                                 .id = order["BUSINESS_ID"],
                                 .name = order["NAME"],
                                 .text_width = beside_amount}
                           .draw([order](const Touch&) { choose(order); });
    const Inside in_card(box);
    const OrderState& state = order_state(order["ORDER_TYPE"]);
    // Step 0 is what marks a rejected order, so its state is written in the colour of danger.
    text("order_state", text_x, 51, beside_amount, 22, _Word(state.name), look::strong,
         state.step == 0 ? look::danger : look::brand);
    text("order_amount", right, 27, amount_width, 28, _Currency_Format(order["AMOUNT_TOTAL_PAID"]),
         look::strong, look::ink, engine::Align::right);
    text("order_method", right, 51, amount_width, 20, _Word(order["PAYMENT_METHOD"]), look::caption,
         look::muted, engine::Align::right);
    // An order without a place is one that the customer collects, and the row says so instead.
    text("order_place", text_x, 74, text_width, 20,
         order["FECHO"] + " · " + (place.empty() ? _Word("Pick-up Order") : place), look::caption,
         look::muted);
}

static void load() { orders.fill(kind().statement, {{"UID", UserID}}, Resp_Active_Orders); }

// ---- the screen

constexpr double list_top = 232;

static void create() {
    // The title stays empty here, because it depends on the kind of orders, which can change
    // between visits.
    band_title("");
    page_intro("orders_note", 44,
               _Word("Select any order to get its details, current status and associated security code."));
    button(
        "reload_list", 188, _Word("Reload this list"), [] { orders.renew(); }, ButtonRole::outlined);
    orders.create({.name = "orders",
                   .load = load,
                   .draw_row = table_orders_onRowRender,
                   .row_height = StoreCard::row_height,
                   .nothing_picture = "Illustrations/No_Orders.png",
                   .waiting = band_wait("wait_for_orders")},
                  list_top, look::height - look::tabbar_height);
    constexpr double between_looks = 10000;
    screen_timer(between_looks, [] { orders.look_for_news(); });
}

// The list outlives a visit, and the next one may be for the other kind of orders. So the title,
// the notice and the rows are all set again, with the notice in place before the rows are asked
// for.
static void form27_Portrait_scene_beforeLoad() {
    _Text("label_page_title", _Word(kind().title));
    _Create_Floating_Tabbar(0);
    orders.nothing = _Word(kind().nothing);
    orders.forget();
    orders.renew();
}

static const Screen screen{{.number = 27, .create = create, .before_load = form27_Portrait_scene_beforeLoad}};

}  // namespace app::active_orders_screen
