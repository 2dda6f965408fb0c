#include "engine/animation.h"

#include <QtCore/QEasingCurve>
#include <list>

#include "engine/clock.h"
#include "engine/inside/node.h"

namespace engine {
namespace {

constexpr double frame_ms = 16, unseen_ms = 200;

struct Running {
    Object object;
    std::string tag;
    Motion motion;
    double begins = 0;
    bool begun = false;
    Point position, scale;  // where it began
    Size size;
    double rotation = 0, alpha = 1;
};
std::list<Running> running;
TimerId next_frame = 0;
double next_frame_at = 0;

void draw_frame();
void draw_frame_in(double ms) {
    if (next_frame && next_frame_at <= now_ms() + ms) return;
    timer_cancel(next_frame);
    next_frame_at = now_ms() + ms;
    next_frame = timer_start(ms, draw_frame);
}

double between(double from, double to, double part) { return from + (to - from) * part; }

// Ends what else changes the same of the object, and tells where it was going.
Point take_over(const Running& mine) {
    Point place = mine.object.position();
    const auto take = [](const auto& wanted, auto& held) {
        if (wanted) held.reset();
    };
    for (Running& other : running) {
        if (&other == &mine || !other.begun || other.object != mine.object) continue;
        if (other.motion.to) place = *other.motion.to;
        take(mine.motion.to || mine.motion.by, other.motion.to);
        take(mine.motion.scale, other.motion.scale);
        take(mine.motion.size, other.motion.size);
        take(mine.motion.rotation, other.motion.rotation);
        take(mine.motion.alpha, other.motion.alpha);
    }
    return place;
}

void remember_start(Running& r) {
    r.begun = true;
    r.position = r.object.position();
    r.scale = r.object.scale();
    r.size = r.object.size();
    r.rotation = r.object.rotation();
    r.alpha = r.object.alpha();
    const Point place = take_over(r);
    if (r.motion.by) r.motion.to = Point{place.x + r.motion.by->x, place.y + r.motion.by->y};
}

void blink(Running& r, double passed) {
    constexpr double faintest = 0.4;  // it can be read at any time
    const double part = std::fmod(passed, r.motion.ms) / r.motion.ms;
    r.object.set_alpha(between(1, faintest, 0.5 - 0.5 * std::cos(part * 2 * M_PI)));
}

void show(Running& r, double part) {
    static const QEasingCurve easing(QEasingCurve::InOutQuad);
    const Motion& m = r.motion;
    const double eased = m.steady ? part : easing.valueForProgress(part);
    if (m.to) r.object.move(between(r.position.x, m.to->x, eased), between(r.position.y, m.to->y, eased));
    if (m.scale)
        r.object.set_scale(between(r.scale.x, m.scale->x, eased), between(r.scale.y, m.scale->y, eased));
    if (m.size)
        r.object.resize(between(r.size.width, m.size->width, eased),
                        between(r.size.height, m.size->height, eased));
    if (m.rotation) r.object.rotate(between(r.rotation, *m.rotation, eased));
    if (m.alpha) r.object.set_alpha(between(r.alpha, *m.alpha, eased));
}

// True when the motion has ended.
bool step(Running& r, double now) {
    if (!r.object) return true;
    if (now < r.begins) return false;
    if (!r.begun) remember_start(r);
    const double passed = now - r.begins;
    if (r.motion.blink) {
        if (r.object.is_visible()) blink(r, passed);
        return false;
    }
    const double part = r.motion.ms <= 0 ? 1 : std::min(1.0, passed / r.motion.ms);
    show(r, part);
    return part >= 1;
}

// Nobody sees a hidden object blink, and one that waits for its delay doesn't change.
double time_to_next_frame() {
    double next = unseen_ms;
    for (const Running& r : running) {
        const bool unseen = r.motion.blink && !r.object.is_visible();
        if (!unseen) next = std::min(next, std::max(frame_ms, r.begins - now_ms()));
    }
    return next;
}

void draw_frame() {
    next_frame = 0;
    const double now = now_ms();
    std::list<Running> ended;
    for (auto r = running.begin(); r != running.end();) {
        const auto next = std::next(r);
        if (step(*r, now)) ended.splice(ended.end(), running, r);
        r = next;
    }
    for (const Running& r : ended)
        if (r.motion.done && r.object) r.motion.done();
    if (!running.empty()) draw_frame_in(time_to_next_frame());
}

}  // namespace

void animate(Object object, const std::string& tag, const Motion& motion) {
    if (!object) return;
    running.push_back({object, tag, motion, now_ms() + std::max(0.0, motion.delay)});
    draw_frame_in(frame_ms);
}

void cancel_animations(const std::string& tag) {
    running.remove_if([&](const Running& r) { return r.tag == tag; });
}

bool is_animating() { return !running.empty(); }
bool is_blinking(Object object) {
    return std::any_of(running.begin(), running.end(),
                       [&](const Running& r) { return r.motion.blink && r.object == object; });
}

}  // namespace engine
