/*
 * Takes a payment from a new order number to its end. The booking is kept as due first, then the
 * card is charged if part of the sum falls on it, and the card's reply decides whether the booking
 * is sent or forgotten. News of the booking comes back to `hear_booking`, becomes a `PaymentEnd`
 * and goes to whoever asked, found by the order number. `askers` lives only in memory, so a
 * booking that outlasts its entry is told over whatever screen shows.
 */
#include "app/people/payments.h"

#include <map>

#include "app/display/dialogs.h"
#include "app/display/properties.h"
#include "app/display/timers.h"
#include "app/display/visit.h"
#include "app/people/wallet.h"
#include "app/platform/gateway.h"
#include "app/platform/outbox.h"
#include "app/platform/server_list.h"
#include "app/platform/settings.h"
#include "app/values/dates.h"
#include "app/values/dictionary.h"
#include "app/values/globals.h"
#include "app/values/numbers.h"
#include "app/values/text.h"

namespace app {
namespace {

using How = PaymentEnd::How;

constexpr const char* kind = "payment";  // of its due booking

Response Resp_Recharge_Payment_Posted{"Resp_Recharge_Payment_Posted"};

PaymentEnd refused(const std::string& title, const std::string& text) {
    return {How::refused, title, text, {}};
}

PaymentEnd not_completed() {
    return refused(_Word("Payment not Completed"), _Word("Your payment could not be processed."));
}

// Visit and user are taken when the entry is made, so `pay` must make it while the asking screen
// and its user are current.
struct Asker {
    VisitOf visit = VisitOf::request();
    double user = UserID;
    std::function<void(const PaymentEnd&)> on_end;
    PaymentEnd unless_booked = not_completed();  // as the card gateway said it
};
std::map<std::string, Asker> askers;  // by order number

std::vector<std::function<void(const Record&)>>& listeners() {
    static std::vector<std::function<void(const Record&)>> all;
    return all;
}

// ---- the end

PaymentEnd booked(const Record& answer) {
    // Only this one ORDER_TYPE means that the money went to the wallet; an answer without the
    // column counts as a completed payment.
    const bool is_in_wallet =
        answer.has("ORDER_TYPE") && answer["ORDER_TYPE"][1].text() == "Wallet Admin Credit";
    if (!is_in_wallet) return {How::done, "", _Word("The payment has been completed successfully."), answer};
    return {How::in_wallet, _Word("Not for Sale any more"),
            _Word("Somebody else was faster, or the sale has ended. The amount that your card was charged is "
                  "in your wallet now."),
            answer};
}

PaymentEnd late() {
    return {How::late,
            _Word("Payment on its Way"),
            _Word("There is no connection right now. Your payment is kept on this phone and settled as soon "
                  "as our server can be reached. You will be told then, and nothing is paid twice."),
            {}};
}

// A warning from the server wins over a record, and a record means booked. With neither, the
// card's own reason counts, if the asker is still there.
PaymentEnd end_of(const std::string& number, const Response& booking) {
    if (booking.DB_WARNINGERROR == true)
        return refused(_Word("Payment not Completed"), _Word(booking.DB_WARNINGERRORMESSAGE));
    if (booking.found()) return booked(booking.DB_REC);
    const auto asker = askers.find(number);
    return asker == askers.end() ? not_completed() : asker->second.unless_booked;
}

// The entry is removed before `on_end` runs, so that function can begin another payment. After a
// `late` end the entry is gone too, and the later answer to the same booking takes the path
// without an asker.
void end(const std::string& number, const PaymentEnd& how) {
    if (how.is_booked()) {
        _Get_Wallet_Balance(UserID, _Wallet_Current_Balance, "label_current_ride_cash_balance", {},
                            tell_no_connection);
        for (const auto& listener : listeners()) listener(how.answer);
    }
    const auto found = askers.find(number);
    if (found == askers.end()) return whatever_shows([&] { tell_payment(how); });
    const Asker asker = std::move(found->second);
    askers.erase(found);
    // Only a refusal by the card can get here for another user; `hear_booking` has already dropped
    // such news.
    if (asker.user != UserID) return;  // it is no business of the next one
    asker.visit.run([&] {
        asker.on_end(how);
        if (visit_is_over()) whatever_shows([&] { tell_payment(how); });
    });
}

void hear_booking(const DueNews& news) {
    // Relies on `pay` adding "ON" as the last parameter: one added after it would be taken for the
    // order number.
    const std::string number = news.parameters.back().second;
    if (news.user != UserID) return void(askers.erase(number));
    end(number, news.is_answered ? end_of(number, news.response) : late());
}
const bool hears_bookings = (on_due_news(kind, hear_booking), true);

// ---- the card

// Refusals as the gateway words them, the narrower ones first.
PaymentEnd refusal(const std::string& reply) {
    const auto says = [&](const char* words) { return _Instr(1, reply, words) > 0; };
    const std::string rejected = _Word("Payment Rejected");
    const std::string advice = _Word("Your payment could not be processed.") + "\n\n" +
                               _Word(
                                   "If your payment with this card has been rejected several times we highly "
                                   "recommend to remove it and add it back again.");
    if (says("error: Customer_is_Blocked."))
        return refused(rejected,
                       _Word("Your credit card payments are currently blocked by our fraud control system. "
                             "Please try another payment method or contact us to help you unblock your "
                             "credit cards."));
    if (says("fraude"))
        return refused(rejected,
                       _Word("Our fraud control system has blocked your account. Contact us so we can "
                             "proceed to unblock your credit cards."));
    // The text for a blocked customer contains "error:" as well, so this general case has to come
    // last.
    return refused(says("error:") ? rejected : _Word("Payment not Completed"), advice);
}

struct Charge {
    CardCharge card;
    DueId booking = 0;
    double began = _Timer();
    bool is_repeated = false;

