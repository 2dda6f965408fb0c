/*
 * Keeps one conversation per trip and shows at most one of them, first as an icon on the map and,
 * once that is tapped, over the whole screen. begin() picks the one that shows; what happens in
 * any of them comes through hear(), which redraws the open list, blinks the icon or does nothing.
 * The list is a table to which rows are only added, and each is drawn from the message at its
 * place when the table asks for it. begin() has to choose a talk before open() runs, since nearly
 * everything on the open screen reads talk_.
 */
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
#include "app/values/at_start.h"
#include "app/values/dictionary.h"
#include "app/values/globals.h"
#include "app/values/text.h"
#include "screens/chat/voice_notes.h"
#include "screens/maps/drive_map.h"
#include "screens/ride/trips.h"

namespace app {

// Being inside a function, the list exists by the time the first Chat adds itself, even if that is
// a static object of another file. Nothing takes a Chat out again, so one has to last as long as
// the program.
static std::vector<Chat*>& chats() {
    static std::vector<Chat*> all;
    return all;
}

// Whatever ends the conversation leads to another screen, or to the same one anew.
static void leave_chats() {
    for (Chat* chat : chats()) {
        chat->end_with_trips();
        chat->close();
    }
}

Chat::Chat(const std::string& name, std::string control, std::string way_back)
    : name_(name), control_name_(std::move(control)), way_back_(std::move(way_back)) {
    chats().push_back(this);
}

// The listener keeps the address of this Talk, so it must not be moved: talks_ holds it by
// pointer. input refers to said, which is declared first and therefore made first.
Chat::Talk::Talk(Chat& chat, const Trip& trip)
    : said(chat.name_, trip, [&chat, this](bool is_news) { chat.hear(*this, is_news); }),
      input(chat.name_, said) {}

void Chat::create(int place) {
    // A static local is made once, so the handler is registered a single time for all chats,
    // however often their screens are created.
    static const AtStart end_by_themselves{[] { at_every_leave(leave_chats); }};
    control_ = map_control(control_name_, Side::left, place, "Map_Icons/chat_icon.png", [this] { open(); });
    control_.show(talk_ != nullptr);
    follow_trip([this] { end_with_trips(); });
}

// A customer to whom a store sends something only looks on.
void Chat::begin(const Trip& trip) {
    const bool can_talk = trip.id != 0 && !trip.is_started && !trip.is_only_watched();
    // A code that is new gets an empty entry here. It is erased again below if no talk came of it,
    // so that end_with_trips() never meets a null pointer.
    auto& talk = talks_[trip.code];
    if (can_talk && !talk) talk = std::make_unique<Talk>(*this, trip);
    if (!talk) talks_.erase(trip.code);
    // A talk that may no longer be used stays in the map and goes on; it just isn't the one that
    // shows.
    Talk* const shown = can_talk ? talks_[trip.code].get() : nullptr;
    if (std::exchange(talk_, shown) != shown) blink(false);
    control_.show(talk_ != nullptr);
}

void Chat::end_with_trips() {
    for (auto talk = talks_.begin(); talk != talks_.end();) {
        if (talk->second->said.goes_on()) {
            ++talk;
            continue;
        }
        end(*talk->second);
        talk = talks_.erase(talk);
    }
}

// Must run before the talk is erased, as it still reads it. Pictures and voice notes can't be
// quoted, so a word stands for each of them.
void Chat::end(Talk& talk) {
    std::string unsent;
    for (const ChatMessage& message : talk.said.unsent())
        unsent += (message.is_text() ? message.content : _Word("Message")) + "\n";
    if (talk.input.has_voice_note()) unsent += _Word("Message");
    if (!unsent.empty() && UserID != 0) _Msgbox(anywhere, _Word("Not sent"), _Trim(unsent));
    if (&talk != talk_) return;
    if (all_) leave_photo_view();
    close();
    blink(false);
    control_.show(false);
    // Only after close(), which still needs talk_ to keep what was typed.
    talk_ = nullptr;
}

void Chat::blink(bool on) {
    _Transition_Cancel(control_name_);
    control_.set_alpha(1);
    if (on) _Transition(control_, control_name_, "blink", {.time = 3000});
}

void Chat::hear(const Talk& talk, bool is_news) {
    if (&talk != talk_) return;
    // Without news too, because the rows also show the state of what was sent.
    if (all_) return show_messages();
    if (is_news) blink(true);
}

// ---- the conversation

void Chat::open() {
    blink(false);
    all_ = cover(_scene_mainScene(screen_in_use()), look::brand_tint);
    const Inside inside(all_);
    const Trip& trip = talk_->said.trip();
    light_head(way_back_, trip.is_mine_to_drive() ? trip.passenger.name : trip.driver.name,
               [this] { close(); });
    constexpr double height = ChatInput::top - light_page_top;
    list_ = _Create_Table("chat_" + name_, look::center, light_page_top + height / 2, look::width, height,
                          [this](const RowEvent& row) { draw_row(row); });
    keep_rows(list_);
    talk_->input.create(all_);
    // The table is new and empty. Starting from 0 also makes show_messages() jump to the end
    // instead of gliding there.
    listed_ = 0;
    show_messages();
}

void Chat::close() {
    if (!all_) return;
    talk_->input.end();
    silence_voice_notes();
    _Hide_Keyboard();
    all_.remove();
}

bool Chat::go_back() {
    if (!all_) return false;
    if (!talk_->input.go_back()) close();
    return true;
}

bool leave_chat() {
    return std::any_of(chats().begin(), chats().end(), [](Chat* chat) { return chat->go_back(); });
}

void Chat::show_messages() {
    constexpr double scroll_ms = 500;
    const bool is_first_look = listed_ == 0;
    // With 5 messages listed and 7 known, rows for places 5 and 6 are added and the list scrolls
    // down. If only a state has changed, no row is added and no scrolling is asked for.
    const size_t listed_before = listed_;
    for (; listed_ < talk_->said.messages().size(); ++listed_)
        add_clear_row(list_, bubble_height(bubble(listed_)), false);
    _Reload_Rows(list_);
    if (listed_ > listed_before) _Scroll_Display("bottom", is_first_look ? 0 : scroll_ms, list_);
}

Bubble Chat::bubble(size_t place) const {
    const auto& messages = talk_->said.messages();
    const ChatMessage& message = messages[place];
    const ChatMessage* before = place == 0 ? nullptr : &messages[place - 1];
    return {message, before, talk_->said.is_mine(message), before && talk_->said.is_mine(*before)};
}

void Chat::draw_row(const RowEvent& event) {
    if (!talk_ || size_t(event.index) > talk_->said.messages().size()) return;  // it has just ended
    // Rows count from 1 and messages from 0. The bubble refers to the messages themselves, so it
    // is used at once and not kept.
    const Bubble drawn = bubble(size_t(event.index) - 1);
    draw_bubble(drawn, talk_->said.state_of(drawn.message),
                {.send_again = [this] { talk_->said.send_again(); },
                 .file_has_come = [this] { _Reload_Rows(list_); }});
}

}  // namespace app
