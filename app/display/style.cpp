#include "app/display/style.h"

#include "app/display/look.h"
#include "app/display/objects.h"
#include "app/values/numbers.h"
#include "app/values/text.h"

namespace app {

Style::Style() {
    button_backColor = look::brand;
    button_borderColor = look::hairline;
    backColorOver = look::brand_pressed;
    borderColorOver = look::hairline;
    textfield_foreColor = look::ink;
}

Style style_now;
static Style kept_style;

void _default_anchorXY_(double x, double y) {
    style_now.anchorX = x;
    style_now.anchorY = y;
}
void _default_font_(const std::string& name, bool bold, double size) {
    style_now.font_Name = name;
    style_now.font_Bold = bold;
    style_now.fontSize = size;
}
void _default_align_(const std::string& align) { style_now.align = align; }
void _default_align_center_vertical_(bool on) { style_now.align_center_vertical = on; }
void _default_text_y_offset_(double down) { style_now.text_y_offset = down; }
void _default_text_foreColor_RGB_Alpha_(double r, double g, double b, double a) {
    style_now.text_foreColor = Tint{r, g, b, a};
}
void _default_text_backColor_RGB_Alpha_(double r, double g, double b, double a) {
    style_now.text_backColor = Tint{r, g, b, a};
}
void _default_text_isbackColorVisible_(bool on) { style_now.text_isbackColorVisible = on; }
void _default_text_borderColor_RGB_Alpha_(double r, double g, double b, double a) {
    style_now.text_borderColor = Tint{r, g, b, a};
}
void _default_text_isborderVisible_(bool on) { style_now.text_isborderVisible = on; }
void _default_image_fillColor_RGB_Alpha_(double r, double g, double b, double a) {
    style_now.image_fillColor = Tint{r, g, b, a};
}
void _default_image_borderColor_RGB_Alpha_(double r, double g, double b, double a) {
    style_now.image_borderColor = Tint{r, g, b, a};
}
void _default_borderWidth_(double width) { style_now.borderWidth = width; }
void _default_cornerRadius_(double radius) { style_now.cornerRadius = radius; }
void _default_button_foreColor_RGB_Alpha_(double r, double g, double b, double a) {
    style_now.button_foreColor = Tint{r, g, b, a};
}
void _default_button_backColor_RGB_Alpha_(double r, double g, double b, double a) {
    style_now.button_backColor = Tint{r, g, b, a};
}
void _default_button_borderColor_RGB_Alpha_(double r, double g, double b, double a) {
    style_now.button_borderColor = Tint{r, g, b, a};
}
void _default_button_isbackColorVisible_(bool on) { style_now.button_isbackColorVisible = on; }
void _default_button_isborderVisible_(bool on) { style_now.button_isborderVisible = on; }
void _default_foreColorOver_RGB_Alpha_(double r, double g, double b, double a) {
    style_now.foreColorOver = Tint{r, g, b, a};
}
void _default_backColorOver_RGB_Alpha_(double r, double g, double b, double a) {
    style_now.backColorOver = Tint{r, g, b, a};
}
void _default_borderColorOver_RGB_Alpha_(double r, double g, double b, double a) {
    style_now.borderColorOver = Tint{r, g, b, a};
}
void _default_textfield_foreColor_RGB_Alpha_(double r, double g, double b, double a) {
    style_now.textfield_foreColor = Tint{r, g, b, a};
}
void _default_textfield_backColor_RGB_Alpha_(double r, double g, double b, double a) {
    style_now.textfield_backColor = Tint{r, g, b, a};
}
void _default_textfield_isbackColorVisible_(bool on) { style_now.textfield_isbackColorVisible = on; }
void _default_textfield_isborderVisible_(bool on) { style_now.textfield_isborderVisible = on; }
void _default_row_color_RGB_Alpha_(double r, double g, double b, double a) {
    style_now.row_color = Tint{r, g, b, a};
}
void _default_keyboard_slide_dy_(double units) { style_now.keyboard_slide_dy = units; }
void _default_text_foreColor_RGB_Alpha_(const std::string& numbers) {
    style_now.text_foreColor = color_of(numbers);
}

void _Backup_Settings() { kept_style = style_now; }
void _Restore_Settings() { style_now = kept_style; }

// ---- bundles

// The slide is the screen's, not a look.
static void start_anew() {
    const double slide = style_now.keyboard_slide_dy;
    style_now = Style();
    style_now.keyboard_slide_dy = slide;
}

static void text_style(const engine::Font& font, const engine::Color& color, const std::string& align) {
    _default_font_("", font.bold, font.size);
    style_now.text_foreColor = color;
    _default_align_(align);
    _default_align_center_vertical_(true);
    _default_text_y_offset_(0);
    _default_text_isbackColorVisible_(false);
    _default_text_isborderVisible_(false);
}

void _Standard_Settings() {
    start_anew();
    text_style(look::body, look::ink, "left");
    _default_cornerRadius_(look::button_radius);
}

void Custom_Format() {
    text_style(look::body, look::ink, "left");
    style_now.button_backColor = look::card;
    style_now.backColorOver = look::brand_tint;
    style_now.button_foreColor = style_now.foreColorOver = look::brand;
    style_now.button_borderColor = style_now.borderColorOver = look::hairline;
    style_now.button_isborderVisible = true;
    style_now.textfield_foreColor = look::ink;
    style_now.textfield_backColor = look::card;
    style_now.image_fillColor = look::brand_tint;  // places for pictures, on white panels
    _default_cornerRadius_(look::button_radius);
}

// ---- for the engine

engine::Font font_of(const std::string& name, bool bold, double size) {
    return {image_path(name), bold, size};
}
engine::Font default_font() { return font_of(style_now.font_Name, style_now.font_Bold, style_now.fontSize); }

engine::Color color_of(const std::string& numbers) {
    const List parts = _String_to_Table(numbers, ",");
    return {_Val(parts[1]), _Val(parts[2]), _Val(parts[3]), parts.has(4) ? _Val(parts[4]) : 1};
}

static engine::Align default_align() {
    return style_now.align == "left"    ? engine::Align::left
           : style_now.align == "right" ? engine::Align::right
                                        : engine::Align::center;
}

engine::LabelLook label_look(bool show_box) {
    const Style& s = style_now;
    engine::LabelLook look;
    look.font = default_font();
    look.color = s.text_foreColor;
    look.align = default_align();
    look.center_vertically = s.align_center_vertical;
    look.shift_down = s.text_y_offset;
    look.has_box = show_box;
    look.box.radius = s.cornerRadius;
    look.box.fill = s.text_backColor;
    if (s.text_isborderVisible) {
        look.box.border = s.text_borderColor;
        look.box.border_width = s.borderWidth;
    }
    return look;
}

engine::BoxLook shape_look() {
    const Style& s = style_now;
    return {s.image_fillColor, s.image_borderColor, s.borderWidth, s.cornerRadius, false};
}

engine::ButtonLook button_look() {
    const Style& s = style_now;
    const auto box = [&](const Tint& fill, const Tint& border) {
        engine::BoxLook look;
        if (s.button_isbackColorVisible) look.fill = fill;
        if (s.button_isborderVisible) {
            look.border = border;
            look.border_width = s.borderWidth;
        }
        look.radius = s.cornerRadius;
        return look;
    };
    const bool is_filled = s.button_isbackColorVisible && engine::Color(s.button_backColor) == look::brand;
    return {default_font(),
            s.button_foreColor,
            s.foreColorOver,
            box(s.button_backColor, s.button_borderColor),
            box(s.backColorOver, s.borderColorOver),
            is_filled};
}

engine::InputLook input_look() {
    const Style& s = style_now;
    engine::InputLook look;
    look.font = default_font();
    look.color = s.textfield_foreColor;
    look.hint = look::muted;
    look.align = default_align();
    if (s.textfield_isbackColorVisible) look.box.fill = s.textfield_backColor;
    look.box.radius = s.cornerRadius;
    look.box_focused = look.box;
    if (s.textfield_isborderVisible) {
        look.box.border = look::outline;
        look.box_focused.border = look::brand;
        look.box.border_width = 1;
        look.box_focused.border_width = 1.5;
    }
    return look;
}

}  // namespace app
