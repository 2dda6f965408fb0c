#pragma once
#include <string>

// Tells the driver who pays for his job. These words stand beside every amount that he reads.
namespace app {

struct Ride;

struct JobMoney {
    std::string payer;    // of the fare: "The store pays"; "" where there is none
    std::string fare;     // the same with the amount: "The store pays: $50 · Cash"
    std::string at_door;  // what a store's customer still owes it, or that he has paid; "" of all other jobs
};
JobMoney who_pays(const Ride& job);

}  // namespace app
