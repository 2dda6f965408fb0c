#pragma once
#include <string>

#include "engine/input.h"
#include "engine/make.h"

// Style defaults: what the creators (objects.h, controls.h) make looks like. Each holds until it is set
// again. The parts of layout.h have the app's look whatever is set here. These are the platform's own
// services under their own names, all of them, also those that no screen calls now.
namespace app {

struct Tint {
    double R = 0, G = 0, B = 0, Alpha = 1;
    operator engine::Color() const { return {R, G, B, Alpha}; }
    Tint& operator=(const engine::Color& c) { return *this = Tint{c.r, c.g, c.b, c.a}; }
};

struct Style {
    double anchorX = 0.5, anchorY = 0.5;
    std::string font_Name;
    bool font_Bold = false;
    double fontSize = 15;
    std::string align = "center";
    bool align_center_vertical = true;
    double text_y_offset = 0;
    Tint text_foreColor{0.5, 0.5, 0.5, 1}, text_backColor{1, 1, 1, 1},
        text_borderColor{0.894, 0.906, 0.925, 1};
    bool text_isbackColorVisible = false, text_isborderVisible = false;
    Tint image_fillColor{1, 1, 1, 1}, image_borderColor{0, 0, 0, 0};
    double borderWidth = 1, cornerRadius = 0;
    Tint button_foreColor{1, 1, 1, 1}, button_backColor, button_borderColor;
    bool button_isbackColorVisible = true, button_isborderVisible = false;
    Tint foreColorOver{1, 1, 1, 1}, backColorOver, borderColorOver;
    Tint textfield_foreColor, textfield_backColor{1, 1, 1, 1};
    bool textfield_isbackColorVisible = true, textfield_isborderVisible = true;
    Tint row_color{1, 1, 1, 1};
    double keyboard_slide_dy = 0;

    Style();
};
extern Style style_now;

// Those that callers read, keep and set by name.
inline double &_default_anchorX = style_now.anchorX, &_default_anchorY = style_now.anchorY;
inline bool &_default_text_isbackColorVisible = style_now.text_isbackColorVisible,
            &_default_text_isborderVisible = style_now.text_isborderVisible;
inline double& _default_keyboard_slide_dy = style_now.keyboard_slide_dy;
inline std::string _default_Android_System_UI, _default_Status_Bar;

void _default_anchorXY_(double x, double y);
// "" is the app's own font; any other name is a font file, a device key or one of the app's resources.
void _default_font_(const std::string& name, bool bold, double size);
void _default_align_(const std::string& align);  // "left", "center" or "right"
void _default_align_center_vertical_(bool on);
void _default_text_y_offset_(double down);
void _default_text_foreColor_RGB_Alpha_(double r, double g, double b, double alpha);
void _default_text_backColor_RGB_Alpha_(double r, double g, double b, double alpha);
void _default_text_isbackColorVisible_(bool on);
void _default_text_borderColor_RGB_Alpha_(double r, double g, double b, double alpha);
void _default_text_isborderVisible_(bool on);
void _default_image_fillColor_RGB_Alpha_(double r, double g, double b, double alpha);
void _default_image_borderColor_RGB_Alpha_(double r, double g, double b, double alpha);
void _default_borderWidth_(double width);
void _default_cornerRadius_(double radius);
void _default_button_foreColor_RGB_Alpha_(double r, double g, double b, double alpha);
void _default_button_backColor_RGB_Alpha_(double r, double g, double b, double alpha);
void _default_button_borderColor_RGB_Alpha_(double r, double g, double b, double alpha);
void _default_button_isbackColorVisible_(bool on);
void _default_button_isborderVisible_(bool on);
void _default_foreColorOver_RGB_Alpha_(double r, double g, double b, double alpha);
void _default_backColorOver_RGB_Alpha_(double r, double g, double b, double alpha);
void _default_borderColorOver_RGB_Alpha_(double r, double g, double b, double alpha);
void _default_textfield_foreColor_RGB_Alpha_(double r, double g, double b, double alpha);
void _default_textfield_backColor_RGB_Alpha_(double r, double g, double b, double alpha);
void _default_textfield_isbackColorVisible_(bool on);
void _default_textfield_isborderVisible_(bool on);
void _default_row_color_RGB_Alpha_(double r, double g, double b, double alpha);
void _default_keyboard_slide_dy_(double units);
// The four numbers as one text, joined by commas.
void _default_text_foreColor_RGB_Alpha_(const std::string& numbers);

// One copy of all style defaults is kept, and put back.
void _Backup_Settings();
void _Restore_Settings();

// What the objects of an automatic form look like: every default that they use, whatever was set before.
void _Standard_Settings();
void Custom_Format();  // after it, the app's own look

// What the engine needs of the defaults.
engine::Font font_of(const std::string& name, bool bold, double size);  // as _default_font_ takes them
engine::Font default_font();
engine::Color color_of(const std::string& numbers);  // "0.8,0.8,0.8" or with alpha
engine::LabelLook label_look(bool show_box);
engine::BoxLook shape_look();
engine::ButtonLook button_look();
engine::InputLook input_look();

}  // namespace app
