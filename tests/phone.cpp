
/*
 * Runs the server inside the test's own process and works the app in a child process. Each call on
 * a Phone becomes one JSON line on the child's standard input, and blocks until the child answers
 * on its standard output with a line that begins with '>'. The child reaches the server over a
 * loopback port that a World holds for its whole life, so the server can stop, start again or move
 * behind a Network without the phone being told. Phones without a folder of their own keep their
 * files in the World's folder, which goes with the World, so they have to end before it.
 */
#include "tests/phone.h"

#include <arpa/inet.h>
#include <fcntl.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <mutex>
#include <nlohmann/json.hpp>

#include "build_paths.h"
#include "server/database.h"
#include "server/listener.h"
#include "server/pictures.h"
#include "server/schema.h"
#include "server/web.h"
#include "tests/other_voice.h"
#include "tests/phone_network.h"

namespace tests {

using nlohmann::json;
namespace fs = std::filesystem;

// mkdtemp writes over the six X's in the buffer it is given and creates the folder, so the name
// that is returned is the one that really exists.
static std::string fresh_folder(const fs::path& parent) {
    std::string name = (parent / "test_XXXXXX").string();
    if (!mkdtemp(name.data())) throw std::runtime_error("no folder for the test");
    return name;
}

// ---- the server

// A port that stays the test's own while its server is stopped.
class OwnPort {
  public:
    // The socket is bound but never listens: it holds the number, and connections are refused
    // while no server runs. Close-on-exec keeps it out of the phones' processes.
    OwnPort() : socket_(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
        const int yes = 1;
        setsockopt(socket_, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);  // for the server beside it
        address_.sin_family = AF_INET;
        address_.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address_;
        // The port in address_ is still 0 here, which lets the system choose a free one;
        // getsockname then writes the chosen number back into address_.
        if (bind(socket_, reinterpret_cast<sockaddr*>(&address_), size) != 0 ||
            getsockname(socket_, reinterpret_cast<sockaddr*>(&address_), &size) != 0)
            throw std::runtime_error("no port for the test");
    }
    ~OwnPort() { close(socket_); }
    OwnPort(const OwnPort&) = delete;

    // The port is kept in network byte order. Port 8080 is the bytes 1F 90, which a little-endian
    // machine would read as 36895 without ntohs.
    int number() const { return ntohs(address_.sin_port); }

  private:
    int socket_;
    sockaddr_in address_{};
};

// The listener's hook uses the mutex and the SQL below, which are declared after the listener and
// would be destroyed before it. ~World therefore resets the listener by hand while they still
// exist.
struct World::Parts {
    std::string folder = fresh_folder(fs::temp_directory_path());
    std::unique_ptr<server::Listener> listener;
    OwnPort port, port_behind_network;
    std::unique_ptr<Network> network;  // once a test asks for it
    std::mutex mutex;
    std::string loses_answers_when;

    // Runs on the server's side while the test's thread may be changing the SQL, hence the lock.
    // The first value is compared as text: with a COUNT(*) of the rows that a write adds, "0" lets
    // answers through and "1" loses them. No row also lets them through.
    bool loses_answer() {
        const std::lock_guard lock(mutex);
        if (loses_answers_when.empty()) return false;
        const auto found = server::Database::local().run(loses_answers_when).rows;
        return !found.empty() && found[0].at(0) != "0";
    }

    // Builds a new listener each time, so routes and hooks are added again, and all of them before
    // it opens, so that even the first request passes through them. The 504 comes last, over
    // whatever the other voice has made of the answer. The hook may keep `this`, because the Parts
    // stay at one place on the heap for as long as the World lives.
    void open() {
        listener = std::make_unique<server::Listener>();
        server::add_all_routes(*listener);
        if (speaks_with_other_voice()) listener->before_answering(hear_as_others);
        listener->before_sending([this](const server::Request& request, server::Response& response) {
            if (speaks_with_other_voice()) answer_as_others(request, response);
            if (loses_answer()) server::answer_error(response, 504);
        });
        listener->open((network ? port_behind_network : port).number());
    }

