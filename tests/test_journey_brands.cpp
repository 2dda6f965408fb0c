// Apps of several brands on one phone.
#include <gtest/gtest.h>

#include "tests/phone.h"

using namespace tests;

// The phones open the same folder one after another, so whatever one app leaves there lies in the
// way of the next. The braces end the first phone before another starts.
TEST(Brands, ShareAPhoneButNeitherLoginNorPlaces) {
    World world;
    std::string folder;
    {
        Phone quorvia(world);
        folder = quorvia.folder();
        quorvia.sign_in("ana@demo.test");
        EXPECT_FALSE(quorvia.kept("$D_Fav_Location1.txt").empty());
    }
    for (const char* brand : {"zelt2", "luma"}) {
        Phone other(world, {.folder = folder, .brand = brand});
        other.wait_for_screen(screens::welcome);
        // The first app has filled a file of this name in the same folder, so a brand that read it
        // would show something here.
        EXPECT_EQ(other.kept("$D_Fav_Location1.txt"), "") << brand;
        EXPECT_NE(other.text("img_welcome_logo").find(brand), std::string::npos)
            << other.text("img_welcome_logo");
        other.sign_in("dario@demo.test");
        other.open_screen(screens::pay);
        other.wait_for(std::string(brand) == "luma" ? "Luma's Wallet" : "Zelt2's Wallet");
    }
    // Nobody signs in this time: home and Ana's surname come from the login that has outlived
    // Dario's two.
    Phone quorvia(world, {.folder = folder});
    quorvia.wait_for_screen(screens::home);
    quorvia.open_screen(screens::profile);
    quorvia.wait_for("Rivero");
}

TEST(Brands, CompletePhoneNumbersWithTheirOwnCountry) {
    World world;
    const std::pair<const char*, const char*> countries[] = {
        {"quorvia", "529845550101"}, {"zelt2", "19845550101"}, {"luma", "579845550101"}};
    for (const auto& [brand, number] : countries) {
        Phone phone(world, {.brand = brand});
        phone.wait_for_screen(screens::welcome);
        phone.touch("Register");
        phone.type("textfield_first_name", "Lucia");
        phone.type("textfield_last_name", "Nunez");
        phone.type("textfield_email", std::string(brand) + "@example.test");
        phone.type("textfield_pwd", "sesame");
        phone.type("textfield_phone_number", "984 555 0101");
        phone.touch("button_sign_up");
        phone.wait_for_screen(screens::confirm_phone);
        // The same ten digits get 52, 1 or 57 in front. The three rounds share one outbox, hence
        // the newest message.
        EXPECT_EQ(world.value("SELECT TARGET FROM Outbox WHERE CHANNEL='template' ORDER BY ID DESC"), number);
    }
}
