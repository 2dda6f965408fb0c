#pragma once
#include <functional>
#include <string>

#include "app/display/registry.h"

namespace app {

// A sheet that slides up over all that the screen shows, with a title and a control that closes it; so does a
// touch beside it. What is put on the sheet has its place from the sheet's top.
struct Panel {
    Object all, sheet;  // remove `all` to close it
};
constexpr double panel_head = 76;
Panel open_panel(double top, const std::string& title, std::function<void()> on_close);

}  // namespace app
