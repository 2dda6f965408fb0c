// The referral programme: friends are invited and come, goals are reached, prizes won.
#include <gtest/gtest.h>

#include <cstdlib>

#include "tests/phone.h"

using namespace tests;

namespace {

// Gives each test its own World, whose folder also holds the contacts file. Marks made on the
// phone are checked through the screen, sent invitations through the Outbox table.
class Friends : public testing::Test {
  protected:
    // A phone whose own contacts are these.
    Phone phone_with(const std::string& contacts) {
        // The file has to exist and the variable has to be set before the Phone is built. It is
        // unset right after, so that a phone built later in the same process does not get these
        // contacts.
        phone_file(world.folder(), "people", "{\"contacts\": [" + contacts + "]}");
        setenv("PHONE_CONTACTS", (world.folder() + "/people").c_str(), 1);
        Phone phone(world);
        unsetenv("PHONE_CONTACTS");
        phone.sign_in("ana@demo.test");
        return phone;
    }
    // Makes one contact as a JSON object. Name and number go in unescaped, so they must hold no
    // quote or backslash.
    static std::string mobile(const std::string& name, const std::string& number) {
        return R"({"name": ")" + name + R"(", "phoneNumbers": [{"type": "mobile", "number": ")" + number +
               R"("}]})";
    }
    static void search(Phone& phone, const std::string& text) {
        phone.type("textfield_contact_to_search", text);
        phone.touch("Search Contacts");
    }
    // Joins the invited numbers with blanks, as in "34600100100 529841000046", or gives "" when
    // there are none. The inner query sorts them, so the result does not depend on the order in
    // which they were sent.
    std::string invited() {
        return world.value(
            "SELECT group_concat(TARGET,' ') FROM (SELECT * FROM Outbox WHERE "
            "TEMPLATE='invitation' ORDER BY TARGET)");
    }

    World world;
};

// Numbers are written in several ways and must reach the Outbox in one: "984 100 0046" becomes
// 529841000046, with 52 put before its ten digits, while "+34 600 100 100" keeps its own prefix
// and becomes 34600100100.
TEST_F(Friends, AreInvitedFromThePhonesContacts) {
    Phone ana =
        phone_with(mobile("Zoe", "984 100 0046") + "," + mobile("Raúl, Paz", "(984) 100-0044") + "," +
                   mobile("Ángel", "+34 600 100 100") + "," + mobile("Short", "984 100") +
                   R"(,{"name": "Office", "phoneNumbers": [{"type": "work", "number": "9841000047"}]})");
    ana.open_screen(screens::phone_contacts);
    ana.pass(1);
    ana.picture("invite_begin");
    search(ana, "nobody at all");
    ana.wait_for("Nobody in your phone's contacts matches.");
    // All of "Zoe", "Office" and "Short" contain an "o". The last two are missing because one has
    // just a work number and the other six digits, not because the search fails to match.
    search(ana, "o");
    EXPECT_TRUE(ana.sees("Zoe") && !ana.sees("Office") && !ana.sees("Short"));
    ana.touch("Invite Contacts");
    ana.pass(1);
    EXPECT_EQ(invited(), "") << "nobody is marked";
    ana.touch("Zoe");
    // Finds "Raúl, Paz" without regard to case or accent. Zoe's mark has to outlast this new
    // search.
    search(ana, "RAUL");
    ana.touch("Raúl, Paz");
    // The second touch takes the mark off again, which is why his number is not among those
    // invited.
    ana.touch("Raúl, Paz");
    // Searches by part of the number instead of the name.
    search(ana, "600 100");
    ana.touch("Ángel");
    ana.picture("invite");

    // The first attempt is lost, and the button is touched twice. After "Try again" both friends
    // must still be in the Outbox just once.
    ana.lose_requests("/Gateway/Message");
    ana.touch_twice("Invite Contacts");
    ana.wait_for("Network Error");
    EXPECT_EQ(invited(), "");
    ana.touch("Try again");
    ana.wait_for("Your invitations are on their way.");
    EXPECT_EQ(invited(), "34600100100 529841000046");
    EXPECT_NE(world.value("SELECT BODY FROM Outbox WHERE TEMPLATE='invitation'").find("ana"),
              std::string::npos)
        << "with her code";

    ana.open_screen(screens::phone_contacts);
    ana.pass(1);
    EXPECT_FALSE(ana.shows("button_complete_sharing_option")) << "nobody is marked any more";
}

