// What the base does for a screen that remembers nothing by itself (careless_screen.cpp).
#include <gtest/gtest.h>

#include <algorithm>

#include "tests/phone.h"

using namespace tests;

// Opens a screen that does no housekeeping and checks that locks, waiting pictures, lists, timers
// and typed texts still come out right. The fixture signs Ana in, gives her three known contacts
// and waits until they are listed, so its tests begin on that screen. They hold or lose an answer,
// touch something meanwhile, and compare what the phone shows with what the Contacts table holds.
// The last test stands apart, with a world of its own and another screen whose texts are wrong on
// purpose.
static const char* careless = "991p";

// Counts the rows instead of asking whether the phone sees one, because a row drawn twice would
// pass such a question.
static long rows(Phone& phone, const std::string& name) {
    const auto texts = phone.texts();
    return std::count_if(texts.begin(), texts.end(),
                         [&](const std::string& text) { return text.find("Delete " + name) != text.npos; });
}

class Careless : public testing::Test {
  protected:
    Careless() {
        world.run("DELETE FROM Contacts");
        world.run(
            "INSERT INTO Contacts (ID, USER_ID, MODE, FULL_NAME, PHONE_NUMBER) VALUES"
            " (1, 1, 'emergency', 'Eva', '9845550101'), (2, 1, 'emergency', 'Leo', '9845550102'),"
            " (3, 1, 'emergency', 'Ines', '9845550103')");
        ana.sign_in("ana@demo.test");
        ana.open_screen(careless);
        ana.wait_for("Delete Eva");
    }
    std::string left() { return world.value("SELECT COUNT(*) FROM Contacts"); }
    // Has to stay above the phone: members are made in the order of their declaration, and the
    // phone is made from the world.
    World world;
    Phone ana{world};
};

TEST_F(Careless, DrawsEachRowOnceInItsPlaceAtEveryVisit) {
    for (int visit = 0; visit < 2; ++visit) {
        ana.touch("img_back_from_careless");
        ana.wait_for_screen(screens::home);
        ana.open_screen(careless);
        ana.pass(2);
    }
    EXPECT_EQ(rows(ana, "Eva"), 1);
    // If rows were drawn over each other, this touch could hit another row's button. The names
    // left in the table tell whose contact really went.
    ana.touch("Delete Leo");  // its own row's, below the first one
    ana.wait_for("Contact deleted");
    EXPECT_EQ(world.value("SELECT group_concat(FULL_NAME) FROM Contacts"), "Eva,Ines");
}

TEST_F(Careless, TellsNoSuccessThatNeverWas) {
    ana.lose_requests("DELETE FROM Contacts");
    ana.touch("Delete Eva");
    ana.wait_for("Network Error");
    EXPECT_FALSE(ana.sees("Contact deleted"));
    EXPECT_FALSE(ana.shows("img_wait_for_careless"));
    EXPECT_EQ(left(), "3");
    ana.touch("Try again");
    ana.wait_for("Contact deleted");
    EXPECT_EQ(left(), "2");
}

TEST_F(Careless, FreesNothingButWhatItsOwnTouchHasLocked) {
    ana.hold_answers("payment");
    ana.touch("Pay");
    ana.lose_requests("DELETE FROM Contacts");
    ana.touch("Delete Eva");
    ana.wait_for("Network Error");
    EXPECT_FALSE(ana.shows("img_wait_for_careless"));
    // The failed deletion takes away its own waiting picture, but the button was locked by the
    // payment, which is still under way.
    EXPECT_FALSE(ana.can_use("button_pay"));
    ana.touch("Try again");
    ana.wait_for("Contact deleted");
    EXPECT_FALSE(ana.can_use("button_pay"));
    ana.let_answers("payment");
    ana.wait_until([&] { return ana.can_use("button_pay"); }, "the payment is over");
}

TEST_F(Careless, ListsOnceWhatTwoAnswersTellAtTheSameTime) {
    ana.hold_answers("PRIMARY_CONTACT, FULL_NAME");
    for (const char* name : {"Delete Eva", "Delete Leo"}) {
        ana.touch(name);
        ana.wait_for("Contact deleted");
    }
    // Each deletion has asked for the list anew, and both answers come now. If the second were
    // added to the first instead of replacing it, Ines would be there twice.
    ana.let_answers("PRIMARY_CONTACT, FULL_NAME");
    ana.pass(1);
    EXPECT_EQ(rows(ana, "Ines"), 1);
    EXPECT_EQ(rows(ana, "Eva"), 0);
}

TEST_F(Careless, SendsOneRequestForTwoTouches) {
    ana.hold_answers("DELETE FROM Contacts");
    ana.touch("Delete Eva");
    ana.pass(1);
    // The first DELETE has done its work and just its answer is held. With Eva back under the same
    // ID, a second DELETE would remove her again and leave 2, so the 3 below shows that none was
    // sent.
    world.run(
        "INSERT INTO Contacts (ID, USER_ID, MODE, FULL_NAME, PHONE_NUMBER)"
        " VALUES (1, 1, 'emergency', 'Eva', '9845550199')");
    ana.touch("Delete Eva");
    ana.pass(1);
    EXPECT_EQ(left(), "3");
    ana.let_answers("DELETE FROM Contacts");
    ana.wait_for("Contact deleted");
    ana.touch("Delete Eva");
    ana.pass(1);
    EXPECT_EQ(left(), "2");
}

