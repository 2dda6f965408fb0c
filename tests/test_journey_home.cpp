#include <gtest/gtest.h>

#include "tests/phone.h"

using namespace tests;

static Phone guest(World& world, PhoneOptions options = {}) {
    Phone phone(world, options);
    phone.wait_for_screen("1p");
    phone.touch("Continue as Guest");
    phone.wait_for_screen("4p");
    return phone;
}

TEST(Home, LeadsAGuestFromTypesToABusinessAndBack) {
    World world;
    Phone phone = guest(world);
    phone.wait_for("Horno Azul");
    phone.picture("home_guest");
    phone.touch("Comida");
    phone.wait_for("Panadería y pizza");
    EXPECT_FALSE(phone.sees("Botica Prado"));
    phone.picture("home_type");
    phone.touch("Horno Azul");
    phone.wait_for("Concha de vainilla");
    EXPECT_TRUE(phone.sees("$32"));
    phone.picture("home_business");

    phone.key("back");
    phone.wait_for("Clases de pan con Celia");
    phone.touch("img_left_arrow");
    phone.wait_for("Botica Prado");
    phone.key("back");
    EXPECT_TRUE(phone.sees("Do you want to exit the application?"));
    phone.picture("home_exit");
    phone.touch("No");
    EXPECT_TRUE(phone.sees("Botica Prado"));
}

TEST(Home, AsksAGuestToSignInOnlyWhereAnAccountIsNeeded) {
    World world;
    Phone phone = guest(world);
    phone.touch("button_start_ride");
    phone.picture("home_sign_in");
    phone.touch("button__msgbox_1");
    phone.wait_for_screen("2p");
}

TEST(Home, TellsWhatIsMissingAndGoesOnWhenTheNetworkIsBack) {
    World world;
    Phone phone(world);
    phone.wait_for_screen("1p");
    phone.cut_network(true);
    phone.touch("Continue as Guest");
    phone.wait_for("We can't reach our server right now.");
    phone.picture("home_offline");
    phone.cut_network(false);
    phone.touch("Try again");
    phone.wait_for("Horno Azul");

    world.run("UPDATE Businesses SET APPROVED='F'");
    phone.touch("Comida");
    phone.wait_for("There are no businesses of this kind");
    phone.picture("home_empty");
}
