// The details of one order, ride or movement of money, as its user sees them who may be on either side: how
// far it has come, the code that somebody will ask for, and the receipt.
#include <algorithm>

#include "app/platform/runtime.h"
#include "order_screen.sql.h"
#include "screens/orders/order_state.h"
#include "screens/orders/rating_screen.h"
#include "screens/orders/receipt.h"
#include "screens/ride/telling.h"
#include "screens/ride/trip.h"
#include "screens/ride/who_pays.h"
#include "screens/wallet/earnings.h"
#include "screens/wallet/order_line.h"
#include "screens/wallet/transaction_types.h"

namespace app::order_screen {

static Response Resp_Get_Order_Details{"Resp_Get_Order_Details"};
static Row order;           // the one that shows; unknown until the server has told
static std::string answer;  // that it is from
static const OfUser order_of_user{order, answer};
// `is_asking`: a request is under way. `is_awaited`: the user is waiting for its answer, so a
// failure deserves a message. `is_silent`: the last request failed, which the state card tells.
static bool is_asking = false, is_awaited = false, is_silent = false;
static Wait wait_for_details;

static double amount(const char* column) { return _Val(order[column]); }
static bool is_from_store() { return order["KIND"] == "STORE"; }
static bool is_pickup() { return order["DELIVERY_TYPE"] == "1"; }

// The line, the state card and the receipt follow one another from the top, whereas the buttons
// are placed from the lower edge. Two buttons share the width with 12 between them.
constexpr double line_top = page_top - OrderLine::above, state_top = line_top + OrderLine::height + 8,
                 state_height = 124, buttons_y = look::height - look::tabbar_height - 44,
                 button_width = (look::inner_width - 12) / 2;

// ---- the receipt

// A name has its text, or doesn't show.
static std::string named(const char* name, const std::string& text) {
    return text.empty() ? "" : _Word(name) + line_end + indent + text + line_end;
}
static std::string named_beside(const char* name, const std::string& text) {
    return text.empty() ? "" : indent + _Word(name) + text + line_end;
}

static std::string own_text() {
    return order["RECEIPT"] + new_section + _Word("Order_ID:") + line_end + indent + indent + order["OID"];
}

static std::string cost(const char* name, double money) {
    return _Word(name) + " " + _Currency_Format(money) + line_end;
}
// Drops a fee that comes to no cents, while cost() writes its line even for zero.
static std::string fee(const char* name, double money) { return _Cents(money) == 0 ? "" : cost(name, money); }

// Fills in just the kind and the total of a Ride for who_pays(). A delivery with a BNAME is one
// from a store, and without it a package. What isn't a trip, or has no payer to name, adds no
// line.
static std::string payer() {
    if (order["KIND"] != "TRIP") return "";
    Ride job{.kind = !order.is("DELIVERY")    ? Ride::Kind::ride
                     : order["BNAME"].empty() ? Ride::Kind::package
                                              : Ride::Kind::store_delivery};
    job.fare.total = amount("AMOUNT_TOTAL_PAID");
    const std::string who = who_pays(job).payer;
    return who.empty() ? "" : captioned(who, _Word(order["PAYMENT_METHOD"])) + line_end;
}

// Of a cancelled one that isn't free: nobody gets what its driver pays.
static std::string reason_for_fee() {
    // A fee without DRIVER_NAME is taken as one that the driver pays. `to_driver` is then true as
    // well, even if the order is the reader's own.
    const bool driver_pays = order["DRIVER_NAME"].empty();
    return reason_of({.by_driver = order["ORDER_TYPE"] == cancelled_by_driver,
                      .driver_pays = driver_pays,
                      .to_driver = driver_pays || !order.is("IS_MINE")}) +
           line_end;
}

// The side that IS_MINE denies gets the whole division of the money, the other one just what was
// paid.
static std::string costs_of_ride() {
    const double total = amount("AMOUNT_TOTAL_PAID"), for_driver = amount("AMOUNT_FOR_PROVIDER"),
                 passenger_fee = amount("AMOUNT_PASSENGER_PLATFORM_USAGE_FEE"),
                 driver_fee = amount("AMOUNT_PROVIDER_PLATFORM_USAGE_FEE");
    const bool is_cancellation = order["KIND"] == "FEE";
    const std::string reason = is_cancellation ? reason_for_fee() : "";
    if (!order.is("IS_MINE"))
        return reason + payer() +
               receipt_of({.others = {{is_cancellation ? "Cancellation fee:" : "Trip Cost:", total},
                                      {"Service fee Passenger:", passenger_fee},
                                      {"Service fee Driver:", driver_fee},
                                      {"Other Fees:", total - passenger_fee - driver_fee - for_driver}},
                           .own = {"Total for Driver:", for_driver},
                           .in_cash = amount("IN_CASH"),
                           .in_wallet = amount("IN_WALLET")});
    if (is_cancellation) return reason + cost("Cancellation fee:", total);
    // The total includes the passenger's fee, so it is taken off the first line: 100 with a fee of
    // 5 reads 95, 5 and 100.
    return cost("Trip Cost:", total - passenger_fee) + fee("Service fee Passenger:", passenger_fee) +
           cost("Total Paid:", total);
}

static std::string receipt_of_store() {
    // The shares of the sale are for the seller's eyes, and a rejected order has none to tell.
    const bool is_seller = !order.is("IS_MINE") && order["ORDER_TYPE"] != order_rejected.type;
    return order["BNAME"] + line_end + indent + order["BUSINESS_TYPE"] + "-" + order["BUSINESS_CATEGORY"] +
           line_end + named("Business Address:", order["ADR1"]) +
           (is_pickup() ? "" : named("Target Address:", order["ADR2"])) + own_text() +
           (is_seller ? shares_in_receipt({amount("AMOUNT_FOR_PROVIDER"), amount("AMOUNT_FOR_PLATFORM"),
                                           amount("SALE_FEE")})
                      : "");
}

static std::string receipt_of_ride() {
    return named("Driver Name:", order["DRIVER_NAME"]) + named("Vehicle:", order["VEHICLE"]) +
           named_beside("Plate Number:", order["PLATE"]) + named_beside("Color:", order["COLOR"]) +
           named("Source Address:", order["ADR1"]) + named("Target Address:", order["ADR2"]) + own_text() +
           new_section + costs_of_ride();
}

// Compares whole names, with their case. A type that isn't listed gives an empty text, for which
// show_receipt() draws nothing.
static std::string receipt_of_wallet(const std::string& type) {
    const auto is_one_of = [&](std::initializer_list<const char*> types) {
        return std::find(types.begin(), types.end(), type) != types.end();
    };
    if (type == "Wallet Transfer")
        return named("Money transferred to:", order["DRIVER_NAME"]) +
               named("Recipient`s Email:", order["EMAIL"]) + own_text();
    if (is_one_of(
            {"Wallet Admin Credit", "Wallet Admin Debit", "Payment for Business Plan", "Wallet Withdraw"}))
        return platform_receipt(own_text());
    if (is_one_of(
            {"Wallet Recharge", "Ticket Purchase", "Wallet Debit - Purchase Ticket", "Wallet Gift Card"}))
        return order["WALLET_DESCRIPTION"] + line_end + own_text();
    return "";
}

// The type is searched in lower case for a part of its name. The store comes first, so a type that
// holds both words gets the store's receipt. _Instr() counts from 1, and 0 means not found.
static std::string receipt() {
    const std::string type = order["ORDER_TYPE"], lower = _Lcase(type);
    if (_Instr(1, lower, "ecommerce") > 0) return receipt_of_store();
    if (_Instr(1, lower, "ride") > 0) return receipt_of_ride();
    return receipt_of_wallet(type);
}

// ---- what shows

static void show_line() {
    // The line is drawn into a display of its own, so that it can be removed as a whole. "main"
    // has to be active again afterwards, or what is made next would land in that display too.
    _Remove("_group_order_line");
    // The screen may open without a line; take_details() then makes one from the answer.
    if (!shown_order.line) return;
    _Active_Display("order_line", 0, line_top, look::width, OrderLine::height);
    shown_order.line->draw();
    _Active_Display("main");
}

// How far an order from a store has come stands below.
static OrderLine line_from_server() {
    // Orders from a store share the type of a sale, whatever their state. Their seller reads the
    // heading of a completed order instead of the title for buyers.
    const std::string type = is_from_store() ? "eCommerce Sale" : order["ORDER_TYPE"];
    auto [title, icon] = transaction_type(type);
    if (is_from_store() && !order.is("IS_MINE")) title = _Word(order_completed.heading);
    return {title, icon, amount("AMOUNT"), order["FECHO"], _Word(order["PAYMENT_METHOD"])};
}

// Cash changes hands before or after all else. What was rejected is paid by nobody.
static void tell_whether_paid() {
    if (!is_from_store() || order["PAYMENT_METHOD"] != "Cash") return;
    const bool is_rejected = order["ORDER_TYPE"] == order_rejected.type;
    // Writes the method from scratch instead of adding to it, because this runs again with every
    // changed answer. "Cash · Not paid" can so become "Cash · Paid".
    shown_order.line->method =
        _Word("Cash") + (is_rejected ? "" : " · " + _Word(order.is("PAID") ? "Paid" : "Not paid"));
    shown_order.line->is_void = is_rejected && !order.is("PAID");
}

// The order shows what its reader has paid. If that was returned to him, the line says so beside it.
static void tell_refund() {
    // A negative amount is money that left the reader. With -50 and 20 refunded the note tells of
    // the 20; a seller, whose amount is positive, gets none.
    if (amount("REFUNDED") <= 0 || shown_order.line->amount >= 0) return;
    // If a part was paid from the wallet, the note names the wallet even for an order paid by
    // card.
    const bool is_back_on_card = order["PAYMENT_METHOD"] == "Credit Card" && amount("IN_WALLET") == 0;
    shown_order.line->note =
        captioned(is_back_on_card ? _Word("Returned to your card") : _Word("Returned to your wallet"),
                  _Currency_Format(amount("REFUNDED")));
}

// The code of a ride or a delivery goes to the driver. At a pick-up the buyer shows it to the
// store, so there the caption depends on who reads.
static std::string caption_of_code() {
    if (!is_from_store() || !is_pickup()) return _Word("Code for the driver");
    return order.is("IS_MINE") ? _Word("Code for the store") : _Word("Code of the customer");
}

static bool has_code() { return !order["CODE"].empty(); }
// show_receipt() asks this too, to know whether the card takes up room above the receipt.
static bool has_state() { return is_from_store() || has_code(); }

static void show_state() {
    // This runs again for every changed answer and whenever the server falls silent or returns, so
    // the former card has to go first.
    _Remove("img_order_state");
    if (!has_state()) return;
    const bool can_follow = order.is("CAN_BE_FOLLOWED");
    const OrderState& reached = order_state(order["ORDER_TYPE"]);
    // Comparing addresses works because order_state() returns the shared objects and not copies. A
    // completed pick-up shows as collected by the customer, not as delivered.
    const OrderState& state = is_pickup() && &reached == &order_completed ? order_picked_up : reached;
    const auto follow = [](const Touch&) { follow_delivery(shown_order.id); };
    const Inside inside(card("order_state", look::center, state_top + state_height / 2, look::inner_width,
                             state_height, can_follow ? TouchHandler(follow) : TouchHandler()));
    // The code needs 150 at the right. With an inner width of 448 it starts at 278, and the text
    // from 20 ends at 256.
    const double left = 20, right = look::inner_width - left, width = has_code() ? 236 : right - left;
    if (is_from_store()) draw_steps(state, is_pickup(), 22);
    // A ride has no steps of a store's order, so step 0 means rejection just for orders from a
    // store.
    text("order_state", left, 56, width, 30, _Word(is_from_store() ? state.name : "Ride in Progress"),
         look::heading, state.step == 0 && is_from_store() ? look::danger : look::ink);
    // The buyer reads what the state means for him, the seller who the payer is, and a ride has no
    // news. Silence of the server takes precedence over all of it, and the hint about the map over
    // the news.
    const std::string payer = is_from_store() ? order["PAYER_NAME"] : "",
                      news = is_from_store() && order.is("IS_MINE") ? _Word(state.news) : payer;
    if (is_silent)
        text("order_news", left, 90, width, 24, _Word("We can't reach our server right now."), look::caption,
             look::danger);
    else
        text("order_news", left, 90, width, 24, can_follow ? _Word("See it on the map") : news,
             can_follow ? look::strong : look::body, can_follow ? look::brand : look::muted);
    if (!has_code()) return;
    text("order_code_caption", right, 56, 150, 20, caption_of_code(), look::caption, look::muted,
         engine::Align::right);
    text("order_code", right, 86, 150, 32, order["CODE"], look::title, look::ink, engine::Align::right);
}

// Draws the receipt anew only if it has changed, so that it keeps its place under the reader's eyes.
static void show_receipt() {
    // `shown_top` outlasts a visit. That does no harm, since loading the screen empties
    // _Current_Receipt, and a text that isn't empty then counts as changed.
    static double shown_top = 0;
    const double top = has_state() ? state_top + state_height + 12 : state_top;
    const std::string text = receipt();
    if (text == _Current_Receipt && top == shown_top) return;
    _Remove("_scroll_receipt");
    _Current_Receipt = text;
    shown_top = top;
    if (!text.empty()) _Display_Customer_Receipt(top, buttons_y - 26 - 16);
}

// ---- asking

static void load();

// Each place is its address, STA and CIT, one per line. A pick-up has no second place, so the
// first one stands for both.
static void rate_order() {
    const auto place = [](const std::string& n) {
        return order["ADR" + n] + "\n" + order["STA" + n] + "\n" + order["CIT" + n];
    };
    rate({shown_order.id, place("1"), place(is_pickup() ? "1" : "2"), amount("OWN_STARS"),
          order["OWN_REVIEW"]});
}

static void tell_missing() {
    ask(_Word("This order could not be found."), {.yes = _Word("Try again"), .on_yes = load});
}

// Rating is the next step of what has ended, so this button is filled then. It never is where money was only
// moved.
static void show_rate_button() {
    const bool is_service = is_from_store() || order["KIND"] == "TRIP";
    const ButtonRole role = is_service && !order.is("IS_OPEN") ? ButtonRole::filled : ButtonRole::outlined;
    static ButtonRole shown = ButtonRole::plain;
    // The button is made again if its role has changed or none exists yet. The exchange has to
    // come first in the condition, so that `shown` is up to date in either case.
    if (std::exchange(shown, role) == role && wait_for_details.control) return;
    wait_for_details.control = button("add_business_to_favs", look::width - look::margin - button_width / 2,
                                      buttons_y, button_width, _Word("Rate Order"), rate_order, role);
}

static void take_details() {
    // The timer keeps asking, and most of what is drawn would flicker if an unchanged answer were
    // drawn again.
    if (Resp_Get_Order_Details.text() == answer) return;
    answer = Resp_Get_Order_Details.text();
    order = Resp_Get_Order_Details.DB_REC;
    // A line that came with shown_order is kept. One must exist before the next two calls, which
    // write into it, and show_line() has to follow them to draw what they wrote.
    if (!shown_order.line) shown_order.line = line_from_server();
    tell_whether_paid();
    tell_refund();
    show_line();
    show_state();
    show_receipt();
    show_rate_button();
}

// Says in the order's state that it may be old by now.
static void tell_silence(bool silent) {
    // Redraws on a change alone, and not before there is an order whose state could be shown.
    if (std::exchange(is_silent, silent) != silent && order.exists()) show_state();
}

// An answer that is missing is told by a message only while the user waits for it. Otherwise the order's
// state says so.
static void Order_Detailes_Obtained_Completed() {
    // Cleared before anything else, because "Try again" leads back to ask_server(), which does
    // nothing while this is set.
    is_asking = false;
    const bool was_awaited = std::exchange(is_awaited, false);
    // Comes before take_details(), which returns early on an unchanged answer: the warning has to
    // vanish even if the order is still the same.
    tell_silence(Resp_Get_Order_Details.failed());
    if (Resp_Get_Order_Details.found()) {
        wait_for_details(false);
        return take_details();
    }
    if (!was_awaited) return;
    // Just the picture goes. The wait isn't ended, as there are no details yet to act on.
    wait_for_details.picture.show(false);
    Resp_Get_Order_Details.none() ? tell_missing() : network_error(load);
}

// One request at a time: a second call returns at once and leaves the answer to the first.
static void ask_server() {
    if (std::exchange(is_asking, true)) return;
    _DB_Retrieve_Light(_Server_URL, sql::order_details, {{"oid", shown_order.id}, {"UID", UserID}},
                       Resp_Get_Order_Details, unless_left(Order_Detailes_Obtained_Completed), either_way);
}

static void load() {
    wait_for_details(true);
    // Set even if the timer's request is already under way. ask_server() then sends nothing, but
    // the answer to that request counts as awaited and its failure is told.
    is_awaited = true;
    ask_server();
}

// Cash may be handed over after the order has closed, so a change of PAID is still to be expected.
static bool awaits_cash() {
    return is_from_store() && order["PAYMENT_METHOD"] == "Cash" && !order.is("PAID") &&
           order["ORDER_TYPE"] != order_rejected.type;
}

// An order that can't change any more isn't asked for again. Before the first answer the timer
// tries anew, except while a message is open, which may itself offer to try again.
static void look_for_news() {
    const bool can_change = order.is("IS_OPEN") || order.is("CAN_BE_FOLLOWED") || awaits_cash();
    if (order.exists() ? can_change : !msgbox_is_open()) ask_server();
}

// ---- the screen

static void button_cancel_favorites_onRelease() { _Goto(shown_order.back); }

static void create() {
    band_title(_Word("Order Details [movement]"));
    button("cancel_favorites", look::margin + button_width / 2, buttons_y, button_width,
           _Word("Close Details"), button_cancel_favorites_onRelease, ButtonRole::outlined);
    wait_for_details.picture = band_wait("wait_for_order_details");
    // Makes the control of the wait before load() starts that wait. Without an order yet, the role
    // is outlined.
    show_rate_button();
    constexpr double between_looks = 5000;
    screen_timer(between_looks, look_for_news);
}

// Forgets the former order, so that even an identical answer is drawn anew. Clearing `is_asking`
// keeps a request of the last visit from blocking this one. show_line() comes before load(), so a
// line that was handed over shows while the server is asked.
static void form25_Portrait_scene_beforeLoad() {
    order = {};
    answer = _Current_Receipt = "";
    is_asking = is_silent = false;
    for (const char* part : {"img_order_state", "_scroll_receipt"}) _Remove(part);
    show_line();
    _Create_Floating_Tabbar(0);
    load();
}

static const Screen screen{{.number = 25,
                            .create = create,
                            .before_load = form25_Portrait_scene_beforeLoad,
                            .back = button_cancel_favorites_onRelease}};

}  // namespace app::order_screen
