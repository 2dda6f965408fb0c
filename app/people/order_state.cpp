/*
 * Finds the state of a store order by its exact type text in a fixed table, with two constants
 * beside it for a rejected order and for a text that matches nothing, so every reference handed
 * out stays valid for the whole run.
 */
#include "app/people/order_state.h"

#include <algorithm>

namespace app {

// The position gives a state its number, while `step` gives its progress: the sixth row has step
// 3.
constexpr std::array<OrderState, 6> order_states{{
    {"eCommerce Sale Pending", "Received", "The store will answer soon.", 1, "Pending"},
    {"eCommerce Sale in Progress", "In the making", "The store prepares your order.", 2, "Accept Order"},
    {"eCommerce Delivery Pending", "Ready", "It waits for its driver.", 3, "Delivery Pending"},
    {"eCommerce Delivery in Progress", "On its way", "It will be with you soon.", 4, "Delivery In Progress"},
    {"eCommerce Sale", "Delivered", "Enjoy it!", steps_to_door, "Completed"},
    {"eCommerce Pickup Pending", "Ready for pickup", "The store waits for you.", 3, "Pickup Pending"},
}};
constexpr OrderState rejected{"eCommerce Cancelled by Business", "Rejected",
                              "The store can't take this order.", 0, ""},
    unknown{"", "", "", 0, ""};

const OrderState& order_state(const std::string& type) {
    if (type == rejected.type) return rejected;
    const auto state = std::find_if(order_states.begin(), order_states.end(),
                                    [&](const OrderState& each) { return type == each.type; });
    return state == order_states.end() ? unknown : *state;
}

}  // namespace app
