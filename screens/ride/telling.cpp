#include "screens/ride/telling.h"

#include "app/display/dialogs.h"
#include "app/values/dictionary.h"
#include "app/values/globals.h"
#include "app/values/numbers.h"
#include "screens/maps/drive_map.h"

namespace app {

Step step_of(const Trip& trip, Step before) {
    if (trip.is_cancelled()) return Step::cancelled;
    if (trip.is_searching()) return Step::searching;
    if (trip.is_ended) return trip.is_paid ? Step::over : Step::ended;
    if (!trip.is_started) return driver_waits(trip) ? Step::arrived : Step::coming;
    const bool is_at_door =
        trip.is_only_watched() && car_is_at(trip.destination, trip.car, before == Step::at_door);
    return is_at_door ? Step::at_door : Step::started;
}

bool waits_for_reader(Step step) { return step == Step::arrived || step == Step::at_door; }

// Two drivers may come to the same door. A store's own one, who has rejected it, never had a car for it.
static std::string line_about_car(const Trip& trip) {
    const std::string& driver = trip.driver.name.empty() ? trip.own_driver_name : trip.driver.name;
    if (trip.is_mine_to_drive() || driver.empty()) return "";
    return "\n" + driver + (trip.car.plate.empty() ? "" : " · " + trip.car.plate);
}

std::string lines_about(const Trip& trip) { return line_about_car(trip) + "\n" + trip.destination.address; }

static std::string words_of_cancellation(const Trip& trip) {
    const bool by_driver = trip.state == cancelled_by_driver;
    if (trip.is_forgotten) return _Word("Your request has ended.");
    if (trip.is_only_watched()) return trip.is_brought ? "" : _Word("Another driver will bring your order.");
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
    if (step == Step::cancelled) return words_of_cancellation(trip);
    if (trip.is_mine_to_drive()) return "";
    if (step == Step::arrived && !trip.is_only_watched())
        return sends ? _Word("The driver has arrived and is waiting for you. [store]")
                     : _Word("The driver has arrived and is waiting for you.");
    if (sends) return "";
    switch (step) {
        case Step::coming:
            return trip.is_only_watched() ? _Word("The driver is on his way to the store")
                                          : _Word("Your driver is on the way");
        case Step::started:
            return rides ? _Word("Your trip has begun.") : _Word("Your delivery is on its way.");
        case Step::at_door:
            return _Word("The driver has arrived at the destination");
        case Step::ended:
        case Step::over:
            return rides ? _Word("Your trip has ended.") : _Word("Your delivery has arrived.");
        default:
            return "";
    }
}

// ---- another way to pay

std::string words_of_method(const std::string& payment) {
    return payment == "Cash" ? _Word("The payment method for this order has been changed to Cash")
                             : _Word("The payment method for this order has been changed to Wallet");
}

std::string words_of_payment(const Trip& known, const Trip& now) {
    const bool is_changed = now.payment != known.payment && now.payment != "Credit Card";
    if (!is_changed || !now.is_mine_to_pay() || now.is_cancelled()) return "";
    return _Word("The card was refused.") + lines_about(now) + "\n" + words_of_method(now.payment) + "\n" +
           captioned(_Word("Total"), _Currency_Format(now.cost()));
}

// ---- what a cancelled one has cost, as it was booked

static bool has_moved_money(const Bookings& booked) {
    return (booked.is_own_fee && booked.fee > 0) || booked.earned > 0 || booked.refunded > 0;
}

static std::string cost_of(const Trip& trip) {
    const Bookings& booked = trip.booked;
    const bool pays = booked.is_own_fee && booked.fee > 0, drove = trip.is_mine_to_drive();
    std::string lines;
    const auto add = [&](const std::string& caption, double amount) {
        if (amount > 0) lines += "\n" + captioned(caption, _Currency_Format(amount));
    };
    if (pays) add(_Word("Taken from your wallet"), booked.fee);
    if (drove && !pays)
        add(trip.store_order != 0 ? _Word("Paid by the store") : _Word("Paid by the passenger"), booked.fee);
    add(_Word("Added to your wallet"), booked.earned);
    add(booked.is_back_on_card ? _Word("Returned to your card") : _Word("Returned to your wallet"),
        booked.refunded);
    if (lines.empty()) return _Word("You were not charged.");
    if (!pays && (!drove || booked.fee == 0)) return lines.substr(1);
    return reason_of({trip.state == cancelled_by_driver, pays && drove, drove}) + lines;
}

std::string reason_of(const CancellationFee& fee) {
    if (!fee.by_driver) return _Word("It was too late to cancel for free.");
    if (fee.driver_pays) return _Word("You had already accepted this trip.");
    return fee.to_driver ? _Word("You were waiting for the passenger.")
                         : _Word("The driver was waiting for you at the pickup.");
}

// ---- what his phone does

using View = Telling::View;
using Way = Telling::Way;

// The end that this phone tells the server leads on by its own answer.
static bool is_being_ended(const Trip& now, const Reader& reader) {
    return reader.sees_it && reader.waits_for_server && now.is_mine_to_drive() && now.is_ended &&
           !now.is_cancelled();
}

static View view_after(const Trip& now, Step step, const Reader& reader) {
    if (step == Step::cancelled) return View::closes;
    if (!reader.sees_it || reader.is_charging) return View::stays;
    return now.is_mine_to_drive() && step == Step::over ? View::closes : View::follows;
}

// Who has done it himself, or loses nothing by it.
static bool knows_already(const Trip& left) {
    const bool drives = left.is_mine_to_drive(), by_reader = (left.state == cancelled_by_driver) == drives,
               is_settled = left.is_brought && !drives;  // the driver may still be on his way to the store
    return (by_reader && !left.is_forgotten) || left.is_only_watched() || is_settled;
}

// Where money has moved, or he looks at something else, he has to read it, and so has a store that needs
// another driver. By then another trip may show: it says which one it was. For all others a word is enough.
static void tell_cancellation(const Trip& left, Step known, const Reader& reader, Telling& telling) {
    const bool looks_at_it = reader.sees_it && !reader.is_away && !left.is_mine_to_send(),
               must_be_read = has_moved_money(left.booked) || !(knows_already(left) || looks_at_it),
               was_under_way = known != Step::none && (!left.is_brought || left.is_mine_to_drive());
    const std::string words = words_of(left, Step::cancelled), which = must_be_read ? lines_about(left) : "",
                      cost = left.is_only_watched() ? "" : "\n" + cost_of(left);
    telling.text = words + which + cost;
    if (must_be_read)
        telling.way = Way::card_until_read;
    else if (!reader.sees_it)
        telling.text = was_under_way ? words : "";
}

// The screen tells the rest.
static std::string words_beside_screen(const Trip& now, Step step) {
    if (step == Step::arrived) return words_of(now, step);
    return now.is_mine_to_drive() && step == Step::over ? _Word("Your trip has ended.") : "";
}

// A passenger goes on with her driver, once when he is found and once when he starts.
static bool leads_on(const Trip& now, Step known, Step step) {
    const bool starts = step == Step::started && known != Step::none;
    return (known == Step::searching || starts) && now.store_order == 0;
}

// Where that is, because he may have several. At the door of a store all look the same.
static std::string place_of(const Trip& trip, Step step) {
    if (step > Step::arrived) return trip.destination.address;
    return trip.origin.address + (trip.is_mine_to_send() ? "\n" + trip.customer.name : "");
}

static void tell_elsewhere(const Trip& now, Step known, const Reader& reader, Telling& telling) {
    const std::string words = words_of(now, telling.known);
    if (words.empty()) return;
    telling.text = words + line_about_car(now) + "\n" + place_of(now, telling.known);
    telling.way = leads_on(now, known, telling.known) && !reader.is_busy ? Way::lead
                  : waits_for_reader(telling.known)                      ? Way::card_until_read
                                                                         : Way::card;
}

Telling telling_of(const Trip& now, Step known, const Reader& reader) {
    const Step step = step_of(now, known);
    if (step == known || is_being_ended(now, reader)) return {known};
    if (known == Step::ended && step == Step::over) return {step};  // whether it is paid concerns its driver
    if (step < known) return {step, true};                          // the car has left again
    Telling telling{step, true, view_after(now, step, reader)};
    const bool is_old = known == Step::none && reader.is_new && !reader.sees_it && !waits_for_reader(step) &&
                        !now.is_forgotten;
    if (is_old) return telling;
    if (step == Step::cancelled)
        tell_cancellation(now, known, reader, telling);
    else if (!reader.sees_it)
        tell_elsewhere(now, known, reader, telling);
    else if (!reader.is_charging)
        telling.text = words_beside_screen(now, step);
    return telling;
}

}  // namespace app
