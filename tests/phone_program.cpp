// The phone that tests work from outside: the real app, with commands from its standard input, one JSON text
// a line, each answered by one line.
#include <nlohmann/json.hpp>

#include <algorithm>
#include <cmath>
#include <functional>
#include <iostream>
#include <thread>

#include "app/globals.h"
#include "app/properties.h"
#include "app/screens.h"
#include "app/startup.h"
#include "app/storage.h"
#include "engine/animation.h"
#include "engine/clock.h"
#include "engine/http.h"
#include "engine/input.h"
#include "engine/location.h"
#include "engine/system.h"
#include "engine/window.h"

using app::Object;
using engine::Touch;
using nlohmann::json;

namespace {

std::vector<std::string> opened;

constexpr int frames_of_a_dialog = 12;

// Lets requests be answered, however busy the machine is, and the screen be drawn. Nobody acts faster than a
// dialog opens: time passes for that, at most so many frames.
void settle(int most_frames = frames_of_a_dialog) {
    constexpr double frame_ms = 16;
    int quiet = 0, frames = 0;
    while (quiet < 3) {
        engine::pump(engine::http_pending() > 0 ? 2 : 0);
        const bool moves = engine::is_animating() && ++frames <= most_frames;
        if (moves) engine::clock_advance(frame_ms);
        quiet = engine::http_pending() > 0 || moves ? 0 : quiet + 1;
    }
}

// Also a hidden one: screens show a page once it has told its address.
bool has_web_page() {
    const auto all = engine::all_objects();
    return std::any_of(all.begin(), all.end(), [](const Object& object) {
        return object.kind() == engine::Kind::web && object.parent().is_visible();
    });
}

void pass(double ms) {
    constexpr double step = 50, real_ms_for_pages = 10;  // their time can't be turned by hand
    for (; ms > 0; ms -= step) {
        engine::clock_advance(std::min(step, ms));
        settle(0);
        if (has_web_page()) engine::pump(real_ms_for_pages);
    }
}

// The middle of what shows of the object.
engine::Point middle(Object object) {
    const auto [x, y] = object.place_on_screen();
    const auto [width, height] = object.size();
    const auto anchor = object.anchor();
    return {x + (0.5 - anchor.x) * width, y + (0.5 - anchor.y) * height};
}

bool is_scrolling(Object object) {
    return object.kind() == engine::Kind::scroll || object.kind() == engine::Kind::table;
}

// Lists show only a part of what they hold.
bool is_scrolled_away(Object object) {
    const engine::Point at = middle(object);
    for (Object up = object.parent(); up; up = up.parent()) {
        if (!is_scrolling(up)) continue;
        const engine::Point view = middle(up);
        const auto [width, height] = up.size();
        if (std::abs(at.x - view.x) > width / 2 || std::abs(at.y - view.y) > height / 2) return true;
    }
    // A heading stays at the top, over the rows that scroll on.
    Object row = object;
    while (row && row.parent().kind() != engine::Kind::table) row = row.parent();
    const auto all = row ? engine::all_objects() : std::vector<Object>();
    return std::any_of(all.begin(), all.end(), [&](const Object& other) {
        return other.parent() == row.parent() && other.layer() > row.layer() &&
               std::abs(middle(other).y - at.y) < other.size().height / 2;
    });
}

bool is_fainter_than(double alpha, Object object) {
    while (object && (object.alpha() >= alpha || engine::is_blinking(object))) object = object.parent();
    return bool(object);
}

// Also what nobody sees, but takes touches: the sensors of games and ratings are almost transparent.
bool can_be_reached(Object object) {
    if (!object.is_visible() || object.size().width <= 0 || is_fainter_than(0.005, object)) return false;
    const auto [x, y] = object.place_on_screen();
    const auto [width, height] = engine::content_size();
    return x > -1 && x < width + 1 && y > -1 && y < height + 1 && !is_scrolled_away(object);
}

// They, or what holds them, are neighbours; or the other is of a dialog, which lies over all screens.
bool lies_over(Object other, Object object) {
    for (Object part = object; part; part = part.parent())
        if (part.parent() == other.parent()) return part.layer() < other.layer();
    return other.parent() == engine::overlay();
}

bool lies_below_full_screen(engine::Kind kind, Object object) {
    const double full = engine::content_size().height;
    const auto all = engine::all_objects();
    return std::any_of(all.begin(), all.end(), [&](Object other) {
        return other.kind() == kind && other.is_visible() && other.size().height >= full &&
               lies_over(other, object);
    });
}

// Below a dialog, a popup or a screen that waits nothing can be touched.
bool is_covered(Object object) { return lies_below_full_screen(engine::Kind::cover, object); }

// A popup may have a page of its own.
bool is_hidden(Object object) {
    return lies_below_full_screen(engine::Kind::picture, object) && is_covered(object);
}

bool on_screen(Object object) {
    return can_be_reached(object) && !is_fainter_than(0.05, object) && !is_hidden(object);
}

// As one reads: line by line from the left.
std::vector<Object> in_order(std::vector<Object> objects) {
    const auto place = [](const Object& object) {
        const auto [x, y] = object.place_on_screen();
        return std::pair(std::lround(y), x);
    };
    std::stable_sort(objects.begin(), objects.end(),
                     [&](const Object& a, const Object& b) { return place(a) < place(b); });
    return objects;
}

std::vector<Object> readable() {
    std::vector<Object> found;
    for (const Object& object : engine::all_objects())
        if (!object.text().empty() && on_screen(object)) found.push_back(object);
    return in_order(std::move(found));
}

Object find(const std::string& what) {
    for (const Object& object : app::Target(what).all())
        if (can_be_reached(object)) return object;
    std::vector<Object> texts = readable();  // a dialog lies over the same text of its screen
    std::stable_partition(texts.begin(), texts.end(), std::not_fn(is_covered));
    Object part;
    for (const Object& object : texts) {
        if (object.text() == what) return object;
        if (!part && object.text().find(what) != std::string::npos) part = object;
    }
    if (part) return part;
    std::vector<Object> named;  // controls in the rows of lists aren't registered
    for (const Object& object : engine::all_objects())
        if (app::name_of(object) == what && can_be_reached(object)) named.push_back(object);
    return named.empty() ? Object() : in_order(std::move(named)).front();
}

engine::Point finger;

// As the window system tells it: the second tap then presses nothing that the first one has brought up.
void tap_twice(engine::Point at) {
    constexpr int finger = 1;
    constexpr double ms_between_double_taps = 300;
    pass(ms_between_double_taps);
    for (int i = 0; i < 2; ++i) {
        engine::touch_screen(Touch::Phase::began, at.x, at.y, finger);
        engine::touch_screen(Touch::Phase::ended, at.x, at.y, finger);
    }
}

void drag(double x, double y, double dx, double dy) {
    constexpr int steps = 12;
    engine::touch_screen(Touch::Phase::began, x, y);
    for (int i = 1; i <= steps; ++i) {
        engine::touch_screen(Touch::Phase::moved, x + dx * i / steps, y + dy * i / steps);
        engine::pump(8);
    }
    engine::touch_screen(Touch::Phase::ended, x + dx, y + dy);
    engine::pump(300);
}

// Its list is at the end.
bool comes_no_higher(Object object) {
    while (object && object.kind() != engine::Kind::scroll && object.kind() != engine::Kind::table)
        object = object.parent();
    const double hidden = engine::scroll_content(object).height - object.size().height;
    return object && engine::scroll_position(object).y > hidden - 1;
}

// Into the middle of the screen, where no bar lies over it, as far as the list goes.
bool scroll_to(const std::string& what) {
    const auto [width, height] = engine::content_size();
    const engine::Point center{width / 2, height / 2};
    const auto is_free = [&] {
        const Object object = find(what);
        const double away = std::abs(middle(object).y - center.y);
        return object && (away < center.y * 0.7 || comes_no_higher(object));
    };
    const auto scrolled = [] {
        double sum = 0;
        for (const Object& object : engine::all_objects())
            if (is_scrolling(object)) sum += engine::scroll_position(object).y;
        return sum;
    };
    for (const double distance : {-center.y / 2, center.y / 2})
        for (double before = -2; std::abs(before - scrolled()) > 1 && !is_free();) {
            before = scrolled();
            drag(center.x, center.y, 0, distance);
        }
    return bool(find(what));
}

json answer(const json& order) {
    const std::string what = order.at("do");
    const auto text = [&](const char* key) { return order.value(key, std::string()); };
    const auto number = [&](const char* key) { return order.value(key, 0.0); };

    if (what == "touch" || what == "press" || what == "double tap") {
        const Object object = find(text("what"));
        if (!object) return {{"error", "nothing to touch: " + text("what")}};
        if (is_covered(object)) return {{"error", "something covers " + text("what")}};
        finger = middle(object);
        if (what == "double tap") {
            tap_twice(finger);
        } else {
            engine::touch_screen(Touch::Phase::began, finger.x, finger.y);
            settle();
            if (what == "touch") engine::touch_screen(Touch::Phase::ended, finger.x, finger.y);
        }
    } else if (what == "release") {
        engine::touch_screen(Touch::Phase::ended, finger.x, finger.y);
    } else if (what == "drag") {
        drag(number("x"), number("y"), number("to_x") - number("x"), number("to_y") - number("y"));
    } else if (what == "scroll") {
        if (!scroll_to(text("what"))) return {{"error", "the list doesn't have: " + text("what")}};
    } else if (what == "type") {
        const Object field = find(text("what"));
        if (!field) return {{"error", "no field: " + text("what")}};
        const auto [x, y] = middle(field);
        engine::touch_screen(Touch::Phase::began, x, y);
        engine::touch_screen(Touch::Phase::ended, x, y);
        settle();
        if (engine::focused_field() != field)
            return {{"error", "the field takes no typing: " + text("what")}};
        field.set_text("");
        engine::type_text(text("text"));
    } else if (what == "key") {
        engine::press_key(text("name"));
    } else if (what == "background") {
        engine::send_to_background(order.value("away", true));
    } else if (what == "position") {
        engine::push_location({number("lat"), number("lon"), number("heading"), text("error")});
    } else if (what == "network") {
        engine::http_cut_network(order.value("cut", true));
    } else if (what == "pass") {
        pass(number("ms"));
        return json::object();
    } else if (what == "open") {
        app::return_page = app::_a;
        app::_Goto(text("what"));
    } else if (what == "screen") {
        return {{"text", app::_a}};
    } else if (what == "texts") {
        json all = json::array();
        for (const Object& object : readable()) all.push_back(engine::shown_text(object));
        return {{"texts", all}};
    } else if (what == "object") {
        const auto all = app::Target(text("what")).all();
        const auto shown = std::find_if(all.begin(), all.end(), on_screen);
        const Object object = shown != all.end() ? *shown : all.empty() ? Object() : all.front();
        return {{"shown", shown != all.end()},
                {"enabled", object.is_enabled()},
                {"text", app::_Get_Text(object).text()}};
    } else if (what == "picture") {
        engine::pump(30);
        engine::save_picture(text("file"));
    } else if (what == "kept") {
        const std::string kept = app::_Read_From_Disk(text("key"));
        return {{"bytes", std::vector<unsigned char>(kept.begin(), kept.end())}};
    } else if (what == "keep") {
        const auto bytes = order.at("bytes").get<std::vector<unsigned char>>();
        app::_Save_To_Disk(text("key"), std::string(bytes.begin(), bytes.end()));
    } else if (what == "opened") {
        return {{"texts", opened}};
    } else {
        return {{"error", "unknown order"}};
    }
    settle();
    return json::object();
}

}  // namespace

int main(int argc, char** argv) {
    engine::clock_hold();
    // From the same moment in every run: games take their chance from the clock.
    engine::clock_advance(1000 - engine::now_ms());
    engine::set_opener([](const std::string& address) {
        opened.push_back(address);
        return true;
    });
    app::start(argc, argv);
    settle();
    std::string line;
    while (std::getline(std::cin, line)) {
        json reply;
        try {
            reply = answer(json::parse(line));
        } catch (const std::exception& e) {
            reply = {{"error", e.what()}};
        }
        std::cout << "\n>" << reply.dump(-1, ' ', false, json::error_handler_t::replace) << std::endl;
    }
    std::_Exit(0);
}
