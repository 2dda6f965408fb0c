/*
 * Drives the engine as a finger and a keyboard would and checks what objects, timers, web pages
 * and effects then tell or show. The fixtures build on Engine, which starts one window for the
 * program and gives each test a fresh screen group that is removed at the end. Input goes in
 * through touch_screen, type_text and press_key; tests then read values, compare saved pictures or
 * wait until a condition holds. Tests of time call clock_hold first and move the clock by hand, so
 * that periods can be checked to the millisecond.
 */
#include <gtest/gtest.h>
#include <httplib.h>
#include <unistd.h>

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <functional>
#include <map>
#include <set>
#include <string>
#include <thread>
#include <utility>
#include <vector>

#include "build_paths.h"
#include "engine/animation.h"
#include "engine/chart.h"
#include "engine/clock.h"
#include "engine/controls.h"
#include "engine/cover.h"
#include "engine/input.h"
#include "engine/make.h"
#include "engine/map.h"
#include "engine/particles.h"
#include "engine/physics.h"
#include "engine/table.h"
#include "engine/web.h"
#include "engine/window.h"
#include "tests/patience.h"

namespace {

using namespace engine;
using Phase = Touch::Phase;

const Color ink{0.078, 0.094, 0.122, 1}, muted{0.4, 0.439, 0.522, 1}, brand{0.082, 0.341, 1, 1};
const Color hairline{0.894, 0.906, 0.925, 1}, card_white{1, 1, 1, 1}, page{0.961, 0.969, 0.98, 1};
const Color success{0.071, 0.631, 0.314, 1}, warning{0.898, 0.541, 0, 1};

std::string resource(const std::string& name) { return std::string(RESOURCES_FOLDER) + "/" + name; }

void tap(double x, double y, int finger = 0) {
    touch_screen(Phase::began, x, y, finger);
    touch_screen(Phase::ended, x, y, finger);
}
void tap(Object object) {
    const Point at = object.place_on_screen();
    tap(at.x, at.y);
}
// Moves in equal steps and pumps 8 ms after each, so that the engine sees a finger under way and
// not a jump. With 8 steps over 80 units it stops at 10, 20 and so on up to 80, then lets go
// there.
void drag(Point from, Point to, int steps = 8) {
    touch_screen(Phase::began, from.x, from.y);
    for (int i = 1; i <= steps; ++i) {
        touch_screen(Phase::moved, from.x + (to.x - from.x) * i / steps,
                     from.y + (to.y - from.y) * i / steps);
        pump(8);
    }
    touch_screen(Phase::ended, to.x, to.y);
}

// The base of the fixtures here. The tests share one window, and TearDown takes away what hangs in
// screen; whatever else a test changes, such as a held clock, reaches the tests after it.
class Engine : public testing::Test {
  protected:
    static void SetUpTestSuite() {
        static bool started = false;  // one phone for all tests of the program
        // Each fixture class that inherits this runs it again; exchange returns the old value, so
        // start is called the first time only.
        if (std::exchange(started, true)) return;
        setenv("QT_QPA_PLATFORM", "offscreen", 0);
        start({.title = "Test"});
        set_background(page);
    }
    void SetUp() override {
        // Centred and as large as the stage, so places inside it are the same numbers as places on
        // the stage.
        screen = make_group({stage(), 240, 520, 480, 1040});
        tap(1, 1, 1);  // the first tap of a test is no double tap with the last one before it
    }
    void TearDown() override { screen.remove(); }

    void keep_picture_of(const std::string& name) {
        const char* folder = std::getenv("PHONE_PICTURES");
        if (!folder) return;
        EXPECT_TRUE(save_picture(std::string(folder) + "/" + name + ".png"));
    }
    // The window, pixel by pixel.
    static std::string looks() {
        const std::string file = testing::TempDir() + std::to_string(getpid()) + "looks.png";
        EXPECT_TRUE(save_picture(file));
        std::ifstream in(file, std::ios::binary);
        std::filesystem::remove(file);  // the stream still has it
        return std::string(std::istreambuf_iterator<char>(in), {});
    }
    Object screen;
};

// ---- a screen with every kind of object

class SampleScreen : public Engine {
  protected:
    void SetUp() override {
        Engine::SetUp();
        header();
        switches();
        choices();
        inputs();
        list_and_page();
        confirm = make_button({screen, 240, 1000, 432, 52}, "Confirm",
                              {.font = {"", true, 16},
                               .box = {.fill = brand, .radius = 12},
                               .box_pressed = {.fill = {0.055, 0.263, 0.8, 1}, .radius = 12}},
                              [this] { ++confirmed; });
    }

