#pragma once
#include <functional>
#include <string>

// The maps that follow a ride zoom in nine steps, which `_Map_Tiles_Level` and `_Map_Digital_Zoom` hold. A
// screen begins in the middle each time it shows.
namespace app {

void begin_zoom();
void zoom_in();
void zoom_out();

// The two controls, whose names end in `name`, side by side with their middle at x and y. After each press
// the screen draws its map again.
void zoom_controls(const std::string& name, double x, double y, std::function<void()> draw_map);

}  // namespace app
