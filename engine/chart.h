#pragma once
#include <vector>

#include "engine/make.h"

namespace engine {

struct Slice {
    double value = 0;
    Color color;
};

// A ring of slices, clockwise from the top. `hole` is the part of the radius that stays empty.
Object make_pie(const Place&, const std::vector<Slice>&, double hole = 0);
// The slice at a point of the screen, -1 beside the ring.
int slice_at(Object pie, Point on_screen);
void lift_slice(Object pie, int slice);  // one stands out; -1: none

}  // namespace engine
