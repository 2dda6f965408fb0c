// Every statement that the app sends, against the server's tables and against the code that sends it. The
// journeys tell when a screen reads a column that its own answer lacks; this sees each misspelt name, also
// where none comes.
#include <gtest/gtest.h>
#include <sqlite3.h>

#include <filesystem>
#include <map>
#include <memory>
#include <regex>
#include <set>

#include "bench/city.h"
#include "build_paths.h"
#include "server/functions.h"
#include "server/schema.h"
#include "server/statements.h"
#include "tools/statement_file.h"

namespace {

using Names = std::set<std::string>;

// The columns that a text of several commands answers. Throws the reason when it can't be run, or when two
// columns have the same name.
Names columns_of(sqlite3* connection, const std::string& text) {
    Names answered;
    for (const char* rest = text.c_str(); *rest;) {
        sqlite3_stmt* command = nullptr;
        if (sqlite3_prepare_v2(connection, rest, -1, &command, &rest) != SQLITE_OK)
            throw std::runtime_error(sqlite3_errmsg(connection));
        const std::unique_ptr<sqlite3_stmt, decltype(&sqlite3_finalize)> prepared(command, sqlite3_finalize);
        Names names;
        for (int column = 0; column < sqlite3_column_count(command); ++column) {
            std::string name = sqlite3_column_name(command, column);
            for (char& c : name) c = static_cast<char>(std::toupper(static_cast<unsigned char>(c)));
            if (!names.insert(name).second) throw std::runtime_error("two columns are named " + name);
        }
        if (!names.empty()) answered = names;  // the last SELECT is answered
    }
    return answered;
}

// The tables of which a text reads every row, also in the triggers that it sets off. The planner knows a
// city's counts in every world (server/sql/statistics.sql), so it does the same here as there.
Names looked_through_by(sqlite3* connection, const std::string& text) {
    const auto rows_of = [connection](const std::string& sql, const auto& take) {
        sqlite3_stmt* command = nullptr;
        sqlite3_prepare_v2(connection, sql.c_str(), -1, &command, nullptr);
        while (sqlite3_step(command) == SQLITE_ROW) take(command);
        sqlite3_finalize(command);
    };
    static std::map<int, std::string> large;  // tables and their whole indexes, by the page where they begin
    if (large.empty())
        rows_of(
            "SELECT rootpage, tbl_name FROM sqlite_schema WHERE rootpage>0 AND instr(COALESCE(sql,''),' "
            "WHERE ')=0 "
            "AND tbl_name IN (SELECT tbl FROM sqlite_stat1 WHERE CAST(stat AS INTEGER)>10000)",
            [](sqlite3_stmt* row) {
                large[sqlite3_column_int(row, 0)] =
                    reinterpret_cast<const char*>(sqlite3_column_text(row, 1));
            });
    Names found;
    for (const char* rest = text.c_str(); *rest;) {
        const char* start = rest;
        sqlite3_stmt* command = nullptr;
        if (sqlite3_prepare_v2(connection, start, -1, &command, &rest) != SQLITE_OK) break;
        sqlite3_finalize(command);
        std::map<int, int> opened;  // the page of each cursor
        rows_of("EXPLAIN " + std::string(start, rest), [&](sqlite3_stmt* row) {
            const std::string code = reinterpret_cast<const char*>(sqlite3_column_text(row, 1));
            const int cursor = sqlite3_column_int(row, 2);
            if (code.rfind("Open", 0) == 0)
                opened[cursor] = code == "OpenRead" || code == "OpenWrite" ? sqlite3_column_int(row, 3) : 0;
            if (code == "Rewind" && large.count(opened[cursor])) found.insert(large[opened[cursor]]);
        });
    }
    return found;
}

Names first_groups(const std::string& text, const std::regex& pattern) {
    Names found;
    for (std::sregex_iterator match(text.begin(), text.end(), pattern), end; match != end; ++match)
        found.insert((*match)[1]);
    return found;
}

// What stands between the bracket at the beginning and the one that closes it.
std::string in_brackets(const std::string& code, size_t start) {
    int depth = 0;
    bool quoted = false;
    for (size_t at = start; at < code.size(); ++at) {
        const char c = code[at];
        if (quoted && c == '\\') {
            ++at;
        } else if (c == '"') {
            quoted = !quoted;
        } else if (!quoted) {
            depth += c == '{' || c == '(';
            depth -= c == '}' || c == ')';
            if (depth == 0) return code.substr(start, at - start);
        }
    }
    return code.substr(start);
}

class Statements : public testing::Test {
  protected:
    static void SetUpTestSuite() {
        const std::string folder = testing::TempDir() + "statements_" + std::to_string(getpid());
        std::filesystem::create_directories(folder);
        server::open_platform(folder + "/platform.db");
        sqlite3* connection = nullptr;
        sqlite3_open((folder + "/platform.db").c_str(), &connection);
        server::add_functions(connection);
        for (const std::string room : {SOURCE_FOLDER "/app", SOURCE_FOLDER "/screens"}) {
            for (const std::string& file : find_statement_files(room)) read_statements_of(connection, file);
            read_sources(room);
        }
        sent_by_app = texts;
        read_statements_of(connection, SOURCE_FOLDER "/server/sql/numbered.sql");
        sqlite3_close(connection);
        std::filesystem::remove_all(folder);
    }