TEST_F(Friends, AreNotInvitedByAnotherVisit) {
    Phone ana = phone_with(mobile("Zoe", "984 100 0046"));
    ana.open_screen(screens::phone_contacts);
    ana.pass(1);
    search(ana, "zoe");
    ana.touch("Zoe");
    // Leaving without inviting drops the mark. On the next visit Zoe is found again, but unmarked.
    ana.key("back");
    ana.open_screen(screens::phone_contacts);
    ana.pass(1);
    search(ana, "zoe");
    EXPECT_TRUE(ana.sees("Zoe"));
    EXPECT_FALSE(ana.shows("button_complete_sharing_option")) << "nobody is marked";
}

TEST_F(Friends, StayMarkedUntilTheyAreInvited) {
    Phone ana = phone_with(mobile("Zoe", "984 100 0046") + "," + mobile("Raúl", "9841000044") + "," +
                           mobile("Eva", "9841000045"));
    ana.open_screen(screens::phone_contacts);
    ana.pass(1);
    search(ana, "984");
    ana.touch("Zoe");
    ana.touch("Raúl");
    // Holds the answer to the first message, so that she can leave the screen while the
    // invitations are still being sent.
    ana.hold_answers("/Gateway/Message");
    ana.touch("Invite Contacts");
    ana.open_screen(screens::contacts);
    ana.lose_requests("/Gateway/Message", 2);  // one of them has arrived already
    ana.let_answers();
    ana.wait_for("Some friends could not be invited. They are still marked in your list.");
    // Raúl's message had arrived before the loss began, Zoe's did not get through. He is therefore
    // invited and unmarked, and she stays marked for another try.
    EXPECT_EQ(invited(), "529841000044");
    ana.open_screen(screens::phone_contacts);
    ana.pass(1);
    // Before any search the new visit lists who is still marked: Zoe alone, as Raúl is done and
    // Eva was never touched.
    EXPECT_TRUE(ana.sees("Zoe") && !ana.sees("Raúl") && !ana.sees("Eva"));
    ana.picture("invite_again");
    search(ana, "eva");
    ana.touch("Eva");
    // Eva's mark goes with this visit, while Zoe's, left from the failed invitation, stays. The
    // last count thus has the number ending in 46 but not the one ending in 45.
    ana.key("back");
    ana.open_screen(screens::phone_contacts);
    ana.pass(1);
    ana.touch("Invite Contacts");
    ana.wait_for("Your invitations are on their way.");
    EXPECT_EQ(invited(), "529841000044 529841000046");
}

TEST_F(Friends, AreNoBusinessOfTheNextUser) {
    Phone phone = phone_with(mobile("Zoe", "984 100 0046"));
    phone.open_screen(screens::phone_contacts);
    phone.pass(1);
    search(phone, "zoe");
    phone.touch("Zoe");
    // The answer is held over the sign-out and let through once Eva is in. Neither the message
    // about Ana's invitations nor her marks may show up on Eva's phone.
    phone.hold_answers("/Gateway/Message");
    phone.touch("Invite Contacts");
    phone.open_screen(screens::account);
    phone.pass(1);
    phone.scroll_to("Sign Out");
    phone.touch("Sign Out");
    phone.wait_for_screen(screens::welcome);
    phone.sign_in("eva@demo.test");
    phone.let_answers();
    phone.pass(1);
    EXPECT_FALSE(phone.sees("Some friends could not be invited."));
    phone.open_screen(screens::phone_contacts);
    phone.pass(1);
    EXPECT_FALSE(phone.shows("button_complete_sharing_option")) << "nobody is marked";
}

