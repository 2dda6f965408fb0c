// From the chosen vehicle to a request that drivers see: once, whatever gets lost on the way.
#include <gtest/gtest.h>

#include <filesystem>

#include "server/pictures.h"
#include "tests/phone.h"

using namespace tests;

namespace {

const std::string request = "INSERT INTO Orders", pending =
                                                      " FROM Orders WHERE PASSENGER_ID=1 AND "
                                                      "ORDER_TYPE='Ride Pending'";

std::string requests(World& world) { return world.value("SELECT COUNT(*)" + pending); }

class Request : public testing::Test {
  protected:
    Request() { server::draw_demo_pictures(photos); }

    // From home to the confirmation of a ride or a delivery to Ana's work.
    void choose_sedan(const std::string& what = "Ride") {
        ana.touch(what);
        ana.wait_for_screen("6p");
        ana.touch("Work Place");
        ana.wait_for_screen("8p");
        ana.touch("Sedan");
        ana.wait_for_screen("11p");
        ana.pass(1);
    }
    void pay_with(const std::string& method) {
        ana.touch("img_back_to_select_vehic_type");
        ana.touch("Change");
        ana.touch(method);
        ana.wait_for_screen("8p");
        ana.touch("Sedan");
        ana.wait_for_screen("11p");
    }
    void wait_for_request() {
        ana.wait_until([&] { return requests(world) == "1"; }, "the request");
        ana.pass(1);
    }
    std::string sent(const std::string& column) { return world.value("SELECT " + column + pending); }

    World world;
    const std::string photos = world.folder() + "/users_image";
    Phone ana{world, {.photos = photos}};
};

}  // namespace

TEST_F(Request, OfARideByCashReachesTheDriversNearby) {
    ana.sign_in("ana@demo.test");
    choose_sedan();
    ana.pass(5);
    ana.picture("confirmation");
    const std::string fare = ana.text("label_fare");
    ana.touch("Proceed");
    ana.wait_for_screen("12p");
    ana.pass(2);
    ana.picture("contract");
    ana.touch("Click here to read the contract.");
    EXPECT_EQ(ana.opened().back(), world.address() + "/Transportation_Contract");
    ana.touch_twice("Confirm");
    wait_for_request();

    EXPECT_EQ(fare.substr(2), sent("printf('%6.2f',AMOUNT_TOTAL_PAID)"));
    EXPECT_EQ(sent("length(OTP)||length(OTP2)||(OTP<>OTP2)||PAYMENT_METHOD||CREDIT_CARD||CARD_TOKEN"),
              "661CashCash|");
    EXPECT_EQ(sent("GEO(GEODATA,1)=ADR1 AND GEO(GEODATA,9)=LAT2 AND GEO(GEODATA,14)=COU2"), "1");
}
