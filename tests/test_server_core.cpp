/*
 * Checks the server from its HTTP answers down to its database file. The Server fixture gives each
 * of its tests a new platform with one user, a fixed clock and a listener; requests go through
 * get, query or script and are compared with the text that comes back or with what the tables then
 * hold. The other tests open a database of their own, in memory or in the temporary folder under a
 * name with the process number, and some start the server's program or a child process. Clock,
 * options and the open platform are shared by the whole process, so a test must set what it
 * depends on.
 */
#include <gtest/gtest.h>
#include <httplib.h>
#include <sys/wait.h>

#include <algorithm>
#include <atomic>
#include <csignal>
#include <filesystem>
#include <fstream>
#include <future>
#include <regex>
#include <sstream>
#include <thread>

#include "app/values/encoding.h"
#include "build_paths.h"
#include "server/codec.h"
#include "server/database.h"
#include "server/functions.h"
#include "server/listener.h"
#include "server/schema.h"
#include "server/statements.h"
#include "server/web.h"
#include "tests/zone.h"
#include "tools/statement_file.h"

// The query and script endpoints as the app uses them, over the network.
namespace {

using server::Database;

// The tests count on what SetUp leaves: Ana is user 1 with a credit limit of 12.5, there are no
// orders, and it is 14:20 on 5 March 2026.
class Server : public testing::Test {
  protected:
    // form.sql holds the statements that this server may run. A line such as "-- rename: ..."
    // opens a block, a block may have several statements, and a marker such as @@Email@@ stands
    // inside quotes for a value that the request brings. The file is written before the options
    // name its folder, and the options are set before the platform opens and the routes are added.
    void SetUp() override {
        folder_ = testing::TempDir() + "server_core_" + std::to_string(getpid());
        std::filesystem::remove_all(folder_);
        std::filesystem::create_directories(folder_ + "/screens");
        std::ofstream(folder_ + "/screens/form.sql")
            << "-- user_by_email: the user with this e-mail\n"
               "SELECT ID, FIRST_NAME AS First_Name, CREDIT_LIMIT FROM Users\nWHERE EMAIL='@@Email@@'\n"
               "-- rename: gives a user another name and tells it\n"
               "UPDATE Users SET FIRST_NAME='@@Name@@' WHERE ID='@@UID@@';\n"
               "SELECT FIRST_NAME FROM Users WHERE ID='@@UID@@'\n"
               "-- store_orders: how many\n"
               "SELECT COUNT(*) AS N, MAX(ID) AS LAST FROM Orders WHERE KIND='STORE'\n"
               "-- broken: two writes of which the second fails\n"
               "UPDATE Users SET FIRST_NAME='@@Name@@';\nINSERT INTO Orders (KIND) VALUES ('NONE')\n";
        // The minutes to the draw in CreatesARecordOnceForEachKey are counted from this time, so
        // another one changes the answer expected there.
        server::set_clock("2026-03-05 14:20:00");
        server::Options options;
        options.data_folder = folder_;
        options.statement_folders = {folder_ + "/screens"};
        server::set_options(options);
        server::open_platform(folder_ + "/platform.db");
        Database::local().run(
            "INSERT INTO Users (FIRST_NAME, EMAIL, CREDIT_LIMIT) VALUES ('Ana', 'ana@demo.test', 12.50)");
        // The listener opens last, when tables, options and routes are in place. Port 0 lets the
        // system choose a free port, so test processes can run side by side, and port_ keeps the
        // one that open returns.
        server::add_query_routes(listener_);
        port_ = listener_.open(0);
    }
    void TearDown() override {
        // The listener closes first, so that no request is still at work on the folder when it is
        // removed.
        listener_.close();
        server::set_clock("");
        std::filesystem::remove_all(folder_);
    }

    // A body with status 200 comes back bare, another one behind its status, as in "403 ERR". A
    // request without an answer gives "no answer", so a test fails on the comparison and not on an
    // empty result.
    std::string get(const std::string& target) const {
        httplib::Client client("127.0.0.1", port_);
        client.set_read_timeout(std::chrono::hours(1));  // the machine may be busy
        const httplib::Result result = client.Get(target);
        if (!result) return "no answer";
        return (result->status == 200 ? "" : std::to_string(result->status) + " ") + result->body;
    }
    // Password, database name and statement each travel as base64, and the answer does too. What
    // cannot be decoded becomes "no base64", which equals no record that a test expects.
    std::string query(const std::string& sql) const {
        const auto coded = [](const std::string& text) { return app::_Enc_base64(text); };
        return server::base64_decode(get("/test_data.asp?Pwd=" + coded(server::options().access_password) +
                                         "&Db=" + coded(server::options().access_names[0]) +
                                         "&DB64=" + coded(sql)))
            .value_or("no base64");
    }

