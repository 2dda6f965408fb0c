// Orders on their way to the door, and the details of whatever has a number.
#include <gtest/gtest.h>

#include "tests/phone.h"

using namespace tests;

namespace {

// The tests change orders in the database as a store or a driver would, and check what phones make
// of it. A store order and the trip that delivers it are separate rows of Orders, so either can
// change without the other. Phones are made inside the tests, because the user, the place and the
// size of the screen differ.
class Orders : public testing::Test {
  protected:
    // Gives the row's ID, which show and ORDER_ID_FOR_BUSINESS need, for the readable
    // ORDER_NUMBER.
    std::string id(const std::string& number) {
        return world.value("SELECT ID FROM Orders WHERE ORDER_NUMBER='" + number + "'");
    }
    // Writes the state straight into the row. An open phone isn't told and has to find out by
    // itself.
    void move(const std::string& number, const std::string& state) {
        world.run("UPDATE Orders SET ORDER_TYPE='" + state + "' WHERE ORDER_NUMBER='" + number + "'");
    }
    // Ends the trip alone. The row of the store order keeps its state, so the phone has to
    // conclude from the trip that the order has arrived.
    void end_delivery() {
        world.run(
            "UPDATE Orders SET TRIP_ENDED_BY_DRIVER='T', FECHO_ENDED_BY_DRIVER=NOW() "
            "WHERE ORDER_NUMBER='demo-delivery'");
    }
    // The hub decides whose orders are listed: account leads to those the user has placed,
    // business to those of his customers. The phone refers to the world of the fixture and must
    // not outlive it.
    Phone at_orders(const std::string& user, const std::string& hub) {
        Phone phone(world);
        phone.sign_in(user);
        phone.open_screen(hub);
        phone.scroll_to("Track Active Orders");
        phone.touch("Track Active Orders");
        phone.wait_for_screen(screens::active_orders);
        return phone;
    }
    // By nothing but its number.
    void show(Phone& phone, const std::string& order) {
        phone.keep("$D_test_trip", order);
        phone.open_screen("990p");
        phone.touch("show order");
        phone.wait_for_screen(screens::order);
    }

