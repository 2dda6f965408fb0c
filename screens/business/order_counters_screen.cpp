// The order counters: how many orders are in each state, to be read from across the kitchen. A new one is
// heard, too.
#include <algorithm>

#include "app/platform/runtime.h"
#include "order_counters_screen.sql.h"
#include "screens/business/new_orders.h"
#include "screens/orders/order_state.h"

namespace app::order_counters_screen {

static Response Resp_Conteo_Orders{"Resp_Conteo_Orders"};
static Attempt counting;
// The whole text of the last answer that was shown. An equal one changes nothing on the screen and
// is not searched for new orders.
static std::string shown_answer;            // that the counters are from
static std::optional<double> newest_order;  // that has been counted; none before the first answer
static const OfUser counters_of_user{shown_answer, newest_order};

static Object counters;

// A note takes its place above the counters, and moves them down.
constexpr double note_y = look::header_height + 22, note_height = 28, top = page_top,
                 bottom = look::height - look::tabbar_height - 16 - note_height, between = 12,
                 card_height = (bottom - top + between) / order_states.size() - between;

// ---- counting

static double state_number(const std::string& type) {
    // Gives the place of the state counted from 1, as create_state() numbers its objects, and 0
    // for a type that is not in order_states. No counter has the number 0.
    const auto state = std::find_if(order_states.begin(), order_states.end(),
                                    [&](const OrderState* each) { return type == each->type; });
    return state == order_states.end() ? 0 : state - order_states.begin() + 1;
}

static void show_counters(const Record& counters) {
    // All are hidden first, since a state that the answer does not mention would otherwise keep
    // its old number. The pattern reaches both the "img_" shape and the "label_" text of a
    // counter.
    _Visible("*Circle_Counter*", false);
    for (const Row state : counters) {
        const std::string name = "Circle_Counter" + _Str(state_number(state["ORDER_TYPE"]));
        _Text("label_" + name, state["N"]);
        _Visible("*_" + name, true);
    }
}

// One that was moved back to the first state is no new one, nor is one that somebody has accepted by now.
static void listen_for_new_order(const Record& counters) {
    double newest = newest_order.value_or(0);
    bool is_new = false;
    for (const Row state : counters) {
        const double order = _Val(state["NEWEST"]);
        // Compared with the mark from the previous answer, not with `newest`, so the order of the
        // rows does not matter. Before the first answer the order is compared with itself, which
        // is never greater, so nothing sounds. With a mark of 120, order 123 in the first state is
        // new.
        is_new |= state_number(state["ORDER_TYPE"]) == 1 && order > newest_order.value_or(order);
        // The maximum is taken over all states. An order 125 that was first seen as accepted
        // raises the mark to 125, and is not taken for new if it later returns to the first state.
        newest = std::max(newest, order);
    }
    newest_order = newest;
    if (!is_new) return;
    _Play_Sound("Sounds/Delivery_Pending_Order.mp3");
    _Flying_Box(_Word("You have a new order."));
}

static void Conteo_Orders_Received() {
    // Ended first, for a failed answer too, or count_orders() would not ask again.
    counting.end();
    const bool is_lost = Resp_Conteo_Orders.failed();
    _Visible("label_counters_note", is_lost);
    // Note and position are set before the return below, so that the note also goes away when the
    // connection is back but the counts are the same. After a failure the old counters stay, moved
    // down.
    counters.move(0, is_lost ? note_height : 0);
    if (is_lost || Resp_Conteo_Orders.text() == shown_answer) return;
    shown_answer = Resp_Conteo_Orders.text();
    show_counters(Resp_Conteo_Orders.DB_REC);
    look_for_new_orders();  // the tab's count goes with this one
    listen_for_new_order(Resp_Conteo_Orders.DB_REC);
}

static void count_orders() {
    // The timer also fires while a request is still under way; that turn is left out, so requests
    // do not pile up.
    if (counting.goes_on()) return;
    counting.begin();
    _DB_Retrieve_Light(_Server_URL, sql::order_counters, {{"UID", UserID}}, Resp_Conteo_Orders,
                       counting.unless_over(Conteo_Orders_Received), either_way);
}

// ---- the screen

static void show_orders_of(const OrderState& state) {
    // Must be set before the change of screen. It points to an object that order_states refers to,
    // not to a local one.
    orders_shown = &state;
    _Goto(screens::store_orders);
}

static void create_state(size_t place) {
    constexpr double icon_size = 64, counter_width = 96, counter_height = 60,
                     counter_x = look::inner_width - 20 - counter_width / 2, middle = card_height / 2,
                     caption_x = 20 + icon_size + 16;
    const engine::Font from_afar{"", true, 34};
    const OrderState& state = *order_states[place];
    const bool is_waiting = place == 0;  // for the owner himself
    const std::string number = std::to_string(place + 1), counter = "Circle_Counter" + number;
    // The centre of the card. With 600 of height and six states, a card would be 612 / 6 - 12 = 90
    // high, and the third would have its centre 2 * 102 + 45 = 249 below `top`.
    const double y = top + place * (card_height + between) + middle;
    // Capturing by reference is right here: `state` stands for the object behind order_states,
    // which does not end with this function.
    const Inside in_card(card("order_system_option" + number, look::center, y, look::inner_width, card_height,
                              [&state](const Touch&) { show_orders_of(state); }));
    picture("order_state" + number, 20 + icon_size / 2, middle, icon_size, icon_size,
            "Order_States/" + number + ".png");
    text("order_state" + number, caption_x, middle, counter_x - counter_width / 2 - 12 - caption_x, 56,
         _Word(state.counter), look::heading, look::ink);
    const Object box = engine::make_shape(
        place_for(counter_x, middle, counter_width, counter_height),
        {.fill = is_waiting ? look::danger : look::brand_tint, .radius = counter_height / 2});
    // Entered under "img_" so that show_counters() finds it by name together with its text. Both
    // stay hidden until an answer mentions their state.
    entered(true, "img_", counter, box).show(false);
    text(counter, counter_x, middle, counter_width - 20, 44, "", from_afar,
         is_waiting ? look::white : look::ink, engine::Align::center)
        .show(false);
}

static void back_to_stores() { _Goto(screens::my_stores); }

static void create() {
    // The counters are built anew and hidden. If shown_answer were kept, an unchanged answer would
    // be skipped and they would stay so. Without a mark, orders that came in meanwhile make no
    // sound.
    newest_order.reset();
    shown_answer = "";
    band_head("back_to_stores", _Word("Orders Processing"));
    text("counters_note", look::center, note_y, look::inner_width, 24,
         _Word("We can't reach our server right now."), look::strong, look::danger, engine::Align::center)
        .show(false);
    // Made after the title and the note, which therefore stay in place when this group is moved.
    counters = engine::make_group({_scene_globalScene, 0, 0, look::width, look::height, 0, 0});
    const Inside inside(counters);
    for (size_t place = 0; place < order_states.size(); ++place) create_state(place);
    constexpr double between_looks = 3000;
    screen_timer(between_looks, count_orders);
}

static void form65_Portrait_scene_beforeLoad() {
    _Create_Floating_Tabbar(0);
    // Asks at once instead of waiting for the timer's first turn.
    count_orders();
}

static const Screen screen{{.number = 65,
                            .create = create,
                            .before_load = form65_Portrait_scene_beforeLoad,
                            .back = back_to_stores}};

}  // namespace app::order_counters_screen
