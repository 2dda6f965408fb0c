// From the cart to the order that the store sees.
#include <gtest/gtest.h>

#include <algorithm>

#include "server/functions.h"
#include "tests/phone.h"

using namespace tests;

// Where Ana lives, as the address picker keeps it.
static void choose_address(Phone& phone, const std::string& latitude = "20.6476",
                           const std::string& street = "Avenida 28 Norte 239") {
    // The fields are written with bars for reading and then parted by the byte 0xFA, which is what
    // the phone's file holds. Their order matters, as nothing names them: street, latitude,
    // longitude, then the places from small to large. A street with a bar in it would shift all
    // that follows.
    const std::string address = street + "|" + latitude + "|-87.083|Agua Clara|Playa Caribe|Costa Caribe|MX";
    std::string kept;
    for (char c : address) kept += c == '|' ? '\xFA' : c;
    phone.keep("$D_Current_Location.txt", kept);
}

// The screen opens before its costs are known, and until then the total may read "Wait ...". A
// leading "$" is the sign that the amounts can be read, so whoever compares them calls this first.
// It also waits for the checkout itself, which covers the way back from the wallet.
static void wait_for_charges(Phone& phone) {
    phone.wait_for_screen(screens::checkout);
    phone.wait_until([&] { return phone.text("label_amount_total").starts_with("$"); }, "the charges");
}

// The phone has to be signed in already. Address and cart come before the checkout, because the
// costs depend on both. With nothing else chosen this ends at $235 in cash: 182 for the items, 48
// for the delivery and 5 for the use of the platform.
static void open_checkout(Phone& phone, const std::string& latitude = "20.6476") {
    choose_address(phone, latitude);
    phone.open_screen("990p");
    phone.touch("fill cart");
    phone.open_screen(screens::checkout);
    wait_for_charges(phone);
}

// The store is in the south, its customer isn't.
static const std::string store_abroad =
    "UPDATE GeoFences SET AREAKM2=600, C='[1]=-87.081;[2]=20.64^[1]=-87.07;[2]=20.64^[1]=-87.07;[2]=20.65^"
    "[1]=-87.081;[2]=20.65' WHERE GEOFENCE='Costa Sur';"
    "UPDATE Businesses SET OWNER_ID=15 WHERE ID=1";

// The count comes back as text, so it is compared with "1" and not with 1. Demo orders that the
// world begins with are left out, and so are trips and the store's usage fee, which are rows of
// the same table.
static std::string orders(World& world) {
    return world.value("SELECT COUNT(*) FROM Orders WHERE KIND='STORE' AND ORDER_NUMBER NOT LIKE 'demo%'");
}

// The same amounts are followed from the labels to the row of the order, its receipt and the
// store's message. The rows are read straight from the database, so a wrong sum can't hide behind
// the screen that shows it.
TEST(Checkout, PlacesWhatItShows) {
    World world;
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    open_checkout(ana);
    ana.picture("checkout");
    EXPECT_EQ(ana.text("label_amount_items"), "3");
    // One pizza at 130 and two lemonades at 26 make 182 for three items.
    EXPECT_EQ(ana.text("label_amount_subtotal"), "$182");
    ana.touch("10 %");
    // The tip is 10 % of the items alone, 18.2, so 182 + 48 + 5 + 18.2 = 253.2.
    EXPECT_EQ(ana.text("label_amount_total"), "$253.2");
    // The second touch must not place a second order. The count of one further down proves it.
    ana.touch_twice("Place Order");
    ana.wait_for("Your order has been placed.");
    ana.picture("checkout_placed");
    // This tail is put behind several selections, and inside a subquery too. The newest order
    // comes first, and the first row is the one that counts.
    const std::string newest = " FROM Orders WHERE KIND='STORE' ORDER BY ID DESC";
    // The platform gets 12 % of items and delivery, 27.6 of 230, and the 5 for its use: 32.6. The
    // store gets the other 202.4 and the whole tip of 18.2, which is 220.6. Both shares together
    // are again the 253.2 that was paid.
    EXPECT_EQ(
        world.value("SELECT ORDER_TYPE||'|'||PAYMENT_METHOD||PAID||'|'||AMOUNT_TOTAL_PAID||'|'||"
                    "AMOUNT_FOR_PROVIDER||'|'||AMOUNT_FOR_PLATFORM||'|'||DELIVERY_CHARGE||'|'||PLAN_NAME" +
                    newest),
        "eCommerce Sale Pending|CashF|253.2|220.6|32.6|48|Tienda 12%");
    EXPECT_EQ(world.value("SELECT ADR1||'|'||ADR2||'|'||LAT2||'|'||GEOFENCE||'|'||length(OTP)" + newest),
              "Calle Laurel 291|Avenida 28 Norte 239|20.6476|Zona Caribe|6");
    const std::string receipt = world.value("SELECT RECEIPT_TEXT_VERSION" + newest);
    EXPECT_TRUE(receipt.starts_with("Pizza Margarita\r# 1\r$ 130\r*****:\r")) << receipt;
    EXPECT_TRUE(receipt.ends_with("~~ENTER~~ Total: $ 253.2")) << receipt;
    EXPECT_EQ(world.value("SELECT PASSENGER_ID||' '||AMOUNT_TOTAL_PAID FROM Orders WHERE FOR_ORDER_NUMBER="
                          "(SELECT ORDER_NUMBER" +
                          newest + ")"),
              "3 7.72")
        << "the store's usage fee";
    EXPECT_EQ(world.column("SELECT TARGET FROM Outbox WHERE BODY LIKE '%Horno Azul%'").size(), 1u);
    EXPECT_EQ(orders(world), "1");
    // The cart is emptied once the order is placed, so that it can't be ordered again by mistake.
    EXPECT_EQ(ana.kept("$D_Full_Cart"), "");
    ana.touch("OK");
    ana.wait_for_screen(screens::home);
}

