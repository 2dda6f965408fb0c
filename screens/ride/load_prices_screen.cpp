// On the way to the choice of a vehicle: gathers all that a price needs, side by side, and goes on with the
// last answer. Meanwhile the maps of that choice show already.
#include <set>

#include "app/platform/runtime.h"
#include "engine/clock.h"
#include "load_prices_screen.sql.h"
#include "screens/maps/kept_places.h"
#include "screens/maps/place_maps.h"
#include "screens/ride/ride.h"

namespace app::load_prices_screen {

static Response Resp_Get_Geo_Zones_Fixed_Rates{"Resp_Get_Geo_Zones_Fixed_Rates"};
static Response VehicleTypes{"VehicleTypes"};
static Response Cars_NearBy_Results{"Cars_NearBy_Results"};
static Object maps, img_back_to_select_target, img_wait_to_load_route;

static bool brings_order() { return ride.kind == Ride::Kind::store_delivery; }

static void img_back_to_select_target_ended_touch() {
    _Goto(brings_order() ? screens::store_orders : screens::where_to);
}

static Attempt wait;  // is told when it gets long

static void go_back_after(const std::string& title, const std::string& text,
                          const std::string& button = _Word("OK")) {
    wait.end();
    _Msgbox(title, text, img_back_to_select_target_ended_touch, button);
}

// ---- what is asked for. One message stands for all that got no answer, and "Try again" asks for just that

using Question = void (*)();
static std::set<Question> open_questions, failed_questions;

static void ask_server(const std::set<Question>& questions) {
    open_questions = questions;
    for (const Question question : questions) question();
}

static void answered(Question question) {
    open_questions.erase(question);
    if (open_questions.empty()) _Goto(screens::choose_vehicle);
}

static void ask_again() {
    for (const Question question : std::exchange(failed_questions, {})) question();
}

static void not_answered(Question question) {
    failed_questions.insert(question);
    if (failed_questions.size() == 1)
        network_error(ask_again, {.on_left = img_back_to_select_target_ended_touch});
}

// An answer that comes after the user has left belongs to no ride any more.
static void ask_server(Question question, const Statement& statement, const Parameters& parameters,
                       Response& response, Record Ride::*result, std::function<void()> on_done = {}) {
    const auto received = [=, &response] {
        if (response.failed()) return not_answered(question);
        ride.*result = response.DB_REC;
        on_done ? on_done() : answered(question);
    };
    _DB_Retrieve_Light(_Server_URL, statement, parameters, response, unless_left(received), either_way);
}

// ---- the questions

static void Get_Address() {
    const auto found = [](const Place& place) {
        ride.origin = place;
        answered(Get_Address);
    };
    _Map_Reverse_Geocoding3(ride.origin.latitude, ride.origin.longitude, unless_left(found),
                            unless_left([] { not_answered(Get_Address); }), _default_network_timer_secs);
}

static void Get_Settings() {
    Get_App_Settings(ride.origin.lat(), ride.origin.lon(), unless_left([] { answered(Get_Settings); }));
}

static void Get_Directions() {
    const auto found = [](const Route& route) {
        ride.metres = route.metres;
        ride.seconds = route.seconds;
        answered(Get_Directions);
    };
    const auto failed = [](NoRoute reason) {
        if (reason == NoRoute::not_reached) return not_answered(Get_Directions);
        go_back_after(_Word("No Route"), _Word("No Route Available To Destination"), _Word("Try Again"));
    };
    find_route(ride.origin, ride.destination, unless_left(found), unless_left(failed));
}

static void Get_Geo_Zones_Fixed_Rates();

static void Get_Fare_Zones() {
    Get_GeoFences_fixed_rates(unless_left([] {
        fare_zones_are_known() ? Get_Geo_Zones_Fixed_Rates() : not_answered(Get_Geo_Zones_Fixed_Rates);
    }));
}

static void Get_Geo_Zones_Fixed_Rates() {
    if (!fare_zones_are_known()) return Get_Fare_Zones();
    const auto zone_of = [](const Place& place) {
        return _Find_GeoFence_Fixed_Rates(place.lat(), place.lon(), false).name;
    };
    ask_server(Get_Geo_Zones_Fixed_Rates, sql::fixed_fares,
               {{"PickUp_Zone", zone_of(ride.origin)}, {"DropOff_Zone", zone_of(ride.destination)}},
               Resp_Get_Geo_Zones_Fixed_Rates, &Ride::fixed_fares);
}

static void Get_CarsNearby() {
    const bool has_own_driver = ride.own_driver != 0;
    Parameters around{{"CurrentLat", ride.origin.latitude},
                      {"CurrentLon", ride.origin.longitude},
                      {"MaxDistance", _Driver_Dispatch_Radius_Mts}};
    around.push_back(has_own_driver
                         ? std::pair("DID", Value(ride.own_driver))
                         : std::pair("Delivery", Value(ride.kind == Ride::Kind::ride ? "F" : "T")));
    ask_server(Get_CarsNearby, has_own_driver ? sql::own_closest_cars : sql::closest_cars, around,
               Cars_NearBy_Results, &Ride::closest);
}

static void Get_VehicleTypes();

static void VehicleTypes_Ready() {
    ride.types_came_at = engine::lasting_ms();
    if (ride.types.RECORDCOUNT > 0) return answered(Get_VehicleTypes);
    if (!brings_order())
        return go_back_after("", _Word("There is no service yet where this trip begins. Please choose "
                                       "another place to start from."));
    const std::string nothing = _Word("No vehicles available for this business");
    ride.own_driver == 0 ? go_back_after("", nothing) : go_back_after(nothing, _Word(own_driver_is_away));
}

static void Get_VehicleTypes() {
    Parameters parameters{
        {"Current_Area_Found", area_of(ride)}};
    const Statement* statement = ride.kind == Ride::Kind::ride ? &sql::ride_types : &sql::delivery_types;
    if (ride.own_driver != 0) {
        statement = &sql::own_driver_types;
        parameters.push_back({"Own_Driver", ride.own_driver});
    }
    ask_server(Get_VehicleTypes, *statement, parameters, VehicleTypes, &Ride::types, VehicleTypes_Ready);
}

// ---- the screen

static void create() {
    maps = create_both_places();
    img_back_to_select_target = map_back("back_to_select_target", img_back_to_select_target_ended_touch);
    img_wait_to_load_route =
        _Create_Animation(true, "wait_to_load_route", "Animations/Map_Loading_HD.png", look::center,
                          (places_bottom + look::height) / 2, 256, 256, 5, 4, 1499, 20);
}

// On a fast network all is there before anybody wonders: then nothing flashes up.
static void show_wait() {
    wait.begin();
    tell_long_wait(img_wait_to_load_route, [now = wait] { return now.goes_on(); });
    _Alpha(img_wait_to_load_route, 0);
    _Transition(img_wait_to_load_route, "wait_for_route", "fadeIn", {.time = 200, .delay = 400});
}

static void form7_Portrait_scene_beforeLoad() {
    _Visible(img_back_to_select_target, !brings_order());
    if (!brings_order()) {  // an order goes from its store to its customer, and has both places with it
        if (origin_was_chosen() || !ride.origin.has_position())
            ride.origin = ride_origin();  // else as he saw it
        ride.destination = kept_place(destination_file);
    }
    failed_questions.clear();
    show_both_places(maps, ride.origin, ride.destination);
    show_wait();
}

static void form7_Portrait_scene_active() {
    if (!brings_order() && !origin_was_chosen() && !position_is_known())
        return go_back_after("", _Word("Your phone doesn't know yet where you are. Please choose the place "
                                       "where your trip begins."));
    std::set<Question> questions{Get_Settings, Get_Geo_Zones_Fixed_Rates, Get_VehicleTypes, Get_Directions,
                                 Get_CarsNearby};
    if (ride.origin.address.empty()) questions.insert(Get_Address);
    ask_server(questions);
}

static const Screen screen{{.number = 7,
                            .create = create,
                            .before_load = form7_Portrait_scene_beforeLoad,
                            .active = form7_Portrait_scene_active,
                            .back = img_back_to_select_target_ended_touch,
                            .background = look::white}};

}  // namespace app::load_prices_screen
