// The driver's side of a trip before its start: the way to the passenger, the wait, the start or the end of
// it.
#include <gtest/gtest.h>

#include <functional>

#include "server/pictures.h"
#include "tests/agreed_trip.h"

using namespace tests;

namespace {

constexpr const char* cancelled_by_passenger = "The Order has been cancelled by the passenger";

// Each test starts from an agreed trip between driver 2 with vehicle 1 and passenger 1. The tests
// change the order in the database behind the phone's back, to play the passenger, the staff or a
// second phone, and then watch what the phone makes of it.
class Drive : public AgreedTrip {
  protected:
    Drive() : AgreedTrip("DRIVER_ID=2, VEHICLE_ID=1") {
        world.run("UPDATE Vehicles SET POSITION_AT=datetime(POSITION_AT,'-1 minute')");  // no other phone
    }

    // Both start marks in one string: "FF" before the start, "TT" once driver and passenger count
    // as started.
    std::string marks() { return trip("TRIP_STARTED_BY_DRIVER || TRIP_STARTED_BY_PASSENGER"); }
    // What each side owes for it, and whether the car may go on working.
    std::string outcome() {
        // Puts the reason, the charges and the state of the car into one string, such as "It`s
        // flat: 2 -1000, stopped": user 2 pays 1000 cents and vehicle 1 is no longer approved.
        // Where nothing was cancelled, just ": " is left.
        return trip("CANCELLATION_REASON") + ": " +
               world.value(
                   "SELECT group_concat(USER_ID || ' ' || CENTS, ', ') FROM Movements WHERE CENTS<0 AND "
                   "MTYPE='Ride Cancelled by Driver'") +
               world.value(
                   "SELECT CASE APPROVED WHEN 'T' THEN '' ELSE ', stopped' END FROM Vehicles WHERE ID=1");
    }
    // Counts whatever was sent to the passenger's number, so a repeated notice of the arrival
    // shows up as 2.
    std::string notices() { return world.value("SELECT COUNT(*) FROM Outbox WHERE TARGET='529841000001'"); }

    // Signs in as well, so it is called once for a phone; a test that opens the console repeatedly
    // signs in by itself.
    void take_up_job(Phone& phone) {
        phone.sign_in("dario@demo.test");
        phone.open_screen(screens::driver_console);
        phone.wait_for("Ana Rivero");
    }
    // About 15 metres from the pickup at 20.6476,-87.083, which is near enough to count as an
    // arrival.
    void reach_pickup(Phone& phone) {
        phone.stand_at(20.6477, -87.0831);
        phone.wait_for("Start Trip");
    }
    void give_code(Phone& phone, const std::string& code) {
        phone.wait_for("Provide the security code to start the ride");
        phone.type("textfield_inputbox000_text", code);
        phone.touch("OK");
    }
    // The picture for cancelling goes when the phone has taken in the end of the job, so this is
    // waited for before the rest is checked.
    void expect_rest(Phone& phone) {
        phone.wait_until([&] { return !phone.shows("img_cancel_trip2"); }, "the console to be at rest");
        EXPECT_EQ(phone.screen(), screens::driver_console);
        EXPECT_FALSE(phone.sees("Ana Rivero"));
        EXPECT_FALSE(phone.shows("button_start_trip"));
    }

