// Each area and each type of business has plans of its own, and some have one name. What somebody takes is
// the one that he was shown, and it stays that one wherever he goes.
#include <gtest/gtest.h>

#include "tests/other_voice.h"
#include "tests/phone.h"

using namespace tests;

namespace {

// Checks that the plan shown in the form of a vehicle, a user or a store is the one that is
// charged and applied later, even where another area or trade has a plan of the same name. The
// tests open a record, pick a plan, save, and then read wallets and orders from the database. One
// fixture leaves each area its own currency, and the one derived from it gives them all the same,
// so that a wallet can pay for a plan of either area. Changes by the staff or on another phone are
// made in SQL between two touches.
const std::string south = "20.405,-87.262", save_vehicle = "img_save_edit_vehicle",
                  save_profile = "img_save_edit_profile",
                  charged = "The plan has been charged to your wallet";

class PlansAbroad : public testing::Test {
  protected:
    // The list of records and then the form fill in after their screen has opened, hence the wait
    // before the second touch and the two seconds after it. Callers can pick at once.
    static void open(Phone& phone, const std::string& option, const std::string& record) {
        phone.open_screen(screens::business);
        phone.scroll_to(option);
        phone.touch(option);
        phone.wait_for(record);
        phone.touch(record);
        phone.pass(2);
    }
    // The column is written with its table, so "Vehicles_PLAN_NAME" opens
    // "button__auto_form_Vehicles_PLAN_NAME". A part of the row's text is enough: "3%" finds a
    // plan by its rate.
    static void pick(Phone& phone, const std::string& column, const std::string& row) {
        const std::string button = "button__auto_form_" + column;
        phone.scroll_to(button);
        phone.touch(button);
        phone.wait_for(row);
        phone.touch(row);
        phone.pass(1);
    }
    // Gives the balance as text, so it is compared with "495" and not with a number.
    std::string wallet(const std::string& user) {
        return world.value("SELECT WALLET_BALANCE FROM Wallets WHERE USER_ID=" + user);
    }

    World world;
};

// Where both areas have the same money.
class PlansOfOneName : public PlansAbroad {
  protected:
    // The world is a member of the base class and therefore ready here, and no phone has started
    // yet that could have read the old currency.
    PlansOfOneName() { world.run("UPDATE Settings SET BASE_CURRENCY_INITIALS='MXN'"); }
};

}  // namespace

// Dario lives in the north, and finds better plans in the south.
TEST_F(PlansOfOneName, CoverADriverAndShareHisTripsAsHeWasShown) {
    Phone dario(world, {.location = south});
    dario.sign_in("dario@demo.test");
    open(dario, "My Vehicles", "UVA-101-A");
    pick(dario, "Vehicles_PLAN_NAME", "Conductor Diario");
    EXPECT_TRUE(dario.sees("($5)")) << "it costs 40 in the north";
    dario.touch(save_vehicle);
    dario.wait_for(charged);
    // 500 less the 5 of the south; the plan of the north would have left 460.
    EXPECT_EQ(wallet("2"), "495");
    dario.open_screen(screens::account);
    dario.wait_for("SOS Plan: Conductor Diario");  // which has no SOS service in the north
    dario.picture("plans_cover");

    open(dario, "My Vehicles", "UVA-101-A");
    pick(dario, "Vehicles_PLAN_NAME", "Conductor por Viaje");  // $1 of each trip, and 6 in the north
    dario.touch(save_vehicle);
    dario.wait_for("Plan Conductor por Viaje");
    // He goes back north with the plan of the south. From here on, only what was stored with his
    // vehicle can tell which of the two plans holds.
    dario.stand_at(20.6476, -87.083);
    const std::string trip = " WHERE TEMPORARY_TRANSACTION_CODE='ABC'";
    world.run(
        "INSERT INTO Orders (KIND, ORDER_TYPE, PASSENGER_ID, TEMPORARY_TRANSACTION_CODE, VEHICLE_TYPE, "
        "PAYMENT_METHOD, CREDIT_CARD, ADR1, LAT1, LON1, ADR2, LAT2, LON2, AMOUNT_TOTAL_PAID, REQUEST_PRICE) "
        "VALUES ('TRIP', 'Ride Pending', 1, 'ABC', 'Sedan', 'Cash', 'Cash|', 'Avenida 28 Norte 239', "
        "'20.6476', '-87.083', 'Calle Laurel 291', '20.6455', '-87.0795', 100, 100);"
        "UPDATE Orders SET ORDER_TYPE='Ride in Progress', DRIVER_ID=2, VEHICLE_ID=1" +
        trip);
    dario.open_screen(screens::driver_console);
    // The plan gets onto the order while the driver's console is open. The trip must not end
    // before that, or there would be no plan yet to share it by.
    dario.wait_until([&] { return world.value("SELECT PLAN_NAME FROM Orders" + trip) != ""; }, "the fare");
    world.run("UPDATE Orders SET TRIP_ENDED_BY_DRIVER='T', PAID='T'" + trip);
    // 495 less the 1 he was shown; the plan of the north would have taken 6 and left 489.
    EXPECT_EQ(wallet("2"), "494");
}

