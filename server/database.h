#pragma once
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

struct sqlite3;

namespace server {

// The rows of one SELECT. Every value is text; numbers are written plain (no exponent, no trailing zeros).
struct Rows {
    std::vector<std::string> columns;
    std::vector<std::vector<std::string>> rows;
    std::vector<std::pair<size_t, size_t>> missing;  // row and column of each database null; its text is ""

    bool empty() const { return rows.empty(); }
    // The value of a column in a row, "" when there is no such column or row.
    std::string get(const std::string& column, size_t row = 0) const;
};

// One connection to the platform's data. Not shared between threads: each worker thread has its own (see
// Database::local). Every connection knows the platform's SQL functions.
class Database {
  public:
    explicit Database(const std::string& file);
    ~Database();
    Database(const Database&) = delete;
    Database& operator=(const Database&) = delete;

    // Runs one statement with ? parameters bound as text. Throws Failure with the database's reason.
    Rows run(const std::string& sql, const std::vector<std::string>& values = {});
    // Runs several commands separated by ";" in one immediate transaction, all or nothing, and answers the
    // rows of the last SELECT. The ? parameters of all commands are bound in their order.
    Rows run_script(const std::string& sql, const std::vector<std::string>& values = {});
    // What is wrong with a text of several commands, "" when it could run. Nothing runs.
    std::string fault(const std::string& sql);
    std::string damage();  // of the file, as the database tells it; "" when there is none
    // Runs work in one immediate transaction; an exception undoes it and goes on to the caller.
    void transaction(const std::function<void()>& work);
    // Rows that the last run() changed.
    int changed() const;

    // The calling thread's own connection to the server's database file.
    static Database& local();
    static void use_file(const std::string& file);

    struct Failure : std::exception {
        std::string reason;
        bool passes;  // the same may work later: the file is damaged, the disk full, another process writes
        explicit Failure(std::string text, bool passes_ = false) : reason(std::move(text)), passes(passes_) {}
        const char* what() const noexcept override { return reason.c_str(); }
    };

  private:
    struct Prepared;
    Rows run_commands(const std::string& sql, const std::vector<std::string>& values);

    sqlite3* db_ = nullptr;
    std::unique_ptr<Prepared> prepared_;
};

}  // namespace server
