/*
 * Drives the app's controls on an offscreen window through simulated touches, then reads their
 * values back by name. The suite starts the engine once, and each test begins on a freshly entered
 * screen 900. Time moves either by pumping the engine or, for the falling coins, by a held clock
 * that the test advances itself. Pictures of the results are saved on request.
 */
#include "app/display/controls.h"

#include <gtest/gtest.h>

#include <cstdlib>

#include "app/display/look.h"
#include "app/display/properties.h"
#include "app/display/screens.h"
#include "app/display/style.h"
#include "app/values/json.h"
#include "app/values/storage.h"
#include "build_paths.h"
#include "engine/clock.h"
#include "engine/controls.h"
#include "engine/window.h"

using namespace app;

namespace {

// Began and ended fall on the same point, so the engine sees a tap and not a drag. The offsets
// reach a part of a control away from its own place, such as a neighbouring row of a picker.
void tap(const Target& target, double right = 0, double down = 0) {
    const Point at = target.first().place_on_screen();
    engine::touch_screen(Touch::Phase::began, at.x + right, at.y + down);
    engine::touch_screen(Touch::Phase::ended, at.x + right, at.y + down);
}

class Controls : public testing::Test {
  protected:
    static void SetUpTestSuite() {
        // The last argument 0 keeps a platform that is already set in the environment, so the
        // tests can also be watched in a real window.
        setenv("QT_QPA_PLATFORM", "offscreen", 0);
        engine::start({.title = "Test"});
        _Set_Device_Folders({testing::TempDir(), testing::TempDir(), RESOURCES_FOLDER});
    }
    void SetUp() override {
        // Static, so the screen is made once and outlives the single tests. Removing its scene
        // before going there keeps controls of an earlier test from answering to the same names.
        static const Screen screen{{.number = 900}};
        remove_scene("900p");
        _Goto("900p");
        engine::pump(50);
    }
    // Does nothing unless PHONE_PICTURES names a folder; then a picture that can't be saved fails
    // the test.
    void keep_picture_of(const std::string& name) {
        const char* folder = std::getenv("PHONE_PICTURES");
        if (!folder) return;
        EXPECT_TRUE(engine::save_picture(std::string(folder) + "/" + name + ".png"));
    }
};

TEST_F(Controls, HoldWhatTheUserChose) {
    std::string touched;
    // Collects names in the order of the touches. The string must outlive the controls' use of
    // this listener, since it is captured by reference.
    const auto hear = [&](const Touch& touch) { touched += name_of(touch.target) + " "; };
    _default_text_foreColor_RGB_Alpha_(0.08, 0.09, 0.12, 1);
    _Create_Rectangle(true, "card", 240, 140, 432, 200, "");
    _Create_Checkbox(true, "gift", 60, 80, false, "Sample_Checkbox.png", hear);
    _Create_Label(true, "gift", 180, 80, 180, 30, "It's a gift");
    for (int i = 1; i <= 3; ++i) {
        _Create_Radio(true, "tip" + std::to_string(i), 60 + 120 * (i - 1), 130, i == 1, "tip_value",
                      "Sample_Radio_1.png", hear);
        _Create_Label(true, "tip" + std::to_string(i), 110 + 120 * (i - 1), 130, 60, 30,
                      std::to_string(i * 5) + " %");
    }
    // Has its own group, "delivery_method", so choosing a tip must leave it on.
    _Create_Radio(true, "other", 400, 80, true, "delivery_method");
    _Create_Slider(true, "note", "horizontal", 240, 190, 380, 30, 0, hear);
    _Create_Picker(true, "EM", 240, 380, "Sample_Picker_2.png", 100, "center", 2,
                   {"Ana María Rodríguez", "Luis Alberto Gómez", "Carmen Díaz"});
    engine::pump(50);

    tap("checkbox_gift");
    EXPECT_TRUE(_Get_Text("checkbox_gift").is_true());
    tap("radio_tip3");
    EXPECT_FALSE(_Get_Text("radio_tip1").is_true());
    EXPECT_TRUE(_Get_Text("radio_tip3").is_true());
    EXPECT_TRUE(_Get_Text("radio_other").is_true()) << "of another group";
    tap("slider_note");
    EXPECT_EQ(_Get_Text("slider_note").number(), 50);
    // The picker was given no listener and "other" wasn't touched, so three names are expected.
    EXPECT_EQ(touched, "checkbox_gift radio_tip3 slider_note ");
    EXPECT_EQ(_Get_Text("picker_EM").text(), "Luis Alberto Gómez");
    // 44 below the picker's middle lies the next row, "Carmen Díaz". The wheel needs the pumped
    // time to come to rest before its text is read.
    tap("picker_EM", 0, 44);
    engine::pump(400);
    EXPECT_EQ(_Get_Text("picker_EM").text(), "Carmen Díaz");

    _Text("checkbox_gift", false);
    EXPECT_FALSE(_Get_Text("checkbox_gift").is_true());
    // Rows count from 1: the picker was created at 2 and showed Luis, and 1 is Ana.
    _Text("picker_EM", 1);
    EXPECT_EQ(_Get_Text("picker_EM").text(), "Ana María Rodríguez");

    Tree sales = Tree::list(), options = Tree::fields();
    const std::vector<std::pair<std::string, double>> rows{
        {"Kind", 0}, {"Rides", 11}, {"Food", 6}, {"Gifts", 3}};
    for (const auto& [kind, value] : rows) {
        // The reference points into sales, so what is added to row lands in the tree itself.
        Tree& row = sales.add(Tree::list());
        row.add(kind);
        row.add(value);
    }
    options.add("pieHole", 0.5);
    _Create_Stat_Graph("PieChart", true, "sales", "Sales of the month", 240, 660, 400, 280, sales, options,
                       hear);
    _Create_Rectangle(true, "icon", 120, 900, 120, 120, "Backgrounds/Money_Play_To_Earn.png");
    _Mask("img_icon", "$R_Masks/Circle_Mask70.png");
    _Create_Rectangle(true, "banner", 330, 900, 200, 120, "Illustrations/Welcome.png");
    _Image_Filter("img_banner", "filter.blur");
    engine::pump(300);
    keep_picture_of("controls");
}

TEST_F(Controls, CoinsFallOnTheMoney) {
    engine::clock_hold();
    _Create_Rectangle(true, "icon_money", 240, 943, 178, 177, "Backgrounds/Money_Play_To_Earn.png");
    _Image_Physics("img_icon_money", "static", false, 0.3, 0.2);
    _Create_Emitter("stars", _Get_Parameters("blue_galaxy.json"), 240, 130);
    _Create_Emitter("stars", _Get_Parameters("stars"), 240, 130);
    for (int i = 1; i <= 20; ++i) {
        const std::string name = "Coins_" + std::to_string(i);
        // The product is taken first, then the remainder: i = 4 gives 148 % 140 = 8 and x = 178.
        // Over the 20 coins x runs from 173 to 305, within the 140 to 340 that counts as not
        // thrown off.
        const double x = 170 + i * 37 % 140;
        _Create_Animation(true, name, "$R_Coin.png", x, -50, 0, 0, 6, 2, 1000, 6);
        _Image_Physics("img_" + name, "dynamic", false, 0.3, 0, 0, 5, false, 1, 2);
        // With the clock held, a coin falls for exactly one second before the next one is made,
        // however slow the machine is.
        engine::clock_advance(1000);
        engine::pump();
    }
    keep_picture_of("coins");
    // Gives the last coins time to land and slide off before their places are counted.
    engine::clock_advance(10000);
    int thrown_off = 0;
    Target("img_Coins_*").each([&](Object coin) {
        thrown_off += coin.position().x < 140 || coin.position().x > 340;
    });
    EXPECT_GT(thrown_off, 10) << "nothing but the money turns a falling coin aside";
    _Remove("img_Coins*");
    _Remove("stars");
    engine::clock_advance(100);
    // A timer that a removed coin or emitter left running would come due within the second and
    // fail this. The value -1 passes as well.
    const double next = engine::clock_next_timer(), a_second = 1000;
    EXPECT_TRUE(next == -1 || next > a_second)
        << "nothing moves any more, but the app may look at its settings";
}

}  // namespace
