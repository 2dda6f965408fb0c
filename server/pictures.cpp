/*
 * Paints the demo world's pictures from database rows: faces, vehicles and their papers, shops,
 * goods, raffles, campaigns and parcels. A draw method for one kind of record runs its query
 * through each(), derives colours and shapes from the id and the folded texts, and hands add() a
 * file name, a size and a drawing. add() paints and writes just the files that are not there yet,
 * so a second run fills gaps. At the first start the whole set is made in a folder beside the real
 * one and moved into place when complete.
 */
#include "server/pictures.h"

#include <array>
#include <cmath>
#include <filesystem>

#include "server/database.h"
#include "server/disk.h"
#include "server/illustrations.h"
#include "server/world.h"

namespace server {

namespace {

// In the mixes below white lightens a colour and ink darkens it.
constexpr Color white(0xFFFFFF), ink(0x2B3140), pale_line(0xD9DEE7), brand(0x1557FF);

// One record's number decides its colours, so they stay the same.
unsigned number_of(const std::string& id, unsigned salt) {
    // A different salt gives the same record another number for another purpose. People use 71
    // both for their profile and on their cards, which must show the same face. An id that is no
    // number counts as 0.
    return world::chance(std::atoi(id.c_str()), 0, salt);
}

Color soft_color(unsigned number) {
    static constexpr std::array colors{0xDCE8FFu, 0xFFE6D5u, 0xD9F2E6u, 0xEFE3FBu,
                                       0xFFF0CCu, 0xFBDFE6u, 0xD8F0F5u};
    // Number 9 takes index 2, for instance. Adding or reordering colours repaints nearly
    // everything that is drawn anew, while files already written keep the old ones.
    return Color(colors[number % colors.size()]);
}

// Holds nothing but the folder. The kinds write files with different names and read nothing from
// each other, so their order in draw_all is free.
class Pictures {
  public:
    explicit Pictures(std::string folder) : folder_(std::move(folder)) {}

    void draw_all() {
        draw_people();
        draw_vehicle_types();
        draw_vehicles();
        draw_businesses();
        draw_items();
        draw_raffles();
        draw_campaigns();
        draw_parcels();
    }

    void draw_vehicle_types() {
        each("SELECT ID, FOLD(VTYPE) AS TYPE FROM Vehicle_Types", [&](auto value) {
            static constexpr std::array paints{0x4A86E8u, 0x49A877u, 0xF08A3Cu, 0x9A7BD8u};
            // The bare id, not number_of: consecutive ids then differ in paint. Ids 3, 4 and 5
            // take indexes 3, 0 and 1.
            const Color paint(paints[static_cast<size_t>(std::atoi(value("ID").c_str())) % paints.size()]);
            add("icon_vehicle_type__" + value("ID") + ".png", 210, 210, [&](Canvas& canvas) {
                draw_in(canvas, {5, 52, 1}, [&] { draw_vehicle(canvas, body_of(value("TYPE")), paint); });
            });
        });
    }

  private:
    template <class Drawing>
    void add(const std::string& name, int width, int height, Drawing drawing) {
        // The check comes before the painting, so an existing picture costs no more than the
        // query. It also means that a changed drawing shows up only after its old file has been
        // deleted.
        const std::string path = folder_ + "/" + name;
        if (std::filesystem::exists(path)) return;
        // The ending of the name decides the format, so a caller must match it to what the picture
        // needs: the icons are png, the rest jpeg.
        const bool png = name.ends_with(".png");
        Canvas canvas(width, height, png);
        // Runs before add returns, which is why the callers' drawings may capture their local
        // variables by reference.
        drawing(canvas);
        write_file(path, png ? canvas.png() : canvas.jpeg(90));
    }

    template <class Work>
    static void each(const std::string& sql, Work work) {
        // All rows are read before the first one is worked on. The value function passed to work
        // refers to the current row and must not be kept beyond the call.
        const Rows rows = Database::local().run(sql);
        for (size_t row = 0; row < rows.rows.size(); row++)
            work([&](const char* column) { return rows.get(column, row); });
    }

    // Lighter at the top, slightly darker at the bottom.
    static void background(Canvas& canvas, Color color) {
        canvas.rectangle(0, 0, canvas.width(), canvas.height())
            .fill({0, 0}, color.mix(white, 0.45), {0, double(canvas.height())}, color.mix(ink, 0.04));
    }

    // ---- People

    static bool has_long_hair(const std::string& first_name) {
        // A guess from the last letter, which expects a folded name since capitals are not tested.
        // The check for empty protects back(), as a vehicle without a driver has no name.
        return !first_name.empty() && (first_name.back() == 'a' || first_name.back() == 'i');
    }

    void draw_people() {
        each("SELECT ID, FOLD(FIRST_NAME) AS NAME FROM Users", [&](auto value) {
            const unsigned seed = number_of(value("ID"), 71);
            add("Profile__" + value("ID") + ".jpg", 300, 300, [&](Canvas& canvas) {
                // There are seven soft colours, so dividing by seven first makes the background
                // depend on more than the seed's remainder. Seed 15 gives 2. draw_card divides the
                // same way, so the photo on a licence has the background of the profile.
                background(canvas, soft_color(seed / 7));
                canvas.circle(150, 165, 128).fill(white.faded(0.35));
                draw_in(canvas, {15, 32, 2.7},
                        [&] { draw_person(canvas, seed, has_long_hair(value("NAME"))); });
            });
        });
    }

