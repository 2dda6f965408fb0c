// A driver registers a car with its papers and its plan.
#include <gtest/gtest.h>

#include "tests/phone.h"

using namespace tests;

namespace {

// Plays a driver's way through the vehicle form on a simulated phone, touching controls by name
// and then checking the screen and the rows of the Vehicles table. The fixture signs one user in;
// add() and edit() bring her to an open form, fill() completes it, and vehicles() reads back what
// was stored. Several tests hold or lose the answer to a chosen statement, so that she acts while
// a save is still under way. The strings built here are control names: the shared prefix, then a
// column or an action.
const std::string part = "__auto_form_Vehicles_", update = "button" + part + "UPDATE_DATA_NO_DB",
                  cancel = "button" + part + "CANCELA_UPDATE_NO_DB";

class VehicleForm : public testing::Test {
  protected:
    VehicleForm() : eva(world) { eva.sign_in("eva@demo.test"); }

    void add() {
        eva.open_screen(screens::business);
        eva.scroll_to("Add a Vehicle");
        eva.touch("Add a Vehicle");
        eva.wait_for_screen(screens::vehicle_form);
        eva.wait_for("Zona Caribe");
        eva.touch("OK");
        // The notice has to be closed first. Without this wait, the next step could type into a
        // form that isn't ready.
        eva.wait_until([&] { return eva.can_use("textfield" + part + "MODEL"); }, "the form");
    }
    void edit() {
        eva.scroll_to("My Vehicles");
        eva.touch("My Vehicles");
        eva.wait_for("UVA-909-Z");
        eva.picture("vehicle_list");
        eva.touch("UVA-909-Z");
        eva.wait_for("Edit Vehicle");
        // This works for a car whose stored colour is still "Añil". Once a test has saved another
        // colour, a further edit() would wait here in vain.
        eva.wait_until([&] { return eva.text("textfield" + part + "COLOR") == "Añil"; }, "the vehicle");
    }
    // Chooses a row from the list behind a column's button. A long list is entered by its letter:
    // pick("MAKE", "Delta", "D") touches "D" before it looks for "Delta". With an empty letter the
    // row is awaited at once.
    void pick(const std::string& column, const std::string& row, const std::string& letter = "") {
        eva.scroll_to("button" + part + column);
        eva.touch("button" + part + column);
        if (!letter.empty()) eva.touch(letter);
        eva.wait_for(row);
        eva.touch(row);
    }
    // Expects an open form and neither saves it nor touches the photos or DELIVERIES. The
    // quotation marks in the model must come back unchanged from the database, which the
    // registration test compares.
    void fill(const std::string& plan) {
        pick("MAKE", "Delta", "D");
        eva.type("textfield" + part + "MODEL", "Mar \"S\"");
        eva.type("textfield" + part + "YEAR", "2024");
        eva.type("textfield" + part + "LICENSEPLATE", "UVA-909-Z");
        eva.type("textfield" + part + "COLOR", "Añil");
        pick("PLAN_NAME", plan);
        pick("CARTYPE1", "Sedan");
    }
    // Joins the rows of owner 5 into one string with commas, so an unexpected second car shows up
    // in every comparison. An empty result can mean that there is no row, or one row whose value
    // is empty.
    std::string vehicles(const std::string& columns) {
        return world.value("SELECT group_concat(" + columns + ") FROM Vehicles WHERE OWNER_ID=5");
    }

    // Declared before the phone, since members are constructed in this order: the phone is given
    // the world, and is destroyed before it.
    World world;
    Phone eva;
};

}  // namespace

TEST_F(VehicleForm, ComparesWhatPlansCost) {
    add();
    eva.scroll_to("button" + part + "PLAN_NAME");
    eva.touch("button" + part + "PLAN_NAME");
    eva.wait_for("Conductor Semanal");
    eva.picture("vehicle_plans");
    for (const char* shown :
         {"Share per Transaction", "15%", "Fixed per Transaction", "$6", "Fixed per Week", "$220"})
        EXPECT_TRUE(eva.sees(shown)) << shown;
}

