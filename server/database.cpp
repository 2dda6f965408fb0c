#include "server/database.h"

#include <sqlite3.h>

#include <algorithm>
#include <atomic>
#include <charconv>
#include <cmath>
#include <mutex>
#include <string_view>
#include <unordered_map>

#include "server/functions.h"

namespace server {

namespace {

// One writer at a time: waiting here wakes in turn and at once, where SQLite's own lock would be polled.
std::mutex writing;

std::mutex file_mutex;
std::string current_file;
std::atomic<unsigned> current_version = 0;

using Statement = std::unique_ptr<sqlite3_stmt, decltype(&sqlite3_finalize)>;

// At most 14 digits, no exponent, no trailing zeros.
std::string plain_number(double number) {
    if (!std::isfinite(number)) return "0";
    char text[400];
    const double size = std::fabs(number);
    const int whole_digits = size < 1 ? 1 : static_cast<int>(std::floor(std::log10(size))) + 1;
    const int decimals = std::clamp(14 - whole_digits, 0, 14);
    char* end = std::to_chars(text, text + sizeof text, number, std::chars_format::fixed, decimals).ptr;
    if (decimals > 0) {
        while (end[-1] == '0') end--;
        if (end[-1] == '.') end--;
    }
    const std::string_view plain(text, static_cast<size_t>(end - text));
    return plain == "-0" ? "0" : std::string(plain);
}

std::string value_text(sqlite3_stmt* statement, int column) {
    if (sqlite3_column_type(statement, column) == SQLITE_FLOAT)
        return plain_number(sqlite3_column_double(statement, column));
    const auto* text = static_cast<const char*>(sqlite3_column_blob(statement, column));
    return text ? std::string(text, static_cast<size_t>(sqlite3_column_bytes(statement, column))) : "";
}

// Binds as many of the values as the command takes, from the next one on.
void bind_values(sqlite3_stmt* command, const std::vector<std::string>& values, size_t& next) {
    const int wanted = sqlite3_bind_parameter_count(command);
    if (next + static_cast<size_t>(wanted) > values.size()) throw Database::Failure("A value is missing.");
    for (int i = 1; i <= wanted; i++) {
        const std::string& value = values[next++];
        sqlite3_bind_text(command, i, value.data(), static_cast<int>(value.size()), SQLITE_STATIC);
    }
}

// Only a broken rule is an answer. Whatever else goes wrong is the server's own trouble.
Database::Failure failure_of(sqlite3* db) {
    const bool is_refusal = (sqlite3_errcode(db) & 0xFF) == SQLITE_CONSTRAINT;
    return Database::Failure(sqlite3_errmsg(db), !is_refusal);
}

// Runs the command to its end.
Rows all_rows(sqlite3_stmt* command) {
    Rows answer;
    const int columns = sqlite3_column_count(command);
    for (int i = 0; i < columns; i++) answer.columns.emplace_back(sqlite3_column_name(command, i));
    int step = sqlite3_step(command);
    for (; step == SQLITE_ROW; step = sqlite3_step(command)) {
        std::vector<std::string>& row = answer.rows.emplace_back();
        row.reserve(static_cast<size_t>(columns));
        for (int i = 0; i < columns; i++) {
            if (sqlite3_column_type(command, i) == SQLITE_NULL)
                answer.missing.emplace_back(answer.rows.size() - 1, static_cast<size_t>(i));
            row.push_back(value_text(command, i));
        }
    }
    if (step != SQLITE_DONE) throw failure_of(sqlite3_db_handle(command));
    return answer;
}

}  // namespace

// The statements that a connection has prepared, by their text. A text may hold several commands.
struct Database::Prepared {
    struct Script {
        std::vector<Statement> commands;
        bool complete = false;  // all commands are prepared
        bool reads_only = true;

        // Adds the next command of a text. Blanks and comments are none.
        sqlite3_stmt* prepare(sqlite3* db, const char*& rest) {
            sqlite3_stmt* command = nullptr;
            if (sqlite3_prepare_v3(db, rest, -1, SQLITE_PREPARE_PERSISTENT, &command, &rest) != SQLITE_OK)
                throw failure_of(db);
            if (!command) return nullptr;
            commands.emplace_back(command, &sqlite3_finalize);
            reads_only = reads_only && sqlite3_stmt_readonly(command);
            return command;
        }
    };
    static constexpr size_t most_scripts = 1000;

    std::unordered_map<std::string, Script> scripts;
    bool in_transaction = false;
    int changed = 0;

