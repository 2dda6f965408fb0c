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
#include <sstream>

#include "server/database.h"
#include "server/functions.h"
#include "server/schema.h"
#include "tools/statement_file.h"

namespace {

namespace fs = std::filesystem;

constexpr const char* now = "2026-03-05 14:20:00";  // in both worlds, which are kept
constexpr double longest_ms = 3000;                 // what takes longer is stopped

double cpu_ms() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
}

std::string text_of(const std::string& path) {
    std::ifstream file(path);
    return {std::istreambuf_iterator<char>(file), {}};
}

// Of the texts that a world is made from.
std::string version_of(const std::string& script) {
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
        server::open_platform(file, true);
        server::Database& world = server::Database::local();
        world.run("PRAGMA cache_size=-1000000");
        for (const auto& row : world.run("SELECT name FROM sqlite_schema WHERE type='trigger'").rows)
            world.run("DROP TRIGGER " + row[0]);
        world.run("CREATE TEMP TABLE Size AS SELECT " + std::to_string(orders) + " AS ORDERS");
        world.run_script(script);
        std::ofstream(folder + "/version") << version;
    }
    server::open_platform(file, true);
    return file;
}

using Values = std::map<std::string, std::string>;

// Which values the markers have, but those of a person and of one record. All others are 1.
const Values& common_values() {
    static constexpr std::pair<const char*, const char*> names_by_value[] = {
        {"Zona Caribe",
         "GeoF GeoReg zone This_Trip_GeoFence Current_Area_Found Available_Area Current_Profile_GeoFence "
         "Current_Business_GeoFence "
         "Current_Vehicle_GeoFence Current_Tickets_GeoFence _parameter__Current_Business_GeoFence "
         "_parameter__Current_Vehicle_GeoFence _parameter__Current_Profile_GeoFence"},
        {"20.6476", "lat Lat gLat CurrentLat LatInfo LatReg LATITUDE Initial_Address_Lat Ending_Address_Lat"},
        {"-87.083",
         "lon Lon gLon CurrentLon LonInfo LonReg LONGITUDE Initial_Address_Lon Ending_Address_Lon"},
        {"10000", "radius Radius BSRM MaxDistance"},
        {"100", "cost taken APaid"},
        {"80", "AProv Apro AFProv"},
        {"20", "APlat AFPlat"},
        {"25", "AFtick rows"},
        {"0.1", "fee"},
        {"0", "age waited after ORDBUS DOW Bonus CreditFee CCFEE Winning_Sort_Even_ID"},
        {"3", "Boleto"},
        {"1004", "tid"},
        {"", "earlier Type category W2 W3 EShortCode"},
        {"pizza", "W1 search"},
        {"Cash", "PM method"},
        {"Sedan", "VTNAME CARTYPE1"},
        {"T", "demo"},
        {"F", "started now only_advertises only_business Delivery DeliveryType stop sos"},
        {"M",
         "_parameter__Make_Selected_Letter _parameter__Country_Selected_Letter "
         "_parameter__State_Selected_Letter"},
        {"user", "kind"},
        {"paid", "terms"},
        {"SOS Week", "plan"},
        {"2099_01_01", "EXP"},
        {"digest", "pwd current"},
        {"ab", "firstname"},
        {"emergency", "mode"},
        {"shift", "shift"},
        {"under way", "stage"},
        {"GIFT-100", "pin"},
        {"Ride Cancelled by Customer", "state"},
        {now, "asked_at RegistrationDateTime"},
        {"20260305_14_20", "LastOnline_YYYYMMDD_HHMM"}};
    static const Values values = [] {
        Values all;
        for (const auto& [value, names] : names_by_value) {
            std::istringstream list(names);
            for (std::string name; list >> name;) all[name] = value;
        }
        return all;
    }();
    return values;
}

void set(Values& values, const std::string& value, const char* names) {
    std::istringstream list(names);
    for (std::string name; list >> name;) values[name] = value;
}

