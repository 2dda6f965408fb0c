#include "app/people/order_state.h"

#include <algorithm>

namespace app {

constexpr std::array<OrderState, 6> order_states{{
    {"eCommerce Sale Pending", "Received", "The store will answer soon.", 1, "Pending", "Sale Pending",
     "Sale Pending", "esta pendiente de ser aprobado"},
    {"eCommerce Sale in Progress", "In the making", "The store prepares your order.", 2, "Accept Order",
     "Sale in Progress", "Accept Order", "ha sido aceptada"},
    {"eCommerce Delivery Pending", "Ready", "It waits for its driver.", 3, "Delivery Pending",
     "Delivery Pending", "Delivery Pending", "esta en espera de ser enviado"},
    {"eCommerce Delivery in Progress", "On its way", "It will be with you soon.", 4, "Delivery In Progress",
     "Delivery in Progress", "Delivery in Progress", "esta siendo enviado"},
    {"eCommerce Sale", "Delivered", "Enjoy it!", steps_to_door, "Completed", "eCommerce Sale",
     "Sale Completed", "ha llegado a su destino"},
    {"eCommerce Pickup Pending", "Ready for pickup", "The store waits for you.", 3, "Pickup Pending",
     "Pickup Pending", "Pickup Pending", "esta en espera de ser recogido"},
}};
constexpr OrderState rejected_order{"eCommerce Cancelled by Business",
                                    "Rejected",
                                    "The store can't take this order.",
                                    0,
                                    "",
                                    "",
                                    "Order Rejected",
                                    "ha sido rechazado"};
constexpr OrderState unknown{"", "", "", 0, "", "", "", ""};

const OrderState& order_state(const std::string& type) {
    if (type == rejected_order.type) return rejected_order;
    const auto state = std::find_if(order_states.begin(), order_states.end(),
                                    [&](const OrderState& each) { return type == each.type; });
    return state == order_states.end() ? unknown : *state;
}

}  // namespace app
