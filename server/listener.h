#pragma once
#include <atomic>
#include <functional>
#include <regex>
#include <string>
#include <vector>

#include "server/web.h"

struct MHD_Daemon;

namespace server {

// Answers requests on the loopback address: hundreds of open, mostly idle connections share a few threads. An
// answer should take milliseconds, because the thread's other connections wait for it. An address has up to
// 32,000 characters: a statement with its values. Only files may be large. Requests under another host name
// than this machine's get no answer.
class Listener {
  public:
    using Handler = std::function<void(const Request&, Response&)>;

    Listener() = default;
    ~Listener() { close(); }
    Listener(const Listener&) = delete;

    // The path is a regular expression; the first route that fits is taken.
    void get(const std::string& path, Handler handler) { add("GET", path, handler); }
    void post(const std::string& path, Handler handler) { add("POST", path, handler); }
    void put(const std::string& path, Handler handler) { add("PUT", path, handler); }
    // For an answer that takes seconds: nobody waits behind it.
    void get_slowly(const std::string& path, Handler handler) { add("GET", path, handler, true); }
    // May change every request before it is answered, and every answer before it leaves.
    void before_answering(std::function<void(Request&)> change) { before_answering_ = change; }
    void before_sending(Handler handler) { before_sending_ = handler; }

    // Serves until close(). Port 0 picks a free one. Returns the port; throws std::runtime_error when it is
    // taken.
    int open(int port);
    void close();

  private:
    struct Route {
        std::string method;
        std::regex path;
        Handler handler;
        bool is_slow;
    };
    struct Exchange;
    struct Callbacks;

    void add(const char* method, const std::string& path, const Handler& handler, bool is_slow = false) {
        routes_.push_back({method, std::regex(path), handler, is_slow});
    }
    bool finish(Exchange&);
    Response answer(const Request&, const Route&) const;
    bool answer_slowly(Exchange&, const Route&);

    std::vector<Route> routes_;
    std::function<void(Request&)> before_answering_;
    Handler before_sending_;
    MHD_Daemon* daemon_ = nullptr;
    std::atomic<int> slow_answers_ = 0;
    std::atomic<bool> is_closing_ = false;
};

}  // namespace server
