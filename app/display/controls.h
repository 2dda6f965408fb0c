#pragma once
#include <functional>
#include <string>

#include "app/display/objects.h"
#include "app/values/array.h"
#include "app/values/tree.h"

// Creators of what holds a choice, of web pages, effects and charts, and what can be done to pictures. The
// common arguments are those of the other creators; _Text and _Get_Text set and read the values. A listener
// hears what the user changes, as a touch whose target is the control.
namespace app {

// `image` has two equal frames side by side, off and on; "" draws the app's own.
Object _Create_Checkbox(bool place, const std::string& name, double x, double y, bool state,
                        const std::string& image = "", TouchHandler listener = {},
                        const std::string& scene = "");
// Choosing one clears the others of its group on the same screen.
Object _Create_Radio(bool place, const std::string& name, double x, double y, bool selected,
                     const Value& group, const std::string& image = "", TouchHandler listener = {},
                     const std::string& scene = "");
// "horizontal" or "vertical"; 0 to 100.
Object _Create_Slider(bool place, const std::string& name, const std::string& orientation, double x, double y,
                      double length, double height, double value, TouchHandler listener = {},
                      const std::string& scene = "");
// A wheel with one column, on a background picture. `width` is the least width of the column; `selected`
// counts from 1. _Get_Text gives the chosen item.
Object _Create_Picker(bool place, const std::string& name, double x, double y, const std::string& sheet,
                      double width, const std::string& align, int selected, const Array<std::string>& items);

// A web page; _Text loads another address. The listener hears each address before it is loaded, and each
// that the page changes to by itself.
using AddressHandler = std::function<void(const std::string& address)>;
Object _Create_Webview(bool place, const std::string& name, double x, double y, double width, double height,
                       const std::string& url, AddressHandler listener = {}, const std::string& scene = "");

// A particle effect from _Get_Parameters, until it is removed. An effect of that name is replaced.
void _Create_Emitter(const std::string& name, const Tree& parameters, double x, double y);

// A chart ("PieChart") with its legend. `data` has a row for each slice, text and number, below a row of
// headings; `options` may name "colors" and "pieHole". A touched slice stands out, then the listener is told.
Object _Create_Stat_Graph(const std::string& kind, bool place, const std::string& name,
                          const std::string& caption, double x, double y, double width, double height,
                          const Tree& data, const Tree& options = {}, TouchHandler listener = {},
                          const std::string& scene = "");

// ---- pictures

void _Image_Filter(const Target&, const std::string& filter, const std::string& parameters = "");
void _Mask(const Target&, const std::string& mask_file);  // shows the picture where the mask is opaque

// Lets pictures fall, hit each other and come to rest: "dynamic", or "static" for what others land on, which
// is as solid as its picture is opaque.
void _Image_Physics(const Target&, const std::string& body_type, bool sensor = false, double friction = 0.3,
                    double bounce = 0, double damping = 0, double turn_damping = 0, bool upright = false,
                    double gravity = 1, double outline_step = 2);

}  // namespace app
