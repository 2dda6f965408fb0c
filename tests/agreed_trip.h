// Ana's trip from Avenida 28 Norte to Calle Laurel, agreed with a driver and not yet started.
#pragma once

#include <gtest/gtest.h>

#include <string>
#include <utility>

#include "tests/phone.h"

namespace tests {

class AgreedTrip : public testing::Test {
  protected:
    explicit AgreedTrip(std::string driven_by) : driver(std::move(driven_by)) { make_trip(); }

    void make_trip(int bonus = 0) {
        world.run(
            "INSERT INTO Orders (KIND, ORDER_TYPE, PASSENGER_ID, TEMPORARY_TRANSACTION_CODE, VEHICLE_TYPE, "
            "PAYMENT_METHOD, CREDIT_CARD, ADR1, LAT1, LON1, ADR2, LAT2, LON2, AMOUNT_TOTAL_PAID, "
            "REQUEST_PRICE, AMOUNT_PASSENGER_PLATFORM_USAGE_FEE, AMOUNT_PROVIDER_PLATFORM_USAGE_FEE, OTP, "
            "OTP2, AMOUNT_BONUS) VALUES ('TRIP', 'Ride Pending', 1, 'ABC', 'Sedan', 'Cash', 'Cash|', "
            "'Avenida 28 Norte 239', '20.6476', '-87.083', 'Calle Laurel 291', '20.6455', '-87.0795', 100, "
            "100, 5, 2, '012345', '678901', " +
            std::to_string(bonus) + ")");
        set("ORDER_TYPE='Ride in Progress', " + driver);
    }
    void set(const std::string& columns) {
        world.run("UPDATE Orders SET " + columns + " WHERE TEMPORARY_TRANSACTION_CODE='ABC'");
    }
    std::string trip(const std::string& what) {
        return world.value("SELECT " + what + " FROM Orders WHERE TEMPORARY_TRANSACTION_CODE='ABC'");
    }

    World world;
    std::string driver;  // the columns that say who drives the next one, and with which vehicle
};

}  // namespace tests
