#include "engine/clock.h"

#include <QtCore/QCoreApplication>
#include <QtCore/QTimer>
#include <algorithm>
#include <chrono>
#include <cmath>
#include <ctime>
#include <map>
#include <optional>

namespace engine {

static void set_alarm();

namespace {

using Seconds = std::chrono::duration<double>;
const auto program_start = std::chrono::steady_clock::now();

std::optional<double> held_at;  // the reading while the clock is held
double held_utc_offset = 0;

struct Timer {
    double period = 0;
    std::function<void()> run;
    int left = 0;          // calls to come; 0 and less: without end
    double moment = 0;     // while running: when its time has passed ...
    double due = 0;        // ... and when it is called
    double remaining = 0;  // while paused
    bool by_frames = false;
    bool paused = false;
    bool calling = false;
    bool restarted = false;  // paused and resumed within its own call
};
std::map<TimerId, Timer> timers;
TimerId last_id = 0;

double real_ms() {
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - program_start)
        .count();
}

// The beat that is closest to the moment, of those to come. The moment itself is kept: periods of two beats
// and a half are called after two and three in turn.
void call_at(Timer& t, double moment) {
    constexpr double rounding = 1e-6;  // the beat that is now is over
    t.moment = t.due = moment;
    if (!t.by_frames) return;
    const double next = std::floor(now_ms() / frame_ms + rounding) + 1;
    t.due = std::max(std::round(moment / frame_ms), next) * frame_ms;
}

// The earliest running timer; of timers due together, the one started first.
std::map<TimerId, Timer>::iterator next_timer() {
    auto next = timers.end();
    for (auto t = timers.begin(); t != timers.end(); ++t)
        if (!t->second.paused && (next == timers.end() || t->second.due < next->second.due)) next = t;
    return next;
}

void call(TimerId id) {
    Timer& t = timers[id];
    if (t.left > 0 && --t.left == 0) {
        const auto run = std::move(t.run);
        timers.erase(id);
        run();
        return;
    }
    t.calling = true;
    const double moment = t.moment;
    const auto run = t.run;
    run();
    const auto still = timers.find(id);
    if (still == timers.end()) return;
    Timer& after = still->second;
    after.calling = false;
    if (after.paused) {
        after.remaining = after.period;
    } else if (!after.restarted) {
        // A late call is not made up for: the next one comes a period after its own moment, or now.
        call_at(after, std::max(moment + after.period, now_ms()));
    }
    after.restarted = false;
}

QTimer* alarm() {
    static QTimer* timer = nullptr;
    if (timer || !QCoreApplication::instance()) return timer;
    timer = new QTimer(QCoreApplication::instance());
    timer->setSingleShot(true);
    timer->setTimerType(Qt::PreciseTimer);
    QObject::connect(timer, &QTimer::timeout, [] {
        const double now = now_ms();
        for (auto next = next_timer(); next != timers.end() && next->second.due <= now; next = next_timer()) {
            const TimerId id = next->first;
            call(id);
            if (held_at) return;
        }
        set_alarm();
    });
    return timer;
}

}  // namespace

// Wakes the event loop when the next timer is due.
static void set_alarm() {
    if (held_at || !alarm()) return;
    const auto next = next_timer();
    if (next == timers.end()) return alarm()->stop();
    alarm()->start(int(std::max(0.0, std::ceil(next->second.due - now_ms()))));
}

double now_ms() { return held_at ? *held_at : real_ms(); }

static double slept_ms() {
#ifdef CLOCK_BOOTTIME
    timespec with_sleep{}, awake{};
    clock_gettime(CLOCK_BOOTTIME, &with_sleep);
    clock_gettime(CLOCK_MONOTONIC, &awake);
    return double(with_sleep.tv_sec - awake.tv_sec) * 1000 + double(with_sleep.tv_nsec - awake.tv_nsec) / 1e6;
#else
    return 0;
#endif
}

double lasting_ms() { return now_ms() + slept_ms(); }

double utc_time() {
    const double real = Seconds(std::chrono::system_clock::now().time_since_epoch()).count();
    return held_at ? held_utc_offset + *held_at / 1000 : real;
}

static TimerId start_timer(double ms, std::function<void()> run, int times, bool by_frames) {
    const TimerId id = ++last_id;
    Timer& t = timers[id];
    t.by_frames = by_frames;
    t.period = std::max(ms, 0.0);
    t.run = std::move(run);
    t.left = std::max(times, 0);
    call_at(t, now_ms() + t.period);
    set_alarm();
    return id;
}
TimerId timer_start(double ms, std::function<void()> run, int times) {
    return start_timer(ms, std::move(run), times, false);
}
TimerId frame_timer_start(double ms, std::function<void()> run, int times) {
    return start_timer(ms, std::move(run), times, true);
}

void timer_pause(TimerId id) {
    const auto found = timers.find(id);
    if (found == timers.end() || found->second.paused) return;
    found->second.paused = true;
    found->second.remaining = std::max(0.0, found->second.moment - now_ms());
    set_alarm();
}

void timer_resume(TimerId id) {
    const auto found = timers.find(id);
    if (found == timers.end() || !found->second.paused) return;
    Timer& t = found->second;
    t.paused = false;
    t.restarted = t.calling;
    call_at(t, now_ms() + (t.calling ? t.period : t.remaining));
    set_alarm();
}

void timer_cancel(TimerId id) {
    timers.erase(id);
    set_alarm();
}

void post(std::function<void()> work) {
    QMetaObject::invokeMethod(QCoreApplication::instance(), std::move(work), Qt::QueuedConnection);
}

void clock_hold() {
    if (held_at) return;
    const double now = real_ms();
    held_utc_offset = utc_time() - now / 1000;
    held_at = now;
}

void clock_advance(double ms) {
    clock_hold();
    constexpr double rounding = 1e-6;  // three timers of a second are due after three seconds
    const double end = *held_at + ms;
    for (auto next = next_timer(); next != timers.end() && next->second.due <= end + rounding;
         next = next_timer()) {
        held_at = std::max(*held_at, next->second.due);
        call(next->first);
    }
    held_at = end;
}

double clock_next_timer() {
    const auto next = next_timer();
    return next == timers.end() ? -1 : std::max(0.0, next->second.due - now_ms());
}

}  // namespace engine
