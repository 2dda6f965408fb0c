// Uploads, coins and pictures in a network where others answer: a hotel's Wi-Fi, a proxy, a line that breaks.
// Once they are gone, the phone and its server have the same.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <iterator>
#include <map>

#include "server/pictures.h"
#include "tests/phone.h"

using namespace tests;
namespace fs = std::filesystem;

namespace {

// A file that is missing or cannot be opened gives an empty string, not an error, so a comparison
// with it tells only whether the bytes differ.
std::string content(const fs::path& file) {
    std::ifstream stream(file, std::ios::binary);
    return {std::istreambuf_iterator<char>(stream), {}};
}

// By their names, with all that they hold.
std::map<std::string, std::string> pictures_on(const Phone& phone) {
    // The names are taken relative to this folder, so that the pictures of two phones, each with a
    // folder of its own, can be compared.
    const fs::path folder = phone.folder() + "/temporary";
    std::map<std::string, std::string> found;
    for (const auto& entry : fs::recursive_directory_iterator(folder))
        if (entry.is_regular_file()) found[fs::relative(entry.path(), folder)] = content(entry.path());
    return found;
}

class Strangers : public testing::TestWithParam<NamedStranger> {
  protected:
    // By the time this body runs, both members below exist, and the demo pictures are drawn into
    // the folder of this test's own world.
    Strangers() { server::draw_demo_pictures(users_image); }

    // Only requests that contain the text meet the stranger, and only so many times. One who says
    // nothing would cost the phone its full patience at each request, so the phone gives up sooner
    // with him.
    void meet(Phone& phone, const std::string& text, int times = 1) {
        if (GetParam().stranger == Stranger::silence) phone.give_up_after(2);
        world.let_in(GetParam().stranger, text, times);
    }
    // The patience is set back for every stranger, also for those with whom it was not shortened.
    void part(Phone& phone) {
        world.throw_out_strangers();
        phone.give_up_after(30);
    }

    // It has to stand before users_image, which is built from its folder: members are initialised
    // in the order of their declaration.
    World world;
    const std::string users_image = world.folder() + "/users_image";
};
INSTANTIATE_TEST_SUITE_P(Every, Strangers, testing::ValuesIn(all_strangers),
                         [](const auto& row) { return std::string(row.param.name); });

}  // namespace

TEST_P(Strangers, KeepNoPhotoFromTheServer) {
    const std::string photo = "img__auto_form_Store_Items_ITEM_SMALL",
                      on_server = users_image + "/Store_Item_icon__3.jpg";
    Phone celia(world);
    celia.sign_in("celia@demo.test");
    celia.open_screen(screens::business);
    celia.scroll_to("My Store Items");
    celia.touch("My Store Items");
    celia.wait_for("Horno Azul");
    celia.touch("Horno Azul");
    celia.wait_for("Baguette");
    celia.touch("Baguette");
    celia.wait_for_screen(screens::item_form);
    celia.wait_until([&] { return celia.can_use("textfield__auto_form_Store_Items_TITLE"); }, "the form");
    celia.scroll_to(photo);
    // Taken before the photo is chosen, as its replacement is recognised only by differing from
    // this.
    const std::string old = content(on_server);
    meet(celia, "Upload_dedazozeve");
    celia.touch(photo);
    celia.touch("Done");
    // This condition also acts: at each look it touches "Try again" if that is offered, so a
    // failed upload is repeated until the file on the server has changed.
    const auto arrives = [&] {
        if (celia.sees("Try again")) celia.touch("Try again");
        return content(on_server) != old;
    };
    celia.wait_until(arrives, "the photo on the server");
    part(celia);
    celia.pass(10);
    // The bytes are compared inside EXPECT_TRUE, so that a failure doesn't print two whole
    // pictures.
    EXPECT_TRUE(celia.kept("$T_Store_Item_icon__3.jpg") == content(on_server));
}

