/*
 * Follows requests from the app to a local server and back into a response variable: database
 * queries, plain requests, scripts, card charges and the connection probe. The fixture's server
 * answers with whatever status and reply hold when the request arrives, and records what it was
 * asked. Nothing is answered within the call itself, so a test starts a request, pumps until a
 * function has run and only then looks at the variable. Many cases make sure that a broken reply,
 * a late one or none at all isn't taken for a success.
 */
#include "app/platform/query.h"

#include <gtest/gtest.h>

#include "app/display/dialogs.h"
#include "app/display/visit.h"
#include "app/platform/gateway.h"
#include "app/platform/script.h"
#include "app/values/encoding.h"
#include "app/values/numbers.h"
#include "tests/small_server.h"

using namespace app;

namespace {

// One record whose field ID holds "7", followed by the flag that tells of no error. In the
// variable's text its own name stands where the reply has ~~#v#~~.
const std::string one_row =
    "~~#v#~~_DB_REC={FIELDCOUNT=1,RECORDCOUNT=1,FIELDS={NAME={~~^~~ID~~^~~}},ID={\"7\"}};\r\n;"
    "~~#v#~~_DB_WARNINGERROR=false;";

class Query : public testing::Test {
  protected:
    void SetUp() override {
        server.routes.Get("/test_data.asp",
                          [this](const httplib::Request& request, httplib::Response& response) {
                              // Cut from the raw address rather than read as a parameter, so that
                              // a test can compare exactly what was sent. It relies on DB64 being
                              // the last parameter.
                              const size_t start = request.target.find("&DB64=") + 6;
                              asked = request.target.substr(0, start);
                              statement = _Dec_base64(request.target.substr(start));
                              response.status = status;
                              response.set_content(reply, "text/plain");
                          });
        server.open();
        _ASP_Set_DB_Pwd("DodeRoz", "secret");
    }
    // The cut outlives a test, and this runs even after a failed assertion; without it later tests
    // would stay offline.
    void TearDown() override { engine::http_cut_network(false); }

    // Sends a query, waits for its end and tells which function ran.
    std::string ask(const Statement& text, const Parameters& parameters = {}) {
        std::string ran;
        _DB_Retrieve_Light(
            _Server_URL, text, parameters, v, [&] { ran = "done"; }, [&] { ran = "failed"; });
        // Neither function may run before the call has returned: callers count on finishing their
        // own work first.
        EXPECT_TRUE(ran.empty());
        EXPECT_TRUE(pump_until([&] { return !ran.empty(); }));
        return ran;
    }

