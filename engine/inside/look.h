#pragma once
// For the engine's own sources only.
#include "engine/make.h"

namespace engine {
class Box;
void apply_box(Box*, const BoxLook&);
}  // namespace engine
