#pragma once
#include <optional>
#include <vector>

#include "server/world.h"

namespace server {

struct Route {
    double meters = 0;
    double seconds = 0;                // at 30 km/h
    std::vector<world::Place> points;  // at least two
};

constexpr double longest_route_meters = 300000;  // as the crow flies

// The way along the streets between the street points nearest to two places. Nothing when they lie too far
// apart, when one has no street near it, or when the sea parts them.
std::optional<Route> find_route(world::Place from, world::Place to);

}  // namespace server
