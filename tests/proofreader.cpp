/*
 * Judges the texts on the screen for raw values, badly written money, missing room and overlap.
 * new_faults() gives up early when nothing has changed since the last look; otherwise read()
 * builds the list of texts and fault_of() names the first fault of each. A text is compared with
 * those read before it, so an overlapping pair is told at the later one. The last look and the
 * faults already told stay in statics, so a result depends on earlier calls.
 */
#include "tests/proofreader.h"

#include <algorithm>
#include <cmath>
#include <regex>
#include <set>

#include "app/display/screens.h"
#include "engine/animation.h"
#include "engine/input.h"
#include "tests/foreign_words.h"
#include "tests/screen_reader.h"

namespace proofreader {
namespace {

using engine::Object;
using engine::TextFit;

constexpr const char* services_of_tests = "990p";  // phone_services.cpp, which no user sees

std::string rounded(double value) { return std::to_string(std::lround(value)); }

// The names and addresses that people give may be smaller and end in "...": only our own words have a length
// that we know.
std::string want_of_room(const TextFit& fit, bool is_our_own) {
    constexpr double seam = 2, air_around_a_line = 8, small = 0.8;
    // A cut text is settled here: a name that people gave passes, whatever its width and height
    // say.
    if (fit.is_cut) return is_our_own ? "cut off" : "";
    if (fit.too_wide > seam) return rounded(fit.too_wide) + " too wide";
    if (fit.too_high > air_around_a_line) return rounded(fit.too_high) + " too high";
    return is_our_own && fit.letters < small ? "letters at " + rounded(100 * fit.letters) + " %" : "";
}

// Dates, amounts and markers as the server or a receipt keeps them; places that no value has taken; money
// that somebody has put together.
std::string raw_value(const std::string& text) {
    // Each pattern below needs one of these signs to match, so a text without them can skip the
    // regexes.
    if (text.find_first_of("$-_~@{") == text.npos) return "";
    // "$1,234.5" and "$0.05" are well written. "$1234" lacks its comma, "$1.50" ends in a zero,
    // and "5 $" has its sign behind: these fail.
    static const std::regex raw(R"(\d{4}[-_]\d\d[-_]\d\d|~~\w+~~|@@\w+@@|\{[a-z]+\})"),
        money(R"(\d\s?\$(?!\d)|\$\s?-?\d[\d,]*(\.\d*)?)"),
        well_written(R"(\$(\d{1,3}(,\d{3})*)(\.\d?[1-9])?)");
    if (std::regex_search(text, raw)) return "a raw value";
    for (std::sregex_iterator at(text.begin(), text.end(), money), none; at != none; ++at) {
        std::string amount = at->str();
        if (amount.ends_with('.') || amount.ends_with(',')) amount.pop_back();  // the sentence's
        if (!std::regex_match(amount, well_written)) return "money not written by _Currency_Format";
    }
    return "";
}

struct Place {
    double left, top, right, bottom;
};

Place place_of(const TextFit& fit) {
    const auto [x, y] = fit.middle;
    const auto [width, height] = fit.size;
    return {x - width / 2, y - height / 2, x + width / 2, y + height / 2};
}

// Places that don't meet give a negative width or height: 0 to 10 and 20 to 30 share left 20 and
// right 10. Callers must measure the difference before they use the result as a place.
Place shared(const Place& one, const Place& other) {
    return {std::max(one.left, other.left), std::max(one.top, other.top), std::min(one.right, other.right),
            std::min(one.bottom, other.bottom)};
}

// Lists cut off what they have scrolled away.
Place shown_place(const Text& text) {
    Place place = place_of(text.fit);
    for (Object up = text.object.parent(); up; up = up.parent())
        if (screen_reader::is_list(up)) place = shared(place, place_of(engine::text_fit(up)));
    return place;
}

// lies_over() climbs from its second argument, this from the first, so a text also counts as drawn
// over when a parent of the object does it.
bool is_drawn_over(Object object, Object text) {
    while (object && !screen_reader::lies_over(object, text)) object = object.parent();
    return bool(object);
}

// A sheet or a message has come over the one and carries the other.
bool something_lies_between(const Place& both, Object one, Object other) {
    const auto hides = [&](Object card) {
        if (card.kind() != engine::Kind::shape && card.kind() != engine::Kind::picture) return false;
        // A card over both texts, or over neither, doesn't part them.
        if (!card.is_visible() || is_drawn_over(card, one) == is_drawn_over(card, other)) return false;
        const Place part = shared(both, place_of(engine::text_fit(card)));
        // The part lies within the shared place, so it can reach the same size only by covering it
        // whole.
        return part.right - part.left >= both.right - both.left &&
               part.bottom - part.top >= both.bottom - both.top;
    };
    const auto all = engine::all_objects();
    return std::any_of(all.begin(), all.end(), hides);
}

Object list_of(Object object) {
    while (object && !screen_reader::is_list(object)) object = object.parent();
    return object;
}

// It hides what scrolls by below it.
bool is_button_over_list(Object button, Object other) {
    const Object list = list_of(other);
    return button.kind() == engine::Kind::button && list && list != list_of(button) &&
           is_drawn_over(button, other);
}

bool lie_over_each_other(const Text& one, const Text& other) {
    const auto overlap = [](const Place& both) {
        // Boxes are larger than their letters: lines that share 5 in height still pass, those that
        // share 7 don't, if they also share more than 2 in width.
        constexpr double seam = 2, air_around_letters = 6;
        return both.right - both.left > seam && both.bottom - both.top > air_around_letters;
    };
    // The whole boxes come first because it is cheap; lists can only make them smaller, so no
    // overlap is lost. The walk through all objects waits until last.
    if (!overlap(shared(place_of(one.fit), place_of(other.fit)))) return false;
    if (one.fit.is_cut || other.fit.is_cut) return false;  // it ends where its room does
    if (is_button_over_list(one.object, other.object) || is_button_over_list(other.object, one.object))
        return false;
    const Place both = shared(shown_place(one), shown_place(other));
    return overlap(both) && !something_lies_between(both, one.object, other.object);
}

// The order decides which fault is told: raw value, then room, then overlap. What a user typed is
// let off the first check only.
std::string fault_of(const Text& text, const std::vector<Text>& before) {
    const std::string said = engine::shown_text(text.object);
    const bool is_its_users = engine::was_typed(text.object);
    if (const std::string raw = raw_value(foreign_words::without_signs(said)); !raw.empty() && !is_its_users)
        return raw;
    if (const std::string want = want_of_room(text.fit, foreign_words::has_signs(said)); !want.empty())
        return want;
    for (const Text& other : before)
        if (lie_over_each_other(text, other))
            return "over \"" + foreign_words::without_signs(engine::shown_text(other.object)) + "\"";
    return "";
}

}  // namespace

std::vector<Text> read(const std::vector<Object>& readable) {
    std::vector<Text> texts;
    for (const Object& object : readable) {
        if (screen_reader::is_covered(object) || engine::is_on_its_way(object)) continue;
        Text text{object, engine::text_fit(object), ""};
        // Judged before it joins the list, or it would lie over itself. It joins even with a
        // fault, so that later texts are compared with it.
        text.fault = fault_of(text, texts);
        texts.push_back(text);
    }
    return texts;
}

// Whoever waits for something looks many times. A list that is scrolled is news: a text may come to lie over
// another one.
static bool is_news(const std::vector<Object>& readable) {
    struct Shown {
        Object object;
        std::string text;
        long x, y;
        bool operator==(const Shown&) const = default;
    };
    static std::vector<Shown> last;
    std::vector<Shown> shown;
    for (const Object& object : readable) {
        const auto [x, y] = object.place_on_screen();
        shown.push_back({object, object.text(), std::lround(x), std::lround(y)});
    }
    const bool is_new = shown != last;
    // While something moves, nothing is remembered, so the next look at any texts is news and they
    // are read once they rest.
    last.clear();
    if (std::none_of(readable.begin(), readable.end(), engine::is_on_its_way)) last = std::move(shown);
    return is_new;
}

std::vector<std::string> new_faults(const std::vector<Object>& readable) {
    static std::set<std::string> told;
    std::vector<std::string> faults;
    // The test for the name stands first, so that such a screen doesn't replace the remembered
    // look.
    if (app::_a == services_of_tests || !is_news(readable)) return faults;
    for (const Text& text : read(readable)) {
        if (text.fault.empty()) continue;
        const std::string said = engine::shown_text(text.object),
                          as_read = foreign_words::without_signs(said),
                          english = foreign_words::in_english(said);
        std::string fault = text.fault + ": \"" + as_read + "\"" +
                            (english == as_read ? "" : " [" + english + "]") + " on " + app::_a;
        std::replace(fault.begin(), fault.end(), '\n', ' ');
        // The screen's name is part of the fault, so the same one on another screen is told again.
        if (told.insert(fault).second) faults.push_back(fault);
    }
    return faults;
}

}  // namespace proofreader
