/*
 * Asks the server about the user's plan, vehicles, work zone, referral raffle and goals, and puts
 * the answers into globals or onto labels. Every query has a Response of its own, which its
 * callback reads once the answer is there. Results therefore aren't ready when these functions
 * return; code that needs them belongs in the done callback where there is one. A new work zone
 * leads on to further checks and to the raffle of that zone.
 */
#include "app/people/account.h"

#include "account.sql.h"
#include "app/display/dialogs.h"
#include "app/display/properties.h"
#include "app/display/screens.h"
#include "app/platform/geofences.h"
#include "app/platform/query.h"
#include "app/platform/settings.h"
#include "app/values/dictionary.h"
#include "app/values/globals.h"
#include "app/values/numbers.h"
#include "app/values/text.h"

namespace app {

// Static, because the callbacks read them after the function that asked has returned.
static Response Resp_Alerta_SOS_Status{"Resp_Alerta_SOS_Status"};
static Response Resp_User_Plan{"Resp_User_Plan"};
static Response Resp_Vehicles_State{"Resp_Vehicles_State"};
static Response Resp_GeoFence_Reg{"Resp_GeoFence_Reg"};
static Response Resp_Raffle_Referrals{"Resp_Raffle_Referrals"};
static Response Resp_Goals{"Resp_Goals"};

// ---- plans

static std::string plan_line(const Record& plan) {
    // Without a plan name the line says inactive. The expiry goes in brackets after the name, and
    // the brackets are left out when there is none.
    const std::string name = plan["PLAN_NAME"][1], expires = plan["EXPIRES"][1];
    if (name.empty()) return captioned(_Word("Plan SOS"), _Word("Inactive"));
    return captioned(_Word("Plan SOS"), name + (expires.empty() ? "" : " (" + expires + ")"));
}

// The result is written through the reference when the answer comes, so the variable must still
// exist then: a global fits, a local of the caller doesn't. A failed request leaves both it and
// the label as they were. An empty label name means that only the result is wanted.
void Get_Alerta_SOS_Status(double user, bool& result, const std::string& label) {
    const auto received = [&result, label] {
        if (Resp_Alerta_SOS_Status.failed()) return;
        result = Resp_Alerta_SOS_Status.found();
        if (!label.empty()) _Text(label, plan_line(Resp_Alerta_SOS_Status.DB_REC));
    };
    _DB_Retrieve_Light(_Server_URL, sql::sos_cover, {{"UID", user}}, Resp_Alerta_SOS_Status, received);
}

// Calls done after a failure too, with false; the two globals then still hold their former values.
// An empty done is allowed.
void Get_User_Plan_Information(std::function<void(bool is_known)> done) {
    const auto received = [done = std::move(done)] {
        if (!Resp_User_Plan.failed()) {
            _Current_User_Plan = Resp_User_Plan.DB_REC["PLAN_NAME"][1];
            _Current_User_Plan_Expires = Resp_User_Plan.DB_REC["EXPIRES"][1];
        }
        if (done) done(!Resp_User_Plan.failed());
    };
    _DB_Retrieve_Light(_Server_URL, sql::user_plan, {{"UID", UserID}}, Resp_User_Plan, received);
}

// ---- vehicles and work zone

void Update_Vehicles_State() {
    Update_Vehicles_State(_Delivery_Own_Driver_Vehicle, [](bool) {});
}

// Here done is called without a check, so it must not be empty; the short form above passes one
// that does nothing. _This_User_Driver is set before done(true), which can rely on it, and keeps
// its value on failure.
void Update_Vehicles_State(bool only_for_businesses, std::function<void(bool is_told)> done) {
    const auto received = [done = std::move(done)] {
        if (Resp_Vehicles_State.failed()) return done(false);
        _This_User_Driver = _Val(Resp_Vehicles_State.DB_REC["NVEHICLES"][1]) > 0;
        done(true);
    };
    _DB_Retrieve_Light(_Server_URL, sql::vehicles_state,
                       {{"UID", UserID}, {"only_business", only_for_businesses ? "T" : "F"}},
                       Resp_Vehicles_State, received);
}

void _Verify_and_Update_GeoFence_Reg() {
    // The current zone is sent only when the position comes from real GPS; otherwise the query
    // gets an empty one.
    const std::string here = GPS_Type_Detected == "Real GPS" ? _Current_Global_GeoFence : "";
    _DB_Retrieve_Light(_Server_URL, sql::work_zone, {{"UID", UserID}, {"GeoF", here}}, Resp_GeoFence_Reg, [] {
        const std::string zone = Resp_GeoFence_Reg.DB_REC["GEOFENCE_REG"][1];
        // An answer without a zone, or with the one already held, ends here, so the follow-up
        // requests run only on a change.
        if (zone.empty() || zone == _Current_UserPay_Geofence) return;
        _Current_UserPay_Geofence = zone;
        _Verify_ZelPay_Id();
        _Get_Raffle_Referrals_Values(zone);
    });
}

// ---- referral programme

void _Get_Raffle_Referrals_Values(const std::string& geofence) {
    _DB_Retrieve_Light(_Server_URL, sql::referral_raffle, {{"GeoF", geofence}}, Resp_Raffle_Referrals, [] {
        if (Resp_Raffle_Referrals.failed()) return;
        _App_Referral_Raffle_n_Tickets = _Val(Resp_Raffle_Referrals.DB_REC["REFERRAL_TICKETS"][1]);
        _App_Referral_Raffle_Title = Resp_Raffle_Referrals.DB_REC["TITLE"][1];
    });
}

static void show_goals() {
    _Visible("img_wait_to_get_prizes_info", false);
    // The wait image is hidden before the check for failure, or it would stay on after an error.
    // Check_Goals_and_Prizes, handed on for that case, shows it again.
    if (Resp_Goals.failed()) return network_error(Check_Goals_and_Prizes, {.can_wait = true});
    const Record& goals = Resp_Goals.DB_REC;
    for (double row = 1; row <= goals.RECORDCOUNT; ++row) {
        // The server's word picks the labels: "trips" fills label_trips_required,
        // label_trips_period, label_current_trips and label_current_trips_prize. A goal without a
        // row leaves its labels untouched.
        const std::string goal = goals["GOAL"][row];  // "referrals" or "trips", as in the names of the labels
        _Text("label_" + goal + "_required", goals["REQUIRED"][row]);
        _Text("label_" + goal + "_period", goals["PERIOD"][row]);
        _Text("label_current_" + goal, goals["REACHED"][row]);
        _Text("label_current_" + goal + "_prize", _Currency_Format(goals["PRIZE"][row]));
    }
}

void Check_Goals_and_Prizes() {
    _Visible("img_wait_to_get_prizes_info", true);
    _DB_Retrieve_Light(_Server_URL, sql::goals,
                       {{"UID", UserID},
                        {"referrals_text", captioned(_Word("Goal reached"), _Word("Referrals"))},
                        {"trips_text", captioned(_Word("Goal reached"), _Word("Trips Offered"))}},
                       Resp_Goals, show_goals);
}

void Execute_Invite_Users() { _Goto("63p"); }

}  // namespace app
