/*
 * Lays a veil over the screen and lets a titled sheet slide up on it. The closing icon and the
 * veil share `on_close`, which has to remove `all`.
 */
#include "screens/maps/panel.h"

#include "app/platform/runtime.h"
#include "screens/maps/place_maps.h"

namespace app {

Panel open_panel(double top, const std::string& title, std::function<void()> on_close) {
    constexpr double slide_ms = 180, middle = panel_head / 2, close_x = look::width - look::margin - 22;
    Panel panel{cover(_scene_globalScene, look::veil), {}};
    on_tap(panel.all, on_close);
    const Inside all(panel.all);
    panel.sheet = map_sheet(top);
    const Inside sheet(panel.sheet);
    text("panel_title", look::margin, middle, look::inner_width - 60, 32, title, look::heading, look::ink);
    icon("close_panel", close_x, middle, look::touch_size, "Other_Icons/cancel.png", on_close);
    // The sheet was made at `top`; it starts from the lower edge so that the transition has a way
    // to go.
    _Y(panel.sheet, look::height);
    _Transition(panel.sheet, "panel", "moveTo", {.y = top, .time = slide_ms});
    return panel;
}

}  // namespace app
