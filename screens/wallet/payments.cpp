#include "screens/wallet/payments.h"

#include <algorithm>
#include <map>
#include <memory>
#include <optional>

#include "app/display/dialogs.h"
#include "app/display/properties.h"
#include "app/display/timers.h"
#include "app/display/visit.h"
#include "app/platform/gateway.h"
#include "app/platform/outbox.h"
#include "app/platform/refusals.h"
#include "app/platform/server_list.h"
#include "app/platform/settings.h"
#include "app/platform/transfers.h"
#include "app/values/at_start.h"
#include "app/values/dates.h"
#include "app/values/dictionary.h"
#include "app/values/globals.h"
#include "app/values/numbers.h"
#include "app/values/of_user.h"
#include "app/values/storage.h"
#include "app/values/text.h"
#include "payments.sql.h"
#include "screens/wallet/payment_rules.h"
#include "screens/wallet/wallet.h"

namespace app {
namespace {

using How = PaymentEnd::How;

// The words that the user reads.
struct Words {
    const char* kind;  // of the due booking, with `by_card` where a card pays
    const char* done;
    const char *gone_title, *gone;  // what it was for; the card has been charged
    const char *refused_title, *refused;
    const char *late_title, *late;
};
const Words words[] = {
    {"payment", "The payment has been completed successfully.", "Not for Sale any more",
     "Somebody else was faster, or the sale has ended. The amount that your card was charged is in your "
     "wallet now.",
     "Payment not Completed", "Your payment could not be processed.", "Payment on its Way",
     "There is no connection right now. Your payment is kept on this phone and settled as soon as our server "
     "can be reached. You will be told then, and nothing is paid twice."},
    {"order", "Your order has been placed. You will be notified once the company accepts your order.",
     "Your order has not been placed",
     "It reached the store too late. The amount that your card was charged is in your wallet now.",
     "Your order has not been placed",
     "Nothing was ordered or charged. Your cart is kept, so that you can order again.", "Order on its Way",
     "There is no connection right now. Your order is kept on this phone and sent as soon as our server can "
     "be reached. You will be told then, and nothing is ordered twice."}};

const std::string by_card = " by card";

Response Resp_Recharge_Payment_Posted{"Resp_Recharge_Payment_Posted"};

PaymentEnd refused(const std::string& title, const std::string& text) {
    return {How::refused, title, text, {}};
}

PaymentEnd not_completed(const Words& said) {
    return refused(_Word(said.refused_title), _Word(said.refused));
}

struct Asker {
    VisitOf visit = VisitOf::request();
    std::function<void(const PaymentEnd&)> on_end;
    std::optional<PaymentEnd> unless_booked = {};  // as the card gateway said it
};
std::map<std::string, Asker> askers;  // stays: each knows its visit. By order number

std::vector<std::function<void(double, const Row&)>>& listeners() {
    static std::vector<std::function<void(double, const Row&)>> all;
    return all;
}

PaymentEnd without_room() {
    return {How::refused,
            _Word("Payment not Completed"),
            _Word("Your phone's storage is full. Nothing has been charged: please free some space and "
                  "try again."),
            {},
            false};
}

PaymentEnd on_its_way() {
    return {How::refused,
            _Word("Payment on its Way"),
            _Word("An earlier payment is still on its way to our server. Please try again in a moment."),
            {},
            false};
}

PaymentEnd unreached() {
    return {How::refused,
            _Word("Network Error"),
            _Word("We couldn't reach our server due to a network problem. Please check "
                  "your internet connection and try again."),
            {},
            false};
}

// ---- the end

PaymentEnd booked(const Words& said, const Row& answer) {
    const bool is_in_wallet = answer.has("ORDER_TYPE") && answer["ORDER_TYPE"] == "Wallet Admin Credit";
    if (is_in_wallet && answer.is("IS_BACK_ON_CARD"))
        return {How::in_wallet, _Word(said.refused_title), _Word("Returned to your card"), answer};
    if (is_in_wallet) return {How::in_wallet, _Word(said.gone_title), _Word(said.gone), answer};
    if (answer.has("GIFT_AMOUNT"))
        return {How::done, "",
                _Word("This Gift Card contains the following amount: {amount}. That amount has been "
                      "successfully added to your wallet.",
                      {{"amount", _Currency_Format(answer["GIFT_AMOUNT"])}}),
                answer};
    return {How::done, "", _Word(said.done), answer};
}

// Only what the card gateway has approved, or what needs no card, is sure to be booked in the end. A card is
// charged while its user looks, and never later by itself.
PaymentEnd late(const Words& said, const DueState& state) {
    if (state["demo"] == "F")
        return {
            How::late,
            _Word("Not Confirmed Yet"),
            _Word("We don't know yet whether your card was charged. You will be told as soon as we do. If "
                  "it wasn't charged, nothing was paid or ordered."),
            {}};
    if (state.refusals > 0)
        return {
            How::late,
            _Word(said.late_title),
            _Word("Your card was charged. We are still entering it. You will be told then, and nothing is "
                  "paid twice."),
            {}};
    return {How::late, _Word(said.late_title), _Word(said.late), {}};
}

PaymentEnd end_of(const Words& said, const std::string& number, const Response& booking) {
    if (booking.found()) return booked(said, booking.DB_REC);
    const auto asker = askers.find(number);
    const bool is_explained = asker != askers.end() && asker->second.unless_booked;
    return is_explained ? *asker->second.unless_booked : not_completed(said);
}

// What he hasn't read yet, because he may rely on the payment: the app may end before, and the next user is
// told nothing of it.
const KeptByUser unread_ends{"Payment_Ends"};
constexpr const char* unread = "$D_Payment_Ends";

void keep_for(double user, const PaymentEnd& how) {
    if (how.how == How::late || !how.was_asked) return;  // the end is still to come, or he goes on at once
    const DocumentsOf his(user);
    Rows ends = read_rows(unread);
    ends.add({how.title, how.text});
    save_rows(unread, ends);
}

void tell_until_read(const std::string& title, const std::string& text, std::function<void()> then = {}) {
    _Msgbox(anywhere, title, text, [=] {
        Rows others;
        bool is_found = false;
        for (const List& end : read_rows(unread))
            if (is_found || end[1] != title || end[2] != text)
                others.add(end);
            else
                is_found = true;
        if (is_found) save_rows(unread, others);
        if (then) then();
    });
}

void end(double user, const std::string& number, const PaymentEnd& how) {
    const auto asker = askers.extract(number);
    if (user != UserID) return keep_for(user, how);
    if (how.is_booked()) _Get_Wallet_Balance("label_current_ride_cash_balance");
    const auto tell = [&] {
        keep_for(user, how);
        tell_until_read(how.title, how.text);
    };
    if (!asker) return tell();
    asker.mapped().visit.run([&] {
        asker.mapped().on_end(how);
        if (visit_is_over()) tell();
    });
}

void end(const DueState& booking, const PaymentEnd& how) { end(booking.user, booking["ON"], how); }

// A rule of the server's would refuse it again. Other refusals may be different the next time: where no money
// has moved they end it after a moment, unless an answer that was lost may have booked it.
void hear_refusal(const Words& said, const DueState& state) {
    constexpr int most_refusals = 3;
    const std::string reason = reason_to_read(state.response);
    if (reason.empty() && (state.refusals < most_refusals || state.may_be_done)) return;
    forget_due(state.id);
    if (reason.empty()) return end(state, not_completed(said));
    end(state, {How::refused, _Word(said.refused_title), reason, {}, true, true});
}

// What a card was charged stays charged: no refusal ends its booking.
void hear_booking(const Words& said, bool is_by_card, const DueState& state) {
    if (state.refusals > 0 && !is_by_card) return hear_refusal(said, state);
    if (state.how == DueState::How::late) return end(state, late(said, state));
    if (!state.is_done()) return;
    const PaymentEnd how = end_of(said, state["ON"], state.response);
    if (how.is_booked())
        work_for(nobody, [&] {  // people count on their messages, whoever has the phone by now
            for (const auto& listener : listeners()) listener(state.user, how.answer);
        });
    end(state, how);
}
const AtStart hears_bookings{[] {
    for (const Words& said : words) {
        on_due_state(said.kind, [&said](const DueState& state) { hear_booking(said, false, state); });
        on_due_state(said.kind + by_card,
                     [&said](const DueState& state) { hear_booking(said, true, state); });
    }
}};

// ---- the card

PaymentEnd refusal(ChargeReply reply) {
    const std::string rejected = _Word("Payment Rejected");
    if (reply == ChargeReply::cards_blocked)
        return refused(rejected,
                       _Word("Your credit card payments are currently blocked by our fraud control system. "
                             "Please try another payment method or contact us to help you unblock your "
                             "credit cards."));
    if (reply == ChargeReply::account_blocked)
        return refused(rejected,
                       _Word("Our fraud control system has blocked your account. Contact us so we can "
                             "proceed to unblock your credit cards."));
    return refused(reply == ChargeReply::rejected ? rejected : _Word("Payment not Completed"),
                   _Word("Your payment could not be processed.") + "\n\n" +
                       _Word("If your payment with this card has been rejected several times we highly "
                             "recommend to remove it and add it back again."));
}

struct Booking {
    double user;
    Statement statement;
    Parameters values;
    std::string kind, about;

