/*
 * Reads and changes objects that already exist, chosen by a target that may stand for several.
 * Setters reach all of them; getters answer for the first alone, except _Get_Text(), which looks
 * for the first that isn't a plain shape. Box and text of a label can share a name, so text and
 * colour have to tell the two apart. Transitions gather what is asked for into one motion and
 * start it on each object.
 */
#include "app/display/properties.h"

#include <algorithm>
#include <map>
#include <memory>

#include "app/display/objects.h"
#include "app/display/style.h"
#include "app/display/visit.h"
#include "app/values/numbers.h"
#include "app/values/text.h"
#include "engine/animation.h"

namespace app {

using engine::Kind;

void _Remove(const Target& target) {
    target.each([](Object o) { o.remove(); });
}
void _Visible(const Target& target, bool shown) {
    target.each([=](Object o) { o.show(shown); });
}
bool _Is_Visible(const Target& target) { return target.first().is_shown(); }
void _Enabled(const Target& target, bool enabled) {
    target.each([=](Object o) { o.enable(enabled); });
}
void _Alpha(const Target& target, double alpha) {
    target.each([=](Object o) { o.set_alpha(alpha); });
}

void _XY(const Target& target, double x, double y) {
    target.each([=](Object o) { o.move(x, y); });
}
void _X(const Target& target, double x) {
    target.each([=](Object o) { o.move(x, o.position().y); });
}
void _Y(const Target& target, double y) {
    target.each([=](Object o) { o.move(o.position().x, y); });
}
Point _Get_XY(const Target& target) { return target.first().position(); }
double _Get_X(const Target& target) { return _Get_XY(target).x; }
double _Get_Y(const Target& target) { return _Get_XY(target).y; }
// The width is meant as seen, after scaling: with a scale of 0.5, a width of 100 resizes to 200,
// and _Get_Width() gives 100 again. A scale of 0 can't be divided by, so the width is then set as
// it is.
void _Width(const Target& target, double width) {
    target.each([=](Object o) {
        const double scale = o.scale().x;
        o.resize(scale != 0 ? width / scale : width, o.size().height);
    });
}
double _Get_Width(const Target& target) {
    const Object o = target.first();
    return o.size().width * o.scale().x;
}
double _Get_Height(const Target& target) {
    const Object o = target.first();
    return o.size().height * o.scale().y;
}
void _Scale(const Target& target, double x, double y) {
    target.each([=](Object o) { o.set_scale(x, y); });
}
void _Rotation(const Target& target, double degrees) {
    target.each([=](Object o) { o.rotate(degrees); });
}
// Objects that are moved together keep their order.
static std::vector<Object> from_the_back(const Target& target) {
    // Sorted by layer; a multimap keeps equal layers in the order of entering. The list is
    // complete before anything moves, as moving objects changes their layers.
    std::multimap<int, Object> layers;
    for (const Object& o : target.all()) layers.emplace(o.layer(), o);
    std::vector<Object> sorted;
    for (const auto& [layer, o] : layers) sorted.push_back(o);
    return sorted;
}
void _To_Front(const Target& target) {
    // Layers 2, 5 and 7 are raised in this order, so the one from 7 ends on top.
    for (const Object& o : from_the_back(target)) o.to_front();
}
void _To_Back(const Target& target) {
    const auto sorted = from_the_back(target);
    // Backwards, as the last one sent back lies lowest: 7, 5, 2 leaves the one from 2 at the
    // bottom.
    std::for_each(sorted.rbegin(), sorted.rend(), [](const Object& o) { o.to_back(); });
}
void _Texture(const Target& target, const std::string& image) {
    target.each([file = image_path(image)](Object o) { o.set_picture(file); });
}

// ---- values

static bool holds_truth(Kind kind) { return kind == Kind::checkbox || kind == Kind::radio; }
static bool holds_number(Kind kind) { return kind == Kind::slider || kind == Kind::progress; }

void _Text(const Target& target, const Value& value) {
    target.each([&](Object o) {
        if (holds_truth(o.kind()))
            o.set_value(value.is_true());
        else if (holds_number(o.kind()))
            o.set_value(value.number());
        else if (o.kind() == Kind::wheel)
            o.set_value(value.number() - 1);
        else
            o.set_text(value);
    });
}

void _Text(const Target& target, const Value& value, double top) {
    target.each([&](Object o) {
        // The text comes first, since it may change the height. Then the anchor goes where the
        // upper edge meets top: anchor 0.5, height 40 and top 100 give y 120.
        o.set_text(value);
        o.move(o.position().x, top + o.anchor().y * o.size().height);
    });
}

void _Text(const Target& target, const Value& value, double top, const std::string& font, bool bold,
           double size) {
    // Set before the text is placed, as the height used there follows from the font.
    target.each([&](Object o) { engine::set_font(o, font_of(font, bold, size)); });
    _Text(target, value, top);
}

Value _Get_Text(const Target& target) {
    const auto all = target.all();  // a label's box may come before its text
    // If there are only shapes, an empty Object answers. A wheel gives its text, not the number
    // that _Text() takes.
    const auto found = std::find_if(all.begin(), all.end(), [](Object o) { return o.kind() != Kind::shape; });
    const Object o = found == all.end() ? Object() : *found;
    if (holds_truth(o.kind())) return o.value() != 0;
    if (holds_number(o.kind())) return o.value();
    return o.text();
}

void _Text_Color_RGB_Alpha(const Target& target, double red, double green, double blue, double alpha) {
    target.each([=](Object o) {
        // Spares the box that shares the label's name.
        if (o.kind() != Kind::shape) o.set_color({red, green, blue, alpha});
    });
}

double _Get_Text_Height(const std::string& text, double width) {
    // Uses the default font of the moment, so the height fits a label only if the same font is set
    // when that label is made.
    return engine::measure_text(text, default_font(), width).height;
}
double _Get_Text_Height(const std::string& text, double width, const std::string& font, bool bold,
                        double size) {
    return engine::measure_text(text, font_of(font, bold, size), width).height;
}
double _Get_Text_Width(const std::string& text) { return engine::measure_text(text, default_font()).width; }

// ---- input fields

void _Set_Placeholder(const Target& target, const std::string& text) {
    target.each([&](Object o) { engine::set_hint(o, text); });
}
void _Set_Placeholder_Textbox(const Target& target, const std::string& text) {
    _Set_Placeholder(target, text);
}
void _Set_Secure(const Target& target, bool secure) {
    target.each([=](Object o) { engine::set_secure(o, secure); });
}
void _InputType(const Target& target, const std::string& type) {
    using engine::Typing;
    // An unknown or empty type gives any, which also takes back an earlier restriction.
    const Typing typing = type == "email"      ? Typing::email
                          : type == "number"   ? Typing::number
                          : type == "phone"    ? Typing::phone
                          : type == "no-emoji" ? Typing::no_emoji
                                               : Typing::any;
    target.each([=](Object o) { engine::set_typing(o, typing); });
}

// ---- animations

void _Transition(const Target& target, const std::string& tag, const std::string& kinds,
                 const Transition& t) {
    // A kind is found anywhere in the string, so "moveTo fadeIn" asks for both. With fadeIn and
    // fadeOut together the later line wins, and alpha goes to 0.
    const auto asks = [&](const char* kind) { return kinds.find(kind) != std::string::npos; };
    engine::Motion motion;
    motion.ms = t.time;
    motion.delay = t.delay;
    motion.blink = asks("blink");
    if (asks("scaleTo")) motion.scale = Point{t.x_scale, t.y_scale};
    if (asks("rotation")) motion.rotation = t.rotation;
    if (asks("fadeIn")) motion.alpha = 1;
    if (asks("fadeOut")) motion.alpha = 0;
    if (asks("moveTo")) motion.to = Point{t.x, t.y};
    if (asks("moveBy")) motion.by = Point{t.x, t.y};
    // Once, however many objects a pattern moves, and also when some of them go meanwhile.
    const auto is_told = std::make_shared<bool>(false);
    if (t.on_complete)
        motion.done = [complete = t.on_complete, visit = VisitOf(), is_told] {
            // The copies of motion share the flag: of three objects, the first to finish runs
            // on_complete, and the others find it true. A target without objects animates nothing,
            // so on_complete isn't called.
            if (!std::exchange(*is_told, true)) visit.run(complete);
        };
    target.each([&](Object o) { engine::animate(o, tag, motion); });
}

void _Transition_Cancel(const std::string& tag) { engine::cancel_animations(tag); }

}  // namespace app
