// The orders of the user's stores in one state, and all that their owner does with one of them.
#include <cmath>
#include <functional>
#include <map>
#include <memory>
#include <string>

#include "app/platform/notices.h"
#include "app/platform/runtime.h"
#include "app/values/at_start.h"
#include "screens/business/delivery_driver_screen.h"
#include "screens/business/new_orders.h"
#include "screens/orders/order_state.h"
#include "screens/orders/receipt.h"
#include "screens/ride/ride.h"
#include "screens/store/store_card.h"
#include "screens/wallet/wallet.h"
#include "store_orders_screen.sql.h"

namespace app::store_orders_screen {

static Response Resp_Orders_List{"_Records_List_Orders_List"};
static Response Resp_Order_Options{"Resp_Get_Business_Delivery_Options"};
static Response Resp_Order_News{"Resp_Order_News"};
static Response Resp_Orders_Status_Update{"Resp_Orders_Status_Update"};

static ServerList orders;
static Object paging;             // the row above them that leads through their pages
static Object options;            // of the chosen order, in place of both
static Attempt handling;          // lasts as long as these stand there
static Row order;                 // the chosen one
static std::string shown_answer;  // that told it
static const OfUser order_of_user{order, shown_answer};

// What an answer tells, whichever variable it is for: its text names that.
static std::string told_by(const Response& answer) { return replace_plain(answer.text(), answer.name(), ""); }
static Wait wait_for_order, wait_for_server;

// ---- the states

// In the order of their buttons.
static constexpr const OrderState* states[] = {
    &order_pending,          &order_in_progress,          &order_pickup_pending,
    &order_delivery_pending, &order_delivery_in_progress, &order_completed,
    &order_rejected};

static bool is_in(const OrderState& state) { return order["ORDER_TYPE"] == state.type; }
static bool is_pickup() { return order["DELIVERY_TYPE"] == "1"; }

static bool can_move_to(const OrderState& state) {
    if (&state == &order_rejected) return is_in(order_pending);
    if (&state == &order_completed) return true;
    if (&state == &order_pickup_pending)
        return is_pickup() && (order.is("PICKUP") || !is_in(order_delivery_pending));
    if (is_in(order_completed)) return false;
    return !is_pickup() || &state == &order_pending || &state == &order_in_progress;
}

static const OrderState& next_state() {
    if (is_in(order_pending)) return order_in_progress;
    if (!is_in(order_in_progress)) return order_completed;
    return is_pickup() ? order_pickup_pending : order_delivery_pending;
}

constexpr double top = page_top - StoreCard::above, bottom = look::height - look::tabbar_height;

// ---- the pages of the list: as many orders each as fit on the screen

constexpr double orders_a_page = 7;
static double page = 1;
static double all_orders = 0;  // in this state, as the server has last told

static double first_row() { return (page - 1) * orders_a_page + 1; }
static double last_row() { return page * orders_a_page; }

static void choose_page(double number) {
    if (number != page) orders.forget();
    page = number;
    _Text("label_rango", _Str(first_row()) + "-" + _Str(last_row()));
    orders.nothing =
        page == 1 ? _Word("There are no orders in this state.") : _Word("There are no more orders.");
    orders.renew();
}

static void button_primero_onRelease() { choose_page(1); }
static void button_anterior_onRelease() { choose_page(std::max(1.0, page - 1)); }
static void button_siguiente_onRelease() { choose_page(page + 1); }
static void button_ultimo_onRelease() { choose_page(std::max(1.0, std::ceil(all_orders / orders_a_page))); }

static void create_paging() {
    constexpr double y = page_top + look::button_height / 2, end = look::margin + look::touch_size / 2,
                     button_width = 120,
                     step_x = look::margin + look::touch_size + look::gap + button_width / 2;
    paging = engine::make_group({_scene_globalScene, 0, 0, look::width, look::height, 0, 0});
    const Inside inside(paging);
    icon("primero", end, y, 32, "Other_Icons/First_Page.png", button_primero_onRelease);
    button("anterior", step_x, y, button_width, _Word("Previous"), button_anterior_onRelease,
           ButtonRole::outlined);
    text("rango", look::center, y, 72, 28, "", look::strong, look::ink, engine::Align::center);
    button("siguiente", look::width - step_x, y, button_width, _Word("Next"), button_siguiente_onRelease,
           ButtonRole::outlined);
    icon("ultimo", look::width - end, y, 32, "Other_Icons/Last_Page.png", button_ultimo_onRelease);
}

// ---- the list

static void show_list() {
    _Remove("_scroll_receipt");
    _Remove_Customer_Map();
    options.remove();
    handling.end();
    order = {};
    wait_for_server(false);
    _Text("label_page_title", _Word(orders_shown->heading));
    orders.show(true);
    paging.show(true);
    all_orders = 0;
    choose_page(1);
}

static void show_state(const OrderState& state) {
    if (&state != orders_shown) orders.forget();
    orders_shown = &state;
    show_list();
}

static void show_options();

static void choose(double id) {
    const auto chosen = [] {
        wait_for_order(false);
        if (!Resp_Order_Options.found()) return show_list();
        order = Resp_Order_Options.DB_REC;
        shown_answer = told_by(Resp_Order_Options);
        show_options();
    };
    wait_for_order(true);
    _DB_Retrieve_Light(_Server_URL, sql::order, {{"Oid", id}, {"UID", UserID}}, Resp_Order_Options,
                       unless_left(chosen));
}

static void table_orders_list_onRowRender(const Row& shown) {
    draw_order_card(shown, [id = _Val(shown["ID"])](const Touch&) { choose(id); });
}

static void add_orders() {
    all_orders = _Val(Row(orders.record)["TOTAL"]);
    orders.add_rows();
}

static void load_orders() {
    orders.fill(
        sql::orders,
        {{"UID", UserID}, {"type", orders_shown->type}, {"first_row", first_row()}, {"last_row", last_row()}},
        Resp_Orders_List, add_orders);
}

// ---- changes

// Of two phones that have made the same move at once, the one tells him whose move it was. This one may hear
// of it twice. `values` are those of the move: they tell whether the order still stands there.
static const ToBeSent told_moves{"Told_Order_Move"};
static void tell_customer(const Row& moved, const Parameters& values, const std::string& move) {
    static const std::string latest = "$D_Told_Order_Move";
    if (!moved.is("IS_OWN_MOVE") || _Read_From_Disk(latest) == move) return;
    keep_latest(latest, move);
    once_settings_are_known([=] {
        send_notice({_W_Notification_Sound_Delivery_Completed, moved["PASSENGER_PHONE"],
                     _W_Notification_Sound_Delivery_Completed_T, "la empresa", moved["BUSINESS_NAME"],
                     order_state(moved["ORDER_TYPE"]).message},
                    sql::moved_order, values);
    });
}

// A move may stand though its answer got lost or the app has ended before it: the phone asks until it knows.
static constexpr const char* unknown_move = "order move";
static std::map<std::string, std::function<void(const Response&)>> askers;  // whose owner waits to hear it

static void hear_of_move(const DueState& state) {
    const std::string move = state["move"];
    if (state.response.found()) tell_customer(state.response.DB_REC, state.parameters, move);
    const auto asker = askers.find(move);
    if (asker == askers.end()) return;
    const auto answered = asker->second;  // which may take itself away
    answered(state.response);
}
static const AtStart hears_of_moves{[] { on_due_state(unknown_move, hear_of_move); }};

static void tell_changed() {
    _Flying_Box(_Word("This order has changed meanwhile."));
    show_list();
}

namespace {
// What is sent for an order. However often that is, it is done once. Its owner may have gone on to another
// order when the answer comes.
struct Change {
    Statement statement;
    Parameters values;
    std::function<void(const Row& changed, bool is_shown)> on_done;
    std::string move = "";  // its code, if it is one
    std::string id = order["ID"];

