/*
 * Works out how high a message stands in the list and draws it from the top down: the day, the
 * sender's name, the bubble with its content and time, and the state beside an own message.
 * bubble_height() and draw_bubble() share the same tests and sizes, so whatever is added to one
 * has to be added to the other. Files missing from the phone are fetched when their rows are
 * drawn, and arrivals remembers between drawings which are awaited and which are useless. A
 * callback then has the list drawn anew.
 */
#include "screens/chat/chat_bubbles.h"

#include <algorithm>
#include <map>
#include <utility>

#include "app/display/device.h"
#include "app/display/displays.h"
#include "app/display/layout.h"
#include "app/display/screens.h"
#include "app/display/timers.h"
#include "app/platform/photos.h"
#include "app/platform/transfers.h"
#include "app/values/dates.h"
#include "app/values/dictionary.h"
#include "app/values/numbers.h"
#include "app/values/of_user.h"
#include "app/values/storage.h"
#include "app/values/text.h"
#include "screens/chat/voice_notes.h"

namespace app {
namespace {

constexpr engine::Color own_side = look::hex(0xE0FFC6), other_side = look::card,
                        primary_sender = look::hex(0xCC0000);
constexpr double edge = look::margin, padding = 12, gap = look::gap;
constexpr double day_height = 44, name_height = 22, time_height = 20;
constexpr double widest_text = 300, narrowest_text = 60, widest_picture = 250, highest_picture = 340;

// ---- files that this phone doesn't have yet

constexpr double longest_pause_ms = 60000;
// is_awaited holds while a download runs, during the pause after a failed one, and for good once
// the file is useless. It is what keeps a row that is drawn many times from asking many times.
struct Arrival {
    bool is_awaited = false, is_useless = false;
    double pause_ms = 3000;  // longer after each failure
};

std::map<std::string, Arrival> arrivals;
static const OfUser arrivals_of_user{arrivals};
// Looking up a file that nobody has asked for yet adds a fresh entry, which means neither refused
// nor awaited.
bool is_refused(const ChatMessage& message) { return arrivals[message.content].is_useless; }

// Asks again as long as somebody looks at its place. One that never comes costs little.
void bring(const std::string& file, const std::function<void()>& on_change) {
    // exchange() sets the flag and tells what it was before, so a second call for the same file
    // ends here.
    if (std::exchange(arrivals[file].is_awaited, true)) return;
    _Download_File(file, "$T_" + file, [file, on_change](const Transfer& transfer) {
        if (!transfer.done && !transfer.failed) return;
        Arrival& arrival = arrivals[file];
        if (transfer.done) {
            // A fresh entry: the pause is back at 3 seconds, and the file can be asked for again
            // should it go missing.
            arrival = {};
            return on_change();
        }
        arrival.is_useless = transfer.is_useless;
        if (arrival.is_useless) return on_change();  // and stays awaited: nobody asks again
        // The pauses are 3, 6, 12, 24 and 48 seconds, then 60 each time; the timer takes the
        // present one before it is doubled below. The timer doesn't download anything itself: it
        // frees the flag and has the list drawn again, and it is that drawing which asks, so a row
        // out of view asks for nothing.
        _Timer_Create(arrival.pause_ms, [file, on_change] {
            arrivals[file].is_awaited = false;
            on_change();
        });
        arrival.pause_ms = std::min(2 * arrival.pause_ms, longest_pause_ms);
    });
}

bool is_here(const ChatMessage& message, const std::function<void()>& on_change) {
    const std::string& file = message.content;
    // An empty sound file counts as missing. Asking whether a file is here is also what starts its
    // download.
    if (message.is_picture() ? has_picture("$T_" + file) : _File_Size("$T_" + file) > 0) return true;
    bring(file, on_change);
    return false;
}

// ---- its size

engine::Size picture_size(const ChatMessage& message) {
    constexpr double most = 0.9;  // a small one isn't blown up
    // Fits the picture into 250 by 340 and keeps its proportions: for 1000 by 800 the scales are
    // 0.25 and 0.425, so it becomes 250 by 200. One of 100 by 100 would fit at 2.5 but is held to
    // 0.9, which gives 90 by 90. Neither side is 0 here, since is_picture() has asked for both to
    // be greater.
    const double scale = std::min({widest_picture / message.width, highest_picture / message.height, most});
    // A refused picture takes the full width, for the sentence that stands in its place. Its
    // height must not change with the refusal, because the row got its height when it was added to
    // the list.
    const double width = is_refused(message) ? widest_picture : message.width * scale;
    return {std::max(width, narrowest_text), std::max(message.height * scale, time_height)};
}

engine::Size content_size(const ChatMessage& message) {
    if (message.is_voice()) return {voice_bar_width, voice_bar_height};
    if (message.is_picture()) return picture_size(message);
    const engine::Size text = engine::measure_text(message.content, look::body, widest_text);
    // The time below is given narrowest_text as its width, so the bubble of a single letter still
    // has room for it.
    return {std::clamp(text.width + 1, narrowest_text, widest_text), text.height};
}

bool begins_day(const Bubble& bubble) {
    return !bubble.before || bubble.before->day() != bubble.message.day();
}
bool has_name(const Bubble& bubble) { return !bubble.is_mine && !bubble.message.name.empty(); }

// The first of several texts of one side points at the speaker.
bool has_tail(const Bubble& bubble) {
    // A text below a picture or a voice note gets a tail as well, even when both are from the same
    // side.
    return bubble.message.is_text() &&
           (!bubble.before || !bubble.before->is_text() || bubble.before_is_mine != bubble.is_mine);
}

// ---- drawing

std::string day_name(const std::string& day) {
    // Joins year, month and day without the characters that stand between them, to be compared
    // with the eight digits of a message's day.
    const auto date = [](const std::string& date_time) {
        return date_time.substr(0, 4) + date_time.substr(5, 2) + date_time.substr(8, 2);
    };
    const std::string now = _Date_Time24();
    if (day == date(now)) return _Word("Today");
    if (day == date(_Date_Substract_Days(now, 1))) return _Word("Yesterday");
    // _Mid() counts from 1, unlike substr(): the month begins at the fifth character and the day
    // at the seventh. Going through a number drops a leading zero, so "05" is shown as 5.
    return _Word("{month} {day} {year}", {{"month", _Month_Name(_Val(_Mid(day, 5, 2)))},
                                          {"day", _Str(_Val(_Mid(day, 7, 2)))},
                                          {"year", _Left(day, 4)}});
}

void draw_day(const std::string& day) {
    constexpr double height = 28;
    const std::string name = day_name(day);
    const double width = engine::measure_text(name, look::caption).width + 2 * padding;
    engine::make_shape({_scene_globalScene, look::center, day_height / 2, width, height},
                       {.fill = look::card, .radius = height / 2});
    text("chat_day", look::center, day_height / 2, width, height, name, look::caption, look::ink,
         engine::Align::center);
}

void draw_name(const std::string& name, double top) {
    // A "*" in front marks a sender whose name has a colour of its own; the mark itself is cut off
    // and not shown.
    const bool is_primary = name.starts_with("*");
    text("chat_name", edge, top + name_height / 2, look::inner_width, name_height,
         is_primary ? name.substr(1) : name, {"", true, look::caption.size},
         is_primary ? primary_sender : look::muted);
}

void draw_text(const std::string& content, double left, double top, const engine::Size& size) {
    const engine::LabelLook look{.font = look::body,
                                 .color = look::ink,
                                 .align = engine::where_it_begins(content),
                                 .center_vertically = false,
                                 .fit = false};
    entered(
        true, "label_", "chat_text",
        engine::make_label({_scene_globalScene, left, top, size.width, size.height, 0, 0}, content, look));
}

void draw_picture(const std::string& file, bool is_there, double left, double top, const engine::Size& size) {
    constexpr double icon_size = 44, radius = 8;
    const double x = left + size.width / 2, y = top + size.height / 2;
    const std::string key = "$T_" + file;
    if (is_there) {
        picture(
            file, x, y, size.width, size.height, key, [key] { show_photo(key); }, radius);
        return;
    }
    engine::make_shape({_scene_globalScene, x, y, size.width, size.height},
                       {.fill = look::page, .radius = radius});
    picture("wait_" + file, x, y, icon_size, icon_size, "_chat_audio_wait.png");
}

// What this phone can't show or play.
void draw_refusal(const ChatMessage& message, double left, double top, const engine::Size& size) {
    const std::string told =
        message.is_voice() ? unplayable_voice_note() : _Word("This picture can't be opened.");
    text("refused_" + message.content, left + size.width / 2, top + size.height / 2, size.width, size.height,
         told, look::caption, look::muted, engine::Align::center);
}

void draw_content(const ChatMessage& message, double left, double top, const engine::Size& size,
                  const std::function<void()>& file_has_come) {
    if (message.is_text()) return draw_text(message.content, left, top, size);
    // Has to be asked before is_here(), which would find the file missing and leave the waiting
    // icon there for good.
    if (is_refused(message)) return draw_refusal(message, left, top, size);
    const bool is_there = is_here(message, file_has_come);
    if (message.is_picture()) return draw_picture(message.content, is_there, left, top, size);
    draw_voice_bar(left, top, "$T_" + message.content, message.length, is_there);
}

void draw_tail(bool is_mine, double top) {
    constexpr double width = 13, height = 17;
    picture("chat_tail", is_mine ? look::width - edge + 4 : edge - 4, top + height / 2, width, height,
            is_mine ? "_chat_spike_green.png" : "_chat_spike_white.png");
}

// Beside the message, from the left edge of the screen on.
void draw_state(const std::string& number, Conversation::State state, double right, double middle,
                const BubbleCalls& calls) {
    constexpr double icon_size = 22, width = 96;
    // A message on its way has the waiting icon. One held up or lost is called not sent, but only
    // the one held up offers to be sent again and can be tapped; for other states nothing is
    // drawn.
    if (state == Conversation::State::on_its_way)
        picture("wait_" + number, right - icon_size / 2, middle, icon_size, icon_size,
                "_chat_audio_wait.png");
    const bool can_go = state == Conversation::State::held_up;
    if (!can_go && state != Conversation::State::lost) return;
    const Object unsent = text("not_sent", right, middle, width, look::touch_size,
                               _Word("Not sent") + (can_go ? "\n" + _Word("Send again") : ""),
                               {"", true, look::caption.size}, look::danger, engine::Align::right);
    // The call names no message: it goes to the conversation as a whole.
    if (can_go) on_tap(unsent, calls.send_again);
}

}  // namespace

// For the first message of a day, from the other person and with a name, a text 20 high makes 44 +
// 22 + 20 + 24 + 20 = 130, and the gap below it. The day depends on the message above, so the same
// message can need a different height in another place.
double bubble_height(const Bubble& bubble) {
    return (begins_day(bubble) ? day_height : 0) + (has_name(bubble) ? name_height : 0) +
           content_size(bubble.message).height + 2 * padding + time_height + gap;
}

void draw_bubble(const Bubble& bubble, Conversation::State state, const BubbleCalls& calls) {
    const ChatMessage& message = bubble.message;
    const engine::Size content = content_size(message);
    const double width = content.width + 2 * padding, height = content.height + 2 * padding + time_height;
    const double left = bubble.is_mine ? look::width - edge - width : edge;
    // Moves down by the very heights that bubble_height() counts, so that the bubble ends one gap
    // above the end of the row.
    double top = 0;
    if (begins_day(bubble)) draw_day(message.day()), top += day_height;
    if (has_name(bubble)) draw_name(message.name, top), top += name_height;
    if (has_tail(bubble)) draw_tail(bubble.is_mine, top);
    engine::make_shape({_scene_globalScene, left, top, width, height, 0, 0},
                       {.fill = bubble.is_mine ? own_side : other_side, .radius = look::card_radius});
    draw_content(message, left + padding, top + padding, content, calls.file_has_come);
    text("chat_time", left + width - padding, top + height - padding / 2 - time_height / 2, narrowest_text,
         time_height, message.time(), look::caption, look::muted, engine::Align::right);
    // Own bubbles keep to the right edge, so the free room is on their left, and the state ends
    // one gap before them.
    if (bubble.is_mine) draw_state(message.number, state, left - gap, top + height / 2, calls);
}

}  // namespace app
