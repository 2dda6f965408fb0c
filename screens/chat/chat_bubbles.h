#pragma once
#include <functional>
#include <string>

#include "screens/chat/conversation.h"

// How a message stands in the list of a chat, which is as wide as the screen. Each knows its height before it
// is drawn: only those in view are.
namespace app {

struct Bubble {
    const ChatMessage& message;
    const ChatMessage* before = nullptr;  // the one above it
    bool is_mine = false, before_is_mine = false;
};

double bubble_height(const Bubble&);

struct BubbleCalls {
    std::function<void()> send_again;
    std::function<void()> file_has_come;  // a picture or voice note that this phone didn't have
};
void draw_bubble(const Bubble&, Conversation::State, const BubbleCalls&);

}  // namespace app