    // ---- Vehicles

    static Body body_of(const std::string& folded_type) {
        // The order decides when several words occur: a type with both "mot" and "van" is a
        // scooter. An unknown or empty type becomes a sedan.
        if (folded_type.find("mot") != std::string::npos) return Body::scooter;
        if (folded_type.find("van") != std::string::npos || folded_type.find("suv") != std::string::npos)
            return Body::van;
        return Body::sedan;
    }

    // Looks for stems of Spanish and English words, so "roj" finds both rojo and roja. The first
    // hit in the list wins, which is why the short "gr" has to stand after "negr", "green" and
    // "gris": "negro" and "green" contain it too.
    static Color paint_of(const std::string& folded_color, unsigned number) {
        struct Paint {
            const char* part;
            unsigned color;
        };
        static constexpr Paint paints[] = {
            {"blanc", 0xE9EDF3},  {"white", 0xE9EDF3},  {"negr", 0x454D5C},    {"black", 0x454D5C},
            {"roj", 0xE0574A},    {"red", 0xE0574A},    {"azul", 0x4A86E8},    {"blue", 0x4A86E8},
            {"verde", 0x49A877},  {"green", 0x49A877},  {"plat", 0xB4BDCB},    {"silver", 0xB4BDCB},
            {"gris", 0x8E98A8},   {"gr", 0x8E98A8},     {"amarill", 0xF2BE3E}, {"yellow", 0xF2BE3E},
            {"naranj", 0xF08A3C}, {"orange", 0xF08A3C},
        };
        for (const Paint& paint : paints)
            if (folded_color.find(paint.part) != std::string::npos) return Color(paint.color);
        // No word was found, or the colour is empty. Each of the nine colours stands in the list
        // twice, so all are equally likely for an even number. Number 20 falls on index 2, the
        // dark grey of "negr".
        return Color(paints[number % std::size(paints)].color);
    }

    // Painted from back to front, sky, sun, houses, palms and road, as later shapes cover earlier
    // ones. The vehicle is added by the caller on top.
    static void draw_street_scene(Canvas& canvas) {
        const double width = canvas.width(), height = canvas.height(), ground = height * 0.72;
        canvas.rectangle(0, 0, width, height).fill({0, 0}, Color(0xCFE8F8), {0, ground}, Color(0xF6FAFC));
        canvas.circle(width * 0.82, height * 0.2, 24).fill(Color(0xFFE9A8));
        for (int n = 0; n < 7; n++) {
            // The remainder varies the height of the houses between 46 and 101, the same way in
            // each picture: 46, 83, 64 and so on. At a width of 480 the first starts at -12 and
            // the last ends near 496, so the row has no gap at the edges.
            const double x = n * width / 6.5 - 12, top = ground - 46 - n * 37 % 56;
            canvas.rectangle(x, top, width / 7.4, ground - top).fill(Color(n % 2 ? 0xDFE6F0 : 0xE8EDF4));
            for (int window = 0; window < 6; window++)
                canvas.rounded(x + 10 + window % 3 * 17, top + 10 + window / 3 * 18, 8, 10, 1)
                    .fill(white.faded(0.8));
        }
        // The palms come before the road, which covers what reaches below the ground line.
        draw_in(canvas, {-14, ground - 128, 1.3}, [&] { draw_palm(canvas); });
        draw_in(canvas, {width - 96, ground - 104, 1.06}, [&] { draw_palm(canvas); });
        canvas.rectangle(0, ground, width, height - ground)
            .fill({0, ground}, Color(0xB9C0CC), {0, height}, Color(0xA2AAB8));
        canvas.rectangle(0, ground, width, 7).fill(Color(0xDDE1E8));
        for (double x = 12; x < width; x += 74)
            canvas.rounded(x, height - 22, 38, 4, 2).fill(white.faded(0.75));
    }

