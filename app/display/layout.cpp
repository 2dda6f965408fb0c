/*
 * Builds the standard parts of a screen in one fixed look and keeps track of the waits for the
 * server. Most creators work out a place in the active display, make an engine object there and
 * pass it through entered() with a prefix and a name; while an Inside lives, the same creators
 * fill a container instead. Waiting rests on two shared lists: wait_pictures holds the turning
 * pictures, waiting_now the waits that have begun. Wait adds to and clears the second, timers read
 * it to tell of a long wait, and end_waiting() picks from it by visit and tap.
 */
#include "app/display/layout.h"

#include <algorithm>

#include "app/display/dialogs.h"
#include "app/display/displays.h"
#include "app/display/properties.h"
#include "app/display/screens.h"
#include "app/display/timers.h"
#include "app/display/visit.h"
#include "app/values/dictionary.h"
#include "engine/cover.h"
#include "engine/window.h"

namespace app {

using engine::Align;

// The vertical anchor is fixed at 0.5, so y is the middle of whatever is made here. Only the
// meaning of x changes: the centre by default, the left edge with 0, the right edge with 1.
static engine::Place at(double x, double y, double width, double height, double anchor_x = 0.5) {
    return {_scene_globalScene, x, y, width, height, anchor_x, 0.5};
}

// Without a handler the object gets no touch listener at all, so a plain picture or card adds no
// tap of its own. With one, each phase of the touch updates the paling, but the handler runs only
// for a completed tap.
static void on_visible_tap(Object part, TouchHandler handler) {
    if (!handler) return;
    part.on_touch([handler = std::move(handler)](const Touch& touch) {
        engine::pale_under_finger(touch);
        if (touch.is_tap()) handler(touch);
    });
}

Object text(const std::string& name, double x, double y, double width, double height, const std::string& text,
            const engine::Font& font, const engine::Color& color, Align align) {
    // The anchor follows the alignment, so that x names the edge the text is set against: with x =
    // 20 and width = 100, a left label spans 20 to 120, a centred one -30 to 70, a right one -80
    // to 20.
    const double anchor = align == Align::left ? 0 : align == Align::right ? 1 : 0.5;
    const Object label = engine::make_label(at(x, y, width, height, anchor), text,
                                            {.font = font, .color = color, .align = align});
    return entered(true, "label_", name, label);
}

// Takes the display as an argument because a cover may belong to another one than the active
// display, where at() would put it.
Object cover(Object display, const engine::Color& color) {
    _Hide_Keyboard();
    return engine::make_cover({display, look::center, look::height / 2, look::width, look::height}, color);
}

Object header_band(const std::string& name) {
    engine::set_band(_scene_globalScene, look::ink, look::header_height);
    const engine::Edges window = engine::window_edges();
    // The band reaches from the window's top edge down to header_height. If that edge were at -40
    // and the header 100 high, the height would be 140 and the centre 30, which covers -40 to 100.
    const double height = look::header_height - window.top;
    return picture(name, look::center, window.top + height / 2, window.right - window.left, height,
                   "Backgrounds/Fondo_Negro.png");
}

// An empty on_back stands for the screen's usual way back: the page is marked with can_be_left()
// and the tap goes to the back key's handler. A caller with its own handler gets no such mark from
// here.
static Object back_control(const std::string& name, double y, TouchHandler on_back) {
    constexpr double size = 52;
    if (!on_back) {
        can_be_left();
        on_back = form0_Portrait_back_key_press;
    }
    return icon(name, look::margin + look::touch_size / 2, y, size, "Other_Icons/Back_icon.png",
                std::move(on_back));
}

// The title fills the room from beside_back to `right`. The answer is the back control, not the
// title, which is registered as "page_title".
static Object head(const std::string& name, double y, double right, const std::string& title,
                   const engine::Color& color, TouchHandler on_back) {
    text("page_title", beside_back, y, right - beside_back, 44, title, look::heading, color);
    return back_control(name, y, std::move(on_back));
}

Object light_head(const std::string& name, const std::string& title, TouchHandler on_back) {
    return head(name, light_page_top / 2, look::width - look::margin, title, look::ink, std::move(on_back));
}

// The centre of the wait picture, which puts its right end at the margin. The titles on the band
// are measured from it, so a change of its size moves their ends, too.
constexpr double band_wait_size = 44, band_wait_x = look::width - look::margin - band_wait_size / 2;

// The band comes first, because the title and the control are drawn over it. The title ends one
// gap before the left edge of the wait picture, whether or not the page has one.
Object band_head(const std::string& name, const std::string& title, TouchHandler on_back) {
    header_band("header_band");
    return head(name, look::header_height / 2, band_wait_x - band_wait_size / 2 - look::gap, title,
                look::white, std::move(on_back));
}

Object band_title(const std::string& title) {
    header_band("header_band");
    return text("page_title", look::margin, look::header_height / 2,
                band_wait_x - band_wait_size / 2 - look::gap - look::margin, 44, title, look::heading,
                look::white);
}

Object band_back(const std::string& name, TouchHandler on_back) {
    return back_control(name, look::header_height / 2, std::move(on_back));
}

// The centre lies half the height below page_top, so the label's box begins exactly there. Without
// vertical centring the first line stays at that top edge even when the text fills only a part of
// the height.
Object page_intro(const std::string& name, double height, const std::string& t, const engine::Font& font,
                  const engine::Color& color) {
    const Object label = engine::make_label(
        at(look::center, page_top + height / 2, look::inner_width, height), t,
        {.font = font, .color = color, .align = Align::center, .center_vertically = false});
    return entered(true, "label_", name, label);
}

Object title(const std::string& name, double y, const std::string& t) {
    return text(name, look::center, y, look::inner_width, 48, t, look::title, look::ink, Align::center);
}

Object heading(const std::string& name, double y, const std::string& t) {
    return text(name, look::margin, y, look::inner_width, 32, t, look::heading, look::ink);
}

Object paragraph(const std::string& name, double y, double height, const std::string& t,
                 const engine::Color& color) {
    return text(name, look::center, y, look::inner_width, height, t, look::body, color, Align::center);
}

// The label is as high as a finger needs, not as high as its line, since the label itself takes
// the tap.
Object link(const std::string& name, double y, const std::string& t, TouchHandler handler) {
    const Object label = text(name, look::center, y, look::inner_width, look::touch_size, t, look::strong,
                              look::brand, Align::center);
    on_visible_tap(label, std::move(handler));
    return label;
}

// What stands before the switch is the plain look; each role then changes only what differs. A new
// role that sets nothing therefore shows brand text without a box, and a tint while it is pressed.
engine::ButtonLook button_look(ButtonRole role) {
    engine::ButtonLook button;
    button.font = look::strong;
    button.color = button.color_pressed = look::brand;
    button.box.radius = button.box_pressed.radius = look::button_radius;
    button.box_pressed.fill = look::brand_tint;
    switch (role) {
        case ButtonRole::plain:
            break;
        case ButtonRole::filled:
            button.color = button.color_pressed = look::white;
            button.box.fill = look::brand;
            button.box_pressed.fill = look::brand_pressed;
            button.is_main = true;
            break;
        case ButtonRole::tinted:
            button.box.fill = look::brand_tint;
            button.box_pressed.fill = look::hairline;
            break;
        // Falls through on purpose: it looks like an outlined button and differs only in is_main,
        // which a merely outlined one leaves unset.
        case ButtonRole::form_end:
            button.is_main = true;
            [[fallthrough]];
        case ButtonRole::outlined:
            button.box.fill = look::card;
            button.box.border = button.box_pressed.border = look::outline;
            button.box.border_width = button.box_pressed.border_width = 1;
            break;
    }
    return button;
}

Object button(const std::string& name, double x, double y, double width, const std::string& caption,
              std::function<void()> on_release, ButtonRole role) {
    const Object made = engine::make_button(at(x, y, width, look::button_height), caption, button_look(role),
                                            after_typing(std::move(on_release)));
    return entered(true, "button_", name, made);
}

Object button(const std::string& name, double y, const std::string& caption, std::function<void()> on_release,
              ButtonRole role) {
    return button(name, look::center, y, look::inner_width, caption, std::move(on_release), role);
}

Object close_button(const std::string& name, std::function<void()> on_release) {
    constexpr double cross = 24;
    engine::ButtonLook round = button_look(ButtonRole::plain);
    // The caption "X" remains as the button's text but is invisible; the picture below is what the
    // user sees.
    round.color = round.color_pressed = look::clear;  // the cross is drawn
    round.box = {.fill = look::card, .radius = look::touch_size / 2, .shadow = true};
    round.box_pressed.radius = look::touch_size / 2;
    const double x = look::width - look::margin - look::touch_size / 2;
    const Object made =
        engine::make_button(at(x, look::header_height / 2, look::touch_size, look::touch_size), "X", round,
                            after_typing(std::move(on_release)));
    // Made inside the button, so its place counts from the button's own corner, and it moves and
    // hides with it.
    engine::make_picture({made, look::touch_size / 2, look::touch_size / 2, cross, cross},
                         image_path("Other_Icons/cross.png"));
    return entered(true, "button_", name, made);
}

// Answers the control it was given, so a call can be wrapped around a creator.
Object reached_by_keys(const Object& control) {
    engine::let_keys_reach(control,
                           {.border = look::brand, .border_width = 1.5, .radius = look::button_radius + 2});
    return control;
}

engine::InputLook entry_look() {
    engine::InputLook input;
    input.font = look::body;
    input.color = look::ink;
    input.hint = look::muted;
    input.box = {
        .fill = look::card, .border = look::outline, .border_width = 1, .radius = look::button_radius};
    // Copied only after the normal box is complete; the focused one then differs in nothing but
    // its border. A later change to input.box would not reach it.
    input.box_focused = input.box;
    input.box_focused.border = look::brand;
    input.box_focused.border_width = 1.5;
    return input;
}

// The keyboard slide is tied to the start of typing for every field made here. on_edit may be
// empty, and is checked before each call.
static Object make_entry(const std::string& name, const engine::Place& place,
                         std::function<void()> on_edit = {}) {
    const auto listener = [on_edit = std::move(on_edit)](engine::InputPhase phase) {
        if (phase == engine::InputPhase::began) _Slide_For_Keyboard();
        if (phase == engine::InputPhase::editing && on_edit) on_edit();
    };
    return entered(true, "textfield_", name, engine::make_field(place, "", entry_look(), listener));
}

// Anchored at its left edge, so x is the margin. In the overload that takes an x, that x is the
// centre of the field.
Object entry(const std::string& name, double y, const std::string& hint, engine::Typing typing) {
    const Object field = make_entry(name, at(look::margin, y, look::inner_width, look::button_height, 0));
    engine::set_hint(field, hint);
    engine::set_typing(field, typing);
    return field;
}

Object entry(const std::string& name, double x, double y, double width, engine::Typing typing,
             std::function<void()> on_edit) {
    const Object field = make_entry(name, at(x, y, width, look::button_height), std::move(on_edit));
    engine::set_typing(field, typing);
    return field;
}

Object secret_entry(const std::string& name, double y, const std::string& hint) {
    // Shorter by a touch area and a gap: an icon centred at entry_icon_x then begins one gap to
    // the right of the field's end.
    const double width = look::inner_width - look::touch_size - look::gap;
    const Object field = make_entry(name, at(look::margin, y, width, look::button_height, 0));
    engine::set_hint(field, hint);
    engine::set_secure(field, true);
    return field;
}

Object entry_caption(const std::string& name, double y, const std::string& caption) {
    // With a field at y = 300 the caption is centred at 264 and takes 254 to 274. The distance is
    // fixed, so a higher field would run into it.
    return text(name, look::margin, y - 36, look::inner_width, 20, caption, look::caption, look::muted);
}

Object captioned_entry(const std::string& name, double y, const std::string& caption, engine::Typing typing,
                       const std::string& hint) {
    entry_caption(name, y, caption);
    return entry(name, y, hint.empty() ? caption : hint, typing);
}

Object card(const std::string& name, double x, double y, double width, double height, TouchHandler handler) {
    const Object box = engine::make_shape(at(x, y, width, height),
                                          {.fill = look::card, .radius = look::card_radius, .shadow = true});
    on_visible_tap(box, std::move(handler));
    return entered(true, "img_", name, box);
}

// Starts with no height at y = 0 and is only a container until place_card() gives it its size and
// place.
Object open_card(const std::string& name) { return card(name, look::center, 0, look::inner_width, 0); }

// Expects a card anchored at its centre, as card() makes it. With top = 120 and height = 200 the
// centre goes to 220 and the answer is 320, from which the next part can be placed.
double place_card(const Object& card, double top, double height) {
    card.resize(look::inner_width, height);
    card.move(look::center, top + height / 2);
    return top + height;
}

Object chip(const std::string& name, double x, double y, double width, const std::string& caption,
            bool is_chosen, TouchHandler on_tap) {
    const Object box = card(name, x, y, width, look::touch_size, std::move(on_tap));
    // From here until the return, text() puts its label into the card, so its coordinates count
    // from the card's corner and not from the screen's.
    const Inside inside(box);
    if (is_chosen) box.set_color(look::brand);
    text(name, width / 2, look::touch_size / 2, width - 16, 24, caption, look::strong,
         is_chosen ? look::white : look::ink, Align::center);
    return box;
}

// Gets no tap handler, as the choice is made by the row around it.
Object choice_mark(const std::string& name, double x, double y, bool is_chosen) {
    constexpr double size = 28;
    return picture(name, x, y, size, size,
                   is_chosen ? "Other_Icons/use_card_icon.png" : "Other_Icons/not_chosen.png");
}

Object picture(const std::string& name, double x, double y, double width, double height,
               const std::string& image, TouchHandler handler, double radius) {
    const Object made = engine::make_picture(at(x, y, width, height), image_path(image), radius);
    on_visible_tap(made, std::move(handler));
    return entered(true, "img_", name, made);
}

Object icon(const std::string& name, double x, double y, double size, const std::string& image,
            TouchHandler handler) {
    // The touched area never gets smaller than a finger needs. If touch_size were 48, an icon of
    // 28 would be drawn in the middle of a 48 area, at (24, 24), while one of 60 would get an area
    // of 60.
    const double area = std::max(size, look::touch_size);
    const Object sensor = engine::make_group(at(x, y, area, area));
    const Object drawn = engine::make_picture({sensor, area / 2, area / 2, size, size}, image_path(image));
    // The handler is on the area and not on the drawing, so a tap beside a small icon counts as
    // well.
    on_visible_tap(sensor, std::move(handler));
    register_object("img_" + name, drawn, screen_in_use());
    return entered(true, "img_", name, sensor);
}

Object captioned_icon(const std::string& name, double x, double y, double size, double width,
                      const std::string& image, const std::string& caption, TouchHandler handler) {
    constexpr double between = 8, two_lines = 40;
    const double height = size + between + two_lines;
    // y is the centre of the icon, not of the whole, so the group's centre moves down by half of
    // what lies below the icon. With size = 60 the height is 108 and the centre y + 24; the group
    // then begins at y - 30, just where the icon does, and the words take the lowest 40.
    const Object sensor = engine::make_group(at(x, y + (height - size) / 2, width, height));
    on_visible_tap(sensor, std::move(handler));
    const Inside inside(sensor);
    picture(name, width / 2, size / 2, size, size, image);
    text(name, width / 2, height - two_lines / 2, width, two_lines, caption, look::body, look::ink,
         Align::center);
    return sensor;
}

Object fixed_layer() {
    // Anchored at its top left corner at (0, 0), so coordinates in the layer equal those of the
    // display it lies in. Callers put objects into it themselves, for example with an Inside.
    const Object layer = engine::make_group({_scene_globalScene, 0, 0, look::width, look::height, 0, 0});
    engine::keep_direction(layer);
    return layer;
}

// Lets a SignOfWaiting see whether any waiting picture is already visible. Removed pictures stay
// as empty handles until the next one is made.
static std::vector<Object> wait_pictures;  // of all screens

static Object waiting(const std::string& name, double x, double y, double size, const std::string& image) {
    // Fifteen pictures in 1500 ms, so each shows for 100 ms. An image used here must have this
    // grid of 5 by 3.
    const engine::SpriteCut cut{.columns = 5, .rows = 3, .count = 15, .run_ms = 1500};
    const Object sprite = engine::make_sprite(at(x, y, size, size), image_path(image), cut);
    sprite.show(false);
    // Drops the handles of pictures that are gone, so the list does not grow with each screen that
    // is opened.
    std::erase_if(wait_pictures, [](Object picture) { return !picture; });
    wait_pictures.push_back(sprite);
    return entered(true, "img_", name, sprite);
}

Object wait_picture(const std::string& name, double x, double y, double size) {
    return waiting(name, x, y, size, "Animations/hourglass3.png");
}

Object band_wait(const std::string& name) {
    return waiting(name, band_wait_x, look::header_height / 2, band_wait_size,
                   "Animations/hourglass3_white.png");
}

namespace {

// A copy of the wait, taken when it began, with the object tapped at that time. The number tells
// this beginning from a later one with the same control and picture.
struct Begun {
    Wait wait;
    Object tap;
    int number = 0;
};
std::vector<Begun> waiting_now;

// Asked by the timers. An ended or repeated wait has lost its old number, so a count that began
// for it stops at its next tick.
bool is_waiting(int number) {
    return std::any_of(waiting_now.begin(), waiting_now.end(),
                       [number](const Begun& begun) { return begun.number == number; });
}

}  // namespace

// Counts the seconds. Under a message or a box the app waits for its user, not for the server.
static void count_wait(Object picture, std::function<bool()> is_waiting, int seconds) {
    constexpr double second_ms = 1000;
    constexpr int usual = 6;
    // Each tick starts the timer for the next one, and the chain ends when the visit has changed
    // or the wait is over. is_waiting is copied along, so it must not refer to anything that dies
    // sooner.
    _Timer_Create(second_ms, [=, visit = visit_now()] {
        if (visit != _visit || !is_waiting()) return;
        const bool is_for_user = !picture.is_visible() || engine::is_covered(picture);
        // Time that the picture is hidden or covered is not added up; the count starts again from
        // 0. From 0 the ticks give 1 to 5, and the sixth gives 6: the box flies, 6 % 6 makes 0,
        // and it comes again after six more seconds.
        const int waited = is_for_user ? 0 : seconds + 1;
        if (waited == usual) _Flying_Box(_Word("Connecting to our Servers"));
        count_wait(picture, is_waiting, waited % usual);
    });
}

void tell_long_wait(Object picture, std::function<bool()> is_waiting) {
    count_wait(picture, std::move(is_waiting), 0);
}

void Wait::operator()(bool waiting) {
    // Code that belongs to an earlier visit changes nothing: if the wait was last used at visit 5,
    // an answer from visit 4 returns here and the control stays locked.
    if (visit_now() < visit) return;
    // Removes the earlier entry for the same control and picture, also when a new wait begins.
    // There is thus at most one entry for each pair, and the count of the old one ends.
    std::erase_if(waiting_now, [this](const Begun& begun) {
        return begun.wait.control == control && begun.wait.picture == picture;
    });
    visit = visit_now();
    picture.show(waiting);
    control.enable(!waiting);
    if (!waiting) return;
    static int last_number = 0;
    // Stored after `visit` is set, because the copy must carry the current visit: end_waiting()
    // and waits_for_server() compare it.
    waiting_now.push_back({*this, engine::tapped(), ++last_number});
    tell_long_wait(picture, [number = last_number] { return is_waiting(number); });
}

bool waits_for_server() {
    // Entries of other visits may still be in the list, so both the visit and the visible picture
    // are checked.
    return std::any_of(waiting_now.begin(), waiting_now.end(), [](const Begun& begun) {
        return begun.wait.visit == _visit && begun.wait.picture.is_visible();
    });
}

namespace {

class SignOfWaiting {
  public:
    SignOfWaiting() {
        constexpr double moment_ms = 800;
        timer_ = _Timer_Create(
            moment_ms, [this] { appear(); }, 0);
    }
    ~SignOfWaiting() {
        // The timer's function holds `this`, so it has to be cancelled before the object goes. For
        // the same reason the class cannot be copied.
        _Timer_Cancel(timer_);
        sign_.remove();
    }
    SignOfWaiting(const SignOfWaiting&) = delete;

