#pragma once
#include <functional>
#include <string>

#include "app/display/visit.h"
#include "engine/clock.h"

namespace app {

// Every service takes a timer that was never started, has ended or was cancelled, and does nothing for it.
using Timer = engine::TimerId;

// Calls the listener each `ms` milliseconds, `iterations` times; 0 and -1: until it is cancelled or the visit
// ends that has started it. One that is started `anywhere` goes on after that, until its user signs off. What
// a late completion starts belongs to that completion's visit.
Timer _Timer_Create(double ms, std::function<void()> listener, int iterations = 1);
Timer _Timer_Create(Anywhere, double ms, std::function<void()> listener, int iterations = 1);
void _Timer_Pause(Timer);   // keeps the time that remains
void _Timer_Resume(Timer);  // paused in its own listener, it waits a full period again
void _Timer_Cancel(Timer);

// A screen's own timer, made with its objects and gone with them: repeats until cancelled, and its listener
// runs only while that screen shows.
Timer screen_timer(double ms, std::function<void()> listener, bool running = true);

}  // namespace app