    void draw_vehicles() {
        // The left join keeps vehicles without a driver; their cards show a dash for the name.
        each(
            "SELECT Vehicles.ID, FOLD(CARTYPE1) AS TYPE, FOLD(COLOR) AS COLOR, LICENSEPLATE AS PLATE, "
            "MAKE||' '||MODEL AS CAR, YEAR,"
            " DRIVER_ID, FULL_NAME, FOLD(FIRST_NAME) AS NAME FROM Vehicles LEFT JOIN Users ON "
            "Users.ID=DRIVER_ID WHERE SAVED='T'",
            [&](auto value) {
                const std::string ending = "__" + value("ID") + ".jpg";
                // Type and paint are settled once, so the side view and the back view show the
                // same car.
                const Body body = body_of(value("TYPE"));
                const Color paint = paint_of(value("COLOR"), number_of(value("ID"), 72));
                add("vehicle_1" + ending, 480, 302, [&](Canvas& canvas) {
                    draw_street_scene(canvas);
                    draw_in(canvas, {62, 92, 1.78}, [&] { draw_vehicle(canvas, body, paint); });
                });
                add("vehicle_2" + ending, 480, 302, [&](Canvas& canvas) {
                    draw_street_scene(canvas);
                    draw_in(canvas, {137, 74, 2.06},
                            [&] { draw_vehicle_back(canvas, body, paint, value("PLATE")); });
                });
                // Two sets of facts: the circulation card and the insurance describe the car, the
                // other papers the driver.
                const Facts car{
                    {"Vehículo", value("CAR")}, {"Año", value("YEAR")}, {"Placa", value("PLATE")}};
                const Facts driver{{"Nombre", value("FULL_NAME")}, {"Placa", value("PLATE")}};
                // The salt and the hair rule of draw_people, or the cards would show a stranger.
                const Face face{number_of(value("DRIVER_ID"), 71), has_long_hair(value("NAME"))};
                add("circulation_front" + ending, 480, 302, [&](Canvas& canvas) {
                    draw_card(canvas, "Tarjeta de Circulación", Color(0x2E7D6B), car, nullptr);
                });
                add("circulation_back" + ending, 480, 302,
                    [](Canvas& canvas) { draw_card_back(canvas, Color(0x2E7D6B)); });
                // The tall format is for cards with a photo. Those without one are 302 high, and
                // papers 615, which draw_paper's fixed coordinates expect.
                add("concesion_front" + ending, 480, 762, [&](Canvas& canvas) {
                    draw_card(canvas, "Permiso de Servicio", Color(0x8A5A9E), driver, &face);
                });
                add("concesion_back" + ending, 480, 762,
                    [](Canvas& canvas) { draw_card_back(canvas, Color(0x8A5A9E)); });
                add("license_front" + ending, 480, 762, [&](Canvas& canvas) {
                    draw_card(canvas, "Licencia de Conducir", Color(0x3468B5), driver, &face);
                });
                add("license_back" + ending, 480, 762,
                    [](Canvas& canvas) { draw_card_back(canvas, Color(0x3468B5)); });
                add("antecedentes_front" + ending, 480, 615, [&](Canvas& canvas) {
                    draw_paper(canvas, "Constancia de Antecedentes", Color(0x5D6B85), driver);
                });
                add("insurance" + ending, 480, 615,
                    [&](Canvas& canvas) { draw_paper(canvas, "Póliza de Seguro", Color(0xC2573B), car); });
            });
    }

    // ---- Papers

    using Facts = std::vector<std::pair<std::string, std::string>>;
    // What draw_person needs to repeat a face. draw_card takes it by pointer, and null means a
    // card without a photo.
    struct Face {
        unsigned seed;
        bool long_hair;
    };

    // The common ground of fronts and backs: a rounded card with nine faint waves, 15 pixels
    // apart.
    static void card_ground(Canvas& canvas, Color color) {
        const double width = canvas.width(), height = canvas.height();
        canvas.clear(Color(0xE9ECF1));
        canvas.rounded(14, 14, width - 28, height - 28, 20)
            .fill({0, 0}, color.mix(white, 0.93), {0, height}, color.mix(white, 0.8));
        // The clip keeps the waves inside the rounded corners. It must be undone before the
        // outline, whose outer half would be cut off otherwise.
        canvas.save();
        canvas.rounded(14, 14, width - 28, height - 28, 20).clip();
        for (int n = 0; n < 9; n++)
            canvas.move_to(0, height * 0.5 + n * 15)
                .curve_to(width * 0.3, height * 0.3 + n * 15, width * 0.6, height * 0.8 + n * 15, width,
                          height * 0.45 + n * 15)
                .stroke(color.faded(0.12), 1.4);
        canvas.restore();
        canvas.rounded(14, 14, width - 28, height - 28, 20).stroke(color.faded(0.5), 1.5);
    }

    // Puts the name of each fact above its text and returns the height at which the next fact
    // would stand, so callers can place things below. Two facts from 430 in steps of 74 return
    // 578. An empty text becomes a dash.
    static double write_facts(Canvas& canvas, double x, double y, double step, const Facts& facts) {
        for (const auto& [name, text] : facts) {
            canvas.text(x, y, name, 14, Weight::normal, Color(0x7A8496));
            canvas.text(x, y + 24, text.empty() ? "-" : text, 21, Weight::bold, ink);
            y += step;
        }
        return y;
    }

