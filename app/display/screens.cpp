#include "app/display/screens.h"

#include <algorithm>
#include <map>

#include "app/display/device.h"
#include "app/display/dialogs.h"
#include "app/display/displays.h"
#include "app/display/layout.h"
#include "app/display/properties.h"
#include "app/display/registry.h"
#include "app/display/style.h"
#include "app/display/visit.h"
#include "app/values/console.h"
#include "app/values/dictionary.h"
#include "app/values/numbers.h"
#include "app/values/text.h"
#include "engine/animation.h"
#include "engine/cover.h"
#include "engine/input.h"
#include "engine/make.h"
#include "engine/window.h"

namespace app {
namespace {

struct Scene {
    ScreenParts parts;
    Object view;                 // the screen's own container, nothing until it is built
    std::vector<Object> fields;  // of its layout
    std::vector<Object> covers;  // likewise; others are popups
    bool is_forgotten = false;   // goes when it is left
};

// Screens enter themselves before main() begins, in any order.
std::map<int, Scene>& scenes() {
    static std::map<int, Scene> all;
    return all;
}
std::vector<std::function<void()>> steps_at_leave, steps_before, steps_after;
int in_use = 0;
Scene* being_built = nullptr;

struct Step {
    std::string code;
    std::function<void()> then;  // of one that was opened for another screen
};
std::vector<Step> way;  // the screens that have led to the one that shows, which is the last
bool is_new_on_way = false;

// One that is on the way is gone back to: what came after it is over.
void add_to_way(const std::string& code) {
    const auto is_it = [&](const Step& step) { return step.code == code; };
    const auto last = std::find_if(way.rbegin(), way.rend(), is_it);
    is_new_on_way = last == way.rend();
    last == way.rend() ? way.push_back({code, {}}) : (void)way.erase(last.base(), way.end());
}
// A screen that has led on by itself would do so again: nobody could go back past it.
void leave_out_if_it_led_on(const std::string& code) {
    if (_a != code) std::erase_if(way, [&](const Step& step) { return step.code == code; });
}

void go_to_screen_before() { go_back(way.size() > 1 ? way[way.size() - 2].code : screens::home); }

Scene* scene_of(const std::string& code) {
    if (code.size() < 2 || code.back() != 'p') return nullptr;
    const auto found = scenes().find(int(_Val(code)));
    return found == scenes().end() ? nullptr : &found->second;
}

void use(const Scene& scene) {
    in_use = scene.parts.number;
    _scene_globalScene = scene.view;
}

void build(Scene& scene) {
    scene.view = engine::make_scene();
    use(scene);
    _default_anchorXY_(0.5, 0.5);
    // The parts of a screen serve every visit, not only the first one.
    being_built = &scene;
    if (scene.parts.create) whatever_shows(scene.parts.create);
    being_built = nullptr;
    scene.fields = objects_of(in_use, "textfield_*");
    for (const Object& box : objects_of(in_use, "textbox_*")) scene.fields.push_back(box);
    scene.covers = engine::covers_in(scene.view);
}

// Popups go with the visit that has put them up, however it ends.
void remove_popups(const Scene& scene) {
    for (const Object& cover : engine::covers_in(scene.view))
        if (std::find(scene.covers.begin(), scene.covers.end(), cover) == scene.covers.end()) cover.remove();
}

void discard(Scene& scene) {
    scene.view.remove();
    scene.view = Object();
    scene.is_forgotten = false;
}

void will_show(Scene& scene) {
    use(scene);
    for (const auto& step : steps_before) step();
    engine::set_background(scene.parts.background);
    _default_anchorXY_(0.5, 0.5);
    _Close_Keyboard_Area();
    _default_keyboard_slide_dy_(0);  // a screen with fields far down says how far it is lifted
    for (const char* question : {"img_inputbox000_background", "img__select_letter"})
        _Remove(question);                                      // of the screen before
    for (const Object& field : scene.fields) field.show(true);  // the last visit may have hidden some
    if (scene.parts.before_load) scene.parts.before_load();
    restore_system_bars();
}

// A password is typed again in a moment.
bool is_worth_asking(const Object& field) {
    return engine::was_typed(field) && engine::shown_text(field) == field.text();
}

constexpr int fields_of_form = 2;  // at least

// So is a single field; and what the server is being sent isn't lost.
bool has_filled_form() {
    if (waits_for_server()) return false;
    const Scene* scene = scene_of(_a);
    return open_form_is_changed() || (scene && std::count_if(scene->fields.begin(), scene->fields.end(),
                                                             is_worth_asking) >= fields_of_form);
}

Object sliding_out;  // the view that a slide pushes out

void put_slid_out_away() {
    sliding_out.show(false);
    sliding_out.enable(true);
    sliding_out.move(0, 0);
    sliding_out = Object();
}

// The screen that slides out takes no touches any more.
void slide_in(Object old_view, Object view, const std::string& effect, double ms) {
    const double width = engine::content_size().width, from = effect == "slideLeft" ? width : -width;
    view.move(from, 0);
    engine::animate(view, "screen", {.to = engine::Point{0, 0}, .ms = ms});
    sliding_out = old_view;
    old_view.enable(false);
    old_view.show(true);
    engine::animate(old_view, "screen", {.to = engine::Point{-from, 0}, .ms = ms, .done = put_slid_out_away});
}

}  // namespace

Object _scene_globalScene;

Screen::Screen(ScreenParts parts) {
    const int number = parts.number;
    scenes()[number].parts = std::move(parts);
}

int screen_in_use() { return in_use; }

Workplace workplace() { return {in_use, _scene_mainScene(in_use), _scene_globalScene}; }

void work_at(const Workplace& place) {
    constexpr int no_screen = -2;
    const bool is_gone = place.view.id() != 0 && !place.view;
    in_use = is_gone ? no_screen : place.screen;
    _scene_globalScene = is_gone ? Object() : place.display;
}

Workplace shown_screen() {
    const Scene* scene = scene_of(_a);
    return scene ? Workplace{scene->parts.number, scene->view, scene->view} : workplace();
}
int screen_of(const std::string& scene) { return scene.empty() ? in_use : int(_Val(scene)); }
bool has_screen(const std::string& code) { return scene_of(code) != nullptr; }
void at_every_leave(std::function<void()> work) { steps_at_leave.push_back(std::move(work)); }
void before_every_show(std::function<void()> work) { steps_before.push_back(std::move(work)); }
void after_every_show(std::function<void()> work) { steps_after.push_back(std::move(work)); }

Object _scene_mainScene(int number) {
    const auto found = scenes().find(number);
    return found == scenes().end() ? Object() : found->second.view;
}

void _Goto(const std::string& wanted, const std::string& effect, double ms) {
    const std::string code = wanted;  // it may be a variable that the next screen changes
    if (visit_is_over() || code.empty()) return;
    Scene* scene = scene_of(code);
    if (!scene) return print_fault("no screen has the code ", code);
    _Close_Select();
    _Close_Form();
    _Hide_Keyboard();  // a lifted screen comes back before any is moved
    Scene* left = scene_of(_a);
    if (left && left->parts.leave) run_at(shown_screen(), left->parts.leave);
    for (const auto& step : steps_at_leave) step();
    if (left) remove_popups(*left);
    Object old_view = left ? left->view : Object();
    ++_visit;
    end_question_of_last_visit();
    engine::forget_tap();
    _a = code;
    add_to_way(code);
    _Print_Console("current scene ", code);
    if (scene->is_forgotten) discard(*scene);
    if (!scene->view) build(*scene);
    engine::cancel_animations("screen");
    put_slid_out_away();
    scene->view.move(0, 0);
    scene->view.to_front();
    old_view.show(false);
    will_show(*scene);
    leave_out_if_it_led_on(code);
    if (_a != code) return;
    scene->view.show(true);
    if (left && left != scene && left->is_forgotten) discard(*left);
    const bool slides = !effect.empty() && old_view && old_view != scene->view;
    if (slides) slide_in(old_view, scene->view, effect, ms);
    use(*scene);
    for (const auto& step : steps_after) step();
    if (scene->parts.active) scene->parts.active();
    leave_out_if_it_led_on(code);
}

bool another_led_here() { return is_new_on_way; }

void go_for(const std::string& code, std::function<void()> then) {
    if (visit_is_over()) return;
    way.push_back({code, std::move(then)});
    _Goto(code);
}

bool is_awaited() { return !way.empty() && way.back().then; }

void go_back(const std::string& otherwise) {
    if (visit_is_over()) return;
    if (!is_awaited()) return _Goto(otherwise);
    const auto then = way.back().then;  // it changes the way
    then();
}

void remove_scene(const std::string& code) {
    if (Scene* scene = scene_of(code)) discard(*scene);
}

void forget_screens() {
    constexpr int start = 0;
    way.clear();
    for (auto& [number, scene] : scenes()) {
        if (number == start) continue;
        scene.is_forgotten = scene.view && &scene == scene_of(_a);
        if (!scene.is_forgotten) discard(scene);
    }
}

void leave_form(std::function<void()> leave) {
    if (!has_filled_form()) return leave();
    // A screen that keeps what is typed from visit to visit has nothing more to keep.
    const auto discard = [leave = std::move(leave), left = _a] {
        leave();
        if (_a == left) return;
        for (const Object& field : scene_of(left)->fields) field.set_text("");
    };
    ask(_Word("Do you want to discard what you have entered?"),
        {.yes = _Word("Yes"), .on_yes = discard, .no = _Word("No")});
}

bool is_writing() {
    const Scene* scene = scene_of(_a);
    const Object typed = engine::focused_field();
    return open_form_is_changed() || (typed && engine::was_typed(typed)) ||
           (scene && scene->fields.size() >= fields_of_form &&
            std::any_of(scene->fields.begin(), scene->fields.end(), engine::was_typed));
}

void form0_Portrait_back_key_press() {
    const Scene* scene = scene_of(_a);
    if (!scene) return;
    if (scene->parts.back) return leave_form(scene->parts.back);
    if (_objItem("_group_floating_tabbar").is_visible()) _Goto(screens::home);
}

void can_be_left() {
    if (being_built && !being_built->parts.back) being_built->parts.back = go_to_screen_before;
}

void open_by_tab(const std::string& code) {
    const Scene* scene = scene_of(code);
    if (code == _a && scene->parts.again) scene->parts.again();
    way.clear();
    _Goto(code);
}

}  // namespace app
