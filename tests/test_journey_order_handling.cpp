// A store's orders in the hands of its owner, with the phones of all who take part.
#include <gtest/gtest.h>

#include "tests/phone.h"

using namespace tests;

namespace {

// Holds the world and the steps that the tests share. A usual course is place_order, prepare,
// ask_for, go_online, take_offer, pick_up and hand_over; they lean on one another, since a step
// begins on the screen where the one before it has left the phone.
class OrderHandling : public testing::Test {
  protected:
    // The orders of the demo world are Eva's here, so that Ana's is the only one of that name.
    OrderHandling() {
        // The vehicles start offline, so that a ride finds a driver when the test brings one. The
        // delivery of the demo world is ended and paid, so that it does not stand in the way of a
        // new one.
        world.run(
            "UPDATE Vehicles SET CURRENT_STATE='F';"
            "UPDATE Orders SET PASSENGER_ID=5 WHERE KIND='STORE';"
            "UPDATE Orders SET TRIP_ENDED_BY_DRIVER='T', PAID='T' WHERE ORDER_NUMBER='demo-delivery'");
    }

    // `what` is an SQL expression, so ORDER_TYPE||PAID gives "eCommerce Sale PendingT" in one go.
    // Without a number it means the newest store order of user 1, who is Ana; the descending ID
    // puts that one first.
    std::string order(const std::string& what, const std::string& number = "") {
        return world.value(
            "SELECT " + what + " FROM Orders WHERE KIND='STORE' AND " +
            (number.empty() ? "PASSENGER_ID=1 ORDER BY ID DESC" : "ORDER_NUMBER='" + number + "'"));
    }
    // How often a customer was told this by a message.
    std::string told(const std::string& news, const std::string& phone = "529841000005") {
        // The count comes back as text, hence the comparisons with "0" and "1". `news` is a piece
        // of the Spanish message and is pasted into the SQL, so it must not contain a single
        // quote. The default number is that of Eva, whose orders most of the OwnOrders tests
        // handle.
        return world.value("SELECT COUNT(*) FROM Outbox WHERE TARGET='" + phone + "' AND BODY LIKE '%" +
                           news + "%'");
    }
    // Takes in what was booked with Ana's newest order and with later ones, so the ride for its
    // delivery and the fee appear too. An entry such as "3 Earned from eCommerce Sale 20240" means
    // that user 3 got $202.40. The inner SELECT sorts the rows to make the text comparable.
    std::string earned() {  // by the wallet movements since the order: user and cents
        return world.value(
            "SELECT group_concat(USER_ID||' '||MTYPE||' '||CENTS, ', ') FROM (SELECT * FROM Movements WHERE "
            "IN_WALLET='T' AND ORDER_ID>=" +
            order("ID") + " ORDER BY ORDER_ID, USER_ID, MTYPE)");
    }

    // Ana pays from her wallet, which is why a refund or a payment shows in earned(). The phone is
    // left on the tracking page of the order, where prepare and hand_over read its progress and
    // its code.
    void place_order(Phone& ana) {
        ana.sign_in("ana@demo.test");
        // The coordinates are those at which hand_over places the driver. The literal is cut
        // before hex digits, which the escape \xFA would otherwise swallow.
        ana.keep("$D_Current_Location.txt",
                 "Avenida 28 Norte 239\xFA"
                 "20.6476\xFA-87.083\xFA"
                 "Agua Clara\xFAPlaya Caribe\xFA"
                 "Costa Caribe\xFAMX");
        ana.open_screen("990p");
        ana.touch("fill cart");
        ana.open_screen(screens::checkout);
        ana.wait_until([&] { return ana.text("label_amount_total").starts_with("$"); }, "the charges");
        ana.touch("Change");
        ana.touch("Wallet");
        // Waits for the total a second time, so that the order is not placed before there are
        // charges for the payment method now chosen.
        ana.wait_until([&] { return ana.text("label_amount_total").starts_with("$"); }, "the charges");
        ana.touch("Place Order");
        ana.wait_for("Your order has been placed.");
        ana.touch("OK");
        ana.open_screen(screens::account);
        ana.scroll_to("Track Active Orders");
        ana.touch("Track Active Orders");
        ana.wait_for("Received");
        ana.touch("Received");
        ana.wait_for("The store will answer soon.");
    }
    // Opens the options of an order. `customer` may be any text on its row, such as "$167" where
    // one name has several orders. "Close Settings" is the sign that the options are open.
    static void choose(Phone& celia, const std::string& customer = "Ana Rivero") {
        celia.wait_for(customer);
        celia.touch(customer);
        celia.wait_for("Close Settings");
    }
    // The heading names the state whose list is showing. The options must have closed as well:
    // they belonged to the order as it was before the move.
    static void wait_for_state(Phone& celia, const std::string& heading) {
        celia.wait_until([&] { return celia.text("label_page_title") == heading; }, heading);
        EXPECT_FALSE(celia.sees("Close Settings"));
    }
    // Until it waits for its driver, and Ana knows.
    static void prepare(Phone& celia, Phone& ana) {
        // Needs Ana on her tracking page and a single order under her name. It leads the order
        // from Sale Pending through Sale in Progress to Delivery Pending and leaves its options
        // open, so that a caller can touch "Request a Driver" at once.
        celia.sign_in("celia@demo.test");
        celia.open_screen(screens::store_orders);
        choose(celia);
        celia.picture("handling_pending");
        // A double touch must count as one: the order moves a single step, to Sale in Progress,
        // and Ana gets one message about it.
        celia.touch_twice("Accept Order");
        wait_for_state(celia, "Sale in Progress");
        ana.wait_for("Being prepared");
        choose(celia);
        celia.touch("Mark as Ready");
        wait_for_state(celia, "Delivery Pending");
        ana.wait_for("Ready");
        choose(celia);
        celia.picture("handling_delivery_pending");
    }
    // Takes the choice of a vehicle for granted as the next screen and ends on the search for a
    // driver, without waiting for one. `vehicle` is the kind, "Sedan" or "Moto", and also tells
    // the pictures apart.
    static void ask_for(Phone& celia, const std::string& vehicle) {
        celia.wait_for_screen(screens::choose_vehicle);
        celia.picture("handling_vehicles_" + vehicle);
        celia.touch(vehicle);
        celia.touch("Proceed");
        celia.wait_for_screen(screens::send_request);
        // The second touch must not disturb the way to the search.
        celia.touch_twice("Confirm");
        celia.wait_for_screen(screens::find_driver);
        celia.pass(1);
        celia.picture("handling_request_" + vehicle);
    }
    // Here `vehicle` is the plate on the driver's list, not the kind that ask_for takes.
    static void go_online(Phone& driver, const std::string& vehicle) {
        driver.open_screen(screens::driver_console);
        driver.wait_for("You can go online");
        driver.touch("img_go_button");
        driver.wait_for("Select a Vehicle.");
        driver.pass(0.5);
        // A message box may lie over the list. It gets a moment to appear first, as a box that
        // came after this check would catch the touch meant for the vehicle.
        if (driver.sees("OK")) driver.touch("OK");
        driver.touch(vehicle);
        driver.wait_for("You are online");
    }
    // Expects the switch to be off, as its label with [Inactive] is what gets touched. The new
    // label is awaited before Bruno goes online, so that he is known as a driver for businesses by
    // then.
    static void drive_for_stores(Phone& bruno) {
        bruno.sign_in("bruno@demo.test");
        bruno.open_screen(screens::business);
        bruno.touch("Drive only for Businesses [Inactive]");
        bruno.touch("Yes");
        bruno.wait_for("Drive only for Businesses [Active]");
        go_online(bruno, "M1B-202");
    }
    // Needs the options of an order that is ready for delivery. It stops at the last touch,
    // because what follows depends on Bruno: a notice that he is away, or the choice of a vehicle.
    static void give_to_bruno(Phone& celia) {
        celia.touch("Use My Own Driver");
        celia.wait_for("Deliver Order");
        celia.touch("Deliver Order");
        celia.wait_for("Assign Driver");
        celia.touch("Assign Driver");
    }
    // With the codes that the store and the customer read on their phones.
    static void take_offer(Phone& driver) {
        // The button must be usable and not merely drawn, or the touch would be lost.
        driver.wait_until([&] { return driver.can_use("button_new_ride_notification_accept"); }, "an offer");
        driver.pass(0.5);
        driver.picture("handling_offer");
        driver.touch("ACCEPT");
        driver.wait_for("Customer: Ana Rivero");
    }
    static void give_code(Phone& driver, const std::string& code) {
        driver.type("textfield_inputbox000_text", code);
        driver.touch("OK");
    }
    // The trip can be started at the store, so the driver is moved there first. The caller must
    // have read the code beforehand, from the store's screen or from the database.
    static void pick_up(Phone& driver, const std::string& code_of_store) {
        driver.stand_at(20.6455, -87.0795);
        driver.wait_for("Start Trip");
        driver.touch("Start Trip");
        give_code(driver, code_of_store);
        driver.wait_for_screen(screens::trip);
    }
    // Ana must have her order open, since the code is read from her screen. The position is the
    // one that she gave as her address in place_order, and "End Trip" is awaited after the driver
    // stands there.
    static void hand_over(Phone& driver, Phone& ana) {
        ana.wait_for("See it on the map");
        driver.stand_at(20.6476, -87.083);
        driver.wait_for("End Trip");
        driver.touch("End Trip");
        give_code(driver, ana.text("label_order_code"));
        driver.touch("Add Description");
        driver.type("textfield_inputbox000_text", "Given to Ana");
        driver.touch("Continue");
        driver.touch("Continue");
        ana.wait_for("Enjoy it!");
    }