    // On the phone, until it is sent. 0: there is no room.
    DueId keep() const { return keep_due(user, statement, values, kind, about); }
};

// One charge and what may come of it: while nobody knows whether the card was charged, that is asked, and
// only then is it charged again, under the same number.
struct Charge {
    CardCharge card;
    Booking booking;
    DueId due = 0;
    int attempts = 1;
    // Of its own: another payment on the same screen may ask, too, and only the latest there gets an answer.
    std::shared_ptr<Response> answer = std::make_shared<Response>("Resp_Charge_" + std::to_string(due));

    void start() const {
        charge_card(card, Resp_Recharge_Payment_Posted,
                    [charge = *this](ChargeReply reply) { charge.take(reply); });
    }

  private:
    void take(ChargeReply reply) const {
        if (reply == ChargeReply::none) return find_out();
        if (reply == ChargeReply::approved) return book();
        const bool is_sure = reply != ChargeReply::not_completed && attempts == 1;
        if (!is_sure) return let_booking_find_out(refusal(reply));
        const KeptTogether with_its_end;
        forget_due(due);
        end(booking.user, card.order_number, refusal(reply));
    }

    // Approved is approved, whether or not the server has a list of charges that the booking can look into.
    void book() const {
        Booking approved = booking;
        for (auto& [name, value] : approved.values)
            if (name == "demo") value = "T";
        const KeptTogether instead_of_the_first;
        const DueId kept = approved.keep();
        if (kept) forget_due(due);
        send_due(kept ? kept : due);
    }

