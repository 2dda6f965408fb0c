/*
 * Accepts connections on one loopback port, reads one HTTP request from each and answers it with
 * what the server on a second loopback port says, whole or spoiled as a test has ordered. One
 * thread accepts the phones and starts an asynchronous serve() for each; this asks meddles()
 * whether an order takes the request, and answer() sends the outcome. Orders, noted requests and
 * open connections are shared with the test's own thread under one mutex. The end depends on its
 * order: first the accepting thread stops, then the connections are shut down, and only then are
 * the running answers waited for.
 */
#include "tests/phone_network.h"

#include <arpa/inet.h>
#include <strings.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstdint>
#include <map>
#include <stdexcept>
#include <utility>

#include "app/values/encoding.h"
#include "build_paths.h"
#include "server/statements.h"
#include "tools/statement_file.h"

namespace tests {
namespace {

constexpr std::string_view end_of_head = "\r\n\r\n";

sockaddr_in local_address(int port) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    address.sin_port = htons(uint16_t(port));
    return address;
}

// False both at the end of the connection and on an error; the callers treat them alike.
bool receive(int from, std::string& text) {
    char bytes[16384];
    const ssize_t count = recv(from, bytes, sizeof bytes, 0);
    if (count > 0) text.append(bytes, size_t(count));
    return count > 0;
}

// send() may take only a part, so the rest goes round again. MSG_NOSIGNAL turns a phone that has
// hung up into false; without it SIGPIPE could end the test.
bool send_all(int to, std::string_view text) {
    while (!text.empty()) {
        const ssize_t count = send(to, text.data(), text.size(), MSG_NOSIGNAL);
        if (count <= 0) return false;
        text.remove_prefix(size_t(count));
    }
    return true;
}

// Where the line of a head begins that has this name; npos without one.
size_t header(const std::string& message, const std::string& name) {
    // The line break ties the name to the start of a line, and the position returned is that of
    // this break. In "GET / HTTP/1.1\r\nHost: a" the header "host" is at 14.
    const std::string line = "\r\n" + name + ":";
    const size_t end = message.find(end_of_head);
    for (size_t at = 0; at < end; at = message.find("\r\n", at + 1))
        if (strncasecmp(message.c_str() + at, line.c_str(), line.size()) == 0) return at;
    return std::string::npos;
}

void remove_header(std::string& message, const std::string& name) {
    const size_t at = header(message, name);
    // Erases from the break before the header up to the one after it, which stays. So the last
    // header can go too without damage to the end of the head.
    if (at != std::string::npos) message.erase(at, message.find("\r\n", at + 1) - at);
}

size_t length_of_body(const std::string& message) {
    const size_t at = header(message, "Content-Length");
    return at == std::string::npos ? 0 : std::stoul(message.substr(message.find(':', at) + 1));
}

// "" when the phone has hung up before its end.
std::string receive_request(int phone) {
    std::string text;
    size_t head = std::string::npos;
    while ((head = text.find(end_of_head)) == std::string::npos)
        if (!receive(phone, text)) return "";
    // With the end of the head at 120 and a Content-Length of 30 the request is whole at 120 + 4 +
    // 30 = 154 bytes. Without that header it ends with its head.
    const size_t size = head + end_of_head.size() + length_of_body(text);
    while (text.size() < size)
        if (!receive(phone, text)) return "";
    return text;
}

std::string path_of(const std::string& request) {
    const size_t begin = request.find('/');
    return request.substr(begin, request.find_first_of("? ", begin) - begin);
}

// As it stands in the address, "" without one.
std::string parameter(const std::string& request, const std::string& name) {
    // The "&" keeps a name from matching the tail of a longer one, so the parameter has to follow
    // another. Only the first line is searched: "GET /Script?A=1&DB64=YWJj HTTP/1.1" gives "YWJj"
    // for DB64.
    const std::string mark = "&" + name + "=", line = request.substr(0, request.find("\r\n"));
    const size_t at = line.find(mark), begin = at + mark.size();
    return at == std::string::npos ? "" : line.substr(begin, line.find_first_of("& ", begin) - begin);
}

std::string statement_of(const std::string& request) { return app::_Dec_base64(parameter(request, "DB64")); }

// By their text without values.
std::map<std::string, std::string> names_of_statements() {
    // If two blocks have the same frame, the one read last gives the name, and /screens is read
    // after /app.
    std::map<std::string, std::string> names;
    for (const char* room : {SOURCE_FOLDER "/app", SOURCE_FOLDER "/screens"})
        for (const std::string& file : find_statement_files(room))
            for (const StatementBlock& block : read_statement_file(file))
                names[server::take_apart(block.text)->frame] = block.name;
    return names;
}

std::string name_of(const std::string& request) {
    // Read once, at the first request; answers that run at the same time wait for it.
    static const std::map<std::string, std::string> names = names_of_statements();
    const auto statement = server::take_apart(statement_of(request));
    const auto found = names.find(statement ? statement->frame : "");
    return found == names.end() ? path_of(request) : "-- " + found->second + ":";
}

std::string page(const std::string& body) {
    return "HTTP/1.1 200 OK\r\nContent-Type: text/html\r\nConnection: close\r\nContent-Length: " +
           std::to_string(body.size()) + "\r\n\r\n" + body;
}
const std::string hotel =
    "<!DOCTYPE html><html><head><title>Welcome</title></head><body><h1>Welcome to our hotel</h1>"
    "<form method=\"post\" action=\"/login\"><input name=\"room\"><input type=\"submit\" value=\"OK\">"
    "</form></body></html>";
// The 504 stands in the text alone: page() sends this with status 200, so the status doesn't give
// it away.
const std::string proxy =
    "<html><head><title>error: 504</title></head><body><h1>Gateway error: the site can't be reached</h1>"
    "</body></html>";

// Each kind of endpoint has its form for it.
std::string refusal_of(const std::string& request) {
    const std::string path = path_of(request), reason = "Transaction was deadlocked",
                      variable = path == "/Script" ? parameter(request, "Q_R_VAR") : "~~#v#~~";
    // An empty record with the error flag and its message, set on the variable that a script
    // request names itself.
    const std::string record = variable + "_DB_REC={FIELDCOUNT = 0, RECORDCOUNT = 0, FIELDS={}};" + variable +
                               "_DB_WARNINGERROR=true;" + variable + "_DB_WARNINGERRORMESSAGE=\"" + reason +
                               "\";";
    if (path == "/Script") return record;
    return path == "/test_data.asp" ? app::_Enc_base64(record) : "error: " + reason;
}

std::string half(const std::string& answer) {
    const size_t body = answer.find(end_of_head) + end_of_head.size();
    // The head stays whole and still announces the full length. Of a body of 101 bytes, 50 are
    // kept.
    return answer.substr(0, body + (answer.size() - body) / 2);
}

void trickle(int phone, const std::string& answer) {
    constexpr size_t drops = 40;
    // The 1 keeps the step above zero for short answers. 1000 bytes go in steps of 26, which makes
    // 39 sends and about 200 ms.
    const size_t size = answer.size() / drops + 1;
    for (size_t at = 0; at < answer.size(); at += size) {
        if (!send_all(phone, std::string_view(answer).substr(at, size))) return;
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
}

}  // namespace

Network::Network(int port, int server_port)
    : listener_(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)), server_(local_address(server_port)) {
    const int yes = 1;
    // Lets a new network take the port while old connections to it still linger in the system.
    setsockopt(listener_, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
    const sockaddr_in address = local_address(port);
    if (bind(listener_, reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0 ||
        listen(listener_, SOMAXCONN) != 0)
        throw std::runtime_error("no port for the test's network");
    thread_ = std::thread([this] { accept_phones(); });
}

Network::~Network() {
    // Wakes the thread out of accept4(), whose failure ends its loop. The descriptor is closed
    // after the join, so its number can't be given to something else while the thread still uses
    // it.
    shutdown(listener_, SHUT_RDWR);
    thread_.join();
    close(listener_);
    {
        // Released before the wait below, as each serve() needs the mutex to finish. The shutdown
        // ends those that wait for their phone to speak.
        const std::lock_guard lock(mutex_);
        for (const int phone : phones_) shutdown(phone, SHUT_RDWR);
    }
    answers_.clear();  // waits for their ends
}

void Network::meddle(Stranger stranger, const std::string& text, int times) {
    const std::lock_guard lock(mutex_);
    if (times > 0) meddlings_.push_back({stranger, text, times});
}

void Network::leave_alone() {
    const std::lock_guard lock(mutex_);
    meddlings_.clear();
}

std::vector<std::string> Network::unmet() {
    const std::lock_guard lock(mutex_);
    std::vector<std::string> texts;
    // Orders that are used up stay in the list with times at 0, so that they can still be told
    // from those never met.
    for (const Meddling& each : meddlings_)
        if (!each.has_met_any) texts.push_back(each.text);
    return texts;
}

std::vector<std::string> Network::requests() {
    const std::lock_guard lock(mutex_);
    return std::exchange(requests_, {});
}

bool Network::meddles(const std::string& request, Stranger& stranger) {
    const std::string name = name_of(request),
                      text = name + request.substr(0, request.find(end_of_head)) + statement_of(request);
    const std::lock_guard lock(mutex_);
    if (std::find(requests_.begin(), requests_.end(), name) == requests_.end()) requests_.push_back(name);
    for (Meddling& each : meddlings_) {
        // The oldest order with times left wins, and one request uses up one order only. Two
        // orders for the same text, once each, take the first and the second request in turn.
        if (each.times == 0 || text.find(each.text) == std::string::npos) continue;
        --each.times;
        each.has_met_any = true;
        stranger = each.stranger;
        return true;
    }
    return false;
}

void Network::accept_phones() {
    for (;;) {
        const int phone = accept4(listener_, nullptr, nullptr, SOCK_CLOEXEC);
        if (phone < 0) return;
        // Drops finished answers, or the list would grow with each request. No lock is needed:
        // only this thread touches the list until the destructor has joined it.
        answers_.remove_if([](const std::future<void>& answer) {
            return answer.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
        });
        const std::lock_guard lock(mutex_);
        // Noted before serve() starts, which erases it again; the other way round a quick answer
        // could leave a closed descriptor in the set.
        phones_.insert(phone);
        answers_.push_back(std::async(std::launch::async, [this, phone] { serve(phone); }));
    }
}

// One request for each connection.
void Network::serve(int phone) {
    if (const std::string request = receive_request(phone); !request.empty()) answer(phone, request);
    // Erased and closed under one lock, so the destructor can't shut down a number that already
    // belongs to another file.
    const std::lock_guard lock(mutex_);
    phones_.erase(phone);
    close(phone);
}

void Network::answer(int phone, const std::string& request) {
    Stranger stranger;
    // Only a true result sets the stranger. Whether the phone still listens doesn't matter, so the
    // results of sending are dropped.
    if (!meddles(request, stranger)) return (void)send_all(phone, ask_server(request));
    switch (stranger) {
        case Stranger::sign_in_page:
            return (void)send_all(phone, page(hotel));
        case Stranger::error_page:
            return (void)send_all(phone, page(proxy));
        case Stranger::half_answer:
            return (void)send_all(phone, half(ask_server(request)));
        case Stranger::cut_answer: {
            std::string answer = half(ask_server(request));
            // Without a length the body ends where the connection does, so the head no longer
            // shows that half is missing.
            remove_header(answer, "Content-Length");
            return (void)send_all(phone, answer);
        }
        case Stranger::trickle:
            return trickle(phone, ask_server(request));
        case Stranger::silence: {
            // Holds the connection open without a word until the phone hangs up or the destructor
            // shuts it down. The server never hears of the request.
            std::string ignored;
            while (receive(phone, ignored)) {
            }
            return;
        }
        case Stranger::repeat:
            // The server carries the request out twice, and the phone gets the second answer.
            ask_server(request);
            return (void)send_all(phone, ask_server(request));
        case Stranger::refusal:
            return (void)send_all(phone, page(refusal_of(request)));
    }
}

// "" when it doesn't run.
std::string Network::ask_server(const std::string& request) const {
    std::string asked = request, answer;
    // The answer is read until the server closes. A connection kept alive would leave that loop
    // waiting, so the phone's own wish is replaced.
    remove_header(asked, "Connection");
    asked.insert(asked.find(end_of_head), "\r\nConnection: close");
    const int server = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    if (connect(server, reinterpret_cast<const sockaddr*>(&server_), sizeof server_) == 0 &&
        send_all(server, asked))
        while (receive(server, answer)) {
        }
    close(server);
    return answer;
}

}  // namespace tests
