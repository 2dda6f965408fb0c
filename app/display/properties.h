#pragma once
#include <functional>
#include <optional>
#include <string>

#include "app/display/registry.h"
#include "app/values/value.h"

// What screens do with their objects. Each service takes an object or a name, also one with "*", and then
// works on every match; what doesn't exist is passed over, and reading it gives 0, "" or false.
namespace app {

using engine::Point;

void _Remove(const Target&);  // with all it contains
void _Visible(const Target&, bool shown);
bool _Is_Visible(const Target&);
void _Enabled(const Target&, bool enabled);
void _Alpha(const Target&, double alpha);  // 0.01: as good as invisible, and still touched

void _XY(const Target&, double x, double y);
void _X(const Target&, double x);
void _Y(const Target&, double y);
Point _Get_XY(const Target&);
double _Get_X(const Target&);
double _Get_Y(const Target&);
void _Width(const Target&, double width);
double _Get_Width(const Target&);
double _Get_Height(const Target&);
void _Scale(const Target&, double x, double y);
void _Rotation(const Target&, double degrees);
void _To_Front(const Target&);
void _To_Back(const Target&);
void _Texture(const Target&, const std::string& image);

// The text of a label, a caption, what is typed, the state of a checkbox, a slider's position, a view's
// address. Segments and wheels are set to an item by its number from 1; segments answer that number, a wheel
// the text of its item.
void _Text(const Target&, const Value& value);
// Also lays a label out again: `top` is its box's top edge.
void _Text(const Target&, const Value& value, double top);
void _Text(const Target&, const Value& value, double top, const std::string& font, bool bold, double size);
Value _Get_Text(const Target&);
void _Text_Color_RGB_Alpha(const Target&, double red, double green, double blue, double alpha);

// The height a text takes when wrapped, and its width on one line, in the default font or the one given. A
// label made so has the same size.
double _Get_Text_Height(const std::string& text, double width);
double _Get_Text_Height(const std::string& text, double width, const std::string& font, bool bold,
                        double size);
double _Get_Text_Width(const std::string& text);

void _Set_Placeholder(const Target&, const std::string& text);
void _Set_Placeholder_Textbox(const Target&, const std::string& text);
void _Set_Secure(const Target&, bool secure);
void _InputType(const Target&, const std::string& type);  // "email", "number", "phone", "no-emoji"

// Kinds, joined by blanks or commas: "moveTo", "moveBy", "scaleTo", "fadeIn", "fadeOut", "rotation", "blink".
// They run together; "blink" goes on until its tag is cancelled, which leaves objects as they are.
struct Transition {
    double x = 0, y = 0, time = 500, delay = 0, x_scale = 1, y_scale = 1, rotation = 0;
    std::function<void()> on_complete;
};
void _Transition(const Target&, const std::string& tag, const std::string& kinds, const Transition& = {});
void _Transition_Cancel(const std::string& tag);

}  // namespace app
