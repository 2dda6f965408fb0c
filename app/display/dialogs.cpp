#include "app/display/dialogs.h"

#include <algorithm>
#include <deque>

#include "app/display/displays.h"
#include "app/display/layout.h"
#include "app/display/look.h"
#include "app/display/objects.h"
#include "app/display/properties.h"
#include "app/display/screens.h"
#include "app/display/style.h"
#include "app/display/visit.h"
#include "app/values/dictionary.h"
#include "app/values/text.h"
#include "engine/animation.h"
#include "engine/input.h"
#include "engine/photos.h"
#include "engine/window.h"

namespace app {
namespace {

constexpr double box_width = 392, padding = 24, button_gap = 10;

Object in_overlay(const std::string& name, Object object) {
    register_object(name, object, every_screen);
    return object;
}

Object make_veil(const std::string& name, const engine::Color& color, Object display = engine::overlay()) {
    return in_overlay(name, cover(display, color));
}

engine::LabelLook text_role(const engine::Font& font, const engine::Color& color) {
    return {.font = font, .color = color, .fit = false};
}

// ---- a card that stacks texts and controls from top to bottom

class Card {
  public:
    Card(Object veil, double x, double y) : x_(x), y_(y) {
        card_ = engine::make_shape({veil, x, y, box_width, 10},
                                   {.fill = look::card, .radius = 20, .shadow = true});
    }
    void text(const std::string& text, const engine::Font& font, const engine::Color& color) {
        if (text.empty()) return;
        constexpr double most = 550;  // a longer text scrolls, so that the buttons stay on the screen
        const double height = engine::measure_text(text, font, inner).height;
        engine::Place place{card_, box_width / 2, next_, inner, std::min(height, most), 0.5, 0};
        next_ += place.height + 12;
        if (height > most)
            place = {engine::make_scroll(place, true, false, {inner, height}), 0, 0, inner, height, 0, 0};
        engine::make_label(place, text, text_role(font, color));
    }
    engine::Place row(double height) {
        const engine::Place place{card_, box_width / 2, next_, inner, height, 0.5, 0};
        next_ += height + button_gap;
        return place;
    }
    // Fits the card to its contents and keeps it on the screen.
    void close() {
        const double height = next_ - button_gap + padding;
        card_.resize(box_width, height);
        const double half = height / 2;
        card_.move(x_, std::max(half + 16, std::min(y_, look::height - half - 16)));
        card_.set_scale(0.94, 0.94);
        card_.set_alpha(0);
        engine::animate(card_, "dialog", {.scale = engine::Point{1, 1}, .alpha = 1, .ms = 140});
    }
    static constexpr double inner = box_width - 2 * padding;

  private:
    double x_, y_, next_ = padding;
    Object card_;
};

bool is_one_of(std::initializer_list<const char*> words, const std::string& caption) {
    return std::any_of(words.begin(), words.end(), [&](const char* word) { return caption == _Word(word); });
}

bool goes_on(const std::string& caption) {
    return !is_one_of({"Cancel", "No", "No, Cancel", "Cancel Trip"}, caption);
}

// One below the other: first and filled the one that goes on, at the end those that don't. Each is registered
// with its number among the captions behind the name, and `press` is told its index there.
void add_buttons(Card& card, const std::string& name, const std::vector<std::string>& captions,
                 const std::function<void(size_t)>& press) {
    std::vector<size_t> order;
    for (size_t i = 0; i < captions.size(); ++i)
        if (!captions[i].empty()) order.push_back(i);
    std::stable_partition(order.begin(), order.end(), [&](size_t i) { return goes_on(captions[i]); });
    for (const size_t i : order) {
        const ButtonRole role = i == order.front()     ? ButtonRole::filled
                                : goes_on(captions[i]) ? ButtonRole::tinted
                                                       : ButtonRole::plain;
        in_overlay(name + std::to_string(i + 1),
                   engine::make_button(card.row(look::button_height), captions[i], button_look(role),
                                       [press, i] { press(i); }));
    }
}

// ---- message boxes

struct Message {
    std::string title, text;
    std::vector<std::string> buttons;
    std::function<void(const MsgboxEvent&)> listener;
    int visit = _visit;             // in which it was asked
    Object tap = engine::tapped();  // which its answer goes on with
    MessageId id = 0;

