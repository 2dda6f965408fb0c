/*
 * Turns calls for labels, pictures, lines, buttons, input fields and sprites into engine objects.
 * A creator follows one path: place_for() finds the display and the anchor, the engine makes the
 * object, and entered() files it under its name or only remembers the name. Looks and anchors are
 * read from the style defaults during the call, so these must be set before it. A scene code goes
 * to both place_for() and entered(), so that the object is shown and filed for the same screen.
 */
#include "app/display/objects.h"

#include "app/display/displays.h"
#include "app/display/screens.h"
#include "app/display/style.h"
#include "app/values/dictionary.h"
#include "app/values/storage.h"
#include "app/values/text.h"
#include "engine/clock.h"
#include "engine/photos.h"

namespace app {

std::string image_path(const std::string& image) {
    if (image.empty()) return {};
    // A key has a dollar sign, one character and an underscore: "$R_bg.png" stays as it is, while
    // "bg.png" goes through _Word() and gets "$R_" in front.
    const bool is_key = image.size() > 2 && image[0] == '$' && image[2] == '_';
    return disk_path(is_key ? image : "$R_" + _Word(image));  // a language may have a picture of its own
}

// Climbs from the object itself, so an object lies in itself. One that is gone, or whose parents
// end before the holder is met, gives false.
bool lies_in(Object object, Object holder) {
    while (object && object != holder) object = object.parent();
    return bool(object);
}

// The active display, if it is one of the screen that owns the object. Otherwise that screen's view: an
// answer may come when another screen shows. Nothing when it is gone.
static Object display_for(const std::string& scene) {
    const int screen = screen_of(scene);
    if (screen == screen_in_use()) return _scene_globalScene;
    const Object own = _scene_mainScene(screen);
    return lies_in(_scene_globalScene, own) ? _scene_globalScene : own;
}

engine::Place place_for(double x, double y, double width, double height, const std::string& scene) {
    return {display_for(scene), x, y, width, height, _default_anchorX, _default_anchorY};
}

Object entered(bool registered, const std::string& prefix, const std::string& name, Object object,
               const std::string& scene) {
    if (!registered || name.empty()) {
        remember_name(prefix + name, object);
        return object;
    }
    const int screen = screen_of(scene);
    for (const Object& earlier : objects_of(screen, prefix + name)) {
        // A new label spares an earlier shape, which is its box, but replaces an earlier label. It
        // doesn't work the other way round: a box made after its text removes the text, so the box
        // comes first. Objects with another parent stay in either case.
        const bool is_its_box = earlier.kind() == engine::Kind::shape && object.kind() == engine::Kind::label;
        if (earlier.parent() == object.parent() && !is_its_box) earlier.remove();
    }
    register_object(prefix + name, object, screen);
    return object;
}

void on_tap(Object object, TouchHandler handler) {
    if (!handler) return;
    object.on_touch([handler = std::move(handler)](const Touch& touch) {
        if (touch.is_tap()) handler(touch);
    });
}

void on_touches(Object object, TouchHandler began, TouchHandler moved, TouchHandler ended) {
    if (!began && !moved && !ended) return;
    // With ended alone, a release outside the object is dropped. With began or moved the caller
    // follows the finger, so it hears of the release wherever that happens. Phases without a
    // handler need no test, since an empty TouchHandler does nothing when called.
    const bool follows_finger = began || moved;
    object.on_touch([=](const Touch& touch) {
        _Reset_Touches(touch);
        if (touch.phase == Touch::Phase::began) began(touch);
        if (touch.phase == Touch::Phase::moved) moved(touch);
        if (touch.phase == Touch::Phase::ended && (touch.inside || follows_finger)) ended(touch);
    });
}

// A box without its text is a mere shape: the text of the same name is another object.
static Object make_label(const engine::Place& where, const std::string& text, bool show_text,
                         const engine::LabelLook& look, TouchHandler listener) {
    const Object label =
        show_text ? engine::make_label(where, text, look) : engine::make_shape(where, look.box);
    on_tap(label, std::move(listener));
    return label;
}

Object _Create_Label(bool place, const std::string& name, double x, double y, double width, double height,
                     const Value& text, std::optional<bool> show_text, std::optional<bool> show_box,
                     TouchHandler listener, const std::string& scene) {
    // Here !show_text asks whether the argument was left out, not whether it is false. So the
    // style's back colour or border brings a box only when both flags are left out; with show_text
    // given and show_box not, label_look() is told false.
    engine::LabelLook look = label_look(
        show_box.value_or(!show_text && (_default_text_isbackColorVisible || _default_text_isborderVisible)));
    // A style with a border but no back colour gets a clear fill. A box that was asked for keeps
    // its own.
    if (!show_box && !_default_text_isbackColorVisible) look.box.fill.a = 0;
    const auto where = place_for(x, y, width, height, scene);
    const Object label = make_label(where, text, show_text.value_or(true), look, std::move(listener));
    return entered(place, "label_", name, label, scene);
}

Object _Create_Rounded_Label(bool place, const std::string& name, double x, double y, double width,
                             double height, const Value& text, std::optional<bool> show_text,
                             std::optional<bool> show_box, TouchHandler listener, const std::string& scene) {
    engine::LabelLook look = label_look(show_box.value_or(true));
    look.margin = 7;
    look.box.radius = std::max(style_now.cornerRadius, 8.0);
    // The text wraps between the margins, so they come off the width and are added to the height:
    // at width 200 it is measured at 186, and a text 40 high makes a box of 54. The margin has to
    // be set before this.
    if (height <= 0)
        height = engine::measure_text(text, look.font, width - 2 * look.margin).height + 2 * look.margin;
    const auto where = place_for(x, y, width, height, scene);
    const Object label = make_label(where, text, show_text.value_or(true), look, std::move(listener));
    return entered(place, "label_", name, label, scene);
}

Object _Create_Rectangle(bool place, const std::string& name, double x, double y, double width, double height,
                         const std::string& image, TouchHandler began, TouchHandler moved, TouchHandler ended,
                         const std::string& scene) {
    // Only when both sides are missing; a single 0 is taken as it is.
    if (width <= 0 && height <= 0 && !image.empty()) {  // as large as the picture
        const engine::Size own = engine::picture_size(image_path(image));
        width = own.width;
        height = own.height;
    }
    const auto where = place_for(x, y, width, height, scene);
    const Object object = image.empty() ? engine::make_shape(where, shape_look())
                                        : engine::make_picture(where, image_path(image), 0, shape_look());
    on_touches(object, std::move(began), std::move(moved), std::move(ended));
    return entered(place, "img_", name, object, scene);
}

Object _Create_Circle(bool place, const std::string& name, double x, double y, double radius,
                      const std::string& image, TouchHandler began, TouchHandler moved, TouchHandler ended,
                      const std::string& scene) {
    // A square of twice the radius, with corners of that radius: 20 gives 40 by 40, rounded to a
    // circle.
    const auto where = place_for(x, y, radius * 2, radius * 2, scene);
    engine::BoxLook look = shape_look();
    look.radius = radius;
    const Object object = image.empty() ? engine::make_shape(where, look)
                                        : engine::make_picture(where, image_path(image), radius, look);
    on_touches(object, std::move(began), std::move(moved), std::move(ended));
    return entered(place, "img_", name, object, scene);
}

Object _Create_Line(bool place, const std::string& name, double x1, double y1, double x2, double y2,
                    double red, double green, double blue, double alpha, double width,
                    const std::string& scene) {
    // Only the display is wanted from place_for(): a line lies by its two ends, so the default
    // anchor plays no part.
    const Object parent = place_for(0, 0, 0, 0, scene).parent;
    const Object line = engine::make_line(parent, {x1, y1}, {x2, y2}, {red, green, blue, alpha}, width);
    return entered(place, "line_", name, line, scene);
}

// Made up for a control whose listener gets no touch from the engine: it has ended, inside, at the
// control's own place.
Touch touch_of(Object control) {
    const engine::Point at = control.place_on_screen();
    return {Touch::Phase::ended, 0, at, at, control, true};
}

// The keyboard goes first, so the action finds the typing ended. An empty action still hides it.
std::function<void()> after_typing(std::function<void()> action) {
    return [action = std::move(action)] {
        _Hide_Keyboard();
        if (action) action();
    };
}

Object _Create_Button(bool place, const std::string& name, double x, double y, double width, double height,
                      const std::string& caption, TouchHandler on_release, const std::string& scene) {
    // The listener has to be handed over before the button exists. It shares this pointer, which
    // the assignment below fills and which is read only when the button is released.
    const auto button = std::make_shared<Object>();
    const auto release = [button, on_release = std::move(on_release)] { on_release(touch_of(*button)); };
    *button = engine::make_button(place_for(x, y, width, height, scene), caption, button_look(),
                                  after_typing(release));
    return entered(place, "button_", name, *button, scene);
}

// Lifts the screen while somebody types, as far as it asks for, and tells the caller's listener.
static engine::InputListener input_listener(FieldListener listener) {
    return [listener = std::move(listener)](engine::InputPhase phase) {
        using Phase = engine::InputPhase;
        // Comes before the test for a listener, as a field without one needs the screen lifted
        // too.
        if (phase == Phase::began) _Slide_For_Keyboard();
        if (!listener) return;
        listener(phase == Phase::began       ? "began"
                 : phase == Phase::editing   ? "editing"
                 : phase == Phase::submitted ? "submitted"
                                             : "ended");
    };
}

Object _Create_Textfield(bool place, const std::string& name, double x, double y, double width, double height,
                         const std::string& text, FieldListener listener, const std::string& scene) {
    const auto where = place_for(x, y, width, height, scene);
    const Object field = engine::make_field(where, text, input_look(), input_listener(std::move(listener)));
    return entered(place, "textfield_", name, field, scene);
}

Object _Create_Textbox(bool place, const std::string& name, double x, double y, double width, double height,
                       const std::string& text, const std::string& input_type, FieldListener listener,
                       const std::string& scene) {
    const auto where = place_for(x, y, width, height, scene);
    const Object field =
        engine::make_text_box(where, text, input_look(), input_listener(std::move(listener)));
    if (input_type == "no-emoji") engine::set_typing(field, engine::Typing::no_emoji);
    return entered(place, "textbox_", name, field, scene);
}

Object _Create_Spinner(bool place, const std::string& name, double x, double y, double width, double height,
                       const std::string& image, double step, double interval, const std::string& scene) {
    const Object picture = engine::make_picture(place_for(x, y, width, height, scene), image_path(image));
    engine::turn_steadily(picture, step, interval);
    return entered(place, "img_", name, picture, scene);
}

Object _Create_Animation(bool place, const std::string& name, const std::string& sheet, double x, double y,
                         double width, double height, int columns, int rows, double time, int frame_count,
                         int start, int count, int loops, const std::string& direction, bool play) {
    // Callers count frames from 1 and the cut from 0, so start 1 becomes 0. A count of 0 stands
    // for frame_count.
    engine::SpriteCut cut{columns, rows, start - 1, count > 0 ? count : frame_count, time, loops};
    cut.backwards = direction == "backward";
    const std::string file = image_path(sheet);
    // One missing side replaces both, unlike in _Create_Rectangle: a sheet of 400 by 200 with 4
    // columns and 2 rows gives 100 by 100. Columns and rows mustn't be 0.
    if (width <= 0 || height <= 0) {  // as large as the frames are drawn
        const engine::Size all = engine::picture_size(file);
        width = all.width / columns;
        height = all.height / rows;
    }
    const auto where = place_for(x, y, width, height);
    return entered(place, "img_", name, engine::make_sprite(where, file, cut, play));
}

}  // namespace app
