/*
 * Switches the active display by setting _scene_globalScene, and works on the scroll views,
 * tables, keyboard and touches of the screens. A group or scroll view is made once per name and
 * screen, and asking again only shows and activates it. For tables the row values are held here
 * under the table's id while the engine holds the drawn rows. insert_row and the delete functions
 * change both sides together, and the engine's calls fetch the values by position. Touch state is
 * shared too: _Reset_Touches has to take in a touch before the move or scale is asked for.
 */
#include "app/display/displays.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <map>
#include <unordered_map>

#include "app/display/look.h"
#include "app/display/objects.h"
#include "app/display/rows.h"
#include "app/display/screens.h"
#include "app/display/style.h"
#include "app/display/visit.h"
#include "engine/clock.h"
#include "engine/cover.h"
#include "engine/input.h"
#include "engine/table.h"

namespace app {

// ---- the active display

void _Active_Display(const std::string& name) {
    const Object named = name == "main" ? Object() : _objItem(name);
    // An object registered under the plain name wins over a group of that name. "main", like a
    // name that is found neither way, ends at the main scene of the screen in use.
    const Object group = named || name == "main" ? named : _objItem("_group_" + name);
    _scene_globalScene = group ? group : _scene_mainScene(screen_in_use());
}

// Takes the last object registered under the name on this screen and shows it again, as it may
// have been hidden. False tells the caller to build one.
static bool activate_existing(const std::string& registered) {
    const auto existing = objects_of(screen_in_use(), registered);
    if (existing.empty()) return false;
    _scene_globalScene = existing.back();
    _scene_globalScene.show(true);
    return true;
}

void _Active_Display(const std::string& name, double x, double y, double width, double height) {
    // An existing group keeps its place and size: the numbers given here count only when it is
    // first made.
    if (activate_existing("_group_" + name)) return;
    const Object view = _scene_mainScene(screen_in_use());
    _scene_globalScene =
        entered(true, "_group_", name, engine::make_group({view, x, y, width, height, 0, 0}));
}

void _Active_Display(const std::string& name, double x, double y, double width, double height, bool vertical,
                     bool horizontal, double content_width, double content_height) {
    if (activate_existing(name)) return;
    const Object view = _scene_mainScene(screen_in_use());
    const Object scroll = engine::make_scroll({view, x, y, width, height, 0, 0}, vertical, horizontal,
                                              {content_width, content_height});
    // Registered without a prefix, unlike a group, so the plain name finds it.
    _scene_globalScene = entered(true, "", name, scroll);
}

// Makes the container active until the end of the scope, then brings back the one before, also on
// an early return or an exception.
Inside::Inside(Object container) : before_(_scene_globalScene) { _scene_globalScene = container; }
Inside::~Inside() { _scene_globalScene = before_; }

void _Scroll_Display(const std::string& position, double ms, const Target& scroll) {
    const Object view = scroll.first();
    engine::scroll_to(view, {0, position == "bottom" ? engine::scroll_content(view).height : 0}, ms);
}

void _Scroll_XY_Transition(double x, double y, double ms, const Target& scroll) {
    engine::scroll_to(scroll.first(), {x, y}, ms);
}

std::optional<engine::Point> _Get_Scroll_XY(const Target& scroll) {
    const Object view = scroll.first();
    if (!view) return {};
    return engine::scroll_position(view);
}

void _Scroll_isLocked(const Target& scroll, bool locked, const std::string& direction) {
    // A direction names the one axis to lock, and other text locks both. With `locked` false both
    // are freed, whatever the direction.
    engine::lock_scroll(scroll.first(), locked && direction != "horizontal",
                        locked && direction != "vertical");
}

double _Get_Content_Position(const Target& table) { return engine::scroll_position(table.first()).y; }

// ---- table views

struct Rows {
    std::vector<Array<Value>> values;
    bool is_listing = false;  // the running code has inserted the first; later code begins anew
    // Set by keep_rows: inserted rows are then added to the old ones, also by later code.
    bool are_kept = false;
};
static std::unordered_map<uint64_t, Rows> rows_of;  // by the table's id

// The engine counts rows from 0, handlers from 1: position 0 arrives as 1. A position without
// stored values is passed over.
static void tell_row(const RowHandler& handler, Object table, Object row, int position) {
    const auto& rows = rows_of[table.id()].values;
    if (!handler || position >= int(rows.size())) return;
    const Array<Value> data = rows[size_t(position)];  // the handler may change the rows
    handler({row, double(position) + 1, data});
}

// Rows are drawn whenever they come into view, also between two lines of somebody else's drawing.
static void draw_row(const RowHandler& renderer, Object table, Object row, int position) {
    const Style before = style_now;
    const Inside inside(row);
    tell_row(renderer, table, row, position);
    style_now = before;
}

Object _Create_Table(const std::string& name, double x, double y, double width, double height,
                     RowHandler on_render, RowHandler on_release) {
    // Forgets the rows of tables that no longer exist. Nothing else takes entries out of the map.
    std::erase_if(rows_of, [](const auto& entry) { return !Object(entry.first); });
    const Object table = engine::make_table(place_for(x, y, width, height), {});
    engine::TableCalls calls{[=](Object row, int position) { draw_row(on_render, table, row, position); },
                             {}};
    if (on_release) calls.release = [=](int position) { tell_row(on_release, table, {}, position); };
    engine::set_table_calls(table, std::move(calls));
    // Makes the empty entry without which insert_row would ignore this table.
    rows_of[table.id()];
    return entered(true, "table_", name, table);
}

// Starts a fresh list. The posted work ends it once the running code is done: of three rows
// inserted in one go the first clears the table and the others follow it, while an insert from a
// later tap clears again.
static void begin_list(Object table) {
    _Delete_All_Rows(table);
    rows_of[table.id()].is_listing = true;
    engine::post([table] {
        // Looked up anew, since the entry may be gone by the time this runs.
        if (const auto known = rows_of.find(table.id()); known != rows_of.end())
            known->second.is_listing = false;
    });
}

void begin_new_lists() {
    for (auto& [table, rows] : rows_of) rows.is_listing = false;
}

void insert_row(const Target& target, double height, bool is_category, Array<Value> values,
                const engine::Color& color) {
    const Object table = target.first();
    const auto known = rows_of.find(table.id());
    if (known == rows_of.end()) return;
    if (!known->second.is_listing && !known->second.are_kept) begin_list(table);
    // Stored before the engine learns of the row, as drawing it asks for its values by position.
    // `known` is still good after begin_list, which only uses the entry that is there.
    known->second.values.push_back(std::move(values));
    engine::insert_row(table, {height, color, is_category});
}

// Gives the live list, not a copy: later inserts and deletions show in it.
const std::vector<Array<Value>>& rows_in(const Target& table) { return rows_of[table.first().id()].values; }

void keep_rows(const Target& table) { rows_of[table.first().id()].are_kept = true; }

void _Delete_All_Rows(const Target& target) {
    const Object table = target.first();
    if (!table) return;
    rows_of[table.id()].values.clear();
    engine::delete_all_rows(table);
}

void _Delete_Rows(const Target& target, const Array<double>& positions) {
    const Object table = target.first();
    if (!table) return;
    auto& rows = rows_of[table.id()].values;
    std::vector<double> last_first(positions.begin(), positions.end());
    // From the last to the first, so that a deletion does not shift the positions still to come.
    // Duplicates go as well: {2, 4, 2} deletes 4, then 2 once.
    std::sort(last_first.rbegin(), last_first.rend());
    last_first.erase(std::unique(last_first.begin(), last_first.end()), last_first.end());
    for (const double position : last_first) {
        if (position < 1 || position > double(rows.size())) continue;
        rows.erase(rows.begin() + long(position) - 1);
        engine::delete_row(table, int(position) - 1);
    }
}

void _Reload_Rows(const Target& target) { engine::reload_rows(target.first()); }

// ---- keyboard

static void slide(Object view, double dy) { view.move(view.position().x, view.position().y + dy); }

void _Slide_Scenes(double dy) { slide(_scene_mainScene(screen_in_use()), dy); }

void _Slide_For_Keyboard() {
    // Lifts only once, however many fields ask for it. With a default of 120 the screen goes up by
    // 120 and comes down by 120 when typing ends.
    if (_current_keyboard_slide_dy != 0 || _default_keyboard_slide_dy == 0) return;
    _Slide_Scenes(-_default_keyboard_slide_dy);
    _current_keyboard_slide_dy = _default_keyboard_slide_dy;
    // The view is captured so that the lifted screen itself comes back, even if another is in use
    // by then. The exchange leaves 0, which allows the next lift.
    engine::on_typing_end([view = _scene_mainScene(screen_in_use())] {
        slide(view, std::exchange(_current_keyboard_slide_dy, 0));
    });
}

// A late answer leaves the typing on the next screen alone. Nor does a field take it along that asks for it
// again whenever it ends, such as one with a wrong entry. Nobody types under a message.
void _Focus_Keyboard(const Target& target) {
    const Object field = target.first();
    // A hidden field still counts as present while it lies in the current screen.
    const bool was_left = !field.is_visible() && !lies_in(field, _scene_mainScene(screen_in_use()));
    if (!was_left && !visit_is_over() && !engine::is_covered(field)) engine::focus(field);
}
void _Hide_Keyboard() {
    if (!visit_is_over()) engine::end_typing();
}

void _Close_Keyboard_Area() {
    _Hide_Keyboard();  // first: a lifted screen comes back by what it was lifted
    _current_keyboard_slide_dy = 0;
}

// ---- two fingers

static std::map<int, engine::Point> fingers;
static Object touched;
static std::optional<engine::Point> moved_from;
// 0 until two fingers are down; then the distance that counts as scale 1.
static double first_distance = 0;

static double finger_distance() {
    if (fingers.size() < 2) return 0;
    // The map is ordered by finger number, so the two lowest are measured each time, whatever the
    // order of their touches.
    const auto a = fingers.begin()->second, b = std::next(fingers.begin())->second;
    return std::hypot(a.x - b.x, a.y - b.y);
}

void _Reset_Touches(const engine::Touch& touch) {
    using Phase = engine::Touch::Phase;
    const bool lifted = touch.phase == Phase::ended || touch.phase == Phase::cancelled;
    const bool is_new = std::exchange(touched, touch.target) != touch.target;  // the one before may be gone
    if (is_new) fingers.clear();
    if (lifted) fingers.erase(touch.finger);
    if (lifted || is_new) {
        // Without this, the finger that remains would be compared with the place of the lifted
        // one, and the object would jump.
        moved_from.reset();
        first_distance = 0;
    }
    if (lifted) return;
    fingers[touch.finger] = touch.at;
    if (first_distance == 0) first_distance = finger_distance();
}

// The way since the last call, which also makes the present place the new start. From (100, 50) to
// (110, 45) gives (10, -5), and asking again at once gives (0, 0), as does the first call after a
// reset.
engine::Point _Get_Multi_Touch_Move() {
    if (fingers.empty()) return {};
    const engine::Point now = fingers.begin()->second, before = moved_from.value_or(now);
    moved_from = now;
    return {now.x - before.x, now.y - before.y};
}

// Fingers first 100 apart and now 150 give 1.5. With fewer than two it is 1, which changes no
// size.
double _Get_Multi_Touch_Scale() { return first_distance > 0 ? finger_distance() / first_distance : 1; }

}  // namespace app