    static void read_statements_of(sqlite3* connection, const std::string& file) {
        for (const StatementBlock& block : read_statement_file(file)) {
            try {
                if (!texts.emplace(block.name, block.text).second)
                    throw std::runtime_error("another statement has this name");
                columns.merge(columns_of(connection, block.text));
                for (const std::string& table : looked_through_by(connection, block.text))
                    scans += file + ": " + block.name + " reads all " + table + "\n";
            } catch (const std::runtime_error& fault) {
                faults += file + ": " + block.name + ": " + fault.what() + "\n";
            }
        }
    }

    static void read_sources(const std::string& room) {
        for (const auto& entry : std::filesystem::recursive_directory_iterator(room)) {
            const std::string path = entry.path().string();
            const auto ending = entry.path().extension();
            if (ending != ".cpp" && ending != ".h") continue;
            if (path.find("/Dictionaries/") != std::string::npos) continue;
            std::string& code = sources[path];
            std::ifstream file(path);
            for (std::string line; std::getline(file, line);)
                if (line.find_first_not_of(' ') != line.find("//")) code += line + "\n";
        }
    }

    static inline std::map<std::string, std::string> texts, sent_by_app;  // of the statements, by name
    static inline std::map<std::string, std::string> sources;             // by path, without comments
    static inline Names columns;                                          // of all answers
    static inline std::string faults, scans;
};

TEST_F(Statements, FitTheTables) { EXPECT_EQ(faults, ""); }

TEST_F(Statements, ReadNoLargeTableAsAWhole) { EXPECT_EQ(scans, "") << "bench/run city tells what it costs"; }

TEST_F(Statements, AreAllSent) {
    Names sent;
    for (const auto& [path, code] : sources) sent.merge(first_groups(code, std::regex(R"(sql::(\w+))")));
    for (const auto& [name, text] : sent_by_app) EXPECT_TRUE(sent.count(name)) << "nobody sends " << name;
}

// Where the values stand beside the statement: sql::name, {{"Marker", value} ...}. Of those that are made
// elsewhere the journeys tell when one is missing.
TEST_F(Statements, GetTheirValues) {
    const std::regex call(R"(sql::(\w+),\s*(\.values = )?(?=\{))"), value(R"re(\{\s*"(\w+)"\s*,)re"),
        marker("@@(\\w+)@@");
    int calls = 0;
    for (const auto& [path, code] : sources)
        for (std::sregex_iterator match(code.begin(), code.end(), call), end; match != end;
             ++match, ++calls) {
            const size_t start = static_cast<size_t>(match->position() + match->length());
            Names values = first_groups(in_brackets(code, start), value);
            if ((*match)[2].matched) values.insert("ON");  // pay() adds the number of the order
            EXPECT_EQ(values, first_groups(texts[(*match)[1]], marker)) << path << ": sql::" << (*match)[1];
        }
    EXPECT_GT(calls, 100);
}

// Columns are read as record["NAME"] and through functions: value("NAME", row). A function reads columns when
// most names that it is called with are columns.
TEST_F(Statements, AnswerTheColumnsThatAreRead) {
    struct Reader {
        int columns = 0;
        std::vector<std::string> others;
    };
    std::map<std::string, Reader> readers;  // by the function's name; "" for []
    const std::regex read(R"re((?:\b(\w+)\(|\[)"([A-Z][A-Z0-9_]*)"[\]),])re"), marker("@@(\\w+)@@");
    Names parameters;  // news["ON"] reads one of what is due
    for (const auto& [name, text] : texts) parameters.merge(first_groups(text, marker));
    for (const auto& [path, code] : sources)
        for (std::sregex_iterator match(code.begin(), code.end(), read), end; match != end; ++match) {
            const std::string name = (*match)[2];
            Reader& reader = readers[(*match)[1]];
            if (columns.count(name) || columns.count(name + "1"))  // the code may add the 1 of ADR1
                ++reader.columns;
            else if (!parameters.count(name))
                reader.others.push_back(path + ": no statement answers a column " + name);
        }
    int reads = 0;
    for (const auto& [function, reader] : readers) {
        if (reader.columns <= static_cast<int>(reader.others.size())) continue;
        reads += reader.columns;
        for (const std::string& fault : reader.others) ADD_FAILURE() << fault;
    }
    EXPECT_GT(reads, 400);
}

// Clocks show an hour twice when summer time ends, and leave one out when it begins. Whole days may be added
// to the time of the place; minutes are counted in UTC(), or by AGE().
TEST_F(Statements, CountNoMinutesInTheTimeOfThePlace) {
    std::map<std::string, std::string> all = texts;
    for (const char* file : {"tables", "views", "rules", "ledger"})
        all[file] = std::string(server::sql_files.at(file));
    for (const auto& entry : std::filesystem::directory_iterator(SOURCE_FOLDER "/server"))
        if (entry.path().extension() == ".cpp") {
            std::ifstream file(entry.path());
            all[entry.path().filename()] = {std::istreambuf_iterator<char>(file), {}};
        }

    Names utc{"UTC", "'@@asked_at@@'"};  // the columns that hold it
    const std::regex column(R"((\w+)(?: TEXT [^\n]*| ?= ?(?:datetime\()?)UTC\(\))");
    for (const auto& [name, text] : all) utc.merge(first_groups(text, column));
    EXPECT_GT(utc.size(), 6U);

    const std::regex counts(
        R"((?:strftime\('%s'\s*,|julianday\(|unixepoch\()\s*(?:min\(|max\()?(?:\w+\.)?([\w@']+))"),
        adds(R"(\bdatetime\((?:\w+\.)?([\w@']+)(?:\(\))?,\s*(?!'utc')[^(),]*(?:second|minute|hour))"),
        compares(R"((\w+)\s*(?:<|>|<=|>=|-)\s*NOW\(\))");
    for (const auto& [name, text] : all) {
        for (const std::regex& counting : {counts, adds})
            for (const std::string& moment : first_groups(text, counting))
                EXPECT_TRUE(utc.count(moment)) << name << ": " << moment << " is a local time";
        for (const std::string& moment : first_groups(text, compares))
            EXPECT_FALSE(utc.count(moment)) << name << ": " << moment << " is kept in UTC()";
    }
}

// The answer of a statement is lost on the way, the user touches "Try again", and it runs a second time:
// nothing may stand there twice. Each statement is asked in a small city, with the values that its people's
// phones would send.
class SecondRuns : public testing::Test {
  protected:
    static void SetUpTestSuite() {
        folder = testing::TempDir() + "second_runs_" + std::to_string(getpid());
        std::filesystem::create_directories(folder);
        server::set_clock(city::now);
        std::ifstream script(SOURCE_FOLDER "/bench/city.sql");
        city::make(folder + "/platform.db", 500, {std::istreambuf_iterator<char>(script), {}});
        server::Database::local().run_script(things_to_do);
        for (const char* person : {"2000", "2001", "1001", "1002", "1003", "1025"})
            for (city::Values& values : city::values_of(person)) sent.push_back(std::move(values));
    }
    static void TearDownTestSuite() {
        server::set_clock("");
        std::filesystem::remove_all(folder);
    }