    void send() const {
        askers.erase(move);
        const DueId kept = move.empty() ? 0 : keep_due(nobody, sql::moved_order, values, unknown_move);
        wait(true);
        _DB_Retrieve_Light(
            _Server_URL, statement, values, Resp_Orders_Status_Update,
            [change = *this, kept] {
                const KeptTogether with_its_message;
                forget_due(kept);
                change.end();
            },
            [change = *this, kept] {
                forget_due(kept);
                change.fail();
            });
    }

  private:
    bool is_shown() const { return !visit_is_over() && order["ID"] == id; }
    void wait(bool waiting) const {
        if (is_shown()) wait_for_server(waiting);
    }
    void end() const {
        wait(false);
        if (Resp_Orders_Status_Update.found()) return on_done(Resp_Orders_Status_Update.DB_REC, is_shown());
        if (is_shown()) tell_changed();
    }
    // Who has gone on to something else hears of a change that wasn't made.
    void fail() const {
        const std::string why = reason_to_read(Resp_Orders_Status_Update);
        if (why.empty() && !move.empty()) return find_out();
        wait(false);
        if (!why.empty()) return _Msgbox(anywhere, "", why);
        offer_again();
    }
    MessageId offer_again() const {
        const auto give_up = [change = *this] {
            askers.erase(change.move);
            if (change.is_shown()) show_list();
        };
        network_error(anywhere, [change = *this] { change.send(); }, {.on_left = give_up});
        return latest_message();
    }
    // He is asked whether to try again when it wasn't made or nobody knows, and no longer than that is so.
    void find_out() const {
        askers[move] = [change = *this, visit = VisitOf::request(),
                        question = std::make_shared<MessageId>()](const Response& answer) {
            visit.run([&] {
                change.wait(false);
                if (answer.found()) {
                    askers.erase(change.move);
                    close_message(*question);
                    return change.on_done(answer.DB_REC, change.is_shown());
                }
                if (*question == 0) *question = change.offer_again();
            });
        };
        send_until_answered(nobody, sql::moved_order, values, unknown_move);
    }
};
}  // namespace

static void move_to(const OrderState& state) {
    const std::string move = _RandomCod();
    const Parameters values{{"Oid", order["ID"]},
                            {"Oty", state.type},
                            {"from", order["ORDER_TYPE"]},
                            {"move", move},
                            {"UID", UserID}};
    const auto moved = [=](const Row& now, bool is_shown) {
        tell_customer(now, values, move);
        look_for_new_orders();
        const OrderState& reached = order_state(now["ORDER_TYPE"]);
        if (is_shown) show_state(&reached == &order_rejected ? *orders_shown : reached);
    };
    Change{sql::move_order, values, moved, move}.send();
}

static void Set_Order_As_Paid() {
    const auto taken = [](const Row&, bool is_shown) {
        if (is_shown) show_list();
    };
    Change{sql::take_cash, {{"Oid", order["ID"]}, {"UID", UserID}}, taken}.send();
}

static bool owes_too_much() { return _Val(order["DEBT"]) > 0; }

// A store whose owner owes too much rests. What he owes is asked anew each time, so that a top-up counts at
// once; so is how the order stands. Its owner may have gone on to another order when the answer comes.
static void if_allowed(const std::function<void()>& next) {
    const auto answered = [next] {
        wait_for_server(false);
        if (Resp_Order_Options.failed()) return network_error([next] { if_allowed(next); });
        const Row now = Resp_Order_Options.DB_REC;
        if (Resp_Order_Options.none() || now["ORDER_TYPE"] != order["ORDER_TYPE"]) return tell_changed();
        order = now;
        if (!owes_too_much()) return next();
        tell_debt(_Word("Your credit limit is not enough to operate your business. Please top up your wallet "
                        "and try again."),
                  _Val(order["DEBT"]), _Val(order["CREDIT_LIMIT"]));
    };
    wait_for_server(true);
    _DB_Retrieve_Light(_Server_URL, sql::order, {{"Oid", order["ID"]}, {"UID", UserID}}, Resp_Order_Options,
                       handling.unless_over(answered), either_way);
}

// ---- what an order offers

static void button_order_options_display_details_onRelease() {
    _Current_Receipt = order["RECEIPT_BASE_VERSION"] +
                       shares_in_receipt({_Val(order["AMOUNT_FOR_PROVIDER"]),
                                          _Val(order["AMOUNT_FOR_PLATFORM"]), _Val(order["SALE_FEE"])});
    _Display_Customer_Receipt();
}

static void button_order_options_map_destination_onRelease() {
    const Place customer = place_of(order, "2");
    _Current_Address = customer.address;
    vLat = customer.lat();
    vLon = customer.lon();
    _Display_Customer_Map();
}

static void button_order_options_driver_details_onRelease() { show_driver_of(_Val(order["ID"])); }

static void button_order_options_set_as_paid_onRelease() {
    if_allowed([] {
        ask(_Word("The process is not reversible unless you contact our customer service department. Are you "
                  "sure you want to set this order as paid?"),
            {.title = _Word("Set this Order as Paid."),
             .yes = _Word("Yes"),
             .on_yes = Set_Order_As_Paid,
             .no = _Word("No")});
    });
}

static void ask_for_driver(const char* screen) {
    ride = {.kind = Ride::Kind::store_delivery,
            .store_order = _Val(order["ID"]),
            .origin = place_of(order, "1"),
            .destination = place_of(order, "2")};
    _Goto(screen);
}

static void button_order_options_deliver_order_onRelease() {
    if_allowed([] { ask_for_driver(screens::load_prices); });
}

static void button_order_options_deliver_order2_onRelease() {
    _Delivery_Contacts = true;
    ask_for_driver(screens::choose_contact);
}

// The end of a sale that the platform has been paid for brings in what its owner may owe.
static bool brings_money(const OrderState& state) {
    return &state == &order_completed && order["PAIDSTATUS"].text().ends_with('T') &&
           order["PAYMENT_METHOD"] != "Cash";
}

static void choose_state(const OrderState& state) {
    if (&state == &order_rejected || brings_money(state)) return move_to(state);
    if_allowed([&state] { move_to(state); });
}

// ---- the options on the screen: what the order needs next stands alone, all else on two cards beside it

namespace {
struct Option {
    std::string name, caption;
    std::function<void()> run;
};
using Options = std::vector<Option>;
}  // namespace

constexpr double between = 12, line = look::button_height + between, padding = 20;

static Object draw(const Option& option, double x, double y, double width, ButtonRole role) {
    return button("order_options_" + option.name, x, y + look::button_height / 2, width, option.caption,
                  option.run, role);
}

// Two beside each other; the last one alone is as wide as both. Answers where the next ones would stand.
static double draw(const Options& options, double left, double right, double y, ButtonRole first,
                   ButtonRole others) {
    for (size_t i = 0; i < options.size(); ++i) {
        const bool is_left = i % 2 == 0, is_alone = is_left && i + 1 == options.size();
        const double width = is_alone ? right - left : (right - left - between) / 2;
        draw(options[i], is_left ? left + width / 2 : right - width / 2, y, width, i == 0 ? first : others);
        if (is_alone || !is_left) y += line;
    }
    return y;
}
static double draw_on_card(const Options& options, double y) {
    return draw(options, padding, look::inner_width - padding, y, ButtonRole::tinted, ButtonRole::tinted) -
           between;
}

static bool awaits_cash() { return order["PAIDSTATUS"] == "CashF"; }
static Option payment_mark() {
    return {"set_as_paid", _Word("Set as Paid") + "\n(" + _Word("Cash Orders") + ")",
            button_order_options_set_as_paid_onRelease};
}

static Options ways_to_look() {
    Options ways{{"display_details", _Word("Order Details"), button_order_options_display_details_onRelease}};
    if (!is_pickup())
        ways.push_back(
            {"map_destination", _Word("Map`s Destination"), button_order_options_map_destination_onRelease});
    if (order.is("IS_DRIVER_KNOWN"))
        ways.push_back(
            {"driver_details", _Word("Delivery driver"), button_order_options_driver_details_onRelease});
    if (awaits_cash() && !is_in(order_completed)) ways.push_back(payment_mark());
    return ways;
}

static Options ways_to_deliver() {
    Options ways;
    if (!is_in(order_delivery_pending) || is_pickup() || order.is("HAS_DRIVER")) return ways;
    if (order.is("DELIVERY"))
        ways.push_back(
            {"deliver_order", _Word("Delivery Platform"), button_order_options_deliver_order_onRelease});
    if (order.is("DELIVERY_BY_OWN_BUSINESS"))
        ways.push_back(
            {"deliver_order2", _Word("Delivery Own"), button_order_options_deliver_order2_onRelease});
    return ways;
}

static Option move_option(const OrderState& state, const char* caption) {
    return {state.button, _Word(caption), [&state] { choose_state(state); }};
}

static Options next_steps() {
    if (is_in(order_completed)) return awaits_cash() ? Options{payment_mark()} : Options{};
    if (order.is("HAS_DRIVER")) return {};  // he ends it
    const Options ways = ways_to_deliver();
    return ways.empty() ? Options{move_option(next_state(), next_state().next_step)} : ways;
}

static Options other_moves(const Options& next) {
    Options moves;
    for (const OrderState* state : states)
        if (state != &order_rejected && can_move_to(*state) &&
            (next.empty() || next.front().name != state->button))
            moves.push_back(move_option(*state, state->caption));
    return moves;
}

// This code proves who may take the order: the store tells it to the driver, and a customer who picks up
// tells it to the store. Once the driver has the order, there is none: at the door he asks for another one.
static double draw_code(double y) {
    if (is_in(order_completed) || order["OTP"].empty()) return y;
    text("order_code_caption", padding, y + 16, 250, 24,
         is_pickup() ? _Word("Code of the customer") : _Word("Code for the driver"), look::body, look::muted);
    text("order_code", look::inner_width - padding, y + 16, 130, 32, order["OTP"], look::title, look::ink,
         engine::Align::right);
    return y + 44;
}

static double draw_order(double top) {
    const Object box = open_card("order_options_order");
    const Inside inside(box);
    draw_steps(order_state(order["ORDER_TYPE"]), is_pickup(), 22);
    return place_card(box, top, draw_on_card(ways_to_look(), draw_code(44)) + padding) + between;
}

static double draw_request(double y) {
    if (!order.is("LOOKS_FOR_DRIVER")) return y;
    const bool is_away = order.is("IS_DRIVER_AWAY");
    const double height = is_away ? 64 : 24;
    text("order_request", look::center, y + height / 2, look::inner_width, height,
         _Word("Your request waits for a driver. You can replace it.") +
             (is_away ? "\n" + _Word(own_driver_is_away) : ""),
         look::body, look::muted, engine::Align::center);
    return y + height + between;
}

static double draw_moves(const Options& moves, double top) {
    if (moves.empty()) return top;
    const Object box = open_card("order_options_moves");
    const Inside inside(box);
    text("order_options_title2", padding, 28, look::inner_width - 2 * padding, 28, _Word("Order Status"),
         look::strong, look::muted);
    return place_card(box, top, draw_on_card(moves, 52) + padding) + between;
}

static void show_options() {
    orders.show(false);
    paging.show(false);
    options.remove();
    options = engine::make_group({_scene_globalScene, 0, top, look::width, bottom - top, 0, 0});
    handling.begin();
    wait_for_server.control = options;
    const Inside inside(options);
    draw_order_card(order, {});
    const Options next = next_steps();
    double y = draw_order(StoreCard::row_height + 6);
    y = draw(next, look::margin, look::width - look::margin, draw_request(y), ButtonRole::filled,
             ButtonRole::outlined);
    y = draw_moves(other_moves(next), y);
    draw({"cancel", _Word("Close Settings"), show_list}, look::center, y, look::inner_width,
         ButtonRole::plain);
    if (!can_move_to(order_rejected)) return;
    // It asks nothing: nobody gets there by mistake.
    constexpr double far = 40;
    draw(move_option(order_rejected, order_rejected.caption), look::center, y + line + far, look::inner_width,
         ButtonRole::outlined)
        .set_color(look::danger);
}

// ---- the screen

static void img_5464923_ended_touch() {
    if (_Is_Visible("img_close_receipt")) return _Remove("_scroll_receipt");
    if (_Is_Visible("img_Cancel_Map")) return _Remove_Customer_Map();
    options.exists() ? show_list() : _Goto(screens::order_counters);
}

// While the owner reads something over the options, or a change is on its way, they stay as they are.
static bool are_options_in_use() {
    return _Is_Visible(wait_for_server.picture) || msgbox_is_open() || _Is_Visible("img_close_receipt") ||
           _Is_Visible("img_Cancel_Map");
}

// Its driver has come, or another phone of its owner has moved it. What was asked before the options were
// drawn is older than they are.
static void take_news_of_order() {
    const Row news = Resp_Order_News.DB_REC;
    if (!Resp_Order_News.found() || are_options_in_use()) return;
    if (told_by(Resp_Order_News) == shown_answer) return;
    const OrderState& state = order_state(news["ORDER_TYPE"]);
    if (&state == &order_rejected) return tell_changed();
    order = news;
    shown_answer = told_by(Resp_Order_News);
    if (&state != orders_shown) orders.forget();
    orders_shown = &state;
    _Text("label_page_title", _Word(state.heading));
    show_options();
    // A finger may be on its way to what stood there before.
    constexpr double reaction_ms = 500;
    options.enable(false);
    _Timer_Create(reaction_ms, [shown = options] { shown.enable(true); });
}

static void look_for_news() {
    if (!options.exists()) return void(orders.look_for_news());
    if (!are_options_in_use())
        _DB_Retrieve_Light(_Server_URL, sql::order, {{"Oid", order["ID"]}, {"UID", UserID}}, Resp_Order_News,
                           handling.unless_over(take_news_of_order), either_way);
}

static void create() {
    band_head("5464923", "");
    const Object waiting = band_wait("wait_for_update_status");
    orders.create({.name = "orders_list",
                   .load = load_orders,
                   .draw_row = table_orders_list_onRowRender,
                   .row_height = StoreCard::row_height,
                   .nothing_picture = "Illustrations/No_Orders.png"},
                  top + look::button_height + look::gap, bottom);
    create_paging();
    wait_for_order = {orders.table, waiting};
    wait_for_server = {{}, waiting};
    constexpr double between_looks = 10000;
    screen_timer(between_looks, look_for_news);
}

static void form42_Portrait_scene_beforeLoad() {
    _Create_Floating_Tabbar(0);
    wait_for_order(false);
    orders.forget();
    show_state(*orders_shown);
}

static const Screen screen{{.number = 42,
                            .create = create,
                            .before_load = form42_Portrait_scene_beforeLoad,
                            .back = img_5464923_ended_touch}};

}  // namespace app::store_orders_screen
