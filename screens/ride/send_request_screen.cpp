// The last step before drivers are asked: both places once more, and the contract that the passenger enters
// into. One press sends one request, however many of its answers get lost.
#include <map>

#include "app/platform/notices.h"
#include "app/platform/runtime.h"
#include "engine/window.h"
#include "screens/maps/kept_places.h"
#include "screens/maps/place_maps.h"
#include "screens/ride/prices.h"
#include "screens/ride/ride.h"
#include "screens/ride/trips.h"
#include "screens/wallet/cards.h"
#include "send_request_screen.sql.h"

namespace app::send_request_screen {

static Response Resp_Pending_Transaction{"Resp_Pending_Transaction"};
static Response Resp_List_Of_Available_Vehicles{"Resp_List_Of_Available_Vehicles"};
static Object maps;
static Wait wait_for_price, wait_for_server;

constexpr double map_height = 270, sheet_top = 2 * map_height - 24, confirm_y = look::height - 56;

// ---- the request

static void add_place(Parameters& request, const std::string& which, const Place& place) {
    request.insert(request.end(), {{which + "_Address", place.address},
                                   {which + "_Address_Lat", place.latitude},
                                   {which + "_Address_Lon", place.longitude},
                                   {which + "_Zon", place.zone},
                                   {which + "_Cit", place.city},
                                   {which + "_Sta", place.state},
                                   {which + "_Cou", place.country}});
}

static void draw_codes() {
    ride.code = "";
    for (int i = 0; i < 5; ++i) ride.code += _RandomCod();
    ride.pickup_code = _Random_Digits(6);
    ride.delivery_code = _Random_Digits(6);
}

static Parameters new_request() {
    const std::string code_key = "$D_temporary_Transaction_code", earlier = _Read_From_Disk(code_key);
    draw_codes();
    keep_latest(code_key, ride.code);
    ride.bonus = 0;
    ride.vehicle_id = "0";
    const bool has_fare = ride.own_driver == 0;
    Parameters request{
        {"earlier", earlier},  // which may still be on its way, and must not come after this one
        {"rid", _Random_Digits(15)},
        {"ON", new_order_number()},
        {"code", ride.code},
        {"OTP", ride.pickup_code},
        {"OTP2", ride.delivery_code},
        {"id", UserID},
        {"DOW", ride.own_driver},
        {"ORDBUS", ride.store_order},
        {"This_Trip_GeoFence", area_of(ride)},
        {"VTNAME", ride.vehicle.name},
        {"distance", ride.metres},
        {"PM", ride.payment},
        {"UCC", ride.method},
        {"Cus_Token", _User_ZelPay_Customer_Token},
        {"Car_Token", ride.card_token},
        {"asked_at", Row(ride.types)["ASKED_AT"]},
        {"cost", ride.fare.total},
        {"CCFEE", ride.fare.card_fee},
        {"AFProv", ride.fare.for_driver},
        {"AFPlat", ride.fare.for_platform},
        {"Vehic_Type_Current_Platform_Usage_Charge_User", has_fare ? ride.vehicle.usage_charge : 0},
        {"Platform_Usage_Charge_Driver", has_fare ? ride.vehicle.usage_charge_driver : 0},
        {"DeliveryType", ride.kind == Ride::Kind::package ? "T" : "F"},
        {"DPID", ride.photo_id},
        {"DDES", ride.description},
        {"geo", geodata_of(ride.origin, ride.destination)}};
    add_place(request, "Initial", ride.origin);
    add_place(request, "Ending", ride.destination);
    return request;
}

// ---- the drivers nearby, who hear of it by a message to their phones

static void List_Of_Available_Vehicles_Ready(const Ride& asked) {
    const bool is_package = asked.kind == Ride::Kind::package;
    for (const Row driver : Resp_List_Of_Available_Vehicles.DB_REC) {
        const bool is_closest = driver.number() == 1;
        if (_Driver_Dispatch_Closest != "F" && !(_Driver_Dispatch_Closest == "T" && is_closest)) return;
        send_notice({is_package ? _W_Notification_Sound_New_Delivery : _W_Notification_Sound_New_Ride,
                     driver["PHONE"],
                     is_package ? _W_Notification_Sound_New_Delivery_T : _W_Notification_Sound_New_Ride_T,
                     "Estimado conductor", asked.origin.address},
                    sql::request_waits, {{"code", asked.code}});
    }
}

// Whatever the passenger does meanwhile. The server tells of nobody once the request has ended.
static void tell_drivers(const Ride& asked) {
    constexpr double pause_ms = 5000;
    _DB_Retrieve_Light(
        _Server_URL, sql::drivers_to_tell,
        {{"code", asked.code}, {"MaxDistance", _Driver_Dispatch_Radius_Mts}}, Resp_List_Of_Available_Vehicles,
        [asked] { List_Of_Available_Vehicles_Ready(asked); },
        [asked] { _Timer_Create(pause_ms, [asked] { tell_drivers(asked); }); });
}

// ---- handlers

// News of something else may lead the passenger away before the answer comes, and `ride` may be another one
// by then. A request without an answer may have arrived all the same: so it is repeated as it is, with its
// codes. If it hasn't, the server takes it no more once its fare is a quarter of an hour old.
struct Request {
    Ride asked;
    Parameters values;
};
// The latest ends the one before it, but each order of a store has its own.
static std::map<double, Attempt> requests;

// The card was removed on another phone: the user chooses again, and sees what the ride costs then.
static void choose_other_method() {
    if (!ride.card_token.empty()) choose_method([] { _Goto(screens::choose_vehicle); });
}

static void tell_refusal(const std::string& why) {
    const std::string title = _Word("Your ride has not been requested.");
    visit_is_over() ? _Msgbox(anywhere, title, why) : _Msgbox(title, why, choose_other_method);
}

static void send(const Request&);

static void Pending_Transaction_Failed(const Request& sent) {
    wait_for_server(false);
    if (const std::string why = reason_to_read(Resp_Pending_Transaction); !why.empty()) {
        request_is_answered(sent.asked.code);
        return tell_refusal(why);
    }
    const bool has_left = visit_is_over();
    if (has_left) look_at_trips();  // she hears of her driver all the same
    network_error(anywhere, [sent] { send(sent); },
                  {.title = has_left ? _Word("Requesting the trip.") : "",
                   .on_left = [code = sent.asked.code] { cancel_request(code); }});
}

static void Pending_Transaction_Created(Ride asked) {
    wait_for_server(false);
    request_is_answered(asked.code);
    if (!Resp_Pending_Transaction.found()) return tell_refusal(_Word("Please try again."));
    // A store's delivery has the codes of its order.
    asked.pickup_code = Resp_Pending_Transaction["OTP"];
    asked.delivery_code = Resp_Pending_Transaction["OTP2"];
    work_for(nobody, [&] { tell_drivers(asked); });
    if (visit_is_over()) return look_at_trips();
    ride = asked;
    _Goto(screens::find_driver);
}

static void send(const Request& sent) {
    const Attempt& request = requests[sent.asked.store_order];
    wait_for_server(true);
    _DB_Retrieve_Light(_Server_URL, sql::request_driver, sent.values, Resp_Pending_Transaction,
                       request.unless_over([sent] { Pending_Transaction_Created(sent.asked); }),
                       request.unless_over([sent] { Pending_Transaction_Failed(sent); }));
}

static void request_driver() {
    const Parameters values = new_request();
    requests[ride.store_order].begin(anywhere);
    request_is_sent(ride.code);
    send({ride, values});
}

static void button_7868142_onRelease() {
    agree_to_price(wait_for_price, screens::confirm_ride, request_driver);
}

static void img_back_to_confirm_screen_ended_touch() {
    if (_Is_Visible(wait_for_server.picture)) return;
    wait_for_price(false);
    _Goto(screens::confirm_ride);
}

// News may lead her away after she has confirmed, while her price is being asked: she believes that a car
// comes.
static void tell_unsent_request() {
    if (_Is_Visible(wait_for_price.picture))
        _Msgbox(anywhere, _Word("Your ride has not been requested."), _Word("Please try again."));
}

static void label_8086752_release() { _OpenURL(_Server_URL + "/Transportation_Contract"); }

// ---- the screen

static void create_place(const std::string& name, const char* caption, double top) {
    text(name, look::center, top + 186, look::inner_width, 20, _Word(caption), look::caption,
         look::muted_on_dark, engine::Align::center);
    text(name + "_address", look::center, top + 212, look::inner_width, 28, "", look::heading, look::white,
         engine::Align::center);
}

static void create_contract() {
    constexpr double middle = look::center;
    map_sheet(sheet_top);
    picture("shield", middle, sheet_top + 76, 80, 80, "Other_Icons/shield.png");
    text("contract_condition", middle, sheet_top + 168, look::inner_width, 56,
         _Word("Access this option if you are authorized to leave by local regulations."), look::strong,
         look::ink, engine::Align::center);
    paragraph("contract_terms", sheet_top + 256, 84,
              _Word("By accessing, you agree to enter into the vehicle lease contract with the lessor and "
                    "you declare and guarantee that you know its content."));
    link("8086752", sheet_top + 340, _Word("Click here to read the contract."), label_8086752_release);
}

static void create() {
    maps = engine::make_group({_scene_globalScene, 0, 0, look::width, 2 * map_height, 0, 0});
    const engine::Edges window = engine::window_edges();  // the maps reach as far
    engine::make_shape({_scene_globalScene, window.left, window.top, window.right - window.left,
                        2 * map_height - window.top, 0, 0},
                       {.fill = look::hex(0x000000, 0.7)});
    engine::make_line(_scene_globalScene, {window.left, map_height}, {window.right, map_height}, look::muted,
                      1);
    create_place("origination", "Origination", 0);
    create_place("destination", "Destination", map_height);
    create_contract();
    map_back("back_to_confirm_screen", img_back_to_confirm_screen_ended_touch);
    const Object confirm = button("7868142", confirm_y, _Word("Confirm"), button_7868142_onRelease);
    wait_for_price = {confirm, wait_picture("wait_for_price", look::center, confirm_y - 60, 48)};
    wait_for_server = {confirm, wait_picture("wait_for_request", look::center, confirm_y - 60, 48)};
}

static void form12_Portrait_scene_beforeLoad() {
    use_settings_of(area_of(ride));
    wait_for_price(false);
    wait_for_server(false);
    _Text("label_origination_address", street_of(ride.origin));
    _Text("label_destination_address", street_of(ride.destination));
    const Inside inside(maps);
    show_origin("luc_map_initial3", ride.origin, 0, map_height);
    show_destination("luc_map_ending3", ride.destination, map_height, map_height);
}

static const Screen screen{{.number = 12,
                            .create = create,
                            .before_load = form12_Portrait_scene_beforeLoad,
                            .back = img_back_to_confirm_screen_ended_touch,
                            .leave = tell_unsent_request,
                            .background = look::white}};

}  // namespace app::send_request_screen
