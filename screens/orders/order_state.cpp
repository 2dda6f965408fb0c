#include "screens/orders/order_state.h"

#include <algorithm>

namespace app {

const OrderState& order_state(const std::string& type) {
    static constexpr OrderState unknown;
    if (type == order_rejected.type) return order_rejected;
    const auto state = std::find_if(order_states.begin(), order_states.end(),
                                    [&](const OrderState* each) { return type == each->type; });
    return state == order_states.end() ? unknown : **state;
}

}  // namespace app
