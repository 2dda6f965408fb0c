// Which of the statements that phones send take longer the more data there are, though they answer no more.
// Each of them runs in a small world and in a city, for people who have much there and for one who has
// little, and is undone. What is measured is the processor's time, so that other programs don't matter.
#include <sqlite3.h>

#include <algorithm>
#include <cstdio>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <functional>
#include <iterator>
#include <map>
#include <memory>

#include "bench/city.h"
#include "server/database.h"
#include "server/functions.h"
#include "server/schema.h"
#include "tools/statement_file.h"

namespace {

namespace fs = std::filesystem;

constexpr double longest_ms = 3000;  // what takes longer is stopped

double cpu_ms() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
}

// A file that can't be opened gives an empty text; world_of relies on this to see that a world has
// no version yet.
std::string text_of(const std::string& path) {
    std::ifstream file(path);
    return {std::istreambuf_iterator<char>(file), {}};
}

// Of the texts that a world is made from.
std::string version_of(const std::string& script) {
    // A change in the script or in one of these three texts changes the number, and the worlds are
    // made anew.
    std::string all = script;
    for (const char* name : {"tables", "settings", "demo"}) all += server::sql_files.at(name);
    return std::to_string(std::hash<std::string>()(all));
}

// The database of a world with so many orders. Making the city takes minutes, so it is kept.
std::string world_of(const std::string& name, int orders) {
    const std::string folder = fs::temp_directory_path() / ("quorvia_city/" + name),
                      file = folder + "/platform.db", script = text_of(SOURCE_FOLDER "/bench/city.sql"),
                      version = version_of(script);
    const bool is_there = text_of(folder + "/version") == version;
    if (!is_there) {
        std::fprintf(stderr, "Making the %s in %s ...\n", name.c_str(), folder.c_str());
        fs::remove_all(folder);
        fs::create_directories(folder);
        city::make(file, orders, script);
        // Written last: a making that was broken off leaves no version, and the next run starts
        // over.
        std::ofstream(folder + "/version") << version;
    }
    server::open_platform(file, true);
    return file;
}

struct Cost {
    double ms = 0;
    size_t answer = 0;  // bytes
    std::string who;
};

// One connection on which statements are tried and undone. The progress handler is called about
// every 10,000 steps of SQLite's machine and stops the command once cpu_ms() has passed end_. It
// holds this object's address, which is one reason why a World can't be copied; the other is that
// both copies would close the connection.
class World {
  public:
    explicit World(const std::string& file) {
        sqlite3_open(file.c_str(), &db_);
        server::add_functions(db_);
        run("PRAGMA temp_store=MEMORY");
        sqlite3_progress_handler(
            db_, 10000, [](void* world) -> int { return cpu_ms() > static_cast<World*>(world)->end_; }, this);
    }
    ~World() { sqlite3_close(db_); }
    World(const World&) = delete;
    World& operator=(const World&) = delete;

    // Without the time to prepare the commands: a server does that once.
    Cost cost_of(const std::string& text) {
        Cost cost;
        run("BEGIN");
        // The limit is for the whole text, not for each of its commands.
        end_ = cpu_ms() + longest_ms;
        for (const char* rest = text.c_str(); *rest;) {
            sqlite3_stmt* command = nullptr;
            // Takes one command and moves rest behind it. A remainder of blanks or comments gives
            // no command: step stays SQLITE_DONE and the loop goes on to the end.
            if (sqlite3_prepare_v2(db_, rest, -1, &command, &rest) != SQLITE_OK) break;
            const double start = cpu_ms();
            int step = SQLITE_DONE;
            while (command && (step = sqlite3_step(command)) == SQLITE_ROW)
                for (int i = 0; i < sqlite3_column_count(command); i++)
                    cost.answer += static_cast<size_t>(sqlite3_column_bytes(command, i));
            cost.ms += cpu_ms() - start;
            sqlite3_finalize(command);
            if (step != SQLITE_DONE) break;  // refused, or stopped
        }
        // Moves the limit far off, so that one already passed can't stop the ROLLBACK.
        end_ = cpu_ms() + 1e6;
        run("ROLLBACK");
        return cost;
    }

  private:
    void run(const char* sql) { sqlite3_exec(db_, sql, nullptr, nullptr, nullptr); }

    sqlite3* db_ = nullptr;
    double end_ = 1e18;
};

