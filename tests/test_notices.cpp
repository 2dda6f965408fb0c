/*
 * Follows notices from the first attempt until they arrive or are dropped, on a clock that moves
 * only when told to. One server plays both sides: the database, whose row count says whether a
 * notice is still news, and the gateway, which can be away, refuse a text or answer oddly. Each
 * step sets these conditions, sends or turns the clock, lets the requests settle and compares
 * `arrived`, `asked` and what is stored as Notices.
 */
#include "app/platform/notices.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

#include "app/values/dates.h"
#include "app/values/encoding.h"
#include "app/values/globals.h"
#include "app/values/storage.h"
#include "engine/clock.h"
#include "engine/http.h"
#include "tests/small_server.h"

using namespace app;

TEST(Notices, AreSentUntilTheyArriveOrAreNoNewsAnyMore) {
    std::string folder = (std::filesystem::temp_directory_path() / "notices_XXXXXX").string();
    // mkdtemp writes the real name over the six X's in place, so `folder` holds the new path
    // afterwards.
    ASSERT_TRUE(mkdtemp(folder.data()));
    _Set_Device_Folders({folder, folder, ""});
    _ASP_Set_DB_Pwd("DodeRoz", "secret");
    std::string arrived, asked, refused;
    int rows = 1;
    bool is_away = false;
    std::string reply = "taken";
    SmallServer server;
    server.routes.Get("/test_data.asp", [&](const httplib::Request& request, httplib::Response& response) {
        asked += _Dec_base64(request.get_param_value("DB64")) + " ";
        response.set_content(_Enc_base64("~~#v#~~_DB_REC={RECORDCOUNT=" + std::to_string(rows) + "}"),
                             "text/plain");
    });
    server.routes.Post("/Gateway/Message", [&](const httplib::Request& request, httplib::Response& response) {
        const bool is_refused = !refused.empty() && request.body.find(refused) != std::string::npos;
        // Both ways out come before `arrived` is written, so it lists only messages the gateway
        // has taken.
        if (is_away || is_refused) return void(response.status = is_away ? 504 : 400);
        for (const char* what : {"first", "second", "third"})
            if (request.body.find(what) != std::string::npos) arrived += std::string(what) + " ";
        response.set_content(reply, "text/plain");
    });
    server.open();
    engine::clock_hold();
    // The app's time in seconds and in milliseconds both come from the held clock, so they can't
    // drift apart.
    set_clock([] { return engine::now_ms() / 1000; }, engine::now_ms);
    const auto settle = [] { EXPECT_TRUE(pump_until([] { return engine::http_pending() == 0; })); };
    const auto tell = [&](const char* what) {
        // The id is put into the question: "second" is asked about as NEWS 'second'.
        send_notice({"system", "+52 984 100 0001", "template", what}, {"*NEWS '@@id@@'"}, {{"id", what}});
        settle();
    };

    tell("first");
    EXPECT_EQ(arrived, "first ");
    EXPECT_EQ(asked, "") << "what has just happened is news";

    is_away = true;
    tell("second");
    tell("third");
    EXPECT_NE(_Dir("$D_", "Notices"), "") << "it goes on after a restart";
    is_away = false;
    asked = "";
    engine::clock_advance(60000);
    settle();
    EXPECT_EQ(arrived, "first second third ");
    // The question comes before a repeated attempt only; "first" arrived at once and was never
    // asked about.
    EXPECT_EQ(asked, "NEWS 'second' NEWS 'third' ");
    EXPECT_EQ(_Dir("$D_", "Notices"), "");

    refused = "first";
    tell("first");
    tell("third");
    EXPECT_EQ(arrived, "first second third third ") << "one that is refused holds up no other";
    refused = "";
    rows = 0;
    // The refused notice is due again, but the database now finds no row, so it is dropped unsent.
    engine::clock_advance(6000);
    settle();
    EXPECT_EQ(arrived, "first second third third ") << "it is no news any more";

    rows = 1;
    // This answer doesn't say clearly that the message was taken. It is sent once more and then
    // left: two of "first" are added, although the clock moves on three times.
    reply = "<p>taken</p>";
    tell("first");
    for (int i = 0; i < 3; ++i) {
        engine::clock_advance(60000);
        settle();
    }
    EXPECT_EQ(arrived, "first second third third first first ") << "a hotel may have had the first one";
    EXPECT_EQ(_Dir("$D_", "Notices"), "");

    refused = "second";
    tell("second");
    // A notice that is refused again and again is given up in the end, so nothing is stored after
    // these 26 hours.
    for (const double hours : {25, 1}) {  // a question under way is answered only afterwards
        engine::clock_advance(hours * 60 * 60 * 1000);
        settle();
    }
    EXPECT_EQ(_Dir("$D_", "Notices"), "") << "its number belongs to nobody";
    std::filesystem::remove_all(folder);
}
