#pragma once
// For the engine's own sources only.
#include "engine/make.h"

class QQuickRectangle;

namespace engine {
void apply_box(QQuickRectangle*, const BoxLook&);
}
