#pragma once
#include <string>

#include "app/display/displays.h"
#include "screens/chat/chat_bubbles.h"
#include "screens/chat/chat_input.h"
#include "screens/chat/conversation.h"

namespace app {

// The chat of a trip: a control on the map that blinks when the other person has written, and the
// conversation that it opens over the whole screen. It goes with the conversation, whatever ends that.
//
//     static Chat chat{"Driver_Passenger", "chat_with_driver", "hide_chat2"};
class Chat {
  public:
    // `control` opens it, `way_back` closes it.
    Chat(const std::string& name, std::string control, std::string way_back);

    void create(int place);  // with the screen: the control, at that place of the left column
    void begin();            // once `trip` is known, however often

    bool is_open() const { return bool(all_); }
    void end_with_trip();
    void close();    // what is typed or spoken is there again the next time
    bool go_back();  // closes what is on top of it, or it; false when it isn't open

  private:
    void tell_unsent();
    void open();
    void blink(bool on);
    void hear(bool is_news);
    void show_messages();
    Bubble bubble(size_t place) const;
    void draw_row(const RowEvent&);

    std::string name_, control_name_, way_back_;
    Conversation talk_;
    ChatInput input_;
    Object control_;
    Object all_, list_;  // none while it is closed
    size_t listed_ = 0;  // messages
};

bool leave_chat();  // for the back key; false when none is open

}  // namespace app
