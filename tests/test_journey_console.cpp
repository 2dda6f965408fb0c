// The driver at his console: he goes online, is offered jobs, and takes one.
#include <gtest/gtest.h>
#include <httplib.h>

#include <atomic>
#include <filesystem>
#include <optional>
#include <thread>

#include "app/values/encoding.h"
#include "server/web.h"
#include "tests/phone.h"

using namespace tests;

namespace {

// The defaults make a complete ride, and a test names just the fields that matter to it. The code
// is how a test finds its order again, so orders that exist side by side need different ones.
struct Request {
    std::string code = "ABC", pickup = "Avenida 28 Norte 239", destination = "Calle Laurel 291";
    // Both are pasted into the INSERT as they are: the same number of entries in the same order,
    // separated by commas, with texts in their own quotes, such as "DELIVERY, DELIVERY_PHOTO_ID"
    // with "'T', '77'".
    std::string columns = "", values = "";  // more of the order
};

// Each test gets its own server with its own data and a phone for the driver, user 2 with vehicle
// 1. The passenger's side is mostly played by writing into the database, and the phone has to
// notice the change by itself. The static helpers take a phone, so that tests with a second one
// can use them too.
class Console : public testing::Test {
  protected:
    // The members are built before this body runs, so the database is there. It sets all vehicles
    // offline, which is the state that open_console waits for.
    Console() { world.run("UPDATE Vehicles SET CURRENT_STATE='F'"); }

    // It puts a pending order straight into the database, without a passenger's phone. The order
    // costs 100 and goes over 4200 metres, which the offer shows as "$100" and "4.2 km". Addresses
    // and code end up inside quotes in the statement, so they must not contain an apostrophe.
    void ask_for_ride(const Request& request = {}) {
        // Two places of seven fields each, separated by "~~|~~": address, latitude, longitude,
        // three empty ones and the country. The coordinates are the same as in LAT1 to LON2 below.
        const std::string places =
            app::_Enc_base64(request.pickup + "~~|~~20.6476~~|~~-87.083~~|~~~~|~~~~|~~~~|~~MX~~|~~" +
                             request.destination + "~~|~~20.6455~~|~~-87.0795~~|~~~~|~~~~|~~~~|~~MX");
        // The comma belongs to the addition. Without more columns nothing is added, and the list
        // doesn't end in a stray comma.
        const std::string more = request.columns.empty() ? "" : ", " + request.columns;
        const std::string more_values = request.values.empty() ? "" : ", " + request.values;
        world.run(
            "INSERT INTO Orders (KIND, ORDER_TYPE, PASSENGER_ID, VEHICLE_TYPE, PAYMENT_METHOD, CREDIT_CARD, "
            "LAT1, LON1, LAT2, LON2, AMOUNT_TOTAL_PAID, REQUEST_PRICE, AMOUNT_PASSENGER_PLATFORM_USAGE_FEE, "
            "AMOUNT_PROVIDER_PLATFORM_USAGE_FEE, OTP, TOTAL_DISTANCE_TRIP, TEMPORARY_TRANSACTION_CODE, ADR1, "
            "ADR2, GEODATA" +
            more +
            ") VALUES ('TRIP', 'Ride Pending', 1, 'Sedan', 'Cash', 'Cash|', '20.6476', '-87.083', '20.6455', "
            "'-87.0795', 100, 100, 5, 2, '012345', 4200, '" +
            request.code + "', '" + request.pickup + "', '" + request.destination + "', '" + places + "'" +
            more_values + ")");
    }
    // What is asked for can be any SQL expression on the order. Tests join columns with || to
    // compare several in one go, and an empty column then simply adds nothing.
    std::string job(const std::string& what, const std::string& code = "ABC") {
        return world.value("SELECT " + what + " FROM Orders WHERE TEMPORARY_TRANSACTION_CODE='" + code + "'");
    }
    // "T" is online and "F" is offline, read from the server's record and not from what the phone
    // shows.
    std::string vehicle_state() { return world.value("SELECT CURRENT_STATE FROM Vehicles WHERE ID=1"); }

    static constexpr double slide = 0.3;  // seconds, until a card or a list stands still

    // It starts from a phone where nobody is signed in, and it expects a driver who is offline and
    // has no job. With a job the console shows the passenger instead, and the last wait would
    // fail.
    static void open_console(Phone& phone, const std::string& email = "dario@demo.test") {
        phone.sign_in(email);
        phone.touch("Business");
        phone.wait_for("Drive your Vehicle");
        phone.touch("Drive your Vehicle");
        phone.wait_for("You can go online");
    }
    static void open_vehicles(Phone& phone) {
        phone.touch("img_go_button");
        phone.wait_for("Select a Vehicle.");
        phone.pass(slide);
    }
    // It needs the console in its offline state, because it begins with the button for going
    // online. The return from it means that the phone shows him online, so a test can ask for a
    // ride right after it.
    static void go_online(Phone& phone, const std::string& vehicle = "UVA-101-A") {
        open_vehicles(phone);
        phone.touch(vehicle);
        phone.wait_for("You are online");
    }
    void begin_work() {
        open_console(dario);
        go_online(dario);
    }
    // It returns when an offer stands still and can be accepted. One look isn't enough: after a
    // rejection or a lapse the old card can still be usable for a moment while it slides away. If
    // the button is gone after the slide, the wait begins again for the next offer.
    static void wait_for_offer(Phone& phone) {
        const auto is_there = [&] { return phone.can_use("button_new_ride_notification_accept"); };
        do {
            phone.wait_until(is_there, "an offer");
            phone.pass(slide);
        } while (!is_there());  // it was the one before, on its way out
    }
    // This is a look at the present moment without any wait. To expect an offer use
    // wait_for_offer; to expect none, let time pass first.
    static bool has_offer(Phone& phone) { return phone.sees("ACCEPT"); }