// She waits for nothing else, and looks at other things.
TEST(Checkout, TellsOfTheDriverToTheDoor) {
    World world;
    // Older orders of hers, and deliveries that belong to other orders, would be asked about as
    // well and spoil the count of questions below.
    world.run("DELETE FROM Orders WHERE PASSENGER_ID=1 OR ORDER_ID_FOR_BUSINESS<>0");
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    open_checkout(ana);
    ana.touch("Place Order");
    ana.wait_for("Your order has been placed.");
    ana.touch("OK");
    ana.touch("Wallet");
    ana.pass(5);
    // The first call throws away what was asked before, so only the next minute is counted. The
    // two markers are comments within the queries, and both kinds are added up, since either may
    // tell her about the order.
    const auto questions_in_a_minute = [&] {
        world.requests();
        ana.pass(60);
        const std::vector<std::string> all = world.requests();
        return std::count(all.begin(), all.end(), "-- awaited_orders:") +
               std::count(all.begin(), all.end(), "-- trips_of_user:");
    };
    // As long as no driver has taken the order, two questions a minute are the most that the phone
    // may ask.
    EXPECT_LE(questions_in_a_minute(), 2);

    // The delivery is a trip of its own, booked for passenger 3, who also pays the store's usage
    // fee. Only ORDER_ID_FOR_BUSINESS ties it to Ana's order, so the news has to find her through
    // that link.
    world.run(
        "INSERT INTO Orders (KIND, ORDER_TYPE, TEMPORARY_TRANSACTION_CODE, PASSENGER_ID, "
        "ORDER_ID_FOR_BUSINESS, VEHICLE_TYPE, ADR1, LAT1, LON1, ADR2, LAT2, LON2) "
        "SELECT 'TRIP', 'Ride Pending', 'ABC', 3, ID, 'Sedan', ADR1, LAT1, LON1, ADR2, LAT2, LON2 "
        "FROM Orders WHERE KIND='STORE' ORDER BY ID DESC LIMIT 1");
    // The code 'ABC' marks just the trip inserted above, so the order itself stays as it was.
    const auto set = [&](const std::string& columns) {
        world.run("UPDATE Orders SET " + columns + " WHERE TEMPORARY_TRANSACTION_CODE='ABC'");
    };
    set("ORDER_TYPE='Ride in Progress', DRIVER_ID=2, VEHICLE_ID=1");
    ana.wait_for("The driver is on his way to the store");
    EXPECT_TRUE(ana.sees("Calle Laurel 291"));
    ana.picture("order_taken");
    set("TRIP_STARTED_BY_DRIVER='T', TRIP_STARTED_BY_PASSENGER='T'");
    ana.wait_for("Your delivery is on its way.");
    // The news comes up over whatever she looks at and doesn't take her to another screen.
    EXPECT_EQ(ana.screen(), screens::wallet);
    // No statement here writes that the driver has arrived. It follows from a second phone, signed
    // in as the driver, that stays on its trip screen for six seconds.
    Phone dario(world);
    dario.send_login("dario@demo.test");
    dario.wait_for_screen(screens::trip);
    dario.pass(6);
    ana.wait_for("The driver has arrived at the destination");
    ana.picture("order_at_door");
    ana.pass(30);
    ana.read_news("The driver has arrived at the destination");
    set("TRIP_ENDED_BY_DRIVER='T'");
    ana.wait_for("Your delivery has arrived.");
    ana.pass(60);
    // Once the trip has ended there is nothing left to wait for, so even the few questions from
    // before must stop.
    EXPECT_EQ(questions_in_a_minute(), 0) << "all is done";
}

TEST(Checkout, BringsAnOrderToWhoeverTellsTheWholeWay) {
    World world;
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    open_checkout(ana);
    // That makes a street of 920 characters, which has to reach the order uncut.
    const std::string street = "Avenida 28 Norte 239" + std::string(900, '.');
    choose_address(ana, "20.6476", street);
    // The checkout was opened with the short address, so it is opened again after the long one has
    // been stored.
    ana.open_screen(screens::checkout);
    wait_for_charges(ana);
    ana.touch("Place Order");
    ana.wait_for("Your order has been placed.");
    EXPECT_EQ(world.value("SELECT ADR2 FROM Orders WHERE KIND='STORE' ORDER BY ID DESC"), street);
}

