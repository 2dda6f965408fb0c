#pragma once
#include <array>
#include <string>

// How far an order from a store has come. Its customer and its business read the same words.
namespace app {

struct OrderState {
    const char* type;  // as the server keeps it
    const char* name;
    const char* news;     // what it means to the customer
    int step;             // of the way to him; 0 when it has ended before
    const char* counter;  // what its business calls it where such orders are counted
};
inline constexpr int steps_to_door = 5;

// Those that a business moves its orders through, in the order of their numbers from 1.
extern const std::array<OrderState, 6> order_states;

// By the ORDER_TYPE of a store order, compared as a whole. All is empty for any other text.
const OrderState& order_state(const std::string& type);

inline std::string orders_shown = "eCommerce Sale Pending";  // the state whose orders "42p" shows

}  // namespace app
