#include "engine/inside/form.h"

#include <algorithm>
#include <limits>
#include <utility>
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

// The keys reach all fields, and the controls that say so.
bool is_reached(const Node& n) { return is_field(n) || n.frame_for_keys; }

std::vector<Object> in_reading_order(bool (*is_wanted)(const Node&)) {
    std::vector<Spot> spots;
    for (const Object& object : all_objects()) {
        const Node& n = *node(object);
        if (is_wanted(n) && is_enabled(object) && shows(n)) spots.push_back(spot_of(n));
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
    constexpr double gap = 24;
    for (Object up = field.parent(); up; up = up.parent()) {
        if (!is_list(up)) continue;
        // The next row of a table exists only once it is in view, and the next key may come at once.
        const double ms = up.kind() == Kind::table ? 0 : 150;
        const QRectF area = area_in(node(up)->item, node(field)->item);
        const double above = area.top() - gap, below = area.bottom() + gap - up.size().height;
        const auto [x, y] = scroll_position(up);
        if (above < 0 || below > 0) scroll_to(up, {x, y + (above < 0 ? above : below)}, ms);
    }
}

struct Framed {
    Object control, frame;
};
Framed framed;

void lead_to(Object stop) {
    if (is_field(*node(stop))) {
        focus(stop);
    } else {
        end_typing();
        frame_for_keys(stop);
    }
    scroll_into_view(stop);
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
    const auto fields = in_reading_order(is_field);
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

Object sent_from;  // the field in which Enter did what the form is for

}  // namespace

Object field_after(Object field) { return step_after(field).field; }

void go_to_next_stop(bool backwards) {
    auto stops = in_reading_order(is_reached);
    if (stops.empty()) return;
    if (backwards) std::reverse(stops.begin(), stops.end());
    const Object from = focused_field() ? focused_field() : framed_control();
    // After a message such as "wrong password" it goes on where it was.
    const Object sent = from ? Object() : std::exchange(sent_from, Object());
    const bool goes_on = std::find(stops.begin(), stops.end(), sent) != stops.end() && !sent.text().empty();
    if (goes_on) return lead_to(sent);
    const auto here = std::find(stops.begin(), stops.end(), from);
    lead_to(here == stops.end() || here + 1 == stops.end() ? stops.front() : here[1]);
}

void let_keys_reach(Object control, const BoxLook& frame) {
    if (Node* n = node(control)) n->frame_for_keys = std::make_unique<BoxLook>(frame);
}

void frame_for_keys(Object control) {
    constexpr double apart = 3;
    std::exchange(framed, {}).frame.remove();
    const Node* n = node(control);
    if (!n || !n->frame_for_keys) return;
    const auto [width, height] = control.size();
    framed = {control, make_shape({control, width / 2, height / 2, width + 2 * apart, height + 2 * apart},
                                  *n->frame_for_keys)};
}

Object framed_control() {
    const Node* n = node(framed.control);
    return n && shows(*n) ? framed.control : Object();
}

void typing_began() {
    frame_for_keys({});
    sent_from = {};
}

void press_framed_control() { press(framed_control()); }

void finish_field() {
    const Step step = step_after(focused_field());
    if (step.field) return lead_to(step.field);
    sent_from = focused_field();
    end_typing();  // first, because the field that is left may have a message of its own
    press(step.button);
}

}  // namespace engine
