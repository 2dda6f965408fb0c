// From the chosen vehicle to a request that drivers see: once, whatever gets lost on the way.
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <optional>

#include "server/functions.h"
#include "server/pictures.h"
#include "tests/phone.h"

using namespace tests;

namespace {

// Pieces of text by which the phone picks the requests to lose or to hold: the order itself, the
// question for the wallet's balance, and the upload of a photo.
const std::string request = "INSERT INTO Orders", balance = "FROM Wallets", upload = "/Upload_";
// Starts at FROM so that any SELECT can be put before it. Passenger 1 is Ana. A request that a
// driver has accepted has another ORDER_TYPE and no longer counts here.
const std::string pending = " FROM Orders WHERE PASSENGER_ID=1 AND ORDER_TYPE='Ride Pending'";

// Holds one world and Ana's phone for each test, and the steps that lead her to a request. confirm
// starts the phone and ends at the confirmation; accept_contract goes on to the last screen, and a
// touch on Confirm there sends the request. sent reads the waiting order and told the messages to
// drivers, both straight from the database.
class Request : public testing::Test {
  protected:
    // The members are initialised before this body runs, so photos already has its path when the
    // pictures are drawn into it.
    Request() { server::draw_demo_pictures(photos); }

    // From home to the confirmation of a ride, or of a delivery, to where Ana works.
    void confirm(const std::string& what) {
        ana.emplace(world, PhoneOptions{.photos = photos});
        ana->sign_in("ana@demo.test");
        go_to_work(what);
    }
    // Needs the home screen. It is separate from confirm so that a test can start the phone in its
    // own way, or order a second time on the same one.
    void go_to_work(const std::string& what) {
        ana->touch(what);
        ana->wait_for_screen(screens::where_to);
        ana->touch("Work Address");
        ana->wait_for_screen(screens::choose_vehicle);
        choose();
    }
    void choose() {
        ana->touch("Sedan");
        ana->wait_for_screen(screens::confirm_ride);
        ana->pass(2);
    }
    // Starts and ends at the confirmation of the ride. The method is changed from the screen of
    // the vehicles, so the vehicle has to be chosen again, and label_fare then shows the fare for
    // the new method.
    void pay_with(const std::string& method) {
        ana->touch("img_back_to_select_vehic_type");
        ana->wait_for_screen(screens::choose_vehicle);
        ana->touch("Change");
        ana->touch(method);
        ana->wait_for_screen(screens::choose_vehicle);
        choose();
    }
    // Enough for a ride. For a delivery Proceed first opens the details of the package, so those
    // tests walk through them step by step.
    void accept_contract() {
        ana->touch("Proceed");
        ana->wait_for_screen(screens::send_request);
    }
    // Waits for exactly one waiting request, so two of them would not pass. The second afterwards
    // leaves time for what follows the request, such as the messages to the drivers.
    void wait_for_request() {
        ana->wait_until([&] { return sent("COUNT(*)") == "1"; }, "the request");
        ana->pass(1);
    }
    std::string sent(const std::string& column) { return world.value("SELECT " + column + pending); }
    // Counts the messages by template unless another column is asked for. No code for a new user
    // is sent in these tests, so these are the messages to drivers.
    std::string told(const std::string& column = "COUNT(*)") {
        return world.value("SELECT " + column + " FROM Outbox WHERE CHANNEL='template'");
    }

    // The order of these members matters: photos takes its path from world, and ana, declared
    // last, is destroyed first, while the world that she uses is still there.
    World world;
    const std::string photos = world.folder() + "/users_image";
    std::optional<Phone> ana;  // starts once the world is as the test wants it
};

}  // namespace

TEST_F(Request, OfARideByCashReachesTheDriversNearby) {
    world.run("UPDATE Vehicles SET CARTYPE1='Sedan' WHERE ID IN (5, 6)");
    confirm("Ride");
    ana->picture("confirmation");
    // Read before the request is sent, to be compared with the amount that the order has in the
    // end.
    const std::string fare = ana->text("label_fare");
    accept_contract();
    ana->pass(2);
    ana->picture("contract");
    ana->touch("Read the contract");
    EXPECT_EQ(ana->opened().back(), world.address() + "/Transportation_Contract");
    // Touched twice, and still wait_for_request must find a single order.
    ana->touch_twice("Confirm");
    wait_for_request();

    EXPECT_EQ(fare, sent("'$'||AMOUNT_TOTAL_PAID"));
    // Read from the left: both codes have 6 characters, 1 says that they differ, then Cash, then
    // Cash| for the card, and nothing for the token.
    EXPECT_EQ(sent("length(OTP)||length(OTP2)||(OTP<>OTP2)||PAYMENT_METHOD||CREDIT_CARD||CARD_TOKEN"),
              "661CashCash|");
    // The places are stored twice, packed in GEODATA and in columns of their own. Three samples
    // must agree, and the AND gives 1 only if all of them do.
    EXPECT_EQ(sent("GEO(GEODATA,1)=ADR1 AND GEO(GEODATA,9)=LAT2 AND GEO(GEODATA,14)=COU2"), "1");
    EXPECT_EQ(sent("GEOFENCE||DELIVERY||VEHICLE_TYPE"), "Zona CaribeFSedan");
    EXPECT_EQ(told(), "3") << "each driver with such a vehicle";
}

