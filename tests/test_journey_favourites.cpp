/*
 * Puts a phone through adding, removing, listing and opening favourites, and compares what the
 * screen shows with what the Favourites table holds. The fixture owns one World, which a test
 * alters behind the phone's back with run() and reads with value(). A Phone is built on it, signs
 * in or stays a guest, opens the store and touches an item's heart before a change can be made.
 * Requests and answers are lost or held on the way, to see that screen and table agree again in
 * the end.
 */
#include <gtest/gtest.h>

#include "tests/phone.h"

using namespace tests;

namespace {

// Ana looks at what Horno Azul sells. She likes that store and its pizza (item 5) from the start.
class Favourites : public testing::Test {
  protected:
    // Needs a screen where the store's name can be touched. It returns once an item of the store
    // is listed, so a heart may be touched right after it.
    static void open_store(Phone& phone) {
        phone.touch("Horno Azul");
        phone.wait_for("Concha de vainilla");
    }
    // Item 1 gives the name "img_like_1". The screen comes up before its item has been fetched, so
    // it waits twice: for the screen, then for the button that comes with the item. Without the
    // second wait a test could touch too early.
    static void touch_heart(Phone& phone, int item) {
        phone.touch("img_like_" + std::to_string(item));
        phone.wait_for_screen(screens::add_favourite);
        phone.wait_until([&] { return phone.shows("button_add_item_to_favorites"); }, "the item");
    }
    // Counts the rows of user 1, who is Ana. The condition is pasted into the SQL as it stands,
    // and the count comes back as text, so compare it with "0" or "1", not with a number.
    std::string liked(const std::string& what) {
        return world.value("SELECT COUNT(*) FROM Favourites WHERE USER_ID=1 AND " + what);
    }

    // googletest builds a new fixture for each test, so rows changed or deleted by one test are
    // not seen by the next.
    World world;
};

// Beginnings of the SQL requests, by which a test picks the traffic it loses or holds.
const std::string insert = "INSERT INTO Favourites", removal = "DELETE FROM Favourites";

}  // namespace

TEST_F(Favourites, AreAddedAndTakenOutWhereTheHeartIs) {
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    open_store(ana);
    touch_heart(ana, 1);
    EXPECT_TRUE(ana.sees("Concha de vainilla"));
    ana.pass(1);
    ana.picture("favourite_add");
    // Touched twice on purpose: the count of 1 below shows that a double touch adds a single row.
    ana.touch_twice("Add Item to Favorites");
    ana.wait_for_screen(screens::home);
    EXPECT_TRUE(ana.sees("Added to your favorites."));
    ana.wait_for("Concha de vainilla");
    EXPECT_EQ(liked("ITEM_ID=1 AND BUSINESS_ID=0"), "1");

    ana.pass(1);
    touch_heart(ana, 1);
    EXPECT_TRUE(ana.sees("Remove from Favorites"));
    ana.picture("favourite_remove");
    // Item and business are separate favourites: the business goes, while the row of item 1 stays.
    ana.touch("Remove Business from Favorites");
    ana.wait_for_screen(screens::home);
    EXPECT_EQ(liked("BUSINESS_ID=1"), "0");
    EXPECT_EQ(liked("ITEM_ID=1"), "1");

    // The business has no heart of its own: it is added and taken out at any item.
    for (const bool is_liked : {false, true}) {
        // The business is no favourite when the loop begins, so the first round adds it (count 1)
        // and the second takes it out (count 0). Item 2 is never liked itself, hence the same
        // offer to add it both times.
        touch_heart(ana, 2);
        EXPECT_TRUE(ana.sees("Add Item to Favorites"));
        ana.touch(is_liked ? "Remove Business from Favorites" : "Add Business to Favorites");
        ana.wait_for_screen(screens::home);
        EXPECT_EQ(liked("BUSINESS_ID=1"), is_liked ? "0" : "1");
    }

    touch_heart(ana, 2);
    ana.touch("Cancel");
    ana.wait_for_screen(screens::home);
    EXPECT_EQ(liked("ITEM_ID=2"), "0");
}

