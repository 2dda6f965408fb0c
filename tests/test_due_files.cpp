/*
 * Checks that files given to send_file_until_there are offered until the server really holds them.
 * The server first plays a sign-in portal that answers everything with its own page, then a
 * working one; with the clock held, the next try comes when the test advances it. Later a file is
 * replaced while its upload is still under way.
 */
#include "app/platform/due_files.h"

#include <gtest/gtest.h>

#include <atomic>
#include <filesystem>
#include <map>

#include "app/values/of_user.h"
#include "app/values/storage.h"
#include "engine/clock.h"
#include "engine/http.h"
#include "tests/small_server.h"

using namespace app;

TEST(DueFiles, GoOutUntilTheServerHasThem) {
    std::string folder = (std::filesystem::temp_directory_path() / "due_files_XXXXXX").string();
    // mkdtemp writes the chosen name over the X's in the string itself, so folder names the real
    // folder from here on.
    ASSERT_TRUE(mkdtemp(folder.data()));
    _Set_Device_Folders({folder + "/documents", folder + "/temporary", ""});
    _ASP_Set_DB_Pwd("DodeRoz", "secret");
    SmallServer server;
    std::map<std::string, std::string> on_server;
    std::atomic<int> uploads = 0;
    std::atomic<bool> is_portal = true;  // of a hotel, which answers everything with its sign-in page
    std::string converted, arrived;
    const std::string portal = "<html>Welcome</html>";
    server.routes.Put(".*", [&](const httplib::Request& request, httplib::Response& response) {
        ++uploads;
        server.wait(request.body);
        if (is_portal) return response.set_content(portal, "text/html");
        on_server[request.get_header_value("filename")] = request.body;
    });
    server.routes.Get("/users_image/(.*)", [&](const httplib::Request& request, httplib::Response& response) {
        response.set_content(is_portal ? portal : on_server[request.matches[1]], "a/b");
    });
    server.routes.Get("/Execute_Audio_Converter.asp", [&](const httplib::Request& request, auto& response) {
        if (!is_portal) converted += request.get_param_value("Param1");
        response.set_content(is_portal ? portal : "OK", "text/plain");
    });
    server.open();
    engine::clock_hold();
    on_file_arrival([&](const std::string& name) { arrived += name + " "; });
    const auto send = [](const std::string& name, const std::string& content) {
        _Save_To_Disk("$D_" + name, content);
        send_file_until_there("$D_" + name);
    };
    const auto settle = [] { EXPECT_TRUE(pump_until([] { return engine::http_pending() == 0; })); };
    const std::string photo = "Profile__7.jpg", recording = "SOS_7_1.wav2";

    send(photo, "his photo");
    settle();
    send(recording, "help");
    settle();
    forget_user();
    EXPECT_FALSE(due_file(photo).empty() || due_file(recording).empty()) << "they outlive a sign-off";
    // The portal answered both uploads, yet neither counts as arrived: an answer alone is no proof
    // that the file is there.
    EXPECT_EQ(arrived, "");

    is_portal = false;
    engine::clock_advance(60000);
    settle();
    EXPECT_EQ(arrived, recording + " " + photo + " ") << "the newest first";
    EXPECT_EQ(on_server[recording] + ", " + on_server[photo], "help, his photo");
    // The photo is not converted, and the dot in the recording's name travels as a star.
    EXPECT_EQ(converted, "SOS_7_1*wav2");
    EXPECT_EQ(_Dir("$D_", "."), "");

    uploads = 0;
    // Set before the upload starts, so that the first version is still on its way when the second
    // is saved under the same name. The newer content has to win on the server.
    server.hold("first");
    send(photo, "first choice");
    EXPECT_TRUE(pump_until([&] { return uploads == 1; }));
    send(photo, "second choice");
    server.hold("");
    settle();
    EXPECT_EQ(on_server[photo], "second choice");
    EXPECT_EQ(due_file(photo), "");
    EXPECT_EQ(_Read_From_Disk("$T_" + photo), "second choice") << "what the phone shows";
    std::filesystem::remove_all(folder);
}
