/*
 * Shows a scrolling list of rows and builds only those in or near the visible part. Changes to the
 * rows update `rows` and `tops` at once and queue a single lay_out(), which sets the content size
 * and calls update(). Scrolling, resizing and becoming visible lead to update() as well; it drops
 * distant rows, draws the visible ones through the caller's `render`, and holds the current
 * heading at the top. Positions are the keys of `shown` and are captured by the touch handlers, so
 * a deletion throws all built rows away.
 */
#include "engine/table.h"

#include <algorithm>
#include <map>

#include "engine/inside/node.h"
#include "engine/inside/qt_private.h"

namespace engine {
namespace {

class TableItem : public Touchable<Scroller> {};

class TableNode : public Node {
  public:
    TableNode(TableItem* view, TableCalls calls)
        : Node(view, Kind::table), view(view), calls(std::move(calls)) {
        view->belong_to(*this);
        view->setClip(true);
        view->setFlickableDirection(QQuickFlickable::VerticalFlick);
        QObject::connect(view, &QQuickFlickable::contentYChanged, &life, [this] { update(); });
        // A hidden table skips its updates, so it catches up when it is shown.
        QObject::connect(view, &QQuickItem::visibleChanged, &life, [this] { update(); });
    }

    QQuickItem* content() const override { return view->contentItem(); }
    void resized() override { update(); }
    void fit_content() override {
        view->setContentWidth(view->width());
        view->setContentHeight(tops.empty() ? 0 : tops.back());
    }

    // Adds at the end, so the rows already built keep their positions. Heights of 40 and 60 make
    // `tops` 0, 40, 100: one entry more than there are rows.
    void insert(const TableRow& row) {
        if (tops.empty()) tops.push_back(0);
        rows.push_back(row);
        tops.push_back(tops.back() + row.height);
        changed();
    }
    // The position must be valid; delete_row() checks it. All tops after the first are summed up
    // anew.
    void remove(int position) {
        rows.erase(rows.begin() + position);
        tops.resize(1);
        for (const TableRow& row : rows) tops.push_back(tops.back() + row.height);
        drop_shown();
        changed();
    }
    void clear() {
        rows.clear();
        tops.clear();
        drop_shown();
        view->setContentY(0);
        changed();
    }
    void drop_shown() {
        // The map is emptied before the first row is removed, so nothing that runs meanwhile finds
        // a row on its way out.
        const auto gone = std::move(shown);
        shown.clear();
        held = -1;
        for (auto& [position, row] : gone) row.place.remove();
    }
    // The rows themselves stay: one may be under the finger that is about to scroll the list.
    void reload() {
        for (auto& [position, row] : shown) row.contents.remove();
        // The next update() calls `render` again for the visible rows, as draw() fills those
        // without contents.
        changed();
    }

    // Needs at least one row, or the clamp has no valid range. With tops 0, 40, 100, a y of 40
    // gives row 1, while -5 gives 0 and 100 gives 1, the nearest row.
    int row_at(double y) const {
        const auto after = std::upper_bound(tops.begin(), tops.end(), y);
        return std::clamp(int(after - tops.begin()) - 1, 0, int(rows.size()) - 1);
    }

    TableItem* view;
    TableCalls calls;
    std::vector<TableRow> rows;
    std::vector<double> tops;  // of each row, and the end of the last one
    struct Shown {
        Object place, contents;
    };
    std::map<int, Shown> shown;

