#include "screens/wallet/transaction_types.h"

#include <algorithm>
#include <iterator>

#include "app/values/dictionary.h"

namespace app {
namespace {

struct Row {
    const char *type, *icon;
    const char* title = type;
};
constexpr Row types[] = {
    {"Ride", "transport_icon", "Ride [movement]"},
    {"Wallet Recharge", "add_money_icon"},
    {"eCommerce Sale", "eCommerce_icon", "eCommerce Purchase"},
    {"eCommerce Delivery", "eCommerce_icon"},
    {"Ride Pending", "transport_icon"},
    {"eCommerce Sale Pending", "eCommerce_icon"},
    {"eCommerce Delivery Pending", "eCommerce_icon"},
    {"eCommerce Pickup Pending", "eCommerce_icon", "Pickup Pending"},
    {"Transfer to Bank", "admin_money_icon"},
    {"Wallet Transfer", "admin_money_icon"},
    {"Wallet Withdraw", "admin_money_icon"},
    {"eCommerce Refund", "refund_money_icon"},
    {"Ride Refund", "refund_money_icon"},
    {"Wallet Gift Card", "admin_money_icon"},
    {"Payment for Business Plan", "admin_money_icon"},
    {"Wallet Admin Debit", "admin_money_icon"},
    {"Wallet Admin Credit", "admin_money_icon"},
    {"Commission for Ticket Sale", "admin_money_icon"},
    {"Ride in Progress", "transport_icon"},
    {"eCommerce Sale in Progress", "eCommerce_icon"},
    {"eCommerce Delivery in Progress", "eCommerce_icon"},
    {"eCommerce Cancelled by Customer", "eCommerce_icon"},
    {"eCommerce Cancelled by Business", "eCommerce_icon"},
    {"Ride Cancelled by Customer", "transport_icon"},
    {"Ride Cancelled by Driver", "transport_icon"},
    {"Amount Owed to Platform from Cash Sale", "transport_icon"},
    {"Paid for a Ride", "transport_icon"},
    {"Payment for eCommerce Purchase", "eCommerce_icon"},
    {"Amount Withdraw from Wallet to Bank Account", "withdraw_money_icon"},
    {"Amount Transfered to Another Account", "money_transfer_icon"},
    {"Amount Received from a Wallet Transfer", "money_transfer_icon"},
    {"Gift Pin Card Added", "gift_card_icon"},
    {"Payment for Ride Refunded", "refund_money_icon"},
    {"Payment from eCommerce Refunded", "refund_money_icon"},
    {"Earned from a Ride", "driving_vehicle_icon"},
    {"Earned from a Cancelled Ride", "driving_vehicle_icon"},
    {"Earned from a Delivery", "delivery_money_icon"},
    {"Tip Earned from a Delivery", "get_tip_icon"},
    {"Earned from eCommerce Sale", "ecommerce_sale_icon"},
    {"eCommerce Purchase Cancelled", "ecommerce_sale_icon"},
    {"eCommerce Delivery Cancelled", "delivery_money_icon"},
    {"eCommerce Delivery Tip Cancelled", "get_tip_icon"},
    {"eCommerce Sale Cancelled", "refund_money_icon"},
    {"Amount Owed to Platform from Ride Cash Sale", "ecommerce_sale_icon"},
    {"Amount Owed to Platform from eCommerce Cash Sale", "ecommerce_sale_icon"},
    {"Amount Not Owed to Platform due to Cancellation", "ecommerce_sale_icon"},
    {"Payment for Ticket Purchase", "ecommerce_sale_icon"},
    {"Wallet Debit - Purchase Ticket", "ecommerce_sale_icon"},
};

}  // namespace

TransactionType transaction_type(const std::string& type, bool earns) {
    const auto row =
        std::find_if(std::begin(types), std::end(types), [&](const Row& row) { return type == row.type; });
    if (row == std::end(types)) return {};
    const bool is_own_sale = earns && type == "eCommerce Sale";
    return {_Word(is_own_sale ? row->type : row->title), std::string("Other_Icons/") + row->icon};
}

}  // namespace app
