// Choosing where a ride starts or ends, and where an order arrives.
#include <gtest/gtest.h>

#include "tests/phone.h"

using namespace tests;

// Drives the address picker on simulated phones and checks what the screen shows, which screen
// follows, and what is left on the phone and in the server's database. A chosen place becomes one
// record of separated fields, kept as the origin or the destination depending on who opened the
// picker. The helpers walk from the home screen to the list and on to the map, so the order of
// their calls matters: the list must be open before the map. Every test builds a World of its own,
// and breaks the network, the position or the server at a chosen moment to see what survives.
static const std::string separator = "\xFA";
static const std::string origin = "$D_Current_Location.txt", destination = "$D_Target_Location.txt";

// Fields count from 1. For "Calle 1", "20.64", "-87.08" and n=2, the separator is found at index
// 7, start becomes 8, and the text up to the next separator is "20.64". In the last field find()
// gives npos, and substr() cuts that huge length down to the end of the record. n must not exceed
// the number of fields, because npos + 1 is 0 and the search would begin at the first field again.
static std::string field(const std::string& record, int n) {
    size_t start = 0;
    for (; n > 1; --n) start = record.find(separator, start) + 1;
    return record.substr(start, record.find(separator, start) - start);
}

static void open_picker_for_destination(Phone& phone) {
    phone.touch("Ride");
    phone.wait_for_screen(screens::where_to);
    phone.touch("Where are you going?");
    phone.wait_for_screen(screens::choose_place);
}

// Needs both signs: the loading image has gone, and the button that takes the address can be used.
// It is apart from open_map() because the edit buttons of the favourites and a step back also lead
// to the map.
static void wait_for_map(Phone& phone) {
    phone.wait_until([&] { return !phone.shows("img_map_loading") && phone.can_use("button_add_location"); },
                     "the map page and its address");
}

static void open_map(Phone& phone) {
    phone.touch("Set location on map");
    wait_for_map(phone);
}

static void choose_another_point(Phone& phone) {
    // Read before the drag. The button can still be used from the earlier point, so waiting for
    // the button alone could end before anything has moved.
    const std::string before = phone.text("webview_961868");
    phone.drag(240, 450, 300, 380);  // the pin
    phone.wait_until(
        [&] { return phone.text("webview_961868") != before && phone.can_use("button_add_location"); },
        "the new point");
}

TEST(AddressPicker, TakesADestinationFromTheMapAndRemembersIt) {
    World world;
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    // Fills all ten slots of the recent places, so that one more has to push something out. Fields
    // 1 to 3 are address, latitude and longitude, 4 to 7 stay empty, and 8 is the time.
    for (int n = 1; n <= 10; ++n)
        ana.keep("$D_Ad" + std::to_string(n) + ".txt",
                 "Calle " + std::to_string(n) + separator + "20.64" + separator + "-87.08" + separator +
                     separator + separator + separator + separator + "2026-01-01 10:00");
    open_picker_for_destination(ana);
    EXPECT_TRUE(ana.sees("Where to?"));
    ana.picture("picker_list");
    open_map(ana);
    const std::string first = ana.text("label_address_selected");
    EXPECT_NE(first, "");
    choose_another_point(ana);
    ana.pass(2);
    ana.picture("picker_map");
    EXPECT_NE(ana.text("label_address_selected"), first);
    ana.touch("ADD LOCATION");
    // The box to confirm starts with the address found on the map, so the user only has to write
    // where he wants something else.
    EXPECT_EQ(ana.text("textbox_Address_Confirmation"), ana.text("label_address_selected"));
    ana.picture("picker_confirm");

    // A single blank counts as no address: the message comes and nothing is kept as the
    // destination.
    ana.type("textbox_Address_Confirmation", " ");
    ana.touch("CONFIRM ADDRESS");
    EXPECT_TRUE(ana.sees("Please write the address."));
    EXPECT_EQ(ana.kept(destination), "");
    ana.picture("picker_empty");
    // The line break and the apostrophe are there on purpose. In the kept record the break has
    // become a blank and the apostrophe a backquote, so the text stays on one line.
    ana.type("textbox_Address_Confirmation", "Calle 5 Norte,\nDon Beto's door");
    ana.touch("CONFIRM ADDRESS");
    const std::string chosen = ana.kept(destination);
    EXPECT_EQ(field(chosen, 1), "Calle 5 Norte, Don Beto`s door");
    EXPECT_NE(field(chosen, 2), "20.6476");
    EXPECT_EQ(field(chosen, 7), "MX");
    // The newest recent place is the chosen record with the time added as field 8; found at 0
    // means that slot 1 begins with it. Only the length of the time is compared below, 16
    // characters, because its value depends on the run.
    EXPECT_EQ(ana.kept("$D_Ad1.txt").find(chosen + separator), 0u);
    EXPECT_EQ(field(ana.kept("$D_Ad1.txt"), 8).size(), std::string("2026-12-31 23:59").size());
    // Everything has moved down by one: the new place took slot 1, Calle 9 went from slot 9 to 10,
    // and Calle 10 is gone.
    EXPECT_EQ(field(ana.kept("$D_Ad10.txt"), 1), "Calle 9");

    ana.open_screen(screens::home);
    // Opened from the address bar, the same picker asks for the user's own place: the choice goes
    // into the origin and leads home, not on to a ride.
    ana.touch("img_address_bar");
    ana.wait_for_screen(screens::choose_place);
    EXPECT_TRUE(ana.sees("Where are you?"));
    ana.picture("picker_recent");
    ana.touch("Calle 5 Norte, Don Beto`s door");
    ana.wait_for_screen(screens::home);
    EXPECT_TRUE(ana.sees("Calle 5 Norte, Don Beto`s door"));
    EXPECT_EQ(ana.kept(origin), chosen);
    // Adding the choice once more would have moved Calle 1 on to slot 3.
    EXPECT_EQ(field(ana.kept("$D_Ad2.txt"), 1), "Calle 1")
        << "what is chosen from the list isn't added to it";
}

