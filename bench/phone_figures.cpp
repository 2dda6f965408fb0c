// Measures the phone against an empty window and prints a table. Run it by bench/run.
#include <algorithm>

#include "bench/figures.h"

#include "app/display/dialogs.h"
#include "app/display/displays.h"
#include "app/display/objects.h"
#include "app/display/properties.h"
#include "app/platform/location.h"
#include "app/startup.h"
#include "app/values/globals.h"
#include "app/values/storage.h"
#include "engine/clock.h"
#include "screens/chat/chat.h"
#include "screens/games/coins.h"
#include "screens/ride/trip.h"

namespace {

using namespace figures;

// Until the program says that it has drawn.
void run_until_drawn(const char* program) {
    // The loop ends at a line that begins with "drawn", or at the end of the output. pclose then
    // waits for the program to exit, so a measured start runs from popen to the end of the
    // process.
    FILE* child = popen(program, "r");
    char line[256];
    while (std::fgets(line, sizeof line, child) && std::strncmp(line, "drawn", 5) != 0) {
    }
    pclose(child);
}

// Someone drives there and back along a street, with a new position each second.
void drive_on() {
    constexpr double metre = 0.000009;
    // Kept between calls, so the drive goes on where the last call left it, also from the warming
    // up into the measured part.
    static int seconds = 0;
    // One round takes 200 calls: way 1 gives 10 metres, way 100 gives 1000, way 150 gives 500
    // again and way 0 is back at the beginning. The heading turns from 0 to 180 at way 100, where
    // the distance begins to shrink.
    const int way = ++seconds % 200, metres = 10 * std::min(way, 200 - way);
    app::Execute_Location_Functionality(20.6476 + metres * metre, -87.0830, way < 100 ? 0 : 180);
    // Counted after the position was handed over, so only a frame drawn from here on ends the
    // wait. There is no time limit: each position has to lead to a new picture.
    const int before = engine::frames_drawn();
    while (engine::frames_drawn() == before) engine::pump(0);
}

void measure_trip() {
    constexpr double bruno = 4;  // he is on his way with a delivery
    constexpr int an_hour = 3600;
    app::UserID = bruno;
    app::_Goto(app::screens::driver_console);
    // The console has to lead on to the trip by itself, within about 400 x 20 ms, or 8 seconds.
    for (int i = 0; i < 400 && app::_a != app::screens::trip; ++i) engine::pump(20);
    if (app::_a != app::screens::trip) throw std::runtime_error("the trip didn't show");
    settle(1000);
    // 400 calls are two full rounds of 200, so the measured drive starts from the same place and
    // meets only positions that came before.
    for (int i = 0; i < 400; ++i) drive_on();  // has seen the whole street
    settle();
    const double memory = memory_mb();
    // Each call stands for one second of driving, so 3600 of them make the hour, and the row shows
    // their median. The memory was read before, so that the difference below holds just this hour.
    row("a new position of a trip, drawn", measure(an_hour, drive_on), "ms", "within a frame");
    settle();
    row("memory that an hour of driving adds", memory_mb() - memory, "MB", "next to none");
}

// A driver opens a long conversation with his passenger, and looks through it.
void measure_chat() {
    constexpr int messages = 500;
    // 40 is both the distance of one scroll and the least height expected of a message.
    constexpr double dario = 2, step = 40;
    app::UserID = dario;
    app::Trip trip;
    trip.id = 1;
    trip.driver.id = dario;
    trip.passenger = {1, "Ana Rivero", ""};
    trip.vehicle_id = "1";
    std::string history, said;
    for (int i = 0; i < messages; ++i) {
        // Each tenth message starts again with three words and the next nine add four words each,
        // up to 39, so the rows differ in length.
        said = i % 10 ? said + " and some more words" : "A few words";
        // i / 50 runs from 0 to 9, which spreads the messages over the days 10 to 19 of the month,
        // 50 on each.
        history += app::history_record({.id = std::to_string(i + 1),
                                        .sender = i % 3 ? "User1" : "User2",
                                        .name = "Ana Rivero",
                                        .content = said,
                                        .posted = "202603" + std::to_string(10 + i / 50) + "142000"});
    }
    // The name holds the same vehicle 1, passenger 1 and driver 2 as the trip above. A change of
    // one needs a change of the other.
    app::_Save_To_Disk("$T__chat_Figures_Vehicle_Id_1_Passenger_Id_1_User2_Driver_Id_2_.txt", history);
    // Static, so that it outlives this function while the app goes on with the next measurement.
    static app::Chat chat{"Figures", "figures_chat", "figures_chat_end"};
    chat.create(0);
    chat.begin(trip);
    settle();

    const auto draw = [](const auto& work) {
        const auto start = Clock::now();
        // Counted before the work, so a frame that is drawn during the work ends the wait too.
        // Work that draws nothing comes back after a second with that time.
        const int before = engine::frames_drawn();
        work();
        while (engine::frames_drawn() == before && ms_since(start) < 1000) engine::pump(0);
        return ms_since(start);
    };
    while (app::msgbox_is_open()) app::_Close_Msgbox();  // what the screens had to say to another user
    settle();
    const engine::Point control = app::_objItem("img_figures_chat").place_on_screen();
    // The press and whatever it draws are over before the clock starts: only the release is timed.
    engine::touch_screen(engine::Touch::Phase::began, control.x, control.y);
    settle();
    row("a chat of 500 messages opened",
        draw([&] { engine::touch_screen(engine::Touch::Phase::ended, control.x, control.y); }), "ms",
        "at most 33 ms");
    settle();
    const double end = app::_Get_Content_Position("table_chat_Figures");
    // 500 messages of at least 40 each must reach 20,000. This also makes sure that the loop below
    // gathers at least 499 frames, since neither the median nor the maximum can be taken of none.
    if (end < messages * step) throw std::runtime_error("the chat didn't show");
    std::vector<double> frames;
    for (double y = end - step; y > 0; y -= step)
        frames.push_back(draw([y] { app::_Scroll_XY_Transition(0, y, 0, "table_chat_Figures"); }));
    row("a frame while it scrolls", median(frames), "ms", "within a frame");
    row("the slowest one", *std::max_element(frames.begin(), frames.end()), "ms", "within a frame");
}

// An even flow is worth more than many frames: one that is late is seen.
void measure_frames(const char* what, double seconds) {
    const auto start = Clock::now();
    auto last = start;
    double slowest = 0;
    int before = engine::frames_drawn();
    const int first = before;
    while (ms_since(start) < seconds * 1000) {
        engine::pump(0);
        if (engine::frames_drawn() == before) continue;
        before = engine::frames_drawn();
        // The first wait counts from the start of the measuring, and each later one from the frame
        // before it. Frames drawn within one pump count as one wait, but each of them counts for
        // the rate.
        slowest = std::max(slowest, ms_since(last));
        last = Clock::now();
    }
    // Divides by the time that really passed, since the last pump can run past the wanted seconds.
    row((std::string("frames a second ") + what).c_str(), (before - first) / (ms_since(start) / 1000), "",
        "60, without a graphics card");
    row("the longest wait for one", slowest, "ms", "at most 33 ms");
}

void touch(const char* name) {
    const engine::Point at = app::_objItem(name).place_on_screen();
    // Both phases go to the place read above, without a pump between them, so the object can't
    // move away in the meantime.
    for (const auto phase : {engine::Touch::Phase::began, engine::Touch::Phase::ended})
        engine::touch_screen(phase, at.x, at.y);
}

void measure_games() {
    constexpr double ana = 1;
    app::UserID = ana;
    while (app::msgbox_is_open()) app::_Close_Msgbox();  // what the screens had to say to another user
    app::_Goto(app::screens::games);
    // settle first waits up to 5 seconds for open requests and then pumps for the whole 20
    // seconds, so the frames are counted in a scene that has long been running.
    settle(20000);
    measure_frames("under a rain of coins", 5);
    app::_Goto(app::screens::disc_game);
    settle(500);
    measure_frames("of the turning disc", 3);
    app::add_coins(1'000'000);
    app::_Goto(app::screens::slot_machine);
    settle(1000);
    while (app::msgbox_is_open()) app::_Close_Msgbox();
    touch("button_slots_spin");
    measure_frames("while the reels run", 1.9);
    app::_Goto(app::screens::home);
    settle();
}

}  // namespace

