#pragma once
#include <map>
#include <memory>
#include <string>

#include "app/display/displays.h"
#include "screens/chat/chat_bubbles.h"
#include "screens/chat/chat_input.h"
#include "screens/chat/conversation.h"

namespace app {

// The chat of a trip: a control on the map that blinks when the other person has written, and the
// conversation that it opens over the whole screen. It goes with the conversation, whatever ends that. Those
// of other trips go on meanwhile.
//
//     static Chat chat{"Driver_Passenger", "chat_with_driver", "hide_chat2"};
class Chat {
  public:
    // `control` opens it, `way_back` closes it.
    Chat(const std::string& name, std::string control, std::string way_back);

    void create(int place);   // with the screen: the control, at that place of the left column
    void begin(const Trip&);  // shows what is said in this one, however often; others go on

    bool is_open() const { return bool(all_); }
    void end_with_trips();
    void close();    // what is typed or spoken is there again the next time
    bool go_back();  // closes what is on top of it, or it; false when it isn't open

  private:
    // What is said in one trip, and what is being typed there.
    struct Talk {
        Talk(Chat&, const Trip&);
        Conversation said;
        ChatInput input;
    };
    void end(Talk&);
    void open();
    void blink(bool on);
    void hear(const Talk&, bool is_news);
    void show_messages();
    Bubble bubble(size_t place) const;
    void draw_row(const RowEvent&);

    std::string name_, control_name_, way_back_;
    std::map<std::string, std::unique_ptr<Talk>> talks_;  // by the code of the trip
    Talk* talk_ = nullptr;                                // the one that shows
    Object control_;
    Object all_, list_;  // none while it is closed
    size_t listed_ = 0;  // messages
};

bool leave_chat();  // for the back key; false when none is open

}  // namespace app