TEST(Checkout, KeepsItsChoicesWhileTheCardIsChanged) {
    World world;
    // With both limits at 216.4 a card can pay that one total and no other.
    world.run("UPDATE Settings SET MIN_CREDITCARD_CHARGE=216.4, MAX_CREDITCARD_CHARGE=216.4");
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    open_checkout(ana);
    ana.touch("Pickup");
    ana.touch("5 %");
    // Picked up, the order has no delivery to pay: 182 + 5 + 9.1 for the tip = 196.1.
    EXPECT_EQ(ana.text("label_amount_total"), "$196.1");
    ana.touch("Change");
    ana.wait_for_screen(screens::wallet);
    // Choosing a card leads back to the checkout, where pickup and the tip of 5 % must still be
    // chosen. Only the card fee is new: 196.1 + 10.84 = 206.94.
    ana.touch("....4242");
    wait_for_charges(ana);
    EXPECT_EQ(ana.text("label_amount_delivery").substr(0, 3), "$0 ");
    EXPECT_EQ(ana.text("label_amount_tip"), "$9.1");
    EXPECT_EQ(ana.text("label_amount_card_fee"), "$10.84");
    EXPECT_EQ(ana.text("label_amount_total"), "$206.94");
    ana.picture("checkout_card");
    // A total that is equal to a limit keeps it, whatever its binary form is.
    ana.touch("10 %");
    // Now 182 + 5 + 18.2 = 205.2, and the card fee of 11.2 makes it 216.4, which is exactly both
    // limits. A comparison of raw floating point sums could miss it by a tiny fraction and refuse
    // the order.
    EXPECT_EQ(ana.text("label_amount_total"), "$216.4");
    ana.touch("Place Order");
    ana.wait_for("has been placed");
    const std::string receipt =
        world.value("SELECT RECEIPT_TEXT_VERSION FROM Orders WHERE KIND='STORE' ORDER BY ID DESC LIMIT 1");
    EXPECT_NE(receipt.find(" Card fee: $ 11.2~~ENTER~~ Total: $ "), std::string::npos) << receipt;
}

TEST(Checkout, TakesChoicesBeforeItKnowsWhatIsOffered) {
    // The store delivers in both rounds, and only pickup differs. So the early choice is once
    // confirmed and once has to be taken back.
    for (const bool has_pickup : {true, false}) {
        SCOPED_TRACE(has_pickup);
        World world;
        world.run("UPDATE Businesses SET DELIVERY='T', PICKUP='" + std::string(has_pickup ? "T" : "F") + "'");
        Phone ana(world);
        ana.sign_in("ana@demo.test");
        choose_address(ana);
        ana.open_screen("990p");
        ana.touch("fill cart");
        // What the store offers stays unknown until the answers are let through, and both choices
        // are made in that gap.
        ana.hold_answers("AS ASKED_AT");
        ana.open_screen(screens::checkout);
        ana.touch("Pickup");
        ana.touch("10 %");
        EXPECT_FALSE(ana.sees("Delivery method not available")) << "nobody knows yet";
        ana.picture("checkout_loading");
        ana.let_answers();
        wait_for_charges(ana);
        EXPECT_EQ(ana.sees("Delivery method not available"), !has_pickup);
        if (!has_pickup) ana.touch("OK");
        // With pickup it is 182 + 5 + 18.2 = 205.2. Without it the order falls back to delivery,
        // which adds 48 and gives 253.2. The tip is kept either way.
        const std::string total = has_pickup ? "$205.2" : "$253.2";
        EXPECT_EQ(ana.text("label_amount_total"), total);

        // She leaves the checkout and saves an item with its amount unchanged. The same total
        // afterwards shows that neither the method nor the tip was lost on the way.
        ana.key("back");
        ana.touch("Limonada");
        ana.touch("button_add_item");
        ana.wait_for_screen(screens::cart);
        ana.touch("button_bottom_cart");
        wait_for_charges(ana);
        EXPECT_EQ(ana.text("label_amount_total"), total) << "what was chosen holds";
    }
}

