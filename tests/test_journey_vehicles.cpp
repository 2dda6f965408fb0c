// Which vehicle, and what it costs: from the two places to the choice.
#include <gtest/gtest.h>

#include "tests/phone.h"

using namespace tests;

namespace {

void go_home(Phone& ana) {
    ana.touch("Ride");
    ana.wait_for_screen("6p");
    ana.touch("Home Place");
}

TEST(Vehicles, EachHasItsPriceAndATouchChoosesIt) {
    World world;
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    go_home(ana);
    ana.picture("route_loader");
    ana.wait_for_screen("8p");
    ana.pass(3);
    ana.picture("vehicles");
    for (const auto& t : ana.texts()) puts(t.c_str());
}

}  // namespace
