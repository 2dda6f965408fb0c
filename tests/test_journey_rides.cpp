// From "Where to?" to a driver on the way.
#include <gtest/gtest.h>

#include "tests/phone.h"

using namespace tests;

namespace {

// Plays a passenger's way to a ride on a simulated phone, against a database prepared for the
// test. A test writes rows into world, signs ana in, touches what she would touch and checks on
// which screen she ends. Some of them hold back or lose answers, to see that a late one moves
// nobody. gtest builds the fixture anew for each test, so no ride is left over from another. world
// has to stand before ana, since members are built in the order of their declaration and the phone
// needs it.
class WhereTo : public testing::Test {
  protected:
    // Puts a pending cash trip of passenger 1 straight into Orders, without the screens that would
    // ask for one. Its destination, Avenida Sol 3, is the text by which the tests find the ride in
    // the list, so both have to change together.
    void request_ride() {
        world.run(
            "INSERT INTO Orders (KIND, ORDER_TYPE, PASSENGER_ID, TEMPORARY_TRANSACTION_CODE, VEHICLE_TYPE, "
            "CREDIT_CARD, ADR1, LAT1, LON1, ADR2, LAT2, LON2, AMOUNT_TOTAL_PAID) VALUES ('TRIP', "
            "'Ride Pending', 1, 'ABC', 'Sedan', 'Cash|', 'Calle Mar 12, Interior 56, Fraccionamiento "
            "Residencial Las Palmas Altas, Playa Caribe', '20.64', '-87.08', "
            "'Avenida Sol 3', '20.65', '-87.09', 80)");
    }

    World world;
    Phone ana{world};
};

TEST_F(WhereTo, ShowsWhereTheUserIsAndHisOwnPlaces) {
    ana.sign_in("ana@demo.test");
    // While the answer is held, the screen must not yet speak of active rides.
    ana.hold_answers("UNDER_WAY");
    ana.touch("Ride");
    EXPECT_FALSE(ana.sees("Current Active Rides")) << "there are none";
    ana.let_answers();
    ana.wait_for_screen(screens::where_to);
    ana.pass(5);
    ana.picture("where_to");
    EXPECT_TRUE(ana.sees("Your current location"));
    EXPECT_TRUE(ana.sees("Home Address") && ana.sees("Work Address"));
    const std::string car = "img_rectangle_luc_map_static_m_car_nearby_";
    EXPECT_TRUE(ana.shows(car + "4"));
    EXPECT_FALSE(ana.shows(car + "7")) << "it is on a ride";
    ana.stand_at(20.67, -87.083);
    ana.wait_until([&] { return !ana.shows(car + "4"); }, "the map to follow the device");
    ana.touch("img_return_to_main_screen");
    ana.wait_for_screen(screens::home);
}

TEST_F(WhereTo, GoesOnWithTheRideUnderWay) {
    // A piece of the query that fetches the ride. Requests are held and lost by it, so it has to
    // follow the wording of that query.
    const std::string the_ride = "AS OWN_REVIEW FROM Trips";
    request_ride();
    ana.sign_in("ana@demo.test");
    ana.touch("Ride");
    ana.wait_for("Avenida Sol 3");
    ana.picture("active_rides");
    EXPECT_TRUE(ana.sees("Waiting for a driver"));
    EXPECT_TRUE(ana.sees("Payment Method: Cash "));

    // She leaves while the ride is still being fetched. Its answer comes when she is home, and in
    // the five seconds after it nothing may pull her back.
    ana.hold_answers(the_ride);
    ana.touch("Avenida Sol 3");
    ana.wait_for_screen(screens::where_to);
    ana.picture("ride_is_restored");
    EXPECT_TRUE(ana.shows("img_wait_to_load_map2"));
    ana.touch("img_return_to_main_screen");
    ana.let_answers();
    ana.pass(5);
    EXPECT_EQ(ana.screen(), screens::home) << "he has left";

    ana.touch("Ride");
    ana.wait_for("Avenida Sol 3");
    // Two lost requests are the first touch and the first "Try again"; Cancel then has to lead
    // home.
    ana.lose_requests(the_ride, 2);
    ana.touch("Avenida Sol 3");
    ana.wait_for("Network Error");
    ana.touch("Try again");
    ana.wait_for("Network Error");
    ana.touch("Cancel");
    ana.wait_for_screen(screens::home);

    ana.touch("Ride");
    ana.wait_for("Avenida Sol 3");
    // One answer leads to find_driver. Going back to where_to by hand shows whether another is
    // still to come, for it would move the screen again.
    ana.touch_twice("Avenida Sol 3");
    ana.wait_for_screen(screens::find_driver);
    ana.open_screen(screens::where_to);
    ana.pass(2);
    EXPECT_EQ(ana.screen(), screens::where_to) << "the second touch asks for nothing any more";
}

TEST_F(WhereTo, CanBeAskedWithoutTheListOfRides) {
    ana.sign_in("ana@demo.test");
    ana.cut_network(true);
    ana.touch("Ride");
    ana.wait_for("Request a New Ride");
    ana.picture("rides_offline");
    // No touch follows: once the network is back the app has to go on by itself.
    ana.cut_network(false);
    ana.wait_for_screen(screens::where_to);
}

TEST_F(WhereTo, BeginsAnotherRideBesideTheOneUnderWay) {
    request_ride();
    ana.sign_in("ana@demo.test");
    ana.touch("Ride");
    ana.wait_for("Avenida Sol 3");
    ana.touch("Request a New Ride");
    ana.wait_for("Where are you going?");
    ana.pass(5);
    EXPECT_EQ(ana.screen(), screens::where_to);
}

TEST_F(WhereTo, FollowsAnOrderFromAStore) {
    // Passenger 1 owns the order, while the trip belongs to passenger 3. ORDER_ID_FOR_BUSINESS
    // ties them together, so the driver has to be found through that link.
    world.run(
        "INSERT INTO Orders (ID, KIND, ORDER_TYPE, PASSENGER_ID) VALUES (9001, 'STORE', 'eCommerce Delivery "
        "Pending', 1);"
        "INSERT INTO Orders (KIND, ORDER_TYPE, PASSENGER_ID, DRIVER_ID, VEHICLE_ID, ORDER_ID_FOR_BUSINESS) "
        "VALUES ('TRIP', 'Ride in Progress', 3, 7, 4, 9001)");
    ana.sign_in("ana@demo.test");
    ana.keep("$D_test_trip", "9001");
    ana.open_screen("990p");
    ana.touch("follow order");
    ana.wait_for_screen(screens::driver_coming);

    // With the trip ended, the same touch leads to the order instead of the driver, and Ride asks
    // for a new destination at once.
    world.run("UPDATE Orders SET TRIP_ENDED_BY_DRIVER='T' WHERE ORDER_ID_FOR_BUSINESS=9001");
    ana.open_screen("990p");
    ana.touch("follow order");
    ana.wait_for_screen(screens::order);
    ana.touch("Home");
    ana.wait_for_screen(screens::home);
    ana.touch("Ride");
    ana.wait_for("Where are you going?");
}

}  // namespace
