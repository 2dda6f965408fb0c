#pragma once
#include <string>

#include "server/canvas.h"

// Simple flat illustrations for the demo world. Each is drawn into a box of the told size whose corner is at
// 0,0; draw_in moves and scales the canvas for it.
namespace server {

struct Box {
    double x = 0, y = 0, scale = 1;
};
template <class Drawing>
void draw_in(Canvas& canvas, Box box, Drawing drawing) {
    canvas.save();
    canvas.translate(box.x, box.y);
    canvas.scale(box.scale, box.scale);
    drawing();
    canvas.restore();
}

// A friendly face with shoulders, 100 x 100, without a background. The same seed gives the same person.
void draw_person(Canvas& canvas, unsigned seed, bool long_hair);

enum class Body { sedan, van, scooter };
// From the side, facing right, 200 x 100, wheels on the lower edge.
void draw_vehicle(Canvas& canvas, Body body, Color paint);
// From behind, 100 x 100.
void draw_vehicle_back(Canvas& canvas, Body body, Color paint, const std::string& plate);

enum class Goods {
    loaf,
    baguette,
    croissant,
    sweet_bun,
    cookie,
    cake,
    muffin,
    doughnut,
    sandwich,
    coffee,
    juice,
    water,
    pills,
    syrup,
    cream,
    plaster,
    cross,
    pizza,
    sea_pizza,
    flat_bread,
    bicycle,
    trophy,
    tablet,
    gift,
    phone,
    television,
    bag,
    parcel
};
// What an article's name speaks of, in Spanish or English; a paper bag when it tells nothing. The name comes
// folded: in lower case and without accents.
Goods goods_named(const std::string& folded_name);
void draw_goods(Canvas& canvas, Goods goods);  // 100 x 100

void draw_palm(Canvas& canvas);  // 100 x 100
void draw_confetti(Canvas& canvas, double width, double height, unsigned seed);

}  // namespace server
