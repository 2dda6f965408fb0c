// The local server under load, as a process of its own on the loopback address.
#include <benchmark/benchmark.h>
#include <httplib.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <csignal>
#include <filesystem>
#include <fstream>
#include <thread>

#include "app/values/encoding.h"
#include "server/database.h"
#include "server/listener.h"
#include "server/schema.h"
#include "server/web.h"

namespace {

using Clock = std::chrono::steady_clock;

// The process number keeps two runs at the same time out of each other's folder.
const std::string folder =
    std::filesystem::temp_directory_path() / ("bench_server_" + std::to_string(getpid()));
const std::string file = folder + "/platform.db";

struct ServerProcess {
    pid_t id = 0;
    int port = 0;

    // The folder and its statements must be there before the fork, since the child is given them
    // at its start. The read then blocks until the child sends its port, which it does only after
    // the database, the routes and the port are open; so whoever has a ServerProcess can send
    // requests.
    ServerProcess() {
        std::filesystem::create_directories(folder + "/screens");
        std::ofstream(folder + "/screens/form.sql")
            << "-- plan: what a user has\n"
               "SELECT PLAN_NAME, PLAN_ON FROM Users WHERE ID='@@UID@@'\n"
               "-- seen: a small write\n"
               "UPDATE Users SET LAST_ONLINE=NOW() WHERE ID='@@UID@@'\n";
        int told[2];
        if (pipe(told) != 0) std::abort();
        id = fork();
        if (id == 0) serve(told[1]);
        if (read(told[0], &port, sizeof port) != sizeof port) std::abort();
    }
    // remove_all gets an error code, since an exception that left a destructor would end the
    // program.
    ~ServerProcess() {
        kill(id, SIGKILL);
        waitpid(id, nullptr, 0);  // until then it writes into its folder
        std::error_code gone;
        std::filesystem::remove_all(folder, gone);
    }
    // Runs in the child and must not return: the listener lives on this stack, and a return would
    // go on with the parent's benchmarks.
    [[noreturn]] static void serve(int tell) {
        // The kernel kills the child when the thread that forked it ends, so an aborted run leaves
        // no server behind.
        prctl(PR_SET_PDEATHSIG, SIGKILL);
        server::Options options;
        options.data_folder = folder;
        options.statement_folders = {folder + "/screens"};
        server::set_options(options);
        server::open_platform(file, true);
        server::Listener listener;
        server::add_all_routes(listener);
        // Port 0 lets the system pick a free one.
        const int port = listener.open(0);
        if (write(tell, &port, sizeof port) != sizeof port) _exit(1);
        for (;;) pause();
    }
    // Seconds of processor time that the server has used.
    double used() const {
        std::ifstream stat("/proc/" + std::to_string(id) + "/stat");
        std::string skipped;
        // The two times are fields 14 and 15 of the line, in clock ticks: at 100 ticks a second,
        // 150 and 50 make 2 seconds. Fields are parted by spaces, so this counts right only while
        // the process name has none.
        for (int i = 0; i < 13; i++) stat >> skipped;
        double user = 0, system = 0;
        stat >> user >> system;
        return (user + system) / static_cast<double>(sysconf(_SC_CLK_TCK));
    }
};
// Started by the first call and shared by all later ones; the language lets just one thread build
// it when several call at once.
ServerProcess& process() {
    static ServerProcess running;
    return running;
}

struct Phone {
    httplib::Client client{"127.0.0.1", process().port};
    Phone() {
        client.set_keep_alive(true);
        client.set_tcp_nodelay(true);
        client.set_default_headers({{"Accept-Encoding", "gzip, deflate, br"}});  // as the app does
    }
    // Empty when the request failed; an HTTP error status still gives its body.
    std::string get(const std::string& target) {
        const httplib::Result result = client.Get(target);
        return result ? result->body : "";
    }
};

std::string access() {
    return "Db=" + server::options().access_names[0] + "&Pwd=" + server::options().access_password;
}
// Here password, database name and statement travel in base64, while access() puts the first two
// in as they are.
std::string query(const std::string& sql) {
    const server::Options& options = server::options();
    return "/test_data.asp?Pwd=" + app::_Enc_base64(options.access_password) +
           "&Db=" + app::_Enc_base64(options.access_names[0]) + "&DB64=" + app::_Enc_base64(sql);
}

// Median and slowest hundredth of what all threads measured, in microseconds.
void tell_times(benchmark::State& state, std::vector<double>& times) {
    // Each thread sorts only its own times, and kAvgThreads then averages the threads' figures.
    // With 200 times the median is index 100 and the slow one index 198; size * 99 / 100 stays
    // below size, so it can't run past the end.
    std::sort(times.begin(), times.end());
    if (times.empty()) return;
    state.counters["median_us"] =
        benchmark::Counter(times[times.size() / 2], benchmark::Counter::kAvgThreads);
    state.counters["p99_us"] =
        benchmark::Counter(times[times.size() * 99 / 100], benchmark::Counter::kAvgThreads);
}

void ask(benchmark::State& state, const std::string& target) {
    // One phone for the whole run, so its connection can be kept from one request to the next.
    Phone phone;
    std::vector<double> times;
    for (auto _ : state) {
        const auto start = Clock::now();
        // An answer under 50 bytes counts as none, which also catches the empty text of a failed
        // request.
        if (phone.get(target).size() < 50) state.SkipWithError("no answer");
        times.push_back(std::chrono::duration<double, std::micro>(Clock::now() - start).count());
    }
    state.SetItemsProcessed(state.iterations());
    tell_times(state, times);
}

void SmallQueries(benchmark::State& state) {
    ask(state, query("SELECT PLAN_NAME, PLAN_ON FROM Users WHERE ID='1'"));
}
BENCHMARK(SmallQueries)->Threads(1)->Threads(8)->UseRealTime();

void SmallWrites(benchmark::State& state) {
    ask(state, query("UPDATE Users SET LAST_ONLINE=NOW() WHERE ID='1'"));
}
BENCHMARK(SmallWrites)->Threads(8)->UseRealTime();

// Drivers that report their position and look for offers, passengers that follow their car: one request a
// second from each of 200 phones for five seconds. "cores" is what the server used of the processor.
void PollingPhones(benchmark::State& state) {
    constexpr int kPhones = 200, kSeconds = 5;
    for (auto _ : state) {
        const double before = process().used();
        const auto start = Clock::now();
        std::atomic<int> failed = 0;
        std::vector<std::thread> phones;
        for (int n = 0; n < kPhones; n++)
            phones.emplace_back([n, start, &failed] {
                const std::string vehicle = std::to_string(n % 6 + 1);
                const std::string targets[] = {
                    "/Search_Pending_Trips.asp?" + access() +
                        "&CurrentUserId=2&current_lat=20.6476&current_lon=-87.083" + "&vehicleid=" + vehicle +
                        "&MaxDistance=10000&MaxOld=1000&Vehicle_Type=U2VkYW4=&DOW=F",
                    "/Update_Driver_Location.asp?" + access() + "&vehicle_id=" + vehicle +
                        "&Vehicle_lat=20.6476&Vehicle_lon=-87.083&Vehicle_ang=90",
                    "/Verify_Driver_Location_Get_Order_Type.asp?" + access() + "&Vehicle_Id=2&JobId=12"};
                Phone phone;
                for (int second = 0; second < kSeconds; second++) {
                    // The phones are spread over the second, 5 ms apart: phone 7 asks at 35 ms,
                    // 1035 ms and so on. The times count from the common start, so a slow answer
                    // doesn't shift the schedule.
                    std::this_thread::sleep_until(
                        start + std::chrono::milliseconds(second * 1000 + n * 1000 / kPhones));
                    const httplib::Result result = phone.client.Get(targets[n % 3]);
                    if (!result || result->status != 200) failed++;
                }
            });
        for (std::thread& phone : phones) phone.join();
        if (failed > 0) state.SkipWithError("a phone got no answer");
        const double seconds = std::chrono::duration<double>(Clock::now() - start).count();
        state.counters["cores"] = (process().used() - before) / seconds;
    }
}
BENCHMARK(PollingPhones)->Iterations(1)->UseRealTime()->Unit(benchmark::kMillisecond);

// All drivers of the demo world accept the same job at once.
void ContestedJob(benchmark::State& state) try {
    // The server must have created the database before it is opened here.
    process();
    server::Database data(file);
    const server::Rows vehicles = data.run("SELECT ID, DRIVER_ID FROM Vehicles");
    const auto end_jobs = [&] {  // nobody is asked while he has one
        data.run(
            "UPDATE Orders SET ORDER_TYPE='Ride Cancelled by Driver' WHERE ORDER_TYPE='Ride in Progress'");
    };
    end_jobs();
    for (auto _ : state) {
        const std::string job =
            data.run(
                    "INSERT INTO Orders (KIND, ORDER_TYPE, PASSENGER_ID) VALUES ('TRIP', 'Ride Pending', 1)"
                    " RETURNING ID")
                .get("ID");
        std::atomic<int> winners = 0;
        std::vector<std::thread> drivers;
        for (const auto& vehicle : vehicles.rows)
            drivers.emplace_back([&job, &winners, &vehicle] {
                if (Phone().get("/Accept_Pending_Trip.asp?Job_Order_Id_for_Business=0&" + access() +
                                "&driver_id=" + vehicle[1] + "&vehicle_id=" + vehicle[0] +
                                "&Pending_Id=" + job) == "OK")
                    winners++;
            });
        // All must be done before winners is read, and before job, which the threads hold by
        // reference, goes out of scope.
        for (std::thread& driver : drivers) driver.join();
        if (winners != 1) state.SkipWithError("not exactly one driver got the job");
        state.PauseTiming();
        // Sets the winner free for the next round, outside the measured time.
        end_jobs();
        state.ResumeTiming();
    }
} catch (const std::exception& error) {
    state.SkipWithError(error.what());  // somebody cleared the folder: the other measurements go on
}
BENCHMARK(ContestedJob)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
