#pragma once
#include <functional>
#include <utility>
#include <vector>

#include "app/values/place.h"

namespace app {

// The way by car from one place to another.
struct Route {
    double metres = 0, seconds = 0;
    std::vector<std::pair<double, double>> points;  // latitude and longitude, from the start to the end
};
enum class NoRoute { none, not_reached };  // there is no way; nobody knows, so it is worth another try

// Asks the directions service; one of the two is called.
void find_route(const Place& from, const Place& to, std::function<void(const Route&)> on_found,
                std::function<void(NoRoute)> on_none);

}  // namespace app
