/*
 * Prints a message box as one console line, with title, text and three bracketed captions, unless
 * the visit is over.
 */
#include "app/dialogs.h"

#include "app/console.h"
#include "app/visit.h"

namespace app {

void _Msgbox(const std::string& title, const std::string& text, const std::string& button1,
             const std::string& button2, const std::string& button3,
             std::function<void(const MsgboxEvent&)>) {
    if (!visit_is_over())
        _Print_Console(title, ": ", text, " [", button1, "] [", button2, "] [", button3, "]");
}

}  // namespace app
