/*
 * Finds the title and the icon of a transaction in one table, whose rows also say which lists know
 * the type. The caller's list becomes a single bit that is tested against the bits of the row. The
 * type text is both the key of the search and the word that the dictionary translates, so changing
 * it in a row changes what is found, not just what is shown. Nothing here keeps state, so lookups
 * can come in any order.
 */
#include "app/people/transaction_types.h"

#include <algorithm>
#include <iterator>

#include "app/values/dictionary.h"

namespace app {
namespace {

// The lists that have a kind, one bit each.
constexpr unsigned bit(TransactionList list) { return 1u << static_cast<unsigned>(list); }
// The order of the enum gives the bits: movements is 1, business_orders 2 and customer_orders 4,
// so `of_both` is 3 and, despite its name, leaves out the customers' list.
constexpr unsigned in_movements = bit(TransactionList::movements),
                   of_both = in_movements | bit(TransactionList::business_orders),
                   of_customers = bit(TransactionList::customer_orders);

struct Row {
    const char *type, *icon;
    unsigned lists;
};
// Only the last row carries the bit of the customers' list, so "Ride" finds nothing there. Each
// type stands here once; a second row with the same text would be reached only for lists that the
// first one lacks.
constexpr Row types[] = {
    {"Ride", "transport_icon", of_both},
    {"Wallet Recharge", "add_money_icon", of_both},
    {"eCommerce Sale", "eCommerce_icon", of_both},
    {"eCommerce Delivery", "eCommerce_icon", of_both},
    {"Ride Pending", "transport_icon", of_both},
    {"eCommerce Sale Pending", "eCommerce_icon", of_both},
    {"eCommerce Delivery Pending", "eCommerce_icon", of_both},
    {"Transfer to Bank", "admin_money_icon", in_movements},
    {"Wallet Transfer", "admin_money_icon", of_both},
    {"Wallet Withdraw", "admin_money_icon", of_both},
    {"eCommerce Refund", "refund_money_icon", of_both},
    {"Ride Refund", "refund_money_icon", of_both},
    {"Wallet Gift Card", "admin_money_icon", of_both},
    {"Payment for Business Plan", "admin_money_icon", in_movements},
    {"Wallet Admin Debit", "admin_money_icon", of_both},
    {"Wallet Admin Credit", "admin_money_icon", of_both},
    {"Commission for Ticket Sale", "admin_money_icon", in_movements},
    {"Ride in Progress", "transport_icon", of_both},
    {"eCommerce Sale in Progress", "eCommerce_icon", of_both},
    {"eCommerce Delivery in Progress", "eCommerce_icon", of_both},
    {"eCommerce Cancelled by Customer", "eCommerce_icon", of_both},
    {"eCommerce Cancelled by Business", "eCommerce_icon", of_both},
    {"Ride Cancelled by Customer", "transport_icon", of_both},
    {"Ride Cancelled by Driver", "transport_icon", of_both},
    {"Amount Owed to Platform from Cash Sale", "transport_icon", of_both},
    {"Paid for a Ride", "transport_icon", of_both},
    {"Payment for eCommerce Purchase", "eCommerce_icon", of_both},
    {"Amount Withdraw from Wallet to Bank Account", "withdraw_money_icon", of_both},
    {"Amount Transfered to Another Account", "money_transfer_icon", of_both},
    {"Amount Received from a Wallet Transfer", "money_transfer_icon", of_both},
    {"Gift Pin Card Added", "gift_card_icon", of_both},
    {"Payment for Ride Refunded", "refund_money_icon", of_both},
    {"Payment from eCommerce Refunded", "refund_money_icon", of_both},
    {"Earned from a Ride", "driving_vehicle_icon", of_both},
    {"Earned from a Delivery", "delivery_money_icon", of_both},
    {"Tip Earned from a Delivery", "get_tip_icon", of_both},
    {"Earned from eCommerce Sale", "ecommerce_sale_icon", of_both},
    {"eCommerce Purchase Cancelled", "ecommerce_sale_icon", of_both},
    {"eCommerce Delivery Cancelled", "delivery_money_icon", of_both},
    {"eCommerce Delivery Tip Cancelled", "get_tip_icon", of_both},
    {"eCommerce Sale Cancelled", "refund_money_icon", of_both},
    {"Amount Owed to Platform from Ride Cash Sale", "ecommerce_sale_icon", of_both},
    {"Amount Owed to Platform from eCommerce Cash Sale", "ecommerce_sale_icon", of_both},
    {"Amount Not Owed to Platform due to Cancellation", "ecommerce_sale_icon", of_both},
    {"Payment for Ticket Purchase", "ecommerce_sale_icon", in_movements},
    {"Wallet Debit - Purchase Ticket", "ecommerce_sale_icon", in_movements},
    {"Delivery in Progress", "eCommerce_icon", of_customers},
};

}  // namespace

// Text and list must both fit: "Transfer to Bank" has the bits 1, business_orders asks for 2, and
// 1 & 2 is 0, so the search runs to the end and both texts stay empty.
TransactionType transaction_type(const std::string& type, TransactionList list) {
    const auto row = std::find_if(std::begin(types), std::end(types), [&](const Row& row) {
        return type == row.type && (row.lists & bit(list)) != 0;
    });
    if (row == std::end(types)) return {};
    // What is a sale to the platform is a purchase to who reads it.
    const std::string title = type == "eCommerce Sale" ? "eCommerce Purchase" : type;
    // The icon comes from the row found by the original text; only the title was exchanged.
    // "eCommerce Sale Pending" is a type of its own and keeps its words.
    return {_Word(title), std::string("Other_Icons/") + row->icon};
}

}  // namespace app
