#pragma once
#include <optional>
#include <string>
#include "app/display/screens.h"
#include "app/values/of_user.h"

// The way to the details of an order, a ride or a movement of money: one number opens any of them.
namespace app {

// As a list tells it.
struct OrderLine {
    std::string title, icon;  // as transaction_type() gives them
    double amount = 0;        // below 0: it was paid by the user
    std::string date;
    std::string method = {};  // of the payment
    std::string note = {};    // how the amount came about
    bool is_void = false;     // nobody pays or gets it: the price alone shows

    static constexpr double height = 80, above = 10;  // of which `above` is free above its icon
    void draw() const;  // from margin to margin at the top of the active display
};

// Goes to screens::order. If only the number is known, leave out the line: the server gives it. "Close
// Details" leads back to the list that the user comes from, otherwise home, unless `back` names another
// screen.
void show_order(double id, std::optional<OrderLine> line = {}, const std::string& back = "");

struct ShownOrder {
    double id = 0;
    std::optional<OrderLine> line;
    std::string back = screens::home;
};
inline ShownOrder shown_order;
inline const OfUser shown_order_of_user{shown_order};

// The customer of a store sees on the map who brings his order; its details while nobody does.
void follow_delivery(double order);

}  // namespace app
