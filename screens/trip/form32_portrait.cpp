// The driver's console: he goes online with one of his vehicles, gets offers, and drives to the passenger.
#include "app/runtime.h"
#include "form32_portrait.sql.h"
#include "screens/trip/console.h"
#include "screens/trip/offers.h"

namespace app::form32 {

// The server's answers land in these shared objects, and each new request with the same one writes
// over the last. What must outlast the answer is taken out of it in the completion handler.
static Response Vehicles_List_Resp{"Vehicles_List_Resp"};
static Response resp_set_vehicles_on{"resp_set_vehicles_on"};
static Response Resp_Plan_of_Job{"Resp_Plan_of_Job"};
static Object table_select_vehicle, vehicle_panel;
static Wait wait_for_balance;
static Record vehicles;  // that the driver can go online with
// The layer that this screen's state is drawn on. It has no view until create() has run, and
// in_this_state() drops its work without one.
static Workplace console;

// ---- where the driver stands

static State state_now = State::checking;
// Grows with each call of go_on_with(), also when the state stays the same, so it tells two visits
// to one state apart where state_now could not.
static int step = 0;

State state() { return state_now; }

// Ties the answer of a request to the moment of asking, so call it after go_on_with(), not before.
// If rest() asks in step 5 and a second rest() makes it step 6, the first answer finds 5 against 6
// and does nothing.
std::function<void()> in_this_state(std::function<void()> work) {
    return [asked_in = step, work = std::move(work)] {
        if (asked_in == step && console.view) whatever_shows(work);
    };
}

// Has to be filled before go_on_with(State::online), which reads it for the line under the status.
static std::string name_of_vehicle;  // that is online

// The one place that changes state_now and step. Going on to any state, even the present one,
// makes the answers still awaited through in_this_state() void.
void go_on_with(State next) {
    struct Look {
        std::string status, details;
        bool can_go = false, can_stop = false;
    };
    // offline and choosing share their words, but only offline offers the GO button: while the
    // driver chooses, the panel is open instead. A state without a case of its own gets the wait
    // text and neither button.
    const auto look_of = [](State state) -> Look {
        switch (state) {
            case State::offline:
                return {_Word("You can go online"), "", true};
            case State::choosing:
                return {_Word("You can go online"), ""};
            case State::online:
            case State::offered:
                return {_Word("You are online"), name_of_vehicle, false, true};
            default:
                return {_Word("Wait"), ""};
        }
    };
    // State and step change before anything is drawn, so that what is called below already finds
    // the new value in state().
    state_now = next;
    ++step;
    const Look look = look_of(next);
    run_at(console, [&] {
        show_trip_status(look.status, look.details);
        _Visible("img_go_button", look.can_go);
        _Visible("img_off_button", look.can_stop);
        _Visible("img_1363881",
                 next == State::checking || next == State::going_online || next == State::accepting);
        _Visible(vehicle_panel, next == State::choosing);
        // These three are told on or off at each change, so a state needs no code for leaving it:
        // going from offered to driving puts the offer away and brings the pickup with the same
        // lines.
        search(next == State::online);
        show_offer(next == State::offered);
        show_pickup(next == State::driving);
    });
}

// ---- a job

// The fare with its bonus, and the shares that the plan of the vehicle gives: the driver's phone writes them,
// once for each job.
static void write_fare() {
    // Tries again after two seconds for as long as the same job is in hand, without a limit on the
    // tries. Once trip.id is another one the chain ends by itself, and the new job has its own
    // from take_up_job().
    const auto ask_again = [job = trip.id] {
        constexpr double pause_ms = 2000;
        _Timer_Create(pause_ms, [job] {
            if (trip.id == job) write_fare();
        });
    };
    if (!App_Settings_Ready) return ask_again();
    const auto answered = [job = trip.id] {
        // The driver may have got another job while this was on its way, and then the shares would
        // be written to the wrong trip. An answer without a plan changes nothing and is not asked
        // for again.
        if (trip.id != job || !Resp_Plan_of_Job.found()) return;
        const Record& plan = Resp_Plan_of_Job.DB_REC;
        // The trip goes into accepted_fare() with its bonus still set, and only then is the bonus
        // cleared. The other way round it would be lost, and left standing it could be counted
        // again on the new total.
        trip.fare = accepted_fare(trip, {plan["COMMISSION_TYPE"][1], plan["APP_COMMISSION"][1].number()});
        trip.bonus = 0;
        send_until_answered(UserID, sql::accepted_fare,
                            {{"BarePlan", plan["PLAN_NAME"][1]},
                             {"CCFEE", trip.fare.card_fee},
                             {"APaid", trip.fare.total},
                             {"Apro", trip.fare.for_driver},
                             {"APlat", trip.fare.for_platform},
                             {"JobID", trip.id},
                             {"UID", UserID}});
    };
    _DB_Retrieve_Light(_Server_URL, sql::plan_of_job, {{"JobID", trip.id}, {"UID", UserID}}, Resp_Plan_of_Job,
                       answered, ask_again);
}

// Needs the job in `trip` already, since the vehicle, the pickup mark and the id that write_fare()
// holds on to are read from there. The vehicle and the driving flag are set before the position is
// reported.
void take_up_job() {
    Vehic_Id_Selected = trip.vehicle_id;
    _Driving_a_Vehicle = true;
    report_position();
    write_fare();
    console_map.go_to(DriveMap::Mark::pickup, trip.origin);
    go_on_with(State::driving);
    if (trip_screen() != "32p") show_trip();
}

// ---- offline

static void add_vehicles() {
    // The list is loaded anew at each return to offline, so the old rows go first. Each row
    // carries only its number, counted from 1 as the records are: three vehicles give 1, 2 and 3,
    // which the render and release handlers use to look into `vehicles`.
    _Delete_All_Rows(table_select_vehicle);
    for (double row = 1; row <= vehicles.RECORDCOUNT; ++row)
        add_clear_row(table_select_vehicle, 96, false, row);
}

static void go_online(const std::string& vehicle);

// The server has taken the driver offline before it answers.
static void Vehicles_List_Completed() {
    vehicles = Vehicles_List_Resp.DB_REC;
    _Driving_a_Vehicle = false;
    run_at(console, add_vehicles);
    // Reading the wish for an automatic start also clears it. If going online then fails and leads
    // back here through rest(), the driver ends offline instead of going round in a loop.
    if (std::exchange(_Automatic_GoDrive, false)) return go_online(_Str(_Automatic_GoDrive_Last_Id_Vehicle));
    go_on_with(State::offline);
}

// The way to offline whenever the server has to be told: from the stop button, a refused vehicle,
// a given up attempt or an entry without a job. The state changes first, so that both callbacks
// belong to the new step. A failed request offers rest() itself as the retry.
static void rest() {
    go_on_with(State::checking);
    _DB_Retrieve_Light(_Server_URL, sql::vehicles, {{"UID", UserID}}, Vehicles_List_Resp,
                       in_this_state(Vehicles_List_Completed), in_this_state([] { network_error(rest); }));
}

// The server has found the vehicle offline, whoever has done that. A job goes on.
static void setting_vehicles_off_completed() {
    // In other states there is nothing to undo: a driver in State::driving keeps his job, and one
    // who is just going online waits for the answer to that.
    if (state() == State::online || state() == State::offered) rest();
}

// ---- going online

static void _Display_List_of_Vehicles() {
    Automatic_Business_Option = "*my_vehicles*";
    _Goto("37p");
}

static void tell_no_vehicles() {
    const std::string blank_line = "\n\n";
    _Msgbox(
        _Word("No vehicles available to work."),
        _Word("You are going to be redirected to your vehicle list. If you have an approved vehicle add a "
              "plan in the option `Plan Name`.") +
            blank_line + _Word("If you have a vehicle and it is not approved you must contact our offices.") +
            blank_line + _Word("If you have not added a vehicle you must add one."),
        _Word("Ok"), "", "", [](const MsgboxEvent&) { _Display_List_of_Vehicles(); });
}

static void setting_vehicles_on_completed() {
    if (!resp_set_vehicles_on.found()) {
        // rest() comes before the message, so that the console has left going_online and loads its
        // list again behind the box.
        rest();
        return tell_no_vehicles();
    }
    const auto value = [](const char* column) { return resp_set_vehicles_on.DB_REC[column][1].text(); };
    _Current_Vehicle_Type = value("CARTYPE1");
    // Make "A", model "B" and plate "123" become "A B · 123".
    name_of_vehicle = value("MAKE") + " " + value("MODEL") + " · " + value("LICENSEPLATE");
    _Driving_a_Vehicle = true;
    report_position();
    go_on_with(State::online);
}

static std::string work_zone() { return _Find_GeoFence(_Global_Lat, _Global_Lon, true, "T").name; }

// The id is kept as a number for a later automatic start, which turns it back into text. A retry
// takes the same vehicle, held by the closure, and a cancel goes through rest(), so the state
// never hangs in going_online.
static void go_online(const std::string& vehicle) {
    go_on_with(State::going_online);
    Vehic_Id_Selected = vehicle;
    _Automatic_GoDrive_Last_Id_Vehicle = _Val(vehicle);
    const auto setting_vehicles_on_failed = [vehicle] {
        network_error([vehicle] { go_online(vehicle); }, {.can_wait = true, .on_cancel = rest});
    };
    _DB_Retrieve_Light(_Server_URL, sql::vehicle_online,
                       {{"VID", vehicle}, {"UID", UserID}, {"Current_Vehicle_GeoFence", work_zone()}},
                       resp_set_vehicles_on, in_this_state(setting_vehicles_on_completed),
                       in_this_state(setting_vehicles_on_failed));
}

// ---- GO

static void _Current_Balance_Obtained() {
    wait_for_balance(false);
    // This answer does not come through in_this_state(), so it checks for itself that the driver
    // is still offline and still here. Otherwise the vehicle panel could open over a job.
    if (state() != State::offline || visit_is_over()) return;
    // The limit is how far below zero the balance may go. With a limit of 20, a balance of -25 is
    // refused and -20 still passes; a positive balance never gets as far as the comparison.
    if (_Current_Balance < 0 && -_Current_Balance > _Credit_Limit)
        return _Msgbox(_Word("Warning"),
                       _Word("Your credit limit is not enough to get you online. Please top "
                             "up your wallet and try again."));
    go_on_with(State::choosing);
    vehicle_panel.to_front();
    if (_Delivery_Own_Driver_Vehicle)
        _Msgbox("", _Word("Vehicles configured to operate only for specific businesses."));
}

static void img_go_button_ended_touch() {
    // The checks that need no request come first. The GPS check leads, because work_zone() works
    // from the coordinates and says nothing useful without a real position.
    if (GPS_Type_Detected != "Real GPS")
        return _Msgbox(_Word("Your location is disabled"),
                       _Word("Please close the App completely and go to your phone settings to turn on your "
                             "location (GPS)."));
    if (work_zone() != _Current_UserPay_Geofence)
        return _Msgbox(_Word("Warning"), _Word("Your vehicle belongs to ...") + _Current_UserPay_Geofence +
                                             ". " + _Word("It only can operate in that area."));
    if (!_Services_Activated)
        return _Flying_Box(_Word("All vehicles and businesses are idle until you replenish your wallet "
                                 "balance. Your wallet currently reflects a negative balance of") +
                           " - ($" + _Str(_Abs(_Current_Wallet_Balance)) + ")");
    if (vehicles.RECORDCOUNT == 0) return tell_no_vehicles();
    // The spinner started here has to be stopped on both ways out, by _Current_Balance_Obtained()
    // and by the failure handler.
    wait_for_balance(true);
    _Get_Wallet_Balance(UserID, _Current_Balance, "", _Current_Balance_Obtained, [] {
        wait_for_balance(false);
        network_error();
    });
}

// ---- the choice of a vehicle

static void table_select_vehicle_onRowRender(const RowEvent& event) {
    const double row = event.data[1].number();
    // The space after each value lets them be strung together below without separators.
    const auto value = [row](const char* column) { return vehicles[column][row].text() + " "; };
    const Inside inside(event.row);
    constexpr double left = look::margin, width = look::inner_width;
    text("vehicle_plan", left, 20, width, 24,
         _Word("Current Plan:") + " " + value("PLAN_NAME") + _Word("Car Type:") + " " + value("CARTYPE1"),
         look::strong, look::ink);
    text("vehicle_car", left, 46, width, 22,
         _Word("Vehicle Information:") + " " + value("MAKE") + value("MODEL") + value("YEAR"), look::body,
         look::muted);
    text("vehicle_plate", left, 70, width, 22, value("LICENSEPLATE") + value("COLOR"), look::body,
         look::muted);
}

static void table_select_vehicle_onRowRelease(const RowEvent& event) {
    // go_online() leaves State::choosing at once, so a second touch on the list does not send a
    // second request.
    if (state() == State::choosing) go_online(vehicles["ID"][event.data[1].number()]);
}

// Serves the touch beside the panel and the back control of the screen alike, and does nothing
// unless the panel is open. The server is not asked, since choosing has changed nothing there.
static void img_back_table_vehicles_ended_touch() {
    if (state() == State::choosing) go_on_with(State::offline);
}

// ---- entering the console

static void stop_checking() { network_error(enter_console); }

// Who is online stays so, whatever he has looked at meanwhile. All else is as the server says.
void enter_console() {
    // The comparison leans on the order in which State is declared: a state put between
    // going_online and accepting will count as busy here and skip the check with the server.
    if (state() >= State::going_online && state() <= State::accepting) return;
    go_on_with(State::checking);
    // After loading, an id of 0 means that there is no job in hand. Then the vehicles are asked
    // for; otherwise the job is taken up where it stood.
    load_trip(0, in_this_state([] { trip.id != 0 ? take_up_job() : rest(); }), in_this_state(stop_checking));
}

// ---- the screen

static void show_position() {
    // Positions also come in while another screen is showing, and must not draw there.
    if (_a != "32p") return;
    console_map.move_car(_Global_Lat, _Global_Lon, _Global_Ang);
    pickup_position_changed();
}

static void create_vehicle_panel() {
    constexpr double top = 520, list_top = top + 72;
    vehicle_panel = engine::make_group({_scene_globalScene, 0, 0, look::width, look::height, 0, 0});
    const Inside inside(vehicle_panel);
    // The veil is made first and so lies under the sheet and the table: only touches beside them
    // reach it and close the panel.
    on_tap(cover(vehicle_panel, look::veil), img_back_table_vehicles_ended_touch);
    map_sheet(top);
    text("select_vehicle", look::margin, top + 40, look::inner_width, 32, _Word("Select a Vehicle."),
         look::heading, look::ink);
    // The table is placed by its middle. With list_top at 592 and a screen 800 high, that is 696,
    // for a height of 208.
    table_select_vehicle = _Create_Table("select_vehicle", look::center, (list_top + look::height) / 2,
                                         look::width, look::height - list_top,
                                         table_select_vehicle_onRowRender, table_select_vehicle_onRowRelease);
}

static void create() {
    constexpr double button_y = sheet_top - 68, button_size = 96;
    console = workplace();
    console_map.create();
    console_map.compass("compass2", 0);
    sos_control("sos2", 2);
    zoom_controls("map3", look::width - look::margin - 58, sheet_top - 44, [] { console_map.draw(); });
    create_trip_sheet(sheet_top);
    const Object go = icon("go_button", look::center, button_y, button_size, "Map_Icons/Go_Button.png",
                           img_go_button_ended_touch);
    // Lies on the very spot of the GO button. That works because no state sets both can_go and
    // can_stop.
    icon("off_button", look::center, button_y, button_size, "Map_Icons/Off_Button.png", rest);
    create_pickup();
    wait_picture("1363881", look::center, button_y);
    wait_for_balance = {go, wait_picture("wait_for_balance", look::center, button_y - 80)};
    create_vehicle_panel();
    create_offer();
    on_position(show_position);
    register_function("setting_vehicles_off_completed", [](bool) { setting_vehicles_off_completed(); });
    // Comes last, as it shows and hides the buttons, the spinner, the panel, the offer and the
    // pickup that are made above.
    go_on_with(State::checking);
}

static void form32_Portrait_scene_beforeLoad() {
    console_map.begin();
    show_sos("sos2");
    _Create_Floating_Tabbar(0);
    // Draws the car where it is now, without waiting for the next position.
    show_position();
    enter_console();
}

static const Screen screen{{.number = 32,
                            .create = create,
                            .before_load = form32_Portrait_scene_beforeLoad,
                            .back = img_back_table_vehicles_ended_touch}};

}  // namespace app::form32
