/*
 * Turns a trip into words for whoever reads them. A trip is first reduced to one step, then words
 * are chosen by that step and by the reader's part in it; a refused card and the money of a
 * cancelled trip have texts of their own. Nothing is remembered here, so callers pass in what the
 * reader knew before.
 */
#include "screens/ride/trip_words.h"

#include "app/display/dialogs.h"
#include "app/values/dictionary.h"
#include "app/values/globals.h"
#include "app/values/numbers.h"

namespace app {

Step step_of(const Trip& trip, Step before) {
    if (trip.is_cancelled()) return Step::cancelled;
    if (trip.is_searching()) return Step::searching;
    if (trip.is_ended) return trip.is_paid ? Step::over : Step::ended;
    if (trip.is_started) return Step::started;
    // Once the wait is set, the car's position no longer counts. Until then the earlier step goes
    // in, so that a wavering position doesn't swing between coming and arrived.
    const bool has_arrived = trip.wait.is_set() || car_is_at(trip.origin, trip.car, before == Step::arrived);
    return has_arrived ? Step::arrived : Step::coming;
}

static std::string words_of_cancellation(const Trip& trip) {
    const bool by_driver = trip.state == cancelled_by_driver;
    if (trip.is_only_watched()) return _Word("Another driver will bring your order.");
    // Equal means that the reader's own side has cancelled: a driver reads of his own (true,
    // true), a passenger or store of theirs (false, false). Below, it was the other side.
    if (by_driver == trip.is_mine_to_drive()) return _Word("The trip has been cancelled.");
    if (trip.store_order != 0)
        return by_driver ? _Word("The driver has cancelled this delivery.")
                         : _Word("The store has cancelled this delivery.");
    return by_driver ? _Word("The Order has been cancelled by the driver")
                     : _Word("The Order has been cancelled by the passenger");
}

// A store follows its deliveries in the list of its orders, and a driver knows what he does himself.
std::string words_of(const Trip& trip, Step step) {
    const bool rides = trip.kind == Ride::Kind::ride, sends = trip.is_mine_to_send();
    // This goes before the driver's return, as a cancellation is the one step he is told of.
    if (step == Step::cancelled) return words_of_cancellation(trip);
    if (trip.is_mine_to_drive()) return "";
    if (step == Step::arrived && !trip.is_only_watched())
        return sends ? _Word("The driver has arrived and is waiting for you. [store]")
                     : _Word("The driver has arrived and is waiting for you.");
    if (sends) return "";
    switch (step) {
        case Step::coming:
            return _Word("Your driver is on the way");
        case Step::started:
            return rides ? _Word("Your trip has begun.") : _Word("Your delivery is on its way.");
        case Step::ended:
        case Step::over:
            return rides ? _Word("Your trip has ended.") : _Word("Your delivery has arrived.");
        default:
            return "";
    }
}

// ---- another way to pay

std::string words_of_method(const std::string& payment) {
    // Whatever isn't "Cash" reads as the wallet, so words_of_payment must rule out "Credit Card"
    // first.
    return payment == "Cash" ? _Word("The payment method for this order has been changed to Cash")
                             : _Word("The payment method for this order has been changed to Wallet");
}

std::string words_of_payment(const Trip& known, const Trip& now) {
    const bool is_changed = now.payment != known.payment && now.payment != "Credit Card";
    if (!is_changed || !now.is_mine_to_pay() || now.is_cancelled()) return "";
    return _Word("The card was refused.") + "\n" + words_of_method(now.payment) + "\n" +
           captioned(_Word("Total"), _Currency_Format(now.cost()));
}

// ---- what a cancelled one has cost

std::string cost_of(const Trip& trip) {
    const Bookings& booked = trip.booked;
    const bool pays = booked.is_own_fee && booked.fee > 0, drove = trip.is_mine_to_drive();
    std::string lines;
    const auto add = [&](const std::string& caption, double amount) {
        // Each line starts with a break: it parts the line from the reason, or is cut off where
        // none is given.
        if (amount > 0) lines += "\n" + captioned(caption, _Currency_Format(amount));
    };
    if (pays) add(_Word("Taken from your wallet"), booked.fee);
    if (drove && !pays)
        add(trip.store_order != 0 ? _Word("Paid by the store") : _Word("Paid by the passenger"), booked.fee);
    add(_Word("Added to your wallet"), booked.earned);
    add(_Word("Returned to your wallet"), booked.refunded);
    if (lines.empty()) return _Word("You were not charged.");
    // The reason goes to who pays, and to a driver when there is a fee. A passenger who only gets
    // 20 back reads that line alone.
    if (!pays && (!drove || booked.fee == 0)) return lines.substr(1);
    return reason_of({trip.state == cancelled_by_driver, pays && drove, drove}) + lines;
}

std::string reason_of(const CancellationFee& fee) {
    // Where the passenger has cancelled, the other two fields don't count.
    if (!fee.by_driver) return _Word("It was too late to cancel for free.");
    if (fee.driver_pays) return _Word("You had already accepted this trip.");
    return fee.to_driver ? _Word("You were waiting for the passenger.")
                         : _Word("The driver was waiting for you at the pickup.");
}

}  // namespace app