    // What nobody in the city has: a new user with one of everything that can be changed or given up, under
    // his own number, another one who waits for a driver, and trips in states that last for a moment. A
    // statement that finds nothing to do needs a line here, or its values in bench/city.h. (What is old goes:
    // it only takes time.)
    static constexpr const char* things_to_do = R"(
        INSERT INTO Users (ID, EMAIL, PLAN_NAME, REFERRED_BY, REGISTERED_AT)
        VALUES (2000, '2000', 'SOS Semanal', 1001, NOW());
        INSERT INTO Vehicles (ID, OWNER_ID, PLAN_NAME) VALUES (2000, 2000, 'SOS Semanal');
        INSERT INTO Businesses (ID, OWNER_ID, PLAN_NAME) VALUES (2000, 2000, 'SOS Semanal');
        INSERT INTO Store_Items (ID, BUSINESS_ID) VALUES (2000, 2000);
        INSERT INTO Favourites (USER_ID, ITEM_ID, BUSINESS_ID) VALUES (2000, 2000, 2000);
        INSERT INTO Contacts (ID, USER_ID, MODE) VALUES (2000, 2000, 'emergency');
        INSERT INTO __Chat_Messages (id, chat_id) VALUES (2000, 'Vehicle_Id_2000_Passenger_Id_1004');
        INSERT INTO Gift_Code_Tries (USER_ID, PIN) VALUES (2000, 'GIFT-100');
        INSERT INTO Link_Payments (ID, URL_ID, DESCRIPTION) VALUES (2000, '1', 'denied');
        INSERT INTO Gateway_Customers (CUSTOMER_TOKEN, USER_ID) VALUES ('customer2000', 2000);
        INSERT INTO Gateway_Cards (CARD_TOKEN, CUSTOMER_TOKEN, LINK_PAYMENT_ID) VALUES ('card2000', 'customer2000', 2000);
        INSERT INTO Orders (ID, KIND, ORDER_TYPE, PASSENGER_ID, TEMPORARY_TRANSACTION_CODE)
        VALUES (2001, 'TRIP', 'Ride Pending', 2001, 'c2001');
        UPDATE Orders SET PAYMENT_METHOD='Credit Card' WHERE DRIVER_ID=1002 AND ORDER_TYPE='Ride in Progress';
        UPDATE Orders SET TRIP_ENDED_BY_DRIVER='T'
        WHERE DRIVER_ID=1003 AND ORDER_TYPE='Ride in Progress' AND TRIP_STARTED_BY_DRIVER='T';
        DELETE FROM Orders WHERE FECHO<datetime(NOW(),'-7 days');
        DELETE FROM Movements WHERE IN_WALLET='F')";