TEST_F(VehicleForm, RegistersACarThatCanDriveOnceItIsApproved) {
    add();
    eva.picture("vehicle_new");
    eva.touch("img_save_edit_vehicle");
    eva.wait_for("You must select a vehicle make to create a new vehicle!");
    // Back closes the message here and leaves the form open, so the typing below goes into the
    // same new vehicle.
    eva.key("back");
    eva.type("textfield" + part + "COLOR", "Añil");
    eva.key("enter");
    eva.pass(1);
    EXPECT_FALSE(eva.sees("You must select a vehicle make to create a new vehicle!"));
    eva.picture("vehicle_led_to_make");
    fill("Conductor 15%");
    // Five digits, to provoke the message about the year. The field is corrected further down,
    // before the real save.
    eva.type("textfield" + part + "YEAR", "20022");
    eva.type("textfield" + part + "COLOR", "Añil");
    eva.key("enter");
    eva.pass(1);
    EXPECT_EQ(eva.screen(), screens::vehicle_form) << "its papers are still missing";
    eva.touch("img_save_edit_vehicle");
    eva.wait_for("Please write the year with its four digits, like this: 2019");
    eva.touch("OK");
    eva.pass(1);
    eva.type("textfield" + part + "YEAR", "2024");
    eva.picture("vehicle_filled");
    eva.scroll_to("Front");
    eva.picture("vehicle_photos");
    eva.scroll_to(update);
    // The second touch must not register a second car: that one would be appended after a comma in
    // the comparison below.
    eva.touch_twice(update);
    eva.wait_for_screen(screens::business);
    eva.wait_for("Plan Conductor 15%");
    eva.picture("vehicle_waits");
    EXPECT_TRUE(eva.sees("As soon as it is approved, you can take jobs with it."));
    eva.touch("OK");
    // The columns are glued together without separators: after "Sedan", T is SAVED and F is
    // APPROVED, then come the plan's name and T for PLAN_ON. A new car is thus saved with its plan
    // on, but not yet approved.
    EXPECT_EQ(
        vehicles("MAKE||MODEL||YEAR||LICENSEPLATE||COLOR||CARTYPE1||SAVED||APPROVED||PLAN_NAME||PLAN_ON"),
        "DeltaMar \"S\"2024UVA-909-ZAñilSedanTFConductor 15%T");
    EXPECT_EQ(world.column("SELECT 1 FROM Outbox WHERE BODY LIKE '%UVA-909-Z%'").size(), 2u)
        << "the platform's staff hears of it";

    // Plays the approval by writing it straight into the table. The edit that follows must keep
    // it: the expected "TT" is DELIVERIES, then APPROVED.
    world.run("UPDATE Vehicles SET APPROVED='T' WHERE OWNER_ID=5");
    edit();
    eva.scroll_to("checkbox" + part + "DELIVERIES");
    eva.touch("Deliver Packages Too");
    eva.touch("img_save_edit_vehicle");
    eva.wait_for_screen(screens::business);
    EXPECT_EQ(vehicles("DELIVERIES||APPROVED||PLAN_NAME||PLAN_ON"), "TTConductor 15%T");

    // With an emptied plan, saving another colour must not buy one again. The result is "Verde"
    // followed by an empty name.
    world.run("UPDATE Vehicles SET PLAN_NAME='' WHERE OWNER_ID=5");
    edit();
    eva.type("textfield" + part + "COLOR", "Verde");
    eva.touch("img_save_edit_vehicle");
    eva.wait_for_screen(screens::business);
    EXPECT_EQ(vehicles("COLOR||PLAN_NAME"), "Verde") << "its plan was cancelled, and she buys none for that";
}

TEST_F(VehicleForm, IsFilledWithTheKeysAlone) {
    add();
    // Lets a moment pass after each key, so that the focus has moved or a list has opened before
    // the next key arrives.
    const auto press = [&](const std::string& key, int times = 1) {
        for (; times > 0; --times) {
            eva.key(key);
            eva.pass(0.4);
        }
    };
    // Enter also moves on to the next field, which is why no tab stands between the calls. After
    // COLOR it leads to the button of the plan, and the next enter opens that list.
    const auto fill_in = [&](const std::string& column, const std::string& text) {
        eva.type("textfield" + part + column, text);
        press("enter");
    };
    press("tab");
    eva.picture("keys_at_make");
    press("enter");
    eva.wait_for("D");
    press("tab", 4);
    press("enter");
    eva.wait_for("Delta");
    press("tab");
    eva.picture("keys_at_row");
    // Leaves the list of makes without a choice. The same enter, four tabs and enter must then
    // lead to "Delta" again, which shows that the focus was kept.
    press("back");
    press("back");
    press("enter");  // the form is still where she was
    press("tab", 4);
    press("enter");
    eva.wait_for("Delta");
    press("tab");
    press("enter");
    fill_in("MODEL", "Mar");
    fill_in("YEAR", "2024");
    fill_in("LICENSEPLATE", "UVA-909-Z");
    fill_in("COLOR", "Añil");
    press("enter");
    eva.wait_for("Conductor Semanal");
    press("tab");
    press("enter");
    press("enter");
    eva.wait_for("Sedan");
    // Tab and the first enter choose "Sedan"; the second enter falls on the next control and ticks
    // DELIVERIES, the first T expected at the end.
    press("tab");
    press("enter");
    press("enter");
    constexpr int photos = 10;
    // One tab for each photo and one more to reach the save button, 11 in all. A control added in
    // between changes this number.
    press("tab", photos + 1);
    eva.picture("keys_at_save");
    press("enter");
    eva.wait_for_screen(screens::business);
    EXPECT_EQ(vehicles("MAKE||MODEL||COLOR||DELIVERIES||SAVED"), "DeltaMarAñilTT");
}