    // Has two layouts. Without a face the facts start right below the title, and the seal has a
    // fixed place that suits the low card. With one, the photo takes the upper part, and seal and
    // signature follow the end of the facts.
    static void draw_card(Canvas& canvas, const std::string& title, Color color, const Facts& facts,
                          const Face* face) {
        card_ground(canvas, color);
        // The clip gives the title bar the round upper corners of the card.
        canvas.save();
        canvas.rounded(14, 14, canvas.width() - 28, canvas.height() - 28, 20).clip();
        canvas.rectangle(0, 0, canvas.width(), 74).fill(color);
        canvas.restore();
        canvas.text(36, 53, title, 24, Weight::bold, white);
        if (!face) {
            write_facts(canvas, 36, 108, 60, facts);
            return draw_seal(canvas, 392, 214, color);
        }
        canvas.rounded(130, 112, 220, 260, 14).fill(soft_color(face->seed / 7));
        // Cuts the person to the photo's frame. Without the restore the facts below would be cut
        // away as well.
        canvas.save();
        canvas.rounded(130, 112, 220, 260, 14).clip();
        draw_in(canvas, {130, 154, 2.2}, [&] { draw_person(canvas, face->seed, face->long_hair); });
        canvas.restore();
        // Two facts end at 578, which puts the signature line at 656. A third would move it to
        // 730, still above the card's edge at 748; a fourth would push it out, to 804.
        const double end = write_facts(canvas, 48, 430, 74, facts);
        draw_seal(canvas, 386, end + 30, color);
        canvas.move_to(52, end + 62)
            .curve_to(80, end + 10, 96, end + 90, 124, end + 44)
            .curve_to(140, end + 30, 150, end + 70, 190, end + 46)
            .stroke(Color(0x34507E), 2.6);
        canvas.move_to(48, end + 78).line_to(230, end + 78).stroke(pale_line.mix(ink, 0.2), 1.2);
    }

    static void draw_card_back(Canvas& canvas, Color color) {
        card_ground(canvas, color);
        const double width = canvas.width(), height = canvas.height();
        canvas.rectangle(14, 46, width - 28, 44).fill(ink.mix(white, 0.12));
        // Grey bars in place of text, which stop above the bar code. The remainder makes them
        // between 56 and 96 percent of the inner width: at y 122 it is 0.34, so the bar takes 62
        // percent, 248 of 400 pixels.
        for (double y = 122; y < height - 110; y += 22)
            canvas.rounded(40, y, (width - 80) * (0.96 - std::fmod(y * 0.37, 0.4)), 7, 3.5)
                .fill(color.mix(white, 0.62));
        // Bars of 1.6 to 5.6 pixels with gaps of 2 to 5. The widths come from the counter alone,
        // so the code carries no data and looks the same on all cards. The counter is a double
        // because it shares the declaration with x.
        for (double x = 42, n = 0; x < width - 50; n++) {
            const double bar = 1.6 + std::fmod(n * 2.7, 4);
            canvas.rectangle(x, height - 84, bar, 46).fill(ink);
            x += bar + 2 + std::fmod(n * 1.9, 3);
        }
    }

    static void draw_seal(Canvas& canvas, double x, double y, Color color) {
        canvas.circle(x, y, 40).stroke(color.faded(0.6), 3);
        canvas.circle(x, y, 33).stroke(color.faded(0.5), 1.4);
        std::vector<Pixel> star;
        for (int n = 0; n < 10; n++) {
            // Ten corners, 36 degrees apart, lie in turn on radius 23 and 10, which makes a star
            // with five points. The start at -90 degrees puts the first point at the top, since y
            // grows downwards.
            const double angle = n * M_PI / 5 - M_PI / 2, radius = n % 2 ? 10 : 23;
            star.push_back({x + radius * std::cos(angle), y + radius * std::sin(angle)});
        }
        canvas.polygon(star).fill(color.faded(0.55));
    }

    // Made for a canvas of 480 by 615: the sheet, the seal and the signature have fixed places,
    // and just the filler lines adapt to the number of facts.
    static void draw_paper(Canvas& canvas, const std::string& title, Color color, const Facts& facts) {
        canvas.clear(Color(0xE3E7EE));
        canvas.rounded(26, 22, 428, 571, 6).fill(white, true);
        // Strokes the path of the sheet, which is still current after the fill. Another shape in
        // between would get the outline instead.
        canvas.stroke(pale_line, 1.2);
        canvas.rectangle(26, 22, 428, 10).fill(color);
        canvas.text(240, 88, title, 25, Weight::bold, ink, Align::center);
        canvas.rounded(205, 104, 70, 4, 2).fill(color);
        // The filler starts below the facts and stays above 470, clear of the seal. Three facts
        // give 342 and seven lines, two give 280 and ten.
        double y = write_facts(canvas, 60, 152, 62, facts) + 4;
        // Every fourth line is short, like the end of a paragraph. The others are up to 23 pixels
        // shorter than 360: 360, 347, 358, then 200.
        for (int line = 0; y < 470; y += 20, line++)
            canvas.rounded(60, y, line % 4 == 3 ? 200 : 360 - line * 13 % 24, 6, 3).fill(Color(0xE4E8EF));
        draw_seal(canvas, 384, 532, color);
        canvas.move_to(66, 536)
            .curve_to(90, 500, 104, 566, 130, 526)
            .curve_to(146, 512, 160, 548, 196, 530)
            .stroke(Color(0x34507E), 2.4);
        canvas.move_to(60, 552).line_to(230, 552).stroke(Color(0xB8C0CD), 1.2);
    }

    // ---- Shops

    struct Shop {
        std::string name;
        Goods goods;
        Color color;
    };

