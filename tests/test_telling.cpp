#include "screens/ride/telling.h"

#include <gtest/gtest.h>

#include "app/values/globals.h"

using namespace app;

namespace {

using Screen = Telling::Screen;
using Way = Telling::Way;

enum class Seat { passenger, driver, store, customer };

constexpr double reader = 1, other = 2;

Trip trip_at(Step step, Seat seat) {
    Trip trip;
    trip.id = 7;
    trip.destination.address = "Calle Laurel 291";
    trip.passenger.id = seat == Seat::passenger || seat == Seat::store ? reader : other;
    trip.driver.id = seat == Seat::driver ? reader : other;
    if (seat == Seat::store || seat == Seat::customer)
        trip.kind = Ride::Kind::store_delivery, trip.store_order = 5;
    trip.state = step == Step::searching   ? "Ride Pending"
                 : step == Step::cancelled ? cancelled_by_driver
                                           : "Ride in Progress";
    if (step == Step::arrived) trip.wait = Deadline(600);
    trip.is_started = step >= Step::started && step <= Step::over;
    trip.is_ended = step == Step::ended || step == Step::over;
    trip.is_paid = step == Step::over;
    return trip;
}

struct Case {
    const char* name;
    Seat seat;
    Step known, now;
    Reader reader;
    Screen screen;
    Way way;
    const char* text;  // its first line
};

const Case cases[] = {
    {"FoundDriverLeadsToHim",
     Seat::passenger,
     Step::searching,
     Step::coming,
     {},
     Screen::stays,
     Way::lead,
     "Your driver is on the way"},
    {"ButNotAwayFromSomethingElse",
     Seat::passenger,
     Step::searching,
     Step::coming,
     {.is_busy = true},
     Screen::stays,
     Way::card,
     "Your driver is on the way"},
    {"SearchFollowsToHim",
     Seat::passenger,
     Step::searching,
     Step::coming,
     {.sees_it = true, .is_busy = true},
     Screen::follows,
     Way::in_passing,
     ""},
    {"ArrivalIsToldUntilItIsRead",
     Seat::passenger,
     Step::coming,
     Step::arrived,
     {},
     Screen::stays,
     Way::card_until_read,
     "The driver has arrived and is waiting for you."},
    {"ArrivalAlsoOnANewPhone",
     Seat::passenger,
     Step::none,
     Step::arrived,
     {.is_new = true},
     Screen::stays,
     Way::card_until_read,
     "The driver has arrived and is waiting for you."},
    {"ArrivalBesideItsScreen",
     Seat::passenger,
     Step::coming,
     Step::arrived,
     {.sees_it = true},
     Screen::follows,
     Way::in_passing,
     "The driver has arrived and is waiting for you."},
    {"CarThatHasLeftAgain",
     Seat::passenger,
     Step::arrived,
     Step::coming,
     {.sees_it = true},
     Screen::stays,
     Way::in_passing,
     ""},
    {"Start",
     Seat::passenger,
     Step::arrived,
     Step::started,
     {},
     Screen::stays,
     Way::card,
     "Your trip has begun."},
    {"WhatANewPhoneNeedsNoWordOf",
     Seat::passenger,
     Step::none,
     Step::started,
     {.is_new = true},
     Screen::stays,
     Way::in_passing,
     ""},
    {"StoreOnlyHearsOfAnArrival",
     Seat::store,
     Step::searching,
     Step::coming,
     {},
     Screen::stays,
     Way::in_passing,
     ""},
    {"CustomerOfAStore",
     Seat::customer,
     Step::arrived,
     Step::started,
     {},
     Screen::stays,
     Way::card,
     "Your delivery is on its way."},
    {"DriverKnowsWhatHeDoes",
     Seat::driver,
     Step::coming,
     Step::started,
     {},
     Screen::stays,
     Way::in_passing,
     ""},
    {"DriverFollowsHisOtherPhone",
     Seat::driver,
     Step::coming,
     Step::started,
     {.sees_it = true},
     Screen::follows,
     Way::in_passing,
     ""},
    {"DriverWhoseOtherPhoneHasCharged",
     Seat::driver,
     Step::started,
     Step::over,
     {.sees_it = true},
     Screen::closes,
     Way::in_passing,
     "Your trip has ended."},
    {"DriverWhoCharges",
     Seat::driver,
     Step::started,
     Step::over,
     {.sees_it = true, .is_charging = true},
     Screen::stays,
     Way::in_passing,
     ""},
    {"CancelledForThePassenger",
     Seat::passenger,
     Step::coming,
     Step::cancelled,
     {},
     Screen::closes,
     Way::card_until_read,
     "The Order has been cancelled by the driver"},
    {"CancelledByTheReader",
     Seat::driver,
     Step::coming,
     Step::cancelled,
     {},
     Screen::closes,
     Way::in_passing,
     "The trip has been cancelled."},
    {"CancelledBeforeThisPhoneWasThere",
     Seat::passenger,
     Step::none,
     Step::cancelled,
     {.is_new = true},
     Screen::closes,
     Way::in_passing,
     ""},
};

class TellingOf : public testing::TestWithParam<Case> {};

TEST_P(TellingOf, AStep) {
    const Case& c = GetParam();
    UserID = reader;
    const Telling telling = telling_of(trip_at(c.now, c.seat), c.known, c.reader);
    EXPECT_EQ(telling.known, c.now);
    EXPECT_TRUE(telling.is_change);
    EXPECT_EQ(telling.screen, c.screen);
    EXPECT_EQ(telling.way, c.way);
    EXPECT_EQ(telling.text.substr(0, telling.text.find('\n')), c.text);
}

INSTANTIATE_TEST_SUITE_P(Each, TellingOf, testing::ValuesIn(cases),
                         [](const auto& row) { return std::string(row.param.name); });

// The answer to the end that its driver has touched leads him on.
TEST(Telling, LeavesAnEndToItsOwnAnswer) {
    UserID = reader;
    const Reader waits{.sees_it = true, .waits_for_server = true};
    const Telling telling = telling_of(trip_at(Step::ended, Seat::driver), Step::started, waits);
    EXPECT_EQ(telling.known, Step::started);
    EXPECT_FALSE(telling.is_change);
}

TEST(Telling, SaysWhatACancellationHasCost) {
    UserID = reader;
    Trip left = trip_at(Step::cancelled, Seat::passenger);
    left.booked = {.fee = 10, .is_own_fee = true};
    left.is_brought = true;
    const Telling telling = telling_of(left, Step::arrived, {});
    EXPECT_EQ(telling.way, Way::card_until_read);
    EXPECT_NE(telling.text.find("Calle Laurel 291"), std::string::npos);
    EXPECT_NE(telling.text.find("Taken from your wallet: $10"), std::string::npos) << telling.text;
}

}  // namespace