    Object card(double top, double height) {
        return make_shape({screen, 24, top, 432, height, 0, 0},
                          {.fill = card_white, .radius = 14, .shadow = true});
    }
    // x is the left edge and y the middle of the line, so a text lines up with the checkbox or
    // slider beside it when both get the same y. The box is one and a half times as high as the
    // letters.
    Object text(Object on, double x, double y, double width, const std::string& words, double size = 16,
                bool bold = false, Color color = ink, Align align = Align::left) {
        return make_label({on, x, y, width, size * 1.5, 0, 0.5}, words,
                          {.font = {"", bold, size}, .color = color, .align = align});
    }
    void header() {
        text(screen, 24, 40, 300, "Your trip today", 26, true);
        text(screen, 24, 68, 300, "Everything at a glance", 13, false, muted);
        make_particles(screen, {420, 48}, {.speed = 60, .size = 8, .color = warning, .end_color = brand});
        make_sprite({screen, 420, 48, 56, 56}, resource("Coin.png"), {6, 2, 0, 6, 1000});
    }
    void switches() {
        const Object box = card(92, 192);
        checkbox = make_checkbox({box, 32, 32}, true);
        text(box, 56, 32, 150, "Leave at the door");
        // The shared name "speed" makes the two radios one choice: setting one clears the other.
        standard = make_radio({box, 32, 76}, true, "speed");
        text(box, 56, 76, 120, "Standard");
        express = make_radio({box, 228, 76}, false, "speed");
        text(box, 250, 76, 120, "Express");
        make_line(box, {20, 104}, {412, 104}, hairline, 1);
        // tip is made after the slider. The callback reaches it through this when the slider
        // moves, so it finds the label that the member holds by then.
        slider = make_slider({box, 156, 132, 272, 30}, 30, {},
                             [this](Object) { tip.set_text(std::to_string(int(slider.value())) + " %"); });
        tip = text(box, 300, 132, 112, "30 %", 16, true, ink, Align::right);
        progress = make_progress({box, 216, 168, 392, 8}, 0.6, {.accent = success});
    }
    void choices() {
        const Object box = card(300, 236);
        wheel = make_wheel({box, 92, 142, 152, 160}, {"8:00", "8:30", "9:00", "9:30", "10:00", "10:30"}, 2);
        pie = make_pie({box, 254, 132, 132, 132}, {{5, brand}, {3, success}, {2, warning}}, 0.6);
        text(box, 214, 132, 80, "$ 42", 20, true, ink, Align::center);
    }
    void inputs() {
        const InputLook look{.font = {"", false, 16},
                             .color = ink,
                             .box = {card_white, hairline, 1, 12},
                             .box_focused = {card_white, brand, 2, 12}};
        field = make_field({screen, 130, 576, 212, 48}, "", look);
        set_hint(field, "Your name");
        notes = make_text_box({screen, 350, 576, 212, 48}, "Ring twice, please", look);
    }
    void list_and_page() {
        const Object box = card(616, 344);
        gallery = make_scroll({box, 216, 54, 400, 84}, false, true, {640, 84});
        const std::vector<std::string> names{"Other_Icons/accept_icon.png", "Other_Icons/cancel.png",
                                             "Other_Icons/add_photo.png", "Other_Icons/Back_icon.png"};
        // Eight tiles of 72 units stand 80 apart, which fills the 640 units of content; the view
        // is 400 wide, so there is something to scroll to. The four pictures are used in turn.
        for (int i = 0; i < 8; ++i) {
            const Object tile =
                make_shape({gallery, i * 80.0 + 36, 42, 72, 72}, {.fill = page, .radius = 12});
            make_picture({tile, 36, 36, 40, 40}, resource(names[size_t(i) % names.size()]));
        }
        // render is called for a row when it has to be drawn, which rows_drawn counts; release
        // gets the position of a row that was tapped. Positions begin at 0, the words on the rows
        // at 1.
        table = make_table({box, 108, 220, 184, 216},
                           {.render =
                                [this](Object row, int position) {
                                    ++rows_drawn;
                                    text(row, 8, 26, 170, "Stop " + std::to_string(position + 1));
                                    make_line(row, {8, 53}, {176, 53}, hairline, 1);
                                },
                            .release = [this](int position) { chosen_row = position; }});
        for (int i = 0; i < 2000; ++i) insert_row(table, {.height = 54});
        web = make_web({box, 314, 220, 196, 216},
                       "data:text/html,<body style='font:15px sans-serif;background:%23E8EFFF;margin:16px'>"
                       "<h3>Pick-up point</h3><p>Main entrance, next to the fountain.</p></body>",
                       [this](const std::string&) {
                           page_asked = true;
                           return true;
                       });
    }

