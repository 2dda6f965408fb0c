// The business hub: from its menu the user drives, runs businesses and looks after what is his.
#include <gtest/gtest.h>

#include "tests/phone.h"

using namespace tests;

namespace {

// The first two go to hold_answers, lose_requests and lose_answers, to say which traffic a test
// disturbs; the others are texts that the user reads. for_all and only_for_businesses are two
// faces of one row: it reads [Inactive] while ONLY_FOR_BUSINESS is 'F' and [Active] while it is
// 'T'.
const std::string counts = "AS PLACE", choice = "SUSPENDED='F', ONLY_FOR_BUSINESS",
                  no_position = "Your location is disabled", for_all = "Drive only for Businesses [Inactive]",
                  only_for_businesses = "Drive only for Businesses [Active]";

// GoogleTest builds a new Hub for each test, so what one test writes into its world never reaches
// the next.
class Hub : public testing::Test {
  protected:
    // Takes just the part of the address before "@demo.test", and returns once the hub stands on
    // the screen.
    void open(const std::string& user) {
        phone.sign_in(user + "@demo.test");
        phone.touch("Business");
        phone.wait_for_screen(screens::business);
    }
    // And leads back to the hub.
    void expect_way_to(const std::string& screen) {
        // The wait is the check itself and has to come first: open_screen leaves the screen that
        // is being looked for.
        phone.wait_for_screen(screen);
        phone.open_screen(screens::business);
    }
    // For a row that asks before it acts. It returns as soon as the answer is touched, so the
    // caller still has to wait for what follows from it.
    void choose(const std::string& row, const std::string& answer) {
        phone.touch(row);
        phone.wait_for(answer);
        phone.touch(answer);
    }
    // Reads the server's own record, "T" or "F", so a test can tell what was stored from what the
    // row on the phone claims. It looks at vehicle 1 alone.
    std::string takes_only_businesses() {
        return world.value("SELECT ONLY_FOR_BUSINESS FROM Vehicles WHERE ID=1");
    }