    // All rows of all tables. A moment is like any other: a second run may set it to the new "now".
    static std::vector<std::string> all_rows() {
        const auto is_moment = [](const std::string& text) { return text.size() == 19 && text[13] == ':'; };
        server::Database& city = server::Database::local();
        std::vector<std::string> all;
        for (const auto& table :
             city.run("SELECT name FROM sqlite_schema WHERE type='table' AND name NOT LIKE 'sqlite_%'").rows)
            for (const auto& row : city.run("SELECT * FROM " + table[0]).rows) {
                std::string& line = all.emplace_back(table[0] + ": ");
                for (const std::string& value : row) line += (is_moment(value) ? "a moment" : value) + "|";
            }
        return all;
    }

    struct Runs {
        bool has_found_work = false;  // the first one
        std::string changed;          // the first row that the second one has changed, or why it was refused
    };
    // Runs a statement twice, a minute apart, and undoes it.
    static Runs run_twice(const server::Statements::Call& call) {
        server::Database& city = server::Database::local();
        const auto changes = [&] { return city.run("SELECT total_changes() AS N").get("N"); };
        struct Undo {};
        Runs runs;
        try {
            city.transaction([&] {
                const std::string before = changes();
                server::set_clock(city::now);
                city.run_script(*call.sql, call.values);
                const std::string once = changes();
                if (once == before) throw Undo();
                runs.has_found_work = true;
                city.run("SAVEPOINT once");
                server::set_clock("2026-03-05 14:21:00");
                city.run_script(*call.sql, call.values);
                if (changes() == once) throw Undo();
                const std::vector<std::string> after_two = all_rows();
                city.run("ROLLBACK TO once");
                const std::vector<std::string> after_one = all_rows();
                const auto [one, two] =
                    std::mismatch(after_one.begin(), after_one.end(), after_two.begin(), after_two.end());
                if (two != after_two.end())
                    runs.changed = *two;
                else if (one != after_one.end())
                    runs.changed = "without " + *one;
                throw Undo();
            });
        } catch (const Undo&) {
        } catch (const server::Database::Failure& refusal) {
            if (runs.has_found_work) runs.changed = refusal.reason;
        }
        return runs;
    }

