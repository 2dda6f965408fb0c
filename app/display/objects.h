#pragma once
#include <functional>
#include <optional>
#include <string>
#include <type_traits>

#include "app/display/look.h"
#include "app/display/registry.h"
#include "app/values/array.h"
#include "app/values/value.h"
#include "engine/input.h"
#include "engine/make.h"

// Creators of display objects: the platform's services, for what layout.h has no part for, such as an
// animation. Screens, popups and the rows of lists are drawn with layout.h.
//
// They put what they make into the active display. The first argument, true, registers it under its kind's
// prefix and the name, where it replaces what its display had under that name; only the text of a label joins
// its box. With false it has no entry, for a list's rows, which share names; name_of() still tells the name.
// Positions name the object's anchor, by default its centre, in content units. Looks come from the style
// defaults of the moment. The last argument, the scene code of the screen that owns the object, keeps it on
// that screen when another shows.
namespace app {

using engine::Touch;

// A function with or without the touch as its argument. The empty one blocks touches; none lets them through.
class TouchHandler {
  public:
    TouchHandler() = default;
    TouchHandler(std::nullptr_t) {}
    template <class F>
    requires std::is_invocable_v<F, const Touch&> TouchHandler(F run) : run_(std::move(run)) {}
    template <class F>
    requires std::is_invocable_v<F> &&(!std::is_invocable_v<F, const Touch&>)TouchHandler(F run)
        : run_([run = std::move(run)](const Touch&) { run(); }) {}
    explicit operator bool() const { return bool(run_); }
    void operator()(const Touch& touch) const {
        if (run_) run_(touch);
    }

  private:
    std::function<void(const Touch&)> run_;
};
inline void block_touches() {}

// A text; with (show_text, show_box) = (false, true) only its box, filled whatever the defaults show. The
// listener is called for a tap.
Object _Create_Label(bool place, const std::string& name, double x, double y, double width, double height,
                     const Value& text, std::optional<bool> show_text = {}, std::optional<bool> show_box = {},
                     TouchHandler listener = {}, const std::string& scene = "");
// The same on a box with rounded corners. Height 0: as high as its text and the margins around it.
Object _Create_Rounded_Label(bool place, const std::string& name, double x, double y, double width,
                             double height, const Value& text, std::optional<bool> show_text = {},
                             std::optional<bool> show_box = {}, TouchHandler listener = {},
                             const std::string& scene = "");
// A picture, or for "" a filled rectangle. Width and height 0: as large as the picture. With `ended` alone it
// is a control: a finger that slides off before it is lifted has changed its mind.
Object _Create_Rectangle(bool place, const std::string& name, double x, double y, double width, double height,
                         const std::string& image, TouchHandler began = {}, TouchHandler moved = {},
                         TouchHandler ended = {}, const std::string& scene = "");
Object _Create_Circle(bool place, const std::string& name, double x, double y, double radius,
                      const std::string& image = "", TouchHandler began = {}, TouchHandler moved = {},
                      TouchHandler ended = {}, const std::string& scene = "");
Object _Create_Line(bool place, const std::string& name, double x1, double y1, double x2, double y2,
                    double red, double green, double blue, double alpha, double width,
                    const std::string& scene = "");
Object _Create_Button(bool place, const std::string& name, double x, double y, double width, double height,
                      const std::string& caption, TouchHandler on_release, const std::string& scene = "");
// The listener is told "began", "editing", "submitted" and "ended". Enter then goes on to the next field or
// to the screen's filled button by itself, unless the listener has ended the typing at "submitted".
using FieldListener = std::function<void(const std::string& phase)>;
Object _Create_Textfield(bool place, const std::string& name, double x, double y, double width, double height,
                         const std::string& text = "", FieldListener listener = {},
                         const std::string& scene = "");
Object _Create_Textbox(bool place, const std::string& name, double x, double y, double width, double height,
                       const std::string& text = "", const std::string& input_type = "",
                       FieldListener listener = {}, const std::string& scene = "");
// A picture that turns by `step` degrees every `interval` milliseconds while it shows.
Object _Create_Spinner(bool place, const std::string& name, double x, double y, double width, double height,
                       const std::string& image, double step, double interval, const std::string& scene = "");
// A sprite from a sheet of equal frames; `time` is one run of the sequence.
Object _Create_Animation(bool place, const std::string& name, const std::string& sheet, double x, double y,
                         double width, double height, int columns, int rows, double time, int frame_count,
                         int start = 1, int count = 0, int loops = 0,
                         const std::string& direction = "forward", bool play = true);

// ---- for services that make objects of their own kinds

bool lies_in(Object object, Object holder);
// The file of an image argument: a device key, or a name among the app's resources.
std::string image_path(const std::string& image);
// Where the creators put an object, and how they enter it.
engine::Place place_for(double x, double y, double width, double height, const std::string& scene = "");
Object entered(bool registered, const std::string& prefix, const std::string& name, Object,
               const std::string& scene = "");
// Calls the handler for a tap: a touch that ends on the object without having scrolled.
void on_tap(Object, TouchHandler);
// Calls each for its phase; without any of them touches go through.
void on_touches(Object, TouchHandler began, TouchHandler moved, TouchHandler ended);
// What the listener of a control hears.
Touch touch_of(Object control);
// What a button does before its own action: the typing ends and a lifted screen comes back.
std::function<void()> after_typing(std::function<void()> action);

}  // namespace app
