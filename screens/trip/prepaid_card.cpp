// A platform may want card rides to be paid when they start. A card that is declined leaves the driver three
// ways: to cancel, or to be paid from the wallet or in cash.
#include "screens/trip/prepaid_card.h"

#include "app/platform/runtime.h"
#include "screens/ride/step.h"
#include "screens/ride/telling.h"
#include "screens/ride/trips.h"
#include "screens/trip/cancellation.h"
#include "screens/trip/trip_screen.h"
#include "screens/wallet/wallet.h"

namespace app::trip_screen {

static double charged_trip = 0;
static std::string question;  // that the driver has not answered yet; "" is none
static const OfUser charge_of_user{charged_trip, question};

static bool is_due() {
    return settings_hold() && _Prepaid_Credit_Card_Rides && !_Payments_Demo && trip.is_mine_to_drive() &&
           !trip.is_ended && !trip.is_paid && trip.payment == "Credit Card";
}

static void tell_approval() {
    if (trip.id != charged_trip) return;
    trip.is_paid = true;
    _Flying_Box(_Word("Transaction Approved ! You can start your trip."));
}

// The driver may be looking at another trip, such as one that he has asked for: then he is asked once he is
// back.
static void _Verify_if_Credit_Card_Processed(CardPayment how) {
    if (how == CardPayment::approved) return tell_approval();
    if (how == CardPayment::unanswered) return void(charged_trip = 0);  // asks again
    question = _Word(
        "Transaction Denied ! Ask your passengers if they want to switch to Wallet or Cash as payment "
        "method.");
}

// ---- the ways on

static void tell_change(const std::string& method) {
    question = "";
    if (trip.is_paid) return tell_approval();
    if (trip.payment == method) return _Msgbox("", words_of_method(method));
    question = _Word(
        "Transaction Denied ! Not enough balance in passengers wallet. Ask your passengers if they want "
        "to switch to Wallet or Cash as payment method.");
}

static void cancel_for_card() {
    question = "";
    wait_for_server(true);
    cancel_trip(trip, {.reason = "Credit Card not approved"});
}

// The question stays until the trip tells how it is paid: it comes back after an error, or where the driver
// has looked at another trip meanwhile.
static void Get_Response_About_Payment_Change(const std::string& method) {
    const auto changed = [method] {
        wait_for_server(false);
        tell_change(method);
    };
    const auto ask_again = [] {
        wait_for_server(false);
        network_error();
    };
    wait_for_server(true);
    change_payment(method, changed, ask_again);
}

static void ask_passengers() {
    ask(question, {.yes = _Word("Switch to Wallet"),
                   .on_yes = [] { Get_Response_About_Payment_Change("Wallet"); },
                   .other = _Word("Switch to Cash"),
                   .on_other = [] { Get_Response_About_Payment_Change("Cash"); },
                   .no = _Word("Cancel Trip"),
                   .on_no = cancel_for_card});  // without an answer it is asked again
    goes_with_step();
}

// ---- the charge

static void charge() {
    charged_trip = trip.id;
    question = "";
    _Pay_Credit_Card_Order(trip.id, _Verify_if_Credit_Card_Processed);
}

void settle_card() {
    if (!is_due()) return;
    if (charged_trip != trip.id) return charge();
    if (!question.empty() && !msgbox_is_open() && !waits_for_server()) ask_passengers();
}

}  // namespace app::trip_screen
