#pragma once
#include <string>

#include "app/display/look.h"
#include "app/values/of_user.h"
#include "app/values/web_text.h"

namespace app {

// Lines joined by "~~ENTER~~", or by the byte 13 in what comes from a cart. "*****:" opens a section, in
// which three blanks begin a group's name; another line that ends with ":" names what follows.
inline std::string _Current_Receipt;
// For who writes one: before what belongs to a name, and to begin a section.
inline const std::string indent = "   ", new_section = line_end + line_end + "*****:" + line_end;
inline const OfUser receipt_of_user{_Current_Receipt};

// The end of a store's own receipt: whose is how much of what the customer pays. The usage fee is taken from
// the business's share, so that the last line is all that it keeps.
struct Shares {
    double for_business = 0, for_platform = 0, usage_fee = 0;
};
std::string shares_in_receipt(const Shares&);

// The platform's own receipts begin with what they are for, in English: "Goal reached: Referrals".
std::string platform_receipt(const std::string& text);

// Shows `_Current_Receipt` in a scroll view named "_scroll_receipt". Without `top` it is a sheet over the
// whole screen with a control that closes it; otherwise it stands in the screen, from there down to the tab
// bar or to `bottom` at most. A screen takes it away by removing that name.
void _Display_Customer_Receipt(double top = 0,
                               double bottom = look::height - look::tabbar_height - 3 * look::gap);

}  // namespace app