TEST_F(Request, OfAPackageHasItsPhotoAndDescription) {
    // With this setting only the closest driver is told, so one message is expected at the end
    // instead of one for each suitable driver.
    world.run("UPDATE Settings SET DRIVER_DISPATCH_CLOSEST='T'");
    confirm("Delivery");
    pay_with("Wallet");
    ana->touch("Proceed");
    ana->picture("package");
    // The back key closes the details of the package and leaves her on the confirmation.
    ana->key("back");
    EXPECT_EQ(ana->screen(), screens::confirm_ride);
    ana->touch("Proceed");
    ana->touch("Add Photo");
    ana->touch("Cancel");
    ana->touch("Proceed");
    ana->touch("Add Photo");
    ana->touch("img__photo_1");
    ana->picture("package_photo");
    // Two uploads are lost, the one by Done and the one by Try again. After Cancel the package
    // must count as having no photo.
    ana->lose_requests(upload, 2);
    ana->touch("Done");
    ana->touch("Try again");
    ana->touch("Cancel");
    EXPECT_FALSE(ana->sees("The photo has been added.")) << "the server doesn't have it";

    ana->touch("Add Photo");
    ana->touch("img__photo_1");
    ana->touch("Done");
    ana->wait_for("The photo has been added.");
    ana->touch("Add Description");
    // The apostrophe is there to show that a quote in her text reaches the order unharmed.
    ana->type("textfield_inputbox000_text", "Two of Eva's vases");
    ana->touch("Continue");
    // Closing the panel and opening it again must keep both the photo and the description.
    ana->touch("img_close_panel");
    ana->touch("Proceed");
    EXPECT_TRUE(ana->sees("The photo has been added.\n\nTwo of Eva's vases"));
    ana->picture("package_described");
    // Continue asks for the wallet's balance before it goes on. That question is lost once, and
    // Try again must pick up from there.
    ana->lose_requests(balance);
    ana->touch("Continue");
    ana->touch("Try again");
    ana->wait_for_screen(screens::send_request);
    ana->touch("Confirm");
    wait_for_request();

    EXPECT_EQ(sent("DELIVERY_DESCRIPTION"), "Two of Eva's vases");
    EXPECT_EQ(sent("DELIVERY||PAYMENT_METHOD"), "TWallet");
    EXPECT_TRUE(std::filesystem::exists(photos + "/Delivery_" + sent("DELIVERY_PHOTO_ID") + "_Image.jpg"));
    EXPECT_EQ(told(), "1");
    EXPECT_EQ(told("TARGET"), "529841000007") << "the closest one";
}

TEST_F(Request, ByCardCarriesTheCardAndItsFee) {
    confirm("Ride");
    pay_with("....4242");
    ana->picture("confirmation_by_card");
    EXPECT_TRUE(ana->sees("Card fee included"));
    accept_contract();
    ana->touch("Confirm");
    wait_for_request();
    // The two columns joined: Credit Card as the method, and Visa|4242 as the card.
    EXPECT_EQ(sent("PAYMENT_METHOD||CREDIT_CARD"), "Credit CardVisa|4242");
    // The token in the order has to be the one that the gateway has for the same customer.
    EXPECT_EQ(
        sent("CARD_TOKEN=(SELECT CARD_TOKEN FROM Gateway_Cards WHERE CUSTOMER_TOKEN=Orders.CUSTOMER_TOKEN)"),
        "1");
    // The shares of the provider and the platform must add up to the whole amount, also with the
    // fee for the card in it.
    EXPECT_EQ(sent("CREDIT_CARD_FEE>0 AND AMOUNT_FOR_PROVIDER+AMOUNT_FOR_PLATFORM=AMOUNT_TOTAL_PAID"), "1");
}

TEST_F(Request, IsPricedByTheDayOfTheServer) {
    const char* const days[] = {"SUNDAY", "MONDAY", "TUESDAY", "WEDNESDAY", "THURSDAY", "FRIDAY", "SATURDAY"};
    // strftime gives the day of the week as 0 to 6 with 0 for Sunday, which is why the list starts
    // there.
    const std::string today = days[std::stoi(world.value("SELECT strftime('%w',NOW())"))];
    world.run("UPDATE Vehicle_Types SET " + today + "_START_TIME0='12:00 AM', " + today +
              "_END_TIME0='11:59 PM', " + today + "_MULTIPLIER0=2");
    ana.emplace(world);
    ana->sign_in("ana@demo.test");
    // The phone believes that it is tomorrow. Only today's columns have the doubled price, so (2X)
    // appears only if the day is taken from the server.
    ana->set_clock_ahead(24);
    for (const char* what : {"Ride", "Delivery"}) {
        go_to_work(what);
        EXPECT_TRUE(ana->sees("Sedan (2X)")) << what;
        ana->open_screen(screens::home);
    }
}