TEST(AddressPicker, TakesThePlaceBelowThePinHoweverTheMapIsMoved) {
    World world;
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    open_picker_for_destination(ana);
    open_map(ana);
    const std::string at_first = ana.text("label_address_selected");
    // Each round waits only until the point has changed, not for its address, so the next drag may
    // overtake a search that is still running. wait_for_map() after the loop waits for the last
    // one.
    for (int i = 0; i < 3; ++i) {
        const std::string before = ana.text("webview_961868");
        // The finger goes 320 to the left and 350 down and takes the map along, so the place below
        // the fixed pin moves east and north.
        ana.drag(400, 250, 80, 600);  // beside the pin
        ana.wait_until([&] { return ana.text("webview_961868") != before; }, "the new point");
    }
    wait_for_map(ana);
    ana.picture("picker_moved_map");
    EXPECT_NE(ana.text("label_address_selected"), at_first);
    ana.touch("ADD LOCATION");
    ana.type("textbox_Address_Confirmation", "The blue gate");
    ana.key("back");  // ends the typing
    ana.key("back");
    wait_for_map(ana);
    // What was typed but not confirmed is still there on the map, and goes back into the box: the
    // confirmation below needs no second typing.
    EXPECT_EQ(ana.text("label_address_selected"), "The blue gate") << "one step back";
    ana.touch("ADD LOCATION");
    ana.touch("CONFIRM ADDRESS");
    const std::string chosen = ana.kept(destination);
    EXPECT_EQ(field(chosen, 1), "The blue gate");
    // Three times 320 points to the east and 350 to the north, at level 16.
    EXPECT_NEAR(std::stod(field(chosen, 2)), 20.6476 + 0.0211, 0.001);
    // At level 16 the world is 256 * 65536 = 16777216 points wide, so 960 points are 960 * 360 /
    // 16777216 = 0.0206 degrees. To the north, 1050 points give 0.0225, times the cosine of 20.65
    // degrees, which is 0.0211. One lost drag would be about 0.007 off, well beyond the tolerance.
    EXPECT_NEAR(std::stod(field(chosen, 3)), -87.0830 + 0.0206, 0.001);
}