    // Has to stand above the phone: members are built in this order and the phone is given the
    // world.
    World world;
    Phone phone{world};
};

TEST_F(Hub, LeadsADriverOut) {
    phone.sign_in("dario@demo.test");
    // Held back before the hub opens, so that the driver touches a row while the counts are still
    // on their way. The early touch, made twice, has to be remembered and lead to the console once
    // the answers are let through.
    phone.hold_answers(counts);
    phone.touch("Business");
    phone.picture("hub");
    phone.touch_twice("Drive your Vehicle");
    phone.pass(2);
    EXPECT_TRUE(phone.shows("img_business_wait_to_load")) << "nobody knows yet whether he has a vehicle";
    phone.picture("hub_waits");
    phone.let_answers();
    expect_way_to(screens::driver_console);

    // The hub is opened again after this change, so that it counts anew and finds no approved
    // vehicle.
    world.run("UPDATE Vehicles SET APPROVED='F' WHERE ID=1");
    phone.open_screen(screens::business);
    phone.pass(2);
    phone.touch("Drive your Vehicle");
    phone.wait_for("You have no active vehicles on your account.");
    phone.picture("hub_no_vehicle");
    phone.touch("OK");
    // This time the hub is not opened again. The next touch has to find the vehicle all the same,
    // so the row can't rest on the count that said there was none.
    world.run("UPDATE Vehicles SET APPROVED='T' WHERE ID=1");
    phone.touch("Drive your Vehicle");
    expect_way_to(screens::driver_console);
}

TEST_F(Hub, EndsRidesOfADriverWhoHasSeveral) {
    // Writes a ride of driver 2 with vehicle 1 straight into the orders. Both texts are pasted
    // into the SQL as they are, so they must not hold a quote.
    const auto add_ride = [&](const std::string& number, const std::string& ended) {
        world.run(
            "INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, PASSENGER_ID, DRIVER_ID, VEHICLE_ID, "
            "TRIP_ENDED_BY_DRIVER) VALUES ('TRIP', 'Ride in Progress', '" +
            number + "', 1, 2, 1, '" + ended + "')");
    };
    const auto under_way = [&] {
        return world.value(
            "SELECT group_concat(ORDER_NUMBER) FROM Orders WHERE DRIVER_ID=2 AND ORDER_TYPE='Ride in "
            "Progress'");
    };
    // Both rides are in progress, but the driver has already ended "unpaid". That leaves one open
    // ride, which he may really be on, so going to drive must change neither.
    add_ride("unpaid", "T");
    add_ride("one", "F");
    open("dario");
    phone.touch("Drive your Vehicle");
    expect_way_to(screens::driver_console);
    EXPECT_EQ(under_way(), "unpaid,one");

    // Now "one", "two" and "three" are open at once. Going to drive ends those three, while
    // "unpaid", which he had ended himself, stays in progress.
    add_ride("two", "F");
    add_ride("three", "F");
    phone.touch("Drive your Vehicle");
    expect_way_to(screens::driver_console);
    EXPECT_EQ(under_way(), "unpaid") << "he has still to charge it";
}

TEST_F(Hub, TellsALostConnectionFromNoBusinesses) {
    phone.sign_in("celia@demo.test");
    // Two are lost, so that the row still meets a dead connection when it is touched, while the
    // request behind "Try again" gets through.
    phone.lose_requests(counts, 2);
    phone.touch("Business");
    phone.pass(2);
    phone.touch("Run your Business");
    phone.wait_for("Network Error");
    phone.picture("hub_offline");
    phone.touch("Try again");
    expect_way_to(screens::my_stores);

    phone.cut_network(true);
    phone.touch("Track Active Orders");
    phone.wait_for("We can't reach our server right now.");
    phone.cut_network(false);
    // Nobody touches "Try again" here: once the network is back, the orders have to load by
    // themselves.
    phone.wait_until([&] { return !phone.sees("Try again"); }, "the orders");
    expect_way_to(screens::active_orders);

    // Takes away what gives her a business to run: the approval of those that do more than
    // advertise, and the deliveries and sales still open. The server now does answer, and says
    // none, which has to read differently from the "Network Error" above.
    world.run(
        "UPDATE Businesses SET APPROVED='F' WHERE ONLY_ADVERTISEMENT='F';"
        "UPDATE Orders SET TRIP_ENDED_BY_DRIVER='T' WHERE ORDER_NUMBER='demo-delivery';"
        "UPDATE Orders SET ORDER_TYPE='eCommerce Sale' WHERE ORDER_TYPE LIKE 'eCommerce % Pending' OR "
        "ORDER_TYPE LIKE 'eCommerce % in Progress'");
    phone.open_screen(screens::business);
    phone.pass(2);
    phone.touch("Run your Business");
    phone.wait_for("You have no active businesses on your account.");
}

TEST_F(Hub, KeepsWhoseJobsADriverTakes) {
    open("dario");
    choose(for_all, "Yes");
    phone.wait_for(only_for_businesses);
    EXPECT_EQ(takes_only_businesses(), "T");

    // Going back closes the question without an answer, and that must not count as "No".
    phone.touch(only_for_businesses);
    phone.wait_for("No");
    phone.key("back");
    phone.pass(2);
    EXPECT_EQ(takes_only_businesses(), "T") << "he has not answered";

    // The request never reaches the server, so after "Cancel" the row has to show the old choice,
    // which still holds.
    phone.lose_requests(choice);
    choose(only_for_businesses, "No");
    phone.wait_for("Network Error");
    phone.touch("Cancel");
    EXPECT_TRUE(phone.sees(only_for_businesses));

    // Here the server carries out the change and just its answer is lost. The phone can't know
    // that until the hub is opened again and reads the stored choice.
    phone.lose_answers(choice);
    choose(only_for_businesses, "No");
    phone.wait_for("Network Error");
    phone.touch("Cancel");
    phone.open_screen(screens::business);
    phone.wait_for(for_all);
    EXPECT_EQ(takes_only_businesses(), "F") << "the server had heard it";

    // The refusal arrives when he is already at Home, and he is told of it there. The choice must
    // not have changed: further down he touches the row as for_all again.
    world.let_in(Stranger::refusal, choice);
    phone.hold_answers(choice);
    choose(for_all, "Yes");
    phone.pass(1);
    phone.touch("Home");
    phone.let_answers();
    phone.wait_for("Try again");
    phone.touch("Cancel");
    phone.touch("Business");

    // The same departure with a good answer: it must neither pull him away from Home nor be
    // forgotten when he returns to the hub.
    phone.hold_answers(choice);
    choose(for_all, "Yes");
    phone.pass(2);
    phone.touch("Home");
    phone.wait_for_screen(screens::home);
    phone.let_answers();
    phone.pass(2);
    EXPECT_EQ(phone.screen(), screens::home);
    phone.touch("Business");
    phone.wait_for(only_for_businesses);

    // A second phone on the same folder is the app started again: it comes up at Home without a
    // new sign-in and still knows the choice.
    Phone restarted(world, {.folder = phone.folder()});
    restarted.wait_for_screen(screens::home);
    restarted.touch("Business");
    restarted.wait_for(only_for_businesses);
    EXPECT_EQ(takes_only_businesses(), "T");
    // Another user on the same phone must not inherit the choice: it belongs to dario, and eva's
    // row starts as for_all.
    restarted.open_screen(screens::welcome);
    restarted.sign_in("eva@demo.test");
    restarted.touch("Business");
    restarted.wait_for(for_all);
}

TEST_F(Hub, LeadsToWhatEachRowSays) {
    open("celia");
    // The row to touch, the screen it leads to and a text found there. Where the screen is the hub
    // itself, the row opens a list over it, so the text is what proves that the touch worked. It
    // also tells apart the two rows that share the movements screen.
    const struct {
        std::string row, screen, text;
    } rows[] = {
        {"Monitor your Fleet", screens::fleet, "Fleet Management"},
        {"Run your Business", screens::my_stores, "Horno Azul"},
        {"Track Active Orders", screens::active_orders, "Orders of My Customers"},
        {"Delivery Contacts", screens::contacts, "Delivery Contacts"},
        {"Add a Business", screens::store_form, "Business"},
        {"Advertise your Business", screens::advertisement_form, "Business"},
        {"Add a Store Item", screens::business, "Business for the New Item"},
        {"My Vehicles", screens::business, "Select Vehicle"},
        {"My Businesses", screens::business, "Select Business"},
        {"My Advertisements", screens::business, "Select Advertisement"},
        {"My Store Items", screens::business, "Business of the Item"},
        {"Summary of Transactions", screens::movements, "My Wallet"},
        {"All Transactions", screens::movements, "Summary of this month"},
    };
    for (const auto& [row, screen, text] : rows) {
        SCOPED_TRACE(row);
        phone.scroll_to(row);
        phone.touch(row);
        phone.wait_for_screen(screen);
        phone.wait_for(text);
        // By way of Home, so that the next row starts from a hub opened afresh, even when this one
        // has left a list over it.
        phone.open_screen(screens::home);
        phone.open_screen(screens::business);
    }
    phone.picture("hub_end");
    phone.scroll_to("Summary of Transactions");
    phone.touch("Summary of Transactions");
    phone.wait_for_screen(screens::movements);
    phone.key("back");
    phone.wait_for_screen(screens::business);
    phone.key("back");
    phone.wait_for_screen(screens::home);
}

TEST_F(Hub, DownloadsTheMapsOfTheChosenArea) {
    Phone other(world);
    // The second pair takes its type from the first, which is why that one is spelled out. The
    // area is a plain C string, hence the std::string before it is joined to the message.
    for (const auto& [one, area] : {std::pair{&phone, "Playa del Carmen"}, {&other, "Palenque"}}) {
        one->sign_in("celia@demo.test");
        one->open_screen(screens::business);
        one->scroll_to(area);
        one->touch(area);
        one->wait_for("The maps for " + std::string(area) + " are being downloaded.");
    }
}

TEST_F(Hub, AddsOnlyWhereTheUserReallyIs) {
    open("celia");
    phone.lose_position();
    phone.touch("Add a Business");
    phone.wait_for(no_position);
    phone.picture("hub_no_position");
    phone.touch("OK");
    // Touching a line of this screen starts an action of the hub from outside. Adding a vehicle
    // that way has to ask for the position just as the row does.
    phone.open_screen("990p");
    phone.touch("add a vehicle");
    phone.wait_for(no_position);
    phone.touch("OK");

    phone.open_screen("990p");
    phone.touch("choose a vehicle");
    phone.wait_for("Norte Carga UVA-303-C");
    phone.key("back");
    EXPECT_EQ(phone.screen(), screens::business);
    // Gives the list time to open a second time, which it would do if the shortcut were still
    // remembered after going back.
    phone.pass(2);
    EXPECT_FALSE(phone.sees("Norte Carga UVA-303-C")) << "a shortcut is taken once";
}

TEST_F(Hub, AddsOneRecordHoweverOftenItIsAsked) {
    const std::string creation = "rnd=82530";
    // Gives the number of eva's vehicles and whom they drive for, as in "1 T". Without COALESCE
    // the whole text would be NULL while she has none, since MAX over no rows is NULL.
    const auto vehicles = [&] {
        return world.value(
            "SELECT COUNT(*)||' '||COALESCE(MAX(ONLY_FOR_BUSINESS),'') FROM Vehicles WHERE OWNER_ID=5");
    };
    open("eva");
    choose(for_all, "Yes");
    phone.wait_for(only_for_businesses);
    // The server adds the vehicle but the phone is told nothing and reports an error. Asking again
    // has to open the form of that same record, so the count below must be 1 and not 2, whatever
    // the double touches do.
    phone.lose_answers(creation);
    phone.scroll_to("Add a Vehicle");
    phone.touch_twice("Add a Vehicle");
    phone.wait_for("Zona Caribe");
    phone.touch("OK");
    phone.wait_for("There was an error trying to add a new record!");
    phone.touch("OK");
    EXPECT_EQ(phone.screen(), screens::business);
    phone.touch_twice("Add a Vehicle");
    phone.wait_for_screen(screens::vehicle_form);
    EXPECT_EQ(vehicles(), "1 T") << "it drives for whom its driver drives";
}

TEST_F(Hub, TellsAnOwnerWhatHeLacks) {
    open("eva");
    // Three of these rows need a business first and the last a vehicle, and eva has neither. Going
    // back must close just the message and leave her in the hub, not at Home.
    for (const auto& [row, nothing] :
         {std::pair{"Add a Store Item", "You have not added any businesses yet"},
          std::pair{"My Store Items", "You have not added any businesses yet"},
          std::pair{"My Advertisements", "You have not added any businesses yet"},
          std::pair{"Cancel Vehicle Plan", "You have not added any vehicles yet"}}) {
        phone.scroll_to(row);
        phone.touch(row);
        phone.wait_for(nothing);
        phone.picture("hub_nothing");
        phone.key("back");
        EXPECT_EQ(phone.screen(), screens::business);
    }
}

TEST_F(Hub, CancelsThePlanThatItsOwnerHasSeen) {
    const std::string cancellation = "SET PLAN_NAME=''", done = "The plan has been cancelled.";
    const auto pick = [&](const std::string& row, const std::string& record) {
        phone.scroll_to(row);
        phone.touch(row);
        phone.wait_for(record);
        phone.touch(record);
    };
    // Name and switch in one text: "Tienda 12%T" is a plan that is on, and a bare "F" is one whose
    // name was emptied and which was switched off.
    const auto plan = [&](const std::string& business) {
        return world.value("SELECT PLAN_NAME||PLAN_ON FROM Businesses WHERE ID=" + business);
    };
    world.run("UPDATE Orders SET PAID='T' WHERE ORDER_NUMBER='demo-order-1'");
    open("celia");
    pick("Cancel Business Plan", "Horno Azul");
    phone.wait_for("Your current business plan is \"Tienda 12%\".");
    EXPECT_TRUE(phone.sees("If you cancel it, customers stop finding your business at once."));
    EXPECT_TRUE(phone.sees("Paid orders that you still have to complete: 3"));
    phone.picture("hub_cancel_plan");
    phone.touch("No");
    // The cancellation never arrives, so the plan has to stand and the phone must not claim that
    // it is done.
    phone.lose_requests(cancellation);
    pick("Cancel Business Plan", "Horno Azul");
    phone.touch("Yes");
    phone.wait_for("Network Error");
    EXPECT_FALSE(phone.sees(done));
    phone.touch("Cancel");
    EXPECT_EQ(plan("1"), "Tienda 12%T");

    // The server cancels but its answer is lost, so "Try again" cancels a plan that is already
    // gone. That has to end as a success, and business 1 must keep its plan.
    phone.lose_answers(cancellation);
    pick("Cancel Business Plan", "Clases de pan con Celia");
    phone.touch("Yes");
    phone.touch("Try again");
    phone.wait_for(done);
    phone.touch("OK");
    EXPECT_EQ(plan("3"), "F");
    EXPECT_EQ(plan("1"), "Tienda 12%T");
    pick("Cancel Business Plan", "Clases de pan con Celia");
    phone.wait_for("This business has no plan at the moment.");
    phone.touch("OK");

    pick("Cancel Vehicle Plan", "Norte Carga UVA-303-C");
    phone.wait_for("\"Flotilla Mensual\". It expires on");
    // The plan changes while the question is open. The first "Yes" was meant for "Flotilla
    // Mensual", so it must cancel nothing and bring up the question again with the new name; the
    // second "Yes" counts.
    world.run("UPDATE Vehicles SET PLAN_NAME='Conductor 15%' WHERE ID=3");
    phone.touch("Yes");
    phone.wait_for("Your current vehicle plan is \"Conductor 15%\".");
    phone.touch("Yes");
    phone.wait_for(done);
    EXPECT_TRUE(phone.sees("Norte Carga UVA-303-C"));
    // One vehicle keeps its plan and the other has an empty name, yet both still have 'T' for the
    // grace period: cancelling must not reset it.
    EXPECT_EQ(world.value("SELECT group_concat(PLAN_NAME||HAD_GRACE_PERIOD) FROM Vehicles WHERE OWNER_ID=3"),
              "Flotilla MensualT,T");
}

TEST_F(Hub, TellsAGuestThatHeNeedsAnAccount) {
    phone.touch("Continue as Guest");
    phone.wait_for_screen(screens::home);
    phone.touch("Business");
    phone.wait_for("To use the business options, you need to log in to your account.");
    phone.picture("hub_guest");
    EXPECT_FALSE(phone.sees("Drive your Vehicle"));
    phone.touch("Sign In");
    phone.wait_for_screen(screens::sign_in);
    // The shortcut must not get a guest past the sign-in either.
    phone.open_screen("990p");
    phone.touch("add a vehicle");
    phone.wait_for("You need to sign in to continue");
    phone.touch("Continue");
    phone.wait_for_screen(screens::sign_in);
}

}  // namespace
