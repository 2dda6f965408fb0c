#include <gtest/gtest.h>

#include "tests/phone.h"

using namespace tests;

TEST(SignIn, LeadsHomeAndIsRememberedAtTheNextStart) {
    World world;
    std::string folder;
    {
        Phone phone(world);
        phone.picture("start");
        phone.wait_for_screen("1p");
        phone.picture("welcome");
        phone.touch("Login");
        phone.picture("sign_in");
        phone.type("textfield_email_address", "  Ana@Demo.test ");
        phone.type("textfield_password", "demo1234");
        phone.touch("LOGIN");
        phone.wait_for_screen("4p");
        phone.picture("home");
        folder = phone.folder();
    }
    Phone again(world, {.folder = folder});
    again.wait_for_screen("4p");
}
