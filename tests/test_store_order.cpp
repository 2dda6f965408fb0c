// What an order costs, and how that is shared.
#include <gtest/gtest.h>

#include "app/platform/settings.h"
#include "app/values/globals.h"
#include "app/values/numbers.h"
#include "app/values/text.h"
#include "screens/store/store_order.h"

using namespace app;

namespace {

// Sets the global variables that the charges depend on, so a test creates one before its first
// call of charges_of(). The destructor puts the means of payment back to cash.
struct Settings {
    Settings() {
        _Basic_Charge_for_Delivery = 20;
        _Additional_Charge_for_Delivery_per_Km = 6;
        _Platform_Usage_Charge_User = 5;
        _Payments_Round_Values_Level = 2;
        _Rate_Commision = 0.1;
        _Overwrite_All_Rates = false;
        _Admin_Commission_Wallet_Recharge_Percentage = 0.03;
        _Admin_Commission_Wallet_Recharge_Value = 4;
        Selected_Credit_Card = "Cash|";
    }
    ~Settings() { Selected_Credit_Card = "Cash|"; }
};

std::string amounts(const OrderCharges& charges) {
    std::string text;
    for (double amount : {charges.delivery, charges.tip, charges.card_fee, charges.total,
                          charges.for_business, charges.for_platform})
        text += _Str(amount) + " ";
    return text + charges.plan;
}

}  // namespace

TEST(OrderCharges, AreCutNeverRoundedUp) {
    const Settings settings;
    const Seller seller{.plan = "Store 12%", .commission_type = "% per Transaction", .commission = 0.12};
    // Goods 200, delivery 51, tip 20 and usage 5 make 276; the card adds 3% and 4, so 12.28. The
    // platform gets 5, that fee and 12% of the 251 for goods and delivery, together 47.4.
    Selected_Credit_Card = "Visa|4242";
    EXPECT_EQ(amounts(charges_of(seller, 200, 5250, Handover::delivery, 10)),
              "51 20 12.28 288.28 240.88 47.4 Store 12%");
    // The business share of 114.806 is cut to 114.8, and the platform gets the rest of 134.62.
    Selected_Credit_Card = "Wallet|";
    EXPECT_EQ(amounts(charges_of(seller, 123.45, 5250, Handover::pickup, 5)),
              "0 6.17 0 134.62 114.8 19.82 Store 12%");
    // The fee of 8.0386 is cut to 8.03; rounded up, the total would be 142.66.
    Selected_Credit_Card = "Visa|4242";
    EXPECT_EQ(charges_of(seller, 123.45, 5250, Handover::pickup, 5).total, 142.65)
        << "as the card is charged";
    _Payments_Round_Values_Level = 0;
    EXPECT_EQ(charges_of(seller, 123.45, 0, Handover::pickup, 5).tip, 6);
}

TEST(OrderCharges, FollowThePlanOfTheBusiness) {
    const Settings settings;
    const auto shares = [](const Seller& seller) {
        // Skips delivery, tip, card fee and total, here the 10 characters of "0 0 0 105 ", which
        // leaves both shares and the plan.
        return amounts(charges_of(seller, 100, 0, Handover::pickup, 0)).substr(10);
    };
    EXPECT_EQ(shares({.plan = "Fixed", .commission_type = "Fixed per Transaction", .commission = 9}),
              "91 14 Fixed");
    EXPECT_EQ(shares({.plan = "Month", .commission_type = "Fixed per Month", .commission = 390}),
              "100 5 Month");
    // Without a plan the general rate of 10% applies; the flag below extends it to a seller who
    // has one.
    EXPECT_EQ(shares({}), "90 15 overwrite all rates");
    _Overwrite_All_Rates = true;
    EXPECT_EQ(shares({.plan = "Fixed", .commission_type = "Fixed per Transaction", .commission = 9}),
              "90 15 overwrite all rates");
}
