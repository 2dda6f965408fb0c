#pragma once
#include <string>
#include "app/display/screens.h"

// Stars and a comment for a trip or an order, from either side. The order itself tells which side the user is
// on, so nobody ever rates himself.
namespace app {

struct Rated {
    double order = 0;
    std::string origin, destination;  // for people to read
    double stars = 0;                 // that the user has given it before, with his comment; 0: none
    std::string review = "";
};
void rate(const Rated&);  // goes to screens::rating

}  // namespace app