TEST(Checkout, TellsWhyAnOrderIsNotPlaced) {
    World world;
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    // The changes add up, as nothing is set back between the calls, so their order matters. The
    // checkout is left and opened again each time, to load what has been changed, and the back key
    // at the end closes the message.
    const auto refused = [&](const std::string& change, const std::string& reason) {
        SCOPED_TRACE(reason);
        world.run(change);
        ana.open_screen("990p");
        ana.open_screen(screens::checkout);
        wait_for_charges(ana);
        ana.touch("button_proceed_to_pay");
        ana.wait_for(reason);
        ana.key("back");
    };
    open_checkout(ana);
    ana.open_screen(screens::home);
    ana.touch("Horno Azul");
    ana.wait_for("Concha de vainilla");
    // She has to see it open first, or "Closed" further down would prove nothing about the page
    // being brought up to date.
    EXPECT_TRUE(ana.sees("Open"));
    ana.open_screen(screens::checkout);
    wait_for_charges(ana);
    // The store closes after the checkout has loaded. What the screen knows is out of date by
    // then, so the state must be asked for again when the order is placed.
    world.run("UPDATE Businesses SET CURRENT_STATE='F' WHERE ID=1");
    ana.touch("Place Order");
    ana.wait_for("This business is closed now");
    ana.key("back");
    ana.open_screen(screens::home);
    ana.pass(2);
    EXPECT_TRUE(ana.sees("Closed")) << "at the head of its page, too";
    refused("UPDATE Businesses SET CURRENT_STATE='T'; UPDATE Settings SET MAX_CASH_CHARGE=100",
            "The amount paid using cash cannot be greater than $100");
    // The limit of $100 for cash still holds and is still exceeded, yet the reason given is the
    // kind of payment. That one is therefore checked before the limit.
    refused("UPDATE Settings SET PAYMENT_OPTIONS_BUSINESS='Card-Wallet'",
            "This transaction type only accepts Credit Card, Wallet");
    refused("UPDATE Settings SET BUSINESS_SEARCH_RADIUS_MTS=100", "Your address is outside the area");
    EXPECT_TRUE(ana.sees("Not available for your address"));
    // A new tip makes the costs be worked out again, which must not put a total where the refusal
    // stands.
    ana.touch("5 %");
    EXPECT_TRUE(ana.sees("Not available for your address")) << "whatever is chosen";
    EXPECT_EQ(orders(world), "0");
    EXPECT_NE(ana.kept("$D_Full_Cart"), "");
}

TEST(Checkout, LetsNobodyPayAPriceThatIsNotTrueAnyMore) {
    World world;
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    open_checkout(ana);
    // Two lemonades now cost 60 instead of 52, which lifts the subtotal from 182 to 190. The phone
    // still has the old price in its cart and learns of the new one only when she orders.
    world.run("UPDATE Store_Items SET PRICE_WITHOUT_TAX='30' WHERE ID=7");
    ana.touch("Place Order");
    ana.wait_for("Limonada: the price is now $30");
    ana.key("back");
    ana.wait_for_screen(screens::cart);
    ana.touch("button_bottom_cart");
    wait_for_charges(ana);
    EXPECT_EQ(ana.text("label_amount_subtotal"), "$190");
    // The cart has taken over the new price, so the same button now succeeds.
    ana.touch("Place Order");
    ana.wait_for("Your order has been placed.");
}

// So it is with the fees of the platform, which she has read an hour ago.
TEST(Checkout, LetsNobodyPayFeesThatAreNotTrueAnyMore) {
    World world;
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    open_checkout(ana);
    EXPECT_EQ(ana.text("label_amount_total"), "$235");
    world.run("UPDATE Settings SET PLATFORM_USAGE_CHARGE_USER=9");
    // The first try can't reach the server. It has to leave the total at $235, as nothing new is
    // known yet.
    ana.cut_network(true);
    ana.pass(60 * 60);
    ana.touch("Place Order");
    ana.wait_for("Network Error");
    ana.cut_network(false);
    EXPECT_EQ(ana.text("label_amount_total"), "$235");
    ana.touch("Try again");
    // The use of the platform went from 5 to 9, so 182 + 48 + 9 = 239. This try only shows the new
    // total and orders nothing. She has to press again to agree to it.
    ana.wait_for("Horno Azul: the price is now $239");
    ana.picture("checkout_other_fees");
    ana.touch("OK");
    EXPECT_EQ(ana.text("label_amount_total"), "$239");
    EXPECT_EQ(orders(world), "0");
    // Another hour makes the fees old again, but this time they haven't changed, so nothing may
    // stop the order.
    ana.pass(60 * 60);
    ana.touch_twice("Place Order");
    ana.wait_for("Your order has been placed.");
    EXPECT_EQ(orders(world), "1");
    EXPECT_EQ(world.value("SELECT AMOUNT_TOTAL_PAID FROM Orders WHERE KIND='STORE' ORDER BY ID DESC"), "239");
}

