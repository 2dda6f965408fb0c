// Sharing a ride with a friend, who follows it, and following somebody who has raised an alert.
#include <gtest/gtest.h>
#include <httplib.h>

#include "tests/phone.h"
#include "tests/zone.h"

using namespace tests;

namespace {

const std::string share = "INSERT INTO Trip_Shares";  // what the request for it holds

// Ana is on her way with Dario.
class Sharing : public testing::Test {
  protected:
    // Members are built before this body runs, so the world is there although it is declared
    // further down.
    Sharing() { begin("ABC", 1); }
    // The code makes the order number too: ABC becomes NABC. Driver and car are the same for
    // whoever rides, so a second call stands for the next ride in the same car, and end_trip() has
    // to come before it.
    void begin(const std::string& code, int passenger) {
        const std::string where = " WHERE TEMPORARY_TRANSACTION_CODE='" + code + "'";
        world.run(
            "INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, PASSENGER_ID, TEMPORARY_TRANSACTION_CODE, "
            "VEHICLE_TYPE, PAYMENT_METHOD, CREDIT_CARD, ADR1, LAT1, LON1, ADR2, LAT2, LON2, "
            "AMOUNT_TOTAL_PAID, TOTAL_DISTANCE_TRIP) "
            "VALUES ('TRIP', 'Ride Pending', 'N" +
            code + "', " + std::to_string(passenger) + ", '" + code +
            "', 'Sedan', 'Cash', 'Cash|', 'Avenida 28 Norte 239', '20.6476', '-87.083', "
            "'Calle Laurel 291, Agua Clara', '20.6455', '-87.0795', 110, 999)");
        world.run("UPDATE Orders SET ORDER_TYPE='Ride in Progress', DRIVER_ID=2, VEHICLE_ID=1" + where);
        world.run("UPDATE Orders SET TRIP_STARTED_BY_DRIVER='T', TRIP_STARTED_BY_PASSENGER='T'" + where);
    }
    void end_trip() {
        world.run(
            "UPDATE Orders SET TRIP_ENDED_BY_DRIVER='T', PAID='T' WHERE TEMPORARY_TRANSACTION_CODE='ABC'");
    }
    std::string shares() {
        return world.value(
            "SELECT COUNT(*) FROM Trip_Shares WHERE TRIP_ID=(SELECT ID FROM Orders WHERE "
            "ORDER_NUMBER='NABC')");
    }
    // A text like shares(), so adding the two joins them: "11" is one share and one message, not
    // eleven.
    std::string messages(const std::string& phone) {
        return world.value("SELECT COUNT(*) FROM Outbox WHERE TARGET='" + phone + "'");
    }

    void ride() {
        ana.sign_in("ana@demo.test");
        ana.touch("Ride");
        ana.wait_for("Calle Laurel 291");
        ana.touch("Calle Laurel 291");
        ana.wait_for_screen(screens::trip);
    }
    // The contacts have to arrive first. One of them is then already chosen, which is why
    // go_on_to_confirmation() can follow without a touch on a name.
    void choose_contact() {
        ana.touch("img_share_ride");
        ana.wait_until([&] { return ana.can_use("button_share_completed"); }, "the contacts");
    }
    void go_on_to_confirmation() {
        ana.touch("button_share_completed");
        ana.wait_for_screen(screens::confirm_contact);
    }
    // Asks without signing in, as a friend's browser does: the code has to be enough. If the
    // connection fails there is no answer to read, hence the text in its place.
    std::string page(const std::string& code) {
        httplib::Client browser(world.address());
        const auto answer = browser.Get("/Shared?code=" + code);
        return answer ? answer->body : "no answer";
    }

