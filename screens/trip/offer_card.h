#pragma once
#include <functional>
#include <string>

#include "app/display/registry.h"
#include "screens/ride/ride.h"

// The card on which the console shows an offer.
namespace app::driver_console_screen {

struct Offer : Ride {
    std::string id;
    double metres_to_pickup = 0;
};

// `sos` makes room for a long one.
void create_offer_card(Object sos, std::function<void()> on_accept, std::function<void()> on_reject);
void show_offer_card(const Offer&);  // it slides down from the top of the screen
void let_late_answer_pass();         // before it is hidden by itself
void hide_offer_card();
void show_time_left(double part);  // of 1

}  // namespace app::driver_console_screen