// Nora lives in the south, where the plan of this name covers nobody.
TEST_F(PlansOfOneName, CostAUserWhatSheWasShown) {
    // The plan is made weekly everywhere, which is also the state that the second undo below
    // returns to. Then the one of the south loses its SOS service, so that only the other can
    // cover her.
    world.run(
        "UPDATE Plans SET COMMISSION_TYPE='Fixed per Week' WHERE PLAN_NAME='SOS Mensual';"
        "UPDATE Plans SET PANIC='F' WHERE PLAN_NAME='SOS Mensual' AND GEOFENCE='Costa Sur'");
    Phone nora(world);
    nora.sign_in("nora@demo.test");
    nora.open_screen(screens::profile);
    nora.pass(2);
    // What the staff does before she has saved, and what undoes it.
    const std::pair<const char*, const char*> changes[] = {
        {"APP_COMMISSION=60", "APP_COMMISSION=49"},
        {"COMMISSION_TYPE='Fixed per Day'", "COMMISSION_TYPE='Fixed per Week'"},
        {"KIND='removed'", "KIND='user'"}};
    // Picked once, before the loop. Each refused save leaves the choice in the form, so all four
    // attempts rest on the $49 that she saw.
    pick(nora, "User_Profile_PLAN_NAME", "SOS Mensual");
    EXPECT_TRUE(nora.sees("($49)"));
    for (const auto& [change, undo] : changes) {
        SCOPED_TRACE(change);
        const std::string of_north = " WHERE PLAN_NAME='SOS Mensual' AND GEOFENCE='Zona Caribe'";
        // The parentheses are needed: the change is a plain char pointer and has to meet the
        // std::string first, since two pointers can't be added.
        world.run("UPDATE Plans SET " + (change + of_north));
        nora.touch(save_profile);
        nora.wait_for("Payment not Completed");
        nora.touch("OK");
        world.run("UPDATE Plans SET " + (undo + of_north));
        EXPECT_EQ(wallet("13"), "150");
    }
    nora.touch(save_profile);
    nora.wait_for(charged);
    // 150 less 49, taken once although she touched save four times.
    EXPECT_EQ(wallet("13"), "101");
    nora.wait_for("SOS Plan: SOS Mensual");
}

// A bakery without a plan becomes a pharmacy, of which the plan of this name takes less.
TEST_F(PlansOfOneName, TakeFromASaleWhatItsStoreWasShown) {
    world.run(
        "UPDATE Plans SET APP_COMMISSION=0.03 WHERE PLAN_NAME='Tienda 12%' AND BUSINESS_CODE='health';"
        "UPDATE Businesses SET PLAN_NAME='' WHERE ID=1");
    Phone celia(world);
    celia.sign_in("celia@demo.test");
    open(celia, "My Businesses", "Horno Azul");
    pick(celia, "Businesses_BUSINESS_TYPE_CODE1", "Salud");
    pick(celia, "Businesses_BUSINESS_CATEGORY_CODE1", "Farmacia");
    // Type and category come first, since the plans on offer depend on them. The plan is still
    // named "Tienda 12%", and its rate of 3% tells it from the others.
    pick(celia, "Businesses_PLAN_NAME", "3%");
    celia.touch("img_save_edit_business");
    celia.wait_for("Plan Tienda 12%");
    world.run("UPDATE Businesses SET APPROVED='T'");

    Phone ana(world);
    ana.sign_in("ana@demo.test");
    // The literal is split after each separator because a hex escape takes in all hex digits that
    // follow: "\xFA20" would be read as one number too large for a char.
    ana.keep("$D_Current_Location.txt",
             "Calle Laurel 291\xFA"
             "20.6455\xFA"
             "-87.0795");
    ana.open_screen("990p");
    ana.touch("fill cart");
    ana.open_screen(screens::checkout);
    // The charges come after the screen does, and the total begins with "$" once they are there.
    ana.wait_until([&] { return ana.text("label_amount_total").starts_with("$"); }, "the charges");
    ana.touch("Pickup");
    ana.touch("Place Order");
    ana.wait_for("Your order has been placed.");
    // 176.54 is 182 less 3%, so 5 of the 187 paid are no part of the store's sale. At 12% it would
    // have got 160.16.
    EXPECT_EQ(world.value("SELECT AMOUNT_FOR_PROVIDER||' of '||AMOUNT_TOTAL_PAID FROM Orders "
                          "WHERE KIND='STORE' ORDER BY ID DESC"),
              "176.54 of 187");
}

