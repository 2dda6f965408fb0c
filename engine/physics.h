#pragma once
#include "engine/object.h"

namespace engine {

// One world of bodies: they fall with the earth's gravity at 30 content units a metre, hit each other and
// come to rest. Steps are only taken while something moves.
struct Body {
    bool moves = true;    // false: others land on it
    bool sensor = false;  // others pass through it
    bool round = false;   // a circle; else the object's rectangle
    // Above 0, a picture that doesn't move is as solid as it is opaque, with an outline of such steps.
    double outline_step = 0;
    double density = 1, friction = 0.3, bounce = 0;
    double damping = 0, turn_damping = 0;
    bool upright = false;  // never turns
    double gravity = 1;    // of the world's
};

// The object is moved and turned by the world from now on. Where something else moves it, the body follows.
// The body goes with its object; a second call gives it another one.
void add_body(Object, const Body&);
void remove_body(Object);

}  // namespace engine
