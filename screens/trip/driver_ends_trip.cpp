// The driver ends the trip: a ride by one touch, a delivery with the receiver's code and a proof.
#include "screens/trip/driver_ends_trip.h"

#include "app/display/news.h"
#include "app/platform/runtime.h"
#include "app/values/at_start.h"
#include "screens/maps/drive_map.h"
#include "screens/ride/package_details.h"
#include "screens/ride/ride.h"
#include "screens/ride/trip_notices.h"
#include "screens/ride/trips.h"
#include "screens/trip/trip_screen.h"
#include "trip_screen.sql.h"

namespace app::trip_screen {

// The photo, the description and the code stay until the server knows of the end: the driver gives them once.
static std::string _Delivery_Completed_Photo_Id, _Delivery_Completed_Description;
static double proven = 0;  // the trip that they belong to
static const OfUser delivery_of_user{_Delivery_Completed_Photo_Id, _Delivery_Completed_Description, proven};
static bool has_code = false;

// Not when the driver has only looked at another one, such as his own ride.
void begin_end() {
    if (!trip.is_mine_to_drive() || std::exchange(proven, trip.id) == trip.id) return;
    _Delivery_Completed_Photo_Id = _Delivery_Completed_Description = "";
    has_code = false;
}

// ---- the end

static void tell_by_message(const Trip& ended) {
    const bool is_ride = ended.kind == Ride::Kind::ride;
    send_trip_notice(is_ride ? ride_completed : delivery_goes_on, ended.passenger.phone,
                     "finalizó la ruta. Se procede al cobro", ended.id, TripStage::to_be_paid);
    if (is_ride) return;
    for (const Person& person : {ended.passenger, ended.customer})
        send_trip_notice(delivery_goes_on, person.phone, "ha sido completado", ended.id,
                         TripStage::completed);
}

static const std::string end_of_trip = "end of trip";
static double ending = 0;  // the trip that ends
static double asked_at;    // by _Timer()
static const OfUser ending_of_user{ending};

bool is_ending() { return ending != 0 && ending == trip.id; }

void show_ending() {
    constexpr double patience_ms = 4000;
    if (_Timer() - asked_at <= patience_ms) return show_trip_status(_Word("Wait"), "");
    show_trip_status(_Word("Wait"), _Word("We can't reach our server right now."));
}

// Its driver goes on to the charge from whatever screen he has gone to, unless he is writing there. One that
// was paid before is over with its end, and may be no job any more when the answer comes.
static void TripData_Ended_Completed(const DueState& state) {
    if (!state.is_done()) return;
    const bool was_ending = ending == state["id"].number();
    if (was_ending) ending = 0;
    if (!state.response.found()) return look_at_trips();
    const Trip answer = trip_of(state.response.DB_REC);
    const bool is_in_hand = job.id == answer.id || (was_ending && answer.is_ended && !drives());
    take_trip(state.response.DB_REC);
    if (answer.is_ended) tell_by_message(answer);
    if (!is_in_hand) return;
    if (!answer.is_ended) return _Msgbox("", _Word("This trip can't be ended any more."));
    lead_on({.about = answer.code,
             .text = _Word("Your trip has ended.") + "\n" + _Word("Charge this Trip"),
             .lead = [answer] { open_trip(answer); }});
}
static const AtStart hears_of_ends{[] { on_due_state(end_of_trip, TripData_Ended_Completed); }};

static void end_trip() {
    ending = trip.id;
    asked_at = _Timer();
    wait_for_server(true);
    send_until_answered(nobody, sql::end_trip,
                        {{"id", trip.id},
                         {"UID", UserID},
                         {"Delivery_CPID", _Delivery_Completed_Photo_Id},
                         {"Delivery_CDES", _Delivery_Completed_Description}},
                        end_of_trip);
}

// ---- what a delivery needs before

static void ask_for_proof() {
    ask_for_package_details({.title = _Word("Delivery Completed"),
                             .text = _Word("Provide a photo and/or description as proof of delivery."),
                             .photo_title = "Delivery Proof",
                             .photo_id = _Delivery_Completed_Photo_Id,
                             .description = _Delivery_Completed_Description,
                             .wait = wait_for_server,
                             .on_continue = end_trip});
}

static void _Verify_SecCode_Delivery_Completed(const std::string& typed) {
    has_code = is_right_code(typed, trip.delivery_code);
    if (has_code) return ask_for_proof();
    _Msgbox(_Word("Security Code"), _Word("The Security Code is not correct. Please verify and try again."));
}

static void ask_for_code() {
    _Inputbox(
        _Word("Security Code"), _Word("Provide the security code to confirm the delivery"),
        {.yes = _Word("Ok"), .on_yes = _Verify_SecCode_Delivery_Completed, .typing = engine::Typing::number});
}

void button_end_trip_onRelease() {
    if (trip.kind == Ride::Kind::ride) return end_trip();
    _eCommerce_Security_Code && !has_code ? ask_for_code() : ask_for_proof();
}

}  // namespace app::trip_screen
