#pragma once
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "app/display/look.h"
#include "app/display/registry.h"
#include "app/display/style.h"
#include "app/values/array.h"
#include "app/values/value.h"
#include "engine/make.h"

namespace app {

// ---- the active display: where creators put their objects

// "main" is the current screen's view; any other name is a display made before.
void _Active_Display(const std::string& name);
// A plain group, registered as "_group_" and the name. Its left top corner is (x, y); it turns and grows
// about it. One that the screen has already only shows and becomes active again.
void _Active_Display(const std::string& name, double x, double y, double width, double height);
// A scroll view, placed the same way and registered under the name itself. Its content grows with what is put
// into it.
void _Active_Display(const std::string& name, double x, double y, double width, double height, bool vertical,
                     bool horizontal, double content_width, double content_height);

// While it lives, creators put their objects into this one: a row that is drawn, a card, a group.
class Inside {
  public:
    explicit Inside(Object container);
    ~Inside();
    Inside(const Inside&) = delete;

  private:
    Object before_;
};

void _Scroll_Display(const std::string& position, double ms, const Target& scroll);  // "bottom" or "top"
void _Scroll_XY_Transition(double x, double y, double ms, const Target& scroll);
std::optional<engine::Point> _Get_Scroll_XY(const Target& scroll);  // nothing when there is no such view
void _Scroll_isLocked(const Target& scroll, bool locked, const std::string& direction = "");
double _Get_Content_Position(const Target& table);

// ---- table views

// A row keeps its values, from 1; the table's renderer turns them into objects when the row comes into view.
// What it makes goes into the row, and the style defaults it sets end with it. A category row takes no taps
// and stays at the top while the rows below it scroll. What one handler or answer lists takes the place of
// what an earlier one has listed; a list that may turn out empty deletes its rows first, or is a ServerList.
struct RowEvent {
    Object row;        // the active display of the renderer; empty for a release
    double index = 0;  // position in the table, from 1
    Array<Value> data;
};
using RowHandler = std::function<void(const RowEvent&)>;
Object _Create_Table(const std::string& name, double x, double y, double width, double height,
                     RowHandler on_render, RowHandler on_release = {});
void insert_row(const Target& table, double height, bool is_category, Array<Value> values,
                const engine::Color& color);
template <class... Values>
void _Insert_Row(const Target& table, const Value& /*tag*/, double height, bool is_category,
                 const Values&... values) {
    insert_row(table, height, is_category, Array<Value>{Value(values)...}, style_now.row_color);
}
// The same without a colour of its own: the page shows through, and the shadows of cards.
template <class... Values>
void add_clear_row(const Target& table, double height, bool is_category, const Values&... values) {
    insert_row(table, height, is_category, Array<Value>{Value(values)...}, look::clear);
}
const std::vector<Array<Value>>& rows_in(const Target& table);  // the values of each
void _Delete_All_Rows(const Target& table);
void keep_rows(const Target& table);  // until they are deleted, whatever else is listed
void _Delete_Rows(const Target& table, const Array<double>& positions);
void _Reload_Rows(const Target& table);

// ---- keyboard

inline double _current_keyboard_slide_dy = 0;  // how far the screen is lifted now
void _Slide_Scenes(double dy);                 // moves the current screen's whole display
// As far as _default_keyboard_slide_dy says, until no field has the keyboard any more.
void _Slide_For_Keyboard();
void _Focus_Keyboard(const Target& field);
void _Hide_Keyboard();
void _Close_Keyboard_Area();

// ---- two fingers

// Keeps the state below current, at each phase of a touch. on_touches() does so for its objects.
void _Reset_Touches(const engine::Touch&);
engine::Point _Get_Multi_Touch_Move();  // moved since the call before
double _Get_Multi_Touch_Scale();        // distance of two fingers now, by that when the second came down

}  // namespace app
