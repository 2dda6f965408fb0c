#pragma once
#include <string>
#include <utility>
#include <vector>

// How what somebody has earned came about: by a ride, a delivery, a sale of his store, or a trip that was
// cancelled too late.
namespace app {

// In one line of a list: "$20.5 - $5.25 = $15.25". "" where nothing was taken from it.
std::string earning_in_short(double price, double own);

// On its receipt: the shares, and then where his own is. Captions are those of a receipt, in English.
struct Earning {
    std::vector<std::pair<const char*, double>> others;  // what was paid, and who gets of it; 0 doesn't show
    std::pair<const char*, double> own;
    double in_cash = 0;    // what he has got in hand
    double in_wallet = 0;  // below 0: what he owes the platform of that cash
};
std::string receipt_of(const Earning&);

}  // namespace app
