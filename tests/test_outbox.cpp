#include "app/platform/outbox.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>

#include "app/values/encoding.h"
#include "app/values/globals.h"
#include "app/values/storage.h"
#include "engine/clock.h"
#include "engine/http.h"
#include "tests/small_server.h"

using namespace app;

TEST(Outbox, SendsInOrderUntilTheServerHasAnswered) {
    std::string folder = (std::filesystem::temp_directory_path() / "outbox_XXXXXX").string();
    ASSERT_TRUE(mkdtemp(folder.data()));
    _Set_Device_Folders({folder, folder, ""});
    _ASP_Set_DB_Pwd("DodeRoz", "secret");
    std::vector<std::string> arrived;
    const char* answer = "";
    SmallServer server;
    server.routes.Get("/test_data.asp", [&](const httplib::Request& request, httplib::Response& response) {
        arrived.push_back(_Dec_base64(request.get_param_value("DB64")));
        response.set_content(_Enc_base64(answer), "text/plain");
    });
    server.open();
    engine::clock_hold();

    std::string outcome;
    on_due_news("booking", [&](const DueNews& news) {
        const std::string how = !news.is_answered      ? " is late, "
                                : news.response.done() ? " done, "
                                                       : " refused, ";
        outcome += news.parameters[0].second.text() + how;
    });
    const auto book = [&](double user, const char* what) {
        send_until_answered(user, {"*BOOK '@@what@@'"}, {{"what", what}}, "booking");
    };
    const auto settle = [] { EXPECT_TRUE(pump_until([] { return engine::http_pending() == 0; })); };

    book(7, "first|\n'");
    book(8, "second");
    settle();
    EXPECT_EQ(arrived, std::vector<std::string>{"BOOK 'first|\n'''"}) << "the second one waits for its turn";
    EXPECT_TRUE(is_due(7) && is_due(8));
    EXPECT_EQ(outcome, "first|\n' is late, ");

    answer = "~~#v#~~_DB_REC={RECORDCOUNT=0};~~#v#~~_DB_WARNINGERROR=true;";
    engine::clock_advance(6000);
    settle();
    EXPECT_EQ(arrived.size(), 3u);
    EXPECT_EQ(outcome, "first|\n' is late, first|\n' refused, second refused, ");
    EXPECT_FALSE(is_due(7) || is_due(8));
    EXPECT_EQ(_Dir("$D_", "Outbox"), "");

    // A request that waits for something else comes later than those after it, or never.
    arrived.clear();
    const DueId waiting = keep_due(7, {"*BOOK '@@what@@'"}, {{"what", "charged"}}, "booking"),
                given_up = keep_due(7, {"*BOOK '@@what@@'"}, {{"what", "given up"}}, "booking");
    UserID = 8;
    book(8, "third");
    UserID = 9;  // it is sent for its user, whoever is signed in
    send_due(waiting);
    settle();
    engine::clock_advance(6000);
    settle();
    forget_due(given_up);
    EXPECT_EQ(arrived.back(), "BOOK 'third'");
    EXPECT_TRUE(std::count(arrived.begin(), arrived.end(), "BOOK 'charged'") == 1);
    EXPECT_FALSE(is_due(7) || is_due(8));

    std::filesystem::create_directories(folder + "/Outbox.dat/in the way");  // as a full phone
    EXPECT_EQ(keep_due(7, {"*BOOK '@@what@@'"}, {{"what", "unkept"}}, "booking"), 0);
    EXPECT_FALSE(is_due(7));
    std::filesystem::remove_all(folder);
}
