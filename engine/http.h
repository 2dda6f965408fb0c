#pragma once
#include <cstdint>
#include <functional>
#include <string>
#include <utility>
#include <vector>

namespace engine {

inline constexpr const char* device_is_full = "The device is full";

struct HttpRequest {
    std::string method = "GET";
    std::string url;  // sent as it stands: "+" and "=" stay
    std::vector<std::pair<std::string, std::string>> headers;
    std::string body;
    std::string body_file;  // the body is this file's bytes, read while they are sent
    std::string save_to;    // the reply goes to this file, which is replaced only by a whole 2xx reply
    double timeout_seconds = 30;
    // Bytes: enough for texts. A request for something larger says so. The limit keeps a server from sending
    // for ever.
    double largest_answer = 4e6;
};

struct HttpEvent {
    enum class Phase { began, progress, ended };
    Phase phase = Phase::ended;
    bool failed = false;     // no answer came (no connection, time-out, broken off); `error` says why
    bool too_large = false;  // failed, as the answer would be at every time
    std::string error;       // "Timed out", device_is_full, or another reason; never the address
    int status = 0;          // HTTP status of the answer
    std::string body;        // the whole reply, with phase ended and no save_to
    double bytes = 0;        // sent (with a body) or received so far
    double estimated = 0;    // expected in all, 0 when unknown
};

using HttpId = uint64_t;

// Sends one request. `on_event` runs on the event loop: began (once the size is known, so not without an
// answer), any number of progress, then ended once.
HttpId http_send(const HttpRequest&, std::function<void(const HttpEvent&)> on_event);
void http_cancel(HttpId);  // `on_event` is not called again
bool http_is_under_way(HttpId);
int http_pending();  // requests and probes without their end yet, but those that a test holds

// Tells within `ms` milliseconds whether a host accepts connections.
void http_probe(const std::string& host, int port, double ms, std::function<void(bool answers)> done);

// For tests: every request and probe fails while the network is cut.
void http_cut_network(bool cut);
// For tests: what happens to a request, asked when it is sent.
enum class HttpFate {
    arrives,
    waits,       // its end is told later: once another fate is set
    unsent,      // it never reaches the server
    unanswered,  // the server does it, but the answer is lost
};
// Asks again for those that wait. What waits no longer is told now, in the order of the requests or the other
// way round.
void http_set_fate(std::function<HttpFate(const HttpRequest&)>, bool newest_first = false);

}  // namespace engine
