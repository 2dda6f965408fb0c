#pragma once
#include <functional>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "app/platform/query.h"
#include "screens/chat/chat_message.h"
#include "screens/ride/trip.h"

// What the passenger and the driver of a trip write to each other while he is on his way to the pickup. It
// goes on until that one starts or is cancelled, or its user signs off, whatever he does meanwhile.
namespace app {

class Conversation {
  public:
    // `name` is that of the chat. `on_change` runs as if the user had just touched something; `is_news` says
    // that the other person has written.
    Conversation(const std::string& name, const Trip&, std::function<void(bool is_news)> on_change);

    const Trip& trip() const { return trip_; }
    bool goes_on() const;

    // From the device first, then as they come. The places of those that are there stay.
    const std::vector<ChatMessage>& messages() const { return messages_; }
    bool is_mine(const ChatMessage& message) const { return message.sender == user_; }
    // A message shows at once, and goes out until the server has it, as long as the conversation goes on: one
    // after the other, in their order, and never twice. Without network it waits in a temporary file, also
    // over a restart of the app but not over a sign-off, and goes when the server answers again. `held_up`
    // is what the network has failed: it shows "Not sent". `lost` never goes any more, which its user is
    // told.
    enum class State { arrived, on_its_way, held_up, lost };
    State state_of(const ChatMessage&) const;
    void say(const std::string& text);
    void send_picture(const std::string& number);               // its file is chat_file(number, ".jpg")
    void send_voice(const std::string& number, double length);  // recorded into chat_recording(number)
    void send_again();                                          // at once

    // Once the trip has started or ended without them: those that the other person never gets.
    std::vector<ChatMessage> unsent() const;

  private:
    std::function<void()> while_it_runs(std::function<void()> work);
    std::string history_key() const;
    void keep(const ChatMessage&);

    void listen();
    void hear();
    void read(const std::string& unread);
    void take(const std::vector<ChatMessage>&);
    void mark_read(const std::string& ids);
    void pause();

    void add(ChatMessage);
    void send_next();
    void send(const ChatMessage&);
    void insert(const std::string& number);
    void inserted(const std::string& number);
    void arrived(ChatMessage&, const std::string& id);
    void failed(const std::string& number);
    ChatMessage* find(const std::string& number);

    std::string name_;
    std::function<void(bool)> on_change_;
    std::shared_ptr<int> lives_ = std::make_shared<int>();  // what it has asked for ends with it
    Response Resp_Messages_Received_, Resp_Messages_, Confirmation_Data_, Confirmation_ReadDate_Updated_;

    Trip trip_;          // as it was when they began
    double newest_ = 0;  // the id up to which this phone knows all that was said
    int quiet_ = 0;      // questions without news since it was read
    std::string id_, user_;
    std::vector<ChatMessage> messages_;
    std::set<std::string> known_;  // ids that the server has told

    std::string on_its_way_;  // the number of the one message that is; "" for none
    bool is_held_up_ = false;
    double next_try_ = 0, pause_ms_ = 0;
};

std::string chat_recording(const std::string& number);

}  // namespace app
