/*
 * Walks through the home screen as a guest or as a signed-in user: the list of stores and types, a
 * store's page, the way back, and the bars and alerts around them. A test builds a World, opens a
 * Phone on it, changes rows or cuts the network, and waits for the screen to follow. Several let
 * time pass or move the phone instead of touching anything, since the screen has to renew itself.
 * Screen "990p" holds buttons made for tests, and some of them write their result into
 * label_answer.
 */
#include <gtest/gtest.h>

#include "tests/phone.h"

using namespace tests;

// Returns as soon as the home screen is up. The stores may still be on their way, so a test has to
// wait for one before it relies on the list.
static Phone guest(World& world, PhoneOptions options = {}) {
    Phone phone(world, options);
    phone.wait_for_screen(screens::welcome);
    phone.touch("Continue as Guest");
    phone.wait_for_screen(screens::home);
    return phone;
}

TEST(Home, LeadsAGuestFromTypesToABusinessAndBack) {
    World world;
    Phone phone = guest(world);
    phone.wait_for("Horno Azul");
    phone.picture("home_guest");
    phone.touch("Comida");
    phone.wait_for("Panadería y pizza");
    EXPECT_FALSE(phone.sees("Botica Prado"));
    phone.picture("home_type");
    phone.touch("Horno Azul");
    phone.wait_for("Concha de vainilla");
    EXPECT_TRUE(phone.sees("$32"));
    phone.picture("home_business");
    // sees() goes by what is in view: the item is further down the list and counts as seen only
    // after scrolling.
    EXPECT_FALSE(phone.sees("Café de olla"));
    phone.scroll_to("Café de olla");
    EXPECT_TRUE(phone.sees("Café de olla"));

    // Back climbs one level at a time, from the store to its type and from there to the top. Only
    // at the top does it ask whether to leave the application.
    phone.key("back");
    phone.wait_for("Clases de pan con Celia");
    phone.touch("img_left_arrow");
    phone.wait_for("Botica Prado");
    phone.key("back");
    EXPECT_TRUE(phone.sees("Do you want to exit the application?"));
    phone.picture("home_exit");
    // With the question open, back closes it and must not count as a yes.
    phone.key("back");
    EXPECT_FALSE(phone.sees("Do you want to exit the application?"));
    phone.key("back");
    phone.touch("No");
    EXPECT_TRUE(phone.sees("Botica Prado"));
    phone.key("back");
    // Touching "Yes" ends the app, which reaches the test as a runtime_error.
    EXPECT_THROW(phone.touch("Yes"), std::runtime_error) << "the app has ended";
}

// She can't sign in to take anything down herself.
TEST(Home, ShowsNothingOfWhoseAccountIsClosed) {
    World world;
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    ana.wait_for("Clases de pan con Celia");
    world.run("UPDATE Users SET STATUS='F' WHERE EMAIL='celia@demo.test'");
    // The account closed is Celia's, and with it the type "Comida" has nothing left to show.
    // Search and favourites must agree with that.
    ana.touch("Comida");
    ana.wait_for("There are no businesses of this kind near this address yet.");
    ana.touch("img_search");
    ana.type("textfield_search_item_or_store", "pan");
    ana.key("enter");
    ana.wait_for("No Results Found");
    ana.open_screen(screens::favourites);
    ana.wait_for("Not available right now");

    // An order Ana has already placed must stay visible to her, although the seller's account is
    // closed.
    ana.open_screen(screens::account);
    ana.scroll_to("Track Active Orders");
    ana.touch("Track Active Orders");
    ana.touch("Received");
    ana.wait_for("Pizza Margarita");
}

