// A trip from both seats: two phones on one server, from the request to the last rating.
#include <gtest/gtest.h>

#include <filesystem>
#include <optional>

#include "server/pictures.h"
#include "tests/phone.h"
#include "tests/zone.h"

using namespace tests;

namespace {

// Completes a SELECT whose columns stand before it, hence the leading blank. The highest ID wins,
// so after a second request the checks read the new trip and no longer the one before.
const std::string newest = " FROM Orders WHERE PASSENGER_ID=1 AND KIND='TRIP' ORDER BY ID DESC LIMIT 1";

// Plays a trip through two phones that share one world. The steps build on each other:
// go_online(), ask_for(), accept(), start(), end(), charge(), then review() and rate() in either
// order. They wait for the screen or the order row that the next step needs. trip() and cents()
// read the outcome from the database, past both phones.
class BothSeats : public testing::Test {
  protected:
    BothSeats() {
        server::draw_demo_pictures(photos);
        world.run("UPDATE Vehicles SET CURRENT_STATE='F'");  // Dario alone drives
    }

    // ---- Ana
    void ask_for(const std::string& what, const std::string& method) {
        // A new phone takes the place of the one from an earlier request, so a test can call this
        // again for its next trip.
        ana = Phone(world, {.photos = photos});
        ana->sign_in("ana@demo.test");
        ana->touch(what);
        ana->wait_for_screen(screens::where_to);
        ana->touch("Work Address");
        ana->wait_for_screen(screens::choose_vehicle);
        if (method != "Cash") {
            ana->touch("Change");
            ana->touch(method);
            ana->wait_for_screen(screens::choose_vehicle);
        }
        ana->touch("Sedan");
        ana->wait_for_screen(screens::confirm_ride);
        ana->pass(2);
        ana->touch("Proceed");
        if (what == "Delivery") {
            ana->wait_for("Continue");
            ana->touch("Continue");
        }
        ana->wait_for_screen(screens::send_request);
        ana->touch("Confirm");
        ana->wait_for_screen(screens::find_driver);
        // Also makes sure that trip() reads the new row: a finished ride before it has the type
        // "Ride", so it can't pass for "Ride Pending".
        ana->wait_until([&] { return trip("ORDER_TYPE") == "Ride Pending"; }, "the request");
    }
    void offer_bonus() {
        ana->touch("Offer Additional Incentive Bonus");
        ana->touch("Proceed");
        ana->touch("+ 20%");
        // The button says "+ 20%" with a blank and the result "+20%" without, so this waits for
        // the accepted bonus and not for the button.
        ana->wait_for("+20%");
    }

    // ---- Dario
    void go_online() {
        dario = Phone(world, {.photos = photos});
        dario->sign_in("dario@demo.test");
        dario->touch("Business");
        dario->wait_for("Drive your Vehicle");
        dario->touch("Drive your Vehicle");
        go();
    }
    // Kept apart from go_online() for a driver who is signed in and already on his console, as
    // after a finished trip.
    void go() {
        dario->wait_for("You can go online");
        dario->touch("img_go_button");
        dario->wait_for("Select a Vehicle.");
        dario->pass(0.3);
        dario->touch("UVA-101-A");
        dario->wait_for("You are online");
    }
    void accept() {
        dario->wait_until([&] { return dario->can_use("button_new_ride_notification_accept"); }, "an offer");
        dario->pass(0.3);  // until the card stands still
        dario->touch("ACCEPT");
        dario->wait_until([&] { return trip("PLAN_NAME") != ""; }, "the fare");
        ana->wait_for_screen(screens::driver_coming);
    }
    // The argument is the suffix of the order's columns: "1" leads to LAT1 and LON1, the pickup,
    // and "2" to LAT2 and LON2, the destination.
    void drive_to(const std::string& end) {
        dario->stand_at(std::stod(trip("LAT" + end)), std::stod(trip("LON" + end)), 90);
        dario->pass(2);
    }
    void start() {
        drive_to("1");
        dario->touch("Start Trip");
        // The code passes from one seat to the other: it is read off Ana's screen and typed into
        // Dario's, so the trip starts only if her phone shows the right one.
        dario->type("textfield_inputbox000_text", ana->text("label_seccode"));
        dario->touch("OK");
        dario->wait_for_screen(screens::trip);
        ana->wait_for_screen(screens::trip);
    }
    // Stops short of the charge screen, since a delivery first asks for its code and its proof
    // here.
    void end() {
        drive_to("2");
        dario->wait_for("End Trip");
        dario->touch("End Trip");
    }
    void charge() {
        dario->wait_for_screen(screens::charge);
        dario->touch("Charge this Trip");
        dario->wait_for_screen(screens::rating);
    }
    static void rate(Phone& phone) {
        phone.wait_for_screen(screens::rating);
        phone.touch("Rate this Trip");
        phone.wait_for_screen(screens::home);
    }
    void review() {
        ana->wait_for_screen(screens::charge);
        ana->pass(0.3);  // until a message has opened
        // The message may or may not be there, and sees() is asked just once, so the pause above
        // has to come first.
        if (ana->sees("OK")) ana->touch("OK");
        ana->touch("Review this Trip");
        rate(*ana);
    }