    Object checkbox, standard, express, slider, tip, progress, wheel, pie;
    Object field, notes, gallery, table, web, confirm;
    int confirmed = 0, rows_drawn = 0, chosen_row = -1;
    bool page_asked = false;
};

TEST_F(SampleScreen, AnswersTouches) {
    pump(100);
    tap(checkbox);
    EXPECT_EQ(checkbox.value(), 0);
    tap(express);
    EXPECT_EQ(express.value(), 1);
    EXPECT_EQ(standard.value(), 0);
    const Point box = checkbox.place_on_screen();
    tap(box.x + 20, box.y - 20);  // beside the drawing, within reach of a finger
    EXPECT_EQ(checkbox.value(), 1);

    const Point middle = slider.place_on_screen();
    // The finger sets the value by where it is, not by how far it went: it lets go in the middle,
    // so 30 becomes 50. Forty of 272 units added to 30 would give about 45.
    drag({middle.x - 40, middle.y}, middle);
    EXPECT_EQ(slider.value(), 50);
    EXPECT_EQ(tip.text(), "50 %");

    const Point hours = wheel.place_on_screen();
    // The wheel stands at 9:00, so the row below the middle is 9:30. Dragging down afterwards
    // brings back earlier values, and it comes to rest at the first one. Both take time, hence the
    // waiting.
    tap(hours.x, hours.y + 44);
    EXPECT_TRUE(wait_until([&] { return wheel.text() == "9:30"; })) << wheel.text();
    drag(hours, {hours.x, hours.y + 200});
    EXPECT_TRUE(wait_until([&] { return wheel.text() == "8:00"; })) << wheel.text();
    wheel.set_value(2);

    // The middle of the ring belongs to no slice and gives -1. A point 50 units to the right,
    // still within the radius of 66, lies on the first slice, which takes 5 of 10 parts.
    EXPECT_EQ(slice_at(pie, {pie.place_on_screen().x + 50, pie.place_on_screen().y}), 0);
    EXPECT_EQ(slice_at(pie, pie.place_on_screen()), -1);
    lift_slice(pie, 0);

    tap(field);
    type_text("Zoë");
    EXPECT_EQ(field.text(), "Zoë");
    EXPECT_EQ(focused_field(), field);

    drag({gallery.place_on_screen().x, gallery.place_on_screen().y}, {100, gallery.place_on_screen().y});
    EXPECT_GT(scroll_position(gallery).x, 50);

    tap(confirm);
    EXPECT_EQ(confirmed, 1);
    EXPECT_TRUE(wait_until([&] { return page_asked; }));
    progress.set_value(0.8);
    pump(1500);
    keep_picture_of("engine");
}

TEST_F(SampleScreen, DrawsOnlyTheRowsInView) {
    pump(50);
    // The table is 216 high and a row 54, which makes four rows in view; two more may be drawn
    // besides. The jump below may draw as many again, hence the 12.
    EXPECT_GE(rows_drawn, 4);
    EXPECT_LE(rows_drawn, 6);
    tap(shown_row(table, 1));
    EXPECT_EQ(chosen_row, 1);
    EXPECT_FALSE(shown_row(table, 100));
    scroll_to(table, {0, 100 * 54.0});
    pump(20);
    EXPECT_TRUE(shown_row(table, 100));
    EXPECT_FALSE(shown_row(table, 1));
    EXPECT_LE(rows_drawn, 12);

    delete_all_rows(table);
    for (int i = 0; i < 200; ++i) insert_row(table, {.height = 54});
    scroll_to(table, {0, 100 * 54.0});  // at once
    pump(20);
    EXPECT_TRUE(shown_row(table, 100));
}

TEST_F(Engine, DrawsBoxesWithoutGapsInEverySize) {
    for (const double scale : {1.0, 0.985, 0.615}) {
        screen.set_scale(scale, scale);
        const Object below = make_group({screen, 240, 520, 480, 1040}),
                     above = make_group({screen, 240, 520, 480, 1040});
        // Each upper box is larger by 4 units on each side than the lower one in another colour.
        // If the upper ones leave a gap, the lower colour shines through, and taking the lower
        // ones away changes the picture.
        for (double y = 40; y < 1000; y += 61) {  // never the same part of a pixel
            make_shape({below, 240, y, 424, 44}, {.fill = warning});
            make_shape({above, 240, y, 432, 52}, {.fill = brand, .radius = 12});
        }
        const std::string covered = looks();
        below.remove();
        EXPECT_TRUE(covered == looks()) << scale;
        above.remove();
    }
}

class SmallPhone : public Engine {  // where a unit is less than a pixel
  protected:
    static void SetUpTestSuite() {
        // The variable has to stand while the window is made and is taken away again at once.
        // Engine::SetUpTestSuite starts a window only if none was started, so these tests need a
        // process in which they come first.
        setenv("PHONE_WINDOW", "360x640", 1);
        Engine::SetUpTestSuite();
        unsetenv("PHONE_WINDOW");
    }
};

TEST_F(SmallPhone, LosesNoThinLine) {
    const std::string picture = resource("Logos/Div_Line.png"), empty = looks();
    // The window has 360 pixels for 480 units, so a line of one unit is 0.75 pixels high. The half
    // steps of y put it at different parts of a pixel, where rounding could make it vanish.
    for (double y = 100; y < 106; y += 0.5) {
        const std::function<Object()> lines[] = {
            [&] {
                return make_shape({screen, 240, y, 400, 1}, {.fill = ink});
            },
            [&] {
                return make_line(screen, {40, y}, {440, y}, ink, 1);
            },
            [&] {
                return make_picture({screen, 240, y, 400, 1}, picture);
            }};
        for (const auto& make : lines) {
            const Object line = make();
            EXPECT_TRUE(looks() != empty) << y << ", " << &make - lines;
            line.remove();
        }
    }
}

TEST_F(Engine, ControlsAtRestDrawNothing) {
    make_checkbox({screen, 100, 100}, false).set_value(1);
    make_wheel({screen, 240, 300}, {"one", "two", "three"}, 1);
    make_progress({screen, 240, 500}, 0).set_value(1);
    make_pie({screen, 240, 700, 100, 100}, {{1, brand}});
    // At rest means that 300 ms pass without a new frame. Something may still be moving at first,
    // so the question is repeated until it holds or the patience ends. drawn > 0 keeps a window
    // that has drawn nothing yet from passing.
    const auto is_at_rest = [] {
        const int drawn = frames_drawn();
        pump(300);
        return drawn > 0 && frames_drawn() == drawn;
    };
    EXPECT_TRUE(wait_until(is_at_rest));
}

// ---- touches

TEST_F(Engine, TwoFingersReachOneObject) {
    std::vector<int> began, moved, ended;
    double apart = 0;
    Point at[3];
    Object photo = make_shape({screen, 240, 520, 400, 400}, {.fill = brand});
    photo.on_touch([&](const Touch& touch) {
        auto& list = touch.phase == Phase::began ? began : touch.phase == Phase::moved ? moved : ended;
        list.push_back(touch.finger);
        if (touch.finger >= 1 && touch.finger <= 2) at[touch.finger] = touch.at;
        apart = std::hypot(at[1].x - at[2].x, at[1].y - at[2].y);
    });
    pump(20);
    touch_screen(Phase::began, 200, 500, 1);
    touch_screen(Phase::began, 280, 500, 2);
    EXPECT_EQ(began, (std::vector<int>{1, 2}));
    touch_screen(Phase::moved, 140, 500, 1);
    touch_screen(Phase::moved, 340, 500, 2);
    // Moves may be told later and more than once per finger, so the test waits until both fingers
    // have been heard instead of counting calls. The last places are 140 and 340, 200 apart.
    EXPECT_TRUE(wait_until([&] { return std::set<int>(moved.begin(), moved.end()).size() == 2; }));
    EXPECT_NEAR(apart, 200, 1);
    touch_screen(Phase::ended, 140, 500, 1);
    touch_screen(Phase::ended, 340, 500, 2);
    EXPECT_EQ(ended, (std::vector<int>{1, 2}));
}

TEST_F(Engine, CoverMadeUnderAFingerGetsItsRelease) {
    for (const int finger : {0, 1})
        for (const std::string button_is : {"shown", "hidden", "hidden later", "removed"}) {
            std::string heard;
            Object cover;
            Object record = make_shape({screen, 240, 900, 80, 80}, {.fill = brand});
            // The cover is made inside the press, above the button under the finger. From then on
            // the release belongs to the cover alone, whether the button stays, is hidden in or
            // after the press, or has removed itself within its own call.
            record.on_touch([&](const Touch& touch) {
                if (touch.phase == Phase::ended) heard += "button ";
                if (touch.phase != Phase::began) return;
                cover = make_shape({screen, 240, 520, 480, 1040}, {.fill = {0, 0, 0, 0.5}});
                cover.on_touch([&](const Touch& on_cover) {
                    if (on_cover.phase == Phase::ended) heard += "cover ";
                });
                if (button_is == "hidden") record.show(false);
                if (button_is == "removed") record.remove();
            });
            pump(20);
            touch_screen(Phase::began, 240, 900, finger);
            if (button_is == "hidden later") record.show(false);
            touch_screen(Phase::ended, 240, 900, finger);
            EXPECT_EQ(heard, "cover ") << "finger " << finger << ", the button " << button_is;
            cover.remove();
            record.remove();
        }
}

TEST_F(Engine, ADoubleTapPressesNothingOfWhatItOpened) {
    int opened = 0, paid = 0;
    Object popup;
    make_button({screen, 240, 900, 80, 80}, "Open", {}, [&] {
        ++opened;
        popup = make_cover({screen, 240, 520, 480, 1040}, hairline);
        make_button({popup, 240, 900, 80, 80}, "Pay", {}, [&] { ++paid; });
    });
    pump(20);
    // With the clock held, the three taps fall into the same moment. The first opens the popup,
    // whose button lies at the same place; the other two must not reach it. After 350 ms both
    // quick taps count, because the first of them changes nothing under the finger.
    clock_hold();
    const int finger = 1;  // as the window system tells it
    for (int i = 0; i < 3; ++i) tap(240, 900, finger);
    EXPECT_EQ(opened, 1);
    EXPECT_EQ(paid, 0);
    clock_advance(350);
    tap(240, 900, finger);
    tap(240, 900, finger);
    EXPECT_EQ(paid, 2) << "nothing has changed between these";
}

TEST_F(Engine, ADoubleTapMeansWhatItsFirstTapHasTakenAway) {
    std::string heard;
    Object first, counter;
    const Place place{screen, 240, 900, 80, 80};
    make_button(place, "End", {}, [&] { heard += "end "; });
    first = make_button(place, "Start", {}, [&] {
        heard += "start ";
        first.show(false);
    });
    // A std::function with a name of its own, because the new button needs the same callback that
    // is just running.
    std::function<void()> count = [&] {
        heard += "more ";
        counter.remove();
        counter = make_button({screen, 240, 200, 80, 80}, "+", {}, [&] { count(); });
    };
    counter = make_button({screen, 240, 200, 80, 80}, "+", {}, [&] { count(); });
    pump(20);
    clock_hold();
    const int finger = 1;
    // At 900 the first tap hides Start and uncovers End, so the second is dropped. At 200 the
    // button is replaced by one that looks the same, and there the second tap does count.
    for (const double y : {900, 200})
        for (int i = 0; i < 2; ++i) tap(240, y, finger);
    EXPECT_EQ(heard, "start more more ");
    clock_advance(350);
    tap(240, 900, finger);
    EXPECT_EQ(heard, "start more more end ");
}

TEST_F(Engine, ADoubleTapChoosesARowOnce) {
    std::vector<int> chosen;
    const Object table =
        make_table({screen, 240, 520, 480, 400}, {{}, [&](int row) { chosen.push_back(row); }});
    insert_row(table, {.height = 100});
    pump(20);
    clock_hold();
    const int finger = 1;
    for (int i = 0; i < 2; ++i) tap(240, 370, finger);
    EXPECT_EQ(chosen, std::vector{0});
    clock_advance(350);
    tap(240, 370, finger);
    EXPECT_EQ(chosen.size(), 2u);
}

TEST_F(Engine, SlidersAndListsShareTheFinger) {
    Object list = make_scroll({screen, 240, 520, 480, 400}, true, true, {900, 2000});
    Object slider = make_slider({list, 240, 200, 300, 30}, 0);
    pump(20);
    const Point at = slider.place_on_screen();
    // The list can move sideways too. The slider wins a drag along its track and the list a drag
    // across it, and the one that loses has to stay where it was.
    drag({at.x - 100, at.y}, at);
    EXPECT_EQ(slider.value(), 50);
    EXPECT_EQ(scroll_position(list).x, 0);
    drag({at.x + 50, at.y}, {at.x + 50, at.y - 120});
    EXPECT_EQ(slider.value(), 50);
    EXPECT_GT(scroll_position(list).y, 50);
}

TEST_F(Engine, HiddenAndDisabledControlsTakeNoTouch) {
    std::string heard;
    const Object form = make_group({screen, 240, 520, 480, 1040});
    const Object box = make_checkbox({form, 100, 100}, false);
    const Object icon = make_shape({form, 100, 200, 60, 60}, {.fill = brand});
    icon.on_touch([&](const Touch& touch) { heard += touch.phase == Phase::began ? "press " : "release"; });
    const Object field = make_field({form, 100, 300, 150, 52}, "", {});
    pump(20);
    const auto touch_all = [&] {
        heard.clear();
        field.set_text("");
        tap(100, 100);
        tap(100, 200);
        tap(100, 300);
        type_text("typed");
    };
    for (const std::string what : {"control", "form"})
        for (const std::string is : {"disabled", "hidden"}) {
            const auto set = [&](Object object, bool on) {
                is == "hidden" ? object.show(on) : object.enable(on);
            };
            // Switches either the form around the controls or each control by itself, so it is
            // tested that a child follows its parent.
            const auto set_all = [&](bool on) {
                if (what == "form") return set(form, on);
                set(box, on);
                set(icon, on);
                set(field, on);
            };
            const double before = box.value();
            set_all(false);
            touch_all();
            EXPECT_EQ(box.value(), before) << what << " " << is;
            EXPECT_EQ(heard, "") << what << " " << is;
            EXPECT_EQ(field.text(), "") << what << " " << is;
            set_all(true);
            touch_all();
            EXPECT_NE(box.value(), before) << what << " " << is;
            EXPECT_EQ(heard, "press release") << what << " " << is;
            EXPECT_EQ(field.text(), "typed") << what << " " << is;
        }
}

// ---- typing

class Form : public Engine {
  protected:
    Object field(Object on, const std::string& name, double x, double y) {
        return named(name, make_field({on, x, y, 180, 52}, "", {}));
    }
    Object named(const std::string& name, Object object) {
        names[object.id()] = name;
        return object;
    }
    Object button(Object on, const std::string& name, double y) {
        return make_button({on, 240, y, 300, 52}, name, {.is_main = true}, [this, name] { pressed += name; });
    }
    // The fields that the keys lead through, until the typing ends or there were enough.
    std::string way(const std::string& key, int steps = 8) {
        // A key that ends the typing adds a lone space: no field has the focus then, its id has no
        // name, and the map gives an empty one. That is what " " stands for in the test below.
        std::string all;
        while (steps-- > 0 && focused_field()) {
            press_key(key);
            all += names[focused_field().id()] + " ";
        }
        return all;
    }
    std::map<uint64_t, std::string> names;
    std::string pressed;
};

TEST_F(Form, KeysLeadThroughTheFieldsThatTheUserSees) {
    // Street and town differ by 5 units in height and still count as one row, so they follow from
    // left to right; town was made first, which must not matter.
    field(screen, "town", 350, 205);  // made in any order
    field(screen, "street", 130, 200);
    const Object name = field(screen, "name", 240, 100);
    field(screen, "hidden", 240, 300).show(false);
    field(screen, "locked", 240, 360).enable(false);
    const Object panel = make_group({screen, 720, 520, 480, 1040});  // waits beside the screen
    field(panel, "panel", 240, 400);
    named("notes", make_text_box({screen, 240, 500, 300, 80}, "", {}));
    const Object list = make_scroll({screen, 240, 800, 480, 300}, true, false, {480, 2000});
    const Object far = field(list, "far", 240, 1500);
    button(screen, "Save", 1000);
    pump(20);

    press_key("tab");
    EXPECT_EQ(focused_field(), name) << "the first one, when nobody types yet";
    // From the last field tab goes on to the first, and back tab the other way round. The hidden
    // field, the locked one and the one on the panel beside the screen are passed over.
    EXPECT_EQ(way("tab", 5), "street town notes far name ");
    EXPECT_EQ(way("back tab", 2), "far notes ");
    clock_advance(200);  // by hand: a test before this one may have held the clock
    // The list shows 650 to 950 of the screen, and the field at 1500 inside it can be there only
    // if the focus has scrolled the list.
    EXPECT_NEAR(far.place_on_screen().y, 800, 150);
    EXPECT_EQ(enter_key(), "return");
    EXPECT_EQ(way("enter", 1), "notes ");
    EXPECT_EQ(focused_field().text(), "\n");

    focus(name);
    EXPECT_EQ(enter_key(), "next");
    EXPECT_EQ(way("enter", 2), "street town ");
    focus(far);
    EXPECT_EQ(enter_key(), "done");
    EXPECT_EQ(pressed, "");
    // Enter in the last field ends the typing and presses the main button, so the loop stops after
    // one round.
    EXPECT_EQ(way("enter"), " ");
    EXPECT_EQ(pressed, "Save");

    press_key("tab");
    EXPECT_EQ(focused_field(), name) << "an empty field needs no correction";
    focus(far);
    far.set_text("wrong");
    press_key("enter");
    press_key("tab");
    EXPECT_EQ(focused_field(), far) << "it goes on where Enter had sent the form";
    far.set_text("");
}

TEST_F(Form, EnterPressesOnlyTheButtonThatIsMeant) {
    const Object code = field(screen, "code", 240, 100);
    const Object save = button(screen, "Save", 400);
    // Goes through one complete entry: clears the record, presses Enter in the given field and
    // returns the names of the buttons that were pressed. The typing has to be over in each case,
    // pressed button or not.
    const auto finish = [&](Object last) {
        pressed.clear();
        focus(last);
        press_key("enter");
        EXPECT_FALSE(focused_field());
        return pressed;
    };
    EXPECT_EQ(finish(code), "Save");
    save.enable(false);
    EXPECT_EQ(finish(code), "");
    save.enable(true);
    const Object other = button(screen, "Pay", 500);
    EXPECT_EQ(finish(code), "") << "nobody can tell which";
    other.remove();

    // The button below a field and above the next form is the one meant, so each of the two fields
    // presses its own.
    const Object amount = field(screen, "amount", 240, 500);  // of a second form below the first
    const Object pay = button(screen, "Pay", 600);
    EXPECT_EQ(finish(code), "Save");
    EXPECT_EQ(finish(amount), "Pay");
    amount.remove();
    pay.remove();

    const Object popup = make_cover({screen, 240, 520, 480, 1040}, hairline);
    // Lies where the field "code" lies under the cover; what is covered must take part neither in
    // tab nor in Enter.
    const Object answer = field(popup, "answer", 240, 100);
    EXPECT_EQ(finish(answer), "") << "neither the field nor the button below it";
    button(popup, "Send", 400);
    EXPECT_EQ(finish(answer), "Send");
    press_key("tab");
    EXPECT_EQ(way("tab", 1), "answer ");
    popup.remove();

    // A field that is told of its submission handles Enter itself. Save is on the screen and
    // enabled, yet must not be pressed too.
    const Object search = make_field({screen, 240, 200, 300, 52}, "", {}, [&](InputPhase phase) {
        if (phase != InputPhase::submitted) return;
        end_typing();
        pressed += "found";
    });
    EXPECT_EQ(finish(search), "found") << "it has an answer of its own";
}

// ---- texts and pictures

TEST_F(Engine, ShapesTakePictures) {
    const std::string icon = resource("Other_Icons/accept_icon.png");
    const Object picture = make_picture({screen, 240, 300, 90, 90}, icon);
    const std::string wanted = looks();
    picture.remove();
    const Object shape = make_shape({screen, 240, 300, 60, 60}, {.fill = brand});
    // A file that cannot be shown leaves the shape without the wanted picture. The good one then
    // takes the place of the fill and follows a later resize, as the equal pictures show.
    shape.set_picture(resource("none.png"));
    EXPECT_NE(looks(), wanted);
    shape.set_picture(icon);
    shape.resize(90, 90);
    EXPECT_TRUE(looks() == wanted);
}

TEST_F(Engine, MapsShareOnlyWhatLooksTheSame) {
    const MapPiece left{resource("Other_Icons/accept_icon.png"), 0, 0, 100},
        right{resource("Other_Icons/cancel.png"), 100, 0, 100}, damaged{resource("none.png"), 0, 100, 100};
    const auto draw = [&](Color ground, const std::vector<std::vector<MapPiece>>& news) {
        const MapSheet sheet{.left = -100, .top = -100, .width = 200, .height = 200, .ground = ground};
        const Object map = make_map({screen, 240, 300, 200, 200}, sheet);
        for (const auto& pieces : news) lay_on_map(map, pieces);
        unveil_map(map);
        return map;
    };
    const auto looks_alone = [&](Color ground, const std::vector<std::vector<MapPiece>>& news) {
        const Object map = draw(ground, news);
        const std::string seen = looks();
        map.remove();
        pump(0);  // now it has really gone
        return seen;
    };
    EXPECT_TRUE(looks_alone(brand, {}) != looks_alone(warning, {}));
    EXPECT_TRUE(looks_alone(brand, {{damaged}}) == looks_alone(brand, {})) << "the ground shows";

    const std::vector<std::vector<MapPiece>> at_once{{left, right}}, one_by_one{{left}, {right}},
        half{{left}};
    for (const Color& ground : {brand, warning})
        for (const auto& news : {at_once, one_by_one, half}) {
            const std::string wanted = looks_alone(ground, news);
            // The first map stands below the tested one, while wanted was taken with no other map
            // around. Where ground and pieces agree the two may share a drawing; with another
            // ground or half the pieces, nothing of the older map may show.
            const Object before = draw(brand, at_once);
            looks();
            const Object map = draw(ground, news);
            EXPECT_TRUE(looks() == wanted);
            lay_on_map(before, {{left.file, 0, 100, 100}});
            EXPECT_TRUE(looks() == wanted) << "what comes later lies on the other one only";
            before.remove();
            EXPECT_TRUE(looks() == wanted);
            map.remove();
            pump(0);
        }
}

TEST_F(Engine, MeasuredTextIsAsHighAsItsLabel) {
    const std::string words =
        "The driver waits at the side entrance, next to the fountain, until a quarter past nine.";
    for (const double size : {13.0, 16.0, 26.0})
        for (const double width : {120.0, 300.0}) {
            const Font font{"", size > 20, size};
            const Size measured = measure_text(words, font, width);
            // fit = false keeps the label from making its letters smaller to suit its height of 0,
            // which would spoil the comparison.
            Object label = make_label({screen, 0, 0, width, 0}, words, {.font = font, .fit = false});
            EXPECT_EQ(text_size(label).height, measured.height) << size << " at " << width;
            EXPECT_GT(measured.height, measure_text(words, font).height);
        }
}

TEST_F(Engine, LinesAreAsFarApartWhateverAlphabetIsAmongThem) {
    const std::string rest =
        " waits at the side entrance,\nnext to the fountain,\nuntil a quarter past nine.\nMaría calls.";
    for (const double size : {13.0, 16.0, 26.0}) {
        const auto height = [&](const char* name) {
            return measure_text(name + rest, {"", false, size}, 600).height;
        };
        // The text has three line breaks, so four lines, and a difference of one unit is allowed
        // for each.
        constexpr double lines = 4;  // each may be rounded
        for (const char* name : {"فاطمة", "שרה"})
            EXPECT_NEAR(height(name), height("Sara"), lines) << name << " in " << size;
    }
}

// ---- time

TEST_F(Engine, PausedTimersKeepTheirTime) {
    clock_hold();
    std::vector<double> calls;
    const double begin = now_ms();
    // Declared before the call, since the callback uses the number that timer_start returns only
    // afterwards.
    TimerId self = 0, other = 0;
    self = timer_start(
        100,
        [&] {
            calls.push_back(now_ms() - begin);
            timer_pause(self);
        },
        0);
    // The first call comes at 100 and pauses the timer. Resumed at 130 it has 100 ms to go, so 99
    // more bring nothing and the last one brings the second call.
    clock_advance(130);
    timer_resume(self);  // paused in its own call: a full period again
    clock_advance(99);
    EXPECT_EQ(calls.size(), 1u);
    clock_advance(1);
    EXPECT_EQ(calls.size(), 2u);
    timer_cancel(self);

    int rung = 0;
    other = timer_start(100, [&] { ++rung; });
    // 60 of 100 ms are used up before the pause; the 1000 ms in it do not count, and 40 remain.
    clock_advance(60);
    timer_pause(other);
    clock_advance(1000);
    timer_resume(other);  // paused half-way: the rest
    clock_advance(39);
    EXPECT_EQ(rung, 0);
    clock_advance(1);
    EXPECT_EQ(rung, 1);
}

TEST_F(Engine, FrameTimersKeepTheirPeriodOnOneBeat) {
    clock_hold();
    constexpr double passed = 6000;
    for (const double period : {0.0, 5.0, frame_ms, 40.0, 4000.0 / 28}) {
        std::vector<double> beats;
        const TimerId timer = frame_timer_start(
            period, [&] { beats.push_back(now_ms() / frame_ms); }, 0);
        // A third of a period puts the pause between two calls, and both parts still add up to
        // 6000. A period of 40 thus gives about 150 calls, and one shorter than a frame gives one
        // call a frame.
        clock_advance(passed / 2 + period / 3);
        timer_pause(timer);
        clock_advance(1234);
        timer_resume(timer);
        clock_advance(passed / 2 - period / 3);
        timer_cancel(timer);
        EXPECT_NEAR(double(beats.size()), passed / std::max(period, frame_ms), 2) << period;
        for (size_t i = 0; i < beats.size(); ++i) {
            EXPECT_NEAR(beats[i], std::round(beats[i]), 1e-3) << period;
            if (i > 0) EXPECT_GT(beats[i] - beats[i - 1], 0.5) << period << ": twice on one beat";
        }
    }
}

// From a place to the next, as a car does: it may turn back before it is there.
TEST_F(Engine, GlidesByWholePixelsAndRestsBetweenThem) {
    clock_hold();
    const Object car = make_shape({screen, 100, 100, 40, 40}, {.fill = brand});
    int ended = 0;
    const auto glide_to = [&](Point to, double ms) {
        animate(car, "car",
                {.to = to, .ms = ms, .steady = true, .by_pixels = true, .done = [&] { ++ended; }});
    };
    const auto expect_glide = [&](Point to, double ms) {
        int woken = 0;
        for (double left = ms; left > 0; ++woken) {
            // Jumps straight to the next timer, a hundredth of a millisecond past it so that it is
            // surely due. The loop thereby counts how often the glide wakes the program.
            const double next = is_animating() ? std::min(left, clock_next_timer() + 0.01) : left;
            clock_advance(next);
            left -= next;
            const Point at = car.position();
            for (const double way : {at.x - to.x, at.y - to.y}) EXPECT_NEAR(way, std::round(way), 1e-6);
        }
        EXPECT_LT(woken, 20 * ms / 1000) << "it has five pixels a second to go at most";
    };
    // The last place comes twice: a glide to where the car already is must still end and call done
    // once.
    for (const Point& to : {Point{105, 100}, Point{101, 96}, Point{101, 96}}) {
        glide_to(to, 1000);
        clock_advance(2 * frame_ms);
        expect_glide(to, 1000);
        EXPECT_EQ(car.position().x, to.x);
        EXPECT_EQ(car.position().y, to.y);
        EXPECT_EQ(std::exchange(ended, 0), 1);
        EXPECT_EQ(clock_next_timer(), -1);
    }
    glide_to({121, 96}, 4000);
    clock_advance(1000);
    glide_to({101, 96}, 4000);
    clock_advance(2 * frame_ms);
    expect_glide({101, 96}, 4000);
    EXPECT_EQ(car.position().x, 101);
    // The glide that was replaced on its way reports its end as well, so two calls come for two
    // glides.
    EXPECT_EQ(ended, 2);
    EXPECT_EQ(clock_next_timer(), -1);
}

// ---- web pages

class WebPage : public Engine {
  protected:
    void SetUp() override {
        Engine::SetUp();
        const auto page = [](const char* body) {
            return [body](const httplib::Request&, httplib::Response& answer) {
                answer.set_content(body, "text/html");
            };
        };
        // The page changes its own hash after 50 ms and goes to /pay after 300, which redirects to
        // /done: three ways in which an address can change without the app asking.
        server.Get("/map", page("<h1>Map</h1><script>setTimeout(() => location.hash = '18.4,-69.9', 50);"
                                "setTimeout(() => location.href = '/pay', 300)</script>"));
        server.Get("/pay", [](const httplib::Request&, httplib::Response& answer) {
            answer.set_redirect("/done?status=approved");
        });
        server.Get("/done", page("<h1>Thank you</h1>"));
        // Reads what is known of the visitor before it stores a cookie and a card, then shows what
        // it read in the hash. A first visit thus gives "stranger".
        server.Get("/bank", page("<script>const known = document.cookie + (localStorage.card || '');"
                                 "document.cookie = 'user=ana;max-age=9999'; localStorage.card = '4242';"
                                 "location.hash = known || 'stranger'</script>"));
        server.set_keep_alive_max_count(1);  // else it waits for its clients at the end
        server.set_read_timeout(1);
        // Takes any free port of this computer, so tests side by side do not collide; host is put
        // together once the number is known.
        port = server.bind_to_any_port("127.0.0.1");
        thread = std::thread([this] { server.listen_after_bind(); });
        while (!server.is_running()) std::this_thread::yield();
        host = "http://127.0.0.1:" + std::to_string(port);
    }
    void TearDown() override {
        // The views go first, while the server still answers. stop makes listen_after_bind return,
        // and the thread has to be joined before its object is destroyed.
        Engine::TearDown();
        server.stop();
        thread.join();
    }
    // Stops at the address that holds the word.
    Object open(const std::string& address, const std::string& refused = "no address") {
        return make_web({screen, 240, 520, 480, 854}, address, [this, refused](const std::string& asked) {
            // Keeps the part after the host. min is there for an address shorter than the host,
            // where substr would throw.
            addresses.push_back(asked.substr(std::min(host.size(), asked.size())));
            return asked.find(refused) == std::string::npos;
        });
    }