TEST_F(Favourites, AreChangedOnceHoweverTheNetworkFails) {
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    open_store(ana);
    // One change to try: the item, the button to touch, the request to disturb and the count
    // expected afterwards, as text.
    struct {
        int item;
        const char* button;
        const std::string& request;
        const char* count;
    } const changes[] = {{1, "Add Item to Favorites", insert, "1"},
                         {5, "Remove Item from Favorites", removal, "0"}};
    for (const auto& change : changes)
        for (const bool only_answer : {false, true}) {
            SCOPED_TRACE(std::string(change.button) + (only_answer ? ", answer lost" : ", request lost"));
            // Puts the table back before each of the four rounds: with item 5 alone liked, adding
            // item 1 must end at 1 row and removing item 5 at 0.
            world.run("DELETE FROM Favourites; INSERT INTO Favourites (USER_ID, ITEM_ID) VALUES (1, 5)");
            ana.touch("Home");
            ana.wait_for("Botica Prado");
            open_store(ana);
            ana.pass(1);
            ana.scroll_to(change.item == 5 ? "Pizza Margarita" : "Concha de vainilla");
            touch_heart(ana, change.item);
            // A lost request has changed nothing, a lost answer leaves the change made but
            // unconfirmed. "Try again" may thus repeat a change already made, and the count must
            // come out the same both ways.
            only_answer ? ana.lose_answers(change.request) : ana.lose_requests(change.request);
            ana.touch(change.button);
            ana.wait_for("Network Error");
            EXPECT_EQ(ana.screen(), screens::add_favourite);
            ana.touch("Try again");
            ana.wait_for_screen(screens::home);
            EXPECT_EQ(liked("ITEM_ID=" + std::to_string(change.item)), change.count);
        }
}

TEST_F(Favourites, ShowTheTruthToWhoDoesNotWaitForIt) {
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    open_store(ana);
    touch_heart(ana, 1);
    // With the answer held she can leave the screen before she knows the outcome.
    ana.hold_answers(insert);
    ana.touch("Add Item to Favorites");
    ana.key("back");
    ana.wait_for_screen(screens::home);
    ana.pass(1);
    world.run("DELETE FROM Favourites");  // as if the portal had been faster than the change
    ana.let_answers(insert);
    ana.pass(1);
    // The late answer reports an insert whose row is gone by now. The heart has to go by the
    // table, so it offers to add the item again.
    touch_heart(ana, 1);
    EXPECT_TRUE(ana.sees("Add to Favorites"));

    ana.hold_answers(insert);
    ana.touch("Add Item to Favorites");
    ana.touch("Wallet");
    // Cut before the answer is let through, so the outcome can't be looked up. She is told so on
    // the wallet screen, where she has gone meanwhile.
    ana.cut_network(true);
    ana.let_answers(insert);
    ana.wait_for("Your last change to your favorites may not have been saved.");
    EXPECT_EQ(ana.screen(), screens::wallet);
}

// What the last user has changed renews no list of hers.
TEST_F(Favourites, LeaveThePortalOfTheNextUserAlone) {
    Phone phone(world);
    phone.sign_in("ana@demo.test");
    open_store(phone);
    touch_heart(phone, 1);
    phone.hold_answers(insert);
    phone.touch("Add Item to Favorites");
    phone.open_screen("990p");
    phone.touch("sign off");
    // Keeps Eva's list of stores on its way while the answer to Ana's change comes in, the moment
    // at which it could disturb the wrong portal.
    phone.hold_answers("FROM Stores");
    phone.sign_in("eva@demo.test");
    phone.let_answers(insert);
    phone.pass(1);
    EXPECT_FALSE(phone.sees("We can't reach our server right now."));
    phone.let_answers();
    phone.wait_for("Horno Azul");
}

