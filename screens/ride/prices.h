#pragma once
#include <functional>
#include <string>

#include "app/display/layout.h"

// What the prices of `ride` hang on, as the server has it now: the vehicles that serve it and the closest of
// them, fixed fares and zones, and the fees of the area where it begins; also its way and the address of its
// origin, while they aren't known. Any price may change while it shows.
namespace app {

// Asks for all of it, side by side. `ride` has it once on_known runs, and stays as it was until then. The
// user is told when something got no answer, and can ask for just that again, or leave it. Where nothing
// serves the ride he reads so, and is led back.
void ask_for_prices(std::function<void()> on_known, std::function<void()> on_left = {});
void leave_prices();  // back to where he can change what he asks for

// For each step with which the passenger agrees to the price of `ride` that he has seen: on_agreed runs if it
// is still true. One that is some minutes old is asked anew first. If it has changed he is told, and sees the
// new one on `price_screen`.
void agree_to_price(Wait, const std::string& price_screen, std::function<void()> on_agreed);
// For a list of prices that shows: asks for old ones anew, now and then until there is an answer. The user
// hears only of it when nothing serves the ride any more.
void renew_old_prices(std::function<void()> on_known);

}  // namespace app
