#pragma once
#include <functional>
#include <string>
#include <utility>

#include "app/display/registry.h"
#include "screens/chat/conversation.h"

namespace app {

// The foot of a chat, where people type, translate, attach pictures and speak.
class ChatInput {
  public:
    ChatInput(std::string chat, Conversation& talk) : chat_(std::move(chat)), talk_(talk) {}

    static constexpr double top = 856;  // of the screen
    void create(Object chat);
    void end();     // what is typed or spoken is there again the next time
    void forget();  // or not
    bool has_voice_note() const { return !spoken_.number.empty(); }  // spoken, and neither sent nor dropped
    bool go_back();                                                  // closes the menu, if it is open

  private:
    void create_typing();
    void send_typed();
    void translate();
    void say(const std::string& text);

    void open_menu();
    void attach(void (*get_photo)(const std::string& file, std::function<void(bool)>));

    void create_recorder();
    void show_recording();
    void recorded(const std::string& file);
    void preview();
    void end_preview();
    void show_typing();

    std::string chat_;
    Conversation& talk_;
    Object all_, typing_, text_, translate_icon_, record_icon_, speaking_, menu_;
    std::string typed_;  // while the chat is closed
    struct Spoken {
        std::string number;
        double length = 0;  // 0: still being spoken
    } spoken_;
};

}  // namespace app