// Its price has a word beside it, and two of its groups have one title.
TEST(Checkout, BooksWhatTheStoreAndTheCartHaveShown) {
    World world;
    // The price is text: its comma parts the thousands, and the word behind it has to be dropped
    // to get 1250. Each group ends with a bar that has nothing after it, which must not count as a
    // third option.
    world.run(
        "UPDATE Store_Items SET PRICE_WITHOUT_TAX='1,250 pesos',"
        "OPTIONS_FORMULATION='[Half|Elige 1|Hawaiana|Pepperoni|][Half|Elige 1|Hawaiana|Pepperoni +10]' "
        "WHERE ID=5");
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    choose_address(ana);
    ana.open_screen(screens::favourites);
    ana.wait_for("$1,250");
    ana.open_screen(screens::search);
    ana.touch("pizza");
    ana.wait_for("$1,250");
    ana.touch("Pizza Margarita");
    ana.wait_for_screen(screens::item);
    ana.picture("item_halves");
    // The names hold group and option, both counted from 1: Hawaiana in the first group, Pepperoni
    // in the second. Only the latter costs more, so 1250 + 10 = 1260.
    ana.touch("radio_Resp_1_1");
    ana.touch("radio_Resp_2_2");
    EXPECT_FALSE(ana.shows("radio_Resp_3_1")) << "a bar too many is no option";
    EXPECT_EQ(ana.text("label_price_to_add"), "$1,260");
    // The extra charge changes while she looks at the item, so adding it has to tell her the new
    // sum, 1250 + 20 = 1270.
    world.run(
        "UPDATE Store_Items SET OPTIONS_FORMULATION=replace(OPTIONS_FORMULATION,'+10','+20') WHERE ID=5");
    ana.touch("button_add_item");
    ana.wait_for("Pizza Margarita: the price is now $1,270");
    ana.touch("OK");
    // The cart shows the chosen options in turn, one after another. Both groups are called "Half",
    // so choices kept by title alone would lose one of them.
    ana.pass(2.5);
    EXPECT_TRUE(ana.sees("Half: ( Hawaiana )"));
    ana.pass(2.5);
    EXPECT_TRUE(ana.sees("Half: ( Pepperoni )"));
    ana.touch("button_bottom_cart");
    wait_for_charges(ana);
    EXPECT_EQ(ana.text("label_amount_subtotal"), "$1,270");
    ana.touch("Place Order");
    ana.wait_for("Your order has been placed.");
    const std::string receipt =
        world.value("SELECT RECEIPT_BASE_VERSION FROM Orders WHERE KIND='STORE' ORDER BY ID DESC LIMIT 1");
    EXPECT_TRUE(
        receipt.starts_with("Pizza Margarita\r# 1\r$ 1270\r*****:\r   Half\r      Hawaiana(#=1)\r"
                            "   Half\r      Pepperoni(#=1)\r"))
        << receipt;
}

TEST(Checkout, KnowsWhatTheStoreHasChanged) {
    World world;
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    open_checkout(ana);
    // Both changes come after the checkout has loaded, so the phone still offers delivery.
    world.run(
        "UPDATE Businesses SET DELIVERY='F', DELIVERY_BY_OWN_BUSINESS='F' WHERE ID=1;"
        "UPDATE Plans SET APP_COMMISSION=0.5 WHERE PLAN_NAME='Tienda 12%'");
    ana.touch("Place Order");
    ana.wait_for("Delivery method not available");
    // Without the 48 for the delivery, 182 + 5 = 187 is left. The first touch only tells her of
    // it, and she has to place the order again.
    EXPECT_EQ(ana.text("label_amount_total"), "$187") << "picked up";
    ana.touch("OK");
    ana.touch("Place Order");
    ana.wait_for("Your order has been placed.");
    // The provider gets 91, half of 182, so the commission in force at the time of the order
    // counts. The earlier 12 % would have left 160.16.
    EXPECT_EQ(world.value("SELECT DELIVERY_TYPE||' '||AMOUNT_FOR_PROVIDER FROM Orders WHERE KIND='STORE' "
                          "ORDER BY ID DESC"),
              "1 91");
}

TEST(Checkout, LeavesNothingToBeOrderedTwice) {
    World world;
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    open_checkout(ana);
    // The order is under way but unanswered. A tip chosen now would change the amount of something
    // already sent, so it has no effect.
    ana.hold_answers("INSERT INTO Orders");
    ana.touch("Place Order");
    ana.touch("10 %");
    EXPECT_EQ(ana.text("label_amount_total"), "$235") << "as it is being ordered";
    ana.key("back");
    ana.wait_for_screen(screens::cart);
    ana.let_answers("INSERT INTO Orders");
    // She has gone back to the cart meanwhile and is told nevertheless. The message then takes her
    // home, away from a cart that is no longer hers to order.
    ana.wait_for("Your order has been placed.");
    ana.touch("OK");
    EXPECT_EQ(ana.screen(), screens::home);

    open_checkout(ana);
    // Here the request is lost instead of slow. The phone sends it again by itself, and until it
    // gets through the cart keeps its three items.
    ana.lose_requests("INSERT INTO Orders");
    ana.touch("Place Order");
    ana.wait_for("Order on its Way");
    ana.touch("OK");
    EXPECT_TRUE(ana.sees("View cart  ·  3"));
    ana.wait_for("Your order has been placed.");
    ana.touch("OK");
    EXPECT_FALSE(ana.sees("View cart  ·  3"));
    // One order comes from each half of the test. Neither leaving the screen nor sending again has
    // made another.
    EXPECT_EQ(orders(world), "2");
}

// The touches add to the amount already in the cart: two lemonades and three more give five.
// Saving the item replaces its entry.
static void change_amount(Phone& phone, const std::string& item, int more) {
    phone.open_screen(screens::cart);
    phone.touch(item);
    phone.wait_for_screen(screens::item);
    for (int i = 0; i < more; ++i) phone.touch("img_add_one_more");
    phone.touch("button_add_item");
    phone.wait_for_screen(screens::cart);
}

