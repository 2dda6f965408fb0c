#include <httplib.h>

#include <atomic>
#include <thread>

#include "engine/http.h"
#include "tests/devices.h"

namespace {

using engine::HttpEvent;
using engine::HttpRequest;
using Phase = HttpEvent::Phase;

// A small server with one path for each way in which a server can behave.
class Network : public Devices {
  protected:
    void SetUp() override {
        Devices::SetUp();
        server.Get("/good",
                   [](const auto&, auto& out) { out.set_content(std::string(300'000, 'x'), "a/b"); });
        server.Get("/missing", [](const auto&, auto& out) {
            out.status = 404;
            out.set_content("<html>", "text/html");
        });
        server.Get("/empty", [](const auto&, auto& out) { out.status = 200; });
        server.Get("/broken", [](const auto&, auto& out) {
            // The reply promises 100,000 bytes, hands over 5,000 and then gives up, so the client
            // sees a good start and a connection that breaks.
            out.set_content_provider(100'000, "a/b", [](size_t offset, size_t, httplib::DataSink& sink) {
                if (offset > 0) return false;
                return sink.write(std::string(5'000, 'y').data(), 5'000);
            });
        });
        server.Get("/drip", [](const auto& in, auto& out) {
            const std::chrono::milliseconds pause(std::stoi(in.get_param_value("pause_ms")));
            // Eight bytes, each after its own pause: with 75 ms the whole takes at least 600 ms,
            // though no gap is much longer than 75.
            out.set_content_provider(8, "a/b", [pause](size_t, size_t, httplib::DataSink& sink) {
                std::this_thread::sleep_for(pause);
                return sink.write("z", 1);
            });
        });
        // Keeps its connection and a thread of the pool until TearDown sets `closing`.
        server.Get("/silent", [this](const auto&, auto&) {
            while (!closing) std::this_thread::sleep_for(std::chrono::milliseconds(10));
        });
        server.Get("/echo", [](const auto& in, auto& out) { out.set_content(in.target, "text/plain"); });
        // Answers with the cookie that came in while it hands out a new one, so a second request
        // shows whether the client kept the first.
        server.Get("/cookie", [](const auto& in, auto& out) {
            out.set_header("Set-Cookie", "user=ana");
            out.set_content(in.get_header_value("Cookie"), "text/plain");
        });
        server.Put("/upload", [](const auto& in, auto& out) {
            out.set_content(in.get_header_value("filename") + " " + in.get_header_value("Content-Type") +
                                " " + std::to_string(in.body.size()),
                            "text/plain");
        });
        server.set_keep_alive_max_count(1);  // an open connection would hold up the server's end
        // A silent request holds its thread to the end. One test sends fifteen of them and still
        // expects an answer to another request, hence more threads than that.
        server.new_task_queue = [] { return new httplib::ThreadPool(20); };
        port = server.bind_to_any_port("127.0.0.1");
        thread = std::thread([this] { server.listen_after_bind(); });
        while (!server.is_running()) std::this_thread::yield();
    }

    void TearDown() override {
        engine::http_cut_network(false);
        // Must come before the join: a handler of /silent loops until it sees this, and the
        // server's thread can't end while one is running.
        closing = true;
        server.stop();
        thread.join();
        Devices::TearDown();
    }

    std::string address(const std::string& path) const {
        return "http://127.0.0.1:" + std::to_string(port) + path;
    }

    // Sends the request and answers its last event.
    HttpEvent ask(const HttpRequest& request) {
        // Leaves the events of this request alone in the list, so that front() and back()
        // afterwards are its own first and last.
        events.clear();
        engine::http_send(request, [this](const HttpEvent& event) { events.push_back(event); });
        EXPECT_TRUE(wait_until([this] { return !events.empty() && events.back().phase == Phase::ended; }));
        // If the wait ran out without an event, back() on the empty list would be undefined; the
        // test then goes on with an empty event and the failure noted above.
        return events.empty() ? HttpEvent{} : events.back();
    }

    httplib::Server server;
    std::thread thread;
    std::atomic<bool> closing = false;
    int port = 0;
    std::vector<HttpEvent> events;
};

TEST_F(Network, OnlyAWholeGoodReplyReplacesTheOldFile) {
    const auto file = folder / "picture.jpg";
    write_file(file, "old");

    // A 404 is an answer and no failure of the request, but its page must not take the place of
    // the picture.
    EXPECT_EQ(ask({.url = address("/missing"), .save_to = file}).status, 404);
    EXPECT_FALSE(events.back().failed);
    EXPECT_EQ(read_file(file), "old");

    EXPECT_TRUE(ask({.url = address("/broken"), .save_to = file}).failed);
    EXPECT_EQ(read_file(file), "old");

    EXPECT_FALSE(ask({.url = address("/good"), .save_to = file}).failed);
    EXPECT_EQ(read_file(file), std::string(300'000, 'x'));
    EXPECT_EQ(events.front().phase, Phase::began);
    EXPECT_EQ(events.front().estimated, 300'000);
    EXPECT_EQ(events.back().bytes, 300'000);

    // An empty body with status 200 is a whole reply too, so the file becomes empty instead of
    // keeping its old content.
    EXPECT_EQ(ask({.url = address("/empty"), .save_to = file}).status, 200);
    EXPECT_EQ(read_file(file), "");
    // The folder should hold picture.jpg alone; a partial download kept under another name would
    // make it two.
    const fs::directory_iterator files(folder);
    EXPECT_EQ(std::distance(begin(files), end(files)), 1) << "a half file was left";
}

TEST_F(Network, SendsTheAddressAsItStands) {
    // What may stand in an address is left alone, so "+", "%2B" and "==" arrive unchanged. Only
    // the quotes are escaped, as %22.
    EXPECT_EQ(ask({.url = address("/echo?a=1+2&b=a%2Bb==&c=\"x\"")}).body, "/echo?a=1+2&b=a%2Bb==&c=%22x%22");
    // The literal is split because a hex escape takes all hex digits that follow: "\xFAb" would be
    // read as one character.
    EXPECT_EQ(ask({.url = address("/echo?a=\xFA"
                                  "b c")})
                  .body,
              "/echo?a=%FAb%20c");
}

TEST_F(Network, TellsNoServerWhoAskedBefore) {
    ask({.url = address("/cookie")});
    EXPECT_EQ(ask({.url = address("/cookie")}).body, "");
}

TEST_F(Network, UploadsAFileWithItsProgress) {
    const auto file = folder / "note.wav2";
    write_file(file, std::string(2'000'000, 'w'));
    // The headers given here arrive as they are, so the type is image/jpeg although the file has
    // another ending.
    const HttpRequest request{.method = "PUT",
                              .url = address("/upload"),
                              .headers = {{"filename", "note.wav2"}, {"Content-Type", "image/jpeg"}},
                              .body_file = file};
    EXPECT_EQ(ask(request).body, "note.wav2 image/jpeg 2000000");
    EXPECT_EQ(events.front().phase, Phase::began);
    // More than the beginning and the end: two million bytes must report some progress in between.
    EXPECT_GT(events.size(), 2U);
    EXPECT_EQ(events.back().bytes, 2'000'000);

    // A file that can't be read makes the request fail, where an empty upload would look like
    // success.
    EXPECT_TRUE(ask({.method = "PUT", .url = address("/upload"), .body_file = folder / "none"}).failed);
}

TEST_F(Network, TimesOutOnSilenceOnly) {
    // The exact text shows that the address, with its query, is no part of the error.
    EXPECT_EQ(ask({.url = address("/silent?secret=1"), .timeout_seconds = 0.3}).error, "Timed out");
    // Longer in all than the time-out, never silent for as long; at more leisure where the machine is busy.
    std::string dripped;
    // The time-out is seven pauses and the reply takes eight, so a limit on the whole time would
    // break it: 525 ms against 600. If a busy machine spoils a round, the next has four times the
    // pause, up to 19,200 ms.
    for (int pause_ms = 75; pause_ms < 60'000 && dripped != "zzzzzzzz"; pause_ms *= 4)
        dripped = ask({.url = address("/drip?pause_ms=" + std::to_string(pause_ms)),
                       .timeout_seconds = pause_ms * 7 / 1000.0})
                      .body;
    EXPECT_EQ(dripped, "zzzzzzzz");
}

TEST_F(Network, DownloadsBehindOthersWaitForTheirTurn) {
    constexpr int all = 12;
    int arrived = 0;
    // Twelve downloads are more than the connections to one server, so some wait while others take
    // eight pauses each. With a time-out of seven, waiting in the queue must not count as silence.
    // Slower rounds follow until all twelve arrive.
    for (int pause_ms = 75; pause_ms < 5'000 && arrived < all; pause_ms *= 4) {
        int ended = arrived = 0;
        for (int i = 0; i < all; ++i)
            engine::http_send({.url = address("/drip?pause_ms=" + std::to_string(pause_ms)),
                               .save_to = folder / std::to_string(i),
                               .timeout_seconds = pause_ms * 7 / 1000.0},
                              [&](const HttpEvent& event) {
                                  if (event.phase != Phase::ended) return;
                                  ++ended;
                                  arrived += !event.failed;
                              });
        // The callbacks refer to `ended`, which lives for one round, so the round has to be over
        // before the next begins.
        EXPECT_TRUE(wait_until([&] { return ended == all; }));
    }
    EXPECT_EQ(arrived, all);
}

// Each server has six connections. A request that is given up frees its own.
TEST_F(Network, IsThereAgainAfterManyRequestsWithoutAnAnswer) {
    int ended = 0;
    // Nine silent requests are more than six connections. Unless each gave its own back, the four
    // that follow would get no answer within their 5 seconds.
    for (int i = 0; i < 9; ++i)
        engine::http_send({.url = address("/silent"), .timeout_seconds = 0.2},
                          [&](const HttpEvent& event) { ended += event.phase == Phase::ended; });
    EXPECT_TRUE(wait_until([&] { return ended == 9; }));
    for (int i = 0; i < 4; ++i) EXPECT_EQ(ask({.url = address("/empty"), .timeout_seconds = 5}).status, 200);
}

// A screen asks for a position each second, whether or not earlier requests have been answered.
TEST_F(Network, StalledRequestsHoldUpNoOther) {
    for (int second = 0; second < 15; ++second)
        engine::http_send({.url = address("/silent"), .timeout_seconds = 0}, [](const HttpEvent&) {});
    engine::pump(50);
    EXPECT_EQ(ask({.url = address("/empty"), .timeout_seconds = 0}).status, 200);
    // Breaks off the requests that are still silent, so that none is under way when the test ends.
    engine::http_cut_network(true);
}

TEST_F(Network, ACancelledRequestIsSilent) {
    int calls = 0;
    const auto early = engine::http_send({.url = address("/good")}, [&](const HttpEvent&) { ++calls; });
    engine::http_cancel(early);
    // Declared before the call because the callback reads it to cancel its own request. One call
    // in all: none for the request cancelled early, and the first event of this one.
    engine::HttpId running = 0;
    running = engine::http_send({.url = address("/good")}, [&](const HttpEvent&) {
        ++calls;
        engine::http_cancel(running);
    });
    EXPECT_TRUE(wait_until([] { return engine::http_pending() == 0; }));
    EXPECT_EQ(ask({.url = address("/empty")}).status, 200);
    EXPECT_EQ(calls, 1);
}

TEST_F(Network, EverythingFailsWhileTheNetworkIsCut) {
    bool broken_off = false;
    engine::http_send({.url = address("/silent")},
                      [&](const HttpEvent& event) { broken_off = event.failed; });
    // Gives the request time to get under way, so that the cut meets a running one and not one
    // still to be sent.
    engine::pump(50);
    engine::http_cut_network(true);
    // Checked without another pump: the request hears of its failure during the cut itself.
    EXPECT_TRUE(broken_off);
    EXPECT_TRUE(ask({.url = address("/good")}).failed);

    for (const bool cut : {true, false}) {
        engine::http_cut_network(cut);
        // An int and not a bool, since -1 has to mean that no answer has come yet.
        int answer = -1;
        engine::http_probe("127.0.0.1", port, 60'000, [&](bool answers) { answer = answers; });
        EXPECT_TRUE(wait_until([&] { return answer != -1; }));
        EXPECT_EQ(answer, !cut);
    }
    EXPECT_EQ(engine::http_pending(), 0);
}

TEST_F(Network, OpensNothingButWebAddresses) {
    // The file exists, so the failure below can't come from a missing file.
    write_file(folder / "secret", "x");
    EXPECT_TRUE(ask({.url = "file://" + (folder / "secret").string()}).failed);
    EXPECT_TRUE(ask({.url = ""}).failed);
}

}  // namespace
