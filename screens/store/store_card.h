#pragma once
#include <string>

#include "app/display/objects.h"
#include "app/values/record.h"

// A business or one of its items, wherever a list shows it: the picture, the name and two lines.
namespace app {

struct StoreCard {
    enum class Of { business, item } of = Of::item;
    std::string id;
    std::string name, note, foot;
    double text_width = 262;  // leaves room for what the screen puts beside it
    std::string business;     // its picture stands in for that of an item without one

    // In a row of this height. What else belongs to the card goes into the answered object.
    static constexpr double row_height = 108, above = 6;  // of which `above` is free above it
    Object draw(TouchHandler on_tap) const;
};

// The same for an order, as the store's owner finds it in a list: a row of `Store_Orders` with CUSTOMER_NAME.
// With PAIDSTATUS it says whether he has the cash.
Object draw_order_card(const Row& order, TouchHandler on_tap);

// "430 m", "1.1 km"
std::string distance_to_read(double metres);

}  // namespace app
