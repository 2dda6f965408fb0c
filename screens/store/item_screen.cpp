// One item of a store: its picture, its options and what it costs with them. It goes into the cart, or is
// changed there.
#include <algorithm>

#include "app/platform/runtime.h"
#include "engine/window.h"
#include "item_screen.sql.h"
#include "screens/maps/choose_place_screen.h"
#include "screens/maps/kept_places.h"
#include "screens/maps/place_maps.h"
#include "screens/store/cart.h"
#include "screens/store/store_item.h"

namespace app::item_screen {

using engine::Align;

static Response Resp_Store_State{"Resp_Store_State"};

static Object picture_place, table_options;
static Wait wait_for_store;

// The sheet begins 36 above the picture's lower edge and so covers that edge.
constexpr double picture_height = 300, sheet_top = 264, list_top = 288, bar_top = look::height - 92,
                 bar_y = look::height - 46;

// An item fresh from the store has no line yet. The back button, the key for removing and saving
// all go by this.
static bool is_in_cart() { return !chosen_item.line.empty(); }

// ---- the price

static void show_price() {
    _Text("label_amount", chosen_item.amount);
    _Text("label_amount_to_add", _Word("Add {amount}", {{"amount", _Str(chosen_item.amount)}}));
    // The price of one with its options, times the amount: 3 at 4.50 show as 13.50.
    _Text("label_price_to_add", _Currency_Format(Calculate_New_Price(chosen_item) * chosen_item.amount));
    _Alpha("img_remove_one", chosen_item.amount > 1 ? 1 : 0.4);
}

static void change_amount(double by) {
    // Stays between 1 and 99. The minus never takes the item out of the cart; that has a button of
    // its own.
    chosen_item.amount = std::clamp(chosen_item.amount + by, 1.0, 99.0);
    show_price();
}
static void img_add_one_more_ended_touch() { change_amount(1); }
static void img_remove_one_ended_touch() { change_amount(-1); }

// ---- the options. What shows of one carries its numbers: "Resp_2_1" is the second of the first group.

static std::string name_of(size_t group, size_t option) {
    // Mind the order: the group comes first as an argument but last in the name, and both count
    // from 0 here and from 1 there. So (0, 1) gives "Resp_2_1".
    return "Resp_" + std::to_string(option + 1) + "_" + std::to_string(group + 1);
}

// The objects stay: two quick touches are two choices.
static void show_count(size_t group, size_t option) {
    const ItemOption& shown = chosen_item.groups[group].options[option];
    const std::string name = name_of(group, option);
    if (!shown.is_counted()) {
        // draw_mark() made either a radio or a checkbox under this name; both are addressed, so
        // this needn't know which.
        for (const char* kind : {"radio_", "checkbox_"}) _Text(kind + name, shown.count);
        return;
    }
    _Text("label_" + name + "_a", shown.count);
    // At zero the number and the minus vanish and the plus alone remains.
    for (const std::string& part : {"label_" + name + "_a", "img_" + name + "_0"})
        _Visible(part, shown.count > 0);
}

static void show_choice(size_t group) {
    // The whole group shows anew and not just the option that was touched, since a choice may
    // change its neighbours' counts too.
    for (size_t i = 0; i < chosen_item.groups[group].options.size(); ++i) show_count(group, i);
    show_price();
}

static void press_option(size_t group, size_t option) {
    chosen_item.groups[group].touch(option);
    show_choice(group);
}

static void change_count(size_t group, size_t option, double by) {
    // Counts go through the group, so its own rule decides what they may become; the screen then
    // shows the result, whatever it is.
    chosen_item.groups[group].add(option, by);
    show_choice(group);
}

constexpr double mark_x = look::width - look::margin - 16, price_width = 88;

// Where the controls of an option begin, at its right.
static double left_of_controls(const ItemOption& option) { return mark_x - (option.is_counted() ? 120 : 28); }

// The name gives up room for a price when the option has one; a free option uses the space up to
// the controls.
static double name_width(const ItemOption& option) {
    return left_of_controls(option) - look::margin - (option.price == 0 ? 0 : price_width + look::gap);
}

static double height_of(const ItemOption& option) {
    constexpr double least = 52, around = 24;
    // Measured with the same font and width that draw_option() uses, so the text fits its row.
    // Text 60 high makes a row of 84; text 20 high would make 44 and gets the least, 52.
    return std::max(least,
                    engine::measure_text(option.shown, look::body, name_width(option)).height + around);
}

static void draw_counter(size_t group, size_t option, double y) {
    const std::string name = name_of(group, option);
    icon(name + "_0", mark_x - 92, y, 32, "Other_Icons/minus_icon.png",
         [=] { change_count(group, option, -1); });
    text(name + "_a", mark_x - 46, y, 40, 28, "", look::strong, look::ink, Align::center);
    icon(name + "_1", mark_x, y, 32, "Other_Icons/plus_icon.png", [=] { change_count(group, option, 1); });
    // The number was made empty above. This fills it in and hides it, with the minus, when nothing
    // is chosen.
    show_count(group, option);
}

static void draw_mark(size_t group, size_t option, double y) {
    const std::string name = name_of(group, option);
    // Read from the item at each drawing, so a row that scrolls out and back shows what was chosen
    // meanwhile.
    const bool is_on = chosen_item.groups[group].options[option].count > 0;
    const auto press = [=] { press_option(group, option); };
    // A group that takes one gets radios, which share the group's number; other groups get
    // checkboxes.
    if (chosen_item.groups[group].takes_one())
        _Create_Radio(true, name, mark_x, y, is_on, double(group), "Sample_Radio_1.png", press);
    else
        _Create_Checkbox(true, name, mark_x, y, is_on, "Sample_Checkbox.png", press);
}

static void draw_option(Object row, size_t group, size_t option) {
    const ItemOption& shown = chosen_item.groups[group].options[option];
    const std::string name = name_of(group, option);
    const double height = height_of(shown), y = height / 2;
    text(name, look::margin, y, name_width(shown), height, shown.shown, look::body, look::ink);
    if (shown.price != 0)
        text(name + "_price", left_of_controls(shown), y, price_width, 24, _Currency_Format(shown.price),
             look::body, look::muted, Align::right);
    // A counted option has two buttons of its own, so a touch elsewhere in its row must do
    // nothing. For the others the whole row is the target.
    if (shown.is_counted()) return draw_counter(group, option, y);
    on_tap(row, [=] { press_option(group, option); });
    draw_mark(group, option, y);
}

// ---- the list: the item's texts, then each group with its rule and its options

// Texts below each other, as high as they need.
struct Paragraph {
    const char* name;
    std::string words;
    engine::Font font;
    engine::Color color;

