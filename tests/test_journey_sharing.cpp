// Sharing a ride with a friend, who follows it, and following somebody who has raised an alert.
#include <gtest/gtest.h>
#include <httplib.h>

#include "tests/phone.h"

using namespace tests;

namespace {

const std::string share = "INSERT INTO Trip_Shares";  // what the request for it holds

// Ana is on her way with Dario.
class Sharing : public testing::Test {
  protected:
    Sharing() { begin("ABC", 1); }
    void begin(const std::string& code, int passenger) {
        const std::string where = " WHERE TEMPORARY_TRANSACTION_CODE='" + code + "'";
        world.run(
            "INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, PASSENGER_ID, TEMPORARY_TRANSACTION_CODE, "
            "VEHICLE_TYPE, PAYMENT_METHOD, CREDIT_CARD, ADR1, LAT1, LON1, ADR2, LAT2, LON2, "
            "AMOUNT_TOTAL_PAID, TOTAL_DISTANCE_TRIP) "
            "VALUES ('TRIP', 'Ride Pending', 'N" +
            code + "', " + std::to_string(passenger) + ", '" + code +
            "', 'Sedan', 'Cash', 'Cash|', 'Avenida 28 Norte 239', '20.6476', '-87.083', "
            "'Calle Laurel 291, Agua Clara', '20.6455', '-87.0795', 110, 999)");
        world.run("UPDATE Orders SET ORDER_TYPE='Ride in Progress', DRIVER_ID=2, VEHICLE_ID=1" + where);
        world.run("UPDATE Orders SET TRIP_STARTED_BY_DRIVER='T', TRIP_STARTED_BY_PASSENGER='T'" + where);
    }
    void end_trip() {
        world.run(
            "UPDATE Orders SET TRIP_ENDED_BY_DRIVER='T', PAID='T' WHERE TEMPORARY_TRANSACTION_CODE='ABC'");
    }
    std::string shares() {
        return world.value(
            "SELECT COUNT(*) FROM Trip_Shares WHERE TRIP_ID=(SELECT ID FROM Orders WHERE "
            "ORDER_NUMBER='NABC')");
    }
    std::string messages(const std::string& phone) {
        return world.value("SELECT COUNT(*) FROM Outbox WHERE TARGET='" + phone + "'");
    }

    void ride() {
        ana.sign_in("ana@demo.test");
        ana.touch("Ride");
        ana.wait_for("Calle Laurel 291");
        ana.touch("Calle Laurel 291");
        ana.wait_for_screen("19p");
    }
    void choose_contact() {
        ana.touch("img_share_ride");
        ana.wait_until([&] { return ana.can_use("button_share_completed"); }, "the contacts");
    }
    void go_on_to_confirmation() {
        ana.touch("button_share_completed");
        ana.wait_for_screen("46p");
    }
    std::string page(const std::string& code) {
        httplib::Client browser(world.address());
        const auto answer = browser.Get("/Shared?code=" + code);
        return answer ? answer->body : "no answer";
    }

    World world;
    Phone ana{world};
    const std::string eva_phone = "529841000005";
};

TEST_F(Sharing, FriendFollowsTheRideToItsEndAndNoFurther) {
    ride();
    choose_contact();
    ana.picture("share_contact");
    go_on_to_confirmation();
    ana.picture("share_confirm");
    EXPECT_TRUE(ana.sees("Eva Montes"));
    ana.lose_answers(share);
    ana.touch_twice("Confirm Share");
    ana.wait_for("Network Error");
    EXPECT_EQ(messages(eva_phone), "0");
    ana.touch("Try again");
    ana.wait_for_screen("19p");
    ana.picture("shared");
    EXPECT_TRUE(ana.sees("Ride Shared Successfully using the App"));
    ana.touch("OK");
    ana.pass(2);
    EXPECT_EQ(shares() + messages(eva_phone), "11");

    Phone eva(world);
    eva.sign_in("eva@demo.test");
    eva.open_screen("47p");
    eva.wait_for("Ana Rivero");
    eva.picture("tracking_list");
    eva.touch("Ana Rivero");
    eva.wait_for("Live position");
    eva.pass(3);
    eva.picture("tracking_ride");
    world.run("UPDATE Vehicles SET CURRENT_LAT='20.65', CURRENT_LON='-87.08', CURRENT_ANGLE=45 WHERE ID=1");
    eva.touch("img_tracking_compass");
    eva.pass(3);
    eva.picture("tracking_turned");

    end_trip();
    begin("DEF", 6);  // with the next passenger, who shares it too
    world.run(
        "INSERT INTO Trip_Shares (TRIP_ID, SHARE_ID, SHARER_ID) "
        "SELECT ID, '7', 6 FROM Orders WHERE ORDER_NUMBER='NDEF'");
    eva.wait_for("This ride has ended.");
    eva.touch("Ok");
    eva.wait_for("There are no users to track at this time.");
    eva.open_screen("48p");
    eva.wait_for("Calle Laurel 291, Agua Clara");
    eva.picture("past_rides");
}

}  // namespace