// Each way out of a new vehicle, and whether it leaves one: nothing else is ever deleted.
TEST_F(VehicleForm, DeletesOnlyWhatIsGivenUp) {
    // An unfinished car of the same owner that this phone didn't create. It has to outlive each
    // way out, so a deletion by owner alone would fail here.
    world.run("INSERT INTO Vehicles (OWNER_ID, MAKE) VALUES (5, 'on another phone')");
    // "back" comes last because it leaves its car behind. Placed earlier, that row would also turn
    // up in the results of the ways after it.
    const std::pair<std::string, std::string> ways[] = {
        {cancel, ""}, {"img_cancel_edit_vehicle", ""}, {"back", "new"}};
    for (const auto& [way, left] : ways) {
        SCOPED_TRACE(way);
        add();
        if (way == "back") {
            eva.key("back");
        } else {
            if (way == cancel) eva.scroll_to(cancel);
            eva.touch(way);
        }
        eva.wait_for_screen(screens::business);
        eva.pass(1);
        // A car without a make is spelled "new" here; otherwise it would be just an empty piece
        // after the comma.
        EXPECT_EQ(vehicles("CASE MAKE WHEN '' THEN 'new' ELSE MAKE END"),
                  left.empty() ? "on another phone" : "on another phone,new");
    }
}

TEST_F(VehicleForm, TakesThePlanOfACarWhoseOwnerDoesntWaitForTheSave) {
    // Cancelling goes first since it leaves no car. After "back" a car with its plan remains, and
    // a later pass would find two.
    for (const std::string way : {"img_cancel_edit_vehicle", "back"}) {
        SCOPED_TRACE(way);
        add();
        fill("Conductor 15%");
        eva.hold_answers("SAVED='T'");
        eva.touch("img_save_edit_vehicle");
        way == "back" ? eva.key(way) : eva.touch(way);
        eva.wait_for_screen(screens::business);
        eva.pass(1);
        // The answer comes when she is already on the other screen. It may finish the plan, but
        // must neither move her nor put a message box in her way.
        eva.let_answers();
        eva.pass(5);
        EXPECT_EQ(vehicles("PLAN_NAME"), way == "back" ? "Conductor 15%" : "");
        EXPECT_EQ(eva.screen(), screens::business);
        EXPECT_FALSE(eva.shows("img__msgbox_background"));
    }
}

TEST_F(VehicleForm, TakesThePlanOfACarThatItsOwnerLooksAtBeforeItIsSaved) {
    add();
    fill("Conductor 15%");
    eva.hold_answers("SAVED='T'");
    eva.touch("img_save_edit_vehicle");
    eva.key("back");
    eva.wait_for_screen(screens::business);
    edit();
    // Cancelling here closes an edit of an existing car, not a new one. The car stays, and the
    // save begun earlier still takes its plan.
    eva.touch("img_cancel_edit_vehicle");
    eva.wait_for_screen(screens::business);
    eva.let_answers();
    eva.pass(5);
    EXPECT_EQ(vehicles("PLAN_NAME"), "Conductor 15%");
}

TEST_F(VehicleForm, TellsWhoLeavesBeforeItsPlanIsCheckedThatNothingIsSaved) {
    for (const std::string way : {"img_cancel_edit_vehicle", "back"}) {
        SCOPED_TRACE(way);
        add();
        fill("Conductor Semanal");
        // Stops the save one step earlier than SAVED='T'. Whoever went back keeps an unsaved car
        // (F) and is told of the error; whoever cancelled has no car left and hears nothing.
        eva.hold_answers("FROM Wallets");
        eva.touch("img_save_edit_vehicle");
        way == "back" ? eva.key(way) : eva.touch(way);
        eva.wait_for_screen(screens::business);
        eva.let_answers();
        eva.pass(1);
        EXPECT_EQ(eva.sees("There was an error trying to update the information!"), way == "back");
        EXPECT_EQ(vehicles("SAVED"), way == "back" ? "F" : "");
    }
}

TEST_F(VehicleForm, DeletesAGivenUpCarThatWasSavedUnlessItsPlanIsTaken) {
    add();
    fill("Conductor 15%");
    // The car can be saved while she reads that it isn't. Giving it up must therefore delete a row
    // that may already be marked as saved, once she confirms with "Yes".
    eva.lose_answers("SAVED='T'");
    eva.touch("img_save_edit_vehicle");
    eva.wait_for("There was an error trying to update the information!");
    eva.touch("OK");
    eva.touch("img_cancel_edit_vehicle");
    eva.touch("No");
    EXPECT_EQ(eva.screen(), screens::vehicle_form);
    eva.touch("img_cancel_edit_vehicle");
    eva.touch("Yes");
    eva.wait_for_screen(screens::business);
    eva.pass(1);
    EXPECT_EQ(vehicles("ID"), "") << "she was told that it is not saved";

    add();
    fill("Conductor 15%");
    // Here the plan is already being taken when she cancels, so the car must stay. The first car
    // is gone by now, and the single name in the result belongs to this one.
    eva.hold_answers("INSERT INTO New_Plans");
    eva.touch("img_save_edit_vehicle");
    eva.pass(1);
    eva.touch("img_cancel_edit_vehicle");
    eva.let_answers();
    eva.pass(1);
    EXPECT_EQ(vehicles("PLAN_NAME"), "Conductor 15%");
}
