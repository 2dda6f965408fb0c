/*
 * Draws the cards for businesses, items and orders, and puts distances into words. StoreCard::draw
 * lays out a picture and three texts and answers the box, so a caller can add to it.
 * draw_order_card relies on that: it fills a StoreCard as a business, draws it, then sets a column
 * with the amount and payment at its right.
 */
#include "screens/store/store_card.h"

#include "app/display/displays.h"
#include "app/display/layout.h"
#include "app/platform/remote_pictures.h"
#include "app/values/dictionary.h"
#include "app/values/numbers.h"
#include "app/values/text.h"

namespace app {

// Two small lines hold most names. Of a longer one the beginning shows, in one line.
static double height_of_name(const std::string& name, double width) {
    constexpr double two_lines = 28, one_line = 24;
    static const engine::Font smallest{"", true, 11};
    // The measuring font is the smallest one, so a name gets the higher box only if it fits into
    // 28 at that size.
    return engine::measure_text(name, smallest, width).height > two_lines ? one_line : two_lines;
}

static void draw_business_icon(Object icon, const std::string& id) {
    show_remote_picture(icon, "business_icon__" + id + ".jpg", business_icon_key(id));
}

Object StoreCard::draw(TouchHandler on_tap) const {
    constexpr double height = 96, icon_size = 72, icon_radius = 12, text_x = 104;
    const auto draw_icon = [](const std::string& name, const std::string& image) {
        return picture(name, 52, height / 2, icon_size, icon_size, image, {}, icon_radius);
    };
    const bool is_item = of == Of::item;
    const std::string kind = is_item ? "item" : "business";
    const Object box = card(kind + "_card_" + id, look::center, row_height / 2, look::inner_width, height,
                            std::move(on_tap));
    const Inside inside(box);
    // This picture is drawn before the item's own and at the same place, so the item's picture
    // comes to lie over it.
    if (!business.empty()) draw_business_icon(draw_icon("business_of_" + id, "Portal/item.png"), business);
    // An item with a business starts with no generic picture, because that would cover the one of
    // the business just drawn.
    const char* generic = !is_item ? "Portal/store.png" : business.empty() ? "Portal/item.png" : "";
    const Object icon = draw_icon((is_item ? "store_icon_" : "business_") + id, generic);
    is_item ? show_remote_picture(icon, "Store_Item_icon__" + id + ".jpg", item_icon_key(id))
            : draw_business_icon(icon, id);
    // With a name and a note only, they move from 27 and 51 to 38 and 62, around the middle of a
    // card 96 high. The foot needs no shift, as it is empty then.
    const double down = foot.empty() && !note.empty() ? 11 : 0;  // two lines stand in the middle
    text(kind + "_name", text_x, down + 27, text_width, height_of_name(name, text_width), name, look::strong,
         look::ink);
    text(kind + "_note", text_x, down + 51, text_width, 20, note, look::caption, look::muted);
    text(kind + "_foot", text_x, 74, text_width, 20, foot, is_item ? look::strong : look::caption,
         is_item ? look::brand : look::muted);
    return box;
}

Object draw_order_card(const Row& order, TouchHandler on_tap) {
    constexpr double text_x = 104, right = look::inner_width - 16, amount_width = 100;
    const std::string place = order["ADR2"], paid = order.has("PAIDSTATUS") ? order["PAIDSTATUS"] : "";
    // The text width ends 8 before the amount column, so a long customer name can't run into the
    // figures.
    const Object box = StoreCard{.of = StoreCard::Of::business,
                                 .id = order["BUSINESS_ID"],
                                 .name = order["CUSTOMER_NAME"],
                                 .note = order["FECHO"] + " · " + order["BUSINESS_NAME"],
                                 .foot = place.empty() ? _Word("Pick-up Order") : place,
                                 .text_width = right - amount_width - 8 - text_x}
                           .draw(std::move(on_tap));
    const Inside inside(box);
    text("order_amount", right, 27, amount_width, 28, _Currency_Format(order["AMOUNT_TOTAL_PAID"]),
         look::strong, look::ink, engine::Align::right);
    text("order_method", right, 51, amount_width, 20, _Word(order["PAYMENT_METHOD"]), look::caption,
         look::muted, engine::Align::right);
    // Any other status, or a row without that field, leaves this place blank.
    if (paid == "CashF" || paid == "CashT")
        text("order_paid", right, 74, amount_width, 20, _Word(paid == "CashT" ? "Paid" : "Not paid"),
             look::caption, paid == "CashT" ? look::success : look::ink, engine::Align::right);
    return box;
}

// The unit depends on the metres as they come, before any digits are cut. 437 gives 43 tens, so
// "430 m"; 1140 gives 11 hundreds, so "1.1 km".
std::string distance_to_read(double metres) {
    return metres < 1000 ? _Str(_Int(metres / 10) * 10) + " " + _Word("m")
                         : _Str(_Int(metres / 100) / 10) + " " + _Word("km");
}

}  // namespace app