// In turn: what else the machine does slows both.
static void measure_start() {
    std::vector<double> empty, first;
    // With 31 runs the median is the 16th value in order, so a few slow starts don't shift it.
    for (int i = 0; i < 31; ++i) {
        empty.push_back(measure(1, [] { run_until_drawn(EMPTY_WINDOW); }));
        first.push_back(measure(1, [] { run_until_drawn(FIRST_SCREEN); }));
    }
    row("start of an empty window", median(empty), "ms", "the measure");
    row("start to the first drawn screen", median(first), "ms", "at most 2 x the window");
}

static void measure_phone(int argc, char** argv) {
    // Both programs run as processes of their own, before the app starts in this one and shares
    // the machine with them.
    measure_start();

    app::start(argc, argv);
    for (int i = 0; i < 400 && app::_a != app::screens::welcome; ++i) engine::pump(20);
    settle();

    double worst = 0, worst_return = 0;
    std::string slowest, slowest_return;
    const std::vector<std::string> screens = all_screens();
    for (const std::string& code : screens) {
        const double ms = visit(code);
        // The name has to be compared before worst is raised, or it would never be taken.
        if (ms > worst) slowest = code;
        worst = std::max(worst, ms);
        settle(50);
    }
    for (const std::string& code : screens) {
        // The welcome screen is where each return sets out from, so a visit to it from itself
        // would tell nothing.
        if (code == app::screens::welcome) continue;
        visit(app::screens::welcome);
        const double ms = visit(code);
        if (ms > worst_return) slowest_return = code;
        worst_return = std::max(worst_return, ms);
        settle(20);
    }
    row(("slowest first visit of a screen (" + slowest + ")").c_str(), worst, "ms", "at most 33 ms");
    row(("slowest return to a screen (" + slowest_return + ")").c_str(), worst_return, "ms", "at most 8 ms");

    app::_Goto(app::screens::home);
    settle(1000);
    const app::Object table = app::_Create_Table("figures", 240, 520, 480, 800, [](const app::RowEvent&) {});
    // Each run first deletes the rows of the run before, so from the second run on the time holds
    // the deletion as well. The median of nine is such a run.
    row("2,000 rows inserted into a list",
        measure(9,
                [&] {
                    app::_Delete_All_Rows(table);
                    for (int i = 0; i < 2000; ++i) app::_Insert_Row(table, 0, 60, false, "row", i);
                }),
        "ms", "within 20 ms");
    table.remove();

    for (int i = 0; i < 5000; ++i)
        app::_Create_Rectangle(true, "dot" + std::to_string(i), i % 480, 500, 5, 5, "");
    bool shown = true;
    // Each run flips the state: the first hides all 5,000, the second shows them again, and the
    // ninth leaves them hidden. Only the call is timed, not a frame after it.
    row("5,000 objects hidden or shown by their names",
        measure(9, [&] { app::_Visible("img_dot*", shown = !shown); }), "ms", "within a frame");
    app::_Remove("img_dot*");

    row("memory after all screens were visited", memory_mb(), "MB", "at most 200 MB");
    settle(1500);
    // Both counters are read after the screen has come to rest, so they hold only what happens in
    // the 3 seconds.
    const int frames = engine::frames_drawn();
    const double cpu = cpu_ms();
    settle(3000);
    row("frames drawn by the idle home screen in 3 s", engine::frames_drawn() - frames, "", "none");
    row("CPU time of the idle home screen in 3 s", cpu_ms() - cpu, "ms", "next to none");
    // These come last because they change the user and fill the app with data, which would alter
    // the figures above.
    measure_games();
    measure_chat();
    measure_trip();
}

// main runs twice: the first time own_folder sets the environment and starts the program anew, and
// the second time the folder is known and the measuring begins.
int main(int argc, char** argv) { return print_table(argc, argv, measure_phone); }
