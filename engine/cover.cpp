/*
 * Lays a layer over part of a display that keeps touches and wheel turns from what is below it.
 * While it exists, the fields directly in that display's content are lowered to z 0; its end puts
 * them back to 1 unless another cover lies there. Where the display clips its content, a frame
 * around the display carries the colour outwards. The queries at the end go through all objects
 * afresh, so no list of covers has to be kept up to date.
 */
#include "engine/cover.h"

#include <algorithm>

#include <QtCore/QPointer>

#include "engine/inside/box.h"
#include "engine/inside/node.h"

namespace engine {
namespace {

// The base has to fit the item: fields are asked for with Box, covers with QQuickItem. A failed
// cast gives Kind::none, as does an item without a node.
template <class Base>
Kind kind_of(QQuickItem* item) {
    const auto* own = dynamic_cast<Touchable<Base>*>(item);
    return own && own->node ? own->node->kind : Kind::none;
}
bool is_field(QQuickItem* item) {
    const Kind kind = kind_of<Box>(item);
    return kind == Kind::field || kind == Kind::text_box;
}
bool is_cover(QQuickItem* item) { return kind_of<QQuickItem>(item) == Kind::cover; }

class CoverItem : public Touchable<QQuickItem> {
  protected:
    void wheelEvent(QWheelEvent* e) override { e->setAccepted(listens()); }  // what lies below stays there
};

// While it lies there, the fields of its display lie where they were made.
class CoverNode : public Node {
  public:
    CoverNode(Touchable<QQuickItem>* item, Object display, const Color& color)
        : Node(item, Kind::cover), display_(display), opacity_(color.a) {
        item->belong_to(*this);
        raise_fields(0);
        colour_surroundings(color);
        view_changed();
    }
    ~CoverNode() override {
        raise_fields(1);
        remove_surroundings();
        view_changed();
    }
    double value() const override { return opacity_; }
    // The frame once more in another colour, as far as the band reaches.
    void set_band(const Color& color, double height) {
        if (!surroundings_) return;
        delete band_;
        band_ = new QQuickItem(surroundings_);
        band_->setClip(true);
        // The box begins `beyond` above the display, so a height of 40 shows the frame down to 40
        // below the display's top edge.
        band_->setSize(QSizeF(surroundings_->width(), beyond + height));
        auto* frame = new Box(band_);
        frame->setColor(Qt::transparent);
        frame->border()->setColor(qt(color));
        frame->border()->setWidth(beyond);
        frame->setSize(surroundings_->size());
    }

  private:
    // A screen cuts off what lies beside the content area: there the colour lies around it, as a frame.
    void colour_surroundings(const Color& color) {
        const Node* display = node(display_);
        if (!display || !display->content()->clip()) return;
        surroundings_ = new Box(display->item);
        surroundings_->setColor(Qt::transparent);
        surroundings_->border()->setColor(qt(color));
        surroundings_->border()->setWidth(beyond);
        surroundings_->setPosition(QPointF(-beyond, -beyond));
        // The border is drawn inwards and is `beyond` wide, so the hole is exactly the display: at
        // a width of 400 the box runs from -beyond to 400 + beyond and stays clear from 0 to 400.
        surroundings_->setSize(display->item->size() + QSizeF(2 * beyond, 2 * beyond));
        // The frame is a child of the display, not of the cover, so it inherits neither visibility
        // nor opacity from the cover and has to copy both.
        const auto follow = [this] {
            surroundings_->setVisible(item->isVisible());
            surroundings_->setOpacity(item->opacity());
        };
        QObject::connect(item, &QQuickItem::visibleChanged, surroundings_, follow);
        QObject::connect(item, &QQuickItem::opacityChanged, surroundings_, follow);
    }
    // Later, because whoever takes the whole screen apart still comes to it.
    void remove_surroundings() {
        if (!surroundings_) return;
        // Comes before the deferred deletion: until then a change of the cover would still run
        // `follow`, which could show the frame again.
        QObject::disconnect(item, nullptr, surroundings_, nullptr);
        surroundings_->setVisible(false);
        surroundings_->deleteLater();
    }
    void raise_fields(double z) {
        const Node* display = node(display_);
        if (!display) return;
        const auto lying = display->content()->childItems();
        if (z > 0 && std::any_of(lying.begin(), lying.end(), is_cover)) return;  // another one covers them
        for (QQuickItem* child : lying)
            if (is_field(child)) child->setZ(z);
    }
    Object display_;
    double opacity_;
    QPointer<Box> surroundings_;  // goes with the screen too
    QPointer<QQuickItem> band_;   // at its top
};

}  // namespace

bool set_cover_band(Object cover, const Color& color, double height) {
    auto* found = node_as<CoverNode>(cover);
    if (found) found->set_band(color, height);
    return found;
}

bool is_covered(Object object) {
    const Node* below = node(object);
    const auto all = all_objects();
    return below && std::any_of(all.begin(), all.end(), [below](Object other) {
               if (other.kind() != Kind::cover || !other.is_visible()) return false;
               const Node& cover = *node(other);
               return takes_touches(cover) && lies_over(cover.item, below->item);
           });
}

// Climbs from each cover through its parents until it meets the screen or runs out of them, so
// covers at any depth count, hidden ones too.
std::vector<Object> covers_in(Object screen) {
    std::vector<Object> covers;
    for (const Object& object : all_objects()) {
        Object holder = object.kind() == Kind::cover ? object : Object();
        while (holder && holder != screen) holder = holder.parent();
        if (holder) covers.push_back(object);
    }
    return covers;
}

Object make_cover(const Place& place, const Color& color) {
    auto* item = new CoverItem;
    item->setSize(QSizeF(place.width, place.height));
    const Object cover = enter(std::make_unique<CoverNode>(item, place.parent, color), place);
    cover.on_touch([](const Touch&) {});
    // Centred on the cover and larger by `beyond` on each side, the shape itself reaches the
    // window's edges where the display doesn't clip.
    make_shape(
        {cover, place.width / 2, place.height / 2, place.width + 2 * beyond, place.height + 2 * beyond},
        {.fill = color});
    return cover;
}

}  // namespace engine
