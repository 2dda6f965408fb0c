#pragma once
// For the engine's own sources only: how display objects are kept.
#include <QtQuick/QQuickItem>
#include <QtQuick/QQuickWindow>
#include <algorithm>
#include <cmath>
#include <functional>
#include <memory>
#include <string>

#include "engine/make.h"
#include "engine/object.h"

class QQuickText;

namespace engine {

inline QString qt(const std::string& text) { return QString::fromUtf8(text.data(), qsizetype(text.size())); }
inline std::string bytes(const QString& text) { return text.toUtf8().toStdString(); }
inline QColor qt(const Color& c) {
    const auto part = [](double x) { return float(std::clamp(x, 0.0, 1.0)); };
    return QColor::fromRgbF(part(c.r), part(c.g), part(c.b), part(c.a));
}
constexpr const char* own_family = "Inter";  // of every font that names no file
QFont qt(const Font&);
void read_fonts_beside();  // from the start on; the first text waits for them
void wait_for_fonts();

// What stands behind an Object. Each kind overrides what it answers; the item belongs to its parent item, and
// the node goes with the item.
class Node {
  public:
    Node(QQuickItem* item, Kind kind) : item(item), kind(kind) {}
    virtual ~Node() = default;

    virtual void resized() {}
    virtual void set_text(const std::string&) {}
    virtual std::string text() const { return {}; }
    virtual const QQuickText* words() const { return nullptr; }  // that show in a room of their own
    virtual void set_value(double) {}
    virtual double value() const { return 0; }
    virtual void set_color(const Color&) {}
    virtual void set_picture(const std::string&) {}
    virtual std::string picture() const { return {}; }  // its file
    virtual void enabled_changed(bool) {}
    virtual QQuickItem* content() const { return item; }  // what holds its children
    virtual void fit_content() {}                         // of a view that scrolls: as large as it is now
    virtual bool is_main_button() const { return false; }
    virtual void turn_back() {}  // of what has letters or a picture, see direction.h

    void place();             // puts the item where anchor and position say
    void turn_back_wholly();  // the item with all that it holds
    double anchor_across() const { return is_turned ? 1 - anchor_x : anchor_x; }  // in the item's own units

    QQuickItem* item;
    Kind kind;
    Object self;
    double x = 0, y = 0;
    double anchor_x = 0.5, anchor_y = 0.5;
    double scale_x = 1, scale_y = 1;
    class Stretch* stretch = nullptr;  // once the two have differed
    bool shown = true, enabled = true;
    bool is_mirrored = false, is_turned = false;  // with what holds it; back again, by itself
    std::function<void(const Touch&)> touch;
    std::unique_ptr<BoxLook> frame_for_keys;  // of a control that they reach
    Node** seen_by = nullptr;  // the item's own pointer to this node, emptied when the node goes
};

// Enters a node, sets it into its place and gives the reference to it.
Object enter(std::unique_ptr<Node>, const Place&);
Node* node(const Object&);  // nullptr once it is gone
template <class T>
T* node_as(const Object& object) {
    return dynamic_cast<T*>(node(object));
}

// The items of display objects hand their touches here.
void touch_began(Node&, int finger, const QPointF& scene);
void finger_moved(int finger, const QPointF& scene);
void finger_lifted(int finger, const QPointF& scene);  // also when what it touched has gone
void touch_broken_off(Node&);
void forget_last_touched();
bool last_touched_has_gone();  // what the last finger came down on: something else is in its place
bool is_held(Object);
void answer_touch(const Node&, const Touch&);  // by its listener
void listen_for_touches(Node&, bool on);
bool takes_touches(const Node&);  // has a listener and hasn't faded out
bool is_enabled(Object);          // and all that holds it
bool lies_over(QQuickItem* item, QQuickItem* other);

// Gives any Qt Quick item the touches of a display object.
template <class Base>
class Touchable : public Base {
  public:
    using Base::Base;
    Node* node = nullptr;
    void belong_to(Node& n) {
        node = &n;
        n.seen_by = &node;
    }

  protected:
    bool listens() const { return node && takes_touches(*node); }
    void mousePressEvent(QMouseEvent* e) override {
        if (!listens()) return Base::mousePressEvent(e);
        touch_began(*node, 0, e->scenePosition());
        e->accept();
    }
    void mouseMoveEvent(QMouseEvent* e) override {
        if (!listens()) return Base::mouseMoveEvent(e);
        finger_moved(0, e->scenePosition());
    }
    void mouseReleaseEvent(QMouseEvent* e) override {
        if (!listens()) return Base::mouseReleaseEvent(e);
        finger_lifted(0, e->scenePosition());
    }
    void mouseUngrabEvent() override {
        if (node) touch_broken_off(*node);
        Base::mouseUngrabEvent();
    }
    void touchUngrabEvent() override {
        if (node) touch_broken_off(*node);
        Base::touchUngrabEvent();
    }
    void touchEvent(QTouchEvent* e) override {
        if (!listens()) return Base::touchEvent(e);
        for (const auto& point : e->points()) {
            if (!listens()) break;  // the one before may have taken the object away
            if (point.state() == QEventPoint::Pressed) touch_began(*node, point.id(), point.scenePosition());
            if (point.state() == QEventPoint::Updated) finger_moved(point.id(), point.scenePosition());
            if (point.state() == QEventPoint::Released) finger_lifted(point.id(), point.scenePosition());
        }
        e->accept();
    }
};

constexpr double beyond = 1000;  // more than any window shows beside the content area
QQuickItem* stage_item();
double window_scale();            // window pixels for one content unit
inline bool units_are_pixels() {  // a whole number of them
    const double scale = window_scale();
    return std::abs(scale - std::round(scale)) < 0.001;
}
// Where something is drawn: nothing is thinner than a pixel. On a small phone every other line of a list
// would fall between two pixels otherwise.
QRectF drawn_area(const QRectF& units);
void view_changed();  // another screen shows, a popup has come or gone, or a row was chosen

// Letters in whole pixels are sharper, but only where a unit is a whole number of pixels.
template <class Text>
auto text_rendering() {
    return units_are_pixels() ? Text::NativeRendering : Text::QtRendering;
}

}  // namespace engine
