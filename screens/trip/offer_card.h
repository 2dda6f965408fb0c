#pragma once
#include <functional>
#include <string>

// The card on which the console shows an offer.
namespace app::driver_console_screen {

struct Offer {
    std::string id, store_order;  // of the trip, and of the order that it brings; "0" for none
    double metres_to_pickup = 0, metres = 0;
    double cost = 0, bonus = 0;  // the bonus in percent, on top
    std::string payment;
    std::string pickup, destination;  // addresses
    bool is_delivery = false, is_for_business = false;
    std::string photo_id, description;  // of a package
};

void create_offer_card(std::function<void()> on_accept, std::function<void()> on_reject);
void show_offer_card(const Offer&);  // it slides down from the top of the screen
void hide_offer_card();
std::string kind_of_pickup(const Offer&);  // in words
void show_time_left(double part);          // of 1

// The driver may look at what is to be brought, and has all his time for the answer when he is back.
bool is_reading_details();
void Close_More_Info();

}  // namespace app::driver_console_screen
