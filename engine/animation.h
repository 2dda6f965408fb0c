#pragma once
#include <functional>
#include <optional>
#include <string>

#include "engine/object.h"

namespace engine {

struct Motion {
    std::optional<Point> to;  // position
    std::optional<Point> by;  // or this much further than where the object is, or is going
    std::optional<Point> scale;
    std::optional<Size> size;
    std::optional<double> rotation;
    std::optional<double> alpha;
    bool blink = false;  // fainter and back, one round each `ms`, until cancelled
    double ms = 500, delay = 0;
    bool steady = false;         // at one speed; others begin and end slowly
    bool by_pixels = false;      // a steady one: by whole pixels of the window, drawing nothing between
    std::function<void()> done;  // once, after a motion that ends
};

// Motions of one tag can be stopped together; the objects stay where they are. Of several motions that change
// the same of an object, such as its place, the one that began last has it.
void animate(Object, const std::string& tag, const Motion&);
void cancel_animations(const std::string& tag);
bool is_animating();
bool is_blinking(Object);
bool is_on_its_way(Object);  // it or what holds it changes in any other way

}  // namespace engine
