#include "screens/chat/chat.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "app/display/dialogs.h"
#include "app/display/displays.h"
#include "app/display/layout.h"
#include "app/display/properties.h"
#include "app/display/screens.h"
#include "app/display/visit.h"
#include "app/platform/photos.h"
#include "app/values/dictionary.h"
#include "app/values/text.h"
#include "screens/chat/voice_notes.h"
#include "screens/maps/drive_map.h"
#include "screens/ride/trip.h"

namespace app {

static std::vector<Chat*>& chats() {
    static std::vector<Chat*> all;
    return all;
}

// Whatever ends the conversation leads to another screen, or to the same one anew.
static void leave_chats() {
    for (Chat* chat : chats()) {
        chat->end_with_trip();
        chat->close();
    }
}

Chat::Chat(const std::string& name, std::string control, std::string way_back)
    : name_(name),
      control_name_(std::move(control)),
      way_back_(std::move(way_back)),
      talk_(name, [this](bool is_news) { hear(is_news); }),
      input_(name, talk_) {
    chats().push_back(this);
}

void Chat::create(int place) {
    [[maybe_unused]] static const bool end_by_themselves = (at_every_leave(leave_chats), true);
    control_ = map_control(control_name_, Side::left, place, "Map_Icons/chat_icon.png", [this] { open(); });
    control_.show(talk_.goes_on());
}

// A customer to whom a store sends something only looks on.
void Chat::begin() {
    if (trip.is_mine_to_drive() || trip.is_mine_to_pay()) talk_.begin();
    control_.show(talk_.goes_on());
}

void Chat::end_with_trip() {
    if (talk_.goes_on()) return;
    tell_unsent();
    if (all_) leave_photo_view();
    close();
    talk_.end();
    input_.forget();
    blink(false);
    control_.show(false);
}

void Chat::tell_unsent() {
    if (!talk_.is_over()) return;
    std::string unsent;
    for (const ChatMessage& message : talk_.unsent())
        unsent += (message.is_text() ? message.content : _Word("Message")) + "\n";
    if (input_.has_voice_note()) unsent += _Word("Message");
    if (!unsent.empty()) whatever_shows([&] { _Msgbox(_Word("Not sent"), _Trim(unsent)); });
}

void Chat::blink(bool on) {
    _Transition_Cancel(control_name_);
    control_.set_alpha(1);
    if (on) _Transition(control_, control_name_, "blink", {.time = 3000});
}

void Chat::hear(bool is_news) {
    if (all_) return show_messages();
    if (is_news) blink(true);
}

// ---- the conversation

void Chat::open() {
    blink(false);
    all_ = cover(_scene_mainScene(screen_in_use()), look::brand_tint);
    const Inside inside(all_);
    light_head(way_back_, trip.is_mine_to_drive() ? trip.passenger.name : trip.driver.name,
               [this] { close(); });
    constexpr double height = ChatInput::top - light_page_top;
    list_ = _Create_Table("chat_" + name_, look::center, light_page_top + height / 2, look::width, height,
                          [this](const RowEvent& row) { draw_row(row); });
    keep_rows(list_);
    input_.create(all_);
    listed_ = 0;
    show_messages();
}

void Chat::close() {
    if (!all_) return;
    input_.end();
    silence_voice_notes();
    _Hide_Keyboard();
    all_.remove();
}

bool Chat::go_back() {
    if (!all_) return false;
    if (!input_.go_back()) close();
    return true;
}

bool leave_chat() {
    return std::any_of(chats().begin(), chats().end(), [](Chat* chat) { return chat->go_back(); });
}

void Chat::show_messages() {
    constexpr double scroll_ms = 500;
    const bool is_first_look = listed_ == 0;
    const size_t listed_before = listed_;
    for (; listed_ < talk_.messages().size(); ++listed_)
        add_clear_row(list_, bubble_height(bubble(listed_)), false);
    _Reload_Rows(list_);
    if (listed_ > listed_before) _Scroll_Display("bottom", is_first_look ? 0 : scroll_ms, list_);
}

Bubble Chat::bubble(size_t place) const {
    const auto& messages = talk_.messages();
    const ChatMessage& message = messages[place];
    const ChatMessage* before = place == 0 ? nullptr : &messages[place - 1];
    return {message, before, talk_.is_mine(message), before && talk_.is_mine(*before)};
}

void Chat::draw_row(const RowEvent& event) {
    if (size_t(event.index) > talk_.messages().size()) return;  // it has just ended
    const Bubble drawn = bubble(size_t(event.index) - 1);
    draw_bubble(
        drawn, talk_.state_of(drawn.message),
        {.send_again = [this] { talk_.send_again(); }, .file_has_come = [this] { _Reload_Rows(list_); }});
}

}  // namespace app