// She has taken a call before she confirms, and read the contract for an hour.
TEST_F(Request, IsNeverAgreedOnForAPriceThatWasTrueAnHourAgo) {
    // The changes stay in the database, so the fares build on each other. A minimum of 90 and the
    // earlier platform charge of 5 make 95; a charge of 7 makes 97; the surcharge adds 15 and
    // makes 112.
    const struct {
        const char *what, *change, *fare;
    } cases[] = {
        {"all as it was", "", "$50"},
        {"the fare", "UPDATE Vehicle_Types SET MINIMUM_FARE=90 WHERE VTYPE='Sedan'", "$95"},
        {"the fee of the platform", "UPDATE Settings SET PLATFORM_USAGE_CHARGE_USER=7", "$97"},
        {"a surcharge",
         "UPDATE GeoFences SET C=(SELECT C FROM GeoFences WHERE GEOFENCE='Zona Caribe') WHERE "
         "GEOFENCE='Muelle'",
         "$112"},
    };
    confirm("Ride");
    for (const auto& [what, change, fare] : cases) {
        SCOPED_TRACE(what);
        const std::string seen = ana->text("label_fare");
        accept_contract();
        // Changed after the contract is accepted, so the phone still shows the old fare when she
        // confirms.
        world.run(change);
        ana->pass(60 * 60);
        ana->touch("Confirm");
        // Where the price is still the same the old one goes through without a word. Otherwise
        // nothing may be sent until she has read the new fare and gone through the contract again.
        if (seen != fare) {
            ana->wait_for("Sedan: the price is now " + std::string(fare));
            ana->picture("price_has_changed");
            EXPECT_EQ(sent("COUNT(*)"), "0");
            ana->touch("OK");
            EXPECT_EQ(ana->text("label_fare"), fare);
            accept_contract();
            ana->touch("Confirm");
        }
        wait_for_request();
        EXPECT_EQ(sent("'$'||AMOUNT_TOTAL_PAID"), fare);
        // Takes the order off the waiting ones, because wait_for_request counts them all and the
        // next round must find only its own.
        ana->touch("Cancel Request");
        ana->wait_for_screen(screens::home);
        go_to_work("Ride");
    }
}

// Nothing that she has told is lost while the server is asked, nor by what she does meanwhile.
TEST_F(Request, KeepsItsPackageWhileItsPriceIsAskedAnew) {
    const std::string types = "FOR_DELIVERY";
    confirm("Delivery");
    pay_with("Wallet");
    ana->touch("Proceed");
    ana->touch("Add Photo");
    ana->touch("img__photo_1");
    ana->touch("Done");
    ana->wait_for("The photo has been added.");
    ana->touch("Add Description");
    ana->type("textfield_inputbox000_text", "Two vases");
    ana->touch("Continue");
    ana->touch("Continue");
    ana->wait_for_screen(screens::send_request);
    world.run("UPDATE Vehicle_Types SET MINIMUM_FARE=90 WHERE VTYPE='Sedan'");
    ana->pass(60 * 60);

    // One question after the other is lost while the old price is checked. Cancel must leave her
    // on the same screen each time, with nothing given up.
    for (const char* question : {"KIND='rate'", "ROUTE_STARTS", "FOR_DELIVERY"}) {
        SCOPED_TRACE(question);
        ana->lose_requests(question);
        ana->touch("Confirm");
        ana->wait_for("Network Error");
        ana->touch("Cancel");
        EXPECT_EQ(ana->screen(), screens::send_request);
    }
    ana->hold_answers(types);
    ana->touch("Confirm");
    ana->pass(2);
    ana->picture("price_is_asked");
    ana->touch("img_back_to_confirm_screen");
    ana->wait_for_screen(screens::confirm_ride);
    // She has gone back while the answer is held, so no message about the price may follow her to
    // this screen, now or when the answer comes.
    EXPECT_FALSE(ana->sees("OK"));
    ana->let_answers(types);
    ana->pass(5);
    EXPECT_EQ(ana->screen(), screens::confirm_ride) << "who has left goes on by himself";

    // Here the server is heard and only its answer is lost, and the touch is doubled as well. Try
    // again must still lead to one message with the new price, 90 and the charge of 5.
    ana->lose_answers(types);
    ana->touch_twice("Proceed");
    ana->touch("Try again");
    ana->wait_for("Sedan: the price is now $95");
    ana->touch("OK");
    ana->touch("Proceed");
    EXPECT_TRUE(ana->sees("The photo has been added.\n\nTwo vases"));
    ana->touch("Continue");
    ana->wait_for_screen(screens::send_request);
    // Another hour passes but the price stays, so this Confirm sends the request without a further
    // message.
    ana->pass(60 * 60);
    ana->touch_twice("Confirm");
    wait_for_request();
    // Read from the left: 1 order, its description, 1 for a photo that is there, Wallet as the
    // method, Wallet| for the card, and the amount of 95.
    EXPECT_EQ(sent("COUNT(*)||DELIVERY_DESCRIPTION||(DELIVERY_PHOTO_ID<>'')||PAYMENT_METHOD||CREDIT_CARD||"
                   "AMOUNT_TOTAL_PAID"),
              "1Two vases1WalletWallet|95");
}