TEST_P(Strangers, KeepNoRecordingOfAnAlertFromTheServer) {
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    ana.open_screen("990p");
    // Four uploads are met this time. They have to be made up for after the stranger has gone,
    // which is what the second, longer wait is for.
    meet(ana, "SOS_AUDIO", 4);
    ana.touch("sos");
    ana.touch("Yes");
    ana.pass(100);
    part(ana);
    ana.pass(200);
    std::map<std::string, int> arrived;
    // Counted by extension. An extension that is not there at all reads as 0 below, as the map
    // creates its entry when asked.
    for (const auto& file : fs::directory_iterator(users_image))
        if (file.path().filename().string().starts_with("SOS_AUDIO_")) ++arrived[file.path().extension()];
    EXPECT_EQ(arrived[".wav2"], 6);
    EXPECT_EQ(arrived[".wav"], 6) << "which players can play";
    // What has arrived must also be gone from the phone, or it would be kept there, or sent,
    // again.
    for (const auto& file : fs::directory_iterator(ana.folder() + "/documents"))
        EXPECT_FALSE(file.path().filename().string().starts_with("SOS_AUDIO_")) << file.path();
}

TEST_P(Strangers, TakeNoCoins) {
    world.run("UPDATE Users SET COINS=1000000 WHERE ID=1");
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    // The first stranger answers in place of the balance, and the screen must still come to show
    // the true one.
    meet(ana, "Get_Coins_Balance");
    ana.open_screen(screens::slot_machine);
    ana.wait_for("1,000,000");
    meet(ana, "update_user_coins", 2);
    ana.touch("Spin");
    ana.pass(4);
    std::string shown = ana.text("label_current_coins3");
    // Without this the comparison with the server would also pass if the spin had never counted,
    // with 1000000 on both sides.
    EXPECT_NE(shown, "1,000,000");
    std::erase(shown, ',');
    part(ana);
    ana.pass(20);
    EXPECT_EQ(world.value("SELECT COINS FROM Users WHERE ID=1"), shown);
    // Leaving and opening the screen again has the label filled anew, so a stale or foreign
    // balance would show now.
    ana.open_screen(screens::games);
    ana.pass(2);
    ana.open_screen(screens::slot_machine);
    ana.pass(2);
    std::string later = ana.text("label_current_coins3");
    std::erase(later, ',');
    EXPECT_EQ(later, shown);
}

// Of stores and of the map, as on a phone that has met nobody.
TEST_P(Strangers, LeaveNoHalfPictures) {
    const auto look_around = [](Phone& phone) {
        phone.open_screen(screens::account);
        phone.open_screen("990p");
        phone.touch("new home");
        phone.pass(2);
        phone.touch("Ride");
        phone.wait_for_screen(screens::where_to);
        phone.pass(10);
    };
    Phone eva(world);
    // Both phones sign in as the same user and take the same way through the app, so they should
    // end with the same pictures.
    eva.sign_in("ana@demo.test");
    look_around(eva);
    const auto whole = pictures_on(eva);
    // With few or no pictures to compare, the loop at the end would prove nothing.
    ASSERT_GT(whole.size(), 10u);

    Phone ana(world);
    ana.wait_for_screen(screens::welcome);  // the first stranger interrupts the server for a moment
    meet(ana, "/users_image/", 5);
    meet(ana, "/Maps/", 5);
    ana.sign_in("ana@demo.test");
    look_around(ana);
    part(ana);
    ana.pass(70);
    // The second round gives the phone the occasion to fetch what the strangers had spoilt in the
    // first.
    look_around(ana);
    const auto kept = pictures_on(ana);
    // Each picture of the undisturbed phone must be there with the same bytes. Additional files on
    // the other phone are not looked at.
    for (const auto& [name, picture] : whole) {
        const auto found = kept.find(name);
        EXPECT_TRUE(found != kept.end() && found->second == picture) << name;
    }
}
