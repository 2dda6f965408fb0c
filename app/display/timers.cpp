#include "app/display/timers.h"

#include <memory>

#include "app/display/screens.h"
#include "app/display/visit.h"

namespace app {

// Each visit would add another one, and none would ever end.
static Timer timer_of_visit(double ms, std::function<void()> listener) {
    const auto timer = std::make_shared<Timer>();
    *timer = engine::timer_start(
        ms,
        [listener = std::move(listener), timer, number = visit_now(), visit = VisitOf()] {
            if (number != _visit) return _Timer_Cancel(*timer);
            visit.run(listener);
        },
        0);
    return *timer;
}

Timer _Timer_Create(double ms, std::function<void()> listener, int iterations) {
    if (iterations <= 0 && !outlasts_visits()) return timer_of_visit(ms, std::move(listener));
    return engine::timer_start(
        ms, [listener = std::move(listener), visit = VisitOf()] { visit.run(listener); }, iterations);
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
