#include "server/listener.h"

#include <arpa/inet.h>
#include <microhttpd.h>
#include <csignal>

#include <algorithm>
#include <cstdint>
#include <future>
#include <stdexcept>

namespace server {

namespace {

constexpr unsigned thread_count = 8;
// Request line and headers. Each connection clears this much memory anew: more would slow down every phone.
constexpr size_t longest_head = 32 << 10;
constexpr size_t largest_file = 16 << 20, largest_form = 64 << 10;
constexpr size_t longest_path = 400;  // a regular expression on a longer one could exhaust the stack
constexpr unsigned idle_seconds = 60;

// Requests under any other host name get no answer. A foreign page, open in a browser here, could give this
// machine such a name, and then read and change all that the server has.
bool is_name_of_this_machine(std::string host) {
    host.resize(std::min(host.size(), host.find(':')));
    return host == "127.0.0.1" || host == "localhost" || host.ends_with(".localhost");
}

}  // namespace

// The present request of a connection, as far as it has arrived.
struct Listener::Exchange {
    Request request;
    bool has_begun = false;
    int refusal = 0;  // its status
    std::future<Response> slow_answer;

    void begin(const char* method) {
        has_begun = true;
        request.method = method;
        if (!is_name_of_this_machine(request.get_header_value("Host"))) refusal = 403;
    }

    // A refused request is still read to its end: only then does the sender see the refusal.
    void take(const char* bytes, size_t count) {
        const size_t largest = request.method == "PUT" ? largest_file : largest_form;
        if (!refusal && request.body.size() + count > largest) refusal = 413;
        if (refusal)
            request.body.clear();
        else
            request.body.append(bytes, count);
    }

    bool send(Response answer) const {
        MHD_Response* response =
            MHD_create_response_from_buffer(answer.body.size(), answer.body.data(), MHD_RESPMEM_MUST_COPY);
        for (const auto& [name, value] : answer.headers)
            MHD_add_response_header(response, name, value.c_str());
        const auto status = static_cast<unsigned>(answer.status);
        const bool sent = MHD_queue_response(request.connection, status, response) == MHD_YES;
        MHD_destroy_response(response);
        return sent;
    }
};

struct Listener::Callbacks {
    static void on_connection(void*, MHD_Connection*, void** context, MHD_ConnectionNotificationCode code) {
        if (code == MHD_CONNECTION_NOTIFY_STARTED)
            *context = new Exchange;
        else
            delete static_cast<Exchange*>(*context);
    }

    static void* on_target(void*, const char* target, MHD_Connection* connection) {
        auto* exchange = static_cast<Exchange*>(
            MHD_get_connection_info(connection, MHD_CONNECTION_INFO_SOCKET_CONTEXT)->socket_context);
        *exchange = {.request = {.target = target, .connection = connection}};
        return exchange;
    }

    // Comes for the head, then for every part of the body, and at its end.
    static MHD_Result on_request(void* listener, MHD_Connection*, const char*, const char* method,
                                 const char*, const char* bytes, size_t* count, void** context) {
        auto& exchange = *static_cast<Exchange*>(*context);
        if (!exchange.has_begun) {
            exchange.begin(method);
            return MHD_YES;
        }
        if (*count == 0) return static_cast<Listener*>(listener)->finish(exchange) ? MHD_YES : MHD_NO;
        exchange.take(bytes, *count);
        *count = 0;
        return MHD_YES;
    }
};

std::string Request::get_header_value(const char* name) const {
    const char* value = MHD_lookup_connection_value(connection, MHD_HEADER_KIND, name);
    return value ? value : "";
}

int Listener::open(int port) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    address.sin_port = htons(static_cast<uint16_t>(port));
    const MHD_OptionItem options[] = {
        {MHD_OPTION_SOCK_ADDR, 0, &address},
        {MHD_OPTION_THREAD_POOL_SIZE, thread_count, nullptr},
        {MHD_OPTION_CONNECTION_MEMORY_LIMIT, longest_head, nullptr},
        {MHD_OPTION_CONNECTION_TIMEOUT, idle_seconds, nullptr},
        {MHD_OPTION_URI_LOG_CALLBACK, reinterpret_cast<intptr_t>(Callbacks::on_target), nullptr},
        {MHD_OPTION_NOTIFY_CONNECTION, reinterpret_cast<intptr_t>(Callbacks::on_connection), nullptr},
        {MHD_OPTION_END, 0, nullptr}};
    is_closing_ = false;
    // A client that hangs up in the middle of an answer must not end the server.
    std::signal(SIGPIPE, SIG_IGN);
    daemon_ = MHD_start_daemon(MHD_USE_EPOLL_INTERNAL_THREAD | MHD_ALLOW_SUSPEND_RESUME, 0, nullptr, nullptr,
                               Callbacks::on_request, this, MHD_OPTION_ARRAY, options, MHD_OPTION_END);
    if (!daemon_) throw std::runtime_error("Port " + std::to_string(port) + " is in use.");
    return MHD_get_daemon_info(daemon_, MHD_DAEMON_INFO_BIND_PORT)->port;
}

void Listener::close() {
    if (!daemon_) return;
    is_closing_ = true;
    for (int running; (running = slow_answers_) > 0;) slow_answers_.wait(running);
    MHD_stop_daemon(daemon_);
    daemon_ = nullptr;
}

// Answers a request that has arrived whole. False ends its connection.
bool Listener::finish(Exchange& exchange) {
    if (exchange.slow_answer.valid()) return exchange.send(exchange.slow_answer.get());
    Response refusal;
    answer_error(refusal, exchange.refusal ? exchange.refusal : 404);
    if (exchange.refusal) return exchange.send(refusal);

    Request& request = exchange.request;
    if (before_answering_) before_answering_(request);
    const std::string path = decoded(request.target.substr(0, request.target.find('?')));
    if (path.size() > longest_path) return exchange.send(refusal);
    std::smatch matches;
    // A HEAD request gets the head of the whole answer.
    const std::string method = request.method == "HEAD" ? "GET" : request.method;
    const auto route = std::find_if(routes_.begin(), routes_.end(), [&](const Route& each) {
        return each.method == method && std::regex_match(path, matches, each.path);
    });
    if (route == routes_.end()) return exchange.send(refusal);
    request.matches.assign(matches.begin(), matches.end());
    return route->is_slow ? answer_slowly(exchange, *route) : exchange.send(answer(request, *route));
}

Response Listener::answer(const Request& request, const Route& route) const {
    Response response;
    try {
        route.handler(request, response);
    } catch (...) {  // an error's reason may hold data: the caller only learns that there was one
        response = {};
        answer_error(response, 500);
    }
    if (before_sending_) before_sending_(request, response);
    return response;
}

// The connection rests meanwhile; then finish() comes again.
bool Listener::answer_slowly(Exchange& exchange, const Route& route) {
    slow_answers_++;
    if (is_closing_) {
        slow_answers_--;
        return false;
    }
    MHD_suspend_connection(exchange.request.connection);
    exchange.slow_answer = std::async(std::launch::async, [this, &exchange, &route] {
        Response response = answer(exchange.request, route);
        MHD_resume_connection(exchange.request.connection);
        slow_answers_--;
        slow_answers_.notify_all();
        return response;
    });
    return true;
}

}  // namespace server
