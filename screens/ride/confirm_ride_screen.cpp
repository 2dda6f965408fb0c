// The confirmation: what the chosen vehicle costs, when it can be there, and how it is paid. "Proceed" makes
// sure that it can be paid so, and asks what a package is.
#include "app/platform/runtime.h"
#include "screens/maps/place_maps.h"
#include "screens/ride/fares.h"
#include "screens/ride/package_details.h"
#include "screens/ride/prices.h"
#include "screens/ride/ride.h"
#include "screens/wallet/payment_rules.h"
#include "screens/wallet/wallet.h"

namespace app::confirm_ride_screen {

static Object map_area, img_vehicle, estimate_band, payment_strip, label_own_delivery_caption;
// Shared by the agreement to the price, the package details and the look at the wallet, which
// follow one another.
static Wait wait_for_server;

// The cars and the origin are put on the map by this name, so both calls have to use the same one.
static const std::string map_name = "luc_map_initial2";
// The sheet covers the lowest 24 of the map: it begins at 616, and the vehicle's middle is at 644.
// Its plate, 136 high, reaches from 576 to 712 and so lies across the edge.
constexpr double map_height = 640, sheet_top = map_height - 24, vehicle_y = sheet_top + 28;

// Whatever is neither a ride nor a package counts as a store delivery, also a kind that is added
// later.
static PaidFor kind_of_request() {
    if (ride.kind == Ride::Kind::ride) return PaidFor::ride;
    return ride.kind == Ride::Kind::package ? PaidFor::package : PaidFor::store_delivery;
}

// ---- the way on

static void Ride_Wallet_Checked() {
    // The wait ends before the decision, so the button is free again if the user stays to choose
    // another method. A balance equal to the total is enough: 20 pays for 20, but not for 20.01.
    wait_for_server(false);
    if (ride.fare.total <= _Wallet_Current_Balance) return _Goto(screens::send_request);
    _Msgbox(_Word("Insufficient Funds"),
            _Word("Your ride has not been requested. Please try to select another payment method."));
}

// Only the wallet is looked at first, with a balance fetched anew; other methods go on at once.
// Both callbacks are wrapped in unless_left, so that a late answer doesn't pull a user away from
// another screen. After a network error, go_on itself is handed over for another attempt.
static void go_on() {
    if (ride.method != "Wallet|") return _Goto(screens::send_request);
    wait_for_server(true);
    _Get_Wallet_Balance("", unless_left(Ride_Wallet_Checked), unless_left([] {
                            wait_for_server(false);
                            network_error(go_on);
                        }));
}

// ---- what a package is

static void ask_for_details() {
    // go_on is the continuation, so the wallet is looked at only after the details have been
    // given.
    ask_for_package_details({.title = _Word("Delivery Details"),
                             .text = _Word("Provide a photo and/or description of what is to be delivered."),
                             .photo_title = "Delivery Photo",
                             .photo_id = ride.photo_id,
                             .description = ride.description,
                             .wait = wait_for_server,
                             .on_continue = go_on});
}

// ---- handlers

static void img_back_to_select_vehic_type_ended_touch() { _Goto(screens::choose_vehicle); }

// Runs once the price is agreed to, so the total it checks is the agreed one. If that can't be
// paid this way, it ends here; a package then takes the detour through its details, and the others
// go straight to go_on.
static void pay_price() {
    if (!can_be_paid(kind_of_request(), ride.fare.total)) return;
    ride.kind == Ride::Kind::package ? ask_for_details() : go_on();
}

static void button_confirm_vehic_type_onRelease() {
    // With the store's own driver there is no fare, so the agreement, the payment check and the
    // wallet are all passed over.
    if (ride.own_driver != 0) return _Goto(screens::send_request);
    agree_to_price(wait_for_server, screens::confirm_ride, pay_price);
}

// ---- the screen

static void show_cars() {
    // Called on each visit and again by the screen's timer, so the cars near the origin are kept
    // up to date.
    Get_Multiple_CarsNearby(ride.vehicle.id, ride.origin.lat(), ride.origin.lon(), 2000, map_name,
                            screens::confirm_ride);
}

static void show_vehicle() {
    _Texture(img_vehicle, "");  // of another type
    show_remote_picture(img_vehicle, "icon_vehicle_type__" + ride.vehicle.id + ".png",
                        ride.vehicle.icon_key());
    // The same picture serves each visit, so it is first put back to 60 left of the centre and
    // made invisible. Without that, it would already stand in its place from the second visit on,
    // and nothing would be seen to arrive.
    _XY(img_vehicle, look::center - 60, vehicle_y);
    _Alpha(img_vehicle, 0);
    _Transition(img_vehicle, "vehicle_arrives", "moveTo, fadeIn",
                {.x = look::center, .y = vehicle_y, .time = 400});
    _Text("label_vehicle_name", name_with_factor(ride.vehicle));
    _Text("label_vehicle_seats", ride.vehicle.seats);
    // The estimate is one text whose lines are arrival and distance. If it doesn't have exactly
    // these two, the whole band is hidden. The list counts from 1.
    const List estimate = _String_to_Table(arrival_estimate(ride.vehicle), "\n");
    _Visible(estimate_band, estimate.count() == 2);
    _Text("label_vehicle_arrival", estimate[1]);
    _Text("label_vehicle_distance", estimate[2]);
}

static void show_payment() {
    // As on the choice of a vehicle, own_driver decides between the payment strip and the driver's
    // name, which share one place. The fare is emptied too, or that of an earlier ride would
    // remain.
    const bool has_fare = ride.own_driver == 0;
    _Text("label_fare", has_fare ? _Currency_Format(ride.fare.total) : "");
    _Visible(payment_strip, has_fare);
    _Visible(label_own_delivery_caption, !has_fare);
    _Text(label_own_delivery_caption, captioned(_Word("Delivery driver"), ride.own_driver_name));
    // The fee is shown only for information: it is part of the total above, not added to it.
    _Text("label_card_fee", ride.fare.card_fee > 0
                                ? _Word("Card fee included") + "\n" + _Currency_Format(ride.fare.card_fee)
                                : "");
    Display_Selected_Credit_Card_Shopping(ride.method, "img_payment_logo2", "label_4329798");
}

// Counted upwards from the lower edge: the button's middle is 56 above it, the payment's 134, the
// estimate's 214. Between the two bands, 72 and 64 high, that leaves 12.
constexpr double proceed_y = look::height - 56, payment_y = proceed_y - 78, estimate_y = payment_y - 80;

// The vehicle stands on the edge of the sheet, between its name and its price.
static void create_vehicle() {
    constexpr double left = look::margin, right = look::width - look::margin, top = sheet_top + 64;
    constexpr double plate = 136;
    // A square whose radius is half its side is a circle. It is made before the picture, which has
    // to lie on top of it.
    engine::make_shape({_scene_globalScene, look::center, vehicle_y, plate, plate},
                       {.fill = look::card, .radius = plate / 2});
    img_vehicle = picture("vehicle_type", look::center, vehicle_y, 105, 105, "");
    text("vehicle_name", left, top, 144, 28, "", look::heading, look::ink);
    picture("vehicle_seats_icon", left + 10, top + 34, 20, 20, "Logos/Passenger_Icon.png");
    text("vehicle_seats", left + 28, top + 34, 60, 24, "", look::body, look::muted);
    text("fare", right, top, 144, 36, "", look::title, look::ink, engine::Align::right);
}

// The band is returned so that its texts can be made inside it; their positions count from its
// upper left corner.
static Object create_band(double y, double height) {
    return engine::make_shape({_scene_globalScene, look::center, y, look::inner_width, height},
                              {.fill = look::page, .radius = look::card_radius});
}

static void create_estimate() {
    estimate_band = create_band(estimate_y, 72);
    const Inside inside(estimate_band);
    constexpr double middle = look::inner_width / 2, width = look::inner_width - 32;
    text("vehicle_arrival", middle, 26, width, 24, "", look::strong, look::ink, engine::Align::center);
    text("vehicle_distance", middle, 49, width, 20, "", look::caption, look::muted, engine::Align::center);
}

static void create_payment_strip() {
    constexpr double height = 64;
    // Takes the same place and height as the strip, since show_payment shows just one of them.
    label_own_delivery_caption = text("own_delivery_caption", look::center, payment_y, look::inner_width,
                                      height, "", look::heading, look::ink, engine::Align::center);
    payment_strip = create_band(payment_y, height);
    const Inside inside(payment_strip);
    picture("payment_logo2", 46, height / 2, 60, 40, "Logos/Cash.png");
    text("4329798", 92, height / 2, 160, 24, ".... 0093", look::strong, look::ink);
    text("card_fee", look::inner_width - 16, height / 2, 152, 40, "", look::caption, look::muted,
         engine::Align::right);
}

static void create() {
    // Empty until before_load puts the map into it. Made first, it keeps the map below the sheet,
    // the cards and the vehicle, although the map itself comes later.
    map_area = engine::make_group({_scene_globalScene, 0, 0, look::width, map_height, 0, 0});
    map_sheet(sheet_top);
    create_route_card();
    create_vehicle();
    create_estimate();
    create_payment_strip();
    map_back("back_to_select_vehic_type", img_back_to_select_vehic_type_ended_touch);
    const Object proceed =
        button("confirm_vehic_type", proceed_y, _Word("Proceed"), button_confirm_vehic_type_onRelease);
    // Takes the finished button, so it has to follow it.
    wait_for_server = {proceed, wait_picture("wait_for_payment", look::center, estimate_y - 68, 48)};
    screen_timer(3000, show_cars);
}

static void form11_Portrait_scene_beforeLoad() {
    use_settings_of(area_of(ride));
    wait_for_server(false);
    // Priced anew on each visit, after the area's settings are in force and before show_payment
    // reads the fare.
    price(ride);
    show_route(ride.origin, ride.destination);
    show_vehicle();
    show_payment();
    // What is made from here to the end of the function goes into map_area. show_route and the
    // others above must stay outside it.
    const Inside inside(map_area);
    show_cars();
    show_origin(map_name, ride.origin, 0, map_height);
}

static const Screen screen{{.number = 11,
                            .create = create,
                            .before_load = form11_Portrait_scene_beforeLoad,
                            .back = img_back_to_select_vehic_type_ended_touch,
                            .background = look::white}};

}  // namespace app::confirm_ride_screen
