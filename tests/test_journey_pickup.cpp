// The passenger's side of a trip that has its driver: he comes, and the trip starts or is cancelled.
#include <gtest/gtest.h>

#include "tests/phone.h"

using namespace tests;

namespace {

class Pickup : public testing::Test {
  protected:
    Pickup() {
        world.run(
            "INSERT INTO Orders (KIND, ORDER_TYPE, PASSENGER_ID, TEMPORARY_TRANSACTION_CODE, VEHICLE_TYPE, "
            "PAYMENT_METHOD, CREDIT_CARD, ADR1, LAT1, LON1, ADR2, LAT2, LON2, AMOUNT_TOTAL_PAID, REQUEST_PRICE, "
            "AMOUNT_PASSENGER_PLATFORM_USAGE_FEE, AMOUNT_PROVIDER_PLATFORM_USAGE_FEE, OTP, OTP2) "
            "VALUES ('TRIP', 'Ride Pending', 1, 'ABC', 'Sedan', 'Cash', 'Cash|', 'Avenida 28 Norte 239', "
            "'20.6476', '-87.083', 'Calle Laurel 291', '20.6455', '-87.0795', 100, 100, 5, 2, '012345', '678901')");
        set("ORDER_TYPE='Ride in Progress', DRIVER_ID=7, VEHICLE_ID=4");
    }
    void set(const std::string& columns) {
        world.run("UPDATE Orders SET " + columns + " WHERE TEMPORARY_TRANSACTION_CODE='ABC'");
    }
    std::string trip(const std::string& what) {
        return world.value("SELECT " + what + " FROM Orders WHERE TEMPORARY_TRANSACTION_CODE='ABC'");
    }
    void car_at(const std::string& lat, const std::string& lon) {
        world.run("UPDATE Vehicles SET CURRENT_LAT='" + lat + "', CURRENT_LON='" + lon + "' WHERE ID=4");
    }
    void go_to_trip() {
        ana.sign_in("ana@demo.test");
        ana.touch("Ride");
        ana.wait_for("Calle Laurel 291");
        ana.touch("Calle Laurel 291");
        ana.wait_for_screen("14p");
    }

    World world;
    Phone ana{world};
};

TEST_F(Pickup, ShowsWhoComesAndWhen) {
    go_to_trip();
    ana.wait_for("012345");
    ana.pass(3);
    ana.picture("pickup");
    EXPECT_TRUE(ana.sees("Please wait at the pick up location"));
    car_at("20.6478", "-87.0831");
    ana.wait_for("OK");
    EXPECT_TRUE(ana.sees("The driver has arrived and is waiting for you."));
    ana.picture("pickup_arrived");
    ana.touch("OK");
    ana.pass(3);
    ana.picture("pickup_arrived2");
}

}  // namespace
