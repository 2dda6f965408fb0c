/*
 * Turns messages into text and back in two forms: the rows and enciphered bodies exchanged with
 * the server, and a history in which records follow one another in a single string. In both, name
 * and content are joined by a "|" that take_body() splits again. The history escapes its own
 * separators within that part, and reading it keeps one message per number or id, the latest
 * record winning. Content counts as a picture or voice note only if it also has the form of a chat
 * file's name.
 */
#include "screens/chat/chat_message.h"

#include <algorithm>
#include <cctype>
#include <map>

#include "app/values/build_settings.h"
#include "app/values/dates.h"
#include "app/values/encoding.h"
#include "app/values/globals.h"
#include "app/values/numbers.h"
#include "app/values/text.h"

namespace app {
namespace {

const std::string _Enc1 = build::chat_keys.first, _Enc2 = build::chat_keys.second;
const std::string file_start = "notification_";

// Nothing that could lead out of the folder of the pictures, there or here.
bool is_chat_file(const std::string& name, const std::string& ending) {
    if (!name.starts_with(file_start) || !name.ends_with(ending)) return false;
    // Between start and ending there must be 1 to 100 letters, digits or "_". So
    // "notification_12.jpg" passes with "12", while "notification_../a.jpg" fails at its first
    // dot. The test for c < 128 keeps it to ASCII, whatever isalnum() makes of other bytes in the
    // present locale.
    const size_t begin = file_start.size(), end = name.size() - ending.size();
    return begin < end && end - begin <= 100 &&
           std::all_of(name.begin() + long(begin), name.begin() + long(end),
                       [](unsigned char c) { return c < 128 && (std::isalnum(c) || c == '_'); });
}

// The name ends at the first "|".
void take_body(ChatMessage& message, const std::string& body) {
    const size_t bar = body.find('|');
    // Later bars belong to the content: "A|b|c" gives the name "A" and the content "b|c". Without
    // a bar all of it is content and the name stays as it was.
    if (bar != body.npos) message.name = body.substr(0, bar);
    message.content = bar == body.npos ? body : body.substr(bar + 1);
}

}  // namespace

bool ChatMessage::is_picture() const { return width > 0 && height > 0 && is_chat_file(content, ".jpg"); }
bool ChatMessage::is_voice() const { return length > 0 && is_chat_file(content, ".wav"); }

std::string ChatMessage::time() const {
    // Hour and minute are the characters 8 to 11, so a stamp that goes on with 1405 after its day
    // gives "14:05". Without the test, substr() would throw for a stamp shorter than 8.
    return posted.size() < 12 ? "" : posted.substr(8, 2) + ":" + posted.substr(10, 2);
}

std::string chat_file(const std::string& number, const std::string& ending) {
    return file_start + number + ending;
}

std::string enciphered_body(const ChatMessage& message) {
    return _dEnc(message.name + "|" + message.content, _Enc1, _Enc2);
}

// ---- the server's answers

std::string unread_messages(const std::string& answer) {
    constexpr double fields = 10;
    constexpr size_t longest = 2000;  // the list travels in an address; the rest comes with the next answer
    std::string ids;
    for (const std::string& row : _String_to_Table(answer, "|")) {
        const List field = _String_to_Table(row, "~~F~~");
        const bool is_message = field.count() == fields;
        if (ids.empty() && !is_message) return "";  // some other text
        // Looked at before an id is added, so the list may pass the limit by one id but never ends
        // in the middle of one. Ids 5 and 7 give "|5||7|".
        if (ids.size() > longest) break;
        if (is_message) ids += "|" + field[1] + "|";
    }
    return ids;
}

std::vector<ChatMessage> messages_of(const Record& record) {
    std::vector<ChatMessage> messages;
    for (const Row row : record) {
        ChatMessage message;
        message.id = row["ID"];
        const std::string body = _dDen(row["MESSAGE"], _Enc1, _Enc2), posted = row["POSTED"];
        // A row without a time or a readable body still gives a message, which has nothing but its
        // id.
        if (!posted.empty() && !body.empty()) {
            take_body(message, body);
            message.number = row["NUMBER"];
            message.posted = local_stamp(posted);
            message.sender = row["SENDER"];
            message.width = _Val(row["W_IMG"]);
            message.height = _Val(row["H_IMG"]);
            message.length = _Val(row["AUDIO_LENGTH"]);
        }
        messages.push_back(std::move(message));
    }
    return messages;
}

// ---- the history

namespace {

const std::string record_separator = "·", history_separator = "²";

// "%" first when they are written, and last when they are read.
struct Escape {
    std::string plain, written;
};
// If "%" were written last, the "%B7" made from a separator would turn into "%25B7". If it were
// read first, a "%B7" that somebody typed, and that is kept as "%25B7", would end up as a
// separator instead of coming back as typed.
const Escape escapes[] = {{"%", "%25"}, {record_separator, "%B7"}, {history_separator, "%B2"}};

std::string escaped(std::string text) {
    for (const Escape& escape : escapes) text = replace_plain(text, escape.plain, escape.written);
    return text;
}

std::string unescaped(std::string text) {
    for (auto escape = std::rbegin(escapes); escape != std::rend(escapes); ++escape)
        text = replace_plain(text, escape->written, escape->plain);
    return text;
}

ChatMessage message_of_record(const std::string& record) {
    // Fields count from 1, in the order in which history_record() writes them; the two have to
    // change together.
    const List field = _String_to_Table(record, history_separator);
    ChatMessage message;
    message.sender = field[1];
    take_body(message, unescaped(field[2]));
    message.width = _Val(field[3]);
    message.height = _Val(field[4]);
    message.length = _Val(field[5]);
    message.posted = field[6];
    message.id = field[7];
    message.number = field[8];
    message.trip = _Val(field[9]);
    return message;
}

}  // namespace

std::string history_record(const ChatMessage& message) {
    // Each record brings its own separator in front, so records can simply be strung together.
    // Only name and content are escaped: the other fields must not contain a separator.
    std::string record = record_separator + message.sender;
    for (const std::string& field :
         {escaped(message.name + "|" + message.content), _Str(message.width), _Str(message.height),
          _Str(message.length), message.posted, message.id, message.number, _Str(message.trip)})
        record += history_separator + field;
    return record;
}

std::vector<ChatMessage> messages_of_history(const std::string& history) {
    std::vector<ChatMessage> messages;
    std::map<std::string, size_t> places;
    for (const std::string& record : _String_to_Table(history, record_separator)) {
        if (_Trim(record).empty()) continue;
        ChatMessage message = message_of_record(_Trim(record));
        // key refers into message, so it has to be read before the message is moved away.
        const std::string& key = message.number.empty() ? message.id : message.number;
        // emplace() leaves a key that is already there alone and gives its place. The numbers A,
        // B, A thus make two messages, with the later A standing where the first one was. Messages
        // with neither number nor id can't be told apart, so each of them is kept.
        const auto [place, is_new] = places.emplace(key, messages.size());
        if (is_new || key.empty()) {
            messages.push_back(std::move(message));
        } else {
            messages[place->second] = std::move(message);
        }
    }
    return messages;
}

}  // namespace app
