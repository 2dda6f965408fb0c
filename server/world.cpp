#include "server/world.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <limits>

namespace server::world {

namespace {

constexpr double column_width = 110, row_width = 80;
constexpr double column_shift = 17, row_shift = 11;  // how far a street leaves its even place
constexpr double coast_angle = 36 * M_PI / 180;      // the coast runs north-east
constexpr double sea_width = 90000;
constexpr int squares_per_country_road = 2 * columns_per_highway / columns_per_square;
constexpr int highways_per_county = 6;  // a county has at most one town
constexpr int county_columns = columns_per_highway * highways_per_county;
constexpr int county_rows = rows_per_highway * highways_per_county;

int square_column(int column) { return floor_div(column, columns_per_square); }
int square_row(int row) { return floor_div(row, rows_per_square); }
double share(unsigned number) { return (number & 0xffffff) / double(0x1000000); }

template <size_t N>
std::string pick(const std::array<const char*, N>& words, int index) {
    return words[static_cast<size_t>(((index % static_cast<int>(N)) + static_cast<int>(N)) %
                                     static_cast<int>(N))];
}

constexpr std::array column_words{
    "Coral",     "Caracola", "Gaviota",  "Palmera",   "Almendro",   "Tortuga",  "Brisa",     "Arrecife",
    "Jacaranda", "Ceiba",    "Marea",    "Garza",     "Bugambilia", "Limonero", "Ostra",     "Delfín",
    "Mangle",    "Naranjo",  "Lucero",   "Tamarindo", "Faro",       "Colibrí",  "Framboyán", "Ancla",
    "Perla",     "Cocotero", "Orquídea", "Vela",      "Guayaba",    "Iguana",   "Zafiro",    "Pelícano",
    "Laurel",    "Duna",     "Mamey",    "Alcatraz",  "Turquesa",   "Cedro",    "Bahía",     "Tucán",
};
constexpr std::array avenue_words{
    "Avenida del Mar",     "Avenida Las Palmas",  "Avenida del Sol",     "Avenida Los Pinos",
    "Avenida Laguna Azul", "Avenida Costa Verde", "Avenida del Puerto",  "Avenida Las Flores",
    "Avenida La Ceiba",    "Avenida Horizonte",   "Avenida Los Cenotes", "Avenida Arena Blanca",
    "Avenida del Viento",
};
constexpr std::array district_words{
    "Las Palmas",   "El Faro",    "Arboledas",    "Villa Mar",      "Los Almendros", "La Marina",
    "Jardines",     "San Telmo",  "Las Gaviotas", "Monte Claro",    "El Mirador",    "Santa Inés",
    "Los Cocos",    "Bellavista", "La Ceiba",     "Puerta del Sol", "Las Brisas",    "El Encanto",
    "Los Laureles", "Agua Clara", "La Loma",      "Real del Mar",   "San Marcos",    "El Manglar",
};
constexpr std::array park_words{
    "Parque La Ceiba", "Parque Central", "Parque Los Sapos", "Jardín del Arte", "Parque Las Garzas",
    "Parque Kukul",    "Parque Marino",  "Jardín Botánico",  "Parque El Árbol", "Parque Luna",
};
constexpr std::array town_first{"San", "Santa", "Puerto", "Villa", "Laguna", "Punta", "Agua", "Monte"};
constexpr std::array town_second{"Aurelio", "Celeste",  "Bonito", "Esmeralda", "Nácar",
                                 "Serena",  "Blanca",   "Verde",  "Jobel",     "Marisol",
                                 "Tulipán", "Coralina", "Bravo",  "Alta",      "Dorada"};

struct Region {
    const char *state, *country, *code;
};
constexpr Region caribbean{"Costa Caribe", "México", "MX"}, jungle{"Selva Verde", "México", "MX"},
    south{"Costa Sur", "Belice", "BZ"}, north{"Florida", "Estados Unidos", "US"};

struct FixedTown {
    const char* name;
    Place place;
    double radius;
    Region region;
};
const FixedTown fixed_towns[] = {
    {"Playa Caribe", {center_lat, center_lon}, 4700, caribbean},
    {"Puerto Sur", {20.405, -87.262}, 2300, south},
    {"Palenque", {17.510, -91.982}, 2600, jungle},
    {"Bahía Norte", {25.762, -80.192}, 3600, north},
};

// Every place belongs to the region of the nearest of these towns.
Region region_of(Place at) {
    return std::min_element(std::begin(fixed_towns), std::end(fixed_towns),
                            [&](const FixedTown& a, const FixedTown& b) {
                                return meters(a.place, at) < meters(b.place, at);
                            })
        ->region;
}

struct County {
    int a, b;
};
County county_of(Corner corner) {
    return {floor_div(corner.column, county_columns), floor_div(corner.row, county_rows)};
}

// In the country only every second highway along the coast goes on. Towns stand on those: each has a way out.
bool is_country_road(int column) { return column % (2 * columns_per_highway) == 0; }

Corner nearest_crossing(Flat point) {
    const Grid at = grid(point);
    return {static_cast<int>(std::lround(at.u / column_width / columns_per_highway / 2)) *
                columns_per_highway * 2,
            static_cast<int>(std::lround(at.v / row_width / rows_per_highway)) * rows_per_highway};
}

const std::vector<Town>& known_towns() {
    static const std::vector<Town> towns = [] {
        std::vector<Town> list;
        for (const FixedTown& town : fixed_towns)
            list.push_back({town.name, nearest_crossing(flat(town.place)), town.radius});
        return list;
    }();
    return towns;
}

// The county's town, or one of radius 0.
const Town* known_town(County county) {
    for (const Town& town : known_towns()) {
        const County own = county_of(town.center);
        if (own.a == county.a && own.b == county.b) return &town;
    }
    return nullptr;
}

struct TownGround {
    Corner center;
    double radius;
};

TownGround town_ground(County county) {
    if (const Town* town = known_town(county)) return {town->center, town->radius};
    const unsigned number = chance(county.a, county.b, 11);
    const Corner center{
        (county.a * highways_per_county + static_cast<int>(number % (highways_per_county / 2)) * 2) *
            columns_per_highway,
        (county.b * highways_per_county + static_cast<int>(number / 7 % highways_per_county)) *
            rows_per_highway};
    const Grid at = grid(center);
    if (number % 10 < 2 || at_sea(at)) return {center, 0};
    for (const Town& town : known_towns()) {
        const Grid known = grid(town.center);
        if (std::hypot(at.u - known.u, at.v - known.v) < town.radius * 1.25 + 3000) return {center, 0};
    }
    return {center, 800 + 1500 * share(chance(county.a, county.b, 12))};
}

std::string town_name(County county) {
    if (const Town* town = known_town(county)) return town->name;
    const unsigned number = chance(county.a, county.b, 13);
    return pick(town_first, number % 97) + " " + pick(town_second, number / 97 % 89);
}

// 1 on the edge of a town, less inside; the edge is uneven.
double town_reach(TownGround town, Grid at) {
    if (town.radius <= 0) return std::numeric_limits<double>::infinity();
    const Grid center = grid(town.center);
    const double u = at.u - center.u, v = at.v - center.v, angle = std::atan2(v, u);
    const double phase = town.center.column * 0.37 + town.center.row * 0.11;
    const double edge = 1 + 0.16 * std::sin(3 * angle + phase) + 0.1 * std::sin(5 * angle + 2 * phase);
    return std::hypot(u, v) / (town.radius * edge);
}

bool in_airport(int a, int b) { return (a == -10 || a == -9) && b >= 1 && b <= 3; }

double shift_of(int line, unsigned salt) { return share(chance(line, 0, salt)) * 2 - 1; }

struct ParkGround {
    int column = 0, row = 0, columns = 0, rows = 0;  // within the square
};
ParkGround park_ground(int a, int b) {
    const unsigned number = chance(a, b, 21);
    if (number % 100 >= 26) return {};
    const int columns = 1 + static_cast<int>(number / 100 % 2), rows = 1 + static_cast<int>(number / 300 % 3);
    return {1 + static_cast<int>(number / 1000 % 2), 1 + static_cast<int>(number / 3000 % 3), columns, rows};
}

}  // namespace

int floor_div(int value, int by) { return value >= 0 ? value / by : -((-value + by - 1) / by); }

unsigned chance(int a, int b, unsigned salt) {
    uint64_t x = (static_cast<uint64_t>(static_cast<uint32_t>(a)) << 32 | static_cast<uint32_t>(b)) +
                 0x9E3779B97F4A7C15ull * (salt + 1);
    x = (x ^ (x >> 30)) * 0xBF58476D1CE4E5B9ull;
    x = (x ^ (x >> 27)) * 0x94D049BB133111EBull;
    return static_cast<unsigned>((x ^ (x >> 31)) >> 20);
}

// ---- Places and measures

namespace {
double mercator_y(double lat) {
    const double angle = std::clamp(lat, -85.0511, 85.0511) * M_PI / 180;
    return 0.5 - std::log(std::tan(M_PI / 4 + angle / 2)) / (2 * M_PI);
}
const double flat_length = earth_length * std::cos(center_lat * M_PI / 180);
const double center_y = mercator_y(center_lat);
}  // namespace

Flat flat(Place at) {
    return {(at.lon - center_lon) / 360 * flat_length, (mercator_y(at.lat) - center_y) * flat_length};
}

Place place(Flat at) {
    const double y = at.y / flat_length + center_y;
    return {std::atan(std::sinh(M_PI * (1 - 2 * y))) * 180 / M_PI, at.x / flat_length * 360 + center_lon};
}

double meters(Place a, Place b) {
    const double to_angle = M_PI / 180, lat = (b.lat - a.lat) * to_angle / 2,
                 lon = (b.lon - a.lon) * to_angle / 2;
    const double h = std::sin(lat) * std::sin(lat) +
                     std::cos(a.lat * to_angle) * std::cos(b.lat * to_angle) * std::sin(lon) * std::sin(lon);
    return earth_length / M_PI * std::asin(std::min(1.0, std::sqrt(h)));
}

// ---- The grid: turned to the coast, then gently bent

namespace {
Flat bend(Grid at) {
    return {520 * std::sin(at.v / 3900 + 0.6) + 330 * std::sin((at.u * 0.6 + at.v) / 2900 + 2) +
                45 * std::sin(at.v / 720 + at.u / 1100),
            480 * std::sin(at.u / 3700 + 1.1) + 300 * std::sin((at.u - at.v * 0.5) / 3100 + 0.4) +
                45 * std::sin(at.u / 810 - at.v / 1300)};
}
}  // namespace

Flat flat(Grid at) {
    static const Flat middle = bend({0, 0});
    static const double cosine = std::cos(coast_angle), sine = std::sin(coast_angle);
    const Flat bent = bend(at);
    return {at.u * cosine + at.v * sine + bent.x - middle.x, at.u * sine - at.v * cosine + bent.y - middle.y};
}

Grid grid(Flat at) {
    static const double cosine = std::cos(coast_angle), sine = std::sin(coast_angle);
    Grid guess{at.x * cosine + at.y * sine, at.x * sine - at.y * cosine};
    for (int round = 0; round < 60; round++) {
        const Flat reached = flat(guess);
        const double x = at.x - reached.x, y = at.y - reached.y;
        guess.u += x * cosine + y * sine;
        guess.v += x * sine - y * cosine;
        if (std::abs(x) + std::abs(y) < 1e-4) break;
    }
    return guess;
}

Grid grid(Corner at) {
    return {at.column * column_width + column_shift * shift_of(at.column, 1),
            at.row * row_width + row_shift * shift_of(at.row, 2)};
}

Flat flat(Corner at) { return flat(grid(at)); }

Corner corner_before(Grid at) {
    Corner corner{static_cast<int>(std::floor(at.u / column_width)),
                  static_cast<int>(std::floor(at.v / row_width))};
    if (grid(corner).u > at.u) corner.column--;
    if (grid(corner).v > at.v) corner.row--;
    if (grid(Corner{corner.column + 1, 0}).u <= at.u) corner.column++;
    if (grid(Corner{0, corner.row + 1}).v <= at.v) corner.row++;
    return corner;
}

double coast(double v) {
    return 1950 + 110 * std::sin(v / 1300 + 2.2) + 70 * std::sin(v / 610 + 0.5) + 22 * std::sin(v / 170) +
           9 * std::sin(v / 61 + 1);
}

double far_coast(double v) { return sea_width + 1800 * std::sin(v / 9000) + 300 * std::sin(v / 1700 + 1); }

bool at_sea(Grid at) { return at.u > coast(at.v) && at.u < far_coast(at.v); }

// ---- Towns and streets

namespace {
Land find_land(int a, int b) {
    if (in_airport(a, b)) return Land::airport;
    const Corner first{a * columns_per_square, b * rows_per_square};
    const Grid middle{(a + 0.5) * columns_per_square * column_width, (b + 0.5) * rows_per_square * row_width};
    const County own = county_of(first);
    for (int x = own.a - 1; x <= own.a + 1; x++)
        for (int y = own.b - 1; y <= own.b + 1; y++)
            if (town_reach(town_ground({x, y}), middle) < 1)
                return chance(a, b, 22) % 100 < 3 ? Land::park : Land::town;
    return Land::country;
}
}  // namespace

Land land(int a, int b) {
    // Every street asks this, so each thread remembers the squares it saw last.
    struct Seen {
        int a = std::numeric_limits<int>::min(), b = 0;
        Land land = Land::country;
    };
    thread_local std::vector<Seen> seen(1 << 14);
    Seen& entry = seen[(static_cast<unsigned>(a) * 131 + static_cast<unsigned>(b)) % seen.size()];
    if (entry.a != a || entry.b != b) entry = {a, b, find_land(a, b)};
    return entry.land;
}

bool in_park(Corner block) {
    const int a = square_column(block.column), b = square_row(block.row);
    const ParkGround park = park_ground(a, b);
    const int column = block.column - a * columns_per_square, row = block.row - b * rows_per_square;
    return column >= park.column && column < park.column + park.columns && row >= park.row &&
           row < park.row + park.rows;
}

Corner next(Corner from, Way way) {
    return way == Way::along_column ? Corner{from.column, from.row + 1} : Corner{from.column + 1, from.row};
}

Street street(Corner from, Way way) {
    const Corner to = next(from, way);
    const bool column = way == Way::along_column;
    const int line = column ? from.column : from.row;
    const int a = square_column(from.column), b = square_row(from.row);
    const auto dry = [](Corner corner) {
        Grid at = grid(corner);
        return !at_sea(at) && !at_sea({at.u + 45, at.v});
    };

    if (line % (column ? columns_per_square : rows_per_square) == 0) {
        const bool highway = line % (column ? columns_per_highway : rows_per_highway) == 0;
        const bool beside_town =
            land(a, b) != Land::country || (column ? land(a - 1, b) : land(a, b - 1)) != Land::country;
        const bool across_airport =
            in_airport(a, b) && (column ? in_airport(a - 1, b) : in_airport(a, b - 1));
        const bool through =
            highway && (column ? is_country_road(line)
                               : chance(floor_div(a, squares_per_country_road), line, 23) % 100 < 45);
        if (across_airport || !(beside_town || through) || !dry(from) || !dry(to)) return Street::none;
        return highway ? Street::highway : Street::main;
    }

    if (land(a, b) != Land::town) return Street::none;
    const Corner other = column ? Corner{from.column - 1, from.row} : Corner{from.column, from.row - 1};
    if (in_park(from) && in_park(other)) return Street::none;
    // Some blocks are longer than others.
    if (column && chance(from.column, from.row, 24) % 100 < 14) return Street::none;
    return dry(from) && dry(to) ? Street::small : Street::none;
}

Town town_near(Corner at) {
    const County own = county_of(at);
    County best = own;
    double reach = std::numeric_limits<double>::infinity();
    for (int a = own.a - 1; a <= own.a + 1; a++)
        for (int b = own.b - 1; b <= own.b + 1; b++)
            if (const double found = town_reach(town_ground({a, b}), grid(at)); found < reach) {
                reach = found;
                best = {a, b};
            }
    const TownGround ground = town_ground(best);
    return {town_name(best), ground.center, ground.radius};
}

std::vector<Town> towns_between(Corner first, Corner last) {
    std::vector<Town> towns;
    const County from = county_of(first), to = county_of(last);
    for (int a = from.a; a <= to.a; a++)
        for (int b = from.b; b <= to.b; b++)
            if (const TownGround ground = town_ground({a, b}); ground.radius > 0)
                towns.push_back({town_name({a, b}), ground.center, ground.radius});
    return towns;
}

// ---- Names

std::string street_name(Corner from, Way way) {
    if (way == Way::along_column) {
        if (from.column % columns_per_highway == 0)
            return "Carretera Costera " + std::to_string(60 + from.column / columns_per_highway % 40);
        if (from.column % columns_per_square == 0)
            return pick(avenue_words, from.column / columns_per_square);
        return "Calle " + pick(column_words, from.column);
    }
    const int number = from.row - town_near(from).center.row;
    if (number == 0) return "Avenida Central";
    const std::string side = number > 0 ? " Norte" : " Sur";
    if (from.row % rows_per_square != 0) return "Calle " + std::to_string(std::abs(number) * 2 % 400) + side;
    return "Avenida " + std::to_string(std::abs(number) * 2 % 400) + side;
}

std::string district_name(int a, int b) {
    const int column = floor_div(a, 3), row = floor_div(b, 3);
    if (column == 0 && row == 0) return "Centro";
    return pick(district_words, column * 5 + row * 11);
}

std::string park_name(int a, int b) { return pick(park_words, static_cast<int>(chance(a, b, 25) % 1000)); }

// ---- Finding a street

StreetPoint nearest_street(Flat point) {
    const Corner middle = corner_before(grid(point));
    StreetPoint best;
    best.distance = std::numeric_limits<double>::infinity();
    for (int reach = 2; reach <= 64 && best.kind == Street::none; reach *= 2)
        for (int column = middle.column - reach; column <= middle.column + reach; column++)
            for (int row = middle.row - reach; row <= middle.row + reach; row++)
                for (Way way : {Way::along_column, Way::along_row}) {
                    const Corner from{column, row}, to = next(from, way);
                    const Street kind = street(from, way);
                    if (kind == Street::none) continue;
                    const Flat a = flat(from), b = flat(to);
                    const double x = b.x - a.x, y = b.y - a.y;
                    const double part =
                        std::clamp(((point.x - a.x) * x + (point.y - a.y) * y) / (x * x + y * y), 0.0, 1.0);
                    const Flat on{a.x + x * part, a.y + y * part};
                    const double distance = std::hypot(on.x - point.x, on.y - point.y);
                    if (distance < best.distance) best = {from, to, kind, way, on, distance};
                }
    return best;
}

Address address(Place at) {
    const Flat point = flat(at);
    const StreetPoint found = nearest_street(point);
    const Grid where = grid(point);
    const Corner corner = corner_before(where);
    const Town town = town_near(corner);
    const std::string district = district_name(square_column(corner.column), square_row(corner.row));
    const double along = found.way == Way::along_column ? where.v / row_width : where.u / column_width;
    const int number = 1 + static_cast<int>(std::abs(along) * 20) % 900;
    const std::string street = found.kind != Street::none
                                   ? street_name(found.from, found.way) + " " + std::to_string(number)
                               : at_sea(where) ? "Mar Abierto"
                                               : "Camino Rural";
    const Region region = region_of(at);
    return {street, district, town.name, region.state, region.country, region.code};
}

}  // namespace server::world
