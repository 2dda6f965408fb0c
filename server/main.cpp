/*
 * Turns the command line and some environment variables into options, then either serves the
 * platform until SIGINT or SIGTERM, or runs one SQL text and ends. Faults travel as exceptions up
 * to main(), which turns them into a message and an exit status. The steps of run() depend on
 * their order: the folder is locked before anything in it is deleted or opened, and the signals
 * are blocked before threads start.
 */
#include <fcntl.h>
#include <sys/file.h>

#include <charconv>
#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <iostream>
#include <optional>

#include "server/database.h"
#include "server/listener.h"
#include "server/parked_drivers.h"
#include "server/pictures.h"
#include "server/schema.h"
#include "server/web.h"

namespace {

// Shown after a fault in the arguments. The defaults are written out by hand: the 10 seconds, for
// one, stand again in read_arguments().
constexpr char usage[] =
    "server [--data FOLDER] [--port N] [--demo] [--fresh] [--statements FOLDER]... [--sql TEXT]\n"
    "  --data        where the database and the users' files live (default: ./data)\n"
    "  --port        port on the loopback address (default: 8750; 0 picks a free one)\n"
    "  --demo        fill an empty database with the demo world, whose parked drivers take rides\n"
    "  --wait        seconds before a parked driver accepts (default: 10; 0: none does)\n"
    "  --fresh       begin with an empty database\n"
    "  --statements  folder whose .sql files the app may use (default: app and screens of the sources)\n"
    "  --sql         run one text against the data as they are, print its rows and end\n";

struct Arguments {
    server::Options options;
    // Empty when --wait is absent, which differs from a given 0: that one turns the accepting off.
    std::optional<double> wait;
    bool fresh = false;
    std::string sql;
};

// The type of the limit picks the type that is read: 65535 reads an int, 3600.0 a double.
template <class Number>
Number read_number(const std::string& name, const std::string& text, Number most) {
    Number number{};
    const char* end = text.data() + text.size();
    const auto [rest, fault] = std::from_chars(text.data(), end, number);
    // The whole text must be the number: "80x" and "80.5" for a port leave a rest and are refused,
    // as is an empty text. The range is tested in the negative so that "nan", which a double
    // accepts, fails too.
    if (fault != std::errc() || rest != end || !(number >= 0 && number <= most))
        throw std::invalid_argument(name + " takes a number from 0 to " + std::to_string(int(most)) + ".");
    return number;
}

Arguments read_arguments(int count, char** texts) {
    Arguments result;
    server::Options& options = result.options;
    options.data_folder = "data";
    options.resources = SOURCE_FOLDER "/server/resources";
    for (int i = 1; i < count; i++) {
        const std::string name = texts[i];
        // Moves i on, so the loop doesn't take the value for an option. Whatever comes next counts
        // as the value, even if it begins with dashes.
        const auto value = [&]() -> std::string {
            if (i + 1 >= count) throw std::invalid_argument(name + " needs a value.");
            return texts[++i];
        };
        if (name == "--data")
            options.data_folder = value();
        else if (name == "--port")
            options.port = read_number(name, value(), 65535);
        else if (name == "--demo")
            options.demo = true;
        else if (name == "--wait")
            result.wait = read_number(name, value(), 3600.0);
        else if (name == "--fresh")
            result.fresh = true;
        else if (name == "--statements")
            options.statement_folders.push_back(value());
        else if (name == "--sql")
            result.sql = value();
        else
            throw std::invalid_argument("Unknown option " + name + ".");
    }
    if (result.fresh && !result.sql.empty())
        throw std::invalid_argument("--sql keeps the data: leave out --fresh.");
    // Without --demo the wait is 0 whatever --wait says; --demo alone gives 10, and --demo --wait
    // 0 gives 0.
    options.parked_drivers_wait = options.demo ? result.wait.value_or(10) : 0;
    // Folders that are named replace both defaults; they don't add to them.
    if (options.statement_folders.empty())
        options.statement_folders = {SOURCE_FOLDER "/app", SOURCE_FOLDER "/screens"};
    // An unset variable leaves the option as it was, but one that is set to nothing empties it.
    const auto secret = [](const char* name, std::string& value) {
        if (const char* text = std::getenv(name)) value = text;
    };
    if (const char* name = std::getenv("PLATFORM_ACCESS_NAME")) options.access_names = {name};
    secret("PLATFORM_ACCESS_PASSWORD", options.access_password);
    secret("PLATFORM_SCRIPT_KEY", options.script_key);
    secret("PLATFORM_STATEMENT_KEY_1", options.script_statement_keys.first);
    secret("PLATFORM_STATEMENT_KEY_2", options.script_statement_keys.second);
    secret("PLATFORM_RECOVERY_KEY_1", options.recovery_keys.first);
    secret("PLATFORM_RECOVERY_KEY_2", options.recovery_keys.second);
    return result;
}

// Values are parted by tabs and not escaped. The line of names is left out when the result has no
// columns.
void print_rows(const server::Rows& rows) {
    const auto print = [](const std::vector<std::string>& values) {
        for (size_t i = 0; i < values.size(); i++) std::cout << (i ? "\t" : "") << values[i];
        std::cout << "\n";
    };
    if (!rows.columns.empty()) print(rows.columns);
    for (const auto& row : rows.rows) print(row);
}

// Other users of the machine read nothing of it.
void make_private(const std::string& folder) {
    std::error_code not_ours;
    std::filesystem::create_directories(folder);
    // Taking the rights from others may fail, as when the folder belongs to another user; the
    // error code keeps that from throwing. A folder that can't be created does throw.
    std::filesystem::permissions(folder, std::filesystem::perms::owner_all, not_ours);
}

// Until this process ends, no second server touches the folder's data.
void lock_folder(const std::string& folder) {
    // The descriptor is deliberately left open, because closing it would release the lock. The
    // system releases it when the process ends, even by a crash, so a lock file left behind blocks
    // nobody.
    const int lock = open((folder + "/lock").c_str(), O_CREAT | O_RDWR | O_CLOEXEC, 0600);
    if (lock < 0) throw std::runtime_error("The folder " + folder + " can't be written.");
    if (flock(lock, LOCK_EX | LOCK_NB) != 0)
        throw std::runtime_error("Another server is using the data in " + folder + ".");
}

// A running server may be another version: its tables, views and triggers stay as they are.
void run_sql(const std::string& file, const std::string& sql) {
    if (!std::filesystem::exists(file)) throw std::runtime_error("There is no database " + file + ".");
    print_rows(server::Database(file).run_script(sql));
}

void run(const Arguments& arguments) {
    const server::Options& options = arguments.options;
    server::set_options(options);
    const std::string file = options.data_folder + "/platform.db",
                      pictures = options.data_folder + "/users_image";
    // Comes before the lock, so it also works while a server is using the folder.
    if (!arguments.sql.empty()) return run_sql(file, arguments.sql);
    make_private(options.data_folder);
    lock_folder(options.data_folder);
    if (arguments.fresh) {
        // SQLite keeps recent changes in the -wal file, so it must go along with the database.
        // Files that don't exist are no error here.
        for (const char* ending : {"", "-wal", "-shm"}) std::filesystem::remove(file + ending);
        // They are named by ids, which begin anew.
        for (const char* ending : {"", ".unfinished"}) std::filesystem::remove_all(pictures + ending);
    }
    // Damage is only reported; the start goes on.
    if (const std::string damage = server::Database(file).damage(); !damage.empty())
        std::cerr << "The database " << file << " is damaged: " << damage << std::endl;
    server::open_platform(file, options.demo);
    std::filesystem::create_directories(pictures);
    if (options.demo) server::draw_first_pictures(pictures);

    // Blocked before any thread begins, so that only the wait below receives them.
    sigset_t ending;
    sigemptyset(&ending);
    sigaddset(&ending, SIGINT);
    sigaddset(&ending, SIGTERM);
    pthread_sigmask(SIG_BLOCK, &ending, nullptr);

    // Declared before the listener and therefore destroyed after it. Its destructor asks the
    // thread to stop and waits for it, also when open() throws.
    const std::jthread parked_drivers = server::start_parked_drivers();
    server::Listener listener;
    // Must precede open(): the listener's threads search the routes without a lock.
    server::add_all_routes(listener);
    // Shows the port that was really bound, which matters with --port 0.
    std::cout << "http://127.0.0.1:" << listener.open(options.port) << std::endl;
    int signal = 0;
    sigwait(&ending, &signal);
    listener.close();
}

}  // namespace

int main(int count, char** texts) {
    try {
        run(read_arguments(count, texts));
    } catch (const std::invalid_argument& error) {
        std::cerr << error.what() << "\n" << usage;
        return 2;
    } catch (const std::exception& error) {
        std::cerr << "server: " << error.what() << "\n";
        return 1;
    }
}