// All values with which somebody's phone may send a statement: for each kind of record that he has, and for a
// new one.
std::vector<Values> values_of(const std::string& person) {
    Values own = common_values();
    // His vehicle, his store and his raffle have his number.
    set(own, person,
        "UID uid Uid UserID usr PID did payer _parameter_UserID DID Own_Driver VID vid Bid BID bid business "
        "EID "
        "referral_code_used_during_registration");
    set(own, "User" + person, "user_id");
    set(own, "Vehicle_Id_" + person + "_Passenger_Id_1004", "c_id");
    set(own, "user" + person + "@city.test", "email user p_or_e");
    set(own, "+52 984 " + std::to_string(2000000 + std::stoi(person)), "phone");
    set(own, "customer" + person, "User_ZelPay_Customer_Token CToken Cus_Token");
    set(own, "card" + person, "card_token Car_Token del_card");
    constexpr const char *ids = "id Id oid Oid JID JobID FID who sid Sid contact", *types = "type Oty from",
                         *codes = "code TTC ON rid r rowid alert number move Email new_card";
    set(own, "new", codes);
    std::vector<Values> all = {own};
    set(all[0], person, ids);
    set(all[0], "food", types);
    const server::Rows records = server::Database::local().run(
        "SELECT MAX(ID) AS ID,ORDER_TYPE,TEMPORARY_TRANSACTION_CODE AS CODE FROM Orders WHERE "
        "PASSENGER_ID=?1 OR DRIVER_ID=?1 "
        "GROUP BY ORDER_TYPE,TRIP_STARTED_BY_DRIVER ORDER BY ORDER_TYPE,TRIP_STARTED_BY_DRIVER",
        {person});
    for (size_t row = 0; row < records.rows.size(); row++) {
        Values& values = all.emplace_back(own);
        set(values, records.get("ID", row), ids);
        set(values, records.get("ORDER_TYPE", row), types);
        if (const std::string code = records.get("CODE", row); !code.empty()) set(values, code, codes);
        if (row % 2) values["report"] = "3", values["now"] = "T", values["started"] = "T";
    }
    return all;
}

std::string with_values(std::string text, const Values& values) {
    for (size_t at = text.find("@@"); at != text.npos; at = text.find("@@", at)) {
        const size_t end = text.find("@@", at + 2);
        const auto value = values.find(text.substr(at + 2, end - at - 2));
        const std::string written = value == values.end() ? "1" : value->second;
        text.replace(at, end + 2 - at, written);
        at += written.size();
    }
    return text;
}

struct Cost {
    double ms = 0;
    size_t answer = 0;  // bytes
    std::string who;
};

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
        end_ = cpu_ms() + longest_ms;
        for (const char* rest = text.c_str(); *rest;) {
            sqlite3_stmt* command = nullptr;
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
        end_ = cpu_ms() + 1e6;
        run("ROLLBACK");
        return cost;
    }

  private:
    void run(const char* sql) { sqlite3_exec(db_, sql, nullptr, nullptr, nullptr); }

    sqlite3* db_ = nullptr;
    double end_ = 1e18;
};

constexpr std::pair<const char*, const char*> people[] = {{"1001", "the busy owner"},
                                                          {"1002", "the busy driver"},
                                                          {"1003", "the busy customer"},
                                                          {"1025", "anybody"}};

// What each statement costs at most, by its name.
std::map<std::string, Cost> costs_in(const std::string& file, const std::vector<StatementBlock>& statements) {
    World world(file);
    std::map<std::string, Cost> highest;
    for (const auto& [person, who] : people) {
        const std::vector<Values> values = values_of(person);
        for (const StatementBlock& statement : statements) {
            std::string last;
            for (const Values& some : values) {
                const std::string text = with_values(statement.text, some);
                if (std::exchange(last, text) == text) continue;
                Cost cost = world.cost_of(text);
                for (int again = 0; again < 2 && cost.ms < longest_ms / 10; again++)
                    cost.ms = std::min(cost.ms, world.cost_of(text).ms);
                cost.who = who;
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
    const std::map<std::string, Cost> small = costs_in(world_of("small", 1000), statements),
                                      city = costs_in(world_of("city", 1000000), statements);
    std::vector<std::string> growing;
    for (const auto& [name, cost] : city) {
        const Cost& before = small.at(name);
        const double more =
            std::max(1.0, static_cast<double>(cost.answer) / static_cast<double>(before.answer + 100));
        const bool grows = cost.ms > 0.5 && cost.ms > 3 * more * before.ms;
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
    world_of("city", 1000000);
    server::Database& city = server::Database::local();
    city.run("PRAGMA analysis_limit=0");
    city.run("ANALYZE");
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
    server::set_clock(now);
    try {
        const std::string word = count > 1 ? words[1] : "";
        word == "statistics" ? print_statistics() : print_table(word);
    } catch (const std::exception& fault) {
        std::fprintf(stderr, "city_figures: %s\n", fault.what());
        return 1;
    }
}
