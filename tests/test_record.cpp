/*
 * Feeds answers written like Lua assignments to a Response and checks what its record, flags and
 * state say afterwards. Each test passes text to read_answer, then reads columns by name and rows
 * counted from 1. One well-formed answer with two rows serves several tests: for plain reading, as
 * the old content that a refused answer must wipe, and as the source of copies that must outlive
 * the next answer.
 */
#include "app/values/record.h"

#include <gtest/gtest.h>

#include "app/values/numbers.h"

using namespace app;

namespace {

const std::string two_users =
    R"(V_DB_REC={FIELDCOUNT=2,RECORDCOUNT="2",FIELDS={NAME={"id","Email"}},ID={"7","8"},EMAIL={nil,"b@x"}};)"
    R"(V_DB_WARNINGERROR=false;)";

TEST(Record, ReadsRowsByColumnNameAndMissesNothingElse) {
    Response v{" V"};
    ASSERT_TRUE(v.read_answer(two_users));
    EXPECT_TRUE(v.found() && v.done() && !v.none() && !v.failed());
    EXPECT_EQ(v.DB_REC.RECORDCOUNT, 2);
    EXPECT_EQ(v.DB_REC.FIELDCOUNT, 2);
    EXPECT_EQ(v.DB_REC.FIELDS.NAME[2].text(), "Email");
    EXPECT_EQ(_Val(v.DB_REC["ID"][2]), 8);
    EXPECT_EQ(v.DB_REC["EMAIL"].size(), 2);
    EXPECT_EQ(v.DB_REC["EMAIL"][2].text(), "b@x");
    // A nil cell, row 0, row 3 of two, and a name that exists only inside FIELDS all have to read
    // as missing.
    for (const Value& absent :
         {v.DB_REC["EMAIL"][1], v.DB_REC["ID"][0], v.DB_REC["ID"][3], v.DB_REC["NAME"][1]})
        EXPECT_TRUE(absent.missing());
    EXPECT_TRUE(v.DB_WARNINGERROR == false);
}

TEST(Record, AcceptsTheWholeGrammar) {
    // The escapes are decimal: \126 is ~, \65 is A and \066 is B, so the first case ends in "~~
    // AB". Numbers keep their spelling, so -2.50 and 1e3 are compared as text.
    const struct {
        const char* text;
        const char* value;  // of column A, row 2
    } cases[] = {
        {R"(V_DB_REC={A={"x","say \"hi\"\\ \n\126~ \65\066"}})", "say \"hi\"\\ \n~~ AB"},
        {R"(V_DB_REC = { A = { 1 ; -2.50 ; } , } ;)", "-2.50"},
        {R"(V_DB_REC={["A"]={[2]="b",[1]="a"}})", "b"},
        {R"(V_DB_REC={A={nil,true}}V_DB_WARNINGERROR=falseV_DB_WARNINGERRORMESSAGE="")", "true"},
        {R"(V_DB_REC={}V_DB_REC.A={"x"}V_DB_REC.A[2]=1e3V_DB_REC["B"].C={})", "1e3"},
        {R"(V_DB_REC.A[2]="made on the way")", "made on the way"},
        {R"(V_DB_REC={A={"1","old"}};V_DB_REC={A={"1","new"}})", "new"},
    };
    for (const auto& [text, value] : cases) {
        Response v{"V"};
        EXPECT_TRUE(v.read_answer(text)) << text;
        EXPECT_EQ(v.DB_REC["A"][2].text(), value) << text;
    }
}

TEST(Record, RefusesEverythingElseAndEmptiesTheRecord) {
    for (const std::string text :
         {"", "<html>error</html>", "os.exit()", "W_DB_REC={}", "V_DB_RECORD={}", "V_DB_REC=", "V_DB_REC=5",
          "V_DB_REC={A={\"x\"}", "V_DB_REC={A=\"x}", "V_DB_REC={A=\"x\\", "V_DB_REC={A=f()}",
          "V_DB_REC={} and more", "V_DB_REC={};UserID=1", "V_DB_WARNINGERROR=1", "V_DB_REC={[0]=1}",
          "V_DB_REC.A.=1", "V_DB_REC={A=x}", "V_DB_REC={A=-}", "V_DB_REC={[99999999999999999999]=1}"}) {
        Response v{"V"};
        // A good answer goes in first, so the checks below prove that the refusal clears old
        // content, not just that nothing was ever set.
        v.read_answer(two_users);
        EXPECT_FALSE(v.read_answer(text)) << text;
        EXPECT_TRUE(v.failed() && !v.none() && !v.found() && !v.done()) << text;
        EXPECT_FALSE(v.DB_REC.exists()) << text;
        EXPECT_FALSE(v.DB_WARNINGERROR.is_set()) << text;
    }
    Response v{"V"};
    // Nesting this deep has to end in a refusal; a parser that recursed once for each brace could
    // run out of stack.
    EXPECT_FALSE(v.read_answer("V_DB_REC=" + std::string(100'000, '{')));
}

TEST(Record, TellsNoRowFromARefusedStatementAndFromNoAnswerYet) {
    Response v{"V"};
    EXPECT_FALSE(v.none() || v.found() || v.failed() || v.done());
    // Before an answer the flag is neither true nor false, so both comparisons have to hold.
    EXPECT_TRUE(v.DB_WARNINGERROR != false && v.DB_WARNINGERROR != true);

    v.read_answer("V_DB_REC={FIELDCOUNT=0,RECORDCOUNT=0,FIELDS={}};V_DB_WARNINGERROR=false;");
    EXPECT_TRUE(v.none() && v.done() && !v.failed());

    // The row and its count of 1 must not show once the error flag is true.
    v.read_answer(
        R"(V_DB_REC={RECORDCOUNT=1,ID={"1"}};V_DB_WARNINGERROR=true;V_DB_WARNINGERRORMESSAGE="no")");
    EXPECT_TRUE(v.failed() && !v.done() && !v.none());
    EXPECT_EQ(v.DB_REC.RECORDCOUNT, 0);
    EXPECT_EQ(v.DB_WARNINGERRORMESSAGE, "no");
}

TEST(Record, AKeptCopyStaysWhenTheNextAnswerComes) {
    Record kept;
    {
        Response v{"V"};
        v.read_answer(two_users);
        kept = v.DB_REC;
        // Taken before fail(), which replaces the text that v holds.
        const std::string cached = v;
        v.fail("no connection");
        EXPECT_EQ(v.text(), "Network error:no connection");
        EXPECT_TRUE(v.read_answer(cached) && v.found());  // a copy kept on the device
        v.read_answer("V_DB_REC={}");
    }
    EXPECT_EQ(kept["ID"].list(), (List{"7", "8"}));
}

}  // namespace
