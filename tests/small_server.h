#pragma once
#include <httplib.h>

#include <functional>
#include <string>
#include <thread>

#include "app/query.h"
#include "engine/window.h"

// Lets the event loop run until `done`; false when that takes more than ten seconds.
inline bool pump_until(const std::function<bool()>& done) {
    static const bool started = (engine::start({}), true);
    for (int i = 0; started && i < 2000 && !done(); ++i) engine::pump(5);
    return done();
}

// A server of the test's own, for what the app sends and how it takes a reply. Set its routes, then open()
// it: the app's requests go there.
class SmallServer {
  public:
    httplib::Server routes;

    ~SmallServer() {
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

  private:
    std::thread thread_;
};
