#include "app/people/order_state.h"

#include <algorithm>
#include <iterator>

namespace app {

constexpr OrderState states[] = {
    {"eCommerce Sale Pending", "Received", "The store will answer soon.", 1},
    {"eCommerce Sale in Progress", "In the making", "The store prepares your order.", 2},
    {"eCommerce Delivery Pending", "Ready", "It waits for its driver.", 3},
    {"eCommerce Delivery in Progress", "On its way", "It will be with you soon.", 4},
    {"eCommerce Sale", "Delivered", "Enjoy it!", steps_to_door},
    {"eCommerce Pickup Pending", "Ready for pickup", "The store waits for you.", 3},
    {"eCommerce Cancelled by Business", "Rejected", "The store can't take this order.", 0},
};
constexpr OrderState unknown{"", "", "", 0};

const OrderState& order_state(const std::string& type) {
    const auto state =
        std::find_if(std::begin(states), std::end(states), [&](const auto& s) { return type == s.type; });
    return state == std::end(states) ? unknown : *state;
}

}  // namespace app