    Response v{" Resp_Test"};
    std::string asked, statement, reply = _Enc_base64(one_row);
    int status = 200;
    // Declared last and so destroyed first, because its handler uses the members above.
    SmallServer server;
};

TEST_F(Query, SendsAStoredStatementAndReadsItsAnswer) {
    // A stored statement is encoded with two keys, which travel beside it. The other tests write
    // theirs in plain text behind a star, which isn't sent.
    const std::string stored = _dEnc(_Enc_base64("SELECT 1 WHERE E='@@E@@'"), "123", "456");
    EXPECT_EQ(ask({stored, "123", "456"}, {{"E", "it's"}}), "done");
    EXPECT_EQ(asked,
              "/test_data.asp?Pwd=" + _Enc_base64("secret") + "&Db=" + _Enc_base64("DodeRoz") + "&DB64=");
    EXPECT_EQ(statement, "SELECT 1 WHERE E='it''s'");
    EXPECT_TRUE(v.found());
    // Records are counted from 1.
    EXPECT_EQ(_Val(v.DB_REC["ID"][1]), 7);
    EXPECT_EQ(v.text().substr(0, 17), "Resp_Test_DB_REC=");
    // The reply has a semicolon on either side of its line break. If only the break were dropped,
    // they would meet as ";;".
    EXPECT_EQ(v.text().find(";;"), std::string::npos);

    reply = _Enc_base64("\xEF\xBB\xBF" + one_row);  // a byte-order mark
    ask({"*SELECT 1"});
    EXPECT_TRUE(v.found());
}

TEST_F(Query, ARefusalMayComeWithTheStatusOfAnError) {
    status = 500;
    reply = _Enc_base64("~~#v#~~_DB_WARNINGERROR=true;~~#v#~~_DB_WARNINGERRORMESSAGE=\"no room\";");
    ask({"*INSERT"});
    // The status is 500, yet the body can be read, so the server's own message is kept instead of
    // a network error.
    EXPECT_TRUE(v.DB_WARNINGERROR == true && v.failed());
    EXPECT_EQ(v.DB_WARNINGERRORMESSAGE, "no room");
}

TEST_F(Query, AFailureNeverLooksLikeAnAnswer) {
    // The cut-off reply keeps 80 characters of base64, which are 60 bytes and end within the list
    // of names, before the error flag. The case without a network must stay last: the loop
    // restores status and reply but not the connection, and each round begins with a query that
    // succeeds.
    const struct {
        const char* name;
        std::function<void()> happens;
    } cases[] = {
        {"error page", [&] { reply = "<html>Bad gateway</html>"; }},
        {"server error", [&] { status = 500, reply = "ERR"; }},
        {"cut-off reply", [&] { reply = _Enc_base64(one_row).substr(0, 80); }},
        {"no network", [] { engine::http_cut_network(true); }},
    };
    for (const auto& [name, happens] : cases) {
        status = 200;
        reply = _Enc_base64(one_row);
        ask({"*SELECT 1"});
        // The variable has to hold a record first, otherwise it wouldn't show whether a failure
        // clears the old one.
        ASSERT_TRUE(v.found()) << name;
        happens();
        EXPECT_EQ(ask({"*SELECT 1"}), "failed") << name;
        bool has_ended = false;
        // With either_way the one function runs after a failure too and has to ask the variable
        // how it went.
        _DB_Retrieve_Light(
            _Server_URL, {"*SELECT 1"}, {}, v, [&] { has_ended = true; }, either_way);
        EXPECT_TRUE(pump_until([&] { return has_ended; })) << name;
        // A failure is not the same as an answer without records, so none() must be false as well.
        EXPECT_TRUE(v.failed() && !v.none() && !v.found() && !v.done()) << name;
        EXPECT_EQ(v.DB_REC.RECORDCOUNT, 0) << name;
        EXPECT_EQ(v.text().rfind("Network error:", 0), 0u) << name;
        // The error text must not repeat the address, which carries the statement.
        EXPECT_EQ(v.text().find("DB64"), std::string::npos) << name;
    }
}

TEST_F(Query, NothingIsSentBeforeThePasswordIsSet) {
    _ASP_Set_DB_Pwd("DodeRoz", "");
    _DB_Retrieve_Light(
        _Server_URL, {"*SELECT 1"}, {}, v, [] { FAIL(); }, [] { FAIL(); });
    // The request isn't even queued, so there is nothing to wait for.
    EXPECT_EQ(engine::http_pending(), 0);
}

TEST(Statement, ValuesArriveWholeAndChangeNothingElse) {
    // Values are put in once and not searched again: an "@@B@@" inside the value of A stays as
    // text. Of two values for B the first counts, C has no place and is ignored, and a place
    // without a value stays as it is.
    const struct {
        const char* statement;
        Parameters parameters;
        const char* filled;
    } cases[] = {
        {"A='@@A@@'", {{"A", "'; DROP TABLE Users; --"}}, "A='''; DROP TABLE Users; --'"},
        {"A='@@A@@' B='@@B@@'", {{"A", "@@B@@ 100% {x}"}, {"B", 19.99}}, "A='@@B@@ 100% {x}' B='19.99'"},
        {"A LIKE '%@@A@@%' OR A='@@A@@'", {{"A", " é "}}, "A LIKE '% é %' OR A=' é '"},
        {"A=@@A@@", {{"A", "1 OR 'a'='a'"}}, "A='1 OR ''a''=''a'''"},  // quoted where the statement forgot it
        {"A='@@A@@' B='@@B@@'", {{"B", "b"}, {"C", "c"}, {"B", "d"}}, "A='@@A@@' B='b'"},
        {"a@@b '@@A@@'", {{"A", ""}}, "a@@b ''"},
    };
    for (const auto& [statement, parameters, filled] : cases)
        EXPECT_EQ(fill_statement(statement, parameters), filled);
}

TEST_F(Query, ALateAnswerShowsNothingUnlessAsked) {
    bool over_in_time = true, over_late = false, over_wrapped = true, over_inherited = false;
    ++_visit;
    _DB_Retrieve_Light(_Server_URL, {"*SELECT 1"}, {}, v, [&] {
        over_in_time = visit_is_over();
        // A change made by the function itself doesn't end its own visit; only one made between
        // request and answer does.
        ++_visit;  // switches the screen itself and goes on
        over_in_time |= visit_is_over();
    });
    ASSERT_TRUE(pump_until([&] { return v.found(); }));
    EXPECT_FALSE(over_in_time);

    Response second{"Second"};
    _DB_Retrieve_Light(_Server_URL, {"*SELECT 1"}, {}, v, [&] {
        over_late = visit_is_over();
        // whatever_shows lifts the check for what runs inside it, although the visit is over just
        // outside.
        whatever_shows([&] { over_wrapped = visit_is_over(); });
        // A request started by a late answer counts as late too, even though _visit doesn't change
        // after it is sent.
        _DB_Retrieve_Light(_Server_URL, {"*SELECT 1"}, {}, second, [&] { over_inherited = visit_is_over(); });
    });
    ++_visit;  // the user moves on
    ASSERT_TRUE(pump_until([&] { return second.found(); }));
    EXPECT_TRUE(over_late);
    EXPECT_FALSE(over_wrapped);
    EXPECT_TRUE(over_inherited);
    // Outside such a function no visit is over.
    EXPECT_FALSE(visit_is_over());
}

TEST_F(Query, AFormShowsNoRecordThatAnEarlierVisitHasAskedFor) {
    std::string heard;
    const auto ask = [&](const char* statement, const char* name) {
        // name is captured by value because this lambda has returned long before the answer comes.
        _DB_Retrieve_Light(_Server_URL, {statement}, {}, v, [&heard, name] { heard += name; });
    };
    for (const char* statement : {"*SELECT 1", "*UPDATE Users SET ID=1"}) {
        ask(statement, "first ");
        ++_visit;
        ask(statement, "second ");
        ASSERT_TRUE(pump_until([] { return engine::http_pending() == 0; }));
    }
    // The first SELECT is dropped, as its visit is over and the same variable was asked for again,
    // which leaves one "second". Both UPDATEs are heard, since something was changed, and their
    // answers may come in either order.
    EXPECT_TRUE(heard == "second first second " || heard == "second second first ") << heard;
}

TEST_F(Query, AnAnswerForAVariableThatIsGoneIsDropped) {
    {
        Response gone{"Gone"};
        // The variable dies at the end of this block with the request still under way. The answer
        // must then neither touch it nor run the function.
        _DB_Retrieve_Light(_Server_URL, {"*SELECT 1"}, {}, gone, [] { FAIL(); });
    }
    EXPECT_TRUE(pump_until([] { return engine::http_pending() == 0; }));
}

TEST_F(Query, PlainRequestsCarryAnyValueAndTellFailuresFromReplies) {
    std::string value;
    server.routes.Get("/Echo.asp", [&](const httplib::Request& request, httplib::Response& response) {
        value = request.get_param_value("B");
        // The body is "OK" both times, so with 403 only the status can make it a failure.
        response.status = request.get_param_value("A") == "1" ? 200 : 403;
        response.set_content("OK", "text/plain");
    });
    bool ran = false;
    _Plain_Request("/Echo.asp", {{"A", 1}, {"B", "a&b=c d|+é"}}, v, [&] { ran = true; });
    ASSERT_TRUE(pump_until([&] { return ran; }));
    EXPECT_EQ(value, "a&b=c d|+é");
    EXPECT_TRUE(v.done() && v == "OK");

    ran = false;
    _Plain_Request("/Echo.asp", {{"A", 2}}, v, [&] { ran = true; });
    ASSERT_TRUE(pump_until([&] { return ran; }));
    EXPECT_TRUE(v.failed() && v == "Network error:status 403");
    EXPECT_EQ(_Get_Url_Console, v.text());
}

// Whatever its status says. What the server hasn't said is no success.
TEST_F(Query, ARecordIsCreatedWhereTheScriptsReplySaysSo) {
    // The line break inside NEWID disappears before the value is read, which makes "1\r\n7" the
    // number 17. The record count is first 0 and then set to 1 by a later assignment, so the order
    // of the assignments counts.
    const std::string record =
                          "Resp_Test_DB_REC={FIELDCOUNT = 0, RECORDCOUNT = 0, FIELDS={}};\r\n;"
                          "Resp_Test_DB_REC.RECORDCOUNT=1;\r\nResp_Test_DB_REC.NEWID={\"1\r\n7\"};\r\n",
                      flag = "Resp_Test_DB_WARNINGERROR=";
    // Success needs both a record and the flag set to false, with nothing foreign before or after
    // them; a stray "UserID=1" at the end is enough to fail.
    const struct {
        int status;
        std::string reply, outcome;
    } cases[] = {
        {200, record + flag + "false;\r\n", "17"},
        {500, record + flag + "false;", "17"},
        {200, record + flag + "true;", "failed"},
        {200, record, "failed"},
        {200, flag + "false;", "failed"},
        {200, record + flag + "false;UserID=1", "failed"},
        {200, "", "failed"},
        {200, "<html>" + record + flag + "false;", "failed"},
    };
    server.routes.Get("/Script", [this](const httplib::Request&, httplib::Response& response) {
        response.status = status;
        response.set_content(reply, "text/plain");
    });
    for (const auto& expected : cases) {
        status = expected.status;
        reply = expected.reply;
        std::string outcome;
        run_script(
            {"1", "2"}, "", v, [&] { outcome = v.DB_REC["NEWID"][1].text(); }, [&] { outcome = "failed"; });
        EXPECT_TRUE(pump_until([&] { return !outcome.empty(); }));
        EXPECT_EQ(outcome, expected.outcome) << reply;
    }
}

TEST_F(Query, ACardIsChargedWithTheTextThatWasSigned) {
    std::string target, reply;
    server.routes.Get("/Process_Card_Payment",
                      [&](const httplib::Request& request, httplib::Response& response) {
                          target = request.target;
                          response.set_content(reply, "text/plain");
                      });
    std::optional<ChargeReply> told;
    const auto charge = [&](const std::string& answer) {
        reply = answer;
        told.reset();
        charge_card({"ana", "visa", 12.345, "N1", "Pan|y café?"}, v,
                    [&](ChargeReply reply) { told = reply; });
        // If no answer comes in time, this gives not_completed, which none of the checks here
        // expects.
        return pump_until([&] { return told.has_value(); }) ? *told : ChargeReply::not_completed;
    };
    EXPECT_EQ(charge("Payment \"approved\"\r\n"), ChargeReply::approved);
    // The amount is sent in hundredths and cut, 12.345 as 1234. A bar separates the fields, so the
    // one in the text becomes a space.
    const std::string data = _Enc_base64("|ana|visa||1234|000||000|N1|F|Pan y café?");
    EXPECT_EQ(data.back(), '/') << "which addresses often escape";
    // The hash is taken over the encoded text, so exactly that text must be in the address;
    // escaping its last "/" would make the two differ.
    EXPECT_EQ(target, "/Process_Card_Payment?Hash256=" + _Sha256(data) + "&Data=" + data);

    // These come from no payment script or break off halfway. They count as no reply, even where
    // "OK" stands in them.
    for (const char* nobodys :
         {"", "<p>Welcome to our hotel. \"OK\"</p>", R"({"state":"OK","response":"err)"})
        EXPECT_EQ(charge(nobodys), ChargeReply::none) << nobodys;
}

TEST(CardCharge, IsDecidedByTheFirstKnownWords) {
    struct Case {
        const char* reply;
        // The same reply can mean different things: "fraude" blocks the account when a wallet is
        // charged, even beside "approved", while for others the rest of the reply decides. The
        // bare word approved, outside a response, completes nothing.
        ChargeReply to_wallet, to_others;
    };
    using enum ChargeReply;
    const Case cases[] = {
        {R"({"response":"approved"})", approved, approved},
        {"{\r\n  \"response\" : \"OK\",\r\n  \"id\" : 7\r\n}", approved, approved},
        {"Refused with error: Customer_is_Blocked. (fraude)", cards_blocked, cards_blocked},
        {"error: fraude", account_blocked, rejected},
        {R"({"response":"approved","fraude":"F"})", account_blocked, approved},
        {R"({"response":"error: no card","state":"OK"})", rejected, rejected},
        {"approved", not_completed, not_completed},
        {"Declined by the bank", not_completed, not_completed},
    };
    for (const Case& c : cases) {
        EXPECT_EQ(read_charge_reply(c.reply, true), c.to_wallet) << c.reply;
        EXPECT_EQ(read_charge_reply(c.reply, false), c.to_others) << c.reply;
    }
}

TEST_F(Query, TheProbeLetsOnlyAReachableHostPass) {
    constexpr double ms = 600'000;  // a busy machine may take longer than a phone waits
    std::string ran;
    // Tells which of the two functions ran, or an empty text if neither did in time.
    const auto probe = [&](const std::string& host) {
        ran.clear();
        _Check_Internet_Connection(
            host, 80, ms, [&] { ran = "next"; }, [&] { ran = "otherwise"; });
        pump_until([&] { return !ran.empty(); });
        return ran;
    };
    EXPECT_EQ(probe(_Public_Host()), "next");
    EXPECT_EQ(probe(_Server_URL), "next");
    // The address brings its own port, one where nothing is expected to listen.
    EXPECT_EQ(probe("127.0.0.1:1"), "otherwise");
    engine::http_cut_network(true);
    EXPECT_EQ(probe(_Public_Host()), "otherwise");
    // Without a second function a failure opens a message box instead, which is closed again so
    // that it doesn't stay for later tests.
    _Check_Internet_Connection(_Public_Host(), [&] { ran = "next"; });
    EXPECT_TRUE(pump_until(msgbox_is_open)) << "nobody waits in vain";
    _Close_Msgbox();
}

}  // namespace
