#pragma once
#include <cstdint>
#include <functional>

namespace engine {

// One clock drives timers, animations and date readings. Tests hold it and turn it by hand.

double now_ms();    // milliseconds since the program started
double utc_time();  // seconds since 1970, UTC, with fractions
// As now_ms(), but it also goes on while the device sleeps. Nobody sets it: for what people agree on.
double lasting_ms();

using TimerId = uint64_t;  // 0 is no timer; every function below ignores an id that is gone

// Calls `run` each time `ms` milliseconds have passed, `times` times; 0 or less: until it is cancelled.
TimerId timer_start(double ms, std::function<void()> run, int times = 1);
// The same, but only at the beats in which pictures are drawn: what changes together is drawn once.
constexpr double frame_ms = 1000.0 / 60;
TimerId frame_timer_start(double ms, std::function<void()> run, int times = 1);
void timer_pause(TimerId);   // keeps the time that remains
void timer_resume(TimerId);  // paused in its own call, it waits a full period again
void timer_cancel(TimerId);

// Runs `work` on the event loop, after the handler that is running now. May be called from any thread.
void post(std::function<void()> work);

void clock_hold();              // from now on time stands still ...
void clock_advance(double ms);  // ... and passes here, timer by timer, each at its own moment
double clock_next_timer();      // milliseconds until the next timer is due, -1 without one

}  // namespace engine
