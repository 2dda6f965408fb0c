
/*
 * Works out from the engine's tree of objects what can be seen, touched and read. The answers come
 * from climbing parents, comparing layers and measuring middles, afresh at each call.
 * can_be_reached() is the looser test, and shows() adds faintness and covers to it; readable() is
 * built on shows(), while find() uses both.
 */
#include "tests/screen_reader.h"

#include <algorithm>
#include <cmath>
#include <functional>

#include "app/display/registry.h"
#include "engine/animation.h"
#include "engine/make.h"
#include "engine/window.h"
#include "tests/foreign_words.h"

namespace screen_reader {
namespace {

template <class Condition>
bool any_object(Condition condition) {
    const auto all = engine::all_objects();
    return std::any_of(all.begin(), all.end(), condition);
}

// Lists show only a part of what they hold.
bool is_scrolled_away(Object object) {
    // The middle decides: in a list from 100 to 500, a row with its middle at 495 still counts,
    // one at 510 doesn't.
    const engine::Point at = middle(object);
    for (Object up = object.parent(); up; up = up.parent()) {
        if (!is_list(up)) continue;
        const engine::Point view = middle(up);
        const auto [width, height] = up.size();
        if (std::abs(at.x - view.x) > width / 2 || std::abs(at.y - view.y) > height / 2) return true;
    }
    return false;
}

// A heading stays at the top of its list, over the rows that scroll on.
bool lies_below_heading(Object object) {
    // Climbs to the table's direct child, since only neighbours have layers to compare; it ends at
    // nothing when no table holds the object.
    Object row = object;
    while (row && row.parent().kind() != engine::Kind::table) row = row.parent();
    if (!row) return false;
    const double y = middle(object).y;
    return any_object([&](Object other) {
        return other.parent() == row.parent() && other.layer() > row.layer() &&
               std::abs(middle(other).y - y) < other.size().height / 2;
    });
}

// One faint parent is enough, but alphas aren't multiplied: 0.2 within 0.2 is not fainter than
// 0.05. What blinks is passed over, as its alpha is low just for a moment.
bool is_fainter_than(double alpha, Object object) {
    while (object && (object.alpha() >= alpha || engine::is_blinking(object))) object = object.parent();
    return bool(object);
}

// Also what nobody sees, but takes touches: the sensors of games and ratings are almost transparent.
bool can_be_reached(Object object) {
    if (!object.is_visible() || object.size().width <= 0 || is_fainter_than(0.005, object)) return false;
    const auto [x, y] = object.place_on_screen();
    const auto [width, height] = engine::content_size();
    return x > -1 && x < width + 1 && y > -1 && y < height + 1 && !is_scrolled_away(object) &&
           !lies_below_heading(object);
}

}  // namespace

bool lies_over(Object other, Object object) {
    // The first shared parent settles it. Equal layers are not over each other, so an object never
    // lies over what it holds.
    for (Object part = object; part; part = part.parent())
        if (part.parent() == other.parent()) return part.layer() < other.layer();
    return other.parent() == engine::overlay();
}

namespace {

// Only the height is measured. With the default least value a cover that is still half clear
// counts too.
bool lies_below_full_screen(engine::Kind kind, Object object, double least_value = 0) {
    const double full = engine::content_size().height;
    return any_object([&](Object other) {
        return other.kind() == kind && other.is_visible() && other.value() >= least_value &&
               other.size().height >= full && lies_over(other, object);
    });
}

std::vector<Object> in_order(std::vector<Object> objects) {
    const auto place = [](const Object& object) {
        const auto [x, y] = object.place_on_screen();
        // Rounded, so that 99.8 and 100.3 are one line and x decides between them.
        return std::pair(std::lround(y), x);
    };
    std::stable_sort(objects.begin(), objects.end(),
                     [&](const Object& a, const Object& b) { return place(a) < place(b); });
    return objects;
}

}  // namespace

bool is_covered(Object object) { return lies_below_full_screen(engine::Kind::cover, object); }

bool shows(Object object) {
    if (!can_be_reached(object) || is_fainter_than(0.05, object)) return false;
    constexpr double opaque = 1;
    if (lies_below_full_screen(engine::Kind::cover, object, opaque)) return false;
    const bool popup_has_page = lies_below_full_screen(engine::Kind::picture, object);
    // A cover that isn't opaque hides a text only together with a full-height picture over it;
    // either of them alone lets it show.
    return !popup_has_page || !is_covered(object);
}

engine::Point middle(Object object) {
    const auto [x, y] = object.place_on_screen();
    const auto [width, height] = object.size();
    const auto anchor = object.anchor();
    // The place is where the anchor sits: x 100 with width 40 and anchor 0 gives 120, with anchor
    // 0.5 it stays 100.
    return {x + (0.5 - anchor.x) * width, y + (0.5 - anchor.y) * height};
}

std::vector<Object> readable() {
    std::vector<Object> found;
    for (const Object& object : engine::all_objects())
        if (!object.text().empty() && shows(object)) found.push_back(object);
    return in_order(std::move(found));
}

Object find(const std::string& what) {
    for (const Object& object : app::Target(what).all())
        if (can_be_reached(object)) return object;
    std::vector<Object> texts = readable();  // a dialog lies over the same text of its screen
    // Uncovered texts move to the front, and both groups keep their reading order.
    std::stable_partition(texts.begin(), texts.end(), std::not_fn(is_covered));
    Object part;
    for (const Object& object : texts) {
        const std::string text = foreign_words::in_english(object.text());
        if (text == what) return object;
        // Only the first partial match is kept, and the search goes on: "Save" further down wins
        // over "Save all" above it.
        if (!part && text.find(what) != std::string::npos) part = object;
    }
    if (part) return part;
    std::vector<Object> named;  // controls in the rows of lists aren't registered
    for (const Object& object : engine::all_objects())
        if (app::name_of(object) == what && can_be_reached(object)) named.push_back(object);
    return named.empty() ? Object() : in_order(std::move(named)).front();
}

bool has_web_page() {
    return any_object(
        [](Object object) { return object.kind() == engine::Kind::web && object.parent().is_visible(); });
}

bool is_list(Object object) {
    return object.kind() == engine::Kind::scroll || object.kind() == engine::Kind::table;
}

bool is_list_at_its_end(Object object) {
    while (object && !is_list(object)) object = object.parent();
    if (!object) return false;
    // Content of 1000 in a list of 400 hides 600, so the end begins just past 599. Content that
    // fits gives zero or less, and an unscrolled list is then at its end.
    const double hidden = engine::scroll_content(object).height - object.size().height;
    return engine::scroll_position(object).y > hidden - 1;
}

}  // namespace screen_reader