    // Puts the Network on the port that the phones know and the server on the second one, so
    // phones that already run need no new address. The listener has to go first, since it occupies
    // the port that the Network takes over. `network` must be set before open(), which chooses the
    // server's port by it. Later calls just return the same Network.
    Network& with_network() {
        if (network) return *network;
        listener.reset();
        network = std::make_unique<Network>(port.number(), port_behind_network.number());
        open();
        return *network;
    }
};

// The listener opens last, when the data is ready for the first request. The list that sets the
// fare multipliers is made from the table's own columns: A_MULTIPLIER and B_MULTIPLIER would give
// "A_MULTIPLIER=1,B_MULTIPLIER=1", so a column added to the schema under such a name is covered
// without a change here.
World::World(bool demo) : parts_(std::make_unique<Parts>()) {
    server::Options options;
    options.data_folder = parts_->folder;
    options.resources = SOURCE_FOLDER "/server/resources";
    options.statement_folders = {SOURCE_FOLDER "/app", SOURCE_FOLDER "/screens"};
    options.demo = demo;
    server::set_options(options);
    fs::create_directories(parts_->folder + "/users_image");
    server::open_platform(parts_->folder + "/platform.db", demo);
    run("UPDATE Ad_Campaigns SET ACTIVE='F'");  // an advertisement would come between any two touches
    // A fare is the same at whatever hour the tests run.
    run("UPDATE Vehicle_Types SET " +
        value("SELECT group_concat(name||'=1') FROM pragma_table_info('Vehicle_Types')"
              " WHERE name LIKE '%MULTIPLIER%'"));
    const std::string pictures = parts_->folder + "/users_image";
    server::draw_vehicle_type_icons(pictures);
    // The others are drawn only for somebody who looks at them.
    if (demo && getenv("PHONE_PICTURES")) server::draw_demo_pictures(pictures);
    parts_->open();
}

// Strangers who met nobody are reported only if the test has passed so far, since a test that
// broke off early may never have sent the request. The Network goes before the server behind it,
// and the server before the folder with its database. The error code keeps remove_all from
// throwing out of a destructor.
World::~World() {
    if (parts_->network && !testing::Test::HasFailure())
        for (const std::string& text : parts_->network->unmet())
            ADD_FAILURE() << "nobody has met the stranger: no request has had \"" << text << "\"";
    parts_->network.reset();
    parts_->listener.reset();
    std::error_code ignored;
    fs::remove_all(parts_->folder, ignored);
}

std::string World::address() const { return "http://127.0.0.1:" + std::to_string(parts_->port.number()); }
std::string World::folder() const { return parts_->folder; }
void World::run(const std::string& sql) { server::Database::local().run_script(sql); }

std::vector<std::string> World::column(const std::string& sql) {
    std::vector<std::string> values;
    for (const auto& row : server::Database::local().run(sql).rows) values.push_back(row.at(0));
    return values;
}

std::string World::value(const std::string& sql) {
    const auto values = column(sql);
    return values.empty() ? "" : values.front();
}

// Only the listener goes. The database stays open for run() and value(), and the port stays
// reserved, so go_on() comes back at the same address.
void World::stop() { parts_->listener.reset(); }
void World::go_on() { parts_->open(); }
void World::lose_answers_when(const std::string& sql) {
    const std::lock_guard lock(parts_->mutex);
    parts_->loses_answers_when = sql;
}

void World::let_in(Stranger stranger, const std::string& text, int times) {
    parts_->with_network().meddle(stranger, text, times);
}
// The first call may be the one that puts the Network in place, and what was asked before that
// went past it. Call this once before the requests that are to be listed.
std::vector<std::string> World::requests() { return parts_->with_network().requests(); }
void World::throw_out_strangers() {
    if (parts_->network) parts_->network->leave_alone();
}

// ---- the phone

// The server's threads run in this process: a copy of it made by fork() could wait for ever for a lock that
// one of them holds.
static pid_t start_program(const char* program, const std::vector<std::string>& variables, int input,
                           int output) {
    // These pointers borrow from `variables` and from this process's environment. Both outlive the
    // call to posix_spawn, and the new process gets its own copy.
    std::vector<char*> environment;
    for (const std::string& variable : variables) environment.push_back(const_cast<char*>(variable.c_str()));
    for (char** each = environ; *each; ++each) environment.push_back(*each);  // the first of a name counts
    environment.push_back(nullptr);
    char* const arguments[] = {const_cast<char*>(program), nullptr};
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    // The duplicates on 0 and 1 lose the close-on-exec flag, so the program keeps these two ends
    // of the pipes and no others. Its error output stays that of the test.
    posix_spawn_file_actions_adddup2(&files, input, 0);
    posix_spawn_file_actions_adddup2(&files, output, 1);
    pid_t process = 0;
    // posix_spawn returns the error number itself; it doesn't report through -1 and errno.
    const int fault = posix_spawn(&process, program, &files, nullptr, arguments, environment.data());
    posix_spawn_file_actions_destroy(&files);
    if (fault) throw std::runtime_error("the phone's program doesn't start");
    return process;
}

struct Phone::Parts {
    std::string folder;
    bool own_folder = false;
    pid_t process = 0;
    FILE* orders = nullptr;
    FILE* replies = nullptr;