    // An answer that never came is no refusal: the same number is asked for again, and charged once.
    void start() const {
        charge_card(card, Resp_Recharge_Payment_Posted, [charge = *this] { charge.take_reply(); });
    }
    // Without a reply it asks again for 10 s: a failure 4 s after the start leads to another try 2
    // s later, a failure at 10 s leaves the question to the booking. `began` is handed on, so
    // repeats don't extend the time.
    void take_reply() const {
        constexpr double patience_ms = 10000;
        const bool has_reply = !Resp_Recharge_Payment_Posted.failed();
        if (!has_reply && _Timer() - began < patience_ms) return again();
        const bool is_refused = has_reply && !card_was_charged(Resp_Recharge_Payment_Posted);
        const PaymentEnd how = is_refused ? refusal(Resp_Recharge_Payment_Posted.text()) : not_completed();
        // A refusal at the first try means that nothing was charged, so the booking is dropped.
        // After a repeat an earlier try may have charged the card, and even a refusal goes on to
        // the booking.
        if (is_refused && !is_repeated) {
            forget_due(booking);
            return end(card.order_number, how);
        }
        // A request whose answer got lost may still charge the card: the booking finds out, and closes the
        // number.
        if (const auto asker = askers.find(card.order_number); asker != askers.end())
            asker->second.unless_booked = how;
        send_due(booking);
    }
    void again() const {
        constexpr double pause_ms = 2000;
        _Timer_Create(pause_ms, [next = Charge{card, booking, began, true}] { next.start(); });
    }
};

}  // namespace

void on_booked(std::function<void(const Record&)> listener) { listeners().push_back(std::move(listener)); }

double amount_in(const Target& field) { return typed_amount(_Get_Text(field)); }

bool can_begin_payment() {
    // While a payment of this user is due, it is pushed on and a new one is turned away. `pay`
    // doesn't check this itself, so callers ask here first.
    if (is_due(UserID)) {
        deliver_what_is_due();
        _Msgbox(_Word("Payment on its Way"),
                _Word("An earlier payment is still on its way to our server. Please try again in a moment."));
        return false;
    }
    if (App_Settings_Ready) return true;
    Get_App_Settings();
    network_error();
    return false;
}

void pay(const Payment& payment, std::function<void(const PaymentEnd&)> on_end) {
    if (visit_is_over()) return;
    const std::string number = new_order_number();
    Parameters values = payment.values;
    values.emplace_back("ON", number);
    askers[number].on_end = std::move(on_end);
    // Kept before the card is charged, so that a charge whose reply gets lost still has a booking
    // to settle it.
    const DueId booking = keep_due(UserID, payment.booking, values, kind);
    if (payment.card_total <= 0) return send_due(booking);
    const CardCharge card{_User_ZelPay_Customer_Token, _Credit_Card_Token, payment.card_total, number,
                          payment.description};
    Charge{card, booking}.start();
}

void tell_payment(const PaymentEnd& how, std::function<void()> then) {
    if (!then) return _Msgbox(how.title, how.text, _Word("Ok"));  // without a listener it outlives the screen
    _Msgbox(how.title, how.text, _Word("Ok"), "", "", [then](const MsgboxEvent&) { then(); });
}

}  // namespace app