    // The phones of a test refer to it. As a member of the base class it is there before the phone
    // of OwnOrders is made and outlives it.
    World world;
};

TEST_F(OrderHandling, OpensTheOrderUnderTheFingerWhateverComesInMeanwhile) {
    // Counts through all calls of `place`, so that amounts and order numbers stay unique: the
    // first call makes $301 to $316, the next one $317.
    int placed = 0;
    const auto place = [&](int count) {
        for (const int last = placed + count; placed < last;) {
            const std::string amount = std::to_string(300 + ++placed);
            // The copy goes through a temporary table. A table made by CREATE TABLE AS has no
            // primary key, so its ID can be set to NULL, and the insert then gives the order a
            // fresh one.
            world.run(
                "CREATE TEMP TABLE New AS SELECT * FROM Orders WHERE ORDER_NUMBER='demo-order-1';"
                "UPDATE New SET ID=NULL, ORDER_NUMBER='n" +
                amount + "', AMOUNT_TOTAL_PAID=" + amount +
                "; INSERT INTO Orders SELECT * FROM New; DROP TABLE New");
        }
    };
    place(16);
    Phone celia(world);
    celia.sign_in("celia@demo.test");
    celia.open_screen(screens::store_orders);
    celia.wait_for("$316");
    // The finger goes down on one order, a new one arrives and the list has time to refresh before
    // the finger lifts. The order that opens must be the one that was pressed, whatever row it has
    // by then.
    const auto hold_while_one_comes = [&](const std::string& order) {
        celia.press(order);
        place(1);
        celia.pass(15);
        celia.release();
        celia.wait_for("Close Settings");
        EXPECT_TRUE(celia.sees(order));
        celia.touch("Close Settings");
    };
    hold_while_one_comes("$316");
    celia.wait_for("$317");

    // With the newest first and seven to a page, $317 to $311 stand on the first page and $310 to
    // $304 on the second. So $304 is the last row there, and the arrival of $318 pushes it off.
    celia.touch("Next");
    celia.wait_for("$304");
    hold_while_one_comes("$304");  // which moves it to the next page
}

TEST_F(OrderHandling, GoesToTheDoorWithADriverOfThePlatform) {
    Phone ana(world), celia(world), dario(world);
    place_order(ana);
    prepare(celia, ana);
    celia.touch("Request a Driver");
    celia.wait_for_screen(screens::choose_vehicle);
    // Celia pays for the ride from her wallet. That brings "Paid for a Ride" into the movements
    // below, which list wallet money alone.
    celia.touch("Change");
    celia.touch("Wallet");
    ask_for(celia, "Sedan");
    dario.sign_in("dario@demo.test");
    go_online(dario, "UVA-101-A");
    take_offer(dario);
    celia.wait_for_screen(screens::driver_coming);
    celia.pass(2);
    celia.picture("handling_driver_comes");
    // The code must be taken while the driver is on his way, when this screen shows it.
    pick_up(dario, celia.text("label_seccode"));
    celia.wait_for_screen(screens::trip);
    hand_over(dario, ana);
    celia.wait_for_screen(screens::order);
    dario.wait_for_screen(screens::charge);
    dario.touch("Charge this Trip");
    dario.wait_for_screen(screens::rating);
    EXPECT_EQ(order("ORDER_TYPE"), "eCommerce Sale");
    // Of the $235 that Ana pays, $202.40 go to the store, which also bears a fee of $7.08 and $50
    // for the ride; the driver gets $35.50 of that. Rows of one order are sorted by user, hence
    // driver 2 before store owner 3 at the end.
    EXPECT_EQ(earned(),
              "1 Payment for eCommerce Purchase -23500, 3 Earned from eCommerce Sale 20240, "
              "3 Wallet Admin Debit -708, 2 Earned from a Delivery 3550, 3 Paid for a Ride -5000");
    // One message for each step, although "Accept Order" was touched twice.
    for (const char* news : {"ha sido aceptada", "esta en espera de ser enviado"})
        EXPECT_EQ(told(news, "529841000001"), "1") << news;
}

TEST_F(OrderHandling, TellsThatTheDriverWaitsOnlyWhileHeDoes) {
    Phone ana(world), celia(world), dario(world);
    place_order(ana);
    prepare(celia, ana);
    celia.touch("Request a Driver");
    ask_for(celia, "Sedan");
    celia.key("back");  // the order gets its driver all the same
    celia.wait_for_screen(screens::store_orders);
    dario.sign_in("dario@demo.test");
    go_online(dario, "UVA-101-A");
    take_offer(dario);
    // Celia has left the screen that shows the code of the ride, so it comes from the database:
    // the newest trip is hers.
    const std::string code = world.value("SELECT OTP FROM Orders WHERE KIND='TRIP' ORDER BY ID DESC"),
                      news = "The driver has arrived and is waiting";
    dario.stand_at(20.6455, -87.0795);
    dario.pass(6);  // he tells it
    celia.wait_for(news);
    pick_up(dario, code);
    // The news must go away by itself when the trip starts; she does not touch it.
    celia.wait_until([&] { return !celia.sees(news); }, "the end of the old news");
    EXPECT_EQ(celia.screen(), screens::store_orders) << "she goes on with her other orders";
}

// To its owner it is done as soon as he has given the bag away.
TEST_F(OrderHandling, IsUnderWayUntilItsDriverHasDeliveredIt) {
    Phone ana(world), celia(world), dario(world);
    place_order(ana);
    prepare(celia, ana);
    celia.touch("Request a Driver");
    ask_for(celia, "Sedan");
    celia.key("back");
    celia.wait_for_screen(screens::store_orders);
    // Her options stay open from here on. Without a touch of hers, the heading must follow the
    // order when a driver accepts it.
    choose(celia);
    dario.sign_in("dario@demo.test");
    go_online(dario, "UVA-101-A");
    take_offer(dario);
    celia.wait_until([&] { return celia.text("label_page_title") == "Delivery in Progress"; }, "the driver");
    const std::string code = celia.text("label_order_code");
    // Run once before the pickup and once after it, since the refusal must hold in both phases.
    // The order type is checked too, as the notice alone would not prove that nothing was changed.
    const auto try_to_complete = [&] {
        celia.touch("Sale Completed");
        celia.wait_for("This order has its driver. It is completed when he has delivered it.");
        celia.picture("handling_with_driver");
        celia.touch("OK");
        EXPECT_EQ(order("ORDER_TYPE"), "eCommerce Delivery in Progress");
    };
    dario.stand_at(20.6455, -87.0795);
    dario.pass(6);  // he tells it
    celia.read_news("The driver has arrived and is waiting for you.");
    try_to_complete();
    pick_up(dario, code);
    try_to_complete();
    // Neither attempt may have told Ana that her order has arrived.
    EXPECT_EQ(told("ha llegado a su destino", "529841000001"), "0");

    // Restarts Ana's phone. The folder is noted before the phone is moved from, and the moved
    // phone ends with its block, so that the old one is gone before a new one opens the same
    // folder. The new one comes up at home without a sign-in.
    const std::string folder = ana.folder();
    { const Phone ended = std::move(ana); }
    ana = Phone(world, {.folder = folder});
    ana.wait_for_screen(screens::home);
    ana.open_screen(screens::active_orders);
    ana.touch("On its way");
    ana.wait_for_screen(screens::trip);
    ana.picture("handling_on_its_way");

    // His car breaks down.
    dario.touch("img_cancel_trip3");
    dario.touch("Yes");
    dario.pass(1);
    dario.touch("El vehículo tiene una falla");
    celia.wait_for("The driver has cancelled this delivery.");
    celia.picture("handling_given_up");
    ana.wait_for("It is waiting for its driver.");
    celia.wait_for("Request a Driver");
    celia.pass(1);
    // With the driver gone, the order can go back to its first state, from which it can be
    // rejected.
    celia.touch("Sale Pending");
    wait_for_state(celia, "Sale Pending");
    choose(celia);
    celia.touch("Reject Order");
    ana.wait_for("Returned to your wallet: $235");
    // Ana's $235 come back in full, and the store's fee of $7.08 is returned, so both end at zero.
    // What remains is the $5 that the driver pays for his cancellation.
    EXPECT_EQ(earned(),
              "1 Payment for eCommerce Purchase -23500, 1 Payment from eCommerce Refunded 23500, "
              "3 Amount Not Owed to Platform due to Cancellation 708, 3 Wallet Admin Debit -708, "
              "2 Ride Cancelled by Driver -500");
}

TEST_F(OrderHandling, GetsAnotherDriverWhenTheFirstFallsSilentAtTheStore) {
    Phone ana(world), celia(world);
    place_order(ana);
    prepare(celia, ana);
    celia.touch("Request a Driver");
    ask_for(celia, "Sedan");
    {
        // His phone lives in this block and ends with it, which is how he falls silent.
        Phone dario(world);
        dario.sign_in("dario@demo.test");
        go_online(dario, "UVA-101-A");
        take_offer(dario);
        celia.wait_for_screen(screens::driver_coming);
        dario.stand_at(20.6455, -87.0795);
        dario.pass(6);
        celia.wait_for("The driver has arrived and is waiting");
        // While he still reports from the store, Celia has no button to cancel.
        EXPECT_FALSE(celia.shows("img_cancel_trip"));
    }
    // Makes his last position an hour old, so that the test does not have to wait that long.
    world.run("UPDATE Vehicles SET POSITION_AT=datetime(UTC(),'-1 hour') WHERE ID=1");
    celia.wait_until([&] { return celia.shows("img_cancel_trip"); }, "a way out");
    celia.picture("handling_silent_driver");
    celia.touch("img_cancel_trip");
    celia.touch("Yes");
    celia.wait_for_screen(screens::store_orders);
    // Giving up the silent driver puts the order back among those that wait for one, so the same
    // request can be made again.
    EXPECT_EQ(order("ORDER_TYPE"), "eCommerce Delivery Pending");
    choose(celia);
    celia.touch("Request a Driver");
    ask_for(celia, "Sedan");
}

// The staff disables its owner, whose phone is still signed in.
TEST_F(OrderHandling, TakesNothingNewForADisabledOwner) {
    // Gives "T" as soon as one store of owner 3 is open, because 'T' sorts after 'F'.
    const auto is_open = [&] {
        return world.value("SELECT max(CURRENT_STATE) FROM Businesses WHERE OWNER_ID=3");
    };
    Phone ana(world), celia(world);
    place_order(ana);
    celia.sign_in("celia@demo.test");
    EXPECT_EQ(is_open(), "T");
    // Nothing but the status of the user is changed, yet the store must be closed right after it.
    // No phone takes part in that.
    world.run("UPDATE Users SET STATUS='F' WHERE ID=3");
    EXPECT_EQ(is_open(), "F");
    celia.open_screen(screens::my_stores);
    celia.wait_for("Horno Azul");
    celia.picture("handling_disabled");
    celia.touch("Horno Azul");
    celia.touch("button_business_options_open");
    // Opening the store again is refused with the reason, and the state in the database is checked
    // after it.
    celia.wait_until([&] { return celia.sees("Account Disabled"); }, "the reason");
    EXPECT_EQ(is_open(), "F");

    EXPECT_EQ(order("ORDER_TYPE||PAID"), "eCommerce Sale PendingT") << "it is hers to answer";
    // The rejection is written straight into the database, so the refund cannot depend on a phone.
    // Ana's payment of -23500 and the refund of 23500 for this order must add up to 0.
    world.run("UPDATE Orders SET ORDER_TYPE='eCommerce Cancelled by Business' WHERE ID=" + order("ID"));
    EXPECT_EQ(world.value("SELECT SUM(CENTS) FROM Movements WHERE USER_ID=1 AND ORDER_ID=" + order("ID")),
              "0");
}

TEST_F(OrderHandling, CostsNobodyAnythingWithTheStoresOwnDriver) {
    Phone ana(world), celia(world), bruno(world);
    place_order(ana);
    prepare(celia, ana);
    const std::string is_away = "To get your orders, your delivery driver must be online";
    give_to_bruno(celia);
    celia.wait_for(is_away);
    celia.pass(10);
    // Time has passed since the notice, so a connection box that is still there would mean that
    // the phone goes on asking.
    EXPECT_FALSE(celia.sees("Connecting to our Servers")) << "she has her answer";
    celia.picture("handling_own_driver_away");
    celia.touch("OK");
    wait_for_state(celia, "Delivery Pending");
    // The refusal must leave no ride behind that another driver could be offered.
    EXPECT_EQ(world.value("SELECT COUNT(*) FROM Orders WHERE ORDER_TYPE='Ride Pending'"), "0");

    drive_for_stores(bruno);
    choose(celia);
    give_to_bruno(celia);
    celia.wait_for_screen(screens::choose_vehicle);
    EXPECT_TRUE(celia.sees("Vehicle available in"));
    // He goes offline before the request is out, and comes back later.
    const auto be_online = [&](const std::string& flag) {
        world.run("UPDATE Vehicles SET CURRENT_STATE='" + flag + "' WHERE ID=2");
    };
    // He was online when the choice of vehicles opened and is gone before the request is sent. The
    // request must then stay and wait for him, with the same notice as before.
    be_online("F");
    ask_for(celia, "Moto");
    celia.wait_for(is_away);

    // Celia goes on with her orders until he comes.
    celia.touch("img_6881314");
    wait_for_state(celia, "Delivery Pending");
    choose(celia);
    EXPECT_TRUE(celia.sees("Your request is waiting for a driver."));
    EXPECT_TRUE(celia.sees(is_away));
    celia.picture("handling_requested");
    // The waiting request reaches him as soon as he is back; Celia does not send it again.
    be_online("T");
    take_offer(bruno);

    // She takes it back by mistake: his start puts that right.
    world.run("UPDATE Orders SET ORDER_TYPE='eCommerce Delivery Pending' WHERE ID=" + order("ID"));
    // The options are closed and opened anew to be drawn from the changed state. Even so they must
    // not offer a second driver while Bruno has the delivery.
    celia.touch("Close Settings");
    choose(celia);
    EXPECT_FALSE(celia.sees("Request a Driver")) << "Bruno is coming";
    pick_up(bruno, celia.text("label_order_code"));
    EXPECT_EQ(order("ORDER_TYPE"), "eCommerce Delivery in Progress");
    // The code has served its purpose with the start of the trip and must not stay on her screen.
    celia.wait_until([&] { return !celia.shows("label_order_code"); }, "the used code to go");
    hand_over(bruno, ana);
    EXPECT_EQ(celia.screen(), screens::store_orders);
    bruno.wait_for_screen(screens::rating);
    // The same sale as with a driver of the platform, but without a ride: neither a payment by
    // Celia nor earnings for Bruno.
    EXPECT_EQ(earned(),
              "1 Payment for eCommerce Purchase -23500, 3 Earned from eCommerce Sale 20240, "
              "3 Wallet Admin Debit -708");

    // The next ride that she asks for is her own.
    celia.open_screen(screens::home);
    celia.touch("Ride");
    celia.wait_for_screen(screens::where_to);
    EXPECT_TRUE(celia.sees("Your current location"));
    // The literal is cut before "20.64" because the escape \xFA would take in the digits after it.
    celia.keep("$D_Target_Location.txt",
               "Calle Coral 5\xFA"
               "20.64\xFA-87.08");
    celia.open_screen(screens::load_prices);
    ask_for(celia, "Sedan");
    // The values run together: the address, "F" and "F" for the two delivery flags, "0" for the
    // own driver and "0" for the store's order. Anything left from the delivery before would show
    // here.
    EXPECT_EQ(world.value("SELECT ADR2||DELIVERY||DELIVERY_RESTAURANT||OWN_DRIVER_ID||ORDER_ID_FOR_BUSINESS "
                          "FROM Orders ORDER BY ID DESC"),
              "Calle Coral 5FF00");
}

TEST_F(OrderHandling, GoesToSomebodyElseWhenTheStoresOwnDriverRejectsIt) {
    Phone ana(world), celia(world), bruno(world);
    place_order(ana);
    prepare(celia, ana);
    drive_for_stores(bruno);
    // In the first round Celia waits on the search for a driver. In the second the order already
    // counts as being delivered and she is on another screen. A round ends with the options open,
    // where give_to_bruno begins in the next.
    for (const bool waits_for_him : {true, false}) {
        SCOPED_TRACE(waits_for_him);
        give_to_bruno(celia);
        ask_for(celia, "Moto");
        if (!waits_for_him) {  // and takes it for granted
            world.run("UPDATE Orders SET ORDER_TYPE='eCommerce Delivery in Progress' WHERE ID=" +
                      order("ID"));
            celia.open_screen(screens::order_counters);
        }
        bruno.wait_until([&] { return bruno.can_use("button_new_ride_notification_reject"); }, "an offer");
        bruno.pass(0.5);
        bruno.touch("REJECT");
        celia.wait_for("The driver has cancelled this delivery.");
        EXPECT_TRUE(celia.sees("Bruno Salas\n")) << "it may lie beside the next driver";
        celia.picture("handling_rejected_by_driver");
        celia.read_news("The driver has cancelled this delivery.");
        // In the first round the list must come up by itself once she has read the news.
        if (!waits_for_him) celia.open_screen(screens::store_orders);
        wait_for_state(celia, "Delivery Pending");
        choose(celia);
        // The rejected request must be gone, or the order would still seem to wait for Bruno.
        EXPECT_FALSE(celia.sees("Your request is waiting for a driver. You can replace it."));
        celia.picture("handling_after_rejection");
    }
    EXPECT_FALSE(ana.sees("Another driver will bring your order.")) << "she has heard of none";
    celia.touch("Request a Driver");
    ask_for(celia, "Sedan");
}

// The fee of the first order is booked with it. What pays the fee is the sale.
TEST_F(OrderHandling, BringsTheFirstMoneyIntoAnEmptyWallet) {
    // A debit of exactly the present balance brings Celia's wallet to zero, whatever the demo
    // world has given her.
    world.run(
        "INSERT INTO Orders (KIND, ORDER_TYPE, PASSENGER_ID, AMOUNT_TOTAL_PAID) SELECT 'WALLET', "
        "'Wallet Admin Debit', 3, WALLET_BALANCE FROM Wallets WHERE USER_ID=3");
    const std::string balance = "SELECT WALLET_BALANCE FROM Wallets WHERE USER_ID=3";
    Phone ana(world), celia(world);
    place_order(ana);
    // The fee of $7.08 is booked when Ana places the order, before Celia has earned anything, so
    // the wallet goes below zero.
    EXPECT_EQ(world.value(balance), "-7.08");
    celia.sign_in("celia@demo.test");
    celia.open_screen(screens::store_orders);
    // Each pair holds an option and the heading that follows it. The sale is completed right from
    // Sale in Progress, without being marked as ready.
    for (const auto& [option, state] :
         {std::pair("Accept Order", "Sale in Progress"), std::pair("Sale Completed", "Sale")}) {
        choose(celia);
        celia.touch(option);
        wait_for_state(celia, state);
    }
    // -7.08 and the $202.40 of the sale make 195.32.
    EXPECT_EQ(world.value(balance), "195.32");
    choose(celia);
    celia.touch("Order Details");
    celia.wait_for("For your business");
    // The three parts of the $235: $32.60 for the platform, $7.08 for the fee and $195.32 that
    // stay with the store.
    for (const char* amount : {"$32.6", "$7.08", "$195.32"}) EXPECT_TRUE(celia.sees(amount)) << amount;
    celia.picture("handling_shares");

    celia.open_screen(screens::movements);
    celia.wait_for("$235 - $32.6 = $202.4");
    celia.touch("$202.4 - $7.08 = $195.32");
    celia.wait_for("Fee per Sale");
    celia.picture("handling_fee");
}

// Celia with the orders of Eva, one in each state.
class OwnOrders : public OrderHandling {
  protected:
    // The base class has already given the store orders to Eva, and the phone has been made as a
    // member, so Celia can sign in here. The tests start on the list of pending orders.
    OwnOrders() {
        celia.sign_in("celia@demo.test");
        celia.open_screen(screens::store_orders);
        celia.wait_for("Eva Montes");
    }
    // Books a debit of the balance plus `amount`, which leaves the wallet at minus `amount`. With
    // $20 in it, owe("50.01") debits 70.01 and leaves -50.01. This also holds when the wallet is
    // below zero already.
    void owe(const std::string& amount) {
        world.run(
            "INSERT INTO Orders (KIND, ORDER_TYPE, PASSENGER_ID, AMOUNT_TOTAL_PAID) SELECT 'WALLET', "
            "'Wallet Admin Debit', 3, WALLET_BALANCE+" +
            amount + " FROM Wallets WHERE USER_ID=3");
    }

