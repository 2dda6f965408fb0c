#pragma once
#include <functional>
#include <string>

namespace app {

struct MsgboxEvent {
    int index = 0;  // the button that was pressed, from 1
};

// Shows a message over everything until a button is pressed, and tells the listener which. Buttons without a
// text are left out; a message without any gets one that closes it.
void _Msgbox(const std::string& title, const std::string& text, const std::string& button1 = "",
             const std::string& button2 = "", const std::string& button3 = "",
             std::function<void(const MsgboxEvent&)> listener = {});

}  // namespace app
