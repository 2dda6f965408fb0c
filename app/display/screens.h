#pragma once
#include <functional>
#include <string>
#include <vector>

#include "app/display/look.h"
#include "engine/object.h"
#include "screen_names.h"

namespace app {

using engine::Object;

// A screen tells everything about itself in one place: a static `Screen` in its own source file enters it.
//
//     static const Screen screen{{.number = 2, .create = create, .back = button_cancel_login_onRelease}};
struct ScreenParts {
    int number = 0;                     // its scene code is the number followed by "p"
    std::function<void()> create;       // builds its objects, at the first visit
    std::function<void()> before_load;  // at every visit, before it shows
    std::function<void()> active;       // at every visit, once it shows
    std::function<void()> back;   // the phone's back key, and the arrow in the page's head; without it a
                                  // page with such an arrow is left for the screen before it, from one
                                  // with the tab bar the key leads home, and else it does nothing
    std::function<void()> again;  // before a visit by its tab, while it shows already
    std::function<void()> leave;  // when a visit ends, whatever leads away: music, timers, effects
    engine::Color background = look::page;
};

class Screen {
  public:
    explicit Screen(ScreenParts);
};

// Switches to the screen of a scene code. Returns at once; code after it may use the objects of that screen,
// which a screen keeps once built. The effects are "slideLeft" and "slideRight" with a time in milliseconds.
// The code "" changes nothing. A code that no screen has is a fault.
void _Goto(const std::string& code, const std::string& effect = "", double ms = 0);
// Leads to a screen that has what this one needs, such as a way to pay. Once its user has chosen there, or
// goes back, `then` runs in place of where that screen leads to by itself, whatever he has opened from there
// meanwhile. His next touch on a tab ends it.
//
//     go_for(screens::profile, [] { _Goto(screens::wallet); });
void go_for(const std::string& code, std::function<void()> then);
bool is_awaited();                           // the screen that shows was opened so
void go_back(const std::string& otherwise);  // its way back
bool another_led_here();                     // to the screen that shows, and nobody came back to it
// Discards a built screen: the next visit builds it anew.
void remove_scene(const std::string& code);
// The same for all screens but that of the start; the one that shows goes when it is left. No user finds on
// them what another one has typed or read.
void forget_screens();
bool has_screen(const std::string& code);

inline std::string _a;  // scene code of the screen that shows

// The display of a built screen, by its number.
Object _scene_mainScene(int number);
extern Object _scene_globalScene;         // where new objects go
int screen_in_use();                      // number of the screen whose code runs
int screen_of(const std::string& scene);  // number of a scene code's screen; "" is the one in use

// Where code works: the screen whose names it means, and the display that its creators fill. Touches work on
// the screen that shows, late answers on the one that asked (visit.h). Where that is gone, its names mean
// nothing and nothing is drawn.
struct Workplace {
    int screen = 0;
    Object view, display;
};
Workplace workplace();
void work_at(const Workplace&);
Workplace shown_screen();

// For every control that gives up what shows: runs `leave`, and asks before if a form was filled in there.
// The back key, the page's head and the tabs do so.
void leave_form(std::function<void()> leave);
// More than leave_form() asks about: also a single field while he types there, a password, and what the
// server is being sent, which may need him again.
bool is_writing();

// Runs the current screen's back action.
void form0_Portrait_back_key_press();
// For the head of a page: the screen that is being built can be left, also where it doesn't say how.
void can_be_left();
void open_by_tab(const std::string& code);  // for nobody else, and as a new beginning

// What each change of the screen does besides: while the old one still has its popups, before the new one
// shows, and once it does. Start-up enters these for the services that need it.
void at_every_leave(std::function<void()> work);
void before_every_show(std::function<void()> work);
void after_every_show(std::function<void()> work);

}  // namespace app
