/*
 * Checks that the server ends up with the latest state when the app is suspended and resumed in
 * quick succession, in both orders. A local server decodes each statement and notes the letter
 * after SUSPENDED, and the test waits until no request is pending.
 */
#include "screens/trip/suspension.h"

#include <gtest/gtest.h>

#include <atomic>

#include "app/values/encoding.h"
#include "app/values/globals.h"
#include "tests/small_server.h"

using namespace app;

// The server takes its time with the first report; a later one must not be overtaken by it.
TEST(Suspension, TheLastReportIsTheOneThatHolds) {
    SmallServer server;
    std::atomic<int> reports = 0;
    std::atomic<char> suspended = '?';
    server.routes.Get("/test_data.asp", [&](const httplib::Request& request, httplib::Response& response) {
        const std::string statement = _Dec_base64(request.target.substr(request.target.find("&DB64=") + 6));
        const size_t value = statement.find("SUSPENDED='");
        if (value != statement.npos) {
            // Sent side by side, the second report would be noted first and then overwritten by
            // the first.
            if (++reports == 1) std::this_thread::sleep_for(std::chrono::milliseconds(50));
            suspended = statement[value + 11];
        }
        response.set_content(_Enc_base64("~~#v#~~_DB_REC={}"), "text/plain");
    });
    server.open();
    _ASP_Set_DB_Pwd("DodeRoz", "secret");
    Vehic_Id_Selected = "1";
    const auto all_told = [] { return engine::http_pending() == 0; };

    _applicationSuspend();
    _applicationResume();
    EXPECT_TRUE(pump_until(all_told));
    EXPECT_EQ(suspended, 'F');

    // Lets the first report of the next pair be held up as well.
    reports = 0;
    _applicationResume();
    _applicationSuspend();
    EXPECT_TRUE(pump_until(all_told));
    EXPECT_EQ(suspended, 'T');
}
