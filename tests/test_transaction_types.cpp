/*
 * Checks that a transaction type's exact name leads to its title and icon, with the English
 * dictionary loaded first because the titles are compared in English.
 */
#include "app/values/dictionary.h"
#include "screens/wallet/transaction_types.h"

#include <gtest/gtest.h>

using namespace app;

TEST(TransactionTypes, AreFoundByTheirWholeName) {
    load_dictionary("en");
    // "Earned from eCommerce Sale" contains another type's name and still has its own icon, so a
    // partial match would pick the wrong entry. A different case or an empty name finds nothing.
    const struct {
        const char *type, *title, *icon;
    } cases[] = {
        {"Ride", "Ride", "Other_Icons/transport_icon"},
        {"eCommerce Sale", "Store Purchase", "Other_Icons/eCommerce_icon"},
        {"eCommerce Pickup Pending", "Pickup Pending", "Other_Icons/eCommerce_icon"},
        {"Earned from eCommerce Sale", "Earned from a Sale", "Other_Icons/ecommerce_sale_icon"},
        {"ride", "", ""},
        {"", "", ""},
    };
    for (const auto& expected : cases) {
        const TransactionType type = transaction_type(expected.type);
        EXPECT_EQ(type.title, expected.title) << expected.type;
        EXPECT_EQ(type.icon, expected.icon) << expected.type;
    }
}
