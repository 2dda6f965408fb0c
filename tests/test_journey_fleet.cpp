// What an owner sees of the vehicles that others drive for him.
#include <gtest/gtest.h>

#include "tests/phone.h"

using namespace tests;

// Follows vehicle 2 from the list to its details and the map, then changes its row and disturbs
// the traffic while the map stays open. Nothing is touched in that part, so what changes on the
// screen comes from the map's own repeated questions.
TEST(Fleet, ShowsItsVehiclesAndWhereTheyAre) {
    World world;
    Phone celia(world);
    celia.sign_in("celia@demo.test");
    celia.open_screen(screens::fleet);
    celia.pass(1);
    celia.picture("fleet");
    celia.touch("Cars and Drivers");
    celia.wait_for("Liebre 125 M1B-202");
    celia.pass(1);
    celia.picture("fleet_vehicles");
    celia.touch("Liebre 125 M1B-202");
    celia.wait_for_screen(screens::fleet_vehicle);
    celia.wait_for("bruno@demo.test");
    celia.picture("fleet_details");
    celia.scroll_to("Destination Address");
    celia.picture("fleet_trips");
    celia.touch("See Position on the Map");
    celia.wait_for_screen(screens::fleet_map);
    celia.pass(3);
    celia.picture("fleet_position");

    celia.cut_network(true);
    celia.wait_for("We can't reach our server right now.");
    celia.cut_network(false);
    celia.wait_for("Vehicle Online");
    world.run("UPDATE Vehicles SET CURRENT_STATE='F' WHERE ID=2");
    celia.wait_for("Vehicle Offline");

    // A lost answer holds up nothing, a slow one counts, and silence is told, with the age of what shows.
    const std::string question = "FROM Fleet WHERE ID";
    // One answer is lost, and the state changes two seconds later. Six more seconds must be enough
    // for a later question to bring it.
    celia.lose_answers(question);
    celia.pass(2);
    world.run("UPDATE Vehicles SET CURRENT_STATE='T' WHERE ID=2");
    celia.pass(6);
    EXPECT_TRUE(celia.sees("Vehicle Online"));
    world.run("UPDATE Vehicles SET CURRENT_STATE='F' WHERE ID=2");
    // The row already says "F", but the screen keeps "Vehicle Online" until the held answer is let
    // through.
    celia.hold_answers(question);
    celia.pass(6);
    EXPECT_TRUE(celia.sees("Vehicle Online"));
    celia.let_answers(question);
    celia.wait_for("Vehicle Offline");
    celia.hold_answers(question);
    celia.pass(90);
    EXPECT_TRUE(celia.sees("We can't reach our server right now."));
    EXPECT_TRUE(celia.sees("Last Position: "));
    celia.picture("fleet_silence");
    celia.let_answers(question);
    celia.wait_for("Vehicle Offline");
    // Latitude 0 with longitude 0 counts as no position told, not as a place on the map.
    world.run("UPDATE Vehicles SET CURRENT_LAT=0,CURRENT_LON=0 WHERE ID=2");
    celia.wait_for("This vehicle has not told its position yet.");
    celia.touch("img_back_to_fleet_car_details");
    celia.wait_for("bruno@demo.test");

    // A lost network isn't taken for "no fleet yet".
    celia.touch("img_back_to_fleet_m");
    // Fails the question behind "Cars Online". She must stay on the fleet screen with a way to
    // retry, and not land on the instructions that Ana gets in the next test.
    celia.lose_requests("FROM Fleet");
    celia.touch("Cars Online");
    celia.wait_for("Try again");
    EXPECT_EQ(celia.screen(), screens::fleet);
    celia.touch("Try again");
    celia.wait_for("There are no cars online at this moment");
}

// Ana has no fleet, so the same button leads her to the instructions.
TEST(Fleet, TellsHowToGetOne) {
    World world;
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    ana.open_screen(screens::fleet);
    ana.touch("Cars Online");
    ana.wait_for_screen(screens::about_fleets);
    ana.pass(1);
    ana.picture("fleet_instructions");
}
