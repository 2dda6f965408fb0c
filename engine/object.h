#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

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
    std::string file;  // "" is the app's own font, which also stands in for a missing file
    bool bold = false;
    double size = 15;
};
enum class Align { left, center, right };

enum class Kind {
    none,
    group,
    cover,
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
    slider,
    wheel,
    progress,
    web,
    particles,
    map
};

struct Touch;

// A reference to a display object; a constant one still changes its object. It may outlive the object: then
// calls do nothing and reads give zero. Positions are content units and name the object's anchor point in its
// parent.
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

    void remove() const;  // with all it contains

    void move(double x, double y) const;
    Point position() const;
    Point anchor() const;           // as parts of its size
    Point place_on_screen() const;  // the anchor point in content units of the whole screen
    void resize(double width, double height) const;
    Size size() const;
    void set_scale(double x, double y) const;
    Point scale() const;
    void rotate(double degrees) const;
    double rotation() const;
    void set_alpha(double alpha) const;  // what has faded out altogether takes no touches
    double alpha() const;

    void show(bool shown) const;
    bool is_shown() const;            // as set by show()
    bool is_visible() const;          // it and all that holds it are shown
    void enable(bool enabled) const;  // touches of it and all it contains
    bool is_enabled() const;
    void to_front() const;
    void to_back() const;
    int layer() const;  // its place among all that its parent holds, from the back

    // What the object says or holds: a label's or button's text, what was typed, the chosen item.
    void set_text(const std::string&) const;
    std::string text() const;
    // Checkbox, radio, toggle: 0 or 1. Slider: 0 to 100. Progress: 0 to 1. Wheel, segments: index from 0.
    // Cover: how much of what lies below it is hidden, 0 to 1.
    void set_value(double) const;
    double value() const;

    void set_color(Color) const;  // text of labels and buttons, fill of shapes
    void set_picture(const std::string& file) const;

    // Called for every touch that begins on the object, until its finger is lifted. An object with a listener
    // keeps the touch from what lies below it.
    void on_touch(std::function<void(const Touch&)>) const;

  private:
    uint64_t id_ = 0;
};

// Every object that exists, in no order.
std::vector<Object> all_objects();

struct Touch {
    // cancelled: the finger went on to scroll the list that holds the object, the object went away, or what
    // appeared over it has taken the finger.
    enum class Phase { began, moved, ended, cancelled };
    Phase phase = Phase::began;
    int finger = 0;
    Point at;     // content units of the screen
    Point start;  // where the finger came down
    Object target;
    bool inside = true;  // the finger is over the target, which can still be touched
    // The finger came down on another object: the target appeared there meanwhile.
    bool taken_over = false;

    bool is_tap() const { return phase == Phase::ended && inside && !taken_over; }
};

// What was tapped, while its listener runs and what goes on with it, until that forgets it; nothing at any
// other time.
Object tapped();
void forget_tap();  // what the listener does from now on has nothing to do with it any more
void go_on_with_tap(Object control, const std::function<void()>& work);  // later: an answer has arrived
// The object hears no further touch as long as this lives.
std::shared_ptr<const void> hold(Object);

// While a finger is on the object, or on what it holds, `work` waits until it has lifted and been heard.
void once_untouched(Object, std::function<void()> work);

// Pales what can be tapped while the finger is on it: for its touch listener.
void pale_under_finger(const Touch&);

}  // namespace engine