  private:
    // Also later, when what the screen itself has shown is over.
    void appear() {
        // Shows at most one sign for each object, and none after the visit has changed. The sign's
        // own picture joins wait_pictures too, so while it is visible a second SignOfWaiting shows
        // nothing.
        if (sign_ || visit_ != _visit ||
            std::any_of(wait_pictures.begin(), wait_pictures.end(),
                        [](Object picture) { return picture.is_visible(); }))
            return;
        constexpr double size = 64, middle = size / 2;
        sign_ = engine::make_group(place(size));
        const Inside inside(sign_);
        card("sign_of_waiting", middle, middle, size, size);
        const Object picture = wait_picture("waits_for_server", middle, middle, 40);
        picture.show(true);
        tell_long_wait(picture, [picture] { return picture.is_visible(); });
    }
    // The place is worked out when the sign appears, not when the request begins, since the
    // control may have moved or gone by then.
    engine::Place place(double size) const {
        if (!control_.is_visible())  // it went with its message
            return {shown_screen().view, look::center, look::height / 2, size, size};
        const auto [x, y] = control_.position();
        const auto [width, height] = control_.size();
        const engine::Point anchor = control_.anchor();
        // Turns the anchor point into the middle of the control: one anchored at its left edge, at
        // x = 20 and 200 wide, gives 20 + 0.5 * 200 = 120. The sign goes into the same parent, so
        // these coordinates hold there.
        const double middle_x = x + (0.5 - anchor.x) * width, middle_y = y + (0.5 - anchor.y) * height;
        return {control_.parent(), middle_x, middle_y, size, size};
    }

    // Taken when the object is made, while the tap that led to the request is still the current
    // one; the timer runs later, when another may have followed.
    Object control_ = engine::tapped(), sign_;
    int visit_ = visit_now();
    Timer timer_ = 0;
};

}  // namespace

// The caller sees no type, but the shared pointer still runs the right destructor: when the last
// copy is dropped, the timer is cancelled and the sign removed.
std::shared_ptr<const void> sign_of_waiting() { return std::make_shared<SignOfWaiting>(); }

std::vector<Wait> end_waiting() {
    std::vector<Wait> ended;
    for (const Begun& begun : waiting_now)
        if (begun.wait.visit == visit_now() && begun.tap == engine::tapped()) ended.push_back(begun.wait);
    // Runs over the copies, because each call erases from waiting_now and would upset a loop over
    // that list. The early return in Wait does not apply, as the visits were just found equal.
    for (Wait wait : ended) wait(false);
    return ended;
}

}  // namespace app
