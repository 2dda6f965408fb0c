// The driver at his console: he goes online, is offered jobs, and takes one.
#include <gtest/gtest.h>

#include "server/codec.h"
#include "tests/phone.h"

using namespace tests;

namespace {

class Console : public testing::Test {
  protected:
    Console() {
        // Only he is online.
        world.run("UPDATE Vehicles SET CURRENT_STATE='F'");
        dario.sign_in("dario@demo.test");
        dario.open_screen("32p");
        dario.wait_for("You can go online");
    }
    void ask_for_ride(const std::string& columns = "", const std::string& values = "") {
        world.run(
            "INSERT INTO Orders (KIND, ORDER_TYPE, PASSENGER_ID, TEMPORARY_TRANSACTION_CODE, VEHICLE_TYPE, "
            "ADR1, LAT1, LON1, ADR2, LAT2, LON2, AMOUNT_TOTAL_PAID, REQUEST_PRICE, "
            "AMOUNT_PASSENGER_PLATFORM_USAGE_FEE, AMOUNT_PROVIDER_PLATFORM_USAGE_FEE, OTP, "
            "TOTAL_DISTANCE_TRIP, "
            "GEODATA" +
            columns +
            ") VALUES ('TRIP', 'Ride Pending', 1, 'ABC', 'Sedan', 'Avenida 28 Norte 239', '20.6476', "
            "'-87.083', 'Calle Laurel 291', '20.6455', '-87.0795', 100, 100, 5, 2, '012345', 4200, "
            "'" +
            places + "'" + values + ")");
    }
    std::string job(const std::string& what) {
        return world.value("SELECT " + what + " FROM Orders WHERE TEMPORARY_TRANSACTION_CODE='ABC'");
    }
    std::string vehicle(const std::string& what) {
        return world.value("SELECT " + what + " FROM Vehicles WHERE ID=1");
    }
    void go_online() {
        dario.touch("img_go_button");
        dario.wait_for("Select a Vehicle.");
        dario.picture("console_vehicles");
        dario.touch("UVA-101-A");
        dario.wait_for("You are online");
    }

    std::string places = server::base64_encode(
        "Avenida 28 Norte 239~~|~~20.6476~~|~~-87.083~~|~~~~|~~~~|~~~~|~~MX~~|~~"
        "Calle Laurel 291~~|~~20.6455~~|~~-87.0795~~|~~~~|~~~~|~~~~|~~MX");
    World world;
    Phone dario{world};
};

TEST_F(Console, OffersAJobToADriverWhoIsOnline) {
    dario.picture("console_offline");
    go_online();
    EXPECT_EQ(vehicle("CURRENT_STATE||CURRENT_GEOFENCE"), "TZona Caribe");
    dario.picture("console_online");
    ask_for_ride(", PAYMENT_METHOD, CREDIT_CARD, AMOUNT_BONUS", ", 'Cash', 'Cash|', 20");
    dario.wait_for("ACCEPT");
    dario.pass(0.5);
    dario.picture("console_offer");
    dario.touch_twice("ACCEPT");
    dario.wait_until([&] { return job("PLAN_NAME") != ""; }, "the fare");
    EXPECT_EQ(job("ORDER_TYPE||' '||DRIVER_ID||' '||VEHICLE_ID"), "Ride in Progress 2 1");
    EXPECT_EQ(job("AMOUNT_TOTAL_PAID||' '||AMOUNT_FOR_PROVIDER||' '||AMOUNT_FOR_PLATFORM||' '||AMOUNT_BONUS"),
              "120 95 25 0");
    dario.pass(2);
    dario.picture("console_job");
}

}  // namespace
