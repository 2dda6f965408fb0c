#pragma once
#include <string>
#include <vector>

#include "server/canvas.h"
#include "server/world.h"

namespace server {

constexpr int tile_size = 256;
constexpr int deepest_level = 19;

// A window on the map at one level: its top left corner in that level's pixels, and its size.
struct MapWindow {
    int level = 0;
    double left = 0, top = 0;
    int width = tile_size, height = tile_size;

    static MapWindow of_tile(int level, int x, int y);
    static MapWindow around(world::Place center, int level, int width, int height);
    Pixel pixel(world::Flat flat) const;
    Pixel pixel(world::Place place) const { return pixel(world::flat(place)); }
    world::Flat flat(Pixel pixel) const;
};

// Draws the world's map. Neighbouring windows of one level meet without a seam, labels included.
void draw_map(Canvas& canvas, const MapWindow& window);
// PNG. Of density 2 it shows the same in twice as many pixels each way, for dense screens.
std::string draw_tile(int level, int x, int y, int density = 1);

}  // namespace server
