// The account hub: who is signed in, and all that he can do with his account.
#include <gtest/gtest.h>

#include <filesystem>

#include "tests/phone.h"

using namespace tests;

namespace {

const std::string on_its_way = "This part of the app is on its way.", own_data = "SELECT * FROM Users WHERE ID=1";

class Profile : public testing::Test {
  protected:
    void open(const std::string& user = "ana") {
        phone.sign_in(user + "@demo.test");
        phone.touch("Profile");
        phone.wait_for_screen("34p");
        phone.pass(1);
    }
    void choose(const std::string& row) {
        phone.scroll_to(row);
        phone.touch(row);
        phone.pass(1);
    }

    World world;
    Phone phone{world};
};

TEST_F(Profile, ShowsWhoIsSignedIn) {
    open();
    phone.picture("profile");
    EXPECT_EQ(phone.text("label_hello_user"), "Ana Rivero");
}

}  // namespace