    // The order matters: waitpid would wait for ever for a phone whose input is still open.
    // Waiting also means that the process is gone before its folder may be deleted or used by
    // another phone.
    ~Parts() {
        if (orders) fclose(orders);  // the phone ends when nobody talks to it
        if (replies) fclose(replies);
        if (process > 0) waitpid(process, nullptr, 0);
    }

    void start(const std::string& server, const PhoneOptions& options) {
        int in[2], out[2];
        // Without close-on-exec, a phone started later would inherit the writing end of this one's
        // orders. Closing it here would then not end the input, and ~Parts would hang.
        if (pipe2(in, O_CLOEXEC) || pipe2(out, O_CLOEXEC)) throw std::runtime_error("no pipe for the phone");
        // The foreign language replaces only the default: with JOURNEY_LANGUAGE=de, a phone that
        // asks for "en" speaks "de", and one that asks for "es" keeps "es".
        const char* foreign = std::getenv("JOURNEY_LANGUAGE");
        const std::vector<std::string> variables{
            "QUORVIA_SERVER=" + server,
            "PHONE_FOLDER=" + folder,
            "PHONE_LOCATION=" + options.location,
            "PHONE_PHOTOS=" + options.photos,
            "PHONE_VERSION=" + options.version,
            "PHONE_BRAND=" + options.brand,
            std::string("PHONE_OTHER_BUILD=") + (options.is_other_build ? "yes" : ""),
            "PHONE_SOUND=off",
            "PHONE_MICROPHONE=none",
            "PHONE_KEYRING=off",
            "PHONE_LANGUAGE=" + (foreign && options.language == "en" ? foreign : options.language),
            "PHONE_WINDOW=" + std::to_string(options.width) + "x" + std::to_string(options.height),
            "QT_QPA_PLATFORM=offscreen"};
        process = start_program(PHONE_PROGRAM, variables, in[0], out[1]);
        // The phone has its own copies of these two ends. If the writing end of the replies stayed
        // open here, getline in ask() would never see the end when the phone dies, and the test
        // would hang.
        close(in[0]);
        close(out[1]);
        orders = fdopen(in[1], "w");
        replies = fdopen(out[0], "r");
    }