    // The order of these two matters: the phone is built with the world and needs it until its own
    // end, and members are destroyed in reverse order.
    World world;
    Phone dario{world};
};

TEST_F(Console, LeadsFromOfflineToAJob) {
    open_console(dario);
    dario.picture("console_offline");
    open_vehicles(dario);
    dario.picture("console_vehicles");
    // Leaving the list without a choice must not put him online, so go_online can start from the
    // same state again.
    dario.key("back");
    EXPECT_FALSE(dario.sees("Select a Vehicle."));
    go_online(dario);
    // The two columns are joined without a space: "T" for online and "Zona Caribe" for the area.
    EXPECT_EQ(world.value("SELECT CURRENT_STATE||CURRENT_GEOFENCE FROM Vehicles WHERE ID=1"), "TZona Caribe");
    dario.picture("console_online");

    ask_for_ride({.columns = "AMOUNT_BONUS", .values = "20"});
    wait_for_offer(dario);
    for (const char* text : {"Passenger Pickup from", "Avenida 28 Norte 239", "Calle Laurel 291",
                             "Cost: $100  Distance: 4.2 km", "Cash"})
        EXPECT_TRUE(dario.sees(text)) << text;
    EXPECT_TRUE(dario.sees("Additional Incentive: + 20%\nCost: $120"));
    dario.picture("console_offer");
    // The second touch must not take the job or share the fare a second time; the amounts below
    // would show it.
    dario.touch_twice("ACCEPT");
    // Accepting and sharing the fare are separate steps on the server. PLAN_NAME is filled by the
    // second one, so the amounts may be read from then on.
    dario.wait_until([&] { return job("PLAN_NAME") == "Conductor 15%"; }, "the fare");
    EXPECT_EQ(job("ORDER_TYPE||' '||DRIVER_ID||' '||VEHICLE_ID"), "Ride in Progress 2 1");
    // The bonus of 20% makes 120 out of 100. The plan keeps 15% of that, 18, and the two usage
    // fees of 5 and 2 come on top: 25 for the platform, 95 for the driver. The bonus is then set
    // to 0, as it is already part of the total.
    EXPECT_EQ(job("AMOUNT_TOTAL_PAID||' '||AMOUNT_FOR_PROVIDER||' '||AMOUNT_FOR_PLATFORM||' '||AMOUNT_BONUS"),
              "120 95 25 0");
    dario.pass(2);
    dario.picture("console_job");
    EXPECT_FALSE(has_offer(dario));
    EXPECT_TRUE(dario.sees("Passenger: Ana Rivero"));
}

TEST_F(Console, GivesNoJobForLessThanWasTold) {
    begin_work();
    ask_for_ride({.columns = "AMOUNT_BONUS", .values = "20"});
    wait_for_offer(dario);
    // The card on the phone still says $120 while the order is back at $100. Accepting must
    // compare the two and leave the order pending.
    world.run("UPDATE Orders SET AMOUNT_BONUS=0 WHERE TEMPORARY_TRANSACTION_CODE='ABC'");
    dario.touch("ACCEPT");
    dario.pass(1);
    EXPECT_EQ(job("ORDER_TYPE"), "Ride Pending") << "the passenger has taken his bonus back";
    // The same order comes again with its new price, and now what he sees and what he gets are
    // equal, so the second touch succeeds.
    wait_for_offer(dario);
    EXPECT_FALSE(dario.sees("Additional Incentive"));
    dario.touch("ACCEPT");
    dario.wait_until([&] { return job("ORDER_TYPE") == "Ride in Progress"; }, "the job");
}

// A server may say "OK" without a look at what its database has made of it.
TEST_F(Console, HasNoJobThatItsRecordGivesToNobody) {
    begin_work();
    ask_for_ride();
    wait_for_offer(dario);
    // The trigger undoes the assignment as soon as a vehicle is written into the order. The
    // request itself works, but the record names nobody afterwards, so the phone may show the job
    // only if the record gives it to him.
    world.run(
        "CREATE TRIGGER Nobody_Gets_It AFTER UPDATE OF VEHICLE_ID ON Orders BEGIN "
        "UPDATE Orders SET DRIVER_ID=0, ORDER_TYPE='Ride Pending' WHERE ID=NEW.ID; END");
    dario.touch("ACCEPT");
    dario.wait_for("This ride is no longer available.");
    dario.wait_for("You are online");
}

TEST_F(Console, TellsWhyADriverCantGoOnline) {
    open_console(dario);
    // One refusal from start to end: the reason appears, the list of vehicles stays closed, and
    // "back" with a pause clears the message so that the next case starts clean.
    const auto refuses = [&](const std::string& why) {
        dario.touch("img_go_button");
        dario.wait_for(why);
        EXPECT_FALSE(dario.sees("Select a Vehicle."));
        dario.key("back");
        dario.pass(5);
    };
    dario.stand_at(20.40, -87.30);
    refuses("Your vehicle belongs to Zona Caribe. It can only operate in that area.");
    dario.lose_position();
    refuses("Your location is disabled");
    // He is back in his area, so that neither place nor position can be the reason for the
    // refusals that follow.
    dario.stand_at(20.6476, -87.0830);

    // The debit is inserted from a SELECT on his wallet, so the amount can be an expression on its
    // columns, such as the balance plus a cent. The number has to be a different one for each
    // debit.
    const auto owe = [&](const std::string& number, const std::string& amount) {
        world.run(
            "INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, PASSENGER_ID, AMOUNT_TOTAL_PAID) SELECT "
            "'FEE', 'Wallet Admin Debit', '" +
            number + "', 2, " + amount + " FROM Wallets WHERE USER_ID=2");
    };
    // This leaves him at -0.01: a single cent of debt is enough to be refused.
    owe("all", "WALLET_BALANCE+0.01");
    refuses("To go online, please top up your wallet.");
    dario.cut_network(true);
    refuses("Network Error");
    dario.cut_network(false);

    world.run("UPDATE Users SET CREDIT_LIMIT=100 WHERE ID=2");
    // With a credit limit of 100 the -0.01 would be allowed. Another 100 brings him to -100.01,
    // again one cent too far.
    owe("limit", "100");
    Phone again(world);
    again.sign_in("dario@demo.test");
    again.pass(2);
    again.open_screen(screens::driver_console);
    again.wait_for("You can go online");
    again.touch("img_go_button");
    again.wait_for("All your vehicles and businesses are idle");
    world.run(
        "INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, PASSENGER_ID, AMOUNT_TOTAL_PAID) "
        "VALUES ('WALLET', 'Wallet Admin Credit', 'back', 2, 500)");
}

TEST_F(Console, ShowsOnlyWhatTheServerHasConfirmed) {
    open_console(dario);
    open_vehicles(dario);
    // The approval ends while the list is already open, so the phone offers a vehicle that the
    // server will refuse. The touch alone must not show him online.
    world.run("UPDATE Vehicles SET APPROVED='F' WHERE ID=1");
    dario.touch("UVA-101-A");
    dario.wait_for("No vehicles available to work.");
    EXPECT_FALSE(dario.sees("You are online"));
    dario.touch("OK");
    dario.pass(1);
    world.run("UPDATE Vehicles SET APPROVED='T'");

    dario.open_screen(screens::driver_console);
    dario.wait_for("You can go online");
    open_vehicles(dario);
    // The server hears the request, but its answer gets lost. Right after the touch the phone must
    // not claim that he is online; it may do so when a repeated request has been answered.
    dario.lose_answers("CURRENT_GEOFENCE");
    dario.touch("UVA-101-A");
    EXPECT_FALSE(dario.sees("You are online"));
    dario.wait_for("You are online");
    EXPECT_EQ(vehicle_state(), "T");
    dario.touch("img_off_button");
    dario.wait_for("You can go online");
    EXPECT_EQ(vehicle_state(), "F");
}

TEST_F(Console, GoesOnBehindOtherScreensAndInTheBackground) {
    begin_work();
    dario.touch("Wallet");
    dario.wait_for_screen(screens::wallet);
    dario.pass(3);
    dario.open_screen(screens::driver_console);
    // There is no wait before this check, so the state has to come from the phone itself.
    EXPECT_TRUE(dario.sees("You are online")) << "without asking the server";

    // The shift ends on the server without the phone being told. The return from the background is
    // the moment when it must ask and correct what it shows.
    world.run("UPDATE Vehicles SET CURRENT_STATE='F'");
    dario.go_to_background(true);
    dario.go_to_background(false);
    dario.wait_for("You can go online");
    dario.pass(10);
    EXPECT_FALSE(has_offer(dario));
}

// The next driver gets what this one doesn't see.
TEST_F(Console, AnOfferBehindAnotherScreenLapsesUnseen) {
    begin_work();
    dario.touch("Wallet");
    dario.wait_for_screen(screens::wallet);
    ask_for_ride();
    // Ten seconds are twice the life of an offer, so this one has run out completely behind the
    // wallet.
    for (int second = 0; second < 10; ++second) {
        dario.pass(1);
        EXPECT_FALSE(has_offer(dario));
    }
    // A lapse that he couldn't see must not count as his rejection, or the order would not be
    // offered to him when he is back at the console.
    EXPECT_EQ(world.value("SELECT COUNT(*) FROM Rejections"), "0");
    dario.open_screen(screens::driver_console);
    wait_for_offer(dario);
    dario.touch("ACCEPT");
    dario.wait_for("Passenger: Ana Rivero");
}

// Passengers see no car whose driver hasn't asked for them.
TEST_F(Console, WhoLosesHisPassengerIsOffline) {
    const auto lose_passenger = [&] {
        // The highest ID so far serves as the code. The insert that follows raises it, so the
        // second call gets a different code and job queries can't mix the orders up.
        ask_for_ride({.code = std::to_string(std::stoi(world.value("SELECT MAX(ID) FROM Orders")))});
        wait_for_offer(dario);
        dario.touch("ACCEPT");
        dario.wait_for("Passenger: Ana Rivero");
    };
    // It cancels whatever ride he has in progress, without needing its code, and waits until his
    // phone has told him on the screen where he is.
    const auto cancel = [&] {
        world.run(
            "UPDATE Orders SET ORDER_TYPE='Ride Cancelled by Customer' WHERE ORDER_TYPE='Ride in Progress' "
            "AND DRIVER_ID=2");
        dario.wait_for("The Order has been cancelled by the passenger");
    };
    begin_work();
    lose_passenger();
    cancel();
    dario.wait_for("You can go online");
    EXPECT_EQ(vehicle_state(), "F");
    go_online(dario);
    lose_passenger();
    // The same loss again, now with the console hidden. The message comes over the wallet, the
    // screen stays, and the vehicle goes offline all the same.
    dario.touch("Wallet");
    dario.wait_for_screen(screens::wallet);
    cancel();
    dario.pass(10);
    EXPECT_EQ(vehicle_state(), "F");
    EXPECT_EQ(dario.screen(), screens::wallet);
    dario.open_screen(screens::driver_console);
    dario.wait_for("You can go online");
}

TEST_F(Console, AsksForAVehicleOnNoOtherScreen) {
    open_console(dario);
    // Without a name it holds back all answers, so the question that the button has started is
    // still open when he changes the screen. Its late answer must not open the list there.
    dario.hold_answers();
    dario.touch("img_go_button");
    dario.touch("Favorite");
    dario.let_answers();
    dario.pass(3);
    EXPECT_EQ(dario.screen(), screens::favourites);
    EXPECT_FALSE(dario.sees("Select a Vehicle."));
}

TEST_F(Console, TheNextUserBeginsOffline) {
    begin_work();
    ask_for_ride();
    // The search for jobs has left the phone in his name, and its answer would contain an offer.
    // It is let through after he has signed off, when it no longer concerns anybody on this phone.
    dario.hold_answers("Search_Pending_Trips");
    dario.pass(1.5);
    dario.open_screen("990p");
    dario.touch("sign off");
    dario.let_answers();
    // Another driver signs in on the same phone. Neither his online state nor his offer may pass
    // over to her.
    open_console(dario, "celia@demo.test");
    dario.pass(5);
    EXPECT_TRUE(dario.sees("You can go online"));
    EXPECT_FALSE(has_offer(dario));
}

TEST_F(Console, WhoSignsOffWithoutNetworkIsOfferedNothing) {
    begin_work();
    dario.cut_network(true);
    dario.open_screen("990p");
    dario.touch("sign off");
    // Nobody is signed in any more, but the phone still owes the server the end of the shift and
    // has to send it once it can. Otherwise the vehicle would go on counting as online.
    dario.cut_network(false);
    dario.wait_until([&] { return vehicle_state() == "F"; }, "the vehicle to go offline");
}

TEST_F(Console, TellsADriverWhoseApprovalHasEnded) {
    begin_work();
    // Nothing is touched after this, so the phone has to learn of it from its regular questions to
    // the server.
    world.run("UPDATE Vehicles SET APPROVED='F' WHERE ID=1");
    dario.wait_for("Your vehicle is not online any more.");
    dario.wait_for("You can go online");
    EXPECT_EQ(vehicle_state(), "F");
}

// The staff disables him. Whom he has promised to fetch he brings to where she wants to go, and nobody else.
TEST_F(Console, LeavesADisabledDriverThePassengerWhomHeHas) {
    // "F" disables the driver's account and "T" enables it again. The vehicle keeps its own
    // approval, so just the account is tested here.
    const auto set_account = [&](const std::string& status) {
        world.run("UPDATE Users SET STATUS='" + status + "' WHERE ID=2");
    };
    begin_work();
    ask_for_ride();
    wait_for_offer(dario);
    // The offer is already on his screen when he is disabled. The server has to check the account
    // when he accepts, not just when it searches jobs for him.
    set_account("F");
    dario.touch("ACCEPT");
    dario.wait_for("Your vehicle is not online any more.");
    EXPECT_EQ(job("ORDER_TYPE"), "Ride Pending") << "for the next driver";

    set_account("T");
    dario.open_screen(screens::driver_console);
    dario.wait_for("You can go online");
    EXPECT_EQ(vehicle_state(), "F") << "he says himself when he works again";
    go_online(dario);
    wait_for_offer(dario);
    // The server gives him the job, but his phone doesn't hear of it. He is disabled in this gap,
    // and the repeated question must still find the job his, since it was his before.
    dario.lose_answers("/Accept_Pending_Trip");
    dario.touch("ACCEPT");
    dario.wait_until([&] { return job("ORDER_TYPE") == "Ride in Progress"; }, "the job");
    set_account("F");
    dario.wait_for("Passenger: Ana Rivero");
    dario.pass(10);
    EXPECT_TRUE(dario.sees("Passenger: Ana Rivero"));
    // The trip is moved to its end by writing the marks of both sides, so the trip screen needn't
    // be played. His phone must follow to the payment although he is disabled.
    world.run(
        "UPDATE Orders SET TRIP_STARTED_BY_DRIVER='T', TRIP_STARTED_BY_PASSENGER='T', "
        "TRIP_ENDED_BY_DRIVER='T' WHERE ID=" +
        job("ID"));
    dario.wait_for_screen(screens::charge);
    dario.touch("Charge this Trip");
    dario.wait_for_screen(screens::rating);
    // ORDER_TYPE has gone from "Ride in Progress" to "Ride", and PAID is "T", joined as "RideT".
    EXPECT_EQ(job("ORDER_TYPE||PAID"), "RideT");

    dario.touch("Rate this Trip");
    dario.wait_for_screen(screens::home);
    dario.open_screen(screens::driver_console);
    dario.wait_for("You can go online");
    // The promised ride is done, and from now on the disabled account counts again.
    dario.touch("img_go_button");
    dario.wait_for("No vehicles available to work.");
}

// The driver cancels his plan on another phone, or it runs out.
TEST_F(Console, APlanSharesWhatWasAcceptedWithItAndGetsNothingNew) {
    const std::string vehicle = "UPDATE Vehicles SET ", over = "PLAN_COVERAGE_EXPIRES_YYYY_MM_DD=";
    begin_work();
    // Two ways for a plan to end: its last day has passed, or it has no name any more. Each is a
    // piece of SQL that is appended to the update of the vehicles.
    for (const std::string end : {over + "'2020_01_01'", std::string("PLAN_NAME=''")}) {
        SCOPED_TRACE(end);
        // The length of the text makes a different code for each round: 45 characters give
        // "CODE45" and 12 give "CODE12".
        const std::string code = "CODE" + std::to_string(end.size());
        ask_for_ride({.code = code, .columns = "AMOUNT_BONUS", .values = "20"});
        wait_for_offer(dario);
        // A lost request delays the sharing of the fare. That opens the gap in which the plan can
        // end after the job was accepted but before the amounts are written.
        dario.lose_requests("COMMISSION_TYPE");
        dario.touch("ACCEPT");
        dario.wait_for("Passenger: Ana Rivero");
        world.run(vehicle + end);
        dario.wait_until([&] { return job("PLAN_NAME", code) != ""; }, "the fare");
        // Still the 15% of the plan with which he accepted: 120 less 18 and 7 is 95.
        EXPECT_EQ(job("AMOUNT_TOTAL_PAID||' '||AMOUNT_FOR_PROVIDER", code), "120 95");

        // The plan is put back and the job cancelled, so the next round starts with a driver who
        // may work and has no passenger. After the cancellation he is offline and has to go online
        // again.
        world.run(vehicle + "PLAN_NAME='Conductor 15%'");
        world.run(vehicle + "PLAN_ON='T', " + over + "''");
        world.run("UPDATE Orders SET ORDER_TYPE='Ride Cancelled by Customer' WHERE ID=" + job("ID", code));
        dario.wait_for("You can go online");
        go_online(dario);
    }
    ask_for_ride();
    wait_for_offer(dario);
    // Here the plan ends before he accepts, so there is nothing to share by and the server must
    // refuse.
    world.run(vehicle + "PLAN_NAME=''");
    dario.touch("ACCEPT");
    dario.wait_for("Your vehicle is not online any more.");
    dario.wait_for("You can go online");
    EXPECT_EQ(job("ORDER_TYPE"), "Ride Pending") << "for the next driver";
}

// Neither a lost network nor a lost approval keeps a driver from the passenger whom he has promised to fetch.
TEST_F(Console, LeadsBackToAJobInAnyCase) {
    begin_work();
    ask_for_ride();
    wait_for_offer(dario);
    dario.touch("ACCEPT");
    dario.wait_for("Passenger: Ana Rivero");
    dario.wait_until([&] { return job("PLAN_NAME") != ""; }, "the fare");
    // Without network the console can't ask for his job when he opens it again. It has to show the
    // one that the phone already knows, with the button to cancel it.
    dario.cut_network(true);
    dario.touch("Business");
    dario.touch("Drive your Vehicle");
    dario.pass(3);
    EXPECT_TRUE(dario.sees("Passenger: Ana Rivero"));
    EXPECT_TRUE(dario.can_use("img_cancel_trip2"));

    world.run("UPDATE Vehicles SET APPROVED='F' WHERE ID=1");
    // A phone without any memory of the job, and a vehicle that is no longer approved: it has to
    // get the job from the server nevertheless.
    Phone again(world);
    again.sign_in("dario@demo.test");
    again.touch("Business");
    again.touch("Drive your Vehicle");
    again.wait_for("Passenger: Ana Rivero");
}

TEST_F(Console, AnOfferLastsFiveSeconds) {
    begin_work();
    ask_for_ride();
    wait_for_offer(dario);
    // At least 0.3 seconds of the five have gone in wait_for_offer. Four more make 4.3, when the
    // card must still be there; another 1.2 make 5.5, when it must have gone.
    dario.pass(4);
    EXPECT_TRUE(has_offer(dario));
    dario.pass(1.2);
    EXPECT_FALSE(has_offer(dario));
    EXPECT_TRUE(dario.shows("img__late_touch")) << "his finger may be on its way to it";

    // A lapsed order is offered to him again. This time it disappears from the server, and the
    // card must go after 1.5 seconds, long before its time is over, so the phone checks the order
    // while it shows it.
    wait_for_offer(dario);
    world.run("DELETE FROM Orders WHERE TEMPORARY_TRANSACTION_CODE='ABC'");
    dario.pass(1.5);
    EXPECT_FALSE(has_offer(dario)) << "nobody asks for it any more";
}

TEST_F(Console, TellsWhoWasTooLate) {
    begin_work();
    // The regular check of the order would take the card away before he can touch it. With its
    // answers held back, ACCEPT is the first to find out.
    dario.hold_answers("Verify_Pending_Trip_Status");
    // The message that is expected also serves as the code of the order, which keeps the two cases
    // apart. The change happens while the card is on the screen.
    const auto accept_after = [&](const std::string& change, const std::string& answer) {
        ask_for_ride({.code = answer});
        wait_for_offer(dario);
        world.run(change);
        dario.touch("ACCEPT");
        dario.wait_for(answer);
        dario.picture("console_too_late");
        // A new offer arrives while the message about the last one still shows. Both must be
        // readable at the same time, which is why the labels are tested for being uncovered and
        // not just for being there.
        ask_for_ride({.code = "after " + answer});
        wait_for_offer(dario);
        EXPECT_TRUE(dario.sees(answer));
        for (const char* part : {"destination", "pickup_initial_adr", "cost_distance"})
            EXPECT_TRUE(dario.can_use(std::string("label_new_ride_notification_") + part)) << "covered";
        dario.picture("console_next_offer");
        dario.touch("REJECT");
        dario.pass(6);
        EXPECT_FALSE(dario.sees(answer));
        EXPECT_TRUE(dario.sees("You are online"));
        // The second order goes to another driver. Left pending, it could be offered again and
        // would be hit by the change of the next case, which touches all pending orders.
        world.run(
            "UPDATE Orders SET ORDER_TYPE='Ride in Progress', DRIVER_ID=7, VEHICLE_ID=4 "
            "WHERE TEMPORARY_TRANSACTION_CODE='after " +
            answer + "'");
    };
    accept_after(
        "UPDATE Orders SET ORDER_TYPE='Ride in Progress', DRIVER_ID=7, VEHICLE_ID=4 "
        "WHERE ORDER_TYPE='Ride Pending'",
        "This ride has already been taken.");
    accept_after("DELETE FROM Orders WHERE ORDER_TYPE='Ride Pending'", "This ride is no longer available.");
}

TEST_F(Console, ARejectedJobDoesntComeBack) {
    begin_work();
    ask_for_ride();
    wait_for_offer(dario);
    // The server doesn't hear the first rejection and would go on offering the order. The phone
    // has to remember it and send it again, and the count below shows that it arrives once.
    dario.lose_requests("Reject_Pending_Trip");
    dario.touch("REJECT");
    for (int second = 0; second < 10; ++second) {
        dario.pass(1);
        EXPECT_FALSE(has_offer(dario));
    }
    EXPECT_EQ(world.value("SELECT COUNT(*) FROM Rejections"), "1");
}

TEST_F(Console, LateAnswersBelongToTheirOffer) {
    begin_work();
    ask_for_ride({.pickup = "Calle Uno"});
    wait_for_offer(dario);
    // A question about the first order is under way when he rejects it. Its answer is let through
    // when the second card is on the screen and must not remove that one.
    dario.hold_answers("Verify_Pending_Trip_Status");
    dario.pass(1);
    dario.touch("REJECT");
    world.run("DELETE FROM Orders WHERE TEMPORARY_TRANSACTION_CODE='ABC'");
    ask_for_ride({.code = "DEF", .pickup = "Calle Dos"});
    dario.wait_for("Calle Dos");
    dario.let_answers();
    dario.pass(0.5);
    EXPECT_TRUE(has_offer(dario)) << "the first one has gone, not this one";

    dario.touch("img_off_button");
    dario.wait_for("You can go online");
    go_online(dario);
    // The second order is still pending, so this search brings an offer. He goes offline before
    // its answer arrives, and the answer must neither show the card nor put him online again.
    dario.hold_answers("Search_Pending_Trips");
    dario.pass(1.5);
    dario.touch("img_off_button");
    dario.wait_for("You can go online");
    dario.let_answers();
    dario.pass(2);
    EXPECT_FALSE(has_offer(dario));
    EXPECT_TRUE(dario.sees("You can go online"));
}

TEST_F(Console, KeepsAJobWhoseAnswersGetLost) {
    begin_work();
    ask_for_ride({.columns = "AMOUNT_BONUS", .values = "10"});
    wait_for_offer(dario);
    // Losses at each step: twice when accepting, once when the plan is asked for, twice when the
    // amounts are written. The server has already done what the lost answers were about, so a
    // repetition must not do it again.
    dario.lose_answers("Accept_Pending_Trip", 2);
    dario.lose_answers("Trip_Plans");
    dario.lose_answers("AMOUNT_BONUS=0", 2);
    dario.touch("ACCEPT");
    dario.wait_for("Passenger: Ana Rivero");
    dario.wait_until([&] { return job("PLAN_NAME") != ""; }, "the fare");
    // A minute gives late repetitions the time to do damage. Applied twice, the bonus of 10% would
    // make 121 out of 110. The driver's share is 110 less 16.50 and 7, which is 86.50.
    dario.pass(60);
    EXPECT_EQ(job("AMOUNT_TOTAL_PAID||' '||AMOUNT_FOR_PROVIDER||' '||AMOUNT_BONUS"), "110 86.5 0") << "once";
}

// "O" in place of "OK", a hotel's page, the answer to a question that was asked twice: the job is his, or he
// gets it once the server has heard him.
TEST_F(Console, KeepsAJobWhateverAnswersInPlaceOfTheServer) {
    begin_work();
    for (const auto& [name, stranger] : {NamedStranger{"CutAnswer", Stranger::cut_answer},
                                         {"HalfAnswer", Stranger::half_answer},
                                         {"SignInPage", Stranger::sign_in_page},
                                         {"Repeat", Stranger::repeat}}) {
        SCOPED_TRACE(name);
        ask_for_ride({.code = name});
        wait_for_offer(dario);
        // The offer already stands when the stranger comes in, so the request that is disturbed is
        // the one for accepting.
        world.let_in(stranger, "Accept_Pending_Trip");
        dario.touch("ACCEPT");
        dario.wait_for("Passenger: Ana Rivero");
        // The passenger's name on the screen isn't enough: the server's record has to name him
        // too, or he would drive to somebody who waits for another driver.
        EXPECT_EQ(job("DRIVER_ID", name), "2");
        // The job is ended so that he is free for the next round. He is offline afterwards, as
        // with other cancellations.
        world.run("UPDATE Orders SET ORDER_TYPE='Ride Cancelled by Customer' WHERE ID=" + job("ID", name));
        dario.wait_for("You can go online");
        go_online(dario);
    }
}

// On a slow network he goes on with his second phone. Whatever has become of the job when the first one hears
// of it, he can work on with that one, too.
TEST_F(Console, EndsAcceptingWhateverHasBecomeOfTheJob) {
    // It leaves the job in between: the server has given it to him, but his phone still waits for
    // the answer. What happens next on the server is news to this phone.
    const auto accept_on_slow_network = [&](const std::string& code) {
        ask_for_ride({.code = code});
        wait_for_offer(dario);
        dario.hold_answers("/Accept_Pending_Trip");
        dario.touch("ACCEPT");
        dario.wait_until([&] { return job("DRIVER_ID", code) == "2"; }, "the job");
    };
    const auto start_again = [&] {
        dario.open_screen(screens::driver_console);
        dario.wait_for("You can go online");
        go_online(dario);
    };
    begin_work();
    accept_on_slow_network("first");
    // The same driver on another phone. It is led to his job at once, since it learns of it from
    // the server and not from the first phone.
    Phone other(world);
    other.send_login("dario@demo.test");
    other.wait_for("Start Trip");
    other.touch("Start Trip");
    // This is the OTP that ask_for_ride has written into the order; the trip starts with it.
    other.type("textfield_inputbox000_text", "012345");
    other.touch("OK");
    other.wait_for_screen(screens::trip);
    // The answer to his ACCEPT arrives now, when the trip is already under way. The phone must go
    // to the trip and not to a passenger who has yet to be fetched.
    dario.let_answers();
    dario.wait_for_screen(screens::trip);
    // He stands at the destination of the order, LAT2 and LON2, and that makes the button to end
    // the trip appear.
    other.stand_at(20.6455, -87.0795);
    other.wait_for("End Trip");
    other.touch("End Trip");
    other.wait_for_screen(screens::charge);
    other.touch("Charge this Trip");
    other.wait_for_screen(screens::rating);
    dario.wait_for("Your trip has ended.");
    dario.picture("console_job_of_other_phone");
    start_again();

    const std::string ended = "TRIP_STARTED_BY_DRIVER='T', TRIP_ENDED_BY_DRIVER='T'";
    // Each case changes the order while the answer is held and names the screen on which he has to
    // end up. A trip that has ended without payment leads to the charge; a paid or a cancelled one
    // leaves nothing to do but the console.
    const struct {
        std::string code, columns, screen;
    } cases[] = {{"ended", ended, screens::charge},
                 {"paid", ended + ", PAID='T'", screens::driver_console},
                 {"cancelled", "ORDER_TYPE='Ride Cancelled by Driver'", screens::driver_console}};
    for (const auto& [code, columns, screen] : cases) {
        SCOPED_TRACE(code);
        accept_on_slow_network(code);
        world.run("UPDATE Orders SET " + columns + " WHERE TEMPORARY_TRANSACTION_CODE='" + code + "'");
        dario.let_answers();
        dario.wait_for_screen(screen);
        // This settles the unpaid trip of the first case, so that the console is free again. The
        // other two aren't affected: one is paid already, and the cancelled one has another
        // ORDER_TYPE.
        world.run("UPDATE Orders SET PAID='T' WHERE ORDER_TYPE='Ride in Progress' AND DRIVER_ID=2");
        start_again();
    }
}

TEST_F(Console, TakesUpAJobAfterARestart) {
    // The optional allows this phone to be ended in the middle of the test, before a second one
    // starts from its folder.
    std::optional<Phone> phone(std::in_place, world);
    open_console(*phone);
    go_online(*phone);
    ask_for_ride({.columns = "AMOUNT_BONUS", .values = "10"});
    wait_for_offer(*phone);
    phone->hold_answers("Accept_Pending_Trip");
    phone->touch("ACCEPT");
    phone->pass(1);
    // PLAN_NAME adds nothing here, which proves that the phone is stopped between accepting and
    // sharing the fare.
    EXPECT_EQ(job("ORDER_TYPE||PLAN_NAME"), "Ride in Progress");
    const std::string folder = phone->folder();
    phone.reset();

    Phone again(world, {.folder = folder});
    // The phone goes to the console by itself, without a sign-in or a touch, because the job was
    // begun but not finished. It then has to make up for the sharing, including the bonus that
    // turns 100 into 110.
    again.wait_for_screen(screens::driver_console);
    again.wait_for("Passenger: Ana Rivero");
    again.wait_until([&] { return job("PLAN_NAME") != ""; }, "the fare");
    EXPECT_EQ(job("AMOUNT_TOTAL_PAID"), "110");
}

TEST_F(Console, ShowsWhatIsToBeBrought) {
    // On this small screen the longest texts and all the additions to an offer have to fit, hence
    // the long addresses, the bonus and the package below.
    Phone small(world, {.width = 360, .height = 640});
    open_console(small);
    go_online(small);
    const std::string pictures = world.folder() + "/users_image/";
    // The picture gets the name that belongs to the DELIVERY_PHOTO_ID '77' of the order below, so
    // that the details have one to show.
    std::filesystem::copy_file(pictures + "icon_vehicle_type__1.png", pictures + "Delivery_77_Image.jpg");
    ask_for_ride({.pickup = "Avenida Constituyentes de la Paz 12893, Fraccionamiento Las Palmas de Mar",
                  .destination = "Calle Vicente Rivera Palacios Norte 2291, entre Avenida 115 y Avenida 120",
                  .columns = "AMOUNT_BONUS, DELIVERY, DELIVERY_PHOTO_ID, DELIVERY_DESCRIPTION",
                  .values = "70, 'T', '77', 'Una caja con dos libros y una planta que no debe ir acostada'"});
    wait_for_offer(small);
    EXPECT_TRUE(small.sees("Package Pickup from"));
    small.picture("console_small_offer");
    small.touch("img_new_ride_notification_more_info");
    small.wait_for("Package Delivery Details");
    EXPECT_TRUE(small.sees("Una caja con dos libros y una planta que no debe ir acostada"));
    // Twenty seconds are four times the life of an offer. While he reads the details its time must
    // not run, or the card would be gone when he comes back.
    small.pass(20);
    small.picture("console_small_details");
    small.key("back");
    EXPECT_TRUE(has_offer(small)) << "its time has stood still";
    // The photo is taken out of the order for the next offer, which then has to show the
    // description alone.
    world.run("UPDATE Orders SET DELIVERY_PHOTO_ID='' WHERE TEMPORARY_TRANSACTION_CODE='ABC'");
    small.pass(5);
    EXPECT_FALSE(has_offer(small));

    wait_for_offer(small);
    small.touch("img_new_ride_notification_more_info");
    small.wait_for("No Image Available");
    small.picture("console_small_description");
    small.key("back");
    small.touch("ACCEPT");
    small.wait_for("Customer: Ana Rivero");
    EXPECT_TRUE(small.sees("Package Pickup from"));
    small.pass(0.5);  // the offer slides away above it
    small.picture("console_small_job");
    small.touch("img_package_details");
    small.wait_for("Package Delivery Details");
    small.key("back");
    EXPECT_FALSE(small.sees("Package Delivery Details"));
    // Both sides have confirmed the start. The console, opened again, must lead on to the trip
    // with the same details.
    world.run(
        "UPDATE Orders SET TRIP_STARTED_BY_DRIVER='T', TRIP_STARTED_BY_PASSENGER='T' WHERE "
        "TEMPORARY_TRANSACTION_CODE='ABC'");
    small.open_screen(screens::driver_console);
    small.wait_for_screen(screens::trip);
    small.picture("trip_small_package");
    small.touch("img_package_details");
    small.wait_for("Una caja con dos libros");
    small.key("back");
    EXPECT_FALSE(small.sees("Package Delivery Details"));
}

// The driver knows what he fetches and who pays whom, from the offer to the end, also after a restart.
TEST_F(Console, TellsWhatIsFetchedAndWhoPays) {
    const std::string order = world.value("SELECT ID FROM Orders WHERE ORDER_NUMBER='demo-order-3'");
    // It changes the order of the store's customer, not the delivery. "F" means that the driver
    // has to collect the money at the door, and "T" that he hasn't.
    const auto pay_order = [&](const std::string& paid) {
        world.run("UPDATE Orders SET PAYMENT_METHOD='Cash', PAID='" + paid + "' WHERE ID=" + order);
    };
    const std::string owed = "Cash from the customer, for the store: $145";
    const auto sees_all = [&](Phone& phone, const std::vector<std::string>& texts) {
        for (const std::string& text : texts) EXPECT_TRUE(phone.sees(text)) << text;
    };
    pay_order("F");
    begin_work();
    // The delivery points to the customer's order. Two payments have to be kept apart from here
    // on: the $100 that the store pays for the ride, and the $145 that the customer owes the
    // store.
    ask_for_ride({.columns = "DELIVERY, ORDER_ID_FOR_BUSINESS", .values = "'T', " + order});
    // The first answer about the debt gets lost. The offer must still name it, since he decides by
    // it whether he takes the job.
    dario.lose_answers("CUSTOMER_OWES");
    wait_for_offer(dario);
    sees_all(dario, {"Business Pickup from", "Horno Azul", "The store pays", owed});
    dario.picture("console_store_offer");
    dario.touch("ACCEPT");
    dario.wait_for("Customer: Ana Rivero");
    sees_all(dario, {"Business Pickup from", "Horno Azul", "The store pays: $100 · Cash", owed});
    dario.picture("console_store_job");

    // This phone has no memory of the job, so store, price and debt have to come from the server.
    Phone again(world);
    again.sign_in("dario@demo.test");
    again.open_screen(screens::driver_console);
    again.wait_for(owed);
    sees_all(again, {"Business Pickup from", "Horno Azul", "The store pays: $100 · Cash"});
    world.run(
        "UPDATE Orders SET TRIP_STARTED_BY_DRIVER='T', TRIP_STARTED_BY_PASSENGER='T' WHERE "
        "TEMPORARY_TRANSACTION_CODE='ABC'");
    again.open_screen(screens::driver_console);
    again.wait_for_screen(screens::trip);
    sees_all(again, {"Destination Address", "Customer: Ana Rivero", "The store pays: $100 · Cash", owed});
    again.picture("trip_store_order");
    // The customer pays during the trip. Nothing is touched, so the screen has to notice it and
    // take the demand back.
    pay_order("T");
    again.wait_for("The customer has already paid.");
    EXPECT_FALSE(again.sees(owed)) << "nobody pays twice";
    again.stand_at(20.6455, -87.0795);
    again.wait_for("End Trip");
    again.picture("trip_store_order_paid");
    world.run("UPDATE Orders SET TRIP_ENDED_BY_DRIVER='T' WHERE TEMPORARY_TRANSACTION_CODE='ABC'");
    // With the debt back, the last screen must show it too: it is the last place where he is
    // reminded of the cash.
    pay_order("F");
    again.open_screen(screens::driver_console);
    again.wait_for_screen(screens::charge);
    sees_all(again, {"Total:", "The store pays", owed});
    again.picture("charge_store_order");
}

TEST_F(Console, TheLongestOfferHidesNoAlarm) {
    const std::string order = world.value("SELECT ID FROM Orders WHERE ORDER_NUMBER='demo-order-3'");
    world.run("UPDATE Orders SET PAYMENT_METHOD='Cash', PAID='F' WHERE ID=" + order);
    begin_work();
    ask_for_ride({.pickup = "Avenida Constituyentes de la Paz 12893, Fraccionamiento Las Palmas de Mar",
                  .destination = "Calle Vicente Rivera Palacios Norte 2291, entre Avenida 115 y Avenida 120",
                  .columns = "AMOUNT_BONUS, DELIVERY, ORDER_ID_FOR_BUSINESS",
                  .values = "70, 'T', " + order});
    wait_for_offer(dario);
    dario.picture("console_longest_offer");
    // The button for an alarm has to be usable while the largest card is open, not just visible
    // behind it.
    EXPECT_TRUE(dario.can_use("img_sos2"));
}

// He has ordered a pizza before his shift. As its driver he couldn't read the code that he needs at his own
// door.
TEST_F(Console, OffersNobodyWhatHeHasOrdered) {
    const std::string order = world.value("SELECT ID FROM Orders WHERE ORDER_NUMBER='demo-order-3'");
    const auto set_customer = [&](const std::string& user) {
        world.run("UPDATE Orders SET PASSENGER_ID=" + user + " WHERE ID=" + order);
    };
    set_customer("2");
    ask_for_ride({.columns = "DELIVERY, ORDER_ID_FOR_BUSINESS", .values = "'T', " + order});
    // The passenger of the delivery is the store, so a look at PASSENGER_ID alone wouldn't find
    // him. He is the customer just through the order to which it points.
    world.run("UPDATE Orders SET PASSENGER_ID=3 WHERE TEMPORARY_TRANSACTION_CODE='ABC'");  // the store
    begin_work();
    dario.pass(5);
    EXPECT_FALSE(has_offer(dario));
    set_customer("1");
    wait_for_offer(dario);
    // He becomes the customer after the card has appeared. The check at the search has passed by
    // then, so the one at accepting has to stop him.
    set_customer("2");
    dario.touch("ACCEPT");
    dario.wait_for("This ride is no longer available.");
    EXPECT_EQ(job("ORDER_TYPE"), "Ride Pending") << "for another driver";
}

// What a store's own driver brings costs nothing, and no other driver sees it.
TEST_F(Console, AStoresOwnDriverBringsItsOrders) {
    const std::string order = world.value("SELECT ID FROM Orders WHERE ORDER_NUMBER='demo-order-3'");
    ask_for_ride({.columns = "OWN_DRIVER_ID, DELIVERY, ORDER_ID_FOR_BUSINESS", .values = "2, 'T', " + order});
    world.run(
        "UPDATE Orders SET AMOUNT_TOTAL_PAID=0, REQUEST_PRICE=0 WHERE TEMPORARY_TRANSACTION_CODE='ABC'");
    begin_work();
    // The order names him as the store's own driver, but as long as he works for everybody it must
    // not be offered to him.
    dario.pass(3);
    EXPECT_FALSE(has_offer(dario)) << "he works for everybody";
    // The setting is written to the phone's memory directly, and the phone that starts from the
    // same folder below reads it.
    dario.keep("$D_Own_Driver_Vechicle", "true");

    Phone again(world, {.folder = dario.folder()});
    again.wait_for_screen(screens::home);
    again.open_screen(screens::driver_console);
    again.wait_for("You can go online");
    again.touch("img_go_button");
    again.wait_for("You are set to drive only for businesses.");
    again.touch("OK");
    again.touch("UVA-101-A");
    wait_for_offer(again);
    EXPECT_TRUE(again.sees("Business Pickup from"));
    EXPECT_FALSE(again.sees("Payment"));
    again.picture("console_own_delivery");
    again.touch("ACCEPT");
    again.wait_until([&] { return job("PLAN_NAME") != ""; }, "the fare");
    // Nothing is shared, but the step still has to happen: PLAN_NAME gets filled and all three
    // amounts are 0. A commission or a fee must not make them negative.
    EXPECT_EQ(job("AMOUNT_TOTAL_PAID||' '||AMOUNT_FOR_PROVIDER||' '||AMOUNT_FOR_PLATFORM"), "0 0 0");
    again.pass(1);
    // The whole column is compared, so a missing message fails, and so does a second one or one to
    // another number.
    EXPECT_EQ(world.column("SELECT TARGET FROM Outbox WHERE TEMPLATE='delivery_completed'"),
              std::vector<std::string>{"529841000001"});
}

// The driver opens the console, and goes on to his own ride at once. The late answer leaves him there.
TEST_F(Console, ALateLookForJobsEndsNoRide) {
    ask_for_ride();
    // In this ride he is the passenger, and another driver comes for him. That gives his phone a
    // ride to show that isn't a job of his.
    world.run(
        "UPDATE Orders SET PASSENGER_ID=2, ORDER_TYPE='Ride in Progress', DRIVER_ID=7, VEHICLE_ID=4 "
        "WHERE TEMPORARY_TRANSACTION_CODE='ABC'");
    dario.sign_in("dario@demo.test");
    // This holds the question about his jobs that the console asks when it opens. Its answer comes
    // when he is already looking at his own ride, and must not lead him away or clear that ride.
    dario.hold_answers("IS_OWN_FEE");
    dario.open_screen(screens::driver_console);
    dario.touch("Home");
    dario.touch("Ride");
    dario.wait_for("Calle Laurel 291");
    dario.touch("Calle Laurel 291");
    dario.wait_for("Hugo Rey");
    dario.let_answers();
    dario.pass(3);
    EXPECT_EQ(dario.screen(), screens::driver_coming);
    EXPECT_TRUE(dario.sees("Hugo Rey"));
    // The ride is still followed after the late answer, otherwise the phone wouldn't hear of this
    // cancellation.
    world.run(
        "UPDATE Orders SET ORDER_TYPE='Ride Cancelled by Driver' WHERE TEMPORARY_TRANSACTION_CODE='ABC'");
    dario.wait_for("The Order has been cancelled by the driver");
}

// One of them gets it, and nothing of it stays with the others.
TEST_F(Console, OneOfFortyDriversGetsTheJob) {
    // The drivers 100 to 136 exist in the database alone, each with a vehicle of the same ID. With
    // the three phones they make forty.
    constexpr int others = 37, first_id = 100;
    for (int id = first_id; id < first_id + others; ++id) {
        const std::string n = std::to_string(id);
        world.run("INSERT INTO Users (ID, FIRST_NAME) VALUES (" + n + ", 'Driver')");
        world.run("INSERT INTO Vehicles (ID, DRIVER_ID, CARTYPE1, APPROVED, PLAN_NAME, PLAN_ON) VALUES (" +
                  n + "," + n + ",'Sedan','T','Conductor 15%','T')");
    }
    world.run(
        "INSERT INTO Vehicles (DRIVER_ID, LICENSEPLATE, CARTYPE1, APPROVED, PLAN_NAME, PLAN_ON) VALUES "
        "(3, 'CELIA', 'Sedan', 'T', 'Conductor 15%', 'T'), (5, 'EVA', 'Sedan', 'T', 'Conductor 15%', 'T')");
    Phone celia(world), eva(world);
    begin_work();
    open_console(celia, "celia@demo.test");
    go_online(celia, "CELIA");
    open_console(eva, "eva@demo.test");
    go_online(eva, "EVA");
    ask_for_ride({.columns = "AMOUNT_BONUS", .values = "10"});
    Phone* const phones[] = {&dario, &celia, &eva};
    // All three cards have to be up before anybody accepts, or the first one could take the order
    // before the others have seen it.
    for (Phone* phone : phones) wait_for_offer(*phone);

    // The threads count at the same time, so a plain int could lose an addition.
    std::atomic<int> winners = 0;
    std::vector<std::thread> threads;
    const std::string id = job("ID");
    // The driver's number is copied into the thread, because the loop goes on changing it. The
    // rest is taken by reference and stays valid, since the threads are joined before the test
    // ends.
    for (int driver = first_id; driver < first_id + others; ++driver)
        threads.emplace_back([&, n = std::to_string(driver)] {
            httplib::Client client(world.address());
            const auto reply = client.Get("/Accept_Pending_Trip.asp?Db=" + server::options().access_names[0] +
                                          "&Pwd=" + server::options().access_password + "&driver_id=" + n +
                                          "&vehicle_id=" + n + "&Pending_Id=" + id);
            // Without a connection the reply is empty and counts as no winner. A body that begins
            // with "OK" adds 1.
            winners += reply && reply->body.starts_with("OK");
        });
    // The phones accept while the requests of the threads are still running, so the server has to
    // decide between both kinds.
    for (Phone* phone : phones) phone->touch("ACCEPT");
    for (std::thread& thread : threads) thread.join();
    for (Phone* phone : phones) {
        // Both outcomes end the wait, so a loser must come back to the online state by himself and
        // not stay stuck with his ACCEPT.
        phone->wait_until(
            [&] { return phone->sees("You are online") || phone->sees("Passenger: Ana Rivero"); },
            "an answer");
        winners += phone->sees("Passenger: Ana Rivero");
        phone->pass(3);
        EXPECT_FALSE(has_offer(*phone));
    }
    // Threads and phones are added up. 0 would mean that the order is lost among them, 2 that two
    // drivers go to the same passenger.
    EXPECT_EQ(winners, 1);
}

// ---- without network

TEST_F(Console, WhoGivesUpAJobHasItNeverAndNowhere) {
    begin_work();
    // He accepts, hears nothing and gives up. With is_heard the server has got the request and
    // just the answer is missing; without it, the request itself has never arrived. On his phone
    // both look the same.
    const auto accept_in_silence = [&](const std::string& code, bool is_heard) {
        ask_for_ride({.code = code});
        wait_for_offer(dario);
        is_heard ? dario.hold_answers("Accept_Pending_Trip") : dario.cut_network(true);
        dario.touch("ACCEPT");
        EXPECT_TRUE(dario.sees("Wait"));
        dario.pass(5);
        EXPECT_TRUE(dario.sees("We can't reach our server right now."));
        EXPECT_TRUE(dario.can_use("img_sos2"));
        dario.picture("console_no_answer");
        // In both cases the network is gone when he touches Cancel, so the phone has to keep his
        // decision and deliver it later. He is free for other jobs at once.
        dario.cut_network(true);
        dario.touch("Cancel");
        EXPECT_TRUE(dario.sees("You are online"));
    };
    accept_in_silence("LOST", false);
    const std::string folder = dario.folder();
    { const Phone ended = std::move(dario); }
    // The old phone has been moved away and ended first. A plain assignment would build the new
    // one on the folder while the old one still existed.
    dario = Phone(world, {.folder = folder});
    // The decision has survived the restart and reaches the server as a rejection, without a
    // touch.
    dario.wait_until([&] { return world.value("SELECT COUNT(*) FROM Rejections") == "1"; }, "the rejection");
    EXPECT_EQ(job("ORDER_TYPE", "LOST"), "Ride Pending") << "for the next driver";
    // A request to accept that was long on its way arrives after he has given up. It is sent here
    // by hand for the same driver and vehicle, and the server must not give him the job for it.
    httplib::Client late(world.address());
    EXPECT_TRUE(late.Get("/Accept_Pending_Trip.asp?Db=" + server::options().access_names[0] +
                         "&Pwd=" + server::options().access_password +
                         "&driver_id=2&vehicle_id=1&Pending_Id=" + job("ID", "LOST")));
    EXPECT_EQ(job("ORDER_TYPE", "LOST"), "Ride Pending") << "nor does he get it now";

    dario.wait_for_screen(screens::home);
    dario.open_screen(screens::driver_console);
    dario.wait_for("You can go online");
    go_online(dario);
    accept_in_silence("HEARD", true);
    EXPECT_EQ(job("ORDER_TYPE", "HEARD"), "Ride in Progress");
    dario.cut_network(false);
    dario.let_answers();
    // The server had already given him this one, so a rejection wouldn't be enough: the job has to
    // be cancelled in his name. The phone does it by itself once the network is back.
    dario.wait_until([&] { return job("ORDER_TYPE", "HEARD") == "Ride Cancelled by Driver"; }, "its end");
    EXPECT_TRUE(dario.sees("You are online"));
    // A new order shows that nothing of the two he gave up stands in the way of the next.
    ask_for_ride({.code = "NEXT"});
    wait_for_offer(dario);
    dario.touch("ACCEPT");
    dario.wait_for("Passenger: Ana Rivero");
}

TEST_F(Console, AShiftEndsWithoutNetworkAndEndsNoOther) {
    begin_work();
    dario.cut_network(true);
    // After fifteen seconds of silence the phone must not go on claiming that he is online, since
    // no offer could reach him.
    dario.pass(15);
    EXPECT_FALSE(dario.sees("You are online"));
    EXPECT_TRUE(dario.sees("We can't reach our server right now."));
    dario.picture("console_silence");
    dario.cut_network(false);
    dario.wait_for("You are online");

    dario.cut_network(true);
    dario.touch("img_off_button");
    // There is no wait before this check: the end of the shift shows at once, and the server hears
    // of it later.
    EXPECT_TRUE(dario.sees("You can go online"));
    Phone other(world);
    open_console(other);
    go_online(other);
    // The first phone can now deliver its end of the shift, but meanwhile the second one has begun
    // a new shift with the same vehicle. The late message must not end that one.
    dario.cut_network(false);
    dario.pass(70);
    EXPECT_EQ(vehicle_state(), "T") << "the second phone works";
    // A phone that doesn't work with the vehicle must not suspend it when it goes to the
    // background.
    dario.go_to_background(true);
    EXPECT_EQ(world.value("SELECT SUSPENDED FROM Vehicles WHERE ID=1"), "F");
    dario.go_to_background(false);
    // The last phone to go online has the vehicle. The other one has to find out and end its shift
    // without setting the vehicle offline.
    go_online(dario);
    other.wait_for("Your vehicle is not online any more.");
    EXPECT_EQ(vehicle_state(), "T") << "the first one again";
}

// Answers take six seconds, those about the offer get lost.
TEST_F(Console, OffersComeOverASlowNetwork) {
    begin_work();
    ask_for_ride();
    dario.hold_answers("Search_Pending_Trips");
    // Seven seconds go by before the search is answered. The offer in it must still be shown, and
    // with its full time, not as one that has already lapsed.
    dario.pass(7);
    dario.let_answers();
    dario.pass(0.5);
    EXPECT_TRUE(has_offer(dario));
    // Silence about the order isn't the same as its end. Though three answers get lost, the card
    // has to stay as long as its five seconds aren't over.
    dario.lose_answers("Verify_Pending_Trip_Status", 3);
    dario.pass(2.5);
    EXPECT_TRUE(has_offer(dario));

    // Going to the background suspends the vehicle, and three attempts to lift that on return get
    // lost. The phone must go on trying, or he would be online but hidden.
    dario.lose_requests("SET SUSPENDED='F'", 3);
    dario.go_to_background(true);
    dario.go_to_background(false);
    EXPECT_EQ(world.value("SELECT SUSPENDED FROM Vehicles WHERE ID=1"), "T");
    dario.pass(10);
    EXPECT_EQ(world.value("SELECT SUSPENDED FROM Vehicles WHERE ID=1"), "F") << "passengers see him again";
}

// Each step of a shift with a server that is silent for minutes in the middle of it.
TEST_F(Console, AShiftGoesOnAfterEachSilence) {
    // It stops the server, begins a step, waits 100 seconds and closes the message that has come
    // up, if there is one. "Try again" is looked for first, and it is declined, so that the step
    // isn't repeated from there. Then the server goes on, and the caller checks that the shift
    // does too.
    const auto in_silence = [&](const std::string& step, const std::function<void()>& begin) {
        world.stop();
        begin();
        dario.pass(100);
        dario.picture("silence_" + step);
        if (dario.sees("Try again"))
            dario.touch("Cancel");
        else if (dario.sees("OK"))
            dario.touch("OK");
        world.go_on();
    };
    // For the steps that are one touch; the name of the button also names the picture.
    const auto touch = [&](const std::string& what) { in_silence(what, [&] { dario.touch(what); }); };
    const auto start_trip = [&] {
        dario.touch("Start Trip");
        dario.type("textfield_inputbox000_text", "012345");
        dario.touch("OK");
    };
    open_console(dario);
    dario.touch("Home");
    in_silence("entry", [&] { dario.open_screen(screens::driver_console); });
    dario.wait_for("You can go online");
    touch("img_go_button");
    // The choice of a vehicle has to be opened again, since the touch in the silence has come to
    // nothing. The touch of the vehicle below isn't repeated by the test: the phone has to finish
    // that by itself.
    open_vehicles(dario);
    touch("UVA-101-A");
    dario.wait_for("You are online");
    // Here nothing is begun: the silence falls into the regular search for jobs, and he must be
    // online again afterwards without a touch.
    in_silence("search", [] {});
    dario.wait_for("You are online");
    ask_for_ride();
    wait_for_offer(dario);
    // ACCEPT isn't repeated either. The job has to be his after the silence, with no second touch.
    touch("ACCEPT");
    dario.wait_for("Passenger: Ana Rivero");
    in_silence("start", start_trip);
    // The code has to be entered again, because the attempt in the silence was given up.
    start_trip();
    dario.wait_for_screen(screens::trip);
    dario.stand_at(20.6455, -87.0795);
    dario.wait_for("End Trip");
    touch("End Trip");
    dario.wait_for_screen(screens::charge);
    touch("Charge this Trip");
    // The payment is also touched a second time. The check below shows that the order ends paid,
    // with the same driver.
    dario.touch("Charge this Trip");
    dario.wait_for_screen(screens::rating);
    EXPECT_EQ(job("ORDER_TYPE||PAID||DRIVER_ID"), "RideT2");

    dario.open_screen(screens::driver_console);
    dario.wait_for("You can go online");
    EXPECT_EQ(vehicle_state(), "F");
    go_online(dario);
    // He goes offline while the server is silent. The server has to learn of it after its return,
    // without him doing anything.
    touch("img_off_button");
    dario.wait_until([&] { return vehicle_state() == "F"; }, "the end of the shift");
}

}  // namespace
