// Waiting for a driver: from the request to his answer, or to its end.
#include <gtest/gtest.h>

#include "tests/phone.h"

using namespace tests;

namespace {

// Follows a ride request on a simulated phone from the waiting screen to a driver, a cancellation
// or its expiry. Most tests write the pending row into Orders themselves, open it from the list of
// rides, then change the row or disturb the network, and check both screen and table. The code
// ties these steps together: the helpers find the row by it, so a test with a further request
// changes it before calling ask_for_ride(). A driver is played by an update of the same row.
class Waiting : public testing::Test {
  protected:
    // Ana's request, as the last screen before this one makes it.
    void ask_for_ride(const std::string& columns = "", const std::string& values = "") {
        // The extra columns and values are appended as they are, so both must begin with a comma
        // and match in number and order, as in ", AMOUNT_BONUS" with ", 70". The price is 100,
        // which makes each percent of bonus one dollar.
        world.run(
            "INSERT INTO Orders (KIND, ORDER_TYPE, PASSENGER_ID, TEMPORARY_TRANSACTION_CODE, VEHICLE_TYPE, "
            "CREDIT_CARD, ADR1, LAT1, LON1, ADR2, LAT2, LON2, AMOUNT_TOTAL_PAID, REQUEST_PRICE, OTP" +
            columns + ") VALUES ('TRIP', 'Ride Pending', 1, '" + code +
            "', 'Sedan', 'Cash|', 'Avenida 28 Norte 239', "
            "'20.6476', '-87.083', 'Calle Laurel 291', '20.6455', '-87.0795', 100, 100, '012345'" +
            values + ")");
    }
    // Starts on the home screen of a phone that is signed in. It takes the phone as a parameter,
    // so that a second phone of the same user can open the same request.
    static void go_to_request(Phone& phone) {
        phone.touch("Ride");
        phone.wait_for("Calle Laurel 291");
        phone.touch("Calle Laurel 291");
        phone.wait_for_screen(screens::find_driver);
        phone.wait_for("Requesting the trip.");
    }
    void wait_for_a_driver() {
        ana.sign_in("ana@demo.test");
        go_to_request(ana);
    }
    void a_driver_accepts() {
        // Doesn't check that the request is still pending: the test decides whether the driver is
        // faster than a deletion.
        world.run(
            "UPDATE Orders SET ORDER_TYPE='Ride in Progress', DRIVER_ID=7, VEHICLE_ID=4 "
            "WHERE TEMPORARY_TRANSACTION_CODE='" +
            code + "'");
    }
    std::string requests() {
        return world.value("SELECT COUNT(*) FROM Orders WHERE TEMPORARY_TRANSACTION_CODE='" + code + "'");
    }
    std::string bonus() {
        return world.value("SELECT AMOUNT_BONUS FROM Orders WHERE TEMPORARY_TRANSACTION_CODE='" + code + "'");
    }
    // Needs the bonus button to be usable. The choice is written "+ 30%" with a space and the
    // accepted bonus "+30%" without one, so waiting for the latter can't be satisfied by the open
    // choice.
    void offer(const std::string& percent) {
        ana.touch("Offer Additional Incentive Bonus");
        ana.touch("Proceed");
        ana.touch(percent);
    }