// Omar has a plan of the south, and takes that of the north.
TEST_F(PlansOfOneName, AreOtherPlansForWhoHasOne) {
    const bool has_ids = !speaks_with_other_voice();  // else the name decides
    world.run(
        "UPDATE Vehicles SET PLAN_NAME='Conductor Diario' WHERE ID=8;"
        "UPDATE Vehicles SET PLAN_ON='T' WHERE ID=8");
    const std::string of_south = world.value("SELECT PLAN_ID FROM Vehicles WHERE ID=8");
    Phone omar(world);
    omar.sign_in("omar@demo.test");
    open(omar, "My Vehicles", "BZ-808");
    pick(omar, "Vehicles_PLAN_NAME", "Conductor Diario");
    // With ids the phone can tell that his plan is another than the one on offer, and shows its
    // price. By the name alone they are the same plan, so nothing is offered or charged, and the
    // 40 in his wallet stay.
    EXPECT_EQ(omar.sees("($40)"), has_ids);
    omar.picture("plans_other_of_the_name");
    omar.touch(save_vehicle);
    omar.wait_for_screen(screens::business);
    if (has_ids) omar.wait_for(charged);
    EXPECT_EQ(wallet("14"), has_ids ? "0" : "40");

    open(omar, "Cancel Vehicle Plan", "BZ-808");
    const std::string question = "Your current vehicle plan is \"Conductor Diario\"";
    omar.wait_for(question);
    // Puts the old plan back while the question is on the screen. With ids, the Yes was meant for
    // a plan that he no longer has, so he is asked again; by name nothing seems to have changed,
    // and one Yes is enough.
    world.run("UPDATE Vehicles SET PLAN_ID=" + of_south + " WHERE ID=8");  // taken on another phone meanwhile
    omar.touch("Yes");
    if (has_ids) omar.wait_for(question);
    if (has_ids) omar.touch("Yes");
    omar.wait_for("The plan has been cancelled.");
    // The name is empty, the id 0 and the plan off, which joined together read "0F".
    EXPECT_EQ(world.value("SELECT PLAN_NAME||PLAN_ID||PLAN_ON FROM Vehicles WHERE ID=8"), "0F");
}

// Abroad, a driver has the plans of his own zone; a store has those of where it stands.
TEST_F(PlansAbroad, AreNotPaidByAWalletInAnotherMoney) {
    Phone dario(world, {.location = south});
    dario.sign_in("dario@demo.test");
    open(dario, "My Vehicles", "UVA-101-A");
    pick(dario, "Vehicles_PLAN_NAME", "Conductor Diario");
    dario.wait_for("($40)");
    dario.picture("plans_abroad");
    dario.touch(save_vehicle);
    dario.wait_for(charged);
    // Although he stands in the south, he is offered the $40 plan of his own zone, in the money of
    // his wallet: 500 less 40.
    EXPECT_EQ(wallet("2"), "460");

    const std::string why = "This wallet is kept in another currency.";
    Phone celia(world);
    celia.sign_in("celia@demo.test");
    open(celia, "My Businesses", "Horno Azul");
    // Moves the store itself to the south. That decides its plans, wherever its owner is.
    for (const auto& [column, value] : {std::pair{"LATITUDE", "20.405"}, {"LONGITUDE", "-87.262"}}) {
        const std::string field = std::string("textfield__auto_form_Businesses_") + column;
        celia.scroll_to(field);
        celia.type(field, value);
    }
    pick(celia, "Businesses_PLAN_NAME", "Tienda por Venta");
    celia.touch("img_save_edit_business");
    celia.wait_for(why);
    EXPECT_EQ(wallet("3"), "1000");
    // The refused payment leaves both the wallet and the former plan, still switched on, as they
    // were.
    EXPECT_EQ(world.value("SELECT PLAN_NAME||PLAN_ON FROM Businesses WHERE ID=1"), "Tienda 12%T");
}
