#pragma once
#include <string>
#include <vector>

#include "app/values/record.h"

// What one says in a chat, and the two forms in which it travels: the server's record and the history that
// the device keeps.
namespace app {

struct ChatMessage {
    std::string id;       // the server's; "" while it doesn't have the message
    std::string number;   // made by the phone that sends it: the server takes a repeat for what it is
    std::string sender;   // "User12"
    std::string name;     // the sender's
    std::string content;  // the text, or the name of the file that holds the picture or the sound
    double width = 0, height = 0;  // of a picture, in pixels
    double length = 0;             // of a voice note, in milliseconds
    std::string posted;            // "yyyymmddhhmmss", as the clock of this device had it
    double trip = 0;               // in which it was said, if on this device

    // Told by what came with the content: a text that looks like the name of a file is a text.
    bool is_picture() const;
    bool is_voice() const;
    bool is_text() const { return !is_picture() && !is_voice(); }
    std::string day() const { return posted.substr(0, 8); }
    std::string time() const;  // "14:20"
};

// The file of a picture (".jpg") or voice note (".wav") that has this number.
std::string chat_file(const std::string& number, const std::string& ending);

// "Ana Torres|the content", enciphered.
std::string enciphered_body(const ChatMessage&);

// What the chat endpoint tells: the ids of what somebody hasn't read, as "|12||15|". "" where that is
// nothing, or where the answer is some other text.
std::string unread_messages(const std::string& answer);
// Of the statement chat_messages. One that can't be read has an id and no sender.
std::vector<ChatMessage> messages_of(const Record&);

// The history grows at its end. A later record with the number or id of an earlier one takes its place.
std::string history_record(const ChatMessage&);
std::vector<ChatMessage> messages_of_history(const std::string& history);

}  // namespace app