    Script& script(const std::string& sql) {
        if (scripts.size() >= most_scripts && !scripts.count(sql)) scripts.clear();
        return scripts[sql];
    }
    // Prepares a whole text, unless it has commands that need what others make.
    const Script& prepared_script(sqlite3* db, const std::string& sql) {
        Script& known = script(sql);
        if (known.complete) return known;
        try {
            known = Script();
            for (const char* rest = sql.c_str(); *rest;) known.prepare(db, rest);
            known.complete = true;
        } catch (const Failure&) {
        }
        return known;
    }
};

std::string Rows::get(const std::string& column, size_t row) const {
    const auto found = std::find(columns.begin(), columns.end(), column);
    if (found == columns.end() || row >= rows.size()) return "";
    return rows[row][static_cast<size_t>(found - columns.begin())];
}

Database::Database(const std::string& file) : prepared_(std::make_unique<Prepared>()) {
    if (sqlite3_open_v2(file.c_str(), &db_, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE | SQLITE_OPEN_NOMUTEX,
                        nullptr) != SQLITE_OK) {
        const std::string reason = sqlite3_errmsg(db_);
        sqlite3_close(db_);
        throw Failure("The database file cannot be opened: " + reason);
    }
    sqlite3_busy_timeout(db_, 5000);  // for other processes, such as a shell
    add_functions(db_);
    // A commit is in the write-ahead log before its request is answered: it survives the end of the server.
    // Only a power cut could take the last moments.
    sqlite3_exec(db_, "PRAGMA journal_mode=WAL; PRAGMA synchronous=NORMAL; PRAGMA temp_store=MEMORY;",
                 nullptr, nullptr, nullptr);
}

Database::~Database() {
    prepared_.reset();
    sqlite3_close(db_);
}

int Database::changed() const { return prepared_->changed; }

void Database::transaction(const std::function<void()>& work) {
    if (prepared_->in_transaction) return work();
    const std::lock_guard lock(writing);
    const auto command = [this](const char* sql) {
        if (sqlite3_exec(db_, sql, nullptr, nullptr, nullptr) != SQLITE_OK) throw failure_of(db_);
    };
    command("BEGIN IMMEDIATE");
    prepared_->in_transaction = true;
    try {
        work();
        command("COMMIT");
    } catch (...) {
        sqlite3_exec(db_, "ROLLBACK", nullptr, nullptr, nullptr);
        prepared_->in_transaction = false;
        throw;
    }
    prepared_->in_transaction = false;
}

Rows Database::run(const std::string& sql, const std::vector<std::string>& values) {
    return run_script(sql, values);
}

Rows Database::run_script(const std::string& sql, const std::vector<std::string>& values) {
    // Prepared before the lock is taken: a script that only reads never takes it, and one that writes holds
    // it only while it writes.
    const Prepared::Script& script = prepared_->prepared_script(db_, sql);
    if (script.complete && script.reads_only && script.commands.size() == 1) return run_commands(sql, values);
    Rows answer;
    transaction([&] { answer = run_commands(sql, values); });
    return answer;
}

Rows Database::run_commands(const std::string& sql, const std::vector<std::string>& values) {
    Prepared::Script& script = prepared_->script(sql);
    Rows answer;
    size_t next_value = 0;
    prepared_->changed = 0;
    const auto run_one = [&](sqlite3_stmt* command) {
        struct Reset {
            sqlite3_stmt* command;
            ~Reset() {
                sqlite3_reset(command);
                sqlite3_clear_bindings(command);
            }
        } reset{command};
        bind_values(command, values, next_value);
        Rows rows = all_rows(command);
        if (!rows.columns.empty()) answer = std::move(rows);
        if (!sqlite3_stmt_readonly(command)) prepared_->changed = sqlite3_changes(db_);
    };

    if (script.complete) {
        for (const Statement& command : script.commands) run_one(command.get());
        return answer;
    }
    // Each command is prepared after the one before has run: it needs what that one made.
    script = Prepared::Script();
    for (const char* rest = sql.c_str(); *rest;)
        if (sqlite3_stmt* command = script.prepare(db_, rest)) run_one(command);
    script.complete = true;
    return answer;
}

std::string Database::damage() {
    try {
        const std::string found = run("PRAGMA quick_check(1)").get("quick_check");
        return found == "ok" ? "" : found;
    } catch (const Failure& failure) {
        return failure.reason;
    }
}

std::string Database::fault(const std::string& sql) {
    for (const char* rest = sql.c_str(); *rest;) {
        sqlite3_stmt* command = nullptr;
        if (sqlite3_prepare_v2(db_, rest, -1, &command, &rest) != SQLITE_OK) return sqlite3_errmsg(db_);
        sqlite3_finalize(command);
    }
    return "";
}

Database& Database::local() {
    thread_local std::unique_ptr<Database> connection;
    thread_local unsigned version = 0;
    if (connection && version == current_version) return *connection;
    const std::lock_guard lock(file_mutex);
    connection = std::make_unique<Database>(current_file);
    version = current_version;
    return *connection;
}

void Database::use_file(const std::string& file) {
    const std::lock_guard lock(file_mutex);
    current_file = file;
    current_version++;
}

}  // namespace server