TEST(Checkout, KeepsWhatIsPutIntoTheCartWhileAnOrderIsOnItsWay) {
    World world;
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    open_checkout(ana);
    // So many losses keep the order from getting through before the app is started anew below.
    ana.lose_requests("INSERT INTO Orders", 100);
    ana.touch("Place Order");
    ana.wait_for("Order on its Way");
    ana.touch("OK");
    change_amount(ana, "Limonada", 3);
    // A new phone on the same folder stands for the app being closed and opened again. The waiting
    // order has to come from the files, as nothing else is left of the first one.
    ana = Phone(world, {.folder = ana.folder()});
    ana.wait_for("Your order has been placed.");
    ana.touch("OK");
    ana.open_screen(screens::cart);
    ana.picture("cart_after_late_order");
    // Five lemonades less the two that were ordered leave three, and the only pizza is gone.
    // Emptying the whole cart would throw away what she added later.
    EXPECT_TRUE(ana.sees("Quantity: 3"));
    EXPECT_FALSE(ana.sees("Pizza Margarita"));
    EXPECT_EQ(world.value("SELECT RECEIPT_TEXT_VERSION LIKE '%Limonada_# 2%' FROM Orders WHERE KIND='STORE' "
                          "ORDER BY ID DESC"),
              "1");
}

TEST(Checkout, TellsTheStoreWhoeverUsesThePhoneByThen) {
    World world;
    Phone phone(world);
    phone.sign_in("ana@demo.test");
    open_checkout(phone);
    // Both the order and the message to the store are still to be sent when Ana signs off.
    phone.lose_requests("INSERT INTO Orders", 2);
    phone.lose_requests("/Gateway/Message", 2);
    phone.touch("Place Order");
    phone.wait_for("Order on its Way");
    phone.touch("OK");
    phone.open_screen("990p");
    phone.touch("sign off");
    phone.sign_in("eva@demo.test");
    // What was asked until now is dropped, so that the count below covers only the minute in which
    // the order is finished under Eva's account.
    world.requests();
    phone.pass(60);
    EXPECT_FALSE(phone.sees("Your order has been placed.")) << "it wasn't Eva's";
    const std::vector<std::string> asked = world.requests();
    EXPECT_EQ(std::count(asked.begin(), asked.end(), "/DecBase64"), 1) << "the order lacks its receipt";
    EXPECT_EQ(orders(world), "1");
    EXPECT_EQ(world.column("SELECT TARGET FROM Outbox WHERE BODY LIKE '%Horno Azul%'").size(), 1u);
    phone.open_screen(screens::welcome);
    // The cart that comes back with her must lack what was ordered in her absence.
    phone.sign_in("ana@demo.test");
    EXPECT_FALSE(phone.sees("View cart")) << "she has it already";
}

// An order is paid in the money of its store, wherever its customer is, and so is nothing else.
TEST(Checkout, GoesByTheRulesOfItsStore) {
    World world;
    world.run(store_abroad);
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    open_checkout(ana);
    // The same use costs 5 in the other tests. Here the store lies within Costa Sur, and the fees
    // of that area apply although the customer isn't there.
    EXPECT_EQ(ana.text("label_amount_usage"), "$1");
    ana.touch("Change");
    ana.wait_for_screen(screens::wallet);
    ana.touch("....4242");
    wait_for_charges(ana);
    // The "$" is cut off, so that the bare number can be compared with the charge and the order.
    const std::string total = ana.text("label_amount_total").substr(1);
    ana.hold_answers("/Upload");  // of the receipt
    ana.touch("Place Order");
    // She leaves while the receipt is still being sent. The order goes on without its screen and
    // reports to her at home.
    ana.open_screen(screens::home);
    ana.let_answers();
    ana.wait_for("Your order has been placed.");
    ana.touch("OK");
    EXPECT_EQ(world.value("SELECT (CENTS/100.0)||' '||CURRENCY FROM Gateway_Charges"), total + " BZD");
    EXPECT_EQ(world.value(
                  "SELECT AMOUNT_TOTAL_PAID||' '||GEOFENCE FROM Orders WHERE KIND='STORE' ORDER BY ID DESC"),
              total + " Costa Sur");
    // Topping up has nothing to do with a store, so the fees and the money of her own area apply
    // again: 100 + 7 = 107.
    ana.open_screen(screens::wallet);
    ana.touch("Add Funds");
    ana.type("textfield_amount_to_recharge", "100");
    ana.touch("button_proceed_with_recharge");
    ana.wait_for("To top up $100, you will be charged $107.");
}

