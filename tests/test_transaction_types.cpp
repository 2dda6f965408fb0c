#include "app/people/transaction_types.h"

#include <gtest/gtest.h>

using namespace app;

TEST(TransactionTypes, AreThoseOfTheirList) {
    using enum TransactionList;
    const struct {
        const char* type;
        TransactionList list;
        const char *title, *icon;
    } cases[] = {
        {"Ride", movements, "Ride", "Other_Icons/transport_icon"},
        {"eCommerce Sale", business_orders, "eCommerce Purchase", "Other_Icons/eCommerce_icon"},
        {"Earned from eCommerce Sale", movements, "Earned from eCommerce Sale",
         "Other_Icons/ecommerce_sale_icon"},
        {"Transfer to Bank", movements, "Transfer to Bank", "Other_Icons/admin_money_icon"},
        {"Transfer to Bank", business_orders, "", ""},
        {"Delivery in Progress", customer_orders, "Delivery in Progress", "Other_Icons/eCommerce_icon"},
        {"Delivery in Progress", movements, "", ""},
        {"ride", movements, "", ""},
        {"", movements, "", ""},
    };
    for (const auto& expected : cases) {
        const TransactionType type = transaction_type(expected.type, expected.list);
        EXPECT_EQ(type.title, expected.title) << expected.type;
        EXPECT_EQ(type.icon, expected.icon) << expected.type;
    }
}
