// Which vehicle, and what it costs: from the two places to the choice.
#include <gtest/gtest.h>

#include <algorithm>
#include <memory>

#include "tests/phone.h"

using namespace tests;

namespace {

// A phone with the question where to go.
class Vehicles : public testing::Test {
  protected:
    // Each call builds a new phone and destroys the one before it, so a reference from an earlier
    // call must not be used afterwards. The world stays the same, with whatever the test has
    // changed in it.
    Phone& at_where_to(PhoneOptions options = {}, const char* service = "Ride") {
        phone = std::make_unique<Phone>(world, options);
        phone->sign_in("ana@demo.test");
        phone->touch(service);
        phone->wait_for_screen(screens::where_to);
        return *phone;
    }
    // Finds the first text equal to the type and takes the second text after it as the price. In
    // {"Sedan", x, "$50"} the distance to the end is 3, so name[2] is "$50". If the type is
    // missing, the distance is 0 and the result is empty instead of a read past the end.
    static std::string price_of(Phone& ana, const std::string& type) {
        const auto texts = ana.texts();
        const auto name = std::find(texts.begin(), texts.end(), type);
        return texts.end() - name > 2 ? name[2] : "";
    }

    // Stands before the phone so that it is destroyed after it; the phone is built on this world.
    World world;
    std::unique_ptr<Phone> phone;
};

TEST_F(Vehicles, EachShowsItsPriceForTheSelectedMethod) {
    Phone& ana = at_where_to();
    // Holds back one of the answers that a price needs. Until it is let through, the loader must
    // stay instead of showing a list with gaps.
    ana.hold_answers("Cars_Free");
    ana.touch("Work Address");
    ana.pass(5);
    EXPECT_EQ(ana.screen(), screens::load_prices) << "a price without all it needs";
    ana.picture("route_loader");
    ana.let_answers();
    ana.wait_for_screen(screens::choose_vehicle);
    EXPECT_EQ(price_of(ana, "Sedan"), "$50");
    EXPECT_TRUE(ana.sees("Avenida 28 Norte 239, Agua Clara")) << "the address of where the phone is";
    EXPECT_TRUE(ana.sees("Calle Bahía 264"));
    ana.pass(2);
    ana.picture("vehicles");

    ana.touch("Change");
    ana.wait_for_screen(screens::wallet);
    ana.touch("....4242");
    ana.wait_for_screen(screens::choose_vehicle);
    // The same list must be priced anew after the change in the wallet: $50 before, $55 with the
    // card.
    EXPECT_EQ(price_of(ana, "Sedan"), "$55") << "with the fee of the card";
}

TEST_F(Vehicles, AFixedFareHoldsBothWaysAlsoWhenItsZonesCameLate) {
    world.run("UPDATE Favourite_Places SET LATITUDE='20.63', LONGITUDE='-87.08' WHERE ETYPE='Work'");
    // Let in before the phone exists, so that already its first question for the rates can meet
    // the error page. The fixed fare must still be there when the list appears.
    world.let_in(Stranger::error_page, "KIND='rate'");
    phone = std::make_unique<Phone>(world, PhoneOptions{.location = "20.67,-87.11"});
    Phone& ana = *phone;
    ana.sign_in("ana@demo.test");
    ana.touch("Ride");
    ana.wait_for_screen(screens::where_to);
    ana.touch("Work Address");
    ana.wait_for_screen(screens::choose_vehicle);
    EXPECT_EQ(price_of(ana, "Sedan"), "$455");
    EXPECT_EQ(price_of(ana, "Moto"), "$55.85") << "the fixed fare isn't for it";

    // Moves the phone close to the destination and starts again from home. Now both ends lie in
    // one zone, so the Sedan falls from the fixed $455 to its usual $50.
    ana.stand_at(20.635, -87.085);
    ana.open_screen(screens::home);
    ana.touch("Ride");
    ana.wait_for_screen(screens::where_to);
    ana.touch("Work Address");
    ana.wait_for_screen(screens::choose_vehicle);
    EXPECT_EQ(price_of(ana, "Sedan"), "$50") << "the whole way lies in one of its zones";
}

TEST_F(Vehicles, APackageGoesWithWhatTakesPackages) {
    // Two different exclusions: the Van is barred as a type, while the Sedans are barred car by
    // car. The second must also take away the arrival time of the nearest car.
    world.run("UPDATE Vehicle_Types SET FOR_DELIVERY='F' WHERE VTYPE='Van'");
    world.run("UPDATE Vehicles SET DELIVERIES='F' WHERE CARTYPE1='Sedan'");
    Phone& ana = at_where_to({}, "Delivery");
    ana.touch("Work Address");
    ana.wait_for_screen(screens::choose_vehicle);
    EXPECT_TRUE(ana.sees("Moto"));
    EXPECT_FALSE(ana.sees("Van"));
    EXPECT_FALSE(ana.sees("1.66 minutes")) << "the closest car takes passengers only";
}

// People leave the app for hours, and come back to the same list.
TEST_F(Vehicles, ShowTheirPricesOfToday) {
    const auto set_price = [&](const std::string& least) {
        world.run("UPDATE Vehicle_Types SET MINIMUM_FARE=" + least + " WHERE VTYPE='Sedan'");
    };
    Phone& ana = at_where_to();
    ana.touch("Work Address");
    ana.wait_for_screen(screens::choose_vehicle);
    // The price changes while the app is in the background, so the phone has to ask by itself when
    // it returns. In this test the shown price is 5 above the minimum fare: 90 gives "$95".
    ana.go_to_background(true);
    set_price("90");
    ana.pass(60 * 60);
    ana.go_to_background(false);
    ana.wait_until([&] { return price_of(ana, "Sedan") == "$95"; }, "the price of today");
    EXPECT_EQ(ana.screen(), screens::choose_vehicle);

    // Without a network the list stays, but nobody goes on with it.
    ana.cut_network(true);
    set_price("45");
    // After six minutes the prices are too old to go on with, yet their age alone must raise no
    // message. The question is asked when she touches a vehicle.
    ana.pass(6 * 60);
    EXPECT_FALSE(ana.sees("Network Error")) << "she has asked for nothing";
    ana.touch("Sedan");
    ana.wait_for("Network Error");
    ana.touch("Cancel");
    EXPECT_EQ(price_of(ana, "Sedan"), "$95");
    ana.touch("Sedan");
    ana.wait_for("Network Error");
    ana.cut_network(false);
    ana.hold_answers("FOR_RIDE");
    ana.touch("Try again");
    ana.pass(1);
    ana.picture("vehicles_are_asked");
    ana.let_answers("FOR_RIDE");
    // The new minimum of 45 gives $50 instead of the $95 she chose. She is told so and stays on
    // the list; she isn't taken on at a price she hasn't seen.
    ana.wait_for("Sedan: the price is now $50");
    ana.picture("vehicles_have_other_prices");
    ana.touch("OK");
    EXPECT_EQ(price_of(ana, "Sedan"), "$50");

    ana.cut_network(true);
    // Takes the Sedan out of the area while she chooses the Van. The Van hasn't changed, so she
    // goes straight on, and the Sedan's absence shows when she comes back.
    world.run("UPDATE Vehicle_Types SET AREAS='[Costa Sur]' WHERE VTYPE='Sedan'");
    ana.pass(6 * 60);
    ana.touch("Van");
    ana.wait_for("Network Error");
    ana.cut_network(false);
    ana.touch("Try again");
    ana.wait_for_screen(screens::confirm_ride);
    ana.key("back");
    ana.wait_for_screen(screens::choose_vehicle);
    EXPECT_FALSE(ana.sees("Sedan"));
}

// Whatever is missing, one "Try again" fetches it, and nothing but that.
TEST_F(Vehicles, WhatGotNoAnswerIsAskedForAgain) {
    Phone& ana = at_where_to();
    // Loses one question per pass, each with the same phone. Going back at the end of a pass
    // restores the starting screen and makes the next ride ask again.
    for (const char* question : {"ROUTE_STARTS", "FOR_RIDE", "Cars_Free", "directions/driving", "geocode"}) {
        SCOPED_TRACE(question);
        ana.lose_requests(question);
        ana.touch("Work Address");
        ana.wait_for("Try again");
        ana.pass(5);
        EXPECT_EQ(ana.screen(), screens::load_prices);
        ana.touch("Try again");
        ana.wait_for_screen(screens::choose_vehicle);
        EXPECT_EQ(price_of(ana, "Sedan"), "$50");
        ana.key("back");
        ana.wait_for_screen(screens::where_to);
    }
    ana.cut_network(true);
    ana.touch("Work Address");
    ana.wait_for("Try again");
    ana.touch("Try again");
    ana.pass(1);
    ana.wait_for("Try again");
    ana.touch("Cancel");
    ana.wait_for_screen(screens::where_to);
    // After "Cancel" no attempt may still be running that would bring the message up later on
    // another screen.
    ana.pass(60);
    EXPECT_FALSE(ana.sees("Try again"));
}

TEST_F(Vehicles, SettingsAreAskedForAgainOnceTheyAreOld) {
    Phone& ana = at_where_to();
    // Let in after the phone has started, so the settings it already has must do for the first
    // ride. Seven minutes later they are too old, and the refusals lead to "Try again".
    world.let_in(Stranger::refusal, "_settings", 1000);
    ana.touch("Work Address");
    ana.wait_for_screen(screens::choose_vehicle);
    EXPECT_EQ(price_of(ana, "Sedan"), "$50");
    ana.key("back");
    ana.pass(7 * 60);
    ana.touch("Work Address");
    ana.wait_for("Try again");
    world.throw_out_strangers();
    ana.touch("Try again");
    ana.wait_for_screen(screens::choose_vehicle);
}

TEST_F(Vehicles, ALateAnswerBelongsToNoOtherRide) {
    world.run("UPDATE Favourite_Places SET LATITUDE='20.72', LONGITUDE='-87.03' WHERE ETYPE='House'");
    Phone& ana = at_where_to();
    // Holds the answers of the first ride until the second has been asked for, so that both sets
    // arrive together.
    ana.hold_answers();
    ana.touch("Work Address");
    ana.pass(1);
    ana.key("back");
    ana.wait_for_screen(screens::where_to);
    ana.touch("Home Address");
    ana.pass(1);
    ana.let_answers("", true);
    ana.wait_for_screen(screens::choose_vehicle);
    ana.pass(5);
    // The way to the wallet and back makes the list appear once more. The price must still be that
    // of the way home, whose place was moved above to give it a price of its own.
    ana.touch("Change");
    ana.wait_for_screen(screens::wallet);
    ana.key("back");
    ana.wait_for_screen(screens::choose_vehicle);
    EXPECT_EQ(price_of(ana, "Sedan"), "$138.7");

    ana.key("back");
    // Here no second ride follows: the late answers must not pull her away from the question where
    // to go.
    ana.hold_answers();
    ana.touch("Work Address");
    ana.pass(1);
    ana.key("back");
    ana.let_answers();
    ana.pass(5);
    EXPECT_EQ(ana.screen(), screens::where_to);
}

TEST_F(Vehicles, WhereNoneCanGoIsSaidWithAWayBack) {
    const struct {
        // Defaults for the cases that name neither a button nor phone options; most of them end
        // with "OK".
        const char *what, *sql, *message, *way_back = "OK";
        PhoneOptions options = {};
    } cases[] = {
        {"a phone without a position", "", "where you are", "OK", {.location = "none"}},
        {"too close",
         "UPDATE Favourite_Places SET LATITUDE='20.6476', LONGITUDE='-87.083' WHERE ETYPE='Work'",
         "at least 100 meters away"},
        {"no vehicles", "UPDATE Vehicle_Types SET AREAS='[Costa Sur]'", "no service yet"},
        {"no way there",
         "UPDATE Vehicle_Types SET AREAS='';"
         "UPDATE Favourite_Places SET LATITUDE='17.51', LONGITUDE='-91.98' WHERE ETYPE='Work'",
         "There is no route to this destination.", "Try Again"},
    };
    // The changes add up, since all cases share one world. The destination is still too close when
    // no vehicle is left, so that message has to win; the last case first clears AREAS again
    // before it moves the destination far away.
    for (const auto& expected : cases) {
        SCOPED_TRACE(expected.what);
        world.run(expected.sql);
        Phone& ana = at_where_to(expected.options);
        ana.touch("Work Address");
        ana.wait_for(expected.message);
        ana.picture(expected.message);
        ana.touch(expected.way_back);
        ana.wait_for_screen(screens::where_to);
    }
}

}  // namespace