TEST_F(Request, IsNotSentAgainForAPriceThatWasTrueAnHourAgo) {
    confirm("Ride");
    accept_contract();
    ana->lose_requests(request);
    ana->touch("Confirm");
    ana->wait_for("Network Error");
    // The server's clock has to go ahead along with the phone's, since the age of the price
    // matters on both sides.
    server::set_clock(world.value("SELECT datetime(NOW(),'+1 hour')"));
    world.run("UPDATE Vehicle_Types SET MINIMUM_FARE=90 WHERE VTYPE='Sedan'");
    ana->pass(60 * 60);
    // The request that was lost carries the old price. Trying again must not push it through: she
    // is told that nothing was requested, and her next Confirm asks for the price anew.
    ana->touch("Try again");
    ana->wait_for("Your ride has not been requested.");
    ana->touch("OK");
    ana->touch("Confirm");
    ana->wait_for("Sedan: the price is now $95");
    ana->touch("OK");
    accept_contract();
    ana->touch("Confirm");
    wait_for_request();
    server::set_clock("");
}

// An hour at the last step. Its own driver takes no fare.
TEST_F(Request, OfAStoreGoesByTheSameRule) {
    world.run(
        "DELETE FROM Orders WHERE KIND='TRIP';"
        "UPDATE Vehicles SET CURRENT_STATE='T', ONLY_FOR_BUSINESS='T' WHERE ID=2");
    ana.emplace(world);
    // Another person on the same member: accept_contract works with ana, so Celia's phone has to
    // be in there for the helper to serve her too.
    Phone& celia = *ana;
    celia.sign_in("celia@demo.test");
    // Goes from the choice of the vehicle to Confirm and raises the minimum by 45 after the
    // contract is accepted. The fare she has seen is therefore out of date in both halves of the
    // test.
    const auto confirm_after_an_hour = [&](const std::string& vehicle) {
        celia.wait_for_screen(screens::choose_vehicle);
        celia.touch(vehicle);
        celia.wait_for_screen(screens::confirm_ride);
        accept_contract();
        world.run("UPDATE Vehicle_Types SET MINIMUM_FARE=MINIMUM_FARE+45");
        celia.pass(60 * 60);
        celia.touch("Confirm");
    };
    const auto open_order = [&] {
        celia.open_screen(screens::order_counters);
        celia.touch("img_order_system_option3");
        celia.wait_for("Ana Rivero");
        celia.touch("Ana Rivero");
        celia.wait_for("Close Settings");
    };
    open_order();
    celia.touch("Request a Driver");
    confirm_after_an_hour("Sedan");
    celia.wait_for("Sedan: the price is now $95");
    celia.touch("OK");
    accept_contract();
    celia.touch("Confirm");
    celia.wait_for_screen(screens::find_driver);
    // Passenger 3 is Celia, who orders for her store, so pending with its passenger 1 can't be
    // used.
    const std::string newest = " FROM Orders WHERE ORDER_TYPE='Ride Pending' AND PASSENGER_ID=3";
    // The order must have the new amount of 95 and be tied to the order of the store, which gives
    // the 1.
    EXPECT_EQ(world.value("SELECT AMOUNT_TOTAL_PAID||' '||(ORDER_ID_FOR_BUSINESS<>0)" + newest), "95 1");
    celia.touch("Cancel Request");
    celia.wait_for_screen(screens::store_orders);

    open_order();
    celia.touch("Use My Own Driver");
    celia.touch("Deliver Order");
    celia.touch("Assign Driver");
    // Her own driver costs nothing, before the rise as after it. So no message about a new price
    // is expected, and the order has the amount 0 and driver 4.
    confirm_after_an_hour("Moto");
    celia.wait_for_screen(screens::find_driver);
    EXPECT_EQ(world.value("SELECT AMOUNT_TOTAL_PAID||' '||OWN_DRIVER_ID" + newest), "0 4");
}