    // Expects name and category folded into one text, so either can decide the goods. Bakeries and
    // pharmacies have a fixed colour; the others get one from their id that stays the same when
    // the shop is renamed, as long as its goods do not become one of those two.
    static Shop shop_of(const std::string& id, const std::string& name, const std::string& folded) {
        const Goods goods = goods_named(folded);
        if (goods == Goods::loaf) return {name, goods, Color(0x3C7DD9)};
        if (goods == Goods::cross) return {name, goods, Color(0x1FA37A)};
        static constexpr std::array colors{0xE0708Au, 0x9A7BD8u, 0xF08A3Cu, 0x2E9DB5u};
        return {name, goods, Color(colors[number_of(id, 73) % colors.size()])};
    }

    static void draw_shop_icon(Canvas& canvas, const Shop& shop) {
        // All measures are shares of the width, so the icon can change its size without other
        // edits. At 200 the goods start at 46 and 44 with a scale of 1.08.
        const double size = canvas.width();
        canvas.clear(shop.color.mix(white, 0.82));
        canvas.circle(size / 2, size / 2, size * 0.41).fill(white);
        draw_in(canvas, {size * 0.23, size * 0.22, size * 0.0054}, [&] { draw_goods(canvas, shop.goods); });
        // The ring comes last, to cover the edge of the disc and whatever of the goods reaches it.
        canvas.circle(size / 2, size / 2, size * 0.41).stroke(shop.color, size * 0.03);
    }

    // Fixed to 480 by 280, the size that draw_businesses asks for. From back to front: sky, palm,
    // house, sign, window, door, awning, pavement, plants.
    static void draw_shop_front(Canvas& canvas, const Shop& shop) {
        const Color wall = shop.color.mix(Color(0xFFF3E2), 0.82);
        canvas.rectangle(0, 0, 480, 280).fill({0, 0}, Color(0xCFE8F8), {0, 220}, Color(0xF4F9FC));
        draw_in(canvas, {-26, 86, 1.6}, [&] { draw_palm(canvas); });
        canvas.rounded(54, 22, 372, 230, 6).fill({0, 22}, wall.mix(white, 0.35), {0, 250}, wall);
        canvas.rounded(74, 34, 332, 46, 8).fill(shop.color.mix(ink, 0.12));
        // Letters shrink until the name fits into 300 pixels of the sign: a name 400 wide at size
        // 27 is written at 20.25, a short one stays at 27. The lower limit of 1 avoids a division
        // by zero for an empty name.
        const double size =
            std::min(27.0, 27 * 300 / std::max(1.0, Canvas::text_width(shop.name, 27, Weight::bold)));
        canvas.text(240, 66, shop.name, size, Weight::bold, white, Align::center);
        // Window with goods on a shelf, and the door.
        canvas.rounded(78, 128, 210, 92, 5)
            .fill({78, 128}, Color(0xE6F4FB), {288, 220}, Color(0xBFDDED), true);
        canvas.stroke(shop.color.mix(ink, 0.25), 4);
        // The shop's own goods stand in the middle unless it is a pharmacy or a bakery, which have
        // three fitting things each. The list needs three entries in all cases: the branches must
        // have one type, and the window has room for three.
        const std::array shelf =
            shop.goods == Goods::cross  ? std::array{Goods::syrup, Goods::pills, Goods::cream}
            : shop.goods == Goods::loaf ? std::array{Goods::croissant, Goods::cake, Goods::loaf}
                                        : std::array{Goods::gift, shop.goods, Goods::bag};
        for (size_t n = 0; n < shelf.size(); n++)
            draw_in(canvas, {90 + double(n) * 65, 156, 0.58}, [&] { draw_goods(canvas, shelf[n]); });
        canvas.rounded(312, 126, 78, 126, 5).fill(shop.color.mix(ink, 0.2));
        canvas.rounded(322, 136, 58, 70, 4).fill({322, 136}, Color(0xE6F4FB), {380, 206}, Color(0xBFDDED));
        canvas.circle(378, 218, 4).fill(Color(0xFFD25E));
        // Twelve slanted stripes with round ends that meet at the bottom, 30 pixels apart. The
        // ends hang down to 131, over the tops of the window at 128 and the door at 126, so the
        // awning has to come after both.
        for (int stripe = 0; stripe < 12; stripe++) {
            const double x = 60 + stripe * 30;
            canvas.move_to(x + 6, 88)
                .line_to(x + 34, 88)
                .line_to(x + 30, 116)
                .arc(x + 15, 116, 15, 0, M_PI)
                .close();
            canvas.fill(stripe % 2 ? white : shop.color);
        }
        canvas.rectangle(0, 250, 480, 30).fill(Color(0xCBD1DA));
        canvas.rectangle(0, 250, 480, 5).fill(Color(0xE2E6EC));
        // The same plant left and right of the house. The pot comes after the leaves and hides
        // their lower part.
        for (double x : {36.0, 426.0}) {
            canvas.circle(x + 10, 212, 20).fill(Color(0x58A66B));
            canvas.circle(x + 18, 200, 14).fill(Color(0x6DBB7D));
            canvas.move_to(x - 8, 226)
                .line_to(x + 28, 226)
                .line_to(x + 23, 254)
                .line_to(x - 3, 254)
                .close()
                .fill(Color(0xC9784F));
        }
    }

