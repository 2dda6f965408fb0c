/*
 * Draws an order or movement as a row of a list, and leads to the pages about an order. Those
 * pages get what they need through shared values, which are therefore set before _Goto().
 */
#include "screens/wallet/order_line.h"

#include <algorithm>
#include <cmath>

#include "app/display/layout.h"
#include "app/display/screens.h"
#include "app/display/visit.h"
#include "app/values/dictionary.h"
#include "app/values/globals.h"
#include "app/values/numbers.h"

namespace app {

void OrderLine::draw() const {
    using engine::Align;
    const engine::Font money{"", true, 22};
    constexpr double icon_size = 60, left = look::margin + icon_size + 12, right = look::width - look::margin,
                     date_width = 124;
    // With a method there are three lines at the right, so amount and date move from 28 and 52 up
    // to 20 and 44, above the method at 62.
    const double up = method.empty() ? 0 : 8;
    if (!icon.empty())
        picture("order_line_icon", look::margin + icon_size / 2, 40, icon_size, icon_size, icon + ".png");
    // A void amount loses its sign, and below its colour too.
    const std::string sum = _Currency_Format(is_void ? std::abs(amount) : amount);
    // A sum wider than the date column takes its room from the title. The title's height is capped
    // at 44 when there is a note, so the note's middle lies at 30 + 22 + 12 = 64 at the lowest.
    const double sum_width = std::max(date_width, engine::measure_text(sum, money).width + 2);
    const double width = right - sum_width - 8 - left, room = note.empty() ? 64 : 44,
                 title_height = std::min(engine::measure_text(title, look::strong, width).height, room);
    const double middle = note.empty() ? 40 : 30;
    text("order_line_title", left, middle, width, room, title, look::strong, look::ink);
    if (!note.empty())
        text("order_line_note", left, middle + title_height / 2 + 12, right - date_width - 8 - left, 18, note,
             look::caption, look::muted);
    text("order_line_amount", right, 28 - up, sum_width, 28, sum, money,
         is_void      ? look::muted
         : amount < 0 ? look::danger
                      : look::success,
         Align::right);
    text("order_line_date", right, 52 - up, date_width, 18, date, look::caption, look::ink, Align::right);
    text("order_line_method", right, 62, date_width, 18, _Word(method), look::caption, look::ink,
         Align::right);
}

void show_order(double id, std::optional<OrderLine> line, const std::string& back) {
    if (visit_is_over()) return;
    const bool is_from_list = _a == screens::active_orders || _a == screens::movements;
    // A given `back` goes first, then the list he is in, and home for any other screen.
    shown_order = {id, std::move(line), !back.empty() ? back : is_from_list ? _a : screens::home};
    _Goto(screens::order);
}

void follow_delivery(double order) {
    Recent_Orders_Type = 1;  // where its details lead back to
    _Forced_Rebuild_Order = order;
    _Forced_Rebuild_Restaurant_Order_Customer_Side = true;
    _Goto(screens::where_to);
}

}  // namespace app
