#pragma once
#include <cstdint>
#include <functional>
#include <string>

namespace engine {

struct Color {
    double r = 0, g = 0, b = 0, a = 1;
    bool operator==(const Color&) const = default;
};
struct Point {
    double x = 0, y = 0;
};
struct Size {
    double width = 0, height = 0;
};
struct Font {
    std::string family;  // "" is the app's own font
    bool bold = false;
    double size = 15;
};
enum class Align { left, center, right };

enum class Kind {
    none,
    group,
    scroll,
    table,
    label,
    shape,
    picture,
    sprite,
    button,
    field,
    text_box,
    checkbox,
    radio,
    toggle,
    slider,
    wheel,
    segments,
    stepper,
    progress,
    web,
    particles,
    map
};

struct Touch;

// A reference to a display object. It may outlive the object: then calls do nothing and reads give zero.
// Positions are content units and name the object's anchor point in its parent.
class Object {
  public:
    Object() = default;
    explicit Object(uint64_t id) : id_(id) {}

    bool exists() const;
    explicit operator bool() const { return exists(); }
    bool operator==(const Object&) const = default;
    uint64_t id() const { return id_; }
    Kind kind() const;
    Object parent() const;

    void remove();  // with all it contains

    void move(double x, double y);
    Point position() const;
    Point place_on_screen() const;  // the anchor point in content units of the whole screen
    void resize(double width, double height);
    Size size() const;
    void set_scale(double x, double y);
    Point scale() const;
    void rotate(double degrees);
    double rotation() const;
    void set_alpha(double alpha);
    double alpha() const;

    void show(bool shown);
    bool is_shown() const;    // as set by show()
    bool is_visible() const;  // it and all that holds it are shown
    void enable(bool enabled);
    bool is_enabled() const;
    void to_front();
    void to_back();

    // What the object says or holds, by its kind: a label's or button's text, what was typed, the chosen
    // item.
    void set_text(const std::string&);
    std::string text() const;
    // Checkbox, radio, toggle: 0 or 1. Slider: 0 to 100. Progress: 0 to 1. Wheel, segments: index from 0.
    void set_value(double);
    double value() const;

    void set_color(Color);  // text of labels and buttons, fill of shapes
    void set_picture(const std::string& file);

    // Called for every touch that begins on the object, until its finger is lifted. An object with a listener
    // keeps the touch from what lies below it.
    void on_touch(std::function<void(const Touch&)>);

  private:
    uint64_t id_ = 0;
};

struct Touch {
    // cancelled: the finger went on to scroll the list that holds the object, or the object went away.
    enum class Phase { began, moved, ended, cancelled };
    Phase phase = Phase::began;
    int finger = 0;
    Point at;     // content units of the screen
    Point start;  // where the finger came down
    Object target;
    bool inside = true;  // the finger is over the target
};

}  // namespace engine
