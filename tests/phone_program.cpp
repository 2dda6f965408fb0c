// The phone that tests work from outside: the real app, with commands from its standard input, one JSON text
// a line, each answered by one line.
#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <cmath>
#include <csignal>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <functional>
#include <iostream>
#include <map>
#include <nlohmann/json.hpp>
#include <set>
#include <thread>

#include "app/display/properties.h"
#include "app/display/screens.h"
#include "app/platform/query.h"
#include "app/startup.h"
#include "app/values/dates.h"
#include "app/values/encoding.h"
#include "app/values/globals.h"
#include "app/values/storage.h"
#include "engine/animation.h"
#include "engine/clock.h"
#include "engine/http.h"
#include "engine/input.h"
#include "engine/location.h"
#include "engine/make.h"
#include "engine/photos.h"
#include "engine/system.h"
#include "engine/window.h"
#include "tests/foreign_words.h"
#include "tests/full_device.h"
#include "tests/proofreader.h"
#include "tests/screen_reader.h"

using app::Object;
using engine::Touch;
using nlohmann::json;
using namespace screen_reader;

namespace {

// Filled by the opener in main(), which opens nothing. The list isn't emptied when it is asked
// for, so it holds all addresses since the start.
std::vector<std::string> opened;

// At 16 ms a frame this is 192 ms of the held clock.
constexpr int frames_of_a_dialog = 12;

// Lets requests be answered, however busy the machine is, and the screen be drawn. Nobody acts faster than a
// dialog opens: time passes for that, at most so many frames.
void settle(int most_frames = frames_of_a_dialog) {
    constexpr double frame_ms = 16;
    // Ends after three rounds in a row with no request pending and no frame advanced. An animation
    // that never ends counts as quiet once its frames are used up: with the default, from the
    // thirteenth on. With most_frames at 0 the clock isn't moved at all.
    int quiet = 0, frames = 0;
    while (quiet < 3) {
        engine::pump(engine::http_pending() > 0 ? 2 : 0);
        const bool moves = engine::is_animating() && ++frames <= most_frames;
        if (moves) engine::clock_advance(frame_ms);
        quiet = engine::http_pending() > 0 || moves ? 0 : quiet + 1;
    }
}

void pass(double ms) {
    // Small steps let timers that fall due on the way act, and their requests be answered, before
    // more time goes by. 120 ms pass as 50, 50 and 20. settle(0) adds no time of its own.
    constexpr double step = 50, real_ms_for_pages = 10;  // their time can't be turned by hand
    for (; ms > 0; ms -= step) {
        engine::clock_advance(std::min(step, ms));
        settle(0);
        if (has_web_page()) engine::pump(real_ms_for_pages);
    }
}

// Where press() has put the finger down. release() lifts it there, even if the object has moved or
// gone in the meantime.
engine::Point finger;

// The test fails for each, see Phone::Parts::ask().
void tell_faults(const std::vector<Object>& readable) {
    // The newline in front puts the fault at the start of a line, whatever was printed before
    // without an end.
    for (const std::string& fault : proofreader::new_faults(readable))
        std::cout << "\nFAULT: " << fault << std::endl;
}

// The one to be touched, by name or text. Whoever touches has read what shows.
Object reach(const std::string& what) {
    tell_faults(readable());
    const Object object = find(what);
    if (!object) throw std::runtime_error("nothing to touch: " + what);
    // The touch goes to a point of the screen and not to the object, so what lies on top would get
    // it.
    if (is_covered(object)) throw std::runtime_error("something covers " + what);
    return object;
}

void press(Object object) {
    finger = middle(object);
    engine::touch_screen(Touch::Phase::began, finger.x, finger.y);
    // The finger is still down while the screen settles, so a "press" order leaves it resting
    // there until "release".
    settle();
}

void release() { engine::touch_screen(Touch::Phase::ended, finger.x, finger.y); }

void touch(Object object) {
    press(object);
    release();
}

// As the window system tells it: the second tap then presses nothing that the first one has brought up.
void touch_twice(Object object) {
    constexpr int finger = 1;
    constexpr double ms_between_double_taps = 300;
    const auto [x, y] = middle(object);
    // Keeps an earlier touch from pairing with the first of these two. Between the two nothing
    // settles, so no time is given for a dialog to open.
    pass(ms_between_double_taps);
    for (int i = 0; i < 2; ++i) {
        engine::touch_screen(Touch::Phase::began, x, y, finger);
        engine::touch_screen(Touch::Phase::ended, x, y, finger);
    }
}

void drag(engine::Point from, engine::Point to) {
    constexpr int steps = 12;
    engine::touch_screen(Touch::Phase::began, from.x, from.y);
    for (int i = 1; i <= steps; ++i) {
        // The last part is exactly 1, so the finger arrives at its goal before it is lifted; the
        // sixth of twelve is halfway.
        const double part = double(i) / steps;
        engine::touch_screen(Touch::Phase::moved, std::lerp(from.x, to.x, part),
                             std::lerp(from.y, to.y, part));
        engine::pump(8);
    }
    engine::touch_screen(Touch::Phase::ended, to.x, to.y);
    engine::pump(300);
}

// Into the middle of the screen, where no bar lies over it, as far as the list goes.
void scroll_to(const std::string& what) {
    const auto [width, height] = engine::content_size();
    const engine::Point center{width / 2, height / 2};
    // In a content 800 high the middle is at 400 and an object counts as free within 280 of it,
    // from 120 to 680. At the end of its list it has to do where it is, as no drag can bring it
    // nearer.
    const auto is_free = [&] {
        const Object object = find(what);
        const double away = std::abs(middle(object).y - center.y);
        return object && (away < center.y * 0.7 || is_list_at_its_end(object));
    };
    // The sum over all lists tells whether a drag has moved anything, without knowing which list
    // lies under the finger.
    const auto scrolled = [] {
        double sum = 0;
        for (const Object& object : engine::all_objects())
            if (is_list(object)) sum += engine::scroll_position(object).y;
        return sum;
    };
    for (const double distance : {-center.y / 2, center.y / 2})
        for (double before = -2; std::abs(before - scrolled()) > 1 && !is_free();) {
            before = scrolled();
            drag(center, {center.x, center.y + distance});
        }
    // Being found is enough here: an object that couldn't be brought near the middle is left for
    // the next order to try.
    if (!find(what)) throw std::runtime_error("the list doesn't have: " + what);
}

// ---- a phone that ends in the middle

int changes_to_live = 0;  // of files; 0: it lives on

void count_change() {
    constexpr int what_is_sent_leaves_ms = 20;
    // Runs before the change is made, so with 3 two changes are carried out and the third never
    // happens. SIGKILL leaves the app no chance to tidy up, like a phone whose battery dies.
    if (changes_to_live == 0 || --changes_to_live > 0) return;
    std::this_thread::sleep_for(std::chrono::milliseconds(what_is_sent_leaves_ms));
    raise(SIGKILL);
}

// What the network does to requests that hold a text, in their statement or address.
std::set<std::string> held;
// One order to lose requests. It stays in the list when its times are used up and then matches
// nothing more.
struct Loss {
    std::string text;
    int times;
    engine::HttpFate fate;
};
std::vector<Loss> losses;
std::set<std::string> unmet;  // texts that no request has held yet

std::string readable_text(const engine::HttpRequest& request) {
    constexpr std::string_view statement = "&DB64=";
    const size_t at = request.url.find(statement);
    // All that follows the mark is decoded, so the statement is taken to be the last parameter. A
    // request with a statement is known by that alone; the rest of its address isn't searched.
    return at == std::string::npos ? request.url
                                   : app::_Dec_base64(request.url.substr(at + statement.size()));
}

engine::HttpFate fate_of(const engine::HttpRequest& request) {
    const std::string text = readable_text(request);
    const auto is_there = [&](const std::string& part) { return text.find(part) != std::string::npos; };
    // Done before any fate is chosen, so that a text counts as met even when an older loss takes
    // the request.
    std::erase_if(unmet, is_there);
    // Losses go before held answers, and the oldest with times left wins. A request that is both
    // to be lost and held is lost first, and waits once the loss is used up.
    for (Loss& loss : losses)
        if (loss.times > 0 && is_there(loss.text)) {
            --loss.times;
            return loss.fate;
        }
    return std::any_of(held.begin(), held.end(), is_there) ? engine::HttpFate::waits
                                                           : engine::HttpFate::arrives;
}

void type(const std::string& what, const std::string& text) {
    const Object field = reach(what);
    touch(field);
    settle();
    // Typed text goes to whatever has the focus, so a field that didn't take it would let the text
    // land elsewhere unnoticed.
    if (engine::focused_field() != field) throw std::runtime_error("the field takes no typing: " + what);
    // What is typed replaces the old text instead of following it.
    field.set_text("");
    engine::type_text(text);
}

// ---- the orders of phone.cpp, by their names. What can't be done throws.

std::string text(const json& order, const char* key) { return order.value(key, std::string()); }
// An order without "what" throws and is answered with an error, whereas text() and number() fall
// back to "" and 0.
std::string what(const json& order) { return order.at("what"); }
double number(const json& order, const char* key) { return order.value(key, 0.0); }
engine::Point point(const json& order, const char* x, const char* y) {
    return {number(order, x), number(order, y)};
}

bool is_full = false;  // the phone, but not for the pictures of a test

// Beside the picture, for tools/contrast and tools/cut_texts: each text that can be read and used, with its
// left, top, width and height as parts of the window's width, and what is wrong with it.
void save_texts(const std::string& file) {
    std::ofstream out(file);
    const engine::Edges window = engine::window_edges();
    // Both directions are measured in window widths, so the places hold for a picture of any
    // scale. In a window 480 wide a text of 96 around 240 begins at 0.4 and is 0.2 wide; a top can
    // exceed 1 in a tall window.
    const double whole = window.right - window.left;
    for (const proofreader::Text& text : proofreader::read(readable())) {
        if (!text.object.is_enabled()) continue;
        const auto [width, height] = text.fit.size;
        const double left = text.fit.middle.x - width / 2 - window.left,
                     top = text.fit.middle.y - height / 2 - window.top;
        const std::string said = engine::shown_text(text.object);
        const json line{{"place", {left / whole, top / whole, width / whole, height / whole}},
                        {"text", foreign_words::without_signs(said)},
                        {"english", foreign_words::in_english(said)},
                        {"fault", text.fault}};
        out << line.dump() << "\n";
    }
}

// The screen settles after each.
const std::map<std::string, std::function<void(const json&)>> deeds = {
    {"touch", [](const json& order) { touch(reach(what(order))); }},
    {"double tap", [](const json& order) { touch_twice(reach(what(order))); }},
    {"press", [](const json& order) { press(reach(what(order))); }},
    {"release", [](const json&) { release(); }},
    {"drag", [](const json& order) { drag(point(order, "x", "y"), point(order, "to_x", "to_y")); }},
    {"scroll", [](const json& order) { scroll_to(what(order)); }},
    {"type", [](const json& order) { type(what(order), text(order, "text")); }},
    {"key", [](const json& order) { engine::press_key(text(order, "name")); }},
    {"background", [](const json& order) { engine::send_to_background(order.at("away")); }},
    {"position",
     [](const json& order) {
         const engine::LocationEvent event{number(order, "lat"),      number(order, "lon"),
                                           number(order, "heading"),  text(order, "error"),
                                           number(order, "accuracy"), number(order, "age")};
         // The same event each time, with 0 or "" for what the order leaves out.
         for (int i = order.value("times", 1); i > 0; --i) engine::push_location(event);
     }},
    {"silence receiver",
     [](const json& order) {
         engine::set_still_receiver(order.at("answers") ? engine::StillReceiver::answers
                                                        : engine::StillReceiver::silent);
     }},
    {"set clock",
     [](const json& order) {
         // The hours may be broken or negative: 12 become 0.5 days, -24 the same time yesterday.
         app::pretend_date_time(app::_Date_Add_Days(app::_Date_Time(), number(order, "hours") / 24));
     }},
    {"network", [](const json& order) { engine::http_cut_network(order.at("cut")); }},
    {"fill up",
     [](const json& order) {
         is_full = order.at("full");
         fill_device(is_full);
     }},
    {"end at change", [](const json& order) { changes_to_live = order.at("number"); }},
    {"hold answers", [](const json& order) { held.insert(what(order)); }},
    {"let answers",
     [](const json& order) {
         // An empty text lets all held answers go; otherwise only the very text that was held is
         // released, not others that contain it.
         what(order).empty() ? held.clear() : (void)held.erase(what(order));
         engine::http_set_fate(fate_of, order.at("newest_first"));
     }},
    {"lose",
     [](const json& order) {
         // Tells a request that gets out but is never answered from one that never leaves. In the
         // first case the server may have acted on it.
         const bool arrives = order.at("arrives");
         unmet.insert(what(order));
         losses.push_back({what(order), order.at("times"),
                           arrives ? engine::HttpFate::unanswered : engine::HttpFate::unsent});
     }},
    {"give up after", [](const json& order) { app::_default_network_timer_(number(order, "seconds")); }},
    {"open", [](const json& order) { app::_Goto(what(order)); }},
    {"picture",
     [](const json& order) {
         engine::pump(400);  // sheets of moving pictures are read beside the event loop
         // Room is made for the picture and its texts, then the device is put back as the test had
         // left it.
         fill_device(false);
         engine::save_picture(text(order, "file"));
         save_texts(text(order, "file") + ".texts");
         fill_device(is_full);
     }},
    {"keep",
     [](const json& order) {
         // Bytes travel as numbers because a JSON string has to be valid UTF-8, and a kept value
         // needn't be.
         const auto bytes = order.at("bytes").get<std::vector<unsigned char>>();
         app::_Save_To_Disk(text(order, "key"), std::string(bytes.begin(), bytes.end()));
     }},
};

json state_of(const std::string& name) {
    const auto all = app::Target(name).all();
    // Several objects can bear one name. The first that shows speaks for them; if none does, the
    // first of all, and without any an empty object.
    const auto shown = std::find_if(all.begin(), all.end(), shows);
    const Object object = shown != all.end() ? *shown : all.empty() ? Object() : all.front();
    return {{"shown", shown != all.end()},
            {"enabled", object.is_enabled()},
            {"text", object.kind() == engine::Kind::picture
                         ? std::filesystem::path(engine::shown_picture(object)).filename().string()
                         : foreign_words::in_english(app::_Get_Text(object))}};
}

std::vector<std::string> texts() {
    std::vector<std::string> all;
    const std::vector<Object> objects = readable();
    // Asking for the texts also reports faults, each on a line of its own. "complaints" returns
    // them in the reply instead, so there they don't fail the test.
    tell_faults(objects);
    for (const Object& object : objects) all.push_back(foreign_words::in_english(engine::shown_text(object)));
    return all;
}

json reply(const char* name, const json& value) { return {{name, value}}; }

// No time passes for these but what "pass" says.
const std::map<std::string, std::function<json(const json&)>> questions = {
    {"pass",
     [](const json& order) {
         pass(number(order, "ms"));
         return json::object();
     }},
    {"screen", [](const json&) { return reply("text", app::_a); }},
    {"texts", [](const json&) { return reply("texts", texts()); }},
    {"complaints", [](const json&) { return reply("texts", proofreader::new_faults(readable())); }},
    {"object", [](const json& order) { return state_of(what(order)); }},
    {"kept",
     [](const json& order) {
         const std::string kept = app::_Read_From_Disk(text(order, "key"));
         return reply("bytes", std::vector<unsigned char>(kept.begin(), kept.end()));
     }},
    {"opened", [](const json&) { return reply("texts", opened); }},
    {"unmet", [](const json&) { return reply("texts", unmet); }},
};

json answer(const json& order) {
    const std::string name = order.at("do");
    if (const auto question = questions.find(name); question != questions.end())
        return question->second(order);
    // An unknown name throws here, and main() turns that into an error reply. Questions return
    // earlier and so leave the screen unsettled.
    deeds.at(name)(order);
    settle();
    return json::object();
}

}  // namespace

