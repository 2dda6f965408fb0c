#pragma once
#include <functional>
#include <string>

#include "engine/make.h"

namespace engine {

struct InputLook {
    Font font;
    Color color;
    Color hint{0.4, 0.44, 0.52, 1};
    Align align = Align::left;
    BoxLook box, box_focused;
    double margin = 14;
};
enum class Typing { any, email, number, phone, amount, no_emoji };  // an amount has the usual keyboard
enum class InputPhase { began, editing, submitted, ended };
using InputListener = std::function<void(InputPhase)>;

// Input fields lie above everything else of what holds them.
//
// Tab goes on to the next field in reading order, Shift and Tab go back. So does Enter, and after the last
// field it presses the main button of the screen or popup (see ButtonLook), if there is one that can be used.
// In a text box Enter is a new line. A listener that hears `submitted` and then ends the typing, as a search
// does, has answered Enter itself.
Object make_field(const Place&, const std::string& text, const InputLook&, InputListener = {});
Object make_text_box(const Place&, const std::string& text, const InputLook&, InputListener = {});

void set_hint(Object field, const std::string&);
void set_secure(Object field, bool secure);
std::string shown_text(Object);  // as it can be read: a secure field shows dots
// Numbers, amounts, telephone numbers and e-mail addresses have the digits 0 to 9, whatever the keyboard
// writes.
void set_typing(Object field, Typing);
void focus(Object field);
void end_typing();  // no field has the keyboard any more
// Called from now on whenever that is so, whatever took the keyboard away: a touch, a dialog, or a field that
// has gone. There is one such listener: the next one takes its place. While another window is in use, as that
// of a second phone, the typing only rests.
void on_typing_end(std::function<void()> listener);
Object focused_field();
bool was_typed(Object field);  // its text is no longer the one that the app has put there
void put_back(Object field, const std::string& typed);  // what the user has typed at an earlier visit

// Tab leads to this control, too, in its place among the fields, and Enter presses it then. `frame` shows
// around it meanwhile. A touch or typing takes the frame away.
void let_keys_reach(Object control, const BoxLook& frame);
void frame_for_keys(Object control);  // as if Tab had led there; nothing: takes the frame away
Object framed_control();              // the one that Enter would press

std::string enter_key();  // what it says on a phone's keyboard: "next", "done" or "return"

}  // namespace engine
