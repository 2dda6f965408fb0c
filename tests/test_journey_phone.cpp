// What tests see, touch and time on their phone (phone.h).
#include <gtest/gtest-spi.h>
#include <gtest/gtest.h>

#include "tests/phone.h"

using namespace tests;

// Tries out the simulated phone itself: what it counts as seen, what a touch reaches, how its
// clock turns and how alike its games of chance run. The fixture makes a World, then a phone in it
// that has passed the welcome screen and stands on screen 990p. Touches there open the material of
// most tests, and label_answer tells what a touch has done.
class TestPhone : public testing::Test {
  protected:
    Phone guest() {
        Phone phone(world);
        phone.wait_for_screen(screens::welcome);
        phone.open_screen("990p");
        return phone;
    }
    // Has to stand before phone: members are made in this order, and guest() already uses world.
    World world;
    Phone phone = guest();
};

TEST_F(TestPhone, HidesWhatLiesBelowAPopup) {
    phone.touch("popup");
    EXPECT_FALSE(phone.sees("wallet movements"));
    EXPECT_FALSE(phone.shows("button_receipt"));
    // The touch has to fail here; the macro catches that failure, so the test passes and goes on.
    EXPECT_NONFATAL_FAILURE(phone.touch("button_receipt"), "something covers button_receipt");
    phone.touch("balance");
    EXPECT_EQ(phone.text("label_answer"), "chosen");
    EXPECT_TRUE(phone.sees("wallet movements"));
}

TEST_F(TestPhone, HidesWhatHasScrolledBelowAHeading) {
    phone.touch("list");
    phone.scroll_to("Row 20");
    phone.picture("phone_list");
    EXPECT_TRUE(phone.sees("Heading"));
    EXPECT_FALSE(phone.sees("Row 12"));
    phone.scroll_to("Row 3");
    phone.touch("checkbox_row_Row 3");
}

TEST_F(TestPhone, IsTouchedWhereNobodySeesAnything) {
    EXPECT_FALSE(phone.shows("img_sensor"));
    phone.touch("img_sensor");
    EXPECT_EQ(phone.text("label_answer"), "sensed");
    phone.touch("list");
    phone.touch("img_row_sensor");
    EXPECT_EQ(phone.text("label_answer"), "row sensed");
}

TEST_F(TestPhone, IsReadLineByLineFromTheLeft) {
    // The second visit shows that the order comes from the place on the screen, not from when a
    // control was made.
    for (int visit = 0; visit < 2; ++visit) {
        phone.open_screen("990p");
        phone.open_screen(screens::home);  // its tab bar is made anew
        const auto texts = phone.texts();
        // Ends the test on a short list, since end() - 5 would then point before its beginning.
        ASSERT_GT(texts.size(), 5u);
        EXPECT_EQ(std::vector(texts.end() - 5, texts.end()),
                  (std::vector<std::string>{"Home", "Business", "Favorite", "Wallet", "Profile"}));
    }
}

TEST_F(TestPhone, ShowsWhatBlinksAtAnyTime) {
    phone.touch("blink");
    for (int i = 0; i < 10; ++i) {
        phone.pass(0.1);
        EXPECT_TRUE(phone.sees("still here")) << i;
    }
}

TEST_F(TestPhone, TurnsItsClockExactlyWhateverMovesOnTheScreen) {
    phone.touch("notice");
    // 3 s is short of the notice's 3.5 s, and the next second makes 4.
    phone.pass(3);
    EXPECT_TRUE(phone.sees("It stays for three seconds and a half"));
    phone.pass(1);
    EXPECT_FALSE(phone.sees("It stays for three seconds and a half"));
}

TEST_F(TestPhone, FailsWhereAScreenIsMissing) {
    EXPECT_NONFATAL_FAILURE(phone.open_screen("999p"), "no screen has the code 999p");
    EXPECT_EQ(phone.screen(), "990p");
}

TEST_F(TestPhone, GivesGamesTheSameChanceInEveryRun) {
    Phone next_run = guest();
    for (Phone* run : {&phone, &next_run}) run->touch("dice");
    EXPECT_EQ(phone.text("label_answer"), next_run.text("label_answer"));
}
