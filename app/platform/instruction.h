#pragma once
#include <string>

// What a search result, a favourite or an advertisement leads to: a web address ("https:..."), or a place in
// the store portal, written "level.category.business" or "level.category.business.item".
namespace app {

void open_instruction(const std::string& instruction);

// The home screen enters here what opens its portal at a business. An item to open as well is in
// `_Automatic_Instructions_Click_Product_Id`.
void on_open_portal(void (*Load_Display_Automatically)(double level, const std::string& category,
                                                       const std::string& business));

// The home portal begins at its top again when it next shows.
void reset_portal();

}  // namespace app
