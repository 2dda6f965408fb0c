#pragma once
#include <string>
#include <vector>

#include "screens/store/store_item.h"

// Earlier versions of the app kept the cart in an index, "|first line|second line", and a file for each value
// of a line.
namespace app {

std::vector<StoreItem> items_of_earlier_cart(const std::string& index);  // none when it is no such index
void delete_earlier_files(const std::vector<StoreItem>&);

}  // namespace app
