#pragma once
#include <functional>
#include <string>
#include <vector>

#include "app/values/array.h"
#include "screens/store/store_item.h"

// The shopping cart lies on the device, so that it outlives the app. It holds what one business sells. It is
// one file: an app that ends midway leaves the old cart or the new one.
namespace app {

// The business that sells the items in the cart; empty while there are none.
struct CartBusiness {
    std::string id, name;
};
CartBusiness cart_business();

// Its lines, in the order in which they were first added.
std::vector<StoreItem> cart_items();
double items_in_cart();  // how many of all lines together

// Adds an item as a new line, or keeps the changes to the line that it is in. An item of another business
// takes the place of all that was there: ask the user first.
// False, here and below: the phone is full, and the cart stays as it was.
bool Save_Item_to_Cart(const StoreItem&);
bool remove_from_cart(const List& lines);
void Delete_Shopping_Cart();

// An order names what it takes of the cart. Once it stands that is taken out, and what the customer has put
// in or changed since then stays.
std::string lines_to_order(const std::vector<StoreItem>&);
bool take_out_ordered(const std::string& order);

// Asks the business what it sells now, so that nobody pays what isn't true any more. Lines take over new
// prices; what can't be had as it was chosen leaves the cart. `on_known` hears in words what has changed, ""
// for nothing. Without an answer all stays and `on_failed` runs; once the user has moved on, neither does.
void renew_cart(
    std::function<void(const std::string& changes)> on_known, std::function<void()> on_failed = [] {});

// The chosen options in short, a text for each group that has some: "Extras: ( Cheese#=2 , Bacon ) ".
List summary_of(const StoreItem&);

// What the items cost, and the two wordings of the receipt: for the customer, and as the business wrote its
// texts. Lines end with the byte 13; see receipt.h.
struct CartReceipt {
    double items = 0, cost = 0;
    std::string text, base;
};
CartReceipt receipt_of(const std::vector<StoreItem>&);
// "$ 19.9": receipts are kept on the server and read again by code.
std::string amount_in_receipt(double amount);

}  // namespace app