// Her other phone removes the card while this one shows its fare.
TEST_F(Request, ByACardThatIsGoneIsPricedAnew) {
    confirm("Ride");
    const std::string in_cash = ana->text("label_fare");
    pay_with("....4242");
    EXPECT_NE(ana->text("label_fare"), in_cash);
    accept_contract();
    // Removed both from her cards and at the gateway, as it would be if she had done it on the
    // other phone.
    world.run("DELETE FROM Cards; UPDATE Gateway_Cards SET REMOVED='T'");
    ana->touch("Confirm");
    ana->wait_for("This card is no longer among your payment methods.");
    ana->picture("card_is_gone");
    EXPECT_EQ(sent("COUNT(*)"), "0");
    ana->touch("OK");
    ana->wait_for_screen(screens::wallet);
    // The list that this phone has in hand may still show the card, so the test waits until it is
    // gone before choosing another method.
    ana->wait_until([&] { return !ana->sees("....4242"); }, "the cards that there are");
    ana->touch("Cash");
    ana->wait_for_screen(screens::choose_vehicle);
    choose();
    EXPECT_EQ(ana->text("label_fare"), in_cash);
    accept_contract();
    ana->touch("Confirm");
    wait_for_request();
    // Cash, a fee of 0 and an empty token: nothing of the card may be left in the order.
    EXPECT_EQ(sent("PAYMENT_METHOD||CREDIT_CARD_FEE||CARD_TOKEN"), "Cash0");
    EXPECT_EQ(in_cash, sent("'$'||AMOUNT_TOTAL_PAID"));
}

TEST_F(Request, KeepsTheLimitsOfItsKind) {
    // Without a price per kilometre the fare is 45 and the charge of 5, whatever the route. The
    // limits lie closely around these $50: 49.5 is just too low a maximum and 50.01 just too high
    // a minimum. The columns ending in 2 hold for rides and those ending in 3 for deliveries.
    world.run(
        "UPDATE Vehicle_Types SET PRICE_PER_KMS=0, BASE_FARE=45, MINIMUM_FARE=0;"
        "UPDATE Settings SET MAX_CASH_CHARGE2=49.5, MIN_WALLET_CHARGE2=50.01, MAX_CREDITCARD_CHARGE2=10,"
        " MAX_CASH_CHARGE3=50, MIN_CASH_CHARGE3=50, PAYMENT_OPTIONS_DELIVERY='Cash-Card'");
    // After a refusal the button must work again, or she could not go on with another method.
    const auto expect_refusal = [&](const std::string& text) {
        ana->touch("Proceed");
        EXPECT_TRUE(ana->sees(text)) << text;
        ana->touch("OK");
        EXPECT_TRUE(ana->can_use("button_confirm_vehic_type"));
    };
    confirm("Ride");
    EXPECT_EQ(ana->text("label_fare"), "$50");
    expect_refusal("The amount paid using cash cannot be greater than $49.5");
    pay_with("Wallet");
    expect_refusal("The amount paid using your wallet cannot be smaller than $50.01");
    pay_with("....4242");
    expect_refusal("The amount paid using your credit card cannot be greater than $10");

    ana->open_screen(screens::home);
    go_to_work("Delivery");
    pay_with("Wallet");
    expect_refusal("This transaction type only accepts Cash, Credit Card");
    // For deliveries in cash the smallest and the greatest amount are both 50, the fare itself, so
    // this passes only if the limits are inclusive.
    pay_with("Cash");
    ana->touch("Proceed");
    EXPECT_TRUE(ana->sees("Delivery Details")) << "an amount equal to a limit keeps it";
}

TEST_F(Request, NeedsAWalletThatHoldsTheFare) {
    confirm("Ride");
    pay_with("Wallet");
    // The balance is held back while she returns to the vehicles. When it comes, it must not carry
    // her forward to the contract.
    ana->hold_answers(balance);
    ana->touch("Proceed");
    ana->picture("wallet_is_asked");
    ana->touch("img_back_to_select_vehic_type");
    ana->wait_for_screen(screens::choose_vehicle);
    ana->let_answers(balance);
    ana->pass(2);
    EXPECT_EQ(ana->screen(), screens::choose_vehicle) << "who went back stays there";

    choose();
    accept_contract();
    // Spends 1990 of her wallet after the phone has found the balance good enough, so the refusal
    // has to come at Confirm. Going back and touching Proceed then asks again and finds too
    // little.
    const std::string spend =
        "INSERT INTO Orders (KIND, ORDER_TYPE, PASSENGER_ID, AMOUNT_TOTAL_PAID) VALUES ('WALLET', "
        "'Wallet Admin Debit', 1, 1990)";
    world.run(spend);
    ana->touch("Confirm");
    ana->wait_for("The wallet balance is too low.");
    ana->touch("OK");
    EXPECT_EQ(sent("COUNT(*)"), "0");
    ana->touch("img_back_to_confirm_screen");
    ana->wait_for_screen(screens::confirm_ride);
    ana->touch("Proceed");
    ana->wait_for("Insufficient Funds");
    ana->touch("OK");
    EXPECT_TRUE(ana->can_use("button_confirm_vehic_type"));
}

