#include "screens/wallet/payments.h"

#include <map>
#include <optional>

#include "app/display/dialogs.h"
#include "app/display/properties.h"
#include "app/display/timers.h"
#include "app/display/visit.h"
#include "app/platform/gateway.h"
#include "app/platform/outbox.h"
#include "app/platform/server_list.h"
#include "app/platform/settings.h"
#include "app/platform/transfers.h"
#include "app/values/dates.h"
#include "app/values/dictionary.h"
#include "app/values/globals.h"
#include "app/values/numbers.h"
#include "app/values/storage.h"
#include "app/values/text.h"
#include "screens/wallet/wallet.h"

namespace app {
namespace {

using How = PaymentEnd::How;

// What the user reads.
struct Words {
    const char* kind;  // of the due booking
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

Response Resp_Recharge_Payment_Posted{"Resp_Recharge_Payment_Posted", answers::json};

PaymentEnd refused(const std::string& title, const std::string& text) {
    return {How::refused, title, text, {}};
}

PaymentEnd not_completed(const Words& said) {
    return refused(_Word(said.refused_title), _Word(said.refused));
}

struct Asker {
    VisitOf visit = VisitOf::request();
    double user = UserID;
    std::function<void(const PaymentEnd&)> on_end;
    std::optional<PaymentEnd> unless_booked = {};  // as the card gateway said it
};
std::map<std::string, Asker> askers;  // by order number

std::vector<std::function<void(double, const Record&)>>& listeners() {
    static std::vector<std::function<void(double, const Record&)>> all;
    return all;
}

PaymentEnd without_room() {
    return refused(_Word("Payment not Completed"),
                   _Word("Your phone's storage is full. Nothing has been charged: please free some space and "
                         "try again."));
}

PaymentEnd unreached() {
    return refused(_Word("Network Error"),
                   _Word("We couldn't reach our server due to a network problem. Please check "
                         "your internet connection and try again."));
}

// ---- the end

PaymentEnd booked(const Words& said, const Record& answer) {
    const bool is_in_wallet =
        answer.has("ORDER_TYPE") && answer["ORDER_TYPE"][1].text() == "Wallet Admin Credit";
    if (is_in_wallet) return {How::in_wallet, _Word(said.gone_title), _Word(said.gone), answer};
    return {How::done, "", _Word(said.done), answer};
}

PaymentEnd late(const Words& said) { return {How::late, _Word(said.late_title), _Word(said.late), {}}; }

PaymentEnd end_of(const Words& said, const std::string& number, const Response& booking) {
    if (booking.DB_WARNINGERROR == true)
        return refused(_Word(said.refused_title), _Word(booking.DB_WARNINGERRORMESSAGE));
    if (booking.found()) return booked(said, booking.DB_REC);
    const auto asker = askers.find(number);
    const bool is_explained = asker != askers.end() && asker->second.unless_booked;
    return is_explained ? *asker->second.unless_booked : not_completed(said);
}

void end(const std::string& number, const PaymentEnd& how) {
    if (how.is_booked()) _Get_Wallet_Balance("label_current_ride_cash_balance");
    const auto found = askers.find(number);
    if (found == askers.end()) return whatever_shows([&] { tell_payment(how); });
    const Asker asker = std::move(found->second);
    askers.erase(found);
    if (asker.user != UserID) return;  // it is no business of the next one
    asker.visit.run([&] {
        asker.on_end(how);
        if (visit_is_over()) whatever_shows([&] { tell_payment(how); });
    });
}

void hear_booking(const Words& said, const DueNews& news) {
    const std::string number = news.parameters.back().second;
    const PaymentEnd how = news.is_answered ? end_of(said, number, news.response) : late(said);
    if (how.is_booked())
        for (const auto& listener : listeners()) listener(news.user, how.answer);
    news.user == UserID ? end(number, how) : void(askers.erase(number));
}
const bool hears_bookings = [] {
    for (const Words& said : words)
        on_due_news(said.kind, [&said](const DueNews& news) { hear_booking(said, news); });
    return true;
}();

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
    if (says("error: Card_is_Removed."))
        return refused(rejected, _Word("This card is no longer among your payment methods. Please choose "
                                       "another one."));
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
    void take_reply() const {
        constexpr double patience_ms = 10000;
        const bool has_reply = !Resp_Recharge_Payment_Posted.failed();
        if (!has_reply && _Timer() - began < patience_ms) return again();
        const bool is_refused = has_reply && !card_was_charged(Resp_Recharge_Payment_Posted);
        const PaymentEnd how =
            is_refused ? refusal(Resp_Recharge_Payment_Posted.text()) : not_completed(words[0]);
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

void on_booked(std::function<void(double, const Record&)> listener) {
    listeners().push_back(std::move(listener));
}

double amount_in(const Target& field) { return typed_amount(_Get_Text(field)); }

bool can_begin_payment() {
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
    const bool is_file_kept = payment.file.empty() || _Exists(payment.file);
    const DueId booking =
        is_file_kept ? keep_due(UserID, payment.booking, values, words[int(payment.kind)].kind) : 0;
    if (!booking) return end(number, without_room());
    const CardCharge card{_User_ZelPay_Customer_Token, _Credit_Card_Token, payment.card_total, number,
                          payment.description};
    const auto go_on = [=] { card.amount > 0 ? Charge{card, booking}.start() : send_due(booking); };
    if (payment.file.empty()) return go_on();
    _Upload_File(payment.file, [=, file = payment.file](const Transfer& upload) {
        if (!upload.done && !upload.failed) return;
        _Delete_File(file);
        if (upload.done) return go_on();
        forget_due(booking);
        end(number, unreached());
    });
}

void tell_payment(const PaymentEnd& how, std::function<void()> then) {
    if (!then) return _Msgbox(how.title, how.text, _Word("Ok"));  // without a listener it outlives the screen
    _Msgbox(how.title, how.text, _Word("Ok"), "", "", [then](const MsgboxEvent&) { then(); });
}

}  // namespace app
