#pragma once

// How the platform lets people pay for what they ask for, as its settings say.
namespace app {

enum class PaidFor { store_order, ride, package, store_delivery };

// Whether the selected payment method is accepted for it, and for this amount. Otherwise the user is told why
// not.
bool can_be_paid(PaidFor, double amount);

}  // namespace app
