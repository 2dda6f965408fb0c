#pragma once
#include <functional>
#include <string>

#include "app/display/registry.h"
#include "app/platform/query.h"

// The one road that money takes: what is paid is fixed at the tap, charged once, booked once, and the user is
// told the truth, however many requests or answers get lost on the way and even if the app ends meanwhile.
namespace app {

// What the user is told about it: an order is placed, everything else is paid.
enum class PaymentKind { payment, order };

struct Payment {
    // Books it, once for its order number 'ON' however often it is sent, and answers a row when it is booked.
    // While nobody knows whether the card was charged, it books only what was charged under that number, and
    // closes the number: what hasn't been charged by then never is. With 'demo' "T" it looks for no charge.
    // Where the money went to the wallet instead, because what it was for is gone, the row's ORDER_TYPE says
    // "Wallet Admin Credit", and whether it IS_BACK_ON_CARD.
    Statement booking;
    Parameters values;        // of the booking; ON is added
    std::string about;        // what it is for: while that is on its way, nobody pays for it again
    double card_total = 0;    // charged to the selected card first; 0: no card is
    std::string description;  // of that charge
    // A file of the device that the server must have before anything is paid, such as the receipt of an
    // order. It is deleted.
    std::string file;
    PaymentKind kind = PaymentKind::payment;
    bool is_charged = false;  // before this, such as the test charge of a card
};

struct PaymentEnd {
    // in_wallet: the card was charged for something that is gone. The wallet holds the money, or the card has
    // it back, if the wallet is in another one. refused: nothing has moved. late: it stays on this phone
    // until it is settled, also where the server has refused to book what a card was charged; the user is
    // told again then.
    enum class How { done, refused, in_wallet, late } how = How::done;
    std::string title, text;  // for the user, in words
    Row answer;               // of the booking
    bool was_asked = true;    // false: refused by the phone, which has its reason; the text says so
    bool has_reason = false;  // the server's, which the text says

    bool is_done() const { return how == How::done; }
    bool is_booked() const { return how == How::done || how == How::in_wallet; }
};

// The amount typed into a field, cut to cents; 0 when it is no number.
double amount_in(const Target& field);

// Ask before something is paid. False, and the user is told, while no fees and limits are known, or while an
// earlier payment for the same is on its way: the server would call its code used, or its ticket sold.
bool can_begin_payment(const std::string& about);
// For each button that leads to a question with a fee: it goes on at once, or when fees that are some minutes
// old have been asked anew. `wait` locks the screen meanwhile.
void know_fees(std::function<void(bool)> wait, std::function<void()> next);
// Keep the screen locked until `on_end` is called, once. If the user has left the screen or the app by then,
// a message tells him instead. The wallet shows its new balance by itself. A late answer begins no payment:
// its user has left and would not see it.
void pay(const Payment&, std::function<void(const PaymentEnd&)> on_end);
// Hears the answer to each booking, also to one that an earlier run of the app began or whose user has signed
// off: for what is new with it. It runs for nobody: the user may be another one by now.
void on_booked(std::function<void(double user, const Row& answer)> listener);
// The message for it, which comes again at the next start if the app ends before it was read. `then` runs when
// it has been. A screen with words of its own for the end gives them as the text.
void tell_payment(const PaymentEnd&, std::function<void()> then = {});
// What he hasn't read yet of how his payments have ended: at each sign-in, also when the app starts.
void tell_missed_payments();

}  // namespace app