    World world;
    Phone ana{world};
    // As the Outbox writes it: 984 100 0005 without blanks and with 52 in front.
    const std::string eva_phone = "529841000005";
};

TEST_F(Sharing, FriendFollowsTheRideToItsEndAndNoFurther) {
    ride();
    choose_contact();
    ana.picture("share_contact");
    go_on_to_confirmation();
    ana.picture("share_confirm");
    EXPECT_TRUE(ana.sees("Eva Montes"));
    // The share may be stored although the phone hears nothing of it, so neither the second touch
    // nor the new attempt may store another.
    ana.lose_answers(share);
    ana.touch_twice("Share Now");
    ana.wait_for("Network Error");
    // Eva is written to after the share is confirmed, and not while Ana's phone still calls it
    // failed.
    EXPECT_EQ(messages(eva_phone), "0");
    ana.touch("Try again");
    ana.wait_for_screen(screens::trip);
    ana.picture("shared");
    EXPECT_TRUE(ana.sees("Ride Shared Successfully using the App"));
    ana.touch("OK");
    ana.pass(2);
    EXPECT_EQ(shares() + messages(eva_phone), "11");

    Phone eva(world);
    eva.sign_in("eva@demo.test");
    eva.open_screen(screens::tracking);
    eva.wait_for("Ana Rivero");
    eva.picture("tracking_list");
    eva.touch("Ana Rivero");
    eva.wait_for("Live position");
    eva.pass(3);
    eva.picture("tracking_ride");
    world.run("UPDATE Vehicles SET CURRENT_LAT='20.65', CURRENT_LON='-87.08', CURRENT_ANGLE=45 WHERE ID=1");
    eva.touch("img_tracking_compass");
    eva.pass(3);
    eva.picture("tracking_turned");

    end_trip();
    begin("DEF", 6);  // with the next passenger, who shares it too
    // For user 7 and not for Eva, who is 5. If she followed the car instead of the ride, she would
    // now watch a stranger.
    world.run(
        "INSERT INTO Trip_Shares (TRIP_ID, SHARE_ID, SHARER_ID) "
        "SELECT ID, '7', 6 FROM Orders WHERE ORDER_NUMBER='NDEF'");
    eva.wait_for("This ride has ended.");
    eva.touch("OK");
    eva.wait_for("There are no users to track at this time.");
    eva.open_screen(screens::past_tracking);
    eva.wait_for("Calle Laurel 291, Agua Clara");
    eva.picture("past_rides");
}

// Two contacts of one name are two; one of them has no account here.
TEST_F(Sharing, WhoHasNoAppFollowsInTheBrowser) {
    // The new primary contact has no account, and is the one offered first. The contact that was
    // primary has to give up its mark for that.
    world.run(
        "UPDATE Contacts SET PRIMARY_CONTACT='F';"
        "INSERT INTO Contacts (USER_ID, MODE, PRIMARY_CONTACT, FULL_NAME, PHONE_NUMBER) VALUES "
        "(1, 'emergency', 'T', 'Eva Montes', '998 765 4321'), (1, 'emergency', 'F', 'Eva Montes', "
        "'9841000006')");
    const std::string phone = "529987654321";
    ride();
    choose_contact();
    ana.picture("namesakes");
    go_on_to_confirmation();
    // The first attempt fails while the share is stored, the second while the message is sent.
    // Success may be told after both are done, since without the message this friend has no code
    // to follow with.
    world.run(
        "CREATE TRIGGER Refuses BEFORE INSERT ON Trip_Shares BEGIN SELECT RAISE(ABORT,'deadlock'); END");
    ana.touch("Share Now");
    ana.wait_for("Network Error");
    EXPECT_FALSE(ana.sees("Ride Shared Successfully"));
    world.run("DROP TRIGGER Refuses");
    ana.lose_requests("Gateway/Message");
    ana.touch("Try again");
    ana.wait_for("Network Error");
    EXPECT_FALSE(ana.sees("Ride Shared Successfully"));
    ana.touch("Try again");
    ana.wait_for_screen(screens::trip);
    EXPECT_TRUE(ana.sees("Ride Shared Successfully"));
    // Three counts joined: one share, one message to the number without an account, none to the
    // Eva who uses the app.
    EXPECT_EQ(shares() + messages(phone) + messages(eva_phone), "110");

    const std::string code = world.value("SELECT CODE FROM Short_Codes");
    EXPECT_NE(world.value("SELECT BODY FROM Outbox WHERE TARGET='" + phone + "'").find(code),
              std::string::npos);
    EXPECT_NE(page(code).find("20.6462,-87.0851"), std::string::npos);
    EXPECT_EQ(page(code).find("Last position"), std::string::npos);
    // Up to here the page showed the place without an age. Ten minutes without a report make it
    // the last position, and no longer a present one.
    world.run("UPDATE Vehicles SET POSITION_AT=datetime(UTC(),'-10 minutes')");
    EXPECT_NE(page(code).find("Last position 10 min ago"), std::string::npos);
    // A code with its first character cut off must open nothing.
    EXPECT_EQ(page(code.substr(1)).find("20.6462"), std::string::npos);
    end_trip();
    // The same car drives on with user 6, and the old code may not show where.
    begin("DEF", 6);
    EXPECT_EQ(page(code).find("20.6462"), std::string::npos);
}

TEST_F(Sharing, BeginsWithTheFirstContact) {
    // Without contacts there is no list to choose from, so sharing leads to the form, and from
    // there straight to the confirmation.
    world.run("DELETE FROM Contacts WHERE USER_ID=1");
    ride();
    ana.touch("img_share_ride");
    ana.wait_for_screen(screens::contact_form);
    ana.touch("Cancel");
    ana.wait_for_screen(screens::trip);
    ana.touch("img_share_ride");
    ana.wait_for_screen(screens::contact_form);
    ana.type("textfield_full_name", "Eva");
    ana.type("textfield_phone_number", "984 100 0005");
    ana.touch("Add Contact");
    ana.wait_for_screen(screens::confirm_contact);
    EXPECT_TRUE(ana.sees("Eva Montes")) << "as the app knows her";
    ana.touch("Cancel");
    ana.wait_for_screen(screens::trip);
}

TEST_F(Sharing, NeedsANumberThatBelongsToOnePerson) {
    // Written differently, but the same number as Eva's, so two accounts fit and the app must not
    // pick one. Switching the account of user 6 off settles it.
    world.run("UPDATE Users SET PHONE='+52 984 100 0005' WHERE ID=6");
    ride();
    choose_contact();
    ana.touch("button_share_completed");
    ana.wait_for("Too many contacts match. Please be more precise and try again.");
    world.run("UPDATE Users SET STATUS='F' WHERE ID=6");
    go_on_to_confirmation();
    EXPECT_TRUE(ana.sees("Eva Montes"));
}

TEST_F(Sharing, HandsAnOrderToADeliveryContact) {
    world.run(
        "UPDATE Contacts SET FULL_NAME='Bruno Maximiliano de la Santísima Trinidad Salas' WHERE USER_ID=3");
    Phone celia(world, {.width = 360, .height = 640});
    celia.sign_in("celia@demo.test");
    celia.touch("Business");
    celia.wait_for("Delivery Contacts");
    celia.touch("Delivery Contacts");  // the same contacts as for an order
    celia.open_screen(screens::choose_contact);
    celia.wait_until([&] { return celia.can_use("button_share_completed"); }, "the contacts");
    celia.picture("delivery_contact");
    celia.touch("Deliver Order");
    celia.wait_for("You are about to deliver the order with:");
    EXPECT_TRUE(celia.sees("Bruno Salas"));
    celia.picture("delivery_confirm");
    celia.touch("Cancel");
    celia.wait_for_screen(screens::choose_contact);
}

// He is offered nothing that he has ordered himself: his store would wait for him in vain.
TEST_F(Sharing, HandsNobodyHisOwnOrder) {
    world.run(
        "UPDATE Orders SET PASSENGER_ID=4 WHERE ORDER_NUMBER='demo-order-3';"
        "UPDATE Vehicles SET CURRENT_STATE='T', ONLY_FOR_BUSINESS='T' WHERE ID=2");
    Phone celia(world);
    celia.sign_in("celia@demo.test");
    // Finds the order by its customer and takes the contact that is already chosen. Both calls
    // therefore hand the same order to the same man, and the customer makes the difference.
    const auto choose_bruno_for = [&](const std::string& customer) {
        celia.open_screen(screens::order_counters);
        celia.touch("img_order_system_option3");
        celia.wait_for(customer);
        celia.touch(customer);
        celia.wait_for("Close Settings");
        celia.touch("Use My Own Driver");
        celia.wait_until([&] { return celia.can_use("button_share_completed"); }, "the contacts");
        celia.touch("Deliver Order");
    };
    choose_bruno_for("Bruno Salas");
    celia.wait_for("This is your contact's own order. Please choose somebody else.");
    celia.picture("delivery_own_order");
    EXPECT_EQ(celia.screen(), screens::choose_contact);
    world.run("UPDATE Orders SET PASSENGER_ID=1 WHERE ORDER_NUMBER='demo-order-3'");
    choose_bruno_for("Ana Rivero");
    celia.wait_for("You are about to deliver the order with:");
}

// The user may leave the screen at once, and counts on being followed.
TEST_F(Sharing, GoesOnForWhoHasLeft) {
    ride();
    choose_contact();
    go_on_to_confirmation();
    // Held before the touch, so that the answer finds her at the wallet. It has to be told there,
    // and the message to Eva still has to go out.
    ana.hold_answers(share);
    ana.touch("Share Now");
    ana.touch("Wallet");
    ana.let_answers();
    ana.wait_for("Ride Shared Successfully using the App");
    EXPECT_EQ(ana.screen(), screens::wallet);
    ana.pass(1);
    EXPECT_EQ(messages(eva_phone), "1");
}

TEST_F(Sharing, IsTriedAgainWithoutLeadingAway) {
    ride();
    choose_contact();
    go_on_to_confirmation();
    // A refusal instead of the usual answer, held until she has begun to type a new contact.
    // Neither the question nor the second attempt may take her off the form or clear it.
    world.let_in(Stranger::refusal, share);
    ana.hold_answers(share);
    ana.touch("Share Now");
    ana.pass(1);
    ana.open_screen(screens::contact_form);
    ana.type("textfield_full_name", "Raúl Paz");
    ana.let_answers();
    ana.wait_for("Try again");
    ana.touch("Try again");
    ana.wait_for("Ride Shared Successfully using the App");
    ana.touch("OK");
    EXPECT_EQ(ana.screen(), screens::contact_form);
    EXPECT_EQ(ana.text("textfield_full_name"), "Raúl Paz");
    EXPECT_EQ(shares() + messages(eva_phone), "11");
}

TEST_F(Sharing, LeadsBackToNoRideThatIsCancelled) {
    ride();
    choose_contact();
    world.run("UPDATE Orders SET ORDER_TYPE='Ride Cancelled by Driver' WHERE ORDER_NUMBER='NABC'");
    ana.read_news("The Order has been cancelled by the driver");
    // Cancel would lead back to the ride, but that is gone, so home it is.
    ana.touch("Cancel");
    ana.wait_for_screen(screens::home);
}

TEST_F(Sharing, TellsWhenItIsTooLate) {
    ride();
    choose_contact();
    // Fits the question that goes out when she goes on to the confirmation. Its answer comes after
    // she has cancelled, and must not open that screen.
    ana.hold_answers("COUNT(U.ID)");
    ana.touch("button_share_completed");
    ana.touch("Cancel");
    ana.wait_for_screen(screens::trip);
    ana.let_answers();
    ana.pass(1);
    EXPECT_EQ(ana.screen(), screens::trip) << "he has left";
    choose_contact();
    go_on_to_confirmation();
    world.run("UPDATE Orders SET TRIP_ENDED_BY_DRIVER='T' WHERE ORDER_NUMBER='NABC'");
    ana.touch("Share Now");
    // The end can reach her in two ways, as the answer to the share or as news of the trip.
    // Whichever is first will do.
    ana.wait_until([&] { return ana.sees("This ride has ended.") || ana.sees("Your trip has ended."); },
                   "the end");
    EXPECT_FALSE(ana.sees("Ride Shared Successfully"));
    EXPECT_EQ(shares(), "0");
}

// ---- alerts

class Alerts : public Sharing {
  protected:
    // Writes the alert straight into the database, with a place, since the user may have no phone
    // in the test. The long device text has to fit the small screen.
    void raise(int user) {
        world.run(
            "UPDATE Users SET PANIC_ACTIVE='T', PANIC_BUTTON_DATE_TIME='2026-03-05 14:20:00', "
            "PANIC_BUTTON_SECURITY_CODE='4711', PANIC_BUTTON_DEVICE_INFO='Maker Model Plus Ultra, android "
            "14, build 20260305, with a second line', "
            "CURRENT_LAT='20.64', CURRENT_LON='-87.08' WHERE ID=" +
            std::to_string(user));
    }
    void open_list() {
        eva.sign_in("eva@demo.test");
        eva.open_screen(screens::tracking);
    }
    Phone eva{world, {.width = 360, .height = 640}};
};

TEST_F(Alerts, ReachOnlyEmergencyContactsUntilTheRightCodeEndsThem) {
    raise(3);  // Celia doesn't know Eva
    ride();
    ana.touch("img_sos_icon");
    ana.touch("Yes");
    ana.pass(1);
    open_list();
    eva.wait_for("Ana Rivero");
    eva.picture("alerts");
    EXPECT_FALSE(eva.sees("Celia Prado"));
    eva.touch("Ana Rivero");
    eva.wait_for("Live position");
    eva.pass(2);
    eva.picture("tracking_person");

    ana.touch("Home");
    // The check comes before the code is typed, so the second turn shows that 99 has not ended the
    // alert. 1234 then does.
    for (const std::string code : {"99", "1234"}) {
        eva.pass(2);
        EXPECT_TRUE(eva.sees("Live position"));
        ana.touch("Your alert is running");
        ana.type("textfield_inputbox000_text", code);
        ana.touch("button_inputbox000_1");
    }
    eva.wait_for("This alert has ended.");
    eva.touch("OK");
    eva.wait_for("There are no users to track at this time.");
    eva.picture("nobody_to_track");
}

TEST_F(Alerts, AreToldToWhoFollowsTheRide) {
    world.run(
        "INSERT INTO Trip_Shares (TRIP_ID, SHARE_ID, SHARER_ID) "
        "SELECT ID, '5', 1 FROM Orders WHERE ORDER_NUMBER='NABC'");
    open_list();
    eva.wait_for("Ana Rivero");
    eva.touch("Ana Rivero");
    eva.wait_for("Live position");
    raise(1);
    eva.wait_for("Ana Rivero needs help.");
    eva.picture("alert_on_ride");
    eva.touch("OK");
    eva.wait_for("4711");
    eva.scroll_to("Passenger Ride");
    eva.touch("Passenger Ride");
    eva.wait_for("Live position");
    eva.pass(15);
    EXPECT_FALSE(eva.sees("needs help")) << "she knows";
}

TEST_F(Alerts, LateAnswersTellNothingOfTheNextPerson) {
    world.run(
        "INSERT INTO Trip_Shares (TRIP_ID, SHARE_ID, SHARER_ID) "
        "SELECT ID, '5', 1 FROM Orders WHERE ORDER_NUMBER='NABC';"
        "UPDATE Orders SET ADR1='Calle Mar 12, Interior 56, Fraccionamiento Residencial Las Palmas Altas, "
        "Playa Caribe' WHERE ORDER_NUMBER='NABC'");
    raise(2);
    open_list();
    eva.wait_for("Dario Lomas");
    // Keeps back what is said of Dario's place. The answers about him are let go when Ana is on
    // the screen, and the end of his alert must not be told of her ride, which goes on.
    eva.hold_answers("Verify_User_Location");
    eva.touch("Dario Lomas");
    eva.wait_for("Waiting for the position");
    eva.pass(1);
    eva.hold_answers("SELECT POSITION_AGE");
    world.run("UPDATE Users SET PANIC_ACTIVE='F' WHERE ID=2");
    eva.pass(7);  // the next question hears the end
    eva.open_screen(screens::tracking);
    eva.wait_for("Ana Rivero");
    eva.touch("Ana Rivero");
    eva.let_answers();
    eva.wait_for("Live position");
    eva.pass(2);
    eva.picture("small_ride");
    EXPECT_FALSE(eva.sees("This alert has ended."));
    EXPECT_TRUE(eva.sees("Live position"));

    eva.cut_network(true);
    eva.wait_for("We can't reach our server right now.");
    eva.cut_network(false);
    eva.wait_for("Live position");
}

// Friends who hurry to an old place must know that it is one.
TEST_F(Alerts, TellHowOldAPositionIs) {
    raise(2);
    world.run(
        "INSERT INTO Trip_Shares (TRIP_ID, SHARE_ID, SHARER_ID) "
        "SELECT ID, '5', 1 FROM Orders WHERE ORDER_NUMBER='NABC'");
    // Both tables, because a person is followed by the place in Users and a ride by that of its
    // car.
    const auto silent_for = [&](const std::string& time) {
        for (const std::string table : {"Users", "Vehicles"})
            world.run("UPDATE " + table + " SET POSITION_AT=datetime(UTC(),'-" + time + "')");
    };
    open_list();
    for (const std::string who : {"Dario Lomas", "Ana Rivero"}) {
        // 50 seconds still count as live. Ten minutes are told as minutes, 150 as whole hours: 2.5
        // becomes 2.
        silent_for("50 seconds");
        eva.wait_for(who);
        eva.touch(who);
        eva.wait_for("Live position");
        silent_for("10 minutes");
        eva.wait_for("Last position 10 min ago");
        eva.picture("old_position");
        silent_for("150 minutes");
        eva.wait_for("Last position 2 h ago");
        // Writing the car's latitude over itself is enough to renew its time, so a car that stands
        // still and reports counts as live.
        world.run("UPDATE Users SET POSITION_AT=UTC(); UPDATE Vehicles SET CURRENT_LAT=CURRENT_LAT");
        eva.wait_for("Live position");
        eva.open_screen(screens::tracking);
    }
}

// She is driven away, and her phone knows no more than the quarter: indoors, without the exact location, or
// after a start.
TEST_F(Alerts, TellARoughPlaceWhereThePhoneKnowsNoBetter) {
    const std::string rough = "May be up to 600 m from here";
    const auto place = [&] { return world.value("SELECT CURRENT_LAT FROM Users WHERE ID=1"); };
    const auto hears = [&](double lat, double accuracy, int times = 1) {
        ana.hear_position({.latitude = lat, .longitude = -87.083, .accuracy = accuracy, .times = times});
        ana.pass(2);
    };
    world.run("UPDATE Users SET CURRENT_LAT='20.1', POSITION_AT=datetime(UTC(),'-9 days') WHERE ID=1");
    ride();
    ana.touch("img_sos_icon");
    ana.touch("Yes");
    ana.pass(1);
    open_list();
    eva.wait_for("Ana Rivero");
    eva.touch("Ana Rivero");
    eva.wait_for("Live position");
    EXPECT_FALSE(eva.sees(rough));
    ana.silence_receiver();
    // Seconds after an exact position a rough one would make things worse, so it is left out. A
    // minute later the exact one is old and the rough one is taken.
    hears(20.655, 600);
    EXPECT_EQ(place(), "20.6476") << "the exact one is as good as new";
    ana.pass(60);
    hears(20.665, 600);
    EXPECT_EQ(place(), "20.665");
    eva.wait_for(rough);
    EXPECT_TRUE(eva.sees("Live position"));
    eva.picture("rough_place");
    // 0.235 degrees from the last place, some 26 km within seconds.
    hears(20.9, 600);
    EXPECT_EQ(place(), "20.665") << "no car is as fast";
    hears(20.666, 8);
    EXPECT_EQ(place(), "20.666");
    eva.wait_until([&] { return !eva.sees(rough); }, "the exact place");

    // Copied before the old phone goes, because the new one goes on in the same folder, this time
    // without a location.
    const std::string folder = ana.folder();
    { const Phone off = std::move(ana); }
    ana = Phone(world, {.location = "none", .folder = folder});
    ana.wait_until([&] { return ana.screen() != screens::start_up && ana.screen() != screens::launch; },
                   "the start");
    ana.pass(35);
    EXPECT_EQ(place(), "20.666") << "the middle of the map is no place of hers";
    hears(20.67, 600);
    EXPECT_EQ(place(), "20.67");
    eva.wait_for(rough);
}

TEST_F(Alerts, RunAndEndAsEverWhenTheClockTurnsBack) {
    NightOfTheClocks night;
    // The constructor made the trip before this night began, so its date is moved into it.
    world.run("UPDATE Users SET PANIC_BUTTON_SECURITY_CODE='4711' WHERE ID=1; UPDATE Orders SET FECHO=NOW()");
    ride();
    ana.touch("img_sos_icon");
    ana.touch("Yes");
    ana.pass(1);
    night.turn_back();
    open_list();
    eva.wait_for("07/11/2027 01:50");
    eva.touch("Ana Rivero");
    // Raised at 01:50 and 20 minutes old. With an hour turned back the clock reads 01:10, so an
    // age taken from local times would be 40 minutes below zero.
    eva.wait_for("Last position 20 min ago");

    end_trip();
    // The alert belongs to the person and outlives the ride, so a second phone of hers can end it
    // with the code.
    Phone other(world);
    other.sign_in("ana@demo.test");
    other.touch("Your alert is running");
    other.type("textfield_inputbox000_text", "4711");
    other.touch("button_inputbox000_1");
    other.wait_for("Your alert has ended.");
    EXPECT_EQ(world.value("SELECT PANIC_ACTIVE FROM Users WHERE ID=1"), "F");
}

TEST_F(Alerts, AreFollowedThroughLostAndLateAnswers) {
    raise(2);
    open_list();
    eva.wait_for("Dario Lomas");
    eva.touch("Dario Lomas");
    eva.wait_for("Live position");
    // A few lost answers are no reason to doubt the position, so it has to stay, second by second.
    eva.lose_answers("Verify_User_Location", 3);
    for (int second = 0; second < 5; ++second) {
        eva.pass(1);
        EXPECT_TRUE(eva.sees("Live position"));
    }

    // Each answer takes longer than the patience of a question. The latest tells how things stand.
    eva.hold_answers("Verify_User_Location");
    eva.pass(7);
    // Answers to earlier questions still hold a fresh position. An age of 10 minutes therefore
    // proves that the latest one counted.
    world.run("UPDATE Users SET POSITION_AT=datetime(UTC(),'-10 minutes')");
    eva.wait_for("We can't reach our server right now.");
    eva.let_answers("", true);
    // No time for a new question: what shows comes from the answers that were held.
    eva.pass(0);
    EXPECT_TRUE(eva.sees("Last position 10 min ago"));
}

}  // namespace
