#include "app/display/timers.h"

#include <memory>

#include "app/display/screens.h"
#include "app/display/visit.h"

namespace app {

Timer _Timer_Create(double ms, std::function<void()> listener, int iterations) {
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
