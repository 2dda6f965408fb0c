#include "server/listener.h"

#include <arpa/inet.h>
#include <netinet/tcp.h>
#include <sys/epoll.h>
#include <sys/eventfd.h>

#include <atomic>
#include <chrono>
#include <cstdlib>
#include <cstring>
#include <limits>
#include <stdexcept>
#include <string_view>

#include "server/web.h"

namespace server {

namespace {

constexpr int worker_count = 12;
constexpr size_t longest_head = 1 << 20;  // request line and headers
constexpr size_t largest_body = 64 << 20;
constexpr int idle_seconds = 60;
constexpr int stalled_seconds = 10;  // for the rest of a body that is read while it arrives

long seconds() {
    using namespace std::chrono;
    return duration_cast<std::chrono::seconds>(steady_clock::now().time_since_epoch()).count();
}

// The size of the body that a head announces. 0 when the library has to answer first: to refuse a body that
// is too large, or to invite a sender that asks whether to go on.
size_t body_to_wait_for(std::string_view head) {
    size_t size = 0;
    for (size_t start = head.find("\r\n") + 2; start < head.size(); start = head.find("\r\n", start) + 2) {
        const std::string_view line = head.substr(start, head.find("\r\n", start) - start);
        const std::string_view name = line.substr(0, line.find(':'));
        if (same_without_case(name, "Expect")) return 0;
        if (same_without_case(name, "Content-Length") && name.size() < line.size())
            size = std::strtoull(std::string(line.substr(name.size() + 1)).c_str(), nullptr, 10);
    }
    return size <= largest_body ? size : 0;
}

}  // namespace

// One phone's connection: what has arrived and not been read yet, and the answer that is being gathered, so
// that it leaves in one piece.
class Listener::Connection : public httplib::Stream {
  public:
    explicit Connection(int socket) : socket_(socket) {}
    ~Connection() override { ::close(socket_); }

    // Takes what has arrived, without waiting.
    void take() {
        char bytes[16384];
        for (;;) {
            const ssize_t size = ::recv(socket_, bytes, sizeof bytes, MSG_DONTWAIT);
            if (size <= 0) {
                is_open_ = size < 0 && (errno == EAGAIN || errno == EINTR);
                return;
            }
            arrived_.append(bytes, static_cast<size_t>(size));
            if (static_cast<size_t>(size) < sizeof bytes || arrived_.size() > longest_head + body_) return;
        }
    }
    // Whether the other side may send more.
    bool is_open() const { return is_open_; }
    // Whether a request has arrived with all of its body: until then it keeps no worker busy.
    bool has_request() {
        if (head_ == 0) {
            const size_t from = searched_ > 3 ? searched_ - 3 : 0;
            searched_ = arrived_.size();
            const size_t end = arrived_.find("\r\n\r\n", from);
            if (end == std::string::npos) return false;
            head_ = end + 4;
            body_ = body_to_wait_for(std::string_view(arrived_).substr(0, head_));
        }
        return arrived_.size() >= head_ + body_;
    }
    bool too_long() const { return head_ == 0 && arrived_.size() > longest_head; }

    // Takes the query out of the request line, so that the library's limit on addresses does not apply to it.
    std::string take_target() {
        searched_ = head_ = body_ = 0;
        const size_t end = arrived_.find("\r\n");
        const size_t start = arrived_.find(' ') + 1;
        const size_t stop = arrived_.find(' ', start);
        if (start == 0 || start >= end || stop >= end) return "";
        std::string target = arrived_.substr(start, stop - start);
        const size_t query = target.find('?');
        if (query != std::string::npos) arrived_.erase(start + query, target.size() - query);
        return target;
    }

    bool is_readable() const override { return true; }
    bool is_writable() const override { return true; }
    ssize_t read(char* to, size_t size) override {
        if (arrived_.empty()) {
            send();  // the other side may wait for an invitation to go on
            return ::recv(socket_, to, size, 0);
        }
        size = std::min(size, arrived_.size() - read_);
        std::memcpy(to, arrived_.data() + read_, size);
        read_ += size;
        if (read_ == arrived_.size()) {
            arrived_.clear();
            read_ = 0;
        }
        return static_cast<ssize_t>(size);
    }
    ssize_t write(const char* from, size_t size) override {
        answer_.append(from, size);
        return static_cast<ssize_t>(size);
    }
    // Sends of the gathered answer what the other side takes at once, and drops the read part of what has
    // arrived. False when the other side has gone.
    bool send() {
        arrived_.erase(0, read_);
        read_ = 0;
        while (!answer_.empty()) {
            const ssize_t size = ::send(socket_, answer_.data(), answer_.size(), MSG_NOSIGNAL | MSG_DONTWAIT);
            if (size < 0) return errno == EAGAIN || errno == EINTR;
            answer_.erase(0, static_cast<size_t>(size));
        }
        return true;
    }
    // Whether a part of the answer still waits for the other side to take it.
    bool is_sending() const { return !answer_.empty(); }
    // The connection is over once the answer has been sent.
    void end() { has_ended_ = true; }
    bool has_ended() const { return has_ended_; }
    void get_remote_ip_and_port(std::string& ip, int& port) const override {
        ip = "127.0.0.1";
        port = 0;
    }
    void get_local_ip_and_port(std::string& ip, int& port) const override {
        get_remote_ip_and_port(ip, port);
    }
    socket_t socket() const override { return socket_; }

