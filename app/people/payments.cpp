#include "app/people/payments.h"

#include <map>

#include "app/display/dialogs.h"
#include "app/display/timers.h"
#include "app/display/visit.h"
#include "app/platform/gateway.h"
#include "app/platform/outbox.h"
#include "app/values/dictionary.h"
#include "app/values/globals.h"
#include "app/values/numbers.h"
#include "app/values/text.h"

namespace app {
namespace {

using How = PaymentEnd::How;

constexpr const char* kind = "payment";  // of its due booking

Response Resp_Recharge_Payment_Posted{"Resp_Recharge_Payment_Posted"};

struct Asker {
    VisitOf visit = VisitOf::request();
    std::function<void(const PaymentEnd&)> on_end;
};
std::map<std::string, Asker> askers;  // by order number

// ---- the end

PaymentEnd done(const Record& answer) {
    return {How::done, "", _Word("The payment has been completed successfully."), answer};
}

PaymentEnd refused(const std::string& title, const std::string& text) {
    return {How::refused, title, text, {}};
}

PaymentEnd not_completed() {
    return refused(_Word("Payment not Completed"), _Word("Your payment could not be processed."));
}

PaymentEnd late() {
    return {
        How::late,
        _Word("Payment on its Way"),
        _Word(
            "There is no connection right now. Your payment is kept on this phone and goes through once, as "
            "soon as our server can be reached."),
        {}};
}

PaymentEnd end_of(const Response& booking) {
    if (booking.DB_WARNINGERROR == true)
        return refused(_Word("Payment not Completed"), _Word(booking.DB_WARNINGERRORMESSAGE));
    return booking.found() ? done(booking.DB_REC) : not_completed();
}

void end(const std::string& number, const PaymentEnd& how) {
    const auto found = askers.find(number);
    if (found == askers.end()) return whatever_shows([&] { tell_payment(how); });
    const Asker asker = std::move(found->second);
    askers.erase(found);
    asker.visit.run([&] {
        asker.on_end(how);
        if (visit_is_over()) whatever_shows([&] { tell_payment(how); });
    });
}

void hear_booking(const DueNews& news) {
    const std::string number = news.parameters.back().second;
    if (!news.is_answered) return end(number, late());
    if (news.user == UserID) return end(number, end_of(news.response));
    askers.erase(number);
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
    return refused(says("error:") ? rejected : _Word("Payment not Completed"), advice);
}

struct Charge {
    CardCharge card;
    DueId booking = 0;
    int attempts = 0;

    // An answer that never came is no refusal: the same number is asked for again, and charged once.
    void start() const {
        charge_card(card, Resp_Recharge_Payment_Posted, [charge = *this] { charge.take_reply(); });
    }
    void take_reply() const {
        const bool has_reply = !Resp_Recharge_Payment_Posted.failed();
        if (!has_reply && attempts < most_attempts) return again();
        // Without a reply the booking finds out, and closes the number.
        if (!has_reply || card_was_charged(Resp_Recharge_Payment_Posted)) return send_due(booking);
        forget_due(booking);
        end(card.order_number, refusal(Resp_Recharge_Payment_Posted.text()));
    }
    void again() const {
        constexpr double pause_ms = 2000;
        _Timer_Create(pause_ms, [next = Charge{card, booking, attempts + 1}] { next.start(); });
    }
    static constexpr int most_attempts = 2;
};

}  // namespace

void pay(const Payment& payment, std::function<void(const PaymentEnd&)> on_end) {
    const std::string number = new_order_number();
    Parameters values = payment.values;
    values.emplace_back("ON", number);
    askers[number].on_end = std::move(on_end);
    const DueId booking = keep_due(UserID, payment.booking, values, kind);
    if (payment.card_total <= 0) return send_due(booking);
    const CardCharge card{_User_ZelPay_Customer_Token, _Credit_Card_Token, payment.card_total, number,
                          payment.description};
    Charge{card, booking}.start();
}

void tell_payment(const PaymentEnd& how, std::function<void()> then) {
    _Msgbox(how.title, how.text, _Word("Ok"), "", "", [then](const MsgboxEvent&) {
        if (then) then();
    });
}

}  // namespace app
