/*
 * Asks the server for the raffle that goes with the referral programme and for the user's goals.
 * The raffle goes into shared variables, while the goals go straight into labels found by name.
 * Both goal functions share one request and differ only in the waiting picture and in what a
 * failed answer leads to.
 */
#include "screens/friends/referrals.h"

#include "app/display/dialogs.h"
#include "app/display/properties.h"
#include "app/display/screens.h"
#include "app/platform/query.h"
#include "app/values/dictionary.h"
#include "app/values/globals.h"
#include "app/values/numbers.h"
#include "app/values/text.h"
#include "referrals.sql.h"

namespace app {

static Response Resp_Raffle_Referrals{"Resp_Raffle_Referrals"};
static Response Resp_Goals{"Resp_Goals"};

void _Get_Raffle_Referrals_Values(const std::string& geofence, std::function<void()> on_known) {
    // The caller's function runs only after both values are set, and not at all when the request
    // fails.
    _DB_Retrieve_Light(
        _Server_URL, sql::referral_raffle, {{"GeoF", geofence}}, Resp_Raffle_Referrals,
        [on_known = std::move(on_known)] {
            if (Resp_Raffle_Referrals.failed()) return;
            _App_Referral_Raffle_n_Tickets = _Val(Resp_Raffle_Referrals["REFERRAL_TICKETS"]);
            _App_Referral_Raffle_Title = Resp_Raffle_Referrals["TITLE"];
            if (on_known) on_known();
        },
        either_way);
}

// "01/01/2027 - 31/01/2027", as the language reads it.
static std::string period_to_read(const std::string& period) {
    // Cut at " - ", the example gives 01/01/2027 as piece 1 and 31/01/2027 as piece 2. The
    // translated pattern decides how they are joined.
    return _Word("{from} - {to}",
                 {{"from", _Pick_Value_C(period, 1, " - ")}, {"to", _Pick_Value_C(period, 2, " - ")}});
}

static const std::string waiting = "img_wait_to_get_prizes_info";

static void show_goals() {
    for (const Row goal : Resp_Goals.DB_REC) {
        // The name is part of each label's name: "trips" fills label_trips_required,
        // label_trips_period, label_current_trips and label_current_trips_prize.
        const std::string name = goal["GOAL"];  // "referrals" or "trips", as in the names of the labels
        _Text("label_" + name + "_required", goal["REQUIRED"]);
        _Text("label_" + name + "_period", period_to_read(goal["PERIOD"]));
        _Text("label_current_" + name, goal["REACHED"]);
        _Text("label_current_" + name + "_prize", _Currency_Format(goal["PRIZE"]));
    }
}

static void ask_for_goals(std::function<void()> on_silence) {
    const auto answered = [on_silence = std::move(on_silence)] {
        // Hidden on success and failure alike, since look_for_reached_goals asks nothing while it
        // shows.
        _Visible(waiting, false);
        Resp_Goals.failed() ? on_silence() : show_goals();
    };
    _DB_Retrieve_Light(_Server_URL, sql::goals, {{"UID", UserID}}, Resp_Goals, answered, either_way);
}

void Check_Goals_and_Prizes() {
    _Visible(waiting, true);
    ask_for_goals([] { network_error(Check_Goals_and_Prizes); });
}

void look_for_reached_goals() {
    // A visible picture means that Check_Goals_and_Prizes is still waiting for its answer, so a
    // second request isn't sent.
    if (!_Is_Visible(waiting)) ask_for_goals([] {});
}

void Execute_Invite_Users() { _Goto(screens::phone_contacts); }

}  // namespace app