TEST(Home, ShowsTheListWhereItWasLeftToWhoStepsBack) {
    World world;
    // Joining the table twice with itself copies store 1 once for each pair of businesses, so
    // three businesses would give nine copies. The row number then makes names and IDs unique: row
    // 9 becomes "Branch 9" with ID 109.
    world.run(
        "CREATE TEMP TABLE More AS SELECT A.* FROM Businesses A, Businesses, Businesses WHERE A.ID=1;"
        "UPDATE More SET ID=100+rowid, BUSINESS_NAME='Branch '||rowid;"
        "INSERT INTO Businesses SELECT * FROM More; DROP TABLE More");
    Phone phone = guest(world);
    phone.wait_for("Horno Azul");
    phone.scroll_to("Branch 9");
    phone.touch("Branch 9");
    phone.wait_for("This business has not added any items yet.");
    phone.key("back");
    phone.wait_for("Branch 9");
    phone.go_to_background(true);
    // Renamed while the app is in the background, so the new name can only come from a list
    // fetched again. Seeing it without scrolling shows that the place was kept.
    world.run("UPDATE Businesses SET BUSINESS_NAME='Branch Nine' WHERE BUSINESS_NAME='Branch 9'");
    phone.pass(31 * 60);
    phone.go_to_background(false);
    phone.wait_for("Branch Nine");  // the list has come anew, and keeps its place
    // Touching "Home", unlike stepping back, leads to the top of the page.
    phone.touch("Home");
    phone.wait_for("Where are you going?");
}

TEST(Home, KeepsTheWayBackWhileAnAlertRuns) {
    World world;
    world.run("UPDATE Users SET PANIC_ACTIVE='T' WHERE EMAIL='ana@demo.test'");
    Phone phone(world);
    phone.sign_in("ana@demo.test");
    phone.touch("Horno Azul");
    phone.wait_for("Concha de vainilla");
    phone.picture("home_alert");
    phone.touch("img_left_arrow");
    phone.wait_for("Botica Prado");
    phone.touch("Your alert is running");
    phone.touch("Cancel");
    phone.touch("Your alert is running");
    // The first back ends the typing and the second closes the question for the code. Neither may
    // get through to the home screen and bring up its question about leaving.
    phone.key("back");
    EXPECT_TRUE(phone.sees("Type your SOS code")) << "only the typing has ended";
    phone.key("back");
    EXPECT_FALSE(phone.sees("Type your SOS code"));
    EXPECT_FALSE(phone.sees("Do you want to exit the application?"));
    EXPECT_TRUE(phone.sees("Your alert is running"));
    phone.touch("Horno Azul");
    phone.wait_for("Concha de vainilla");
    phone.touch("Home");
    phone.wait_for("Botica Prado");
}

// A guest may look around freely. It is the ride that needs an account, so the request to sign in
// comes there.
TEST(Home, AsksAGuestToSignInOnlyWhereAnAccountIsNeeded) {
    World world;
    Phone phone = guest(world);
    phone.touch("button_start_ride");
    phone.picture("home_sign_in");
    phone.touch("button__msgbox_1");
    phone.wait_for_screen(screens::sign_in);
}

TEST(Home, TellsWhatIsMissingAndGoesOnWhenTheNetworkIsBack) {
    World world;
    Phone phone(world);
    phone.wait_for_screen(screens::welcome);
    phone.cut_network(true);
    phone.touch("Continue as Guest");
    phone.wait_for("We can't reach our server right now.");
    phone.picture("home_offline");
    // Requests that name this column now fail while the others work. The stores must therefore
    // appear without the "Stores" type, instead of the whole page failing with it.
    world.run("ALTER TABLE Business_Types RENAME COLUMN POSITION TO PLACE");
    phone.cut_network(false);
    phone.touch("Try again");
    phone.wait_for("Horno Azul");
    EXPECT_FALSE(phone.sees("Stores"));
    world.run("ALTER TABLE Business_Types RENAME COLUMN PLACE TO POSITION");
    // No touch comes before this: once the column has its name back, the missing part must arrive
    // on its own.
    phone.wait_for("Stores");  // by itself

    phone.touch("Comida");
    phone.wait_for("Panadería y pizza");
    phone.key("back");

    // Withdraws the businesses while the network works, so an empty result must read differently
    // from an unreachable server.
    world.run("UPDATE Businesses SET APPROVED='F'");
    phone.touch("Comida");
    phone.wait_for("There are no businesses of this kind");
    phone.picture("home_empty");
}