TEST(AddressPicker, TakesThePositionAsOriginAndLeadsBackToWhoAsked) {
    World world;
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    ana.touch("Ride");
    ana.wait_for_screen(screens::where_to);
    ana.touch("Change Current Address");
    ana.wait_for_screen(screens::choose_place);
    EXPECT_TRUE(ana.sees("Where from?"));
    // Cancelling gives up the whole ride and leads home, whereas the back key at the end of this
    // test returns to the screen that asked.
    ana.touch("button_cancel_select_address");
    ana.wait_for_screen(screens::home);
    // The picker is opened anew from home. If the request of the ride were still remembered, the
    // back key would lead to that ride instead.
    ana.touch("img_address_bar");
    ana.key("back");
    EXPECT_EQ(ana.screen(), screens::home) << "the ride that was given up asks for nothing any more";

    ana.touch("Ride");
    ana.wait_for_screen(screens::where_to);
    ana.touch("Change Current Address");
    // The same button is tried in three states, without a position, with a position but no
    // network, and with both. The first two must leave the user in the picker, since he touches
    // the button again without reopening it.
    ana.lose_position();
    ana.touch("Set current location");
    EXPECT_TRUE(ana.sees("Your location is disabled"));
    ana.touch("OK");
    ana.stand_at(20.64, -87.08);
    ana.cut_network(true);
    ana.touch("Set current location");
    ana.wait_for("Network Error");
    ana.touch("OK");
    ana.cut_network(false);
    ana.touch("Set current location");
    ana.wait_for_screen(screens::where_to);
    const std::string chosen = ana.kept(origin);
    EXPECT_EQ(field(chosen, 2), "20.64");
    const std::string address = field(chosen, 1);
    // The ride screen shows the address up to its first comma. Without a comma find() gives npos,
    // and the whole address is expected.
    EXPECT_TRUE(ana.sees(address.substr(0, address.find(','))));

    ana.touch("Where are you going?");
    ana.wait_for_screen(screens::choose_place);
    ana.key("back");
    EXPECT_EQ(ana.screen(), screens::where_to);
}

TEST(AddressPicker, LetsNoLateAnswerTakeTheUserAway) {
    World world;
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    const std::string before = ana.kept(origin);
    ana.touch("img_address_bar");
    // Held before the touch, so the search for the address is certainly under way when the user
    // leaves.
    ana.hold_answers("geocode");
    ana.touch("Set current location");
    ana.touch("button_cancel_select_address");
    ana.wait_for_screen(screens::home);
    // The picker is open again when the answer comes. That is the hard case, as the answer belongs
    // to the earlier visit and must neither close this one nor change the origin.
    ana.touch("img_address_bar");
    ana.let_answers();
    ana.pass(1);
    EXPECT_EQ(ana.screen(), screens::choose_place);
    EXPECT_EQ(ana.kept(origin), before);
    ana.touch("Calle Bahía 264");
    ana.wait_for_screen(screens::home);
}

TEST(AddressPicker, LetsTheUserWriteAnAddressThatNobodyCanTell) {
    World world;
    // An address much longer than a row, shown on a small phone, for the pictures of the list and
    // the map.
    world.run(
        "UPDATE Favourite_Places SET ADDRESS='Boulevard de los Navegantes del Caribe Norte 1234, Interior "
        "56, "
        "Fraccionamiento Residencial Las Palmas Altas, Playa Caribe, Costa Caribe' WHERE ETYPE='Work'");
    Phone ana(world, {.width = 360, .height = 640});
    ana.sign_in("ana@demo.test");
    open_picker_for_destination(ana);
    ana.picture("picker_long_address");
    open_map(ana);
    ana.pass(2);
    ana.picture("picker_small_map");
    const std::string old_address = ana.text("label_address_selected");
    // The server stops only after the map has come, so the point can still be moved but its
    // address can't be found.
    world.stop();
    ana.drag(240, 450, 300, 380);
    ana.wait_for("Network Error");
    ana.touch("OK");
    EXPECT_FALSE(ana.sees(old_address)) << "it stays beside the new point";
    ana.picture("picker_no_address");
    ana.touch("ADD LOCATION");
    // The box is empty here, as no address came for the new point, so confirming must keep
    // nothing.
    ana.touch("CONFIRM ADDRESS");
    EXPECT_EQ(ana.kept(destination), "");
    ana.type("textbox_Address_Confirmation", "The blue gate");
    ana.touch("CONFIRM ADDRESS");
    const std::string chosen = ana.kept(destination);
    EXPECT_EQ(field(chosen, 1), "The blue gate");
    // The point comes from the map and not from the address search, so it is the new one although
    // the server is gone. The details that the search would have filled in, such as field 5, stay
    // empty.
    EXPECT_NE(field(chosen, 2), "20.6476");
    EXPECT_EQ(field(chosen, 5), "");
}

// Expects the list of places on the screen, and uses the name as it stands in the button, as in
// "img_Work Place_edit". It returns right after the confirmation without waiting for the server,
// so that callers can hold, lose or refuse the answer.
static void change_favourite(Phone& phone, const std::string& name, const std::string& address) {
    phone.touch("img_" + name + "_edit");
    wait_for_map(phone);
    phone.touch("ADD LOCATION");
    phone.type("textbox_Address_Confirmation", address);
    phone.touch("CONFIRM ADDRESS");
}

