// The business hub: the menu from which the user drives, runs businesses, and looks after what is his.
#include "app/platform/runtime.h"
#include "business_screen.sql.h"
#include "screens/account/work_zone.h"
#include "screens/business/new_orders.h"
#include "screens/business/records.h"
#include "screens/maps/offline_maps_screen.h"
#include "screens/ride/car_report.h"
#include "screens/ride/trips.h"
#include "screens/wallet/sos_plan.h"

namespace app::business_screen {

static Response Resp_Get_Active_Count{"Resp_Get_Active_Count"};
static Response Resp_Cancelling_Multiple_Rides_in_Progress{"Resp_Cancelling_Multiple_Rides_in_Progress"};

static double _Active_Vehicles = 0, _Active_Businesses = 0;
static const OfUser records_of_user{_Active_Vehicles, _Active_Businesses};
static HubMenu options;
static Wait& wait_for_server = options.wait_for_server;

// ---- what the server knows of the user's business

static void show_only_for_businesses(bool only) {
    if (only == _Delivery_Own_Driver_Vehicle) return;
    _Delivery_Own_Driver_Vehicle = only;
    _Save_To_Disk("$D_Own_Driver_Vechicle", only ? "true" : "false");
    options.renew();
}

// Without an answer both counts are 0. That is never taken for the truth: see with_active().
static void Active_Count_Received(bool only_for_businesses_before) {
    const Row vehicles = Resp_Get_Active_Count.DB_REC, businesses(Resp_Get_Active_Count.DB_REC, 2);
    _Active_Vehicles = _Val(vehicles["N"]);
    _Active_Businesses = _Val(businesses["N"]);
    if (_Active_Businesses > 0) look_for_new_orders();
    // The user may have chosen anew since then.
    if (vehicles["ONLY_FOR_BUSINESS"].empty() || _Delivery_Own_Driver_Vehicle != only_for_businesses_before)
        return;
    show_only_for_businesses(vehicles.is("ONLY_FOR_BUSINESS"));
}

static void load_active_counts(std::function<void()> next) {
    const auto received = [before = _Delivery_Own_Driver_Vehicle, next = std::move(next)] {
        Active_Count_Received(before);
        next();
    };
    _DB_Retrieve_Light(_Server_URL, sql::active_counts, {{"UserID", UserID}}, Resp_Get_Active_Count, received,
                       either_way);
}

// Goes on if there are any. None may mean that the answer is still on its way or was lost, or that the first
// one has just been approved: so the server is asked again.
static void with_active(const double& count, void (*next)(), void (*tell_none)()) {
    if (count > 0) return next();
    wait_for_server(true);
    load_active_counts([=, &count] {
        wait_for_server(false);
        if (Resp_Get_Active_Count.failed())
            return network_error([=, &count] { with_active(count, next, tell_none); });
        count > 0 ? next() : tell_none();
    });
}

// ---- what the rows do

static void end_double_rides(std::function<void()> next, std::function<void()> on_failed) {
    _DB_Retrieve_Light(_Server_URL, sql::end_double_rides, {{"UID", UserID}},
                       Resp_Cancelling_Multiple_Rides_in_Progress, std::move(next), std::move(on_failed));
}

static void _Cancel_All_Active_Rides_for_Driver() {
    wait_for_server(true);
    end_double_rides(
        [] {
            wait_for_server(false);
            _Goto(screens::driver_console);
        },
        [] {
            wait_for_server(false);
            network_error(_Cancel_All_Active_Rides_for_Driver);
        });
}

// A driver finds the job that he has in hand also without a network. With one, the server has the last word.
static void go_on_with_job() {
    drive_with_this_phone();
    open_job();
    const auto agree = [] {
        if (!drives()) return _Goto(screens::driver_console);
        if (screen_of(job) != _a) open_job();
    };
    end_double_rides([agree] { look_at_trips(agree); }, {});
}

static void tell_no_vehicles() {
    _Msgbox(_Word("Loading Active Vehicles"),
            _Word("You have no active vehicles on your account. Add a vehicle and have it approved by our "
                  "platform.") +
                "\n\n" + _Word("If you have active vehicles close this popup and try again.") + "\n\n" +
                _Word("Due to internet problems if you still can't continue, close the App and try again"));
}

static void drive() {
    if (drives()) return go_on_with_job();
    with_active(_Active_Vehicles, _Cancel_All_Active_Rides_for_Driver, tell_no_vehicles);
}

static void run_business() {
    with_active(
        _Active_Businesses, [] { _Goto(screens::my_stores); },
        [] {
            _Msgbox(_Word("No Active Businesses"), _Word("You have no active businesses on your account. Add "
                                                         "a business and have it approved by our platform."));
        });
}

static void _Set_Driver_For_Business(bool only) {
    wait_for_server(true);
    Update_Vehicles_State(only, [only](bool is_told) {
        wait_for_server(false);
        if (is_told) return show_only_for_businesses(only);
        // Also where he has gone on to something else: he would wait for jobs that never reach him.
        network_error(anywhere, [only] { _Set_Driver_For_Business(only); });
    });
}

static void ask_only_for_businesses() {
    ask(_Word("Drive only for Businesses"), {.yes = _Word("Yes"),
                                             .on_yes = [] { _Set_Driver_For_Business(true); },
                                             .no = _Word("No"),
                                             .on_no = [] { _Set_Driver_For_Business(false); }});
}

static void track_active_orders() {
    Recent_Orders_Type = 2;
    _Goto(screens::active_orders);
}

static void show_delivery_contacts() {
    _Delivery_Contacts = true;
    _Goto(screens::contacts);
}

static void show_movements(bool is_summary) {
    _special_movements = is_summary;
    _Goto(screens::movements);
}

static void download_maps(const std::string& area, const std::string& pack) {
    map_to_download_text = _Word(area);
    map_to_download = _Server_URL + pack;
    _Goto(screens::offline_maps);
}

// ---- the menu

static bool has_map_packs() { return brand().name == "quorvia"; }

static std::string caption_of_only_for_businesses() {
    return _Word("Drive only for Businesses") + " [" +
           (_Delivery_Own_Driver_Vehicle ? _Word("Active [option]") : _Word("Inactive [option]")) + "]";
}

static constexpr MenuOption menu[] = {
    {"", "Business [menu]", "", nullptr},
    {"DRIVE", "Drive your Vehicle", "vehicle_icon", drive},
    {.key = "DRIVE_FB",
     .icon = "vehicle_icon",
     .run = ask_only_for_businesses,
     .caption = caption_of_only_for_businesses},
    {"Fleet_Management", "Monitor your Fleet", "vehicle_icon", [] { _Goto(screens::fleet); }},
    {.key = "BUSINESS",
     .label = "Run your Business",
     .icon = "store_icon",
     .run = run_business,
     .count = new_orders},
    {"Track_Active_Orders", "Track Active Orders", "store_icon", track_active_orders},
    {"Delivery_Contacts", "Delivery Contacts", "store_icon", show_delivery_contacts},
    {"", "Settings", "", nullptr},
    {"ADD_VEHICLE", "Add a Vehicle", "addcar_icon", [] { add_record(RecordKind::vehicle, wait_for_server); },
     Needs::real_position},
    {"ADD_BUSINESS", "Add a Business", "addstore_icon",
     [] { add_record(RecordKind::business, wait_for_server); }, Needs::real_position},
    {"ADD_BUSINESS_ONLY", "Advertise your Business", "addstore_icon",
     [] { add_record(RecordKind::advertisement, wait_for_server); }, Needs::real_position},
    {"ADD_ITEM", "Add a Store Item", "addstore_icon", [] { add_record(RecordKind::item, wait_for_server); }},
    {"SELECT_VEHICLE", "My Vehicles", "myvehicles_icon", [] { edit_record(RecordKind::vehicle); },
     Needs::real_position},
    {"SELECT_BUSINESS", "My Businesses", "mybusinesses_icon", [] { edit_record(RecordKind::business); },
     Needs::real_position},
    {"SELECT_ADVERTISEMENT", "My Advertisements", "mybusinesses_icon",
     [] { edit_record(RecordKind::advertisement); }, Needs::real_position},
    {"SELECT_ITEMS", "My Store Items", "mybusinesses_icon", [] { edit_record(RecordKind::item); }},
    {"Cancel_Veh_Plans", "Cancel Vehicle Plan", "vehicle_icon",
     [] { cancel_plan_of(RecordKind::vehicle, wait_for_server); }},
    {"Cancel_Bus_Plans", "Cancel Business Plan", "store_icon",
     [] { cancel_plan_of(RecordKind::business, wait_for_server); }},
    {"", "My Account", "", nullptr},
    {"STAMOV", "Summary of Movements", "mybusinesses_icon", [] { show_movements(true); }},
    {"DETMOV", "Detailed Movements", "mybusinesses_icon", [] { show_movements(false); }},
    {.label = "Download Maps", .is_offered = has_map_packs},
    {"MAP_PLAYA", "Playa del Carmen", "mybusinesses_icon",
     [] { download_maps("Playa del Carmen", "/Playa.zip"); }},
    {"MAP_PALENQUE", "Palenque", "mybusinesses_icon", [] { download_maps("Palenque", "/Palenque.zip"); }},
};

// ---- another screen may send the user here to go on with one of the options at once

namespace {
struct Shortcut {
    std::string_view name, key;
    bool needs_position;
};
}  // namespace

static constexpr Shortcut shortcuts[] = {{"*new_vehicle*", "ADD_VEHICLE", true},
                                         {"*new_business*", "ADD_BUSINESS", true},
                                         {"*new_advertisement*", "ADD_BUSINESS_ONLY", true},
                                         {"*my_vehicles*", "SELECT_VEHICLE", false},
                                         {"*my_businesses*", "SELECT_BUSINESS", false}};

static void take_shortcut() {
    const std::string name = std::exchange(Automatic_Business_Option, "");
    if (name.empty() || needs_account()) return;
    for (const Shortcut& shortcut : shortcuts)
        for (const MenuOption& option : menu)
            if (name == shortcut.name && option.key == shortcut.key &&
                !(shortcut.needs_position && needs_real_position()))
                return option.run();
}

// ---- the screen

static void back_to_home() {
    Selected_Tabbar = 0;
    _Goto(screens::home);
}

static void create() {
    header_band("businesses_band");
    text("business_title", look::margin, look::header_height / 2, 340, 44, _Word("Businesses"), look::heading,
         look::white);
    picture("aviso_no_login", look::center, 260, 200, 200, "Business_no_login.png");
    text("aviso_no_login", look::center, 444, look::inner_width - 48, 140,
         _Word("To access to the business options you need to login with your account."), look::heading,
         look::ink, engine::Align::center);
    button("aviso_no_login", look::center, 560, 200, _Word("Sign In"), [] { _Goto(screens::sign_in); });
    options.create("businesses_options", menu, look::header_height, band_wait("business_wait_to_load"));
    on_new_orders([] { options.renew(); });
}

static void _Recreate_Menu() {
    _Visible("*_aviso_no_login", UserID == 0);
    options.show(UserID != 0);
    options.renew();
}

static void form37_Portrait_scene_beforeLoad() {
    constexpr double business_tab = 2;
    wait_for_server(false);
    _Create_Floating_Tabbar(business_tab);
    _Recreate_Menu();
    Display_Ad_Campaign();
    Get_App_Settings();
    if (UserID == 0) return;
    Get_Alerta_SOS_Status(UserID, _Current_Alert_SOS_Status);
    load_active_counts([] {});
}

static const Screen screen{{.number = 37,
                            .create = create,
                            .before_load = form37_Portrait_scene_beforeLoad,
                            .active = take_shortcut,
                            .back = back_to_home}};

}  // namespace app::business_screen
