/*
 * Sends requests to the server and compares both the reply and the rows left in the database, for
 * outgoing messages, chat, coin balances and raffle status. Messages end up in Outbox, where
 * last_message() reads the newest, and a refused request must leave no row there. Rows that a test
 * needs are put in with add(), whose returned ID goes into later requests, and sql() moves them to
 * the next state between two questions.
 */
#include "app/values/encoding.h"
#include "server/functions.h"
#include "server_world.h"

namespace {

class Messages : public ServerWorld {
  protected:
    ~Messages() override { server::set_clock(""); }

    // Joins four columns with bars, so an empty one shows as two bars in a row, as in
    // "sms|5298||Su Cod 4711".
    std::string last_message() {
        return sql(
            "SELECT CHANNEL||'|'||TARGET||'|'||TEMPLATE||'|'||BODY FROM Outbox ORDER BY ID DESC LIMIT 1");
    }
    std::string ana_ = add("Users", {{"EMAIL", "ana@demo.test"}, {"PHONE", "+52 984 100 0001"}});
};

TEST_F(Messages, EmailsFollowKnownTemplates) {
    // The value of Param_Value1 has a colon and quotes of its own, so only the first colon in a
    // pair of braces may divide name from value. The server and password given here must not get
    // into the stored message.
    std::string pairs =
        "{_Email_SMTP_Server:evil.test}{_Email_Account_Password:secret}"
        "{Email_Purpose:To Send Phone Verification to the User}{Customer_Email:eva@demo.test}"
        "{Param_Name1:NAME}{Param_Value1:Eva: \"José\"}{Param_Name2:CODE}{Param_Value2:4711}";
    EXPECT_EQ(get("/Send_Email_Template", {{"__Combo_Data64", app::_Enc_base64(pairs)}}), "OK");
    EXPECT_EQ(last_message(),
              "email|eva@demo.test|To Send Phone Verification to the User|NAME: Eva: \"José\"\nCODE: 4711");
    EXPECT_EQ(get("/Send_Email_Template", {{"Email_Purpose", "Transferencia_a_Banco"},
                                           {"Customer_Email", "ana@demo.test"},
                                           {"Param_Name1", "CODE"},
                                           {"Param_Value1", "250"}}),
              "OK");
    EXPECT_EQ(last_message(), "email|ana@demo.test|Transferencia_a_Banco|CODE: 250");

    EXPECT_EQ(get("/Send_Email_Template", {{"Email_Purpose", "Buy now"}, {"Customer_Email", "x@y.z"}}),
              "400 ERR");
    EXPECT_EQ(get("/Send_Email_Template", {{"__Combo_Data64", "%%%"}}), "400 ERR");
    EXPECT_EQ(get("/Send_Email_Template"), "400 ERR");
    // Only the two accepted requests left a row; the three refused ones wrote nothing.
    EXPECT_EQ(sql("SELECT COUNT(*) FROM Outbox"), "2");
    EXPECT_EQ(sql("SELECT COUNT(*) FROM Outbox WHERE BODY LIKE '%secret%'"), "0");
}

TEST_F(Messages, GatewaysKeepWhatTheyAreGiven) {
    auto post = [&](const std::string& body) {
        return told(client().Post("/Gateway/Message", body, "application/json"));
    };
    // A list becomes one line for each value: the empty one is dropped and the number 3 turns into
    // text, which gives "Ana\n3".
    EXPECT_EQ(
        post(R"({"channel":"template","target":"529841000001","template":"new_ride","values":["Ana","",3]})"),
        "OK");
    EXPECT_EQ(last_message(), "template|529841000001|new_ride|Ana\n3");
    EXPECT_EQ(post(R"({"channel":"push","target":"User12","values":{"url":"/users_image/a.wav"}})"), "OK");
    EXPECT_EQ(last_message(), "push|User12||url: /users_image/a.wav");
    EXPECT_EQ(post(R"({"channel":"sms","target":"5298","values":"Su Cod 4711"})"), "OK");
    EXPECT_EQ(last_message(), "sms|5298||Su Cod 4711");
    for (const char* body :
         {"", "[]", "{", R"({"channel":"email","target":"a@b.c"})", R"({"channel":"sms"})"})
        EXPECT_EQ(post(body), "400 ERR") << body;
    EXPECT_EQ(sql("SELECT COUNT(*) FROM Outbox"), "3");
}

TEST_F(Messages, NestingHoweverDeepHarmsNobody) {
    // A parser that calls itself for each bracket could run out of stack here. The body has 64,006
    // bytes, just below the 65,536 that a POST may have, so it is the parser that must refuse it.
    // The next request shows that the server still runs.
    const std::string deep = std::string(32'000, '[') + std::string(32'000, ']');
    EXPECT_EQ(told(client().Post("/language/translate/v2", "{\"q\":" + deep + "}", "application/json")),
              "400 ERR");
    EXPECT_EQ(get("/terms").substr(0, 9), "<!doctype");
}

TEST_F(Messages, ChatGivesWhatWasNotRead) {
    const std::string chat = "Vehicle_Id_4_Passenger_Id_1";
    add("Plans", {{"KIND", "vehicle"}, {"PLAN_NAME", "Free"}});
    add("Vehicles", {{"ID", "4"}, {"APPROVED", "T"}, {"PLAN_NAME", "Free"}, {"PLAN_ON", "T"}});
    const std::string trip =
        add("Orders", {{"KIND", "TRIP"}, {"ORDER_TYPE", "Ride Pending"}, {"PASSENGER_ID", "1"}});
    auto say = [&](const std::string& on_trip, const std::string& who, const std::string& text,
                   const std::string& at, const std::string& read) {
        return add("__Chat_Messages", {{"chat_id", chat},
                                       {"trip_id", on_trip},
                                       {"user_id", who},
                                       {"message", text},
                                       {"post_yyyymmddhhmmss", at},
                                       {"audio_length", "1500"},
                                       {"read_by_users", read}});
    };
    // The first message has the later time, so the expected order below is that of the IDs and not
    // of the clock. Its sender isn't among its readers, the second one's is.
    const std::string first = say(trip, "User12", "111", "20260305142001", "|"),
                      second = say(trip, "User12", "222", "20260305142000", "|User12|");  // his clock was set
    say(trip, "User12", "333", "20260305142002", "|User1|");
    say("99", "User1", "to the driver before", "20260305142002", "|User1|");
    auto unread = [&](const std::string& id) {
        return ask("/__Chat_Get_Messages.asp",
                   {{"id", id}, {"Chat_Id", chat}, {"auto_Messages_Table_Name", "Users"}});
    };
    auto row = [](const std::string& id, const std::string& text, const std::string& at) {
        return id + "~~F~~~~F~~" + text + "~~F~~" + at + "~~F~~~~F~~~~F~~User12~~F~~0~~F~~0~~F~~1500";
    };
    // The trip is still pending and has no driver, so even its passenger gets nothing.
    EXPECT_EQ(unread("User1"), "") << "no trip";
    sql("UPDATE Orders SET ORDER_TYPE='Ride in Progress', VEHICLE_ID=4, DRIVER_ID=12 WHERE ID=?", {trip});
    EXPECT_EQ(unread("User1"),
              row(first, "111", "20260305142001") + "|" + row(second, "222", "20260305142000"));
    // User12 hasn't read that message either, but it belongs to trip 99 and not to the current
    // one.
    EXPECT_EQ(unread("User12").find("before"), std::string::npos);
    EXPECT_EQ(unread("User13"), "") << "the driver before";
    sql("UPDATE __Chat_Messages SET read_by_users='|User1|User12|'");
    EXPECT_EQ(unread("User1"), "");
    EXPECT_EQ(get("/__Chat_Get_Messages.asp", {{"id", "User1"}, {"Chat_Id", chat}}), "403 ERR");
}

TEST_F(Messages, CoinsAreWholeTotals) {
    auto balance = [&](const std::string& user) {
        return ask("/Get_Coins_Balance.asp", {{"User_Id", user}});
    };
    auto update = [&](const std::string& coins) {
        return ask("/update_user_coins.asp", {{"User_Id", ana_}, {"Coins", coins}});
    };
    EXPECT_EQ(balance("0"), "0") << "a guest";
    // This is 2^53 + 1, which a double can't hold: it would come back as 9007199254740992.
    EXPECT_EQ(update("9007199254740993"), "OK");
    EXPECT_EQ(balance(ana_), "9007199254740993");
    // The last one is above the largest signed 64-bit number, 9223372036854775807. A refused value
    // must leave the balance as it was.
    for (const char* coins : {"", "-5", "1.5", "many", "9999999999999999999"})
        EXPECT_EQ(update(coins), "400 ERR");
    EXPECT_EQ(balance(ana_), "9007199254740993");
    // The same parameters pass through ask() above, so it is the plain get() that is refused.
    EXPECT_EQ(get("/update_user_coins.asp", {{"User_Id", ana_}, {"Coins", "1"}}), "403 ERR");
}

TEST_F(Messages, EventsTellWhenTheyAreDecided) {
    auto status = [&](const std::string& id, const std::string& kind) {
        return ask("/Verify_Sor_Eve_Status.asp", {{"Id", id}, {"Rif_Type", kind}});
    };
    // It has a winning number already, but counts as decided only once FINALIZED is "T".
    std::string raffle = add("Raffles", {{"EVENT_TYPE", "0"}, {"WINNING_TICKET_NUMBER", "0123"}});
    std::string event = add("Raffles", {{"EVENT_TYPE", "2"}, {"FINALIZED", "T"}});
    EXPECT_EQ(status(raffle, "1"), "F");
    sql("UPDATE Raffles SET FINALIZED='T'");
    EXPECT_EQ(status(raffle, "1"), "T");
    // This kind needs SORTEO_URL as well; being finalized isn't enough.
    EXPECT_EQ(status(event, "2"), "F") << "nothing to show yet";
    sql("UPDATE Raffles SET SORTEO_URL='https://example.test' WHERE ID=?", {event});
    EXPECT_EQ(status(event, "2"), "T");
    // The ID exists, but under another kind, and gets the same answer as an unknown ID.
    EXPECT_EQ(status(event, "1"), "ERR");
    EXPECT_EQ(status("99", "1"), "ERR");
}

}  // namespace