TEST(AddressPicker, SavesHomeAndWorkHoweverTheNetworkIs) {
    World world;
    // Without a saved home, touching its row leads to the map to set one, instead of starting a
    // ride to it.
    world.run("DELETE FROM Favourite_Places WHERE ETYPE='House'");
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    open_picker_for_destination(ana);
    ana.picture("picker_no_home");
    ana.touch("Home Address");
    wait_for_map(ana);
    ana.touch("ADD LOCATION");
    ana.type("textbox_Address_Confirmation", "Mi casa");
    // The server carries the insert out and only its answer is lost, so the phone sends it again.
    // The count of 2 below, home and work, shows that the repetition adds no second home.
    ana.lose_answers("INSERT INTO Favourite_Places");
    ana.touch("CONFIRM ADDRESS");
    ana.wait_for("No connection: your place is saved as soon as there is one.");
    ana.picture("picker_unsaved");
    ana.pass(10);
    EXPECT_EQ(world.value("SELECT COUNT(*) FROM Favourite_Places WHERE USER_ID=1"), "2");

    // Changed without a connection, and the app ends.
    ana.cut_network(true);
    ana.touch("img_Work Place_edit");
    ana.wait_for("Calle Bahía 264");
    ana.touch("ADD LOCATION");
    ana.type("textbox_Address_Confirmation", "Calle Bahía 264, piso 2");
    ana.touch("CONFIRM ADDRESS");
    ana.pass(1);

    // A second phone on the same folder stands for the app started again. The network was cut for
    // the first one only, so this one can deliver the change left in the files.
    Phone again(world, {.folder = ana.folder()});
    again.wait_for_screen(screens::home);
    again.pass(1);
    EXPECT_EQ(world.value("SELECT ADDRESS FROM Favourite_Places WHERE USER_ID=1 AND ETYPE='Work'"),
              "Calle Bahía 264, piso 2");
    EXPECT_EQ(field(again.kept("$D_Fav_Location2.txt"), 1), "Calle Bahía 264, piso 2");

    // A phone with a folder of its own knows only what the server tells, so finding "Mi casa" here
    // proves that it was saved there.
    Phone other(world);
    other.sign_in("ana@demo.test");
    other.touch("Ride");
    other.wait_for_screen(screens::where_to);
    EXPECT_TRUE(other.shows("img_Home_Button"));
    EXPECT_EQ(field(other.kept("$D_Fav_Location1.txt"), 1), "Mi casa");
}

TEST(AddressPicker, LeadsToTheChangedPlaceBeforeTheServerHasIt) {
    World world;
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    // Tells where a touch on the work address would really take the user. It ends on the choice of
    // vehicle, so callers go home before they open the picker again.
    const auto leads_to = [&](Phone& phone) {
        phone.open_screen(screens::where_to);
        phone.touch("Work Address");
        phone.wait_for_screen(screens::choose_vehicle);
        return field(phone.kept(destination), 1);
    };
    open_picker_for_destination(ana);
    // The answer to the first save is held while the second is made. When both come, the older one
    // must not put "The old mill" back.
    ana.hold_answers("INSERT INTO Favourite_Places");
    change_favourite(ana, "Work Place", "The old mill");
    EXPECT_EQ(leads_to(ana), "The old mill");
    ana.open_screen(screens::home);
    open_picker_for_destination(ana);
    change_favourite(ana, "Work Place", "The new mill");
    ana.let_answers();
    ana.pass(5);
    EXPECT_EQ(leads_to(ana), "The new mill") << "the answer to the earlier one has come";
    EXPECT_EQ(world.value("SELECT ADDRESS FROM Favourite_Places WHERE USER_ID=1 AND ETYPE='Work'"),
              "The new mill");

    // The server still has the old one when the user signs in again, and when his phone starts again.
    ana.open_screen(screens::home);
    open_picker_for_destination(ana);
    // Three inserts get lost, so the server still has "The new mill" when the user signs in again.
    // What the server tells then must not replace the newer place on the phone.
    ana.lose_requests("INSERT INTO Favourite_Places", 3);
    change_favourite(ana, "Work Place", "The windmill");
    ana.open_screen(screens::welcome);
    ana.sign_in("ana@demo.test");
    EXPECT_EQ(leads_to(ana), "The windmill");
    // With this phone cut off, whatever is still unsent has to come from the one that starts again
    // on its folder.
    ana.cut_network(true);
    Phone again(world, {.folder = ana.folder()});
    again.wait_for_screen(screens::home);
    EXPECT_EQ(leads_to(again), "The windmill");
    again.pass(10);
    EXPECT_EQ(world.value("SELECT ADDRESS FROM Favourite_Places WHERE USER_ID=1 AND ETYPE='Work'"),
              "The windmill");
}

