#pragma once
#include <functional>
#include <string>
#include <vector>

#include "engine/make.h"

namespace engine {

// Controls that hold a value: Object::value() and set_value(). The listener hears what the user changes, not
// what set_value() does. What is drawn may be small; the area that takes touches is at least 44 x 44.
// A width or height of 0 gives the control its usual size.

struct ControlLook {
    Color accent{0.082, 0.341, 1, 1};       // what is chosen or filled
    Color outline{0.596, 0.635, 0.702, 1};  // frames of what is not chosen
    Color track{0.894, 0.906, 0.925, 1};
    Color surface{1, 1, 1, 1};
    Color ink{0.078, 0.094, 0.122, 1};
    Color muted{0.4, 0.439, 0.522, 1};
    Font font{"", false, 16};
    Align align = Align::center;  // of a wheel's items
    double radius = 12;
    std::string picture;  // of a checkbox or radio button: two equal frames side by side, off and on
};
using ChangeListener = std::function<void(Object control)>;

Object make_checkbox(const Place&, bool on, const ControlLook& = {}, ChangeListener = {});
// Choosing one radio button clears the others of its group.
Object make_radio(const Place&, bool on, const std::string& group, const ControlLook& = {},
                  ChangeListener = {});
Object make_slider(const Place&, double value, const ControlLook& = {}, ChangeListener = {});  // 0 to 100
Object make_progress(const Place&, double value, const ControlLook& = {});                     // 0 to 1

// One of several items: value() counts them from 0, text() is the chosen one.
Object make_wheel(const Place&, const std::vector<std::string>& items, int chosen, const ControlLook& = {},
                  ChangeListener = {});

}  // namespace engine
