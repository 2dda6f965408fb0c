#include "server/schema.h"

#include <cstdint>
#include <filesystem>
#include <iostream>

#include "server/database.h"

namespace server {

namespace fs = std::filesystem;

namespace {

// Names the version of the tables: any change of their text gives another number.
std::string tables_version() {
    uint32_t hash = 2166136261u;
    for (const char* name : {"tables", "settings"})
        for (const unsigned char c : sql_files.at(name)) hash = (hash ^ c) * 16777619u;
    return std::to_string(hash & 0x7fffffff);
}

// Files that were set aside earlier stay: a developer may go back and forth between versions.
void set_aside(const std::string& file) {
    // The users' pictures are named by ids, which begin anew.
    const std::string pictures = fs::path(file).parent_path() / "users_image";
    std::string old = ".old";
    for (int i = 2; fs::exists(file + old) || fs::exists(pictures + old); i++)
        old = ".old" + std::to_string(i);
    if (fs::exists(pictures)) fs::rename(pictures, pictures + old);
    // The log goes too: while another process has the database open, it holds what the file doesn't have yet.
    for (const char* ending : {"-wal", "-shm", ""})
        if (fs::exists(file + ending)) fs::rename(file + ending, file + old + ending);
    std::cerr << "The database came from another version of the server. It is now " << file << old << "\n";
}

void run_file(Database& database, const std::string& name) {
    database.run_script(std::string(sql_files.at(name)));
}

void bring_up_to_date(Database& database) {
    for (const char* kind : {"trigger", "view"})
        for (const auto& row : database.run("SELECT name FROM sqlite_schema WHERE type=?", {kind}).rows)
            database.run("DROP " + std::string(kind) + " \"" + row[0] + "\"");
    for (const char* name : {"views", "ledger", "rules"}) run_file(database, name);
    database.run("ANALYZE sqlite_schema");  // makes the table that is filled next
    run_file(database, "statistics");
    database.run("ANALYZE sqlite_schema");  // reads it
}

}  // namespace

void open_platform(const std::string& file, bool demo) {
    const std::string version = tables_version();
    const bool old = [&] {
        Database database(file);
        const std::string found = database.run("PRAGMA user_version").get("user_version");
        return found != "0" && found != version;
    }();
    if (old) set_aside(file);
    Database::use_file(file);
    Database& database = Database::local();
    database.transaction([&] {
        if (database.run("PRAGMA user_version").get("user_version") == "0") {
            run_file(database, "tables");
            run_file(database, "settings");
            database.run("PRAGMA user_version=" + version);
        }
        bring_up_to_date(database);
        if (demo && database.run("SELECT 1 FROM Users LIMIT 1").empty()) run_file(database, "demo");
    });
}

}  // namespace server
