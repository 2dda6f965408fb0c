/*
 * Turns the amounts of an earning into text, as a subtraction on one line or as the lines of a
 * receipt, with amounts formatted as currency and receipt captions looked up in the dictionary.
 */
#include "screens/wallet/earnings.h"

#include "app/values/dictionary.h"
#include "app/values/numbers.h"
#include "app/values/web_text.h"

namespace app {

std::string earning_in_short(double price, double own) {
    const double taken = _Money(price - own);
    if (taken == 0) return "";
    return _Currency_Format(price) + " - " + _Currency_Format(taken) + " = " + _Currency_Format(own);
}

static std::string line(const char* caption, double amount) {
    return captioned(_Word(caption), _Currency_Format(amount)) + line_end;
}

std::string receipt_of(const Earning& earning) {
    std::string text;
    for (const auto& [caption, amount] : earning.others)
        if (_Cents(amount) != 0) text += line(caption, amount);
    text += line(earning.own.first, earning.own.second);
    if (earning.in_cash == 0 && earning.in_wallet == 0) return text;  // it hasn't been paid yet
    text += line_end + "*****:" + line_end;
    if (earning.in_cash != 0) text += line("Cash", earning.in_cash);
    text += line("Wallet", earning.in_wallet);
    // With 20 in cash and -5 in the wallet this closing line shows 15. Without cash the wallet
    // line already is the sum.
    if (earning.in_cash != 0) text += line(earning.own.first, earning.in_cash + earning.in_wallet);
    return text;
}

}  // namespace app
