// A trip that is cancelled, on the phones of both: each of them reads what it has cost, and why.
#include <gtest/gtest.h>

#include "tests/agreed_trip.h"

using namespace tests;

namespace {

const std::string by_driver = "The Order has been cancelled by the driver",
                  by_passenger = "The Order has been cancelled by the passenger",
                  by_oneself = "The trip has been cancelled.";

// Both phones belong to one world with one agreed trip. The text handed to the base names driver
// and vehicle as SQL assignments; set and make_trip, which the tests use to change or add trips,
// are inherited.
class CancelledTrip : public AgreedTrip {
  protected:
    CancelledTrip() : AgreedTrip("DRIVER_ID=2, VEHICLE_ID=1") {}

    static void follow(Phone& passenger, const std::string& destination = "Calle Laurel 291") {
        passenger.touch("Ride");
        passenger.wait_for(destination);
        passenger.touch(destination);
        passenger.wait_for_screen(screens::driver_coming);
        passenger.pass(2);
    }
    static void take_up_job(Phone& driver, bool waits) {
        // At 20.6477 he stands at the pickup and can start the trip; 20.652 is 0.0043 degrees,
        // some 480 m, further north.
        driver.stand_at(waits ? 20.6477 : 20.652, -87.0831);
        driver.open_screen(screens::driver_console);
        driver.wait_for("Ana Rivero");
        if (waits) driver.wait_for("Start Trip");
    }
    static void cancel(Phone& phone, const std::string& control) {
        phone.touch(control);
        phone.touch("Yes");
    }
    // On two phones that both watch it.
    void expect_told(Phone& phone, const std::string& news, const std::vector<std::string>& cost) {
        // Waits for the last line of cost and then looks for the rest without waiting, so all of
        // it has to appear together. An empty cost isn't allowed, because back needs an element.
        phone.wait_for(cost.back());
        EXPECT_TRUE(phone.sees(news));
        for (const std::string& line : cost) EXPECT_TRUE(phone.sees(line)) << line;
    }
    std::string booked() {
        // Lists the fees by user, in whole units: -1000 and 930 cents for users 1 and 2 become "1
        // -10.0, 2 9.3". Without a fee the text is empty.
        return world.value(
            "SELECT group_concat(USER_ID||' '||(CENTS/100.0), ', ') FROM (SELECT m.* FROM Movements m JOIN "
            "Orders o ON o.ID=ORDER_ID WHERE KIND='FEE' ORDER BY USER_ID)");
    }

