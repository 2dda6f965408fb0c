// Somebody who has several trips under way, in one seat or in two: each of them is told as if it were alone.
#include <gtest/gtest.h>

#include "tests/phone.h"

using namespace tests;

namespace {

const std::string arrived = "The driver has arrived and is waiting for you.",
                  cancelled = "The Order has been cancelled by the driver",
                  taken = "Taken from your wallet: $10";

const std::string started = "TRIP_STARTED_BY_DRIVER='T', TRIP_STARTED_BY_PASSENGER='T'";

// Orders are written straight into the database, and the phones have to find out by themselves.
// GoogleTest builds a new fixture for each test, so nothing passes from one to the next. ask()
// makes the row that accept(), comes() and pay_by_card() change, found by its code.
class SeveralTrips : public testing::Test {
  protected:
    // Of `passenger`, from Avenida 28 Norte to `destination`. It looks for a driver.
    void ask(const std::string& code, int passenger, const std::string& destination) {
        // Code and destination go into the SQL as they are, so an apostrophe would end the text
        // early. The pick-up is the same for all orders made here, which is why the tests tell
        // them apart by destination or driver. As texts the two codes keep their digits, such as
        // the leading zero of 012345.
        world.run(
            "INSERT INTO Orders (KIND, ORDER_TYPE, PASSENGER_ID, TEMPORARY_TRANSACTION_CODE, VEHICLE_TYPE, "
            "PAYMENT_METHOD, CREDIT_CARD, ADR1, LAT1, LON1, ADR2, LAT2, LON2, AMOUNT_TOTAL_PAID, "
            "REQUEST_PRICE, AMOUNT_PASSENGER_PLATFORM_USAGE_FEE, AMOUNT_PROVIDER_PLATFORM_USAGE_FEE, OTP, "
            "OTP2) VALUES ('TRIP', 'Ride Pending', " +
            std::to_string(passenger) + ", '" + code +
            "', 'Sedan', 'Cash', 'Cash|', 'Avenida 28 Norte 239', '20.6476', '-87.083', '" + destination +
            "', '20.6455', '-87.0795', 100, 100, 5, 2, '012345', '678901')");
    }
    // A code that fits no order changes nothing and raises no error, and a code used twice changes
    // both rows, so each order of a test needs its own.
    void set(const std::string& code, const std::string& columns) {
        world.run("UPDATE Orders SET " + columns + " WHERE TEMPORARY_TRANSACTION_CODE='" + code + "'");
    }
    // Driver and car are passed as one text, so another pair replaces both: 7 and 4 are Hugo in
    // UVA-404-D, 2 and 1 Dario in UVA-101-A, 5 and 3 Eva.
    void accept(const std::string& code, const std::string& driven_by = "DRIVER_ID=7, VEHICLE_ID=4") {
        set(code, "ORDER_TYPE='Ride in Progress', " + driven_by);
    }
    // An arrival without the driver's phone: ten minutes to wait, and the car about 15 m from the
    // pick-up, 0.0001 degrees north and west of it. The car is found through the order, so
    // accept() has to come first.
    void comes(const std::string& code) {
        set(code, "DRIVER_WAITS_UNTIL=datetime(UTC(),'10 minutes')");
        world.run(
            "UPDATE Vehicles SET CURRENT_LAT='20.6477', CURRENT_LON='-87.0831' WHERE ID="
            "(SELECT VEHICLE_ID FROM Orders WHERE TEMPORARY_TRANSACTION_CODE='" +
            code + "')");
    }
    void pay_by_card(const std::string& code) {
        // For the whole world, not just this order. Whether a card is then charged depends on
        // BLOCKED in Gateway_Customers, which the tests switch.
        world.run("UPDATE Settings SET PAYMENTS_DEMO='F'");
        set(code,
            "PAYMENT_METHOD='Credit Card', CREDIT_CARD='Visa|4242', ORDER_NUMBER='J1', PLAN_NAME='Conductor "
            "15%', CUSTOMER_TOKEN='a11ce000000000000000000000000001', "
            "CARD_TOKEN='c0ffee00000000000000000000000001'");
    }
    // With Dario and with Hugo.
    void ride_beside_package() {
        ask("ride", 1, "Calle Laurel 291");
        accept("ride", "DRIVER_ID=2, VEHICLE_ID=1");
        // Asked for second, the package is the newer one. A phone that simply took the latest
        // order would choose it over the ride.
        ask("package", 1, "Avenida 30 Norte 12");
        accept("package");
        set("package", "DELIVERY='T'");
    }
    // The passenger pays for it.
    static void wait_in_vain(Phone& dario) {
        // Needs an accepted order of Dario's, and his phone at the pick-up, where the callers put
        // it.
        dario.sign_in("dario@demo.test");
        dario.open_screen(screens::driver_console);
        dario.wait_for("Start Trip");
        dario.touch("img_cancel_trip2");
        dario.touch("Yes");
        dario.wait_for("The trip has been cancelled.");
    }
    static void start_again(Phone& phone, World& world) {
        // Copied, because its phone is destroyed next. The inner block ends before the new phone
        // opens the folder, so two are not at work in it together. The account lives on there,
        // while what was in memory is gone.
        const std::string folder = phone.folder();
        { const Phone ended = std::move(phone); }
        phone = Phone(world, {.folder = folder});
    }

