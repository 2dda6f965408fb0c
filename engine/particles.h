#pragma once
#include <string>

#include "engine/make.h"

namespace engine {

// Small pictures that fly off, change and vanish. Times in milliseconds, speeds in content units a second,
// angles in degrees clockwise from the right (270 is up).
struct ParticleLook {
    std::string picture;  // white where it takes the colour; "" is a dot
    double rate = 30;     // new ones a second ...
    int count = 60;       // ... while fewer than this are alive
    double life = 1000, life_spread = 0;
    double speed = 100, speed_spread = 0;
    double angle = 270, spread = 180;  // to both sides
    double size = 16, end_size = 4;
    Color color{1, 1, 1, 1}, end_color{1, 1, 1, 1};
    double opacity = 1;   // at birth; it fades to nothing
    double gravity = 0;   // units a second, each second
    double area = 0;      // they begin within this distance
    double duration = 0;  // no new ones after this time; 0: until it is removed
};

Object make_particles(Object parent, Point at, const ParticleLook&);

}  // namespace engine
