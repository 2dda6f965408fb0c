/*
 * Builds a scrolling menu of cards and headings, and runs the option that is chosen. `renew`
 * filters the caller's options into `offered_` and fills the table with rows that carry only an
 * index into it; drawing and choosing turn that index back into an option. So `create` must come
 * first, and rows and `offered_` have to change together. A row without data is mere spacing. An
 * option that needs the server runs after a connection check, with the menu locked until its
 * answer.
 */
#include "app/platform/hub_menu.h"

#include "app/display/dialogs.h"
#include "app/display/properties.h"
#include "app/display/visit.h"
#include "app/platform/location.h"
#include "app/platform/query.h"
#include "app/values/dictionary.h"
#include "app/values/text.h"

namespace app {

// A heading stays at the top while its options scroll, and covers them: room for the shadow of a card lies
// beside it, on the page.
constexpr double above_first = 2, above_card = 8, below_card = 16, heading_height = 44, option_height = 56;

// A caption function wins over the label and gives finished text; only labels go through the
// dictionary.
static std::string caption_of(const MenuOption& option) {
    return option.caption ? option.caption() : _Word(option.label);
}

void HubMenu::create(const std::string& name, std::span<const MenuOption> options, double top,
                     Object waiting) {
    // Only a view of the caller's array is kept, and `offered_` points into it: the array must
    // outlive the menu.
    options_ = options;
    offered_.clear();
    constexpr double bottom = look::height - look::tabbar_height;
    table_ = _Create_Table(
        name, look::center, (top + bottom) / 2, look::width, bottom - top,
        [this](const RowEvent& event) { draw(event); },
        [this](const RowEvent& event) {
            // Arrays count from 1: this is the one value that `renew` gave the row, its place in
            // `offered_`.
            if (!event.data.empty()) choose(*offered_[size_t(event.data[1].number())]);
        });
    wait_for_server = {table_, waiting};
}

// The flag carries a heading's answer on to all that follows it, up to the next heading. If a
// heading is refused, an option under it is dropped even where its own test says yes. Options
// before the first heading depend on their own test alone.
static std::vector<const MenuOption*> offered_now(std::span<const MenuOption> options) {
    std::vector<const MenuOption*> offered;
    bool has_heading = true;
    for (const MenuOption& option : options) {
        const bool is_offered = !option.is_offered || option.is_offered();
        if (!option.run) has_heading = is_offered;
        if (has_heading && is_offered) offered.push_back(&option);
    }
    return offered;
}

void HubMenu::renew() {
    std::vector<const MenuOption*> offered = offered_now(options_);
    // The same pointers mean the same rows, so redrawing them is enough to renew captions and
    // counts.
    if (offered == offered_) return _Reload_Rows(table_);
    offered_ = std::move(offered);
    _Delete_All_Rows(table_);
    for (size_t place = 0; place < offered_.size(); ++place) {
        const Array<Value> data{Value(double(place))};
        if (!is_heading(place)) {
            insert_row(table_, option_height, false, data, look::clear);
            continue;
        }
        // A later heading with a text takes three rows: 16 + 44 + 8 = 68 units. Without a text its
        // row falls away, and only the gap between the cards is left.
        add_clear_row(table_, place == 0 ? above_first : below_card, false);
        if (!caption_of(*offered_[place]).empty()) insert_row(table_, heading_height, true, data, look::page);
        add_clear_row(table_, above_card, false);
    }
    add_clear_row(table_, look::gap, false);
}

void HubMenu::show(bool shown) { _Visible(table_, shown); }

// Places outside the list count as headings, so the last option ends its card. For place 0, `place
// - 1` wraps to the largest `size_t` and is outside as well.
bool HubMenu::is_heading(size_t place) const { return place >= offered_.size() || !offered_[place]->run; }

// The options under a heading share one card: each row shows its piece of it, and of its shadow.
void HubMenu::draw_piece_of_card(Object row, size_t place) const {
    const bool is_first = is_heading(place - 1), is_last = is_heading(place + 1);
    constexpr double beyond = 40;  // where the card goes on, its ends don't show
    // A middle option shows 0 to 56 of a card drawn from -40 to 96. One that stands alone shows -8
    // to 72, with both round ends of its card and the room for the shadow.
    const double top = is_first ? -above_card : 0, bottom = option_height + (is_last ? below_card : 0);
    const double card_top = is_first ? 0 : -beyond, card_bottom = option_height + (is_last ? 0 : beyond);
    const Object piece = engine::make_group({row, 0, top, look::width, bottom - top, 0, 0}, true);
    engine::make_shape({piece, look::margin, card_top - top, look::inner_width, card_bottom - card_top, 0, 0},
                       {.fill = look::card, .radius = look::card_radius, .shadow = true});
    if (is_first) return;
    constexpr double text_x = 64, line_width = look::inner_width - text_x;
    picture("option_line", look::margin + text_x + line_width / 2, 0.5, line_width, 1, "Logos/Div_Line.png");
}

static void draw_count(double count) {
    constexpr double width = 40, height = 28, x = look::width - look::margin - 16 - width / 2;
    engine::make_shape(place_for(x, option_height / 2, width, height),
                       {.fill = look::danger, .radius = height / 2});
    text("option_count", x, option_height / 2, width - 8, height, _Str(count), look::strong, look::white,
         engine::Align::center);
}

void HubMenu::draw(const RowEvent& event) const {
    if (event.data.empty()) return;  // the room for the tab bar
    const size_t place = size_t(event.data[1].number());
    const MenuOption& option = *offered_[place];
    constexpr double icon_size = 32, icon_x = look::margin + 32, label_x = icon_x + 32,
                     label_width = look::width - look::margin - 16 - label_x;
    if (is_heading(place)) {
        text("options_heading", look::margin, heading_height - 18, look::inner_width, 28, caption_of(option),
             look::heading, look::ink);
        return;
    }
    draw_piece_of_card(event.row, place);
    picture("option_icon", icon_x, option_height / 2, icon_size, icon_size,
            "Other_Icons/" + std::string(option.icon) + ".png");
    text("option", label_x, option_height / 2, label_width, option_height - 8, caption_of(option), look::body,
         look::ink);
    if (option.count && option.count() > 0) draw_count(option.count());
}

// A missing position stops the option here, and `needs_real_position` has then told the user why.
void HubMenu::choose(const MenuOption& option) {
    constexpr double patience_ms = 10000;
    if (option.needs == Needs::real_position && needs_real_position()) return;
    if (option.needs != Needs::server) return option.run();
    // This runs after `choose` has returned. The reference stays good because it names an element
    // of the caller's array, not one of `offered_`, which may be refilled meanwhile.
    const auto go_on = [this, &option] {
        wait_for_server(false);
        option.run();
    };
    const auto stay = [this] {
        wait_for_server(false);
        network_error();
    };
    wait_for_server(true);
    _Check_Internet_Connection(_Public_Host(), 80, patience_ms, unless_left(go_on), stay);
}

}  // namespace app
