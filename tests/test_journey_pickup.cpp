// The passenger's side of a trip that has its driver: he comes, and the trip starts or is cancelled.
#include <gtest/gtest.h>

#include <optional>

#include "server/pictures.h"
#include "tests/agreed_trip.h"

using namespace tests;

namespace {

// Plays a passenger's phone against the server's data, which the tests change by SQL or through a
// driver's phone, and checks what she sees, may do and pays. A typical test leads her from home to
// driver_coming, changes the order or the vehicle, and lets her phone's time pass until its screen
// follows. The order and the car are shared by all phones of a test's world, while each phone has
// a clock of its own. So the data is changed first, then time passes, then the screen is checked.
class Pickup : public AgreedTrip {
  protected:
    // car_at() moves vehicle 4, so it helps only tests that keep this pair. Those that set
    // DRIVER_ID=2, VEHICLE_ID=1 move the car with dario's phone instead.
    Pickup() : AgreedTrip("DRIVER_ID=7, VEHICLE_ID=4") {}

    // Tests that need an old position set POSITION_AT after this call, not before:
    // ShowsWhoComesAndWhen expects "Last Position" to be gone once the car has moved.
    void car_at(const std::string& lat, const std::string& lon) {
        world.run("UPDATE Vehicles SET CURRENT_LAT='" + lat + "', CURRENT_LON='" + lon + "' WHERE ID=4");
    }
    void go_to_trip() {
        ana.sign_in("ana@demo.test");
        go_from_home();
    }
    void go_from_home() { go_from_home(ana); }
    // Needs a phone that is signed in and shows the home screen. It takes the phone as a parameter
    // so that tests can lead a second one the same way.
    static void go_from_home(Phone& phone) {
        phone.touch("Ride");
        phone.wait_for("Calle Laurel 291");
        phone.touch("Calle Laurel 291");
        phone.wait_for_screen(screens::driver_coming);
    }
    // As the server has estimated it.
    void arrives_in(int seconds) {
        set("DRIVER_ARRIVES_AT=datetime(UTC(),'" + std::to_string(seconds) + " seconds')");
    }

