#pragma once
#include <functional>
#include <string>

#include "app/values/place.h"
#include "app/values/record.h"
#include "screens/store/cart.h"
#include "screens/wallet/payments.h"

// What a customer orders from a store: what it costs, and the way from the cart to the store's own phone.
namespace app {

enum class Handover { delivery, pickup };

// The business as the server knows it right now.
struct Seller {
    std::string id, name, owner, phone;
    Place place;
    bool is_open = false, delivers = false, has_pickup = false;
    bool offers(Handover way) const { return way == Handover::delivery ? delivers : has_pickup; }
    std::string plan, commission_type;  // see Commission in fares.h
    double commission = 0;
    std::string asked_at;  // by the server's clock
};
Seller seller_of(const Row& business);

struct OrderCharges {
    double items = 0, delivery = 0, tip = 0, usage = 0, card_fee = 0;
    double total = 0;                           // what the customer pays
    double for_business = 0, for_platform = 0;  // its two shares
    std::string plan;                           // that they follow
};
// With the selected payment method and the settings of the moment. `metres` is the way to the customer.
OrderCharges charges_of(const Seller&, double items, double metres, Handover, double tip_percent);

// All of an order is fixed when the customer confirms it.
struct StoreOrder {
    Seller seller;
    Place customer;
    Handover handover = Handover::delivery;
    double metres = 0;
    OrderCharges charges;
    CartReceipt receipt;
    std::string lines;  // of the cart, see lines_to_order()
};
// On the road of all payments (see pay()). One that reaches the server after more than a quarter of an hour,
// or when the store has closed, isn't placed any more. Once it stands, the store hears of it, and its lines
// leave the cart.
void place_order(const StoreOrder&, std::function<void(const PaymentEnd&)> on_end);
std::string order_from(const std::string& store);  // what it pays for, see payments.h
// Runs when lines have left the cart so, whatever shows by then.
void on_cart_ordered(void (*listener)());

}  // namespace app
