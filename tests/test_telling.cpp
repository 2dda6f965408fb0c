/*
 * Checks what telling_of() makes of a trip, given the step its reader knew before and the reader's
 * situation: whether the view stays, follows or closes, how the news is brought, and in which
 * words. trip_at() builds a trip that stands at a wanted step, seen from one of four seats, and a
 * table pairs such trips with the expected outcome. The reader's part in a trip shows in the ids
 * that equal UserID, so each test sets UserID first. Single tests after the table cover situations
 * that need more than its columns.
 */
#include "screens/ride/telling.h"

#include <gtest/gtest.h>

#include "app/values/dates.h"
#include "app/values/globals.h"

using namespace app;

namespace {

using View = Telling::View;
using Way = Telling::Way;

enum class Seat { passenger, driver, store, customer };

constexpr double reader = 1, other = 2;

Trip trip_at(Step step, Seat seat) {
    Trip trip;
    trip.id = 7;
    trip.destination.address = "Calle Laurel 291";
    // In a store delivery the store takes the passenger's place. The customer is neither passenger
    // nor driver, so both ids are other there.
    trip.passenger.id = seat == Seat::passenger || seat == Seat::store ? reader : other;
    trip.customer.name = "Ana Rivero";
    trip.driver.id = seat == Seat::driver ? reader : other;
    if (seat == Seat::store || seat == Seat::customer)
        trip.kind = Ride::Kind::store_delivery, trip.store_order = 5;
    // The steps from coming to over share one state; the flags and the car's place below tell them
    // apart.
    trip.state = step == Step::searching   ? "Ride Pending"
                 : step == Step::cancelled ? cancelled_by_driver
                                           : "Ride in Progress";
    trip.origin = {.address = "Avenida 28 Norte 239", .latitude = "20.6476", .longitude = "-87.083"};
    trip.destination.latitude = "20.6455", trip.destination.longitude = "-87.0795";
    // A fresh sighting, because coming and arrived differ in nothing but the car's place: arrived
    // puts it exactly at the origin. In the same way at_door puts it at the destination.
    trip.car.seen_at = lasting_now();
    if (step == Step::arrived) trip.car.lat = trip.origin.lat(), trip.car.lon = trip.origin.lon();
    if (step == Step::at_door) trip.car.lat = trip.destination.lat(), trip.car.lon = trip.destination.lon();
    // Relies on the order of Step: a step put between started and over counts as started too.
    trip.is_started = step >= Step::started && step <= Step::over;
    trip.is_ended = step == Step::ended || step == Step::over;
    trip.is_paid = step == Step::over;
    return trip;
}

struct Case {
    Seat seat;
    Step known, now;
    Reader reader;
    View view;
    Way way;
    const char* text;        // its first line
    const char* place = "";  // where that is
};

// beside_it and in_pocket differ only in is_away, yet the same cancellation comes in passing to
// the one and as card_until_read to the other.
constexpr Reader elsewhere{}, busy{.is_busy = true}, on_new_phone{.is_new = true}, beside_it{.sees_it = true},
    in_pocket{.sees_it = true, .is_away = true}, charging{.sees_it = true, .is_charging = true};
constexpr const char *coming = "Your driver is on the way",
                     *here = "The driver has arrived and is waiting for you.",
                     *begun = "Your trip has begun.", *at_door = "The driver has arrived at the destination",
                     *origin = "Avenida 28 Norte 239", *destination = "Calle Laurel 291";

// A row gives seat, step known, step now and reader, then the expected view, way, first line and
// place. The same news varies with the reader: that a driver is coming reaches a passenger as
// lead, as card when busy, and in passing with the trip in sight, where the view follows. Rows
// with an empty text all have in_passing.
const Case cases[] = {
    {Seat::passenger, Step::searching, Step::coming, elsewhere, View::stays, Way::lead, coming, origin},
    {Seat::passenger, Step::searching, Step::coming, busy, View::stays, Way::card, coming},
    {Seat::passenger, Step::searching, Step::coming, beside_it, View::follows, Way::in_passing, ""},
    {Seat::passenger, Step::coming, Step::arrived, elsewhere, View::stays, Way::card_until_read, here,
     origin},
    {Seat::passenger, Step::none, Step::arrived, on_new_phone, View::stays, Way::card_until_read, here},
    {Seat::passenger, Step::coming, Step::arrived, beside_it, View::follows, Way::in_passing, here},
    // the car has left again
    {Seat::passenger, Step::arrived, Step::coming, beside_it, View::stays, Way::in_passing, ""},
    {Seat::passenger, Step::arrived, Step::started, elsewhere, View::stays, Way::lead, begun, destination},
    {Seat::passenger, Step::arrived, Step::started, busy, View::stays, Way::card, begun},
    {Seat::passenger, Step::none, Step::started, on_new_phone, View::stays, Way::in_passing, ""},
    {Seat::store, Step::searching, Step::coming, elsewhere, View::stays, Way::in_passing, ""},
    // all its deliveries are fetched at the same door
    {Seat::store, Step::coming, Step::arrived, elsewhere, View::stays, Way::card_until_read,
     "The driver has arrived and is waiting for you. [store]", "Ana Rivero"},
    {Seat::customer, Step::arrived, Step::started, elsewhere, View::stays, Way::card,
     "Your delivery is on its way.", destination},
    {Seat::customer, Step::none, Step::coming, elsewhere, View::stays, Way::card,
     "The driver is on his way to the store", origin},
    {Seat::customer, Step::started, Step::at_door, elsewhere, View::stays, Way::card_until_read, at_door,
     destination},
    {Seat::customer, Step::at_door, Step::ended, elsewhere, View::stays, Way::card,
     "Your delivery has arrived.", destination},
    // what the driver's other phone has done
    {Seat::driver, Step::coming, Step::started, elsewhere, View::stays, Way::in_passing, ""},
    {Seat::driver, Step::coming, Step::started, beside_it, View::follows, Way::in_passing, ""},
    {Seat::driver, Step::started, Step::over, beside_it, View::closes, Way::in_passing,
     "Your trip has ended."},
    {Seat::driver, Step::started, Step::over, charging, View::stays, Way::in_passing, ""},
    // cancelled by the driver
    {Seat::passenger, Step::coming, Step::cancelled, elsewhere, View::closes, Way::card_until_read,
     "The Order has been cancelled by the driver", destination},
    {Seat::passenger, Step::coming, Step::cancelled, beside_it, View::closes, Way::in_passing,
     "The Order has been cancelled by the driver"},
    {Seat::passenger, Step::coming, Step::cancelled, in_pocket, View::closes, Way::card_until_read,
     "The Order has been cancelled by the driver", destination},
    // it needs another driver
    {Seat::store, Step::coming, Step::cancelled, beside_it, View::closes, Way::card_until_read,
     "The driver has cancelled this delivery.", destination},
    {Seat::driver, Step::coming, Step::cancelled, elsewhere, View::closes, Way::in_passing,
     "The trip has been cancelled."},
    {Seat::passenger, Step::none, Step::cancelled, on_new_phone, View::closes, Way::in_passing, ""},
};

TEST(Telling, DependsOnWhatIsKnownAndWhereTheReaderIs) {
    UserID = reader;
    int number = 0;
    for (const Case& c : cases) {
        // Counts the rows from 1 in the order of the table, so that a failing one can be found.
        SCOPED_TRACE("case " + std::to_string(++number));
        const Telling telling = telling_of(trip_at(c.now, c.seat), c.known, c.reader);
        EXPECT_EQ(telling.known, c.now);
        EXPECT_TRUE(telling.is_change);
        EXPECT_EQ(telling.view, c.view);
        EXPECT_EQ(telling.way, c.way);
        // Without a line break find() gives npos, and substr() then takes the whole text.
        EXPECT_EQ(telling.text.substr(0, telling.text.find('\n')), c.text);
        // An empty place is found in any text, so rows without one check nothing here.
        EXPECT_NE(telling.text.find(c.place), std::string::npos) << telling.text;
    }
}

// The answer to the end that its driver has touched leads him on.
TEST(Telling, LeavesAnEndToItsOwnAnswer) {
    UserID = reader;
    const Reader waits{.sees_it = true, .waits_for_server = true};
    const Telling telling = telling_of(trip_at(Step::ended, Seat::driver), Step::started, waits);
    // The known step stays at started, so the end does not count as told while the server's answer
    // is awaited.
    EXPECT_EQ(telling.known, Step::started);
    EXPECT_FALSE(telling.is_change);
}

// The store has taken its delivery back, and somebody else brings it by the time the first driver hears of
// it.
TEST(Telling, CallsADriverBackWhomAnotherOneHasReplaced) {
    UserID = reader;
    Trip left = trip_at(Step::cancelled, Seat::driver);
    left.kind = Ride::Kind::store_delivery, left.store_order = 5;
    // trip_at() makes a cancellation the driver's own, which would reach him in passing, as the
    // table shows. One by the store has to stay until he has read it, even though is_brought says
    // that the delivery is under way.
    left.state = cancelled_by_customer;
    left.is_brought = true;
    const Telling telling = telling_of(left, Step::coming, elsewhere);
    EXPECT_EQ(telling.way, Way::card_until_read);
    EXPECT_TRUE(telling.text.starts_with("The store has cancelled this delivery.")) << telling.text;
}

TEST(Telling, SaysWhatACancellationHasCost) {
    UserID = reader;
    Trip left = trip_at(Step::cancelled, Seat::passenger);
    // The fee booked for the reader has to appear in the text as $10, together with the
    // destination.
    left.booked = {.fee = 10, .is_own_fee = true};
    left.is_brought = true;
    const Telling telling = telling_of(left, Step::arrived, {});
    EXPECT_EQ(telling.way, Way::card_until_read);
    EXPECT_NE(telling.text.find("Calle Laurel 291"), std::string::npos);
    EXPECT_NE(telling.text.find("Taken from your wallet: $10"), std::string::npos) << telling.text;
}

}  // namespace
