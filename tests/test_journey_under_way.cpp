// The trip from its start to its end, from the seats of its passenger and its driver.
#include <gtest/gtest.h>

#include <filesystem>
#include <optional>

#include "server/pictures.h"
#include "tests/phone.h"

using namespace tests;

namespace {

const std::string end = "TRIP_ENDED_BY_DRIVER='T'";  // what the request for it holds

// Ana's ride with Dario has started.
class UnderWay : public testing::Test {
  protected:
    // Puts a started ride straight into the database, so the tests begin where the trip screen
    // does. No phone runs yet: drive() signs the driver in and opens the trip, while start() only
    // builds his phone, for tests that prepare lost or held answers first or come back with an old
    // folder.
    UnderWay() {
        server::draw_demo_pictures(photos);
        begin("ABC", "Calle Laurel 291, Agua Clara");
    }
    // Takes the order through its states in turn: pending, accepted by driver 2 with vehicle 1,
    // then started by both. The code marks the row, so a test can begin a second trip; set() and
    // trip() stay with "ABC". The total of 110 is 80 for the driver and 30 for the platform.
    void begin(const std::string& code, const std::string& destination) {
        const std::string where = " WHERE TEMPORARY_TRANSACTION_CODE='" + code + "'";
        world.run(
            "INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, PASSENGER_ID, TEMPORARY_TRANSACTION_CODE, "
            "VEHICLE_TYPE, PAYMENT_METHOD, CREDIT_CARD, ADR1, LAT1, LON1, ADR2, LAT2, LON2, "
            "AMOUNT_TOTAL_PAID, "
            "AMOUNT_FOR_PROVIDER, AMOUNT_FOR_PLATFORM, REQUEST_PRICE, AMOUNT_PASSENGER_PLATFORM_USAGE_FEE, "
            "AMOUNT_PROVIDER_PLATFORM_USAGE_FEE, TOTAL_DISTANCE_TRIP, OTP, OTP2) "
            "VALUES ('TRIP', 'Ride Pending', 'N" +
            code + "', 1, '" + code +
            "', 'Sedan', 'Cash', 'Cash|', 'Avenida 28 Norte 239', '20.6476', '-87.083', '" + destination +
            "', '20.6455', '-87.0795', 110, 80, 30, 110, 5, 2, 999, '012345', '067890')");
        world.run(
            "UPDATE Orders SET ORDER_TYPE='Ride in Progress', DRIVER_ID=2, VEHICLE_ID=1, PLAN_NAME='Drive "
            "15%'" +
            where);
        world.run("UPDATE Orders SET TRIP_STARTED_BY_DRIVER='T', TRIP_STARTED_BY_PASSENGER='T'" + where);
    }
    void set(const std::string& columns) {
        world.run("UPDATE Orders SET " + columns + " WHERE TEMPORARY_TRANSACTION_CODE='ABC'");
    }
    std::string trip(const std::string& what) {
        return world.value("SELECT " + what + " FROM Orders WHERE TEMPORARY_TRANSACTION_CODE='ABC'");
    }
    // How often somebody was told this by a message.
    std::string told(const std::string& phone, const std::string& text) {
        // The count comes back as text, and a part of the message is enough. Checks for "1"
        // therefore also fail when a repeated request has sent it twice.
        return world.value("SELECT COUNT(*) FROM Outbox WHERE TARGET='" + phone + "' AND BODY LIKE '%" +
                           text + "%'");
    }

    void start(PhoneOptions options = {}) {
        // The photos are filled in here whatever the caller passes. Given the folder of an earlier
        // phone, the new one goes on with what that one had stored.
        options.photos = photos;
        dario.emplace(world, options);
    }
    void drive() {
        start();
        dario->sign_in("dario@demo.test");
        go_on();
    }
    // The console leads on to the trip by itself while one is under way, so this works from any
    // screen the tests leave him on.
    void go_on() {
        dario->open_screen(screens::driver_console);
        dario->wait_for_screen(screens::trip);
    }
    static void follow(Phone& ana) {
        ana.sign_in("ana@demo.test");
        ana.touch("Ride");
        ana.wait_for("Calle Laurel 291");
        ana.touch("Calle Laurel 291");
        ana.wait_for_screen(screens::trip);
    }
    void arrive() {
        // The same place as LAT2 and LON2 in begin(); End Trip is offered once he is there.
        dario->stand_at(20.6455, -87.0795, 90);
        dario->wait_for("End Trip");
    }

