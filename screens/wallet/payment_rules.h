#pragma once
#include <string>

// How the platform lets people pay for what they ask for, as its settings say.
namespace app {

// What the platform takes for an amount that a card pays. Not cut yet.
double card_fee_for(double amount);
// Never rounded up: cut to what the settings of the area charge in, cents or whole units.
double cut_to_price(double amount);

enum class PaidFor { store_order, ride, package, store_delivery };

// Whether the selected payment method is accepted for it, and for this amount. Otherwise the user is told why
// not.
bool can_be_paid(PaidFor, double amount);

// The wallet is kept in the money of its user's own zone, and pays no prices of an area with another one. As
// far as the phone knows: what it doesn't, the server refuses.
bool is_money_of_wallet(const std::string& area);

// Whether the selected card is one that pays nothing here, and what its user reads then.
bool is_demo_card_chosen();
std::string words_of_demo_card();

}  // namespace app
