#pragma once
#include <functional>
#include <string>

#include "app/platform/query.h"

// What the home screen's store portal shows: types and categories of businesses, the businesses near the
// current address, and the items of one of them.
namespace app::portal {

extern Response Resp_Portal_Types, Resp_Portal_Categories, Resp_Portal_Businesses, Resp_Portal_Items;

// The address for which the portal searches: the chosen one, else the current position.
struct Address {
    std::string text;
    double lat = 0, lon = 0;
};
Address current_address();

// Each loads one level and tells when the answer, or the failure, is there; of several, only the latest does.
void load_top(std::function<void()> done);
void load_businesses(const std::string& type, const std::string& category, std::function<void()> done);
void load_business(const std::string& business, std::function<void()> done);

// An item's texts in the device's language.
std::string item_title(double row);
std::string item_description(double row);

// Hands a business, one row of a business list, to the screens that show or sell its items.
void choose_business(const Record& businesses, double row);
// Hands an item of the business to the item screen.
void choose_item(double row);

}  // namespace app::portal
