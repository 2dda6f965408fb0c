#pragma once
#include <functional>
#include <string>

#include "app/display/registry.h"
#include "app/display/visit.h"
#include "app/values/dictionary.h"
#include "engine/input.h"

// Conversation with the user outside a screen's own controls. All of it lies above the screens. For a late
// answer whose visit is over only that shows which is told `anywhere` (see visit.h), and nothing reaches the
// next user: messages and questions go with the one they are for.
namespace app {

// Tells something, over everything, also on the next screen. Its one button closes it, and then `on_read`
// runs, unless the screen has changed. A message that comes while another shows waits for it; one that only
// tells what another tells already is left out.
void _Msgbox(const std::string& title, const std::string& text, std::function<void()> on_read = {},
             const std::string& button = _Word("OK"));
void _Msgbox(Anywhere, const std::string& title, const std::string& text, std::function<void()> on_read = {});

// What a question can be answered with, from top to bottom.
struct Answers {
    std::string title = "";
    std::string yes;  // goes on, and is filled
    std::function<void()> on_yes = {};
    std::string other = "";  // another way to go on; "": there is none
    std::function<void()> on_other = {};
    std::string no = _Word("Cancel");  // goes on with nothing; "": one of the others must be chosen
    std::function<void()> on_no = {};  // where "no" does something, too
    // Nothing is to be done: after a "no" without `on_no`, and after the back key, which gives no answer.
    std::function<void()> on_left = {};
};
// Asks over everything, in the order of messages. It goes with its screen, unless it is asked `anywhere`.
//
//     ask(_Word("Remove this card?"), {.yes = _Word("Remove"), .on_yes = remove_card});
void ask(const std::string& text, Answers);
void ask(Anywhere, const std::string& text, Answers);
// To take a message back later, keep its number right after giving it. 0: it was left out.
using MessageId = int;
MessageId latest_message();
void close_message(MessageId);  // without any answer, also where it still waits
// The situation has ended that the open one asked about: it goes without any answer, and with it what the
// same visit has asked meanwhile.
void _Close_Msgbox();
void end_question_of_last_visit();  // for the change of screens
bool msgbox_is_open();
void at_every_message(std::function<void()> work);  // runs when one shows, for what it takes the place of
// For the back key: presses the only button, or leaves a question that has a "no". Another stays open. False
// when no message is open.
bool leave_message();
// The same for who goes on to another screen. Messages stay until they are read, and so does what is asked
// whatever shows.
void leave_question_of_screen();

struct NetworkError {
    std::string title;                     // "": "Network Error"
    bool can_wait = true;                  // there is "Cancel", too; false where nothing can go on without it
    std::function<void()> on_left = {};    // as in Answers: he does without it
    std::function<void()> on_cancel = {};  // what "Cancel" does besides
    std::string cancel = "Cancel";
};
// The message for a request that could not reach the server; `again` repeats it. Without `again` it has "OK".
void network_error(std::function<void()> again = {}, const NetworkError& = {});
// For what its user may have left. `again` and the answers still belong to the visit that has begun it: they
// lead him nowhere.
void network_error(Anywhere, std::function<void()> again = {}, NetworkError = {});
std::string phone_is_full();  // what to tell who wants to keep something there

// Asks for one text. A change of the screen takes the question away; the back key is its `no`.
struct TextAnswers {
    std::string yes;
    std::function<void(const std::string& typed)> on_yes = {};
    std::string no = _Word("Cancel");  // "": there is none
    std::function<void()> on_no = {};
    std::string typed = "";  // what stands there at first
    engine::Typing typing = engine::Typing::any;
};
void _Inputbox(const std::string& title, const std::string& prompt, TextAnswers);
bool leave_question();  // for the back key; false when none can be left

// A message that flies in, stays a moment and leaves by itself.
struct Flight {
    double from_x = 240, from_y = -60, to_x = 240, to_y = 150;  // clear of a header
    std::string exit = "Up";                                    // "Up", "Down", "Left" or "Right"
    std::string text_color = "1,1,1", box_color = "0.078,0.094,0.122";
};
void _Flying_Box(const std::string& text, double width = 0, double font_size = 0, const Flight& = {});
void _Flying_Box(Anywhere, const std::string& text, const Flight& = {});

// Full-screen layers that take every touch while the app waits. They lie over all that the screen has, except
// `kept_above` and what is made or brought to the front later: popups are built on them. They go with their
// screen; until then one call removes them however often they were asked for.
void _Display_Blocking_Background(const Target& kept_above = "",
                                  const std::string& color = "0.08,0.094,0.122", double alpha = 0.45);
void _Remove_Blocking_Background();
void _Display_Blocking_Light_Background();
void _Remove_Blocking_Light_Background();

// For what has just closed by itself, with its middle: a finger may be on its way there. What lay below hears
// no touch for a moment.
constexpr double reaction_ms = 500;
void let_late_touch_pass(double x, double y, engine::Size, double still_leaving_ms = 0);
void let_late_touch_pass();  // it covered the whole screen, and the back key would have closed it
bool back_key_is_late();

// The letters A to Z, to narrow long lists. A tap stores the letter and calls on_selected. Fields that match
// `fields_to_hide` are hidden while it shows; the background picture stands at the foot. A change of the
// screen takes it away; the back key is its close control.
void _Select_Letter(const std::string& title, const std::string& title_color, double title_size,
                    std::string& result, const std::string& fields_to_hide, const std::string& close_icon,
                    std::function<void()> on_selected, std::function<void()> on_closed = {},
                    const std::string& background = "");

// ---- selection lists and automatic forms: what opens one begins by telling how it closes. One of each is
// open at a time, and a change of the screen closes both.

void selection_opened(std::function<void()> close, std::function<void()> on_leave = {});
void _Close_Select();
bool leave_selection();  // for the back key and its own control: without a pick; false when none is open
void form_opened(std::function<void()> close, std::function<bool()> is_changed = {});
bool open_form_is_changed();
void _Close_Form();

}  // namespace app
