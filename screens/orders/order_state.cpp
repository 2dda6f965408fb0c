/*
 * Finds the state that belongs to an order's type and draws it as a row of bars.
 */
#include "screens/orders/order_state.h"

#include <algorithm>

#include "app/display/layout.h"

namespace app {

// Returns references to shared objects, which callers may compare by address. The rejected state
// is tested apart from the list, and `unknown` is static so that its reference stays valid.
const OrderState& order_state(const std::string& type) {
    static constexpr OrderState unknown;
    if (type == order_rejected.type) return order_rejected;
    const auto state = std::find_if(order_states.begin(), order_states.end(),
                                    [&](const OrderState* each) { return type == each->type; });
    return state == order_states.end() ? unknown : **state;
}

void draw_steps(const OrderState& state, bool is_pickup, double y) {
    // A pick-up has one bar less, as `true` subtracts 1. A state with step 2 fills bars 0 and 1;
    // step 0 paints them all as rejected.
    const int steps = steps_to_door - is_pickup;
    constexpr double left = 20, between = 6, width = look::inner_width - 2 * left;
    const double each = (width - (steps - 1) * between) / steps;
    const bool is_rejected = state.step == 0;
    for (int step = 0; step < steps; ++step)
        engine::make_shape(place_for(left + step * (each + between) + each / 2, y, each, 6),
                           {.fill = is_rejected         ? look::danger
                                    : step < state.step ? look::brand
                                                        : look::hairline,
                            .radius = 3});
}

}  // namespace app