    World world;
    const std::string photos = world.folder() + "/users_image";
    const std::string ana_phone = "529841000001", eva_phone = "529841000005";
    std::optional<Phone> dario;
};

TEST_F(UnderWay, DriverEndsTheRideOnceWhereverAnswersGetLost) {
    drive();
    dario->pass(3);
    dario->picture("driver_on_the_way");
    EXPECT_TRUE(dario->sees("Passenger: Ana Rivero"));
    EXPECT_FALSE(dario->sees("End Trip"));
    arrive();
    dario->pass(2);
    dario->picture("driver_arrived");
    EXPECT_EQ(told(ana_phone, "ha llegado a su destino"), "1");

    // The end is touched without a network. The phone has to keep it, show what the passenger pays
    // and take the button away, while the server still knows nothing.
    dario->cut_network(true);
    dario->touch("End Trip");
    dario->pass(100);
    EXPECT_TRUE(dario->sees("We can't reach our server right now."));
    EXPECT_TRUE(dario->sees("The passenger pays: $110 · Cash"));
    EXPECT_FALSE(dario->sees("End Trip"));
    dario->picture("driver_ends_without_network");
    dario->touch("Wallet");
    dario->pass(1);
    dario->open_screen(screens::trip);
    EXPECT_FALSE(dario->sees("End Trip")) << "once";
    EXPECT_EQ(trip("TRIP_ENDED_BY_DRIVER"), "F");
    EXPECT_EQ(told(ana_phone, "Se procede al cobro"), "0");
    // Set before the network returns, so the first request to get through is carried out but its
    // answer is lost. The phone must ask again, and the passenger must still get a single message.
    dario->lose_answers(end);
    dario->cut_network(false);
    dario->wait_for_screen(screens::charge);
    dario->pass(2);
    EXPECT_EQ(trip("TRIP_ENDED_BY_DRIVER||ORDER_TYPE"), "TRide in Progress");
    EXPECT_EQ(told(ana_phone, "Se procede al cobro"), "1");

    set("PAID='T'");
    begin("DEF", "Avenida 30 Norte 12");
    // About 300 metres from the destination. Had the phone kept the arrival or the end of the
    // first trip, End Trip or its absence would be carried over to this one.
    dario->stand_at(20.6470, -87.0820);
    go_on();
    EXPECT_TRUE(dario->sees("Avenida 30 Norte 12"));
    EXPECT_FALSE(dario->sees("End Trip")) << "the next trip begins anew";
}

TEST_F(UnderWay, DriverComesBackToTheSameTrip) {
    drive();
    dario->touch("img_compass");
    dario->stand_at(20.6470, -87.0820, 90);
    dario->touch("Wallet");
    // He arrives while the wallet covers the map, so the arrival must be noticed apart from the
    // trip screen.
    dario->stand_at(20.6455, -87.0795, 90);
    dario->pass(2);
    EXPECT_EQ(told(ana_phone, "ha llegado"), "1") << "also from another screen";
    go_on();
    EXPECT_TRUE(dario->sees("End Trip"));

    const std::string folder = dario->folder();
    dario.reset();
    // Starts away from the destination with the old folder: End Trip can only come from the stored
    // arrival. Arriving once more must not tell the passenger again.
    start({.location = "20.6470,-87.0820", .folder = folder});
    dario->wait_for_screen(screens::trip);
    EXPECT_TRUE(dario->sees("End Trip")) << "he has been there";
    arrive();
    dario->pass(2);
    EXPECT_EQ(told(ana_phone, "ha llegado"), "1");
}

TEST_F(UnderWay, DriverEndsTheRideWhereThePhoneCantTellWhereItIs) {
    drive();
    // Without a position the phone can't tell whether he has arrived, so it offers the end rather
    // than hold him up. A known position away from the destination takes the offer back.
    dario->lose_position();
    dario->wait_for("End Trip");
    dario->stand_at(20.6470, -87.0820);
    dario->wait_until([&] { return !dario->sees("End Trip"); }, "the way to the destination");
    dario->silence_receiver();
    dario->wait_for("End Trip");
    dario->touch("End Trip");
    dario->wait_for_screen(screens::charge);
    EXPECT_EQ(trip("TRIP_ENDED_BY_DRIVER"), "T");
}

TEST_F(UnderWay, TellsOfAnAlertUntilItHasArrived) {
    const std::string being_sent = "Your alert is being sent";
    drive();
    Phone ana(world);
    follow(ana);
    // Lets each attempt to store the alert fail in the database until the trigger is dropped.
    // Nobody touches the button again, so the phones must repeat the request themselves.
    world.run(
        "CREATE TRIGGER Refuses BEFORE UPDATE OF PANIC_ACTIVE ON Users BEGIN SELECT RAISE(ABORT,'deadlock'); "
        "END");
    for (Phone* phone : {&ana, &*dario}) {
        phone->touch("img_sos_icon");
        phone->touch("Yes");
        phone->pass(30);
        EXPECT_TRUE(phone->sees(being_sent));
        phone->picture("alert_under_way");
        // The notice stays up for a while, so it must not cover or block the other buttons.
        for (const char* control : {"img_share_ride", "img_sos_icon", "img_waze_maps"})
            EXPECT_TRUE(phone->can_use(control)) << control;
    }
    world.run("DROP TRIGGER Refuses");
    for (Phone* phone : {&ana, &*dario})
        phone->wait_until([&] { return !phone->sees(being_sent); }, "the end of the notice");
}

TEST_F(UnderWay, AsksForTheWayOnlyWhileItsMapShows) {
    // The 999 from begin(), cut and not rounded. It shows as long as no answer about the way has
    // come.
    const std::string as_ordered = "Distance: 0.9 km";
    start();
    dario->lose_requests("directions/driving", 3);
    dario->send_login("dario@demo.test");
    dario->wait_for_screen(screens::trip);
    dario->pass(1);
    EXPECT_TRUE(dario->sees(as_ordered));
    dario->touch("Wallet");
    // Nothing may be asked behind the wallet. Otherwise the two losses that are left would be used
    // up here, and the distance would have changed on his return.
    dario->pass(600);
    dario->open_screen(screens::trip);
    dario->pass(7);  // the second question is lost, and the third
    EXPECT_TRUE(dario->sees(as_ordered));
    dario->pass(7);
    EXPECT_TRUE(dario->sees(as_ordered)) << "the pauses grow";
    dario->pass(5);
    EXPECT_FALSE(dario->sees(as_ordered));
}

// The end reaches the server, but its answer comes late or never.
TEST_F(UnderWay, DriverGoesOnToTheChargeFromWhereverHeIs) {
    drive();
    arrive();
    // Has to come before the touch: the server ends the trip, but the phone hears of it only when
    // let_answers() is called, by then on another screen.
    dario->hold_answers(end);
    dario->touch("End Trip");
    dario->touch("Wallet");
    dario->pass(1);
    dario->let_answers();
    dario->wait_for_screen(screens::charge);
    EXPECT_EQ(told(ana_phone, "Se procede al cobro"), "1");

    const std::string folder = dario->folder();
    dario.reset();
    start({.folder = folder});
    dario->wait_for_screen(screens::charge);
}

TEST_F(UnderWay, DriverFinishesWhatHeWritesBeforeTheCharge) {
    const std::string amount = "textfield_pin_gift_code";
    drive();
    arrive();
    dario->hold_answers(end);
    dario->touch("End Trip");
    dario->open_screen(screens::transfer);
    dario->type(amount, "120");
    // The answer arrives in the middle of his typing. Here the phone may not jump to the charge as
    // it does from the wallet; it shows a notice, keeps the 120 and leaves the step to him.
    dario->let_answers();
    dario->wait_for("Your trip has ended.");
    dario->picture("ended_while_writing");
    EXPECT_EQ(dario->text(amount), "120");
    dario->touch("Charge this Trip");
    dario->wait_for_screen(screens::charge);
}

TEST_F(UnderWay, DeliveryEndsWithItsCodeAndProof) {
    world.run("UPDATE Orders SET PASSENGER_ID=5 WHERE ORDER_NUMBER='demo-order-3'");
    set("PASSENGER_ID=3, DELIVERY='T', ORDER_ID_FOR_BUSINESS="
        "(SELECT ID FROM Orders WHERE ORDER_NUMBER='demo-order-3')");
    drive();
    arrive();
    dario->touch("End Trip");
    dario->picture("delivery_code");
    dario->touch("OK");
    EXPECT_TRUE(dario->sees("The Security Code is not correct. Please verify and try again."));
    dario->touch("OK");
    dario->touch("End Trip");
    dario->type("textfield_inputbox000_text", "67890");  // 067890, as he has heard it
    dario->touch("OK");
    dario->picture("delivery_proof");

    // Run after each way of closing the panel. End Trip must open the proof again and not ask for
    // the code a second time.
    const auto leads_back = [&] {
        EXPECT_FALSE(dario->sees("Add Photo"));
        dario->touch("End Trip");
        EXPECT_TRUE(dario->sees("Add Photo")) << "the code has been given";
    };
    dario->key("back");
    leads_back();
    dario->touch("img_close_panel");
    leads_back();
    dario->touch("Add Description");
    dario->type("textfield_inputbox000_text", "Given to Eva's neighbour");
    dario->touch("Continue");
    dario->touch("Add Photo");
    dario->touch("Cancel");
    leads_back();
    // What he wrote outlives the closed panel, so he needn't write it again.
    EXPECT_TRUE(dario->sees("Given to Eva's neighbour"));
    dario->touch("Add Photo");
    dario->touch("img__photo_1");
    dario->touch("Done");
    dario->wait_for("The photo has been added.");
    dario->picture("delivery_proof_given");
    dario->lose_answers(end);
    dario->touch("Continue");
    dario->wait_for_screen(screens::charge);
    const std::string store_phone = "529841000003", is_done = "ha sido completado";
    // Two counts side by side, so "11" is one message for the store and one for Eva. A repeated
    // end would make it "21" or "22", and the wait would fail.
    dario->wait_until([&] { return told(store_phone, is_done) + told(eva_phone, is_done) == "11"; },
                      "the messages of its end");

    EXPECT_EQ(trip("TRIP_ENDED_BY_DRIVER||PROOF_DESCRIPTION"), "TGiven to Eva's neighbour");
    EXPECT_TRUE(std::filesystem::exists(photos + "/Delivery_" + trip("PROOF_PHOTO_ID") + "_Image.jpg"));
    EXPECT_EQ(told(eva_phone, "ha llegado a su destino"), "1");
}

// ---- the card that pays before the ride

class PaidByCard : public UnderWay {
  protected:
    // The order already exists, as the base class has built it. Its total of 110 includes the
    // card's fee of 10, which is why another method later costs 100.
    PaidByCard() {
        world.run("UPDATE Settings SET PAYMENTS_DEMO='F'");
        set("PAYMENT_METHOD='Credit Card', CREDIT_CARD='Visa|4242', CREDIT_CARD_FEE=10, "
            "CUSTOMER_TOKEN='a11ce000000000000000000000000001', "
            "CARD_TOKEN='c0ffee00000000000000000000000001'");
    }
    // To be called before drive(), because the card is charged as soon as the driver's phone opens
    // the trip.
    void decline() { world.run("UPDATE Gateway_Customers SET BLOCKED='T'"); }
    // Number and sum in one text: "1x11000" is one charge of 110.00. A second charge would show in
    // both parts.
    std::string charges() { return world.value("SELECT COUNT(*)||'x'||SUM(CENTS) FROM Gateway_Charges"); }
    std::string payment() {
        return trip(
            "PAYMENT_METHOD||' '||AMOUNT_TOTAL_PAID||' '||AMOUNT_FOR_PROVIDER||' '||AMOUNT_FOR_PLATFORM");
    }
};

TEST_F(PaidByCard, IsChargedOnceAtTheStart) {
    drive();
    dario->wait_for("The payment has been approved. You can start your trip.");
    EXPECT_EQ(trip("PAID"), "T");
    const std::string folder = dario->folder();
    dario.reset();
    start({.folder = folder});
    dario->wait_for_screen(screens::trip);
    dario->pass(5);
    EXPECT_EQ(charges(), "1x11000");
    EXPECT_FALSE(dario->sees("Cancel Trip"));

    dario->stand_at(20.6455, -87.0795);
    dario->wait_for("End Trip");
    dario->lose_answers(end);
    dario->touch("End Trip");
    dario->wait_for_screen(screens::charge);
    dario->touch("Charge this Trip");
    dario->wait_for_screen(screens::rating);
    EXPECT_EQ(charges(), "1x11000");
}

TEST_F(PaidByCard, GoesToTheWalletThatHoldsTheAmountWithoutTheCardsFee) {
    decline();
    drive();
    dario->wait_for("Switch to Wallet");
    dario->picture("card_declined");
    // The change is made but its answer is lost, so he is asked again and switches twice. The fee
    // may come off just once: 110 - 10 = 100 and 30 - 10 = 20, with the driver's 80 untouched.
    dario->lose_answers("PAYMENT_METHOD=");
    dario->touch("Switch to Wallet");
    dario->wait_for("Network Error");
    dario->touch("OK");
    dario->wait_for("Switch to Wallet");
    dario->touch("Switch to Wallet");
    dario->wait_for("The payment method for this order has been changed to Wallet");
    EXPECT_EQ(payment(), "Wallet 100 80 20");
}

TEST_F(PaidByCard, GoesToCashWhenTheWalletIsShort) {
    decline();
    const auto leave_in_wallet = [&](const std::string& amount) {
        // Books a debit of the balance less the amount, so exactly that amount remains: 99.99 is
        // one cent short of the 100 that the ride costs without the card's fee.
        world.run(
            "INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, PASSENGER_ID, AMOUNT_TOTAL_PAID, PAID) "
            "SELECT 'WALLET', 'Wallet Admin Debit', 'D" +
            amount + "', 1, WALLET_BALANCE-" + amount + ", 'T' FROM Wallets WHERE USER_ID=1");
    };
    leave_in_wallet("99.99");
    drive();
    dario->wait_for("Switch to Wallet");
    dario->touch("Switch to Wallet");
    dario->wait_until(
        [&] {
            return dario->sees(
                "The payment was declined: your passenger's wallet does not hold enough. Ask whether to "
                "switch to wallet or cash.");
        },
        "the second question");
    // The failed attempt leaves the order as it was, with the card and its fee.
    EXPECT_EQ(payment(), "Credit Card 110 80 30");
    dario->touch("Switch to Cash");
    dario->wait_for("The payment method for this order has been changed to Cash");
    EXPECT_EQ(payment(), "Cash 100 80 20");
}

TEST_F(PaidByCard, TellsARefusalAlsoToADriverWhoHadSignedOff) {
    decline();
    start();
    // The refusal is held back until he has signed off, so it reaches a phone without a driver.
    // After his next login the question must come up all the same.
    dario->hold_answers("/Process_Card_Payment");
    dario->sign_in("dario@demo.test");
    go_on();
    dario->pass(3);
    dario->open_screen("990p");
    dario->touch("sign off");
    dario->let_answers();
    dario->pass(3);
    dario->open_screen(screens::welcome);
    dario->send_login("dario@demo.test");
    dario->wait_for_screen(screens::trip);
    dario->wait_for("Switch to Wallet");
}

TEST_F(PaidByCard, IsCancelledWithoutFee) {
    decline();
    drive();
    dario->wait_for("Cancel Trip");
    dario->key("back");  // is no answer
    dario->pass(3);
    EXPECT_EQ(trip("ORDER_TYPE"), "Ride in Progress");
    dario->touch("Cancel Trip");
    dario->wait_for_screen(screens::driver_console);
    EXPECT_EQ(trip("ORDER_TYPE||' '||CANCELLATION_REASON"),
              "Ride Cancelled by Driver Credit Card not approved");
    // "F" before the order's code is the number of the fee for a cancellation. A card that was
    // refused costs him nothing, unlike a cancellation for a reason of his own.
    EXPECT_EQ(world.value("SELECT COUNT(*) FROM Orders WHERE ORDER_NUMBER='FABC'"), "0");
}

// ---- cancelling on the way

TEST_F(UnderWay, DriverCancelsForAReasonAndPaysOnce) {
    // The reasons are parted by asterisks, here with stray blanks and empty entries between them.
    // The one he picks is stored as "Flat tyre", without its blanks.
    world.run(
        "UPDATE Settings SET DRIVER_CANCELLATION_CAUSES_VEHICLE_DEACTIVATION='T', "
        "DRIVER_CANCELLATION_REASONS=' Flat tyre ** An accident on the road, as it happens now and then* '");
    drive();
    dario->touch("img_cancel_trip3");
    dario->picture("cancel_question");
    dario->touch("No");
    dario->touch("img_cancel_trip3");
    dario->touch("Yes");
    dario->pass(1);
    dario->picture("cancel_reasons");
    dario->touch("img_Close_Cancel_Reasons");
    EXPECT_FALSE(dario->sees("Flat tyre"));
    dario->touch("img_cancel_trip3");
    dario->touch("Yes");
    // The cancellation is carried out but its answer is lost. A fee taken again by the repeated
    // request would add a second "2 11" to the list below.
    dario->lose_answers("CANCELLATION_REASON");
    dario->touch("Flat tyre");
    dario->wait_for_screen(screens::driver_console);
    EXPECT_EQ(trip("ORDER_TYPE||' '||CANCELLATION_REASON"), "Ride Cancelled by Driver Flat tyre");
    EXPECT_EQ(world.value("SELECT group_concat(PASSENGER_ID||' '||AMOUNT_TOTAL_PAID) FROM Orders "
                          "WHERE ORDER_NUMBER='FABC'"),
              "2 11");
    EXPECT_EQ(world.value("SELECT APPROVED FROM Vehicles WHERE ID=1"), "F");
}

// ---- the passenger

TEST_F(UnderWay, PassengerSeesTheCarUntilTheEnd) {
    Phone ana(world);
    follow(ana);
    ana.pass(3);
    ana.picture("passenger_on_the_way");
    for (const char* text : {"012345", "067890", "Dario Lomas", "UVA-101-A"})
        EXPECT_TRUE(ana.sees(text)) << text;
    EXPECT_FALSE(ana.shows("img_cancel_trip3"));
    // "Distance: " is ten characters long, so the rest begins with the number, and std::stod stops
    // at the blank before the unit: "0.9 km" gives 0.9.
    const auto distance = [&] { return std::stod(ana.text("label_trip_details").substr(10)); };
    const double whole_way = distance();
    // No driver's phone runs in this test; the car is moved in the database, to a point between
    // the pickup and the destination.
    world.run("UPDATE Vehicles SET CURRENT_LAT='20.6462', CURRENT_LON='-87.0805' WHERE ID=1");
    ana.wait_until([&] { return distance() < whole_way; }, "a shorter way");
    world.run("UPDATE Vehicles SET CURRENT_LAT='20.6455', CURRENT_LON='-87.0795' WHERE ID=1");
    ana.wait_for("You have arrived at the destination");
    EXPECT_FALSE(ana.sees("Distance"));
    ana.picture("passenger_arrived");
    // The car stays where it is and only its position grows old, which the passenger has to be
    // told.
    world.run("UPDATE Vehicles SET POSITION_AT=datetime(UTC(),'-5 minutes') WHERE ID=1");
    ana.wait_for("Last Position");
    ana.picture("passenger_old_position");
    ana.touch("Wallet");
    set("TRIP_ENDED_BY_DRIVER='T'");
    // She isn't taken to the charge from another screen; the notice waits for her touch.
    ana.wait_for("Your trip has ended.");
    ana.touch("Your trip has ended.");
    ana.wait_for_screen(screens::charge);
}

}  // namespace
