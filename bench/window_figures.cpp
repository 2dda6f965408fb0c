// Measures what the phone costs in a real window: processor and memory, in real time. Run it by bench/run.
#include "bench/figures.h"

#include "app/display/dialogs.h"
#include "app/platform/location.h"
#include "app/platform/query.h"
#include "app/startup.h"
#include "app/values/globals.h"
#include "engine/web.h"
#include "screens/account/session.h"
#include "screens/ride/ride.h"
#include "screens/ride/trips.h"

namespace {

using namespace figures;

// Waits about 8 seconds at most and throws if the screen doesn't come. The boxes are closed only
// after a rest of 1.5 seconds, so those that open shortly after the screen are closed too.
void wait_for(const std::string& screen) {
    for (int i = 0; i < 400 && app::_a != screen; ++i) engine::pump(20);
    if (app::_a != screen) throw std::runtime_error("screen " + screen + " didn't show");
    settle(1500);
    while (app::msgbox_is_open()) app::_Close_Msgbox();
    settle(500);
}

void sign_in(const std::string& email, const std::string& screen) {
    // One handler serves all three ways to fail. It throws, and print_table turns that into a
    // failed run.
    const auto fail = [] { throw std::runtime_error("nobody could sign in"); };
    app::sign_in(email, app::password_digest(email, "demo1234"), {fail, fail, fail});
    wait_for(screen);
}

// In percent of one core, and how often it drew, while `every_second` goes on.
void measure_load(
    const char* what, int seconds, const char* aim,
    const std::function<void(int)>& every_second = [](int) {}) {
    const double cpu = cpu_ms();
    const int frames = engine::frames_drawn();
    const auto start = Clock::now();
    for (int second = 0; second < seconds; ++second) {
        every_second(second);
        // Waits for the end of this second as counted from the start, so the work of every_second
        // doesn't add up. If the third call is done at 2010 ms, 990 ms are left. A late one gets
        // 0.
        engine::pump(std::max(0.0, (second + 1) * 1000 - ms_since(start)));
    }
    const double passed = ms_since(start);
    // 150 ms of processor time in 5000 ms are 3 %. The clock adds up all threads of the process,
    // so more than 100 % is possible.
    row(what, (cpu_ms() - cpu) / passed * 100, "%", aim);
    row("  frames a second", (engine::frames_drawn() - frames) / passed * 1000, "", "");
}

void drive_on(int second) {
    // Ten metres north a second, without turning back: the 20 calls end 190 metres from the start.
    constexpr double metre = 0.000009, metres_a_second = 10;
    app::Execute_Location_Functionality(20.6476 + second * metres_a_second * metre, -87.0830, 0);
}

void tour(const std::vector<std::string>& screens) {
    for (const std::string& code : screens) {
        visit(code);
        settle(100);
    }
    // Each tour ends on the same screen and at rest, so that the memory after one can be compared
    // with the next.
    app::_Goto(app::screens::home);
    settle(1500);
}

void open_web_page() {
    app::Object page = engine::make_web({engine::overlay(), 240, 520, 480, 1040},
                                        app::_Server_URL + "/Terms_Conditions.html");
    // The page gets time to load before it is removed, and the app gets time to let go of it
    // before the memory is read.
    settle(4000);
    page.remove();
    settle(1500);
}

void measure_window(int argc, char** argv) {
    app::start(argc, argv);
    wait_for(app::screens::welcome);
    sign_in("ana@demo.test", app::screens::home);
    row("memory at home, signed in", memory_mb(), "MB", "");
    measure_load("home, idle", 5, "none");
    app::_Goto(app::screens::games);
    settle(3000);
    measure_load("the menu of the games", 10, "");

    const std::vector<std::string> screens = all_screens();
    for (const char* name :
         {"memory after a tour of all screens", "after the second tour", "after the third"}) {
        tour(screens);
        row(name, memory_mb(), "MB", "at most 200 MB, no growth");
    }
    open_web_page();
    row("after a web page was opened and closed", memory_mb(), "MB", "at most 200 MB");

    // The second user needs a session of his own, and signing in must lead him straight to the
    // trip, or wait_for throws.
    app::sign_off();
    sign_in("bruno@demo.test", app::screens::trip);
    measure_load("a map with a moving car", 20, "below 5 %", drive_on);
}

}  // namespace

int main(int argc, char** argv) { return print_table(argc, argv, measure_window); }
