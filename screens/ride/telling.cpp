#include "screens/ride/telling.h"

#include "app/values/dictionary.h"

namespace app {

using Screen = Telling::Screen;
using Way = Telling::Way;

// The end that this phone tells the server leads on by its own answer.
static bool is_being_ended(const Trip& now, const Reader& reader) {
    return reader.sees_it && reader.waits_for_server && now.is_mine_to_drive() && now.is_ended &&
           !now.is_cancelled();
}

static Screen screen_after(const Trip& now, Step step, const Reader& reader) {
    if (step == Step::cancelled) return Screen::closes;
    if (!reader.sees_it || reader.is_charging) return Screen::stays;
    return now.is_mine_to_drive() && step == Step::over ? Screen::closes : Screen::follows;
}

// Who has done it himself, or loses nothing by it, reads it in passing.
static void tell_cancellation(const Trip& left, Step known, const Reader& reader, Telling& telling) {
    const bool drives = left.is_mine_to_drive(), by_reader = (left.state == cancelled_by_driver) == drives,
               is_known = by_reader || left.is_only_watched() || left.is_brought;
    const std::string which = reader.sees_it ? "" : left.destination.address + "\n",
                      cost = left.is_only_watched() ? "" : "\n" + which + cost_of(left);
    telling.text = words_of(left, Step::cancelled) + cost;
    if (left.booked.has_moved_money() || !(is_known || (reader.sees_it && drives))) {
        telling.way = Way::card_until_read;
    } else if (!reader.sees_it) {
        const bool was_under_way = known != Step::none && !left.is_brought;
        telling.text = was_under_way ? words_of(left, Step::cancelled) : "";
    }
}

// The screen tells the rest.
static std::string words_beside_screen(const Trip& now, Step step) {
    if (step == Step::arrived) return words_of(now, step);
    return now.is_mine_to_drive() && step == Step::over ? _Word("Your trip has ended.") : "";
}

// Names it by its address, because he may have several.
static void tell_elsewhere(const Trip& now, Step known, const Reader& reader, Telling& telling) {
    const std::string words = words_of(now, telling.known);
    if (words.empty()) return;
    const bool leads = known == Step::searching && !now.is_mine_to_send() && !reader.is_busy;
    telling.text = words + "\n" + now.destination.address;
    telling.way = leads ? Way::lead : telling.known == Step::arrived ? Way::card_until_read : Way::card;
}

Telling telling_of(const Trip& now, Step known, const Reader& reader) {
    const Step step = step_of(now, known);
    if (step == known || is_being_ended(now, reader)) return {known};
    if (known == Step::ended && step == Step::over) return {step};  // whether it is paid concerns its driver
    if (step < known) return {step, true};                          // the car has left again
    Telling telling{step, true, screen_after(now, step, reader)};
    const bool is_old = known == Step::none && reader.is_new && !reader.sees_it && step != Step::arrived;
    if (is_old) return telling;
    if (step == Step::cancelled)
        tell_cancellation(now, known, reader, telling);
    else if (!reader.sees_it)
        tell_elsewhere(now, known, reader, telling);
    else if (!reader.is_charging)
        telling.text = words_beside_screen(now, step);
    return telling;
}

}  // namespace app
