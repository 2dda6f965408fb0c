#pragma once
#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstring>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <stdexcept>
#include <string>
#include <vector>

#include "app/display/screens.h"
#include "engine/http.h"
#include "engine/window.h"

// What the tables of the phone have in common: a server of their own, the phone's time and memory, and rows.
namespace figures {

using Clock = std::chrono::steady_clock;
inline double ms_since(Clock::time_point start) {
    return std::chrono::duration<double, std::milli>(Clock::now() - start).count();
}

inline double median(std::vector<double> values) {
    std::nth_element(values.begin(), values.begin() + long(values.size() / 2), values.end());
    return values[values.size() / 2];
}

template <class Work>
double measure(int times, Work work) {
    std::vector<double> all;
    for (int i = 0; i < times; ++i) {
        const auto start = Clock::now();
        work();
        all.push_back(ms_since(start));
    }
    return median(all);
}

inline void row(const char* what, double value, const char* unit, const std::string& aim) {
    std::printf("| %-46s | %9.2f %-2s | %-24s |\n", what, value, unit, aim.c_str());
    std::fflush(stdout);
}

inline double memory_mb() {
    std::ifstream status("/proc/self/status");
    for (std::string line; std::getline(status, line);)
        if (line.rfind("VmRSS:", 0) == 0) return std::atof(line.c_str() + 6) / 1024;
    return 0;
}

inline double cpu_ms() { return double(std::clock()) * 1000 / CLOCKS_PER_SEC; }

inline void settle(double ms = 300) {
    const auto start = Clock::now();
    while (engine::http_pending() > 0 && ms_since(start) < 5000) engine::pump(5);
    engine::pump(ms);
}

// From the call to the drawn picture of the screen.
inline double visit(const std::string& code) {
    const auto start = Clock::now();
    app::_Goto(code);
    const int before = engine::frames_drawn();
    while (engine::frames_drawn() == before && ms_since(start) < 1000) engine::pump(0);
    return ms_since(start);
}

constexpr const char* port = "8759";

// A folder of its own for this run. The app reads its settings when the program begins, so the program begins
// anew with them.
inline std::string own_folder(char** argv) {
    if (const char* chosen = std::getenv("FIGURES_FOLDER")) return chosen;
    std::string name = (std::filesystem::temp_directory_path() / "figures_XXXXXX").string();
    setenv("FIGURES_FOLDER", mkdtemp(name.data()), 1);
    setenv("QUORVIA_SERVER", (std::string("http://127.0.0.1:") + port).c_str(), 1);
    setenv("PHONE_FOLDER", (name + "/phone").c_str(), 1);
    setenv("PHONE_LOCATION", "20.6476,-87.0830", 1);
    execv("/proc/self/exe", argv);
    return name;
}

// The server of this run. It goes with its folder when the measuring ends, also where that ends early.
class OwnServer {
  public:
    explicit OwnServer(const std::string& folder) : folder_(folder) {
        int ends[2];
        if (pipe(ends) != 0) throw std::runtime_error("no pipe for the server");
        process_ = fork();
        if (process_ == 0) {
            dup2(ends[1], STDOUT_FILENO);
            close(ends[0]);
            close(ends[1]);
            run(folder + "/server");
        }
        close(ends[1]);
        // It says its address in a whole line once it listens.
        FILE* said = fdopen(ends[0], "r");
        char line[64] = "";
        const bool listens = std::fgets(line, sizeof line, said) && std::strchr(line, '\n');
        std::fclose(said);
        if (listens) return;
        end();
        throw std::runtime_error("the server didn't start");
    }
    ~OwnServer() { end(); }
    OwnServer(const OwnServer&) = delete;

  private:
    [[noreturn]] static void run(const std::string& data) {
        prctl(PR_SET_PDEATHSIG, SIGTERM);
        execl(SERVER_PROGRAM, SERVER_PROGRAM, "--demo", "--data", data.c_str(), "--port", port, nullptr);
        std::_Exit(127);
    }
    void end() {
        kill(process_, SIGTERM);
        waitpid(process_, nullptr, 0);  // until then it writes into its folder
        std::error_code gone;
        std::filesystem::remove_all(folder_, gone);
    }

    std::string folder_;
    pid_t process_ = 0;
};

inline void table_head() {
    std::printf("| %-46s | %-12s | %-24s |\n|%s|%s|%s|\n", "what", "measured", "aim",
                std::string(48, '-').c_str(), std::string(14, '-').c_str(), std::string(26, '-').c_str());
}

// All but the launch, which leads on by itself.
inline std::vector<std::string> all_screens() {
    std::vector<std::string> screens;
    for (int number = 1; number <= 80; ++number) {
        const std::string code = std::to_string(number) + "p";
        if (code != app::screens::launch && app::has_screen(code)) screens.push_back(code);
    }
    return screens;
}

// A table that can't be measured says so, and the run fails.
inline int print_table(int argc, char** argv, void (*measure)(int, char**)) {
    try {
        const OwnServer server(own_folder(argv));
        table_head();
        measure(argc, argv);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s: %s\n", argv[0], error.what());
        std::_Exit(1);
    }
    std::fflush(stdout);
    std::_Exit(0);
}

}  // namespace figures
