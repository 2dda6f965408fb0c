/*
 * Makes checkboxes, radio buttons, sliders, progress bars and wheels, each a node whose state is
 * one number. build() makes the parts and draw() arranges them for the value; rebuild() runs both,
 * and only after the node has been entered, because the parts are placed in its object. Touches
 * come in through the handler set by listening() and lead to change(), which limits the value,
 * redraws and then calls the listener, while set_value() redraws without calling it. The wheel
 * goes another way: a QML list takes the touches and reports its item through WheelOwner.
 */
#include "engine/controls.h"

#include <QtQml/QQmlComponent>
#include <QtQml/QQmlEngine>

#include <algorithm>
#include <cmath>
#include <set>

#include "engine/animation.h"
#include "engine/clock.h"
#include "engine/inside/box.h"
#include "engine/inside/direction.h"
#include "engine/inside/drawing.h"
#include "engine/inside/node.h"
#include "engine/inside/qml.h"

namespace engine {
namespace {

constexpr double least_touch = 44;
constexpr double change_ms = 120;

// Takes touches a little around itself where it is drawn small.
class ControlItem : public Touchable<QQuickItem> {
  public:
    // A checkbox of 26 by 26 takes touches 9 units beyond each edge, (44 - 26) / 2; a side of 44
    // or more gets nothing extra.
    bool contains(const QPointF& point) const override {
        const double more_x = std::max(0.0, least_touch - width()) / 2;
        const double more_y = std::max(0.0, least_touch - height()) / 2;
        return boundingRect().adjusted(-more_x, -more_y, more_x, more_y).contains(point);
    }

  protected:
    // A wheel's list hears touches itself. While it is locked, they go to what lies below.
    bool childMouseEventFilter(QQuickItem*, QEvent* event) override {
        if (!node || is_enabled(node->self)) return false;
        event->ignore();
        return true;
    }
};

// A sign drawn by hand.
class SignNode : public Node {
  public:
    explicit SignNode(Drawing* drawing) : Node(drawing, Kind::shape) {}
    void turn_back() override { turn_back_wholly(); }
};

// What all controls share: a value, and parts that are display objects themselves.
class Control : public Node {
  public:
    // Stores the value unchecked, because allowed() of the derived class can't be reached from
    // here. The callers therefore pass a value in range, or the derived constructor corrects it.
    Control(ControlItem* item, Kind kind, double value, const ControlLook& look, ChangeListener changed)
        : Node(item, kind), look(look), value_(value), changed_(std::move(changed)) {
        item->belong_to(*this);
    }

    double value() const override { return value_; }
    void set_value(double value) override {
        value_ = allowed(value);
        draw();
    }
    // The parts get their measures from the item in build(), so a new size needs new parts.
    void resized() override { rebuild(); }
    void enabled_changed(bool on) override { item->setOpacity(on ? 1 : 0.45); }

    void rebuild() {
        for (Object& part : parts_) part.remove();
        parts_.clear();
        build();
        // New parts take their places without a motion; otherwise they would glide there from
        // where build() put them.
        at_once_ = true;
        draw();
        at_once_ = false;
    }
    virtual void touched(const Touch&) {}

  protected:
    virtual void build() = 0;  // makes the parts
    virtual void draw() = 0;   // puts them where the value says
    virtual double allowed(double value) const { return value; }

    // Last in a handler: the listener may remove the control.
    void change(double value) {
        value = allowed(value);
        // Compared after limiting, so a finger that goes on past the end of a slider doesn't call
        // the listener again and again.
        if (value == value_) return;
        value_ = value;
        draw();
        tell();
    }
    void tell() {
        // Called through a copy, since the listener may remove the control and with it `changed_`,
        // while it is still running.
        const auto changed = changed_;
        if (changed) changed(self);
    }

