/*
 * Runs the outbox against a local server while the engine's clock is held, so waiting times pass
 * only when a test moves the clock. A booked statement reaches the server's handler as base64, is
 * noted in arrived and gets its reply from answers; the outcome comes back through the "booking"
 * handler, which adds it to told. Tests therefore fill answers first, then book or keep, let the
 * requests settle or time pass, and read both logs.
 */
#include "app/platform/outbox.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <map>
#include <mutex>

#include "app/values/encoding.h"
#include "app/values/globals.h"
#include "app/values/storage.h"
#include "engine/clock.h"
#include "engine/http.h"
#include "tests/full_device.h"
#include "tests/small_server.h"

using namespace app;

namespace {

const std::string done = "~~#v#~~_DB_REC={RECORDCOUNT=0};~~#v#~~_DB_WARNINGERROR=false;",
                  refused = "~~#v#~~_DB_REC={RECORDCOUNT=0};~~#v#~~_DB_WARNINGERROR=true;";

// What is booked stands in "BOOK 'what'"; the server answers each of them as it is told here.
class Outbox : public testing::Test {
  protected:
    Outbox() {
        mkdtemp(folder.data());
        _Set_Device_Folders({folder, folder, ""});
        _ASP_Set_DB_Pwd("DodeRoz", "secret");
        server.routes.Get("/test_data.asp",
                          [&](const httplib::Request& request, httplib::Response& response) {
                              const std::string what = _Dec_base64(request.get_param_value("DB64"));
                              const std::lock_guard one_at_a_time(turn);  // they come in threads of their own
                              arrived += what + " ";
                              // A statement without an entry in answers gets an empty reply, which
                              // is how a test plays a server that says nothing of use.
                              response.set_content(_Enc_base64(answers[what]), "text/plain");
                          });
        server.open();
        engine::clock_hold();
        on_due_state("booking", [&](const DueState& state) {
            const char* how = state.how == DueState::How::late ? " late, "
                              : state.is_done()                ? " done, "
                                                               : " again, ";
            // Each report ends in a comma, so counting commas in told counts reports.
            told += state["what"] + how;
            refusals = state.refusals;
        });
    }
    ~Outbox() override { std::filesystem::remove_all(folder); }

    DueId book(double user, const std::string& what, const std::string& about = "") {
        return send_until_answered(user, {"*BOOK '@@what@@'"}, {{"what", what}}, "booking", about);
    }
    // Stores a statement without sending it. The id is needed later for send_due or forget_due; 0
    // means that it could not be stored.
    static DueId keep(const char* what) {
        return keep_due(7, {"*BOOK '@@what@@'"}, {{"what", what}}, "booking");
    }
    static void settle() {
        EXPECT_TRUE(pump_until([] { return engine::http_pending() == 0; }));
    }
    // Empties both logs first, so afterwards they hold only what happened in this time. Each
    // second is settled before the next begins; one big step would leave no room for several
    // attempts in a row.
    void pass(double seconds) {
        arrived = told = "";
        for (double passed = 0; passed < seconds; ++passed) {
            engine::clock_advance(1000);
            settle();
        }
    }

    std::string folder = (std::filesystem::temp_directory_path() / "outbox_XXXXXX").string();
    std::mutex turn;
    std::map<std::string, std::string> answers;
    std::string arrived, told;
    int refusals = 0;    // as told last
    SmallServer server;  // goes first: it uses the others
};

TEST_F(Outbox, NothingWaitsBehindWhatFails) {
    answers = {{"BOOK 'refused'", refused}, {"BOOK 'good'", done}};
    for (const char* what : {"silent", "refused", "good"}) book(7, what);
    settle();
    for (const char* news : {"silent late", "refused late", "good done"})
        EXPECT_NE(told.find(news), told.npos) << news;
    EXPECT_TRUE(is_due(7));
    pass(8);
    // Waits of 1, 2 and 4 seconds end at 1, 3 and 7, so eight seconds hold three reports, all from
    // "refused".
    EXPECT_EQ(std::count(told.begin(), told.end(), ','), 3) << "refused again after 1, 3 and 7 seconds";
    pass(3600);
    EXPECT_LT(std::count(told.begin(), told.end(), ','), 12) << "ever more rarely";
    EXPECT_GT(refusals, 3);

    answers = {{"BOOK 'refused'", done}, {"BOOK 'silent'", done}};
    pass(3600);
    EXPECT_EQ(told, "silent done, refused done, ");
    EXPECT_EQ(refusals, 0) << "what is done is not refused";
    EXPECT_FALSE(is_due(7));
    EXPECT_EQ(_Dir("$D_", "Outbox"), "");
}

TEST_F(Outbox, OnlyTheSameThingKeepsItsOrder) {
    book(7, "one", "home");
    book(7, "two", "home");
    book(8, "of another user", "home");
    settle();
    // "one" has no answer yet, so "two", booked about the same thing for the same user, must not
    // have been sent at all.
    EXPECT_EQ(arrived.find("two"), arrived.npos);
    EXPECT_NE(arrived.find("of another user"), arrived.npos);
    EXPECT_TRUE(is_due(7, "home") && !is_due(7, "work") && !is_due(9, "home"));
    answers = {{"BOOK 'one'", done}, {"BOOK 'two'", done}, {"BOOK 'of another user'", done}};
    pass(6);
    // A missing report gives npos, which also compares as greater; that both are through shows in
    // is_due below.
    EXPECT_LT(told.find("one done"), told.find("two done"));
    EXPECT_FALSE(is_due(7) || is_due(8));
}

TEST_F(Outbox, WhatWaitsForSomethingElseComesLaterOrNever) {
    answers = {{"BOOK 'charged'", done}, {"BOOK 'third'", done}};
    const DueId waiting = keep("charged"), given_up = keep("given up");
    UserID = 8;
    book(8, "third");
    settle();
    UserID = 9;  // it is sent for its user, whoever is signed in
    send_due(waiting);
    settle();
    forget_due(given_up);
    EXPECT_EQ(arrived, "BOOK 'third' BOOK 'charged' ");
    EXPECT_FALSE(is_due(7) || is_due(8));

    const DueId refused = keep("refused on a full phone");
    fill_device(true);
    EXPECT_EQ(keep("unkept"), 0);
    // Forgetting has to work while the device is still full, or the stored entry would remain in
    // the Outbox folder.
    forget_due(refused);
    fill_device(false);
    EXPECT_FALSE(is_due(7));
    EXPECT_EQ(_Dir("$D_", "Outbox"), "") << "it would be sent at the next start";
}

}  // namespace