    // A poster: a name in large letters over a picture.
    template <class Drawing>
    static void draw_poster(Canvas& canvas, const std::string& title, Color color, Drawing drawing) {
        const double width = canvas.width(), height = canvas.height();
        canvas.rectangle(0, 0, width, height)
            .fill({0, 0}, color.mix(white, 0.1), {width, height}, color.mix(ink, 0.28));
        canvas.circle(width * 0.5, height * 0.62, width * 0.43).fill(white.faded(0.16));
        canvas.circle(width * 0.5, height * 0.62, width * 0.34).fill(white.faded(0.92));
        // The length of the title serves as the seed, so a poster keeps its confetti.
        draw_confetti(canvas, width, height * 0.3, static_cast<unsigned>(title.size()));
        // The picture is painted before the title, so that a long title lies over it and stays
        // readable. The drawing has to hold the canvas itself, as it gets no argument.
        drawing();
        // On a poster 600 high the lines stand at 102, 150, 198 and so on; the title does not
        // shrink when it has many.
        double y = height * 0.17;
        for (const std::string& line : lines_of(title, width * 0.86, 40)) {
            canvas.text(width / 2, y, line, 40, Weight::bold, white, Align::center, color.mix(ink, 0.3), 3);
            y += 48;
        }
    }

    // Fills a line with words as long as it fits, then begins the next. The result has at least
    // one line, which is empty for an empty text. A word that is too wide by itself gets a line of
    // its own and is not cut.
    static std::vector<std::string> lines_of(const std::string& text, double width, double size) {
        std::vector<std::string> lines{""};
        for (size_t at = 0; at < text.size();) {
            // Without a further space find returns npos, and min turns it into the end of the
            // text. The step to end + 1 then ends the loop.
            const size_t end = std::min(text.find(' ', at), text.size());
            const std::string word = text.substr(at, end - at),
                              longer = lines.back() + (lines.back().empty() ? "" : " ") + word;
            if (lines.back().empty() || Canvas::text_width(longer, size, Weight::bold) <= width)
                lines.back() = longer;
            else
                lines.push_back(word);
            at = end + 1;
        }
        return lines;
    }

    void draw_businesses() {
        each(
            "SELECT Businesses.ID, BUSINESS_NAME, FOLD(BUSINESS_NAME||' '||BUSINESS_CATEGORY_CODE1) AS NAME, "
            "ONLY_ADVERTISEMENT,"
            " FULL_NAME, Businesses.ADDRESS FROM Businesses LEFT JOIN Users ON Users.ID=OWNER_ID WHERE "
            "SAVED='T'",
            [&](auto value) {
                const std::string ending = "__" + value("ID") + ".jpg";
                const Shop shop = shop_of(value("ID"), value("BUSINESS_NAME"), value("NAME"));
                add("business_icon" + ending, 200, 200,
                    [&](Canvas& canvas) { draw_shop_icon(canvas, shop); });
                // A business that merely advertises gets its icon and a poster; the return skips
                // the shop front and the tax paper.
                if (value("ONLY_ADVERTISEMENT") == "T")
                    return add("business_advertisement" + ending, 480, 615, [&](Canvas& canvas) {
                        draw_poster(canvas, shop.name, shop.color, [&] {
                            draw_in(canvas, {140, 282, 2}, [&] { draw_goods(canvas, shop.goods); });
                        });
                    });
                add("business_main_banner" + ending, 480, 280,
                    [&](Canvas& canvas) { draw_shop_front(canvas, shop); });
                add("business_situacion_fiscal" + ending, 480, 615, [&](Canvas& canvas) {
                    draw_paper(canvas, "Constancia Fiscal", shop.color,
                               {{"Negocio", shop.name}, {"Titular", value("FULL_NAME")}});
                });
            });
    }

    void draw_items() {
        each(
            "SELECT ID, FOLD(TITLE) AS TITLE, FOLD(BUSINESS_ITEM_GROUP) AS GROUP_NAME FROM Store_Items WHERE "
            "SAVED='T'",
            [&](auto value) {
                const std::string ending = "__" + value("ID") + ".jpg";
                Goods goods = goods_named(value("TITLE"));
                // A bag is taken to mean that the title named nothing known, so the group of the
                // item gets a say. If that does not help either, the bag stays.
                if (goods == Goods::bag) goods = goods_named(value("GROUP_NAME"));
                // The bare id again, so that consecutive items in a shop differ in colour.
                const Color color = soft_color(static_cast<unsigned>(std::atoi(value("ID").c_str())));
                add("Store_Item_1" + ending, 480, 280, [&](Canvas& canvas) {
                    background(canvas, color);
                    canvas.circle(240, 146, 122).fill(white.faded(0.4));
                    // A table tinted with the colour of the item, painted before the goods so that
                    // they stand on it.
                    canvas.rectangle(0, 226, 480, 54).fill(color.mix(Color(0xB98D5E), 0.3));
                    draw_in(canvas, {140, 46, 2}, [&] { draw_goods(canvas, goods); });
                });
                add("Store_Item_icon" + ending, 250, 250, [&](Canvas& canvas) {
                    background(canvas, color);
                    canvas.circle(125, 125, 104).fill(white.faded(0.45));
                    draw_in(canvas, {35, 33, 1.8}, [&] { draw_goods(canvas, goods); });
                });
            });
    }