    // Also hands the connection on: what a worker has written before this, the next one sees after it.
    void use() { last_used_.exchange(seconds()); }
    // Until it is handed on, it isn't idle, however long its answer takes.
    void hold() { last_used_.exchange(std::numeric_limits<long>::max()); }
    bool is_idle() const { return seconds() - last_used_ > idle_seconds; }

  private:
    int socket_;
    std::atomic<long> last_used_ = seconds();
    bool is_open_ = true, has_ended_ = false;
    std::string arrived_, answer_;
    size_t read_ = 0, searched_ = 0;
    size_t head_ = 0, body_ = 0;  // sizes of the request that is arriving; 0 until its head is there
};

Listener::Listener() {
    set_keep_alive_timeout(idle_seconds);
    set_keep_alive_max_count(1000000);
    set_payload_max_length(largest_body);
}

Listener::~Listener() { close(); }

int Listener::open(int port) {
    const int socket = ::socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    const int yes = 1;
    ::setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    address.sin_port = htons(static_cast<uint16_t>(port));
    socklen_t size = sizeof address;
    if (::bind(socket, reinterpret_cast<sockaddr*>(&address), size) != 0 || ::listen(socket, 1024) != 0) {
        ::close(socket);
        throw std::runtime_error("Port " + std::to_string(port) + " is in use.");
    }
    ::getsockname(socket, reinterpret_cast<sockaddr*>(&address), &size);
    svr_sock_ = socket;

    events_ = ::epoll_create1(EPOLL_CLOEXEC);
    wake_ = ::eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
    epoll_event event{EPOLLIN, {.ptr = &wake_}};
    ::epoll_ctl(events_, EPOLL_CTL_ADD, wake_, &event);
    event = {EPOLLIN | EPOLLEXCLUSIVE, {.ptr = this}};
    ::epoll_ctl(events_, EPOLL_CTL_ADD, socket, &event);
    for (int i = 0; i < worker_count; i++) workers_.emplace_back([this] { work(); });
    return ntohs(address.sin_port);
}

void Listener::close() {
    if (workers_.empty()) return;
    ::eventfd_write(wake_, 1);  // stays readable: every worker sees it
    for (std::thread& worker : workers_) worker.join();
    workers_.clear();
    for (Connection* connection : connections_) delete connection;
    connections_.clear();
    for (const int descriptor : {events_, wake_, static_cast<int>(svr_sock_.exchange(INVALID_SOCKET))})
        ::close(descriptor);
}

void Listener::work() {
    for (;;) {
        epoll_event event{};
        const int count = ::epoll_wait(events_, &event, 1, stalled_seconds * 1000);
        if (count < 0 && errno != EINTR) return;
        if (count == 0) end_idle();
        if (count <= 0) continue;
        if (event.data.ptr == &wake_) return;
        if (event.data.ptr == this) {
            accept_all();
            continue;
        }
        auto& connection = *static_cast<Connection*>(event.data.ptr);
        if (serve(connection))
            await(connection, EPOLL_CTL_MOD);
        else
            forget(connection);
    }
}

void Listener::accept_all() {
    for (;;) {
        const int socket = ::accept4(svr_sock_, nullptr, nullptr, SOCK_CLOEXEC);
        if (socket < 0) return;
        const int yes = 1;
        const timeval limit{stalled_seconds, 0};
        ::setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &yes, sizeof yes);
        ::setsockopt(socket, SOL_SOCKET, SO_RCVTIMEO, &limit, sizeof limit);
        auto* connection = new Connection(socket);
        {
            const std::lock_guard lock(mutex_);
            connections_.insert(connection);
        }
        await(*connection, EPOLL_CTL_ADD);
    }
}

// One worker at a time gets a connection's event.
void Listener::await(Connection& connection, int operation) {
    const unsigned awaited = connection.is_sending() ? EPOLLOUT : EPOLLIN | EPOLLRDHUP;
    epoll_event event{awaited | EPOLLONESHOT, {.ptr = &connection}};
    const int socket = connection.socket();
    connection.use();
    ::epoll_ctl(events_, operation, socket, &event);
}

void Listener::forget(Connection& connection) {
    {
        const std::lock_guard lock(mutex_);
        connections_.erase(&connection);
    }
    delete &connection;
}

// Answers the requests that have arrived whole, one after the other. False when the connection is over.
bool Listener::serve(Connection& connection) {
    connection.hold();
    if (!connection.is_sending()) connection.take();
    for (;;) {
        if (!connection.send()) return false;
        if (connection.is_sending()) return true;
        if (connection.has_ended()) return false;
        if (connection.has_request()) {
            answer(connection);
        } else if (connection.too_long()) {
            const std::string refusal =
                "HTTP/1.1 431 Request Header Fields Too Large\r\nContent-Length: 3\r\nConnection: "
                "close\r\n\r\nERR";
            connection.write(refusal.data(), refusal.size());
            connection.end();
        } else {
            return connection.is_open();
        }
    }
}

void Listener::answer(Connection& connection) {
    const std::string target = connection.take_target();
    bool closed = false;
    const bool answered = process_request(connection, false, closed, [&target](httplib::Request& request) {
        if (!target.empty()) request.target = target;
        // On one machine, to compress an answer takes longer than to send it.
        request.headers.erase("Accept-Encoding");
    });
    if (!answered || closed) connection.end();
}

// Wakes the connections that have been silent for long, half requests too; their worker then ends them.
void Listener::end_idle() {
    const std::lock_guard lock(mutex_);
    for (Connection* connection : connections_)
        if (connection->is_idle()) ::shutdown(connection->socket(), SHUT_RDWR);
}

}  // namespace server
