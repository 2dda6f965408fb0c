// After a trip: the driver charges it, the passenger looks through what it costs, and each rates the other.
#include <gtest/gtest.h>

#include "server/pictures.h"
#include "tests/phone.h"

using namespace tests;

namespace {

// Fees of 5 and 2 are part of each fare; the card's is 9.31.
struct Amounts {
    // The figures are text because they go into SQL as they stand. The total is the driver's share
    // plus the platform's, and the card's fee lies within the latter: 127.17 + 39.99 = 167.16, of
    // which 9.31 is the fee.
    std::string total, for_driver, for_platform, card_fee = "0";
};
// Without a card its fee drops out of the total and of the platform's share alike: 167.16 - 9.31 =
// 157.85 and 39.99 - 9.31 = 30.68. The driver's share is the same either way.
const Amounts by_card{"167.16", "127.17", "39.99", "9.31"}, without_card{"157.85", "127.17", "30.68"};

// Ana and her driver Dario at the end of a trip that nobody has paid yet.
class Charge : public testing::Test {
  protected:
    // Takes the order through its states in turn: pending, then in progress with Dario, then ended
    // by him and still unpaid. The number is stored first because set() and trip() find the order
    // by it. A test with several trips gives each its own number, and those two then reach just
    // the latest.
    void end_trip(const std::string& method, const Amounts& amounts, const std::string& number = "T1") {
        trip_number = number;
        const std::string card = method == "Credit Card" ? "Visa|1234" : method + "|";
        // The tokens come from a confirmed card, for cash and wallet trips too. If no card were
        // confirmed, the SELECT would yield no row and no order would be inserted.
        world.run(
            "INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, TEMPORARY_TRANSACTION_CODE, PASSENGER_ID, "
            "VEHICLE_TYPE, PAYMENT_METHOD, CREDIT_CARD, AMOUNT_TOTAL_PAID, AMOUNT_FOR_PROVIDER, "
            "AMOUNT_FOR_PLATFORM, CREDIT_CARD_FEE, AMOUNT_PASSENGER_PLATFORM_USAGE_FEE, "
            "AMOUNT_PROVIDER_PLATFORM_USAGE_FEE, PLAN_NAME, TOTAL_DISTANCE_TRIP, ADR1, LAT1, LON1, ADR2, "
            "LAT2, LON2, CUSTOMER_TOKEN, CARD_TOKEN) SELECT 'TRIP', 'Ride Pending', '" +
            number + "', '" + number + "', 1, 'Sedan', '" + method + "', '" + card + "', " + amounts.total +
            ", " + amounts.for_driver + ", " + amounts.for_platform + ", " + amounts.card_fee +
            ", 5, 2, 'Conductor 15%', 5340, '" + origin + "', '20.6476', '-87.083', '" + destination +
            "', '20.6455', '-87.0795', CUSTOMER_TOKEN, CARD_TOKEN FROM Gateway_Cards WHERE CONFIRMED='T' "
            "LIMIT 1");
        set("ORDER_TYPE='Ride in Progress', DRIVER_ID=2, VEHICLE_ID=1");
        set("TRIP_STARTED_BY_DRIVER='T', TRIP_STARTED_BY_PASSENGER='T', TRIP_ENDED_BY_DRIVER='T'");
    }
    void set(const std::string& columns) {
        world.run("UPDATE Orders SET " + columns + " WHERE ORDER_NUMBER='" + trip_number + "'");
    }
    // Takes an SQL expression, so one check can cover several columns: "PAID||DRIVER_STARS" gives
    // "T0" for a paid trip that the driver hasn't rated.
    std::string trip(const std::string& what) {
        return world.value("SELECT " + what + " FROM Orders WHERE ORDER_NUMBER='" + trip_number + "'");
    }
    // What the trip has moved, in cents: A is Ana, D is Dario; "w" is the wallet, "c" cash or a card.
    std::string moved() {
        // Each movement becomes two letters and its signed cents, so a cash fare of 157.85 reads
        // "Ac-15785 Dc15785 Dw-3068". The inner query sorts them, which keeps the order of booking
        // out of the comparison. Anyone but user 1 counts as D.
        return world.value(
            "SELECT group_concat(WHO||CENTS, ' ') FROM (SELECT CASE USER_ID WHEN 1 THEN 'A' ELSE 'D' END || "
            "CASE IN_WALLET WHEN 'T' THEN 'w' ELSE 'c' END AS WHO, CENTS FROM Movements WHERE ORDER_ID=" +
            trip("ID") + " ORDER BY WHO)");
    }
    // Tells what the gateway took, while moved() tells what was booked. The two can differ: a demo
    // payment books 16716 and leaves this empty.
    std::string charged_to_card() {
        return world.value("SELECT CENTS FROM Gateway_Charges WHERE CENTS>0 AND ORDER_NUMBER='" +
                           trip_number + "'");
    }
    // The console goes on to the charge screen by itself when it finds an ended, unpaid trip, so
    // end_trip() has to come first. A free trip would lead to the rating instead.
    void take_up_trip(Phone& driver) {
        driver.open_screen(screens::driver_console);
        driver.wait_for_screen(screens::charge);
    }