    httplib::Server server;
    std::thread thread;
    int port = 0;
    std::string host;
    std::vector<std::string> addresses;
};

TEST_F(WebPage, TellsEveryAddressAlsoWhileHidden) {
    Object web = open("");
    EXPECT_TRUE(addresses.empty());
    web.show(false);
    web.set_text(host + "/map");
    EXPECT_TRUE(wait_until([&] { return addresses.size() >= 4; }));
    EXPECT_EQ(addresses,
              (std::vector<std::string>{"/map", "/map#18.4,-69.9", "/pay", "/done?status=approved"}));
    EXPECT_EQ(web.text(), host + "/done?status=approved");
}

TEST_F(WebPage, StaysWhereALoadWasRefused) {
    open(host + "/map", "/pay");
    EXPECT_TRUE(wait_until([&] { return !addresses.empty() && addresses.back() == "/pay"; }));
    // The refused address is told once and then left; 500 ms give /done the time to turn up if the
    // load went on after all.
    pump(500);
    EXPECT_EQ(addresses, (std::vector<std::string>{"/map", "/map#18.4,-69.9", "/pay"}));
}

TEST_F(WebPage, KnowsNobodyOnceVisitsAreForgotten) {
    const auto greeting = [&] {
        addresses.clear();
        // A new view for each visit, so what is remembered must be kept outside the view. Two
        // addresses come: the page, and the page with its hash.
        Object web = open(host + "/bank");
        EXPECT_TRUE(wait_until([&] { return addresses.size() == 2; }));
        web.remove();
        return addresses.back();
    };
    EXPECT_EQ(greeting(), "/bank#stranger");
    EXPECT_EQ(greeting(), "/bank#user=ana4242");
    forget_web_visits();
    EXPECT_EQ(greeting(), "/bank#stranger");
}

TEST_F(WebPage, SaysWhenAPageCannotBeShown) {
    open("http://127.0.0.1:1/map");
    const auto says = [](const std::string& text) {
        const auto all = all_objects();
        return std::any_of(all.begin(), all.end(), [&](Object object) { return object.text() == text; });
    };
    EXPECT_TRUE(wait_until([&] { return says("This page can't be shown here"); }));
    EXPECT_TRUE(says("127.0.0.1"));
    keep_picture_of("web_failed");
}

// ---- effects

TEST_F(Engine, CoinsFallLandAndRest) {
    clock_hold();
    Object floor = make_shape({screen, 240, 900, 200, 40}, {.fill = brand, .radius = 4});
    add_body(floor, {.moves = false});
    Object coin = make_shape({screen, 240, -50, 40, 40}, {.fill = warning, .radius = 20});
    // The floor reaches from 140 to 340, so this one falls past it and out of the screen.
    Object lost = make_shape({screen, 40, -50, 40, 40}, {.fill = warning, .radius = 20});
    for (Object one : {coin, lost}) add_body(one, {.round = true, .turn_damping = 5});
    clock_advance(1000);
    EXPECT_GT(coin.position().y, 50);
    clock_advance(8000);
    // The floor's upper edge is at 880 and the coin's radius is 20, so it rests with its middle at
    // 860.
    EXPECT_NEAR(coin.position().y, 860, 2);
    EXPECT_GT(lost.position().y, 1060);
    EXPECT_EQ(clock_next_timer(), -1) << "all rest or have gone";

    floor.remove();
    Object next = make_shape({screen, 240, 100, 40, 40}, {.fill = warning, .radius = 20});
    add_body(next, {.round = true});
    clock_advance(8000);
    EXPECT_GT(coin.position().y, 1060) << "nothing holds it any more";
    EXPECT_EQ(clock_next_timer(), -1) << "all rest or have gone";
}

TEST_F(Engine, ParticlesRestWhileNobodySeesThem) {
    clock_hold();
    // Particles are made for 500 ms and live 200, so about 700 ms after the start nothing is left
    // to move.
    Object stars = make_particles(screen, {240, 300}, {.life = 200, .duration = 500});
    clock_advance(100);
    EXPECT_GE(clock_next_timer(), 0);
    stars.show(false);
    // No timer may wait while they are hidden, or the phone would wake for nothing.
    EXPECT_EQ(clock_next_timer(), -1);
    stars.show(true);
    clock_advance(1000);
    EXPECT_EQ(clock_next_timer(), -1) << "the last one has gone";
}

}  // namespace
