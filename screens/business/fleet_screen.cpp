// What an owner can see of the vehicles that others drive for him.
#include "app/platform/runtime.h"
#include "fleet_screen.sql.h"
#include "screens/business/fleet_vehicle.h"
#include "screens/wallet/plans.h"

namespace app::fleet_screen {

// Offers an owner three lists of his fleet's vehicles: the whole fleet, those online and those
// offline. Each button calls show_vehicles(), which first asks the server whether the user has a
// fleet. Without one he is sent to the page about fleets; otherwise the picker opens, and the
// vehicle he selects is kept in fleet_vehicle before its own screen is opened.
static Response Resp_Get_Cars_in_Fleet{"Resp_Get_Cars_in_Fleet"};
static Wait wait_for_fleet;

// Gives _Currency_Format the shape that a picker's column expects: one string in, one string out.
static std::string balance_to_read(const std::string& balance) { return _Currency_Format(balance); }

static const PickerColumn state{.name = "STATUS", .share = 2, .shown_as = _Word};
// The numbers are shares of a line: the plan's name has 2 parts and its expiry 1, so they divide
// the line as two thirds and one third. With the wallet's balance, a driver's line is divided 2 :
// 3 : 2.
static const PickerLine car{{"CAR"}},
    plan{{"PLAN_NAME", 2}, {"PLAN_COVERAGE_EXPIRES_YYYY_MM_DD", 1, engine::Align::right, day_to_read}},
    driver{state, {"FULLNAME", 3}},
    driver_with_wallet{state, {"FULLNAME", 3}, {"WALLET_BALANCE", 2, engine::Align::right, balance_to_read}};

// The list of the whole fleet is the one that shows the drivers' balances; the other two use the
// shorter `driver` line.
static const Picker Fleet_Vehicle_List = {.name = "Fleet_Vehicle_List",
                                          .title = "Select Vehicle",
                                          .rows = sql::fleet_vehicles,
                                          .lines = {car, plan, driver_with_wallet},
                                          .nothing = "You have no added any vehicles to your fleet yet",
                                          .note = {"The cars in this list belong to your fleet"},
                                          .picture = "Backgrounds/MyVehicles.png"};
static const Picker Fleet_Online_Vehicle_List = {.name = "Fleet_Online_Vehicle_List",
                                                 .title = "Select Vehicle",
                                                 .rows = sql::fleet_vehicles_online,
                                                 .lines = {car, plan, driver},
                                                 .nothing = "There are no cars online at this moment",
                                                 .note = {"The cars in this list are working right now"},
                                                 .picture = "Backgrounds/MyVehicles.png"};
static const Picker Fleet_Offline_Vehicle_List = {.name = "Fleet_Offline_Vehicle_List",
                                                  .title = "Select Vehicle",
                                                  .rows = sql::fleet_vehicles_offline,
                                                  .lines = {car, plan, driver},
                                                  .nothing = "There are no cars offline at this moment",
                                                  .note = {"The cars in this list are not working right now"},
                                                  .picture = "Backgrounds/MyVehicles.png"};

// The id has to be set before the change of screen, since the vehicle's screen and its map both
// send fleet_vehicle in their requests.
static void Selection_of_Fleet_Vehicle(const Row& vehicle) {
    fleet_vehicle = vehicle["ID"];
    _Goto(screens::fleet_vehicle);
}

// Tells a user without a fleet how to get one. A lost answer doesn't count as "no fleet".
static void show_vehicles(const Picker& vehicles) {
    // Keeps a reference to the picker until the answer arrives, so a picker passed in must outlive
    // the request, as the static ones above do.
    const auto received = [&vehicles] {
        wait_for_fleet(false);
        // The wait has already ended here, so neither the page about fleets nor the picker opens
        // with it still on.
        if (Resp_Get_Cars_in_Fleet.none()) return _Goto(screens::about_fleets);
        pick_from(vehicles, {{"_parameter_UserID", UserID}}, Selection_of_Fleet_Vehicle);
    };
    wait_for_fleet(true);
    _DB_Retrieve_Light(_Server_URL, sql::has_fleet, {{"UID", UserID}}, Resp_Get_Cars_in_Fleet,
                       unless_left(received));
}

static void create() {
    // first_y is the middle of the first button, half its height below the page's top. A step is
    // one height plus 12, which leaves a gap of 12 between neighbours.
    constexpr double first_y = page_top + look::button_height / 2, step = look::button_height + 12;
    band_title(_Word("Fleet Management"));
    const Object lists =
        engine::make_group({_scene_globalScene, 0, 0, look::width, look::height - look::tabbar_height, 0, 0});
    // The wait is tied to the group that holds the buttons, so the group has to exist first; the
    // buttons are then created inside it.
    wait_for_fleet = {lists, band_wait("fleet_wait")};
    const Inside inside(lists);
    button("fleet_all_cars", first_y, _Word("Cars and Drivers"), [] { show_vehicles(Fleet_Vehicle_List); });
    button(
        "fleet_cars_online", first_y + step, _Word("Cars Online"),
        [] { show_vehicles(Fleet_Online_Vehicle_List); }, ButtonRole::outlined);
    button(
        "fleet_offline_cars", first_y + 2 * step, _Word("Cars Offline"),
        [] { show_vehicles(Fleet_Offline_Vehicle_List); }, ButtonRole::outlined);
    picture("fleet", look::center, 480, look::inner_width, 243, "Backgrounds/Makers.jpg", {},
            look::card_radius);
}

// A request may still have been open when the user left. Its handler is wrapped in unless_left(),
// so the wait can't count on it to be ended and is reset at each opening.
static void form68_Portrait_scene_beforeLoad() {
    wait_for_fleet(false);
    _Create_Floating_Tabbar(0);
}

static const Screen screen{{.number = 68, .create = create, .before_load = form68_Portrait_scene_beforeLoad}};

}  // namespace app::fleet_screen
