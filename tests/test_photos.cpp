/*
 * Plays a user who picks a photo from the library, frames it with real touches and has it
 * uploaded, and checks the files that result. The fixture draws a two-coloured picture on the
 * stage, saves it as the only photo of a temporary library and names that library in PHONE_PHOTOS.
 * Picking writes a copy to the documents folder, framing cuts it into the temporary folder and
 * sends it to a server run by the test. The other tests give up halfway or go without a library.
 */
#include "app/platform/photos.h"

#include <httplib.h>

#include <atomic>
#include <thread>

#include "app/display/properties.h"
#include "app/platform/query.h"
#include "app/values/globals.h"
#include "app/values/storage.h"
#include "build_paths.h"
#include "engine/make.h"
#include "engine/photos.h"
#include "engine/window.h"
#include "tests/devices.h"

namespace {

using namespace app;

// Goes through one point halfway, so a view sees movement before the finger arrives. With equal
// points it is a tap.
void drag(engine::Point from, engine::Point to) {
    using Phase = engine::Touch::Phase;
    engine::touch_screen(Phase::began, from.x, from.y);
    engine::touch_screen(Phase::moved, (from.x + to.x) / 2, (from.y + to.y) / 2);
    engine::touch_screen(Phase::moved, to.x, to.y);
    engine::touch_screen(Phase::ended, to.x, to.y);
}

// ASSERT_TRUE leaves only this function: if the object is hidden, no touch is sent, the failure is
// noted and the calling test goes on.
void tap(const std::string& name) {
    const Object object = _objItem(name);
    ASSERT_TRUE(object.is_visible()) << name;
    drag(object.place_on_screen(), object.place_on_screen());
}

// Half red, half blue: where a cut was made shows in its colours.
class Photos : public Devices {
  protected:
    void SetUp() override {
        Devices::SetUp();
        _Set_Device_Folders({folder / "documents", folder / "temporary", RESOURCES_FOLDER});
        fs::create_directories(folder / "library");
        // Two shapes, each 240 wide, at x 0 and 240 fill the 480 by 1040 that the picked photo is
        // later expected to measure.
        const auto half = [](double x, engine::Color color) {
            return engine::make_shape({engine::stage(), x, 0, 240, 1040, 0, 0}, {.fill = color});
        };
        engine::Object red = half(0, {1, 0, 0, 1}), blue = half(240, {0, 0, 1, 1});
        ASSERT_TRUE(engine::save_picture(folder / "library/photo.png"));
        // Both shapes must leave the stage again, or they would stay there among the views under
        // test.
        red.remove();
        blue.remove();
        setenv("PHONE_PHOTOS", (folder / "library").c_str(), 1);
    }
    void TearDown() override {
        // The environment belongs to the whole process, so later tests would otherwise find a
        // library that has been deleted.
        unsetenv("PHONE_PHOTOS");
        Devices::TearDown();
    }
    void look(const std::string& name) {
        engine::pump(300);
        if (const char* pictures = getenv("PHONE_PICTURES"))
            engine::save_picture(pictures + ("/" + name + ".png"));
    }
};

TEST_F(Photos, AreChosenFramedAndSentToTheServer) {
    httplib::Server server;
    std::string sent;
    std::atomic<bool> has_come = false;
    server.Put(".*", [&](const auto& request, auto&) {
        sent = request.get_header_value("filename");
        // Set after sent, because the server runs in a thread of its own: the test waits for this
        // flag before it reads the string.
        has_come = true;
    });
    server.set_keep_alive_max_count(1);
    const int port = server.bind_to_any_port("127.0.0.1");
    std::thread thread([&] { server.listen_after_bind(); });
    _Server_URL = "http://127.0.0.1:" + std::to_string(port);

    bool chosen = false;
    pick_photo("$D_picked.jpg", [&](bool completed) { chosen = completed; });
    look("photo_library");
    tap("img__photo_1");
    EXPECT_TRUE(chosen);
    EXPECT_EQ(_Get_Image_Size("$D_picked.jpg"), std::pair(480.0, 1040.0));

    bool done = false;
    _Resize_Picture_Tool("Vehicle_Frontal", "", 480, 302, "users_image", "$D_picked.jpg",
                         "$T_vehicle_1__57.jpg", "", [&] { done = true; });
    look("photo_frame");
    // Zoomed in and dragged to the right, only the red half is in the frame.
    const engine::Point slider = _objItem("slider__photo_zoom").place_on_screen();
    drag({slider.x, slider.y}, {slider.x + 200, slider.y});
    // Each drag covers 400, so two are needed to pull the enlarged picture far enough for its left
    // edge to matter.
    drag({60, 400}, {460, 400});
    drag({60, 400}, {460, 400});
    look("photo_frame_dragged");
    tap("button__use_photo");
    // The tool is done as soon as the button is tapped; the upload goes on and is waited for
    // separately.
    EXPECT_TRUE(done);
    EXPECT_EQ(_Get_Image_Size("$T_vehicle_1__57.jpg"), std::pair(480.0, 302.0));
    EXPECT_TRUE(wait_until([&] { return has_come.load(); }));
    EXPECT_EQ(sent, "vehicle_1__57.jpg");
    const engine::Size whole{480, 302};
    // The 100 by 100 corner lies wholly within the red half, which ends at x 240. Enlarged to 480
    // by 302 it is plain red, so the framed file must equal it byte for byte; a trace of blue
    // would show.
    ASSERT_TRUE(
        engine::cut_picture(folder / "library/photo.png", {0, 0, 100, 100}, whole, folder / "red.jpg"));
    EXPECT_EQ(_Read_From_Disk("$T_vehicle_1__57.jpg"), read_file(folder / "red.jpg"));
    server.stop();
    thread.join();
}

TEST_F(Photos, GivingUpChangesNothing) {
    int given_up = 0;
    pick_photo("$D_picked.jpg", [&](bool completed) { given_up += !completed; });
    tap("button__cancel_photo");
    EXPECT_EQ(given_up, 1);
    EXPECT_FALSE(_Exists("$D_picked.jpg"));

    fs::copy_file(folder / "library/photo.png", folder / "documents/photo.jpg");
    const auto frame = [&](const std::string& source) {
        _Resize_Picture_Tool(
            "Photo", "", 300, 300, "", source, "$T_cut.jpg", "", [] { FAIL(); }, [&] { ++given_up; });
    };
    frame("$D_photo.jpg");
    // Leaving counts as giving up and tells whether there was a view to leave, hence false the
    // second time, with no further call.
    EXPECT_TRUE(leave_photo_view());
    EXPECT_EQ(given_up, 2);
    EXPECT_FALSE(leave_photo_view());
    // A source that doesn't exist gives up at once, without a tap.
    frame("$D_missing.jpg");
    EXPECT_EQ(given_up, 3);
    EXPECT_FALSE(_Exists("$T_cut.jpg"));
}

TEST_F(Photos, TheSimulatorGivesTheAppsIcon) {
    unsetenv("PHONE_PHOTOS");
    _Simulator_Version = true;
    bool completed = false;
    pick_photo("$D_picked.jpg", [&](bool is_there) { completed = is_there; });
    EXPECT_TRUE(completed);
    const auto [width, height] = _Get_Image_Size("$D_picked.jpg");
    ASSERT_GT(width, 0);
    // Its pixels are finer than points: what lies beside it is white all the same.
    const engine::Size size{50, 50};
    const std::string icon = disk_path("$D_picked.jpg");
    // The first cut begins right at the icon's edge, the second nine widths away, where surely
    // nothing is drawn. Were the size taken in the wrong unit, the first would still contain part
    // of the icon and the files would differ.
    ASSERT_TRUE(engine::cut_picture(icon, {width, 0, width, height}, size, folder / "beside.jpg"));
    ASSERT_TRUE(engine::cut_picture(icon, {9 * width, 0, width, height}, size, folder / "white.jpg"));
    EXPECT_EQ(read_file(folder / "beside.jpg"), read_file(folder / "white.jpg"));
}

}  // namespace
