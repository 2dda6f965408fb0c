#pragma once
#include <string>
#include <vector>

#include "engine/make.h"

namespace engine {

// A map: pictures laid side by side on a sheet, which is enlarged and turned about the map's anchor point.
// What is put into the map (markers, lines) lies over the sheet and is neither enlarged nor turned; its
// places are units of the map's frame. Nothing of it shows until it is unveiled.
struct MapSheet {
    double left = 0, top = 0;  // its corner in pixels from the anchor point, before it is enlarged and turned
    int width = 0, height = 0;
    int density = 1;  // how finely it is drawn: each of its pixels is as many across
    double zoom = 1;
    double rotation = 0;
    Color ground;  // where no picture lies
};
Object make_map(const Place&, const MapSheet&);

// A picture on the sheet, or a square part of it.
struct MapPiece {
    std::string file;
    double x = 0, y = 0, side = 0;            // on the sheet, in its pixels
    double part_x = 0, part_y = 0, part = 1;  // of the picture, whose side is 1
    bool operator==(const MapPiece&) const = default;
};
void lay_on_map(Object map, const std::vector<MapPiece>&);

void unveil_map(Object map);
void stack_over(Object map, Object below);  // directly over another child of the same parent

}  // namespace engine
