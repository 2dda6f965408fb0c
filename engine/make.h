#pragma once
#include <functional>
#include <string>
#include <vector>

#include "engine/object.h"

namespace engine {

// Where a new object goes: `x` and `y` name its anchor point in `parent`. Without a parent it never shows,
// and goes by itself after the running handler.
struct Place {
    Object parent;
    double x = 0, y = 0, width = 0, height = 0;
    double anchor_x = 0.5, anchor_y = 0.5;
};

struct BoxLook {
    Color fill{0, 0, 0, 0};
    Color border{0, 0, 0, 0};
    double border_width = 0;
    double radius = 0;
    bool shadow = false;
};

struct LabelLook {
    Font font;
    Color color;
    Align align = Align::center;
    bool center_vertically = true;
    double shift_down = 0;
    double margin = 0;  // left and right of the text
    bool fit = true;    // a text too long for its box is set smaller, down to seven tenths of its size or
                        // 11 points; where only one line has room, the rest of it gives way to "…"
    bool has_box = false;
    BoxLook box;
};

struct ButtonLook {
    Font font;
    Color color{1, 1, 1, 1}, color_pressed{1, 1, 1, 1};
    BoxLook box, box_pressed;
    bool is_main = false;         // does what its screen is for: Enter in the last field presses it
    Align align = Align::center;  // of the caption, and the room beside it
    double left = 8, right = 8;
};

Object make_group(const Place&, bool clipped = false);
// Screens of languages that run from right to left are mirrored. What is told of a group before it has
// anything in it is laid out as it is made, in all languages: a game, or the keys of a telephone.
void keep_direction(Object group);
// A screen of its own on the stage: what lies beside the content area doesn't show.
Object make_scene();
// Colours the top of the scene or cover that `display` lies in, down to `height`, also beside the content
// area, up to the edges of the window.
void set_band(Object display, const Color&, double height);
// A scene cuts off what lies beside the content area, until something is to fill it up to the window's edges.
void open_scene(Object scene);
// Children of a scroll view lie in its content, which begins at its top left corner. In the directions in
// which it scrolls, the content is as large as they need and at least as large as told.
Object make_scroll(const Place&, bool vertical, bool horizontal, Size content);
Object make_label(const Place&, const std::string& text, const LabelLook&);
Object make_shape(const Place&, const BoxLook&);
// A missing file gives an empty picture. `radius` rounds the corners; of `frame` the border counts.
Object make_picture(const Place&, const std::string& file, double radius = 0, const BoxLook& frame = {});
Object make_button(const Place&, const std::string& caption, const ButtonLook&,
                   std::function<void()> on_release);
// A sheet cut into equal frames; `first` counts from 0; `loops` 0 repeats without end.
struct SpriteCut {
    int columns = 1, rows = 1, first = 0, count = 1;
    double run_ms = 1000;
    int loops = 0;
    bool backwards = false;
};
Object make_sprite(const Place&, const std::string& sheet, const SpriteCut&, bool play = true);
void turn_steadily(Object picture, double degrees, double ms);  // at each step, while it is visible
Object make_line(Object parent, Point from, Point to, Color, double width);
// One stroke through all points, which count from the corner of its place: smooth at its bends, and a half
// transparent one is nowhere darker.
Object make_path(const Place&, const std::vector<Point>&, Color, double width);

void set_font(Object label, const Font&);

// Picture effects; "" takes them off again.
void set_mask(Object picture, const std::string& mask_file);  // shows the picture where the mask is opaque
void set_blur(Object picture, double radius);

void scroll_to(Object scroll, Point content, double ms = 0);  // a finger on the view ends a slow one
Point scroll_position(Object scroll);
Size scroll_content(Object scroll);
void set_scroll_content(Object scroll, Size content);
void lock_scroll(Object scroll, bool vertical, bool horizontal);  // unlocked, it scrolls as it was made

// The size that a text takes wrapped at `width` (0: on one line), and that a label made with it has.
Size measure_text(const std::string& text, const Font&, double width = 0);
Size text_size(Object label);                    // as it stands there
Align where_it_begins(const std::string& text);  // whatever language it is in

// How an object's text stands in a picture of the screen, for those who look for texts without enough room.
struct TextFit {
    Point middle;  // of its letters, from the left also where the screen begins at the right
    Size size;
    bool is_cut = false;                // "..." stands for its end
    double too_wide = 0, too_high = 0;  // points beyond its room
    double letters = 1;                 // their size, as a part of the wished one
};
TextFit text_fit(Object);

}  // namespace engine
