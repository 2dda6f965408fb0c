#pragma once
#include <httplib.h>

#include <condition_variable>
#include <functional>
#include <mutex>
#include <string>
#include <thread>

#include "app/platform/query.h"
#include "engine/window.h"
#include "tests/patience.h"

// The same for tests that start no engine of their own.
inline bool pump_until(const std::function<bool()>& is_so) {
    [[maybe_unused]] static const bool started = (engine::start({}), true);
    return wait_until(is_so);
}

// A server of the test's own, for what the app sends and how it takes a reply. Set its routes, then open()
// it: the app's requests go there.
class SmallServer {
  public:
    httplib::Server routes;

    ~SmallServer() {
        hold("");
        routes.stop();
        if (thread_.joinable()) thread_.join();
    }
    void open() {
        pump_until([] { return true; });
        routes.set_keep_alive_max_count(1);  // a connection left open delays the end of the test
        const int port = routes.bind_to_any_port("127.0.0.1");
        app::_Server_URL = "http://127.0.0.1:" + std::to_string(port);
        thread_ = std::thread([this] { routes.listen_after_bind(); });
        while (!routes.is_running()) std::this_thread::yield();
    }

    // A route that calls wait() with what it was asked waits there while that holds this text; "" lets all go
    // on.
    void hold(const std::string& text) {
        const std::lock_guard lock(mutex_);
        held_ = text;
        changed_.notify_all();
    }
    void wait(const std::string& asked) {
        std::unique_lock lock(mutex_);
        changed_.wait(lock, [&] { return held_.empty() || asked.find(held_) == asked.npos; });
    }

  private:
    std::thread thread_;
    std::mutex mutex_;
    std::condition_variable changed_;
    std::string held_;
};
