/*
 * Builds checkboxes, radio buttons, sliders, pickers, web pages, particle effects and pie charts
 * from engine parts, and gives pictures blur, masks and physics. A creator turns the app's
 * arguments into an engine place, look and listener, makes the object and hands it to entered,
 * which takes the name with its prefix, such as "slider_". Changes travel back the other way: the
 * engine reports the control, and told turns that into the touch which the app's listener expects.
 */
#include "app/display/controls.h"

#include <algorithm>
#include <cmath>

#include "app/display/displays.h"
#include "app/display/look.h"
#include "app/display/screens.h"
#include "app/display/style.h"
#include "app/values/dictionary.h"
#include "app/values/numbers.h"
#include "engine/chart.h"
#include "engine/controls.h"
#include "engine/particles.h"
#include "engine/physics.h"
#include "engine/web.h"

namespace app {

// Fields that are not set here, such as align, keep the engine's defaults. Each call returns a
// fresh copy, so the picker can change its track and alignment without touching other controls.
static engine::ControlLook control_look(const std::string& image = "") {
    engine::ControlLook look;
    look.accent = look::brand;
    look.track = look::hairline;
    look.ink = look::ink;
    look.muted = look::muted;
    look.font = look::body;
    look.picture = image_path(image);
    return look;
}

// The listener is moved into the returned function, which therefore still has it after the creator
// has returned.
static engine::ChangeListener told(TouchHandler listener) {
    return [listener = std::move(listener)](Object control) { listener(touch_of(control)); };
}

// ---- controls

// Checkboxes and radio buttons end the typing, as buttons do.
static engine::ChangeListener told_after_typing(TouchHandler listener) {
    // The keyboard goes first, so that a field which reacts to being left does so before the
    // choice is handled.
    return [tell = told(std::move(listener))](Object control) {
        _Hide_Keyboard();
        tell(control);
    };
}

// Checkboxes and radio buttons from pictures have a margin.
static engine::Place mark_place(double x, double y, const std::string& image, const std::string& scene) {
    // With 3 units of margin on each side, a picture of 32 shows its mark at the same 26 as one
    // that is drawn.
    const double size = image.empty() ? 26 : 32;
    return place_for(x, y, size, size, scene);
}

Object _Create_Checkbox(bool place, const std::string& name, double x, double y, bool state,
                        const std::string& image, TouchHandler listener, const std::string& scene) {
    const auto where = mark_place(x, y, image, scene);
    return entered(
        place, "checkbox_", name,
        engine::make_checkbox(where, state, control_look(image), told_after_typing(std::move(listener))),
        scene);
}

Object _Create_Radio(bool place, const std::string& name, double x, double y, bool selected,
                     const Value& group, const std::string& image, TouchHandler listener,
                     const std::string& scene) {
    const auto where = mark_place(x, y, image, scene);
    // The screen becomes part of the group's name, because otherwise a radio button would also
    // clear those of an equally named group on another screen.
    const std::string own_group = std::to_string(screen_of(scene)) + " " + group.text();
    return entered(place, "radio_", name,
                   engine::make_radio(where, selected, own_group, control_look(image),
                                      told_after_typing(std::move(listener))),
                   scene);
}

Object _Create_Slider(bool place, const std::string& name, const std::string& orientation, double x, double y,
                      double length, double height, double value, TouchHandler listener,
                      const std::string& scene) {
    const auto where = place_for(x, y, length, height, scene);
    const Object slider = engine::make_slider(where, value, control_look(), told(std::move(listener)));
    // Length and height are given as for a lying slider, and a quarter turn sets it upright. Any
    // orientation but "vertical" leaves it lying.
    if (orientation == "vertical") slider.rotate(-90);
    return entered(place, "slider_", name, slider, scene);
}

Object _Create_Picker(bool place, const std::string& name, double x, double y, const std::string& sheet,
                      double width, const std::string& align, int selected, const Array<std::string>& items) {
    constexpr double sheet_width = 320, sheet_height = 200, column = 288, shadow = 4;
    engine::ControlLook look = control_look();
    look.track = look::brand_tint;
    look.align = align == "left"    ? engine::Align::left
                 : align == "right" ? engine::Align::right
                                    : engine::Align::center;
    // The column is never narrower than 288: a width of 120 gives 288, one of 400 stays 400.
    const auto where = place_for(x, y, std::max(width, column), sheet_height);
    // The app counts items from 1 and the wheel from 0, so selected 1 becomes 0.
    const Object wheel = engine::make_wheel(where, {items.begin(), items.end()}, selected - 1, look);
    // The background is a child of the wheel, so one registered object stands for both. It is at
    // least 320 wide plus 4 for the shadow on either side: 328 for a narrow column, 408 for a
    // width of 400.
    const Object ground = engine::make_picture(
        {wheel, where.width / 2, sheet_height / 2, std::max(sheet_width, width) + 2 * shadow, sheet_height},
        image_path(sheet));
    // It is made after the wheel's own parts and would cover the items if it stayed in front.
    ground.to_back();
    return entered(place, "picker_", name, wheel);
}

// ---- web pages, effects

Object _Create_Webview(bool place, const std::string& name, double x, double y, double width, double height,
                       const std::string& url, AddressHandler listener, const std::string& scene) {
    // The listener is optional and returns nothing, so it hears of an address but has no say in
    // it; the answer to the engine is true in every case.
    const auto hear = [listener = std::move(listener)](const std::string& address) {
        if (listener) listener(address);
        return true;
    };
    const auto where = place_for(x, y, width, height, scene);
    return entered(place, "webview_", name,
                   engine::make_web(where, url, hear, _Word("This page can't be shown here")), scene);
}

// Reads "#RRGGBB", so "#7A5AF8" becomes 0x7A5AF8. A text of another length, such as "#FFF", or
// without the "#" gives the fallback.
static engine::Color color(const Tree& from, engine::Color otherwise) {
    const std::string& text = from;
    if (text.size() != 7 || text[0] != '#') return otherwise;
    return look::hex(unsigned(std::strtoul(text.c_str() + 1, nullptr, 16)));
}

static engine::ParticleLook particle_look(const Tree& parameters) {
    engine::ParticleLook look;
    // A field that is missing leaves the engine's default in place, so an effect needs to name
    // just what differs.
    const auto read = [&](const char* field, double& into) {
        if (!parameters[field].missing()) into = parameters[field].value().number();
    };
    read("rate", look.rate);
    read("life", look.life);
    read("life_spread", look.life_spread);
    read("speed", look.speed);
    read("speed_spread", look.speed_spread);
    read("angle", look.angle);
    read("spread", look.spread);
    read("size", look.size);
    read("end_size", look.end_size);
    read("opacity", look.opacity);
    read("gravity", look.gravity);
    read("area", look.area);
    // The count is a whole number but read fills a double, hence the detour; 12.7 becomes 12.
    double count = look.count;
    read("count", count);
    look.count = int(count);
    look.picture = image_path(parameters["picture"]);
    look.color = color(parameters["colour"], look.color);
    // Has to follow the line above: without an "end_colour" the particles keep the start colour
    // that was just read.
    look.end_color = color(parameters["end_colour"], look.color);
    return look;
}

void _Create_Emitter(const std::string& name, const Tree& parameters, double x, double y) {
    // Without parameters nothing is touched, so an effect that already runs under this name goes
    // on.
    if (parameters.missing()) return;
    entered(true, "", name,
            engine::make_particles(place_for(x, y, 0, 0).parent, {x, y}, particle_look(parameters)));
}

// ---- charts

static std::vector<engine::Slice> slices_of(const Tree& data, const Tree& options) {
    // The colours repeat after six slices: the seventh has index 6 and takes the first one again.
    const engine::Color colors[] = {look::brand,  look::success,       look::warning,
                                    look::danger, look::hex(0x7A5AF8), look::hex(0x0BA5EC)};
    std::vector<engine::Slice> slices;
    // Rows count from 1 and the first has the headings, so a table of 4 rows gives 3 slices.
    for (double row = 2; row <= data.count(); ++row) {
        const size_t i = slices.size();
        slices.push_back({data[row][2].value().number(),
                          color(options["colors"][double(i) + 1], colors[i % std::size(colors)])});
    }
    return slices;
}

static void add_legend(Object chart, double left, const Tree& data,
                       const std::vector<engine::Slice>& slices) {
    constexpr double line = 28, dot = 12;
    const engine::Size size = chart.size();
    double total = 0;
    for (const engine::Slice& slice : slices) total += std::max(0.0, slice.value);
    // Centres the block of lines on the chart: 3 slices at a height of 300 start at 150 - 28 = 122
    // and go on at 150 and 178.
    double y = size.height / 2 - line * (double(slices.size()) - 1) / 2;
    engine::LabelLook look{.font = look::caption, .color = look::ink, .align = engine::Align::left};
    for (size_t i = 0; i < slices.size(); ++i, y += line) {
        engine::make_shape({chart, left, y, dot, dot}, {.fill = slices[i].color, .radius = dot / 2});
        // Negative values count as 0, and a total of 0 gives 0 % instead of a division by zero.
        // Shares are rounded one by one, so three equal slices show 33 % each and add up to 99.
        const double part = total > 0 ? std::max(0.0, slices[i].value) / total * 100 : 0;
        const std::string text =
            data[double(i) + 2][1].value().text() + "  " + std::to_string(std::lround(part)) + " %";
        engine::make_label({chart, left + dot, y, size.width - left - dot, line, 0, 0.5}, text, look);
    }
}

Object _Create_Stat_Graph(const std::string& kind, bool place, const std::string& name,
                          const std::string& caption, double x, double y, double width, double height,
                          const Tree& data, const Tree& options, TouchHandler listener,
                          const std::string& scene) {
    // Another kind gives an empty object, and nothing is registered under the name.
    if (kind != "PieChart") return {};
    constexpr double title = 36;
    const Object chart = engine::make_group(place_for(x, y, width, height, scene));
    engine::make_label({chart, width / 2, title / 2, width, title}, caption,
                       {.font = look::strong, .color = look::ink});
    // The pie is centred in the height, so the title's 36 is kept free above and below: 400 by 240
    // gives min(168, 200) = 168.
    const double side = std::min(height - 2 * title, width / 2);
    const auto slices = slices_of(data, options);
    const double hole = std::clamp(options["pieHole"].value().number(), 0.0, 0.9);
    const Object pie = engine::make_pie({chart, side / 2, height / 2, side, side}, slices, hole);
    add_legend(chart, side + 20, data, slices);
    // Hears taps alone. The slice is lifted before the listener runs, so the listener finds the
    // chart already changed.
    pie.on_touch([pie, listener = std::move(listener)](const Touch& touch) {
        if (!touch.is_tap()) return;
        engine::lift_slice(pie, engine::slice_at(pie, touch.at));
        listener(touch);
    });
    // The group is registered, not the pie, so the name reaches title, pie and legend together.
    return entered(place, "", name, chart, scene);
}

// ---- pictures

void _Image_Filter(const Target& target, const std::string& filter, const std::string& parameters) {
    // Other filter names leave the pictures as they are.
    if (filter != "filter.blur") return;
    constexpr double usual_radius = 8;
    const double radius = parameters.empty() ? usual_radius : _Val(parameters);
    target.each([=](Object picture) { engine::set_blur(picture, radius); });
}

void _Mask(const Target& target, const std::string& mask_file) {
    target.each([file = image_path(mask_file)](Object picture) { engine::set_mask(picture, file); });
}

void _Image_Physics(const Target& target, const std::string& body_type, bool sensor, double friction,
                    double bounce, double damping, double turn_damping, bool upright, double gravity,
                    double outline_step) {
    engine::Body body{.moves = body_type == "dynamic", .sensor = sensor, .outline_step = outline_step};
    body.friction = friction;
    body.bounce = bounce;
    body.damping = damping;
    body.turn_damping = turn_damping;
    body.upright = upright;
    body.gravity = gravity;
    // One body serves all the targets; just its roundness is worked out again for each picture.
    target.each([&](Object picture) {
        const engine::Size size = picture.size();
        // A moving picture counts as round if its sides differ by less than 1: 40 by 40.5 does, 40
        // by 41 doesn't. A static one keeps its outline even when it is square.
        body.round = body.moves && std::abs(size.width - size.height) < 1;  // coins and balls
        engine::add_body(picture, body);
    });
}

}  // namespace app
