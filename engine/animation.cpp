#include "engine/animation.h"

#include <QtCore/QEasingCurve>
#include <list>

#include "engine/clock.h"
#include "engine/inside/node.h"

namespace engine {
namespace {

constexpr double frame_ms = 16;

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
TimerId frames = 0;

double between(double from, double to, double part) { return from + (to - from) * part; }

void remember_start(Running& r) {
    r.begun = true;
    r.position = r.object.position();
    r.scale = r.object.scale();
    r.size = r.object.size();
    r.rotation = r.object.rotation();
    r.alpha = r.object.alpha();
}

void blink(Running& r, double passed) {
    const double part = std::fmod(passed, r.motion.ms) / r.motion.ms;
    r.object.set_alpha(0.5 + 0.5 * std::cos(part * 2 * M_PI));
}

void show(Running& r, double part) {
    static const QEasingCurve easing(QEasingCurve::InOutQuad);
    const double eased = easing.valueForProgress(part);
    const Motion& m = r.motion;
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
        blink(r, passed);
        return false;
    }
    const double part = r.motion.ms <= 0 ? 1 : std::min(1.0, passed / r.motion.ms);
    show(r, part);
    return part >= 1;
}

void draw_frame() {
    const double now = now_ms();
    std::list<Running> ended;
    for (auto r = running.begin(); r != running.end();) {
        const auto next = std::next(r);
        if (step(*r, now)) ended.splice(ended.end(), running, r);
        r = next;
    }
    if (running.empty()) {
        timer_cancel(frames);
        frames = 0;
    }
    for (const Running& r : ended)
        if (r.motion.done && r.object) r.motion.done();
}

}  // namespace

void animate(Object object, const std::string& tag, const Motion& motion) {
    if (!object) return;
    running.push_back({object, tag, motion, now_ms() + std::max(0.0, motion.delay)});
    if (!frames) frames = timer_start(frame_ms, draw_frame, 0);
}

void cancel_animations(const std::string& tag) {
    running.remove_if([&](const Running& r) { return r.tag == tag; });
}

bool is_animating() { return !running.empty(); }

}  // namespace engine
