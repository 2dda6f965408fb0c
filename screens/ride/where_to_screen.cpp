// Where to: the origin on a map with the vehicles near it, and the ways to choose a destination. A ride that
// is under way already goes on instead.
#include "app/platform/runtime.h"
#include "screens/maps/choose_place_screen.h"
#include "screens/maps/kept_places.h"
#include "screens/maps/place_maps.h"
#include "screens/ride/ride.h"
#include "screens/ride/trips.h"
#include "screens/wallet/order_line.h"
#include "where_to_screen.sql.h"

namespace app::where_to_screen {

static Response Check_Current_Ride_Resp{"Check_Current_Ride_Resp"};
static Object map_area, button_home, button_work, img_temporary_gray_ride;
// The origin as the map was last drawn for. Only show_map sets it, so the timer can measure
// against it how far the user has moved since.
static Place shown_origin;  // on the map
static const OfUser origin_of_user{shown_origin};

static Wait wait_for_ride;

static const std::string map_name = "luc_map_static";
constexpr double bar_y = look::height - 72, chips_y = bar_y - 76;

// ---- handlers

static void img_return_to_main_screen_ended_touch() { _Goto(screens::home); }

static void button_select_origination_for_route_onRelease() { choose_place(PlaceFor::ride_origin); }
static void img_bottom_location_bar_ended_touch() { choose_place(PlaceFor::destination); }

// Does in one tap what the destination's own screen would need a search for: the favourite is
// written as the destination first, then the prices are opened. show_places hides the button of a
// favourite without an address, so that no empty place is kept here.
static void go_to(Favourite which) {
    keep_place(destination_file, favourite_place(which));
    _Goto(screens::load_prices);
}
static void Home_Selected() { go_to(Favourite::home); }
static void Work_Selected() { go_to(Favourite::work); }

// ---- a ride that is under way

static void show_cover(bool shown) {
    _Visible(img_temporary_gray_ride, shown);
    wait_for_ride(shown);
}

// Three ways out. A store's order that has no delivery yet opens as an order, with the cover still
// up, so that this screen doesn't flash by. Where no ride is found, the cover goes and the user
// can choose a destination. Otherwise the trip is opened.
static void Current_Ride_Received(double id, bool is_store_order) {
    if (Check_Current_Ride_Resp.none() && is_store_order) return show_order(id, {}, screens::active_orders);
    show_cover(false);
    if (Check_Current_Ride_Resp.none()) return;
    // The trips take the answer before the screen opens: it is newer than what they were told
    // earlier, and an older state must not replace it.
    take_trip(Check_Current_Ride_Resp.DB_REC);
    open_trip(trip_of(Check_Current_Ride_Resp.DB_REC));
}

// Each attempt puts the cover up again, and a retry goes through here with the same id and kind.
// The answer is dropped once the user has left, or it would pull him away from where he is now.
static void look_for_ride(double id, bool is_store_order) {
    show_cover(true);
    // FID carries the id either way; the statement decides whether it is matched as an order's or
    // as a ride's.
    _DB_Retrieve_Light(_Server_URL, is_store_order ? sql::delivery_of_order : sql::current_ride,
                       {{"UID", UserID}, {"FID", id}}, Check_Current_Ride_Resp,
                       unless_left([=] { Current_Ride_Received(id, is_store_order); }), [=] {
                           network_error([=] { look_for_ride(id, is_store_order); },
                                         {.on_left = img_return_to_main_screen_ended_touch});
                       });
}

// ---- the map

static void show_cars() {
    // Without a position there is nothing to search around, so no request is sent.
    if (!shown_origin.has_position()) return;
    Get_Multiple_CarsNearby("", shown_origin.lat(), shown_origin.lon(), 2000, map_name, screens::where_to);
}

static void show_map() {
    const Inside inside(map_area);
    // Must come before show_cars and show_destination, which work from shown_origin. The ride gets
    // the same place, so that what is ordered starts where the map shows it.
    ride.origin = shown_origin = ride_origin();
    show_cars();
    show_destination(map_name, shown_origin, 0, look::height);
}

// A chosen origin shows its short address. One that follows the device shows no address, only that
// it is the current location, or the placeholder while no position is known.
static void show_address() {
    const std::string here = position_is_known() ? _Word("Your current location") : _Word(no_address_yet);
    _Text("label_select_origination_for_route_address",
          origin_was_chosen() ? short_address(ride_origin()) : here);
}

// An origin that nobody has chosen follows the device.
static void timercode_get_multiple_cars_nearby_timer_listener() {
    // Twenty metres. A step of 15 only renews the cars; one of 25 draws the map anew. Since the
    // distance is taken from the last drawn origin and not from the last tick, slow movement adds
    // up: three steps of 8 metres in one direction make 24, and the map follows.
    constexpr double noticeable_km = 0.02;
    const Place origin = ride_origin();
    const double moved = _Geo_Distance(origin.lat(), origin.lon(), shown_origin.lat(), shown_origin.lon());
    moved > noticeable_km ? show_map() : show_cars();
    show_address();
}

// ---- the screen

static Object place_button(const std::string& name, const char* caption, TouchHandler on_tap) {
    const Object box = card(name, look::center, chips_y, 212, 60, on_tap);
    const Inside inside(box);
    // The caption is the dictionary's key and also part of the picture's name: "Home Place" needs
    // "Map_Icons/Home Place_icon.png". Whoever changes the one must change the other.
    picture(name + "_icon", 36, 30, 36, 36, std::string("Map_Icons/") + caption + "_icon.png");
    text(name + "_title", 64, 30, 140, 24, _Word(caption), look::strong, look::ink);
    return box;
}

static void show_places() {
    const bool has_home = !favourite_place(Favourite::home).address.empty(),
               has_work = !favourite_place(Favourite::work).address.empty();
    // Centres of the two buttons: 106 is half of their width of 212, so their outer edges keep the
    // margin on both sides. Work moves to the left place when there is no home, so that no gap is
    // left.
    constexpr double left = look::margin + 106, right = look::width - left;
    _Visible(button_home, has_home);
    _Visible(button_work, has_work);
    _X(button_home, left);
    _X(button_work, has_home ? right : left);
}

static void create_origin_card() {
    constexpr double left = 84, width = look::width - left - look::margin;
    create_place_card("select_origination_for_route", left + width / 2, 52, width,
                      _Word("Change Current Address"), button_select_origination_for_route_onRelease);
}

static void create() {
    map_area = engine::make_group({_scene_globalScene, 0, 0, look::width, look::height, 0, 0});
    button_home = place_button("Home_Button", "Home Place", Home_Selected);
    button_work = place_button("Work_Button", "Work Place", Work_Selected);
    picture("bottom_location_bar", look::center, bar_y, 456, 72, "Map_Icons/Botton_Location_Bar.png",
            img_bottom_location_bar_ended_touch);
    text("where_to_go", 88, bar_y, 340, 28, _Word("Where are you going ?"), look::heading, look::ink);
    // Created after the map, the buttons and the bar, so that it lies over them while a ride is
    // looked for.
    img_temporary_gray_ride = cover(_scene_globalScene, look::page);
    wait_for_ride = {{}, wait_picture("wait_to_load_map2", look::center, look::height / 2)};
    create_origin_card();  // can be used above the cover, as the way back
    map_back("return_to_main_screen", img_return_to_main_screen_ended_touch);
    screen_timer(3000, timercode_get_multiple_cars_nearby_timer_listener);
}

// Runs at each visit, as the origin, the favourites and the ride to follow may have changed since
// the last one. For a store's order the ride is emptied after show_map, so the origin that it has
// just received goes too, while the map keeps its own.
static void form6_Portrait_scene_beforeLoad() {
    show_address();
    show_places();
    show_map();
    // Both are read and reset in one step: they hold for this visit alone, and the next one starts
    // as an ordinary request.
    const bool is_store_order = std::exchange(_Forced_Rebuild_Restaurant_Order_Customer_Side, false);
    const double id = std::exchange(_Forced_Rebuild_Order, 0);
    // Following a store's order is no request for a ride. One that the user begins here all the same is his
    // own.
    if (is_store_order) ride = {};
    for (const char* part :
         {"img_select_origination_for_route", "img_bottom_location_bar", "label_where_to_go"})
        _Visible(part, !is_store_order);
    // Takes away a cover that an earlier visit may have left up. With an id, look_for_ride puts it
    // back at once; 0 means that there is nothing to follow.
    show_cover(false);
    if (id != 0) look_for_ride(id, is_store_order);
}

static const Screen screen{{.number = 6,
                            .create = create,
                            .before_load = form6_Portrait_scene_beforeLoad,
                            .back = img_return_to_main_screen_ended_touch}};

}  // namespace app::where_to_screen
