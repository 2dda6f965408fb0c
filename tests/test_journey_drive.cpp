// The driver's side of a trip before its start: the way to the passenger, the wait, the start or the end of
// it.
#include <gtest/gtest.h>

#include "tests/phone.h"

using namespace tests;

namespace {

class Drive : public testing::Test {
  protected:
    Drive() {
        world.run(
            "INSERT INTO Orders (KIND, ORDER_TYPE, PASSENGER_ID, TEMPORARY_TRANSACTION_CODE, VEHICLE_TYPE, "
            "PAYMENT_METHOD, CREDIT_CARD, ADR1, LAT1, LON1, ADR2, LAT2, LON2, AMOUNT_TOTAL_PAID, "
            "REQUEST_PRICE, "
            "AMOUNT_PASSENGER_PLATFORM_USAGE_FEE, AMOUNT_PROVIDER_PLATFORM_USAGE_FEE, OTP, OTP2) "
            "VALUES ('TRIP', 'Ride Pending', 1, 'ABC', 'Sedan', 'Cash', 'Cash|', 'Avenida 28 Norte 239', "
            "'20.6476', '-87.083', 'Calle Laurel 291', '20.6455', '-87.0795', 100, 100, 5, 2, '012345', "
            "'678901')");
        set("ORDER_TYPE='Ride in Progress', DRIVER_ID=2, VEHICLE_ID=1");
    }
    void set(const std::string& columns) {
        world.run("UPDATE Orders SET " + columns + " WHERE TEMPORARY_TRANSACTION_CODE='ABC'");
    }
    std::string trip(const std::string& what) {
        return world.value("SELECT " + what + " FROM Orders WHERE TEMPORARY_TRANSACTION_CODE='ABC'");
    }
    void take_up_job(Phone& phone) {
        phone.sign_in("dario@demo.test");
        phone.open_screen("32p");
        phone.wait_for("Pickup: Ana Rivero");
    }
    void reach_pickup() { dario.stand_at(20.6477, -87.0831); }

    World world;
    Phone dario{world, {.location = "20.652,-87.080"}};
};

TEST_F(Drive, FetchesPassenger) {
    take_up_job(dario);
    dario.pass(3);
    dario.picture("drive");
    reach_pickup();
    dario.wait_for("Start Trip");
    dario.pass(3);
    dario.picture("drive_arrived");
    dario.touch("Start Trip");
    dario.pass(1);
    dario.picture("drive_code");
    dario.touch("Cancel");
    dario.touch("img_cancel_trip2");
    dario.pass(1);
    dario.picture("drive_cancel");
}

}  // namespace
