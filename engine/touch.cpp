#include <algorithm>
#include <cstdint>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/input.h"
#include "engine/inside/node.h"

namespace engine {
namespace {

struct Finger {
    Object target;
    Point start;
    bool taken_over = false;
};
std::unordered_map<int, Finger> fingers;
std::unordered_map<uint64_t, std::weak_ptr<const void>> held;  // by the object's id
Object answered;                                               // whose tap the running listener answers
std::vector<Object> made_meanwhile;  // objects that got a listener while a finger was down

struct Touched {  // as it looked when the finger came down
    Object object;
    QRectF place;
    std::string text, picture;
    bool operator==(const Touched& other) const {
        return place == other.place && text == other.text && picture == other.picture;
    }
};
Touched last;
struct Waiting {
    Object untouched;
    std::function<void()> work;
};
std::vector<Waiting> waiting;

Point on_stage(const QPointF& scene) {
    const QPointF at = stage_item()->mapFromScene(scene);
    return {at.x(), at.y()};
}

bool covers(const Node& n, const QPointF& scene) {
    return takes_touches(n) && is_enabled(n.self) && n.item->isVisible() &&
           n.item->contains(n.item->mapFromScene(scene));
}

std::vector<QQuickItem*> with_holders(QQuickItem* item) {
    std::vector<QQuickItem*> line;
    for (; item; item = item->parentItem()) line.insert(line.begin(), item);
    return line;
}

// The cover that has appeared under the finger since it came down. One below the held button, such as a map
// that moves on, doesn't count.
Object cover_under(const Finger& finger, const QPointF& scene) {
    const Node* held = node(finger.target);
    if (held && !held->item->isVisible()) held = nullptr;
    for (auto cover = made_meanwhile.rbegin(); cover != made_meanwhile.rend(); ++cover) {
        const Node* n = node(*cover);
        if (n && covers(*n, scene) && (!held || lies_over(n->item, held->item))) return *cover;
    }
    return {};
}

Touched look_at(const Node& n) {
    return {n.self, n.item->mapRectToScene(n.item->boundingRect()), n.text(), n.picture()};
}

void tell(Touch::Phase phase, int id, const Finger& finger, const QPointF& scene) {
    const Node* n = node(finger.target);
    if (!n || !n->touch) return;
    const Touch touch{
        phase, id, on_stage(scene), finger.start, finger.target, covers(*n, scene), finger.taken_over};
    answer_touch(*n, touch);
}

// A cover made under a finger takes over: a recording begins on its button and is sent by lifting the finger
// from what has appeared meanwhile.
Finger hand_over_to_cover(int id, Finger& finger, const QPointF& scene) {
    const Object cover = cover_under(finger, scene);
    if (!cover || cover == finger.target) return finger;
    const Finger before = finger;
    finger.taken_over = true;
    finger.target = cover;
    const Finger now = finger;  // the listener may end the touch
    tell(Touch::Phase::cancelled, id, before, scene);
    return now;
}

void forget(int finger) {
    fingers.erase(finger);
    if (fingers.empty()) made_meanwhile.clear();
}

// An object that is hidden under a finger may never hear that it has lifted.
bool is_touched(Object object) {
    return std::any_of(fingers.begin(), fingers.end(), [object](const auto& entry) {
        Object held = entry.second.target.is_visible() ? entry.second.target : Object();
        while (held && held != object) held = held.parent();
        return bool(held);
    });
}

void go_on_untouched() {
    for (Waiting& waits : std::exchange(waiting, {})) once_untouched(waits.untouched, std::move(waits.work));
}

}  // namespace

bool lies_over(QQuickItem* item, QQuickItem* other) {
    const auto line = with_holders(item), others = with_holders(other);
    const auto [mine, its] = std::mismatch(line.begin(), line.end(), others.begin(), others.end());
    if (its == others.end()) return true;  // it holds the item
    if (mine == line.end()) return false;
    if ((*mine)->z() != (*its)->z()) return (*mine)->z() > (*its)->z();
    const auto siblings = (*mine)->parentItem()->childItems();
    return siblings.indexOf(*mine) > siblings.indexOf(*its);
}

bool is_enabled(Object object) {
    for (; object; object = object.parent())
        if (!object.is_enabled()) return false;
    return true;
}

void pale_under_finger(const Touch& touch) {
    constexpr double pale = 0.6;
    const bool holds = touch.phase == Touch::Phase::began || touch.phase == Touch::Phase::moved;
    touch.target.set_alpha(holds && touch.inside && !touch.taken_over ? pale : 1);
}

void forget_last_touched() { last = {}; }

// A control that is drawn anew at each touch, such as one that counts, is still the same.
bool last_touched_has_gone() {
    if (last.object.id() == 0) return false;
    if (const Node* n = node(last.object)) return !n->item->isVisible();
    const auto all = all_objects();
    return std::none_of(all.begin(), all.end(), [](Object object) {
        const Node& n = *node(object);
        return takes_touches(n) && n.item->isVisible() && look_at(n) == last;
    });
}

bool takes_touches(const Node& n) {
    for (const QQuickItem* up = n.item; up; up = up->parentItem())
        if (up->opacity() == 0) return false;
    return bool(n.touch);
}

void once_untouched(Object object, std::function<void()> work) {
    if (!is_touched(object)) return work();
    waiting.push_back({object, std::move(work)});
}

Object tapped() { return answered; }
void forget_tap() { answered = {}; }

void go_on_with_tap(Object control, const std::function<void()>& work) {
    const Object before = std::exchange(answered, control);
    work();
    answered = before;
}

std::shared_ptr<const void> hold(Object object) {
    std::erase_if(held, [](const auto& entry) { return entry.second.expired(); });
    auto& holds = held[object.id()];
    if (const auto held_already = holds.lock()) return held_already;
    const auto holding = std::make_shared<char>();
    holds = holding;
    return holding;
}

bool is_held(Object object) {
    const auto found = held.find(object.id());
    return found != held.end() && !found->second.expired();
}

void answer_touch(const Node& n, const Touch& touch) {
    const auto listener = n.touch;  // it may remove its own object
    go_on_with_tap(touch.is_tap() ? n.self : Object(), [&] { listener(touch); });
}

void touch_began(Node& n, int id, const QPointF& scene) {
    // These still keep the touch from what lies below.
    if (!is_enabled(n.self) || is_held(n.self)) return;
    frame_for_keys({});
    const Finger finger{n.self, on_stage(scene)};
    fingers[id] = finger;
    last = look_at(n);
    tell(Touch::Phase::began, id, finger, scene);
}

void finger_moved(int id, const QPointF& scene) {
    const auto found = fingers.find(id);
    if (found == fingers.end()) return;
    tell(Touch::Phase::moved, id, hand_over_to_cover(id, found->second, scene), scene);
}

void finger_lifted(int id, const QPointF& scene) {
    const auto found = fingers.find(id);
    if (found == fingers.end()) return;
    const Finger finger = hand_over_to_cover(id, found->second, scene);
    forget(id);
    tell(Touch::Phase::ended, id, finger, scene);
    go_on_untouched();
}

void touch_broken_off(Node& n) {
    if (!n.item->isVisible()) return;  // hidden under the finger, whose release is still to come
    const Object target = n.self;
    std::vector<std::pair<int, Finger>> lost;
    for (const auto& [id, finger] : fingers)
        if (finger.target == target) lost.emplace_back(id, finger);
    for (const auto& [id, finger] : lost) {
        forget(id);
        tell(Touch::Phase::cancelled, id, finger, QPointF());
    }
    go_on_untouched();
}

void listen_for_touches(Node& n, bool on) {
    n.item->setAcceptedMouseButtons(on ? Qt::LeftButton : Qt::NoButton);
    n.item->setAcceptTouchEvents(on);
    if (on && !fingers.empty()) made_meanwhile.push_back(n.self);
}

}  // namespace engine