TEST_F(Request, GoesOutOnceHoweverManyAnswersGetLost) {
    confirm("Ride");
    accept_contract();
    // Four tries in all: the first request is lost, the second and third arrive but their answers
    // are lost, and the fourth is answered.
    ana->lose_requests(request);
    ana->touch("Confirm");
    ana->lose_answers(request, 2);
    ana->touch("Try again");
    ana->wait_for("Network Error");
    // The row is there since the second try. The later ones must find it by its code and leave its
    // ID and both OTPs as they are.
    const std::string first = sent("ID||TEMPORARY_TRANSACTION_CODE||OTP||OTP2");
    ana->touch("Try again");
    ana->wait_for("Network Error");
    EXPECT_EQ(told(), "0") << "nobody is told before the passenger knows of it";
    ana->touch("Try again");
    wait_for_request();
    EXPECT_EQ(sent("ID||TEMPORARY_TRANSACTION_CODE||OTP||OTP2"), first);
    EXPECT_EQ(told(), "1");
}

// News of her first ride lead her away before the answer comes. The drivers hear of the second all the same.
TEST_F(Request, TellsTheDriversAlsoWhenItsPassengerLooksAtHerFirstRide) {
    const auto set_first = [&](const std::string& columns) {
        world.run("UPDATE Orders SET " + columns + " WHERE TEMPORARY_TRANSACTION_CODE='first'");
    };
    world.run("DELETE FROM Orders");
    confirm("Ride");
    accept_contract();
    // Her first ride is put straight into the table with a code of its own, so that set_first can
    // change it without touching the second.
    world.run(
        "INSERT INTO Orders (KIND, ORDER_TYPE, PASSENGER_ID, TEMPORARY_TRANSACTION_CODE, PAYMENT_METHOD, "
        "ADR1, LAT1, LON1, ADR2, LAT2, LON2, AMOUNT_TOTAL_PAID) VALUES ('TRIP', 'Ride Pending', 1, 'first', "
        "'Cash', 'Avenida 28 Norte 239', '20.6476', '-87.083', 'Calle Laurel 291', '20.6455', '-87.0795', "
        "100)");
    set_first("ORDER_TYPE='Ride in Progress', DRIVER_ID=5, VEHICLE_ID=3");
    ana->go_to_background(true);
    ana->go_to_background(false);
    ana->wait_for("Your driver is on the way");
    // The answer to the second request is held until she is on the screen of her first driver.
    // Telling the drivers must not depend on the screen from which the request was sent.
    ana->hold_answers(request);
    ana->lose_requests("METERS(o.LAT1");  // who could take it
    ana->touch("Confirm");
    ana->touch("Your driver is on the way");
    ana->wait_for_screen(screens::driver_coming);
    ana->let_answers(request);
    // The search for drivers is lost once as well, so a message here shows that it was asked
    // again.
    ana->wait_until([&] { return told() != "0"; }, "the message to the drivers");
    EXPECT_EQ(ana->screen(), screens::driver_coming);
}

// She believes that a car comes.
TEST_F(Request, TellsWhoHasLeftThatNoCarComes) {
    confirm("Ride");
    accept_contract();
    // Sends the request and goes to another screen before the answer is let through, so whatever
    // it says has to reach her there.
    const auto confirm_and_leave = [&] {
        ana->hold_answers(request);
        ana->touch("Confirm");
        ana->open_screen(screens::transfer);
        ana->let_answers(request);
    };
    // She gets a page of an error instead of an answer. The app can't know whether a car comes, so
    // it asks her on the screen where she is and lets her try again without leaving it.
    world.let_in(Stranger::error_page, "request_driver");
    confirm_and_leave();
    ana->wait_for("Requesting the trip.");
    ana->picture("request_lost_elsewhere");
    EXPECT_EQ(told(), "0");
    ana->touch("Try again");
    wait_for_request();
    EXPECT_EQ(told(), "1");
    EXPECT_EQ(ana->screen(), screens::transfer);

    // From here on the server refuses every order. Trying again is of no use then, and she is told
    // that nothing was requested.
    world.run(
        "CREATE TRIGGER Refuses BEFORE INSERT ON Orders BEGIN SELECT RAISE(ABORT,'The wallet balance is too "
        "low.'); END");
    ana->open_screen(screens::send_request);
    confirm_and_leave();
    ana->wait_for("Your ride has not been requested.");
    ana->picture("request_refused_elsewhere");
    ana->touch("OK");
    EXPECT_EQ(ana->screen(), screens::transfer);

    ana->open_screen(screens::send_request);
    ana->pass(6 * 60);
    ana->hold_answers("FOR_RIDE");  // its price is old
    ana->touch("Confirm");
    ana->open_screen(screens::transfer);
    // Waited for while the prices are still held back: she is told as soon as she leaves, for
    // without the new price no request can go out.
    ana->wait_for("Your ride has not been requested.");
    ana->touch("OK");
    ana->let_answers("FOR_RIDE");
    ana->pass(5);
    EXPECT_EQ(ana->screen(), screens::transfer);

    // The trigger still refuses this request, but when the answer comes Eva is signed in on the
    // phone, and she must not get Ana's message.
    ana->open_screen(screens::send_request);
    ana->hold_answers(request);
    ana->touch("Confirm");
    ana->open_screen("990p");
    ana->touch("sign off");
    ana->sign_in("eva@demo.test");
    ana->let_answers(request);
    ana->pass(10);
    EXPECT_FALSE(ana->sees("OK")) << "that was no ride of hers";
}

