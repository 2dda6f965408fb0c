// From "Where to?" to a driver on the way.
#include <gtest/gtest.h>

#include "tests/phone.h"

using namespace tests;

TEST(WhereTo, GoesOnWithTheRideUnderWay) {
    World world;
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    ana.touch("Ride");
    ana.wait_for_screen("6p");
    ana.pass(5);
    ana.picture("where_to");
    ana.touch("img_return_to_main_screen");
    ana.wait_for_screen("4p");
    world.run(
        "INSERT INTO Orders (KIND, ORDER_TYPE, PASSENGER_ID, TEMPORARY_TRANSACTION_CODE, VEHICLE_TYPE, "
        "CREDIT_CARD, "
        "ADR1, LAT1, LON1, ADR2, LAT2, LON2, AMOUNT_TOTAL_PAID) VALUES ('TRIP', 'Ride Pending', 1, 'ABC', "
        "'Sedan', 'Cash|', "
        "'Calle Mar 12', '20.64', '-87.08', 'Avenida Sol 3', '20.65', '-87.09', 80)");
    ana.touch("Ride");
    ana.wait_for("Avenida Sol 3");
    ana.picture("active_rides");
}