TEST_F(Careless, ShowsTheNextUserNothingOfTheLastOne) {
    ana.type("textfield_careless_note", "Sister");
    ana.open_screen("990p");
    ana.touch("sign off");
    ana.wait_for_screen(screens::welcome);
    // The new user's list can't arrive, so any contact on the screen would be left over from the
    // last user.
    ana.hold_answers("FROM Contacts");
    ana.sign_in("eva@demo.test");
    ana.open_screen(careless);
    ana.pass(1);
    EXPECT_FALSE(ana.sees("Delete Eva"));
    EXPECT_EQ(ana.text("textfield_careless_note"), "");
}

TEST_F(Careless, IsLeftForTheScreenBeforeIt) {
    ana.open_screen(screens::home);
    ana.open_screen(screens::account);
    // Home was visited earlier too, so a way back that is fixed to home would fail here, by key or
    // by button.
    for (const bool by_key : {false, true}) {
        ana.open_screen(careless);
        by_key ? ana.key("back") : ana.touch("img_back_from_careless");
        EXPECT_EQ(ana.screen(), screens::account);
    }
}

TEST_F(Careless, CountsOnlyTheSecondsOfItsVisit) {
    for (int visit = 0; visit < 3; ++visit) {
        ana.open_screen(screens::home);
        ana.pass(2);
        ana.open_screen(careless);
    }
    // Three visits have ended by now, with six seconds spent elsewhere. A counter that ran on, or
    // one more started at each visit, would show more than 3. The extra tenth lets the third
    // second complete.
    ana.pass(3.1);
    EXPECT_EQ(ana.text("label_seconds"), "Seconds: 3");
}

TEST_F(Careless, ShowsAfterAMomentThatItWaits) {
    ana.hold_answers("question");
    ana.touch("Ask");
    EXPECT_FALSE(ana.shows("img_waits_for_server"));
    ana.pass(1);
    EXPECT_TRUE(ana.shows("img_waits_for_server"));
    ana.picture("careless");
    ana.let_answers("question");
    ana.wait_for_screen(screens::account);
    EXPECT_TRUE(ana.sees("Answered"));
    ana.touch("OK");
    ana.open_screen(careless);
    EXPECT_FALSE(ana.shows("img_waits_for_server"));
}

TEST_F(Careless, ShowsThatItWaitsOnceAnotherWaitIsOver) {
    ana.hold_answers("payment");
    ana.hold_answers("question");
    ana.touch("Pay");
    ana.touch("Ask");
    ana.pass(1);
    EXPECT_FALSE(ana.shows("img_waits_for_server")) << "its own picture does";
    ana.let_answers("payment");
    ana.pass(1);
    EXPECT_TRUE(ana.shows("img_waits_for_server"));
}

TEST_F(Careless, LeadsNobodyAwayWhoHasGoneOn) {
    ana.hold_answers("question");
    ana.touch("Ask");
    ana.key("back");
    // This answer leads to the account screen if the user has stayed, as an earlier test shows.
    ana.let_answers("question");
    ana.pass(1);
    EXPECT_EQ(ana.screen(), screens::home);
    EXPECT_FALSE(ana.sees("Answered"));
}

TEST_F(Careless, LeavesNoPopupBehind) {
    ana.touch("Explain");
    ana.key("back");
    ana.wait_for_screen(screens::home);
    ana.open_screen(careless);
    EXPECT_FALSE(ana.sees("Explained"));
    // A popup that is hidden but still there could catch this touch, so the deletion has to work
    // as well.
    ana.touch("Delete Eva");
    ana.wait_for("Contact deleted");
}

TEST_F(Careless, LosesNothingThatWasTypedWithoutAsking) {
    ana.type("textfield_careless_name", "Eva");
    ana.type("textfield_careless_note", "Sister");
    ana.key("back");
    ana.key("back");
    ana.wait_for("Do you want to discard what you have entered?");
    ana.touch("No");
    EXPECT_EQ(ana.text("textfield_careless_note"), "Sister");
}

TEST_F(Careless, KeepsNoDocumentOfAUserWhoHasSignedOff) {
    // Shows that there was a document to remove; otherwise the check after signing off would prove
    // nothing.
    EXPECT_NE(ana.kept("$D_Careless"), "");
    ana.open_screen("990p");
    ana.touch("sign off");
    ana.wait_for_screen(screens::welcome);
    EXPECT_EQ(ana.kept("$D_Careless"), "");
}

TEST(CarelessTexts, FailAnyTestThatComesByUnlessItAsks) {
    World world;
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    ana.open_screen("992p");
    ana.pass(1);
    // The whole list is compared, so one complaint more, a repeated one or another order fails
    // too.
    EXPECT_EQ(ana.complaints(),
              (std::vector<std::string>{"cut off: \"We can't reach our server right now.\" on 992p",
                                        "money not written by _Currency_Format: \"12.5 $\" on 992p",
                                        "a raw value: \"Add {amount}\" on 992p"}));
    EXPECT_TRUE(ana.sees("Thank you")) << "and nothing is told twice";
    ana.type("textfield_own_words", "2026-03-05: 12 $");
    EXPECT_TRUE(ana.sees("12 $")) << "people write as they like";
}
