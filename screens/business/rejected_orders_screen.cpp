// The orders that the owner's stores have rejected, to look back on. A touch shows the receipt.
#include "app/platform/runtime.h"
#include "rejected_orders_screen.sql.h"
#include "screens/orders/receipt.h"
#include "screens/store/store_card.h"

namespace app::rejected_orders_screen {

static Response Records_List_Rejected_Orders_List{"_Records_List_Rejected_Orders_List"};
static ServerList orders;

// Composes the text in the shared _Current_Receipt, which has to be complete before
// _Display_Customer_Receipt() is called. Without an ADR2 the address goes together with its
// heading, and the line_end after it still sets the customer apart from the receipt.
static void show_receipt(const Row& order) {
    const std::string place = order["ADR2"];
    _Current_Receipt =
        order["CUSTOMER_NAME"] + line_end + indent + order["PASSENGER_PHONE"] + line_end +
        (place.empty() ? "" : _Word("Target Address:") + line_end + indent + place + line_end) + line_end +
        order["RECEIPT_BASE_VERSION"] + new_section + _Word("Order_ID:") + line_end + indent + indent +
        order["ID"];
    _Display_Customer_Receipt();
}

static void table_orders_onRowRender(const Row& order) {
    // The row is copied into the handler, since the touch comes long after the card was drawn.
    draw_order_card(order, [order](const Touch&) { show_receipt(order); });
}

static void load() {
    orders.fill(sql::rejected_orders, {{"UserID", UserID}}, Records_List_Rejected_Orders_List);
}

// Serves both for entering the screen and for going back. An open receipt is taken away first, so
// going back from it ends at the list.
static void begin_again() {
    _Remove("_scroll_receipt");
    orders.renew();
}

static void create() {
    constexpr double title_y = page_top + 12, list_top = title_y + 22;
    // The arrow in the title leads to the stores, whereas the screen's own `.back` stays here and
    // calls begin_again().
    band_head("back_to_stores", _Word("Rejected Orders"), [](const Touch&) { _Goto(screens::my_stores); });
    heading("last_25_title", title_y, _Word("Last 25 Rejected Orders"));
    orders.create({.name = "rejected_orders",
                   .load = load,
                   .draw_row = table_orders_onRowRender,
                   .row_height = StoreCard::row_height,
                   .nothing = _Word("You have rejected no order yet."),
                   .nothing_picture = "Illustrations/No_Orders.png"},
                  list_top, look::height - look::tabbar_height);
}

static void form43_Portrait_scene_beforeLoad() {
    _Create_Floating_Tabbar(0);
    // Done only on entering. Going back renews the list without forgetting it first.
    orders.forget();
    begin_again();
}

static const Screen screen{
    {.number = 43, .create = create, .before_load = form43_Portrait_scene_beforeLoad, .back = begin_again}};

}  // namespace app::rejected_orders_screen
