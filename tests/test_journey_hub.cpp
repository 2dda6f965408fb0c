// The business hub: from its menu the user drives, runs businesses and looks after what is his.
#include <gtest/gtest.h>

#include "tests/phone.h"

using namespace tests;

namespace {

const std::string on_its_way = "This part of the app is on its way.", counts = "AS PLACE",
                  choice = "SUSPENDED='F', ONLY_FOR_BUSINESS";

class Hub : public testing::Test {
  protected:
    void enter() {
        phone.touch("Business");
        phone.wait_for_screen("37p");
    }
    void open(const std::string& user) {
        phone.sign_in(user + "@demo.test");
        enter();
    }
    // Where a row leads to: its screen, or the notice while there is none.
    void expect_way_to(const std::string& screen) {
        phone.wait_until([&] { return phone.screen() == screen || phone.sees(on_its_way); },
                         "the way to " + screen);
        if (phone.screen() == "37p") phone.pass(10);  // until the notice has gone
        phone.open_screen("37p");
    }
    std::string choice_on_server() {
        return world.value("SELECT ONLY_FOR_BUSINESS FROM Vehicles WHERE ID=1");
    }
    void choose(const std::string& answer) {
        phone.touch("Drive only for Businesses [" + std::string(answer == "Yes" ? "Inactive" : "Active") + "]");
        phone.wait_for(answer);
        phone.touch(answer);
    }

    World world;
    Phone phone{world};
};

TEST_F(Hub, LeadsADriverOut) {
    phone.sign_in("dario@demo.test");
    phone.hold_answers(counts);
    enter();
    phone.picture("hub");
    phone.touch_twice("Drive your Vehicle");
    phone.pass(2);
    EXPECT_FALSE(phone.sees("OK")) << "nobody knows yet whether he has a vehicle";
    EXPECT_TRUE(phone.shows("img_business_wait_to_load"));
    phone.picture("hub_waits");
    phone.let_answers();
    expect_way_to("32p");

    world.run("UPDATE Vehicles SET APPROVED='F' WHERE ID=1");
    enter();
    phone.pass(2);
    phone.touch("Drive your Vehicle");
    phone.wait_for("You have no active vehicles");
    phone.picture("hub_no_vehicle");
    phone.touch("OK");
    world.run("UPDATE Vehicles SET APPROVED='T' WHERE ID=1");
    phone.touch("Drive your Vehicle");
    expect_way_to("32p");
}

}  // namespace