    Object keep(Object part) {
        parts_.push_back(part);
        return part;
    }
    Object add_box(double x, double y, double width, double height, const BoxLook& box) {
        return keep(make_shape({self, x, y, width, height}, box));
    }
    Object add_drawing(Object parent, double x, double y, double width, double height, Drawing::Paint paint) {
        auto node = std::make_unique<SignNode>(new Drawing(std::move(paint)));
        return keep(enter(std::move(node), {parent, x, y, width, height}));
    }
    // A short motion; at once where nobody sees it.
    void glide(Object part, Motion motion) {
        // Each part has its own tag, so a new motion replaces the earlier one of this part and
        // leaves the others alone. Cancelling comes first in the direct case too, or a running
        // motion would move the part away again.
        const std::string tag = "control part " + std::to_string(part.id());
        cancel_animations(tag);
        motion.ms = change_ms;
        if (!at_once()) return animate(part, tag, motion);
        // Only the fields of a motion that the controls here use are applied; another one would
        // need a line here as well.
        if (motion.size) part.resize(motion.size->width, motion.size->height);
        if (motion.to) part.move(motion.to->x, motion.to->y);
        if (motion.scale) part.set_scale(motion.scale->x, motion.scale->y);
        if (motion.alpha) part.set_alpha(*motion.alpha);
    }
    bool at_once() const { return at_once_ || !item->isVisible(); }
    double width() const { return item->width(); }
    double height() const { return item->height(); }
    double local_x(const Point& on_screen) const {
        return item->mapFromItem(stage_item(), QPointF(on_screen.x, on_screen.y)).x();
    }
    // From here on the finger belongs to the control: no list below it scrolls.
    void hold_finger(bool hold) {
        item->setKeepMouseGrab(hold);
        item->setKeepTouchGrab(hold);
    }

    ControlLook look;
    double value_;

