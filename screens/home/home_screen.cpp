// Home: rides, and the portal to the stores near the current address. Almost every flow returns here.
#include "screens/home/home_screen.h"

#include <cmath>
#include <map>

#include "app/platform/runtime.h"
#include "app/values/at_start.h"
#include "engine/clock.h"
#include "engine/window.h"
#include "screens/friends/panic.h"
#include "screens/home/add_favourite_screen.h"
#include "screens/home/portal.h"
#include "screens/maps/choose_place_screen.h"
#include "screens/ride/ride.h"
#include "screens/store/cart.h"
#include "screens/store/store_card.h"
#include "screens/store/store_item.h"
#include "screens/store/store_order.h"

namespace app {

// Runs the home page as three lists, one per portal level, of which one shows at a time. The
// globals _Nivel_ECommerce, _Business_Type, _Business_Main_Category and
// _Business_Secondary_Category say where the user is; handlers set them and call show_portal,
// which picks the list, forgets rows of another selection and loads what is missing or too old.
// Special rows, such as the ride card or a heading, carry their kind as first value and are drawn
// by table_services_onRowRender. A timer looks for news meanwhile, and a cleared isLoaded makes
// the next show_portal load again.
Object table_services;

void draw_state_of_business(bool open, double x, double y) {
    const engine::Color color = open ? look::success : look::muted;
    text("business_state", x, y, 90, 20, open ? _Word("Open") : _Word("Closed"), {"", true, 13}, color,
         engine::Align::right);
}

namespace home_screen {

using engine::Align;
constexpr double list_top = 108, list_bottom = look::height - look::tabbar_height, ride_row_height = 264,
                 types_in_line = 4, line_of_types = 96, map_width = look::inner_width - 16, map_height = 128;
// Levels of the portal.
constexpr double top_level = 0, list_level = 1, business_level = 2;

// Each level of the portal has a list of its own, so that a step back finds the one before as it was left.
struct Level {
    ServerList list;
    // Holds what selection() gave when the rows were asked for; show_portal compares the two to
    // see whether the rows still fit.
    std::string shows;     // the type, category or business that its rows belong to
    double loaded_at = 0;  // by engine::lasting_ms(); 0: it has to be
    // The address at the time of loading, from which needs_loading measures how far the user has
    // moved.
    portal::Address loaded_for;
};
static Level top, stores, store;

static Object img_panic_notice;
// The address the map was last drawn for; renew_map compares it with the current one, and the
// marker is placed by it.
static portal::Address on_map;
static Object ride_row;  // nothing while it is scrolled away

static Level& level_in_use() {
    return _Nivel_ECommerce == top_level ? top : _Nivel_ECommerce == list_level ? stores : store;
}

static std::string selection();
static void load(Level&);
static void show_portal();

// ---- handlers

static void open_address_picker() { choose_place(PlaceFor::user); }
static void request(Ride::Kind kind) {
    if (needs_account(_Word("Please sign in to request a ride or a delivery."))) return;
    // Replaces the whole ride, so nothing entered for an earlier one remains. It happens after the
    // account check, so a refused request leaves the ride alone.
    ride = {.kind = kind};
    _Goto(screens::active_rides);
}
static void request_ride() { request(Ride::Kind::ride); }
static void request_delivery() { request(Ride::Kind::package); }
static void open_search() { _Goto(screens::search); }
static void open_games() {
    if (!needs_account(_Word("Please sign in to play and to collect coins."))) _Goto(screens::games);
}

static void open_type(const std::string& type) {
    _Nivel_ECommerce = list_level;
    // Without this, choosing the same type again within five minutes would show the rows already
    // loaded.
    stores.loaded_at = 0;  // a new choice shows what is open now
    _Business_Type = type;
    _Business_Main_Category = "";
    show_portal();
}

static void open_category(const std::string& category) {
    // Touching the chosen category again takes the choice back.
    _Business_Main_Category = category == _Business_Main_Category ? "" : category;
    // Recorded here so that the next show_portal sees no change of selection; otherwise it would
    // drop the categories and the rows.
    stores.shows = selection();
    _Reload_Rows(stores.list.table);  // shows at once what was chosen
    load(stores);
}

static void open_business(const Row& business) {
    portal::choose_business(business);
    // Leaves before the level and the selection change, so the portal is still at the same list
    // when the user comes back.
    if (business.is("ONLY_ADVERTISEMENT")) return _Goto(screens::advertisement);
    _Nivel_ECommerce = business_level;
    store.loaded_at = 0;
    // _Business_Type stays as it is: the back arrow uses it to tell whether the user came through
    // a list of stores.
    _Business_Secondary_Category = chosen_store.id;
    show_portal();
}

static void open_item(const Row& item) {
    portal::choose_item(item);
    _Goto(screens::item);
}

static void button_left_arrow_onRelease() {
    // From a store reached through type "food" the step leads to that list. A store opened from
    // the top level or by Load_Display_Automatically has an empty type, and the step leads to the
    // top.
    const bool came_from_list = _Nivel_ECommerce == business_level && !_Business_Type.empty();
    _Nivel_ECommerce = came_from_list ? list_level : top_level;
    _Business_Secondary_Category = "";
    if (!came_from_list) _Business_Type = _Business_Main_Category = "";
    show_portal();
}

static void Exit_Confirmation() { engine::quit(); }

static void back() {
    // Inside the portal, back means one level up; the question about leaving the app comes at the
    // top level.
    if (_Nivel_ECommerce > top_level) return button_left_arrow_onRelease();
    ask(_Word("Do you want to exit the application?"),
        {.yes = _Word("Yes"), .on_yes = Exit_Confirmation, .no = _Word("No")});
}

static void begin_at_top() {
    if (_Nivel_ECommerce > top_level) reset_portal();  // out of the store
    _Scroll_Display("top", 300, table_services);
}

// ---- rows; what the server hasn't told has a first value that names its kind

static void show_cars() {
    // The map is a row of the top list, so at other levels there is nothing to put cars on.
    // renew_map relies on this check.
    if (_Nivel_ECommerce != top_level) return;
    const portal::Address here = portal::current_address();
    constexpr double radius_of_map = 1000;
    Get_Multiple_CarsNearby("", here.lat, here.lon, radius_of_map, "home_map", screens::home);
}

static void draw_map() {
    const Inside row(ride_row);
    // Set before the map is created, since the ready handler below reads it for the marker. This
    // function runs both when the row is drawn and when renew_map finds that the user has moved.
    on_map = portal::current_address();
    _Create_Map2({.name = "home_map",
                  .x = look::center,
                  .y = 80,
                  .width = map_width,
                  .height = map_height,
                  .latitude = on_map.lat,
                  .longitude = on_map.lon,
                  .level = 15,
                  .on_touch = request_ride,
                  .on_ready = [] {
                      // Without a known address there is no marker, but the cars are still asked
                      // for.
                      if (portal::knows_address())
                          _Create_Map_Rectangle("home_map", "me", on_map.lat, on_map.lon, 24, 24,
                                                "Portal/me.png");
                      show_cars();
                  }});
}

static void draw_ride_row() {
    // The two buttons, each `half` wide, are set 4 off the middle, which leaves 8 between them and
    // 16 at either side of the card.
    constexpr double half = (look::inner_width - 40) / 2;
    // Kept so that renew_map can draw the map again in this row later.
    ride_row = _scene_globalScene;
    card("ride_card", look::center, ride_row_height / 2, look::inner_width, ride_row_height - 16,
         request_ride);
    engine::make_shape({ride_row, look::center, 80, map_width, map_height}, {.fill = look::page});
    draw_map();
    text("ride_question", look::margin + 16, 168, half * 2, 28, _Word("Where are you going?"), look::heading,
         look::ink);
    button("start_ride", look::center - half / 2 - 4, 220, half, _Word("Ride"), request_ride);
    button("start_delivery", look::center + half / 2 + 4, 220, half, _Word("Delivery [send a package]"),
           request_delivery, ButtonRole::outlined);
}

// types_in_line is a double, so this is no integer division: 9 types give 9 / 4 = 2.25, rounded up
// to 3 lines.
static double lines_of_types() { return std::ceil(portal::types.RECORDCOUNT / types_in_line); }

static void draw_types_row() {
    const Record& types = portal::types;
    constexpr double gap = 12;
    // Spreads the types evenly instead of filling lines of four: 5 types need 2 lines, so there
    // are 3 columns, and the lines hold 3 and 2. begin_top adds this row only when there are
    // types, which keeps the divisor above zero.
    const int count = types.RECORDCOUNT, columns = int(std::ceil(count / lines_of_types()));
    const double width = (look::inner_width - (columns - 1) * gap) / columns;
    for (const Row type : types) {
        const std::string code = type["BUSINESS_CODE"];
        const int i = int(type.number()) - 1;
        const double x = look::margin + width / 2 + i % columns * (width + gap),
                     y = 50 + i / columns * line_of_types;
        const Object tile = card("type_" + code, x, y, width, 84, [code] { open_type(code); });
        const Inside inside(tile);
        picture("type_icon_" + code, width / 2, 32, 36, 36,
                resource_or("Portal/" + code + ".png", "Portal/type.png"));
        text("type_name_" + code, width / 2, 65, width - 12, 32, type["BUSINESS_TYPE"], look::strong,
             look::ink, Align::center);
    }
}

static void draw_categories_row() {
    const Object row =
        engine::make_scroll({_scene_globalScene, 0, 0, look::width, 60, 0, 0}, false, true, {0, 60});
    const Inside inside(row);
    double x = look::margin, chosen = 0;
    for (const Row category : portal::categories) {
        // The code is in lower case for the comparison and for open_category, so
        // _Business_Main_Category must be in lower case to match.
        const std::string code = _Lcase(category["BUSINESS_CATEGORY_CODE"]),
                          name = category["BUSINESS_CATEGORY"];
        const double width = engine::measure_text(name, look::strong).width + 32;
        chip("category_" + code, x + width / 2, 30, width, name, code == _Business_Main_Category,
             [code] { open_category(code); });
        if (code == _Business_Main_Category) chosen = x + width / 2;
        x += width + look::gap;
    }
    // The loop leaves one gap too many after the last chip; it is replaced by the margin.
    engine::set_scroll_content(row, {x - look::gap + look::margin, 60});
    engine::scroll_to(row, {chosen - look::center, 0});  // in sight, to be taken back
}

static void draw_business_row(const Row& business) {
    const StoreCard card{.of = StoreCard::Of::business,
                         .id = business["ID"],
                         .name = business["BUSINESS_NAME"],
                         .note = business["DESCRIPTION"],
                         .foot = portal::knows_address() ? distance_to_read(_Val(business["MTS"])) : "",
                         .text_width = 216};
    const Inside inside(card.draw([business] { open_business(business); }));
    // A business that only advertises takes no part in open and closed.
    if (!business.is("ONLY_ADVERTISEMENT"))
        draw_state_of_business(business.is("CURRENT_STATE"), look::inner_width - 16, 28);
}

static bool shown_as_open = false;  // the store, at the head of its page

static void draw_banner_row() {
    const Row& business = portal::business;
    const std::string id = business["ID"];
    const Object banner = picture("store_background", look::center, 128, look::inner_width, 240,
                                  "Portal/banner.png", {}, look::card_radius);
    show_remote_picture(banner, "business_main_banner__" + id + ".jpg", business_banner_key(id));
    text("store_address", look::margin, 264, 330, 20, _Pick_Value_C(business["PLACE"], 3, "|"), look::caption,
         look::muted);
    // Reads the remembered state and not the record; tell_state changes it and has this row drawn
    // again.
    draw_state_of_business(shown_as_open, look::width - look::margin, 264);
}

static void draw_item_row(const Row& item) {
    const std::string id = item["ID"];
    const StoreCard card{.id = id,
                         .name = portal::item_title(item),
                         .note = portal::item_description(item),
                         .foot = _Currency_Format(price_of(item["PRICE_WITHOUT_TAX"]))};
    const Inside inside(card.draw([item] { open_item(item); }));
    const bool liked = item.is("LIKED");
    // Passes on the state as it was drawn, so the call knows which way to change it.
    icon("like_" + id, look::inner_width - 28, 48, 28, liked ? "Portal/liked.png" : "Portal/like.png",
         [id, liked] { change_favourites(id, liked); });
}

static void draw_games_row() {
    const Object box = card("games_card", look::center, 46, look::inner_width, 80, open_games);
    const Inside inside(box);
    picture("games_coin", 52, 40, 48, 48, "Portal/coins.png");
    text("games_title", 104, 28, 300, 24, _Word("Play and collect coins"), look::strong, look::ink);
    text("games_note", 104, 54, 300, 32, _Word("Two games, a new chance every day"), look::caption,
         look::muted);
}

// A kind not named here, such as "end", draws nothing and just takes up its height.
static void table_services_onRowRender(const RowEvent& event) {
    const std::string kind = event.data[1];
    if (kind == "ride") return draw_ride_row();
    if (kind == "types") return draw_types_row();
    if (kind == "categories") return draw_categories_row();
    if (kind == "heading") return (void)heading("portal_heading", 24, event.data[2]);
    if (kind == "banner") return draw_banner_row();
    if (kind == "games") return draw_games_row();
}

// ---- the levels

template <class... Values>
static void add_row(const ServerList& list, double height, const Values&... values) {
    // The values reach table_services_onRowRender as event.data from 1 on, so the kind has to come
    // first.
    _Insert_Row(list.table, 0, height, true, values...);
}

// The cart button floats over the lower end of the list; this empty row lets the last card scroll
// clear of it.
static void leave_room_for_cart(const ServerList& list) { add_row(list, 84, "end"); }

static void begin_top() {
    add_row(top.list, ride_row_height + 4, "ride");  // nobody waits for the stores to call a car
    // Without types the headings are left out too, and the ride card stands alone above the
    // businesses.
    if (portal::types.RECORDCOUNT == 0) return;
    add_row(top.list, 44, "heading", _Word("Stores"));
    add_row(top.list, lines_of_types() * line_of_types + 8, "types");
    add_row(top.list, 44, "heading",
            portal::knows_address() ? _Word("Near you") : _Word("We don't know yet where you are"));
}
static void end_top() {
    add_row(top.list, 96, "games");
    leave_room_for_cart(top.list);
}
static void load_top() { portal::load_top(top.list); }

static void begin_stores() {
    if (portal::categories.RECORDCOUNT > 0) add_row(stores.list, 60, "categories");
}
static void load_stores() { portal::load_businesses(stores.list, _Business_Type, _Business_Main_Category); }

static void open_requested_item() {
    if (!_Automatic_Instructions_Click_Product) return;
    // Cleared before the search, so a request counts once, even when the item is not in the list.
    _Automatic_Instructions_Click_Product = false;
    for (const Row item : store.list.record)
        if (item["ID"] == _Automatic_Instructions_Click_Product_Id) return open_item(item);
}

static void begin_store() {
    if (portal::business.exists()) add_row(store.list, 284, "banner");
}

static void add_items() {
    std::string group;
    for (const Row item : store.list.record) {
        const std::string own_group = item["BUSINESS_ITEM_GROUP"];
        // A heading comes wherever the group differs from the row before: "", "Drinks", "Drinks",
        // "Food" give headings above the second and fourth items. Items of one group must be
        // adjacent, or its heading repeats; leading items without a group get none.
        if (own_group != group) add_row(store.list, 48, "heading", own_group);
        group = own_group;
        store.list.add_row(item);
    }
    open_requested_item();
}

// Loads the list again if it says "open" where the store's page has said "closed", or the other way round.
static void renew_if_it_tells_otherwise(Level& level) {
    // Only marks the level as due; the loading waits until show_portal or the timer looks at that
    // level.
    for (const Row listed : level.list.record)
        if (listed["ID"] == store.shows && listed.is("CURRENT_STATE") != shown_as_open) level.loaded_at = 0;
}

static void tell_state(bool is_open) {
    // The exchange returns the former state, so the rows are drawn again only when the state has
    // changed.
    if (std::exchange(shown_as_open, is_open) != is_open) _Reload_Rows(store.list.table);
    renew_if_it_tells_otherwise(top);
    renew_if_it_tells_otherwise(stores);
}

// A search result, a favourite or an advertisement may lead to a business without a page in the portal.
static void know_business(bool is_found) {
    if (!is_found) return tell_state(false);
    if (portal::business.is("ONLY_ADVERTISEMENT")) {
        // Takes the portal out of this store first, so that returning from the advertisement does
        // not lead back into a page without items.
        reset_portal();
        if (!visit_is_over()) open_business(portal::business);
        // When the app is still at home after this, the portal has to be drawn for the reset
        // selection.
        if (_a == screens::home) show_portal();
        return;
    }
    tell_state(portal::business.is("CURRENT_STATE"));
    portal::choose_business(portal::business);
    _Text("label_page_title", chosen_store.name);
    // Replaces the text set by load_store, now that the business is known to exist: an empty list
    // then means no items.
    store.list.nothing = _Word("This business has not added any items yet.");
}

static void load_store() {
    // Holds until know_business finds the business, so one that is not found shows this text.
    store.list.nothing = _Word("This business is not available right now.");
    portal::load_business(store.list, _Business_Secondary_Category, know_business, add_items);
}

static std::string name_of_type() {
    for (const Row type : portal::types)
        if (type["BUSINESS_CODE"] == _Business_Type) return type["BUSINESS_TYPE"];
    // Reached when the type is empty or not among the loaded types.
    return _Word("Stores");
}

static double km_from_here(const portal::Address& place) {
    const portal::Address here = portal::current_address();
    return _Geo_Distance(here.lat, here.lon, place.lat, place.lon);
}

// What is open and near changes while somebody looks at it, and while the app is away. Most of all he wants
// to know when the store opens whose page he is on.
static bool needs_loading(const Level& level) {
    constexpr double a_minute = 60'000, near_km = 1;
    // A store's page counts as fresh for one minute, the other two levels for five.
    const double fresh_ms = (&level == &store ? 1 : 5) * a_minute;
    if (level.loaded_at == 0 || engine::lasting_ms() - level.loaded_at > fresh_ms) return true;
    // Moving more than 1 km matters to the top list alone, and only while it is scrolled to its
    // start, so rows do not change under somebody who is further down.
    const bool is_at_top = &level == &top && engine::scroll_position(top.list.table).y <= 0;
    return is_at_top && km_from_here(level.loaded_for) > near_km;
}

static void loads(Level& level) {
    // The time is taken at the request, not at the answer, so a slow answer does not cause a new
    // request at every look of the timer.
    level.loaded_at = engine::lasting_ms();
    level.loaded_for = portal::current_address();
}

static void load(Level& level) {
    loads(level);
    level.list.renew();
}

// Keeps the user in the middle of the map, and the cars where they are.
static void renew_map() {
    constexpr double seen_km = 0.05;
    // A move of more than 50 metres draws the map anew. While the ride row is scrolled away there
    // is no place to draw it in, so only the cars are asked for.
    const bool has_moved = ride_row && km_from_here(on_map) > seen_km;
    has_moved ? draw_map() : show_cars();
}

// Nobody has asked for this, so it must not take the list away from a user without a network.
static void look_around() {
    renew_map();
    Level& level = level_in_use();
    // The level is marked as loaded only if look_for_news returns true; otherwise the next look
    // tries again.
    if (needs_loading(level) && level.list.look_for_news()) loads(level);
}

static std::string selection() {
    if (_Nivel_ECommerce == top_level) return "";
    // Type "food" without a category gives "food.", with "pizza" it gives "food.pizza". The top
    // level has a single selection, the empty one, so its rows are not forgotten for a change of
    // choice.
    return _Nivel_ECommerce == list_level ? _Business_Type + "." + _Business_Main_Category
                                          : _Business_Secondary_Category;
}

static void show_head() {
    const bool is_top = _Nivel_ECommerce == top_level;
    _Visible("img_address_bar", is_top);
    _Visible("label_address_*", is_top);
    _Visible("img_address_pin", is_top);
    _Visible("img_left_arrow", !is_top);
    _Visible("label_page_title", !is_top);
    _Text("label_page_title", _Nivel_ECommerce == list_level ? name_of_type() : chosen_store.name);
}

static void show_portal() {
    // Some screens clear only the selection.
    if ((_Business_Type + _Business_Main_Category + _Business_Secondary_Category).empty())
        _Nivel_ECommerce = top_level;
    // A cleared isLoaded makes all three levels due, also the hidden ones, which load when they
    // are next shown. The exchange sets it again, so this happens once.
    if (!std::exchange(isLoaded, true)) top.loaded_at = stores.loaded_at = store.loaded_at = 0;
    Level& level = level_in_use();
    for (Level* other : {&top, &stores, &store}) other->list.show(other == &level);
    // Other screens reach the list through this global, so it has to follow the level.
    table_services = level.list.table;
    show_head();
    // Stores the new selection and compares the former one with it. On a difference the old rows
    // and the categories or business above them go at once, so they don't show under the new
    // title.
    if (std::exchange(level.shows, selection()) != selection()) {
        if (&level == &stores) portal::categories = {};
        if (&level == &store) portal::business = {};
        level.list.forget();
        level.loaded_at = 0;
    }
    // Either loads the level or, when its rows are good enough, just brings the map and the cars
    // up to date.
    needs_loading(level) || level.list.is_stale() ? load(level) : renew_map();
}

// ---- the cart button

static void create_basket() {
    const double y = look::height - look::tabbar_height - 48;
    button("basket", look::center, y, look::inner_width, "", [] { _Goto(screens::cart); });
}

// ---- the panic alert of the user

static void create_panic_notice() {
    img_panic_notice =
        card("panic_notice", look::center, list_top + 32, look::inner_width, 64, ask_to_end_alert);
    img_panic_notice.set_color(look::danger);
    const Inside inside(img_panic_notice);
    text("panic_notice", 20, 22, 380, 24, "", look::strong, look::white);
    text("panic_notice_hint", 20, 44, 380, 20, "", look::caption, look::white);
}

// The list makes room for the notice.
static void show_panic_notice() {
    const PanicNotice notice = panic_notice();
    _Text("label_panic_notice", notice.title);
    _Text("label_panic_notice_hint", notice.hint);
    _Visible(img_panic_notice, Panic_Activated);
    // All three lists are resized, as the user may change level while the notice shows. The notice
    // is 64 high, and 72 leaves a gap of 8 below it.
    for (Level* level : {&top, &stores, &store})
        level->list.resize(list_top + (Panic_Activated ? 72 : 0), list_bottom);
}

// ---- the screen

static void create_lists() {
    const auto on_row = table_services_onRowRender;
    const std::string none_near = _Word("There are no businesses near this address yet."),
                      none_of_kind = _Word("There are no businesses of this kind near this address yet.");
    top.list.create({.name = "services",
                     .load = load_top,
                     .draw_row = draw_business_row,
                     .row_height = StoreCard::row_height,
                     .on_row = on_row,
                     .nothing = none_near,
                     .add_head = begin_top,
                     .add_foot = end_top},
                    list_top, list_bottom);
    stores.list.create({.name = "stores",
                        .load = load_stores,
                        .draw_row = draw_business_row,
                        .row_height = StoreCard::row_height,
                        .on_row = on_row,
                        .nothing = none_of_kind,
                        .add_head = begin_stores,
                        .add_foot = [] { leave_room_for_cart(stores.list); }},
                       list_top, list_bottom);
    // Has no text for an empty list here, because load_store and know_business set it for each
    // load.
    store.list.create({.name = "store",
                       .load = load_store,
                       .draw_row = draw_item_row,
                       .row_height = StoreCard::row_height,
                       .on_row = on_row,
                       .add_head = begin_store,
                       .add_foot = [] { leave_room_for_cart(store.list); }},
                      list_top, list_bottom);
    // The new lists are empty, so the first show_portal has to load.
    isLoaded = false;
}

static void create() {
    constexpr double bar_width = look::inner_width - 60;
    card("address_bar", look::margin + bar_width / 2, 52, bar_width, 56, open_address_picker);
    picture("address_pin", look::margin + 28, 52, 28, 28, "Portal/pin.png");
    text("address_title", look::margin + 54, 40, bar_width - 70, 18, _Word("Your address"), look::caption,
         look::muted);
    text("address_text", look::margin + 54, 62, bar_width - 70, 28, "", look::strong, look::ink);

    light_head("left_arrow", "", button_left_arrow_onRelease);
    _Width("label_page_title", 300);  // beside the search
    icon("search", look::width - look::margin - 26, 52, 52, "Portal/search.png", open_search);

    create_lists();
    create_basket();
    create_panic_notice();
    constexpr double between_looks = 10000;
    // Looks every ten seconds, but asks for rows only when needs_loading says so; the cars are
    // asked for at each look while the top level shows.
    screen_timer(between_looks, look_around);
    on_panic_change(show_panic_notice);
    on_open_portal(Load_Display_Automatically);
}

static void greet_user() {
    tell_new_release();
    if (!_Registration_Just_Completed) return;
    // Cleared before the message, so the welcome appears once.
    _Registration_Just_Completed = false;
    const std::string first_name = _Pick_Value_C(_User_Full_Name, 1, " ");
    _Msgbox(
        first_name.empty() ? _Word("Welcome!") : _Word("Welcome, {name}!", {{"name", first_name}}),
        _Word(
            "Your account is ready. Request a ride, order from the stores near you, or invite your friends."),
        {}, _Word("Let's go"));
}

// Another address has other businesses near it.
static void show_address() {
    const std::string address = portal::current_address().text;
    // The label itself remembers the last address; an unchanged one keeps the loaded rows.
    if (address == _Get_Text("label_address_text").text()) return;
    _Text("label_address_text", address);
    isLoaded = false;
}

static void form4_Portrait_scene_beforeLoad() {
    // Comes before show_portal, which acts on the isLoaded that a new address clears.
    show_address();
    show_panic_notice();
    show_portal();
    Set_Basket_Visible();
    _Create_Floating_Tabbar(1);
}

static const Screen screen{{.number = 4,
                            .create = create,
                            .before_load = form4_Portrait_scene_beforeLoad,
                            .active = greet_user,
                            .back = back,
                            .again = begin_at_top}};

}  // namespace home_screen

void Set_Basket_Visible() {
    const double count = items_in_cart();
    _Text("button_basket", _Word("View cart") + "  ·  " + _Str(count));
    _Visible("button_basket", count > 0);
    _To_Front("button_basket");
}

static void show_basket_anew() {
    // On another screen nothing is needed, since loading home sets the button anyway.
    if (_a == screens::home) Set_Basket_Visible();
}
static const AtStart hears_of_orders{[] { on_cart_ordered(show_basket_anew); }};

void renew_portal() {
    isLoaded = false;
    // Away from home the cleared flag is enough: the next show_portal loads.
    if (_a == screens::home && !user_has_left()) whatever_shows(home_screen::show_portal);
}

void Load_Display_Automatically(double level, const std::string& category, const std::string& business) {
    _Nivel_ECommerce = level;
    // The empty type makes the back arrow lead from the store to the top level. If category and
    // business are empty too, show_portal goes to the top whatever `level` says.
    _Business_Type = "";
    _Business_Main_Category = category;
    _Business_Secondary_Category = business;
    isLoaded = false;
    // Comes last, because the home screen reads the selection as it loads.
    _Goto(screens::home);
}

}  // namespace app