    std::string code = "ABC";  // of the request
    // Must stand before the phone, which is constructed from it and destroyed before it.
    World world;
    Phone ana{world};
};

TEST_F(Waiting, EndsWithADriver) {
    ask_for_ride();
    wait_for_a_driver();
    ana.pass(5);
    // Car 4 fits the requested Sedan. Car 5 is a van and appears when a Van is requested, as a
    // later test shows.
    EXPECT_TRUE(ana.shows("img_rectangle_luc_map_initial4_m_car_nearby_4"));
    EXPECT_FALSE(ana.shows("img_rectangle_luc_map_initial4_m_car_nearby_5")) << "a van";
    ana.picture("waiting");
    ana.touch("Offer Additional Incentive Bonus");
    ana.picture("waiting_explained");
    // The news that there is a driver gets through, but not the answer needed to open the trip.
    // The explanation must close at once, while the screen waits for that answer.
    ana.hold_answers("IS_OWN_FEE");
    a_driver_accepts();
    ana.wait_for("Your driver is on the way");
    EXPECT_FALSE(ana.sees("Proceed"));
    EXPECT_EQ(ana.screen(), screens::find_driver) << "the phone doesn't know yet which trip it is";
    ana.let_answers();
    ana.wait_for_screen(screens::driver_coming);
}

TEST_F(Waiting, ShowsABonusThatTheServerHas) {
    ask_for_ride();
    wait_for_a_driver();
    ana.touch("Offer Additional Incentive Bonus");
    ana.touch("Proceed");
    ana.picture("bonus_choice");
    ana.key("back");
    EXPECT_FALSE(ana.sees("+ 30%"));
    EXPECT_EQ(requests(), "1") << "back has closed the choice, not the request";

    // The first offer gets lost and the answer to the repeated one is late. Until it arrives, the
    // phone must neither show the bonus nor accept another.
    ana.lose_requests("SET AMOUNT_BONUS");
    ana.hold_answers("SET AMOUNT_BONUS");
    offer("+ 30%");
    EXPECT_FALSE(ana.sees("+30%"));
    EXPECT_FALSE(ana.can_use("button_offer_bonus")) << "one at a time";
    ana.let_answers();
    ana.wait_for("+30%");
    // 100 plus 30 percent of 100.
    EXPECT_TRUE(ana.sees("Current Cost: $130"));
    ana.picture("bonus");

    // Now the answer is lost rather than the offer. The phone has to find out that the bonus is
    // gone and must not keep showing +30%.
    ana.lose_answers("SET AMOUNT_BONUS");
    offer("+ 0%");
    ana.wait_until([&] { return !ana.sees("+30%"); }, "the bonus to go");
    EXPECT_EQ(bonus(), "0");

    // Offers are taken one at a time, so the next one has to wait until the button is usable
    // again.
    ana.wait_until([&] { return ana.can_use("button_offer_bonus"); }, "the answer");
    world.let_in(Stranger::refusal, "SET AMOUNT_BONUS");
    offer("+ 30%");
    ana.touch("Try again");
    ana.wait_for("+30%");
    EXPECT_EQ(bonus(), "30");
}

TEST_F(Waiting, OffersNoMoreThanTheWalletHolds) {
    ask_for_ride(", PAYMENT_METHOD", ", 'Wallet'");
    // Makes the balance 1.15 times the price. With a balance of 115 the price would be 100: 20
    // percent more needs 120 and is refused, 10 percent more needs 110 and fits.
    world.run(
        "UPDATE Orders SET AMOUNT_TOTAL_PAID=(SELECT WALLET_BALANCE/1.15 FROM Wallets WHERE USER_ID=1) "
        "WHERE TEMPORARY_TRANSACTION_CODE='" +
        code + "'");
    wait_for_a_driver();
    offer("+ 20%");
    ana.wait_for("Not Enough Balance");
    ana.touch("OK");
    EXPECT_EQ(bonus(), "0");
    offer("+ 10%");
    ana.wait_for("+10%");
    EXPECT_EQ(bonus(), "10");
}

TEST_F(Waiting, AsksTheUserAfterTenFailures) {
    ask_for_ride();
    wait_for_a_driver();
    // Nine failures, a while with answers, then nine more: 18 in all, but never ten in a row, so
    // there is no message. The count has to start again after a success.
    ana.lose_requests("Verify_Driver_Ready", 9);
    ana.pass(20);
    ana.lose_requests("Verify_Driver_Ready", 9);
    ana.pass(20);
    EXPECT_FALSE(ana.sees("Network Error"));
    ana.lose_requests("Verify_Driver_Ready", 10);
    ana.wait_for("Network Error");
    // Back closes the message without choosing. It must not count as a cancellation, so the
    // request stays and the phone goes on asking.
    ana.key("back");
    ana.pass(3);
    EXPECT_EQ(requests(), "1") << "he has not answered";
    EXPECT_EQ(ana.screen(), screens::find_driver);

    ana.lose_requests("Verify_Driver_Ready", 10);
    ana.wait_for("Network Error");
    a_driver_accepts();
    ana.touch("Try again");
    ana.wait_for_screen(screens::driver_coming);
}

TEST_F(Waiting, DeletesTheRequestWhateverGetsLost) {
    ana.sign_in("ana@demo.test");
    for (const auto& [control, next] :
         {std::pair{"Cancel Request", screens::home}, {"img_6881314", screens::where_to}}) {
        // Gives each pass a code of its own, "ABCD" and then "ABCDD", so that requests() counts
        // just the row of this pass.
        code += "D";
        ask_for_ride();
        if (ana.screen() == screens::where_to) ana.key("back");
        go_to_request(ana);
        // The deletion is lost on its way to the server, and then its answer on the way back. It
        // has to be repeated until it is confirmed, even if the row is already gone by then.
        ana.lose_requests("DELETE FROM Orders");
        ana.lose_answers("DELETE FROM Orders");
        ana.touch(control);
        EXPECT_TRUE(ana.sees("Deleting the request."));
        ana.wait_for_screen(next);
        EXPECT_EQ(requests(), "0");
    }
}

TEST_F(Waiting, LetsTheUserGoWhileNobodyCanDelete) {
    ask_for_ride();
    wait_for_a_driver();
    world.stop();
    ana.wait_for("Network Error");
    ana.touch("Cancel Request");
    ana.wait_for("We can't reach our server. The request will be deleted as soon as we can.");
    ana.picture("cannot_delete");
    ana.touch("Home");
    EXPECT_EQ(ana.screen(), screens::home);

    // Copied before the phone is moved away and destroyed in the next line, which plays the end of
    // the app. The folder is what the next phone starts from.
    const std::string folder = ana.folder();
    { const Phone ended = std::move(ana); }
    world.go_on();
    // Starts from the old folder without signing in or touching anything. The deletion promised
    // before must have been kept there and be made up for now.
    Phone again(world, {.folder = folder});
    again.wait_until([&] { return requests() == "0"; }, "the request to be deleted");
}

TEST_F(Waiting, EndsOnAllPhonesOfTheUser) {
    ask_for_ride();
    wait_for_a_driver();
    Phone other(world);
    other.sign_in("ana@demo.test");
    go_to_request(other);
    // Leaves the explanation open on the first phone, to see that it closes when the request ends
    // elsewhere.
    ana.touch("Offer Additional Incentive Bonus");
    other.touch("Cancel Request");
    other.wait_for_screen(screens::home);
    ana.wait_for("Your request has ended.");
    EXPECT_EQ(ana.screen(), screens::home);
    ana.picture("ended_elsewhere");
    ana.touch("OK");
    EXPECT_FALSE(ana.sees("Proceed"));
}

TEST_F(Waiting, ShowsABonusOnAllPhonesOfTheUser) {
    ask_for_ride();
    wait_for_a_driver();
    Phone other(world);
    other.sign_in("ana@demo.test");
    go_to_request(other);
    offer("+ 30%");
    other.wait_for("Current Cost: $130");
    other.picture("bonus_of_other_phone");
    // Lets the other phone ask while the bonus is 30 and holds the answer until it has become 0.
    // The outdated answer must not be the last word.
    other.hold_answers("SELECT AMOUNT_BONUS");
    other.pass(4);
    offer("+ 0%");
    ana.wait_until([&] { return !ana.sees("+30%"); }, "the bonus to go");
    other.let_answers();
    other.wait_until([&] { return !other.sees("+30%"); }, "the bonus to go there, too");
    a_driver_accepts();
    other.wait_for_screen(screens::driver_coming);
}

TEST_F(Waiting, GoesOnWithADriverWhoWasFaster) {
    ask_for_ride();
    wait_for_a_driver();
    // Keeps the phone from hearing of the driver before she cancels. The deletion must then spare
    // a ride that is already in progress and lead her to its driver.
    ana.hold_answers("Verify_Driver_Ready");
    a_driver_accepts();
    ana.touch("Cancel Request");
    ana.wait_for_screen(screens::driver_coming);
    EXPECT_EQ(world.value("SELECT ORDER_TYPE FROM Orders WHERE TEMPORARY_TRANSACTION_CODE='" + code + "'"),
              "Ride in Progress");
}

TEST_F(Waiting, TellsOfADriverWhoWasFasterThanALateDeletion) {
    ask_for_ride();
    wait_for_a_driver();
    ana.cut_network(true);
    ana.touch("Cancel Request");
    ana.wait_for("Home");
    // The phone has left the screen with its deletion still unsent. The driver accepts before the
    // network is back, so the late deletion must not remove the ride, and she is told of him on
    // the home screen.
    ana.key("back");
    EXPECT_EQ(ana.screen(), screens::home);
    a_driver_accepts();
    ana.cut_network(false);
    ana.wait_for("Your driver is on the way");
    ana.picture("faster_driver");
}

TEST_F(Waiting, HearsOfADriverWhoCameAndWentWithoutANetwork) {
    ask_for_ride();
    wait_for_a_driver();
    ana.cut_network(true);
    // Both changes happen during the outage, so the phone never sees the ride in progress. It must
    // still recognise that the order was cancelled by a driver.
    a_driver_accepts();
    world.run("UPDATE Orders SET ORDER_TYPE='Ride Cancelled by Driver' WHERE TEMPORARY_TRANSACTION_CODE='" +
              code + "'");
    ana.cut_network(false);
    ana.wait_for("The Order has been cancelled by the driver");
    EXPECT_EQ(ana.screen(), screens::home);
}

// A phone that died last night wakes up in the morning.
TEST_F(Waiting, IsOverWhenNobodyHasWaitedForLong) {
    const std::string is_over = "Your request has ended.";
    // Sets both the last sign of waiting and the time of the request nine hours back. It reads the
    // code when it is called, so it affects the request that the test has made last.
    const auto nobody_waits = [&] {
        world.run(
            "UPDATE Orders SET WAITED_FOR_AT=datetime(UTC(),'-9 hours'), "
            "FECHO=datetime(NOW(),'-9 hours') WHERE TEMPORARY_TRANSACTION_CODE='" +
            code + "'");
    };
    ask_for_ride();
    wait_for_a_driver();
    const std::string folder = ana.folder();
    { const Phone ended = std::move(ana); }
    nobody_waits();
    // The phone starts again from its old folder with the overdue request. She must learn of its
    // end, and the row must go too.
    ana = Phone(world, {.folder = folder});
    ana.wait_for(is_over);
    ana.picture("nobody_waited");
    EXPECT_EQ(ana.screen(), screens::home);
    EXPECT_TRUE(ana.sees("Calle Laurel 291"));
    EXPECT_TRUE(ana.sees("You were not charged."));
    ana.wait_until([&] { return requests() == "0"; }, "the request to be gone");
    ana.read_news(is_over);

    code = "DEF";  // with the app still open
    ask_for_ride();
    go_to_request(ana);
    nobody_waits();
    ana.wait_for(is_over);
    EXPECT_EQ(ana.screen(), screens::home);
    ana.pass(5);
    // The other explanation for a vanished request would be wrong here, as it ended by itself with
    // the app open.
    EXPECT_FALSE(ana.sees("It was deleted or replaced on another phone."));

    code = "GHI";  // on another phone
    ask_for_ride();
    nobody_waits();
    Phone other(world);
    other.send_login("ana@demo.test");
    other.wait_for(is_over);
    EXPECT_EQ(other.screen(), screens::home);
}

TEST_F(Waiting, GoesOnAsLongAsSomebodyWaits) {
    // Gives "1" if somebody has waited within the last 60 seconds. Ten minutes of silence are 600,
    // so the result is "0"; after a new word from the phone it might be 3, and the result is "1".
    const std::string silence =
        "SELECT strftime('%s',UTC())-strftime('%s',WAITED_FOR_AT)<60 FROM Orders "
        "WHERE TEMPORARY_TRANSACTION_CODE='ABC'";
    ask_for_ride();
    // The request is 20 hours old, but that alone must not end it while a phone still waits.
    world.run("UPDATE Orders SET FECHO=datetime(NOW(),'-20 hours')");
    wait_for_a_driver();
    ana.open_screen(screens::wallet);
    // Makes the sign of waiting old first, so that the check below can succeed through a new one
    // alone. The phone has to send it from the wallet, too, not just from the waiting screen.
    world.run("UPDATE Orders SET WAITED_FOR_AT=datetime(UTC(),'-10 minutes')");  // without a network
    ana.wait_until([&] { return world.value(silence) == "1"; }, "a word of her phone");
    a_driver_accepts();
    ana.wait_for_screen(screens::driver_coming);
}

TEST_F(Waiting, GoesOnAfterTheAppHasEnded) {
    // Starts with a bonus and a delivery, which the phone must show again after its restart:
    // "$100" stays the price, and 20 percent on top make the current cost $120.
    ask_for_ride(", AMOUNT_BONUS, DELIVERY", ", 20, 'T'");
    world.run("UPDATE Orders SET VEHICLE_TYPE='Van' WHERE TEMPORARY_TRANSACTION_CODE='" + code + "'");
    wait_for_a_driver();
    const std::string folder = ana.folder();
    { const Phone ended = std::move(ana); }
    Phone again(world, {.folder = folder});
    again.wait_for_screen(screens::find_driver);
    EXPECT_TRUE(again.sees("Van · $100"));
    EXPECT_TRUE(again.sees("Current Cost: $120"));
    again.pass(4);
    EXPECT_TRUE(again.shows("img_rectangle_luc_map_initial4_m_car_nearby_5"));
    again.go_to_background(true);
    again.pass(60);
    // The driver accepts while the app is in the background, and the phone must catch up as soon
    // as it is back.
    a_driver_accepts();
    again.go_to_background(false);
    again.wait_for_screen(screens::driver_coming);
}

TEST_F(Waiting, BeginsAnewWithTheSameRide) {
    ana.sign_in("ana@demo.test");
    ana.touch("Ride");
    ana.touch("Work Address");
    ana.wait_for_screen(screens::choose_vehicle);
    ana.touch("Sedan");
    ana.touch("Proceed");
    // Looks for the request by its passenger, since here the app makes it and the test doesn't
    // know its code.
    const auto pending = [&](const std::string& what) {
        return world.value("SELECT " + what +
                           " FROM Orders WHERE PASSENGER_ID=1 AND ORDER_TYPE='Ride Pending'");
    };
    for (int i = 0; i < 2; ++i) {
        ana.wait_for_screen(screens::send_request);
        ana.touch("Confirm");
        ana.wait_for("Requesting the trip.");
        // One request and a bonus of 0. In the second pass this shows that neither the deleted
        // request nor its 30 percent has survived.
        EXPECT_EQ(pending("COUNT(*)||' '||AMOUNT_BONUS"), "1 0");
        EXPECT_FALSE(ana.sees("+30%"));
        offer("+ 30%");
        ana.wait_for("+30%");
        ana.touch("img_6881314");
    }
    ana.wait_for_screen(screens::send_request);
    EXPECT_EQ(pending("COUNT(*)"), "0");
}

TEST_F(Waiting, LeavesNothingToTheNextRide) {
    // A request for a particular driver shows his name and offers no bonus. Neither may leak into
    // the next ride, which is why the test goes on to the list of vehicles.
    ask_for_ride(", OWN_DRIVER_ID", ", 4");
    wait_for_a_driver();
    EXPECT_TRUE(ana.sees("Delivery driver: Bruno Salas"));
    EXPECT_FALSE(ana.sees("Offer Additional Incentive Bonus"));
    ana.picture("own_driver");
    ana.touch("img_6881314");
    ana.wait_for_screen(screens::where_to);
    ana.touch("Work Address");
    ana.wait_for_screen(screens::choose_vehicle);
    EXPECT_FALSE(ana.sees("Bruno Salas"));
}

TEST_F(Waiting, ZoomsAndLetsCarsGlide) {
    ask_for_ride();
    wait_for_a_driver();
    ana.pass(4);
    const std::string car = "img_rectangle_luc_map_initial4_m_car_nearby_4";
    // Two steps in and two out, back to where it began. The car is looked for right after each
    // touch, with no time passing, so it has to be placed along with the new map.
    for (const char* control : {"img_plus_map4", "img_plus_map4", "img_minus_map4", "img_minus_map4"}) {
        ana.touch(control);
        EXPECT_TRUE(ana.shows(car)) << "with the new map";
        ana.picture(std::string("zoom_") + control);
    }
    world.run("UPDATE Vehicles SET CURRENT_LAT='20.6470' WHERE ID=4");
    // One picture while the car is on its way to the new position and one a second later, when it
    // has arrived.
    ana.pass(3.5);
    ana.picture("gliding");
    ana.pass(1);
    ana.picture("glided");
}

TEST_F(Waiting, FitsASmallPhone) {
    ask_for_ride(", AMOUNT_BONUS", ", 70");
    const Phone big = std::move(ana);
    Phone small(world, {.width = 360, .height = 640});
    small.sign_in("ana@demo.test");
    small.touch("Ride");
    small.wait_for("Calle Laurel 291");
    small.picture("small_rides");
    small.touch("Request a New Ride");
    small.pass(4);
    small.picture("small_where_to");
    // go_to_request() begins by touching "Ride", so the phone first has to leave the question
    // where to go.
    small.key("back");
    go_to_request(small);
    small.pass(4);
    small.picture("small_waiting");
    small.touch("Offer Additional Incentive Bonus");
    small.touch("Proceed");
    small.picture("small_bonus");
}

}  // namespace
