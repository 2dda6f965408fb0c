// Signing in, where answers come late.
#include "screens/account/session.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

#include "app/display/screens.h"
#include "app/values/encoding.h"
#include "app/values/globals.h"
#include "app/values/storage.h"
#include "engine/http.h"
#include "engine/web.h"
#include "screens/wallet/wallet.h"
#include "tests/small_server.h"

using namespace app;

namespace {

const Screen welcome{{.number = 1}}, form{{.number = 2}}, home{{.number = 4}};

// A server that knows one user, number 7.
class SignIn : public testing::Test {
  protected:
    void SetUp() override {
        folder = (std::filesystem::temp_directory_path() / "session_XXXXXX").string();
        ASSERT_TRUE(mkdtemp(folder.data()));
        _Set_Device_Folders({folder + "/documents", folder + "/temporary", ""});
        // Each statement arrives in base64 and is answered by a fragment it contains. The whole
        // statement goes to wait, so a test can hold back one kind of question by a piece of its
        // text.
        server.routes.Get("/test_data.asp", [this](const httplib::Request& request, auto& response) {
            const std::string statement = _Dec_base64(request.get_param_value("DB64"));
            server.wait(statement);
            const bool is_login = statement.find("AS PANIC_BUTTON") != statement.npos;
            const bool is_balance = statement.find("FROM Wallets") != statement.npos;
            const char* record = is_login     ? R"(RECORDCOUNT=1,ID={"7"},STATUS={"T"})"
                                 : is_balance ? R"(RECORDCOUNT=1,WALLET_BALANCE={"55"})"
                                              : "RECORDCOUNT=0";
            response.set_content(_Enc_base64(std::string("~~#v#~~_DB_REC={") + record + "}"), "text/plain");
        });
        server.routes.Get("/users_image/.*",
                          [this](const httplib::Request&, auto&) { server.wait("photo"); });
        // The cookie goes out with each answer, but the redirect depends on the one that came in,
        // so a first visit lands on /stranger and a later one that brings the cookie on /known.
        server.routes.Get("/bank", [](const httplib::Request& request, auto& response) {
            response.set_header("Set-Cookie", "card=4242; Max-Age=9999");
            response.set_redirect(request.has_header("Cookie") ? "/known" : "/stranger");
        });
        server.open();
        _ASP_Set_DB_Pwd("DodeRoz", "secret");
        _Goto(screens::sign_in);
    }
    void TearDown() override {
        // UserID and the other globals outlive the fixture, so the user is signed off before the
        // next test.
        sign_off();
        std::filesystem::remove_all(folder);
    }

    // Tests call this before they check that nothing happened; otherwise a late answer could still
    // be on its way and the check would pass too early.
    void let_all_answer() {
        server.hold("");
        EXPECT_TRUE(pump_until([] { return engine::http_pending() == 0; }));
    }

    std::string folder;
    SmallServer server;
};

TEST_F(SignIn, LeadsHomeBeforeThePhotoHasCome) {
    server.hold("photo");
    sign_in("eva@demo.test", "digest", {});
    EXPECT_TRUE(pump_until([] { return _a == screens::home; }));
    EXPECT_EQ(UserID, 7);
    _Goto(screens::welcome);
    let_all_answer();
    EXPECT_EQ(_a, screens::welcome) << "the photo pulled the user home";
}

TEST_F(SignIn, IsNoneOnceItsScreenWasLeft) {
    const std::string login = "AS PANIC_BUTTON", places = "Favourite_Places";
    for (const std::string& question : {login, places}) {
        SCOPED_TRACE(question);
        _Goto(screens::sign_in);
        server.hold(question);
        sign_in("eva@demo.test", "digest", {});
        const engine::HttpId first = _Get_Url_RequestID;
        // The screen is left at two different moments: for the login at once, while its answer
        // hangs; for the places once the request number has changed, which shows that the sign-in
        // has gone on to a further question.
        EXPECT_TRUE(pump_until([&] { return question == login || _Get_Url_RequestID != first; }));
        _Goto(screens::welcome);
        let_all_answer();
        std::string email, digest;
        EXPECT_FALSE(stored_login(email, digest));
        EXPECT_EQ(UserID, 0);
        EXPECT_EQ(_a, screens::welcome);
    }
}

TEST_F(SignIn, BringsNothingToTheNextUser) {
    UserID = 7;
    server.hold("FROM Wallets");
    bool was_told = false;
    _Get_Wallet_Balance("", [&] { was_told = true; });
    sign_off();
    UserID = 8;
    // 20 differs from the 55 that the server sends, so a late answer written over it would show.
    _Wallet_Current_Balance = 20;
    let_all_answer();
    EXPECT_EQ(_Wallet_Current_Balance, 20);
    EXPECT_FALSE(was_told);

    Response plan{"plan"};
    server.hold("SELECT");
    _DB_Retrieve_Light(_Server_URL, {"*SELECT 1 FROM Wallets"}, {}, plan, [] {});
    // Here nobody signs off: the change of UserID alone must make the waiting answer fail, and its
    // 55 must not reach the plan.
    UserID = 9;
    let_all_answer();
    EXPECT_TRUE(plan.failed());
    EXPECT_EQ(plan.DB_REC["WALLET_BALANCE"][1].text(), "");
}

TEST_F(SignIn, IsUnknownToTheBankOfTheLastUser) {
    const auto greeting = [] {
        std::string address;
        // The comma stores the address first and then returns true.
        const auto hear = [&](const std::string& asked) { return address = asked, true; };
        engine::Object page =
            engine::make_web({engine::stage(), 240, 520, 480, 800}, _Server_URL + "/bank", hear);
        EXPECT_TRUE(pump_until([&] { return !address.empty() && !address.ends_with("/bank"); }));
        // The page is removed before the function returns, because hear writes to a local string.
        page.remove();
        return address.substr(_Server_URL.size());
    };
    EXPECT_EQ(greeting(), "/stranger");
    EXPECT_EQ(greeting(), "/known");
    sign_off();
    EXPECT_EQ(greeting(), "/stranger");
}

}  // namespace