TEST_F(Favourites, TellWhatIsWrongWithTheItem) {
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    open_store(ana);
    ana.cut_network(true);
    ana.touch("img_like_1");
    ana.wait_for("Network Error");
    EXPECT_FALSE(ana.shows("button_add_item_to_favorites"));
    ana.cut_network(false);
    // The network is back but the item is gone, so the second try gets an answer, and a different
    // message from that of a lost network.
    world.run("DELETE FROM Store_Items WHERE ID=1");
    ana.touch("Try again");
    ana.wait_for("This item is not available any more.");
    ana.touch("OK");
    ana.wait_for_screen(screens::home);
    ana.wait_until([&] { return !ana.sees("Concha de vainilla"); }, "the item to be gone");
}

TEST_F(Favourites, LeadToTheirPlaceInThePortal) {
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    ana.touch("Favorite");
    ana.wait_for("Pizza Margarita");
    ana.pass(1);
    ana.picture("favourites");
    ana.touch("Horno Azul");
    ana.wait_for_screen(screens::home);
    ana.wait_for("Concha de vainilla");

    // What was changed on another phone meanwhile.
    world.run("INSERT INTO Favourites (USER_ID, BUSINESS_ID) VALUES (1, 2)");
    ana.touch("Favorite");
    ana.wait_for("Botica Prado");
    // Withdrawn while the list still shows it, so the touch falls on an outdated row.
    world.run("UPDATE Businesses SET APPROVED='F' WHERE ID=2");
    ana.touch("Botica Prado");
    ana.wait_for("This business is not available right now.");
    ana.touch("Favorite");
    ana.wait_for("Not available right now");
    ana.picture("favourites_unavailable");

    ana.cut_network(true);
    ana.touch("Pizza Margarita");
    ana.wait_for("We can't reach our server right now.");
    // Nobody touches "Try again" here: the item has to come by itself once the network is back.
    ana.cut_network(false);
    ana.wait_for_screen(screens::item);
    EXPECT_TRUE(ana.sees("Pizza Margarita"));
    ana.key("back");
    ana.wait_for("Concha de vainilla");
    ana.touch("Favorite");
    ana.key("back");
    ana.wait_for_screen(screens::home);
}

TEST_F(Favourites, BelongToOneAccount) {
    Phone phone(world);
    phone.sign_in("ana@demo.test");
    phone.touch("Favorite");
    phone.wait_for("Pizza Margarita");
    phone.open_screen("990p");
    phone.touch("sign off");
    phone.wait_for_screen(screens::welcome);
    phone.touch("Continue as Guest");
    phone.wait_for("Horno Azul");
    phone.touch("Favorite");
    EXPECT_TRUE(phone.sees("You have not added anything to your favorites list yet."));
    phone.picture("favourites_guest");
    phone.touch("Home");
    open_store(phone);
    // Touched directly, not through touch_heart(), because a guest is asked to sign in and gets no
    // screen to add favourites.
    phone.touch("img_like_1");
    EXPECT_TRUE(phone.sees("Please sign in to keep your favorites."));
    phone.touch("Cancel");
    phone.touch("Favorite");
    phone.touch("button_sign_in");
    phone.wait_for_screen(screens::sign_in);

    phone.open_screen(screens::welcome);
    phone.sign_in("dario@demo.test");
    // Dario's list fails to load at first. He must then see the error, neither Ana's pizza nor a
    // list that claims to be empty.
    phone.lose_requests("FROM Favourites");
    phone.touch("Favorite");
    phone.wait_for("We can't reach our server right now.");
    EXPECT_FALSE(phone.sees("Pizza Margarita"));
    phone.touch("Try again");
    phone.wait_for("You have not added anything to your favorites list yet.");
    EXPECT_FALSE(phone.shows("button_sign_in"));
}
