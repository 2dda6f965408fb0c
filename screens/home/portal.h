#pragma once
#include <functional>
#include <string>

#include "app/platform/server_list.h"

// What the home screen's store portal shows: types and categories of businesses, the businesses near the
// current address, and the items of one of them.
namespace app::portal {

// The address for which the portal searches: the chosen one, else the current position.
struct Address {
    std::string text;
    double lat = 0, lon = 0;
};
Address current_address();
bool knows_address();  // false: the middle of the area stands in for it

// Each loads one level of the portal into its list.
void load_top(ServerList&);                                                               // with `types`
void load_businesses(ServerList&, const std::string& type, const std::string& category);  // with `categories`
// With `business`; `known` is called as soon as the list's head can show it, with false when customers can't
// find it any more: then it stays as it was.
void load_business(ServerList&, const std::string& id, std::function<void(bool)> known,
                   std::function<void()> add_rows);
extern Record types, categories;
extern Row business;

// An item's texts in the device's language.
std::string item_title(const Row& item);
std::string item_description(const Row& item);

// Hands a business to the screens that show or sell its items.
void choose_business(const Row&);
// Hands an item of the business to the item screen.
void choose_item(const Row&);

}  // namespace app::portal
