// The driver's console: he goes online with one of his vehicles, gets offers, and drives to the passenger.
#include "screens/trip/driver_console_screen.h"

#include "app/platform/runtime.h"
#include "app/values/at_start.h"
#include "driver_console_screen.sql.h"
#include "screens/maps/drive_map.h"
#include "screens/maps/panel.h"
#include "screens/ride/car_report.h"
#include "screens/ride/fares.h"
#include "screens/ride/trips.h"
#include "screens/trip/job_card.h"
#include "screens/trip/offers.h"
#include "screens/trip/pickup.h"
#include "screens/trip/shift.h"
#include "screens/trip/suspension.h"
#include "screens/trip/trip_controls.h"
#include "screens/wallet/wallet.h"

namespace app::driver_console_screen {

// Runs the driver's work as a state machine. go_on_with is the one place that changes the state:
// it ends the timers and callbacks of the last state and shows the next. A state that needs the
// server asks through ask_until_answered, which repeats the question until an answer calls
// go_on_with again. Callbacks are wrapped by in_this_state, so a late answer can't move a state
// that is over. The usual path is checking, offline, choosing, going_online, online and, with a
// job, driving; what touches the display goes through run_at with the console, as the driver may
// be on another screen.
static Response Vehicles_List_Resp{"Vehicles_List_Resp"};
static Response resp_set_vehicles_on{"resp_set_vehicles_on"};
static Response Plan_of_Job_Resp{"Plan_of_Job_Resp"};
static Object vehicle_panel, button_give_up;
static Workplace console;

constexpr double vehicle_row_height = 96;
static Record vehicles;              // that the driver can go online with
static std::string vehicle_in_work;  // the one that he has chosen, in words
static const OfUser vehicles_of_user{vehicles, vehicle_in_work};

// ---- where the driver stands

static State current = State::checking;
static Attempt stay;  // in it

State state() { return current; }

// Compares by the order of State, so a new state must be put at the right place in the enum:
// going_online, online, offered and accepting count as work, driving doesn't.
static bool is_working() { return current >= State::going_online && current <= State::accepting; }
static const AtStart keeps_ads_away{[] { no_ads_while([] { return is_working() || drives(); }); }};

std::function<void()> in_this_state(std::function<void()> work) {
    // Both the state and the stay are read when the work is wrapped, not when it runs. Wrap only
    // after go_on_with has begun the state that the work belongs to; wrapped earlier, it would end
    // with the state before.
    if (is_working()) work = [work = std::move(work)] { whatever_shows(work); };
    return stay.unless_over(std::move(work));
}

static bool is_silent = false;

static std::string no_connection() { return _Word("We can't reach our server right now."); }

struct Status {
    std::string text, advice;
};
static Status of_offer;  // what has become of the last one, for some seconds
static const OfUser status_of_user{of_offer};
static const OfUser state_of_user{[] { stay.end(); }};

static bool is_online() { return current == State::online || current == State::offered; }
static bool is_offline() { return current == State::offline || current == State::choosing; }

static Status status() {
    // Silence outranks the state, and a missing position outranks the network as its explanation,
    // since the driver can do something about that himself.
    if (is_silent && !position_is_known())
        return {
            _Word("Your location is disabled"),
            _Word("Please close the App completely and go to your phone settings to turn on your location "
                  "(GPS).")};
    if (is_silent) return {_Word("Network Error"), no_connection()};
    if (is_online())
        return of_offer.text.empty() ? Status{_Word("You are online"), vehicle_in_work} : of_offer;
    return {is_offline() ? _Word("You can go online") : _Word("Wait"), ""};
}

static void show_state() {
    const auto [text, advice] = status();
    show_trip_status(text, advice);
    // Each change of state hides the button again; tell_way_out brings it back once the new state
    // has waited too long.
    button_give_up.show(false);
    _Visible("img_go_button", current == State::offline);
    _Visible("img_off_button", is_online());
    // Leaves checking, going_online and accepting, the same three states for which wait_for_server
    // sets its patience.
    _Visible("img_1363881", !is_online() && !is_offline() && current != State::driving);
    if (current != State::choosing) vehicle_panel.remove();
}

// He may have gone on with another phone meanwhile.
void show_silence(bool silent) {
    // Only a change goes on from here: the exchange stores the new value and gives the old one, so
    // repeated reports of the same silence redraw nothing.
    if (std::exchange(is_silent, silent) == silent) return;
    if (!silent) check_vehicle();
    run_at(console, show_state);
}

void tell_of_offer(const std::string& text, const std::string& advice) {
    constexpr double reading_ms = 6000;
    static Timer end;
    const auto show = [](const Status& latest) {
        of_offer = latest;
        if (is_online()) run_at(console, show_state);
    };
    if (_a != screens::driver_console) return _Flying_Box(text + (advice.empty() ? "" : "\n" + advice));
    show({text, advice});
    // Without this the timer of an earlier message would wipe the new one: told at 0 and 4
    // seconds, the second would vanish at 6 instead of 10.
    _Timer_Cancel(end);
    end = _Timer_Create(anywhere, reading_ms, [show] { show({}); });
}

// ---- waiting for the server

constexpr double patience_ms = 4000;
static std::function<void()> question, way_out;
static Timer next_question, patience;

static void ask_in(double ms) {
    _Timer_Cancel(next_question);
    // There is one timer for the next question, so a new delay replaces the old one. Being
    // wrapped, it asks nothing once the state is over.
    next_question = _Timer_Create(ms, in_this_state([] { ask_until_answered(question); }));
}

void ask_until_answered(std::function<void()> ask) {
    question = ask;
    // The timer is set before the question is asked. A failure calls ask_again, which replaces the
    // 4 seconds with one: failed after half a second, it is asked again at 1.5 seconds. The other
    // way round, a question that fails at once would wait the full 4 seconds, and one answered at
    // once would leave a timer behind.
    ask_in(patience_ms);
    ask();
}

void ask_again() { ask_in(1000); }

static void tell_way_out() {
    run_at(console, [] {
        show_trip_status(_Word("Wait"), no_connection());
        // A state begun without a way out, such as the check for a job in hand, tells of the
        // missing connection but offers no button.
        button_give_up.show(way_out != nullptr);
        if (way_out) place_trip_status(sheet_top);
    });
}

static void give_up_waiting() {
    // The copy is needed: leaving calls go_on_with, which overwrites way_out while the function is
    // still running.
    const auto leave = way_out;  // which begins another state
    leave();
}

static void end_question() {
    _Timer_Cancel(next_question);
    _Timer_Cancel(patience);
}

static void wait_for_server(std::function<void()> give_up) {
    const bool waits =
        current == State::checking || current == State::going_online || current == State::accepting;
    end_question();
    way_out = std::move(give_up);
    // Patience counts from the start of the state, not from each question, so repeated questions
    // don't put off the message. It must come after stay.begin, or the wrapped call would belong
    // to the state before.
    if (waits) patience = _Timer_Create(patience_ms, in_this_state(tell_way_out));
}

// The staff may end his shift, or he himself on another phone.
static void watch_shift(bool is_on) {
    constexpr double between_checks_ms = 30000;
    static Timer next_check = 0;
    // Zero means that no check is running. Going from online to offered and back changes nothing
    // here, so the 30 seconds aren't started afresh by each offer.
    if (is_on == (next_check != 0)) return;
    if (!is_on) return _Timer_Cancel(std::exchange(next_check, 0));
    next_check = _Timer_Create(anywhere, between_checks_ms, check_vehicle, 0);
}

void go_on_with(State next, std::function<void()> give_up) {
    // The state and its stay come first, because all that follows reads them or wraps callbacks
    // for them.
    current = next;
    stay.begin(anywhere);
    is_silent = false;
    watch_shift(is_working());
    // Narrower than is_working: in going_online the server hasn't confirmed the vehicle yet, so
    // go_online_with still gets an empty one.
    const bool has_shift = next >= State::online && next <= State::accepting;
    go_online_with(has_shift ? Vehic_Id_Selected.value_or("") : "");
    wait_for_server(std::move(give_up));
    run_at(console, [next] {
        show_state();
        search(next == State::online);
        show_offer(next == State::offered);
        show_pickup(next == State::driving);
    });
}

// ---- a job

// The driver's phone writes the shares that the plan of the vehicle gives. The server has a plan to tell as
// long as that hasn't been done.
static void write_fare(double id) {
    constexpr double pause_ms = 2000;
    // Ends the chain of retries when another job has taken the place of this one; the id is passed
    // along for that comparison.
    if (job.id != id) return;
    const auto ask_again = [id] { _Timer_Create(pause_ms, [id] { write_fare(id); }); };
    if (!App_Settings_Ready) return ask_again();  // they have the fees
    const auto send = [id] {
        // Checked again, as the job may have changed while the plan was on its way. No plan found
        // means that the shares are written already, so nothing is sent or repeated.
        if (job.id != id || !Plan_of_Job_Resp.found()) return;
        const Row plan = Plan_of_Job_Resp.DB_REC;
        const Fare fare = accepted_fare(job, {plan["COMMISSION_TYPE"], plan["APP_COMMISSION"].number()});
        send_until_answered(UserID, sql::accepted_fare,
                            {{"BarePlan", plan["PLAN_NAME"]},
                             {"CCFEE", fare.card_fee},
                             {"APaid", fare.total},
                             {"Apro", fare.for_driver},
                             {"APlat", fare.for_platform},
                             {"JobID", id},
                             {"UID", UserID}});
    };
    _DB_Retrieve_Light(_Server_URL, sql::plan_of_job, {{"JobID", id}, {"UID", UserID}}, Plan_of_Job_Resp,
                       send, ask_again);
}

// His other phone may have gone on with it meanwhile: the console waits for nothing any more, wherever he
// goes.
static void show_job() {
    // True when the job's own screen is this console, which means that the passenger is still to
    // be picked up. Otherwise open_job leads to the other screen, last, when the state is already
    // driving.
    const bool is_fetching = screen_of(job) == screens::driver_console;
    drive_with_this_phone();
    if (is_fetching) console_map.go_to(DriveMap::Mark::pickup, job.origin);
    go_on_with(State::driving);
    if (!is_fetching) open_job();
}

void take_up_job() {
    Vehic_Id_Selected = job.vehicle_id;
    // Remembers the vehicle as a number, so that Vehicles_List_Completed can take the same one
    // online again when _Automatic_GoDrive is set.
    _Automatic_GoDrive_Last_Id_Vehicle = _Val(job.vehicle_id);
    write_fare(job.id);
    show_job();
}

static void rest();

// Shows the job at once, also without a network.
static void come_back_to_job() {
    show_job();
    // The trips as now known may differ from what was shown: without a job he goes to rest, and
    // with one that belongs on another screen that screen opens. Otherwise the console stays as it
    // is.
    const auto go_on = [] {
        if (!drives()) return rest();
        if (screen_of(job) != screens::driver_console) open_job();
    };
    look_at_trips(in_this_state(go_on));
}

void look_for_job_in_hand() {
    go_on_with(State::checking);
    ask_until_answered([] {
        // The callbacks are wrapped anew at each asking. Success leads to another state and so
        // ends the question; failure only shortens the wait for the next one.
        look_at_trips(in_this_state([] { drives() ? take_up_job() : rest(); }), in_this_state(ask_again));
    });
}

// ---- offline

static void go_online(const std::string& vehicle);

static void Vehicles_List_Completed() {
    vehicles = Vehicles_List_Resp.DB_REC;
    go_on_with(State::offline);
    // The exchange clears the wish as it reads it, so he is taken online by himself once and not
    // after every later list.
    if (std::exchange(_Automatic_GoDrive, false)) go_online(_Str(_Automatic_GoDrive_Last_Id_Vehicle));
}

// The server takes him offline with the same statement that answers his vehicles: it and the console agree. A
// vehicle that another phone of his has taken online after this one stays online.
static void rest() {
    go_on_with(State::checking);
    ask_until_answered([] {
        _DB_Retrieve_Light(_Server_URL, sql::vehicles,
                           {{"UID", UserID}, {"VID", Vehic_Id_Selected.value_or("")}, {"shift", shift()}},
                           Vehicles_List_Resp, in_this_state(Vehicles_List_Completed),
                           in_this_state(ask_again));
    });
}

// He needs no answer for that.
static void stop_working() {
    end_shift();
    go_on_with(State::offline);
}

static void tell_vehicle_is_off() { _Flying_Box(anywhere, _Word("Your vehicle is not online any more.")); }

// Somebody else has taken the vehicle offline.
static void setting_vehicles_off_completed() {
    // In the other states the news is passed over: offline there is nothing to end, and in
    // going_online or accepting an answer is still awaited.
    if (current != State::online && current != State::offered) return;
    rest();
    tell_vehicle_is_off();
}

static void _Display_List_of_Vehicles() {
    Automatic_Business_Option = "*my_vehicles*";
    _Goto(screens::business);
}

// Who does something else by now isn't led away from it.
static void tell_no_vehicles() {
    if (_a != screens::driver_console) return tell_vehicle_is_off();
    const std::string blank_line = "\n\n";
    _Msgbox(
        _Word("No vehicles available to work."),
        _Word("You are going to be redirected to your vehicle list. If you have an approved vehicle add a "
              "plan in the option `Plan Name`.") +
            blank_line + _Word("If you have a vehicle and it is not approved you must contact our offices.") +
            blank_line + _Word("If you have not added a vehicle you must add one."),
        _Display_List_of_Vehicles, _Word("Ok"));
}

// ---- going online

// Without an answer the vehicle has lost its approval or its plan meanwhile.
static void setting_vehicles_on_completed() {
    // rest also fetches the list again, so the vehicle that was refused isn't offered from an old
    // one.
    if (!resp_set_vehicles_on.found()) {
        rest();
        return tell_no_vehicles();
    }
    const Row vehicle = resp_set_vehicles_on.DB_REC;
    _Current_Vehicle_Type = vehicle["CARTYPE1"];
    // Must be set before go_on_with, which shows these words under "You are online".
    vehicle_in_work = vehicle["MAKE"] + " " + vehicle["MODEL"] + " · " + vehicle["LICENSEPLATE"];
    go_on_with(State::online);
}

static void take_online(const std::string& vehicle) {
    // If the server stays silent, the way out is the same as the OFF button: the shift ends and he
    // is offline at once.
    go_on_with(State::going_online, stop_working);
    ask_until_answered([vehicle] {
        _DB_Retrieve_Light(_Server_URL, sql::vehicle_online,
                           {{"VID", vehicle},
                            {"UID", UserID},
                            {"shift", shift()},
                            {"Current_Vehicle_GeoFence", work_zone()}},
                           resp_set_vehicles_on, in_this_state(setting_vehicles_on_completed),
                           in_this_state(ask_again));
    });
}

static void go_online(const std::string& vehicle) {
    // The shift has to begin before the request, which sends shift() along with the vehicle.
    begin_shift();
    Vehic_Id_Selected = vehicle;
    _Automatic_GoDrive_Last_Id_Vehicle = _Val(vehicle);
    take_online(vehicle);
}

// ---- the choice of a vehicle

static void table_select_vehicle_onRowRender(const RowEvent& event) {
    // The rows carry no data of their own; their index points into vehicles. The two must keep the
    // same order and length while the panel is open.
    const Row vehicle(vehicles, event.index);
    constexpr double left = look::margin, width = look::inner_width - 32;
    engine::make_line(event.row, {left, 0}, {look::width - left, 0}, look::hairline, 1);
    text("vehicle_plan", left, 24, width, 22,
         captioned(_Word("Current Plan:"), vehicle["PLAN_NAME"]) + " " +
             captioned(_Word("Car Type:"), vehicle["CARTYPE1"]),
         look::strong, look::ink);
    text("vehicle_name", left, 48, width, 22,
         captioned(_Word("Vehicle Information:"),
                   vehicle["MAKE"] + " " + vehicle["MODEL"] + " " + vehicle["YEAR"]),
         look::body, look::muted);
    text("vehicle_plate", left, 72, width, 22, vehicle["LICENSEPLATE"] + " " + vehicle["COLOR"], look::body,
         look::muted);
    picture("choose_vehicle", look::width - left - 12, vehicle_row_height / 2, 24, 24,
            "Map_Icons/Arrow_Icon.png");
}

static void table_select_vehicle_onRowRelease(const RowEvent& event) {
    // The first tap moves the state on to going_online, so a second one on the same or another row
    // does nothing.
    if (current == State::choosing) go_online(Row(vehicles, event.index)["ID"]);
}

static void img_back_table_vehicles_ended_touch() { go_on_with(State::offline); }

static void choose_vehicle() {
    constexpr double top = 620, height = look::height - top - panel_head;
    const Panel panel = open_panel(top, _Word("Select a Vehicle."), img_back_table_vehicles_ended_touch);
    vehicle_panel = panel.all;
    const Inside sheet(panel.sheet);
    const Object table =
        _Create_Table("select_vehicle", look::center, panel_head + height / 2, look::width, height,
                      table_select_vehicle_onRowRender, table_select_vehicle_onRowRelease);
    for (int i = 0; i < vehicles.RECORDCOUNT; ++i) add_clear_row(table, vehicle_row_height, false);
}

// ---- GO

static void refuse_debtor() {
    tell_debt(_Word("Your credit limit is not enough to get you online. Please top up your wallet and try "
                    "again."),
              -_Wallet_Current_Balance, _Credit_Limit);
}

// Goes on if the driver may work here and now, or tells him why not.
static void if_he_may_work(std::function<void()> next) {
    // What the phone knows by itself is checked first, and the first obstacle is the one he is
    // told. Only when all of it passes is the server asked for the balance.
    if (GPS_Type_Detected != "Real GPS")
        return _Msgbox(_Word("Your location is disabled"),
                       _Word("Please close the App completely and go to your phone settings to turn on your "
                             "location (GPS)."));
    if (work_zone() != _Current_UserPay_Geofence)
        return _Msgbox(_Word("Warning"),
                       _Word("Your vehicle belongs to ... {area}. It only can operate in that area.",
                             {{"area", _Current_UserPay_Geofence}}));
    if (!_Services_Activated) return tell_idle(-_Wallet_Current_Balance);
    if (vehicles.RECORDCOUNT == 0) return tell_no_vehicles();
    const auto balance_known = [next = std::move(next)] {
        go_on_with(State::offline);
        // A debt equal to the limit still passes: 20 against 20 goes on, 30 against 20 is refused.
        // Without a debt the limit doesn't matter.
        const bool owes_too_much = _Wallet_Debt > 0 && _Wallet_Debt > _Credit_Limit;
        owes_too_much ? refuse_debtor() : next();
    };
    // Unlike the other questions, a failure here isn't repeated: he is back offline and told, and
    // can press GO again. Only silence makes the question go out once more.
    const auto balance_unknown = [] {
        go_on_with(State::offline);
        network_error();
    };
    go_on_with(State::checking, [] { go_on_with(State::offline); });
    ask_until_answered(
        [=] { _Get_Wallet_Balance("", in_this_state(balance_known), in_this_state(balance_unknown)); });
}

static void ask_for_vehicle() {
    go_on_with(State::choosing);
    choose_vehicle();
    if (_Delivery_Own_Driver_Vehicle)
        _Msgbox("", _Word("Vehicles configured to operate only for specific businesses."));
}

static void img_go_button_ended_touch() { if_he_may_work(ask_for_vehicle); }

// ---- the screen

// A driver who has looked at other screens is still online.
static void enter_console() {
    if (is_working()) return;
    // A pickup that the phone already knows is shown without waiting for the server. From any
    // other state outside work, each visit asks anew whether he has a job in hand.
    const bool is_fetching = current == State::driving && drives() && !job.is_started;
    is_fetching ? come_back_to_job() : look_for_job_in_hand();
}

static void show_position() {
    // The pickup hears of each position, also behind other screens; the map is moved only while
    // the console shows.
    pickup_position_changed();
    if (_a != screens::driver_console) return;
    console_map.move_car(_Global_Lat, _Global_Lon, _Global_Ang);
}

static void back() {
    if (current == State::choosing) return img_back_table_vehicles_ended_touch();
    Close_More_Info();
}

// GO, OFF and the waiting picture share this spot, 788 - 68 = 720. show_state shows at most one of
// them, and none while he chooses a vehicle or drives.
constexpr double button_y = sheet_top - 68;

static void round_button(const std::string& name, const std::string& word, const std::string& image,
                         TouchHandler on_tap) {
    constexpr double size = 96, word_width = 68;
    const Inside button(icon(name, look::center, button_y, size, image, std::move(on_tap)));
    text(name + "_word", size / 2, size / 2, word_width, 36, word, {"", true, 26}, look::white,
         engine::Align::center);
}

static void create() {
    // Comes first, since run_at needs this workplace for all that the states show.
    console = workplace();
    console_map.create();
    console_map.compass("compass2", 0);
    const Object sos = sos_control("sos2", 2);
    zoom_controls("map3", look::width - look::margin - 58, sheet_top - 44, [] { console_map.draw(); });
    create_trip_sheet(sheet_top);
    round_button("go_button", _Word("GO [to work]"), "Map_Icons/Go_Button.png", img_go_button_ended_touch);
    round_button("off_button", _Word("OFF [from work]"), "Map_Icons/Off_Button.png", stop_working);
    wait_picture("1363881", look::center, button_y);
    button_give_up = button("give_up", sheet_top + 126, _Word("Cancel"), give_up_waiting, ButtonRole::plain);
    create_pickup();
    create_offers(sos);
    // Placed after the controls, the pickup and the offers have been made, because going on with a
    // state shows or hides them.
    go_on_with(State::checking);  // the last user's console may have stood elsewhere
    on_position(show_position);
    on_vehicle_off(setting_vehicles_off_completed);
}

static void form32_Portrait_scene_beforeLoad() {
    // The map has to begin before show_position moves the car on it and enter_console may set the
    // way to the pickup.
    console_map.begin();
    show_sos("sos2");
    _Create_Floating_Tabbar(0);
    show_position();
    enter_console();
}

static const Screen screen{
    {.number = 32, .create = create, .before_load = form32_Portrait_scene_beforeLoad, .back = back}};

}  // namespace app::driver_console_screen