TEST(Home, KeepsItsBarsAboveTheListThatOtherScreensBringForward) {
    World world;
    Phone phone = guest(world);
    phone.wait_for("Horno Azul");
    phone.open_screen("990p");
    phone.touch("fill cart");
    // Two ways by which other screens bring the home screen forward. After each, touches on
    // "Favorite", "Home" and "View cart" must reach the bars and not the list beneath them.
    for (const char* way : {"leave item", "new home"}) {
        phone.open_screen("990p");
        phone.touch(way);
        phone.wait_for("Horno Azul");
        phone.touch("Favorite");
        phone.wait_for_screen(screens::favourites);
        phone.touch("Home");
        phone.touch("View cart");
        EXPECT_EQ(phone.screen(), screens::cart) << way;
        phone.key("back");
    }
}

TEST(Home, LeavesTheListsOfOtherScreensTheirWhiteRows) {
    World world;
    Phone phone = guest(world);
    phone.wait_for("Horno Azul");
    phone.open_screen("990p");
    phone.touch("row colour");
    EXPECT_EQ(phone.text("label_answer"), "1");
}

TEST(Home, TellsTheCartWhichStoreWasChosen) {
    World world;
    Phone phone = guest(world);
    phone.touch("Horno Azul");
    phone.wait_for("Concha de vainilla");
    phone.open_screen("990p");
    phone.touch("chosen store");
    // The expected text is built from the table, so the test depends on no fixed ID.
    EXPECT_EQ(phone.text("label_answer"),
              world.value("SELECT ID||' '||BUSINESS_NAME FROM Businesses WHERE BUSINESS_NAME='Horno Azul'"));
}

TEST(Home, ShowsWhatIsOpenAndNearToWhoComesBackLater) {
    World world;
    Phone phone = guest(world);
    phone.wait_for("Open");
    phone.go_to_background(true);
    world.run("UPDATE Businesses SET CURRENT_STATE='F'");
    // Lets 31 minutes pass in the background while the stores close. On return the list must show
    // the new state without being asked.
    phone.pass(31 * 60);
    phone.go_to_background(false);
    phone.wait_until([&] { return phone.sees("Horno Azul") && !phone.sees("Open"); },
                     "the store to be closed");
    EXPECT_TRUE(phone.sees("430 m"));
    // Moving the phone is enough to work out the distances again: 430 m becomes 1.1 km.
    phone.stand_at(20.65, -87.07);
    phone.wait_for("1.1 km");
}

TEST(Home, TellsWhoIsOnItsPageThatAStoreHasOpened) {
    World world;
    world.run("UPDATE Businesses SET CURRENT_STATE='F'");
    Phone phone = guest(world);
    phone.wait_for("Horno Azul");
    phone.touch("Horno Azul");
    phone.wait_for("Closed");
    world.run("UPDATE Businesses SET CURRENT_STATE='T'");
    // She stays on the store's page and touches nothing, so the page itself has to notice the
    // change within these 80 seconds.
    phone.pass(80);
    EXPECT_TRUE(phone.sees("Open"));
    EXPECT_FALSE(phone.sees("Closed"));
    phone.key("back");
    phone.wait_for("Botica Prado");
    phone.pass(2);
    EXPECT_FALSE(phone.sees("Closed")) << "nor does the list where he comes from say so";
}

TEST(Home, CallsNoStoreOpenWhosePlanHasRunOut) {
    World world;
    Phone phone = guest(world);
    phone.wait_for("Horno Azul");
    phone.touch("Horno Azul");
    phone.wait_for("Concha de vainilla");
    EXPECT_TRUE(phone.sees("Open"));
    // The store's CURRENT_STATE is left alone: the plan by itself must take "Open" off the page,
    // and then the store off the list.
    world.run("UPDATE Businesses SET PLAN_ON='F' WHERE ID=1");
    phone.pass(70);
    phone.wait_for("This business is not available right now.");
    phone.picture("store_without_plan");
    EXPECT_FALSE(phone.sees("Open"));
    phone.key("back");
    phone.wait_until([&] { return !phone.sees("Horno Azul"); }, "the list without it");
}

TEST(Home, KeepsItsListOnTheWayThroughALostNetwork) {
    World world;
    Phone phone = guest(world);
    phone.wait_for("430 m");
    phone.cut_network(true);
    // She moves while nothing can be fetched. The old list with its old distance must stay until
    // the network is back, rather than give way to an error or an empty page.
    phone.stand_at(20.67, -87.083);
    phone.pass(60);
    EXPECT_TRUE(phone.sees("430 m"));
    phone.cut_network(false);
    phone.wait_for("2.7 km");
}