    // Words that nobody knows may be half of others, and a request whose answer got lost may still charge the
    // card: the booking looks whether it was charged, and closes the number.
    void let_booking_find_out(const PaymentEnd& unless_booked) const {
        if (const auto asker = askers.find(card.order_number); asker != askers.end())
            asker->second.unless_booked = unless_booked;
        send_due(due);
    }

    void find_out() const {
        constexpr int most_attempts = 3;
        constexpr double pause_ms = 2000;
        if (attempts == most_attempts) return let_booking_find_out(not_completed(words[0]));
        _Timer_Create(pause_ms, [charge = next()] { charge.ask(); });
    }
    void ask() const {
        const auto answered = [charge = *this] {
            if (charge.answer->found()) return charge.book();
            charge.answer->none() ? charge.start() : charge.find_out();
        };
        _DB_Retrieve_Light(_Server_URL, sql::charge, {{"uid", booking.user}, {"ON", card.order_number}},
                           *answer, answered, either_way);
    }
    Charge next() const {
        Charge charge = *this;
        ++charge.attempts;
        return charge;
    }
};

}  // namespace

void on_booked(std::function<void(double, const Row&)> listener) {
    listeners().push_back(std::move(listener));
}

double amount_in(const Target& field) { return typed_amount(_Get_Text(field)); }

bool can_begin_payment(const std::string& about) {
    if (is_due(UserID, about)) {
        deliver_what_is_due();
        tell_payment(on_its_way());
        return false;
    }
    if (settings_hold()) return true;
    Get_App_Settings();
    network_error();
    return false;
}

void know_fees(std::function<void(bool)> wait, std::function<void()> next) {
    if (!settings_are_old()) return next();
    const auto known = [=] {
        wait(false);
        next();
    };
    const auto unknown = [=] {
        wait(false);
        network_error([=] { know_fees(wait, next); });
    };
    wait(true);
    renew_settings(unless_left(known), unless_left(unknown));
}

void pay(const Payment& payment, std::function<void(const PaymentEnd&)> on_end) {
    if (visit_is_over()) return;
    const std::string number = new_order_number();
    Parameters values = payment.values;
    values.emplace_back("ON", number);
    askers[number].on_end = std::move(on_end);
    if (is_due(UserID, payment.about)) return end(UserID, number, on_its_way());
    if (payment.card_total > 0 && is_demo_card_chosen())
        return end(UserID, number, refused(_Word("Payment Method not accepted"), words_of_demo_card()));
    const bool is_file_kept = payment.file.empty() || _Exists(payment.file),
               has_charge = payment.is_charged || payment.card_total > 0;
    const Booking booking{UserID, payment.booking, values,
                          words[int(payment.kind)].kind + (has_charge ? by_card : ""), payment.about};
    const DueId due = is_file_kept ? booking.keep() : 0;
    if (!due) return end(UserID, number, payment.is_charged ? refused("", phone_is_full()) : without_room());
    const CardCharge card{.customer_token = _User_ZelPay_Customer_Token,
                          .card_token = _Credit_Card_Token,
                          .amount = payment.card_total,
                          .order_number = number,
                          .description = payment.description,
                          .is_watched_for_fraud = payment.kind == PaymentKind::payment};
    const auto go_on = [=] {
        // Until it is known what has come of it, also when its user signs off.
        card.amount > 0 ? work_for(nobody, [&] { Charge{card, booking, due}.start(); }) : send_due(due);
    };
    if (payment.file.empty()) return go_on();
    _Upload_File(payment.file, [=, file = payment.file](const Transfer& upload) {
        if (!upload.done && !upload.failed) return;
        _Delete_File(file);
        if (upload.done) return go_on();
        forget_due(due);
        end(booking.user, number, unreached());
    });
}

void tell_payment(const PaymentEnd& how, std::function<void()> then) {
    if (visit_is_over()) return;
    keep_for(UserID, how);
    tell_until_read(how.title, how.text, [asked = VisitOf::request(), then = std::move(then)] {
        if (then) asked.run(then);
    });
}

void tell_missed_payments() {
    for (const List& end : read_rows(unread)) tell_until_read(end[1], end[2]);
}

}  // namespace app
