/*
 * Checks what find_route makes of the replies of a route service. A small local server gives each
 * prepared status and body in turn, and the two callbacks write the outcome as one text to
 * compare. The body decides, not the status.
 */
#include "app/platform/directions.h"

#include <gtest/gtest.h>

#include "app/values/text.h"
#include "tests/small_server.h"

using namespace app;

namespace {

// What a person can act on: a way, none, or another try.
TEST(Directions, AreWhatTheServiceTellsWithWhateverStatus) {
    const std::string way = R"("geometry":{"coordinates":[[-87.08,20.64],[-87.07,20.63]]})";
    // A 400 with the code NoRoute still means that there is no way, while the same word in a web
    // page, or a route without its length, counts as not reached.
    const struct {
        int status;
        std::string reply;
        const char* meaning;
    } cases[] = {
        {200, R"({"code":"Ok","routes":[{"distance":1200.4,"duration":90,)" + way + "}]}", "1200.4 m, 90 s"},
        {200, "\r\n{ \"routes\" : [ { \"distance\" : \"80\", \"duration\" : \"9\", " + way + " } ] }\r\n",
         "80 m, 9 s"},
        {200, R"({"code":"NoRoute"})", "none"},
        {400, R"({"message":"Impossible","code":"NoRoute","routes":[]})", "none"},
        {200, R"({"code":"Ok","routes":[]})", "not reached"},
        {200, R"({"code":"Ok","routes":[{)" + way + "}]}", "not reached"},  // how long it is, nobody knows
        {429, R"({"error":"Rate limited"})", "not reached"},
        {200, "<html>NoRoute</html>", "not reached"},
        {502, "", "not reached"},
    };
    SmallServer server;
    int status = 0;
    std::string reply;
    // The path holds longitude before latitude and the start before the end; another order would
    // miss this route.
    server.routes.Get("/v1/directions/driving/-87.08,20.64;-87.07,20.63",
                      [&](const httplib::Request&, httplib::Response& response) {
                          response.status = status;
                          response.set_content(reply, "application/json");
                      });
    server.open();
    for (const auto& expected : cases) {
        status = expected.status;
        reply = expected.reply;
        std::string meaning;
        find_route(
            {.latitude = "20.64", .longitude = "-87.08"}, {.latitude = "20.63", .longitude = "-87.07"},
            [&](const Route& route) { meaning = _Str(route.metres) + " m, " + _Str(route.seconds) + " s"; },
            [&](NoRoute why) { meaning = why == NoRoute::none ? "none" : "not reached"; });
        // The answer arrives while events are pumped; meaning stays empty until one of the
        // callbacks has run.
        ASSERT_TRUE(pump_until([&] { return !meaning.empty(); }));
        EXPECT_EQ(meaning, expected.meaning) << reply;
    }
}

}  // namespace
