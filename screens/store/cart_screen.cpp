// The shopping cart: what is in it, what it costs, and the way to the checkout.
#include "app/platform/runtime.h"
#include "screens/store/cart.h"
#include "screens/store/store_card.h"
#include "screens/store/store_item.h"

namespace app::cart_screen {

using engine::Align;

// A line of the cart, with what its card tells one after the other: the description and the chosen options.
struct Line {
    StoreItem item;
    List texts;
    Object shown;  // where they stand, while it is in view
};
// The rows of the table carry an index into this list, so whoever changes it has to build the rows
// anew, as update_total_cart_button() does.
static std::vector<Line> lines;
static const OfUser lines_of_user{lines};
static double dx = 0;  // how many texts have shown since the screen does

static Object table_shopping_cart;
constexpr double bar_y = look::height - 56, bar_top = bar_y - 42;

// The description comes first and is left out when empty, so a line with neither description nor
// options has no texts at all.
static Line line_of(const StoreItem& item) {
    List texts;
    if (!item.description.empty()) texts.add(item.description);
    for (const std::string& chosen : summary_of(item)) texts.add(chosen);
    return {item, texts, {}};
}

// The cards themselves stay: one may be under a finger.
static void show_text(const Line& line) {
    // Lists count from 1, hence the + 1. With three texts and dx at 4, 4 mod 3 is 1, so the second
    // text shows. The check for emptiness also keeps the count from being a divisor of zero.
    if (!line.texts.empty()) line.shown.set_text(line.texts[_Mod(dx, line.texts.count()) + 1]);
}

// One counter serves the whole list: a card with two texts and one with three change at the same
// moment but start over at different ones.
static void timercode_moving_descriptions_timer_listener() {
    ++dx;
    for (const Line& line : lines) show_text(line);
}

// ---- ways out

static void img_going_back_to_business_ended_touch() { _Goto(screens::home); }

// To the business whose items these are: those of another one would take their place.
static void go_on_shopping() {
    // There is a first line here, since the row with this button is added after the check for an
    // empty cart.
    const std::string business = lines.front().item.business;
    constexpr double business_level = 2;
    // When home already stands at this business, going there is enough; otherwise the instruction
    // "2.." with its id opens it.
    if (_Nivel_ECommerce == business_level && _Business_Secondary_Category == business)
        return _Goto(screens::home);
    open_instruction("2.." + business);
}

static void open_line(size_t number) {
    // The item screen works on this copy. Its `line` tells that screen to change the line instead
    // of adding one.
    chosen_item = lines[number].item;
    _Goto(screens::item);
}

static void img_bottom_cart_image_ended_touch() { _Goto(screens::checkout); }

// ---- the list

static void draw_line(size_t number) {
    constexpr double foot_y = 74, left = 104, right = look::inner_width - 16;
    Line& line = lines[number];
    const StoreItem& item = line.item;
    const StoreCard card{.id = item.id, .name = item.title, .text_width = right - left};
    // The touch comes after this function has ended, so it takes the number by value and looks the
    // line up then.
    const Inside inside(card.draw([number] { open_line(number); }));
    // A row can be drawn while the texts are already moving, so it gets the current one now and
    // not at the next tick.
    line.shown = _objItem("label_item_note");
    show_text(line);
    text("cart_quantity", left, foot_y, 190, 20,
         _Word(item.amount == 1 ? "Quantity 1 item" : "Quantity {amount} items",
               {{"amount", _Str(item.amount)}}),
         look::caption, look::muted);
    text("cart_price", right, foot_y, 110, 24, _Currency_Format(Calculate_New_Price(item) * item.amount),
         look::strong, look::brand, Align::right);
}

static void table_shopping_cart_onRowRender(const RowEvent& event) {
    // Data of a row counts from 1: its kind, then for a line its index, which counts from 0.
    const std::string kind = event.data[1];
    if (kind == "business") heading("cart_business", 12, lines.front().item.business_name);
    if (kind == "line") draw_line(size_t(event.data[2].number()));
    if (kind == "more")
        button("add_more_items", 40, _Word("Add more items"), go_on_shopping, ButtonRole::outlined);
}

static void show_totals() {
    std::vector<StoreItem> items;
    for (const Line& line : lines) items.push_back(line.item);
    // The checkout takes its sums from the same function, so both screens agree on the same cart.
    const CartReceipt receipt = receipt_of(items);
    _Text("label_nItems", receipt.items);
    _Text("label_PriceItems2", _Currency_Format(receipt.cost));
}

static void update_total_cart_button() {
    lines.clear();
    for (const StoreItem& item : cart_items()) lines.push_back(line_of(item));
    dx = 0;
    _Delete_All_Rows(table_shopping_cart);
    // The old rows are gone by now, but the totals keep their last values; show_cart() then leaves
    // the screen.
    if (lines.empty()) return;
    add_clear_row(table_shopping_cart, 36, false, "business");
    for (size_t i = 0; i < lines.size(); ++i)
        add_clear_row(table_shopping_cart, StoreCard::row_height, false, "line", double(i));
    add_clear_row(table_shopping_cart, 84, false, "more");
    show_totals();
}

// An empty cart never stays on screen.
static void show_cart() {
    update_total_cart_button();
    if (items_in_cart() == 0) img_going_back_to_business_ended_touch();
}

static void tell_changes(const std::string& changes) {
    // No changes means that the list on screen is still right, so it is left as it is, with its
    // place and its moving texts.
    if (changes.empty()) return;
    // The cart is read again before the message, so the customer sees the new lines behind it. If
    // nothing is left, this leads home.
    show_cart();
    _Msgbox(_Word("Your cart has changed"), changes);
}

// ---- the screen

static void create_bar() {
    constexpr double left = look::margin + 16, right = look::width - left, badge = 32;
    button("bottom_cart", bar_y, "", img_bottom_cart_image_ended_touch);
    engine::make_shape({_scene_globalScene, left + badge / 2, bar_y, badge, badge},
                       {.fill = look::brand_pressed, .radius = badge / 2});
    text("nItems", left + badge / 2, bar_y, badge, 24, "", look::strong, look::white, Align::center);
    text("PriceItems1", left + badge + 12, bar_y, 220, 28, _Word("Checkout [button]"), look::strong,
         look::white);
    text("PriceItems2", right, bar_y, 120, 28, "", look::strong, look::white, Align::right);
}

static void create() {
    band_head("going_back_to_business", _Word("Shopping Cart"));
    // The table fills the space between the head and the bar; its place is given by its middle,
    // hence the half of the sum.
    table_shopping_cart = _Create_Table("shopping_cart", look::center, (page_top + bar_top) / 2, look::width,
                                        bar_top - page_top, table_shopping_cart_onRowRender);
    create_bar();
    constexpr double reading_ms = 2500;
    screen_timer(reading_ms, timercode_moving_descriptions_timer_listener);
}

static void form16_Portrait_scene_beforeLoad() {
    show_cart();
    // The kept cart shows at once and the business is asked afterwards. When show_cart() found
    // nothing, there is nothing to ask about.
    if (!lines.empty()) renew_cart(tell_changes);
}

static const Screen screen{{.number = 16,
                            .create = create,
                            .before_load = form16_Portrait_scene_beforeLoad,
                            .back = img_going_back_to_business_ended_touch}};

}  // namespace app::cart_screen
