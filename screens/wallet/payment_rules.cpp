/*
 * Decides from the current settings whether a payment method may pay a given amount, and works out
 * card fees and price rounding. can_be_paid() picks the rules for what is bought, then checks the
 * method, the wallet's currency, the demo card and finally the limits; the first check that fails
 * shows its message and ends it. Nothing is stored here: the settings and the chosen method are
 * globals, read anew at each call, so the settings of the right area must be in use beforehand.
 */
#include "screens/wallet/payment_rules.h"

#include <string>

#include "app/display/dialogs.h"
#include "app/platform/settings.h"
#include "app/values/dictionary.h"
#include "app/values/globals.h"
#include "app/values/numbers.h"
#include "app/values/text.h"
#include "screens/wallet/cards.h"
#include "screens/wallet/wallet.h"

namespace app {
namespace {

// Both bounds are themselves allowed.
struct Limits {
    double least = 0, most = 0;
};
// rules_of() fills this by position, so the order of the fields matters: a swap of two limits
// would still compile.
struct PaymentRules {
    std::string methods;  // "Cash-Card-Wallet"
    Limits cash, wallet, card;
};

PaymentRules rules_of(PaidFor what) {
    switch (what) {
        case PaidFor::store_order:
            return {_Payment_Options_Business,
                    {_Min_Cash_Charge, _Max_Cash_Charge},
                    {_Min_Wallet_Charge, _Max_Wallet_Charge},
                    {_Min_CreditCard_Charge, _Max_CreditCard_Charge}};
        case PaidFor::ride:
            return {_Payment_Options_Ride,
                    {_Min_Cash_Charge2, _Max_Cash_Charge2},
                    {_Min_Wallet_Charge2, _Max_Wallet_Charge2},
                    {_Min_CreditCard_Charge2, _Max_CreditCard_Charge2}};
        case PaidFor::package:
            return {_Payment_Options_Delivery,
                    {_Min_Cash_Charge3, _Max_Cash_Charge3},
                    {_Min_Wallet_Charge3, _Max_Wallet_Charge3},
                    {_Min_CreditCard_Charge3, _Max_CreditCard_Charge3}};
        // Leaves the switch for the return below it, which thus also gives a result for a value
        // that no case names.
        case PaidFor::store_delivery:
            break;
    }
    return {_Payment_Options_Delivery4,
            {_Min_Cash_Charge4, _Max_Cash_Charge4},
            {_Min_Wallet_Charge4, _Max_Wallet_Charge4},
            {_Min_CreditCard_Charge4, _Max_CreditCard_Charge4}};
}

// With limits of 5 and 100, both 5.00 and 100.00 pass. 100.01 is refused with a message that names
// 100, and 4.99 with one that names 5.
bool keeps_limits(double amount, const Limits& limits, const char* too_much, const char* too_little) {
    const bool is_too_much = _Cents(amount) > _Cents(limits.most);
    if (!is_too_much && _Cents(amount) >= _Cents(limits.least)) return true;
    _Msgbox(_Word("Order Payment Limit"),
            _Word(is_too_much ? too_much : too_little,
                  {{"amount", _Currency_Format(is_too_much ? limits.most : limits.least)}}));
    return false;
}

}  // namespace

// A share of the amount plus a fixed part: 100 at 0.03 plus 0.50 gives 3.50. The fixed part is due
// however small the amount is.
double card_fee_for(double amount) {
    return amount * _Admin_Commission_Wallet_Recharge_Percentage + _Admin_Commission_Wallet_Recharge_Value;
}

// At level 2 a price of 12.75 stays as it is; at other levels it becomes 12.
double cut_to_price(double amount) {
    const double cents = _Money(amount);
    return _Payments_Round_Values_Level == 2 ? cents : _Int(cents);
}

// In the own zone it is, also when the staff has renamed it since the balance was told.
bool is_money_of_wallet(const std::string& area) {
    // Only two currencies that are both known and differ make it false. A missing one counts as a
    // match.
    const std::string there = setting_of(area, "BASE_CURRENCY_INITIALS");
    return area == _Current_UserPay_Geofence || there.empty() || _Wallet_Currency.empty() ||
           there == _Wallet_Currency;
}

bool is_demo_card_chosen() { return !_Payments_Demo && _Credit_Card_Token == demo_card; }

std::string words_of_demo_card() {
    return _Word("This card is only for demo payments. To pay with it here, remove it and add it again.");
}

// "Cash-Card-Wallet" becomes "Cash, Credit Card, Wallet", each name in the user's language.
static std::string to_read(const std::string& methods) {
    std::string names;
    for (const std::string& method : _String_to_Table(methods, "-"))
        names += (names.empty() ? "" : ", ") + _Word(method == "Card" ? "Credit Card" : method);
    return names;
}

bool can_be_paid(PaidFor what, double amount) {
    const PaymentRules rules = rules_of(what);
    // The settings say "Card" where payment_kind() says "Credit Card"; without this change no card
    // would be found among the methods.
    const std::string kind = payment_kind(), method = kind == "Credit Card" ? "Card" : kind;
    const auto refuse = [](const std::string& why) {
        _Msgbox(_Word("Payment Method not accepted"), why);
        return false;
    };
    if (rules.methods.find(method) == rules.methods.npos)
        return refuse(
            _Word("This transaction type only accepts {methods}", {{"methods", to_read(rules.methods)}}));
    if (kind == "Wallet" && !is_money_of_wallet(area_of_settings()))
        return refuse(_Word("This wallet is kept in another currency."));
    if (is_demo_card_chosen()) return refuse(words_of_demo_card());
    if (kind == "Cash")
        return keeps_limits(amount, rules.cash, "The amount paid using cash cannot be greater than {amount}",
                            "The amount paid using cash cannot be smaller than {amount}");
    if (kind == "Wallet")
        return keeps_limits(amount, rules.wallet,
                            "The amount paid using your wallet cannot be greater than {amount}",
                            "The amount paid using your wallet cannot be smaller than {amount}");
    // What is neither cash nor wallet is measured by the limits for cards.
    return keeps_limits(amount, rules.card,
                        "The amount paid using your credit card cannot be greater than {amount}",
                        "The amount paid using your credit card cannot be smaller than {amount}");
}

}  // namespace app
