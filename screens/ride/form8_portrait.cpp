// The choice of a vehicle: both places on their maps, and what each type that serves the way costs now. A
// touch on a row goes on with it.
#include "app/runtime.h"

namespace app::form8 {

// create() makes these objects, and show_places, show_payment and _Display_Vehicle_Types change
// them later, so it has to run before form8_Portrait_scene_beforeLoad.
static Object maps, table_vehicle_types, payment_strip, label_own_driver, img_change_orig0, img_change_dest0;
// Row n of the table stands for offered[n], counted from 1. Both row handlers look up their type
// here, so the list and the rows have to be renewed together.
static Array<VehicleType> offered;

// Two maps of 280 put the top of the list at 560. strip_y is the middle of the strip, 36 above the
// bottom edge, because the strip is placed by its vertical centre.
constexpr double map_height = 280, list_top = 2 * map_height, strip_height = 72,
                 strip_y = look::height - strip_height / 2;

// ---- handlers

static void img_back_to_select_target2_ended_touch() {
    // A store's order came from another screen than a ride or a package, so the way back differs,
    // too.
    _Goto(ride.kind == Ride::Kind::store_delivery ? "42p" : "6p");
}
static void Go_Back_To_Previous_Screen() { img_back_to_select_target2_ended_touch(); }

// Mode and flag are set before the move to "5p". The destination has a flag of its own and mode 2,
// so the two handlers must not be mixed up.
static void button_change_orig0_onRelease() {
    Selecting_Address_Mode = 1;
    Selecting_Origin_Address_for_Ride = true;
    _Goto("5p");
}

static void button_change_dest0_onRelease() {
    Selecting_Address_Mode = 2;
    Selecting_Target_Address_for_Ride = true;
    _Goto("5p");
}

// return_page names this screen while the user is on "9p"; form8_Portrait_scene_beforeLoad empties
// it again.
static void button_change_payment_type_onRelease() {
    return_page = "8p";
    _Goto("9p");
}

// The whole type is copied into the ride, with the prices it was offered at. ride.fare isn't set
// here: the fare in the row was worked out for display.
static void table_vehicle_types_onRowRelease(const RowEvent& event) {
    ride.vehicle = offered[event.data[1].number()];
    _Goto("11p");
}

// ---- the types of vehicles

static void table_vehicle_types_onRowRender(const RowEvent& event) {
    // The number that _Insert_Row was given for this row comes back as data[1].
    const VehicleType type = offered[event.data[1].number()];
    const Inside row(event.row);
    constexpr double icon_x = 64, left = 120, right = look::width - look::margin;
    show_remote_picture(picture("vehicle_icon", icon_x, 40, 75, 75, ""),
                        "icon_vehicle_type__" + type.id + ".png", type.icon_key());
    const Object name =
        text("vehicle_name", left, 20, 200, 24, name_with_factor(type), look::strong, look::ink);
    // The seats follow the measured width of the name, so a long name pushes them to the right
    // instead of running into them.
    const double seats_x = left + engine::text_size(name).width + 2 * look::gap;
    picture("vehicle_seats_icon", seats_x + 8, 20, 16, 16, "Logos/Passenger_Icon.png");
    text("vehicle_seats", seats_x + 20, 20, 32, 20, _Str(type.seats), look::caption, look::muted);
    text("vehicle_estimate", left, 54, 280, 36, arrival_estimate(type), look::caption, look::muted);
    // With the store's own driver there is no fare, so the row ends with the estimate.
    if (ride.own_driver == 0)
        text("vehicle_fare", right, 20, 130, 24, "$ " + fare_text(fare_of(ride, type).total), look::strong,
             look::ink, engine::Align::right);
}

// The old rows go before new ones are inserted, else a second visit would add to the first. Three
// types give the rows 1, 2 and 3; with none the table stays empty.
static void _Display_Vehicle_Types() {
    offered = offered_vehicles(ride);
    _Delete_All_Rows(table_vehicle_types);
    for (double i = 1; i <= offered.count(); ++i)
        _Insert_Row(table_vehicle_types, "", 80 * _resizing_rows, false, i);
}

// ---- the screen

static void show_places() {
    const Inside inside(maps);
    show_origin("luc_map_initial", ride.origin, 0, map_height);
    show_destination("luc_map_ending", ride.destination, map_height, map_height);
    _Text("label_address_orig0", ride.origin.address);
    _Text("label_address_dest0", ride.destination.address);
    // A store's order has both its places fixed, so its cards show the addresses but take no
    // touch.
    const bool can_change = ride.kind != Ride::Kind::store_delivery;
    _Enabled(img_change_orig0, can_change);
    _Enabled(img_change_dest0, can_change);
}

// The strip and the label share the same place at the bottom, so exactly one of them may be
// visible. The label gets its text in either case.
static void show_payment() {
    const bool has_fare = ride.own_driver == 0;
    _Visible(payment_strip, has_fare);
    _Visible(label_own_driver, !has_fare);
    _Text(label_own_driver,
          _Word("Vehicles Online Available") + "\n" + _Word("Delivery driver") + ": " + ride.own_driver_name);
    Display_Selected_Credit_Card_Shopping(Selected_Credit_Card, "img_payment_logo", "label_payment_digits");
}

// The touch belongs to the whole card, and the card is returned so that show_places can switch it
// off.
static Object place_card(const std::string& name, const char* caption, double y, TouchHandler on_tap) {
    const Object box = card(name, look::center, y, look::inner_width, 60, on_tap);
    const Inside inside(box);
    text(name, 16, 20, look::inner_width - 64, 18, _Word(caption), look::caption, look::muted);
    // substr(7) cuts off "change_": "change_orig0" gives "address_orig0", the text that
    // show_places fills. A card whose name begins otherwise would break this link.
    text("address_" + name.substr(7), 16, 40, look::inner_width - 64, 20, "", look::strong, look::ink);
    picture(name + "_icon", look::inner_width - 28, 30, 24, 24, "Map_Icons/Edit_Icon.png");
    return box;
}

static void create_payment_strip() {
    payment_strip = engine::make_group({_scene_globalScene, 0, strip_y, look::width, strip_height, 0, 0.5});
    const Inside inside(payment_strip);
    constexpr double y = strip_height / 2;
    picture("payment_logo", 54, y, 60, 40, "Logos/Cash.png");
    text("payment_digits", 96, y, 160, 24, ".... 0093", look::strong, look::ink);
    button("change_payment_type", look::width - look::margin - 60, y, 120, _Word("Change"),
           button_change_payment_type_onRelease, ButtonRole::tinted);
}

// The cards lie over the lower edge of their maps: the first is centred at 280 - 42 = 238, the
// second at 560 - 42 = 518.
static void create() {
    maps = engine::make_group({_scene_globalScene, 0, 0, look::width, 2 * map_height, 0, 0});
    icon("back_to_select_target2", look::margin + look::touch_size / 2, 52, look::touch_size,
         "Other_Icons/Back_icon.png", img_back_to_select_target2_ended_touch);
    img_change_orig0 =
        place_card("change_orig0", "Change origin", map_height - 42, button_change_orig0_onRelease);
    img_change_dest0 =
        place_card("change_dest0", "Change destination", 2 * map_height - 42, button_change_dest0_onRelease);
    // The list fills what is left between maps and strip. On a screen 1000 high it would reach
    // from 560 to 928, with its centre at 744.
    const double list_bottom = look::height - strip_height;
    table_vehicle_types = _Create_Table("vehicle_types", look::center, (list_top + list_bottom) / 2,
                                        look::width, list_bottom - list_top, table_vehicle_types_onRowRender,
                                        table_vehicle_types_onRowRelease);
    create_payment_strip();
    label_own_driver = text("own_driver", look::center, strip_y, look::inner_width, 48, "", look::body,
                            look::ink, engine::Align::center);
}

static void form8_Portrait_scene_beforeLoad() {
    return_page = "";
    // Has to come before show_payment, which shows Selected_Credit_Card.
    if (Selected_Credit_Card.empty()) select_method("Wallet");
    show_places();
    _Display_Vehicle_Types();
    show_payment();
    // A way of exactly _Min_Distance passes. The message names 100 meters in words, so it has to
    // change along with that limit. Closing it leads back like the back icon.
    if (ride.metres < _Min_Distance)
        _Msgbox("",
                _Word("To request a Ride the minimum distance must be at least 100 meters. Please check your "
                      "selected destination"),
                "", "", "", [](const MsgboxEvent&) { Go_Back_To_Previous_Screen(); });
}

static const Screen screen{{.number = 8,
                            .create = create,
                            .before_load = form8_Portrait_scene_beforeLoad,
                            .back = img_back_to_select_target2_ended_touch,
                            .background = look::white}};

}  // namespace app::form8
