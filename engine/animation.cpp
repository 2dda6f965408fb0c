/*
 * Changes objects over time. animate puts each motion into one shared list, and a single timer
 * leads to draw_frame, which steps all entries and sets the timer again for the earliest next
 * change. A motion reads its start values at its first step after the delay, and then takes from
 * earlier motions of the same object whatever both would change. Ended entries leave the list
 * before their done callbacks run, so a callback may start or cancel animations. While the list is
 * empty, the timer rests.
 */
#include "engine/animation.h"

#include <QtCore/QEasingCurve>
#include <algorithm>
#include <list>

#include "engine/clock.h"
#include "engine/inside/node.h"

namespace engine {
namespace {

// The longest pause between two beats, so a hidden blinking object that is shown again goes on
// within about 200 ms.
constexpr double unseen_ms = 200;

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
    // There is one timer, and the earlier time wins: a frame due in 5 ms stays when 16 are asked
    // for, but one due in 200 is replaced.
    if (next_frame && next_frame_at <= now_ms() + ms) return;
    timer_cancel(next_frame);
    next_frame_at = now_ms() + ms;
    next_frame = frame_timer_start(ms, draw_frame);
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
        // A relative way counts as a new place too. The other motion loses only what is taken: it
        // stays in the list until its time is over and still calls done.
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
    // Counts from where the object was going, not from where it is: at 100 on its way to 300, a
    // motion by 50 ends at 350.
    if (r.motion.by) r.motion.to = Point{place.x + r.motion.by->x, place.y + r.motion.by->y};
}

// The part of the way that is left is a number of whole pixels, so that its end is exact.
Point place_in_pixels(const Running& r, double part) {
    const double scale = window_scale();
    const auto place = [&](double from, double to) {
        // With scale 2, a way from 0 to 10 and part 0.33, 13.4 pixels are left, rounded to 13,
        // which gives 10 - 6.5 = 3.5. At part 1 nothing is left and the place is exactly the end.
        return to + std::round((from - to) * (1 - part) * scale) / scale;
    };
    return {place(r.position.x, r.motion.to->x), place(r.position.y, r.motion.to->y)};
}

// Until the longer side of the way reaches its next pixel.
double time_to_next_pixel(const Running& r) {
    const double end = r.begins + r.motion.ms - now_ms();
    if (!r.motion.to) return end;  // another motion has taken its place over
    const double part = (now_ms() - r.begins) / r.motion.ms, scale = window_scale();
    const double x = std::abs(r.position.x - r.motion.to->x), y = std::abs(r.position.y - r.motion.to->y);
    const double way = std::max(x, y) * scale, left = way * (1 - part);
    // The rounded rest changes at a half. Of 10 pixels in 1000 ms with 7.3 left, 0.8 pixels are
    // missing to 6.5, so 80 ms. A way of 0 would divide by zero and just waits for its end.
    return way == 0 ? end : std::min(end, (left - std::round(left) + 0.5) / way * r.motion.ms);
}

void blink(Running& r, double passed) {
    constexpr double faintest = 0.4;  // it can be read at any time
    // The cosine makes a soft wave: alpha is 1 at the start of each period, 0.4 in its middle and
    // 1 again at its end.
    const double part = std::fmod(passed, r.motion.ms) / r.motion.ms;
    r.object.set_alpha(between(1, faintest, 0.5 - 0.5 * std::cos(part * 2 * M_PI)));
}

void show(Running& r, double part) {
    static const QEasingCurve easing(QEasingCurve::InOutQuad);
    const Motion& m = r.motion;
    const double eased = m.steady ? part : easing.valueForProgress(part);
    if (m.to && m.by_pixels) {
        const Point place = place_in_pixels(r, eased);
        r.object.move(place.x, place.y);
    } else if (m.to)
        r.object.move(between(r.position.x, m.to->x, eased), between(r.position.y, m.to->y, eased));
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
        // Blinking never ends by itself: it takes cancel_animations or the end of the object.
        return false;
    }
    // A motion without a length is at its end in the first step, which also avoids dividing by
    // zero.
    const double part = r.motion.ms <= 0 ? 1 : std::min(1.0, passed / r.motion.ms);
    show(r, part);
    return part >= 1;
}

// Nobody sees a hidden object blink, and one that waits for its delay doesn't change.
double time_to_next_change(const Running& r) {
    if (r.motion.blink && !r.object.is_visible()) return unseen_ms;
    if (r.begun && r.motion.by_pixels) return time_to_next_pixel(r);
    // Positive while the delay runs. For a motion under way it is zero or negative, which
    // time_to_next_frame turns into the next beat.
    return r.begins - now_ms();
}

double time_to_next_frame() {
    double next = unseen_ms;
    for (const Running& r : running) next = std::min(next, time_to_next_change(r));
    return std::max(0.0, next);  // that is at the next beat, also after one that came late
}

void draw_frame() {
    next_frame = 0;
    const double now = now_ms();
    std::list<Running> ended;
    for (auto r = running.begin(); r != running.end();) {
        // Taken before the step, because splice moves the entry into the other list, and going on
        // from there would leave this one.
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
    // Asks for a frame soon, as the timer may be set for a much later change.
    draw_frame_in(frame_ms);
}

void cancel_animations(const std::string& tag) {
    // The object stays as the last frame left it, and done isn't called.
    running.remove_if([&](const Running& r) { return r.tag == tag; });
}

bool is_animating() { return !running.empty(); }
bool is_blinking(Object object) {
    return std::any_of(running.begin(), running.end(),
                       [&](const Running& r) { return r.motion.blink && r.object == object; });
}
bool is_on_its_way(Object object) {
    const auto changes = [&](const Running& r) { return !r.motion.blink && r.object == object; };
    while (object && std::none_of(running.begin(), running.end(), changes)) object = object.parent();
    return bool(object);
}

}  // namespace engine
