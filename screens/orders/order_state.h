#pragma once
#include <array>
#include <string>
#include "app/display/screens.h"

// How far an order from a store has come, in the words of all who read it.
namespace app {

struct OrderState {
    const char* type = "";  // as the server keeps it
    int step = 0;           // of the way to the customer; 0 when it has ended before
    // What its customer reads, and what a message tells him, in the language of all such messages.
    const char *name = "", *news = "", *message = "";
    // What its business reads where such orders are counted, and where they are listed.
    const char *counter = "", *heading = "";
    // That moves an order here. It names the state, or says what to do where this comes next.
    const char *button = "", *caption = "", *next_step = "";
};
inline constexpr int steps_to_door = 5;

inline constexpr OrderState order_pending{.type = "eCommerce Sale Pending",
                                          .step = 1,
                                          .name = "Received",
                                          .news = "The store will answer soon.",
                                          .message = "esta pendiente de ser aprobado",
                                          .counter = "Pending [counter]",
                                          .heading = "Sale Pending",
                                          .button = "sale_pending",
                                          .caption = "Sale Pending"};
inline constexpr OrderState order_in_progress{.type = "eCommerce Sale in Progress",
                                              .step = 2,
                                              .name = "In the making",
                                              .news = "The store prepares your order.",
                                              .message = "ha sido aceptada",
                                              .counter = "Accept Order [counter]",
                                              .heading = "Sale in Progress",
                                              .button = "sale_in_progress",
                                              .caption = "Accept Order [counter]",
                                              .next_step = "Accept Order"};
inline constexpr OrderState order_delivery_pending{.type = "eCommerce Delivery Pending",
                                                   .step = 3,
                                                   .name = "Ready",
                                                   .news = "It waits for its driver.",
                                                   .message = "esta en espera de ser enviado",
                                                   .counter = "Delivery Pending",
                                                   .heading = "Delivery Pending",
                                                   .button = "delivery_pending",
                                                   .caption = "Delivery Pending",
                                                   .next_step = "Delivery Pending [next step]"};
inline constexpr OrderState order_delivery_in_progress{.type = "eCommerce Delivery in Progress",
                                                       .step = 4,
                                                       .name = "On its way",
                                                       .news = "It will be with you soon.",
                                                       .message = "esta siendo enviado",
                                                       .counter = "Delivery In Progress",
                                                       .heading = "Delivery in Progress",
                                                       .button = "delivery_in_progress",
                                                       .caption = "Delivery in Progress"};
inline constexpr OrderState order_completed{.type = "eCommerce Sale",
                                            .step = steps_to_door,
                                            .name = "Delivered",
                                            .news = "Enjoy it!",
                                            .message = "ha llegado a su destino",
                                            .counter = "Completed",
                                            .heading = "eCommerce Sale",
                                            .button = "sale_completed",
                                            .caption = "Sale Completed",
                                            .next_step = "Sale Completed [next step]"};
// What its customer reads of one that he has fetched himself.
inline constexpr OrderState order_picked_up{
    .type = order_completed.type, .step = steps_to_door, .name = "Picked up", .news = order_completed.news};
inline constexpr OrderState order_pickup_pending{.type = "eCommerce Pickup Pending",
                                                 .step = 3,
                                                 .name = "Ready for pickup",
                                                 .news = "The store waits for you.",
                                                 .message = "esta en espera de ser recogido",
                                                 .counter = "Pickup Pending",
                                                 .heading = "Pickup Pending",
                                                 .button = "pickup_pending",
                                                 .caption = "Pickup Pending",
                                                 .next_step = "Pickup Pending [next step]"};
inline constexpr OrderState order_rejected{.type = "eCommerce Cancelled by Business",
                                           .step = 0,
                                           .name = "Rejected",
                                           .news = "The store can't take this order.",
                                           .message = "ha sido rechazado",
                                           .button = "reject_order",
                                           .caption = "Order Rejected"};

// Those that a business moves its orders through, in the order of their numbers from 1.
inline constexpr std::array<const OrderState*, 6> order_states{
    &order_pending,   &order_in_progress,   &order_delivery_pending, &order_delivery_in_progress,
    &order_completed, &order_pickup_pending};

// By the ORDER_TYPE of a store order, compared as a whole. All is empty for any other text.
const OrderState& order_state(const std::string& type);
// How far it has come, as a line of steps: `y` is its middle on a card from margin to margin. An order that
// its customer picks up has no driver between "ready" and the end.
void draw_steps(const OrderState&, bool is_pickup, double y);

inline const OrderState* orders_shown = &order_pending;  // the state whose orders screens::store_orders shows

}  // namespace app
