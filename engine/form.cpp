#include "engine/inside/form.h"

#include <algorithm>
#include <limits>
#include <vector>

#include "engine/cover.h"
#include "engine/input.h"
#include "engine/inside/node.h"

namespace engine {
namespace {

bool is_field(const Node& n) { return n.kind == Kind::field || n.kind == Kind::text_box; }
bool is_list(Object object) { return object.kind() == Kind::scroll || object.kind() == Kind::table; }

QRectF area_in(const QQuickItem* whole, const QQuickItem* part) {
    return whole->mapRectFromItem(part, part->boundingRect());
}

// Panels wait beside their screen until they slide in. What lies in a list is where the list is.
bool lies_on_its_screen(Object object) {
    Object part = object, screen = object;
    for (Object up = object.parent(); up.parent(); up = up.parent()) {
        if (is_list(up)) part = up;
        screen = up;
    }
    const QQuickItem* whole = node(screen)->item;
    return whole->contains(area_in(whole, node(part)->item).center());
}

bool shows(const Node& n) {
    return n.item->isVisible() && takes_touches(n) && lies_on_its_screen(n.self) && !is_covered(n.self);
}

struct Spot {
    Object field;
    QRectF area;
};

Spot spot_of(const Node& n) {
    QRectF area = area_in(stage_item(), n.item);
    for (Object up = n.self.parent(); up; up = up.parent())
        if (is_list(up)) area.translate(scroll_position(up).x, scroll_position(up).y);
    return {n.self, area};
}

std::vector<Object> fields_in_reading_order() {
    std::vector<Spot> spots;
    for (const Object& object : all_objects()) {
        const Node& n = *node(object);
        if (is_field(n) && is_enabled(object) && shows(n)) spots.push_back(spot_of(n));
    }
    std::sort(spots.begin(), spots.end(),
              [](const Spot& a, const Spot& b) { return a.area.center().y() < b.area.center().y(); });
    for (auto line = spots.begin(); line != spots.end();) {  // those beside each other from the left
        const auto end = std::find_if(line, spots.end(), [bottom = line->area.bottom()](const Spot& spot) {
            return spot.area.center().y() > bottom;
        });
        std::sort(line, end, [](const Spot& a, const Spot& b) { return a.area.left() < b.area.left(); });
        line = end;
    }
    std::vector<Object> fields;
    for (const Spot& spot : spots) fields.push_back(spot.field);
    return fields;
}

void scroll_into_view(Object field) {
    constexpr double gap = 24, ms = 150;
    for (Object up = field.parent(); up; up = up.parent()) {
        if (!is_list(up)) continue;
        const QRectF area = area_in(node(up)->item, node(field)->item);
        const double above = area.top() - gap, below = area.bottom() + gap - up.size().height;
        const auto [x, y] = scroll_position(up);
        if (above < 0 || below > 0) scroll_to(up, {x, y + (above < 0 ? above : below)}, ms);
    }
}

void type_in(Object field) {
    focus(field);
    scroll_into_view(field);
}

double height_of(Object object) { return spot_of(*node(object)).area.center().y(); }

constexpr double endless = std::numeric_limits<double>::infinity();

// The one between two heights. Where several could be meant, the user has to choose.
Object main_button(double from = -endless, double to = endless) {
    Object found;
    for (const Object& object : all_objects()) {
        const Node& n = *node(object);
        if (!n.is_main_button() || !shows(n)) continue;
        if (const double y = height_of(object); y < from || y > to) continue;
        if (found) return {};
        found = object;
    }
    return found;
}

struct Step {  // one of the two, or none
    Object field, button;
};
// On a screen with several forms each has a button of its own, below its last field.
Step step_after(Object field) {
    const auto fields = fields_in_reading_order();
    const auto here = std::find(fields.begin(), fields.end(), field);
    const Object next = here == fields.end() || here + 1 == fields.end() ? Object() : here[1];
    if (const Object only = main_button()) return next ? Step{next, {}} : Step{{}, only};
    const Object own = main_button(height_of(field), next ? height_of(next) : endless);
    return own ? Step{{}, own} : Step{next, {}};
}

void press(Object button) {
    if (!button || !is_enabled(button)) return;
    const Point at = button.place_on_screen();
    if (is_held(button)) return;
    answer_touch(*node(button), {.phase = Touch::Phase::ended, .at = at, .start = at, .target = button});
}

}  // namespace

Object field_after(Object field) { return step_after(field).field; }

void type_in_next_field(bool backwards) {
    auto fields = fields_in_reading_order();
    if (fields.empty()) return;
    if (backwards) std::reverse(fields.begin(), fields.end());
    const auto here = std::find(fields.begin(), fields.end(), focused_field());
    type_in(here == fields.end() || here + 1 == fields.end() ? fields.front() : here[1]);
}

void answer_popup() {
    const Object button = main_button();
    for (Object up = button; up; up = up.parent())
        if (up.kind() == Kind::cover) return press(button);
}

void finish_field() {
    const Step step = step_after(focused_field());
    if (step.field) return type_in(step.field);
    end_typing();  // first, because the field that is left may have a message of its own
    press(step.button);
}

}  // namespace engine
