/*
 * Paints people, vehicles, goods and scenery as layered vector shapes on a Canvas that the caller
 * supplies. Apart from the confetti, drawings work in fixed units, about 100 by 100, or 200 by 100
 * for a vehicle from the side, and do no scaling to a target size. Within a drawing the order of
 * calls is the depth: what is painted later covers what came before. goods_named turns a name into
 * a Goods value, and draw_goods lays the shadow and hands on to the painter for that value.
 * Variety comes from the seeds and colours passed in, not from state kept here.
 */
#include "server/illustrations.h"

#include <array>
#include <cmath>

#include "server/world.h"

namespace server {

namespace {

// ink serves both as the dark colour of details and as a darkener: paint.mix(ink, 0.55) keeps a
// trim in tune with whatever paint the caller chose. Changing crust or dark_crust shifts the
// breads, the pizza and the bag's handle together.
constexpr Color white(0xFFFFFF), ink(0x2B3140), shade(0x14181F, 0.12), crust(0xD08A45), crumb(0xF3C98B),
    dark_crust(0xA9652C), glass(0xBFE0F2), tyre(0x30353F), rim(0xD5DAE3);

template <size_t N>
Color pick(const std::array<unsigned, N>& colors, unsigned number) {
    return Color(colors[number % N]);
}

// Rim and hub scale with the radius and are painted from the outside in; reversed, the tyre would
// hide both.
void wheel(Canvas& canvas, double x, double y, double radius) {
    canvas.circle(x, y, radius).fill(tyre);
    canvas.circle(x, y, radius * 0.55).fill(rim);
    canvas.circle(x, y, radius * 0.18).fill(Color(0x8A93A3));
}

// Takes the full width but hands the ellipse half of it as radius. The added 1.5 keeps a narrow
// shadow from thinning to a line: width 190 gives a vertical radius of about 7.8, width 80 about
// 4.2.
void ground_shadow(Canvas& canvas, double x, double y, double width) {
    canvas.ellipse(x, y, width / 2, width / 30 + 1.5).fill(Color(0x14181F, 0.18));
}

}  // namespace

// ---- People

void draw_person(Canvas& canvas, unsigned seed, bool long_hair) {
    // The seed is read like a number whose digits have different sizes: skin 5, hair 5, shirt 6,
    // beard 3, glasses 3. Each divisor is the product of the sizes before it: 5, 25, 150, 450.
    // Seed 137 gives skin 2, hair 2, shirt 5 and 0 for the last two. Adding a colour to a list
    // means changing the later divisors, or the choices become tied to one another.
    const Color skin = pick(std::array{0xF6D3B3u, 0xE9B88Eu, 0xD49A6Au, 0xB97A4Cu, 0xF0C6A0u}, seed);
    const Color hair = pick(std::array{0x2E2420u, 0x5A3A26u, 0x8A5A33u, 0x3B3532u, 0x6B4A3Au}, seed / 5);
    const Color shirt =
        pick(std::array{0x4C7DF0u, 0xF08A5Du, 0x45B08Cu, 0x9A7BD8u, 0xE3B23Cu, 0xE0708Au}, seed / 25);

    // Long hair is painted before the shirt, neck and face, so it falls behind them; its front
    // part follows once the face is there.
    if (long_hair) {
        canvas.move_to(28, 44)
            .curve_to(24, 8, 76, 8, 72, 44)
            .curve_to(74, 62, 76, 72, 72, 80)
            .line_to(28, 80)
            .curve_to(24, 72, 26, 62, 28, 44)
            .close();
        canvas.fill(hair);
    }
    canvas.move_to(10, 101)
        .curve_to(12, 78, 30, 75, 42, 73)
        .line_to(58, 73)
        .curve_to(70, 75, 88, 78, 90, 101)
        .close();
    canvas.fill(shirt);
    canvas.move_to(42, 60).line_to(58, 60).line_to(58, 74).curve_to(55, 81, 45, 81, 42, 74).close();
    canvas.fill(skin.mix(Color(0x7A4A2A), 0.18));
    // The ears are centred at x 30 and 70, right on the sides of the face ellipse, which is
    // painted next and hides their inner halves.
    for (double side : {-1.0, 1.0}) canvas.circle(50 + side * 20, 46, 4).fill(skin.mix(Color(0x7A4A2A), 0.1));
    canvas.ellipse(50, 44, 20, 23.5).fill(skin);

    // Hair over the forehead: parted for long hair, cropped for short.
    if (long_hair)
        canvas.move_to(29, 46)
            .curve_to(27, 9, 73, 9, 71, 46)
            .curve_to(68, 36, 62, 31, 57, 27)
            .curve_to(50, 34, 36, 34, 29, 46)
            .close();
    else
        canvas.move_to(29.5, 42)
            .curve_to(24, 10, 76, 8, 70.5, 42)
            .curve_to(69, 34, 66, 30, 62, 29)
            .curve_to(52, 33, 42, 31, 37, 29)
            .curve_to(33, 32, 31, 36, 29.5, 42)
            .close();
    canvas.fill(hair);

    // Only short hair can carry a beard, for one value in three of its digit, such as seeds 0 to
    // 149. The beard covers the cheeks and mouth, so the flag also drops the blush and selects
    // another mouth.
    const bool beard = !long_hair && seed / 150 % 3 == 0;
    if (beard) {
        canvas.move_to(31, 48)
            .curve_to(32, 76, 68, 76, 69, 48)
            .curve_to(64, 56, 58, 55, 50, 55)
            .curve_to(42, 55, 36, 56, 31, 48)
            .close();
        canvas.fill(hair);
    }
    for (double side : {-1.0, 1.0}) {
        canvas.ellipse(50 + side * 8, 45, 2, 2.6).fill(ink);
        canvas.move_to(50 + side * 8 - 4, 39.5)
            .curve_to(50 + side * 8 - 2, 37.5, 50 + side * 8 + 2, 37.5, 50 + side * 8 + 4, 39.5);
        canvas.stroke(hair, 1.5);
        if (!beard) canvas.circle(50 + side * 12.5, 52, 3.2).fill(Color(0xE8705A, 0.25));
    }
    // Glasses depend on the digit after the beard and go with either hair: seeds 0 to 449 have
    // them, 450 to 1349 do not. They come after the eyes so that the rings stay on top.
    if (seed / 450 % 3 == 0)
        for (double side : {-1.0, 1.0}) {
            canvas.circle(50 + side * 8, 45, 6).stroke(ink, 1.2);
            canvas.move_to(49, 45).line_to(51, 45).stroke(ink, 1.2);
        }
    if (beard) {
        canvas.ellipse(50, 58.5, 7, 3.4).fill(white);
    } else {
        canvas.move_to(43, 55).curve_to(45, 62, 55, 62, 57, 55).close();
        // The stroke below has no path of its own and traces the lips along this one, so the fill
        // must be told to keep the path. The same pairing of fill with true and stroke recurs in
        // the drawings further down.
        canvas.fill(white, true);
        canvas.stroke(Color(0xB5533F), 1.3);
    }
}

// ---- Vehicles

namespace {

// The car faces right: pale yellow lamp at x 184, red light at x 8.5. The body is painted first
// and everything else is laid on it, so the sill and the arches hide its plain lower edge.
void draw_sedan(Canvas& canvas, Color paint) {
    const Color line = paint.mix(ink, 0.3);
    canvas.move_to(9, 76)
        .curve_to(6, 62, 8, 54, 16, 51)
        .curve_to(30, 48, 40, 47, 48, 46)
        .curve_to(60, 30, 72, 22, 90, 21)
        .curve_to(116, 19, 128, 26, 146, 45)
        .curve_to(164, 47, 182, 51, 189, 58)
        .curve_to(194, 63, 194, 70, 192, 76)
        .close();
    canvas.fill({0, 20}, paint.mix(white, 0.22), {0, 78}, paint);
    // Both side windows are collected into one path before the fill below, so they share a single
    // gradient. The strip between them, from x 94 to 99 at the bottom, keeps the body colour and
    // reads as the door pillar.
    canvas.move_to(57, 46).curve_to(66, 32, 76, 27, 92, 27).line_to(94, 46).close();
    canvas.move_to(99, 46).line_to(97, 27).curve_to(114, 26, 124, 31, 137, 46).close();
    canvas.fill({0, 25}, Color(0xDDF1FA), {0, 48}, glass.mix(ink, 0.12));
    canvas.move_to(97, 48).line_to(98, 73).stroke(line.faded(0.5), 1.2);
    canvas.move_to(14, 60).line_to(188, 61).stroke(white.faded(0.35), 1.5);
    canvas.rounded(84, 53, 9, 2.4, 1.2).fill(line);
    canvas.rounded(129, 53, 9, 2.4, 1.2).fill(line);
    canvas.ellipse(184, 60, 6, 3.6).fill(Color(0xFFF3C4));
    canvas.rounded(8.5, 55, 6, 8, 2.5).fill(Color(0xD9483B));
    canvas.rounded(8, 73, 185, 5, 2.5).fill(paint.mix(ink, 0.55));
    // An arch of radius 19 centred at y 79 leaves a dark gap of 6 above the wheel, whose top is at
    // 66. The wheel centre at 82 plus radius 16 puts the tyre on y 98, the line of the shadow in
    // draw_vehicle; the van and the scooter meet the same line.
    for (double x : {46.0, 152.0}) canvas.circle(x, 79, 19).fill(paint.mix(ink, 0.6));
    for (double x : {46.0, 152.0}) wheel(canvas, x, 82, 16);
}

void draw_van(Canvas& canvas, Color paint) {
    const Color line = paint.mix(ink, 0.3);
    canvas.move_to(8, 78)
        .line_to(8, 22)
        .curve_to(8, 13, 12, 11, 20, 11)
        .line_to(128, 11)
        .curve_to(142, 11, 150, 20, 162, 42)
        .curve_to(180, 46, 193, 50, 193, 62)
        .line_to(193, 78)
        .close();
    canvas.fill({0, 10}, paint.mix(white, 0.25), {0, 80}, paint);
    // The two rear windows are plain boxes, from x 17 to 50 and 55 to 88; the front one slants
    // with the windscreen and so needs its own path.
    for (double x : {17.0, 55.0})
        canvas.rounded(x, 20, 33, 22, 4).fill({0, 18}, Color(0xDDF1FA), {0, 44}, glass.mix(ink, 0.12));
    canvas.move_to(95, 42)
        .line_to(95, 24)
        .curve_to(95, 20, 97, 20, 100, 20)
        .line_to(127, 20)
        .curve_to(137, 21, 143, 30, 150, 42)
        .close();
    canvas.fill({0, 18}, Color(0xDDF1FA), {0, 44}, glass.mix(ink, 0.12));
    canvas.move_to(92, 16).line_to(92, 74).stroke(line.faded(0.45), 1.2);
    canvas.move_to(51, 46).line_to(51, 74).stroke(line.faded(0.45), 1.2);
    canvas.move_to(9, 54).line_to(192, 56).stroke(white.faded(0.4), 2);
    canvas.rounded(97, 48, 9, 2.4, 1.2).fill(line);
    canvas.rounded(80, 48, 9, 2.4, 1.2).fill(line);
    canvas.ellipse(187, 58, 5, 4).fill(Color(0xFFF3C4));
    canvas.rounded(7.5, 50, 5, 12, 2).fill(Color(0xD9483B));
    canvas.rounded(7, 74, 187, 5, 2.5).fill(paint.mix(ink, 0.55));
    for (double x : {44.0, 154.0}) canvas.circle(x, 79, 19).fill(paint.mix(ink, 0.6));
    for (double x : {44.0, 154.0}) wheel(canvas, x, 82, 16);
}

void draw_scooter(Canvas& canvas, Color paint) {
    const Color metal(0x7D8798);
    // The delivery box behind the seat.
    canvas.rounded(26, 14, 44, 36, 5).fill({0, 14}, Color(0xFFC857), {0, 50}, Color(0xF0A93A));
    canvas.rounded(26, 14, 44, 8, 4).fill(Color(0xE0952B));
    canvas.rounded(62, 44, 46, 9, 4.5).fill(ink);
    // Rear body, foot board, front shield.
    canvas.move_to(30, 62)
        .curve_to(36, 50, 60, 52, 106, 52)
        .curve_to(110, 62, 108, 74, 118, 76)
        .line_to(66, 80)
        .curve_to(50, 80, 34, 76, 30, 62)
        .close();
    canvas.fill({0, 50}, paint.mix(white, 0.2), {0, 82}, paint);
    canvas.rounded(100, 73, 48, 7, 3.5).fill(paint.mix(ink, 0.45));
    canvas.move_to(138, 26)
        .curve_to(150, 40, 150, 60, 144, 80)
        .line_to(134, 80)
        .curve_to(140, 62, 138, 44, 130, 30)
        .close();
    canvas.fill({0, 24}, paint.mix(white, 0.3), {0, 80}, paint);
    canvas.move_to(147, 46).line_to(159, 80).stroke(metal, 5);
    canvas.move_to(134, 28).line_to(126, 17).stroke(metal, 4);
    canvas.move_to(126, 17).line_to(116, 19).stroke(ink, 5);
    canvas.circle(146, 36, 6).fill(Color(0xFFF3C4));
    canvas.rounded(26, 57, 7, 5, 2).fill(Color(0xD9483B));
    for (double x : {50.0, 160.0}) wheel(canvas, x, 81, 17);
    // The mudguard's curve peaks at y 61, and half its stroke of 5 brings it to 63.5, just clear
    // of the tyre's top at 64. Moving or enlarging the front wheel means moving this curve too.
    canvas.move_to(142, 70).curve_to(150, 58, 170, 58, 178, 70).stroke(paint, 5);
}

}  // namespace

void draw_vehicle(Canvas& canvas, Body body, Color paint) {
    // The shadow goes down first, so that the wheels stand on its middle line. A new Body without
    // a painter here would show as a shadow alone.
    ground_shadow(canvas, 100, 98, 190);
    if (body == Body::sedan) draw_sedan(canvas, paint);
    if (body == Body::van) draw_van(canvas, paint);
    if (body == Body::scooter) draw_scooter(canvas, paint);
}

void draw_vehicle_back(Canvas& canvas, Body body, Color paint, const std::string& plate) {
    // Height, lettering and text position all follow from the width, so one plate serves every
    // body. Width 32 gives a plate 13.44 high from x 34 to 66 with letters of size 5.28. The size
    // ignores the length of the text, so a longer plate takes up more of the width.
    const auto draw_plate = [&](double y, double width) {
        canvas.rounded(50 - width / 2, y, width, width * 0.42, 1.5).fill(white, true);
        canvas.stroke(Color(0x9AA3B2), 0.7);
        canvas.text(50, y + width * 0.27, plate, width * 0.165, Weight::bold, ink, Align::center);
    };
    ground_shadow(canvas, 50, 97, 92);
    if (body == Body::scooter) {
        canvas.rounded(44, 62, 12, 34, 6).fill(tyre);
        canvas.rounded(34, 44, 32, 28, 10).fill({0, 40}, paint.mix(white, 0.2), {0, 75}, paint);
        canvas.rounded(24, 8, 52, 40, 5).fill({0, 8}, Color(0xFFC857), {0, 48}, Color(0xF0A93A));
        canvas.rounded(24, 8, 52, 9, 4).fill(Color(0xE0952B));
        canvas.rounded(40, 50, 20, 5, 2.5).fill(Color(0xD9483B));
        return draw_plate(59, 26);
    }
    // The sedan and the van share one outline and differ only in this height. It moves the roof
    // and the top of the window while the part from y 44 down stays put: the window runs from 17
    // to 44 on the van and from 33 to 44 on the sedan.
    const double roof = body == Body::van ? 10 : 26;
    for (double x : {10.0, 74.0}) canvas.rounded(x, 74, 16, 22, 4).fill(tyre);
    canvas.move_to(6, 84)
        .line_to(7, 56)
        .curve_to(8, 48, 14, 48, 17, 44)
        .line_to(24, roof + 4)
        .curve_to(26, roof, 30, roof, 34, roof)
        .line_to(66, roof)
        .curve_to(70, roof, 74, roof, 76, roof + 4)
        .line_to(83, 44)
        .curve_to(86, 48, 92, 48, 93, 56)
        .line_to(94, 84)
        .close();
    canvas.fill({0, roof}, paint.mix(white, 0.25), {0, 86}, paint);
    canvas.move_to(23, 44).line_to(29, roof + 7).line_to(71, roof + 7).line_to(77, 44).close();
    canvas.fill({0, roof}, Color(0xDDF1FA), {0, 46}, glass.mix(ink, 0.15));
    for (double x : {9.0, 77.0}) canvas.rounded(x, 54, 14, 8, 3).fill(Color(0xD9483B));
    canvas.rounded(5, 77, 90, 8, 3).fill(paint.mix(ink, 0.5));
    draw_plate(60, 32);
}

// ---- Goods

Goods goods_named(const std::string& folded_name) {
    // An entry matches when its part occurs anywhere in the name, and the first match in the table
    // wins, so the order carries meaning. "agua de jamaica" finds jamaica before agua and becomes
    // juice; "tableta de dibujo" would become pills if it stood below tableta. A new entry belongs
    // above any shorter part it contains.
    struct Word {
        const char* part;
        Goods goods;
    };
    // Whole names before their parts: "pan dulce" is no loaf.
    static constexpr Word words[] = {
        {"tableta de dibujo", Goods::tablet},
        {"pizza del mar", Goods::sea_pizza},
        {"pizza", Goods::pizza},
        {"focaccia", Goods::flat_bread},
        {"bicicleta", Goods::bicycle},
        {"bicycle", Goods::bicycle},
        {"premio", Goods::trophy},
        {"ganador", Goods::trophy},
        {"winner", Goods::trophy},
        {"regalo", Goods::gift},
        {"gift", Goods::gift},
        {"croissant", Goods::croissant},
        {"cuern", Goods::croissant},
        {"baguette", Goods::baguette},
        {"barra", Goods::baguette},
        {"concha", Goods::sweet_bun},
        {"pan dulce", Goods::sweet_bun},
        {"bun", Goods::sweet_bun},
        {"roll", Goods::sweet_bun},
        {"rol ", Goods::sweet_bun},
        {"bollo", Goods::sweet_bun},
        {"galleta", Goods::cookie},
        {"cookie", Goods::cookie},
        {"muffin", Goods::muffin},
        {"mantecada", Goods::muffin},
        {"panque", Goods::muffin},
        {"cupcake", Goods::muffin},
        {"dona", Goods::doughnut},
        {"donut", Goods::doughnut},
        {"doughnut", Goods::doughnut},
        {"pastel", Goods::cake},
        {"tarta", Goods::cake},
        {"cake", Goods::cake},
        {"pay ", Goods::cake},
        {"torta", Goods::sandwich},
        {"sandwich", Goods::sandwich},
        {"cafe", Goods::coffee},
        {"coffee", Goods::coffee},
        {"latte", Goods::coffee},
        {"cappuccino", Goods::coffee},
        {"capuchino", Goods::coffee},
        {"chocolate", Goods::coffee},
        {"te ", Goods::coffee},
        {"tea", Goods::coffee},
        {"jugo", Goods::juice},
        {"juice", Goods::juice},
        {"limonada", Goods::juice},
        {"lemonade", Goods::juice},
        {"jamaica", Goods::juice},
        {"agua", Goods::water},
        {"water", Goods::water},
        {"jarabe", Goods::syrup},
        {"syrup", Goods::syrup},
        {"crema", Goods::cream},
        {"cream", Goods::cream},
        {"protector", Goods::cream},
        {"vendita", Goods::plaster},
        {"curita", Goods::plaster},
        {"plaster", Goods::plaster},
        {"pastilla", Goods::pills},
        {"tableta", Goods::pills},
        {"aspirina", Goods::pills},
        {"vitamin", Goods::pills},
        {"botica", Goods::cross},
        {"farmacia", Goods::cross},
        {"pharma", Goods::cross},
        {"telefono", Goods::phone},
        {"phone", Goods::phone},
        {"celular", Goods::phone},
        {"pantalla", Goods::television},
        {"tele", Goods::television},
        {"televis", Goods::television},
        {"bread", Goods::loaf},
        {"loaf", Goods::loaf},
        {"pan ", Goods::loaf},
        {"bolillo", Goods::loaf},
        {"hogaza", Goods::loaf},
        {"horno", Goods::loaf},
        {"baker", Goods::loaf},
        {"panader", Goods::loaf},
    };
    // The added space lets parts that end in one match the last word too: "pan" becomes "pan " and
    // is a loaf. The search compares bytes, so the name must come in lower case and without
    // accents, as the parts are written.
    const std::string text = folded_name + " ";
    for (const Word& word : words)
        if (text.find(word.part) != std::string::npos) return word.goods;
    // A name without a known part, the empty one included, gets the bag. The parcel has no entry
    // in the table, so it cannot come from a name.
    return Goods::bag;
}

namespace {

void draw_loaf(Canvas& canvas) {
    canvas.move_to(10, 78)
        .curve_to(2, 52, 18, 34, 50, 34)
        .curve_to(82, 34, 98, 52, 90, 78)
        .curve_to(86, 86, 14, 86, 10, 78)
        .close();
    canvas.fill({0, 34}, Color(0xE0A15C), {0, 86}, crust);
    for (double x : {28.0, 46.0, 64.0}) {
        canvas.move_to(x, 62).curve_to(x + 2, 52, x + 6, 46, x + 12, 42).stroke(crumb, 6);
        canvas.move_to(x, 62).curve_to(x + 2, 52, x + 6, 46, x + 12, 42).stroke(Color(0xFBE3B8), 2.4);
    }
}

void draw_baguettes(Canvas& canvas) {
    // Both loaves are the same drawing around its own origin, set at 55.6, 66 and then at 47.6,
    // 46, the second lying over the first. save and restore undo the move and the turn; without
    // them the second loaf would be placed relative to the first.
    for (double shift : {14.0, -6.0}) {
        canvas.save();
        canvas.translate(50 + shift * 0.4, 52 + shift);
        canvas.rotate(-0.6);
        canvas.move_to(-46, 0).curve_to(-40, -13, 40, -13, 46, 0).curve_to(40, 12, -40, 12, -46, 0).close();
        canvas.fill({0, -12}, Color(0xE5AB66), {0, 12}, dark_crust.mix(crust, 0.5));
        for (double x = -30; x <= 28; x += 14)
            canvas.move_to(x, 3).line_to(x + 8, -6).stroke(Color(0xFBE3B8), 3.4);
        canvas.restore();
    }
}

void draw_croissant(Canvas& canvas) {
    // Five rolled parts along an arc, the middle one on top.
    for (int part : {0, 4, 1, 3, 2}) {
        // Angles are in radians from the top of a circle of radius 40 around 50, 82. part % 4 is
        // zero only for 0 and 4, the tips, which are the smallest and narrowest. Part 0 has angle
        // -1.08 and sits at about 14.7, 63.1; part 2 sits at 50, 42.
        const double angle = (part - 2) * 0.54, size = part == 2 ? 20 : part % 4 ? 16.5 : 9.5;
        canvas.save();
        canvas.translate(50 + 40 * std::sin(angle), 82 - 40 * std::cos(angle));
        canvas.rotate(angle);
        canvas.ellipse(0, 0, part % 4 ? 15 : 13, size)
            .fill({0, -size}, Color(0xEDB56C), {0, size}, dark_crust.mix(crust, 0.4), true);
        canvas.stroke(dark_crust.faded(0.55), 1.2);
        canvas.move_to(-5, -size * 0.6)
            .curve_to(-8, -size * 0.1, -8, size * 0.2, -5, size * 0.6)
            .stroke(Color(0xFAD9A0, 0.8), 2);
        canvas.restore();
    }
}

void draw_sweet_bun(Canvas& canvas) {
    canvas.ellipse(50, 66, 42, 20).fill(crust);
    canvas.move_to(10, 62).curve_to(12, 22, 88, 22, 90, 62).curve_to(80, 74, 20, 74, 10, 62).close();
    canvas.fill({0, 28}, Color(0xFBE7D3), {0, 74}, Color(0xF3C5B4));
    for (double x : {22.0, 36.0, 50.0, 64.0, 78.0})
        canvas.move_to(50 + (x - 50) * 0.25, 34)
            .curve_to(x, 42, x, 54, x + (x - 50) * 0.1, 66)
            .stroke(Color(0xDE9C86), 2.2);
}

void draw_cookies(Canvas& canvas) {
    // The chips are offsets from the cookie's centre, so both cookies carry the same pattern. The
    // farthest lies about 16.6 out, well within the radius of 27.
    for (const Pixel at : {Pixel{36, 62}, Pixel{62, 46}}) {
        canvas.circle(at.x, at.y, 27)
            .fill({0, at.y - 27}, Color(0xE9B271), {0, at.y + 27}, Color(0xC98445), true);
        canvas.stroke(dark_crust.faded(0.4), 1.2);
        for (const Pixel chip :
             {Pixel{-12, -8}, Pixel{4, -15}, Pixel{14, -2}, Pixel{-3, 2}, Pixel{-14, 9}, Pixel{8, 13}})
            canvas.ellipse(at.x + chip.x, at.y + chip.y, 3.6, 3).fill(Color(0x5B3522));
    }
}

void draw_cake(Canvas& canvas) {
    canvas.ellipse(50, 84, 46, 7).fill(Color(0xE4E8F0));
    canvas.move_to(14, 50).line_to(86, 50).line_to(86, 80).line_to(14, 80).close();
    canvas.fill(Color(0xF2C98E));
    canvas.rectangle(14, 62, 72, 6).fill(Color(0xE46B7F));
    canvas.move_to(14, 56).curve_to(14, 34, 86, 34, 86, 56);
    // The icing's lower edge is built from right to left in six drips, each 12 wide, and must
    // arrive exactly at x 14, where the path began. The control points at y 64 pull each drip down
    // to 62, the top of the filling.
    for (double x = 86; x > 14; x -= 12) canvas.curve_to(x, 64, x - 12, 64, x - 12, 56);
    canvas.close().fill(Color(0xFFF6EC));
    for (double x : {30.0, 50.0, 70.0}) {
        canvas.circle(x, 36, 6).fill(Color(0xD93A4E));
        canvas.circle(x - 2, 34, 1.6).fill(white.faded(0.8));
    }
}

void draw_muffin(Canvas& canvas) {
    canvas.move_to(26, 56).line_to(74, 56).line_to(67, 90).line_to(33, 90).close();
    canvas.fill(Color(0x7AA7E0));
    for (double x : {36.0, 45.5, 54.5, 64.0})
        canvas.move_to(x, 58).line_to(50 + (x - 50) * 0.78, 89).stroke(white.faded(0.5), 2);
    canvas.move_to(20, 58)
        .curve_to(12, 44, 24, 36, 30, 36)
        .curve_to(32, 20, 68, 20, 70, 36)
        .curve_to(76, 36, 88, 44, 80, 58)
        .close();
    canvas.fill({0, 24}, Color(0xE9B271), {0, 58}, crust);
    for (const Pixel at : {Pixel{36, 44}, Pixel{50, 34}, Pixel{62, 46}, Pixel{46, 50}})
        canvas.circle(at.x, at.y, 3.4).fill(Color(0x5E6FC9));
}

void draw_doughnut(Canvas& canvas) {
    canvas.circle(50, 54, 36).fill(crust);
    canvas.circle(50, 51, 34).fill({0, 18}, Color(0xF7A8BC), {0, 86}, Color(0xEC7F9C));
    canvas.circle(50, 53, 12).fill(Color(0xB9763B));
    canvas.circle(50, 55, 10.5).fill(Color(0xFFF4E6));
    const std::array colors{0xFFFFFFu, 0xFFD25Eu, 0x6EC6F0u, 0x8CD790u};
    // Steps of 2.4 radians scatter the sprinkles without lining them up, and the radius cycles
    // through 18, 23 and 28. With a length of 3 they stay between the hole, radius 12, and the
    // edge of the glaze at 34.
    for (int n = 0; n < 14; n++) {
        const double angle = n * 2.4, radius = 18 + n % 3 * 5;
        const double x = 50 + radius * std::cos(angle), y = 51 + radius * std::sin(angle);
        canvas.move_to(x, y).line_to(x + 3 * std::cos(n), y + 3 * std::sin(n)).stroke(pick(colors, n), 2.2);
    }
}

void draw_sandwich(Canvas& canvas) {
    canvas.rounded(12, 68, 76, 16, 8).fill(crust);
    canvas.rounded(10, 62, 80, 8, 4).fill(Color(0xE88B6B));
    canvas.move_to(8, 60);
    // Six waves of 14 lead from x 8 to exactly 92, where the straight upper edge takes over;
    // another step would have to divide those 84 units evenly.
    for (double x = 8; x < 92; x += 14) canvas.curve_to(x + 3, 68, x + 11, 68, x + 14, 60);
    canvas.line_to(92, 54).line_to(8, 54).close().fill(Color(0x7CC36A));
    canvas.rounded(12, 50, 76, 7, 3).fill(Color(0xFFD25E));
    canvas.move_to(10, 52).curve_to(10, 22, 90, 22, 90, 52).close();
    canvas.fill({0, 26}, Color(0xEDB56C), {0, 52}, crust);
    for (const Pixel at : {Pixel{34, 38}, Pixel{48, 34}, Pixel{62, 38}, Pixel{72, 43}, Pixel{26, 44}})
        canvas.ellipse(at.x, at.y, 2.4, 1.5).fill(Color(0xFFF1D6));
}

void draw_coffee(Canvas& canvas) {
    canvas.ellipse(46, 86, 40, 6).fill(Color(0xDDE3EC));
    // The handle is an arc open to the left, from -1.5 to 1.5 radians. It precedes the cup, which
    // is painted over the places where the two meet.
    canvas.arc(72, 62, 11, -1.5, 1.5).stroke(Color(0xF1F4F9), 6);
    canvas.move_to(16, 46)
        .line_to(76, 46)
        .curve_to(76, 74, 66, 86, 46, 86)
        .curve_to(26, 86, 16, 74, 16, 46)
        .close();
    canvas.fill({16, 0}, white, {76, 0}, Color(0xDCE3EE));
    canvas.ellipse(46, 46, 30, 7).fill(Color(0xEDF1F7));
    canvas.ellipse(46, 46.5, 26, 5).fill(Color(0x7B4A2B));
    for (double x : {36.0, 48.0, 60.0})
        canvas.move_to(x, 36).curve_to(x - 6, 29, x + 6, 23, x, 14).stroke(Color(0x9AA6B8, 0.6), 2.6);
}

// Juice, water and syrup share this bottle. Its label is centred at 50, 62, and the callers paint
// their emblem around that point afterwards, so moving the label means moving three emblems.
void draw_bottle(Canvas& canvas, Color drink, Color cap, Color label) {
    canvas.rounded(40, 6, 20, 10, 3).fill(cap);
    canvas.move_to(42, 16)
        .line_to(58, 16)
        .curve_to(58, 28, 72, 30, 72, 44)
        .line_to(72, 86)
        .curve_to(72, 94, 28, 94, 28, 86)
        .line_to(28, 44)
        .curve_to(28, 30, 42, 28, 42, 16)
        .close();
    canvas.fill({28, 0}, drink.mix(white, 0.35), {72, 0}, drink);
    canvas.rectangle(28, 50, 44, 24).fill(label);
    canvas.move_to(35, 40).line_to(35, 84).stroke(white.faded(0.45), 3);
}

void draw_juice(Canvas& canvas) {
    draw_bottle(canvas, Color(0xF6A02C), Color(0x4CA56B), Color(0xFFF6E3));
    canvas.circle(50, 62, 9).fill(Color(0xF6A02C));
    canvas.circle(50, 62, 7).fill(Color(0xFFC869));
    for (int n = 0; n < 6; n++)
        canvas.move_to(50, 62)
            .line_to(50 + 6.5 * std::cos(n * 1.047), 62 + 6.5 * std::sin(n * 1.047))
            .stroke(Color(0xFFF0D0), 1);
}

void draw_water(Canvas& canvas) {
    draw_bottle(canvas, Color(0x8FCBEC), Color(0x3C7DD9), Color(0xF4FAFF));
    canvas.move_to(50, 53)
        .curve_to(56, 60, 58, 63, 58, 66)
        .curve_to(58, 73, 42, 73, 42, 66)
        .curve_to(42, 63, 44, 60, 50, 53)
        .close();
    canvas.fill(Color(0x3C9BE0));
}

void draw_pills(Canvas& canvas) {
    canvas.rounded(16, 30, 46, 56, 5).fill({16, 0}, white, {62, 0}, Color(0xE3E9F2), true);
    canvas.stroke(Color(0xC9D2DF), 1);
    canvas.rectangle(16, 42, 46, 14).fill(Color(0x2FA37A));
    canvas.rounded(34, 64, 10, 3.4, 1).fill(Color(0x2FA37A));
    canvas.rounded(37.3, 60.7, 3.4, 10, 1).fill(Color(0x2FA37A));
    // The capsule is drawn around its own middle, then placed and turned as a whole. Its ends are
    // half circles of radius 8 centred at -9 and 9; the red half uses the same centre and radius
    // on the right and so follows that end exactly.
    canvas.save();
    canvas.translate(72, 72);
    canvas.rotate(-0.5);
    canvas.rounded(-17, -8, 34, 16, 8).fill(Color(0xF7F9FC));
    canvas.move_to(0, -8)
        .line_to(9, -8)
        .arc(9, 0, 8, -M_PI / 2, M_PI / 2)
        .line_to(0, 8)
        .close()
        .fill(Color(0xE4584D));
    // The outline is laid down again because the red half has replaced the first path, and it
    // comes last so that it rings both halves.
    canvas.rounded(-17, -8, 34, 16, 8).stroke(ink.faded(0.2), 1);
    canvas.restore();
    canvas.circle(78, 48, 8).fill(Color(0xFFF0C9), true);
    canvas.stroke(Color(0xE2C27B), 1);
    canvas.move_to(73, 48).line_to(83, 48).stroke(Color(0xE2C27B), 1.2);
}

void draw_syrup(Canvas& canvas) {
    draw_bottle(canvas, Color(0xA4552F), Color(0xF4F6FA), Color(0xFDF9F2));
    canvas.rounded(46.5, 54, 7, 16, 1).fill(Color(0x2FA37A));
    canvas.rounded(42, 58.5, 16, 7, 1).fill(Color(0x2FA37A));
}

void draw_cream(Canvas& canvas) {
    canvas.move_to(26, 14).line_to(74, 14).line_to(66, 74).line_to(34, 74).close();
    canvas.fill({26, 0}, white, {74, 0}, Color(0xDDE9F4), true);
    canvas.stroke(Color(0xC3D3E2), 1);
    canvas.rounded(25, 10, 50, 7, 2).fill(Color(0xC9D8E6));
    canvas.rounded(36, 74, 28, 15, 3).fill(Color(0x4FA3DB));
    canvas.circle(50, 42, 12).fill(Color(0xFFC857));
    for (int n = 0; n < 8; n++) {
        const double angle = n * M_PI / 4;
        canvas.move_to(50 + 15 * std::cos(angle), 42 + 15 * std::sin(angle))
            .line_to(50 + 19 * std::cos(angle), 42 + 19 * std::sin(angle))
            .stroke(Color(0xFFC857), 2.4);
    }
}

void draw_plaster(Canvas& canvas) {
    // The second strip crosses over the first at the mirrored angle. Moving to 50, 52 before
    // turning makes each strip turn about its own middle, where the pad lies.
    for (double angle : {0.7, -0.7}) {
        canvas.save();
        canvas.translate(50, 52);
        canvas.rotate(angle);
        canvas.rounded(-42, -13, 84, 26, 13).fill(Color(0xF0BE93), true);
        canvas.stroke(Color(0xD99F70), 1);
        canvas.rounded(-14, -13, 28, 26, 2).fill(Color(0xFCE7D2));
        for (double x : {-30.0, -22.0, 22.0, 30.0})
            for (double y : {-4.0, 4.0}) canvas.circle(x, y, 1.4).fill(Color(0xD99F70));
        canvas.restore();
    }
}

void draw_cross(Canvas& canvas) {
    canvas.rounded(36, 12, 28, 76, 7).fill(Color(0x1FA37A));
    canvas.rounded(12, 36, 76, 28, 7).fill(Color(0x1FA37A));
    canvas.move_to(50, 30)
        .curve_to(60, 38, 62, 56, 50, 70)
        .curve_to(38, 56, 40, 38, 50, 30)
        .close()
        .fill(white.faded(0.9));
}

void draw_gift(Canvas& canvas) {
    canvas.rounded(16, 46, 68, 44, 4).fill({0, 46}, Color(0x6C8CFF), {0, 90}, Color(0x3D62E6));
    canvas.rounded(11, 34, 78, 16, 4).fill(Color(0x7D9AFF));
    canvas.rectangle(43, 34, 14, 56).fill(Color(0xFFD25E));
    // Each loop starts and ends at 50, 34 and is only stroked, so the background shows through it.
    // The knot comes last and hides the joins.
    for (double side : {-1.0, 1.0}) {
        canvas.move_to(50, 34)
            .curve_to(50 + side * 6, 14, 50 + side * 30, 8, 50 + side * 28, 24)
            .curve_to(50 + side * 27, 32, 50 + side * 14, 35, 50, 34)
            .close();
        canvas.stroke(Color(0xFFC23C), 5);
    }
    canvas.circle(50, 33, 5).fill(Color(0xF5AE1F));
}

void draw_pizza(Canvas& canvas, bool from_the_sea) {
    canvas.circle(50, 52, 40).fill({0, 12}, Color(0xE5A55C), {0, 92}, dark_crust.mix(crust, 0.6));
    canvas.circle(50, 52, 33.5).fill(Color(0xE2603F));
    canvas.circle(50, 52, 32).fill(Color(0xFFD27A));
    for (const Pixel at :
         {Pixel{38, 36}, Pixel{64, 40}, Pixel{32, 60}, Pixel{54, 70}, Pixel{70, 62}, Pixel{50, 50}}) {
        if (from_the_sea) {  // a shrimp in place of a slice of tomato
            // The x position doubles as the starting angle in radians, which turns each shrimp
            // another way: 38 is about 0.3 past six full turns, 64 about 1.17 past ten. The pale
            // stripe starts and stops 0.6 inside the body's sweep of 4.4.
            canvas.arc(at.x, at.y, 4.8, at.x, at.x + 4.4).stroke(Color(0xEE7650), 4.6);
            canvas.arc(at.x, at.y, 4.8, at.x + 0.6, at.x + 3.8).stroke(Color(0xFCC3A6), 1.3);
            continue;
        }
        canvas.circle(at.x, at.y, 6.2).fill(Color(0xD8432F));
        canvas.circle(at.x - 1, at.y - 1, 4.4).fill(Color(0xEC6A50));
    }
    for (const Pixel at : {Pixel{52, 32}, Pixel{42, 50}, Pixel{62, 54}, Pixel{42, 72}, Pixel{74, 50}}) {
        canvas.move_to(at.x - 5, at.y).curve_to(at.x - 2, at.y - 5, at.x + 3, at.y - 4, at.x + 5, at.y + 1);
        canvas.curve_to(at.x + 1, at.y + 4, at.x - 3, at.y + 4, at.x - 5, at.y).fill(Color(0x4E9E57));
    }
    // Each cut is a full diameter, so four of them, 45 degrees apart, give eight slices. x and y
    // are offsets from the centre, taken off for one end and added for the other.
    for (int cut = 0; cut < 4; cut++) {
        const double x = 33 * std::cos(cut * M_PI / 4 + 0.2), y = 33 * std::sin(cut * M_PI / 4 + 0.2);
        canvas.move_to(50 - x, 52 - y).line_to(50 + x, 52 + y).stroke(Color(0xC98445, 0.55), 1.2);
    }
}

void draw_flat_bread(Canvas& canvas) {
    canvas.rounded(8, 40, 84, 44, 16).fill(dark_crust.mix(crust, 0.6));
    canvas.rounded(8, 34, 84, 42, 16).fill({0, 34}, Color(0xF1C583), {0, 76}, Color(0xDFA45A));
    // Whole-number division lays the twelve dimples out in three rows of four, the middle row
    // shifted by 6. n = 6 is column 2 of row 1: x is 20 + 40 + 6 = 66 and y is 55.
    for (int n = 0; n < 12; n++)
        canvas.ellipse(20 + n % 4 * 20 + n / 4 % 2 * 6, 44 + n / 4 * 11, 4, 2.6).fill(Color(0xC68745, 0.7));
    for (const Pixel at : {Pixel{30, 48}, Pixel{54, 43}, Pixel{70, 58}, Pixel{42, 63}}) {
        canvas.move_to(at.x - 7, at.y + 3).line_to(at.x + 7, at.y - 3).stroke(Color(0x4E7F49), 1.6);
        // 0.43 is the slope of the stem, 3 up for 7 across, so each leaf starts on the stem
        // whatever its offset.
        for (double leaf : {-4.0, 0.0, 4.0})
            canvas.move_to(at.x + leaf, at.y - leaf * 0.43)
                .line_to(at.x + leaf - 1, at.y - leaf * 0.43 - 4)
                .stroke(Color(0x5E9A57), 1.5);
    }
}

void draw_bicycle(Canvas& canvas) {
    const Color frame(0x2FB5A6), metal(0x7D8798);
    for (double x : {22.0, 78.0}) {
        canvas.circle(x, 70, 19).stroke(tyre, 3.4);
        for (int spoke = 0; spoke < 8; spoke++)
            canvas.move_to(x, 70)
                .line_to(x + 17 * std::cos(spoke * M_PI / 4), 70 + 17 * std::sin(spoke * M_PI / 4))
                .stroke(Color(0xC3CAD6), 0.8);
        canvas.circle(x, 70, 2.6).fill(metal);
    }
    canvas.move_to(22, 70).line_to(36, 42).line_to(68, 40).line_to(47, 70).line_to(22, 70).stroke(frame, 3.6);
    canvas.move_to(47, 70).line_to(34, 36).stroke(frame, 3.6);
    canvas.move_to(78, 70).line_to(66, 30).stroke(frame, 3.6);
    canvas.rounded(25, 31, 18, 5, 2.5).fill(Color(0x8A5A33));
    canvas.move_to(66, 30).curve_to(62, 24, 58, 26, 56, 29).stroke(metal, 3);
    canvas.circle(47, 70, 5).fill(metal);
    canvas.move_to(70, 26).line_to(90, 26).line_to(86, 42).line_to(73, 42).close().fill(Color(0xD9A866));
    for (double y : {31.0, 36.0}) canvas.move_to(71, y).line_to(89, y).stroke(dark_crust.faded(0.6), 1.2);
}

void draw_trophy(Canvas& canvas) {
    for (double side : {-1.0, 1.0})
        canvas.move_to(50 + side * 22, 22)
            .curve_to(50 + side * 44, 18, 50 + side * 42, 48, 50 + side * 16, 50)
            .stroke(Color(0xF0B429), 5);
    canvas.move_to(26, 12)
        .line_to(74, 12)
        .curve_to(74, 44, 66, 58, 50, 60)
        .curve_to(34, 58, 26, 44, 26, 12)
        .close();
    canvas.fill({26, 0}, Color(0xFFD966), {74, 0}, Color(0xF0AE1F));
    canvas.rectangle(46, 58, 8, 16).fill(Color(0xE09C18));
    canvas.rounded(32, 72, 36, 18, 3).fill(Color(0x5A4632));
    canvas.rounded(40, 78, 20, 6, 1.5).fill(Color(0xFFD966));
    canvas.move_to(34, 18).curve_to(34, 36, 37, 44, 42, 50).stroke(white.faded(0.6), 3);
}

void draw_tablet(Canvas& canvas) {
    canvas.rounded(6, 20, 80, 62, 7).fill(ink);
    canvas.rounded(12, 26, 68, 50, 3).fill(Color(0xFDFDFB));
    canvas.move_to(18, 64)
        .curve_to(28, 34, 38, 70, 48, 48)
        .curve_to(54, 36, 60, 52, 66, 44)
        .stroke(Color(0xE8637F), 3.4);
    canvas.circle(28, 38, 6).fill(Color(0xFFD25E));
    // The pen's tip stands at 66, 44, the last point of the curve drawn on the screen, so the two
    // have to move together.
    canvas.move_to(66, 44).line_to(92, 12).stroke(Color(0x3C7DD9), 5);
    canvas.move_to(66, 44).line_to(69, 40.4).stroke(ink, 3);
}

void draw_phone(Canvas& canvas) {
    canvas.rounded(28, 6, 44, 88, 8).fill(ink);
    canvas.rounded(31, 10, 38, 80, 5).fill({31, 10}, Color(0x7FB2FF), {69, 90}, Color(0xB58CF0));
    canvas.rounded(43, 12.5, 14, 4, 2).fill(ink);
    canvas.circle(50, 42, 10).fill(white.faded(0.85));
    canvas.rounded(37, 62, 26, 4, 2).fill(white.faded(0.7));
    canvas.rounded(41, 70, 18, 4, 2).fill(white.faded(0.5));
}

void draw_television(Canvas& canvas) {
    canvas.rounded(4, 18, 92, 58, 4).fill(ink);
    canvas.rectangle(8, 22, 84, 48).fill({8, 22}, Color(0x8FD3F4), {92, 70}, Color(0xFFC7A0));
    canvas.circle(68, 40, 8).fill(Color(0xFFF1C9));
    canvas.move_to(8, 70)
        .line_to(8, 60)
        .curve_to(26, 42, 40, 60, 54, 58)
        .curve_to(70, 50, 80, 52, 92, 62)
        .line_to(92, 70)
        .close();
    canvas.fill(Color(0x4C9C86));
    canvas.rounded(30, 82, 40, 4, 2).fill(ink);
    canvas.rectangle(46, 76, 8, 7).fill(ink);
}

void draw_bag(Canvas& canvas) {
    // With y growing downwards, pi to 2 pi is the upper half of the circle. Its ends at y 34 lie
    // below the bag's top edge at 32 and are covered by the bag.
    canvas.arc(50, 34, 13, M_PI, 2 * M_PI).stroke(dark_crust, 3.4);
    canvas.move_to(20, 32).line_to(80, 32).line_to(84, 90).line_to(16, 90).close();
    canvas.fill({0, 32}, Color(0xE8C08C), {0, 90}, Color(0xD3A265));
    canvas.move_to(50, 74)
        .curve_to(30, 62, 36, 46, 50, 56)
        .curve_to(64, 46, 70, 62, 50, 74)
        .close()
        .fill(white.faded(0.85));
}

void draw_parcel(Canvas& canvas) {
    canvas.move_to(50, 12).line_to(92, 30).line_to(50, 48).line_to(8, 30).close().fill(Color(0xE9C08A));
    canvas.move_to(8, 30).line_to(50, 48).line_to(50, 94).line_to(8, 74).close().fill(Color(0xD09E60));
    canvas.move_to(92, 30).line_to(50, 48).line_to(50, 94).line_to(92, 74).close().fill(Color(0xBC8849));
    // The tape crosses the lid and folds over its front right edge. That edge drops 18 over 42
    // units, so at x 78 it lies at y 36 and at x 68 at 40.3; from there the strip hangs down by 14
    // on both sides.
    canvas.move_to(26, 22.3)
        .line_to(36, 18)
        .line_to(78, 36)
        .line_to(78, 50)
        .line_to(68, 54.3)
        .line_to(68, 40.3)
        .close()
        .fill(Color(0xF7E3C2));
    canvas.move_to(16, 62).line_to(32, 69).stroke(white.faded(0.8), 2.4);
    canvas.move_to(16, 67).line_to(27, 72).stroke(white.faded(0.8), 2.4);
}

}  // namespace

// The switch has no default, so a new value added to Goods without a case would leave nothing but
// the shadow.
void draw_goods(Canvas& canvas, Goods goods) {
    // Flat bread rests higher than a bottle; a sign hangs and rests on nothing.
    const bool flat_below = goods == Goods::loaf || goods == Goods::sweet_bun || goods == Goods::sandwich ||
                            goods == Goods::pills || goods == Goods::croissant || goods == Goods::flat_bread;
    if (goods != Goods::cross && goods != Goods::plaster) ground_shadow(canvas, 50, flat_below ? 86 : 91, 80);
    switch (goods) {
        case Goods::loaf:
            return draw_loaf(canvas);
        case Goods::baguette:
            return draw_baguettes(canvas);
        case Goods::croissant:
            return draw_croissant(canvas);
        case Goods::sweet_bun:
            return draw_sweet_bun(canvas);
        case Goods::cookie:
            return draw_cookies(canvas);
        case Goods::cake:
            return draw_cake(canvas);
        case Goods::muffin:
            return draw_muffin(canvas);
        case Goods::doughnut:
            return draw_doughnut(canvas);
        case Goods::sandwich:
            return draw_sandwich(canvas);
        case Goods::coffee:
            return draw_coffee(canvas);
        case Goods::juice:
            return draw_juice(canvas);
        case Goods::water:
            return draw_water(canvas);
        case Goods::pills:
            return draw_pills(canvas);
        case Goods::syrup:
            return draw_syrup(canvas);
        case Goods::cream:
            return draw_cream(canvas);
        case Goods::plaster:
            return draw_plaster(canvas);
        case Goods::cross:
            return draw_cross(canvas);
        case Goods::pizza:
            return draw_pizza(canvas, false);
        case Goods::sea_pizza:
            return draw_pizza(canvas, true);
        case Goods::flat_bread:
            return draw_flat_bread(canvas);
        case Goods::bicycle:
            return draw_bicycle(canvas);
        case Goods::tablet:
            return draw_tablet(canvas);
        case Goods::trophy:
            return draw_trophy(canvas);
        case Goods::gift:
            return draw_gift(canvas);
        case Goods::phone:
            return draw_phone(canvas);
        case Goods::television:
            return draw_television(canvas);
        case Goods::bag:
            return draw_bag(canvas);
        case Goods::parcel:
            return draw_parcel(canvas);
    }
}

// ---- Scenery

void draw_palm(Canvas& canvas) {
    canvas.move_to(46, 100)
        .curve_to(50, 74, 50, 56, 56, 34)
        .line_to(61, 35)
        .curve_to(57, 60, 57, 78, 56, 100)
        .close();
    canvas.fill(Color(0xB08A5E));
    // Every leaf springs from 58, 34 and ends at its tip; the distance to the tip carries its
    // sign, so one formula serves both sides. For the tip at 98, 30 the first control point is 74,
    // 14. Leaves overlap in the order of this list.
    const std::array leaves{Pixel{16, 34}, Pixel{24, 16}, Pixel{50, 6}, Pixel{84, 12},
                            Pixel{98, 30}, Pixel{92, 52}, Pixel{22, 54}};
    for (size_t n = 0; n < leaves.size(); n++) {
        const Pixel tip = leaves[n];
        canvas.move_to(58, 34)
            .curve_to(58 + (tip.x - 58) * 0.4, tip.y - 16, tip.x, tip.y - 8, tip.x, tip.y)
            .curve_to(tip.x - (tip.x - 58) * 0.3, tip.y - 3, 58 + (tip.x - 58) * 0.3, 30, 58, 34)
            .close();
        canvas.fill(n % 2 ? Color(0x58A66B) : Color(0x479159));
    }
}

void draw_confetti(Canvas& canvas, double width, double height, unsigned seed) {
    const std::array colors{0xFFD25Eu, 0xFF8FA3u, 0x7FD6C2u, 0xFFFFFFu, 0x9DB8FFu};
    for (int n = 0; n < 60; n++) {
        // One number per piece supplies everything but the colour, by taking remainders in turn.
        // For 1000000 the remainder by 1009 is 81, so x is 0.08 of the width; the quotient 991
        // puts y at 0.994 of the height; the remainder by 31 is 2, a turn of 0.4 radians. Both
        // fractions stay below 1, so the centres fall inside the area.
        const unsigned number = world::chance(n, static_cast<int>(seed), 61);
        canvas.save();
        canvas.translate(number % 1009 / 1009.0 * width, number / 1009 % 997 / 997.0 * height);
        canvas.rotate(number % 31 * 0.2);
        canvas.rounded(-4, -2, 8, 4, 1.2).fill(pick(colors, static_cast<unsigned>(n)).faded(0.85));
        canvas.restore();
    }
}

}  // namespace server