    // Includes the gap below the text, so heights can simply be added up.
    double height() const { return engine::measure_text(words, font, look::inner_width).height + look::gap; }
};
using Paragraphs = std::vector<Paragraph>;
constexpr double above_texts = 8;

static Paragraphs texts_of_item() {
    return {{"item_main_title", chosen_item.title, look::title, look::ink},
            {"item_main_price", _Currency_Format(chosen_item.price), look::heading, look::brand},
            {"item_main_description", chosen_item.description, look::body, look::muted}};
}

static Paragraphs texts_of(const OptionGroup& group) {
    return {{"item_option_group", group.shown_title, look::heading, look::ink},
            {"item_option_formula", group.rule, look::caption, look::muted}};
}

// Has to count just as draw() lays out: the same start and the same empty texts left out.
// Otherwise the row would be too low or too high for its texts.
static double height_of(const Paragraphs& all) {
    double height = above_texts;
    for (const Paragraph& each : all)
        if (!each.words.empty()) height += each.height();
    return height;
}

static void draw(const Paragraphs& all) {
    double top = above_texts;
    for (const Paragraph& each : all) {
        if (each.words.empty()) continue;
        const double height = each.height();
        // Text is placed by its middle: with the top at 8 and a height of 40 it stands at 28, and
        // the next begins at 48.
        text(each.name, look::margin, top + height / 2, look::inner_width, height, each.words, each.font,
             each.color);
        top += height;
    }
}

static void table_options_onRowRender(const RowEvent& event) {
    const std::string kind = event.data[1];
    // The numbers of group and option count from 0, though the data itself counts from 1. Rows
    // without them carry zeros, which are not used.
    const auto group = size_t(event.data[2].number()), option = size_t(event.data[3].number());
    if (kind == "item") return draw(texts_of_item());
    if (kind == "group") return draw(texts_of(chosen_item.groups[group]));
    if (kind == "option") return draw_option(event.row, group, option);
}

// A group's title stays at the top while its options scroll.
static void Build_Display() {
    const auto add = [](double height, bool stays, const char* kind, size_t group = 0, size_t option = 0) {
        insert_row(table_options, height, stays, {kind, double(group), double(option)}, look::card);
    };
    _Delete_All_Rows(table_options);
    add(height_of(texts_of_item()), false, "item");
    for (size_t g = 0; g < chosen_item.groups.size(); ++g) {
        const OptionGroup& group = chosen_item.groups[g];
        add(height_of(texts_of(group)), true, "group", g);
        // An option without a name gets no row but keeps its number, so the numbers in the rows
        // still match the item's own lists.
        for (size_t i = 0; i < group.options.size(); ++i)
            if (group.options[i].has_name()) add(height_of(group.options[i]), false, "option", g, i);
    }
    // An empty row that closes the list; the drawing has no case for it.
    add(look::margin, true, "end");
}

// ---- the user's language

// The item's own, then the titles of all groups, each followed by its options.
static List own_texts() {
    // take_texts() reads the answer by position, so both have to walk the same way, nameless
    // options included. With groups of two and one options there are seven texts, and the second
    // group's title is the sixth.
    List texts{chosen_item.own_title, chosen_item.own_description};
    for (const OptionGroup& group : chosen_item.groups) {
        texts.add(group.title);
        for (const ItemOption& option : group.options) texts.add(option.own_name());
    }
    return texts;
}

// Only the texts: what was chosen meanwhile stays.
static void take_texts(const List& translated) {
    // The answer can hold HTML marks, which would otherwise show as they stand.
    chosen_item.title = _Decode_Markup_Html(translated[1]);
    chosen_item.description = _Decode_Markup_Html(translated[2]);
    // Places 1 and 2 are taken by the title and the description; counting goes on from there,
    // raised before each use.
    double place = 2;
    for (OptionGroup& group : chosen_item.groups) {
        group.shown_title = _Decode_Markup_Html(translated[++place]);
        for (ItemOption& option : group.options) option.shown = _Decode_Markup_Html(translated[++place]);
    }
}

static void show_translated(const List& texts) {
    // Noted before the rows are deleted and put back afterwards, so the list doesn't jump to its
    // top while the customer reads.
    const engine::Point left_at = engine::scroll_position(table_options);
    take_texts(texts);
    Build_Display();
    engine::scroll_to(table_options, left_at);
}

// ---- into the cart and out of it

static void Save_to_cart() {
    // When nothing could be saved he stays here with his choices and can try again.
    if (!Save_Item_to_Cart(chosen_item)) return _Msgbox("", phone_is_full());
    _Goto(screens::cart);
}

static void ask_to_replace(const std::string& business) {
    ask(_Word("One order holds the items of one business. This item takes the place of those from "
              "{business}.",
              {{"business", business}}),
        {.title = _Word("Start a new cart?"), .yes = _Word("Start a new cart"), .on_yes = Save_to_cart});
}

static void ask_for_address() {
    ask(_Word("To select your current location, touch at the top to provide it."),
        {
            .title = _Word("Current Address Required"),
            .yes = _Word("Continue"),
            .on_yes = [] { choose_place(PlaceFor::order); },
        });
}

static void add_to_cart() {
    // The first group whose rule isn't met stops it, so the customer reads one complaint at a
    // time.
    for (const OptionGroup& group : chosen_item.groups)
        if (const std::string complaint = group.complaint(); !complaint.empty())
            return _Msgbox("", complaint);
    const CartBusiness in_cart = cart_business();
    // An empty cart or one of the same business takes the item at once. Otherwise saving would
    // throw out what is there, so he is asked before.
    in_cart.id.empty() || in_cart.id == chosen_item.business ? Save_to_cart() : ask_to_replace(in_cart.name);
}

// The customer may have been on its page for long: it may have opened since.
static void ask_whether_open(std::function<void()> if_open) {
    const auto answered = [if_open] {
        // The button comes back before the answer is looked at, so it can be touched again
        // whichever way this ends.
        wait_for_store(false);
        // This one function hears of success and failure alike, so it has to check for failure
        // before it reads the state.
        if (Resp_Store_State.failed()) return network_error([if_open] { ask_whether_open(if_open); });
        // Kept for the store as a whole: once it is found open, the next touch goes straight to
        // the cart.
        chosen_store.is_open = Resp_Store_State.is("CURRENT_STATE");
        if (chosen_store.is_open) return if_open();
        _Msgbox("", _Word("This business is closed, you cannot add this item to the shopping cart at this "
                          "time."));
    };
    wait_for_store(true);
    _DB_Retrieve_Light(_Server_URL, sql::store_state, {{"business", chosen_item.business}}, Resp_Store_State,
                       unless_left(answered), either_way);
}

static void button_add_item_onRelease() {
    // The order of the checks: an account, an address, whether the store is open, and last the
    // rules of the options.
    if (needs_account("", true)) return;
    if (!origin_was_chosen()) return ask_for_address();
    // What is known of opening belongs to the store visited last, so it counts for an item of that
    // store alone. For another the question is left to the checkout, which asks again before it
    // orders.
    const bool was_closed = chosen_item.business == chosen_store.id && !chosen_store.is_open;
    was_closed ? ask_whether_open(add_to_cart) : add_to_cart();
}

static void img_shopping_cart_remove_ended_touch() {
    if (!remove_from_cart({chosen_item.line})) return _Msgbox("", phone_is_full());
    _Goto(screens::cart);
}

static void img_back_to_portal_ended_touch() { _Goto(is_in_cart() ? screens::cart : screens::home); }

// ---- the screen

// Made anew for each item: the picture of another one may still be on its way.
static void show_picture() {
    const Inside place(picture_place);
    const engine::Edges window = engine::window_edges();
    const std::string small = item_icon_key(chosen_item.id);
    // Reaches to the edges of the window, which may lie beyond the scene. With the window's top at
    // -40 the picture is 340 high and its middle at 130.
    const Object shown = picture("large_item_picture", look::center, (window.top + picture_height) / 2,
                                 window.right - window.left, picture_height - window.top,
                                 has_picture(small) ? small : "Portal/item_picture.png");
    show_remote_picture(shown, "Store_Item_1__" + chosen_item.id + ".jpg", item_picture_key(chosen_item.id));
}

static void create_bar() {
    constexpr double plus_x = 146, minus_x = 44, button_x = 320, button_width = 272;
    const engine::Edges window = engine::window_edges();
    const Object line = engine::make_shape(
        {_scene_globalScene, look::center, bar_top, window.right - window.left, 1}, {.fill = look::hairline});
    entered(true, "img_", "add_to_basket", line);
    icon("remove_one", minus_x, bar_y, 40, "Other_Icons/minus_icon.png", img_remove_one_ended_touch);
    text("amount", (minus_x + plus_x) / 2, bar_y, 44, 32, "", look::heading, look::ink, Align::center);
    icon("add_one_more", plus_x, bar_y, 40, "Other_Icons/plus_icon.png", img_add_one_more_ended_touch);
    // Has no caption of its own: the amount and the price are two texts laid over it, at its left
    // and right, which show_price() fills.
    const Object add = button("add_item", button_x, bar_y, button_width, "", button_add_item_onRelease);
    text("amount_to_add", button_x - 120, bar_y, 120, 28, "", look::strong, look::white);
    text("price_to_add", button_x + 120, bar_y, 116, 28, "", look::strong, look::white, Align::right);
    const Object waiting = band_wait("wait_for_store");  // white, on the button
    waiting.move(button_x, bar_y);
    // While the store is asked, the waiting sign stands in the place of the button.
    wait_for_store = {add, waiting};
}

static void create() {
    constexpr double control_y = 52, control = 52;
    engine::open_scene(_scene_globalScene);
    picture_place = engine::make_group({_scene_globalScene, 0, 0, look::width, picture_height, 0, 0});
    // Comes after the picture's group and before the list, so that it lies over the one and under
    // the other.
    map_sheet(sheet_top);
    table_options = _Create_Table("options", look::center, (list_top + bar_top) / 2, look::width,
                                  bar_top - list_top, table_options_onRowRender);
    icon("back_to_portal", look::margin + control / 2, control_y, control, "Other_Icons/Back_icon.png",
         img_back_to_portal_ended_touch);
    // Made for each item but shown by form15_Portrait_scene_beforeLoad() for those that are in the
    // cart.
    icon("shopping_cart_remove", look::width - look::margin - control / 2, control_y, control,
         "Portal/remove.png", img_shopping_cart_remove_ended_touch);
    create_bar();
}

static void form15_Portrait_scene_beforeLoad() {
    show_picture();
    _Visible("img_shopping_cart_remove", is_in_cart());
    Build_Display();
    // The amount comes from the item, so one opened from the cart starts with the number that was
    // saved.
    show_price();
    // Asked for last: the list is complete and can be used already, and show_translated() later
    // changes its texts without touching the choices.
    _Translate_Google(own_texts(), _Base_Language_Code, "", unless_left(show_translated));
}

static const Screen screen{{.number = 15,
                            .create = create,
                            .before_load = form15_Portrait_scene_beforeLoad,
                            .back = img_back_to_portal_ended_touch,
                            .background = look::card}};

}  // namespace app::item_screen
