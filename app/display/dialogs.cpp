/*
 * Shows what lies over a screen: messages and questions, input boxes, flying notices, blocking
 * backgrounds and the letter picker; it also keeps the closers of selection lists and forms.
 * Messages wait in a queue whose first entry shows: add_message appends, show_message drops
 * outdated entries and draws the first, close_and removes it and goes on with its answer. Whoever
 * drops the entry that shows must also remove open_message before calling show_message, which does
 * nothing while a box is open. Message, input and flying boxes are refused once the visit is over,
 * so late answers can't open them.
 */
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
#include "app/display/timers.h"
#include "app/display/visit.h"
#include "app/values/dictionary.h"
#include "app/values/globals.h"
#include "app/values/of_user.h"
#include "app/values/text.h"
#include "engine/animation.h"
#include "engine/input.h"
#include "engine/photos.h"
#include "engine/window.h"

namespace app {
namespace {

constexpr double box_width = 392, padding = 24, button_gap = 10;

// Registers the object for every screen, so that _Remove finds it by name whichever screen is in
// use.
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
    // The height of 10 is provisional, since it is known only when the contents are in; close sets
    // it. So close has to be called last, after every text and row.
    Card(Object veil, double x, double y) : x_(x), y_(y) {
        card_ = engine::make_shape({veil, x, y, box_width, 10},
                                   {.fill = look::card, .radius = 20, .shadow = true});
    }
    void text(const std::string& text, const engine::Font& font, const engine::Color& color) {
        if (text.empty()) return;
        constexpr double most = 550;  // a longer text scrolls, so that the buttons stay on the screen
        const double height = engine::measure_text(text, font, inner).height;
        engine::Place place{card_, box_width / 2, next_, inner, std::min(height, most), 0.5, 0};
        // Goes on by the capped height: a text 700 high takes 550 + 12 on the card, while the
        // scroll area inside it holds the full 700.
        next_ += place.height + 12;
        if (height > most)
            place = {engine::make_scroll(place, true, false, {inner, height}), 0, 0, inner, height, 0, 0};
        engine::make_label(place, text, text_role(font, color));
    }
    // Reserves a strip and returns its place. Called for its effect alone it makes room: row(2)
    // adds 12, row(0) adds 10.
    engine::Place row(double height) {
        const engine::Place place{card_, box_width / 2, next_, inner, height, 0.5, 0};
        next_ += height + button_gap;
        return place;
    }
    // Fits the card to its contents and keeps it on the screen.
    void close() {
        // Replaces the gap below the last row by the padding: next_ at 200 gives 200 - 10 + 24 =
        // 214. This needs a row as the last entry, as a text leaves 12 behind it.
        const double height = next_ - button_gap + padding;
        card_.resize(box_width, height);
        const double half = height / 2;
        // The outer max wins, so a card that is too tall keeps its top 16 below the screen's edge:
        // with a height of 800, a wanted centre of 368 becomes 416.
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

struct Choice {
    std::string caption;
    ButtonRole role;
    // May be empty; the button then just closes the box.
    std::function<void()> then;
};

// One below the other, each registered with its number behind the name.
void add_choices(Card& card, const std::string& name, const std::vector<Choice>& choices) {
    int number = 0;
    for (const Choice& choice : choices)
        in_overlay(name + std::to_string(++number),
                   engine::make_button(card.row(look::button_height), choice.caption,
                                       button_look(choice.role), choice.then));
}

// ---- message boxes

struct Message {
    std::string title, text;
    std::vector<Choice> choices;
    bool asks = false;  // one that only tells something stays true on the next screen
    bool can_be_left = false;
    std::function<void()> on_left = {};
    // These defaults are evaluated when the message is built. However long it waits in the queue,
    // it remembers the user, visit and tap of the moment it was asked.
    double user = UserID;
    int visit = _visit;  // in which it was asked
    bool outlasts_visits = app::outlasts_visits();
    Object tap = engine::tapped();  // which its answer goes on with
    MessageId id = 0;

    bool is_of_last_visit() const { return !outlasts_visits && visit != _visit; }
    // A message made while UserID was 0 belongs to nobody and outlives a change of user.
    bool is_for_another() const { return user != 0 && user != UserID; }
    // In visit 6, a question from visit 5 is dropped, unless it outlasts visits, while a notice
    // from visit 5 still shows.
    bool is_outdated() const { return is_for_another() || (asks && is_of_last_visit()); }
    bool is_choice() const { return choices.size() > 1; }
    // Relies on at least one button being there. A notice whose button does something is not
    // counted, since merging it with its like would lose that action.
    bool only_tells() const { return !asks && !choices.front().then; }
};
std::deque<Message> messages;  // the first one shows
Object open_message;
MessageId latest = 0;

std::vector<std::function<void()>>& steps_at_message() {
    // Being local, the list is built at the first call, so other files can add their steps even
    // while their own globals are being set up.
    static std::vector<std::function<void()>> all;
    return all;
}

void show_message();

const OfUser messages_of_user{[] {
    // The box has to go before the entries are erased, because afterwards the first entry no
    // longer tells whose box is open.
    if (!messages.empty() && messages.front().is_for_another()) open_message.remove();
    std::erase_if(messages, [](const Message& message) { return message.is_for_another(); });
    show_message();
}};

// What follows may lead to another screen, where the next message has nothing to ask. It is a copy: the open
// message takes its own along. Nothing follows what was told on the screen before.
void close_and(std::function<void()> then) {
    // Read before pop_front, which destroys the message along with its tap.
    const Object tap = messages.front().tap;
    if (!messages.front().asks && messages.front().is_of_last_visit()) then = nullptr;
    // Entry and box are both gone before the answer goes on, so a message that the answer adds
    // finds no box in its way. The show_message at the end then does nothing if one is already
    // open.
    messages.pop_front();
    open_message.remove();
    if (then) engine::go_on_with_tap(tap, then);
    show_message();
}

void show_message() {
    // One box at a time. This makes the function harmless to call whenever the queue may have
    // changed.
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
    std::vector<Choice> choices = message.choices;
    // Wraps a copy. The entry in the queue keeps the plain functions, which leave_message hands to
    // close_and itself; wrapped in place, they would run close_and twice and take the next message
    // away too.
    for (Choice& choice : choices) choice.then = [then = choice.then] { close_and(then); };
    add_choices(card, "button__msgbox_", choices);
    card.close();
}

void add_message(Message message) {
    static MessageId last_id = 0;
    // Cleared before anything can return, so that latest_message gives 0 after a message that was
    // refused or merged, and not the id of an earlier one.
    latest = 0;
    if (visit_is_over()) return;
    _Hide_Keyboard();  // first, because the field that is left may have a message of its own
    const auto same = [&](const Message& other) {
        return message.only_tells() && other.only_tells() && message.title == other.title &&
               message.text == other.text;
    };
    // Two failed requests with the same notice show it once. Questions, and notices that lead to
    // something, are never merged.
    if (std::any_of(messages.begin(), messages.end(), same)) return;
    latest = message.id = ++last_id;
    messages.push_back(std::move(message));
    show_message();
}

}  // namespace

void _Msgbox(const std::string& title, const std::string& text, std::function<void()> on_read,
             const std::string& button) {
    add_message({title, text, {{button, ButtonRole::filled, std::move(on_read)}}});
}

void _Msgbox(Anywhere, const std::string& title, const std::string& text, std::function<void()> on_read) {
    // The function refers to this call's arguments, so it has to run before whatever_shows
    // returns.
    whatever_shows([&] { _Msgbox(title, text, std::move(on_read)); });
}

void ask(Anywhere, const std::string& text, Answers answers) {
    whatever_shows([&] { ask(text, std::move(answers)); });
}

void ask(const std::string& text, Answers answers) {
    Message question{.title = answers.title,
                     .text = text,
                     .asks = true,
                     .can_be_left = !answers.no.empty() || answers.on_left,
                     .on_left = answers.on_left};
    const auto add = [&](const std::string& caption, ButtonRole role, std::function<void()>& then) {
        if (!caption.empty()) question.choices.push_back({caption, role, std::move(then)});
    };
    add(answers.yes, ButtonRole::filled, answers.on_yes);
    add(answers.other, ButtonRole::tinted, answers.on_other);
    // Without an action of its own, the "no" button does the same as leaving the question.
    add(answers.no, ButtonRole::plain, answers.on_no ? answers.on_no : answers.on_left);
    add_message(std::move(question));
}

MessageId latest_message() { return latest; }

void close_message(MessageId id) {
    const auto message =
        std::find_if(messages.begin(), messages.end(), [id](const Message& m) { return m.id == id; });
    // An id whose message has been answered is no longer found, and 0 never is, since ids start at
    // 1.
    if (message == messages.end()) return;
    // Has to be worked out before erase. If the message was still waiting, the open box stays and
    // no touches are held back.
    const bool has_shown = message == messages.begin() && open_message;
    if (has_shown) open_message.remove();
    messages.erase(message);
    show_message();
    if (has_shown) let_late_touch_pass();  // the next message hears none either
}

void end_question_of_last_visit() {
    // Concerns boxes with several buttons; one with a single button stays. None of the answers is
    // run.
    if (!open_message || !messages.front().is_choice() || !messages.front().is_outdated()) return;
    messages.pop_front();
    open_message.remove();
    show_message();
}

void _Close_Msgbox() {
    // Work left over from an earlier visit can't close a newer box: with visit_now at 6 and a
    // message of visit 7, nothing happens.
    if (!open_message || visit_now() < messages.front().visit) return;
    const int visit = messages.front().visit;
    // Takes the waiting messages of the same visit along with the one that shows, without running
    // their answers. The visit was copied because the first entry is destroyed here.
    std::erase_if(messages, [=](const Message& message) { return message.visit == visit; });
    open_message.remove();
    show_message();
}

bool msgbox_is_open() { return bool(open_message); }

void at_every_message(std::function<void()> work) { steps_at_message().push_back(std::move(work)); }

// Acts as a press on the button if there is just one. A question that can't be left stays, and the
// result is still true, because the message has dealt with the request.
bool leave_message() {
    if (!open_message) return false;
    const Message& message = messages.front();
    if (!message.is_choice())
        close_and(message.choices.front().then);
    else if (message.can_be_left)
        close_and(message.on_left);
    return true;
}

void leave_question_of_screen() {
    if (open_message && messages.front().is_choice() && !messages.front().outlasts_visits) leave_message();
}

void network_error(std::function<void()> again, const NetworkError& error) {
    const std::string title = error.title.empty() ? _Word("Network Error") : error.title;
    const std::string text = _Word(
        "We couldn't reach our server due to a network problem. Please check your internet connection "
        "and try again.");
    // With nothing to try again the error is just told. Otherwise it is a question, and if it
    // can't wait the empty caption leaves out the "no" button.
    if (!again) return _Msgbox(title, text);
    ask(text, {.title = title,
               .yes = _Word("Try again"),
               .on_yes = std::move(again),
               .no = error.can_wait ? _Word(error.cancel) : "",
               .on_no = error.on_cancel,
               .on_left = error.on_left});
}

static std::function<void()> for_this_visit(std::function<void()> work) {
    // Empty work has to stay empty: wrapped, it would pass the test for again in network_error and
    // bring up a "Try again" that does nothing.
    if (!work) return nullptr;
    return [asked = VisitOf::request(), work = std::move(work)] { asked.run(work); };
}

void network_error(Anywhere, std::function<void()> again, NetworkError error) {
    // Wrapped before whatever_shows is entered, so that the visit remembered is the one in which
    // the request was made.
    again = for_this_visit(std::move(again));
    error.on_left = for_this_visit(std::move(error.on_left));
    error.on_cancel = for_this_visit(std::move(error.on_cancel));
    whatever_shows([&] { network_error(again, error); });
}

std::string phone_is_full() { return _Word("Your phone is full. Please make room on it and try again."); }

// ---- input boxes

// What its "no" or the close control does in the one that shows.
static std::function<void()> cancel_question;
// Shared by the input box and the letter picker. Removing the box leaves cancel_question set,
// which is why leave_question tests both.
static Object question;

// What follows is a copy: the question takes its own along.
static void close_question_and(Object tap, std::function<void()> then) {
    // The box's objects have inputbox000 in their names, so the pattern removes veil, field and
    // buttons together, before the answer goes on.
    _Remove("*inputbox000*");
    if (then) engine::go_on_with_tap(tap, then);
}

void _Inputbox(const std::string& title, const std::string& prompt, TextAnswers answers) {
    if (visit_is_over()) return;
    constexpr double middle = 350;  // clear of the keyboard
    // A second input box replaces the first without running its answers.
    _Remove("*inputbox000*");
    question = make_veil("img_inputbox000_background", look::veil);
    Card card(question, look::center, middle);
    card.text(title, look::heading, look::ink);
    card.text(prompt, look::body, look::muted);
    const Object field =
        in_overlay("textfield_inputbox000_text",
                   engine::make_field(card.row(look::button_height), answers.typed, entry_look()));
    engine::set_typing(field, answers.typing);
    card.row(0);

    const Object tap = engine::tapped();
    const auto take = [=, then = answers.on_yes] {
        // The text is read while the function is being put together, before close_question_and
        // removes the field that holds it.
        close_question_and(tap, [then, typed = field.text()] {
            if (then) then(typed);
        });
    };
    const auto leave = [=, then = answers.on_no] { close_question_and(tap, then); };
    std::vector<Choice> choices = {{answers.yes, ButtonRole::filled, take}};
    if (!answers.no.empty()) choices.push_back({answers.no, ButtonRole::plain, leave});
    add_choices(card, "button_inputbox000_", choices);
    // Without a "no" there is no way to leave: leave_question then returns false and the box
    // stays.
    cancel_question = answers.no.empty() ? nullptr : std::function<void()>(leave);
    card.close();
    engine::focus(field);
}

bool leave_question() {
    if (!cancel_question || !question) return false;
    // Emptied before it runs, so it can't run twice, and a box opened by the answer keeps the
    // cancel function it sets.
    std::exchange(cancel_question, nullptr)();
    return true;
}

// ---- flying boxes

void _Flying_Box(Anywhere, const std::string& text, const Flight& flight) {
    whatever_shows([&] { _Flying_Box(text, 0, 0, flight); });
}

// Gives a point off the screen for the box's centre. Any exit that isn't named here leads over the
// top.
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
    // Leaves 16 free on either side of the text, and 14 above and below it.
    const double height = engine::measure_text(text, font, width - 32).height + 28;
    _Remove("img__flying_box");

