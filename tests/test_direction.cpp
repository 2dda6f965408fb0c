/*
 * Checks a screen that was started with from_right: places, alignments, arrows, mixed texts and
 * touches have to run from the right. Some tests compare pictures: look_of builds objects in a
 * group, saves the window to a file and returns its bytes, so two builders agree when their bytes
 * are equal. With keep_direction on the group, the same builder shows the unmirrored layout. The
 * other tests ask the engine for sizes, cuts and values directly.
 */
#include <gtest/gtest.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <functional>
#include <sstream>
#include <string>

#include "build_paths.h"
#include "engine/controls.h"
#include "engine/input.h"
#include "engine/make.h"
#include "engine/photos.h"
#include "engine/window.h"

// A phone whose language runs from right to left.
namespace {

using namespace engine;

const Color ink{0.1, 0.1, 0.1, 1};

struct Direction : testing::Test {
    static void SetUpTestSuite() {
        setenv("QT_QPA_PLATFORM", "offscreen", 0);
        start({.title = "Test", .from_right = true});
        set_background({1, 1, 1, 1});
    }

    // What the screen looks like with that in it, as a file's bytes.
    static std::string look_of(const std::function<void(Object)>& build, bool keeps_direction = false) {
        const Object group = make_group({stage(), 0, 0, 480, 1040, 0, 0});
        if (keeps_direction) keep_direction(group);
        build(group);
        pump();
        // The process id keeps test programs that run side by side from writing the same file.
        const std::string file = testing::TempDir() + "direction_" + std::to_string(getpid()) + ".png";
        EXPECT_TRUE(save_picture(file));
        group.remove();
        std::ostringstream bytes;
        bytes << std::ifstream(file, std::ios::binary).rdbuf();
        std::filesystem::remove(file);
        return bytes.str();
    }
    static std::string look_of(const std::string& text) {
        return look_of([&](Object screen) {
            make_label({screen, 240, 100, 440, 60}, text, {.color = ink, .align = Align::left});
        });
    }
};

TEST_F(Direction, ScreensBeginAtTheRight) {
    // Builds the same screen twice: once with plain places and Align::left, once with places
    // mirrored by hand. x = 120 becomes 360, and inside the group, which is 100 wide, 30 becomes
    // 70.
    const auto screen = [](Align begins, const std::function<double(double)>& x) {
        return [=](Object screen) {
            make_label({screen, x(120), 100, 200, 40}, "Hotel", {.color = ink, .align = begins});
            make_picture({screen, x(60), 200, 80, 40}, std::string(RESOURCES_FOLDER) + "/Logos/Visa.png");
            const Object field = make_field({screen, x(130), 300, 220, 52}, "Calle 5", {.align = begins}, {});
            const Object group = make_group({screen, x(100), 400, 100, 60});
            make_button({group, begins == Align::left ? 30.0 : 70.0, 30, 60, 44}, "OK",
                        {.color = ink, .align = begins}, {});
            set_hint(field, "Calle");
        };
    };
    const auto from_right = screen(Align::left, [](double x) { return x; });
    const auto as_made = screen(Align::right, [](double x) { return 480 - x; });
    EXPECT_EQ(look_of(from_right), look_of(as_made, true));
}

TEST_F(Direction, OnlyWhatPointsIsMirrored) {
    // With a name in before, that picture is shown first and then replaced, which tests that
    // set_picture decides anew whether to mirror. The middle of the screen keeps its place either
    // way.
    const auto picture = [](const std::string& name, const std::string& before = "") {
        return [=](Object screen) {
            const std::string folder = std::string(RESOURCES_FOLDER) + "/Other_Icons/";
            const Object shown =
                make_picture({screen, 240, 100, 150, 150}, folder + (before.empty() ? name : before));
            if (!before.empty()) shown.set_picture(folder + name);
        };
    };
    const std::string tick = "accept_icon.png", arrow = "Back_icon.png";
    EXPECT_EQ(look_of(picture(tick)), look_of(picture(tick), true));
    EXPECT_NE(look_of(picture(arrow)), look_of(picture(arrow), true));
    EXPECT_EQ(look_of(picture(tick, arrow)), look_of(picture(tick)));
    EXPECT_EQ(look_of(picture(arrow, tick)), look_of(picture(arrow)));
}

TEST_F(Direction, WhatGrowsStaysWhereItBegins) {
    const auto label = [](double width, double later) {
        return [=](Object screen) {
            const Object text = make_label({screen, 40, 100, width, 40, 0, 0}, "Hotel", {.color = ink});
            // Taking a picture here draws the label in its first width before it is resized. Its
            // beginning lies at 480 - 40 = 440 from the left and has to stay there.
            save_picture(testing::TempDir() + "direction.png");
            text.resize(later, 40);
        };
    };
    EXPECT_EQ(look_of(label(100, 300)), look_of(label(300, 300)));
}

// The marks tell in full which parts run from left to right.
TEST_F(Direction, WhatIsForeignStaysInOnePiece) {
    // U+2066 and U+2069 open and close a left-to-right piece, and U+200F at the front keeps the
    // sentence running leftwards when a foreign word begins it. Signs and currency belong to the
    // piece, a final full stop does not; brackets stay outside when they enclose the whole piece.
    const std::pair<std::string, std::string> texts[] = {
        {"الرصيد: -$50", "الرصيد: \u2066-$50\u2069"},
        {"السعر $ 25.", "السعر \u2066$ 25\u2069."},
        {"هاتف +52 984 100 0003 جديد", "هاتف \u2066+52 984 100 0003\u2069 جديد"},
        {"Horno Azul مفتوح", "\u200F\u2066Horno Azul\u2069 مفتوح"},
        {"إلى Avenida 28 Norte 239، الآن", "إلى \u2066Avenida 28 Norte 239\u2069، الآن"},
        {"باقة SOS Start (31/01/2027) جديدة", "باقة \u2066SOS Start (31/01/2027)\u2069 جديدة"},
        {"باقة (Drive 15%) جديدة", "باقة (\u2066Drive 15%\u2069) جديدة"},
        {"حافز: + 20%", "حافز: \u2066+ 20%\u2069"},
        {"Horno Azul · 430 م", "\u200F\u2066Horno Azul\u2069 · \u2066430\u2069 م"},
        {"مرحبًا, Ana", "مرحبًا، \u2066Ana\u2069"},
        {"OTP:", "\u200F\u2066OTP\u2069:"},
        {"الإصدار http://127.0.0.1:8750/", "الإصدار \u2066http://127.0.0.1:8750\u2069/"},
    };
    for (const auto& [text, told_in_full] : texts) EXPECT_EQ(look_of(text), look_of(told_in_full)) << text;
}

TEST_F(Direction, LinesOfForeignWordsAreAsHighAsTheOthers) {
    const Font font{"", false, 16};
    const auto height = [&](const std::string& text, double width = 0) {
        return measure_text(text, font, width).height;
    };
    const std::string address = "Avenida 28 Norte 239";
    const double narrow = measure_text(address, font).width + 4;  // the second line breaks by itself
    for (const std::string own : {"رحلة جديدة", "נסיעה חדשה"}) {
        const double three_lines = height(own + "\n" + own + "\n" + own);
        EXPECT_EQ(height(own + "\n" + address + "\n" + address), three_lines) << own;
        // One line of the own words and two of the address: narrow has room for one address, not
        // for two.
        EXPECT_EQ(height(own + "\n" + address + " " + address, narrow), three_lines) << own;
    }
}

TEST_F(Direction, EmptyLinesAtTheEndMakeNoLettersSmaller) {
    for (const std::string text : {"Trip", "رحلة جديدة"}) {
        const Object label =
            make_label({stage(), 240, 200, 200, 44}, text + "\n\n\n", {.font = {"", false, 16}});
        // Four lines of size 16 need at least 64 units and the label has 44; a fit of 1 shows that
        // the empty ones are not counted.
        EXPECT_EQ(text_fit(label).letters, 1) << text;
    }
}

TEST_F(Direction, AFrameHoldsWhatItShows) {
    const std::string file = std::string(RESOURCES_FOLDER) + "/Logos/Visa.png";  // 60 x 40
    const Object picture = make_picture({stage(), 240, 200, 120, 80}, file);
    const Object frame = make_shape({stage(), 180, 160, 60, 40, 0, 0}, {});  // over its beginning: the right
    // The picture spans 180 to 300 on the screen and the mirrored frame 240 to 300. Two units make
    // one pixel of the file, so the cut starts at 60 / 2 = 30 and is 30 wide.
    const Cut cut = part_behind(frame, picture);
    EXPECT_NEAR(cut.x, 30, 0.01);
    EXPECT_NEAR(cut.y, 0, 0.01);
    EXPECT_NEAR(cut.width, 30, 0.01);
    picture.remove();
    frame.remove();
}

TEST_F(Direction, FingersFindWhatTheySee) {
    int pressed = 0;
    const Object button = make_button({stage(), 80, 100, 100, 44}, "OK", {}, [&] { ++pressed; });
    const Object slider = make_slider({stage(), 240, 200, 300, 44}, 0);
    const auto tap = [](double x, double y) {
        touch_screen(Touch::Phase::began, x, y);
        touch_screen(Touch::Phase::ended, x, y);
    };
    tap(80, 100);
    // The slider begins at 90 in the coordinates of the layout, so this is 225 of its 300 units.
    // That share is 75 in a hundred, inside the accepted range of 74 to 80; counted from the wrong
    // end it would be near 25.
    tap(240 + 75, 200);
    EXPECT_EQ(pressed, 1);
    EXPECT_NEAR(slider.value(), 77, 3);
    EXPECT_EQ(button.text(), "OK");
    button.remove();
    slider.remove();
}

}  // namespace
