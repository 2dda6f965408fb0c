#include "app/display/timers.h"

#include <memory>

#include "app/display/screens.h"
#include "app/display/visit.h"

namespace app {

// One that repeats goes with its visit: each would add another one, and none would ever end.
Timer _Timer_Create(double ms, std::function<void()> listener, int iterations) {
    const bool ends_with_visit = iterations <= 0 && !outlasts_visits();
    const auto timer = std::make_shared<Timer>();
    *timer = engine::timer_start(
        ms,
        [=, listener = std::move(listener), number = visit_now(), visit = VisitOf()] {
            const bool is_over = visit.user_has_left() || (ends_with_visit && number != _visit);
            is_over ? _Timer_Cancel(*timer) : visit.run(listener);
        },
        iterations);
    return *timer;
}

Timer _Timer_Create(Anywhere, double ms, std::function<void()> listener, int iterations) {
    Timer timer = 0;
    whatever_shows([&] { timer = _Timer_Create(ms, std::move(listener), iterations); });
    return timer;
}

void _Timer_Pause(Timer timer) { engine::timer_pause(timer); }
void _Timer_Resume(Timer timer) { engine::timer_resume(timer); }
void _Timer_Cancel(Timer timer) { engine::timer_cancel(timer); }

Timer screen_timer(double ms, std::function<void()> listener, bool running) {
    const Object view = _scene_mainScene(screen_in_use());
    const auto timer = std::make_shared<Timer>();
    // Not bound to a visit: whatever led to the first one, it serves them all.
    *timer = engine::timer_start(
        ms,
        [listener = std::move(listener), view, timer] {
            if (!view) return _Timer_Cancel(*timer);  // the screen was discarded
            if (view == shown_screen().view && view.is_shown()) listener();
        },
        0);
    if (!running) _Timer_Pause(*timer);
    return *timer;
}

}  // namespace app
