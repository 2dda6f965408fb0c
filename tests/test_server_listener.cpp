/*
 * Starts a real Listener on a local port and asks it through an HTTP client, to check threading,
 * error replies, host names and body limits. Each test makes its own Listener and registers
 * handlers first; open(0) then picks a free port and returns it for the requests.
 */
#include "server/listener.h"

#include <gtest/gtest.h>
#include <httplib.h>

#include <future>

namespace {

using server::Listener;

std::string get(int port, const std::string& target) {
    httplib::Client client("127.0.0.1", port);
    client.set_read_timeout(std::chrono::hours(1));  // the machine may be busy
    const httplib::Result reply = client.Get(target);
    return reply ? std::to_string(reply->status) + " " + reply->body : "no reply";
}

// There are more of them than the server has threads.
TEST(Listener, SlowAnswersHoldUpNobody) {
    std::promise<void> others_have_answers;
    const std::shared_future<void> go_on = others_have_answers.get_future().share();
    Listener listener;
    listener.get_slowly("/slow", [&](const server::Request&, server::Response& response) {
        go_on.wait();
        server::answer_text(response, "slow");
    });
    listener.get("/quick", [](const server::Request&, server::Response& response) {
        server::answer_text(response, "quick");
    });
    const int port = listener.open(0);
    std::vector<std::future<std::string>> slow;
    for (int i = 0; i < 20; i++)
        slow.push_back(std::async(std::launch::async, [&] { return get(port, "/slow"); }));
    // These are asked one after another while the 20 slow handlers can't finish, because the
    // promise is still unset. If slow answers used up the threads for quick ones, this loop would
    // hang.
    for (int i = 0; i < 30; i++) EXPECT_EQ(get(port, "/quick"), "200 quick");
    // Must come before the answers are collected, since the slow handlers wait for it and
    // answer.get() waits for them.
    others_have_answers.set_value();
    for (auto& answer : slow) EXPECT_EQ(answer.get(), "200 slow");

    // It can end at any moment of such an answer.
    for (int i = 0; i < 20; i++) slow[i] = std::async(std::launch::async, [&] { return get(port, "/slow"); });
    // The new answers aren't compared, as a request may be finished or cut off by now. The futures
    // of std::async wait for their threads when the vector is destroyed, while port still exists.
    listener.close();
}

TEST(Listener, TellsWhatItCantAnswer) {
    Listener listener;
    listener.get("/long", [](const server::Request& request, server::Response& response) {
        // The client sends "text" and the handler asks for "TEXT", so the size is right only if
        // case doesn't matter in parameter names.
        server::answer_text(response, std::to_string(server::parameter(request, "TEXT").size()));
    });
    listener.get("/file/(.+)", [](const server::Request&, server::Response& response) {
        server::answer_text(response, "file");
    });
    listener.get("/broken",
                 [](const server::Request&, server::Response&) { throw std::runtime_error("secret"); });
    const int port = listener.open(0);
    EXPECT_EQ(get(port, "/long?text=" + std::string(28'000, 'x')), "200 28000");
    EXPECT_EQ(get(port, "/broken"), "500 ERR");
    EXPECT_EQ(get(port, "/none"), "404 ERR");
    EXPECT_EQ(get(port, "/file/" + std::string(200, 'x')), "200 file");
    // The pattern fits this path too, but at this length it is answered like an unknown one, while
    // a query of the same length is accepted.
    EXPECT_EQ(get(port, "/file/" + std::string(28'000, 'x')), "404 ERR");
    Listener second;
    EXPECT_THROW(second.open(port), std::runtime_error) << "the port is in use";
}

// A foreign page could give this machine a name of its own, and then read all that is here.
TEST(Listener, AnswersOnlyToNamesOfThisMachine) {
    Listener listener;
    const auto hello = [](const server::Request&, server::Response& response) {
        server::answer_text(response, "hello");
    };
    listener.get("/", hello);
    listener.put("/", hello);
    httplib::Client client("127.0.0.1", listener.open(0));
    for (const char* host : {"127.0.0.1", "127.0.0.1:8750", "localhost", "localhost:1", "zelt2.localhost",
                             "luma.localhost:8750"})
        EXPECT_EQ(client.Get("/", {{"Host", host}})->status, 200) << host;
    // Near misses: an allowed name at the front, at the end without a dot, or in the place of the
    // port.
    for (const char* host : {"", "elsewhere.test", "elsewhere.test:8750", "localhost.elsewhere.test",
                             "0.0.0.0", "127.0.0.1.elsewhere.test:127.0.0.1", "elsewherelocalhost"}) {
        EXPECT_EQ(client.Get("/", {{"Host", host}})->status, 403) << host;
        EXPECT_EQ(client.Put("/", {{"Host", host}}, "body", "text/plain")->status, 403) << host;
    }
}

// In a form, each of its letters may cost many times its own size.
TEST(Listener, TakesLargeFilesAndSmallForms) {
    Listener listener;
    const auto tell_size = [](const server::Request& request, server::Response& response) {
        server::answer_text(response, std::to_string(request.body.size()));
    };
    listener.put("/", tell_size);
    listener.post("/", tell_size);
    httplib::Client client("127.0.0.1", listener.open(0));
    client.set_read_timeout(std::chrono::hours(1));
    // Exactly the largest accepted sizes, 16,777,216 and 65,536 bytes; one more "&" gives 413.
    const std::string file(16 << 20, '&'), form(64 << 10, '&');
    EXPECT_EQ(client.Put("/", file, "image/jpeg")->body, std::to_string(file.size()));
    EXPECT_EQ(client.Put("/", file + "&", "image/jpeg")->status, 413);
    EXPECT_EQ(client.Post("/", form, "text/plain")->body, std::to_string(form.size()));
    EXPECT_EQ(client.Post("/", form + "&", "text/plain")->status, 413);
    EXPECT_EQ(client.Post("/", file, "text/plain")->status, 413);
}

}  // namespace
