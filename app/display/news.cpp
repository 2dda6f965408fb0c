/*
 * Keeps a list of short messages and draws the first of them as a card on the overlay. Telling,
 * taking back or closing a message changes the list and then calls show(), which removes the old
 * card and draws anew from the front. While a card lies there, make_way() is run by a timer and
 * after a screen shows, and shifts or redraws it when something that must stay free is in its way.
 * A change to the list needs show() after it, or the card and the list disagree.
 */
#include "app/display/news.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "app/display/dialogs.h"
#include "app/display/layout.h"
#include "app/display/objects.h"
#include "app/display/registry.h"
#include "app/display/screens.h"
#include "app/display/timers.h"
#include "app/display/visit.h"
#include "app/values/at_start.h"
#include "app/values/of_user.h"
#include "engine/cover.h"
#include "engine/input.h"
#include "engine/window.h"

namespace app {
namespace {

std::vector<News> waiting;  // the first one shows, and is the latest
Object card;
std::vector<Object> kept_free;

void show();

void forget_all() {
    waiting.clear();
    show();
}
const OfUser news_of_user{forget_all};

auto find_news(const std::string& about) {
    return std::find_if(waiting.begin(), waiting.end(),
                        [&](const News& news) { return news.about == about; });
}

// The message is copied and taken off the list before its callbacks run, so they may tell other
// news without meeting this one. Closing it runs on_read alone; following it goes on to the lead,
// if there is one.
void end_first(bool is_followed) {
    const News read = waiting.front();
    waiting.erase(waiting.begin());
    show();
    if (read.on_read) read.on_read();
    if (!is_followed || !read.lead) return;
    leave_question_of_screen();
    read.only_asks ? read.lead() : leave_form(read.lead);
}

// ---- where it lies

constexpr double left = 84,              // beside the way back
    right = look::width - look::margin,  // or, on a map,
    right_beside_controls = look::width - 92;

struct Span {
    double begin, end;
};

Span rows_of(Object object) {
    const double middle = object.place_on_screen().y, height = object.size().height;
    return {middle - height / 2, middle + height / 2};
}

Span columns_of(Object object) {
    const double middle = object.place_on_screen().x, width = object.size().width;
    return {middle - width / 2, middle + width / 2};
}

// Nobody looks for it below a chat or a question.
bool is_in_use(const Object& object) { return object.is_visible() && !engine::is_covered(object); }

double width_now() {
    const bool has_controls = std::any_of(kept_free.begin(), kept_free.end(), [](const Object& object) {
        return is_in_use(object) && columns_of(object).begin >= right_beside_controls;
    });
    // That is 456 - 84 = 372, or 388 - 84 = 304 beside controls.
    return (has_controls ? right_beside_controls : right) - left;
}

std::vector<Span> what_stays_free() {
    std::vector<Span> spans;
    if (const Object field = engine::focused_field()) spans.push_back(rows_of(field));
    for (const Object& object : kept_free) {
        const auto [begin, end] = columns_of(object);
        // Tested against the narrow edge: a visible object further right has already made
        // width_now() give way, so it needn't push the card down.
        const bool is_beside = end <= left || begin >= right_beside_controls;
        if (is_in_use(object) && !is_beside) spans.push_back(rows_of(object));
    }
    return spans;
}

// The highest place that covers none of it.
double free_top(double height) {
    constexpr double gap = 8;
    double top = gap;
    std::vector<Span> spans = what_stays_free();
    // Sorted by their upper edge, one pass is enough, as the card only moves down. With a height
    // of 100 and a span from 50 to 150, top goes from 8 to 158; a next span from 300 to 340 begins
    // below 266 and leaves it there.
    std::sort(spans.begin(), spans.end(), [](const Span& a, const Span& b) { return a.begin < b.begin; });
    for (const Span& span : spans)
        if (top < span.end + gap && span.begin < top + height + gap) top = span.end + gap;
    return top;
}

// He begins to type, goes to another screen, is offered a job ...
void make_way() {
    if (!card || engine::is_covered(card)) return;
    // Another width breaks the lines anew, so the card is drawn again, not just moved. show()
    // takes its width from width_now() too.
    if (card.size().width != width_now()) return show();
    const double height = card.size().height, y = free_top(height) + height / 2;
    if (card.position().y != y) card.move(card.position().x, y);
}
const AtStart makes_way_at_once{[] { after_every_show(make_way); }};

// ---- its card

void draw(const News& news) {
    constexpr double edge = 16, cross = look::touch_size;
    const double width = width_now(), text_width = width - edge - cross - 8;
    // Without a line break find() gives npos, the largest size_t, and min() turns it into the
    // length of the text. With a break, "Here\nBlue car" gives the head "Here" and the rest "Blue
    // car".
    const size_t end = std::min(news.text.find('\n'), news.text.size());
    const std::string head = news.text.substr(0, end),
                      rest = end == news.text.size() ? "" : news.text.substr(end + 1);
    const double head_height = engine::measure_text(head, look::strong, text_width).height,
                 rest_height = rest.empty() ? 0 : engine::measure_text(rest, look::body, text_width).height;
    // At least 52, so that the touch field of the cross, 44 high, keeps 4 above and below it.
    const double height = std::max(head_height + rest_height + 2 * edge, cross + 8);
    card = engine::make_shape(
        {engine::overlay(), left + width / 2, free_top(height) + height / 2, width, height},
        {.fill = look::card, .border = look::hairline, .border_width = 1, .radius = 14, .shadow = true});
    const auto enter = [](const char* name, const Object& part) {
        register_object(name, part, every_screen);
    };
    const auto add = [&](const char* name, const std::string& line, const engine::Font& font,
                         const engine::Color& color, double top, double line_height) {
        if (line_height == 0) return;
        enter(name, engine::make_label(
                        {card, edge + text_width / 2, top + line_height / 2, text_width, line_height}, line,
                        {.font = font, .color = color, .align = engine::Align::left}));
    };
    const double top = (height - head_height - rest_height) / 2;
    enter("img__news", card);
    add("label__news", head, look::strong, look::ink, top, head_height);
    add("label__news_details", rest, look::body, look::muted, top + head_height, rest_height);
    engine::make_picture({card, width - cross / 2 - 4, height / 2, cross / 2, cross / 2},
                         image_path("Other_Icons/cancel.png"));
    const Object finger = engine::make_group({card, width - cross / 2 - 4, height / 2, cross, cross});
    enter("img__close_news", finger);
    on_tap(card, [](const Touch&) { end_first(true); });
    on_tap(finger, [](const Touch&) { end_first(false); });
}

void show() {
    constexpr double beat_ms = 200;
    static Timer beat;
    // The old beat ends first, or each redraw would leave one more timer behind. With nothing
    // waiting, the card goes and no new timer starts.
    _Timer_Cancel(beat);
    card.remove();
    if (waiting.empty()) return;
    draw(waiting.front());
    whatever_shows([] { beat = _Timer_Create(beat_ms, make_way, 0); });
}

void end_by_itself(std::vector<News>::iterator news) {
    // These three are read first: erase() makes the iterator invalid, and show() replaces the
    // card. Only a message that was showing lets a late touch pass, as the others had no place on
    // the screen.
    const bool has_shown = news == waiting.begin();
    const engine::Point place = card.position();
    const engine::Size size = card.size();
    waiting.erase(news);
    show();
    if (has_shown) let_late_touch_pass(place.x, place.y, size);
}

}  // namespace

void tell_news(const News& news) {
    if (user_has_left()) return;
    // There is at most one message about a subject, so find_news() has no choice to make.
    if (const auto older = find_news(news.about); older != waiting.end()) waiting.erase(older);
    waiting.insert(waiting.begin(), news);
    show();
    if (!news.goes_by_itself) return;
    constexpr double reading_ms = 10000;
    whatever_shows([&] {
        _Timer_Create(reading_ms, [about = news.about, text = news.text] {
            const auto told = find_news(about);
            // The text is compared too, so the timer of an older message leaves a newer one with
            // other words alone.
            if (told != waiting.end() && told->text == text) take_back_news(about);
        });
    });
}

void take_back_news(const std::string& about) {
    const auto news = find_news(about);
    if (news != waiting.end()) end_by_itself(news);
}

void keep_free_of_news(Object object) {
    std::erase_if(kept_free, [](const Object& old) { return !old; });
    kept_free.push_back(object);
}

void lead_on(const News& news) { is_writing() ? tell_news(news) : news.lead(); }

}  // namespace app
