/*
 * Keeps display objects in numbered slots and carries out the calls on Object references. enter()
 * gives a new node its slot, id, place and parent; node() turns an id back into the node, or null
 * once the object is gone, and the methods then do nothing or return a default. The node holds
 * what was asked for, such as the anchor point's position and both scales, from which the Qt Quick
 * item's own values are worked out. An object ends by remove() or because Qt destroys its item,
 * and both ways lead to release_slot(), which makes old ids invalid.
 */
#include "engine/object.h"

#include <algorithm>
#include <unordered_map>
#include <vector>

#include "engine/input.h"
#include "engine/inside/form.h"
#include "engine/inside/node.h"

namespace engine {
namespace {

// Nodes lie in slots. An id holds the slot and how often it was used before, so that an old reference to a
// slot that serves another object finds nothing.
struct Slot {
    std::unique_ptr<Node> node;
    uint32_t uses = 0;
};
// Never taken apart: nodes know of statics that would be gone before them.
auto& slots = *new std::vector<Slot>;
auto& free_slots = *new std::vector<uint32_t>;
// Leads from an item back to its slot: parent() needs it while climbing, and the destroyed signal,
// which knows just the pointer.
auto& slot_of_item = *new std::unordered_map<const QObject*, uint32_t>;

// The lower half is the slot plus one, so that 0, the id of an empty Object, never names a slot.
// Slot 2 on its second use gives 1 in the upper half and 3 in the lower.
uint64_t id_of(uint32_t slot) { return uint64_t(slots[slot].uses) << 32 | (slot + 1); }

// The node is moved out first and dies at the end of the function, when the tables no longer know
// it. A second call for an empty slot changes nothing, so the use count grows once per object.
void release_slot(uint32_t slot) {
    auto gone = std::move(slots[slot].node);
    if (!gone) return;
    slot_of_item.erase(gone->item);
    ++slots[slot].uses;
    free_slots.push_back(slot);
    if (gone->seen_by) *gone->seen_by = nullptr;
}

// Goes through the items, not the nodes, since an item without a node, such as the content of a
// frame, may hold objects. The items themselves live on.
void release_with_contents(QQuickItem* item) {
    for (QQuickItem* child : item->childItems()) release_with_contents(child);
    const auto found = slot_of_item.find(item);
    if (found != slot_of_item.end()) release_slot(found->second);
}

// Objects turn and grow about their anchor: a corner, the middle of a side or the centre.
void set_origin(const Node& n) {
    // Turns 0, 0.5 and 1 into column or row 0, 1 and 2 of Qt's nine origins, which are numbered
    // row by row: the middle of the bottom side is 2 * 3 + 1 = 7. Other anchors go to the nearest
    // of these.
    const auto third = [](double anchor) { return std::clamp(int(std::lround(anchor * 2)), 0, 2); };
    n.item->setTransformOrigin(QQuickItem::TransformOrigin(third(n.anchor_y) * 3 + third(n.anchor_across())));
}

}  // namespace

// Another scale across than down, which Qt Quick's own doesn't know.
class Stretch : public QQuickTransform {
  public:
    explicit Stretch(QQuickItem* item) : QQuickTransform(item) { appendToItem(item); }
    void set(const QPointF& origin, double x, double y) {
        // QTransform applies the left factor first: the origin moves to zero, the scale works
        // there, and the origin moves back, so that this point stays where it is.
        matrix_ = QTransform::fromTranslate(-origin.x(), -origin.y()) * QTransform::fromScale(x, y) *
                  QTransform::fromTranslate(origin.x(), origin.y());
        update();
    }
    void applyTo(QMatrix4x4* matrix) const override { *matrix *= QMatrix4x4(matrix_); }