    // ---- Raffles, events, campaigns

    void draw_raffles() {
        each("SELECT ID, EVENT_TYPE, FOLD(TITLE||' '||PREMIO) AS TITLE FROM Raffles", [&](auto value) {
            // The kind of event changes the file name as well as the picture, so a record whose
            // kind changes gets a second file and the first one stays.
            const bool raffle = value("EVENT_TYPE") == "0";
            const unsigned seed = number_of(value("ID"), 74);
            add((raffle ? "Sorteo_Foto__" : "Evento_Foto__") + value("ID") + ".jpg", 480, 300,
                [&](Canvas& canvas) {
                    // An event whose title or prize names known goods is shown like a raffle; the
                    // others get a stage with a band.
                    const bool shows_goods = raffle || goods_named(value("TITLE")) != Goods::bag;
                    shows_goods ? draw_prize(canvas, value("TITLE"), seed) : draw_stage(canvas, seed);
                });
        });
    }

    static void draw_prize(Canvas& canvas, const std::string& title, unsigned seed) {
        static constexpr std::array colors{0x5B6CF0u, 0x8A5AD6u, 0xE8637Fu, 0x1E9E9Au};
        const Color color(colors[seed % colors.size()]);
        canvas.rectangle(0, 0, 480, 300)
            .fill({0, 0}, color.mix(white, 0.25), {480, 300}, color.mix(ink, 0.15));
        canvas.save();
        canvas.translate(240, 170);
        // Twelve rays start 30 degrees apart, and each is 0.26 wide, about 15 degrees, so light
        // and bare stripes are nearly equal. A length of 400 is enough: the farthest corner is
        // some 294 pixels from the centre.
        for (int ray = 0; ray < 12; ray++) {
            canvas.move_to(0, 0)
                .line_to(400 * std::cos(ray * M_PI / 6), 400 * std::sin(ray * M_PI / 6))
                .line_to(400 * std::cos(ray * M_PI / 6 + 0.26), 400 * std::sin(ray * M_PI / 6 + 0.26))
                .close()
                .fill(white.faded(0.1));
        }
        // Ends the shift to the centre of the rays; what follows counts from the corner of the
        // picture again.
        canvas.restore();
        draw_confetti(canvas, 480, 300, seed);
        canvas.ellipse(240, 262, 170, 24).fill(ink.faded(0.18));
        canvas.ellipse(240, 252, 160, 22).fill(white.faded(0.95));
        const bool scooter =
            title.find("mot") != std::string::npos || title.find("scooter") != std::string::npos;
        // The space after "car" keeps out words such as "card". At the end of the title it is
        // there, because the query joins title and prize with one. When both a car and a scooter
        // are named, the car wins.
        const bool car = title.find("auto") != std::string::npos || title.find("car ") != std::string::npos;
        if (scooter || car)
            return draw_in(canvas, {110, 120, 1.3},
                           [&] { draw_vehicle(canvas, car ? Body::sedan : Body::scooter, Color(0xE0574A)); });
        const Goods goods = goods_named(title);
        // A prize that names nothing known is shown as a gift, not as a bag.
        draw_in(canvas, {142, 68, 1.96},
                [&] { draw_goods(canvas, goods == Goods::bag ? Goods::gift : goods); });
    }