    // Starts some 580 metres from the pickup, so that a job begins with the driver still on his
    // way.
    Phone dario{world, {.location = "20.652,-87.080"}};
};

TEST_F(Drive, KeepsAdvertsAwayFromItsPassenger) {
    server::draw_demo_pictures(world.folder() + "/users_image");
    world.run("UPDATE Ad_Campaigns SET ACTIVE='T',TIMES=9");
    const auto sees_advert = [&](const std::string& user) {
        Phone phone(world);
        phone.sign_in(user);
        phone.pass(130);
        phone.open_screen(screens::events);
        return phone.shows("img__adpopup_picture");
    };
    EXPECT_FALSE(sees_advert("ana@demo.test"));
    // The counter-check: without a user who does get the advert, its absence above could just mean
    // that no campaign was running.
    EXPECT_TRUE(sees_advert("eva@demo.test"));
}

TEST_F(Drive, FindsPassengerOnceAndWaitsAlsoAfterARestart) {
    take_up_job(dario);
    EXPECT_TRUE(dario.sees("Avenida 28 Norte 239"));
    EXPECT_EQ(dario.text("label_cancellation_counter2"), "00:00");
    EXPECT_FALSE(dario.shows("button_start_trip"));
    dario.pass(3);
    dario.picture("drive");
    dario.touch("img_google_maps2");
    dario.touch("OK");
    EXPECT_EQ(dario.opened().back(), "https://www.google.com/maps/dir/?api=1&destination=20.6476,-87.083");

    dario.touch("Wallet");
    dario.wait_for_screen(screens::wallet);
    dario.lose_requests("DRIVER_WAITS_UNTIL", 30);  // for a minute
    dario.stand_at(20.6477, -87.0831);
    dario.pass(30);
    // The phone has to repeat its report until it gets through, and to do so while another screen
    // is open.
    dario.wait_until([&] { return notices() == "1"; }, "the notice to the passenger");
    dario.open_screen(screens::driver_console);
    dario.wait_for("Start Trip");
    EXPECT_FALSE(dario.shows("img_waze_maps2"));
    EXPECT_FALSE(dario.shows("img_recalculate_trip"));
    dario.pass(90);
    EXPECT_EQ(dario.text("label_cancellation_counter2").substr(0, 3), "08:");
    dario.picture("drive_arrived");
    dario.stand_at(20.652, -87.080);
    dario.pass(1);
    // Leaving for a moment and coming back is no second arrival: the count of notices stays at 1.
    reach_pickup(dario);
    EXPECT_EQ(notices(), "1");

    const std::string until =
        "SELECT strftime('%s',DRIVER_WAITS_UNTIL)-strftime('%s',UTC()) FROM Orders "
        "WHERE TEMPORARY_TRANSACTION_CODE='ABC'";
    // 540 seconds are the ten minutes less the one in which the reports were lost, give or take
    // 15.
    EXPECT_NEAR(std::stod(world.value(until)), 540, 15) << "ten minutes from when he came";
    set("DRIVER_WAITS_UNTIL=datetime(UTC(),'410 seconds')");
    dario.set_clock_ahead(1);
    // The folder is copied before the phone is moved from. The inner block then destroys the old
    // phone, so that two phones never use the folder at once.
    const std::string folder = dario.folder();
    { const Phone ended = std::move(dario); }
    dario = Phone(world, {.location = "20.652,-87.080", .folder = folder});
    // Nobody signs in here: the session comes from the folder. The new phone stands away from the
    // pickup again, yet "Start Trip" has to appear because the wait already runs.
    dario.wait_for_screen(screens::driver_console);
    dario.wait_for("Start Trip");
    // 410 seconds are 6:50, a value written straight to the order, so the phone can't have it from
    // its own earlier count.
    EXPECT_EQ(dario.text("label_cancellation_counter2").substr(0, 3), "06:") << "as the server has it";
    EXPECT_EQ(notices(), "1");
}

TEST_F(Drive, TellsOfAnArrivalOnceWithTwoPhonesInTheCar) {
    Phone beside(world, {.location = "20.652,-87.080"});
    for (Phone* phone : {&dario, &beside}) take_up_job(*phone);
    // Each step is done on both phones before the next, so both report the same arrival and the
    // server has to tell the passenger once.
    for (Phone* phone : {&dario, &beside}) phone->stand_at(20.6477, -87.0831);
    for (Phone* phone : {&dario, &beside}) phone->wait_for("Start Trip");
    dario.pass(5);
    EXPECT_EQ(notices(), "1");
    for (Phone* phone : {&dario, &beside}) phone->stand_at(20.66, -87.09);
    // With both phones some 1.5 kilometres away, the wait has to be taken back and its column
    // emptied.
    dario.wait_until([&] { return trip("DRIVER_WAITS_UNTIL").empty(); }, "the end of the wait");
}

// The answer comes when he types elsewhere. He finds his job once he is back.
TEST_F(Drive, LeadsNobodyAwayWhoHasGoneOnToSomethingElse) {
    // A piece of the query's text by which its answers are held back. Holding has to begin before
    // the job is opened, or the answer would come too early to test anything.
    const std::string trips = "IS_OWN_FEE";
    const auto from_menu = [&] {
        dario.open_screen(screens::business);
        dario.touch("Drive your Vehicle");
    };
    const std::function<void()> ways[] = {from_menu, [&] { dario.open_screen(screens::driver_console); }};
    set("TRIP_STARTED_BY_DRIVER='T', TRIP_STARTED_BY_PASSENGER='T'");
    dario.sign_in("dario@demo.test");
    for (const auto& open_job : ways) {
        dario.hold_answers(trips);
        open_job();
        dario.open_screen(screens::transfer);
        dario.type("textfield_email_target", "eva@demo.test");
        dario.let_answers();
        dario.pass(10);
        EXPECT_EQ(dario.screen(), screens::transfer);
        EXPECT_EQ(dario.text("textfield_email_target"), "eva@demo.test");
        // Opened on purpose, the same job does lead on to the trip, since both start marks are
        // set.
        dario.open_screen(screens::driver_console);
        dario.wait_for_screen(screens::trip);
        dario.open_screen(screens::home);
    }

    dario.hold_answers(trips);
    from_menu();
    set("TRIP_ENDED_BY_DRIVER='T', PAID='T'");
    dario.open_screen(screens::rating);
    dario.type("textbox_review_text", "A friendly passenger");
    dario.let_answers();
    dario.pass(10);
    EXPECT_EQ(dario.screen(), screens::rating);
    EXPECT_EQ(dario.text("textbox_review_text"), "A friendly passenger");
}

TEST_F(Drive, SendsThePassengerAVoiceNote) {
    take_up_job(dario);
    dario.press("img_voice_message_driver");
    dario.pass(2);
    dario.release();
    const std::string sent = "SELECT TARGET FROM Outbox WHERE CHANNEL='push'";
    dario.wait_until([&] { return !world.value(sent).empty(); }, "the note");
    EXPECT_EQ(world.value(sent), "User1");
}

TEST_F(Drive, OffersToSendAVoiceNoteAgainWhereverItsSpeakerIs) {
    take_up_job(dario);
    dario.lose_requests("Upload_dedazozeve");
    dario.press("img_voice_message_driver");
    dario.pass(2);
    dario.release();
    dario.wait_for("Try again");
    set("TRIP_STARTED_BY_DRIVER='T', TRIP_STARTED_BY_PASSENGER='T'");  // on his other phone
    dario.wait_for_screen(screens::trip);
    // The offer to repeat the upload has to outlast the change from the console to the trip.
    dario.touch("Try again");
    const std::string sent = "SELECT TARGET FROM Outbox WHERE CHANNEL='push'";
    dario.wait_until([&] { return world.value(sent) == "User1"; }, "the note");
}

TEST_F(Drive, StartsWithThePassengersCode) {
    take_up_job(dario);
    reach_pickup(dario);
    dario.touch("Start Trip");
    dario.pass(1);
    dario.picture("drive_code");
    give_code(dario, "12346");
    dario.wait_for("The Security Code is not correct. Please verify and try again.");
    dario.touch("OK");
    EXPECT_EQ(marks(), "FF");

    dario.lose_answers("TRIP_STARTED_BY_PASSENGER='T'");
    give_code(dario, "12345");  // 012345, as he has heard it
    dario.wait_for("Try again");
    // The start is stored although the phone, without an answer, still offers to try again. The
    // repetition below must therefore succeed without writing a new starting time.
    EXPECT_EQ(marks(), "TT");
    set("FECHO_STARTED_BY_DRIVER='2020-01-01 10:00:00'");
    dario.touch("Try again");
    dario.wait_for_screen(screens::trip);
    EXPECT_EQ(trip("FECHO_STARTED_BY_DRIVER"), "2020-01-01 10:00:00") << "the first start holds";
}

TEST_F(Drive, GoesOnThoughTheAnswerToItsStartIsLate) {
    take_up_job(dario);
    reach_pickup(dario);
    dario.hold_answers("SET TRIP_STARTED_BY_DRIVER='T'");
    dario.touch("Start Trip");
    give_code(dario, "012345");
    // The trip has to open while the answer is still held, so the phone learns of the start in
    // another way. The late answer must then change nothing.
    dario.wait_for_screen(screens::trip);
    dario.let_answers();
    dario.pass(2);
    EXPECT_EQ(dario.screen(), screens::trip);
    EXPECT_TRUE(dario.sees("On the way to the destination"));
}

TEST_F(Drive, StartsWithoutACodeWhereNoneIsAsked) {
    world.run("UPDATE Settings SET RIDE_SECURITY_CODE='F'");
    take_up_job(dario);
    reach_pickup(dario);
    dario.touch_twice("Start Trip");
    dario.wait_for_screen(screens::trip);
    // Without a code the driver's touch sets the passenger's mark too, and a double touch does no
    // harm.
    EXPECT_EQ(marks(), "TT");
}

TEST_F(Drive, HearsThatThePassengerHasCancelled) {
    take_up_job(dario);
    reach_pickup(dario);
    dario.touch("Start Trip");
    set("ORDER_TYPE='Ride Cancelled by Customer'");
    give_code(dario, "012345");  // before the phone has heard of it
    dario.wait_for(cancelled_by_passenger);
    expect_rest(dario);
    // The code is right, but a cancelled order must not be started by it.
    EXPECT_EQ(marks(), "FF");
}

// He may be on his way to somebody who has cancelled, and his passenger pays from the arrival on.
TEST_F(Drive, TellsBothWhatALostNetworkHides) {
    const std::string offline = "We can't reach our server right now.";
    take_up_job(dario);
    dario.pass(10);
    EXPECT_FALSE(dario.sees(offline));
    dario.cut_network(true);
    dario.wait_for(offline);
    EXPECT_TRUE(dario.sees("Passenger: Ana Rivero"));
    dario.picture("pickup_offline");
    // The phone recognises the arrival from its own position, so this works without a network.
    // Only the notice has to wait for the connection.
    reach_pickup(dario);
    dario.pass(60);
    dario.picture("pickup_offline_arrived");
    EXPECT_EQ(notices(), "0");
    dario.cut_network(false);
    dario.wait_until([&] { return notices() == "1"; }, "the message to the passenger");
    dario.wait_until([&] { return !dario.sees(offline); }, "the connection");

    dario.touch("Start Trip");
    give_code(dario, "012345");
    dario.wait_for_screen(screens::trip);
    dario.cut_network(true);
    dario.wait_for(offline);
    dario.picture("trip_offline");
    dario.stand_at(20.6455, -87.0795);
    dario.wait_for("End Trip");
    dario.picture("trip_offline_arrived");
}

// His report tells where he is, and is answered nothing about this.
TEST_F(Drive, HearsWhatTheStaffHasCancelled) {
    take_up_job(dario);
    dario.touch("Wallet");
    dario.wait_for_screen(screens::wallet);
    set("ORDER_TYPE='Ride Cancelled by Driver'");
    dario.wait_for("The trip has been cancelled.");
}

TEST_F(Drive, DoesItsWorkWithoutAPosition) {
    take_up_job(dario);
    EXPECT_FALSE(dario.shows("button_start_trip"));
    dario.lose_position();
    // Without a position no arrival can be noticed, so the start is offered straight away. Once he
    // is known to be far from the pickup it is withdrawn.
    dario.wait_for("Start Trip");
    dario.stand_at(20.652, -87.080);
    dario.wait_until([&] { return !dario.shows("button_start_trip"); }, "the way to the passenger");

    // What stands in for the position is near the pickup, and no arrival.
    Phone lost(world, {.location = "none"});
    take_up_job(lost);
    lost.pass(10);
    EXPECT_EQ(notices(), "0");
    lost.touch("Start Trip");
    set("ORDER_TYPE='Ride Cancelled by Customer'");
    lost.wait_for(cancelled_by_passenger);
    // The cancellation has to close the question for the code, which his touch had opened.
    EXPECT_FALSE(lost.sees("Security Code"));
    expect_rest(lost);
}

// Where nothing can be received, a receiver tells no error: it just says nothing any more.
TEST_F(Drive, GoesOnInACarPark) {
    take_up_job(dario);
    dario.silence_receiver(true);
    dario.pass(180);
    EXPECT_FALSE(dario.shows("button_start_trip")) << "he stands still";

    // Some 150 metres from the pickup: close, but not there. Silence after this move brings the
    // button between 25 and 35 seconds later, whereas three minutes of it while he stood still did
    // not.
    dario.stand_at(20.6490, -87.0831);
    dario.silence_receiver();
    dario.pass(25);
    EXPECT_FALSE(dario.shows("button_start_trip"));
    dario.pass(10);
    EXPECT_TRUE(dario.shows("button_start_trip"));
    EXPECT_EQ(notices(), "0");
    // A marker that any report of a position would overwrite. It has to survive, because an old
    // position must not be sent as a new one while the receiver is silent.
    world.run("UPDATE Vehicles SET POSITION_AT='long ago' WHERE ID=1");
    dario.pass(20);
    EXPECT_EQ(world.value("SELECT POSITION_AT FROM Vehicles WHERE ID=1"), "long ago");

    // "Start Trip" tells that the driver is there: his passenger hears of it, and his wait counts.
    dario.touch("Start Trip");
    // Cancelling the question for the code doesn't take back the arrival that the first touch has
    // told.
    dario.touch("Cancel");
    dario.pass(90);
    EXPECT_EQ(notices(), "1");
    EXPECT_NE(dario.text("label_cancellation_counter2"), "00:00");
    dario.touch("Start Trip");
    give_code(dario, "012345");
    dario.wait_for_screen(screens::trip);
    EXPECT_EQ(notices(), "1");
}

// ---- cancelling

struct Terms {
    // The settings are assignments for an SQL UPDATE; left empty, those of the world stay as they
    // are.
    std::string name, settings;
    double minutes_waited;  // below 0: he is still on the way
    // An empty reason means that none is asked for. The question is a text that must be on the
    // screen before "Yes", and the outcome is written as outcome() gives it.
    std::string reason, question, outcome;
};

class CancelledDrive : public Drive, public testing::WithParamInterface<Terms> {};

TEST_P(CancelledDrive, CostsWhatItSays) {
    const Terms& terms = GetParam();
    if (!terms.settings.empty()) world.run("UPDATE Settings SET " + terms.settings);
    take_up_job(dario);
    if (terms.minutes_waited >= 0) reach_pickup(dario);
    // Turns minutes waited into time left of ten: 6 waited puts the end 4 minutes ahead. It has to
    // follow reach_pickup(), since the arrival sets the same column.
    if (terms.minutes_waited > 0)
        set("DRIVER_WAITS_UNTIL=datetime(UTC(),'" + std::to_string(10 - terms.minutes_waited) + " minutes')");
    dario.pass(5);
    dario.touch("img_cancel_trip2");
    if (!terms.reason.empty()) {
        dario.wait_for("Please describe in a few words the reason for this cancellation");
        dario.type("textfield_inputbox000_text", terms.reason);
        dario.touch("Cancel Ride");
    }
    dario.wait_for("Do you want to cancel this trip?");
    EXPECT_TRUE(dario.sees(terms.question));
    dario.picture("drive_cancel_" + terms.name);
    dario.touch("Yes");
    dario.wait_for("The trip has been cancelled.");
    expect_rest(dario);
    EXPECT_EQ(outcome(), terms.outcome);
}

const std::string stops = "DRIVER_CANCELLATION_CAUSES_VEHICLE_DEACTIVATION='T'";
// The 10% and 5.5% rows share one fare of 10000 cents, hence 1000 and 550. In the first row the
// driver cancels free and user 1, the passenger, pays; in the others user 2, the driver, does. The
// typed reason is stored without its outer blanks and with its apostrophe changed. The first row
// has the setting that stops cars too, but its car goes on working.
INSTANTIATE_TEST_SUITE_P(
    Terms, CancelledDrive,
    testing::Values(
        Terms{"waits", stops, 6, "", "You can cancel this trip without any cancellation fee.", ": 1 -1000"},
        Terms{"on_the_way", "", -1, "", "You will be charged 10% of the fare for this trip.",
              "Driver cancels trip - No fee: 2 -1000"},
        Terms{"waited_long", "CANCELLATION_FEE_PERCENTAGE_AFTER_ACCEPTING_RIDE=0.055", 8, "",
              "You will be charged 5.5% of the fare for this trip.", "Driver cancels trip - No fee: 2 -550"},
        Terms{"stopped", stops, -1, " It's flat ",
              "Also, your vehicle will be temporarily disabled. You will need to contact customer support to "
              "reactivate it.",
              "It`s flat: 2 -1000, stopped"}),
    [](const auto& info) { return info.param.name; });

TEST_F(Drive, CancelsOnceThoughTheAnswerGetsLost) {
    take_up_job(dario);
    dario.touch("img_cancel_trip2");
    dario.lose_answers("CANCELLATION_REASON=");
    dario.touch("Yes");
    dario.wait_for("The trip has been cancelled.");
    expect_rest(dario);
    // A second charge would show here as "2 -1000, 2 -1000", so the repeated request must find the
    // cancellation already done.
    EXPECT_EQ(outcome(), "Driver cancels trip - No fee: 2 -1000");
}

TEST_F(Drive, PaysNothingWhenItIsTooLateToCancel) {
    const std::string started = "TRIP_STARTED_BY_DRIVER='T', TRIP_STARTED_BY_PASSENGER='T'";
    const std::pair<std::string, std::string> cases[] = {
        {started, screens::trip},
        {started + ", TRIP_ENDED_BY_DRIVER='T'", screens::charge},
    };
    dario.sign_in("dario@demo.test");
    // Each round puts the order back to not started and opens the question while cancelling is
    // still possible. The order moves on before "Yes", so the refusal has to come from the
    // server's state and lead to the screen that fits it.
    for (const auto& [meanwhile, screen] : cases) {
        SCOPED_TRACE(screen);
        set("TRIP_STARTED_BY_DRIVER='F', TRIP_STARTED_BY_PASSENGER='F'");
        dario.open_screen(screens::driver_console);
        dario.wait_for("Ana Rivero");
        dario.touch("img_cancel_trip2");
        set(meanwhile);
        dario.touch("Yes");
        dario.wait_for("It is too late to cancel this trip.");
        dario.wait_for_screen(screen);
        dario.touch("OK");
        EXPECT_EQ(trip("ORDER_TYPE"), "Ride in Progress");
        // Neither a reason nor a charge may be left by the refused attempt.
        EXPECT_EQ(outcome(), ": ");
    }
}

}  // namespace