  private:
    // Rows are laid out once for any number of changes.
    void changed() {
        // While this is set update() does nothing either, as the content size doesn't match the
        // rows yet.
        if (waiting) return;
        waiting = true;
        // Bound to `life`, so the call is dropped if the table goes first.
        QMetaObject::invokeMethod(
            &life, [this] { lay_out(); }, Qt::QueuedConnection);
    }
    void lay_out() {
        waiting = false;
        fit_content();
        // Fewer rows can leave the view beyond the new end. A list in motion is left to settle by
        // itself.
        if (!view->isMoving()) view->returnToBounds();
        update();
    }
    void update() {
        // `updating` stops a second pass from starting inside this one when drawing sets off a
        // signal.
        if (waiting || updating || rows.empty() || !view->isVisible()) return;
        updating = true;
        const int first = row_at(view->contentY()), last = row_at(view->contentY() + view->height());
        const int heading = heading_of(first);
        for (auto row = shown.begin(); row != shown.end();) {
            // With rows 10 to 18 visible, 8 to 20 may stay, so small moves back and forth don't
            // rebuild them. The heading stays however far up it lies.
            const bool away = row->first != heading && (row->first < first - 2 || row->first > last + 2);
            if (away) row->second.place.remove();
            row = away ? shown.erase(row) : std::next(row);
        }
        for (int position = first; position <= last && position < int(rows.size()); ++position)
            draw(position);
        hold_at_top(heading);
        updating = false;
    }
    // The heading that a row stands under, -1 without one.
    int heading_of(int position) const {
        while (position >= 0 && !rows[size_t(position)].heading) --position;
        return position;
    }
    // Keeps the heading at the visible top until the next one pushes it out. With a height of 30,
    // the next heading at 200 and the view at 180, it is placed at 170, so 10 of it are out of
    // sight.
    void hold_at_top(int heading) {
        // The former heading returns to its own place in the list.
        if (held != heading && shown.contains(held)) shown[held].place.move(0, tops[size_t(held)]);
        held = heading;
        if (heading < 0) return;
        draw(heading);
        const double height = rows[size_t(heading)].height;
        size_t next = size_t(heading) + 1;
        while (next < rows.size() && !rows[next].heading && tops[next] < view->contentY() + height) ++next;
        const double pushed =
            next < rows.size() && rows[next].heading ? tops[next] - height : view->contentY();
        const Object place = shown[heading].place;
        // The lower limit is the heading's own top, so it moves along when the list is pulled down
        // past its start.
        place.move(0, std::max(tops[size_t(heading)], std::min(view->contentY(), pushed)));
        // Rows drawn after the heading would otherwise cover it.
        place.to_front();
    }
    void draw(int position) {
        if (!shown.contains(position)) shown[position].place = make_row(position);
        Shown& row = shown[position];
        // A row that still has its contents isn't rendered again; scrolling alone never repeats
        // `render` for it.
        if (row.contents) return;
        const auto [width, height] = row.place.size();
        const Object contents = row.contents = make_group({row.place, 0, 0, width, height, 0, 0});
        // Copied, because the handler may replace the calls while it runs.
        const auto render = calls.render;
        if (render) render(contents, position);
    }
    Object make_row(int position) {
        const TableRow& row = rows[size_t(position)];
        const Object place =
            make_shape({self, 0, tops[size_t(position)], view->width(), row.height, 0, 0}, {row.fill});
        // Headings listen too: what has scrolled below one can't be touched through it.
        place.on_touch([this, position, is_heading = row.heading](const Touch& touch) {
            const auto release = calls.release;  // it may take the table away
            if (is_heading || !release) return;
            pale_under_finger(touch);
            if (touch.phase == Touch::Phase::began) pressed = touch.target;
            // A tap counts only on the row where the touch began.
            if (!touch.is_tap() || touch.target != pressed) return;
            view_changed();  // what a row leads to may take a moment: a double tap chooses it once
            release(position);
        });
        return place;
    }

    bool waiting = false, updating = false;
    int held = -1;   // the heading at the top
    Object pressed;  // a row that takes its place under the finger wasn't meant
    QObject life;    // its connections end with it; the item goes a little later
};

}  // namespace

Object make_table(const Place& place, TableCalls calls) {
    auto* view = new TableItem;
    view->setSize(QSizeF(place.width, place.height));
    return enter(std::make_unique<TableNode>(view, std::move(calls)), place);
}

// Taps use the new calls at once, but rows already drawn keep their contents until reload_rows().
void set_table_calls(Object table, TableCalls calls) {
    if (auto* t = node_as<TableNode>(table)) t->calls = std::move(calls);
}

void insert_row(Object table, const TableRow& row) {
    if (auto* t = node_as<TableNode>(table)) t->insert(row);
}

void delete_row(Object table, int position) {
    auto* t = node_as<TableNode>(table);
    if (t && position >= 0 && position < int(t->rows.size())) t->remove(position);
}

void delete_all_rows(Object table) {
    if (auto* t = node_as<TableNode>(table)) t->clear();
}

void reload_rows(Object table) {
    if (auto* t = node_as<TableNode>(table)) t->reload();
}

// Gives an empty Object for a row that is not built at the moment, which is usual for those far
// out of view.
Object shown_row(Object table, int position) {
    const auto* t = node_as<TableNode>(table);
    if (!t) return {};
    const auto found = t->shown.find(position);
    return found == t->shown.end() ? Object() : found->second.place;
}

// Answers -1 without rows; otherwise a y outside the list gives the first or the last row.
int row_at(Object table, double y) {
    const auto* t = node_as<TableNode>(table);
    return t && !t->rows.empty() ? t->row_at(y) : -1;
}

// A position out of range gives 0, the same as the first row.
double row_top(Object table, int position) {
    const auto* t = node_as<TableNode>(table);
    return t && position >= 0 && position < int(t->rows.size()) ? t->tops[size_t(position)] : 0;
}

}  // namespace engine