    Phone ana{world}, dario{world, {.location = "20.652,-87.080"}};
};

// One way to end the trip: where the driver stands, who cancels, how soon he is due, then what
// each of the two reads and what is booked. The last line of either list is the one waited for.
struct Ending {
    std::string name;
    bool driver_waits, driver_cancels;
    int seconds_to_arrival;
    std::vector<std::string> to_passenger, to_driver;
    std::string booked;
};

class EndedTrip : public CancelledTrip, public testing::WithParamInterface<Ending> {};

TEST_P(EndedTrip, TellsBothWhatItCostAndWhy) {
    const Ending& ending = GetParam();
    set("DRIVER_ARRIVES_AT=datetime(UTC(),'" + std::to_string(ending.seconds_to_arrival) + " seconds')");
    ana.sign_in("ana@demo.test");
    dario.sign_in("dario@demo.test");
    take_up_job(dario, ending.driver_waits);
    follow(ana);
    ending.driver_cancels ? cancel(dario, "img_cancel_trip2") : cancel(ana, "img_cancel_trip");
    expect_told(ana, ending.driver_cancels ? by_driver : by_oneself, ending.to_passenger);
    expect_told(dario, ending.driver_cancels ? by_oneself : by_passenger, ending.to_driver);
    EXPECT_EQ(ana.screen(), screens::home);
    EXPECT_EQ(booked(), ending.booked);
    for (auto [phone, name] : {std::pair(&ana, "passenger"), std::pair(&dario, "driver")}) {
        phone->picture("cancelled_" + ending.name + "_" + name);
        if (phone->shows("img__news")) phone->touch("img__close_news");
        phone->pass(90);
        EXPECT_FALSE(phone->sees("cancelled")) << "once";
    }
}

// The fee is $10, a tenth of the $100 fare. Paid by the passenger, it reaches the driver less
// $0.70; a driver who gives up pays it himself and nobody receives it. When the passenger cancels,
// just the time to arrival differs: free with 400 seconds left, charged with 60.
INSTANTIATE_TEST_SUITE_P(
    Endings, EndedTrip,
    testing::Values(
        Ending{"waited_for",
               true,
               true,
               300,
               {"The driver was waiting for you at the pickup.", "Taken from your wallet: $10"},
               {"You were waiting for the passenger.", "Paid by the passenger: $10",
                "Added to your wallet: $9.3"},
               "1 -10.0, 2 9.3"},
        Ending{"given_up",
               false,
               true,
               300,
               {"You were not charged."},
               {"You had already accepted this trip.", "Taken from your wallet: $10"},
               "2 -10.0"},
        Ending{"in_time", false, false, 400, {"You were not charged."}, {"You were not charged."}, ""},
        Ending{"too_late",
               false,
               false,
               60,
               {"It was too late to cancel for free.", "Taken from your wallet: $10"},
               {"It was too late to cancel for free.", "Paid by the passenger: $10",
                "Added to your wallet: $9.3"},
               "1 -10.0, 2 9.3"}),
    [](const auto& info) { return info.param.name; });

// He has passed the pickup, and his counter runs.
TEST_F(CancelledTrip, CostsNobodyAWaitThatWasNone) {
    ana.sign_in("ana@demo.test");
    dario.sign_in("dario@demo.test");
    take_up_job(dario, true);
    // The dialog opens while he waits at the pickup and promises a free cancellation. Then he
    // drives off, so the first Yes must not cancel on terms that no longer hold: it shows the fee,
    // and the second Yes agrees to it.
    dario.touch("img_cancel_trip2");
    EXPECT_TRUE(dario.sees("You can cancel this trip without any cancellation fee."));
    dario.stand_at(20.6534, -87.0831);  // 640 m further on
    dario.touch("Yes");
    EXPECT_TRUE(dario.sees("You will be charged 10% of the fare for this trip.")) << "before he agrees";
    dario.pass(6);
    follow(ana);
    ana.wait_for("Please wait at the pickup location");
    dario.touch("Yes");
    expect_told(dario, by_oneself, {"Taken from your wallet: $10"});
    expect_told(ana, by_driver, {"You were not charged."});
    EXPECT_EQ(booked(), "2 -10.0");
}

// She has not read yet what the last one has cost, and the next driver comes.
TEST_F(CancelledTrip, CoversNothingOfTheNextOne) {
    const std::string cost = "Taken from your wallet: $10", next = "Avenida 30 Norte 12";
    ana.sign_in("ana@demo.test");
    dario.sign_in("dario@demo.test");
    take_up_job(dario, true);
    cancel(dario, "img_cancel_trip2");
    ana.wait_for(cost);
    dario.wait_for("Paid by the passenger: $10");
    set("TEMPORARY_TRANSACTION_CODE='LAST'");
    // The old order has got a code of its own, so that the new one can be told apart from it while
    // its message still stands.
    make_trip();
    set("TEMPORARY_TRANSACTION_CODE='NEXT', ADR1='Calle Corta 5', ADR2='" + next + "'");
    follow(ana, next);
    // Touches something that belongs to the next trip while the old message is shown. The message
    // has to be still there afterwards: the finger reached the trip and not the message.
    const auto expect_free = [](Phone& phone, const std::string& text, const std::string& news) {
        phone.pass(1);
        phone.touch(text);
        phone.pass(1);
        EXPECT_TRUE(phone.sees(news)) << "the finger was on " << text;
    };
    for (const char* who : {"Dario Lomas", "UVA-101-A"}) expect_free(ana, who, cost);
    ana.picture("cancelled_beside_next_passenger");
    dario.open_screen(screens::driver_console);
    dario.wait_for("Calle Corta 5");
    expect_free(dario, "Calle Corta 5", "Paid by the passenger: $10");
    dario.picture("cancelled_beside_next_driver");
}

// Otherwise he could still collect it.
TEST_F(CancelledTrip, AsksForNoCash) {
    set("PAYMENT_METHOD='Credit Card', CREDIT_CARD='Visa|4242'");
    ana.sign_in("ana@demo.test");
    follow(ana);
    set("PAYMENT_METHOD='Cash', CREDIT_CARD='Cash|'");
    // Cash replaces the refused card, so the amount to hand over is shown. Once the trip is
    // cancelled, that amount has to go.
    ana.wait_for("The card was refused.");
    EXPECT_TRUE(ana.sees("Total: $100"));
    ana.picture("cancelled_refused_card");
    set("ORDER_TYPE='Ride Cancelled by Driver'");
    ana.wait_for(by_driver);
    EXPECT_FALSE(ana.sees("Total: $100"));
}

// One that she pays before it starts, with a card.
TEST_F(CancelledTrip, TellsWhereAPaymentIs) {
    set("PAYMENT_METHOD='Credit Card', CREDIT_CARD='Visa|4242', PAID='T'");
    ana.sign_in("ana@demo.test");
    dario.sign_in("dario@demo.test");
    take_up_job(dario, false);
    follow(ana);
    cancel(dario, "img_cancel_trip2");
    expect_told(ana, by_driver, {"Returned to your wallet: $100"});
}

TEST_F(CancelledTrip, IsToldOnceThoughTheFirstAnswerGetsLost) {
    ana.sign_in("ana@demo.test");
    dario.sign_in("dario@demo.test");
    take_up_job(dario, false);
    follow(ana);
    cancel(dario, "img_cancel_trip2");
    // Set after the cancellation and before Ana's phone has shown it, so the answer that gets lost
    // is the first to bring the news. A later one has to repeat it.
    ana.lose_answers("IS_OWN_FEE", 1);
    ana.wait_for(by_driver);
    ana.wait_until([&] { return !ana.sees(by_driver); }, "the end of the message");
    // Looks often, since a message that came twice could be gone again within one long wait.
    for (int i = 0; i < 30; ++i) {
        ana.pass(2);
        ASSERT_FALSE(ana.sees(by_driver));
    }
}

TEST_F(CancelledTrip, IsToldOnEveryPhoneOnceWhateverItDoes) {
    Phone other(world), away(world);
    set("PASSENGER_ID=5");  // two of her phones know nothing of the ride that she asks for on the third
    for (Phone* phone : {&ana, &other, &away}) phone->sign_in("ana@demo.test");
    set("PASSENGER_ID=1");
    // Three phones share Ana's login: one follows the ride, one stays on, one is shut and started
    // again. The folder is noted because it is what a restarted phone keeps.
    const std::string folder = away.folder();
    dario.sign_in("dario@demo.test");
    take_up_job(dario, true);
    follow(ana);
    ana.touch("Wallet");  // and does something else
    ana.wait_for_screen(screens::wallet);
    cancel(dario, "img_cancel_trip2");
    expect_told(dario, by_oneself, {"Paid by the passenger: $10"});

    const std::string cost = "Taken from your wallet: $10";
    ana.wait_for(cost);
    EXPECT_EQ(ana.screen(), screens::wallet);
    other.wait_for(cost);
    EXPECT_TRUE(other.sees("Calle Laurel 291")) << "which of her rides that was";
    other.picture("cancelled_other_phone");
    for (int start : {1, 2}) {
        SCOPED_TRACE(start);
        { const Phone ended = std::move(away); }  // before she has read it
        // The old phone ends in the block above. A plain assignment would build the new one first,
        // and two would have the same folder open. Unread news has to return after both starts.
        away = Phone(world, {.folder = folder});
        away.wait_for(cost);
        EXPECT_TRUE(away.sees(by_driver));
    }
    for (Phone* phone : {&ana, &other, &away}) {
        phone->read_news(by_driver);
        phone->pass(90);
        EXPECT_FALSE(phone->sees(cost));
    }
    { const Phone ended = std::move(away); }
    away = Phone(world, {.folder = folder});
    away.wait_for_screen(screens::home);
    away.pass(60);
    EXPECT_FALSE(away.sees(cost)) << "nor after a restart";
    // This phone starts without the folder of another, so that the news was heard must be known
    // outside the phone that showed it.
    Phone bought_today(world);
    bought_today.sign_in("ana@demo.test");
    bought_today.pass(60);
    EXPECT_FALSE(bought_today.sees(cost)) << "she has heard it before";
}

TEST_F(CancelledTrip, IsToldAlsoOfTheFirstOfTwoRides) {
    const std::string first = "Avenida 30 Norte 12";
    set("TEMPORARY_TRANSACTION_CODE='FIRST', ADR2='" + first + "'");
    ana.sign_in("ana@demo.test");
    follow(ana, first);
    driver = "DRIVER_ID=7, VEHICLE_ID=4";
    make_trip();
    ana.touch("img_back_to_main_menu");
    follow(ana);
    // Names the first order by its code, as the ride now on her screen is the second one. The news
    // has to say which ride ended and leave that screen alone.
    world.run(
        "UPDATE Orders SET ORDER_TYPE='Ride Cancelled by Driver' WHERE TEMPORARY_TRANSACTION_CODE='FIRST'");
    ana.wait_until([&] { return ana.sees(by_driver); }, "the news");
    EXPECT_TRUE(ana.sees(first));
    EXPECT_EQ(ana.screen(), screens::driver_coming);
}

TEST_F(CancelledTrip, IsToldInTheNameOfTheStoreThatSendsIt) {
    set("PASSENGER_ID=3, ORDER_ID_FOR_BUSINESS=(SELECT ID FROM Orders WHERE ORDER_NUMBER='demo-order-3'), "
        "DRIVER_ARRIVES_AT=datetime(UTC(),'60 seconds')");
    // The phone called other is a second one of the same driver, without the console open: going
    // to the background and back must bring it the news too.
    Phone celia(world), other(world, {.location = "20.652,-87.080"});
    other.sign_in("dario@demo.test");
    dario.sign_in("dario@demo.test");
    dario.open_screen(screens::driver_console);
    dario.wait_for("Business Pickup from");
    celia.sign_in("celia@demo.test");
    follow(celia);
    cancel(celia, "img_cancel_trip");
    other.go_to_background(true);
    other.go_to_background(false);
    for (Phone* phone : {&dario, &other}) {
        // With 60 seconds to arrival it is too late to cancel for free, so the store pays; the
        // words speak of a store because the trip carries one of its orders.
        expect_told(*phone, "The store has cancelled this delivery.", {"Paid by the store: $10"});
        phone->picture("cancelled_by_store");
    }
}

// Another phone of the store's owner has found another driver for the order.
TEST_F(CancelledTrip, IsNoNewsOnceAnotherDriverBringsTheOrder) {
    const std::string by_its_driver = "The driver has cancelled this delivery.";
    world.run("UPDATE Orders SET ORDER_TYPE='eCommerce Delivery Pending' WHERE ORDER_NUMBER='demo-order-3'");
    Phone celia(world);
    celia.sign_in("celia@demo.test");
    // The same cancellation twice: first the order still waits for a driver and the owner has to
    // know, then it is on its way again and the news would mislead her.
    for (const bool is_brought : {false, true}) {
        SCOPED_TRACE(is_brought);
        const std::string code = is_brought ? "B" : "A";
        // She is away while the rows change, so her phone doesn't show a state in between.
        celia.go_to_background(true);
        set("PASSENGER_ID=3, ORDER_ID_FOR_BUSINESS=(SELECT ID FROM Orders WHERE "
            "ORDER_NUMBER='demo-order-3')");
        set("ORDER_TYPE='Ride Cancelled by Driver'");
        set("TEMPORARY_TRANSACTION_CODE='" + code + "'");
        if (is_brought)
            world.run(
                "UPDATE Orders SET ORDER_TYPE='eCommerce Delivery in Progress' WHERE "
                "ORDER_NUMBER='demo-order-3'");
        celia.go_to_background(false);
        celia.pass(5);
        EXPECT_EQ(celia.sees(by_its_driver), !is_brought);
        celia.picture("cancelled_delivery_" + code);
        // Read now, or it could still be on the screen in the second round, where its absence is
        // expected.
        if (!is_brought) celia.read_news(by_its_driver);
        make_trip();
    }
}

}  // namespace