    World world;
};

TEST_F(Orders, AreFollowedToTheDoor) {
    Phone ana = at_orders("ana@demo.test", screens::account);
    EXPECT_TRUE(ana.sees("My Orders"));
    for (const char* state : {"Received", "Being prepared", "Ready", "On its way", "Ready for pickup"})
        ana.wait_for(state);
    EXPECT_FALSE(ana.sees("Delivered"));
    EXPECT_FALSE(ana.sees("Rejected")) << "days ago";
    ana.picture("orders_customer");

    // Each side sees the code that it has to tell and not the other one.
    ana.touch("Received");
    ana.wait_for("Pizza Margarita");
    EXPECT_EQ(ana.screen(), screens::order);
    EXPECT_TRUE(ana.sees("The store will answer soon."));
    EXPECT_TRUE(ana.sees("310002")) << "which he tells the driver";
    EXPECT_FALSE(ana.sees("310001")) << "which the store tells the driver";
    ana.picture("order_received");
    // The state goes forward and back again, and the open screen must follow both ways.
    move("demo-order-1", "eCommerce Sale in Progress");
    ana.wait_for("The store is preparing your order.");
    move("demo-order-1", "eCommerce Sale Pending");
    ana.wait_for("The store will answer soon.");
    // The order has to be paid from the wallet before it is rejected, for otherwise there would be
    // nothing to return.
    world.run("UPDATE Orders SET PAYMENT_METHOD='Wallet', PAID='T' WHERE ORDER_NUMBER='demo-order-1'");
    move("demo-order-1", "eCommerce Cancelled by Business");
    ana.wait_for("The store can't take this order.");
    EXPECT_TRUE(ana.sees("Returned to your wallet: $167"));
    EXPECT_FALSE(ana.sees("310002")) << "nobody will ask for it";
    ana.picture("order_rejected");

    // A rejection of just now stays in the list, unlike the one of days ago.
    ana.touch("Close Details");
    ana.wait_for("Rejected");
    move("demo-order-2", "eCommerce Delivery Pending");
    ana.wait_until([&] { return !ana.sees("Being prepared"); }, "the list to follow");

    // With a driver under way, the touch leads to the map instead of the details.
    ana.touch("On its way");
    ana.wait_for_screen(screens::trip);
    ana.pass(3);
    ana.picture("order_on_the_map");
    // Joins stars, text and the other side's stars into one value, so a single comparison shows
    // that none has changed: "3.2", "Warm~~ENTER~~and fast" and "0".
    const std::string rating =
                          "SELECT PASSENGER_STARS||PASSENGER_REVIEW||DRIVER_STARS FROM Orders WHERE "
                          "ORDER_NUMBER='demo-order-4'",
                      earlier = "3.2Warm~~ENTER~~and fast0";
    world.run(
        "UPDATE Orders SET PASSENGER_STARS=3.2, PASSENGER_REVIEW='Warm~~ENTER~~and fast' WHERE "
        "ORDER_NUMBER='demo-order-4'");
    // The end of the trip takes him from the map to the order without a touch.
    end_delivery();
    ana.wait_for("Enjoy it!");
    EXPECT_EQ(ana.screen(), screens::order);
    ana.picture("order_delivered");
    ana.touch("Rate Order");
    ana.wait_for("Calle Laurel 291");
    EXPECT_TRUE(ana.sees("3.2")) << "as he has rated it before";
    ana.picture("order_rated_before");
    // He sends the earlier rating as it stands. Stars and text must come back the same, with the
    // ~~ENTER~~ mark of the line break intact.
    ana.touch("Rate this Trip");
    ana.wait_for_screen(screens::home);
    EXPECT_EQ(world.value(rating), earlier);
    ana.pass(10);
    EXPECT_EQ(ana.screen(), screens::home) << "the trip is over for this phone";
}

// The driver asks for it by the rules of the place where he gets the order. Its readers may be anywhere.
TEST_F(Orders, TellTheirCodeByTheRulesOfTheirPlace) {
    // Reads the code as a user at a given position sees it, and gives "" when the order shows
    // none.
    const auto read = [&](const std::string& user, const std::string& location) {
        Phone phone(world, {.location = location});
        phone.sign_in(user);
        show(phone, id("demo-order-1"));
        phone.wait_for("Pizza Margarita");
        return phone.text("label_order_code");
    };
    // The store's own screen of orders shows the code too, so it has to keep the same rule.
    const auto read_in_store = [&](const std::string& location) {
        Phone celia(world, {.location = location});
        celia.sign_in("celia@demo.test");
        celia.open_screen(screens::store_orders);
        celia.touch("Ana Rivero");
        celia.wait_for("Close Settings");
        return celia.text("label_order_code");
    };
    const std::string at_home = "20.6476,-87.083", abroad = "20.405,-87.262";
    // Ends in an open assignment, which the IIF completes for each area. Ride codes are off
    // everywhere, so the code of the store order can't depend on them.
    const std::string ask_no_codes = "UPDATE Settings SET RIDE_SECURITY_CODE='F', ECOMMERCE_SECURITY_CODE=";
    // Only the area of the order asks for codes. Readers abroad, whose own area asks for none,
    // must see them all the same.
    world.run(ask_no_codes + "IIF(AVAILABLE_AREA='[Zona Caribe]','T','F')");
    EXPECT_EQ(read("ana@demo.test", abroad), "310002");
    EXPECT_EQ(read("celia@demo.test", abroad), "310001");
    EXPECT_EQ(read_in_store(abroad), "310001");
    // Now the other areas ask and that of the order doesn't. A phone that went by its own position
    // would show a code abroad.
    world.run(ask_no_codes + "IIF(AVAILABLE_AREA='[Zona Caribe]','F','T')");
    EXPECT_EQ(read("ana@demo.test", abroad), "");
    EXPECT_EQ(read("celia@demo.test", at_home), "");
    EXPECT_EQ(read_in_store(abroad), "");
}

TEST_F(Orders, CostNothingWhenTheyAreRejectedBeforeTheirCashIsPaid) {
    Phone ana = at_orders("ana@demo.test", screens::account);
    ana.touch("Received");
    ana.wait_for("-$167");
    // Payment is left as it was, in cash and not yet made. The amount stays on the screen, but no
    // longer as money spent.
    move("demo-order-1", "eCommerce Cancelled by Business");
    ana.wait_for("The store can't take this order.");
    EXPECT_FALSE(ana.sees("-$167"));
    EXPECT_TRUE(ana.sees("$167"));
    ana.picture("order_rejected_cash");
}

TEST_F(Orders, LeaveWhoHasRatedThemWhereHeIs) {
    Phone ana = at_orders("ana@demo.test", screens::account);
    ana.touch("Received");
    ana.wait_for("Pizza Margarita");
    ana.touch("Rate Order");
    // The rating is sent, but its answer waits until he has gone home and opened a store.
    ana.hold_answers("SET PASSENGER_REVIEW");
    ana.touch("Rate this Trip");
    ana.open_screen(screens::home);
    ana.touch("Horno Azul");
    ana.wait_for("Concha de vainilla");
    ana.let_answers();
    ana.pass(1);
    // From the store, this key leads home. Had the late answer already taken him there, it would
    // ask whether to leave the application.
    ana.key("back");
    ana.wait_for("Botica Prado");
    EXPECT_FALSE(ana.sees("Do you want to exit the application?"));
}

TEST_F(Orders, TellWhoHasLeftThatHisRatingWasLost) {
    const std::string rating = "SET PASSENGER_REVIEW";
    Phone ana = at_orders("ana@demo.test", screens::account);
    ana.touch("Received");
    ana.wait_for("Pizza Margarita");
    ana.touch("Rate Order");
    ana.type("textbox_review_text", "Still warm");
    // The request is lost, and holding the answer keeps him from learning it until he is in his
    // wallet.
    ana.hold_answers(rating);
    ana.lose_requests(rating);
    ana.touch("Rate this Trip");
    ana.open_screen(screens::wallet);
    ana.let_answers();
    ana.wait_for("Try again");
    ana.picture("rating_lost_elsewhere");
    // The text he typed must have outlived the screen it was typed on, for the second attempt
    // stores it while he stays in his wallet.
    ana.touch("Try again");
    ana.wait_until(
        [&] { return world.value("SELECT COUNT(*) FROM Orders WHERE PASSENGER_REVIEW='Still warm'") == "1"; },
        "the rating");
    ana.pass(1);
    EXPECT_EQ(ana.screen(), screens::wallet);
}

// Between the list and the touch the driver may have arrived, or given up.
TEST_F(Orders, AreNeverFollowedOnAnEmptyMap) {
    Phone ana = at_orders("ana@demo.test", screens::account);
    ana.wait_for("On its way");
    // The trip ends while the list still says "On its way". The touch follows at once, before the
    // list can catch up, and must lead to the details.
    end_delivery();
    ana.touch("On its way");
    ana.wait_for("Enjoy it!");
    EXPECT_EQ(ana.screen(), screens::order);
    ana.key("back");
    ana.wait_for_screen(screens::active_orders);
    ana.wait_until([&] { return !ana.sees("On its way"); }, "the list without it");
}

TEST_F(Orders, GetAnotherDriverWhenTheirsGivesUp) {
    Phone ana = at_orders("ana@demo.test", screens::account);
    ana.wait_for("On its way");
    ana.touch("On its way");
    ana.wait_for_screen(screens::trip);
    // Cancels the trip and not the store order, which goes back to waiting for a driver.
    world.run("UPDATE Orders SET ORDER_TYPE='Ride Cancelled by Driver' WHERE ORDER_NUMBER='demo-delivery'");
    ana.wait_for("Another driver will bring your order.");
    ana.wait_for("It is waiting for its driver.");

    // ORDER_ID_FOR_BUSINESS ties the new trip to the store order by its row ID. The passenger of
    // this trip is user 3, the owner of the store, and not the customer.
    world.run(
        "INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, TEMPORARY_TRANSACTION_CODE, PASSENGER_ID, "
        "OWN_DRIVER_ID, ORDER_ID_FOR_BUSINESS) VALUES ('TRIP', 'Ride Pending', 'again', 'again', 3, 4, " +
        id("demo-order-4") + ")");
    world.run(
        "UPDATE Orders SET ORDER_TYPE='Ride in Progress', DRIVER_ID=4, VEHICLE_ID=2 "
        "WHERE ORDER_NUMBER='again'");
    // The new trip is offered as a button and doesn't take him to the map by itself. It hasn't
    // started yet, so the touch shows the driver on his way to the store.
    ana.wait_for("See it on the map");
    ana.picture("order_on_its_way");
    ana.touch("See it on the map");
    ana.wait_for_screen(screens::driver_coming);
    EXPECT_TRUE(ana.sees("The driver is on his way to the store"));
    ana.touch("Home");
    ana.wait_for_screen(screens::home);
    // The trip starts while he is at home, and that mustn't pull him back to the map.
    world.run(
        "UPDATE Orders SET TRIP_STARTED_BY_DRIVER='T', TRIP_STARTED_BY_PASSENGER='T' "
        "WHERE ORDER_NUMBER='again'");
    ana.pass(3);
    EXPECT_EQ(ana.screen(), screens::home) << "he may be ordering something else";
}

// Their store has completed them before his phone could tell that he was there.
TEST_F(Orders, AreOnTheirWayAgainOnceTheirDriverIsHeard) {
    const auto drive = [&](const std::string& started) {
        world.run("UPDATE Orders SET TRIP_STARTED_BY_DRIVER='" + started +
                  "' WHERE ORDER_NUMBER='demo-delivery'");
    };
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    // The trip must count as not started before the store completes the order, so that the order
    // first reads as delivered.
    drive("F");
    world.run("UPDATE Orders SET PAYMENT_METHOD='Wallet', PAID='T' WHERE ORDER_NUMBER='demo-order-4'");
    move("demo-order-4", "eCommerce Sale");
    show(ana, id("demo-order-4"));
    ana.wait_for("Delivered");
    // The state of the store order stays the same. The start of the trip alone turns "Delivered"
    // back into "On its way" and brings the customer's code.
    drive("T");
    ana.wait_for("On its way");
    EXPECT_TRUE(ana.sees("340002")) << "which he asks her for";
}

TEST_F(Orders, OfAStoreShowToItsOwner) {
    Phone celia = at_orders("celia@demo.test", screens::business);
    EXPECT_TRUE(celia.sees("Orders of My Customers"));
    celia.wait_for("Ana Rivero");
    EXPECT_TRUE(celia.sees("Cash"));
    celia.picture("orders_business");
    // The same words take a customer to the map, but the owner to the details.
    celia.touch("On its way");
    celia.wait_for("Pizza del mar");
    EXPECT_EQ(celia.screen(), screens::order);
    EXPECT_FALSE(celia.sees("340001")) << "the driver has the order";
    celia.touch("Close Details");
    celia.wait_for("Received");
    celia.touch("Received");
    celia.wait_for("310001");
    EXPECT_FALSE(celia.sees("310002"));
    EXPECT_TRUE(celia.sees("Ana Rivero"));
    celia.picture("order_for_its_store");
    celia.touch("Rate Order");
    celia.wait_for_screen(screens::rating);
    celia.touch("Rate this Trip");
    celia.wait_for_screen(screens::home);
    // The store's rating goes to DRIVER_STARS, and the customer's own stays 0. She has touched no
    // star, and 5 is what gets stored.
    EXPECT_EQ(world.value("SELECT PASSENGER_STARS||' '||DRIVER_STARS FROM Orders WHERE ORDER_NUMBER="
                          "'demo-order-1'"),
              "0 5");
}

// One number opens any kind of record. What it shows depends on the side of the user.
TEST_F(Orders, ShowTheirReceiptToBothSidesAlone) {
    // User 1 gives and user 5 receives, so the same $40 reads as "-$40" for ana and as "$40" for
    // eva.
    world.run(
        "INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, PASSENGER_ID, DRIVER_ID, AMOUNT_TOTAL_PAID, "
        "PAYMENT_METHOD, PAID) VALUES ('WALLET', 'Wallet Transfer', 'gift', 1, 5, 40, 'Wallet', 'T')");
    // The first text of seen is waited for, and the others are checked at once after it. So seen
    // must not be empty. The last case is a user on neither side, who must learn nothing of the
    // order.
    const struct {
        const char *user, *order;
        std::vector<std::string> seen, hidden;
    } cases[] = {
        {"ana@demo.test",
         "demo-ride-2",
         {"-$118", "Dario Lomas", "Total Paid", "$113"},
         {"Total for Driver"}},
        {"dario@demo.test",
         "demo-ride-2",
         {"$118", "The passenger pays", "$97.55", "Other Fees", "$13.45"},
         {"Total Paid"}},
        {"ana@demo.test", "gift", {"-$40", "Wallet Transfer", "eva@demo.test"}, {}},
        {"eva@demo.test", "gift", {"$40", "Wallet Transfer"}, {"-$40"}},
        {"ana@demo.test", "demo-ticket-1", {"-$25", "Sorteo [Bicicleta de playa] Boleto [042] Id [1]"}, {}},
        {"ana@demo.test", "demo-order-5", {"Ready for pickup", "350001", "Limonada"}, {"350002"}},
        {"eva@demo.test", "demo-order-5", {"This order could not be found."}, {"Baguette", "350001"}},
    };
    for (const auto& expected : cases) {
        SCOPED_TRACE(std::string(expected.user) + " " + expected.order);
        Phone phone(world, {.width = 360, .height = 640});
        phone.sign_in(expected.user);
        show(phone, id(expected.order));
        phone.wait_for(expected.seen.front());
        // The first letter of the user keeps both sides of one record apart, as in details_gift_a
        // and details_gift_e. Two users with the same initial would need another name.
        phone.picture(std::string("details_") + expected.order + "_" + expected.user[0]);
        for (const std::string& text : expected.seen) EXPECT_TRUE(phone.sees(text)) << text;
        for (const std::string& text : expected.hidden) EXPECT_FALSE(phone.sees(text)) << text;
    }
}

TEST_F(Orders, AreNeverTakenForOneAnother) {
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    show(ana, id("demo-order-2"));
    ana.wait_for("Concha de vainilla");
    // The details of the second order fail to come while those of the first are still known. An
    // error must show then, and not the first order.
    ana.lose_answers("FROM Details", 3);
    show(ana, id("demo-order-3"));
    ana.wait_for("Network Error");
    ana.picture("details_lost");
    EXPECT_FALSE(ana.sees("Concha de vainilla"));
    ana.touch("Cancel");
    // Nothing is touched from here on, so the phone has to ask again by itself until the details
    // come. Until then the store is unknown and can't become a favourite.
    ana.pass(6);
    EXPECT_FALSE(ana.can_use("button_add_business_to_favs"));
    EXPECT_FALSE(ana.sees("Network Error")) << "which he knows";
    ana.wait_for("Focaccia de romero");
    EXPECT_TRUE(ana.can_use("button_add_business_to_favs"));

    // The answer about demo-order-1 is held while he leaves it and opens demo-order-5. Once let
    // go, it must not replace the order he is reading, even after some time.
    ana.hold_answers("FROM Details");
    show(ana, id("demo-order-1"));
    EXPECT_FALSE(ana.can_use("button_add_business_to_favs"));
    ana.touch("Close Details");
    ana.wait_for_screen(screens::home);
    show(ana, id("demo-order-5"));
    ana.let_answers("", true);
    ana.wait_for("Baguette");
    ana.pass(20);
    EXPECT_FALSE(ana.sees("Pizza Margarita"));

    // Neither silence nor news disturbs the reader.
    ana.cut_network(true);
    // The details are already on the screen, so a long silence raises no error, unlike the loss
    // above, when there was nothing to show.
    ana.pass(60);
    EXPECT_FALSE(ana.sees("Network Error"));
    ana.cut_network(false);
    // Comes after the network is back, so the screen must have gone on asking through the silence.
    // With the order complete, its code disappears.
    move("demo-order-5", "eCommerce Sale");
    ana.wait_for("Enjoy it!");
    EXPECT_FALSE(ana.sees("350001"));
}

}  // namespace
