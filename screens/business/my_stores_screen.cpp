// The ordering system: here an owner opens and closes his stores, and goes on to their orders.
#include "app/platform/runtime.h"
#include "my_stores_screen.sql.h"
#include "screens/store/store_card.h"
#include "screens/wallet/wallet.h"

namespace app::my_stores_screen {

static Response Records_List_Business_List2{"_Records_List_Business_List2"};
static Response Resp_Business_Status_Update{"Resp_Business_Status_Update"};

static ServerList stores;
// create() gives this its table and waiting sign. It is switched on when a change is sent and off
// again in show_state(), or set from is_updating when the screen is entered.
static Wait wait_for_update;
static bool is_updating = false;  // one change after the other, also across visits
static const OfUser update_of_user{is_updating};

// ---- opening and closing

static std::string why_nobody_finds_it(const std::string& status) {
    // An empty text means that customers can find the store, and both callers test for that. A
    // status other than Active and Pending is itself the text, put through _Word.
    if (status == "Active") return "";
    return _Word(status == "Pending" ? "It waits for its approval." : status);
}

// Why a store that was opened takes no orders all the same.
static void tell_obstacle(const Row& store) {
    // Debt comes first: with a DEBT above 0 only tell_idle() speaks, and the status is looked at
    // only when nothing is owed.
    const double debt = _Val(store["DEBT"]);
    if (debt > 0) return tell_idle(debt);
    const std::string obstacle = why_nobody_finds_it(store["STATUS"]);
    if (!obstacle.empty()) _Flying_Box(obstacle);
}

// The list tells how it stands, also to an owner who has been elsewhere meanwhile.
static void show_state() {
    // The answer can come when the owner is on another screen. Nothing is drawn then, and
    // form41_Portrait_scene_beforeLoad() does both steps at his next visit.
    if (_a != screens::my_stores) return;
    whatever_shows([] {
        wait_for_update(false);
        stores.renew();
    });
}

// Sends the change and deals with its answer in Business_Status_Updated, which runs after this
// function has returned. That is why it captures the row and the choice by value. A retry calls
// set_state() again with the same two.
static void set_state(const Row& store, bool is_open) {
    const auto Business_Status_Updated = [=] {
        const Response& answer = Resp_Business_Status_Update;
        // Cleared before show_state(), and for a failed answer as well, so that a lost request
        // does not leave the screen waiting.
        is_updating = false;
        isLoaded = false;  // home has the store, too
        show_state();
        // Only opening needs an explanation. DEBT and STATUS are read from the server's answer and
        // not from the row that was tapped, which may be out of date.
        if (is_open && answer.found()) tell_obstacle(answer.DB_REC);
        // Also to an owner who has left the screen: his kitchen may be closing.
        if (answer.failed())
            network_error(anywhere, [=] { set_state(store, is_open); }, {.title = store["BUSINESS_NAME"]});
    };
    // Both marks are set before the request goes out, because its answer takes them back.
    // is_updating outlives the visit, so an owner who returns before the answer sees the wait
    // again.
    is_updating = true;
    wait_for_update(true);
    _DB_Retrieve_Light(_Server_URL, is_open ? sql::open_store : sql::close_store,
                       {{"Bid", store["ID"]}, {"UserID", UserID}}, Resp_Business_Status_Update,
                       Business_Status_Updated, either_way);
}

static void show_options(const Row& store, bool is_open) {
    constexpr double width = 392, height = 304, middle = width / 2, button_width = width - 2 * look::margin;
    // The panel is built inside this veil, so that the one remove() takes both away. Each way out
    // of the panel goes through _Close_Select().
    const Object all = cover(_scene_globalScene, look::veil);
    selection_opened([all] { all.remove(); });
    on_tap(all, [](const Touch&) { _Close_Select(); });
    const Inside veil(all);
    const Object box = card("business_options_panel", look::center, look::height / 2, width, height);
    on_touches(box, [](const Touch&) {}, {}, {});  // a touch beside its buttons closes nothing
    const Inside panel(box);
    const auto offer = [&](const char* control, double y, const char* caption, bool opens) {
        // Runs at a tap, when show_options() has long returned. It therefore copies the row and
        // the flag instead of using the references that `offer` holds. The panel is closed before
        // the change begins.
        const auto choose = [=] {
            _Close_Select();
            set_state(store, opens);
        };
        // The state that the store already has is outlined and the other one filled. For an open
        // store that makes "Open" outlined and "Closed" filled.
        button(control, middle, y, button_width, _Word(caption), choose,
               opens == is_open ? ButtonRole::outlined : ButtonRole::filled);
    };
    text("business_options_title", middle, 36, button_width, 24, _Word("Business Options"), look::strong,
         look::muted, engine::Align::center);
    text("business_options_name", middle, 68, button_width, 32, store["BUSINESS_NAME"], look::heading,
         look::ink, engine::Align::center);
    offer("business_options_open", 128, "Open [button]", true);
    offer("business_options_close", 192, "Closed [button]", false);
    button("business_options_cancel", middle, 256, button_width, _Word("Close Settings"), _Close_Select,
           ButtonRole::plain);
}

// ---- the stores

constexpr double around_note = 16, picture_height = 150;

static std::string note() {
    return _Word("Select the business if you want to change it`s state") + "\n\n" +
           _Word("Open if you wish to receive orders and Closed to stop receiving orders");
}
// Measured, because the length of the text depends on what _Word returns. add_note() and
// draw_note() both take the height from here, so the row and its content agree.
static double note_height() { return engine::measure_text(note(), look::body, look::inner_width).height; }

// Stacks text and picture with 16 above, between and below. A text 80 high has its centre at 56
// and the picture its centre at 32 + 80 + 75 = 187. The row from add_note() is then 80 + 150 + 48
// = 278 high.
static void draw_note() {
    const double height = note_height();
    paragraph("stores_note", around_note + height / 2, height, note());
    picture("stores_picture", look::center, 2 * around_note + height + picture_height / 2, 320,
            picture_height, "Backgrounds/MyBusinesses.png");
}

static void table_stores_onRowRender(const Row& store) {
    constexpr double state_width = 112, state_height = 32, state_x = look::inner_width - 16 - state_width / 2;
    const std::string obstacle = why_nobody_finds_it(store["STATUS"]);
    // Open is shown only if the store is switched on and also Active. One that is switched on but
    // Pending reads "Closed", with the reason at the foot of its card.
    const bool is_open = store.is("CURRENT_STATE") && obstacle.empty();
    const Inside in_card(StoreCard{.of = StoreCard::Of::business,
                                   .id = store["ID"],
                                   .name = store["BUSINESS_NAME"],
                                   .note = store["ADDRESS"],
                                   .foot = obstacle,
                                   .text_width = 186}
                             .draw([=](const Touch&) { show_options(store, is_open); }));
    engine::make_shape(place_for(state_x, 48, state_width, state_height),
                       {.fill = is_open ? look::success : look::hairline, .radius = state_height / 2});
    text("store_state", state_x, 48, state_width - 16, 24, _Word(is_open ? "Open" : "Closed"), look::strong,
         is_open ? look::white : look::muted, engine::Align::center);
}

static void add_note() {
    if (stores.is_stale()) return;
    // This only reserves the room below the stores; draw_note() fills it, through on_row.
    _Insert_Row(stores.table, 0, note_height() + picture_height + 3 * around_note, true, "note");
}

static void load() { stores.fill(sql::own_stores, {{"UserID", UserID}}, Records_List_Business_List2); }

// ---- the screen

constexpr double ways_y = page_top + look::touch_size / 2, list_top = ways_y + look::touch_size / 2 + 12;

// The ways on are there at once, whatever the list waits for.
static void create_ways() {
    // The inner function keeps its own copy of the pointer, since it is called long after go_to
    // has returned.
    const auto go_to = [](const char* screen) { return [screen](const Touch&) { _Goto(screen); }; };
    // The first way is this screen itself. It has no handler, and chip() learns from `!way.on_tap`
    // which one that is.
    const struct {
        const char* name;
        std::string caption;
        TouchHandler on_tap;
    } ways[] = {{"way_businesses", _Word("Businesses [stores]"), {}},
                {"way_orders", _Word("Orders"), go_to(screens::order_counters)},
                {"way_rejected_orders", _Word("Rejected Orders"), go_to(screens::rejected_orders)}};
    // Each gets as much of the line as its caption needs.
    constexpr double beside_caption = 20;
    const auto need = [](const std::string& caption) {
        return engine::measure_text(caption, look::strong).width + beside_caption;
    };
    double all = 0, left = look::margin;
    for (const auto& way : ways) all += need(way.caption);
    for (const auto& way : ways) {
        // The line without its two gaps is shared in proportion to need. Needs of 100, 60 and 140
        // on a free width of 330 give 110, 66 and 154, so the chips fill the line exactly,
        // whatever the language.
        const double width = need(way.caption) / all * (look::inner_width - 2 * look::gap);
        chip(way.name, left + width / 2, ways_y, width, way.caption, !way.on_tap, way.on_tap);
        left += width + look::gap;
    }
}

static void create() {
    band_title(_Word("Ordering System"));
    create_ways();
    stores.create({.name = "stores",
                   .load = load,
                   .draw_row = table_stores_onRowRender,
                   .row_height = StoreCard::row_height,
                   .on_row = [](const RowEvent&) { draw_note(); },
                   .nothing = _Word("You have no added any businesses yet"),
                   .add_foot = add_note},
                  list_top, look::height - look::tabbar_height);
    // Comes after stores.create(), because it takes the table of that list.
    wait_for_update = {stores.table, band_wait("wait_for_update_status")};
    constexpr double between_looks = 10000;  // another phone of the owner may close a store
    screen_timer(between_looks, [] { stores.look_for_news(); });
}

static void form41_Portrait_scene_beforeLoad() {
    Display_Ad_Campaign();
    wait_for_update(is_updating);
    _Create_Floating_Tabbar(0);
    stores.renew();
}

// Going back leads to no other screen from here; it only renews the list.
static void load_again() { stores.renew(); }

static const Screen screen{
    {.number = 41, .create = create, .before_load = form41_Portrait_scene_beforeLoad, .back = load_again}};

}  // namespace app::my_stores_screen
