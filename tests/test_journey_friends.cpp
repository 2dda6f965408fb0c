// The referral programme: friends are invited and come, goals are reached, prizes won.
#include <gtest/gtest.h>

#include "tests/phone.h"

using namespace tests;

namespace {

class Friends : public testing::Test {
  protected:
    World world;
    Phone ana{world};
};

TEST_F(Friends, Pictures) {
    ana.sign_in("ana@demo.test");
    for (const char* code : {"58p", "59p", "62p", "63p"}) {
        ana.open_screen(code);
        ana.pass(3);
        ana.picture(std::string("friends_") + code);
    }
}

}  // namespace
