// Receivers fall silent in a garage, jump for a second, and hand out yesterday's place. Nobody pays for that,
// and nobody is looked for where he isn't.
#include <gtest/gtest.h>

#include "tests/agreed_trip.h"

using namespace tests;

namespace {

// Gives the phones of a driver and of passengers false, coarse, old or no positions, and checks
// that none of these starts a wait, ends a trip, finds a pickup or keeps a driver online. The trip
// agreed between Ana and Dario comes from the base class, already with driver and vehicle. Dario's
// phone starts far from the pickup, so he has arrived nowhere until a test moves him. Tests mix
// single readings, a steady place and silence, because how long a position holds matters as much
// as where it is.
class Positions : public AgreedTrip {
  protected:
    Positions() : AgreedTrip("DRIVER_ID=2, VEHICLE_ID=1") {}

    // Nothing is heard during this time, so the last position grows older by that many seconds.
    static void fall_silent(Phone& phone, double seconds) {
        phone.silence_receiver();
        phone.pass(seconds);
    }

    Phone dario{world, {.location = "20.60,-87.15"}};  // 9 km away
};

TEST_F(Positions, OfASecondAreNoArrival) {
    dario.sign_in("dario@demo.test");
    dario.open_screen(screens::driver_console);
    dario.wait_for("Ana Rivero");
    // One reading at the given place, then three seconds at the old one. It must be too short to
    // count as an arrival.
    const auto jump = [&](double lat, double lon) {
        dario.hear_position({.latitude = lat, .longitude = lon});
        dario.stand_at(20.60, -87.15);
        dario.pass(3);
    };
    jump(20.6477, -87.0831);
    EXPECT_FALSE(dario.sees("Start Trip"));
    EXPECT_EQ(trip("DRIVER_WAITS_UNTIL"), "");
    EXPECT_EQ(world.value("SELECT COUNT(*) FROM Outbox"), "0");

    // The same place as in the jump, but now he stays, and so he may start. When he leaves, the
    // button goes first and the server hears of it afterwards, hence two waits.
    dario.stand_at(20.6477, -87.0831);
    dario.wait_for("Start Trip");
    dario.stand_at(20.60, -87.15);
    dario.wait_until([&] { return !dario.sees("Start Trip"); }, "the end of a wait that he has left");
    dario.wait_until([&] { return trip("DRIVER_WAITS_UNTIL").empty(); }, "the server to know it");

    set("TRIP_STARTED_BY_DRIVER='T', TRIP_STARTED_BY_PASSENGER='T'");
    dario.wait_for_screen(screens::trip);
    jump(20.6455, -87.0795);
    EXPECT_FALSE(dario.sees("End Trip"));
}

// He says himself that he is there.
TEST_F(Positions, OfAWholeQuarterAreNone) {
    dario.stand_at(20.6490, -87.0831);
    dario.sign_in("dario@demo.test");
    dario.open_screen(screens::driver_console);
    dario.wait_for("Ana Rivero");
    dario.silence_receiver();
    EXPECT_FALSE(dario.sees("Start Trip"));
    // Nine readings that may be 1500 m off, over 45 seconds. They can't show that he is elsewhere,
    // so his word counts, which it didn't while his last good position, some 145 m away, was
    // fresh.
    for (int i = 0; i < 9; ++i) {
        dario.hear_position({.latitude = 20.66, .longitude = -87.09, .accuracy = 1500});
        dario.pass(5);
    }
    EXPECT_TRUE(dario.sees("Start Trip"));
}

TEST_F(Positions, OfLongAgoAreToldAsWhatTheyAre) {
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    // One place is known only to within 25 km, the next is a day old. Though each is told three
    // times, neither may replace 20.6476.
    ana.hear_position({.latitude = 20.70, .longitude = -87.01, .accuracy = 25000, .times = 3});
    ana.hear_position({.latitude = 20.70, .longitude = -87.01, .age = 86400, .times = 3});
    fall_silent(ana, 3600);
    ana.open_screen(screens::driver_console);
    ana.touch("img_sos2");
    ana.touch("Yes");
    ana.wait_until([&] { return world.value("SELECT PANIC_ACTIVE FROM Users WHERE ID=1") == "T"; }, "help");
    const std::string minutes =
        world.value("SELECT (strftime('%s',UTC())-strftime('%s',POSITION_AT))/60 FROM Users WHERE ID=1");
    // An hour of silence: the alarm goes out with the last good position and its true age of about
    // 60 minutes, not with the time of the alarm.
    EXPECT_NEAR(std::stod(minutes), 60, 2);
    EXPECT_EQ(world.value("SELECT CURRENT_LAT FROM Users WHERE ID=1"), "20.6476");
}

TEST_F(Positions, OfLongAgoAreNoPickup) {
    Phone eva(world);
    eva.sign_in("eva@demo.test");
    eva.touch("Ride");
    eva.wait_for("Your current location");
    // After fifteen minutes the position offered as the start is withdrawn, and she has to choose
    // one herself.
    fall_silent(eva, 900);
    eva.wait_for("Touch here to Select your Current Address");
    eva.picture("position_unknown");
}

TEST_F(Positions, OfLongAgoBringNoPassengers) {
    set("ORDER_TYPE='Ride Cancelled by Customer'");
    dario.stand_at(20.6477, -87.0831);
    dario.sign_in("dario@demo.test");
    dario.open_screen(screens::driver_console);
    dario.wait_for("You can go online");
    dario.touch("img_go_button");
    dario.touch("UVA-101-A");
    dario.wait_for("You are online");
    fall_silent(dario, 900);
    dario.wait_for("Your location is disabled");
    dario.picture("position_unknown_online");
    // One good position brings him back online without another touch on the button.
    dario.stand_at(20.6477, -87.0831);
    dario.wait_for("You are online");
}

// The fares of the first place would hold for the whole run.
TEST_F(Positions, ThatWereFalseAtFirstLeaveNoFaresBehind) {
    // The phone starts with a place in another zone and signs in there, so that settings of the
    // wrong zone may already be loaded when the true position comes.
    Phone eva(world, {.location = "20.40,-87.30"});  // another zone
    eva.sign_in("eva@demo.test");
    eva.stand_at(20.6477, -87.0831);
    eva.wait_until(
        [&] { return eva.text("label_App_Settings_Zone").find("Zona Caribe") != std::string::npos; },
        "the settings of this zone");
}

}  // namespace