    World world;
    std::string trip_number, origin = "Avenida 28 Norte 239", destination = "Calle Laurel 291";
};

TEST_F(Charge, MovesTheMoneyOfEachWayToPay) {
    struct Case {
        std::string method;
        Amounts amounts;
        std::string before;  // what the staff does
        std::string moved, charged_to_card, tells;
    };
    const std::string no_demo = "UPDATE Settings SET PAYMENTS_DEMO='F'";
    const std::string blocked = "UPDATE Gateway_Customers SET BLOCKED='T'";
    // Takes all but 157.84 out of Ana's wallet, one cent less than the fare of 157.85, so the
    // wallet can't stand in for the card.
    const std::string spent =
        "INSERT INTO Orders (KIND,ORDER_TYPE,PASSENGER_ID,AMOUNT_TOTAL_PAID) SELECT 'WALLET','Wallet Admin "
        "Debit',1,WALLET_BALANCE-157.84 FROM Wallets WHERE USER_ID=1";
    // The order counts, as all cases share one world: the demo stays off from the fourth on, and
    // the customer blocked in the fifth is still blocked in the sixth. With cash Dario holds all
    // 15785 and owes 3068 from his wallet, which leaves him 15785 - 3068 = 12717, just what his
    // wallet is credited with in the other ways.
    const Case cases[] = {
        {"Cash", without_card, "", "Ac-15785 Dc15785 Dw-3068"},
        {"Wallet", without_card, "", "Aw-15785 Dw12717"},
        {"Credit Card", by_card, "", "Ac-16716 Dw12717"},  // a demo
        {"Credit Card", by_card, no_demo, "Ac-16716 Dw12717", "16716"},
        {"Credit Card", by_card, blocked, "Aw-15785 Dw12717", "", "The passenger pays: $157.85 · Wallet"},
        {"Credit Card", by_card, spent, "Ac-15785 Dc15785 Dw-3068", "", "The passenger pays: $157.85 · Cash"},
        {"Cash", {"0", "0", "0"}, "", ""},
    };
    int number = 0;
    for (const Case& c : cases) {
        SCOPED_TRACE("case " + std::to_string(++number));
        Phone dario(world);
        dario.sign_in("dario@demo.test");
        if (!c.before.empty()) world.run(c.before);
        end_trip(c.method, c.amounts, "T" + std::to_string(number));
        const bool is_free = c.amounts.total == "0";
        dario.open_screen(screens::driver_console);
        dario.wait_for_screen(is_free ? screens::rating : screens::charge);
        if (!is_free) {
            EXPECT_TRUE(dario.sees("$127.17"));
            dario.picture("charge_" + std::to_string(number));
            dario.touch("Charge this Trip");
        }
        if (!c.tells.empty()) {
            dario.wait_for("OK");
            dario.picture("charge_refused_" + std::to_string(number));
            EXPECT_TRUE(dario.sees(c.tells)) << c.tells;
            dario.touch("OK");
            // After a refusal the app may go on with the new method by itself or return to the
            // charge screen for another touch. The test follows either way and lets the movements
            // tell the outcome.
            if (dario.screen() == screens::charge) dario.touch("Charge this Trip");
        }
        dario.wait_for_screen(screens::rating);
        EXPECT_EQ(moved(), c.moved);
        EXPECT_EQ(charged_to_card(), c.charged_to_card);
        EXPECT_EQ(trip("ORDER_TYPE"), "Ride");
        dario.touch("Rate this Trip");
        dario.wait_for_screen(screens::home);
    }
}

TEST_F(Charge, TellsThePassengerWhoseCardWasRefused) {
    world.run("UPDATE Settings SET PAYMENTS_DEMO='F'; UPDATE Gateway_Customers SET BLOCKED='T'");
    Phone ana(world), dario(world);
    dario.sign_in("dario@demo.test");
    // The method is the one that the app falls back to, not the one that was asked for. What
    // follows the driver's OK is watched on Ana's phone.
    const auto charge = [&](const std::string& method) {
        take_up_trip(dario);
        dario.touch("Charge this Trip");
        dario.wait_for("The passenger pays: $157.85 · " + method);
        dario.touch("OK");
    };
    const std::string changed = "The payment method for this order has been changed to ";
    end_trip("Credit Card", by_card);
    ana.send_login("ana@demo.test");
    ana.wait_for("OK");
    ana.touch("OK");
    EXPECT_TRUE(ana.sees("Payment Method:"));
    EXPECT_TRUE(ana.sees("1234"));
    ana.picture("review_by_card");
    ana.open_screen(screens::wallet);
    // Set before the charge, so that two answers get lost while the change is on its way to her.
    // She has to hear of it all the same.
    ana.lose_answers("IS_OWN_FEE", 2);
    charge("Wallet");
    ana.wait_for(changed + "Wallet");
    EXPECT_TRUE(ana.sees("Total: $157.85"));
    ana.picture("refused_card_wallet");
    ana.read_news("The card was refused.");
    ana.pass(10);
    EXPECT_FALSE(ana.sees("The card was refused.")) << "once";
    dario.touch("Rate this Trip");

    world.run(
        "INSERT INTO Orders (KIND,ORDER_TYPE,PASSENGER_ID,AMOUNT_TOTAL_PAID) SELECT 'WALLET','Wallet Admin "
        "Debit',1,WALLET_BALANCE-1 FROM Wallets WHERE USER_ID=1");
    end_trip("Credit Card", by_card, "T2");
    ana.wait_for("Your trip has ended.");
    ana.touch("Your trip has ended.");
    ana.wait_for("OK");
    ana.touch("OK");
    charge("Cash");
    ana.wait_for(changed + "Cash");
    ana.picture("refused_card_cash");
    EXPECT_EQ(ana.text("label_906529402"), "Cash") << "her receipt";
}

// The endpoint charges the card, and leaves it to the driver's phone to tell that the trip is paid.
TEST_F(Charge, TellsTheServerWhatTheCardHasPaid) {
    // Without these triggers the trip becomes paid through the request of the driver's phone, so
    // losing that request matters here.
    world.run(
        "UPDATE Settings SET PAYMENTS_DEMO='F'; DROP TRIGGER Charge_Pays_Trip; "
        "DROP TRIGGER Nothing_Else_Pays_By_Card");
    Phone dario(world);
    dario.sign_in("dario@demo.test");
    end_trip("Credit Card", by_card);
    take_up_trip(dario);
    dario.lose_requests("PAYMENT_METHOD='Credit Card' AND PAID='F'", 2);
    dario.touch("Charge this Trip");
    dario.wait_for_screen(screens::rating);  // what was charged stays charged
    // The rating may open before the entry is made, so this waits instead of comparing at once.
    dario.wait_until([&] { return moved() == "Ac-16716 Dw12717"; }, "its entry");
    EXPECT_EQ(charged_to_card(), "16716");
}

// The wallet takes over from a card that nobody answers for, and the driver goes on.
TEST_F(Charge, EndsWithoutTheGateway) {
    world.run("UPDATE Settings SET PAYMENTS_DEMO='F'");
    Phone dario(world);
    dario.sign_in("dario@demo.test");
    end_trip("Credit Card", by_card);
    take_up_trip(dario);
    // A sign-in page answers in place of the endpoint, for up to 99 requests, which outlasts the
    // phone's attempts. It says neither that the card has paid nor that it was refused.
    world.let_in(Stranger::sign_in_page, "/Process_Card_Payment", 99);
    dario.touch("Charge this Trip");
    dario.wait_for("The passenger pays: $157.85 · Wallet");
    dario.touch("OK");
    dario.wait_for_screen(screens::rating);
    EXPECT_EQ(moved(), "Aw-15785 Dw12717");
}

// Nobody pays twice, and nothing stays unpaid.
class ChargeAmongStrangers : public Charge, public testing::WithParamInterface<NamedStranger> {};
INSTANTIATE_TEST_SUITE_P(Every, ChargeAmongStrangers, testing::ValuesIn(all_strangers),
                         [](const auto& row) { return std::string(row.param.name); });

TEST_P(ChargeAmongStrangers, ChargesTheCardOnce) {
    world.run("UPDATE Settings SET PAYMENTS_DEMO='F'");
    Phone dario(world);
    dario.sign_in("dario@demo.test");
    // Silence brings no answer at all, so the phone goes on when its own patience ends. Two
    // seconds keep that short.
    if (GetParam().stranger == Stranger::silence) dario.give_up_after(2);
    for (const std::string request : {"/Process_Card_Payment", "PAID='T'"}) {
        SCOPED_TRACE(request);
        // The length of the text serves as the number: 21 and 8 characters give the trips T21 and
        // T8. A further request would need yet another length.
        end_trip("Credit Card", by_card, "T" + std::to_string(request.size()));
        take_up_trip(dario);
        world.let_in(GetParam().stranger, request);
        dario.touch("Charge this Trip");
        // More than a check: each call also touches "Try again" if the phone offers it, as often
        // as it takes.
        const auto is_charged = [&] {
            if (dario.sees("Try again")) dario.touch("Try again");
            return dario.screen() == screens::rating;
        };
        dario.wait_until(is_charged, "the end of the trip");
        EXPECT_EQ(moved(), "Ac-16716 Dw12717");
        EXPECT_EQ(charged_to_card(), "16716");
    }
}

TEST_F(Charge, HappensOnceWhateverGetsLost) {
    world.run("UPDATE Settings SET PAYMENTS_DEMO='F'");
    auto dario = std::make_unique<Phone>(world);
    const std::string folder = dario->folder();
    dario->sign_in("dario@demo.test");
    end_trip("Cash", without_card);
    take_up_trip(*dario);
    dario.reset();  // the app ends before the charge
    // The same folder makes it the same installation: he is still signed in and comes back to the
    // unpaid trip without the console.
    dario = std::make_unique<Phone>(world, PhoneOptions{.folder = folder});
    dario->wait_for_screen(screens::charge);
    // A lost request never reaches the server, so the trip stays unpaid and can be charged later.
    // The double touch must not count as two charges either.
    dario->lose_requests("PAID='T'");
    dario->touch_twice("Charge this Trip");
    dario->wait_for("Try again");
    dario->touch("Cancel");
    dario->picture("charge_no_answer");
    EXPECT_EQ(trip("PAID"), "F");
    dario->touch("Home");
    dario->wait_for_screen(screens::home);
    take_up_trip(*dario);
    // With a lost answer the server has booked the payment and the phone doesn't know it. Trying
    // again repeats the request, yet the movements must remain those of a single payment.
    dario->lose_answers("PAID='T'");
    dario->touch("Charge this Trip");
    dario->wait_for("Try again");
    dario->touch("Try again");
    dario->wait_for_screen(screens::rating);
    EXPECT_EQ(moved(), "Ac-15785 Dc15785 Dw-3068");

    end_trip("Credit Card", by_card, "T2");
    take_up_trip(*dario);
    dario->lose_answers("/Process_Card_Payment");
    dario->touch("Charge this Trip");
    dario->pass(2);
    dario->picture("charge_of_card");
    EXPECT_EQ(dario->screen(), screens::charge) << "a lost answer is no refusal";
    dario->wait_for_screen(screens::rating);
    EXPECT_EQ(moved(), "Ac-16716 Dw12717");
    EXPECT_EQ(charged_to_card(), "16716");

    // Another screen has begun to charge the card.
    end_trip("Credit Card", by_card, "T3");
    dario->keep("$D_test_trip", trip("ID"));
    dario->open_screen("990p");
    // Two lost requests keep this first charge pending while the driver starts his own for the
    // same trip. Together they may take the 16716 once.
    dario->lose_requests("/Process_Card_Payment", 2);
    dario->touch("pay trip");
    take_up_trip(*dario);
    dario->touch("Charge this Trip");
    dario->wait_for_screen(screens::rating);
    EXPECT_EQ(charged_to_card(), "16716");

    // His share is still on its way, and meanwhile the staff corrects the fare.
    end_trip("Cash", {"157.85", "120", "37.85"}, "T4");
    set("PLAN_NAME=''");
    dario->lose_requests("COMMISSION_TYPE", 99);  // the driver's share needs it
    take_up_trip(*dario);
    EXPECT_TRUE(dario->sees("$157.85"));
    dario->touch("Charge this Trip");
    dario->pass(3);
    EXPECT_EQ(trip("PAID"), "F");
    set("AMOUNT_TOTAL_PAID=157, AMOUNT_FOR_PROVIDER=127, AMOUNT_FOR_PLATFORM=30");
    set("PLAN_NAME='Conductor 15%'");
    // The corrected shares add up to 127 + 30 = 157, so the amount he agreed to charge is out of
    // date. The app tells him and needs a second touch before it books anything.
    dario->wait_for("OK");
    EXPECT_TRUE(dario->sees("The fare has changed.\nThe passenger pays: $157 · Cash"));
    dario->touch("OK");
    dario->touch("Charge this Trip");
    dario->wait_for_screen(screens::rating);
    EXPECT_EQ(moved(), "Ac-15700 Dc15700 Dw-3000");
}

// The driver who doesn't wait for the answer isn't asked to charge the trip again.
TEST_F(Charge, IsOverOnceItIsPaidThoughItsAnswerWasLost) {
    Phone dario(world);
    dario.sign_in("dario@demo.test");
    end_trip("Cash", without_card);
    take_up_trip(dario);
    dario.lose_answers("PAID='T'");
    dario.touch("Charge this Trip");
    dario.wait_for("Try again");
    dario.pass(10);
    EXPECT_EQ(dario.screen(), screens::charge) << "he is being asked";
    // Here "Cancel" leads on to the rating, while after a lost request it leaves him on the charge
    // screen. What decides is whether the trip is paid.
    dario.touch("Cancel");
    dario.wait_for_screen(screens::rating);
    EXPECT_EQ(moved(), "Ac-15785 Dc15785 Dw-3068");
}

TEST_F(Charge, IsReviewedByThePassengerAndRatedByBoth) {
    origin = "Avenida 28 Norte 239, entre Calle 34 y Calle 36, Fraccionamiento Agua Clara, Playa Caribe";
    // The trip is ended at once, and the flags are then taken back, so that she can join it while
    // the driver is still coming and see it end.
    end_trip("Credit Card", by_card);
    set("TRIP_STARTED_BY_DRIVER='F', TRIP_STARTED_BY_PASSENGER='F', TRIP_ENDED_BY_DRIVER='F'");
    Phone ana(world), dario(world, {.width = 360, .height = 640});
    ana.sign_in("ana@demo.test");
    ana.touch("Ride");
    ana.wait_for(destination);
    ana.touch(destination);
    ana.wait_for_screen(screens::driver_coming);
    set("TRIP_STARTED_BY_DRIVER='T', TRIP_STARTED_BY_PASSENGER='T', TRIP_ENDED_BY_DRIVER='T'");
    ana.wait_for_screen(screens::charge);
    ana.wait_for("OK");
    ana.picture("review_reminder");
    ana.touch("OK");
    ana.picture("review");
    // The fare without the passenger's fee of 5, which the total contains: 167.16 - 5 = 162.16.
    EXPECT_TRUE(ana.sees("$162.16"));
    EXPECT_TRUE(ana.sees("$167.16"));
    set("PAYMENT_METHOD='Cash', CREDIT_CARD_FEE=0, AMOUNT_TOTAL_PAID=157.85, AMOUNT_FOR_PLATFORM=30.68");
    ana.wait_for("$157.85");  // what the driver asks for once her card was refused
    ana.touch("Review this Trip");
    ana.wait_for_screen(screens::rating);
    EXPECT_EQ(trip("PAID"), "F");

    struct Touch {
        double x;
        std::string stars;
    };
    // Each drag starts at 200 and ends at x: 100 gives the lowest rating, 1, and 400 the highest,
    // 5. The last pair stays on the screen and is what gets stored, so the check of 3.5 further
    // down depends on the order. The list takes its element type from the first entry, which
    // therefore names it.
    for (const Touch& touch :
         {Touch{100, "1"}, {160, "1.1"}, {250, "2.7"}, {379, "4.9"}, {400, "5"}, {300, "3.5"}}) {
        ana.drag(200, 160, touch.x, 160);
        EXPECT_EQ(ana.text("label_stars_rating"), touch.stars) << touch.x;
    }
    // Three line breaks in a row are stored as two, each written as ~~ENTER~~.
    ana.type("textbox_review_text", "Thank you, it's fine.\n\n\nSee you");
    ana.pass(1);
    ana.picture("rating");
    ana.cut_network(true);
    ana.touch("Rate this Trip");
    ana.wait_for("Try again");
    ana.picture("rating_no_answer");
    ana.cut_network(false);
    ana.touch("Try again");
    ana.wait_for_screen(screens::home);
    EXPECT_EQ(trip("PASSENGER_STARS||PASSENGER_REVIEW"), "3.5Thank you, it's fine.~~ENTER~~~~ENTER~~See you");

    dario.sign_in("dario@demo.test");
    world.run("UPDATE Vehicles SET CURRENT_STATE='T' WHERE ID=1");
    take_up_trip(dario);
    dario.picture("charge_small");
    dario.touch("Charge this Trip");
    dario.wait_for_screen(screens::rating);
    dario.picture("rating_small");
    EXPECT_EQ(world.value("SELECT CURRENT_STATE FROM Vehicles WHERE ID=1"), "F");
    dario.touch("Rate this Trip");
    dario.wait_for_screen(screens::home);
    // He touched no star and typed nothing, so the 5 of an untouched scale is stored with an empty
    // review.
    EXPECT_EQ(trip("DRIVER_STARS||DRIVER_REVIEW"), "5");
    EXPECT_EQ(trip("PASSENGER_STARS"), "3.5");
}

// The driver hasn't charged the trip yet. She has nothing more to do in it, and her other phone shows what
// she has given.
TEST_F(Charge, KeepsTheRatingOfAPassengerWhoseAppStartsAgain) {
    end_trip("Cash", without_card);
    Phone ana(world), other(world);
    for (Phone* phone : {&ana, &other}) {
        phone->send_login("ana@demo.test");
        phone->wait_for("OK");
        phone->touch("OK");
    }
    ana.touch("Review this Trip");
    ana.wait_for_screen(screens::rating);
    // Where the touch lands on the scale isn't fixed here. The test reads the value and rules out
    // 5, which an untouched scale would give as well.
    ana.touch("img_stars_black_sensor");
    const std::string stars = ana.text("label_stars_rating"), words = "He drove\ntoo fast";
    EXPECT_NE(stars, "5");
    ana.type("textbox_review_text", words);
    ana.touch("Rate this Trip");
    ana.wait_for_screen(screens::home);

    // Read before the phone is moved away. The move into a scope of its own ends the app at the
    // closing brace, and a new phone then takes over both the folder and the variable.
    const std::string folder = ana.folder();
    { const Phone ended = std::move(ana); }
    ana = Phone(world, {.folder = folder});
    ana.wait_for_screen(screens::home);
    other.pass(2);
    other.touch("Review this Trip");
    other.wait_for_screen(screens::rating);
    EXPECT_EQ(other.text("label_stars_rating"), stars);
    EXPECT_EQ(other.text("textbox_review_text"), words);
    other.picture("rating_again");
    other.touch("Rate this Trip");
    other.wait_for_screen(screens::home);
    EXPECT_EQ(trip("PASSENGER_STARS||PASSENGER_REVIEW"), stars + "He drove~~ENTER~~too fast");
}

// He has gone on to rate something else when the answer comes.
TEST_F(Charge, GivesNoTripTheStarsOfAnother) {
    Phone dario(world);
    dario.sign_in("dario@demo.test");
    end_trip("Cash", without_card);
    take_up_trip(dario);
    // The server still does its work, as the "T" at the end shows. Just the answer waits until he
    // is on another screen.
    dario.hold_answers("TRIP_ENDED_BY_DRIVER='T' AND PAID='F'");
    dario.touch("Charge this Trip");
    dario.open_screen(screens::rating);
    dario.let_answers();
    dario.pass(2);
    // The late answer must not tie this rating to the trip just paid, so it is refused and
    // DRIVER_STARS stays 0.
    dario.touch("Rate this Trip");
    dario.wait_for("Your rating could not be stored.");
    EXPECT_EQ(trip("PAID||DRIVER_STARS"), "T0");
}

// The trip is over by then, and nobody has begun to type.
TEST_F(Charge, LeadsBothToARatingWithAnAdvert) {
    server::draw_demo_pictures(world.folder() + "/users_image");
    world.run("UPDATE Ad_Campaigns SET ACTIVE='T'");
    end_trip("Cash", without_card);
    const std::pair<const char*, const char*> users[] = {{"ana@demo.test", "Review this Trip"},
                                                         {"dario@demo.test", "Charge this Trip"}};
    // Ana comes first. Her review leaves the trip unpaid, so his login still meets the charge
    // screen.
    for (const auto& [user, button] : users) {
        SCOPED_TRACE(user);
        Phone phone(world);
        phone.send_login(user);
        phone.wait_for_screen(screens::charge);
        phone.pass(2);
        if (phone.sees("OK")) phone.touch("OK");
        phone.touch(button);
        phone.wait_for_screen(screens::rating);
        EXPECT_TRUE(phone.shows("img__adpopup_picture"));
        phone.picture("rating_advert");
    }
}

TEST_F(Charge, LetsADriverGoWhoseRatingCannotBeStored) {
    Phone dario(world);
    dario.sign_in("dario@demo.test");
    // Two reasons to fail: in the first round the network is cut, in the second the server refuses
    // because the trip has passed to another driver.
    for (const bool is_refused : {false, true}) {
        end_trip("Cash", without_card, is_refused ? "T2" : "T1");
        take_up_trip(dario);
        dario.touch("Charge this Trip");
        dario.wait_for_screen(screens::rating);
        EXPECT_EQ(dario.text("textbox_review_text"), "") << "what the last visit has left";
        dario.type("textbox_review_text", "A friendly passenger");
        // Done after the charge, which he still had to make as its driver.
        if (is_refused) set("DRIVER_ID=4");
        dario.cut_network(!is_refused);
        dario.touch("Rate this Trip");
        dario.wait_for("Try again");
        EXPECT_EQ(dario.sees("Your rating could not be stored."), is_refused);
        dario.touch("Cancel");
        dario.wait_for_screen(screens::home);
        dario.cut_network(false);
        EXPECT_EQ(trip("DRIVER_STARS"), "0");
    }
}

}  // namespace