TEST(AddressPicker, TellsThatAPlaceIsRefusedAndLetsItBeMended) {
    World world;
    const std::string refused = "This place could not be saved. Please try again.";
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    open_picker_for_destination(ana);
    // A passing refusal: the phone has to try again by itself and say nothing, as the row is saved
    // within the five seconds.
    world.let_in(Stranger::refusal, "save_favourite");
    change_favourite(ana, "Work Place", "The old mill");
    ana.pass(5);
    EXPECT_FALSE(ana.sees(refused)) << "the server takes it a moment later";
    EXPECT_EQ(world.value("SELECT ADDRESS FROM Favourite_Places WHERE USER_ID=1 AND ETYPE='Work'"),
              "The old mill");

    // A lasting refusal of every address that ends in "mill". "The new mill" and later "The
    // windmill" fail, while "The bakery" goes through.
    world.run(
        "CREATE TRIGGER No_Mills BEFORE INSERT ON Favourite_Places WHEN NEW.ADDRESS LIKE '%mill' "
        "BEGIN SELECT RAISE(ABORT,'No mills'); END");
    change_favourite(ana, "Work Place", "The new mill");
    ana.wait_for(refused);
    ana.picture("picker_refused");
    ana.touch("OK");
    change_favourite(ana, "Work Place", "The bakery");
    ana.pass(5);
    EXPECT_EQ(world.value("SELECT ADDRESS FROM Favourite_Places WHERE USER_ID=1 AND ETYPE='Work'"),
              "The bakery");

    // The request is lost, so the phone hasn't heard of the refusal when Ana signs out. The place
    // stays hers: nothing is told to Eva, and Ana hears of it once she is back.
    ana.lose_requests("INSERT INTO Favourite_Places");
    change_favourite(ana, "Work Place", "The windmill");
    ana.open_screen(screens::welcome);
    ana.sign_in("eva@demo.test");
    ana.pass(20);
    EXPECT_FALSE(ana.sees(refused)) << "it is none of Eva's";
    ana.open_screen(screens::welcome);
    ana.sign_in("ana@demo.test");
    ana.wait_for(refused);
}

// Nothing is asked for with another place than the one that was touched.
TEST(AddressPicker, TakesTheChosenPlaceOnAFullPhone) {
    World world;
    Phone ana(world, {.location = "20.6300,-87.0750"});
    ana.sign_in("ana@demo.test");
    const auto choose = [&](const std::string& place) {
        open_picker_for_destination(ana);
        ana.scroll_to(place);
        ana.touch(place);
        ana.wait_for_screen(screens::choose_vehicle);
        return field(ana.kept(destination), 1);
    };
    const std::string home = choose("Home Address");
    ana.open_screen(screens::home);
    // Home was chosen while there was still room, so the destination on the phone is an old one.
    // If the next choice were lost for want of space, reading it back would give home again, which
    // the comparison with home would show.
    ana.fill_up();
    const std::string work = choose("Work Address");
    EXPECT_NE(work, home);
    EXPECT_TRUE(ana.sees(work.substr(0, work.find(','))));
    ana.picture("full_phone_destination");
}

TEST(AddressPicker, AsksAGuestToSignIn) {
    World world;
    Phone guest(world);
    guest.wait_for_screen(screens::welcome);
    guest.touch("Continue as Guest");
    guest.wait_for_screen(screens::home);
    guest.touch("img_address_bar");
    guest.wait_for_screen(screens::choose_place);
    EXPECT_FALSE(guest.sees("Home Address"));
    guest.picture("picker_guest");
    // A guest may look at the list, but the map asks him to sign in. Refusing leaves him in the
    // picker rather than sending him home.
    guest.touch("Set location on map");
    EXPECT_TRUE(guest.sees("You need to sign in to continue"));
    guest.touch("Cancel");
    EXPECT_EQ(guest.screen(), screens::choose_place);
}
