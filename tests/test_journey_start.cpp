/*
 * Checks what happens between opening the app and its first usable screen, and what a start leaves
 * in the phone's folder. The position decides which settings hold, so several tests move the phone
 * or take its position away and read the area from a label. Time passes only in steps given by the
 * test, which allows waits to be checked to a fraction of a second. Other tests prepare the folder
 * by hand, or reuse it for a second Phone, to stand for an earlier run.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "tests/phone.h"

using namespace tests;

// The status line of the welcome screen tells where the position comes from and which settings hold.
constexpr const char* status = "label_current_gps_situation3";

TEST(Start, TakesTheSettingsOfTheAreaItIsIn) {
    World world;
    // The third place lies in neither of the two named areas and so gets the settings for all.
    const struct {
        const char *place, *area;
    } places[] = {
        {"20.6476,-87.0830", "[Zona Caribe]"}, {"20.40,-87.30", "[Costa Sur]"}, {"19.0,-90.0", "[All]"}};
    for (const auto& [place, area] : places) {
        Phone phone(world, {.location = place});
        phone.wait_for_screen(screens::welcome);
        phone.pass(1.2);
        EXPECT_NE(phone.text(status).find(area), std::string::npos) << phone.text(status);
        EXPECT_NE(phone.text(status).find("Real GPS"), std::string::npos);
    }
}

TEST(Start, StandsAtTheMapCentreUntilTheFirstRealPosition) {
    World world;
    std::string folder;
    {
        Phone phone(world, {.location = "none"});
        EXPECT_EQ(phone.screen(), screens::start_up);
        phone.stand_at(0, 0);  // what some receivers report before they know better
        phone.pass(1.1);       // the first run waits a second, later ones three
        phone.wait_for_screen(screens::welcome);
        phone.lose_position();
        phone.pass(1.2);
        // The report of 0, 0 must have been dropped: the phone still stands at the centre and
        // calls its position virtual.
        EXPECT_NE(phone.text(status).find("Virtual GPS 20.647554 , -87.082966"), std::string::npos)
            << phone.text(status);
        EXPECT_NE(phone.text(status).find("[Zona Caribe]"), std::string::npos) << phone.text(status);
        phone.stand_at(20.40, -87.30);
        phone.pass(1.2);
        EXPECT_NE(phone.text(status).find("Real GPS 20.4 , -87.3"), std::string::npos) << phone.text(status);
        EXPECT_NE(phone.text(status).find("[Costa Sur]"), std::string::npos) << phone.text(status);
        EXPECT_NE(phone.kept("$D_Current_Location.txt").find("20.4"), std::string::npos);
        phone.lose_position();
        phone.pass(1.2);
        // Once there was a real position, losing it keeps the last one, marked as a failure,
        // instead of going back to the centre.
        EXPECT_NE(phone.text(status).find("GPS Failure 20.4 , -87.3"), std::string::npos)
            << phone.text(status);
        folder = phone.folder();
    }
    Phone later(world, {.location = "none", .folder = folder});
    // 2.5 seconds are still within the three that a later run waits; the 0.6 below make 3.1 and
    // end the wait.
    later.pass(2.5);
    EXPECT_EQ(later.screen(), screens::start_up);
    later.pass(0.6);
    EXPECT_NE(later.screen(), screens::start_up);
}

TEST(Start, TellsEachMissingStepAndGoesOnFromThere) {
    World world;
    // Leaves no settings that fit, which shows only after the server is back. The start thus meets
    // two different obstacles in turn.
    world.run("UPDATE Settings SET AVAILABLE_AREA='[nowhere]'");
    world.stop();
    Phone phone(world);
    phone.picture("start_offline");
    EXPECT_TRUE(phone.sees("Network Error - Loading Map Areas"));
    phone.touch("Try again");
    EXPECT_TRUE(phone.sees("Network Error - Loading Map Areas"));
    world.go_on();
    phone.touch("Try again");
    EXPECT_TRUE(phone.sees("The settings of the app are not available."));
    // One fitting row is enough, and the retry goes on from the settings without a new start.
    world.run("UPDATE Settings SET AVAILABLE_AREA='' WHERE ID=1");
    phone.touch("Retry Loading App Settings");
    phone.wait_for_screen(screens::welcome);
}

// In a tunnel between two areas nobody needs a message over his trip: those that the phone has go on.
TEST(Start, IsAllThatWaitsForSettings) {
    World world;
    Phone phone(world, {.location = "none"});  // it begins at the centre of the map
    phone.sign_in("ana@demo.test");
    // Crosses into the other area without a network and spends 30 seconds on each of two tabs. No
    // message may appear meanwhile, and the new area must show once the network is back.
    const auto comes_to = [&](double lat, double lon, const std::string& area) {
        phone.cut_network(true);
        phone.stand_at(lat, lon);
        for (const char* tab : {"Profile", "Business"}) {
            phone.touch(tab);
            phone.pass(30);
            EXPECT_FALSE(phone.sees("Network Error")) << tab;
        }
        phone.cut_network(false);
        phone.wait_until(
            [&] { return phone.text("label_App_Settings_Zone").find(area) != std::string::npos; }, area);
    };
    comes_to(20.40, -87.30, "Costa Sur");
    comes_to(20.6476, -87.0830, "Zona Caribe");
}

// By car nobody jumps from one area to the next.
TEST(Start, FollowsItsUserOverEveryBorder) {
    World world;
    Phone phone(world, {.location = "none"});
    phone.sign_in("ana@demo.test");
    phone.stand_at(20.56, -87.19);
    phone.pass(5);
    // Must agree with the position set above, as the first drive starts from here.
    double lat = 20.56, lon = -87.19;
    const auto drives_to = [&](double to_lat, double to_lon, const std::string& area) {
        constexpr int steps = 40;  // of 200 metres
        // Worked out before the loop, which moves lat and lon. From 20.56 to 20.49 is about 7.8
        // km, with 0.02 degrees of longitude about 8 km, and a fortieth of that is 200 metres.
        const double north = (to_lat - lat) / steps, east = (to_lon - lon) / steps;
        for (int step = 0; step < steps; ++step)
            phone.hear_position({.latitude = lat += north, .longitude = lon += east});
        phone.pass(2);
        EXPECT_NE(phone.text("label_App_Settings_Zone").find(area), std::string::npos) << area;
    };
    drives_to(20.49, -87.21, "Costa Sur");
    drives_to(20.56, -87.19, "Zona Caribe");
}

TEST(Start, ClearsTheTemporaryFilesAtEverySixteenthStart) {
    World world;
    std::string folder;
    {
        Phone phone(world);
        EXPECT_EQ(phone.kept("$D_Conteo_Temp_Files"), "1");
        folder = phone.folder();
    }
    // Prepares a folder with the given count and two temporary files, one of them dated back by
    // two days, and starts a phone on it. Only the age tells the two files apart.
    const auto start_with = [&](const std::string& count) {
        phone_file(folder, "documents/Conteo_Temp_Files", count);
        phone_file(folder, "temporary/old.jpg", "old");
        phone_file(folder, "temporary/of_today.txt", "still to be sent");
        const std::filesystem::path old = folder + "/temporary/old.jpg";
        std::filesystem::last_write_time(old, std::filesystem::last_write_time(old) - std::chrono::days(2));
        return Phone(world, {.folder = folder});
    };
    {
        // 14 becomes 15 and nothing is cleared yet, not even the old file.
        Phone phone = start_with("14");
        EXPECT_EQ(phone.kept("$D_Conteo_Temp_Files"), "15");
        EXPECT_EQ(phone.kept("$T_old.jpg"), "old");
    }
    Phone phone = start_with("15");
    // At 15 the next start is the sixteenth: the count returns to 0 and the old file goes, while
    // the fresh one stays because it may still be needed.
    EXPECT_EQ(phone.kept("$D_Conteo_Temp_Files"), "0");
    EXPECT_EQ(phone.kept("$T_old.jpg"), "");
    EXPECT_EQ(phone.kept("$T_of_today.txt"), "still to be sent");
}

TEST(Start, KeepsItsFilesFromTheOtherUsersOfTheMachine) {
    World world;
    const std::filesystem::path folder = world.folder() + "/phone";
    std::filesystem::create_directories(folder);
    // The folder exists already and others may read it, so the start has to narrow the rights of a
    // folder that it did not create.
    std::filesystem::permissions(folder, std::filesystem::perms(0755));
    Phone phone(world, {.folder = folder});
    phone.wait_for_screen(screens::welcome);
    EXPECT_EQ(std::filesystem::status(folder).permissions(), std::filesystem::perms::owner_all);
}

TEST(Start, ShowsTheAppAndItsMapsWhereNothingCanBeKept) {
    World world;
    // No folder can be made below /dev/null, which is not a directory, so every attempt to keep
    // something fails.
    Phone phone(world, {.folder = "/dev/null/phone"});
    phone.wait_for_screen(screens::welcome);
    phone.touch("Continue as Guest");
    phone.wait_for_screen(screens::home);
    phone.pass(10);
    phone.picture("start_without_room");
}

TEST(Start, TheBackKeyNeverLeavesTheAppByItself) {
    World world;
    Phone phone(world);
    phone.wait_for_screen(screens::welcome);
    phone.key("back");
    EXPECT_EQ(phone.screen(), screens::welcome);
    phone.touch("Login");
    phone.key("back");  // ends the typing
    // With the typing ended, the left key leads from the form back to the welcome screen.
    phone.key("left");
    EXPECT_EQ(phone.screen(), screens::welcome);
}

TEST(Start, TellsOnceAfterAnUpdateWhatItBrings) {
    World world;
    const std::string folder = world.folder() + "/phone", news = "Your transactions are easier to read now.";
    // Each call is a whole run on the same folder, with the phone gone at its end, and returns
    // whether the news was visible on the home screen.
    const auto start = [&] {
        Phone phone(world, {.folder = folder});
        phone.wait_for_screen(screens::welcome);
        phone.touch("Continue as Guest");
        phone.wait_for_screen(screens::home);
        phone.pass(1);
        return phone.sees(news);
    };
    EXPECT_FALSE(start()) << "just installed";
    // Makes the folder look as if release 63 had run last. The start after it must record its own
    // release, or the third one would tell the news again.
    phone_file(folder, "documents/Release", "63");
    EXPECT_TRUE(start());
    EXPECT_FALSE(start());
}
