/*
 * Checks how a chat message is told apart as picture, voice or text, and how it survives its trips
 * through the stored history and the server's answer. Messages are written with history_record or
 * enciphered_body, read back, and compared mostly through told, which flattens one into a line of
 * text.
 */
#include "screens/chat/chat_message.h"

#include <gtest/gtest.h>

#include "app/values/encoding.h"
#include "app/values/globals.h"

using namespace app;

namespace {

// Number and posting time are left out, so a test that cares about them compares them separately.
std::string told(const ChatMessage& m) {
    const std::string kind = m.is_picture() ? "picture" : m.is_voice() ? "voice" : "text";
    return m.id + "/" + m.sender + "/" + m.name + "/" + m.content + "/" + kind;
}

TEST(ChatMessage, IsWhatComesWithIt) {
    struct Row {
        std::string content;
        double width, height, length;
        std::string kind;
    };
    // The name must have the right form and the matching measure must be there: a .jpg needs its
    // width and height, a .wav its length. A path, an empty name or a query makes it plain text
    // again.
    for (const Row& row : {Row{"notification_A1.jpg", 640, 480, 0, "picture"},
                           {"notification_A1.wav", 0, 0, 1500, "voice"},
                           {"notification_A1.jpg", 0, 0, 0, "text"},
                           {"notification_A1.wav", 640, 480, 0, "text"},
                           {"notification_../../etc.jpg", 640, 480, 0, "text"},
                           {"notification_.jpg", 640, 480, 0, "text"},
                           {"notification_A1.jpg?x=.jpg", 640, 480, 0, "text"},
                           {"A1.jpg", 640, 480, 0, "text"}})
        EXPECT_EQ(
            told({.content = row.content, .width = row.width, .height = row.height, .length = row.length}),
            "///" + row.content + "/" + row.kind);
}

TEST(ChatMessage, OutlivesTheHistoryWhateverItSays) {
    for (const std::string text :
         {"", "a · b ² c", "100 %B7 · %25", "two\nlines | and a bar", " ", "ñ😀שלום", "·²·"}) {
        const ChatMessage said{
            .id = "7", .number = "N", .sender = "User1", .name = "Ana · R²", .content = text};
        // The texts contain the marks that divide the history (· ² |). The second record shows
        // that none of them shifts where the next message begins.
        const auto read = messages_of_history(history_record(said) + history_record({.id = "8"}));
        ASSERT_EQ(read.size(), 2U) << text;
        EXPECT_EQ(told(read[0]), told(said));
    }
}

TEST(ChatMessage, StandsOnceInTheHistory) {
    const auto record = [](const std::string& id, const std::string& number, const std::string& text) {
        return history_record({.id = id, .number = number, .sender = "User1", .content = text});
    };
    std::string all;
    // "mine" comes first without an id, then as 6 under the same number N1, and stays one message
    // that has the id. The second 5 is dropped. Two records with neither id nor number can't be
    // matched, so both stay.
    for (const auto& message : messages_of_history(
             "·  · " + record("", "N1", "mine") + record("5", "", "yours") + record("6", "N1", "mine") +
             record("5", "", "yours") + "·User2²Ana|without an id²0²0²0²20260305142000" +
             "·User2²Ana|nor this one²0²0²0²20260305142000"))
        all += message.id + message.content + ";";
    EXPECT_EQ(all, "6mine;5yours;without an id;nor this one;");
}

TEST(ChatMessage, IsCalledByItsIdAlone) {
    const auto row = [](const std::string& id) {
        return id + "~~F~~0~~F~~1~~F~~~~F~~T~~F~~~~F~~User2~~F~~0~~F~~0~~F~~0";
    };
    // A damaged part after a good row is skipped, but an answer that begins with one yields no
    // ids, even if a good row follows.
    const std::pair<std::string, std::string> cases[] = {
        {row("12"), "|12|"},
        {row("12") + "|" + row("15"), "|12||15|"},
        {row("12") + "|x|" + row("15"), "|12||15|"},
        {"", ""},
        {"ERR|" + row("12"), ""},
        {"a~~F~~b|" + row("12"), ""},
    };
    for (const auto& [answer, ids] : cases) EXPECT_EQ(unread_messages(answer), ids) << answer;
}

TEST(ChatMessage, ComesFromTheServer) {
    const std::string body = enciphered_body({.name = "Dario", .content = "a | b"});
    Response answer{"V"};
    ASSERT_TRUE(answer.read_answer(
        R"(V_DB_REC={RECORDCOUNT=3,ID={"1","2","3"},NUMBER={"N","",""},SENDER={"User2","User2","User2"},)"
        R"(POSTED={"20260305142000","20260305142000",""},MESSAGE={")" +
        body + R"(","12345",")" + body +
        R"("},W_IMG={"0","0","0"},H_IMG={"0","0","0"},AUDIO_LENGTH={"0","0","0"}};)"));
    const auto messages = messages_of(answer.DB_REC);
    ASSERT_EQ(messages.size(), 3U);
    EXPECT_EQ(told(messages[0]), "1/User2/Dario/a | b/text");
    EXPECT_EQ(messages[0].number, "N");
    EXPECT_EQ(messages[0].posted.size(), 14U);
    // The second body can't be deciphered and the third has no posting time. Both keep their place
    // in the list, with an empty sender.
    for (const size_t unreadable : {1, 2}) EXPECT_EQ(messages[unreadable].sender, "");
}

}  // namespace