    Phone ana{world};
};

TEST_F(Pickup, ShowsWhoComesAndWhen) {
    go_to_trip();
    ana.wait_for("012345");
    ana.pass(3);
    ana.picture("pickup");
    EXPECT_TRUE(ana.sees("Please wait at the pickup location"));
    EXPECT_TRUE(ana.sees("UVA-404-D"));
    world.run("UPDATE Vehicles SET POSITION_AT=datetime(UTC(),'-5 minutes') WHERE ID=4");
    ana.wait_for("Last Position");
    ana.picture("pickup_old_position");
    car_at("20.6478", "-87.0831");
    ana.wait_for("The driver has arrived and is waiting for you.");
    EXPECT_FALSE(ana.sees("Last Position"));
    ana.picture("pickup_arrived");
    EXPECT_FALSE(ana.shows("img_cancel_trip")) << "he is here";
    EXPECT_FALSE(ana.shows("img_cancellation_counter_card"));
    // 0.001 degrees of latitude are about 111 m. That far from where he arrived he still counts as
    // here; 0.0042 degrees, some 470 m, end it below.
    car_at("20.6488", "-87.0831");  // receivers waver
    ana.pass(10);
    EXPECT_FALSE(ana.shows("img_cancel_trip"));
    car_at("20.6520", "-87.0831");
    ana.wait_for("Please wait at the pickup location");
    EXPECT_TRUE(ana.shows("img_cancel_trip")) << "he has driven away";
}

// He has come and his wait was counted. Then he drives off, and at last his phone dies.
TEST_F(Pickup, LetsHerCancelADriverWhoIsThereNoMore) {
    const std::string waits = "The driver has arrived and is waiting for you.",
                      is_away = "Please wait at the pickup location";
    set("DRIVER_ID=2, VEHICLE_ID=1");
    // An optional, so that reset() can end his phone in the middle of the test while hers goes on.
    std::optional<Phone> dario(std::in_place, world, PhoneOptions{.location = "20.6478,-87.0831"});
    dario->sign_in("dario@demo.test");
    dario->open_screen(screens::driver_console);
    dario->wait_for("Start Trip");
    go_to_trip();
    ana.wait_for(waits);
    EXPECT_FALSE(ana.shows("img_cancel_trip"));
    dario->stand_at(20.6520, -87.0831);  // 490 m away
    dario->pass(6);
    ana.wait_for(is_away);
    EXPECT_TRUE(ana.shows("img_cancel_trip"));
    // Two limits are at work: at 490 m her screen already calls him away and lets her cancel, but
    // his counted wait is emptied only farther out, at 1.6 km.
    EXPECT_NE(trip("DRIVER_WAITS_UNTIL"), "");
    dario->stand_at(20.6620, -87.0831);  // 1.6 km: his wait has ended
    dario->pass(6);
    EXPECT_EQ(trip("DRIVER_WAITS_UNTIL"), "");
    // His estimated arrival is now a minute ago. He is late and not there, so cancelling is free,
    // though it costs her a fee with 170 seconds left in CostsAFeeOnlyWhenItIsLate.
    arrives_in(-60);
    ana.pass(2);
    ana.touch("img_cancel_trip");
    EXPECT_TRUE(ana.sees("You can cancel this trip without any cancellation fee."));
    ana.touch("No");
    dario->stand_at(20.6478, -87.0831);
    dario->pass(6);
    ana.wait_for(waits);
    dario->stand_at(20.6495, -87.0831);  // 210 m away, where he has found a place to stop
    dario->pass(6);
    ana.pass(2);
    EXPECT_TRUE(ana.sees(waits));

    // His phone has to end before the position is made old, or it could report a new one over it.
    dario.reset();
    world.run("UPDATE Vehicles SET POSITION_AT=datetime(UTC(),'-2 hours') WHERE ID=1");
    ana.wait_for(is_away);
    // The new phone takes over the folder of the old one, so the old one is moved into a block and
    // destroyed first. A plain assignment would make the new phone while the old one still lived.
    // The folder keeps her signed in and brings her back to the trip.
    const std::string folder = ana.folder();
    { const Phone ended = std::move(ana); }
    ana = Phone(world, {.folder = folder});
    ana.wait_for_screen(screens::driver_coming);
    ana.pass(2);
    EXPECT_FALSE(ana.sees(waits));
    // Compares just the 14 characters of the label's beginning, as what follows may vary.
    EXPECT_EQ(ana.text("label_trip_details").substr(0, 14), "Last Position:");
    ana.picture("pickup_silent_driver");
    arrives_in(-1800);
    ana.pass(2);
    ana.touch("img_cancel_trip");
    EXPECT_TRUE(ana.sees("You can cancel this trip without any cancellation fee."));
    ana.touch("Yes");
    ana.wait_for_screen(screens::home);
    EXPECT_EQ(trip("ORDER_TYPE"), "Ride Cancelled by Customer");
    EXPECT_EQ(world.value("SELECT COUNT(*) FROM Orders WHERE KIND='FEE' AND PASSENGER_ID=1"), "0");
}

// His receiver falls silent as soon as he has come, and his wait is counted all the time.
TEST_F(Pickup, GoesOnWhileTheDriverWaitsInAGarage) {
    const std::string waits = "The driver has arrived and is waiting for you.";
    set("DRIVER_ID=2, VEHICLE_ID=1");
    Phone dario(world, {.location = "20.6478,-87.0831"});
    ana.sign_in("ana@demo.test");
    dario.sign_in("dario@demo.test");
    dario.open_screen(screens::driver_console);
    dario.wait_for("Start Trip");
    ana.wait_for(waits);
    // His phone stays on with its console open, unlike the one that dies in the test before, and
    // that is why his wait goes on. The position is made old after his 40 seconds, so that nothing
    // sent during them replaces it.
    const auto fall_silent = [&] {
        dario.silence_receiver();
        dario.pass(40);
        world.run("UPDATE Vehicles SET POSITION_AT=datetime(UTC(),'-9 minutes') WHERE ID=1");
        ana.pass(100);
    };
    fall_silent();
    EXPECT_TRUE(ana.sees(waits)) << "until she has read it";
    EXPECT_TRUE(ana.sees("Dario Lomas · UVA-101-A")) << "whose car it is";
    ana.picture("pickup_news_at_home");
    ana.read_news(waits);
    // A position at the same place must not pass for a second arrival, as she has read the news of
    // the first.
    dario.hear_position({.latitude = 20.6478, .longitude = -87.0831});
    dario.pass(6);
    ana.pass(10);
    EXPECT_FALSE(ana.sees(waits)) << "once";

    fall_silent();
    go_from_home();
    ana.pass(2);
    EXPECT_TRUE(ana.sees(waits));
    // His position is nine minutes old, yet she can't cancel: the counted wait outweighs a silent
    // receiver as long as his phone is on.
    EXPECT_FALSE(ana.shows("img_cancel_trip"));
    ana.picture("pickup_garage");
}

// The receiver is silent from the street on: "Start Trip" tells that he has come.
TEST_F(Pickup, KnowsOfADriverWhoHasComeUnseen) {
    arrives_in(60);
    car_at("20.6510", "-87.0831");
    world.run("UPDATE Vehicles SET POSITION_AT=datetime(UTC(),'-40 seconds') WHERE ID=4");
    go_to_trip();
    ana.wait_for("Please wait at the pickup location");
    set("DRIVER_WAITS_UNTIL=datetime(UTC(),'10 minutes')");
    ana.wait_for("The driver has arrived and is waiting for you.");
    // The same place as before, but heard just now. A new position away from the pickup outweighs
    // the wait, which the one 40 seconds old did not.
    car_at("20.6510", "-87.0831");
    ana.wait_for("Please wait at the pickup location");
}

TEST_F(Pickup, CountsNoWaitOfADriverWhoLeavesWithHisOtherPhone) {
    set("DRIVER_ID=2, VEHICLE_ID=1");
    std::optional<Phone> dario(std::in_place, world, PhoneOptions{.location = "20.6478,-87.0831"});
    dario->sign_in("dario@demo.test");
    dario->open_screen(screens::driver_console);
    dario->wait_for("Start Trip");
    // Gives the console time to have his wait counted; the test would prove nothing if there were
    // no wait to end.
    dario->pass(5);
    EXPECT_NE(trip("DRIVER_WAITS_UNTIL"), "");
    dario.reset();
    world.run("UPDATE Vehicles SET POSITION_AT=datetime(UTC(),'-2 minutes') WHERE ID=1");
    Phone other(world, {.location = "20.6500,-87.0831"});
    other.sign_in("dario@demo.test");
    other.open_screen(screens::driver_console);
    other.pass(10);
    // Each step of 0.003 degrees is about 330 m in 15 seconds, some 80 km/h, so the other phone
    // drives away instead of leaping.
    for (const double lat : {20.653, 20.656, 20.659, 20.662}) {
        other.stand_at(lat, -87.0831);
        other.pass(15);
    }
    EXPECT_EQ(trip("DRIVER_WAITS_UNTIL"), "");
    other.touch("img_cancel_trip2");
    other.touch("Yes");
    other.pass(5);
    // With his wait emptied, his own cancellation can't be laid to her charge as if she had not
    // come.
    EXPECT_EQ(world.value("SELECT COUNT(*) FROM Orders WHERE KIND='FEE' AND PASSENGER_ID=1"), "0");
}

TEST_F(Pickup, NeverShowsTheFaceOfTheLastDriver) {
    server::draw_demo_pictures(world.folder() + "/users_image");
    const auto shows_photos = [&](const std::string& driver, const std::string& car) {
        return ana.text("img_driver_photo") == driver && ana.text("img_vehicle_photo") == car;
    };
    go_to_trip();
    ana.wait_until([&] { return shows_photos("Driver7.jpg", "Vehicle4.jpg"); }, "who comes");
    set("ORDER_TYPE='Ride Cancelled by Driver'");
    ana.wait_for("The Order has been cancelled by the driver");
    set("TEMPORARY_TRANSACTION_CODE='OLD'");

    // The pictures of the next driver and his car are lost, so anything left over from driver 7
    // would stay in view. The placeholder and an empty car photo are expected instead.
    ana.lose_requests("rofile__11", 99);
    ana.lose_requests("vehicle_1__7", 99);
    // Has to be set before make_trip(), so that the new trip gets another driver and car than the
    // one just cancelled.
    driver = "DRIVER_ID=11, VEHICLE_ID=7";
    make_trip();
    go_from_home();
    ana.wait_for("Mateo Ruiz");
    ana.pass(3);
    ana.picture("pickup_without_photos");
    EXPECT_TRUE(shows_photos("profile.png", ""));
}

TEST_F(Pickup, SaysWhenTheDriverComesAndThatHeIsLate) {
    car_at("20.6560", "-87.0920");
    // While these requests are lost, the label has only the server's estimate to show. Once they
    // are used up, the way of the car replaces it.
    ana.lose_requests("directions/driving", 2);
    go_to_trip();
    EXPECT_EQ(ana.text("label_trip_details"), "5 min") << "the platform's estimate";
    ana.pass(10);
    EXPECT_EQ(ana.text("label_trip_details"), "3 min") << "the way of the car";
    car_at("20.6500", "-87.0850");
    ana.wait_for("1 min");
    EXPECT_FALSE(ana.sees("late"));
    const std::string far = "20.7150";  // 7.5 km away, beside the way
    ana.lose_requests("directions/driving", 1);
    car_at(far, "-87.0850");
    // stod reads the number at the start of the label, so "12 min" gives 12. With the first
    // request for a way lost, the time has to grow from the distance alone; the new way then makes
    // it 15 or more.
    ana.wait_until([&] { return std::stod(ana.text("label_trip_details")) >= 10; }, "more minutes");
    ana.pass(20);
    ana.picture("pickup_other_way");
    EXPECT_GE(std::stod(ana.text("label_trip_details")), 15) << "the new way";
    // The estimate now lies in the past, and that makes him late however many minutes the way
    // still takes.
    arrives_in(-5);
    ana.wait_for("late");
    ana.picture("pickup_late");
}

TEST_F(Pickup, LetsHerWriteOnWhenTheDriverArrives) {
    go_to_trip();
    ana.touch("img_chat_with_driver");
    ana.wait_until([&] { return ana.sees("Hugo Rey"); }, "the chat");
    car_at("20.6478", "-87.0831");
    ana.wait_for("The driver has arrived and is waiting for you.");
    ana.picture("arrived_while_writing");
}

// A question to her stays.
TEST_F(Pickup, StartsWithoutTakingAQuestionAway) {
    go_to_trip();
    ana.touch("img_sos3");
    const std::string question = "You are about to alert our call center to an emergency.";
    car_at("20.6478", "-87.0831");
    ana.pass(3);
    set("TRIP_STARTED_BY_DRIVER='T', TRIP_STARTED_BY_PASSENGER='T'");
    ana.wait_for_screen(screens::trip);
    EXPECT_TRUE(ana.sees(question));
    ana.picture("started_under_a_question");
    // The question was asked on the screen before, and its answer still has to reach the server
    // from the trip screen.
    ana.touch("Yes");
    ana.wait_until([&] { return world.value("SELECT PANIC_ACTIVE FROM Users WHERE ID=1") == "T"; }, "help");
    // He arrived while the question was open. Now that the trip has started, that news is out of
    // date and must not appear once the question is gone.
    EXPECT_FALSE(ana.sees("The driver has arrived and is waiting for you."));
}

// She might take it for news of her alert, and "Cancel" for its end.
TEST_F(Pickup, TellsNoNetworkErrorOverAnAlert) {
    go_to_trip();
    ana.cut_network(true);
    ana.touch("img_sos3");
    ana.touch("Yes");
    ana.pass(40);
    EXPECT_FALSE(ana.sees("Network Error"));
    EXPECT_TRUE(ana.sees("Your alert is being sent"));
    ana.picture("alert_without_network");
    ana.touch("img_sos3");
    EXPECT_TRUE(ana.sees("End the alert"));
}

// A short ride may have begun and ended while her phone had no network.
TEST_F(Pickup, GoesOnToTheEndOfARideThatItHasMissed) {
    go_to_trip();
    ana.cut_network(true);
    set("TRIP_STARTED_BY_DRIVER='T', TRIP_STARTED_BY_PASSENGER='T'");
    set("TRIP_ENDED_BY_DRIVER='T'");
    // The phone learns of the start and the end together, so it goes to the charge without a stop
    // at the trip screen.
    ana.cut_network(false);
    ana.wait_for_screen(screens::charge);
    EXPECT_TRUE(ana.sees("Review this Trip"));
}

TEST_F(Pickup, CountsTheTimeToCancelAsTheServerDoes) {
    // Keeps the minutes and the colon, "03:" of "03:48", since the seconds depend on how fast the
    // test runs.
    const auto minutes = [](Phone& phone) { return phone.text("label_cancellation_counter").substr(0, 3); };
    go_to_trip();
    ana.pass(2);
    EXPECT_EQ(minutes(ana), "04:");
    arrives_in(230);
    ana.pass(2);
    EXPECT_EQ(minutes(ana), "03:");
    ana.set_clock_ahead(1);
    ana.pass(2);
    EXPECT_EQ(minutes(ana), "03:") << "whatever the phone's clock shows";
    ana.cut_network(true);
    ana.set_clock_ahead(5);
    // The clock leaps by hours while no answer can correct it. If age were taken from that clock,
    // the last position would look hours old at once.
    ana.pass(30);
    EXPECT_FALSE(ana.sees("Last Position")) << "half a minute is as long as before";
    ana.pass(30);
    // 230 seconds less the 2, 2, 30 and 30 that have passed leave 166, or 02:46. A counter that
    // waited for the server would still show "03:".
    EXPECT_EQ(minutes(ana), "02:") << "it goes on by itself";
    ana.cut_network(false);

    const std::string folder = ana.folder();
    { const Phone ended = std::move(ana); }
    ana = Phone(world, {.folder = folder});
    ana.wait_for_screen(screens::driver_coming);
    Phone other(world);
    other.sign_in("ana@demo.test");
    go_from_home(other);
    // Her phone's minute without network did not pass at the server, where more than three minutes
    // are left. The restarted phone and a new one both have to take up that time.
    for (Phone* phone : {&ana, &other}) {
        phone->pass(2);
        EXPECT_EQ(minutes(*phone), "03:");
    }
}

struct Cancelled {
    std::string name;
    // Until the estimated arrival. The two rows lie ten seconds to either side of three minutes,
    // so the limit between free and charged is between them.
    int seconds_left;
    double clock_ahead;   // hours that the phone's clock is set ahead meanwhile
    std::string message;  // asks before it
    std::string fee;      // in cents: from the passenger, to the driver
};

TEST_F(Pickup, CostsAFeeOnlyWhenItIsLate) {
    for (const Cancelled& row :
         {Cancelled{"in time", 190, 1, "You can cancel this trip without any cancellation fee.", ""},
          {"late", 170, -1, "You will be charged 10% of the fare for this trip.", "-1200,1130"}}) {
        SCOPED_TRACE(row.name);
        // Each row starts without movements and orders, or the second would also count what the
        // first has left.
        world.run("DELETE FROM Movements; DELETE FROM Orders WHERE TEMPORARY_TRANSACTION_CODE<>'ABC'");
        world.run("DELETE FROM Orders; DELETE FROM Ended_Requests");
        make_trip(/*bonus=*/20);
        arrives_in(row.seconds_left);
        // After the first row she is signed in and at home already, where go_from_home() begins.
        if (ana.screen() != screens::home) ana.sign_in("ana@demo.test");
        go_from_home();
        // The clock is wrong in the direction that would turn the result round: an hour ahead
        // makes 190 seconds look used up, an hour behind makes 170 look like plenty.
        ana.set_clock_ahead(row.clock_ahead);
        ana.pass(2);
        // The server cancels but its answer is lost, so the phone has to ask again. The fee may
        // still be booked just once: "-1200,1130", not two such pairs.
        ana.lose_answers("Ride Cancelled", 1);
        ana.touch("img_cancel_trip");
        EXPECT_TRUE(ana.sees(row.message));
        ana.picture("cancel_" + row.name);
        ana.touch("Yes");
        ana.wait_for_screen(screens::home);
        EXPECT_FALSE(ana.sees("cancelled by the driver"));
        EXPECT_EQ(trip("ORDER_TYPE"), "Ride Cancelled by Customer");
        // Ordered by user, passenger 1 comes before driver 7. Without movements group_concat gives
        // NULL, which the first row expects as an empty text.
        EXPECT_EQ(
            world.value("SELECT group_concat(CENTS) FROM (SELECT CENTS FROM Movements ORDER BY USER_ID)"),
            row.fee);
        ana.pass(5);
        // A message about the lost answer may be left over and would cover the home screen for the
        // next row.
        if (ana.sees("Try again")) ana.touch("Cancel");
    }
}

TEST_F(Pickup, LeadsToTheTripWhenItStarts) {
    go_to_trip();
    ana.touch("Wallet");
    ana.wait_for_screen(screens::wallet);
    set("TRIP_STARTED_BY_DRIVER='T', TRIP_STARTED_BY_PASSENGER='T'");
    // The wallet is left for the trip without a touch, unlike the driver's console and the
    // half-filled forms in the next two tests.
    ana.wait_for_screen(screens::trip);
    ana.picture("started_at_wallet");
}

TEST_F(Pickup, TellsOfTheStartWhereSomethingElseGoesOn) {
    go_to_trip();
    ana.open_screen(screens::driver_console);  // a driver may need a ride too
    ana.wait_for("You can go online");
    set("TRIP_STARTED_BY_DRIVER='T', TRIP_STARTED_BY_PASSENGER='T'");
    ana.wait_for("Your trip has begun.");
    ana.picture("started_elsewhere");
    ana.touch("Your trip has begun.");
    ana.wait_for_screen(screens::trip);
}

TEST_F(Pickup, LeadsNobodyAwayFromWhatSheWrites) {
    const std::string news = "Your trip has begun.";
    struct Writing {
        std::string screen, field, text;
        Phone phone;
    };
    // Three phones of the same passenger, all made ready before the trip starts, so that one
    // change of the order reaches each of them in the middle of writing.
    Writing phones[] = {{screens::transfer, "textfield_pin_gift_code", "120", Phone(world)},
                        {screens::gift_code, "textfield_pin_gift_code", "4711", Phone(world)},
                        {screens::contact_form, "textfield_full_name", "Raúl Paz", Phone(world)}};
    for (auto& [screen, field, text, phone] : phones) {
        phone.sign_in("ana@demo.test");
        go_from_home(phone);
        phone.open_screen(screen);
        phone.type(field, text);
    }
    set("TRIP_STARTED_BY_DRIVER='T', TRIP_STARTED_BY_PASSENGER='T'");
    for (auto& [screen, field, text, phone] : phones) {
        SCOPED_TRACE(screen);
        phone.wait_for(news);
        phone.picture("started_while_writing_" + screen);
        // One phone follows the news to the trip. The other two put it away and have to keep their
        // screen and what was typed.
        if (screen == screens::contact_form) {
            phone.touch(news);
            phone.wait_for_screen(screens::trip);
            continue;
        }
        phone.read_news(news);
        phone.pass(3);
        EXPECT_EQ(phone.screen(), screen);
        EXPECT_EQ(phone.text(field), text);
        EXPECT_FALSE(phone.sees(news)) << "once is enough";
    }
}

TEST_F(Pickup, EndsWithTheDriversCancellation) {
    go_to_trip();
    // Leaves the question open while the driver cancels. It has to go with the trip, as there is
    // nothing left to say "Yes" to; the question about an alert stays when a trip starts.
    ana.touch("img_cancel_trip");
    set("ORDER_TYPE='Ride Cancelled by Driver'");
    ana.wait_for("The Order has been cancelled by the driver");
    EXPECT_EQ(ana.screen(), screens::home);
    EXPECT_FALSE(ana.sees("Yes"));
}

TEST_F(Pickup, TellsOfACancellationWithoutLeadingAwayFromSomethingElse) {
    go_to_trip();
    ana.touch("Wallet");
    ana.wait_for_screen(screens::wallet);
    set("ORDER_TYPE='Ride Cancelled by Driver'");
    ana.wait_for("The Order has been cancelled by the driver");
    // A cancellation needs nothing from her, so she stays at the wallet, whereas the start of a
    // trip leads away from it.
    EXPECT_EQ(ana.screen(), screens::wallet);
}

// By the arrow, also: the ride is hers until it ends.
TEST_F(Pickup, TellsWhoHasGoneHomeOfTheArrivalAndTheCancellation) {
    go_to_trip();
    ana.touch("img_back_to_main_menu");
    ana.wait_for_screen(screens::home);
    ana.pass(3);
    car_at("20.6478", "-87.0831");
    ana.wait_for("The driver has arrived and is waiting for you.");
    ana.picture("arrived_at_home");
    EXPECT_TRUE(ana.sees("Avenida 28 Norte 239")) << "where he is";
    // This is the address by which go_from_home() finds the trip; the news has to name the place
    // where the driver waits instead.
    EXPECT_FALSE(ana.sees("Calle Laurel 291"));
    EXPECT_EQ(ana.screen(), screens::home);
    ana.read_news("The driver has arrived and is waiting for you.");
    set("ORDER_TYPE='Ride Cancelled by Driver'");
    ana.wait_for("The Order has been cancelled by the driver");
    ana.pass(60);
    EXPECT_TRUE(ana.sees("The Order has been cancelled by the driver")) << "until she has read it";
    ana.picture("cancelled_at_home");
}

TEST_F(Pickup, TellsOfACancellationOnceSheTakesHerPhoneOutAgain) {
    go_to_trip();
    ana.go_to_background(true);
    set("ORDER_TYPE='Ride Cancelled by Driver'");
    ana.pass(60);
    ana.go_to_background(false);
    // Checked without another pass(): the news has to be there as soon as the phone is out again.
    EXPECT_TRUE(ana.sees("The Order has been cancelled by the driver"));
}

TEST_F(Pickup, SaysWhenNobodyAnswersAndGoesOnByItself) {
    go_to_trip();
    ana.touch("img_cancel_trip");
    world.stop();
    ana.pass(20);
    // Her question is still open after 20 silent seconds; the test answers it before it waits for
    // the error.
    ana.touch("No");
    ana.wait_for("Network Error");
    ana.picture("pickup_silence");
    world.go_on();
    car_at("20.6500", "-87.0831");
    // Nobody touches the message here: the first answer from the server has to take it away.
    ana.wait_until([&] { return !ana.sees("Network Error"); }, "the connection");
    EXPECT_EQ(ana.screen(), screens::driver_coming);

    // Putting the message away holds for one silence. The second round shows that a new silence is
    // told again.
    for (const char* silence : {"first", "next"}) {
        SCOPED_TRACE(silence);
        world.stop();
        ana.wait_for("Network Error");
        ana.touch("Cancel");
        ana.pass(100);
        EXPECT_FALSE(ana.sees("Network Error")) << "she knows, and may need the SOS control below";
        world.go_on();
        // Lets the phone hear from the server, so that the next stop() begins a new silence and
        // doesn't prolong the old one.
        ana.pass(12);
    }
}

TEST_F(Pickup, FitsASmallPhoneAndLongNames) {
    // Users 7 and Vehicles 4 are the pair of this fixture. The names are changed before she signs
    // in, so the trip screen is first filled with the long ones.
    world.run(
        "UPDATE Users SET FIRST_NAME='Maximiliano Fernando', LAST_NAME='de la Cruz y Montenegro Villaseñor' "
        "WHERE ID=7; "
        "UPDATE Vehicles SET MODEL='Gran Turismo Familiar Edición Especial', COLOR='Azul marino metálico' "
        "WHERE ID=4");
    // Keeps the fixture's phone alive until the test ends. The small one isn't given its folder,
    // so here the two may exist side by side.
    const Phone big = std::move(ana);
    ana = Phone(world, {.width = 360, .height = 640});
    go_to_trip();
    ana.pass(3);
    ana.picture("pickup_small");
}

}  // namespace