// What each statement costs at most, by its name.
std::map<std::string, Cost> costs_in(const std::string& file, const std::vector<StatementBlock>& statements) {
    World world(file);
    std::map<std::string, Cost> highest;
    for (const auto& [person, who] : city::people) {
        const std::vector<city::Values> values = city::values_of(person);
        for (const StatementBlock& statement : statements) {
            std::string last;
            for (const city::Values& some : values) {
                const std::string text = city::with_values(statement.text, some);
                // Values that change nothing in this statement would only repeat the last run: one
                // without markers runs once for each person.
                if (std::exchange(last, text) == text) continue;
                Cost cost = world.cost_of(text);
                // Below 300 ms the best of up to three runs counts, which takes out chance delays
                // such as a cold cache. Slower ones aren't repeated.
                for (int again = 0; again < 2 && cost.ms < longest_ms / 10; again++)
                    cost.ms = std::min(cost.ms, world.cost_of(text).ms);
                cost.who = who;
                // An entry is made even for a cost of 0 ms, so each statement has one; print_table
                // needs that for small.at(name). Blocks of the same name share the highest cost.
                if (Cost& most = highest[statement.name]; most.who.empty() || cost.ms > most.ms) most = cost;
            }
        }
    }
    return highest;
}

std::vector<StatementBlock> sent_statements() {
    std::vector<StatementBlock> all = read_statement_file(SOURCE_FOLDER "/server/sql/numbered.sql");
    for (const char* folder : {SOURCE_FOLDER "/app", SOURCE_FOLDER "/screens"})
        for (const std::string& file : find_statement_files(folder))
            for (StatementBlock& block : read_statement_file(file)) all.push_back(std::move(block));
    return all;
}

void print_table(const std::string& named) {
    const std::vector<StatementBlock> statements = sent_statements();
    // The order matters: world_of opens the database that city::values_of reads through
    // Database::local(), so the small world must be finished before the city is opened.
    const std::map<std::string, Cost> small = costs_in(world_of("small", 1000), statements),
                                      city = costs_in(world_of("city", 1000000), statements);
    std::vector<std::string> growing;
    for (const auto& [name, cost] : city) {
        const Cost& before = small.at(name);
        // How much more the city answers, at least 1. With 900 bytes before and 3,000 now it is 3,
        // and the statement grows when it takes over 9 times as long and over 0.5 ms. The 100
        // bytes keep an empty answer from dividing by zero and small ones from counting much.
        const double more =
            std::max(1.0, static_cast<double>(cost.answer) / static_cast<double>(before.answer + 100));
        const bool grows = cost.ms > 0.5 && cost.ms > 3 * more * before.ms;
        // A given name lists every statement that contains it, growing or not.
        if (named.empty() ? grows : name.find(named) != name.npos) growing.push_back(name);
    }
    std::sort(growing.begin(), growing.end(),
              [&](const auto& a, const auto& b) { return city.at(a).ms > city.at(b).ms; });
    std::printf("| %-32s | %-17s | %9s | %9s | %12s |\n", "statement", "for", "small", "city", "answer");
    std::printf("| %s | %s | %s: | %s: | %s: |\n", std::string(32, '-').c_str(), std::string(17, '-').c_str(),
                std::string(8, '-').c_str(), std::string(8, '-').c_str(), std::string(11, '-').c_str());
    for (const std::string& name : growing) {
        const Cost& cost = city.at(name);
        std::printf("| %-32s | %-17s | %6.2f ms | %6.1f ms | %6.1f KB   |\n", name.c_str(), cost.who.c_str(),
                    small.at(name).ms, cost.ms, static_cast<double>(cost.answer) / 1000);
    }
    if (named.empty())
        std::printf("| %zu of %zu statements grow faster than their answer |\n", growing.size(), city.size());
}

// What the planner is told, in every world, of the tables of a city.
void print_statistics() {
    // Called for its effect: it makes the city if needed and opens it for Database::local().
    world_of("city", 1000000);
    server::Database& city = server::Database::local();
    city.run("PRAGMA analysis_limit=0");
    city.run("ANALYZE");
    // %Q quotes a text for SQL and writes a missing one as NULL, so the lines can stand in the
    // INSERT as they are.
    const server::Rows rows =
        city.run("SELECT printf('    (%Q, %Q, %Q)',tbl,idx,stat) AS LINE FROM sqlite_stat1 ORDER BY tbl,idx");
    std::printf(
        "-- What the planner is told of the tables: the counts of a city, in every world. So things are "
        "looked for in one way, from "
        "the first\n-- order to the millionth, and no growing server has to count. After adding an index, "
        "run:\n"
        "--     bench/run statistics\n\nDELETE FROM sqlite_stat1;\nINSERT INTO sqlite_stat1 (tbl, idx, stat) "
        "VALUES\n");
    for (size_t i = 0; i < rows.rows.size(); i++)
        std::printf("%s%s\n", rows.get("LINE", i).c_str(), i + 1 < rows.rows.size() ? "," : ";");
}

}  // namespace

int main(int count, char** words) {
    // The values sent carry this moment too, as in asked_at, so the clock is set before a world is
    // opened.
    server::set_clock(city::now);
    try {
        const std::string word = count > 1 ? words[1] : "";
        word == "statistics" ? print_statistics() : print_table(word);
    } catch (const std::exception& fault) {
        std::fprintf(stderr, "city_figures: %s\n", fault.what());
        return 1;
    }
}