    // A message that asks nothing stays true on the next screen.
    bool is_outdated() const { return listener && visit != _visit; }
};
std::deque<Message> messages;  // the first one shows
Object open_message;
MessageId latest = 0;

std::vector<std::function<void()>>& steps_at_message() {
    static std::vector<std::function<void()>> all;
    return all;
}

void show_message();

// Its listener may lead to another screen, where the next one has nothing to ask.
void answer(int index) {
    const Message answered = std::move(messages.front());
    messages.pop_front();
    open_message.remove();
    if (answered.listener) engine::go_on_with_tap(answered.tap, [&] { answered.listener({index}); });
    show_message();
}

void show_message() {
    if (open_message) return;
    while (!messages.empty() && messages.front().is_outdated()) messages.pop_front();
    if (messages.empty()) return;
    for (const auto& work : steps_at_message()) work();
    const Message& message = messages.front();
    open_message = make_veil("img__msgbox_background", look::veil);
    Card card(open_message, look::center, look::height * 0.46);
    card.text(message.title, look::heading, look::ink);
    card.text(message.text, look::body, message.title.empty() ? look::ink : look::muted);
    card.row(2);
    add_buttons(card, "button__msgbox_", message.buttons, [](size_t i) { answer(int(i) + 1); });
    card.close();
}

void add_message(Message message) {
    static MessageId last_id = 0;
    latest = 0;
    if (visit_is_over()) return;
    _Hide_Keyboard();  // first, because the field that is left may have a message of its own
    const auto same = [&](const Message& other) {
        return !message.listener && !other.listener && message.title == other.title &&
               message.text == other.text;
    };
    if (std::any_of(messages.begin(), messages.end(), same)) return;
    latest = message.id = ++last_id;
    messages.push_back(std::move(message));
    show_message();
}

}  // namespace

void _Msgbox(const std::string& title, const std::string& text, const std::string& button1,
             const std::string& button2, const std::string& button3,
             std::function<void(const MsgboxEvent&)> listener) {
    const bool is_bare = (button1 + button2 + button3).empty();
    add_message({title, text, {is_bare ? _Word("OK") : button1, button2, button3}, std::move(listener)});
}

MessageId latest_message() { return latest; }

void close_message(MessageId id) {
    const auto message =
        std::find_if(messages.begin(), messages.end(), [id](const Message& m) { return m.id == id; });
    if (message == messages.end()) return;
    if (message == messages.begin()) open_message.remove();
    messages.erase(message);
    show_message();
}

void _Close_Msgbox() {
    if (!open_message || visit_now() < messages.front().visit) return;
    const int visit = messages.front().visit;
    std::erase_if(messages, [=](const Message& message) { return message.visit == visit; });
    open_message.remove();
    show_message();
}

bool msgbox_is_open() { return bool(open_message); }

void at_every_message(std::function<void()> work) { steps_at_message().push_back(std::move(work)); }

static bool leaves_all_as_it_is(const std::string& caption) {
    return is_one_of({"Cancel", "No", "No, Cancel", "OK"}, caption);
}

bool leave_message() {
    if (!open_message) return false;
    const auto& buttons = messages.front().buttons;
    const auto is_there = [](const std::string& caption) { return !caption.empty(); };
    const auto first = std::find_if(buttons.begin(), buttons.end(), is_there);
    if (std::count_if(buttons.begin(), buttons.end(), is_there) == 1)
        answer(int(first - buttons.begin()) + 1);
    else if (std::any_of(buttons.begin(), buttons.end(), leaves_all_as_it_is))
        answer(0);
    return true;
}

void network_error(std::function<void()> again, const NetworkError& error) {
    const std::string title = error.title.empty() ? _Word("Network Error") : error.title;
    const std::string text = _Word(
        "We couldn't reach our server due to a network problem. Please check your internet connection "
        "and try again.");
    if (!again) return _Msgbox(title, text);
    _Msgbox(title, text, _Word("Try again"), error.can_wait ? _Word(error.cancel) : "", "",
            [again, on_cancel = error.on_cancel](const MsgboxEvent& event) {
                if (event.index == 1) return again();
                if (on_cancel) on_cancel();
            });
}

std::string phone_is_full() { return _Word("Your phone is full. Please make room on it and try again."); }

// ---- input boxes

static std::string typed_text;
// What "Cancel" or the close control does in the box that shows.
static std::function<void()> cancel_question;
static Object question;

static Object add_question_field(Card& card, const std::string& default_text, const std::string& kind) {
    const Object field = engine::make_field(card.row(look::button_height), default_text, entry_look());
    if (kind == "number") engine::set_typing(field, engine::Typing::number);
    return in_overlay("textfield_inputbox000_text", field);
}

static void input_box(const std::string& title, const std::string& prompt, double x, double y,
                      const std::vector<std::string>& captions,
                      const std::vector<std::function<void()>>& listeners, const std::string& default_text,
                      const std::string& kind) {
    if (visit_is_over()) return;
    _Remove("*inputbox000*");
    const Object veil = make_veil("img_inputbox000_background", look::veil);
    Card card(veil, x, y);
    card.text(title, look::heading, look::ink);
    card.text(prompt, look::body, look::muted);
    const Object field = add_question_field(card, default_text, kind);
    card.row(0);
    cancel_question = nullptr;
    question = veil;
    const auto press = [field, listeners, tap = engine::tapped()](size_t i) {
        const auto listener = listeners[i];  // the box goes, and what it holds with it
        const Object asked_by = tap;
        typed_text = field.text();
        _Remove("*inputbox000*");
        if (listener) engine::go_on_with_tap(asked_by, listener);
    };
    add_buttons(card, "button_inputbox000_", captions, press);
    for (size_t i = 0; i < captions.size(); ++i)
        if (captions[i] == _Word("Cancel")) cancel_question = [press, i] { press(i); };
    card.close();
    engine::focus(field);
}

void _Inputbox(const std::string& title, const std::string& prompt, std::function<void()> listener, double x,
               double y, const std::string& ok_caption, const std::string& default_text,
               const std::string& kind) {
    input_box(title, prompt, x, y, {ok_caption}, {std::move(listener)}, default_text, kind);
}

void _Inputbox_Double(const std::string& title, const std::string& prompt, std::function<void()> listener1,
                      std::function<void()> listener2, double x, double y, const std::string& caption1,
                      const std::string& caption2, const std::string& default_text, const std::string& kind) {
    input_box(title, prompt, x, y, {caption1, caption2}, {std::move(listener1), std::move(listener2)},
              default_text, kind);
}

std::string _Inputbox_Text() { return typed_text; }

bool leave_question() {
    if (!cancel_question || !question) return false;
    std::exchange(cancel_question, nullptr)();
    return true;
}

// ---- flying boxes

static engine::Point exit_point(const Flight& flight, double height) {
    if (flight.exit == "Down") return {flight.to_x, look::height + height};
    if (flight.exit == "Left") return {-look::width, flight.to_y};
    if (flight.exit == "Right") return {2 * look::width, flight.to_y};
    return {flight.to_x, -height};
}

void _Flying_Box(const std::string& text, double width, double font_size, const Flight& flight) {
    if (visit_is_over() || text.empty()) return;
    constexpr double flight_ms = 260, stay_ms = 2200, ms_for_letter = 30;
    if (width <= 0) width = look::inner_width;
    const engine::Font font{"", true, font_size > 0 ? font_size : 16};
    const double height = engine::measure_text(text, font, width - 32).height + 28;
    _Remove("img__flying_box");

    constexpr double below_head = look::header_height + 8;
    const double to_y = flight.from_y < 0 ? std::max(flight.to_y, below_head + height / 2) : flight.to_y;
    const engine::Place place{engine::overlay(), flight.from_x, flight.from_y, width, height};
    const Object box =
        in_overlay("img__flying_box", engine::make_shape(place, {.fill = color_of(flight.box_color),
                                                                 .border = look::muted,
                                                                 .border_width = 1,
                                                                 .radius = 14,
                                                                 .shadow = true}));
    in_overlay("label__flying_box", engine::make_label({box, width / 2, height / 2, width - 32, height}, text,
                                                       text_role(font, color_of(flight.text_color))));
    engine::animate(box, "flying_box", {.to = engine::Point{flight.to_x, to_y}, .ms = flight_ms});
    engine::animate(box, "flying_box",
                    {.to = exit_point(flight, height),
                     .ms = flight_ms,
                     .delay = flight_ms + stay_ms + ms_for_letter * double(text.size()),
                     .done = [box]() { box.remove(); }});
}

// ---- blocking backgrounds

static const std::string dark_background = "img__popup_block_background",
                         light_background = "img__popup_block_light_background";
static int dark_visit = 0, light_visit = 0;  // which asked for them last

static void block_screen(const std::string& name, const engine::Color& color) {
    if (screen_in_use() != shown_screen().screen) return;  // what it would block has been left
    _Remove(name);
    make_veil(name, color, _scene_mainScene(screen_in_use()));
}

void _Display_Blocking_Background(const Target& kept_above, const std::string& color, double alpha) {
    if (visit_is_over()) return;
    engine::Color fill = color_of(color);
    fill.a = alpha;
    dark_visit = _visit;
    block_screen(dark_background, fill);
    _To_Front(kept_above);
}
void _Remove_Blocking_Background() {
    if (visit_now() >= dark_visit) _Remove(dark_background);
}

void _Display_Blocking_Light_Background() {
    if (visit_is_over()) return;
    light_visit = _visit;
    block_screen(light_background, look::light_veil);
}
void _Remove_Blocking_Light_Background() {
    if (visit_now() >= light_visit) _Remove(light_background);
}

// ---- letter picker

void _Select_Letter(const std::string& title, const std::string& title_color, double title_size,
                    std::string& result, const std::string& fields_to_hide, const std::string& close_icon,
                    std::function<void()> on_selected, std::function<void()> on_closed,
                    const std::string& background) {
    if (visit_is_over()) return;
    constexpr int columns = 4;
    constexpr double between = 16, key_width = (look::inner_width - (columns - 1) * between) / columns,
                     key_height = 80, top = look::header_height + look::margin, close_size = 52,
                     close_x = look::width - look::margin - look::touch_size / 2;
    _Visible(fields_to_hide, false);
    Object veil = make_veil("img__select_letter", look::page);
    if (!background.empty()) {  // at the foot
        const engine::Size size = engine::picture_size(image_path(background));
        engine::make_picture({veil, look::center, look::height, size.width, size.height, 0.5, 1},
                             image_path(background));
    }
    const Inside inside(veil);
    header_band("_select_letter_band");
    text("_select_letter_title", look::margin, look::header_height / 2, close_x - 40 - look::margin, 56,
         title, {"", true, title_size}, color_of(title_color));

    const auto close = [veil, fields_to_hide]() {
        veil.remove();
        _Visible(fields_to_hide, true);
    };
    for (int i = 0; i < 26; ++i) {
        const std::string letter(1, char('A' + i));
        const double x = look::margin + key_width / 2 + (i % columns) * (key_width + between),
                     y = top + key_height / 2 + (i / columns) * (key_height + between);
        const auto choose = [=, &result]() {
            result = letter;
            close();
            if (on_selected) on_selected();
        };
        in_overlay("button__select_letter_" + letter,
                   reached_by_keys(engine::make_button({veil, x, y, key_width, key_height}, letter,
                                                       button_look(ButtonRole::outlined), choose)));
    }
    const Object icon = engine::make_picture({veil, close_x, look::header_height / 2, close_size, close_size},
                                             image_path(close_icon));
    in_overlay("img__select_letter_close", icon);
    question = veil;
    cancel_question = [=]() {
        close();
        if (on_closed) on_closed();
    };
    on_tap(icon, cancel_question);
}

// ---- selection lists and forms

// More than one only where a late answer has opened its own on the screen that was left.
using Openings = std::vector<std::function<void()>>;
static Openings open_selections, open_forms;
static std::function<void()> on_leave_selection;

static void close_all(Openings& openings) {
    for (const auto& close : std::exchange(openings, {}))
        if (close) close();
}

void _Close_Select() {
    if (!visit_is_over()) close_all(open_selections);
}
bool leave_selection() {
    if (open_selections.empty()) return false;
    const auto next = on_leave_selection;
    _Close_Select();
    if (next) next();
    return true;
}
void selection_opened(std::function<void()> close, std::function<void()> on_leave) {
    _Close_Select();
    open_selections.push_back(std::move(close));
    on_leave_selection = std::move(on_leave);
}

static std::function<bool()> is_form_changed;  // the latest one
void form_opened(std::function<void()> close, std::function<bool()> is_changed) {
    _Close_Form();
    open_forms.push_back(std::move(close));
    is_form_changed = std::move(is_changed);
}
bool open_form_is_changed() { return !open_forms.empty() && is_form_changed && is_form_changed(); }
void _Close_Form() {
    if (!visit_is_over()) close_all(open_forms);
}

}  // namespace app
