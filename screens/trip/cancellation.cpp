/*
 * Works out what it costs to cancel a trip, shows the time limit that this depends on, and sends
 * the cancellation. cancellation_terms() turns the trip and the seconds left into a Cancellation,
 * ask_to_cancel() puts it into words, and cancel_trip() hands it to the outbox. is_in_time()
 * decides both the terms and the colour of the counter, so the two can't disagree. The answer
 * comes back through hear_cancellation(), which is registered at the start.
 */
#include "screens/trip/cancellation.h"

#include "app/display/dialogs.h"
#include "app/display/displays.h"
#include "app/display/news.h"
#include "app/display/properties.h"
#include "app/platform/outbox.h"
#include "app/platform/query.h"
#include "app/platform/settings.h"
#include "app/values/at_start.h"
#include "app/values/dictionary.h"
#include "app/values/globals.h"
#include "app/values/numbers.h"
#include "app/values/text.h"
#include "cancellation.sql.h"
#include "screens/maps/drive_map.h"
#include "screens/ride/step.h"
#include "screens/ride/trips.h"
#include "screens/wallet/payment_rules.h"

namespace app {

// ---- what it costs

// A passenger can't cancel while he waits for her, and doesn't pay once he has gone again or is lost. Nor
// does she for a wait during which he is elsewhere.
static bool is_in_time(const Trip& trip, double seconds_left) {
    const bool drives = trip.is_mine_to_drive();
    if (!drives && (trip.has_come || is_lost(trip.car))) return true;
    // Until he waits for the passenger, a driver is never in time, however many seconds are left.
    if (drives && !driver_waits(trip)) return false;
    const double least_minutes =
        drives ? _Max_Time_To_Cancel_After_Accepting_Ride_No_Fee : _Max_Time_To_Cancel_Before_Arrival_No_Fee;
    // With a setting of 2 minutes, 120 seconds left are in time and 119 are not. The first
    // condition matters for a setting of 0, where a limit that has just run out would still pass.
    return seconds_left > 0 && seconds_left >= least_minutes * 60;
}

static Cancellation terms_of_passenger(bool in_time) {
    // Fields that aren't named keep their defaults, here no fee for anybody and a vehicle that
    // goes on working.
    if (in_time) return {.reason = "Passenger cancels trip - No fee"};
    return {.fee = _Cancellation_Fee_Percentage_Before_Arrival};
}

// Where the platform says so, his vehicle stops working until somebody has heard his reason.
static Cancellation terms_of_driver(const Trip& trip, bool in_time) {
    const bool stops_vehicle = _Driver_Cancellation_Causes_Vehicle_Deactivation;
    // Comes before the question of time, because the seconds left count for nothing once the trip
    // has started.
    if (trip.is_started) return {.fee = _Driver_Cancellation_Fee_Percentage, .stops_vehicle = stops_vehicle};
    // His own fee stays 0, and the part of the fare goes into the passenger's field, by which
    // cancel_trip() chooses the payer.
    if (in_time) return {.passenger_fee = _Cancellation_Fee_Percentage_for_Passenger_After_Accepting_Ride};
    return {.reason = stops_vehicle ? "" : "Driver cancels trip - No fee",
            .fee = _Cancellation_Fee_Percentage_After_Accepting_Ride,
            .stops_vehicle = stops_vehicle};
}

// A fee is taken from the wallet, which pays nothing in another money. Nor does anybody pay by the rules of
// another place, while the phone doesn't know those of the trip.
Cancellation cancellation_terms(const Trip& trip, double seconds_left) {
    const bool knows_rules = settings_hold(), in_time = is_in_time(trip, seconds_left);
    Cancellation terms =
        trip.is_mine_to_drive() ? terms_of_driver(trip, in_time) : terms_of_passenger(in_time);
    // Only the reason is kept. Both fees fall back to 0 and the vehicle isn't stopped.
    if (!knows_rules) return {.reason = terms.reason};
    if (!is_money_of_wallet(area_of_settings())) terms.fee = 0;
    return terms;
}

// ---- the time limit

constexpr double width = 68, height = 32, height_with_word = 52;  // of the counter

void TimeLimit::create(const std::string& name, int place) {
    counter_ = "label_" + name;
    const auto [x, y] = control_place(Side::right, place);
    // Kept for show(), which changes the height of the card but not its upper edge.
    top_ = y - 28;
    card_ = card(name + "_card", x - 8, top_ + height / 2, width, height);
    keep_free_of_news(card_);
    const Inside inside(card_);
    text(name, width / 2, 16, width - 4, 24, "", look::strong, look::danger, engine::Align::center);
    // Its middle at 37 lies below the card's usual height of 32, in the part that show() adds when
    // time is over.
    late_ = text(name + "_late", width / 2, 37, width - 4, 18, _Word("late [by minutes]"), look::caption,
                 look::danger, engine::Align::center);
}

// What the server has told goes first. The phone's own deadline counts only for the trip it was
// begun for, as `trip_` is a reference and may hold another trip by now. If neither applies, the
// unset one is returned.
Deadline TimeLimit::deadline() const {
    const Deadline& told = trip_.*deadline_;
    return told.is_set() || begun_for_ != trip_.code ? told : begun_;
}

bool TimeLimit::has_begun() { return deadline().is_set(); }

void TimeLimit::begin(double minutes) {
    // Repeated calls don't prolong the time, and a deadline told by the server isn't replaced.
    if (has_begun()) return;
    begun_for_ = trip_.code;
    begun_ = Deadline(minutes * 60);
}

// Without its trip's code, deadline() passes over the phone's own limit. One told by the server
// goes on.
void TimeLimit::end() { begun_for_ = ""; }

double TimeLimit::seconds_left() { return deadline().seconds_left(); }

void TimeLimit::show() {
    // The digits are made from the bare amount, the sign shows in colour and word: -75 seconds
    // give "01:15" with the word for late below.
    const double seconds = _Abs(seconds_left());
    const engine::Color color = is_in_time(trip_, seconds_left()) ? look::success : look::danger;
    _Text(counter_, _Rset_Zero(_Int(seconds / 60), 2) + ":" + _Rset_Zero(_Mod(seconds, 60), 2));
    _Text_Color_RGB_Alpha(counter_, color.r, color.g, color.b, color.a);
    const bool is_late = seconds_left() < 0;  // the digits alone would look like time that is left
    const double shown_height = is_late ? height_with_word : height;
    card_.resize(width, shown_height);
    // The card is placed by its middle. Growing from 32 to 52 moves that down by 10, from 16 to 26
    // below the upper edge, which stays where it is.
    card_.move(card_.position().x, top_ + shown_height / 2);
    late_.show(is_late);
}

// ---- cancelling

static const std::string blank_line = "\n\n";

// Looks only at what this user pays. A driver for whom the passenger pays reads that it is free,
// but a trip under way is never called so, even with a fee of 0.
static bool is_free(const Trip& trip, const Cancellation& how) { return how.fee == 0 && !trip.is_started; }

static std::string price_of(const Trip& trip, const Cancellation& how) {
    if (is_free(trip, how)) return _Word("You can cancel this trip without any cancellation fee.");
    const std::string warning =
        trip.is_started ? _Word(
                              "When you cancel an active order, you may incur charges to your account or "
                              "even suspend your account. Our team studies each case throughfully.")
                        : _Word("Cancellation of this trip will incur a cancellation fee.");
    // The fee is a part of the fare, so 0.25 is shown as 25.
    return warning + blank_line +
           _Word("You will be charged {part}% of the fare for this trip.", {{"part", _Str(how.fee * 100)}});
}

// Nothing is sent from here. The caller cancels in `on_yes`, with the same terms that the user has
// read.
void ask_to_cancel(const Trip& trip, const Cancellation& how, std::function<void()> on_yes) {
    std::string text = price_of(trip, how) + blank_line;
    if (how.stops_vehicle)
        text += _Word(
                    "Also, your vehicle will be temporarily disabled. You will need to contact customer "
                    "support to reactivate it.") +
                blank_line;
    ask(text + _Word("Do you want to cancel this trip ?"),
        {.title = is_free(trip, how) ? _Word("Cancel Trip without fee") : _Word("Cancel Trip"),
         .yes = _Word("Yes"),
         .on_yes = std::move(on_yes),
         .no = _Word("No")});
    goes_with_step();
}

// One topic for all cancellations, by which their answers are heard, while the key below is made
// for a single trip.
static const std::string cancelled_trip = "cancellation";
static std::string cancellation_of(const std::string& trip) { return "cancellation of " + trip; }

void cancel_trip(const Trip& trip, const Cancellation& how) {
    // Payer and fee have to be chosen together. A passenger's fee of 0.2 is sent with her id,
    // otherwise the canceller's own fee goes with UserID.
    const bool is_driver = trip.is_mine_to_drive(), passenger_pays = how.passenger_fee > 0;
    send_until_answered(nobody, sql::cancel_trip,
                        {{"id", trip.id},
                         {"UID", UserID},
                         {"state", is_driver ? cancelled_by_driver : cancelled_by_customer},
                         {"payer", passenger_pays ? trip.passenger.id : UserID},
                         {"fee", passenger_pays ? how.passenger_fee : how.fee},
                         {"started", trip.is_started ? "T" : "F"},
                         {"stop", how.stops_vehicle ? "T" : "F"},
                         {"reason", replace_plain(_Trim(how.reason), "'", "`")}},
                        cancelled_trip, cancellation_of(trip.code));
}

// Has to ask with the same owner and key that cancel_trip() sends with, or it would not find the
// request.
bool is_being_cancelled(const Trip& trip) { return is_due(nobody, cancellation_of(trip.code)); }

static void hear_cancellation(const DueState& state) {
    // The request is sent for nobody in particular, so its news may come while another user is
    // signed in. He doesn't hear of it.
    if (state["UID"].number() != UserID) return;
    // This is no end yet: the user is told of the delay, and the trips are looked at when an
    // answer is there.
    if (state.how == DueState::How::late)
        return _Flying_Box(_Word("Cancel Trip") + "\n" + _Word("We can't reach our server right now."));
    if (!state.is_done()) return;
    const std::string end = state.response["ORDER_TYPE"];
    // Either side's cancellation will do. If the other one was first, the trip is cancelled all
    // the same and nobody is told that it is too late.
    if (end != cancelled_by_driver && end != cancelled_by_customer)
        _Msgbox("", _Word("It is too late to cancel this trip."));
    // Runs after a refusal too, so that the phone catches up with what has become of the trip.
    look_at_trips();
}
static const AtStart hears_of_cancellations{[] { on_due_state(cancelled_trip, hear_cancellation); }};

}  // namespace app