TEST(Home, KeepsTheNamesOfWhatAStoreSells) {
    World world;
    Phone phone(world);
    phone.sign_in("ana@demo.test");
    phone.touch("Horno Azul");
    phone.wait_for("Concha de vainilla");
    // The page's own refreshes fail during the two minutes below. Scrolling away and back then
    // makes the rows show again, and the names must still be there.
    phone.lose_requests("FROM Store_Items", 9);  // it looks for news by itself
    phone.pass(120);
    phone.scroll_to("Limonada");
    phone.scroll_to("Concha de vainilla");
    EXPECT_TRUE(phone.sees("Concha de vainilla"));
}

TEST(Home, ShowsTheCarsAroundWhoWalksOn) {
    World world;
    Phone phone = guest(world);
    phone.wait_for("430 m");
    // Picks a free car, whose ID is also part of the name of its picture on the map.
    const std::string car = world.value("SELECT MIN(ID) FROM Cars_Free");
    const auto sees_car = [&] { return phone.shows("img_rectangle_home_map_m_car_nearby_" + car); };
    world.run("UPDATE Vehicles SET CURRENT_LAT='20.6566', CURRENT_LON='-87.0830' WHERE ID=" + car);
    phone.wait_until([&] { return !sees_car(); }, "the car to be too far away");
    // Stands 0.001 degrees of latitude from the car, about 111 m, so it must now appear, although
    // the distance shown for the stores has not changed.
    phone.stand_at(20.6556, -87.0830);
    phone.wait_until(sees_car, "the car on the map");
    EXPECT_TRUE(phone.sees("430 m")) << "the stores are still near";
}

TEST(Home, BeginsAtItsTopAfterATrip) {
    World world;
    Phone phone = guest(world);
    phone.wait_for("Horno Azul");
    phone.touch("Horno Azul");
    phone.wait_for("Concha de vainilla");
    phone.open_screen("990p");
    phone.touch("leave trip");
    phone.wait_for("Botica Prado");
    // The store opened before the trip must not be left on the way back: the first back already
    // asks about leaving, as it does at the top.
    phone.key("back");
    EXPECT_TRUE(phone.sees("Do you want to exit the application?"));
}

TEST(Home, KnowsNothingOfAUserWhoHasSignedOff) {
    World world;
    world.run("UPDATE Users SET PANIC_ACTIVE='T' WHERE EMAIL='ana@demo.test'");
    Phone phone(world);
    phone.sign_in("ana@demo.test");
    EXPECT_TRUE(phone.sees("Your alert is running"));
    phone.open_screen("990p");
    // These buttons fill in what the app knows of the user, and "last user" writes it out as eight
    // fields parted by bars. After signing off the same eight must be empty or 0.
    phone.touch("balance");
    phone.touch("drive 1");
    phone.touch("last user");
    EXPECT_EQ(phone.text("label_answer"),
              "1|Ana Rivero|+52 984 100 0001|Zona Caribe|[[1][ANA RIVERO][4242][30][12][000][T][2.35 "
              "c0ffee00000000000000000000000001]]|SOS Inicio|2000|1");
    phone.touch("sign off");
    phone.open_screen("990p");
    phone.touch("last user");
    EXPECT_EQ(phone.text("label_answer"), "0||||||0|0");
    phone.open_screen(screens::welcome);
    phone.touch("Continue as Guest");
    phone.wait_for("Horno Azul");
    EXPECT_FALSE(phone.sees("Your alert is running"));
    // What the phone has stored must go as well, not just what it holds in memory.
    for (const char* key : {"$D_Pwd_Login", "$D_User_Login", "$D_resp_login.dat", "$D_Fav_Location1.txt"})
        EXPECT_EQ(phone.kept(key), "") << key;
    phone.touch("Ride");
    EXPECT_TRUE(phone.sees("Please sign in to request a ride or a delivery."));
    // Signing off clears the phone, not the alert: on the server it keeps running.
    EXPECT_EQ(world.value("SELECT PANIC_ACTIVE FROM Users WHERE EMAIL='ana@demo.test'"), "T");
}
