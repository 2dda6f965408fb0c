// Money: whatever is lost on the way, everything is paid once and the user is told the truth.
#include <gtest/gtest.h>

#include "tests/phone.h"

using namespace tests;

TEST(GiftCode, FillsTheWalletOnce) {
    World world;
    world.run("INSERT INTO Gift_Cards (PIN, AMOUNT, EXPIRES) VALUES ('GIFT-7', 12.5, '2030-01-01')");
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    ana.open_screen("74p");
    ana.type("textfield_pin_gift_code", "NONE");
    ana.touch("Add");
    ana.wait_for("This Pin does not exist, is expired or has already been consumed.");
    ana.touch("OK");
    ana.type("textfield_pin_gift_code", "GIFT-7");
    ana.picture("gift_code");
    ana.lose_answers("INSERT INTO Orders");
    ana.touch("button_add_funds22");
    ana.wait_for("Payment on its Way");
    ana.picture("gift_code_late");
    ana.touch("Ok");
    ana.wait_for("The payment has been completed successfully.");
    EXPECT_EQ(world.value("SELECT SUM(CENTS) FROM Movements WHERE USER_ID=1 AND MTYPE='Gift Pin Card Added'"),
              "1250");
}