    // What is wrong with a second run of this text, or "".
    static std::string fault_of(const std::string& text) {
        constexpr int enough = 10;
        server::Statements statement;
        statement.add(text);
        std::set<std::string> tried, unknown;
        int found_work = 0;
        for (const city::Values& values : sent) {
            const std::string request = city::with_values(text, values, &unknown);
            if (found_work == enough || !tried.insert(request).second) continue;
            const Runs runs = run_twice(statement.find(request).value());
            if (!runs.changed.empty()) return "run twice, it leaves " + runs.changed;
            found_work += runs.has_found_work;
        }
        if (found_work) return "";
        std::string fault = "it finds nothing to do: see things_to_do";
        if (!unknown.empty()) fault += ", and bench/city.h, which doesn't know";
        for (const std::string& marker : unknown) fault += " " + marker;
        return fault;
    }

    static inline std::string folder;
    static inline std::vector<city::Values> sent;
};

// Also on a server that has these tables, but none of our triggers.
TEST_F(SecondRuns, ChangeNothing) {
    std::vector<std::string> files{SOURCE_FOLDER "/server/sql/numbered.sql"};
    for (const char* room : {SOURCE_FOLDER "/app", SOURCE_FOLDER "/screens"})
        for (std::string& file : find_statement_files(room)) files.push_back(std::move(file));
    const std::regex writes("\\b(INSERT|UPDATE|DELETE|REPLACE) ");
    const auto look_at = [&](const std::string& file, const char* where) {
        for (const StatementBlock& block : read_statement_file(file))
            if (std::regex_search(block.text, writes))
                EXPECT_EQ(fault_of(block.text), "") << file << ": " << block.name << where;
    };
    for (const std::string& file : files) look_at(file, "");
    server::Database& city = server::Database::local();
    for (const auto& trigger :
         city.run("SELECT name FROM sqlite_schema WHERE type='trigger' AND instr(sql,'INSTEAD OF')=0").rows)
        city.run("DROP TRIGGER " + trigger[0]);
    for (const std::string& file : files) look_at(file, ", without triggers");
}

TEST_F(SecondRuns, OfCarelessStatementsAreFound) {
    std::ifstream file(SOURCE_FOLDER "/tests/careless_screen.cpp");
    const std::string source{std::istreambuf_iterator<char>(file), {}};
    const Names inserts = first_groups(source, std::regex("\"\\*(INSERT [^\"]+)\""));
    EXPECT_EQ(inserts.size(), 1U);
    for (const std::string& insert : inserts)
        EXPECT_TRUE(fault_of(insert).starts_with("run twice, it leaves Contacts: ")) << insert;
    EXPECT_TRUE(fault_of("UPDATE Users SET COINS=COINS+10 WHERE ID='@@UID@@'")
                    .starts_with("run twice, it leaves Users: "));
    EXPECT_EQ(fault_of("DELETE FROM Contacts WHERE ID='@@nobody@@' AND USER_ID='@@UID@@'"),
              "it finds nothing to do: see things_to_do, and bench/city.h, which doesn't know @@nobody@@");
}

}  // namespace
