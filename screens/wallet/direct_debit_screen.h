#pragma once
#include <functional>
#include <string>

#include "app/platform/query.h"

// Direct debit: cards that the bank's own pages take, for the customers whose record says so. The record is
// an answer of the wallet's statement `gateway_customer`; its credentials are kept nowhere.
namespace app {

bool pays_by_direct_debit(const std::string& payment_method);

// Opens the bank's pages, or tells that it can't and calls `on_refused`.
void add_debit_card(const Row& customer, std::function<void()> on_refused);
// The user may have paid although he has left those pages, or his app has ended there: the card is then
// added, and `on_added` is called.
void finish_debit_card(std::function<void()> on_added);
// Ends the bank's mandate for a card. It may be asked for again and again.
void cancel_direct_debit(const Row& customer, const std::string& debit_token,
                         std::function<void(bool is_cancelled)> on_end);

}  // namespace app
