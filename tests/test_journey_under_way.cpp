// The trip from its start to its end, from the seats of its passenger and its driver.
#include <gtest/gtest.h>

#include "tests/phone.h"

using namespace tests;

namespace {

constexpr double origin_lat = 20.6476, origin_lon = -87.083, target_lat = 20.6455, target_lon = -87.0795;

// Ana's ride with Dario has started.
class UnderWay : public testing::Test {
  protected:
    UnderWay() {
        world.run(
            "INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, PASSENGER_ID, TEMPORARY_TRANSACTION_CODE, "
            "VEHICLE_TYPE, PAYMENT_METHOD, CREDIT_CARD, ADR1, LAT1, LON1, ADR2, LAT2, LON2, AMOUNT_TOTAL_PAID, "
            "AMOUNT_FOR_PROVIDER, AMOUNT_FOR_PLATFORM, REQUEST_PRICE, AMOUNT_PASSENGER_PLATFORM_USAGE_FEE, "
            "AMOUNT_PROVIDER_PLATFORM_USAGE_FEE, TOTAL_DISTANCE_TRIP, OTP, OTP2) "
            "VALUES ('TRIP', 'Ride Pending', 'N1', 1, 'ABC', 'Sedan', 'Cash', 'Cash|', 'Avenida 28 Norte 239', "
            "'20.6476', '-87.083', 'Calle Laurel 291, Agua Clara', '20.6455', '-87.0795', 100, 80, 20, 100, 5, "
            "2, 999, '012345', '067890')");
        set("ORDER_TYPE='Ride in Progress', DRIVER_ID=2, VEHICLE_ID=1, PLAN_NAME='Drive 15%'");
        set("TRIP_STARTED_BY_DRIVER='T', TRIP_STARTED_BY_PASSENGER='T'");
    }
    void set(const std::string& columns) {
        world.run("UPDATE Orders SET " + columns + " WHERE TEMPORARY_TRANSACTION_CODE='ABC'");
    }
    std::string trip(const std::string& what) {
        return world.value("SELECT " + what + " FROM Orders WHERE TEMPORARY_TRANSACTION_CODE='ABC'");
    }
    void drive() {
        dario.sign_in("dario@demo.test");
        dario.open_screen("32p");
        dario.wait_for_screen("19p");
    }

    World world;
    Phone dario{world};
};

TEST_F(UnderWay, DriverEndsTheRideAtItsDestination) {
    drive();
    dario.pass(3);
    dario.picture("driver_on_the_way");
    EXPECT_TRUE(dario.sees("Passenger: Ana Rivero"));
    EXPECT_FALSE(dario.sees("Finalize Trip"));
    dario.stand_at(target_lat, target_lon, 90);
    dario.wait_for("Finalize Trip");
    dario.pass(1);
    dario.picture("driver_arrived");
    dario.touch("Finalize Trip");
    dario.pass(1);
    EXPECT_EQ(trip("TRIP_ENDED_BY_DRIVER"), "T");
}

TEST_F(UnderWay, PassengerSeesTheCarOnItsWay) {
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    ana.touch("Ride");
    ana.wait_for("Calle Laurel 291");
    ana.touch("Calle Laurel 291");
    ana.wait_for_screen("19p");
    ana.pass(3);
    ana.picture("passenger_on_the_way");
    EXPECT_TRUE(ana.sees("012345"));
    EXPECT_TRUE(ana.sees("UVA-101-A"));
}

}  // namespace
