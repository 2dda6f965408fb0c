// The request is out: the origin on a map with the cars near it, while a driver is looked for. Meanwhile the
// user can offer a bonus, or delete the request.
#include "app/platform/runtime.h"
#include "app/values/at_start.h"
#include "find_driver_screen.sql.h"
#include "screens/maps/place_maps.h"
#include "screens/ride/fares.h"
#include "screens/ride/ride.h"
#include "screens/ride/step.h"
#include "screens/ride/trips.h"

namespace app::find_driver_screen {

static Response Trip_Status_Resp{"Trip_Status_Resp", answers::words};
static Response Resp_SetBonus_Transaction{"Resp_SetBonus_Transaction"};
static Response Resp_Request{"Resp_Request"};
static Object map_area, bonus_panel, img_6881314, button_offer_bonus, button_cancel_request, button_go_home;
static Wait wait_for_bonus;

static enum class Stage { waiting, deleting, taken } stage = Stage::waiting;
static Timer patience = 0;                 // with a deletion that nobody answers
static bool cancela_request_ride = false;  // the user is deleting the request to give up, not to change it

static const std::string map_name = "luc_map_initial4";
constexpr double map_height = 680, sheet_top = 652;

static void show_status(const std::string& status, const std::string& details) {
    _Text("label_request_status", status);
    _Text("label_request_details", details);
}

// ---- the map

static void timercode_draw_cars_nearby2_timer_listener() {
    if (stage != Stage::waiting) return;
    Get_Multiple_CarsNearby(ride.vehicle.id, ride.origin.lat(), ride.origin.lon(), 2000, map_name,
                            screens::find_driver);
}

// Waves go out from the origin, below the cars.
static void show_search() {
    const Object sonar = _Create_Map_Animation(map_name, "sonar", "$R_Map_Icons/sonar.png", ride.origin.lat(),
                                               ride.origin.lon(), 300, 300, 7, 4, 4000, 28);
    sonar.to_back();
}

static void show_map() {
    const Inside inside(map_area);
    show_origin(map_name, ride.origin, 0, map_height, show_search, _Map_Tiles_Level, _Map_Digital_Zoom);
}

// A ride that the server has restored doesn't tell how long it takes.
static void Get_Directions_for_Full_Route() {
    constexpr double farthest_km = 300;
    const Place from = ride.origin, to = ride.destination;
    if (ride.seconds > 0 || _Geo_Distance(from.lat(), from.lon(), to.lat(), to.lon()) > farthest_km) return;
    const auto keep_length = [request = ride.code](const Route& way) {
        if (request != ride.code) return;
        ride.metres = way.metres;
        ride.seconds = way.seconds;
    };
    find_route(from, to, keep_length, [](NoRoute) {});
}

// ---- a driver

static std::string what_is_asked_for() {
    if (ride.own_driver != 0)
        return ride.vehicle.name + "\n" + _Word("It reaches drivers who drive only for businesses.");
    return ride.vehicle.name + " · " + _Currency_Format(ride.fare.total);
}

static void timercode_check_trip_status_timer_listener();
static void delete_request();
static Poll status{{.ask = timercode_check_trip_status_timer_listener,
                    .silence = {.on_cancel = delete_request, .cancel = "Cancel Request"}}};

static void wait_for_driver() {
    stage = Stage::waiting;
    cancela_request_ride = false;
    _Timer_Cancel(patience);
    show_status(_Word("Requesting the trip."), what_is_asked_for());
    _Enabled(img_6881314, true);
    _Visible(button_cancel_request, true);
    _Visible(button_go_home, false);
    _Visible(button_offer_bonus, ride.own_driver == 0);
    status.begin();
}

// The trip's record then leads to the driver.
static void accept() {
    stage = Stage::taken;
    _Timer_Cancel(patience);
    end_step();
    _Transition_Cancel("blinking");
    for (const Object& part : {bonus_panel, button_offer_bonus, button_cancel_request, button_go_home})
        _Visible(part, false);
    _Enabled(img_6881314, true);
    show_status(_Word("Your driver is on the way"), "");
    look_at_trips();
}

static void Trip_Status_Received() {
    if (_Val(Trip_Status_Resp) != 0) accept();
}

static void timercode_check_trip_status_timer_listener() {
    _Plain_Request("/Verify_Driver_Ready.asp",
                   {{"Db", _ASP_Db}, {"Pwd", _ASP_Pwd}, {"Temporary_Transaction_Code", ride.code}},
                   Trip_Status_Resp, status.answer(Trip_Status_Resp, Trip_Status_Received));
}

// ---- the bonus

static void show_bonus() {
    _Transition_Cancel("blinking");
    const bool has_bonus = ride.bonus > 0;
    _Text("label_current_bonus_amount",
          has_bonus ? captioned(_Word("Current Cost:"), _Currency_Format(ride.cost())) : "");
    _Text("label_current_bonus_offer", has_bonus ? "+" + _Str(ride.bonus) + "%" : "");
    if (!has_bonus) return;
    const auto [red, green, blue, alpha] = color_of_bonus(ride.bonus);
    _Text_Color_RGB_Alpha("label_current_bonus_*", red, green, blue, alpha);
    _Alpha("label_current_bonus_*", 1);
    _Transition("label_current_bonus_offer", "blinking", "blink", {.time = 1000});
}

static int offers = 0;  // of a bonus, on this phone: what was asked before the last one is old

// Once a driver has the ride, the bonus is part of its fare, which the trip tells.
static bool take_bonus(const Response& answer) {
    if (!answer.found() || answer["ORDER_TYPE"] != "Ride Pending") return false;
    ride.bonus = answer["AMOUNT_BONUS"].number();
    return true;
}

static void button_offer_set_bonus_onRelease(double percent);

static void tell_refused_bonus(double percent) {
    const std::string why = reason_to_read(Resp_SetBonus_Transaction);
    why.empty() ? network_error([percent] { button_offer_set_bonus_onRelease(percent); }) : _Msgbox("", why);
    goes_with_step();
}

// Shows what the server says. Without an answer it asks again, until another request or a driver ends that.
static void set_bonus(const std::string& request, double percent) {
    if (request != ride.code || stage == Stage::taken) return;
    ++offers;
    const auto SetBonus_Transaction_Completed = [=] {
        const Response& answer = Resp_SetBonus_Transaction;
        if (request != ride.code) return;
        if (answer.failed() && !(answer.DB_WARNINGERROR == true))
            return void(_Timer_Create(1000, [=] { set_bonus(request, percent); }));
        ++offers;
        const bool is_known = take_bonus(answer);
        if (visit_is_over()) return;
        wait_for_bonus(false);
        show_bonus();
        if (answer.failed()) return tell_refused_bonus(percent);
        if (!is_known || ride.bonus == percent) return;
        _Msgbox(_Word("Not Enough Balance"),
                _Word("Your wallet does not hold the cost of the ride with this bonus."));
        goes_with_step();
    };
    _DB_Retrieve_Light(_Server_URL, sql::offer_bonus, {{"Bonus", percent}, {"TTC", request}, {"id", UserID}},
                       Resp_SetBonus_Transaction, SetBonus_Transaction_Completed, either_way);
}

static void tell_of_end();

// What others do with the request: another phone of the user may end it, or offer another bonus. A store's
// own driver may end his shift while it waits for him, or begin it. A driver may have taken it and cancelled
// while this phone had no network: nobody is ready then, and the trip tells the rest.
static void look_for_changes() {
    if (stage != Stage::waiting) return;
    const auto received = [request = ride.code, latest = offers, before = ride.bonus] {
        if (request != ride.code || stage != Stage::waiting || Resp_Request.failed() || visit_is_over())
            return;
        if (Resp_Request.none()) return tell_of_end();
        if (Resp_Request["VEHICLE_ID"].number() != 0) return accept();
        const bool is_away = Resp_Request.is("OWN_DRIVER_IS_AWAY");
        _Text("label_request_details", is_away ? _Word(own_driver_is_away) : what_is_asked_for());
        if (latest == offers && take_bonus(Resp_Request) && ride.bonus != before) show_bonus();
    };
    _DB_Retrieve_Light(_Server_URL, sql::request, {{"TTC", ride.code}, {"id", UserID}}, Resp_Request,
                       received, either_way);
}

static void button_offer_set_bonus_onRelease(double percent) {
    _Visible(bonus_panel, false);
    wait_for_bonus(true);
    set_bonus(ride.code, percent);
}

static void Select_Percentage() {
    _Visible(bonus_panel, true);
    _Y(bonus_panel, look::height);
    _Transition(bonus_panel, "bonus panel", "moveTo", {.y = sheet_top, .time = 180});
}

static void button_offer_bonus_onRelease() {
    ask(_Word("Using this option you can offer an extra percentage to the driver as an incentive to take "
              "your service."),
        {.yes = _Word("Proceed"), .on_yes = Select_Percentage});
    goes_with_step();
}

// ---- deleting the request

// One step back, the user can ask for the same again. Everywhere else a new ride begins.
static void leave_request(const std::string& screen) {
    _Timer_Cancel(patience);
    _Transition_Cancel("blinking");
    ride.code = "";
    if (screen != screens::send_request)
        ride = {.kind = ride.kind == Ride::Kind::package ? Ride::Kind::package : Ride::Kind::ride};
    _Goto(screen);
}

// A store goes on with its orders.
static std::string or_orders(const char* screen) {
    return ride.kind == Ride::Kind::store_delivery ? screens::store_orders : screen;
}

static void tell_of_end() {
    end_step();
    leave_request(or_orders(screens::home));
    _Msgbox(_Word("Your request has ended."), _Word("It was deleted or replaced on another phone."));
}

static void button_go_home_onRelease() { leave_request(screens::home); }

// Tries every five seconds while the user watches. Elsewhere the pauses grow in a long silence.
static void tell_way_on() {
    show_status(_Word("Deleting the request."),
                _Word("We can't reach our server. The request will be deleted as soon as we can."));
    _Visible(button_go_home, true);
    _Enabled(img_6881314, true);
    deliver_what_is_due();
    patience = _Timer_Create(5000, tell_way_on);
}

// The server tells what has become of the request, and that decides. The deletion stays due until then, even
// if the app ends.
static void Cancel_Pending_Transaction_Completed(const DueState& state) {
    const std::string request = state["code"];
    if (!state.is_done() || state["id"].number() != UserID) return;
    const bool is_taken = state.response.found(),
               is_shown = _a == screens::find_driver && ride.code == request && stage != Stage::taken;
    if (is_shown && is_taken) return accept();
    if (is_shown)
        return leave_request(cancela_request_ride         ? or_orders(screens::home)
                             : ride.types.RECORDCOUNT > 0 ? screens::send_request
                                                          : or_orders(screens::where_to));
    if (is_taken)
        _Msgbox(_Word("Your driver is on the way"),
                _Word("A driver had taken your request before it could be deleted. You find the ride among "
                      "your active rides."));
}
static const AtStart hears_of_deletions{
    [] { on_due_state(request_end, Cancel_Pending_Transaction_Completed); }};

static void delete_request() {
    stage = Stage::deleting;
    status.end();
    _Visible(bonus_panel, false);
    _Visible(button_offer_bonus, false);
    _Visible(button_cancel_request, false);
    _Enabled(img_6881314, false);
    show_status(_Word("Deleting the request."), "");
    patience = _Timer_Create(5000, tell_way_on);
    cancel_request(ride.code);
}

static void button_cancel_request_onRelease() {
    cancela_request_ride = true;
    delete_request();
}

static void img_6881314_ended_touch() {
    if (_Is_Visible(bonus_panel)) return _Visible(bonus_panel, false);
    if (_Is_Visible(button_go_home)) return button_go_home_onRelease();
    const bool is_for_order = ride.kind == Ride::Kind::store_delivery;
    if (stage == Stage::waiting && is_for_order)
        return leave_request(screens::store_orders);  // the order gets its driver
    if (stage == Stage::waiting) return delete_request();
    if (stage == Stage::taken) _Goto(or_orders(screens::home));  // the trip has a screen of its own
}

// ---- the screen

static void create_sheet() {
    map_sheet(sheet_top);
    text("request_status", look::center, sheet_top + 32, look::inner_width, 28, "", look::heading, look::ink,
         engine::Align::center);
    text("request_details", look::center, sheet_top + 74, look::inner_width, 44, "", look::body, look::muted,
         engine::Align::center);
    _Create_Animation(true, "wait_for_driver", "Animations/Map_Loading_HD.png", look::center, sheet_top + 168,
                      150, 150, 5, 4, 1499, 20);
    const double offer_y = sheet_top + 236, bonus_y = offer_y + 50, cancel_y = bonus_y + 50;
    button_offer_bonus = button("offer_bonus", offer_y, _Word("Offer Additional Incentive Bonus"),
                                button_offer_bonus_onRelease, ButtonRole::outlined);
    text("own_delivery_caption", look::center, offer_y, look::inner_width, 45, "", look::heading, look::ink,
         engine::Align::center);
    text("current_bonus_amount", look::margin, bonus_y, 300, 24, "", look::strong, look::ink);
    text("current_bonus_offer", look::width - look::margin, bonus_y, 100, 24, "", look::strong, look::ink,
         engine::Align::right);
    wait_for_bonus = {button_offer_bonus, wait_picture("wait_for_bonus", look::center, bonus_y, 32)};
    button_cancel_request = button("cancel_request", cancel_y, _Word("Cancel Request"),
                                   button_cancel_request_onRelease, ButtonRole::plain);
    button_cancel_request.set_color(look::danger);
    button_go_home =
        button("go_home", cancel_y, _Word("Home"), button_go_home_onRelease, ButtonRole::outlined);
}

static void create_bonus_panel() {
    constexpr double column = (look::inner_width + look::gap) / 3, row = 68;
    const char* const captions[] = {"+ 0 %", "+ 10%",  "+ 20%", "+ 30%", "+ 40%",
                                    "+ 50%", "+ 60 %", "+ 70%", "+ 80%"};
    bonus_panel = map_sheet(sheet_top);
    const Inside inside(bonus_panel);
    text("offer_bonus_prompt", look::center, 48, look::inner_width, 44,
         _Word("Select 0% to Cancel or Other to set bonus."), look::strong, look::ink, engine::Align::center);
    for (int i = 0; i < 9; ++i)
        button(
            "offer_bonus" + _Str(i + 1), look::margin + column * (i % 3 + 0.5) - look::gap / 2,
            120 + row * (i / 3), column - look::gap, _Word(captions[i]),
            [percent = 10.0 * i] { button_offer_set_bonus_onRelease(percent); }, ButtonRole::tinted);
}

static void create() {
    map_area = engine::make_group({_scene_globalScene, 0, 0, look::width, map_height, 0, 0});
    img_6881314 = map_back("6881314", img_6881314_ended_touch);
    zoom_controls("map4", look::width - look::margin - 58, sheet_top - 44, show_map);
    create_route_card();
    create_sheet();
    create_bonus_panel();
    screen_timer(3000, timercode_draw_cars_nearby2_timer_listener);
    screen_timer(3000, look_for_changes);
}

static void form13_Portrait_scene_beforeLoad() {
    use_settings_of(area_of(ride));
    begin_zoom();
    wait_for_bonus(false);
    wait_for_driver();
    _Visible(bonus_panel, false);
    _Text("label_own_delivery_caption",
          ride.own_driver == 0 ? "" : captioned(_Word("Delivery driver"), ride.own_driver_name));
    show_route(ride.origin, ride.destination);
    show_bonus();
    timercode_draw_cars_nearby2_timer_listener();
    show_map();
    Get_Directions_for_Full_Route();
    look_at_trips();  // who leaves hears of the driver all the same
}

static const Screen screen{{.number = 13,
                            .create = create,
                            .before_load = form13_Portrait_scene_beforeLoad,
                            .back = img_6881314_ended_touch,
                            .leave = [] { status.end(); }}};

}  // namespace app::find_driver_screen