    // Lines that the app writes to its console come between the replies.
    json ask(const json& order) {
        // dump() escapes line breaks inside texts, so an order is always one line. The stream to a
        // pipe is buffered: without the flush the phone would wait for the order and the test for
        // the reply.
        fprintf(orders, "%s\n", order.dump().c_str());
        fflush(orders);
        char* line = nullptr;
        size_t room = 0;
        json reply;
        // getline allocates the line and enlarges it as needed, so one free() after the loop is
        // enough. A FAULT line fails the test but doesn't end the wait for the reply.
        while (getline(&line, &room, replies) > 0) {
            if (std::string_view(line).starts_with("FAULT: ")) ADD_FAILURE() << line << order.dump();
            if (line[0] != '>') continue;
            reply = json::parse(line + 1);
            break;
        }
        free(line);
        // The reply is still null only when the output ended before a line with '>' came.
        if (reply.is_null()) throw std::runtime_error("the phone has stopped at " + order.dump());
        // This failure isn't fatal: the reply is still returned, and callers that read a value
        // from it get their default, such as "" or false.
        if (reply.contains("error"))
            ADD_FAILURE() << reply["error"].get<std::string>() << " (" << order.dump() << ")";
        return reply;
    }
};

Phone::Phone(World& world, PhoneOptions options) : parts_(std::make_unique<Parts>()) {
    parts_->folder = options.folder.empty() ? fresh_folder(world.folder()) : options.folder;
    parts_->start(world.address(), options);
}
// Asks while the process still runs, before the Parts are destroyed. A phone that was moved from
// has no Parts, and a test that has already failed needs no further complaint. Exceptions must be
// caught, because one that left a destructor would end the whole test program.
Phone::~Phone() {
    if (!parts_ || testing::Test::HasFailure()) return;
    try {
        const json unmet = parts_->ask({{"do", "unmet"}});
        for (const std::string text : unmet["texts"])
            ADD_FAILURE() << "nothing was lost: no request has had \"" << text << "\"";
    } catch (const std::exception&) {  // the test has ended the phone
    }
}
Phone::Phone(Phone&&) noexcept = default;
// Assigning ends the phone held until now through ~Parts, without the question about unmet texts
// in ~Phone. The phone on the right has been started before that.
Phone& Phone::operator=(Phone&&) noexcept = default;

void Phone::touch(const std::string& what) { parts_->ask({{"do", "touch"}, {"what", what}}); }
void Phone::touch_twice(const std::string& what) { parts_->ask({{"do", "double tap"}, {"what", what}}); }
void Phone::press(const std::string& what) { parts_->ask({{"do", "press"}, {"what", what}}); }
void Phone::release() { parts_->ask({{"do", "release"}}); }
void Phone::drag(double x, double y, double to_x, double to_y) {
    parts_->ask({{"do", "drag"}, {"x", x}, {"y", y}, {"to_x", to_x}, {"to_y", to_y}});
}
void Phone::scroll_to(const std::string& what) { parts_->ask({{"do", "scroll"}, {"what", what}}); }
void Phone::type(const std::string& field, const std::string& text) {
    parts_->ask({{"do", "type"}, {"what", field}, {"text", text}});
}
void Phone::key(const std::string& name) { parts_->ask({{"do", "key"}, {"name", name}}); }
// The text is asked for only once the news shows. `this->` is needed because the parameter hides
// the method of the same name.
void Phone::read_news(const std::string& text) {
    wait_until([&] { return shows("img__news") && this->text("label__news") == text; }, text);
    touch("img__close_news");
}
void Phone::go_to_background(bool away) { parts_->ask({{"do", "background"}, {"away", away}}); }
void Phone::stand_at(double latitude, double longitude, double heading) {
    hear_position({.latitude = latitude, .longitude = longitude, .heading = heading, .times = 2});
}
void Phone::hear_position(const Position& told) {
    parts_->ask({{"do", "position"},
                 {"lat", told.latitude},
                 {"lon", told.longitude},
                 {"heading", told.heading},
                 {"accuracy", told.accuracy},
                 {"age", told.age},
                 {"times", told.times}});
}
void Phone::lose_position(const std::string& error) {
    parts_->ask({{"do", "position"}, {"error", error}, {"times", 1}});
}
void Phone::silence_receiver(bool answers) {
    parts_->ask({{"do", "silence receiver"}, {"answers", answers}});
}
void Phone::fill_up(bool full) { parts_->ask({{"do", "fill up"}, {"full", full}}); }
void Phone::end_at_change(int number) { parts_->ask({{"do", "end at change"}, {"number", number}}); }
void Phone::cut_network(bool cut) { parts_->ask({{"do", "network"}, {"cut", cut}}); }
void Phone::hold_answers(const std::string& to) { parts_->ask({{"do", "hold answers"}, {"what", to}}); }
void Phone::let_answers(const std::string& to, bool newest_first) {
    parts_->ask({{"do", "let answers"}, {"what", to}, {"newest_first", newest_first}});
}
// Differs from lose_answers() only in "arrives": here the server never learns of the request,
// there it has carried it out and only the phone doesn't know.
void Phone::lose_requests(const std::string& with, int times) {
    parts_->ask({{"do", "lose"}, {"what", with}, {"times", times}, {"arrives", false}});
}
void Phone::lose_answers(const std::string& to, int times) {
    parts_->ask({{"do", "lose"}, {"what", to}, {"times", times}, {"arrives", true}});
}
void Phone::give_up_after(double seconds) { parts_->ask({{"do", "give up after"}, {"seconds", seconds}}); }
void Phone::set_clock_ahead(double hours) { parts_->ask({{"do", "set clock"}, {"hours", hours}}); }
void Phone::pass(double seconds) { parts_->ask({{"do", "pass"}, {"ms", seconds * 1000}}); }

void Phone::wait_until(const std::function<bool()>& is_so, const std::string& what) {
    for (double passed = 0; passed < 60; passed += 0.2) {
        if (is_so()) return;
        // A failed ASSERT leaves only the function it stands in, here perhaps is_so, so the wait
        // has to look for it and give up by itself.
        if (testing::Test::HasFatalFailure()) return;
        pass(0.2);
    }
    std::string readable;
    for (const auto& text : texts()) readable += "\n  " + text;
    ADD_FAILURE() << "waited in vain for " << what << "; " << screen() << " shows:" << readable;
}
void Phone::wait_for_screen(const std::string& code) {
    wait_until([&] { return screen() == code; }, "screen " + code);
}
void Phone::wait_for(const std::string& text) {
    wait_until([&] { return sees(text); }, "\"" + text + "\"");
}

std::string Phone::screen() { return parts_->ask({{"do", "screen"}}).value("text", ""); }
std::vector<std::string> Phone::texts() {
    return parts_->ask({{"do", "texts"}}).value("texts", std::vector<std::string>());
}
// Finds a part of a single text: "Horno" is seen in "Horno Azul", but words that are spread over
// two texts are not found together.
bool Phone::sees(const std::string& text) {
    for (const auto& shown : texts())
        if (shown.find(text) != std::string::npos) return true;
    return false;
}
bool Phone::shows(const std::string& object) {
    return parts_->ask({{"do", "object"}, {"what", object}}).value("shown", false);
}
bool Phone::can_use(const std::string& object) {
    const json reply = parts_->ask({{"do", "object"}, {"what", object}});
    return reply.value("shown", false) && reply.value("enabled", false);
}
std::string Phone::text(const std::string& object) {
    return parts_->ask({{"do", "object"}, {"what", object}}).value("text", "");
}

std::vector<std::string> Phone::complaints() {
    return parts_->ask({{"do", "complaints"}}).value("texts", std::vector<std::string>());
}

void Phone::picture(const std::string& name) {
    // Comes before the folder is looked at, so that runs without pictures also have the texts on
    // this screen checked.
    texts();  // whoever looks reads
    const char* folder = getenv("PHONE_PICTURES");
    if (!folder || !*folder) return;
    fs::create_directories(folder);
    parts_->ask({{"do", "picture"}, {"file", std::string(folder) + "/" + name + ".png"}});
}

// What is kept on the device need not be UTF-8: its fields are joined by the byte 250.
using Bytes = std::vector<unsigned char>;

// The bytes travel as an array of numbers, because the JSON library refuses to write strings that
// aren't UTF-8. "A" and "B" joined by the byte 250 arrive as [65,250,66].
std::string Phone::kept(const std::string& key) {
    const auto bytes = parts_->ask({{"do", "kept"}, {"key", key}}).value("bytes", Bytes());
    return {bytes.begin(), bytes.end()};
}
void Phone::keep(const std::string& key, const std::string& text) {
    parts_->ask({{"do", "keep"}, {"key", key}, {"bytes", Bytes(text.begin(), text.end())}});
}
std::string Phone::folder() const { return parts_->folder; }
std::vector<std::string> Phone::opened() {
    return parts_->ask({{"do", "opened"}}).value("texts", std::vector<std::string>());
}

void Phone::open_screen(const std::string& code) { parts_->ask({{"do", "open"}, {"what", code}}); }

// Doesn't wait for the outcome, so that a test can also look at a login that is refused.
void Phone::send_login(const std::string& email, const std::string& password) {
    wait_for_screen(screens::welcome);
    touch("button_goto_login");
    type("textfield_email_address", email);
    type("textfield_password", password);
    touch("button_login");
}
// Any screen other than the sign-in form counts as success, since a user with a trip in hand lands
// elsewhere than at home; from there home is opened directly.
void Phone::sign_in(const std::string& email, const std::string& password) {
    send_login(email, password);
    wait_until([&] { return screen() != screens::sign_in; }, "the first screen");
    if (screen() != screens::home) open_screen(screens::home);
    wait_for_screen(screens::home);
}

// Binary mode keeps the content byte for byte. The stream is a temporary, so the file is written
// and closed when this returns. Folders within the name must exist already, since ofstream creates
// none.
void phone_file(const std::string& folder, const std::string& name, const std::string& content) {
    std::ofstream(folder + "/" + name, std::ios::binary) << content;
}

}  // namespace tests