// News of something else may have led her away before the answer came.
TEST_F(Request, TellsOfItsDriverWhoHasLeftBeforeItsAnswer) {
    world.run("DELETE FROM Orders");
    confirm("Ride");
    accept_contract();
    ana->hold_answers(request);
    ana->touch("Confirm");
    ana->open_screen(screens::wallet);
    // She is on the screen of her wallet when the request is confirmed, and the driver who accepts
    // afterwards must still bring her to the screen of his coming.
    ana->let_answers();
    ana->wait_until([&] { return sent("COUNT(*)") == "1"; }, "the request");
    world.run(
        "UPDATE Orders SET ORDER_TYPE='Ride in Progress', DRIVER_ID=7, VEHICLE_ID=4 WHERE ID=(SELECT ID" +
        pending + ")");
    ana->wait_for_screen(screens::driver_coming);
}

// The app ends before the server has heard of the ride, and has begun again when it does.
TEST_F(Request, IsKnownToAPhoneThatHasStartedAgainBeforeItArrives) {
    world.run("DELETE FROM Orders");
    confirm("Ride");
    // The folder is read before the phone is destroyed, since it is asked of the phone itself. The
    // new phone takes over what was stored there, and 20 seconds give it time to ask about the
    // request.
    const auto start_again = [&] {
        const std::string folder = ana->folder();
        ana.reset();
        ana.emplace(world, PhoneOptions{.folder = folder});
        ana->wait_for_screen(screens::home);
        ana->pass(20);
    };
    const auto send_and_start_again = [&] {
        accept_contract();
        ana->lose_requests(request);
        ana->touch("Confirm");
        // A short moment for the request to set out and for its code to be kept, but the app ends
        // before she answers any question about it.
        ana->pass(0.1);
        start_again();
    };
    // Plays the lost request arriving late: the order gets the code that the restarted phone still
    // keeps, by which the phone can recognise it as its own.
    const auto arrive = [&] {
        world.run(
            "INSERT INTO Orders (KIND, ORDER_TYPE, PASSENGER_ID, TEMPORARY_TRANSACTION_CODE, PAYMENT_METHOD, "
            "ADR1, LAT1, LON1, ADR2, LAT2, LON2, AMOUNT_TOTAL_PAID) VALUES ('TRIP', 'Ride Pending', 1, '" +
            ana->kept("$D_temporary_Transaction_code") +
            "', 'Cash', 'Avenida 28 Norte 239', '20.6476', '-87.083', 'Calle Laurel 291', '20.6455', "
            "'-87.0795', 100)");
    };
    const auto a_driver_accepts = [&] {
        world.run(
            "UPDATE Orders SET ORDER_TYPE='Ride in Progress', DRIVER_ID=7, VEHICLE_ID=4 WHERE ID=(SELECT ID" +
            pending + ")");
    };
    send_and_start_again();
    ana->touch("Wallet");
    arrive();
    ana->wait_for("Requesting the trip.");
    ana->picture("request_arrives_late");
    EXPECT_EQ(ana->screen(), screens::wallet);
    a_driver_accepts();
    ana->wait_for_screen(screens::driver_coming);

    // Clears the way for a second round: without the order and with the news of its end, she can
    // ask for a ride from home again.
    world.run("DELETE FROM Orders");
    ana->read_news("The Order has been cancelled by the driver");
    go_to_work("Ride");
    send_and_start_again();
    ana->touch("Wallet");
    arrive();
    a_driver_accepts();  // before her phone has asked again
    ana->wait_for_screen(screens::driver_coming);

    // A refusal is a definite answer. After the next start the phone has nothing to wait for and
    // should not go on asking.
    world.run(
        "DELETE FROM Orders; CREATE TRIGGER Refuses BEFORE INSERT ON Orders BEGIN SELECT "
        "RAISE(ABORT,'The wallet balance is too low.'); END");
    ana->read_news("The Order has been cancelled by the driver");
    go_to_work("Ride");
    accept_contract();
    ana->touch("Confirm");
    ana->wait_for("The wallet balance is too low.");
    start_again();
    // The result is thrown away, because only what is asked in the following 20 seconds is to be
    // counted.
    world.requests();
    ana->pass(20);
    const std::vector<std::string> asked = world.requests();
    EXPECT_EQ(std::count(asked.begin(), asked.end(), "-- trips_of_user:"), 0) << "it can't arrive any more";
}