// The phone has those of its area. Only an order from another one has to wait.
TEST(Checkout, GoesOnWhileTheServerHasNoSettings) {
    const std::string missing = "The settings of the app are not available.";
    for (const bool is_abroad : {false, true}) {
        World world;
        if (is_abroad) world.run(store_abroad);
        Phone ana(world);
        ana.sign_in("ana@demo.test");
        // After she has signed in, no settings on the server fit any area she could ask for. From
        // here on the phone has only what it loaded before.
        world.run("UPDATE Settings SET AVAILABLE_AREA='[nowhere]'");
        for (const char* tab : {"Profile", "Business"}) {
            ana.touch(tab);
            ana.pass(2);
            EXPECT_FALSE(ana.sees(missing)) << tab;
        }
        if (!is_abroad) {
            open_checkout(ana);
            continue;
        }
        // These steps are those of open_checkout without its last one, which would wait for costs
        // that can't come yet.
        choose_address(ana);
        ana.open_screen("990p");
        ana.touch("fill cart");
        ana.open_screen(screens::checkout);
        ana.wait_for(missing);
        ana.picture("settings_missing");
        ana.touch("Cancel");
        ana.key("back");
        ana.wait_for_screen(screens::cart);
        // Cancelling once doesn't silence the question. The checkout can't do without these
        // settings, so it asks again when it is opened again.
        ana.open_screen(screens::checkout);
        ana.wait_for(missing);
        world.run("UPDATE Settings SET AVAILABLE_AREA='' WHERE ID=1");
        ana.touch("Retry Loading App Settings");
        ana.wait_until([&] { return !ana.text("label_amount_total").empty(); }, "the charges");
    }
}

TEST(Checkout, GoesOnWithTheSettingsThatThePhoneHas) {
    World world;
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    open_checkout(ana);
    ana.key("back");
    // The first visit has loaded the settings, so one lost request for newer ones may not hold up
    // the costs.
    ana.lose_requests("FROM Settings");
    ana.open_screen(screens::checkout);
    wait_for_charges(ana);
}

// Those of another area tell other costs. Until they come, he reads that he waits, and can go back.
TEST(Checkout, WaitsForTheSettingsOfItsStore) {
    World world;
    world.run(store_abroad);
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    // With three requests lost, the settings of the store's area come late but do come, and
    // without a touch from the user.
    ana.lose_requests("FROM Settings", 3);
    choose_address(ana);
    ana.open_screen("990p");
    ana.touch("fill cart");
    ana.open_screen(screens::checkout);
    ana.pass(3);
    EXPECT_FALSE(ana.sees("Network Error - Loading App Settings"));
    EXPECT_EQ(ana.text("label_amount_total"), "Wait ...");
    ana.picture("checkout_waits_for_settings");
    ana.wait_until([&] { return ana.text("label_amount_total") != "Wait ..."; }, "the charges");
}

TEST(Checkout, LetsGoWithoutConnection) {
    World world;
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    open_checkout(ana);
    ana.cut_network(true);
    ana.open_screen(screens::checkout);
    ana.wait_for("Network Error");
    ana.touch("Cancel");
    // Without costs there is nothing to do in the checkout, so cancelling leads back to the cart
    // and not to an empty screen.
    EXPECT_EQ(ana.screen(), screens::cart);
    ana.open_screen(screens::checkout);
    ana.wait_for("Network Error");
    ana.cut_network(false);
    ana.touch("Try again");
    wait_for_charges(ana);
}

// News of her ride leads her away before the store has said whether it is open. It is her second try: the
// first was refused.
TEST(Checkout, TellsThatNothingWasOrdered) {
    World world;
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    open_checkout(ana);
    // The database itself refuses the insert. That is an answer and not a lost request, so she is
    // told at once and the order isn't kept for another try.
    world.run(
        "CREATE TRIGGER Refuses BEFORE INSERT ON Orders WHEN NEW.KIND='STORE' "
        "BEGIN SELECT RAISE(ABORT,'The wallet balance is too low.'); END");
    ana.touch("Place Order");
    ana.wait_for("Your order has not been placed");
    ana.touch("OK");
    world.run("DROP TRIGGER Refuses");
    // The question that comes before the order gets no answer yet, so nothing has been ordered
    // when she leaves.
    ana.hold_answers("AS ASKED_AT");
    ana.touch("Place Order");
    ana.open_screen(screens::home);
    ana.wait_for("Your order has not been placed");
    // The answer arrives after she has been told that nothing was ordered. It must not set the
    // order going again, and a whole minute passes to make sure.
    ana.let_answers();
    ana.pass(60);
    EXPECT_EQ(orders(world), "0");
    ana.touch("OK");

    // So does the back key.
    ana.open_screen(screens::checkout);
    wait_for_charges(ana);
    ana.hold_answers("AS ASKED_AT");
    ana.touch("Place Order");
    ana.key("back");
    ana.picture("checkout_left");
    ana.wait_for("Your order has not been placed");
    ana.touch("OK");
    EXPECT_EQ(ana.screen(), screens::cart);
    ana.let_answers();
    ana.pass(60);
    EXPECT_EQ(orders(world), "0");
    // The cross-check: leaving with the back key gives a message only if an order had been
    // started.
    ana.open_screen(screens::checkout);
    wait_for_charges(ana);
    ana.key("back");
    EXPECT_FALSE(ana.sees("Your order has not been placed")) << "she has ordered nothing";
}

