#pragma once
#include <netinet/in.h>

#include <future>
#include <list>
#include <mutex>
#include <set>
#include <string>
#include <thread>
#include <vector>

#include "tests/stranger.h"

namespace tests {

// Stands between phones and a server on this machine and passes everything on, but what a stranger meddles
// with.
class Network {
  public:
    // Phones connect to the first port, the server listens on the second.
    Network(int port, int server_port);
    ~Network();
    Network(const Network&) = delete;

    // The next requests that hold this text, in their statement, address or head, or by which requests()
    // tells them.
    void meddle(Stranger, const std::string& text, int times);
    void leave_alone();
    std::vector<std::string> unmet();  // texts that no request has held
    // What has come since the last call, each once: "-- top_up:" as a statement's file names it, or the
    // address.
    std::vector<std::string> requests();

  private:
    struct Meddling {
        Stranger stranger;
        std::string text;
        int times;
        bool has_met_any = false;
    };

    void accept_phones();
    void serve(int phone);
    void answer(int phone, const std::string& request);
    std::string ask_server(const std::string& request) const;
    bool meddles(const std::string& request, Stranger&);

    int listener_;
    sockaddr_in server_;
    std::mutex mutex_;
    std::list<Meddling> meddlings_;
    std::vector<std::string> requests_;
    std::set<int> phones_;  // open connections
    std::list<std::future<void>> answers_;
    std::thread thread_;
};

}  // namespace tests