    std::string trip(const std::string& what) { return world.value("SELECT " + what + newest); }
    std::string cents(int user) {
        // Without movements SUM gives NULL; COALESCE turns it into 0, so that std::stod gets a
        // number.
        return world.value("SELECT COALESCE(SUM(CENTS),0) FROM Movements WHERE IN_WALLET='T' AND USER_ID=" +
                           std::to_string(user));
    }

    // Must stay the first member: the folder for the photos comes from it, and the phones,
    // declared last, are destroyed before the world they use.
    World world;
    const std::string photos = world.folder() + "/users_image";
    std::optional<Phone> ana, dario, other;  // he has two
};

TEST_F(BothSeats, SeeTheSameTripAndTheirMoney) {
    go_online();
    ask_for("Ride", "Cash");
    offer_bonus();
    accept();
    ana->pass(2);
    ana->picture("both_ana_waits");
    dario->picture("both_dario_comes");
    start();
    ana->pass(6);
    ana->picture("both_ana_rides");
    dario->picture("both_dario_drives");
    end();
    dario->wait_for_screen(screens::charge);
    dario->picture("both_dario_charges");
    charge();
    ana->wait_for_screen(screens::charge);
    ana->pass(1);
    ana->picture("both_ana_reviews");
    review();
    rate(*dario);
    // Reads as type "Ride", paid "T" and five stars from each side. Nobody has picked any stars,
    // so five is what an untouched rating gives.
    EXPECT_EQ(trip("ORDER_TYPE||PAID||PASSENGER_STARS||DRIVER_STARS"), "RideT55");
}

struct Method {
    std::string name;
    double in_wallet;  // the part of the total that leaves the passenger's wallet
    bool in_cash;
};

TEST_F(BothSeats, PayToTheCentWhateverTheMethod) {
    go_online();
    for (const Method& method : {Method{"Cash", 0, true}, {"Wallet", 1, false}, {"....4242", 0, false}}) {
        SCOPED_TRACE(method.name);
        // Movements add up over the three rounds, so each round compares the change and not the
        // balance.
        const double ana_before = std::stod(cents(1)), dario_before = std::stod(cents(2));
        ask_for("Ride", method.name);
        offer_bonus();
        accept();
        start();
        end();
        charge();
        rate(*dario);
        review();
        // Both are whole cents like the movements, and a double holds whole numbers exactly, so
        // plain equality will do below.
        const double total = std::stod(trip("WHOLE_CENTS(AMOUNT_TOTAL_PAID)")),
                     share = std::stod(trip("WHOLE_CENTS(AMOUNT_FOR_PROVIDER)"));
        EXPECT_EQ(trip("WHOLE_CENTS(AMOUNT_FOR_PROVIDER+AMOUNT_FOR_PLATFORM-AMOUNT_TOTAL_PAID)"), "0");
        EXPECT_EQ(std::stod(cents(1)) - ana_before, -total * method.in_wallet);
        // With cash the driver already holds the whole total, so his wallet gives up the rest: of
        // 11000 cents with a share of 8000 it changes by 8000 - 11000 = -3000. With the other
        // methods it gains the 8000.
        EXPECT_EQ(std::stod(cents(2)) - dario_before, method.in_cash ? share - total : share);
        go_online();
    }
}

TEST_F(BothSeats, BringAPackageWithBothCodesAndAProof) {
    go_online();
    ask_for("Delivery", "Cash");
    accept();
    const std::string delivery_code = trip("OTP2");
    start();
    end();
    dario->wait_for("Provide the security code to confirm the delivery");
    dario->type("textfield_inputbox000_text", delivery_code);
    dario->touch("OK");
    dario->wait_for("Provide a photo and/or description as proof of delivery.");
    dario->picture("both_proof");
    dario->touch("Add Photo");
    dario->touch("img__photo_1");
    dario->touch("Done");
    dario->wait_for("Continue");
    dario->touch("Continue");
    charge();
    rate(*dario);
    review();
    EXPECT_TRUE(std::filesystem::exists(photos + "/Delivery_" + trip("PROOF_PHOTO_ID") + "_Image.jpg"));
}

// Each phone is killed at each step, and the trip goes on where it was.
TEST_F(BothSeats, ComeBackToTheSameTrip) {
    // The folder is read first because it goes with the phone. The old phone must be gone before
    // the new one opens the same folder; a plain assignment would build the new one while the old
    // one still runs. Nobody signs in again: the folder has to be enough.
    const auto restart = [&](std::optional<Phone>& phone, const std::string& screen) {
        const std::string folder = phone->folder();
        phone.reset();
        phone = Phone(world, {.folder = folder, .photos = photos});
        phone->wait_for_screen(screen);
    };
    go_online();
    ask_for("Ride", "Cash");
    accept();
    restart(ana, screens::driver_coming);
    restart(dario, screens::driver_console);
    dario->wait_for("Passenger: Ana Rivero");
    start();
    restart(ana, screens::trip);
    restart(dario, screens::trip);
    end();
    dario->wait_for_screen(screens::charge);
    restart(dario, screens::charge);
    restart(ana, screens::charge);
    charge();
    rate(*dario);
    review();
}

// The driver's other phone lies at home, signed in: it shows his job, and moves no car.
TEST_F(BothSeats, FollowTheCarAndNotTheDriversOtherPhone) {
    const auto car = [&] {
        return world.value("SELECT CURRENT_LAT FROM Vehicles WHERE LICENSEPLATE='UVA-101-A'");
    };
    go_online();
    ask_for("Ride", "Cash");
    accept();
    drive_to("1");
    dario->pass(6);
    const std::string pickup = car();
    Phone at_home(world, {.location = "20.70,-87.03"});
    at_home.send_login("dario@demo.test");
    at_home.wait_for("Passenger: Ana Rivero");
    at_home.pass(6);
    EXPECT_EQ(car(), pickup);
    start();
    at_home.pass(6);
    at_home.wait_for_screen(screens::trip);
    EXPECT_EQ(car(), pickup);

    dario.reset();  // its battery is empty
    // Makes the last position a minute old without letting the phones run. Even then the phone at
    // home must not take over the car by itself; that happens once the driver opens his console on
    // it.
    world.run("UPDATE Vehicles SET POSITION_AT=datetime(POSITION_AT,'-1 minute')");
    at_home.pass(12);
    EXPECT_EQ(car(), pickup) << "he hasn't been home yet";
    at_home.open_screen(screens::business);
    at_home.touch("Drive your Vehicle");
    at_home.wait_until([&] { return car().starts_with("20.7"); }, "the position of the other phone");
}

// He was signed in there before. The first phone stays behind, and its network comes and goes.
TEST_F(BothSeats, FollowTheDriverWhoGoesOnWithHisOtherPhone) {
    // Both phones run in each round, so the one that lost the car has its chance to pull it back.
    // The first round is left unchecked to let the new position arrive.
    const auto expect_car_at = [&](const std::string& place) {
        for (int i = 0; i < 3; ++i) {
            for (Phone* phone : {&*dario, &*other}) phone->pass(6);
            if (i > 0) EXPECT_EQ(world.value("SELECT CURRENT_LAT FROM Vehicles WHERE ID=1"), trip(place));
        }
    };
    other = Phone(world);
    other->sign_in("dario@demo.test");
    go_online();
    ask_for("Ride", "Cash");
    accept();
    start();
    other->go_to_background(true);
    other->go_to_background(false);
    other->pass(2);
    other->open_screen(screens::business);
    other->touch("Drive your Vehicle");
    other->wait_for_screen(screens::trip);
    // The first phone still stands at the pickup, so the latitude of the car tells which of the
    // two it follows.
    other->stand_at(std::stod(trip("LAT2")), std::stod(trip("LON2")));
    expect_car_at("LAT2");
    other->cut_network(true);
    world.run("UPDATE Vehicles SET POSITION_AT=datetime(POSITION_AT,'-1 minute')");
    expect_car_at("LAT2");
    other->cut_network(false);
    other->wait_for("End Trip");
}

TEST_F(BothSeats, WaitAsThePhoneInTheCarTells) {
    go_online();
    ask_for("Ride", "Cash");
    accept();
    Phone at_home(world, {.location = "20.70,-87.03"});
    at_home.send_login("dario@demo.test");
    at_home.wait_for("Passenger: Ana Rivero");
    drive_to("1");
    dario->pass(6);
    const std::string wait = trip("DRIVER_WAITS_UNTIL");
    // Needed for the checks below: two empty values would be equal as well.
    EXPECT_NE(wait, "");
    const auto expect_wait = [&] {
        at_home.pass(3);
        // Some 50 metres from where it lay, so this phone has something new to report, and still
        // neither the wait nor the car may change.
        at_home.stand_at(20.7004, -87.0302);
        at_home.pass(12);
        EXPECT_EQ(trip("DRIVER_WAITS_UNTIL"), wait);
        EXPECT_EQ(world.value("SELECT CURRENT_LAT FROM Vehicles WHERE ID=1"), trip("LAT1"));
    };
    expect_wait();
    at_home.picture("both_dario_left_at_home");
    dario->cut_network(true);  // in a garage
    world.run("UPDATE Vehicles SET POSITION_AT=datetime(POSITION_AT,'-1 minute')");
    expect_wait();
    dario->cut_network(false);
    // Only the phone in the car ends the wait, by driving off.
    dario->stand_at(20.66, -87.09);
    dario->wait_until([&] { return trip("DRIVER_WAITS_UNTIL").empty(); },
                      "the end of a wait that he has left");
}

// It lay beside the first one when the trip began, and the driver has left it there.
TEST_F(BothSeats, FollowTheCarAwayFromAPhoneThatWasLeftBehind) {
    const auto expect_car_at_destination = [&] {
        EXPECT_EQ(world.value("SELECT CURRENT_LAT FROM Vehicles WHERE ID=1"), trip("LAT2"));
    };
    go_online();
    ask_for("Ride", "Cash");
    accept();
    start();
    Phone left_behind(world), without_network(world);
    for (Phone* phone : {&left_behind, &without_network}) {
        phone->send_login("dario@demo.test");
        phone->wait_for_screen(screens::trip);
    }
    without_network.cut_network(true);
    drive_to("2");
    // The phone left behind runs before and after the one in the car, so its position would be the
    // latest if it counted. Rounds 0 to 3 give the server time to tell them apart, and rounds 4 to
    // 6 are checked.
    for (int i = 0; i < 7; ++i) {
        left_behind.pass(6);
        dario->pass(6);
        left_behind.pass(6);
        if (i > 3) expect_car_at_destination();
    }
    end();
    left_behind.wait_for_screen(screens::charge);
    charge();
    rate(*dario);
    dario->open_screen(screens::driver_console);
    go();
    rate(left_behind);
    // This phone sleeps through the end, the charge and the rating. Back on the network it must
    // tell of the end and go home, without taking the car offline, which by now waits for its next
    // trip.
    without_network.pass(20);
    without_network.cut_network(false);
    without_network.wait_for("Your trip has ended.");
    EXPECT_EQ(without_network.screen(), screens::home);
    for (Phone* phone : {&left_behind, &without_network}) phone->pass(12);
    expect_car_at_destination();
    EXPECT_EQ(world.value("SELECT CURRENT_STATE FROM Vehicles WHERE ID=1"), "T");
}

// Both were in the car until the end. Then he takes only one of them along.
TEST_F(BothSeats, FollowTheCarAlsoOnceAPhoneHasMissedTheEnd) {
    go_online();
    ask_for("Ride", "Cash");
    accept();
    start();
    Phone beside(world);
    beside.send_login("dario@demo.test");
    beside.wait_for_screen(screens::trip);
    beside.open_screen(screens::wallet);
    beside.stand_at(std::stod(trip("LAT2")), std::stod(trip("LON2")));
    end();
    beside.pass(20);
    charge();
    rate(*dario);
    dario->open_screen(screens::driver_console);
    go();
    beside.pass(20);
    dario->stand_at(20.66, -87.09);
    dario->pass(12);
    beside.pass(20);
    // Latitude 20.66 and state "T" in one text: the car is where Dario went, and still online. The
    // phone beside him stayed at the destination and knows nothing of the end.
    EXPECT_EQ(world.value("SELECT CURRENT_LAT||CURRENT_STATE FROM Vehicles WHERE ID=1"), "20.66T");
    beside.open_screen(screens::driver_console);
    beside.wait_for("You can go online");
}

TEST_F(BothSeats, FollowTheDriversNextPhoneWhenTheClockTurnsBack) {
    // Lives through the whole test, so the car's last position is stored before the clock turns
    // back. Were its age taken from local time, it would seem to lie in the future and keep the
    // next phone from taking over.
    NightOfTheClocks night;
    go_online();
    ask_for("Ride", "Cash");
    accept();
    drive_to("1");
    dario->pass(6);
    dario.reset();
    night.turn_back();
    Phone next(world, {.location = "20.70,-87.03"});
    next.send_login("dario@demo.test");
    next.wait_for("Passenger: Ana Rivero");
    next.pass(6);
    EXPECT_EQ(world.value("SELECT substr(CURRENT_LAT,1,4) FROM Vehicles WHERE LICENSEPLATE='UVA-101-A'"),
              "20.7");
}

}  // namespace