  private:
    QTransform matrix_;
};

// Equal scales use the item's own scale until a Stretch is needed. From then on the Stretch does
// all scaling, equal or not, and the item's own stays 1, or both would multiply.
static void apply_scale(Node& n) {
    set_origin(n);
    if (!n.stretch && n.scale_x == n.scale_y) return n.item->setScale(n.scale_x);
    if (!n.stretch) n.stretch = new Stretch(n.item);
    n.item->setScale(1);
    n.stretch->set({n.anchor_x * n.item->width(), n.anchor_y * n.item->height()}, n.scale_x, n.scale_y);
}

// Takes over the node and returns its id. The slot freed last is used again first. The reference
// `n` stays good when the vector of slots grows, because the node itself doesn't move.
Object enter(std::unique_ptr<Node> node, const Place& place) {
    uint32_t slot;
    if (free_slots.empty()) {
        slot = uint32_t(slots.size());
        slots.emplace_back();
    } else {
        slot = free_slots.back();
        free_slots.pop_back();
    }
    Node& n = *node;
    slots[slot].node = std::move(node);
    slot_of_item[n.item] = slot;
    n.self = Object(id_of(slot));
    n.x = place.x;
    n.y = place.y;
    n.anchor_x = place.anchor_x;
    n.anchor_y = place.anchor_y;
    // Covers items that Qt deletes together with their parent. After remove() the entry is already
    // gone and nothing happens here. The pointer serves as a key and isn't followed.
    QObject::connect(n.item, &QObject::destroyed, [item = n.item] {
        const auto found = slot_of_item.find(item);
        if (found != slot_of_item.end()) release_slot(found->second);
    });
    if (n.item->size() != QSizeF(place.width, place.height))
        n.item->setSize(QSizeF(place.width, place.height));
    n.place();
    if (Node* parent = engine::node(place.parent)) {
        n.item->setParentItem(parent->content());
        n.is_mirrored = parent->is_mirrored && !parent->is_turned;
        if (n.is_mirrored) n.turn_back();
    }
    // The item that shows it also owns it, so that deleting the parent deletes it too.
    n.item->setParent(n.item->parentItem());
    if (!n.item->parentItem()) {  // what should hold it is gone
        n.item->setVisible(false);
        n.item->deleteLater();
    }
    return n.self;
}

// Null for an empty reference, an unknown slot or a use count that has moved on. The pointer holds
// until the object is released, so look it up again after calling anything that may run a
// listener.
Node* node(const Object& object) {
    const uint32_t slot = uint32_t(object.id());
    if (slot == 0 || slot > slots.size()) return nullptr;
    const Slot& s = slots[slot - 1];
    return s.uses == uint32_t(object.id() >> 32) ? s.node.get() : nullptr;
}

std::vector<Object> all_objects() {
    std::vector<Object> all;
    for (const Slot& slot : slots)
        if (slot.node) all.push_back(slot.node->self);
    return all;
}

// The item is placed by its top left corner: with x 100, width 40 and anchor 0.5 it begins at 80.
// It must run again whenever the position or the size changes.
void Node::place() {
    item->setPosition(QPointF(x - anchor_x * item->width(), y - anchor_y * item->height()));
}

bool Object::exists() const { return node(*this) != nullptr; }

Kind Object::kind() const {
    const Node* n = node(*this);
    return n ? n->kind : Kind::none;
}

Object Object::parent() const {
    const Node* n = node(*this);
    // Steps over items that have no node, such as the content inside a frame, up to the nearest
    // one that belongs to an object.
    for (QQuickItem* up = n ? n->item->parentItem() : nullptr; up; up = up->parentItem()) {
        const auto found = slot_of_item.find(up);
        if (found != slot_of_item.end()) return slots[found->second].node->self;
    }
    return {};
}

void Object::remove() const {
    Node* n = node(*this);
    if (!n) return;
    // Releasing destroys the node, so the item is kept apart from it. From then on all references
    // to the object and its contents find nothing, though the items live until the event loop
    // deletes them.
    QQuickItem* item = n->item;
    const bool had_keyboard = item->isAncestorOf(keyboard_item());
    release_with_contents(item);
    item->setVisible(false);
    item->setParentItem(nullptr);
    item->deleteLater();  // one of its handlers may be running
    if (had_keyboard) typing_may_have_ended();
}

void Object::move(double x, double y) const {
    Node* n = node(*this);
    if (!n) return;
    n->x = x;
    n->y = y;
    n->place();
}

Point Object::position() const {
    const Node* n = node(*this);
    return n ? Point{n->x, n->y} : Point{};
}

Point Object::anchor() const {
    const Node* n = node(*this);
    return n ? Point{n->anchor_x, n->anchor_y} : Point{};
}

Point Object::place_on_screen() const {
    const Node* n = node(*this);
    if (!n) return {};
    const QPointF anchor(n->anchor_across() * n->item->width(), n->anchor_y * n->item->height());
    // The mapping takes in the scale, rotation and place of the item and of all that holds it.
    const QPointF at = stage_item()->mapFromItem(n->item, anchor);
    return {at.x(), at.y()};
}

void Object::resize(double width, double height) const {
    Node* n = node(*this);
    if (!n) return;
    n->item->setSize(QSizeF(width, height));
    n->resized();
    // x and y still name the anchor point, so the object grows about it and its corner moves.
    n->place();
    // The origin of a Stretch is worked out from the size and would otherwise stay at the old
    // anchor point. At scale 1 it makes no difference.
    if (n->scale_x != 1 || n->scale_y != 1) apply_scale(*n);
}

Size Object::size() const {
    const Node* n = node(*this);
    return n ? Size{n->item->width(), n->item->height()} : Size{};
}

void Object::set_scale(double x, double y) const {
    Node* n = node(*this);
    if (!n) return;
    n->scale_x = x;
    n->scale_y = y;
    apply_scale(*n);
}

Point Object::scale() const {
    const Node* n = node(*this);
    return n ? Point{n->scale_x, n->scale_y} : Point{1, 1};
}

void Object::rotate(double degrees) const {
    Node* n = node(*this);
    if (!n) return;
    set_origin(*n);
    n->item->setRotation(degrees);
}

double Object::rotation() const {
    const Node* n = node(*this);
    return n ? n->item->rotation() : 0;
}

void Object::set_alpha(double alpha) const {
    if (Node* n = node(*this)) n->item->setOpacity(std::clamp(alpha, 0.0, 1.0));
}

double Object::alpha() const {
    const Node* n = node(*this);
    return n ? n->item->opacity() : 0;
}

// A listener may remove the object when the typing ends.
static void end_typing_within(const Object& object) {
    const Node* n = node(object);
    if (n && n->item->isAncestorOf(keyboard_item())) end_typing();
}

void Object::show(bool shown) const {
    if (!shown) end_typing_within(*this);
    // Looked up after the typing has ended: a pointer taken before could point to a node that is
    // gone.
    Node* n = node(*this);
    if (!n) return;
    // Kept beside the item's own visibility, which is also false while a parent is hidden.
    n->shown = shown;
    n->item->setVisible(shown);
}

bool Object::is_shown() const {
    const Node* n = node(*this);
    return n && n->shown;
}

bool Object::is_visible() const {
    const Node* n = node(*this);
    return n && n->item->isVisible();
}

void Object::enable(bool enabled) const {
    if (!enabled) end_typing_within(*this);
    Node* n = node(*this);
    if (!n || n->enabled == enabled) return;
    // Set before the node hears of it, so that it already finds the new state. Setting the same
    // state again doesn't reach it.
    n->enabled = enabled;
    n->enabled_changed(enabled);
}

bool Object::is_enabled() const {
    const Node* n = node(*this);
    return n && n->enabled;
}

// The children are listed from back to front. Qt can stack an item only relative to a sibling, so
// one that is already last is left alone; to_back() does the same at the other end.
void Object::to_front() const {
    const Node* n = node(*this);
    if (!n || !n->item->parentItem()) return;
    QQuickItem* last = n->item->parentItem()->childItems().constLast();
    if (last != n->item) n->item->stackAfter(last);
}

void Object::to_back() const {
    const Node* n = node(*this);
    if (!n || !n->item->parentItem()) return;
    QQuickItem* first = n->item->parentItem()->childItems().constFirst();
    if (first != n->item) n->item->stackBefore(first);
}

// Items without a node count too. 0 is the backmost place, and also the answer for an object that
// is gone or has no parent.
int Object::layer() const {
    const Node* n = node(*this);
    return n && n->item->parentItem() ? int(n->item->parentItem()->childItems().indexOf(n->item)) : 0;
}

void Object::set_text(const std::string& text) const {
    if (Node* n = node(*this)) n->set_text(text);
}

std::string Object::text() const {
    const Node* n = node(*this);
    return n ? n->text() : std::string();
}

void Object::set_value(double value) const {
    if (Node* n = node(*this)) n->set_value(value);
}

double Object::value() const {
    const Node* n = node(*this);
    return n ? n->value() : 0;
}

void Object::set_color(Color color) const {
    if (Node* n = node(*this)) n->set_color(color);
}

void Object::set_picture(const std::string& file) const {
    if (Node* n = node(*this)) n->set_picture(file);
}

void Object::on_touch(std::function<void(const Touch&)> listener) const {
    Node* n = node(*this);
    if (!n) return;
    // An empty function takes the listener off, and the object then stops listening for touches.
    n->touch = std::move(listener);
    listen_for_touches(*n, bool(n->touch));
}

}  // namespace engine
