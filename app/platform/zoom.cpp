/*
 * Keeps a map's zoom in two globals and moves it along a table from far to near. A press looks up
 * the pair in use and sets its neighbour; at either end nothing changes.
 */
#include "app/platform/zoom.h"

#include <algorithm>

#include "app/display/layout.h"
#include "app/values/globals.h"

namespace app {

struct Step {
    double level, digital;
    friend bool operator==(const Step&, const Step&) = default;
};
static constexpr Step steps[] = {{11, 1},   {11, 1.5}, {13, 1},   {13, 1.5}, {15, 1},
                                 {15, 1.5}, {17, 1},   {17, 1.5}, {17, 2}};
// Must equal an entry of the table, or no press after begin_zoom() would find its place.
static constexpr Step middle = {15, 1};

static void set(const Step& step) {
    _Map_Tiles_Level = step.level;
    _Map_Digital_Zoom = step.digital;
}

// Both numbers must match exactly; otherwise this is the end of the table, which callers check
// before they use it.
static const Step* step_in_use() {
    return std::find(std::begin(steps), std::end(steps), Step{_Map_Tiles_Level, _Map_Digital_Zoom});
}

void begin_zoom() { set(middle); }

void zoom_in() {
    // Levels below the table rise one by one: 9, 10, 11, and from there by steps.
    if (_Map_Tiles_Level < steps[0].level) return void(++_Map_Tiles_Level);
    const Step* step = step_in_use();
    if (step != std::end(steps) && step + 1 != std::end(steps)) set(step[1]);
}

void zoom_out() {
    const Step* step = step_in_use();
    if (step != std::end(steps) && step != std::begin(steps)) set(step[-1]);
}

void zoom_controls(const std::string& name, double x, double y, std::function<void()> draw_map) {
    // half is 32: with x at 200 the icons go to 168 and 232.
    constexpr double size = 52, gap = 12, half = (size + gap) / 2;
    icon("minus_" + name, x - half, y, size, "Map_Icons/minus_map.png", [draw_map] {
        zoom_out();
        draw_map();
    });
    icon("plus_" + name, x + half, y, size, "Map_Icons/plus_map.png", [draw_map] {
        zoom_in();
        draw_map();
    });
}

}  // namespace app
