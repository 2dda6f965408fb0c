#pragma once
#include <string>
#include "app/display/screens.h"

// Stars and a comment for a trip or an order, from either side: who rates is read from the order itself, so
// nobody ever rates himself.
namespace app {

struct Rated {
    double order = 0;
    std::string origin, destination;  // for people to read
};
void rate(const Rated&);  // goes to screens::rating

}  // namespace app
