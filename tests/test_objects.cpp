/*
 * Drives the display layer as a user would: controls are drawn by name, touched and typed into
 * through the engine, and then looked at to see what became of them. Each test starts on a freshly
 * built screen 901, and 902, with a name field and a ticking timer, is the usual place to go to.
 * Names are looked up on the screen in use, messages wait for one another, and late answers belong
 * to the visit that asked, so many tests go to and fro between screens. The clock is held, so
 * transitions and timers get on only when a test passes time.
 */
#include "app/display/objects.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>

#include "app/display/controls.h"
#include "app/display/device.h"
#include "app/display/dialogs.h"
#include "app/display/displays.h"
#include "app/display/layout.h"
#include "app/display/news.h"
#include "app/display/properties.h"
#include "app/display/screens.h"
#include "app/display/style.h"
#include "app/display/tabbar.h"
#include "app/display/timers.h"
#include "app/display/visit.h"
#include "app/values/globals.h"
#include "app/values/storage.h"
#include "build_paths.h"
#include "engine/clock.h"
#include "engine/system.h"
#include "engine/table.h"
#include "engine/window.h"
#include "screens/trip/suspension.h"

using namespace app;
using Phase = Touch::Phase;

namespace {

void tap(double x, double y) {
    engine::touch_screen(Phase::began, x, y);
    engine::touch_screen(Phase::ended, x, y);
}
// Touches the point where the first object found stands, not the object itself. Whatever lies
// above it there gets the touch, which is how the tests find out what covers what.
void tap(const Target& target) {
    const Point at = target.first().place_on_screen();
    tap(at.x, at.y);
}

// Stands outside the fixture because the static screen 902 counts here and outlives each single
// test.
int ticks = 0;

class Objects : public testing::Test {
  protected:
    static inline const std::string folder = testing::TempDir() + "objects_" + std::to_string(getpid());
    // The engine is started once for all tests of the suite. The folders carry the process id, so
    // runs at the same time don't share files.
    static void SetUpTestSuite() {
        // The 0 keeps a platform that is already set in the environment, so the tests can also be
        // watched in a real window.
        setenv("QT_QPA_PLATFORM", "offscreen", 0);
        engine::start({.title = "Test"});
        engine::measure_text("a", {});  // waits for the thread that looks for fonts, and reads the environment
        engine::clock_hold();
        _Set_Device_Folders({folder, folder, RESOURCES_FOLDER});
    }
    static void TearDownTestSuite() { std::filesystem::remove_all(folder); }
    void SetUp() override {
        // Static, so both screens stay declared for the whole run. Their scenes are thrown away
        // before each test and built again by the next visit.
        static const Screen here{{.number = 901}}, there{{.number = 902, .create = [] {
                                                              entry("name", 200, "Name");
                                                              screen_timer(1000, [] {
                                                                  ++ticks;
                                                                  _Msgbox("", "Tick");
                                                              });
                                                          }}};
        // Tests change the defaults freely; without this they would colour the controls of the
        // next test.
        style_now = Style();
        remove_scene("901p");
        remove_scene("902p");
        _Goto("901p");
        pass(50);
    }
    // Closing one message can bring up the next that waits, so a single call would not be enough.
    void TearDown() override {
        while (msgbox_is_open()) _Close_Msgbox();
        _Remove_Blocking_Background();
    }
    void expect_lifted_screen_to_come_back(bool on_other_phone);
    // What is already waiting is handled before the clock turns, and what the new time makes due
    // is handled after it.
    void pass(double ms) {
        engine::pump();
        engine::clock_advance(ms);
        engine::pump();
    }
    // Does nothing unless PHONE_PICTURES names a folder, so a normal run writes no pictures.
    void keep_picture_of(const std::string& name) {
        const char* folder = std::getenv("PHONE_PICTURES");
        if (!folder) return;
        EXPECT_TRUE(engine::save_picture(std::string(folder) + "/" + name + ".png"));
    }
    // Gives the bytes of a picture of the whole screen, so two ways of drawing the same thing can
    // be compared with ==.
    std::string picture_of_all() {
        pass(20);
        EXPECT_TRUE(engine::save_picture(disk_path("$T_seen.png")));
        return _Read_From_Disk("$T_seen.png");
    }
    // A list as popups draw them: labels in a scroll view that is made before its data is known.
    void draw_list(int entries) {
        // New controls go into the display that was made active last. The way back to "main" below
        // is needed, or what a test draws next would land in the list.
        _Active_Display("_scroll_list", 0, 80, 480, 800, true, false, 480, 800);
        // Entries are 60 apart with their centres at i * 60 - 30, so entry 2 lies 90 below the top
        // of the list.
        for (int i = 1; i <= entries; ++i)
            _Create_Label(true, "entry_" + std::to_string(i), 240, i * 60 - 30, 400, 50, "Entry", {}, {},
                          [this, i] { chosen = i; });
        _Active_Display("main");
        pass(20);
    }
    int chosen = 0;
};

TEST_F(Objects, PopupsStandOnTheBlockingBackground) {
    int pressed = 0;
    _Create_Button(true, "below", 240, 300, 200, 52, "Below", [&] { ++pressed; });
    _Create_Textfield(true, "name", 240, 400, 300, 52);
    _Create_Rectangle(true, "kept", 240, 960, 100, 60, "", {}, {}, [&] { pressed += 10; });
    pass(20);

    // What is named here stays above the background and can be touched; the button and the field
    // beneath get neither the tap nor the text.
    _Display_Blocking_Background("img_kept", "0,0,0", 0.7);
    tap("button_below");
    tap("textfield_name");
    engine::type_text("lost");
    EXPECT_EQ(pressed, 0);
    EXPECT_EQ(_Get_Text("textfield_name").text(), "");
    tap("img_kept");
    EXPECT_EQ(pressed, 10);

    draw_list(40);
    // The list starts at 80 and the second entry lies 90 further down.
    tap(240, 80 + 90);
    EXPECT_EQ(chosen, 2);
    keep_picture_of("popup");
    _Msgbox("", "Above all");
    pass(200);
    tap("button__msgbox_1");
    EXPECT_FALSE(msgbox_is_open());

    _Display_Blocking_Light_Background();  // what the popup asked for is being saved
    // Taking the light background away must leave the dark one, as the popup is still open.
    _Remove_Blocking_Light_Background();
    tap("textfield_name");
    engine::type_text("lost");
    EXPECT_EQ(_Get_Text("textfield_name").text(), "") << "it still lies below the popup";

    _Remove("_scroll_list");
    _Display_Blocking_Background();
    // Leaving the screen ends its background too. The field on 902 can be typed in, and back on
    // 901 the button is within reach again: 10 from before and 1 now make 11.
    _Goto("902p");  // as a trip does that has begun meanwhile
    pass(20);
    tap("textfield_name");
    engine::type_text("Zoe");
    EXPECT_EQ(_Get_Text("textfield_name").text(), "Zoe");
    _Goto("901p");
    tap("button_below");
    EXPECT_EQ(pressed, 11);
}

// The text is far too long for the screen. The buttons must still be in reach, and each must lead
// to its own answer.
TEST_F(Objects, LongMessagesKeepTheirButtonsOnTheScreen) {
    std::string conditions;
    for (int i = 0; i < 200; ++i) conditions += "One more sentence of the conditions. ";
    std::string answer;
    const auto hear = [&](const char* what) { return [&answer, what] { answer = what; }; };
    ask(conditions, {.title = "Conditions",
                     .yes = "Accept",
                     .on_yes = hear("yes"),
                     .other = "Later",
                     .on_other = hear("other"),
                     .no = "Decline",
                     .on_no = hear("no")});
    pass(200);
    keep_picture_of("long_message");
    const Point last = Target("button__msgbox_3").first().place_on_screen();
    EXPECT_LT(last.y, 1000);
    engine::press_key("enter");
    EXPECT_EQ(answer, "") << "the key was meant for what it covers";
    // Buttons are numbered in the order yes, other, no, so the third one declines.
    tap("button__msgbox_3");
    EXPECT_EQ(answer, "no");
}

// The key closes a question that can be declined without calling `on_no`; only `on_left` hears of
// it. If yes is the one button, the key counts as pressing it. With two ways to go and no "no",
// the question stays open.
TEST_F(Objects, TheBackKeyLeavesAQuestionThatHasANo) {
    std::string heard;
    const auto hear = [&](const char* what) { return [&heard, what] { heard = what; }; };
    const struct {
        Answers answers;
        const char* heard;
        bool stays = false;
    } cases[] = {
        {{.yes = "Pay", .on_yes = hear("yes"), .on_no = hear("no")}, ""},
        {{.yes = "Pay", .on_yes = hear("yes"), .on_no = hear("no"), .on_left = hear("left")}, "left"},
        {{.yes = "Pay", .on_yes = hear("yes"), .no = ""}, "yes"},
        {{.yes = "Cash", .on_yes = hear("yes"), .other = "Wallet", .on_other = hear("other"), .no = ""},
         "",
         true},
    };
    for (const auto& c : cases) {
        heard.clear();
        ask("Pay?", c.answers);
        pass(200);
        // True also for the question that stays open: the key has been dealt with and must not go
        // on to the screen below.
        EXPECT_TRUE(leave_message());
        EXPECT_EQ(heard, c.heard);
        EXPECT_EQ(msgbox_is_open(), c.stays);
    }
    _Close_Msgbox();
}

TEST_F(Objects, MessagesShowOneAfterTheOther) {
    std::string answers;
    const auto hear = [&](const char* what) { return [&answers, what] { answers += what; }; };
    // The same message twice in a row shows once. The same question twice below is asked twice,
    // since each has an answer of its own to give.
    for (int i = 0; i < 2; ++i) _Msgbox("", "No position");  // told once
    _Msgbox("", "No network");
    for (int i = 0; i < 2; ++i)
        ask("Pay?", {.yes = "Yes", .on_yes = hear("yes "), .no = "No", .on_no = hear("no ")});
    _Msgbox("", "Paid", hear("read"));
    // In turn: OK to "No position", OK to "No network", No to the first question, Yes to the
    // second and OK to "Paid". That gives "no yes read".
    for (const int button : {1, 1, 2, 1, 1}) {
        pass(200);
        tap("button__msgbox_" + std::to_string(button));
    }
    EXPECT_EQ(answers, "no yes read");
    EXPECT_FALSE(msgbox_is_open());
}

TEST_F(Objects, QuestionsThatWaitEndWithWhatTheyAskAbout) {
    ask("Raise your offer?", {.yes = "Yes"});
    ask("Wait longer?", {.yes = "Yes"});
    // Takes away the question that shows and the one waiting behind it.
    _Close_Msgbox();  // a driver has come
    EXPECT_FALSE(msgbox_is_open());

    // The answer leads to another screen while two more wait. The question is dropped with the
    // screen it was asked on, and the plain message comes up on the new one.
    ask("Leave?", {.yes = "Yes", .on_yes = [] { _Goto("902p"); }});
    ask("Wait longer?", {.yes = "Yes"});
    _Msgbox("", "Your photo was sent.");
    pass(300);
    tap("button__msgbox_1");
    pass(300);
    EXPECT_EQ(_a, "902p");
    EXPECT_EQ(_objItem("button__msgbox_1").text(), "OK") << "what only tells something is still true";
}

// Messages outlive the change of screen, but what they were to do afterwards doesn't: `lead` would
// go to 901, and both times the user stays on 902.
TEST_F(Objects, WhatWasToldIsReadOnTheNextScreenAndLeadsNowhereFromThere) {
    const auto lead = [] { _Goto("901p"); };
    _Msgbox("", "No position", lead);
    _Msgbox("", "Your money has arrived.", lead);
    _Goto("902p");  // a driver has come
    for (int i = 0; i < 2; ++i) {
        EXPECT_TRUE(msgbox_is_open());
        pass(200);
        tap("button__msgbox_1");
        EXPECT_EQ(_a, "902p");
    }
    EXPECT_FALSE(msgbox_is_open());
}

TEST_F(Objects, NewsLieBesideWhatIsTypedAndLeadOnFromAnyScreen) {
    static const Screen form{{.number = 908, .create = [] {
                                  entry("first", 60, "First");
                                  entry("second", 300, "Second");
                              }}};
    const auto top = [] { return Target("img__news").first().place_on_screen().y; };
    const auto lead = [] { _Goto("902p"); };
    _Goto("908p");
    // Nobody is typing, so the news lead on at once and nothing has to be tapped.
    lead_on({.about = "free", .text = "He isn't writing.", .lead = lead});
    EXPECT_EQ(_a, "902p");
    _Goto("908p");
    _Focus_Keyboard("textfield_first");
    engine::type_text("Eva");
    // With text in the field, the same call only shows the news. They are placed below the field
    // at 60, so typing goes on undisturbed.
    lead_on({.about = "trip", .text = "Your trip has begun.", .lead = lead});
    pass(300);
    EXPECT_EQ(_a, "908p");
    EXPECT_GT(top(), 100) << "below the field";
    engine::type_text("Eva");

    // News about something else wait behind those that show, while news about the same thing take
    // the place of the old. So "trip" changes its text at once and "other" comes later.
    tell_news({.about = "other", .text = "Another driver will bring your order."});
    tell_news({.about = "trip", .text = "Your trip has ended.", .lead = lead});
    EXPECT_EQ(_objItem("label__news").text(), "Your trip has ended.") << "in the place of what is old";
    // The news come along to another screen, and a tap there still leads on. Then the next in line
    // shows, until its cross is touched.
    _Goto("901p");
    tap("img__news");
    EXPECT_EQ(_a, "902p");
    EXPECT_EQ(_objItem("label__news").text(), "Another driver will bring your order.");
    tap("img__close_news");
    EXPECT_FALSE(Target("img__news").first());
}

TEST_F(Objects, WhatAScreenAsksGoesWithItAlsoWhereNewsHaveLedThere) {
    // Static because the functions of a static screen can't refer to a variable of the test.
    static int looks = 0;
    static const Screen asks{{.number = 911,
                              .create =
                                  [] {
                                      entry("first", 60, "First");
                                      entry("second", 300, "Second");
                                  },
                              .before_load =
                                  [] {
                                      ask("Try again?", {.yes = "Yes"});
                                      _Timer_Create(
                                          1000, [] { ++looks; }, 0);
                                  }}};
    // The work belongs to no screen, but the question is asked while 911 is being opened and so
    // belongs to 911. It has to go when the user leaves, and the timer that was made along with it
    // stops.
    whatever_shows([] { _Goto("911p"); });  // a driver has come
    EXPECT_TRUE(msgbox_is_open());
    _Goto("901p");
    EXPECT_FALSE(msgbox_is_open());
    pass(1000);
    EXPECT_EQ(looks, 0);

    _Goto("911p");
    // From here on, leaving with text in the fields asks first. A tap on the news therefore opens
    // that question instead of leading on, and the question goes once the screen is left after
    // all.
    leave_question_of_screen();
    for (const char* field : {"textfield_first", "textfield_second"}) {
        _Focus_Keyboard(field);
        engine::type_text("Eva");
    }
    tell_news({.about = "trip", .text = "Your trip has ended.", .lead = [] { _Goto("902p"); }});
    tap("img__news");
    EXPECT_TRUE(msgbox_is_open()) << "whether to discard what he has typed";
    _Goto("901p");
    EXPECT_FALSE(msgbox_is_open());
}

// Tapping the news leaves the screen. A question the screen asked goes with it, while one asked
// through `whatever_shows` is still there after the way to 902 and back.
TEST_F(Objects, NewsTakeNoQuestionAwayThatIsAskedOnAnyScreen) {
    const auto read_news = [&] {
        tell_news({.about = "trip", .text = "Your driver has arrived.", .lead = [] { _Goto("902p"); }});
        tap("img__news");
        EXPECT_EQ(_a, "902p");
        _Goto("901p");
    };
    ask("Pay?", {.yes = "Yes"});
    read_news();
    EXPECT_FALSE(msgbox_is_open());
    whatever_shows([] { ask("Do you still need help?", {.yes = "Yes"}); });
    read_news();
    EXPECT_TRUE(msgbox_is_open());
}

TEST_F(Objects, AreNoneOfAUserWhoHasSignedOff) {
    int runs = 0;
    const auto work = [&] { ++runs; };
    UserID = 1;
    work_for(1, [&] {
        // The user changes in the middle of work done for user 1. What that work still wants to
        // run or show on any screen is dropped, while work for nobody runs whoever is signed in.
        UserID = 5;
        whatever_shows(work);
        _Msgbox(anywhere, "", "Your change was lost.");
    });
    EXPECT_EQ(runs, 0);
    EXPECT_FALSE(msgbox_is_open());
    work_for(nobody, [&] { whatever_shows(work); });
    EXPECT_EQ(runs, 1);
    // The user is a global value and would otherwise still be 5 in the next test.
    UserID = 0;
}

TEST_F(Objects, LetterPickersTellTheLetter) {
    std::string letter, told;
    _Create_Textfield(true, "search", 240, 300, 400, 52, "");
    const auto pick = [&](const std::string& what) {
        _Select_Letter(
            "First letter", "1,0,0,1", 22, letter, "textfield_*", "Other_Icons/cancel.png",
            [&] { told += letter + " "; }, [&] { told += "closed "; });
        // The fields that match the pattern are hidden as long as the picker is open, and come
        // back whether a letter was chosen or the picker was closed.
        EXPECT_FALSE(Target("textfield_search").first().is_visible());
        pass(20);
        tap(what);
        EXPECT_TRUE(Target("textfield_search").first().is_visible());
    };
    pick("button__select_letter_A");
    pick("button__select_letter_Z");
    pick("img__select_letter_close");
    EXPECT_EQ(told, "A Z closed ");
    // No picker is left open that the back key would have to close.
    EXPECT_FALSE(leave_question());
}

TEST_F(Objects, AMessageAndThatOfTheFieldItTakesTheUserFromComeInTurn) {
    // The message takes the keyboard from the field, which makes the field's own listener open a
    // second message. Neither may get lost or lie over the other, and after two taps the
    // background must be gone as well.
    _Create_Textfield(true, "code", 240, 300, 400, 52, "", [](const std::string& phase) {
        if (phase == "ended") _Msgbox("", "This code is too short.");
    });
    _Focus_Keyboard("textfield_code");
    _Msgbox("", "Your order is ready.");
    for (int message = 0; message < 2; ++message) {
        EXPECT_TRUE(msgbox_is_open());
        pass(200);
        tap("button__msgbox_1");
    }
    EXPECT_FALSE(msgbox_is_open());
    EXPECT_FALSE(Target("img__msgbox_background").first());
}

TEST_F(Objects, LetterPickersGoWithTheirScreen) {
    std::string letter;
    // The screen is left with the picker still open. Had its cover stayed, the field on 902 could
    // not be typed in.
    _Select_Letter("First letter", "1,0,0,1", 22, letter, "textfield_*", "Other_Icons/cancel.png", [] {});
    _Goto("902p");
    pass(20);
    tap("textfield_name");
    engine::type_text("Zoe");
    EXPECT_EQ(_Get_Text("textfield_name").text(), "Zoe");
}

TEST_F(Objects, SelectionListsAndFormsGoWithTheirScreen) {
    std::string closed;
    selection_opened([&] { closed += "list "; });
    // Only one list is open at a time: announcing the second closes the first, which is why "list"
    // is heard at once.
    selection_opened([&] {
        closed += "next list ";
        _Remove_Blocking_Background();
    });
    EXPECT_EQ(closed, "list ");
    _Display_Blocking_Background();
    form_opened([&] { closed += "form"; });
    // Leaving the screen closes what is still open, the list before the form.
    _Goto("902p");  // by the tab bar, which lies over the list
    EXPECT_EQ(closed, "list next list form");
    pass(20);
    tap("textfield_name");
    engine::type_text("Zoe");
    EXPECT_EQ(_Get_Text("textfield_name").text(), "Zoe");
}

TEST_F(Objects, ScrollViewsHoldAllThatIsPutIntoThem) {
    draw_list(40);
    _Scroll_Display("bottom", 500, "_scroll_list");
    pass(600);
    // The last entry's centre is at 40 * 60 - 30 and it is 50 high, so the content ends at 40 * 60
    // - 5. Less the 800 that show, this is as far as the list scrolls.
    EXPECT_EQ(_Get_Scroll_XY("_scroll_list")->y, 40 * 60 - 5 - 800);
    tap(240, 80 + 800 - 25);
    EXPECT_EQ(chosen, 40);
    EXPECT_EQ(_Get_Scroll_XY("_scroll_other"), std::nullopt);

    _Goto("902p");
    // Both screens now have a list of the same name. Removing it on 901 takes the entries there
    // with it and leaves those of 902 alone.
    draw_list(2);
    EXPECT_TRUE(Target("_scroll_list").first().is_visible()) << "another screen's view of the same name";
    _Goto("901p");
    _Remove("_scroll_list");
    EXPECT_EQ(_objItem("label_entry_40"), Object());
    EXPECT_TRUE(Target("label_entry_2").first()) << "the other screen's";
}

TEST_F(Objects, FormsScrollWhereverTheFingerComesDown) {
    _Active_Display("_scroll_form", 0, 0, 480, 1000, true, false, 480, 1000);
    _Create_Textfield(true, "model", 240, 300, 400, 52, "Sedan");
    _Create_Textbox(true, "notes", 240, 500, 400, 120, "Two doors");
    _Create_Button(true, "save", 240, 700, 400, 52, "Save", [] { ADD_FAILURE() << "a drag is no press"; });
    const Object box = card("offer", 240, 860, 400, 120, [] { ADD_FAILURE() << "a drag is no tap"; });
    // An empty label far down makes the content longer than the view; otherwise there would be
    // nothing to scroll.
    _Create_Label(true, "end", 0, 2000, 1, 1, "");
    pass(20);
    // These are the places of the text field, the text box, the button and the card. Each gets the
    // finger first, and has to give it up to the form once the finger turns out to be dragging.
    for (const double y : {300, 500, 700, 860}) {
        _Scroll_XY_Transition(0, 0, 0, "_scroll_form");
        engine::touch_screen(Phase::began, 240, y);
        for (int i = 1; i <= 10; ++i) {
            engine::touch_screen(Phase::moved, 240, y - i * 15);
            pass(8);
        }
        engine::touch_screen(Phase::ended, 240, y - 150);
        EXPECT_GT(_Get_Scroll_XY("_scroll_form")->y, 50) << "from " << y;
        EXPECT_FALSE(engine::focused_field()) << "who scrolls wants no keyboard, from " << y;
        EXPECT_EQ(box.alpha(), 1) << "nothing stays pressed, from " << y;
    }
}

TEST_F(Objects, FieldsGiveTheWordThatIsBeingTyped) {
    std::string heard;
    const FieldListener listener = [&](const std::string& phase) {
        // The pattern fits the field as well as the box that takes its place in the second round,
        // so one listener serves both.
        if (phase == "editing") heard += _Get_Text("*_note").text() + ";";
    };
    _Create_Textfield(true, "note", 240, 300, 400, 52, "", listener);
    for (const char* field : {"textfield_note", "textbox_note"}) {
        heard.clear();
        tap(field);
        engine::type_text("At the ");
        // With `true`, the text is a word the keyboard is still working on. It already counts as
        // content, and the next text replaces it: "ga" becomes "gate" and not "gagate".
        engine::type_text("ga", true);
        EXPECT_EQ(_Get_Text(field).text(), "At the ga") << "as when an icon sends it now";
        EXPECT_EQ(heard, "At the ;At the ga;");
        engine::type_text("gate");
        EXPECT_EQ(_Get_Text(field).text(), "At the gate");
        // Setting the text must also drop the unfinished word, or it would come back into the
        // emptied field.
        _Text(field, "");
        engine::type_text("Hi", true);
        _Text(field, "");
        EXPECT_EQ(_Get_Text(field).text(), "") << "sent, and ready for the next one";
        _Remove(field);
        _Create_Textbox(true, "note", 240, 300, 400, 120, "", "", listener);
    }
}

TEST_F(Objects, FieldsWithoutEmojiTakeTheTextAroundThem) {
    _InputType(_Create_Textfield(true, "note", 240, 300, 400, 52), "no-emoji");
    _Create_Textbox(true, "note", 240, 500, 400, 120, "", "no-emoji");
    for (const char* field : {"textfield_note", "textbox_note"}) {
        _Focus_Keyboard(field);
        // Emoji are left out one character at a time, so of the keycap the plain 1 remains.
        for (const char* typed : {"Gate ", "🙂", "⭐", "1️⃣", " señora"}) engine::type_text(typed);
        // The cursor now stands before the last "a". The clock that is left out must not move it,
        // so "it" goes in there and "señora" becomes "señorita".
        engine::press_key("left");
        for (const char* typed : {"⏰", "it"}) engine::type_text(typed);
        EXPECT_EQ(_Get_Text(field).text(), "Gate 1 señorita");
    }
}

// As keyboards for Arabic, Persian and Hindi write them.
TEST_F(Objects, NumbersHaveTheUsualDigitsWhateverTheKeyboardWrites) {
    const Object field = _Create_Textfield(true, "code", 240, 300, 400, 52);
    // The Arabic, Persian and Hindi digits are turned into 0-9 and the Arabic decimal sign into a
    // dot, so what comes out reads 12345.6 in each of these types of field.
    for (const char* type : {"number", "phone", "email"}) {
        _Text(field, "");
        _InputType(field, type);
        _Focus_Keyboard(field);
        for (const char* typed : {"١٢", "۳۴", "५", "٫", "6"}) engine::type_text(typed);
        EXPECT_EQ(_Get_Text(field).text(), "12345.6") << type;
    }
}

TEST_F(Objects, WheelsTurnWithoutScrollingTheirForm) {
    // The content is twice as high as the view, so the form could scroll if the wheel let the drag
    // through.
    _Active_Display("_scroll_form", 0, 0, 480, 1000, true, false, 480, 2000);
    _Create_Picker(true, "year", 240, 500, "Sample_Picker_2.png", 100, "center", 1,
                   {"2021", "2022", "2023", "2024", "2025", "2026"});
    pass(20);
    const auto turn = [&] {
        engine::touch_screen(Phase::began, 240, 500);
        for (int i = 1; i <= 10; ++i) {
            engine::touch_screen(Phase::moved, 240, 500 - i * 10);
            pass(8);
        }
        engine::touch_screen(Phase::ended, 240, 400);
    };
    // The wheel stays where it is when it is locked itself, and also when just the form around it
    // is locked.
    for (const char* locked : {"_scroll_form", "picker_year"}) {
        _Enabled(locked, false);
        turn();
        EXPECT_EQ(_Get_Text("picker_year").text(), "2021") << locked;
        _Enabled(locked, true);
    }
    // Back to the top, since a drag over a locked wheel may have moved the form; the last check
    // needs 0 as its start.
    _Scroll_XY_Transition(0, 0, 0, "_scroll_form");
    turn();
    EXPECT_NE(_Get_Text("picker_year").text(), "2021");
    EXPECT_EQ(_Get_Scroll_XY("_scroll_form")->y, 0);
}

TEST_F(Objects, BoxAndTextShareAName) {
    _default_cornerRadius_(12);
    // The first label draws only the box and the second only the text, both as label_total.
    // Reading the text must find the one that has it, not the empty box.
    _Create_Label(true, "total", 240, 300, 200, 60, "", false, true);
    _Create_Label(true, "total", 240, 300, 200, 60, "$ 5", true, false);
    EXPECT_EQ(_Get_Text("label_total").text(), "$ 5");
    _Text("label_total", "$ 7");
    _Text_Color_RGB_Alpha("label_total", 1, 0, 0, 1);
    EXPECT_EQ(_Get_Text("label_total").text(), "$ 7");
    keep_picture_of("label");
    // A label drawn again replaces the one of its own kind and leaves the other, so there are two
    // and not three.
    _Create_Label(true, "total", 240, 300, 200, 60, "$ 9", true, false);
    EXPECT_EQ(Target("label_total").all().size(), 2u) << "drawn again it takes its own place";
    EXPECT_EQ(_Get_Text("label_total").text(), "$ 9");
    _Remove("label_total");
    EXPECT_FALSE(_Is_Visible("label_total"));

    _default_anchorXY_(0, 0);
    const Object row = _Create_Label(true, "row", 20, 300, 200, 60, "One line");
    _default_anchorXY_(0.5, 0.5);
    // The label keeps the corner anchor it was made with although the default has changed
    // meanwhile, so 340 is taken as it stands.
    _Text(row, "Another", 340, "", true, 18);
    EXPECT_EQ(row.position().y, 340);
}

TEST_F(Objects, BoxesThatAreAskedForAreFilledWhateverTheDefaultsShow) {
    // Draws the same box under each default. The pictures must match, because a label that asks
    // for its box gets it filled in any case.
    const auto seen = [&](bool filled_by_default) {
        _default_text_isbackColorVisible_(filled_by_default);
        _Create_Label(true, "row", 240, 300, 200, 60, "", false, true);
        return picture_of_all();
    };
    _default_text_backColor_RGB_Alpha_(0.9, 1, 0.8, 1);
    _default_text_isborderVisible_(true);
    const std::string filled = seen(true);
    // Compared inside EXPECT_TRUE, as EXPECT_EQ would print the bytes of both pictures when they
    // differ.
    EXPECT_TRUE(seen(false) == filled);
}

TEST_F(Objects, TextsTakeTheFontOfAFile) {
    const std::string text = "Seek your fortune";
    _default_font_("", false, 30);
    const double own = _Get_Text_Width(text);
    // A font that can't be found falls back to the default one, so the text is exactly as wide as
    // before.
    _default_font_("Missing.ttf", false, 30);
    EXPECT_EQ(_Get_Text_Width(text), own);
    // Needs this font installed on the machine; the copy throws if it is missing. Its width
    // differs from the default, which proves that the file was used.
    std::filesystem::copy_file("/usr/share/fonts/opentype/inter/InterDisplay-Black.otf",
                               disk_path("$T_Game.otf"));
    _default_font_("$T_Game.otf", false, 30);
    EXPECT_NE(_Get_Text_Width(text), own);
}

TEST_F(Objects, PanelsKeepTheOrderOfTheirParts) {
    int accepted = 0;
    _Create_Rectangle(true, "offer_ground", 240, 300, 400, 200, "", {}, {}, block_touches);
    _Create_Rectangle(true, "offer_accept", 240, 300, 100, 50, "", {}, {}, [&] { ++accepted; });
    const Object map = _Create_Rectangle(true, "map", 240, 520, 480, 1040, "", {}, {}, block_touches);
    // Parts moved by a pattern keep their order among themselves. If the ground came to lie on
    // top, it would swallow the tap meant for the button.
    _To_Front("img_offer_*");
    tap("img_offer_accept");
    EXPECT_EQ(accepted, 1);
    _To_Back("img_offer_*");
    // The map covers the panel now that the panel lies at the back, so it has to go before the
    // button can be reached.
    map.remove();
    tap("img_offer_accept");
    EXPECT_EQ(accepted, 2);
}

TEST_F(Objects, FingersSlideOffAControlToLeaveIt) {
    std::string told;
    // With a handler for the end alone, this is a tap, which a finger that slides off takes back.
    // The second control also hears the press, so it hears the release too, wherever the finger is
    // by then.
    _Create_Rectangle(true, "cancel_trip", 240, 300, 60, 60, "", {}, {}, [&] { told += "cancel "; });
    _Create_Rectangle(
        true, "record", 240, 500, 60, 60, "", [&] { told += "record "; }, {}, [&] { told += "send "; });
    for (const double y : {300, 500}) {
        engine::touch_screen(Phase::began, 240, y);
        engine::touch_screen(Phase::moved, 240, y + 100);
        engine::touch_screen(Phase::ended, 240, y + 100);
    }
    EXPECT_EQ(told, "record send ");
    tap("img_cancel_trip");
    EXPECT_EQ(told, "record send cancel ");
}

TEST_F(Objects, CardsAndRowsPaleUnderTheFinger) {
    int taps = 0;
    const Object box = card("touched", 240, 300, 200, 80, [&] { ++taps; });
    const auto nothing = [](const RowEvent&) {};
    const Object table =
        _Create_Table("choices", 240, 700, 480, 200, nothing, [&](const RowEvent&) { ++taps; });
    _Insert_Row(table, 0, 80, false, "choice");
    pass(1);
    // The table is 200 high about 700, so it begins at 600 and the centre of its first row, 80
    // high, lies at 640.
    for (const auto& [part, y] : {std::pair(box, 300), std::pair(engine::shown_row(table, 0), 640)}) {
        taps = 0;
        engine::touch_screen(Phase::began, 240, y);
        EXPECT_LT(part.alpha(), 1) << y;
        engine::touch_screen(Phase::moved, 240, 400);
        EXPECT_EQ(part.alpha(), 1) << y;
        // Coming back to the part makes it pale again, and lifting the finger there still counts
        // as one tap.
        engine::touch_screen(Phase::moved, 240, y);
        EXPECT_LT(part.alpha(), 1) << y;
        engine::touch_screen(Phase::ended, 240, y);
        EXPECT_EQ(part.alpha(), 1) << y;
        EXPECT_EQ(taps, 1) << y;

        // The message opens while the finger is down and takes the rest of the touch. The part
        // must not stay pale for want of an end.
        engine::touch_screen(Phase::began, 240, y);
        _Msgbox("", "Look");
        engine::touch_screen(Phase::ended, 240, y);
        _Close_Msgbox();
        EXPECT_EQ(part.alpha(), 1) << "a message took the finger at " << y;
    }
}

TEST_F(Objects, WhatLiesAtTheBackIsTouched) {
    int touched = 0;
    _Create_Rectangle(true, "photo", 240, 300, 400, 200, "", {}, {}, [&] { ++touched; });
    // The back of the screen's objects is still in front of the empty screen, so nothing hides the
    // picture from the finger.
    _To_Back("img_photo");
    tap("img_photo");
    EXPECT_EQ(touched, 1);
}

TEST_F(Objects, FramesFollowTheirPicture) {
    const auto seen = [&](double width) {
        const Object photo =
            _Create_Rectangle(true, "photo", 240, 300, width, 200, "Illustrations/Welcome.png");
        // One picture is made 150 wide and the other brought down from 300. If the frame kept its
        // first size, the two screens would differ.
        _Width(photo, 150);
        return picture_of_all();
    };
    _default_image_borderColor_RGB_Alpha_(1, 0, 0, 1);
    const std::string narrow = seen(150);
    EXPECT_TRUE(seen(300) == narrow);
}

TEST_F(Objects, PanelsThatTurnBackHalfWayEndWhereTheyBegan) {
    int done = 0;
    for (const char* part : {"offer_back", "offer_wait"}) _Create_Rectangle(true, part, 240, 100, 50, 50, "");
    const auto slide = [&](double by) {
        _Transition("img_offer_*", "slide", "moveBy", {.y = by, .time = 300, .on_complete = [&] { ++done; }});
    };
    // The way back begins half way, but counts from where the first move was to end: 100 + 390 -
    // 390 is 100. Counted from the place reached so far, the panel would end too high.
    slide(390);
    pass(150);
    slide(-390);
    pass(400);
    EXPECT_EQ(_Get_Y("img_offer_back"), 100);
    EXPECT_EQ(_Get_Y("img_offer_wait"), 100);
    // One call for each transition and not for each of its two parts, and the one that was
    // interrupted is counted too.
    EXPECT_EQ(done, 2);
    slide(-390);
    // A part that goes during the move must not keep the transition from being completed.
    _Remove("img_offer_back");
    pass(400);
    EXPECT_EQ(done, 3);
}

TEST_F(Objects, WhatFadesOutCanComeBackHalfWay) {
    const Object drum = _Create_Rectangle(true, "drum", 240, 100, 50, 50, "");
    const auto change = [&](const char* kinds, double time, double to) {
        _Transition(drum, "fade", kinds, {.time = time, .x_scale = to, .y_scale = to, .rotation = to});
    };
    // This would end at 500 ms with alpha 0, scale 3 and rotation 3. The second call comes at 200
    // ms and is over long before, so the first must be given up, or it would have the last word.
    change("fadeOut,scaleTo,rotation", 500, 3);
    pass(200);
    change("fadeIn,scaleTo,rotation", 100, 2);
    pass(500);
    EXPECT_EQ(drum.alpha(), 1);
    EXPECT_EQ(drum.scale().x, 2);
    EXPECT_EQ(drum.rotation(), 2);
}

TEST_F(Objects, GroupsTurnAndGrowAboutTheirOrigin) {
    _Active_Display("disc", 240, 300, 100, 100);
    const Object hub = _Create_Circle(true, "hub", 0, 0, 40), pin = _Create_Circle(true, "pin", 0, 120, 10);
    _Active_Display("main");
    // A quarter turn clockwise takes the pin from 120 below the centre to its left, and the scale
    // makes that 180. So it stands at 60, and the hub, which lies at the origin, doesn't move.
    _Rotation("_group_disc", 90);
    _Scale("_group_disc", 1.5, 1.5);
    EXPECT_NEAR(hub.place_on_screen().x, 240, 0.1);
    EXPECT_NEAR(hub.place_on_screen().y, 300, 0.1);
    EXPECT_NEAR(pin.place_on_screen().x, 240 - 1.5 * 120, 0.1);
    // Also with a different scale for each direction, the origin stays in its place.
    _Scale("_group_disc", 2, 1);
    EXPECT_NEAR(hub.place_on_screen().x, 240, 0.1);
}

TEST_F(Objects, TwoFingersZoomAPicture) {
    const auto zoom = [](const Touch& touch) {
        const Point by = _Get_Multi_Touch_Move();
        _XY(touch.target, _Get_X(touch.target) + by.x, _Get_Y(touch.target) + by.y);
        _Scale(touch.target, _Get_Multi_Touch_Scale(), _Get_Multi_Touch_Scale());
    };
    for (const char* name : {"first", "second"}) {  // the first goes while fingers are on it
        const Object photo = _Create_Rectangle(true, name, 240, 520, 300, 300, "", {}, zoom);
        pass(20);
        engine::touch_screen(Phase::began, 200, 520, 1);
        engine::touch_screen(Phase::began, 280, 520, 2);
        // The fingers were 80 apart and now are 160, so the picture is twice as large.
        engine::touch_screen(Phase::moved, 360, 520, 2);
        engine::pump(100);  // moves come with the next frame
        EXPECT_EQ(photo.scale().x, 2) << name;
        engine::touch_screen(Phase::moved, 210, 520, 1);
        engine::pump(100);
        // The first finger has moved by 10 and so has the picture. The 80 of the second finger
        // have gone into the size alone.
        EXPECT_EQ(photo.position().x, 250) << name;
        // The fingers are still down on an object that is gone. The second round uses the same
        // numbers, so anything left over from this gesture would show there.
        if (name == std::string("first")) photo.remove();
        engine::touch_screen(Phase::ended, 210, 520, 1);
        engine::touch_screen(Phase::ended, 360, 520, 2);
    }
}

TEST_F(Objects, OnlyTheTouchedObjectIsTapped) {
    int taps = 0;
    _Create_Rectangle(true, "help", 240, 520, 200, 400, "", [] { _Msgbox("", "Help"); });
    pass(20);
    engine::touch_screen(Phase::began, 240, 500);
    pass(200);
    const Point button = Target("button__msgbox_1").first().place_on_screen();
    // The finger slides from the picture onto the new button and is lifted there. A tap needs both
    // ends of the touch on the same object, so the message stays open.
    engine::touch_screen(Phase::moved, button.x, button.y);
    engine::touch_screen(Phase::ended, button.x, button.y);
    EXPECT_TRUE(msgbox_is_open()) << "opened by a finger that came down before there was a button";
    tap("button__msgbox_1");
    EXPECT_FALSE(msgbox_is_open());

    _Create_Rectangle(true, "sensor", 240, 520, 200, 400, "", {}, {}, [&] { ++taps; });
    pass(20);
    // Nearly invisible is still visible to the finger, so an area can be made touchable without
    // being seen.
    _Alpha("img_sensor", 0.01);
    tap("img_sensor");
    EXPECT_EQ(taps, 1);
    _Transition("img_sensor", "fade", "fadeOut", {.time = 100});
    pass(200);
    tap("img_sensor");
    EXPECT_EQ(taps, 1) << "what has faded out is gone for the finger too";
}

TEST_F(Objects, AHeldButtonHearsItsReleaseWhileTheMapBelowItMovesOn) {
    std::string heard;
    _Create_Rectangle(
        true, "voice", 240, 500, 60, 60, "", [&] { heard += "press "; }, {}, [&] { heard += "release"; });
    pass(20);
    engine::touch_screen(Phase::began, 240, 500);
    // A map is drawn and put at the back while the button is held. The button has to keep the
    // touch, or it would never hear the release.
    _Create_Rectangle(true, "map", 240, 520, 480, 1040, "", [] {}).to_back();
    pass(20);
    engine::touch_screen(Phase::ended, 240, 500);
    EXPECT_EQ(heard, "press release");
}

TEST_F(Objects, RowsShareNamesAndAreSwitchedOffTogether) {
    std::string touched;
    // The first argument `false` keeps these controls out of the registry, since the same name may
    // occur in each row. A touched control still knows its name, which is how the handler learns
    // what was meant.
    const Object table = _Create_Table("options", 240, 520, 480, 400, [&](const RowEvent& event) {
        _Create_Checkbox(false, "Resp_" + event.data[1].text(), 40, 30, false, "",
                         [&](const Touch& touch) { touched += name_of(touch.target); });
        _Create_Button(false, "Add_" + event.data[1].text(), 400, 30, 100, 40, "Add",
                       [&](const Touch& touch) { touched += " " + name_of(touch.target); });
        _Create_Label(false, "option", 200, 30, 200, 40, event.data[2]);
    });
    for (int i = 1; i <= 3; ++i) _Insert_Row(table, 0, 60, false, i, "Cheese");
    pass(20);
    EXPECT_FALSE(Target("label_option").first()) << "no entry in the registry";
    // The table begins at 320 and rows are 60 high, so 90 further down is the middle of the
    // second.
    tap(40, 320 + 90);
    EXPECT_EQ(touched, "checkbox_Resp_2");
    tap(400, 320 + 90);
    EXPECT_EQ(touched, "checkbox_Resp_2 button_Add_2");
    // Switching the table off reaches the controls inside its rows, though none can be found by
    // name.
    _Enabled(table, false);
    tap(40, 320 + 90);
    EXPECT_EQ(touched, "checkbox_Resp_2 button_Add_2");
}

TEST_F(Objects, CategoryRowsStayAtTheTop) {
    std::string touched;
    const auto render = [](const RowEvent& event) {
        _default_anchorXY_(0, 0);
        _Create_Label(true, "row_" + event.data[1].text(), 0, 0, 200, 40, event.data[1]);
    };
    const Object table = _Create_Table("items", 240, 520, 480, 400, render,
                                       [&](const RowEvent& event) { touched += event.data[1].text(); });
    _Insert_Row(table, 0, 80, true, "photo");
    for (int i = 1; i <= 20; ++i) _Insert_Row(table, 0, 50, false, i);
    _Insert_Row(table, 0, 80, true, "more");
    for (int i = 21; i <= 40; ++i) _Insert_Row(table, 0, 50, false, i);
    pass(20);
    EXPECT_EQ(_default_anchorX, 0.5) << "a renderer's style is its own";
    const double top = Target("label_row_photo").first().place_on_screen().y;
    // At 600 the photo row would be out of sight, but it is a category and stays at the top, where
    // it covers what scrolls below.
    _Scroll_XY_Transition(0, 600, 0, table);
    pass(20);
    EXPECT_EQ(Target("label_row_photo").first().place_on_screen().y, top);
    tap(400, top + 40);
    EXPECT_EQ(touched, "") << "the row below it can't be seen";
    // This point is at 600 + 90 in the content. Less 80 for the category that is 610, which in
    // rows of 50 is the thirteenth.
    tap(400, top + 90);
    EXPECT_EQ(touched, "13");
    // The next category begins at 80 + 20 * 50 = 1080, here 30 below the top. The first is 80 high
    // and has to make room, so it is pushed up by 50.
    _Scroll_XY_Transition(0, 1050, 0, table);
    EXPECT_EQ(Target("label_row_photo").first().place_on_screen().y, top - 50) << "pushed out by the next";
    _Scroll_XY_Transition(0, 1300, 0, table);
    EXPECT_EQ(Target("label_row_more").first().place_on_screen().y, top);
    EXPECT_FALSE(Target("label_row_photo").first());
    _Scroll_XY_Transition(0, 0, 0, table);
    EXPECT_EQ(Target("label_row_photo").first().place_on_screen().y, top);
}

TEST_F(Objects, ListsFollowAFingerBelowWhichTheyAreDrawnAgain) {
    const Object table = _Create_Table("cart", 240, 520, 480, 400, [](const RowEvent&) {});
    for (int i = 1; i <= 40; ++i) _Insert_Row(table, 0, 50, false, i);
    pass(20);
    engine::touch_screen(Phase::began, 240, 600);
    // The row under the finger is drawn anew while it is held. The drag has to go on with the
    // table and must not end with the old row.
    _Reload_Rows(table);
    pass(20);
    for (double y = 580; y >= 440; y -= 20) engine::touch_screen(Phase::moved, 240, y);
    EXPECT_GT(_Get_Content_Position(table), 50);
    engine::touch_screen(Phase::ended, 240, 440);
}

TEST_F(Objects, ARowThatComesUnderTheFingerIsNotChosen) {
    std::string chosen;
    const Object table = _Create_Table(
        "requests", 240, 520, 480, 400, [](const RowEvent&) {},
        [&](const RowEvent& event) { chosen += event.data[1].text(); });
    // The list is filled anew between press and release. The finger chose nothing in the new list,
    // so the row that has come under it must not be taken; a full tap afterwards is.
    for (const std::string newest : {"first", "second"}) {
        engine::touch_screen(Phase::began, 240, 345);
        _Delete_All_Rows(table);
        _Insert_Row(table, 0, 50, false, newest);
        pass(20);
        engine::touch_screen(Phase::ended, 240, 345);
        EXPECT_EQ(chosen, "");
    }
    tap(240, 345);
    EXPECT_EQ(chosen, "second");
}

TEST_F(Objects, TimersOfAScreenServeEveryVisit) {
    // The screen is first opened inside the completion of a request, and its timer must not be
    // bound to that one visit. It rests while 901 shows and ticks on the next visit as well.
    VisitOf::request().run([] { _Goto("902p"); });  // as the completion of a request does
    ticks = 0;
    _Goto("901p");
    pass(3000);
    EXPECT_EQ(ticks, 0);
    _Goto("902p");
    pass(1000);
    EXPECT_EQ(ticks, 1);
    EXPECT_TRUE(msgbox_is_open());
}

TEST_F(Objects, TimersFollowTheCompletionThatStartedThemToItsNextScreen) {
    for (const bool user_moves_on : {false, true}) {
        // Optional, so that a timer that never ran can't pass for one that found the visit still
        // going on.
        std::optional<bool> is_over;
        VisitOf::request().run([&] {
            // The timer is made on 901, just before the completion itself moves on to 902. That
            // step belongs to the same visit, so the visit is over only if the user then goes
            // elsewhere.
            _Timer_Create(500, [&] { is_over = visit_is_over(); });
            _Goto("902p");
        });
        if (user_moves_on) _Goto("901p");
        pass(500);
        EXPECT_EQ(is_over, user_moves_on);
    }
}

TEST_F(Objects, LateAnswersWorkOnTheScreenThatAsked) {
    const auto create_texts = [](const std::string& content) {
        text("both", 100, 100, 200, 30, content, look::body, look::ink);
        text("only_" + content, 100, 140, 200, 30, content, look::body, look::ink);
    };
    create_texts("here");
    // Remembers that the request was made on 901. What is later run through it works there,
    // whichever screen shows by then.
    const VisitOf request = VisitOf::request();
    _Goto("902p");
    create_texts("there");
    const auto answer = [&] {
        Object drawn;
        // "both" exists on both screens and has to be found on 901; "only_there" exists on 902
        // alone and must not be found. Drawing works out of sight, while a message and a blocking
        // background are not shown at all, as they would disturb the user on 902.
        request.run([&] {
            _Text("label_both", "late");
            _Text("label_only_there", "late");
            _Active_Display("main");
            drawn = _Create_Label(true, "drawn", 200, 300, 100, 30, "drawn");
            _Msgbox("", "Late");
            _Display_Blocking_Background();
        });
        EXPECT_EQ(_Get_Text("label_both").text(), "there");
        EXPECT_EQ(_Get_Text("label_only_there").text(), "there");
        EXPECT_FALSE(drawn.is_visible());
        EXPECT_FALSE(msgbox_is_open());
        EXPECT_FALSE(_objItem("img__popup_block_background"));
        // The late work must also leave the current screen as it was, or later lookups by name
        // would search the wrong one.
        EXPECT_EQ(screen_in_use(), 902);
        return drawn;
    };
    answer();
    _Goto("901p");
    EXPECT_EQ(_Get_Text("label_both").text(), "late");
    EXPECT_TRUE(_objItem("label_drawn").is_visible());

    _Goto("902p");
    // Now the screen that asked is gone. The late work still runs without harm to 902, and what it
    // draws doesn't last.
    remove_scene("901p");
    const Object drawn = answer();
    pass(50);
    EXPECT_FALSE(drawn) << "its screen is gone";
}

TEST_F(Objects, LateAnswersEndNothingThatALaterVisitHasBegun) {
    std::string letter, closed;
    const Object control = button("pay", 500, "Pay", [] {});
    Wait wait{control, wait_picture("wait", 240, 600)};
    const VisitOf request = VisitOf::request();
    wait(true);
    _Display_Blocking_Background();
    _Goto("902p");
    // The same screen again, but another visit: the request made before belongs to the first.
    _Goto("901p");
    EXPECT_FALSE(_objItem("img__popup_block_background"));
    wait(false);

    // The second visit opens the same things that the late answer is about to close. The answer
    // finds them by name, so only the visit tells them apart.
    _Display_Blocking_Background();
    _Display_Blocking_Light_Background();
    wait(true);
    selection_opened([&] { closed += "list "; });
    form_opened([&] { closed += "form "; });
    const Object field = entry("note", 300, "Note");
    _Focus_Keyboard(field);
    const auto answer = [&] {
        wait(false);
        _Remove_Blocking_Background();
        _Remove_Blocking_Light_Background();
        _Hide_Keyboard();
        _Close_Select();
        selection_opened([&] { closed += "late list "; });
        form_opened([&] { closed += "late form "; });
        _Select_Letter("First letter", "1,0,0,1", 22, letter, "", "Other_Icons/cancel.png", [] {});
    };
    request.run(answer);
    // Nothing of this visit has changed: the control is still waiting, both backgrounds stand, the
    // field has the keyboard and no picker has opened.
    EXPECT_FALSE(control.is_enabled());
    EXPECT_TRUE(_objItem("img__popup_block_background"));
    EXPECT_TRUE(_objItem("img__popup_block_light_background"));
    EXPECT_EQ(engine::focused_field(), field);
    EXPECT_FALSE(_objItem("img__select_letter"));
    EXPECT_EQ(closed, "");
    ask("Pay?", {.yes = "Yes"});
    // The question was asked by the present visit, so the late call doesn't close it.
    request.run([] { _Close_Msgbox(); });
    EXPECT_TRUE(msgbox_is_open());
    _Close_Msgbox();
    _Goto("902p");
    // The late list didn't close the open one, as a list of this visit would have done. Each of
    // the four hears of it when the screen is left.
    EXPECT_EQ(closed, "list late list form late form ");
    // TearDown takes away only the other background, so this one would still be there for the next
    // test.
    _Remove_Blocking_Light_Background();
}

TEST_F(Objects, TimersMadeWithAScreenAreHeardOnAnyOther) {
    static Timer search = 0;
    static const Screen searches{{.number = 904, .create = [] {
                                      // Made while the screen is being built and not by
                                      // `screen_timer`, so it goes on ticking after the screen has
                                      // been left, even though a request's completion opened it.
                                      search = _Timer_Create(
                                          1000, [] { _Msgbox("", "Found"); }, 0);
                                  }}};
    VisitOf::request().run([] { _Goto("904p"); });
    _Goto("901p");
    pass(1000);
    EXPECT_TRUE(msgbox_is_open());
    // It repeats without end and would bring its message into the tests that follow.
    _Timer_Cancel(search);
}

TEST_F(Objects, TextsTooLongForTheirLineStayWithinIt) {
    const std::string address = "Avenida 28 Norte 239, Agua Clara, Playa Caribe, Costa Caribe, México";
    const Object line = text("address", 24, 60, 300, 22, address, look::strong, look::ink);
    EXPECT_LE(engine::text_size(line).height, 22);
    // Only what is drawn gets smaller or shorter; the object still gives the whole text.
    EXPECT_EQ(line.text(), address);

    const auto label_in = [](double size) {
        _default_font_("", false, size);
        return _Create_Label(true, "trip", 240, 200, 420, 30, "");
    };
    // Sets the text at size 15 in a label made at another size. The result must depend on the new
    // size alone, so both labels give the same height.
    const auto height_of = [&](const Object& label) {
        _Text(label, address, 185, "", false, 15);
        return engine::text_size(label).height;
    };
    const double height = height_of(label_in(15));
    EXPECT_EQ(height_of(label_in(24)), height) << "whatever font it was made in";
    const Object lowered = _Create_Label(true, "lowered", 240, 250, 300, 0, address);
    // Made without a height, the label has no limit to keep to. The text has to be fitted when the
    // height is set afterwards.
    lowered.resize(300, 30);
    EXPECT_LE(engine::text_size(lowered).height, 30);

    const double two_lines = _Get_Text_Height("a\nb", 300, "", true, 20);
    _default_font_("", true, 20);
    // The label has room for two lines and the text has five, four of them empty. If those
    // counted, "None" would be shrunk for nothing, so the text may be higher than its label here.
    const Object note = _Create_Label(true, "note", 240, 300, 300, two_lines, "None\n\n\n\n");
    EXPECT_GT(engine::text_size(note).height, two_lines) << "empty lines at the end make no text smaller";
}

TEST_F(Objects, GoingNowhereStaysOnTheScreen) {
    _Goto("902p");
    _Goto("");
    EXPECT_EQ(_a, "902p");
    EXPECT_FALSE(Target("img__flying_box").first());
}

TEST_F(Objects, TheWayBackLeavesOutScreensThatLeadOnByThemselves) {
    // One screen moves on before it is loaded and the other once it is active. Going back to
    // either would lead straight to 907 again, so the way back has to skip them and end at 902.
    const auto lead_on = [] { _Goto("907p"); };
    static const Screen before{{.number = 905, .before_load = lead_on}},
        after{{.number = 906, .active = lead_on}},
        page{{.number = 907, .create = [] { band_head("back", "Page"); }}};
    for (const char* between : {"905p", "906p"}) {
        _Goto("902p");
        _Goto(between);
        EXPECT_EQ(_a, "907p");
        form0_Portrait_back_key_press();
        EXPECT_EQ(_a, "902p") << between;
    }
}

TEST_F(Objects, EachScreenHasATabBarOfItsOwn) {
    tabbar_opciones = {"Home", "Business", "Favorite", "Wallet", "Profile"};
    _Create_Floating_Tabbar(1);
    // Drawing the bar again on the same screen replaces it, so one is left and not two.
    _Create_Floating_Tabbar(0);
    EXPECT_EQ(Target("_group_floating_tabbar*").all().size(), 1u);
    const Object left = Target("_group_floating_tabbar").first();
    _Goto("902p");
    _Create_Floating_Tabbar(0);
    EXPECT_TRUE(left) << "its screen may still be sliding out";
}

TEST_F(Objects, WhoIsSentForSomethingComesBackUnlessATabIsTouched) {
    static const Screen first{{.number = 906}};
    _Goto("906p");
    go_for("901p", [] { _Goto("906p"); });
    // A detour in the middle of the errand, which then sends the user to 901 for a second reason.
    // The ways back are used in reverse order: first to 902, then to 906.
    _Goto("902p");
    go_for("901p", [] { _Goto("902p"); });
    go_back("");
    EXPECT_EQ(_a, "902p");
    _Goto("901p");
    EXPECT_TRUE(is_awaited()) << "that was a detour";
    go_back("");
    EXPECT_EQ(_a, "906p");
    go_for("901p", [] { _Goto("906p"); });
    // Touching a tab gives the errand up. Nobody waits on 901 any more, so `go_back` uses the
    // screen it is given.
    tabbar_click(4);
    _Goto("901p");
    EXPECT_FALSE(is_awaited());
    go_back("902p");
    EXPECT_EQ(_a, "902p");
}

TEST_F(Objects, ScreensAreBuiltAboutTheCentresOfTheirObjects) {
    static const Screen follows_a_list{
        {.number = 905, .create = [] { _Create_Label(true, "corner", 30, 40, 20, 20, "x"); }}};
    // Set on the screen that is being left, as a list may do. It must not shift the objects of the
    // screen that is built next.
    _default_anchorXY_(0, 0);
    _Goto("905p");
    EXPECT_EQ(Target("label_corner").first().anchor().x, 0.5);
}

TEST_F(Objects, FieldsShowAgainWithTheirScreen) {
    _Goto("902p");
    _Goto("901p");
    // The pattern is meant for the fields of 901. Those of 902 must show as usual when their
    // screen comes back.
    _Visible("textfield_*", false);
    _Goto("902p");
    EXPECT_TRUE(_Is_Visible("textfield_name"));
}

TEST_F(Objects, EnterAnswersAQuestion) {
    std::string heard;
    _Inputbox("", "Your code", {.yes = "Send", .on_yes = [&](const std::string& typed) { heard = typed; }});
    pass(200);
    engine::type_text("1234");
    engine::press_key("enter");
    EXPECT_EQ(heard, "1234");
}

TEST_F(Objects, EnterPressesTheFilledButtonOfAnyForm) {
    _Goto("902p");
    std::string heard;
    // Each try presses Enter in the name field and tells which button took it, with an empty
    // answer for none.
    const auto finish = [&] {
        heard.clear();
        tap("textfield_name");
        engine::press_key("enter");
        return heard;
    };
    _Standard_Settings();
    _Create_Button(true, "save", 240, 400, 300, 52, "Save", [&] { heard = "Save"; });
    EXPECT_EQ(finish(), "Save");
    _Remove("button_save");
    // From here buttons are drawn without a fill, and Enter must not press them. The helper
    // `button` fills its own, so "send" is pressed although "skip" is there too.
    Custom_Format();
    _Create_Button(true, "skip", 240, 400, 300, 52, "Skip", [&] { heard = "Skip"; });
    EXPECT_EQ(finish(), "") << "this one isn't filled";
    button("send", 500, "Send", [&] { heard = "Send"; });
    EXPECT_EQ(finish(), "Send");
    _Remove("button_s*");
    _Standard_Settings();
}

// The other phone stands beside this one on the desk, and is typed on meanwhile.
void Objects::expect_lifted_screen_to_come_back(bool on_other_phone) {
    _Goto("902p");
    pass(50);
    const Object screen = _scene_mainScene(902);
    const double before = screen.position().y;
    _Create_Checkbox(true, "gift", 60, 400, false);
    _Create_Radio(true, "tip", 120, 400, false, "tips");
    // The ways in which typing can end. The last one removes the field that the others need, so it
    // has to stay at the end of the list.
    const std::pair<const char*, std::function<void()>> ends[] = {
        {"the keyboard is hidden", [] { _Hide_Keyboard(); }},
        {"a box is ticked", [] { tap("checkbox_gift"); }},
        {"an option is chosen", [] { tap("radio_tip"); }},
        {"a message opens", [] { _Msgbox("", "Look"); }},
        {"a popup opens", [] { _Display_Blocking_Background(); }},
        {"a letter is to be chosen",
         [] {
             static std::string letter;
             _Select_Letter("", "0,0,0", 22, letter, "", "Other_Icons/cancel.png", {});
         }},
        {"the user leaves the app",
         [] {
             _applicationSuspend();
             _applicationResume();
         }},
        {"the field is hidden", [] { _Visible("textfield_name", false); }},
        {"the field is locked",
         [] {
             // Locking a field must also take the keyboard from it. It is unlocked again because
             // the following ways type into it too.
             _Enabled("textfield_name", false);
             EXPECT_FALSE(engine::focused_field());
             _Enabled("textfield_name", true);
         }},
        {"the keyboard's area is closed", [] { _Close_Keyboard_Area(); }},
        {"another screen opens", [] { _Goto("901p"); }},
        {"its screen opens again", [] { _Goto("902p"); }},
        {"the field goes", [] { _Remove("textfield_name"); }},
    };
    for (const auto& [how, end_typing] : ends) {
        _Goto("902p");
        // Set anew in each round after the screen has opened, so that the field lifts the screen
        // by 60 whatever the round before has done.
        _default_keyboard_slide_dy_(60);
        pass(50);
        tap("textfield_name");
        engine::use_other_window(on_other_phone);
        // Still lifted after the change to the other window. That alone doesn't end the typing;
        // only what follows does.
        EXPECT_EQ(screen.position().y, before - 60) << how;
        end_typing();
        EXPECT_EQ(screen.position().y, before) << how;
        // The screen has already come down while the other phone was in use; coming back must
        // neither lift it again nor lower it twice.
        engine::use_other_window(false);
        EXPECT_EQ(screen.position().y, before) << how;
        _Close_Msgbox();
        _Remove_Blocking_Background();
    }
}

TEST_F(Objects, LiftedScreensComeBackHoweverTheTypingEnds) { expect_lifted_screen_to_come_back(false); }
TEST_F(Objects, TheyComeBackAlsoWhileAnotherPhoneIsUsed) { expect_lifted_screen_to_come_back(true); }

// Its first touch afterwards finds what the finger aims at.
TEST_F(Objects, AFormStaysAsItIsWhileAnotherPhoneIsTypedOn) {
    std::string heard;
    _Create_Textfield(true, "town", 240, 300, 400, 52, "",
                      [&](const std::string& phase) { heard += phase + " "; });
    _default_keyboard_slide_dy_(60);
    tap("textfield_town");
    engine::type_text("Tul");
    const double lifted = _scene_mainScene(901).position().y;
    // Another window gets the input, but the field hasn't been left. The screen stays lifted, no
    // "ended" is heard, and the letters typed afterwards join the earlier ones.
    engine::use_other_window(true);
    EXPECT_EQ(_scene_mainScene(901).position().y, lifted);
    engine::use_other_window(false);
    EXPECT_EQ(_scene_mainScene(901).position().y, lifted);
    engine::type_text("um");
    EXPECT_EQ(_Get_Text("textfield_town").text(), "Tulum");
    EXPECT_EQ(heard, "began editing editing ") << "the user never left the field";
}

TEST_F(Objects, AFieldThatInsistsStaysOnItsScreen) {
    _Create_Textfield(true, "code", 240, 300, 400, 52, "", [](const std::string& phase) {
        // The listener asks for the keyboard again whenever it is lost, also while the screen is
        // being left. That must not bring it to a field that is sliding out: "34" is lost and the
        // screen doesn't stay lifted.
        if (phase == "ended") _Focus_Keyboard("textfield_code");  // too short yet
    });
    _default_keyboard_slide_dy_(100);
    tap("textfield_code");
    engine::type_text("12");
    _Goto("902p", "slideLeft", 250);
    engine::type_text("34");
    pass(300);
    EXPECT_FALSE(engine::focused_field());
    _Goto("901p");
    EXPECT_EQ(_Get_Text("textfield_code").text(), "12");
    EXPECT_EQ(_scene_mainScene(901).position().y, 0);
}

TEST_F(Objects, ALiftedScreenStaysForTheNextField) {
    _Goto("902p");
    _Create_Textfield(true, "town", 240, 400, 300, 52);
    pass(50);
    const double before = _scene_mainScene(902).position().y;
    _default_keyboard_slide_dy_(60);
    tap("textfield_name");
    // Going from one field to the next keeps the lift of 60: the screen neither comes down nor
    // rises by another 60.
    tap("textfield_town");
    EXPECT_EQ(_scene_mainScene(902).position().y, before - 60);
}

TEST_F(Objects, RoundedLabelsLeaveRoomAroundTheirText) {
    // A height of 0 lets the label grow with its text, here two lines, plus some room for the
    // rounded edge.
    const Object balloon = _Create_Rounded_Label(true, "balloon", 240, 300, 200, 0, "Two\nlines");
    EXPECT_GT(balloon.size().height, engine::text_size(balloon).height + 10);
}

TEST_F(Objects, ScreensSlideIn) {
    const auto left_of = [](int screen) { return _scene_mainScene(screen).place_on_screen().x; };
    _Goto("902p");
    _Goto("901p", "slideLeft", 250);
    // The new screen starts a full width to the right, and both move at the same pace, so the
    // distance stays 480 on the way.
    EXPECT_EQ(left_of(901) - left_of(902), 480);
    pass(100);
    EXPECT_LT(left_of(902), 0);
    EXPECT_GT(left_of(901), 0);
    EXPECT_EQ(left_of(901) - left_of(902), 480);
    // Aims at the name field on 902, which can still be seen while it moves out. A screen that is
    // being left takes no more touches.
    tap(left_of(902) + 440, 200);
    EXPECT_FALSE(engine::focused_field()) << "what slides out has been left";
    pass(200);
    EXPECT_EQ(left_of(901), 0);
    EXPECT_FALSE(_scene_mainScene(902).is_shown());

    _Goto("902p", "slideRight", 250);
    pass(100);
    EXPECT_LT(left_of(902), 0);
    // Interrupts the slide half way without one of its own. The old slide must not run on and
    // shift 901 or leave 902 showing.
    _Goto("901p");  // before it has arrived
    pass(300);
    EXPECT_EQ(left_of(901), 0);
    EXPECT_TRUE(_scene_mainScene(901).is_shown());
    EXPECT_FALSE(_scene_mainScene(902).is_shown());

    // This screen hands over to 902 before it is loaded, in the middle of a slide. Two changes
    // overlap, and in the end 902 alone may show.
    static const Screen leads_on{{.number = 903, .before_load = [] { _Goto("902p"); }}};
    _Goto("903p", "slideLeft", 250);
    pass(300);
    EXPECT_TRUE(_scene_mainScene(902).is_shown());
    EXPECT_FALSE(_scene_mainScene(901).is_shown()) << "the screen that was left stays below the new one";
}

TEST_F(Objects, EveryScreenPutsTheBarsOfTheSystemAway) {
    // Each change of screen applies this mode again, which undoes what was set directly in
    // between. With no mode of its own, the status bar is hidden.
    _default_Android_System_UI_("immersiveSticky");
    engine::set_system_bars("default");
    engine::set_status_bar("default");
    _Goto("902p");
    EXPECT_EQ(engine::system_bars(), "immersiveSticky");
    EXPECT_EQ(engine::status_bar(), "hidden");
    for (const char* mode : {"light", "unknown"}) {
        _default_Status_Bar = mode;
        _Goto("901p");
        EXPECT_EQ(engine::status_bar(), "light") << mode;
    }
    // A global default, put back so that later screens hide the bar again.
    _default_Status_Bar = "";
}

TEST_F(Objects, ScreensInARowAskForDeniedPermissionsOnce) {
    setenv("PHONE_PLATFORM", "android", 1);
    setenv("PHONE_DENIED", "Contacts,Microphone", 1);
    // Both screens ask while the first message is still open. One tap must be enough, and
    // afterwards no permission counts as denied any more.
    ask_for_denied_permissions();
    _Goto("902p");
    ask_for_denied_permissions();
    pass(200);
    tap("button__msgbox_1");
    EXPECT_FALSE(msgbox_is_open());
    EXPECT_TRUE(engine::denied_permissions().empty());
    // The settings belong to the process and would turn the later tests into runs on Android with
    // denied permissions.
    unsetenv("PHONE_PLATFORM");
    unsetenv("PHONE_DENIED");
}

TEST_F(Objects, NothingIsLeftBehind) {
    const auto visit = [&] {
        _Goto("902p");
        draw_list(10);
        _Create_Spinner(true, "wait", 240, 300, 100, 100, "Spinners/spinner.jpg", 15, 200);
        _Transition("img_wait", "blinking", "blink");
        _Display_Blocking_Background();
        _Flying_Box("Hello");
        _Remove("_scroll_list");
        _Remove("img_wait");
        _Remove_Blocking_Background();
        _Goto("901p");
    };
    // One visit goes ahead, so that what is made once and kept is already in the count. After
    // that, a thousand more may not add a single object.
    visit();
    pass(5000);
    const size_t objects = engine::all_objects().size();
    for (int i = 0; i < 1000; ++i) visit();
    _Close_Msgbox();  // the ticks of its timer
    pass(5000);
    EXPECT_EQ(engine::all_objects().size(), objects);
    remove_scene("902p");

    const Object spinner = _Create_Spinner(true, "wait", 240, 300, 100, 100, "", 15, 200);
    // The spinner turns by 15 each 200 ms, so 220 ms are enough for one step and too short for
    // two.
    pass(220);  // pictures turn at the next beat
    EXPECT_EQ(spinner.rotation(), 15);
    spinner.show(false);
    pass(1000);
    EXPECT_EQ(spinner.rotation(), 15) << "at rest while nobody sees it";
}

}  // namespace