    server::Listener listener_;
    std::string folder_;
    int port_ = 0;
};

// The answer to a statement that went well: the record as a Lua table, then the flag that says
// there was no error. The mark ~~#v#~~ stands before each variable name.
std::string record(const std::string& text) {
    return "~~#v#~~_DB_REC=" + text + ";~~#v#~~_DB_WARNINGERROR=false;";
}

// A text runs if it fits a block of form.sql with values in place of the markers. The file breaks
// the line before WHERE where these queries have a space, so the comparison does not depend on
// that. NAME keeps the spelling First_Name, while the key of the column is FIRST_NAME.
TEST_F(Server, AnswersStatementsOfTheAppOnly) {
    EXPECT_EQ(
        query("SELECT ID, FIRST_NAME AS First_Name, CREDIT_LIMIT FROM Users WHERE EMAIL='ana@demo.test'"),
        record(R"({FIELDCOUNT=3,RECORDCOUNT=1,FIELDS={NAME={"ID","First_Name","CREDIT_LIMIT"}},)"
               R"(ID={"1"},FIRST_NAME={"Ana"},CREDIT_LIMIT={"12.5"}})"));
    // Inside the quotes, '' is one quote character, so the whole of ' OR 1=1 -- is the e-mail
    // looked for. Nobody has it, and the answer keeps its fields with empty lists.
    EXPECT_EQ(
        query("SELECT ID, FIRST_NAME AS First_Name, CREDIT_LIMIT FROM Users WHERE EMAIL=''' OR 1=1 --'"),
        record(R"({FIELDCOUNT=3,RECORDCOUNT=0,FIELDS={NAME={"ID","First_Name","CREDIT_LIMIT"}},)"
               R"(ID={},FIRST_NAME={},CREDIT_LIMIT={}})"));
    // MAX over no rows is NULL, which is written as a bare nil; COUNT still gives "0".
    EXPECT_EQ(query("SELECT COUNT(*) AS N, MAX(ID) AS LAST FROM Orders WHERE KIND='STORE'"),
              record(R"({FIELDCOUNT=2,RECORDCOUNT=1,FIELDS={NAME={"N","LAST"}},N={"0"},LAST={nil}})"));

    // Each text departs from the blocks in its own way: an unknown statement, a quote that never
    // ends, a condition after the closing quote, another constant where the file has no marker
    // ('TRIP' for 'STORE'), and a DROP.
    for (const char* sql :
         {"SELECT PASSWORD FROM Users",
          "SELECT ID, FIRST_NAME AS First_Name, CREDIT_LIMIT FROM Users WHERE EMAIL='",
          "SELECT ID, FIRST_NAME AS First_Name, CREDIT_LIMIT FROM Users WHERE EMAIL='' OR 1=1",
          "SELECT COUNT(*) AS N, MAX(ID) AS LAST FROM Orders WHERE KIND='TRIP'", "DROP TABLE Users"})
        EXPECT_NE(query(sql).find("_DB_WARNINGERROR=true;"), std::string::npos) << sql;
}

// The value holds what could be mistaken for syntax on its way: quotes, a backslash, a marker,
// braces, the marks of the protocol and a line end. It must reach the table unchanged and come
// back in a form that the app reads as the same text.
TEST_F(Server, KeepsEveryCharacterOfAValue) {
    const std::string name = "O'Brien \"\\ ñ 100% @@UID@@ {a:b} ~~^~~ ~~#v#~~\r\nend;";
    // SQL needs the quote of O'Brien doubled. It is at index 1, so another one goes in there.
    std::string quoted = name;
    quoted.insert(1, "'");
    // In the answer, the second tilde before ^ or # becomes \126, the decimal Lua escape for a
    // tilde. So ~~#v#~~ inside a value cannot be taken for the start of the next variable, yet Lua
    // reads the same characters. The carriage return becomes \013 in the same way.
    EXPECT_EQ(query("UPDATE Users SET FIRST_NAME='" + quoted +
                    "' WHERE ID='1'; SELECT FIRST_NAME FROM Users WHERE ID='1'"),
              record(R"({FIELDCOUNT=1,RECORDCOUNT=1,FIELDS={NAME={"FIRST_NAME"}},)"
                     R"(FIRST_NAME={"O'Brien \"\\ ñ 100% @@UID@@ {a:b} ~\126^~~ ~\126#v#~~\013\nend;"}})"));
    // The table has the name without any escape; those belong to the answer alone.
    EXPECT_EQ(Database::local().run("SELECT FIRST_NAME FROM Users").get("FIRST_NAME"), name);
}

// This is the block named broken. Its UPDATE would succeed by itself, but the INSERT breaks the
// CHECK on KIND, so the whole text is rolled back. The app gets an empty record, the error flag
// and SQLite's own message.
TEST_F(Server, WritesAllOfATextOrNothing) {
    EXPECT_EQ(query("UPDATE Users SET FIRST_NAME='Eva'; INSERT INTO Orders (KIND) VALUES ('NONE')"),
              "~~#v#~~_DB_REC={FIELDCOUNT=0,RECORDCOUNT=0,FIELDS={NAME={}}};~~#v#~~_DB_WARNINGERROR=true;"
              "~~#v#~~_DB_WARNINGERRORMESSAGE=\"CHECK constraint failed: KIND IN ('TRIP', 'STORE', 'WALLET', "
              "'FEE')\";");
    // Eva here would mean that the first statement was committed before the second one failed.
    EXPECT_EQ(Database::local().run("SELECT FIRST_NAME FROM Users").get("FIRST_NAME"), "Ana");
}

// The app gives up on what the server refuses, so a busy database must refuse nothing.
TEST_F(Server, ReadsWhileAnotherPhoneWrites) {
    // The future lives outside the transaction. Its destructor waits for the thread, and inside
    // the lambda it would do so while the write lock is still held.
    std::future<std::string> read;
    auto told = std::future_status::timeout;
    Database::local().transaction([&] {
        // The read runs on a thread of its own, which calls Database::local() for the first time
        // while this thread is in the middle of a write.
        read = std::async(std::launch::async,
                          [] { return Database::local().run("SELECT COUNT(*) AS N FROM Orders").get("N"); });
        // The limit turns a reader that is held up into a failed check: after 20 seconds the
        // transaction ends and lets the reader finish.
        told = read.wait_for(std::chrono::seconds(20));
    });
    EXPECT_EQ(told, std::future_status::ready) << "a thread's first read waited for the writer";
}

// Failure::passes separates trouble that may go away, such as a full disk, from a statement that
// will be refused each time. The app gives up after a refusal, so the two must not be confused.
TEST_F(Server, TakesAFullDiskForNoRefusal) {
    Database database(folder_ + "/platform.db");
    // SQLite does not set this limit below the pages in use, so 1 means the present size and the
    // file can no longer grow.
    database.run("PRAGMA max_page_count=1");  // as many as there are
    const auto passes = [&](const std::string& kind, const std::string& text) {
        try {
            database.run("INSERT INTO Orders (KIND, WALLET_DESCRIPTION) VALUES (?, ?)", {kind, text});
        } catch (const Database::Failure& failure) {
            return failure.passes ? "yes" : "no";
        }
        return "done";
    };
    // A million characters need new pages, which the limit denies. The second insert is small and
    // fails on the CHECK of KIND instead.
    EXPECT_STREQ(passes("TRIP", std::string(1000000, 'x')), "yes");
    EXPECT_STREQ(passes("NONE", ""), "no");
}

// Damage is reported by damage(), which gives an empty text for a sound file, and a read that
// meets it throws a Failure that passes: the statement itself was not at fault.
TEST(DamagedFile, IsToldAndTakenForNoRefusal) {
    const std::string folder = testing::TempDir() + "damaged_" + std::to_string(getpid()),
                      file = folder + "/notes.db";
    std::filesystem::remove_all(folder);  // left by a process with the same number that was ended
    std::filesystem::create_directories(folder);
    {
        // The inner block closes this connection, so the table is complete in the file before its
        // bytes are overwritten.
        Database whole(file);
        whole.run("CREATE TABLE Notes (TEXT TEXT)");
        // 200 rows of 1000 digits make about 200,000 bytes, or some fifty pages of 4096, so the
        // page overwritten below belongs to the table's data.
        whole.run(
            "INSERT INTO Notes WITH RECURSIVE n (X) AS (SELECT 1 UNION ALL SELECT X+1 FROM n WHERE X<200) "
            "SELECT printf('%01000d',X) FROM n");
        EXPECT_EQ(whole.damage(), "");
    }
    std::fstream bytes(file, std::ios::in | std::ios::out | std::ios::binary);
    // 3 * 4096 is the start of the fourth page. The first page has the file header and the schema
    // and stays intact, so the file still opens as a database.
    bytes.seekp(3 * 4096);
    bytes << std::string(4096, 'x');
    bytes.close();
    Database damaged(file);
    EXPECT_NE(damaged.damage(), "");
    try {
        // The sum has to visit each row, so it cannot miss the broken page. Without the
        // ADD_FAILURE, a read that throws nothing would pass the test unnoticed.
        damaged.run("SELECT SUM(length(TEXT)) FROM Notes");
        ADD_FAILURE() << "the page is read";
    } catch (const Database::Failure& failure) {
        EXPECT_TRUE(failure.passes) << failure.reason;
    }
    std::filesystem::remove_all(folder);
}

// What the app asks for a numbered statement with; the values follow.
std::string script(const std::string& number, const std::string& text = "") {
    // Without a text, the block of the built-in numbered statements that lists this number is
    // sent, as the app would. With a text, that one is sent under the number, so a test can pair a
    // known number with a foreign statement. The keys encode the statement for Q_RS.
    const auto& [key1, key2] = server::options().script_statement_keys;
    std::istringstream file{std::string(server::sql_files.at("numbered"))};
    std::string sent = text;
    for (const StatementBlock& block : read_statements(file, "numbered.sql"))
        for (const std::string& known : numbers_of(block))
            if (known == number && text.empty()) sent = block.text;
    return "/Script?" + server::options().script_key +
           "&Q_R_VAR=V&Q_RS=" + app::script_code(sent, key1, key2) + "&rnd=" + number;
}

// Status 403 means that password, database name or script key is wrong; 400 means that the caller
// was let in but the request cannot be used.
TEST_F(Server, RefusesBadRequestsAndGoesOn) {
    // %%% is no base64, so 400 instead of 403 shows that the password and this database name were
    // accepted.
    for (const char* database : {"DodeRoz", "Zelt2", "LumaTest"})  // one for each brand
        EXPECT_EQ(get("/test_data.asp?Pwd=ZGV2ZWxvcG1lbnQ=&Db=" + app::_Enc_base64(database) + "&DB64=%%%"),
                  "400 ERR");
    EXPECT_EQ(get("/test_data.asp?Pwd=AAAA&Db=RG9kZVJveg==&DB64=AAAA"), "403 ERR");
    EXPECT_EQ(get("/test_data.asp?Pwd=ZGV2ZWxvcG1lbnQ=&Db=AAAA&DB64=AAAA"), "403 ERR");
    EXPECT_EQ(get("/test_data.asp"), "403 ERR");
    EXPECT_EQ(get("/Script?WRONG&Q_R_VAR=V&rnd=82530&__Combo_Data={r:1}"), "403 ERR");
    // The value of Q_R_VAR becomes the prefix of the variables in the answer, as V does in
    // V_DB_REC, so it has to be a plain name.
    EXPECT_EQ(get("/Script?" + server::options().script_key + "&Q_R_VAR=V=1;x&rnd=82530&__Combo_Data={r:1}"),
              "400 ERR");
    EXPECT_EQ(get("/Script?" + server::options().script_key + "&Q_R_VAR=V&rnd=1&__Combo_Data={r:1}"),
              "400 ERR");
    // The number is known, but the text sent with it is not the statement of that number.
    EXPECT_EQ(get(script("82530", "DELETE FROM Users") + "&__Combo_Data={r:1}"), "400 ERR");
    // The target is 2 MiB long. It does not matter whether the server answers with an error or
    // drops the connection, as long as it does not say 200.
    EXPECT_EQ(get("/none?x=" + std::string(2 << 20, 'x')).substr(0, 3) == "200", false);
    // After all these refusals an ordinary query still works, with the error flag at false.
    EXPECT_NE(query("SELECT COUNT(*) AS N, MAX(ID) AS LAST FROM Orders WHERE KIND='STORE'").find("false;"),
              std::string::npos);
}

// r is a key that the phone draws for each new record and did is the user. A phone that repeats a
// request because it missed the answer must get the record it already has, not a second one.
TEST_F(Server, CreatesARecordOnceForEachKey) {
    // Script answers have another form than those of query: plain Lua assignments whose names
    // begin with the value of Q_R_VAR, here V.
    const auto created = [](const std::string& id) {
        return "V_DB_REC={FIELDCOUNT = 0, RECORDCOUNT = 0, "
               "FIELDS={}};V_DB_REC.FIELDCOUNT=1;V_DB_REC.RECORDCOUNT=1;"
               "V_DB_REC.FIELDS.NAME={\"NEWID\"};V_DB_REC.NEWID={\"" +
               id + "\"};V_DB_WARNINGERROR=false;";
    };
    // The values of a numbered statement are written as {name:value} pairs. They go as base64 in
    // __Combo_Data64 or, as further down, as they are in __Combo_Data.
    const auto coded = [](const std::string& pairs) { return "&__Combo_Data64=" + app::_Enc_base64(pairs); };
    for (const char* number : {"82530", "49564"}) {
        const std::string zone = coded("{r:0.1}{did:1}{Lat:20.6}{Lon:-87}{GeoReg:Zona Caribe}");
        EXPECT_EQ(get(script(number) + zone), created("1"));
        EXPECT_EQ(get(script(number) + zone), created("1")) << "the same request again";
    }
    EXPECT_EQ(get(script("72917") + coded("{r:0.2}{did:1}")), created("3"));
    Database::local().run("INSERT INTO Users (EMAIL) VALUES ('eva@demo.test')");
    // User 2 sends r 0.1 as user 1 did and gets a new record, so a repetition is recognised by
    // user and key together.
    EXPECT_EQ(get(script("82530") + coded("{r:0.1}{did:2}")), created("3"))
        << "another phone drew the same key";
    // Once the vehicle is saved, the same key finds no record to continue and creates none either.
    Database::local().run("UPDATE Vehicles SET SAVED='T'");
    EXPECT_NE(get(script("82530") + coded("{r:0.1}{did:2}")).find("RECORDCOUNT=0"), std::string::npos);
    EXPECT_EQ(get(script("11701") + coded("{r:0.1}{did:3}")), created("1"));
    // There is no user 99, so nothing is created; that is an empty record and not an error. A
    // request without r, below, does set the error flag.
    EXPECT_NE(get(script("11701") + coded("{r:0.2}{did:99}")).find("RECORDCOUNT=0"), std::string::npos);
    EXPECT_NE(get(script("82530") + coded("{did:1}")).find("_DB_WARNINGERROR=true;"), std::string::npos);

    // With NBOLETOS at 1 the tickets have one digit, 0 to 9. 0 and 7 are sold, so eight are left
    // in BOLETOS. The draw is at 15:20 and the clock stands at 14:20, which gives N as -60
    // minutes.
    Database::local().run_script(
        "INSERT INTO Raffles (NBOLETOS, DRAW_AT, TIEMPO_CIERRE_MINS) VALUES (1, '2026-03-05 15:20:00', 30);"
        "INSERT INTO Tickets (EVENT_ID, BOLETO_BASE_10) VALUES (1, 0), (1, 7)");
    EXPECT_NE(
        get(script("41368") + "&__Combo_Data={BID:1}")
            .find(
                R"(V_DB_REC.TIEMPO_CIERRE_MINS={"30"};V_DB_REC.N={"-60"};V_DB_REC.BOLETOS={"1 2 3 4 5 6 8 9"};)"),
        std::string::npos);

    // Six digits make a million tickets. The query adds 2000 sold ones, 100 to 2099, to the 0 and
    // 7 from before.
    Database::local().run_script(
        "UPDATE Raffles SET NBOLETOS=6;"
        "WITH RECURSIVE n(X) AS (SELECT 100 UNION ALL SELECT X+1 FROM n WHERE X<2099)"
        "INSERT INTO Tickets (EVENT_ID, BOLETO_BASE_10) SELECT 1, X FROM n");
    const std::string all = get(script("41368") + "&__Combo_Data={BID:1}");
    const size_t numbers = all.find("BOLETOS={");
    ASSERT_NE(numbers, std::string::npos) << all;
    // Spaces stand between the numbers, so there is one less than there are free tickets: 1000000
    // - 2002 = 997998 tickets and 997997 spaces. Counting starts at BOLETOS because the answer has
    // other spaces before it.
    EXPECT_EQ(std::count(all.begin() + static_cast<std::ptrdiff_t>(numbers), all.end(), ' '),
              1000000 - 2002 - 1)
        << "a million numbers, two thousand of them sold";
}

// The functions are there on any new connection, even one in memory without the platform's tables.
// Each case is an SQL expression and the text that it must give.
TEST(Functions, GiveWhatTheStatementsRelyOn) {
    Database database(":memory:");
    // Five fields, of which the fourth is empty. GEO counts from 1 and gives an empty text for the
    // empty field, for a sixth one that does not exist and for input that is no base64.
    const std::string places = app::_Enc_base64("Calle 5~~|~~20.6~~|~~-87.1~~|~~~~|~~Playa");
    // Some rules behind the values: METERS gives 99999999 when a coordinate is missing, so an
    // unknown place is never near. WHOLE_CENTS cuts off, -5.259 to -525, but must not lose a cent
    // to binary fractions: 19.99 * 100 is slightly below 1999. IN_FORCE needs a T and a last day
    // that is empty or not yet over, today included. RENAMED_GROUP follows a name from the old
    // list to the new one; after [A][B] becomes [B][A], A is still A, for it has moved and was not
    // renamed.
    const std::vector<std::pair<std::string, std::string>> cases = {
        {"PHONE_KEY('+52 (984) 100-0001')", "9841000001"},
        {"PHONE_KEY('12 34')", "1234"},
        {"METERS('20.6','-87','20.61','-87')", "1112"},
        {"METERS('20.6','','20.61','-87')", "99999999"},
        {"PLAIN('Caf~~e~~ ~~Open~~5~~PERC~~~~Close~~')", "Café (5%)"},
        {"GEO('" + places + "',1)||GEO('" + places + "',4)||GEO('" + places + "',5)||GEO('" + places + "',6)",
         "Calle 5Playa"},
        {"GEO('%%',1)", ""},
        {"FOLD('ÑANDÚ Ártico')", "nandu artico"},
        {"substr(FREE_TICKETS(55,'0 2 54'),1,3)||substr(FREE_TICKETS(55,'0 2 54'),-7)", "1 3 q r 11"},
        {"WHOLE_CENTS(19.99)||' '||WHOLE_CENTS(0.1+0.2)||' '||WHOLE_CENTS(-5.259)||' '||WHOLE_CENTS(1e12)",
         "1999 30 -525 100000000000000"},
        {"IN_FORCE('T','')||IN_FORCE('F','')||IN_FORCE('T','2020_12_31')||IN_FORCE('T',strftime('%Y_%m_%d',"
         "NOW()))",
         "1001"},
        {"1e10*12.5", "125000000000"},
        {"RENAMED_GROUP('B','[A][B][C]','[A][X][C]')", "X"},
        {"RENAMED_GROUP('A','[A][B]','[X][Y]')||RENAMED_GROUP('B','[A][B]','[X][Y]')", "XY"},
        {"RENAMED_GROUP('A','[A][B]','[X][B][C]')||RENAMED_GROUP('B','[A][B]','[X][B][C]')", "XB"},
        {"RENAMED_GROUP('A','[A][B]','[B][B]')||RENAMED_GROUP('B','[A][B]','[A][A]')", "BA"},  // joined
        {"RENAMED_GROUP('A','[A][B]','[B][A]')||RENAMED_GROUP('A','[A][B]','[B]')", "AA"},
        {"RENAMED_GROUP('A','[A][B]','[B][C]')||RENAMED_GROUP('B','[A][B]','[A][C][D]')", "AB"},
        {"RENAMED_GROUP('X','[A][X][B][C]','[A][C][B]')", "X"},  // it has gone, and another has moved there
        {"RENAMED_GROUP('A','[A][B]','[X]')||RENAMED_GROUP('A','[A]','')||RENAMED_GROUP('','[]','[X]')",
         "AA"},
        {"0.1+0.2", "0.3"},
        {"-0.00001", "-0.00001"},
        {"100.0", "100"},
    };
    for (const auto& [expression, value] : cases)
        EXPECT_EQ(database.run("SELECT " + expression + " AS X").get("X"), value) << expression;
}

// Times are stored as local time, so their plain difference is wrong by an hour on two nights of
// the year. AGE must count the seconds that really went by, which are 600 in each case.
TEST(Functions, TellHowLongAgoSomethingWasWhileTheClockIsChanged) {
    // Eastern time: five hours behind UTC, four from the second Sunday in March to the first
    // Sunday in November.
    const tests::Zone zone("EST5EDT,M3.2.0,M11.1.0");
    Database database(":memory:");
    // In March the clock jumps from 2:00 to 3:00, so 1:55 to 3:05 is ten minutes. In November the
    // hour from 1:00 comes twice: at 1:05 a note from 1:55 lies in the first pass, 5:55 UTC, and
    // now is 6:05 UTC. The third case has both times in the repeated hour and takes now as the
    // second pass.
    const struct {
        const char *now, *then, *seconds, *utc;
    } cases[] = {{"2026-03-08 03:05:00", "2026-03-08 01:55:00", "600", "2026-03-08 07:05:00"},
                 {"2026-11-01 01:05:00", "2026-11-01 01:55:00", "600", "2026-11-01 06:05:00"},
                 {"2026-11-01 01:55:00", "2026-11-01 01:45:00", "600", "2026-11-01 06:55:00"},
                 {"2026-07-01 00:05:00", "2026-06-30 23:55:00", "600", "2026-07-01 04:05:00"}};
    for (const auto& night : cases) {
        SCOPED_TRACE(night.now);
        server::set_clock(night.now);
        EXPECT_EQ(database.run("SELECT AGE(?) AS X", {night.then}).get("X"), night.seconds);
        EXPECT_EQ(database.run("SELECT UTC() AS X").get("X"), night.utc);
    }
    server::set_clock("");
}

// Twenty drivers take the same ride at once, each on a thread of its own that asks for
// Database::local() itself.
TEST_F(Server, GivesAContestedJobToOne) {
    Database::local().run_script(
        "INSERT INTO Orders (KIND, ORDER_TYPE) VALUES ('TRIP', 'Ride Pending');"
        "INSERT INTO Plans (KIND, PLAN_NAME) VALUES ('vehicle', 'Free');"
        "WITH RECURSIVE cars (ID) AS (SELECT 1 UNION ALL SELECT ID+1 FROM cars WHERE ID<20) "
        "INSERT INTO Vehicles (ID, APPROVED, PLAN_NAME, PLAN_ON) SELECT ID, 'T', 'Free', 'T' FROM cars");
    std::atomic<int> winners = 0;
    std::vector<std::thread> drivers;
    for (int vehicle = 1; vehicle <= 20; vehicle++)
        drivers.emplace_back([vehicle, &winners] {
            Database& database = Database::local();
            // The condition and the change are one statement, and SQLite lets one writer in at a
            // time. The first driver moves the order out of 'Ride Pending'; for the others the
            // WHERE matches no row and changed() adds 0. Reading the state first and writing
            // afterwards would let several of them win.
            database.run(
                "UPDATE Orders SET ORDER_TYPE='Ride in Progress', VEHICLE_ID=?"
                " WHERE ID=1 AND ORDER_TYPE='Ride Pending' AND VEHICLE_ID=0",
                {std::to_string(vehicle)});
            winners += database.changed();
        });
    // The sum is complete once all threads have ended.
    for (std::thread& driver : drivers) driver.join();
    EXPECT_EQ(winners, 1);
}

TEST(Platform, KnowsWhatTheAppsStatementsAskFor) {
    const std::string file = testing::TempDir() + "statements_" + std::to_string(getpid()) + ".db";
    server::open_platform(file);
    // The platform must be open first, as statements are checked against its tables. add_folder
    // returns the complaints, so an empty list means that each statement fits.
    server::Statements statements;
    for (const char* folder : {SOURCE_FOLDER "/app", SOURCE_FOLDER "/screens"})
        EXPECT_EQ(statements.add_folder(folder), std::vector<std::string>());
    // These two show that add does complain: about a column that does not exist, and about a
    // marker that is not inside a quoted text, where a request's value is looked for.
    EXPECT_EQ(statements.add("SELECT NONE FROM Users"), "no such column: NONE");
    EXPECT_EQ(statements.add("SELECT ID FROM Users WHERE ID=@@UID@@"), "a marker stands outside quotes");
    // SQLite may leave a log and its shared index beside the database; remove does not mind if one
    // is absent.
    for (const char* ending : {"", "-wal", "-shm"}) std::filesystem::remove(file + ending);
}

// No statement tells it, whoever holds the phone and whichever version of the app is on it.
TEST(Platform, KeepsTheSosCodeOfARunningAlertFromEveryStatement) {
    const std::string file = testing::TempDir() + "alert_" + std::to_string(getpid()) + ".db",
                      code = "471108";
    server::open_platform(file, true);
    Database& db = Database::local();
    // State and code in one text: T471108 while the alert runs and F471108 after it has ended with
    // the code untouched.
    const auto alert = [&] {
        return db.run("SELECT PANIC_ACTIVE||PANIC_BUTTON_SECURITY_CODE AS X FROM Users WHERE ID=1").get("X");
    };
    db.run("UPDATE Users SET PANIC_BUTTON_SECURITY_CODE=? WHERE ID=1", {code});
    db.run("UPDATE Users SET PANIC_ACTIVE='T', PANIC_BUTTON_DATE_TIME='2020-01-01' WHERE ID=1");

    // The statements are read twice: into Statements, which finds and runs them as the server
    // would, and into blocks, whose texts the loop below fills in.
    server::Statements statements;
    std::vector<StatementBlock> blocks;
    for (const char* folder : {SOURCE_FOLDER "/app", SOURCE_FOLDER "/screens"}) {
        statements.add_folder(folder);
        for (const std::string& path : find_statement_files(folder))
            for (StatementBlock& block : read_statement_file(path)) blocks.push_back(std::move(block));
    }
    // Each marker left becomes 1, so a statement that asks for a user acts for user 1, whose alert
    // is running. Statements that do not match or that fail give no rows; that is no error here,
    // since only what they show or change counts.
    const auto run = [&](const std::string& text) -> server::Rows {
        const auto call = statements.find(std::regex_replace(text, std::regex("@@\\w+@@"), "1"));
        if (!call) return {};
        try {
            return db.run_script(*call->sql, call->values);
        } catch (const Database::Failure&) {
            return {};
        }
    };
    int endings = 0;
    for (const StatementBlock& block : blocks) {
        for (const auto& row : run(block.text).rows)
            EXPECT_EQ(std::count(row.begin(), row.end(), code), 0) << block.name << " shows it";
        // This stops at the first statement that ends the alert or alters the code, because the
        // checks that follow need both as they were.
        ASSERT_EQ(alert(), "T" + code) << block.name;
        if (block.text.find("@@code@@") == std::string::npos) continue;
        // The code goes in before run fills the other markers, or it would be replaced by 1 as
        // well.
        const auto type = [&](const std::string& typed) {
            run(std::regex_replace(block.text, std::regex("@@code@@"), typed));
        };
        // After five wrong codes even the right one must leave the alert on, so nobody can find it
        // by trying them all.
        for (int typed = 100; typed < 105; ++typed) type(std::to_string(typed));
        type(code);
        ASSERT_EQ(alert(), "T" + code) << block.name << " lets everybody try all codes";
        // Without the recorded tries the right code works again. That proves that it was the
        // tries, and not the code, that stopped it before.
        db.run("DELETE FROM Sos_Code_Tries");
        type(code);
        endings += alert() == "F" + code;
        db.run("UPDATE Users SET PANIC_ACTIVE='T' WHERE ID=1");
    }
    // Exactly one statement may end an alert, and the test has really met it; with 0 the checks on
    // codes would have tested nothing.
    EXPECT_EQ(endings, 1);
    for (const char* ending : {"", "-wal", "-shm"}) std::filesystem::remove(file + ending);
}

TEST(Platform, KeepsItsDemoWorldBetweenRuns) {
    const std::string file = testing::TempDir() + "demo_" + std::to_string(getpid()) + ".db";
    // The second round opens the same file again and expects the same values, so the demo data
    // must be neither doubled nor reset to something else.
    for (int run = 0; run < 2; run++) {
        server::open_platform(file, true);
        // Each expression gives one value. Those that expect 0 count the exceptions to a rule; the
        // last one tries 21 distances, from 0 to 10 km in steps of 0.5.
        const std::vector<std::pair<std::string, std::string>> cases = {
            {"(SELECT group_concat(CAST(WALLET_BALANCE AS INTEGER), ' ') FROM (SELECT * FROM Wallets ORDER "
             "BY USER_ID))",
             "2000 500 1000 300 50 0 200 200 200 300 250 100 150 40 80 20"},
            {"(SELECT COUNT(DISTINCT ORDER_TYPE) FROM Store_Orders)", "7"},
            {"(SELECT group_concat(DRIVER_NAME||' '||ORDER_TYPE) FROM Trips WHERE UNDER_WAY='T')",
             "Mateo Ruiz Ride in Progress,Bruno Salas Ride in Progress"},
            {"(SELECT COUNT(*) FROM Cars_Free)", "4"},
            {"(SELECT COUNT(*) FROM Stores)", "4"},
            {"(SELECT COUNT(*) FROM Fleet WHERE OWNER_ID=3)", "2"},
            {"(SELECT COUNT(*) FROM Orders WHERE ORDER_TYPE LIKE 'Ride%' AND KIND='TRIP')", "5"},
            {"(SELECT COUNT(*) FROM Raffles WHERE FINALIZED='T' AND PREMIO<>'' AND "
             "WINNING_TICKET_NUMBER<>'')",
             "2"},
            // Whatever type of vehicle a driver picks, passengers find it where he is.
            {"(SELECT COUNT(*) FROM Vehicle_Types t, GeoFences WHERE MAIN_AREA='T' AND NOT EXISTS "
             "(SELECT 1 FROM Vehicle_Types WHERE VTYPE=t.VTYPE AND instr(AREAS,'['||GEOFENCE||']')>0))",
             "0"},
            // What a store keeps of the delivery charge pays the cheapest driver, up to ten kilometres away.
            {"(WITH RECURSIVE way(KM) AS (SELECT 0 UNION ALL SELECT KM+0.5 FROM way WHERE KM<10) "
             "SELECT COUNT(*) FROM way, Settings s "
             "WHERE CAST(BASIC_CHARGE_FOR_DELIVERY+KM*ADDITIONAL_CHARGE_FOR_DELIVERY_PER_KM AS INTEGER)"
             "*(1-CASE OVERWRITE_ALL_RATES WHEN 'T' THEN RATE_COMMISION ELSE 0.12 END)"
             "*(1-PLATFORM_USAGE_CHARGE_BUSINESS)<PLATFORM_USAGE_CHARGE_USER"
             "+(SELECT MIN(max(MINIMUM_FARE,BASE_FARE+KM*PRICE_PER_KMS)) FROM Vehicle_Types WHERE "
             "FOR_DELIVERY='T' AND instr(AREAS,coalesce(nullif(AVAILABLE_AREA,''),'[]'))>0))",
             "0"},
        };
        for (const auto& [expression, value] : cases)
            EXPECT_EQ(Database::local().run("SELECT " + expression + " AS X").get("X"), value) << expression;
    }
    for (const char* ending : {"", "-wal", "-shm"}) std::filesystem::remove(file + ending);
}

// Statements compare with texts, which only find a number in what SQLite takes for a column of numbers.
TEST(Platform, FindsTheIdsOfItsViewsByText) {
    const std::string file = testing::TempDir() + "views_" + std::to_string(getpid()) + ".db";
    server::open_platform(file, true);
    Database& db = Database::local();
    // No view is empty.
    db.run("UPDATE Vehicles SET ONLY_FOR_BUSINESS='T' WHERE DRIVER_ID=4");
    // These rows give the views something to show. In an empty view no ID could be found, and the
    // check at the end would fail.
    db.run(
        "INSERT INTO Orders (KIND, ORDER_TYPE, FOR_ORDER_NUMBER, PASSENGER_ID, AMOUNT_TOTAL_PAID) "
        "VALUES ('WALLET', 'Wallet Admin Debit', 'demo-order-1', 3, 2), "
        "('WALLET', 'Wallet Admin Debit', '', 10, 5000), ('TRIP', 'Ride Pending', '', 1, 100)");
    db.run(
        "INSERT INTO Orders (KIND, ORDER_TYPE, GEOFENCE, PASSENGER_ID, PAYMENT_METHOD, AMOUNT_TOTAL_PAID) "
        "VALUES ('WALLET', 'Wallet Admin Credit', 'Costa Sur', 1, 'Credit Card', 5)");
    db.run("UPDATE Settings SET REFERRALS_DRIVER_AMOUNT_REQUIRED=1");
    db.run(
        "INSERT INTO Gift_Code_Tries (USER_ID, PIN) VALUES (1, 'A'), (1, 'B'), (1, 'C'), (1, 'D'), (1, 'E')");
    db.run("INSERT INTO Sos_Code_Tries (USER_ID, CODE) SELECT USER_ID, PIN FROM Gift_Code_Tries");
    // Lists each column of each view whose name ends in ID, so a new view is covered without a
    // change here.
    const server::Rows ids = db.run(
        "SELECT v.name, c.name FROM sqlite_schema v JOIN pragma_table_info(v.name) c "
        "WHERE v.type='view' AND c.name LIKE '%ID'");
    for (const auto& id : ids.rows) {
        const std::string of = " FROM " + id[0] + " WHERE " + id[1];
        // A view column that is an expression has no type of its own, and then the number 5 does
        // not equal the text '5'. So the test takes an ID that the view has, passes it as text and
        // expects at least one row.
        const std::string any = db.run("SELECT MAX(" + id[1] + ") AS X" + of + "<>''").get("X");
        EXPECT_NE(db.run("SELECT COUNT(*) AS N" + of + "=?", {any}).get("N"), "0") << id[0] + "." + id[1];
    }
    for (const char* ending : {"", "-wal", "-shm"}) std::filesystem::remove(file + ending);
}

TEST(Platform, KnowsTheCountsOfEachIndex) {
    const std::string folder = testing::TempDir() + "counts_" + std::to_string(getpid());
    std::filesystem::create_directories(folder);
    server::open_platform(folder + "/platform.db");
    // Looks for indexes without a line in sqlite_stat1 on tables that have one there. The inner
    // filter on NULL is needed: NOT IN is never true for a list with a NULL in it, and a table's
    // own line may have no index name.
    const server::Rows unknown = Database::local().run(
        "SELECT name FROM sqlite_schema WHERE type='index' AND tbl_name IN (SELECT tbl FROM sqlite_stat1) "
        "AND name NOT IN (SELECT idx FROM sqlite_stat1 WHERE idx IS NOT NULL)");
    EXPECT_EQ(unknown.get("name"), "") << "see server/sql/statistics.sql";
    std::filesystem::remove_all(folder);
}

TEST(Platform, BeginsAnewBesideTheDataOfAnotherVersion) {
    const std::string folder = testing::TempDir() + "version_" + std::to_string(getpid()),
                      file = folder + "/platform.db";
    std::filesystem::create_directories(folder + "/users_image");
    std::ofstream(folder + "/users_image/Profile__1.jpg") << "Eva";
    server::open_platform(file);
    // The changed user_version makes the file look like that of another version, so the next
    // open_platform sets it aside and starts with new tables.
    Database::local().run_script("INSERT INTO Users (FIRST_NAME) VALUES ('Eva'); PRAGMA user_version=1");
    server::open_platform(file);
    EXPECT_TRUE(Database::local().run("SELECT 1 FROM Users").empty());
    // IDs begin at 1 again, so a picture left in place would appear as that of the next user 1. It
    // moves along with the old data.
    EXPECT_FALSE(std::filesystem::exists(folder + "/users_image/Profile__1.jpg")) << "for the next user 1";
    EXPECT_TRUE(std::filesystem::exists(folder + "/users_image.old/Profile__1.jpg"));
    EXPECT_EQ(Database(file + ".old").run("SELECT FIRST_NAME FROM Users").get("FIRST_NAME"), "Eva");
    std::filesystem::remove_all(folder);
}

// Each round marks its file as another version's, and the next open sets it aside. Ana's goes to
// .old in the second round and Eva's to .old2 in the third, while Gabi's stays in place. An older
// copy is never overwritten.
TEST(Platform, KeepsAllThatItSetsAside) {
    const std::string folder = testing::TempDir() + "aside_" + std::to_string(getpid()),
                      file = folder + "/platform.db";
    std::filesystem::create_directories(folder);
    for (const char* name : {"Ana", "Eva", "Gabi"}) {
        server::open_platform(file);
        Database::local().run("INSERT INTO Users (FIRST_NAME) VALUES (?)", {name});
        Database::local().run("PRAGMA user_version=1");
    }
    EXPECT_EQ(Database(file + ".old").run("SELECT FIRST_NAME FROM Users").get("FIRST_NAME"), "Ana");
    EXPECT_EQ(Database(file + ".old2").run("SELECT FIRST_NAME FROM Users").get("FIRST_NAME"), "Eva");
    std::filesystem::remove_all(folder);
}

// Runs the server's program to its end and returns all that it printed.
std::string output(const std::string& arguments) {
    // The shell splits the arguments, so callers quote them themselves. Errors are sent to the
    // same pipe as the normal output.
    const std::string command = SERVER_PROGRAM " " + arguments + " 2>&1";
    FILE* program = popen(command.c_str(), "r");
    std::string text;
    // fgetc returns an int so that EOF differs from each possible byte. The loop ends when the
    // program does, so this hangs if a server starts to listen.
    for (int c = fgetc(program); c != EOF; c = fgetc(program)) text += static_cast<char>(c);
    pclose(program);
    return text;
}

TEST(Platform, ListensWhereItWasToldOrNowhere) {
    const std::string data = "--data " + testing::TempDir() + "port_" + std::to_string(getpid());
    // 65536 is the first number too high, 99999999999 is too long for 32 bits, 8750x begins well,
    // and the shell turns '' into an empty argument.
    for (const char* port : {"99999", "65536", "-1", "99999999999", "8750x", "none", "''"})
        EXPECT_TRUE(output(data + " --port " + port).starts_with("--port takes a number from 0 to 65535."))
            << port;
    // nan is neither below 0 nor above 3600, so a check that only looks for values outside the
    // range would let it through.
    for (const char* wait : {"-1", "nan", "1e9", "soon"})
        EXPECT_TRUE(output(data + " --wait " + wait).starts_with("--wait takes a number from 0 to 3600."))
            << wait;
}

TEST(Platform, KeepsItsDataFromASecondServer) {
    const std::string folder = testing::TempDir() + "second_" + std::to_string(getpid()),
                      data = "--data " + folder, query = data + " --sql \"SELECT FIRST_NAME FROM Users\"";
    std::filesystem::create_directories(folder);
    // Others may read the folder at first, so the check below shows that the server itself closes
    // it to them.
    std::filesystem::permissions(folder, std::filesystem::perms(0755));
    int told[2];
    ASSERT_EQ(pipe(told), 0);
    const pid_t first = fork();
    if (first == 0) {
        // The first server prints into the pipe, and its first byte is the sign that it is ready.
        dup2(told[1], STDOUT_FILENO);
        execl(SERVER_PROGRAM, SERVER_PROGRAM, "--data", folder.c_str(), "--port", "0", nullptr);
        _exit(1);
    }
    // With this end closed, the read returns 0 if the server dies early, instead of waiting
    // forever.
    close(told[1]);
    char address = 0;
    ASSERT_EQ(read(told[0], &address, 1), 1) << "it is ready";
    EXPECT_EQ(std::filesystem::status(folder).permissions(), std::filesystem::perms::owner_all)
        << "and from the machine's other users";

    // The tables of another version: a newer server would set them aside.
    output(data + " --sql \"INSERT INTO Users (FIRST_NAME) VALUES ('Ana'); PRAGMA user_version=1\"");
    // Both options would replace the data, so they are refused while the first server runs. A
    // plain --sql is allowed beside it and, as the query below shows, leaves the tables in place
    // despite their version.
    for (const char* how : {" --fresh", " --demo"})
        EXPECT_EQ(output(data + " --port 0" + how),
                  "server: Another server is using the data in " + folder + ".\n");
    EXPECT_EQ(output(query), "FIRST_NAME\nAna\n");
    EXPECT_NE(output(query + " --fresh").find("--sql keeps the data"), std::string::npos);
    EXPECT_EQ(output(query), "FIRST_NAME\nAna\n");

    // The process is killed and waited for before its folder goes, so it cannot write there any
    // more.
    kill(first, SIGKILL);
    waitpid(first, nullptr, 0);
    close(told[0]);
    std::filesystem::remove_all(folder);
}

TEST(Platform, LosesNoAnsweredWriteWhenKilled) {
    const std::string file = testing::TempDir() + "killed_" + std::to_string(getpid()) + ".db";
    server::open_platform(file);
    int told[2];
    ASSERT_EQ(pipe(told), 0);
    const pid_t writer = fork();
    if (writer == 0) {
        // The child opens a connection of its own, because an SQLite connection must not be
        // carried across a fork.
        Database database(file);
        for (char answer = 'x';;) {
            database.run("INSERT INTO Outbox (CHANNEL) VALUES ('sms')");
            // The byte is sent after run has returned, so it stands for a write that a phone would
            // have been told about.
            if (write(told[1], &answer, 1) != 1) _exit(1);
        }
    }
    close(told[1]);
    char answer = 0;
    int answered = 0;
    for (; answered < 500 && read(told[0], &answer, 1) == 1; answered++) {
    }
    // The kill comes while the child is still writing. Bytes already in the pipe are counted
    // afterwards, for those writes were answered too.
    kill(writer, SIGKILL);
    while (read(told[0], &answer, 1) == 1) answered++;
    waitpid(writer, nullptr, 0);
    close(told[0]);
    server::open_platform(file);
    // There may be more rows than answers: the kill can fall between a write and its byte. Fewer
    // would mean a lost write.
    EXPECT_GE(std::stoi(Database::local().run("SELECT COUNT(*) AS N FROM Outbox").get("N")), answered);
    for (const char* ending : {"", "-wal", "-shm"}) std::filesystem::remove(file + ending);
}

}  // namespace
