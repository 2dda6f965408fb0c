/*
 * Draws the pictures of a demo platform into a folder under the temporary directory and reads the
 * files back. The ids in the database lead to the names that must be there. Apart from the
 * finished files, the tests look at text drawn by many threads at once and at a first drawing that
 * broke off halfway.
 */
#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <thread>
#include <vector>

#include "server/canvas.h"
#include "server/database.h"
#include "server/disk.h"
#include "server/pictures.h"
#include "server/schema.h"

namespace fs = std::filesystem;

TEST(Pictures, EveryDemoRecordHasItsOwn) {
    const fs::path folder = fs::temp_directory_path() / ("pictures-" + std::to_string(getpid()));
    fs::create_directories(folder);
    server::open_platform(folder / "platform.db", true);
    server::write_file(folder / "Profile__1.jpg", "Ana's own photo");
    server::draw_demo_pictures(folder);

    // A query for ids, and the picture that each id needs, with # for the id: vehicle 7 must have
    // vehicle_1__7.jpg, license_back__7.jpg and insurance__7.jpg. User 1 is left out, because the
    // 15 bytes written above must stay and are too few for the size check.
    const std::pair<const char*, const char*> kinds[] = {
        {"SELECT ID FROM Users WHERE ID>1", "Profile__#.jpg"},
        {"SELECT ID FROM Vehicle_Types", "icon_vehicle_type__#.png"},
        {"SELECT ID FROM Vehicles", "vehicle_1__#.jpg"},
        {"SELECT ID FROM Vehicles", "license_back__#.jpg"},
        {"SELECT ID FROM Vehicles", "insurance__#.jpg"},
        {"SELECT ID FROM Businesses", "business_icon__#.jpg"},
        {"SELECT ID FROM Businesses WHERE ONLY_ADVERTISEMENT='F'", "business_main_banner__#.jpg"},
        {"SELECT ID FROM Businesses WHERE ONLY_ADVERTISEMENT='T'", "business_advertisement__#.jpg"},
        {"SELECT ID FROM Store_Items", "Store_Item_1__#.jpg"},
        {"SELECT ID FROM Store_Items", "Store_Item_icon__#.jpg"},
        {"SELECT ID FROM Raffles WHERE EVENT_TYPE=0", "Sorteo_Foto__#.jpg"},
        {"SELECT ID FROM Raffles WHERE EVENT_TYPE>0", "Evento_Foto__#.jpg"},
        {"SELECT ID FROM Ad_Campaigns", "Ad_Campaign__#.jpg"},
    };
    for (const auto& [records, form] : kinds) {
        const server::Rows rows = server::Database::local().run(records);
        EXPECT_FALSE(rows.empty()) << records;
        for (const auto& row : rows.rows) {
            std::string name = form;
            name.replace(name.find('#'), 1, row[0]);
            const std::string picture = server::read_file(folder / name).value_or("");
            EXPECT_GE(picture.size(), 500u) << name;  // the app takes less for an error
            EXPECT_EQ(picture.substr(0, 3), name.ends_with("png") ? "\x89PN" : "\xFF\xD8\xFF") << name;
        }
    }
    EXPECT_EQ(server::read_file(folder / "Profile__1.jpg"), "Ana's own photo");
    fs::remove_all(folder);
}

// The library shares its fonts among all threads, and would end the server.
TEST(Pictures, TakeTheirTextsInManyThreadsAtOnce) {
    std::vector<std::thread> threads;
    for (int i = 0; i < 8; ++i)
        threads.emplace_back([] {
            for (int n = 0; n < 3000; ++n) {
                server::Canvas canvas(40, 20);
                // The sizes go from 8 to 37.9 in 300 steps, and every thread begins at 8, so they
                // want the same sizes at nearly the same time. Nothing is compared: the process
                // has to survive.
                canvas.text(1, 10, "Ab", 8 + n % 300 * 0.1, server::Weight::bold, server::Color(0));
            }
        });
    for (std::thread& thread : threads) thread.join();
}

TEST(Pictures, AreAllThereThoughTheFirstStartWasCutOff) {
    const fs::path folder = fs::temp_directory_path() / ("first-pictures-" + std::to_string(getpid()));
    const fs::path pictures = folder / "users_image";
    fs::create_directories(pictures);
    server::open_platform(folder / "platform.db", true);
    const auto run = [](const char* sql) { server::Database::local().run(sql); };
    // Without this table the drawing fails on its way, like a start that is cut off. The table
    // gets its name back before the next try.
    run("ALTER TABLE Ad_Campaigns RENAME TO Away");
    EXPECT_THROW(server::draw_first_pictures(pictures), server::Database::Failure);
    run("ALTER TABLE Away RENAME TO Ad_Campaigns");
    const fs::path half = "Profile__2.jpg.4711.0";  // as write_file() leaves it when it is killed
    server::write_file(folder / "users_image.unfinished" / half, "half");

    server::draw_first_pictures(pictures);
    EXPECT_FALSE(fs::exists(pictures / half));
    EXPECT_TRUE(fs::exists(pictures / "Profile__1.jpg"));
    EXPECT_TRUE(fs::exists(pictures / "Ad_Campaign__1.jpg"));

    // Once the first drawing is complete, a further call must add nothing, or a picture that was
    // taken away would come back.
    fs::remove(pictures / "Profile__2.jpg");
    server::draw_first_pictures(pictures);
    EXPECT_FALSE(fs::exists(pictures / "Profile__2.jpg")) << "drawn for somebody who has no picture";
    fs::remove_all(folder);
}
