/*
 * Finds a way to drive between two places. find_route takes the street point nearest to each,
 * Search runs an A* search over the corners of the street grid, and keep_bends thins out the
 * points found. The search counts in weighted metres that favour larger streets and fewer turns,
 * so its costs only rank the ways; the length in the answer is measured afresh on the points kept.
 * An empty list of points means that no way was found.
 */
#include "server/directions.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <queue>
#include <unordered_map>

namespace server {

using namespace world;

namespace {

// 30 km/h is 30 / 3.6 metres a second, so 1000 m take 120 s.
constexpr double seconds_per_meter = 3.6 / 30;
constexpr double small_streets_within =
    1300;                                // metres around both ends; between them only larger streets count
constexpr double turn_cost = 40;         // metres that a driver goes out of his way for one turn less
constexpr double straight_within = 1.5;  // metres a left-out point may lie beside the line

double length(Flat a, Flat b) { return std::hypot(a.x - b.x, a.y - b.y); }

uint64_t key(Corner corner) {
    // Without the inner cast a negative row would spread its sign bits over the column's half, and
    // different corners would share a key.
    return static_cast<uint64_t>(static_cast<uint32_t>(corner.column)) << 32 |
           static_cast<uint32_t>(corner.row);
}

// Drivers prefer larger streets: a metre of a small one counts more.
double weight(Street kind) { return kind == Street::small ? 1.25 : kind == Street::main ? 1.05 : 1; }

// The shortest way over the corners, from one end of the start's street to one end of the goal's.
class Search {
  public:
    Search(const StreetPoint& start, const StreetPoint& goal) : start_(start), goal_(goal) {}

    std::vector<Flat> run() {
        // A corner that is its own predecessor marks a beginning: way_to stops there, and go
        // charges no turn for leaving it.
        for (Corner end : {start_.from, start_.to})
            reach(end, length(start_.point, flat(end)) * weight(start_.kind), end);
        while (!open_.empty()) {
            const Step step = open_.top();
            open_.pop();
            Visit& visit = visits_[key(step.corner)];
            // A corner is queued again whenever a cheaper way to it turns up. The entry taken
            // first has the lowest cost; the later ones are skipped here.
            if (visit.done) continue;
            visit.done = true;
            if (step.corner == goal_.from || step.corner == goal_.to) return way_to(step.corner);
            for (Way way : {Way::along_column, Way::along_row}) {
                Corner before = step.corner;
                (way == Way::along_column ? before.row : before.column)--;
                go(step.corner, next(step.corner, way), street(step.corner, way));
                // A stretch is looked up at its lower corner, so the one leading back belongs to
                // the corner before.
                go(step.corner, before, street(before, way));
            }
        }
        return {};
    }

  private:
    struct Visit {
        Corner before;
        double cost = 1e300;
        bool done = false;
    };
    struct Step {
        double estimate;
        Corner corner;
        // priority_queue puts the greatest on top; the reversed comparison makes that the smallest
        // estimate.
        bool operator<(const Step& other) const { return estimate > other.estimate; }
    };

    void go(Corner from, Corner to, Street kind) {
        if (kind == Street::none) return;
        const Flat there = flat(to);
        if (kind == Street::small &&
            std::min(length(there, start_.point), length(there, goal_.point)) > small_streets_within)
            return;
        const Visit& visit = visits_[key(from)];
        // Coming along a column and leaving along a row, or the other way round, makes the two
        // comparisons differ.
        const bool turns =
            visit.before != from && (visit.before.column == from.column) != (from.column == to.column);
        reach(to, visit.cost + length(flat(from), there) * weight(kind) + (turns ? turn_cost : 0), from);
    }

    void reach(Corner corner, double cost, Corner before) {
        Visit& visit = visits_[key(corner)];
        if (visit.done || cost >= visit.cost) return;
        visit.cost = cost;
        visit.before = before;
        // No street weighs less than 1, so the straight line to the goal never overstates the cost
        // that is left.
        open_.push({cost + length(flat(corner), goal_.point), corner});
    }

    std::vector<Flat> way_to(Corner corner) {
        std::vector<Flat> points{goal_.point};
        for (;;) {
            points.push_back(flat(corner));
            const Corner before = visits_[key(corner)].before;
            if (before == corner) break;
            corner = before;
        }
        points.push_back(start_.point);
        std::reverse(points.begin(), points.end());
        return points;
    }

    const StreetPoint &start_, &goal_;
    std::unordered_map<uint64_t, Visit> visits_;
    std::priority_queue<Step> open_;
};

double beside(Flat point, Flat from, Flat to) {
    const double whole = length(from, to);
    if (whole < 1e-6) return length(point, from);
    // Twice the triangle's area divided by its base: for (4,2) and the line from (0,0) to (10,0)
    // that is 20 / 10 = 2, enough to keep the point.
    return std::abs((to.x - from.x) * (from.y - point.y) - (from.x - point.x) * (to.y - from.y)) / whole;
}

// Leaves out the points between first and last that lie on the line between them.
void keep_bends(const std::vector<Flat>& points, size_t first, size_t last, std::vector<Flat>& kept) {
    size_t farthest = first;
    double most = straight_within;
    for (size_t n = first + 1; n < last; n++)
        if (const double off = beside(points[n], points[first], points[last]); off > most) {
            most = off;
            farthest = n;
        }
    // The caller has already put points[first] into kept. Each call adds only its last point, and
    // the first half goes first, so the order holds and no bend appears twice.
    if (farthest != first) {
        keep_bends(points, first, farthest, kept);
        keep_bends(points, farthest, last, kept);
    } else {
        kept.push_back(points[last]);
    }
}

}  // namespace

std::optional<Route> find_route(Place from, Place to) {
    if (meters(from, to) > longest_route_meters) return {};
    const StreetPoint start = nearest_street(flat(from)), goal = nearest_street(flat(to));
    if (start.kind == Street::none || goal.kind == Street::none) return {};

    // On one and the same street a way over its corners would be a detour.
    const bool same_street = start.from == goal.from && start.to == goal.to;
    const std::vector<Flat> points =
        same_street ? std::vector<Flat>{start.point, goal.point} : Search(start, goal).run();
    if (points.empty()) return {};
    std::vector<Flat> kept{points.front()};
    keep_bends(points, 0, points.size() - 1, kept);

    Route route;
    for (Flat point : kept) route.points.push_back(place(point));
    for (size_t n = 1; n < route.points.size(); n++)
        route.meters += meters(route.points[n - 1], route.points[n]);
    route.seconds = route.meters * seconds_per_meter;
    return route;
}

}  // namespace server
