#include "screens/friends/person_card.h"

#include "app/platform/runtime.h"

namespace app {

Object person_card(const std::string& name, const std::string& number, double mark_width) {
    constexpr double padding = 16, right = look::inner_width - padding, number_width = 136,
                     middle = person_card_height / 2;
    const double name_x = padding + mark_width;
    const Object box =
        card("person", look::center, person_row_height / 2, look::inner_width, person_card_height);
    const Inside inside(box);
    text("person_name", name_x, middle, right - number_width - look::gap - name_x, person_card_height - 12,
         name, look::strong, look::ink);
    text("person_number", right, middle, number_width, 24, number, look::body, look::muted,
         engine::Align::right);
    return box;
}

}  // namespace app
