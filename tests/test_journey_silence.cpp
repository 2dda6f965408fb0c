// A ride and an order, from the payer's seat, with a server that is silent for minutes at each step.
#include <gtest/gtest.h>

#include "tests/phone.h"

using namespace tests;

namespace {

// With no_connection the whole server is stopped; with late_answers it goes on working and only
// its answers are held back from the phone.
enum class Silent { no_connection, late_answers };

// Runs each journey once for each kind of silence. The fixture starts with a signed-in user; the
// tests then go step by step through touch, for what she does herself, and meanwhile, for what
// others do. Both rely on in_silence, which brings the silence about and ends it.
class Silence : public testing::TestWithParam<Silent> {
  protected:
    // Clears the store orders, so that the journey of an order can later count exactly its own.
    Silence() {
        world.run("DELETE FROM Orders WHERE KIND='STORE'");
        ana.sign_in("ana@demo.test");
    }
    // The next step may be named by a screen or by a text that is visible on it.
    bool is_at(const std::string& next) { return ana.screen() == next || ana.sees(next); }
    // Calls begin once the silence has started and end while it still lasts, 100 seconds later.
    // Whatever end does therefore reaches the phone only afterwards.
    void in_silence(const std::string& next, const std::function<void()>& begin,
                    const std::function<void()>& end) {
        SCOPED_TRACE(next);
        const bool late = GetParam() == Silent::late_answers;
        late ? ana.hold_answers() : world.stop();
        begin();
        ana.pass(100);
        ana.picture("silence_" + next + (late ? "_late" : ""));
        // Late answers are not judged here; without a connection the phone must have moved on or
        // have told about it.
        EXPECT_TRUE(late || is_at(next) || ana.sees("Network Error") ||
                    ana.sees("We can't reach our server"));
        end();
        late ? ana.let_answers() : world.go_on();
        ana.pass(12);  // no longer, whatever pauses the silence has left
    }
    // Touched in a silence, and once more after it where the message about it has led back.
    void touch(const std::string& what, const std::string& next) {
        bool has_left = false;
        in_silence(
            next, [&] { ana.touch(what); },
            [&] {
                has_left = ana.sees("Network Error");
                if (has_left) ana.touch("Cancel");
            });
        // Touches again only if the message was cancelled and the step has not been reached after
        // all. A second touch without that check could order twice.
        if (has_left && !is_at(next)) {
            ana.touch(what);
            ana.wait_until([&] { return is_at(next); }, next);
        }
        EXPECT_TRUE(is_at(next)) << next;
    }
    // What others do meanwhile shows by itself, whatever message covers the screen.
    void meanwhile(const std::string& columns, const std::string& next) {
        // The change is made as the last act of the silence, so the phone has the 12 seconds after
        // it to notice, and a network message must have gone by itself.
        in_silence(
            next, [] {}, [&] { world.run("UPDATE Orders SET " + columns + newest); });
        EXPECT_TRUE(is_at(next)) << next;
        EXPECT_FALSE(ana.sees("Network Error"));
    }

    const std::string newest = " WHERE ID=(SELECT MAX(ID) FROM Orders WHERE PASSENGER_ID=1)";
    // Must stand before the phone, which is built with it and has to be destroyed first.
    World world;
    Phone ana{world};
};

TEST_P(Silence, EndsAtEachStepOfARide) {
    touch("Ride", screens::where_to);
    touch("Work Address", screens::choose_vehicle);
    touch("Sedan", screens::confirm_ride);
    touch("Proceed", screens::send_request);
    touch("Confirm", screens::find_driver);
    touch("Cancel Request", screens::home);
    // Neither the late request nor a repeated one may survive the cancelling.
    EXPECT_EQ(world.value("SELECT COUNT(*) FROM Orders WHERE ORDER_TYPE='Ride Pending'"), "0");

    // This second ride is ordered without silences, because the steps up to here have been tried
    // above.
    ana.touch("Ride");
    ana.wait_for_screen(screens::where_to);
    ana.touch("Work Address");
    ana.wait_for_screen(screens::choose_vehicle);
    ana.touch("Sedan");
    ana.touch("Proceed");
    ana.touch("Confirm");
    ana.wait_for_screen(screens::find_driver);
    ana.pass(5);
    meanwhile("ORDER_TYPE='Ride in Progress', DRIVER_ID=2, VEHICLE_ID=1, PLAN_NAME='Conductor 15%'",
              screens::driver_coming);
    meanwhile("TRIP_STARTED_BY_DRIVER='T', TRIP_STARTED_BY_PASSENGER='T'", screens::trip);
    meanwhile("TRIP_ENDED_BY_DRIVER='T'", screens::charge);
    if (ana.sees("OK")) ana.touch("OK");
    touch("Review this Trip", screens::rating);
    touch("Rate this Trip", screens::home);
}

TEST_P(Silence, EndsAtEachStepOfAnOrder) {
    // The pieces are split where a digit or a letter from A to F follows, because \xFA would
    // otherwise swallow it as part of the number.
    ana.keep("$D_Current_Location.txt",
             "Avenida 28 Norte 239\xFA"
             "20.6476\xFA-87.083\xFA"
             "Agua Clara\xFAPlaya Caribe\xFA"
             "Costa Caribe\xFAMX");
    ana.wait_for("Horno Azul");
    touch("Horno Azul", "Concha de vainilla");
    ana.scroll_to("Limonada");
    touch("Limonada", screens::item);
    touch("button_add_item", screens::cart);
    touch("button_bottom_cart", screens::checkout);
    touch("Place Order", "Your order has been placed.");
    // Exactly one order, even if the message led back and the button was touched twice.
    EXPECT_EQ(world.value("SELECT COUNT(*) FROM Orders WHERE KIND='STORE' AND PASSENGER_ID=1"), "1");
    ana.touch("OK");
    ana.open_screen(screens::account);
    ana.scroll_to("Track Active Orders");
    touch("Track Active Orders", "Received");
    touch("Received", "The store will answer soon.");
    meanwhile("ORDER_TYPE='eCommerce Sale in Progress'", "The store is preparing your order.");
}

// The names end the test names, as in Silence.EndsAtEachStepOfAnOrder/LateAnswers.
INSTANTIATE_TEST_SUITE_P(, Silence, testing::Values(Silent::no_connection, Silent::late_answers),
                         [](const auto& info) {
                             return info.param == Silent::late_answers ? "LateAnswers" : "NoConnection";
                         });

}  // namespace