// All that the app keeps, changes or deletes on the device passes here.
extern "C" int rename(const char* from, const char* to) noexcept {
    // Defined in the program itself, this takes the place of the C library's function. It goes
    // through renameat(), as a call of rename() would come back here.
    count_change();
    return renameat(AT_FDCWD, from, AT_FDCWD, to);
}
extern "C" int remove(const char* path) noexcept {
    count_change();
    // Like the library's own, it deletes directories too: unlink() refuses them with EISDIR, and
    // rmdir() takes over. The count goes down even if nothing can be deleted.
    const int failed = unlink(path);
    return failed && errno == EISDIR ? rmdir(path) : failed;
}

int main(int argc, char** argv) {
    // Set before the app starts, so that its first requests are already judged by it.
    engine::http_set_fate(fate_of);
    // From here time moves only by clock_advance(), which makes animations and timers independent
    // of the speed of the machine.
    engine::clock_hold();
    // From the same moment in every run: games take their chance from the clock.
    engine::clock_advance(1000 - engine::now_ms());
    engine::set_opener([](const std::string& address) {
        opened.push_back(address);
        return true;
    });
    const char* version = std::getenv("PHONE_VERSION");
    engine::set_app_version(version ? version : "");
    if (const char* other = std::getenv("PHONE_OTHER_BUILD"); other && *other) {
        app::_SOS_System = false;
        app::_Banking_Form_Style = 1;
    }
    const char* chosen = std::getenv("PHONE_BRAND");
    const std::string brand = chosen ? chosen : "quorvia";
    app::start(argc, argv, {brand, "test." + brand});
    foreign_words::mark();
    settle();
    std::string line;
    while (std::getline(std::cin, line)) {
        json reply;
        try {
            // Broken JSON, an unknown order and a deed that fails all end in the catch below, so
            // the phone lives on and each line still gets one reply.
            reply = answer(json::parse(line));
        } catch (const std::exception& e) {
            reply = {{"error", e.what()}};
        }
        // The ">" at the start of a line tells replies from other output. Bytes that aren't UTF-8
        // are replaced, as dump() would otherwise throw outside the try. endl flushes, since the
        // test waits for this line.
        std::cout << "\n>" << reply.dump(-1, ' ', false, json::error_handler_t::replace) << std::endl;
    }
    // Ends without running the destructors of globals, which other threads might still be using.
    std::_Exit(0);
}