TEST_F(Request, IsOnOfferToNobodyOnceThePassengerHasGivenItUp) {
    confirm("Ride");
    accept_contract();
    // The order exists although she is told of a network error. Her Cancel must therefore also
    // delete it on the server, or a driver could still accept it.
    ana->lose_answers(request);
    ana->touch("Confirm");
    ana->wait_for("Network Error");
    EXPECT_EQ(sent("COUNT(*)"), "1");
    ana->touch("Cancel");
    ana->pass(2);
    EXPECT_EQ(sent("COUNT(*)"), "0");
    EXPECT_EQ(ana->screen(), screens::send_request);
    ana->touch("Confirm");  // he has thought better of it
    wait_for_request();
    EXPECT_EQ(sent("COUNT(*)"), "1");
}

TEST_F(Request, LeavesNothingBehindWhenThePassengerGoesBack) {
    confirm("Ride");
    // Sends a request that either arrives without an answer or doesn't arrive at all; to the phone
    // both look the same. The network is cut before Cancel, so the withdrawal can't get through
    // until a test restores it.
    const auto lose_and_go_back = [&](bool arrives) {
        accept_contract();
        arrives ? ana->lose_answers(request) : ana->lose_requests(request);
        ana->touch("Confirm");
        ana->wait_for("Network Error");
        ana->cut_network(true);
        ana->touch("Cancel");
        ana->touch("img_back_to_confirm_screen");
        ana->wait_for_screen(screens::confirm_ride);
    };
    for (const bool arrives : {true, false}) {
        lose_and_go_back(arrives);
        // Still offline: an order that had arrived is waiting on the server, because the
        // withdrawal hasn't reached it.
        EXPECT_EQ(sent("COUNT(*)"), arrives ? "1" : "0");
        ana->cut_network(false);
        ana->pass(10);
        EXPECT_EQ(sent("COUNT(*)"), "0");
    }
    // Sends all the requests that were given up once more, with the codes noted in Ended_Requests.
    // The server must know them as ended and make no order of them.
    const std::string come_late =
        "INSERT INTO Orders (KIND, ORDER_TYPE, PASSENGER_ID, TEMPORARY_TRANSACTION_CODE) "
        "SELECT 'TRIP', 'Ride Pending', 1, CODE FROM Ended_Requests";
    world.run(come_late);
    EXPECT_EQ(sent("COUNT(*)"), "0") << "what arrives late does nothing";

    lose_and_go_back(true);
    // A driver accepts while the withdrawal is still stuck on the phone. The ride can't be deleted
    // unnoticed any more, so she has to be told.
    world.run(
        "UPDATE Orders SET ORDER_TYPE='Ride in Progress', DRIVER_ID=7, VEHICLE_ID=4 WHERE ID=(SELECT ID" +
        pending + ")");
    ana->cut_network(false);
    ana->wait_for("A driver had taken your request before it could be deleted.");
    ana->touch("OK");

    lose_and_go_back(false);
    // A new request is begun while the withdrawal of the one before is still outstanding. The two
    // differ in their codes, so withdrawing the first must leave the second alone.
    accept_contract();
    ana->cut_network(false);
    ana->touch("Confirm");
    wait_for_request();
    const std::string second = sent("TEMPORARY_TRANSACTION_CODE");
    world.run(come_late);
    EXPECT_EQ(sent("TEMPORARY_TRANSACTION_CODE"), second) << "the first one doesn't replace the second";
}

// It was about the screen that she has left for her driver.
TEST_F(Request, LeavesAnUnansweredQuestionWithItsScreen) {
    world.run("DELETE FROM Orders");
    confirm("Ride");
    accept_contract();
    ana->touch("Confirm");
    wait_for_request();
    ana->open_screen(screens::fleet);
    ana->lose_requests("FROM Fleet WHERE");
    ana->touch("Cars and Drivers");
    ana->wait_for("Network Error");
    // Only the condition of pending is used here: the text is cut at WHERE, because an UPDATE has
    // no place for the FROM before it.
    world.run("UPDATE Orders SET ORDER_TYPE='Ride in Progress', DRIVER_ID=5, VEHICLE_ID=3" +
              pending.substr(pending.find(" WHERE")));
    ana->wait_for("Your driver is on the way");
    ana->touch("Your driver is on the way");
    ana->wait_for_screen(screens::driver_coming);
    // The question about the fleet was still open when she left. On the new screen its Try again
    // would make no sense, so it must be gone.
    EXPECT_FALSE(ana->sees("Network Error"));
}
