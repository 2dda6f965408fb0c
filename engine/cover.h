#pragma once
#include <vector>

#include "engine/make.h"

namespace engine {

// A layer that takes every touch of what lies below it, input fields too. What is made or raised later lies
// above it. Its colour reaches the edges of any window.
Object make_cover(const Place&, const Color&);
// Colours the top of a cover down to `height`, but only beside the content area, up to the edges of the
// window. False when it is no cover.
bool set_cover_band(Object cover, const Color&, double height);
bool is_covered(Object);  // by such a layer
std::vector<Object> covers_in(Object screen);

}  // namespace engine