    static void draw_stage(Canvas& canvas, unsigned seed) {
        static constexpr std::array nights{0x2B2F6Bu, 0x46246Bu, 0x124E66u, 0x5B2346u};
        const Color night(nights[seed % nights.size()]);
        canvas.rectangle(0, 0, 480, 300).fill({0, 0}, night, {0, 300}, night.mix(Color(0xFF9E7A), 0.45));
        // One colour for each of the four lamps; a further lamp needs a further entry here.
        const std::array lights{0xFFD25Eu, 0xFF8FA3u, 0x7FD6C2u, 0x9DB8FFu};
        for (int lamp = 0; lamp < 4; lamp++) {
            const double x = 80 + lamp * 107;
            // The feet of the beams shift with the number of the lamp: the first falls slightly to
            // the right, the last well to the left, from 401 at the top to between 332 and 381 at
            // the bottom.
            canvas.move_to(x - 5, 22)
                .line_to(x + 5, 22)
                .line_to(x + 70 - lamp * 30, 250)
                .line_to(x - 45 - lamp * 8, 250)
                .close();
            // From fairly strong at the lamp to almost nothing at the floor, so the beams do not
            // end in a hard edge.
            canvas.fill({x, 20}, Color(lights[lamp], 0.6), {x, 250}, Color(lights[lamp], 0.02));
            canvas.rounded(x - 9, 10, 18, 14, 4).fill(Color(0x1C2036));
        }
        draw_confetti(canvas, 480, 190, seed);
        canvas.rounded(70, 206, 340, 26, 5).fill(night.mix(ink, 0.5));
        canvas.rectangle(70, 206, 340, 5).fill(Color(0xFFD25E));
        // A band of three.
        for (int player = 0; player < 3; player++)
            draw_in(canvas, {128 + player * 80.0, player == 1 ? 118.0 : 130.0, player == 1 ? 0.88 : 0.76},
                    [&] { draw_person(canvas, seed / 3 + player * 31, player == 1); });
        // The microphone comes after the band, to stand in front of the singer in the middle.
        canvas.move_to(240, 208).line_to(240, 172).stroke(Color(0xD5DAE3), 3);
        canvas.rounded(235, 162, 10, 14, 5).fill(Color(0x3A4052));
        for (int guest = 0; guest < 17; guest++) {
            // Seventeen guests stand from -4 to 484, so the crowd runs over both edges. The
            // remainder moves the heads between 262 and 275, or they would form a straight row.
            const double x = guest * 30.5 - 4, y = 262 + guest * 13 % 14;
            canvas.circle(x, y, 12).fill(Color(0x171A2C));
            canvas.rounded(x - 17, y + 10, 34, 60, 14).fill(Color(0x171A2C));
            // Guests 1, 4, 7 and so on raise an arm.
            if (guest % 3 == 1)
                canvas.move_to(x + 13, y + 20).line_to(x + 20, y - 22).stroke(Color(0x171A2C), 7);
        }
    }

    // The poster shows the title as written, while the goods are looked up in its folded form.
    // When it names none, a palm with a yellow car before it takes their place.
    void draw_campaigns() {
        each("SELECT ID, TITLE, FOLD(TITLE) AS NAME FROM Ad_Campaigns", [&](auto value) {
            add("Ad_Campaign__" + value("ID") + ".jpg", 440, 600, [&](Canvas& canvas) {
                draw_poster(canvas, value("TITLE"), brand, [&] {
                    const Goods goods = goods_named(value("NAME"));
                    if (goods != Goods::bag)
                        return draw_in(canvas, {115, 262, 2.1}, [&] { draw_goods(canvas, goods); });
                    draw_in(canvas, {126, 288, 0.8}, [&] { draw_palm(canvas); });
                    draw_in(canvas, {90, 310, 1.3},
                            [&] { draw_vehicle(canvas, Body::sedan, Color(0xF2BE3E)); });
                });
            });
        });
    }

    // ---- Parcels of deliveries, before and after

    void draw_parcels() {
        // The union takes its column names from the first select, so PHOTO also stands for the
        // proof photo. A photo id shared by several orders is drawn for the first row, and add
        // skips the rest.
        each(
            "SELECT DELIVERY_PHOTO_ID AS PHOTO, ID FROM Orders WHERE DELIVERY_PHOTO_ID<>'' UNION"
            " SELECT PROOF_PHOTO_ID, ID FROM Orders WHERE PROOF_PHOTO_ID<>''",
            [&](auto value) {
                add("Delivery_" + value("PHOTO") + "_Image.jpg", 480, 600, [&](Canvas& canvas) {
                    // The colour comes from the order and not from the photo, so both photos of a
                    // delivery show the same room.
                    background(canvas, soft_color(number_of(value("ID"), 75)));
                    canvas.rectangle(0, 400, 480, 200)
                        .fill({0, 400}, Color(0xDDB98E), {0, 600}, Color(0xC89F70));
                    // The joints between the floor boards grow wider apart towards the viewer, 50
                    // and then 62 pixels, for some depth.
                    for (double y : {436.0, 486.0, 548.0})
                        canvas.move_to(0, y).line_to(480, y).stroke(Color(0xB98D5E, 0.5), 2);
                    draw_in(canvas, {90, 190, 3}, [&] { draw_goods(canvas, Goods::parcel); });
                });
            });
    }

    std::string folder_;
};

}  // namespace

void draw_demo_pictures(const std::string& folder) { Pictures(folder).draw_all(); }
// For a caller who needs no other demo pictures. Icons that are already in the folder stay as they
// are.
void draw_vehicle_type_icons(const std::string& folder) { Pictures(folder).draw_vehicle_types(); }

// The folder must exist, or is_empty throws, and its name must not end in a slash, or the
// unfinished one would lie inside it. With anything in it, nothing is drawn, so pictures that are
// missing from a folder in use are not added here.
void draw_first_pictures(const std::string& folder) {
    if (!std::filesystem::is_empty(folder)) return;
    const std::string unfinished = folder + ".unfinished";
    std::filesystem::remove_all(unfinished);  // a start that was cut off may have left half a picture there
    std::filesystem::create_directories(unfinished);
    draw_demo_pictures(unfinished);
    // The last step, so the folder is either still empty or has the full set; after a failure
    // before it, the next start begins anew. A rename onto an existing folder works on POSIX
    // systems if that is empty, which the first line has checked, and both must be on one file
    // system.
    std::filesystem::rename(unfinished, folder);
}

}  // namespace server