    constexpr double below_head = look::header_height + 8;
    // A box that comes from above stops below the header: at a height of 60 its centre lies at
    // least 30 under below_head. From elsewhere to_y is taken as it is.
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
    // Waits for the arrival and then for the reading time: 40 bytes of text give 260 + 2200 + 1200
    // = 3660 ms. The box removes itself once it is out.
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
    // Comes after the background is made, which would otherwise lie over what has to stay usable.
    _To_Front(kept_above);
}
void _Remove_Blocking_Background() {
    // An answer from visit 4 can't take away the background that visit 5 asked for, as 4 is less
    // than 5.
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

// ---- what closes by itself

static Object late_touch;
static const OfUser late_touch_of_user{[] { late_touch.remove(); }};

void let_late_touch_pass(double x, double y, engine::Size size, double still_leaving_ms) {
    if (user_has_left()) return;  // nor would its timer run, and the next user could touch nothing
    late_touch.remove();
    late_touch =
        in_overlay("img__late_touch", engine::make_group({engine::overlay(), x, y, size.width, size.height}));
    on_tap(late_touch, block_touches);
    // The timer holds its own object, not late_touch: if a newer one has taken its place by then,
    // that one stays for its full time.
    _Timer_Create(anywhere, still_leaving_ms + reaction_ms, [touch = late_touch] { touch.remove(); });
}

void let_late_touch_pass() {
    let_late_touch_pass(look::center, look::height / 2, {look::width, look::height});
}

bool back_key_is_late() { return late_touch.size().height == look::height; }

// ---- letter picker

void _Select_Letter(const std::string& title, const std::string& title_color, double title_size,
                    std::string& result, const std::string& fields_to_hide, const std::string& close_icon,
                    std::function<void()> on_selected, std::function<void()> on_closed,
                    const std::string& background) {
    if (visit_is_over()) return;
    constexpr int columns = 4;
    // Three gaps of 16 leave inner_width - 48 for four keys. The 26 letters fill six rows and put
    // Y and Z in a seventh.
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
        // Column and row come from the index: F is 5, so column 1 of row 1, both counted from 0.
        const double x = look::margin + key_width / 2 + (i % columns) * (key_width + between),
                     y = top + key_height / 2 + (i / columns) * (key_height + between);
        // Writes to the caller's string when a key is pressed, long after this call has returned,
        // so that string has to outlive the picker. The fields are visible again before
        // on_selected runs.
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
    // Registers the picker as the open question, so leave_question does the same as the close
    // icon.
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
    // The list is emptied before the closers run, so one that opens something new adds to a fresh
    // list and not to the one being walked.
    for (const auto& close : std::exchange(openings, {}))
        if (close) close();
}

void _Close_Select() {
    if (!visit_is_over()) close_all(open_selections);
}
bool leave_selection() {
    if (open_selections.empty()) return false;
    // Copied first, because a closer may open another selection, which replaces
    // on_leave_selection.
    const auto next = on_leave_selection;
    _Close_Select();
    if (next) next();
    return true;
}
void selection_opened(std::function<void()> close, std::function<void()> on_leave) {
    // The previous selection closes before the new one is added, or it would be closed at once
    // itself.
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
// is_form_changed stays set after its form has closed, so the list is tested first; a closed form
// is never asked.
bool open_form_is_changed() { return !open_forms.empty() && is_form_changed && is_form_changed(); }
void _Close_Form() {
    if (!visit_is_over()) close_all(open_forms);
}

}  // namespace app
