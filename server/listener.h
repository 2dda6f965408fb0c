#pragma once
#include <httplib.h>

#include <mutex>
#include <string>
#include <thread>
#include <unordered_set>
#include <vector>

namespace server {

// The HTTP library's server with a listener made for phones: hundreds of open, mostly idle connections share
// a few worker threads, and an address may be as long as a statement with its values.
class Listener : public httplib::Server {
  public:
    Listener();
    ~Listener() override;

    // Serves the loopback address until close(). Port 0 picks a free one. Returns the port; throws
    // std::runtime_error when it is taken.
    int open(int port);
    void close();

  private:
    class Connection;

    void work();
    void accept_all();
    bool serve(Connection&);
    void answer(Connection&);
    void await(Connection&, int operation);
    void forget(Connection&);
    void end_idle();

    int events_ = -1;
    int wake_ = -1;
    std::vector<std::thread> workers_;
    std::mutex mutex_;
    std::unordered_set<Connection*> connections_;
};

}  // namespace server