    // The condition becomes true with the move itself. So the server has carried it out and the
    // phone does not learn of it, which to its owner looks like a request that never arrived.
    void lose_answers_once(const std::string& state, const std::string& number) {
        world.lose_answers_when("SELECT ORDER_TYPE='" + state + "' FROM Orders WHERE ORDER_NUMBER='" +
                                number + "'");
    }

    Phone celia{world};
    // `move` is the beginning of the statement that changes the state of an order. It picks out
    // those requests when their answers are to be lost or held.
    const std::string move = "UPDATE Orders SET ORDER_TYPE", in_progress = "eCommerce Sale in Progress";
};

TEST_F(OwnOrders, KeepTheirOptionsUnderTheFingerWhileNothingIsNew) {
    choose(celia, "Eva Montes");
    // The list is refreshed while the finger rests on the option. If the options were built anew
    // under it, the release would find nothing to act on.
    celia.press("Accept Order");
    celia.pass(12);
    celia.release();
    wait_for_state(celia, "Sale in Progress");
}

TEST_F(OwnOrders, AreMovedAndToldOnceWhateverGetsLost) {
    choose(celia, "Eva Montes");
    // The request itself is lost, so the order must be unchanged and Eva must have heard nothing.
    celia.lose_requests(move);
    celia.touch("Accept Order");
    celia.wait_for("Network Error");
    EXPECT_EQ(order("ORDER_TYPE", "demo-order-1"), "eCommerce Sale Pending");
    EXPECT_EQ(told("ha sido aceptada"), "0");
    // Now the move arrives and its answer is lost, and the message to Eva fails twice. The screen
    // goes on without the message, which is sent later and must reach her a single time.
    celia.lose_answers(move);
    celia.lose_requests("/Gateway/Message", 2);
    celia.touch("Try again");
    wait_for_state(celia, "Sale in Progress");
    EXPECT_EQ(told("ha sido aceptada"), "0");
    celia.pass(20);
    EXPECT_EQ(told("ha sido aceptada"), "1");

    // If the owner gives up, the order stands where the server has it, for him and for the customer.
    world.run("UPDATE Orders SET ORDER_TYPE='eCommerce Sale' WHERE ORDER_NUMBER='demo-order-1'");
    choose(celia, "Eva Montes");
    lose_answers_once("eCommerce Delivery Pending", "demo-order-2");
    celia.touch("Mark as Ready");
    celia.wait_for("Network Error");
    world.lose_answers_when("");
    // Cancel ends the question, not the move that the server has made. The list is then empty
    // because the order has left this state, and Eva still gets her message.
    celia.touch("Cancel");
    celia.wait_for("There are no orders in this state.");
    EXPECT_EQ(order("ORDER_TYPE", "demo-order-2"), "eCommerce Delivery Pending");
    celia.wait_until([&] { return told("esta en espera de ser enviado") == "1"; }, "the message");

    // So it is when she has gone on to something else.
    world.run("UPDATE Orders SET ORDER_TYPE='" + in_progress + "' WHERE ORDER_NUMBER='demo-order-2'");
    choose(celia, "Eva Montes");
    // The answer is held until Celia is at home. It must still send the message, and must not pull
    // her back to the orders.
    celia.hold_answers(move);
    celia.touch("Sale Completed");
    celia.pass(1);
    celia.open_screen(screens::home);
    celia.let_answers();
    celia.wait_until([&] { return told("ha llegado a su destino") == "1"; }, "the message");
    EXPECT_EQ(celia.screen(), screens::home);
}

// Their owner reads "Try again", or his phone ends before it has heard the answer.
TEST_F(OwnOrders, AreToldToWhoWasRejectedWithoutAnAnswer) {
    const std::string rejected = "ha sido rechazado";
    // Ends the phone and starts another on its folder, so that what it had noted there is all that
    // it knows. The time at home lets it finish what was left open.
    const auto restart = [&] {
        const std::string folder = celia.folder();
        { const Phone ended = std::move(celia); }
        celia = Phone(world, {.folder = folder});
        celia.wait_for_screen(screens::home);
        celia.pass(60);
        celia.open_screen(screens::store_orders);
    };
    choose(celia, "Eva Montes");
    lose_answers_once("eCommerce Cancelled by Business", "demo-order-1");
    celia.touch("Reject Order");
    celia.wait_for("Try again");
    celia.picture("handling_unknown");
    // Without an answer the phone cannot know whether the order was rejected, so it must not tell
    // Eva yet.
    EXPECT_EQ(told(rejected), "0");
    world.lose_answers_when("");
    // It finds out by itself: "Try again" is not touched, and it must vanish once the outcome is
    // known.
    celia.wait_until([&] { return told(rejected) == "1"; }, "the message");
    celia.pass(1);
    EXPECT_FALSE(celia.sees("Try again"));
    EXPECT_TRUE(celia.sees("There are no orders in this state."));

    const auto reject_and_end = [&] {
        choose(celia, "Lina Duarte");
        celia.touch("Reject Order");
        celia.pass(1);
        restart();
    };
    world.run(
        "INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, PASSENGER_ID, DRIVER_ID, BUSINESS_ID, "
        "PAYMENT_METHOD, AMOUNT_TOTAL_PAID) VALUES ('STORE', 'eCommerce Sale Pending', 'L', 10, 3, 1, "
        "'Cash', 80)");
    // This time the rejection never reaches the server. After the restart the phone must not
    // announce what did not happen.
    celia.lose_requests(move);
    reject_and_end();
    EXPECT_EQ(told(rejected, "529841000010"), "0") << "nobody has rejected it";
    // Here the server has rejected the order and the phone ends before the answer. The message
    // must follow after the restart, and another restart must not send it again.
    celia.hold_answers(move);
    reject_and_end();
    EXPECT_EQ(told(rejected, "529841000010"), "1");
    restart();
    EXPECT_EQ(told(rejected, "529841000010"), "1");
}

TEST_F(OwnOrders, StopWithADebtUntilItIsPaid) {
    world.run("UPDATE Users SET CREDIT_LIMIT=50 WHERE ID=3");
    choose(celia, "Eva Montes");
    // One cent above the limit of $50. The debt comes after the options are open, so the refusal
    // has to come with the touch.
    owe("50.01");
    for (const char* option : {"Accept Order", "Set as Paid\n(Cash Orders)"}) {
        celia.touch(option);
        celia.wait_for("To go on with your orders, please top up your wallet.");
        EXPECT_TRUE(celia.sees("You owe: $50.01\nCredit limit: $50"));
        celia.picture("handling_debt");
        celia.touch("Cancel");
    }
    EXPECT_EQ(order("ORDER_TYPE||PAID", "demo-order-1"), "eCommerce Sale PendingF");
    // One cent brings the debt to exactly $50, which is still allowed.
    world.run(
        "INSERT INTO Orders (KIND, ORDER_TYPE, PASSENGER_ID, AMOUNT_TOTAL_PAID) VALUES "
        "('WALLET', 'Wallet Admin Credit', 3, 0.01)");
    celia.touch("Accept Order");
    wait_for_state(celia, "Sale in Progress");

    // Eva has paid the other one to the platform: its end brings in what Celia owes.
    owe("1000");
    world.run("UPDATE Orders SET PAYMENT_METHOD='Wallet', PAID='T' WHERE ORDER_NUMBER='demo-order-1'");
    celia.pass(15);
    // Chosen by its price, since Eva now has more than one order in this list.
    choose(celia, "$167");
    celia.touch("Sale Completed");
    wait_for_state(celia, "Sale");
}

TEST_F(OwnOrders, AreRejectedWithTheMoneyBackOrPaidInCash) {
    // A pending order of Lina for $80 that is already paid from her wallet, of which 70 are for
    // the store and 10 for the platform, and the fee of $2.45 that Celia has borne for it.
    world.run(
        "INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, PASSENGER_ID, DRIVER_ID, BUSINESS_ID, PAID, "
        "PAYMENT_METHOD, AMOUNT_TOTAL_PAID, AMOUNT_FOR_PROVIDER, AMOUNT_FOR_PLATFORM) VALUES "
        "('STORE', 'eCommerce Sale Pending', 'W', 10, 3, 1, 'T', 'Wallet', 80, 70, 10);"
        "INSERT INTO Orders (KIND, ORDER_TYPE, FOR_ORDER_NUMBER, PASSENGER_ID, AMOUNT_TOTAL_PAID) VALUES "
        "('WALLET', 'Wallet Admin Debit', 'W', 3, 2.45)");
    const std::string balance = "SELECT WALLET_BALANCE FROM Wallets WHERE USER_ID=10";
    EXPECT_EQ(world.value(balance), "220");
    choose(celia, "Lina Duarte");
    EXPECT_FALSE(celia.sees("Set as Paid\n(Cash Orders)")) << "it is";
    celia.lose_answers(move);
    // A double touch and a lost answer together must still reject the order once: the balance goes
    // from 220 to 300, where a second refund would make it 380.
    celia.touch_twice("Reject Order");
    celia.wait_until([&] { return celia.sees("Eva Montes") && !celia.sees("Lina Duarte"); }, "the others");
    EXPECT_EQ(world.value(balance), "300");
    EXPECT_EQ(told("ha sido rechazado", "529841000010"), "1");
    celia.open_screen(screens::movements);
    celia.wait_for("-$2.45");
    EXPECT_FALSE(celia.sees("$70 - $2.45 = $67.55")) << "she keeps nothing of what she has rejected";
    celia.open_screen(screens::store_orders);

    choose(celia, "Eva Montes");
    celia.touch("Set as Paid\n(Cash Orders)");
    celia.wait_for("Set this Order as Paid.");
    celia.picture("handling_paid_question");
    // "No" must leave the order unpaid and its options open, as the same option is touched again
    // right after.
    celia.touch("No");
    EXPECT_EQ(order("PAID", "demo-order-1"), "F");
    celia.touch("Set as Paid\n(Cash Orders)");
    celia.wait_for("Yes");
    celia.touch("Yes");
    wait_for_state(celia, "Sale Pending");
    EXPECT_EQ(order("PAID||ORDER_TYPE", "demo-order-1"), "TeCommerce Sale Pending");

    // A ride in progress that belongs to the order. From then on the order cannot be rejected, and
    // Eva must not be told that it was.
    world.run(
        "INSERT INTO Orders (KIND, ORDER_TYPE, PASSENGER_ID, DRIVER_ID, VEHICLE_ID, ORDER_ID_FOR_BUSINESS) "
        "SELECT 'TRIP', 'Ride in Progress', 3, 2, 1, ID FROM Orders WHERE ORDER_NUMBER='demo-order-1'");
    choose(celia, "Eva Montes");
    celia.touch("Reject Order");
    celia.wait_for("The order is already in work.");
    EXPECT_EQ(told("ha sido rechazado"), "0");
}

TEST_F(OwnOrders, OfferWhatTheirStateAllows) {
    // The order of the names gives the places in `offered`, so a new option also needs a new
    // letter in each case.
    const std::vector<std::string> all = {"sale_pending",     "sale_in_progress",     "pickup_pending",
                                          "delivery_pending", "delivery_in_progress", "sale_completed",
                                          "deliver_order",    "deliver_order2",       "reject_order"};
    // `number` picks the list on the screen of counters. `store` holds the flags for delivery, own
    // driver and pickup. In a pending delivery, "FTT" turns "xx-xxxxx-" into "xx-xxx-x-": without
    // delivery the seventh option, deliver_order, is gone. "TFT" removes the eighth,
    // deliver_order2, instead.
    const struct {
        std::string number, state, delivery_type, store, offered;  // one letter for each of `all`
    } cases[] = {
        {"1", "eCommerce Sale Pending", "0", "TTT", "xx-xxx--x"},
        {"1", "eCommerce Sale Pending", "1", "TTT", "xxx--x--x"},
        {"3", "eCommerce Delivery Pending", "0", "TTT", "xx-xxxxx-"},
        {"3", "eCommerce Delivery Pending", "0", "FTT", "xx-xxx-x-"},
        {"3", "eCommerce Delivery Pending", "0", "TFT", "xx-xxxx--"},
        {"3", "eCommerce Delivery Pending", "1", "TTF", "xx---x---"},
        {"6", "eCommerce Pickup Pending", "1", "TTF", "xxx--x---"},
        {"5", "eCommerce Sale", "0", "TTT", "-----x---"},
        {"5", "eCommerce Sale", "1", "TTT", "--x--x---"},
    };
    for (const auto& expected : cases) {
        SCOPED_TRACE(expected.state + " " + expected.delivery_type + " " + expected.store);
        const auto flag = [&](int i) { return std::string("='") + expected.store[i] + "'"; };
        world.run("UPDATE Businesses SET DELIVERY" + flag(0) + ", DELIVERY_BY_OWN_BUSINESS" + flag(1) +
                  ", PICKUP" + flag(2));
        // The order goes to user 10, so that Lina's name stands for it alone among the orders of
        // Eva.
        world.run("UPDATE Orders SET ORDER_TYPE='" + expected.state + "', DELIVERY_TYPE=" +
                  expected.delivery_type + ", PASSENGER_ID=10 WHERE ORDER_NUMBER='demo-order-1'");
        celia.open_screen(screens::order_counters);
        celia.touch("img_order_system_option" + expected.number);
        choose(celia, "Lina Duarte");
        celia.picture("options_" + expected.offered);
        std::string offered;
        // Builds the same pattern from the buttons on the screen, so that a mismatch shows at once
        // which option is wrong.
        for (const std::string& option : all)
            offered += celia.shows("button_order_options_" + option) ? 'x' : '-';
        EXPECT_EQ(offered, expected.offered);
    }
}

TEST_F(OwnOrders, ShowWhereTheyGoAndWhoBringsThem) {
    // The address has a bar, an accent and a line break in it, and must come through to the map in
    // one piece.
    world.run(
        "UPDATE Orders SET ADR2='Calle A|B 5, una casa al fondo del callejón que da al mar' || char(10) "
        "|| 'Timbre 2' WHERE ORDER_NUMBER IN ('demo-order-1', 'demo-order-4')");
    choose(celia, "Eva Montes");
    celia.touch("Destination on the Map");
    celia.pass(2);
    celia.picture("handling_map");
    EXPECT_TRUE(celia.sees("Calle A|B 5"));
    celia.touch("img_Cancel_Map");
    celia.touch("Order Details");
    celia.wait_for("1 × Pizza Margarita");
    celia.picture("handling_receipt");
    // Back closes what lies on top, first the receipt and then the map, and leaves the options
    // open underneath.
    celia.key("back");
    EXPECT_FALSE(celia.sees("1 × Pizza Margarita"));
    celia.touch("Destination on the Map");
    celia.key("back");
    EXPECT_FALSE(celia.shows("img_Cancel_Map"));

    EXPECT_FALSE(celia.sees("Delivery driver")) << "nobody brings it yet";
    celia.touch("Close Settings");
    world.run(
        "UPDATE Orders SET ORDER_TYPE='eCommerce Delivery in Progress' WHERE ORDER_NUMBER='demo-order-1'");
    // Moves a second order into the pending list. Its price on the screen shows that the list has
    // been read again since both changes.
    world.run("UPDATE Orders SET ORDER_TYPE='eCommerce Sale Pending' WHERE ORDER_NUMBER='demo-order-4'");
    celia.wait_until([&] { return celia.sees("$192"); }, "the news");
    choose(celia, "Eva Montes");
    celia.lose_answers("TRIP_TYPE");
    celia.touch("Delivery driver");
    celia.wait_for("Network Error");
    celia.touch("Try again");
    celia.wait_for("Bruno Salas");
    celia.pass(2);
    celia.picture("delivery_driver");
    // Both codes of the delivery, the plate and the phone number of the driver.
    for (const char* text : {"340001", "340002", "M1B-202", "+52 984 100 0004"})
        EXPECT_TRUE(celia.sees(text)) << text;
    celia.key("back");
    celia.wait_for_screen(screens::store_orders);

    // The passenger of this ride is Celia herself, so its cancellation by the customer is told to
    // her as her own.
    world.run(
        "INSERT INTO Orders (KIND, ORDER_TYPE, PASSENGER_ID, DRIVER_ID, VEHICLE_ID, ORDER_ID_FOR_BUSINESS) "
        "SELECT 'TRIP', 'Ride Cancelled by Customer', 3, 4, 2, ID FROM Orders WHERE "
        "ORDER_NUMBER='demo-order-4'");
    choose(celia, "Eva Montes");
    celia.touch("Delivery driver");
    celia.wait_for("You have cancelled this delivery.");
    celia.key("back");

    choose(celia, "Eva Montes");
    // The ride is added after the options were opened. It is newer than the cancelled one and has
    // no driver yet, so the earlier cancellation must no longer be shown.
    world.run(
        "INSERT INTO Orders (KIND, ORDER_TYPE, PASSENGER_ID, ORDER_ID_FOR_BUSINESS) "
        "SELECT 'TRIP', 'Ride Pending', 3, ID FROM Orders WHERE ORDER_NUMBER='demo-order-4'");
    celia.touch("Delivery driver");
    celia.wait_for("This order has no driver");
    celia.touch("OK");
    celia.wait_for_screen(screens::store_orders);
}

TEST_F(OwnOrders, TellWhetherTheyArePaidAndFetched) {
    // DELIVERY_TYPE 1 is an order that the customer fetches. It gets an address all the same, so
    // that a screen that shows it by mistake gives itself away.
    world.run("UPDATE Orders SET DELIVERY_TYPE=1, ADR2='Calle Secreta 7' WHERE ORDER_NUMBER='demo-order-1'");
    celia.open_screen(screens::order_counters);
    celia.touch("img_order_system_option1");
    celia.wait_for("Pick-up Order");
    EXPECT_TRUE(celia.sees("Not paid"));
    choose(celia, "Eva Montes");
    EXPECT_FALSE(celia.sees("Destination on the Map"));
    Phone eva(world);
    eva.sign_in("eva@demo.test");
    eva.open_screen(screens::active_orders);
    eva.touch("$167");
    // Changed in the database while Eva has the order open, so her screen has to follow by itself.
    // That it is fetched says nothing about the payment, which comes in a separate step.
    world.run("UPDATE Orders SET ORDER_TYPE='eCommerce Sale' WHERE ORDER_NUMBER='demo-order-1'");
    eva.wait_for("Picked up");
    EXPECT_TRUE(eva.sees("Cash · Not paid"));
    world.run("UPDATE Orders SET PAID='T' WHERE ORDER_NUMBER='demo-order-1'");
    eva.wait_for("Cash · Paid");
    celia.open_screen(screens::order_counters);
    celia.touch("img_order_system_option5");
    celia.wait_for("Paid");

    // As both see it among their movements
    for (Phone* phone : {&celia, &eva}) {
        phone->open_screen(screens::movements);
        phone->touch("All transactions and cash, last 30 days");
        phone->wait_for("$167");
        phone->touch("$167");
        phone->wait_for("Picked up");
        phone->picture(phone == &eva ? "picked_up_customer" : "picked_up_seller");
        EXPECT_TRUE(phone->sees("Cash · Paid"));
        EXPECT_FALSE(phone->sees("Calle Secreta 7"));
        // The share of the platform is for the seller's eyes: it must be there for Celia and
        // missing for Eva.
        EXPECT_EQ(phone->sees("For the platform"), phone == &celia);
    }
}

TEST_F(OwnOrders, AreWhereTheirOwnerGoesBackToBeforeTheFirstNewsOfADriver) {
    celia.open_screen(screens::order_counters);
    celia.touch("img_order_system_option3");
    choose(celia, "Eva Montes");
    celia.touch("Request a Driver");
    ask_for(celia, "Sedan");
    // Holds back the details of the ride, so that the driver is known to be coming while the first
    // news of him is still incomplete. Back must lead to the store's orders even then.
    celia.hold_answers("IS_OWN_FEE");
    world.run(
        "UPDATE Orders SET ORDER_TYPE='Ride in Progress', DRIVER_ID=2, VEHICLE_ID=1 "
        "WHERE ORDER_TYPE='Ride Pending'");
    celia.wait_for("Your driver is on the way");
    celia.key("back");
    EXPECT_EQ(celia.screen(), screens::store_orders);
}

// She goes on with the next order before the answer for the first one comes.
TEST_F(OwnOrders, AreToldToTheDriversEachByItself) {
    const std::string request = "INSERT INTO Orders";
    // The far date keeps the position of the vehicle from growing old during the test, so its
    // driver counts as present without a phone of his own.
    world.run(
        "UPDATE Orders SET ORDER_TYPE='eCommerce Delivery Pending' WHERE ORDER_NUMBER='demo-order-1';"
        "UPDATE Vehicles SET CURRENT_STATE='T', POSITION_AT='2099-01-01' WHERE ID=1");
    // Neither request is answered until both are sent. Whatever a message needs must therefore be
    // kept for its own order and not read from the screen when the answer comes.
    celia.hold_answers(request);
    for (const char* price : {"$167", "$145"}) {
        celia.open_screen(screens::order_counters);
        celia.touch("img_order_system_option3");
        choose(celia, price);
        celia.touch("Request a Driver");
        celia.wait_for_screen(screens::choose_vehicle);
        celia.touch("Sedan");
        celia.touch("Proceed");
        celia.wait_for_screen(screens::send_request);
        celia.touch("Confirm");
    }
    celia.let_answers(request);
    celia.wait_until([&] { return told("Estimado conductor", "529841000002") == "2"; }, "both messages");
}

// Two phones have the same order before them.
TEST_F(OwnOrders, AreToldOnceByTwoPhonesThatDoTheSame) {
    Phone second(world);
    second.sign_in("celia@demo.test");
    second.open_screen(screens::store_orders);
    // Both open the order before either one rejects it, so the second acts on a state that has
    // passed. It ends on the same empty list, and the message is not sent again.
    for (Phone* phone : {&celia, &second}) choose(*phone, "Eva Montes");
    for (Phone* phone : {&celia, &second}) {
        phone->touch("Reject Order");
        phone->wait_for("There are no orders in this state.");
        phone->pass(2);
    }
    EXPECT_EQ(told("ha sido rechazado"), "1");
}

TEST_F(OwnOrders, ChangeOnlyAsTheyShow) {
    choose(celia, "Eva Montes");
    // The order moves on behind the open options. The touch must then change nothing, as it was
    // meant for the order in its former state.
    world.run("UPDATE Orders SET ORDER_TYPE='" + in_progress + "' WHERE ORDER_NUMBER='demo-order-1'");
    celia.touch("Reject Order");
    celia.wait_for("This order has changed meanwhile.");
    EXPECT_EQ(order("ORDER_TYPE", "demo-order-1"), in_progress);
    EXPECT_EQ(told("ha sido rechazado"), "0");
    celia.wait_for("There are no orders in this state.");
}

// Celia has gone on to Lina's order before the server has let her change Eva's.
TEST_F(OwnOrders, AreNeverTakenForTheOneThatShowedBefore) {
    world.run(
        "INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, PASSENGER_ID, DRIVER_ID, BUSINESS_ID, "
        "PAYMENT_METHOD, AMOUNT_TOTAL_PAID) VALUES ('STORE', 'eCommerce Sale Pending', 'L', 10, 3, 1, "
        "'Cash', 80)");
    // The condition with the ID of Eva's order, which singles out the requests about it from those
    // about Lina's.
    const std::string question = "s.ID='" + order("ID", "demo-order-1") + "'";
    // Touches an option of Eva's order, leaves while the answer is held and opens Lina's order
    // before it arrives. A question or a "Try again" that came up now would seem to speak of
    // Lina's order. With `refusals` at 1 the late answer is a refusal.
    const auto touch_and_go_on = [&](const std::string& option, int refusals = 0) {
        choose(celia, "Eva Montes");
        world.let_in(Stranger::refusal, question, refusals);
        celia.hold_answers(question);
        celia.touch(option);
        celia.key("back");
        choose(celia, "Lina Duarte");
        celia.let_answers();
        celia.pass(2);
        EXPECT_FALSE(celia.sees("Yes")) << "which order would that be?";
        EXPECT_FALSE(celia.sees("Try again"));
        EXPECT_TRUE(celia.sees("$80"));
        celia.touch("Close Settings");
    };
    touch_and_go_on("Set as Paid\n(Cash Orders)");
    touch_and_go_on("Accept Order");
    touch_and_go_on("Accept Order", 1);
    // Both orders are read, since a late answer could have changed the one that was left as well
    // as the one on the screen.
    EXPECT_EQ(order("PAID||ORDER_TYPE", "demo-order-1"), "FeCommerce Sale Pending");
    EXPECT_EQ(order("PAID||ORDER_TYPE", "L"), "FeCommerce Sale Pending");
}

TEST_F(OwnOrders, TellWhatWasNotDoneAlsoToWhoHasGoneOn) {
    const std::string cash = "UPDATE Orders SET PAID='T'";
    choose(celia, "Eva Montes");
    celia.touch("Set as Paid\n(Cash Orders)");
    celia.wait_for("Yes");
    // The payment is refused and the answer comes when Celia is on another page. Unlike a mere
    // question, a change that she has confirmed and that failed must be told wherever she is.
    world.let_in(Stranger::refusal, cash);
    celia.hold_answers(cash);
    celia.touch("Yes");
    celia.pass(1);
    celia.open_screen(screens::home);
    celia.touch("Comida");
    celia.let_answers();
    celia.wait_for("Try again");
    celia.touch("Try again");
    celia.wait_until([&] { return order("PAID", "demo-order-1") == "T"; }, "the payment");
    celia.pass(1);
    // The second attempt succeeds without taking her away from the page on which she was asked.
    EXPECT_EQ(celia.text("label_page_title"), "Comida");

    world.run(
        "INSERT INTO Orders (KIND, ORDER_TYPE, PASSENGER_ID, DRIVER_ID, VEHICLE_ID, ORDER_ID_FOR_BUSINESS) "
        "SELECT 'TRIP', 'Ride in Progress', 3, 2, 1, ID FROM Orders WHERE ORDER_NUMBER='demo-order-1'");
    celia.open_screen(screens::store_orders);
    choose(celia, "Eva Montes");
    // The same for a rejection that the server turns down because of the ride: she learns of it at
    // home.
    celia.hold_answers(move);
    celia.touch("Reject Order");
    celia.pass(1);
    celia.open_screen(screens::home);
    celia.let_answers();
    celia.wait_for("The order is already in work.");
}

// Eva waits for her order, whoever has the store's phone in hand.
TEST_F(OwnOrders, AreToldToTheirCustomerThoughTheirOwnerSignsOff) {
    choose(celia, "Eva Montes");
    celia.hold_answers(move);
    celia.touch("Accept Order");
    celia.pass(1);
    // She signs off while the answer is under way. The order is accepted by then, so the message
    // to Eva must go out without her.
    celia.open_screen("990p");
    celia.touch("sign off");
    celia.let_answers();
    celia.wait_until([&] { return told("ha sido aceptada") == "1"; }, "the message");
}

TEST_F(OwnOrders, StandOnPagesOfSeven) {
    // Inserts "Calle 1" to "Calle 15" in rising order. As the list puts the newest first, 15 to 9
    // fill the first page, 8 to 2 the second, and 1 stands alone on the third.
    world.run(
        "DELETE FROM Orders WHERE ORDER_TYPE='eCommerce Sale Pending';"
        "WITH RECURSIVE n(X) AS (SELECT 1 UNION ALL SELECT X+1 FROM n WHERE X<15) "
        "INSERT INTO Orders (KIND, ORDER_TYPE, PASSENGER_ID, DRIVER_ID, BUSINESS_ID, PAYMENT_METHOD, ADR2) "
        "SELECT 'STORE', 'eCommerce Sale Pending', 10, 3, 1, 'Cash', 'Calle '||X FROM n");
    // `last` is any text that must be on the page beside the first one. For the empty page it is
    // the button "Next".
    const auto expect_page = [&](const std::string& range, const std::string& first,
                                 const std::string& last) {
        celia.wait_for(first);
        EXPECT_EQ(celia.text("label_rango"), range);
        EXPECT_TRUE(celia.sees(last));
    };
    expect_page("1-7", "Calle 15", "Calle 9");
    celia.picture("handling_list");
    // On the first page "Previous" changes nothing.
    celia.touch("Previous");
    expect_page("1-7", "Calle 15", "Calle 9");
    celia.touch("Next");
    expect_page("8-14", "Calle 8", "Calle 2");
    EXPECT_FALSE(celia.sees("Calle 15"));
    celia.touch("img_primero");
    expect_page("1-7", "Calle 15", "Calle 9");
    celia.touch("img_ultimo");
    // The range gives the places of the page, not the number of its orders: 15-21 holds a single
    // one. "Next" even leads one page further, where a notice stands in place of the list.
    expect_page("15-21", "Calle 1", "Calle 1");
    celia.touch("Next");
    expect_page("22-28", "There are no more orders.", "Next");
    celia.touch("Previous");
    expect_page("15-21", "Calle 1", "Calle 1");

    celia.touch("Calle 1");
    celia.wait_for("Close Settings");
    EXPECT_FALSE(celia.shows("label_rango"));
    celia.touch("Close Settings");
    // The order was opened from the third page, but closing it leads to the first.
    expect_page("1-7", "Calle 15", "Calle 9");
    celia.cut_network(true);
    celia.touch("Next");
    celia.wait_for("We can't reach our server right now.");
    celia.cut_network(false);
    // The retry must fetch the page that was asked for, not the one that was showing when the
    // network failed.
    celia.touch("Try again");
    expect_page("8-14", "Calle 8", "Calle 2");
}

}  // namespace
