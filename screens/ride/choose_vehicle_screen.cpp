// The choice of a vehicle: both places on their maps, and what each type that serves the way costs now. A
// touch on a row goes on with it.
#include <algorithm>

#include "app/platform/runtime.h"
#include "screens/maps/choose_place_screen.h"
#include "screens/maps/kept_places.h"
#include "screens/maps/place_maps.h"
#include "screens/ride/fares.h"
#include "screens/ride/prices.h"
#include "screens/ride/ride.h"
#include "screens/wallet/cards.h"
#include "screens/wallet/wallet.h"

namespace app::choose_vehicle_screen {

// payment and label_own_driver share one place at payment_y; show_payment shows exactly one of
// them.
static Object maps, table_vehicle_types, payment, label_own_driver;
// The rows keep only an index into this list, and both row handlers look their type up by it.
// Whoever replaces the list has to rebuild the rows as well, as _Display_Vehicle_Types does.
static Array<VehicleType> offered;
static const OfUser offers_to_user{offered};
static Wait wait_for_price;

// Both count from the middle of the payment strip, which is 64 high: 44 leaves 12 free between the
// maps and the strip, 40 leaves 8 between the strip and the list.
constexpr double payment_y = places_bottom + 44, list_top = payment_y + 40;

// ---- handlers

static void img_back_to_select_target2_ended_touch() { leave_prices(); }
// The way back for the message about too short a ride: closing it does the same as the back
// button.
static void Go_Back_To_Previous_Screen() { img_back_to_select_target2_ended_touch(); }

// A store delivery goes from the store to its customer, wherever they are.
static bool can_change_places() { return ride.kind != Ride::Kind::store_delivery; }

// The place cards keep their touch handlers for a store delivery too, where show_place hides just
// the caption and the edit picture. This check is what keeps such a touch from changing a place.
static void change_place(PlaceFor which) {
    if (can_change_places()) choose_place(which);
}
static void button_change_orig0_onRelease() { change_place(PlaceFor::ride_origin); }
static void button_change_dest0_onRelease() { change_place(PlaceFor::destination); }

static void button_change_payment_type_onRelease() {
    choose_method([] { _Goto(screens::choose_vehicle); });
}

// data[1] is the index that _Display_Vehicle_Types gave the row. The vehicle has to be set before
// price(ride), and the confirmation is entered only from the callback of agree_to_price.
static void table_vehicle_types_onRowRelease(const RowEvent& event) {
    ride.vehicle = offered[event.data[1].number()];
    price(ride);
    agree_to_price(wait_for_price, screens::choose_vehicle, [] { _Goto(screens::confirm_ride); });
}

// ---- the types of vehicles

constexpr double least_row_height = 92, most_row_height = 116;

// Few types share the room of the list.
static double row_height() {
    // Shares the room among the types within both limits. With 400 of room, 3 types would get 133
    // and are held to 116, 4 get 100 each, and 5 would get 80 but are raised to 92, so that the
    // list is longer than its room. The loop that inserts rows doesn't ask for it when there are
    // no types, so it doesn't divide by zero there.
    return std::clamp((look::height - list_top) / offered.count(), least_row_height, most_row_height);
}

// Runs from `left` to the right margin, so it begins under the texts and leaves the icon's column
// free.
static void hairline(Object parent, double left, double y) {
    engine::make_shape({parent, left, y, look::width - look::margin - left, 1, 0, 0},
                       {.fill = look::hairline});
}

static void table_vehicle_types_onRowRender(const RowEvent& event) {
    const VehicleType type = offered[event.data[1].number()];
    constexpr double left = 116, right = look::width - look::margin, name_y = 22, estimate_y = 60;
    hairline(event.row, left, 0);
    // The contents are laid out for the least height and centred in the row. A row of 116 thus has
    // 12 more above and below them, and the fixed y values hold for each height.
    const Inside row(
        engine::make_group({event.row, 0, row_height() / 2, look::width, least_row_height, 0, 0.5}));
    show_remote_picture(picture("vehicle_icon", 62, least_row_height / 2, 75, 75, ""),
                        "icon_vehicle_type__" + type.id + ".png", type.icon_key());
    const Object name =
        text("vehicle_name", left, name_y, 170, 28, name_with_factor(type), look::heading, look::ink);
    // The seats follow the name, whose width differs by type and language, so the name has to
    // exist before it can be measured.
    const double seats_x = left + engine::text_size(name).width + 3 * look::gap;
    picture("vehicle_seats_icon", seats_x, name_y, 20, 20, "Logos/Passenger_Icon.png");
    text("vehicle_seats", seats_x + 14, name_y, 32, 24, _Str(type.seats), look::body, look::muted);
    text("vehicle_estimate", left, estimate_y, 320, 44, arrival_estimate(type), look::body, look::muted);
    // A store's own driver costs no fare here. Otherwise the fare is worked out for the type of
    // this row, as ride.vehicle may still be an earlier choice.
    if (ride.own_driver == 0)
        text("vehicle_fare", right, name_y, 130, 28, _Currency_Format(fare_of(ride, type).total),
             look::heading, look::ink, engine::Align::right);
}

// The offer is taken first: row_height counts it, and the rows find their types in it by i, which
// starts at 1.
static void _Display_Vehicle_Types() {
    offered = offered_vehicles(ride);
    _Delete_All_Rows(table_vehicle_types);
    for (double i = 1; i <= offered.count(); ++i)
        _Insert_Row(table_vehicle_types, "", row_height(), false, i);
}

// ---- the places

static void show_place(const std::string& name, const Place& place) {
    // Without its caption the address moves up from 40 to 30, so that it doesn't stand below an
    // empty line.
    constexpr double alone_y = 30, below_caption_y = 40;
    _Visible("label_" + name + "_caption", can_change_places());
    _Visible("img_" + name + "_edit", can_change_places());
    _Text("label_" + name + "_address", short_address(place));
    _Y("label_" + name + "_address", can_change_places() ? below_caption_y : alone_y);
}

static void show_places() {
    show_both_places(maps, ride.origin, ride.destination);
    show_place("change_orig0", ride.origin);
    show_place("change_dest0", ride.destination);
}

// ---- the screen

static void show_payment() {
    // own_driver is 0 unless a driver of the store's own brings the order; then his name takes the
    // place of the payment method, and no fare is shown.
    const bool has_fare = ride.own_driver == 0;
    _Visible(payment, has_fare);
    _Visible(label_own_driver, !has_fare);
    _Text(label_own_driver, _Word("Vehicles Online Available") + "\n" +
                                captioned(_Word("Delivery driver"), ride.own_driver_name));
    Display_Selected_Credit_Card_Shopping(Selected_Credit_Card, "img_payment_logo", "label_payment_digits");
}

static void create_payment() {
    // One group for logo, digits and button, so that show_payment can hide them together.
    // Positions inside count from its upper left corner, which makes 32 the middle of its 64.
    payment = engine::make_group({_scene_globalScene, look::center, payment_y, look::width, 64});
    const Inside inside(payment);
    constexpr double y = 32, width = 112;
    // Logo and digits are only there to begin with. show_payment replaces them by the names
    // "img_payment_logo" and "label_payment_digits", so the names given here must keep matching
    // those.
    picture("payment_logo", 62, y, 60, 40, "Logos/Cash.png");
    text("payment_digits", 116, y, 180, 24, ".... 0093", look::strong, look::ink);
    button("change_payment_type", look::width - look::margin - width / 2, y, width, _Word("Change"),
           button_change_payment_type_onRelease, ButtonRole::tinted);
}

static void create_offer() {
    create_payment();
    label_own_driver = text("own_driver", look::center, payment_y, look::inner_width, 48, "", look::body,
                            look::ink, engine::Align::center);
    // The table is placed by its middle, so this centre and height make it reach from list_top to
    // the lower edge of the screen.
    table_vehicle_types = _Create_Table("vehicle_types", look::center, (list_top + look::height) / 2,
                                        look::width, look::height - list_top, table_vehicle_types_onRowRender,
                                        table_vehicle_types_onRowRelease);
    // Comes last because it takes the finished table. The picture stands in the payment strip,
    // between the digits and the button.
    wait_for_price = {table_vehicle_types, wait_picture("wait_for_price", 316, payment_y, 32)};
}

static void create() {
    maps = create_both_places();
    map_back("back_to_select_target2", img_back_to_select_target2_ended_touch);
    // From the lower edge of a map to the middle of its card: half the card and a gap, so each
    // card floats just above the edge of its own map.
    constexpr double above_edge = place_card_height / 2 + look::gap + 4;
    create_place_card("change_orig0", look::center, place_map_height - above_edge, look::inner_width,
                      _Word("Change origin"), button_change_orig0_onRelease);
    create_place_card("change_dest0", look::center, places_bottom - above_edge, look::inner_width,
                      _Word("Change destination"), button_change_dest0_onRelease);
    create_offer();
    // The list is rebuilt through the callback alone, so the rows stay as they are until
    // renew_old_prices calls it.
    screen_timer(3000, [] { renew_old_prices(_Display_Vehicle_Types); });
}

static void form8_Portrait_scene_beforeLoad() {
    // The settings of the ride's area are put in force before the offers and fares below are
    // worked out.
    use_settings_of(area_of(ride));
    // The controls are made once but shown on each visit, so a wait from an earlier one is ended
    // here.
    wait_for_price(false);
    show_places();
    _Display_Vehicle_Types();
    show_payment();
    // Looked at last, when the page is already filled behind the message. A ride of exactly
    // _Min_Distance passes.
    if (ride.metres < _Min_Distance)
        _Msgbox("",
                _Word("To request a Ride the minimum distance must be at least 100 meters. Please check your "
                      "selected destination"),
                Go_Back_To_Previous_Screen);
}

static const Screen screen{{.number = 8,
                            .create = create,
                            .before_load = form8_Portrait_scene_beforeLoad,
                            .back = img_back_to_select_target2_ended_touch,
                            .background = look::white}};

}  // namespace app::choose_vehicle_screen