TEST(Checkout, TellsItsCostsOnAFullPhone) {
    World world;
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    open_checkout(ana);
    // The storage fills up after the checkout has loaded. The card that she then chooses must
    // count all the same: 235 and a card fee of 12.4 make 247.4.
    ana.fill_up();
    ana.touch("Change");
    ana.wait_for_screen(screens::wallet);
    ana.touch("....4242");
    wait_for_charges(ana);
    EXPECT_EQ(ana.text("label_amount_total"), "$247.4");
    ana.touch("Place Order");
    ana.wait_for("Your phone's storage is full. Nothing has been charged");
    EXPECT_EQ(orders(world), "0");
}

TEST(Checkout, AsksForTheWayUntilSomebodyKnowsIt) {
    World world;
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    open_checkout(ana);
    // An error page comes in place of the directions. The server can be reached, so "Network
    // Error" would be wrong, but without a way there is no price for the delivery and the button
    // stays locked.
    world.let_in(Stranger::error_page, "/v1/directions", 100);
    ana.open_screen(screens::checkout);
    ana.pass(30);
    EXPECT_FALSE(ana.sees("Network Error"));
    EXPECT_FALSE(ana.can_use("button_proceed_to_pay"));
    ana.picture("checkout_without_way");
    world.throw_out_strangers();
    // No touch comes before this. The checkout has gone on asking and finds the way by itself.
    wait_for_charges(ana);
}

// Nobody wants his lunch in the evening, and nobody cooks it in a closed store.
TEST(Checkout, DropsAnOrderThatComesTooLate) {
    const struct {
        const char* method;
        bool closes;
    } cases[] = {{"Cash", false}, {"....4242", false}, {"....4242", true}};
    for (const auto& [method, closes] : cases) {
        SCOPED_TRACE(method + std::string(closes ? ", closed" : ""));
        World world;
        world.run("UPDATE Settings SET PAYMENTS_DEMO='F'");
        Phone ana(world);
        ana.sign_in("ana@demo.test");
        // The method is chosen in the wallet beforehand, so that the checkout opens with it.
        ana.open_screen(screens::wallet);
        ana.touch(method);
        open_checkout(ana);
        // Three lost requests keep the order waiting long enough for the store to close or the
        // clock to move before it gets through.
        ana.lose_requests("INSERT INTO Orders", 3);
        ana.touch("Place Order");
        ana.wait_for("Order on its Way");
        ana.picture("checkout_late");
        if (closes)
            world.run("UPDATE Businesses SET CURRENT_STATE='F' WHERE ID=1");
        else
            server::set_clock(world.value("SELECT datetime(NOW(),'+20 minutes')"));
        ana.touch("OK");
        ana.wait_for_screen(screens::home);
        ana.wait_for("Your order has not been placed");
        // The clock belongs to the server and not to this world, so it has to be set back or the
        // next round would begin twenty minutes late.
        server::set_clock("");
        EXPECT_EQ(orders(world), "0");
        // A sum over no rows is NULL, which reads as empty text. So there is no charge left that
        // isn't booked.
        EXPECT_EQ(world.value("SELECT SUM(CENTS) FROM Gateway_Charges WHERE BOOKED='F'"), "");
        // The card had already been charged 235 + 12.4 = 247.4 when the order was dropped, and
        // that amount comes back as credit in the wallet. Cash had not been paid yet, so there is
        // nothing to return.
        EXPECT_EQ(
            world.value("SELECT AMOUNT_TOTAL_PAID FROM Orders WHERE ORDER_TYPE='Wallet Admin Credit' AND "
                        "PAYMENT_METHOD='Credit Card'"),
            method == std::string("Cash") ? "" : "247.4");
        EXPECT_NE(ana.kept("$D_Full_Cart"), "");
    }
}

// A card is charged while its user looks, so nobody is promised that it will be later.
TEST(Checkout, PromisesNothingWhileNobodyKnowsOfTheCharge) {
    World world;
    world.run("UPDATE Settings SET PAYMENTS_DEMO='F'");
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    ana.open_screen(screens::wallet);
    ana.touch("....4242");
    open_checkout(ana);
    // Both the charge and the question about open charges get lost, so for a while the phone can't
    // tell whether money was taken. It has to say just that, instead of "Order on its Way".
    ana.lose_requests("/Process_Card_Payment", 9);
    ana.lose_requests("SELECT ORDER_NUMBER FROM Open_Charges", 9);
    ana.lose_requests("INSERT INTO Orders");
    ana.touch("Place Order");
    ana.wait_for("Not Confirmed Yet");
    ana.picture("checkout_unknown");
    ana.touch("OK");
    // Once it is clear that no charge was made, the order is given up and not sent later. The cart
    // stays full, so she can try again.
    ana.wait_for("Nothing was ordered or charged.");
    EXPECT_EQ(orders(world), "0");
    EXPECT_NE(ana.kept("$D_Full_Cart"), "");
}
