#pragma once
#include <string>
#include <vector>

// The invented world that the local server shows: a coast with towns whose streets form a slightly irregular
// grid, country roads between them, and land and sea everywhere else. Nothing is stored: every street, park
// and name follows from its place in the grid, so the map, the directions and the addresses always agree.
namespace server::world {

struct Place {
    double lat = 0, lon = 0;
};

// A place on the flat map, in metres east and south of the main town's centre. Metres are true there and
// stretch towards the poles, as on every Mercator map.
struct Flat {
    double x = 0, y = 0;
};

// Columns run along the coast, rows run towards it; a corner is where a column and a row meet.
struct Corner {
    int column = 0, row = 0;
    bool operator==(const Corner&) const = default;
};

enum class Way { along_column, along_row };
enum class Street { none, small, main, highway };
enum class Land { country, town, park, airport };

// Main streets bound squares of this many blocks; highways bound a larger net.
constexpr int columns_per_square = 5, rows_per_square = 7;
constexpr int columns_per_highway = 20, rows_per_highway = 28;

struct Town {
    std::string name;
    Corner center;
    double radius = 0;  // metres
};

constexpr double earth_length = 40075016.686;
constexpr double center_lat = 20.630, center_lon = -87.080;

Flat flat(Place place);
Place place(Flat flat);
double meters(Place a, Place b);

// Grid measures: u grows towards the sea and v along the coast, in metres before the streets are bent.
struct Grid {
    double u = 0, v = 0;
};
Flat flat(Grid grid);
Grid grid(Flat flat);
Flat flat(Corner corner);
Grid grid(Corner corner);
Corner corner_before(Grid grid);  // the corner that begins the block holding this point

// The sea lies between these two values of u.
double coast(double v);
double far_coast(double v);
bool at_sea(Grid grid);

Land land(int square_column, int square_row);
// The street from a corner to the next one.
Street street(Corner from, Way way);
Corner next(Corner from, Way way);
// Whether a block (named by its first corner) belongs to a small park in a town.
bool in_park(Corner block);

// The town whose ground a square is on, or the nearest one around.
Town town_near(Corner corner);
std::vector<Town> towns_between(Corner first, Corner last);

std::string street_name(Corner from, Way way);
std::string district_name(int square_column, int square_row);
std::string park_name(int square_column, int square_row);

int floor_div(int value, int by);  // rounds down, also below 0
// A repeatable number for a place in the grid; salt separates the uses.
unsigned chance(int a, int b, unsigned salt);

struct StreetPoint {
    Corner from, to;
    Street kind = Street::none;
    Way way = Way::along_row;
    Flat point;
    double distance = 0;  // from the point asked for
};
// The nearest point on a street; kind is none when there is no street within some kilometres.
StreetPoint nearest_street(Flat point);

struct Address {
    std::string street, district, town, state, country, country_code;
};
Address address(Place place);

}  // namespace server::world