  private:
    ChangeListener changed_;
    std::vector<Object> parts_;
    bool at_once_ = false;
};

// ---- checkbox and radio button

void paint_tick(QPainter& painter, double size, const QColor& color) {
    painter.setPen(QPen(color, size * 0.12, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    const QPointF tick[] = {
        {size * 0.27, size * 0.52}, {size * 0.43, size * 0.68}, {size * 0.74, size * 0.34}};
    painter.drawPolyline(tick, 3);
}

// On or off.
class Mark : public Control {
  public:
    using Control::Control;
    void touched(const Touch& touch) override {
        if (touch.is_tap()) change(value_ == 0);
    }

  protected:
    // Anything but 0 becomes 1, so draw() can use the value as the alpha.
    double allowed(double value) const override { return value != 0; }
    void build() override {
        const double size = std::min(width(), height()), x = width() / 2, y = height() / 2;
        if (!look.picture.empty()) {
            const Object window = keep(make_group({self, x, y, size, size}, true));
            keep_direction(window);
            // The picture holds both states side by side, off on the left and on on the right;
            // draw() moves it left by one size to show the second.
            picture_ = make_picture({window, 0, 0, size * 2, size, 0, 0}, look.picture);
            return;
        }
        const bool round = kind == Kind::radio;
        // The limit keeps a checkbox from looking like a radio button: at a size of 26 its corners
        // are at most 6.76.
        const double radius = round ? size / 2 : std::min(look.radius, size * 0.26);
        add_box(x, y, size, size, {look.surface, look.outline, 2, radius});
        // The look of the "on" state covers the box below. Its dot or tick is placed inside it, so
        // that draw() only has to fade and scale this one part.
        on_ = add_box(x, y, size, size, {round ? look.surface : look.accent, look.accent, 2, radius});
        if (round) {
            const double dot = std::round(size * 0.46);
            make_shape({on_, size / 2, size / 2, dot, dot}, {look.accent, {}, 0, dot / 2});
        } else {
            add_drawing(
                on_, size / 2, size / 2, size, size,
                [size, color = qt(look.surface)](QPainter& painter) { paint_tick(painter, size, color); });
        }
    }
    void draw() override {
        if (picture_) picture_.move(value_ != 0 ? -std::min(width(), height()) : 0, 0);
        const double scale = value_ != 0 ? 1 : 0.7;
        glide(on_, {.scale = Point{scale, scale}, .alpha = value_});
    }

  private:
    Object on_, picture_;
};

class Radio : public Mark {
  public:
    // A radio button that starts switched on switches off the rest of its group, as a later
    // set_value() would. The destructor takes it out of the set again, which holds plain pointers.
    Radio(ControlItem* item, double value, const ControlLook& look, ChangeListener changed, std::string group)
        : Mark(item, Kind::radio, value, look, std::move(changed)), group_(std::move(group)) {
        if (value != 0) clear_others();
        all().insert(this);
    }
    ~Radio() override { all().erase(this); }
    void set_value(double value) override {
        if (value != 0) clear_others();
        Mark::set_value(value);
    }
    void touched(const Touch& touch) override {
        // A tap on the chosen button does nothing: a finger can only choose another one of the
        // group.
        if (!touch.is_tap() || value_ != 0) return;
        // The others go first, since the listener called by change() may remove this button.
        clear_others();
        change(1);
    }

  private:
    static std::set<Radio*>& all() {
        static std::set<Radio*> radios;
        return radios;
    }
    void clear_others() {
        // Setting the others to 0 doesn't lead back here, as set_value() clears only for other
        // values. Their listeners aren't called.
        for (Radio* other : all())
            if (other != this && other->group_ == group_ && other->value_ != 0) other->set_value(0);
    }
    std::string group_;
};

// ---- slider and progress bar

class Slider : public Control {
  public:
    using Control::Control;
    void touched(const Touch& touch) override {
        using Phase = Touch::Phase;
        // The end of a touch clears `dragged_` below, so this copy tells whether it ends a drag,
        // whose last position counts even though it is no tap.
        const bool was_dragged = dragged_;
        if (touch.phase == Phase::began) dragged_ = false;
        // Up to 6 units sideways are not yet a drag, and the finger stays free for a list that
        // scrolls.
        if (touch.phase == Phase::moved && std::abs(local_x(touch.at) - local_x(touch.start)) > drag_starts)
            dragged_ = true;
        // Cleared before change(), so the last step glides. A cancelled touch changes nothing more
        // and leaves the value reached so far.
        if (touch.phase == Phase::ended || touch.phase == Phase::cancelled) dragged_ = false;
        hold_finger(dragged_);
        const bool tapped = touch.phase == Phase::ended && (was_dragged || touch.is_tap());
        // The reverse of draw(), in whole steps: in a width of 240 the way is 216, and a touch at
        // 120 gives (120 - 12) / 216 * 100 = 50. Positions beyond the ends are limited by
        // change().
        if (dragged_ || tapped) change(std::round((local_x(touch.at) - knob / 2) / way() * 100));
    }

  protected:
    double allowed(double value) const override { return std::clamp(value, 0.0, 100.0); }
    void build() override {
        const double y = height() / 2;
        add_box(width() / 2, y, width(), line, {look.track, {}, 0, line / 2});
        filled_ = keep(make_shape({self, 0, y, 0, line, 0, 0.5}, {look.accent, {}, 0, line / 2}));
        knob_ = add_box(0, y, knob, knob, {look.surface, look.accent, 2, knob / 2});
    }
    void draw() override {
        // The middle of the knob, which stays half a knob away from both ends; the filled line
        // ends beneath it.
        const double x = knob / 2 + way() * value_ / 100;
        if (dragged_) {  // right under the finger
            filled_.resize(x, line);
            return knob_.move(x, height() / 2);
        }
        glide(filled_, {.size = Size{x, line}});
        glide(knob_, {.to = Point{x, height() / 2}});
    }

  private:
    // The way of the knob's middle. At least 1, because touched() divides by it and a slider may
    // be narrower than its knob.
    double way() const { return std::max(1.0, width() - knob); }
    static constexpr double line = 6, knob = 24, drag_starts = 6;
    Object filled_, knob_;
    bool dragged_ = false;
};

class Progress : public Control {
  public:
    using Control::Control;

  protected:
    double allowed(double value) const override { return std::clamp(value, 0.0, 1.0); }
    void build() override {
        const double h = height();
        add_box(width() / 2, h / 2, width(), h, {look.track, {}, 0, h / 2});
        filled_ = keep(make_shape({self, 0, 0, 0, h, 0, 0}, {look.accent, {}, 0, h / 2}));
    }
    void draw() override {
        const double least = std::min(height(), width());  // shorter, its ends would not be round
        // Nothing at 0, but at least a round dot above it: 0.01 of a bar of 240 by 8 would be 2.4
        // wide and becomes 8.
        glide(filled_, {.size = Size{value_ <= 0 ? 0 : std::max(least, width() * value_), height()}});
    }

  private:
    Object filled_;
};

// ---- wheel

// Hears which item the list has turned to.
class WheelOwner : public QObject {
    Q_OBJECT
  public:
    explicit WheelOwner(std::function<void(int)> turned) : turned_(std::move(turned)) {}
    // Invokable, so that the QML list can call it by name on its `owner`.
    Q_INVOKABLE void turned_to(int index) { turned_(index); }

  private:
    std::function<void(int)> turned_;
};

// One of several items.
class Wheel : public Control {
  public:
    Wheel(ControlItem* item, Kind kind, double value, const ControlLook& look, ChangeListener changed,
          std::vector<std::string> items)
        : Control(item, kind, value, look, std::move(changed)), items_(std::move(items)) {
        // Possible only here, once `items_` is filled, since the limit depends on the number of
        // items.
        value_ = allowed(value_);
    }
    std::string text() const override { return items_.empty() ? "" : items_[size_t(value_)]; }
    // Unlike the other controls, the wheel keeps its list and only gives it the new size.
    void resized() override {
        if (view_) view_->setSize(item->size());
    }
    void turn_back() override { turn_back_wholly(); }

  protected:
    double allowed(double value) const override {
        // The value is an index: with five items 2.7 becomes 2 and 9 becomes 4. Without items it
        // is 0, which text() therefore checks for.
        return std::clamp(std::floor(value), 0.0, std::max(0.0, double(items_.size()) - 1));
    }
    void build() override {
        // Registered once, and before the component is loaded, so that its QML can name the type.
        [[maybe_unused]] static const int known = qmlRegisterType<Box>("Phone", 1, 0, "Box");
        static auto* component = new QQmlComponent(&qml(), QUrl("qrc:/phone/qml/wheel.qml"));
        const Align align = is_turned ? across(look.align) : look.align;
        QStringList texts;
        for (const std::string& text : items_) texts += qt(text);
        view_ = qobject_cast<QQuickItem*>(component->createWithInitialProperties({
            {"owner", QVariant::fromValue<QObject*>(&owner_)},
            {"model", texts},
            {"width", width()},
            {"height", height()},
            {"ink", qt(look.ink)},
            {"band", qt(look.track)},
            {"face", qt(look.font)},
            {"bandRadius", look.radius},
            {"align", int(align == Align::left    ? Qt::AlignLeft
                          : align == Align::right ? Qt::AlignRight
                                                  : Qt::AlignHCenter)},
        }));
        // Without a view the wheel still has its value and text; draw() and resized() check for
        // this.
        if (!view_) {
            qWarning("%s", qPrintable(component->errorString()));
            return;
        }
        item->setClip(true);
        // Without this, childMouseEventFilter() of the item would not be called.
        item->setFiltersChildMouseEvents(true);
        // The first parent makes the list visible inside the item, the second one owns and deletes
        // it.
        view_->setParentItem(item);
        view_->setParent(item);
    }
    void draw() override {
        if (!view_) return;
        // While the flag is set, what the list reports during its turn is not taken for a choice
        // by the user, so set_value() stays silent.
        drawing_ = true;
        QMetaObject::invokeMethod(view_, "turn", Q_ARG(QVariant, int(value_)), Q_ARG(QVariant, at_once()));
        drawing_ = false;
    }

  private:
    const std::vector<std::string> items_;
    QQuickItem* view_ = nullptr;
    bool drawing_ = true;  // until it stands, the list turns by itself
    WheelOwner owner_{[this](int index) {
        if (!drawing_ && index >= 0) change(index);
    }};  // ends with the node; the item goes a little later
};

Place sized(Place place, double width, double height) {
    if (place.width <= 0) place.width = width;
    if (place.height <= 0) place.height = height;
    return place;
}

template <class T, class... Args>
Object make_control(const Place& place, Args&&... args) {
    auto* item = new ControlItem;
    item->setSize(QSizeF(place.width, place.height));
    auto node = std::make_unique<T>(item, std::forward<Args>(args)...);
    // Taken before the node is handed over; the move passes on the pointer, and the node itself
    // stays where it is.
    Control& control = *node;
    Object object = enter(std::move(node), place);
    control.rebuild();
    return object;
}

Object listening(Object object) {
    // Holds the object and looks up its node at each touch, so no pointer to the node is kept.
    object.on_touch([object](const Touch& touch) {
        if (auto* control = node_as<Control>(object)) control->touched(touch);
    });
    return object;
}

}  // namespace

Object make_checkbox(const Place& place, bool on, const ControlLook& look, ChangeListener changed) {
    return listening(make_control<Mark>(sized(place, 26, 26), Kind::checkbox, on, look, std::move(changed)));
}

Object make_radio(const Place& place, bool on, const std::string& group, const ControlLook& look,
                  ChangeListener changed) {
    return listening(make_control<Radio>(sized(place, 26, 26), on, look, std::move(changed), group));
}

Object make_slider(const Place& place, double value, const ControlLook& look, ChangeListener changed) {
    // Limited here, because the constructor stores the value as it comes.
    return listening(make_control<Slider>(sized(place, 240, 30), Kind::slider, std::clamp(value, 0.0, 100.0),
                                          look, std::move(changed)));
}

Object make_progress(const Place& place, double value, const ControlLook& look) {
    // Not listening to touches, and with an empty listener, which tell() skips.
    return make_control<Progress>(sized(place, 240, 8), Kind::progress, std::clamp(value, 0.0, 1.0), look,
                                  ChangeListener());
}

Object make_wheel(const Place& place, const std::vector<std::string>& items, int chosen,
                  const ControlLook& look, ChangeListener changed) {
    return make_control<Wheel>(sized(place, 160, 200), Kind::wheel, chosen, look, std::move(changed), items);
}

}  // namespace engine

#include "controls.moc"
