// The orders that the owner's stores have rejected, to look back on. A touch shows the receipt.
#include "app/platform/runtime.h"
#include "rejected_orders_screen.sql.h"
#include "screens/orders/receipt.h"
#include "screens/store/store_card.h"

namespace app::rejected_orders_screen {

static Response Records_List_Rejected_Orders_List{"_Records_List_Rejected_Orders_List"};
static ServerList orders;

static std::string value(const char* column, double row) { return orders.record[column][row]; }

static void show_receipt(double row) {
    const std::string enter = "~~ENTER~~", indent = "   ", section = enter + enter + "*****:" + enter;
    const std::string place = value("ADR2", row);
    _Current_Receipt = value("CUSTOMER_NAME", row) + enter + indent + value("PASSENGER_PHONE", row) + enter +
                       (place.empty() ? "" : _Word("Target Address:") + enter + indent + place + enter) +
                       enter + value("RECEIPT_BASE_VERSION", row) + section + _Word("Order_ID:") + enter +
                       indent + indent + value("ID", row);
    _Display_Customer_Receipt();
}

static void table_orders_onRowRender(const RowEvent& event) {
    const double row = event.data[1].number();
    draw_order_card(orders.record, row, [row](const Touch&) { show_receipt(row); });
}

static void add_orders() {
    for (double row = 1; row <= orders.record.RECORDCOUNT; ++row)
        _Insert_Row(orders.table, 0, StoreCard::row_height, true, row);
}

static void load() {
    orders.fill(sql::rejected_orders, {{"UserID", UserID}}, Records_List_Rejected_Orders_List, add_orders);
}

static void begin_again() {
    _Remove("_scroll_receipt");
    orders.renew();
}

static void create() {
    constexpr double title_y = page_top + 12, list_top = title_y + 22;
    band_head("back_to_stores", _Word("Rejected Orders"), [](const Touch&) { _Goto(screens::my_stores); });
    heading("last_25_title", title_y, _Word("Last 25 Rejected Orders"));
    orders.create({.name = "rejected_orders",
                   .load = load,
                   .on_row = table_orders_onRowRender,
                   .nothing = _Word("You have rejected no order yet."),
                   .nothing_picture = "Illustrations/No_Orders.png"},
                  list_top, look::height - look::tabbar_height);
}

static void form43_Portrait_scene_beforeLoad() {
    _Create_Floating_Tabbar(0);
    begin_again();
}

static const Screen screen{
    {.number = 43, .create = create, .before_load = form43_Portrait_scene_beforeLoad, .back = begin_again}};

}  // namespace app::rejected_orders_screen