    // Declared before the phones, since members are built in this order and destroyed in reverse:
    // the world has to outlive them.
    World world;
    Phone ana{world};
};

TEST_F(SeveralTrips, TellOfARideWhileItsPassengerLooksAtHerPizza) {
    ask("ride", 1, "Calle Laurel 291");
    accept("ride", "DRIVER_ID=2, VEHICLE_ID=1");
    ana.sign_in("ana@demo.test");
    const auto look_at_pizza = [&] {
        ana.open_screen(screens::active_orders);
        ana.touch("On its way");
        ana.wait_for_screen(screens::trip);
        ana.pass(3);
    };
    look_at_pizza();
    comes("ride");
    ana.read_news(arrived);
    // The arrival has been read. The new start makes the phone go on from its folder, and what
    // comes next must still be told.
    start_again(ana, world);
    ana.pass(3);
    look_at_pizza();
    // Three answers about the fee get lost in a row. The phone has to ask again until it can tell
    // the charge along with the cancellation.
    ana.lose_answers("IS_OWN_FEE", 3);
    Phone dario(world, {.location = "20.6477,-87.0831"});
    wait_in_vain(dario);
    ana.wait_for(taken);
    EXPECT_TRUE(ana.sees(cancelled));
    EXPECT_EQ(ana.screen(), screens::trip) << "her pizza is on its way";
    ana.picture("several_cancelled");
}

// Dario drives Ana and is himself a passenger of Hugo's. While he looks at his own ride, his phone
// must go on with the driver's work for the other one.
TEST_F(SeveralTrips, LeaveADriverToHisJobWhateverHeLooksAt) {
    ask("job", 1, "Calle Laurel 291");
    accept("job", "DRIVER_ID=2, VEHICLE_ID=1");
    ask("own", 2, "Avenida 30 Norte 12");
    accept("own");
    // About 580 m from Ana's door, so he has not arrived yet. stand_at() then brings him to within
    // 15 m or so.
    Phone dario(world, {.location = "20.652,-87.080"});
    dario.sign_in("dario@demo.test");
    dario.open_screen(screens::driver_console);
    dario.wait_for("Ana Rivero");
    const auto look_at_own_ride = [&] {
        dario.touch("Home");
        dario.touch("Ride");
        dario.touch("Avenida 30 Norte 12");
        dario.wait_for_screen(screens::driver_coming);
    };
    look_at_own_ride();
    dario.stand_at(20.6477, -87.0831);
    dario.pass(2);
    // Exactly one message to Ana, although his position may be reported more than once while he
    // stands there.
    EXPECT_EQ(
        world.value("SELECT COUNT(*) FROM Outbox WHERE TARGET='529841000001' AND BODY LIKE '%ha llegado%'"),
        "1");
    EXPECT_NE(world.value("SELECT DRIVER_WAITS_UNTIL FROM Orders WHERE TEMPORARY_TRANSACTION_CODE='job'"),
              "");
    EXPECT_EQ(dario.screen(), screens::driver_coming);
    comes("own");
    dario.wait_for(arrived);

    set("job", "ORDER_TYPE='Ride Cancelled by Customer'");
    dario.wait_for("The Order has been cancelled by the passenger");
    EXPECT_EQ(dario.screen(), screens::driver_coming) << "his own ride goes on";
    EXPECT_TRUE(dario.sees(arrived));
}

// A card takes its time. Meanwhile he looks at what somebody brings him.
TEST_F(SeveralTrips, LeadADriverToTheRatingOfTheOneThatWasPaid) {
    ask("job", 1, "Calle Laurel 291");
    accept("job", "DRIVER_ID=2, VEHICLE_ID=1");
    pay_by_card("job");
    set("job", "TRIP_STARTED_BY_DRIVER='T', TRIP_STARTED_BY_PASSENGER='T', TRIP_ENDED_BY_DRIVER='T'");
    ask("own", 2, "Avenida 30 Norte 12");
    accept("own");
    Phone dario(world);
    dario.sign_in("dario@demo.test");
    dario.open_screen(screens::driver_console);
    // He touches nothing to get here: the job has ended and is unpaid, so the console leads to the
    // charge.
    dario.wait_for_screen(screens::charge);
    // The news has to be there first, as it is his way out of the screen, and the answer has to be
    // held before he charges. Let go after he has left, it finds him at his own ride.
    const auto look_at_own_ride_while_it_is_charged = [&](const std::string& news) {
        dario.wait_for(news);
        dario.hold_answers("/Process_Card_Payment");
        dario.touch("Charge this Trip");
        dario.touch(news);
        dario.wait_until([&] { return dario.screen() != screens::charge; }, "his own ride");
        dario.let_answers();
    };
    world.run("UPDATE Gateway_Customers SET BLOCKED='T'");
    comes("own");
    look_at_own_ride_while_it_is_charged(arrived);
    dario.wait_for_screen(screens::charge);
    EXPECT_TRUE(dario.sees("Calle Laurel 291"));

    // Now the same charge succeeds. His own ride has to begin as well, because the arrival has
    // been read and he needs fresh news to leave by.
    world.run("UPDATE Gateway_Customers SET BLOCKED='F'");
    set("own", "TRIP_STARTED_BY_DRIVER='T', TRIP_STARTED_BY_PASSENGER='T'");
    look_at_own_ride_while_it_is_charged("Your trip has begun.");
    dario.wait_for_screen(screens::rating);
    EXPECT_TRUE(dario.sees("Calle Laurel 291"));
    EXPECT_FALSE(dario.sees("Avenida 30 Norte 12"));
}

TEST_F(SeveralTrips, TellADriverOfARefusedCardOnceHeIsBack) {
    ask("job", 1, "Calle Laurel 291");
    accept("job", "DRIVER_ID=2, VEHICLE_ID=1");
    pay_by_card("job");
    set("job", "TRIP_STARTED_BY_DRIVER='T', TRIP_STARTED_BY_PASSENGER='T'");
    world.run("UPDATE Gateway_Customers SET BLOCKED='T'");
    ask("own", 2, "Avenida 30 Norte 12");
    accept("own");
    Phone dario(world);
    // Held from before the sign-in, since no button is touched for this charge: the phone asks for
    // it by itself.
    dario.hold_answers("/Process_Card_Payment");
    dario.sign_in("dario@demo.test");
    dario.open_screen(screens::driver_console);
    dario.wait_for_screen(screens::trip);
    comes("own");
    dario.wait_for(arrived);
    dario.touch(arrived);
    dario.wait_for_screen(screens::driver_coming);
    dario.let_answers();
    dario.pass(3);
    EXPECT_FALSE(dario.sees("Switch to Wallet")) << "this is his own ride";
    dario.open_screen(screens::driver_console);
    dario.wait_for("Switch to Wallet");

    // A debit of the whole balance empties Ana's wallet. The switch to it must then fail like the
    // card, which leaves cash.
    world.run(
        "INSERT INTO Orders (KIND, ORDER_TYPE, PASSENGER_ID, AMOUNT_TOTAL_PAID, PAID) SELECT 'WALLET', "
        "'Wallet Admin Debit', 1, WALLET_BALANCE, 'T' FROM Wallets WHERE USER_ID=1");
    // Holds the answer to the switch, so that he is at his own ride when it comes. The next
    // question has to wait for the console, as the first one did.
    dario.hold_answers("PAYMENT_METHOD=");
    dario.touch("Switch to Wallet");
    dario.pass(2);
    EXPECT_FALSE(dario.sees("Switch to Cash")) << "once";
    dario.touch("Home");
    dario.touch("Ride");
    dario.touch("Avenida 30 Norte 12");
    dario.wait_for_screen(screens::driver_coming);
    dario.let_answers();
    dario.pass(2);
    dario.open_screen(screens::driver_console);
    dario.wait_for("Switch to Cash");
}

TEST_F(SeveralTrips, KeepTheProofOfADeliveryWhileItsDriverLooksAtAnother) {
    ask("job", 1, "Calle Laurel 291");
    accept("job", "DRIVER_ID=2, VEHICLE_ID=1");
    set("job", "DELIVERY='T', TRIP_STARTED_BY_DRIVER='T', TRIP_STARTED_BY_PASSENGER='T'");
    ask("own", 2, "Avenida 30 Norte 12");
    accept("own");
    Phone dario(world, {.location = "20.6455,-87.0795"});
    dario.sign_in("dario@demo.test");
    dario.open_screen(screens::driver_console);
    dario.wait_for("End Trip");
    dario.touch("End Trip");
    // The second code that ask() gives the order. The same field takes the description afterwards.
    dario.type("textfield_inputbox000_text", "678901");
    dario.touch("OK");
    dario.touch("Add Description");
    dario.type("textfield_inputbox000_text", "Given to a neighbour");
    dario.touch("Continue");
    // Leaves the delivery unfinished, with the code typed and the description written. Both have
    // to be there when he comes back, without typing them again.
    dario.key("back");
    set("own", "TRIP_STARTED_BY_DRIVER='T', TRIP_STARTED_BY_PASSENGER='T'");
    dario.wait_for("Your trip has begun.");
    dario.touch("Your trip has begun.");
    dario.wait_for("Hugo Rey");
    dario.open_screen(screens::driver_console);
    dario.wait_for("End Trip");
    dario.touch("End Trip");
    EXPECT_TRUE(dario.sees("Given to a neighbour"));
}

TEST_F(SeveralTrips, LeadNobodyAwayFromASearch) {
    ask("first", 1, "Calle Laurel 291");
    accept("first");
    ask("second", 1, "Avenida 30 Norte 12");
    ana.sign_in("ana@demo.test");
    ana.touch("Ride");
    ana.touch("Avenida 30 Norte 12");
    ana.wait_for_screen(screens::find_driver);
    set("first", "TRIP_STARTED_BY_DRIVER='T', TRIP_STARTED_BY_PASSENGER='T'");
    ana.wait_for("Your trip has begun.");
    ana.picture("several_search");
    ana.touch("Avenida 30 Norte 12");
    EXPECT_TRUE(ana.sees("Your trip has begun.")) << "the finger was on where she wants to go";
    EXPECT_EQ(ana.screen(), screens::find_driver);
    accept("second", "DRIVER_ID=5, VEHICLE_ID=3");
    ana.wait_for_screen(screens::driver_coming);
    EXPECT_TRUE(ana.sees("Eva Montes"));
    ana.touch("Home");
    set("second", "ORDER_TYPE='Ride Cancelled by Driver'");
    ana.read_news(cancelled);
    set("first", "TRIP_ENDED_BY_DRIVER='T'");
    ana.wait_for("Your trip has ended.");
}

// A search goes on by itself, and leads to the driver when he is found.
TEST_F(SeveralTrips, SearchADriverOnWhateverScreen) {
    ask("ride", 1, "Calle Laurel 291");
    ana.sign_in("ana@demo.test");
    ana.touch("Wallet");
    accept("ride");
    ana.wait_for_screen(screens::driver_coming);
    ana.touch("Home");

    ask("other", 1, "Avenida 30 Norte 12");
    // Gives the phone time to take up the second search before she looks at the first ride. The
    // driver found then comes as news.
    ana.pass(8);
    ana.touch("Ride");
    ana.touch("Calle Laurel 291");
    ana.wait_for_screen(screens::driver_coming);
    accept("other", "DRIVER_ID=5, VEHICLE_ID=3");
    ana.wait_for("Your driver is on the way");
    EXPECT_TRUE(ana.sees("Hugo Rey")) << "she looks at the first one";
    ana.touch("Your driver is on the way");
    ana.wait_for("Eva Montes");
}

// Both come to the same door. She goes on with her ride, and only hears of the package.
TEST_F(SeveralTrips, LeadToTheRideAndNotToThePackage) {
    ride_beside_package();
    ana.sign_in("ana@demo.test");
    ana.pass(3);
    set("package", started);
    ana.wait_for("Your delivery is on its way.");
    EXPECT_TRUE(ana.sees("Hugo Rey · UVA-404-D"));
    EXPECT_EQ(ana.screen(), screens::home);
    set("ride", started);
    ana.wait_for_screen(screens::trip);
    EXPECT_TRUE(ana.sees("UVA-101-A"));
}

// She rides home while a package of hers is on its way, from the same door. Its driver, plate and codes would
// lead her into the wrong car.
TEST_F(SeveralTrips, LeadBackToTheRideOfWhoSendsAPackageToo) {
    ride_beside_package();
    // A new start has to decide afresh which order to show. The text singles it out: the driver's
    // name or, at the charge, the price.
    const auto lands_in = [&](const std::string& driver, const std::string& screen) {
        start_again(ana, world);
        ana.wait_for_screen(screen);
        EXPECT_TRUE(ana.sees(driver));
    };
    ana.sign_in("ana@demo.test");
    lands_in("Dario Lomas", screens::driver_coming);
    set("package", started);
    lands_in("Dario Lomas", screens::driver_coming);
    set("ride", started);
    lands_in("Dario Lomas", screens::trip);

    ask("next", 1, "Calle Mar 12");  // for her mother, from the back seat
    accept("next", "DRIVER_ID=5, VEHICLE_ID=3");
    // A ride under way comes before a newer one. Once it has ended unpaid, the driver who is
    // coming goes first, then the charge of $100, and after that the package.
    lands_in("Dario Lomas", screens::trip);
    set("ride", "TRIP_ENDED_BY_DRIVER='T'");
    lands_in("Eva Montes", screens::driver_coming);
    set("next", "ORDER_TYPE='Ride Cancelled by Driver'");
    lands_in("$100", screens::charge);
    set("ride", "PAID='T'");
    lands_in("Hugo Rey", screens::trip);
}

// Who rates the ride, or goes on with the next one, isn't told again when the driver has charged it.
TEST_F(SeveralTrips, TellOfAnEndOnceAndLeadToIt) {
    for (const char* code : {"first", "second", "third"}) {
        ask(code, 1, "Calle Laurel 291");
        accept(code);
        set(code, "TRIP_STARTED_BY_DRIVER='T', TRIP_STARTED_BY_PASSENGER='T'");
    }
    ana.sign_in("ana@demo.test");
    ana.pass(5);
    // With 'T' the payment comes together with the end, with 'F' it follows while she rates the
    // ride, and must not be told as another end.
    const auto review = [&](const std::string& code, const std::string& paid_before) {
        set(code, "TRIP_ENDED_BY_DRIVER='T', PAID='" + paid_before + "'");
        ana.wait_for("Your trip has ended.");
        ana.pass(5);
        ana.touch("Your trip has ended.");
        ana.wait_for("Don't forget your belongings");
        ana.touch("OK");
        ana.touch("Review this Trip");
        ana.wait_for_screen(screens::rating);
    };
    review("first", "T");
    review("second", "F");
    set("second", "PAID='T'");
    ana.pass(6);
    EXPECT_FALSE(ana.shows("img__news"));
}

// What is over is no news there. But whoever waits for her is.
TEST_F(SeveralTrips, TellAPhoneThatIsNewToThemWhatCounts) {
    ask("first", 1, "Calle Laurel 291");
    accept("first", "DRIVER_ID=2, VEHICLE_ID=1");
    set("first", "ORDER_TYPE='Ride Cancelled by Customer'");
    ask("second", 1, "Avenida 30 Norte 12");
    accept("second", "DRIVER_ID=2, VEHICLE_ID=1");
    comes("second");
    ask("third", 1, "Calle Laurel 291");
    accept("third");
    comes("third");
    ana.send_login("ana@demo.test");
    ana.wait_for("Hugo Rey");
    ana.read_news(arrived);
    ana.pass(5);
    EXPECT_FALSE(ana.shows("img__news"));

    Phone dario(world, {.location = "20.652,-87.080"});
    dario.send_login("dario@demo.test");
    dario.wait_for("Ana Rivero");
    dario.pass(5);
    EXPECT_FALSE(dario.sees("The Order has been cancelled by the passenger")) << "that was another one";
}

TEST_F(SeveralTrips, TellOfEachThatIsLost) {
    ask("ride", 1, "Calle Laurel 291");
    accept("ride");
    ana.sign_in("ana@demo.test");
    // The phone has to know the ride before the row is deleted, or there would be nothing for it
    // to miss.
    ana.pass(5);
    world.run("DELETE FROM Orders WHERE TEMPORARY_TRANSACTION_CODE='ride'");  // by the staff
    ana.read_news(cancelled);
    world.run(
        "UPDATE Orders SET TRIP_STARTED_BY_DRIVER='F', ORDER_TYPE='Ride Cancelled by Driver' "
        "WHERE ORDER_NUMBER='demo-delivery'");
    ana.wait_for("Another driver will bring your order.");
}

// A store has many deliveries a day. What it was told of the first doesn't come back with the last.
TEST_F(SeveralTrips, TellOfACancellationOnceHoweverManyFollow) {
    ask("ride", 1, "Calle Laurel 291");
    accept("ride", "DRIVER_ID=2, VEHICLE_ID=1");
    ana.sign_in("ana@demo.test");
    Phone dario(world, {.location = "20.6477,-87.0831"});
    wait_in_vain(dario);
    ana.read_news(cancelled);
    // Eight rounds of ten make 80 finished orders, all newer than the cancelled ride: the
    // recursive query counts i from 1 to 10. However far back the ride lies, the phone must
    // remember that it has told of it.
    for (int i = 0; i < 8; ++i) {
        world.run(
            "WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i+1 FROM n WHERE i<10) "
            "INSERT INTO Orders (KIND, ORDER_TYPE, PASSENGER_ID, DRIVER_ID, VEHICLE_ID, PAID, "
            "TRIP_STARTED_BY_DRIVER, TRIP_ENDED_BY_DRIVER) SELECT 'TRIP', 'Ride', 1, 7, 4, 'T', 'T', 'T' "
            "FROM n");
        ana.pass(5);
    }
    ana.pass(15);
    EXPECT_FALSE(ana.shows("img__news")) << ana.text("label__news");
}

TEST_F(SeveralTrips, LeaveNoQuestionOpenWhereTheyLead) {
    ask("ride", 1, "Calle Laurel 291");
    accept("ride", "DRIVER_ID=2, VEHICLE_ID=1");
    ana.sign_in("ana@demo.test");
    ana.open_screen(screens::pay);
    ana.type("textfield_amount_to_recharge", "100");
    ana.touch("Recharge");
    comes("ride");
    ana.wait_for(arrived);
    EXPECT_TRUE(ana.sees("To top up $100, you will be charged $107. "));
    // Opening the news has to close the question, or she could agree to a charge of $107 on a
    // screen about her driver.
    ana.touch(arrived);
    ana.wait_for_screen(screens::driver_coming);
    EXPECT_FALSE(ana.sees("To top up $100"));
}

// She answers something about the ride that shows.
TEST_F(SeveralTrips, CoverNoQuestionWithTheirNews) {
    ask("shown", 1, "Avenida 30 Norte 12");
    accept("shown");
    ask("other", 1, "Calle Laurel 291");
    accept("other", "DRIVER_ID=2, VEHICLE_ID=1");
    ana.sign_in("ana@demo.test");
    ana.touch("Ride");
    ana.touch("Avenida 30 Norte 12");
    ana.wait_for("Hugo Rey");
    // Opens the question about the ride with Hugo. A touch on its button must not count as reading
    // the news of the other ride.
    ana.touch("img_cancel_trip");
    Phone dario(world, {.location = "20.6477,-87.0831"});
    wait_in_vain(dario);
    ana.wait_for(taken);
    ana.picture("several_question");
    ana.touch("Cancel Trip without fee");
    EXPECT_TRUE(ana.sees(taken)) << "the finger was on the question";
}

// It may be long, and stays until it is read.
TEST_F(SeveralTrips, MakeWayWithTheirNews) {
    ask("ride", 1, "Calle Laurel 291");
    accept("ride", "DRIVER_ID=2, VEHICLE_ID=1");
    ana.sign_in("ana@demo.test");
    Phone dario(world, {.location = "20.6477,-87.0831"});
    wait_in_vain(dario);
    ana.wait_for(taken);
    ana.open_screen(screens::change_password);
    ana.pass(1);
    ana.picture("several_typing");
    ana.touch("textfield_pwd_change1");
    ana.pass(1);
    EXPECT_EQ(ana.screen(), screens::change_password) << "the finger was on what she types";
    ask("other", 1, "Avenida 30 Norte 12");
    accept("other");
    comes("other");
    ana.read_news(arrived);  // which can't wait
    EXPECT_TRUE(ana.sees(taken));

    // Puts Dario offline, so that he has to choose a car before he is offered a ride.
    world.run("UPDATE Vehicles SET CURRENT_STATE='F'");
    dario.wait_for("You can go online");
    dario.touch("img_go_button");
    dario.wait_for("Select a Vehicle.");
    dario.touch("UVA-101-A");
    dario.wait_for("You are online");
    ask("next", 5, "Avenida 30 Norte 12");
    dario.wait_for("ACCEPT");
    dario.pass(0.5);
    dario.picture("several_offer");
    // News and offer are on the screen together; the touch is meant for the offer and must leave
    // the news unread.
    dario.touch("Cost: $100");
    dario.pass(0.5);
    EXPECT_EQ(dario.screen(), screens::driver_console) << "the finger was on the offer";
    EXPECT_TRUE(dario.shows("img__news"));
}

}  // namespace