TEST_F(Friends, WhoCameLastIsSeenFirstAtEachVisit) {
    // The recursive query counts i from 10 to 29 and so adds twenty friends of Ana, Friend10 to
    // Friend29, enough to fill more than one screen.
    world.run(
        "WITH RECURSIVE n(i) AS (SELECT 10 UNION ALL SELECT i+1 FROM n WHERE i<29) "
        "INSERT INTO Users (FIRST_NAME, EMAIL, REFERRED_BY, REGISTERED_AT) "
        "SELECT 'Friend'||i, i||'@demo.test', 1, NOW() FROM n");
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    ana.open_screen(screens::invited_friends);
    ana.wait_for("Friend29");
    // Moves the list so far down that Friend29 is out of view. The next visit must begin at the
    // top again, not where this one ended.
    ana.scroll_to("Friend10");
    EXPECT_FALSE(ana.sees("Friend29"));
    ana.key("back");
    ana.open_screen(screens::invited_friends);
    ana.wait_for("Friend29");
}

TEST_F(Friends, CountForTheGoalsOfThePeriod) {
    // The period is the calendar month. User 4, Bruno, is dated to the last day of the month
    // before, for example 28 February if today is 15 March in a common year, so he must not count.
    // Movements and Ana's orders are removed so that she begins without prizes.
    world.run(
        "UPDATE Settings SET REFERRALS_DRIVER_AMOUNT_REQUIRED=2, REFERRALS_DRIVER_PRIZE_AMOUNT=12.5;"
        "UPDATE Users SET REFERRED_BY=1, REGISTERED_AT=date(NOW(),'start of month','-1 day') WHERE ID=4;"
        "DELETE FROM Movements; DELETE FROM Orders WHERE PASSENGER_ID=1");
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    ana.open_screen(screens::prizes);
    ana.wait_for("No Prizes Won Yet");
    ana.picture("prizes_none");
    // Makes user 7 the second friend of this period beside Eva, which reaches the 2 required. The
    // long name also tests how the list copes with it.
    world.run(
        "UPDATE Users SET REFERRED_BY=1, REGISTERED_AT=NOW(), FIRST_NAME='Ángel de la Santísima Trinidad', "
        "LAST_NAME='Fernández de Córdoba' WHERE ID=7");
    ana.open_screen(screens::invited_friends);
    ana.wait_for("Eva Montes");
    ana.picture("friends");
    EXPECT_TRUE(ana.sees("Ángel de la Santísima Trinidad Fernández de Córdoba"));
    EXPECT_FALSE(ana.sees("Bruno Salas")) << "he came the day before the period began";

    ana.open_screen(screens::goals);
    ana.wait_until([&] { return ana.text("label_current_referrals") == "2"; }, "the goals");
    ana.picture("goals");
    EXPECT_EQ(ana.text("label_referrals_required"), "2");
    EXPECT_NE(ana.text("label_raffle_trips_reached").find("Bicicleta de playa"), std::string::npos);
    // The draw is moved an hour into the past, which ends the raffle: its label on the goals
    // screen must become empty.
    world.run("UPDATE Raffles SET DRAW_AT=datetime(NOW(),'-1 hour')");
    ana.open_screen(screens::prizes);
    ana.wait_for("$12.5");
    ana.picture("prizes");
    ana.open_screen(screens::goals);
    ana.wait_until([&] { return ana.text("label_current_referrals") == "2"; }, "the goals");
    ana.pass(1);
    EXPECT_EQ(ana.text("label_raffle_trips_reached"), "") << "it is over";
    // Dates Bruno into the period while the goals are open. The count has to go from 2 to 3
    // without a touch.
    world.run("UPDATE Users SET REFERRED_BY=1, REGISTERED_AT=NOW() WHERE ID=4");
    ana.wait_until([&] { return ana.text("label_current_referrals") == "3"; }, "who comes meanwhile");

    world.run("UPDATE Users SET REFERRED_BY=0; UPDATE Settings SET APP_REFERRAL_SYSTEM='F'");
    ana.open_screen(screens::invited_friends);
    ana.wait_for("There are no referrals in this period.");
    ana.picture("friends_none");
}

}  // namespace
