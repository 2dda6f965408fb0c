/*
 * Builds maps out of tile pictures and puts markers, lines and moving cars on them. A new map is
 * made beside the old one of its name, gets the pictures that the device has, and asks for the
 * rest. Tile answers, a posted call and a timer then check whether it can stand; when it does, it
 * takes over the old one's glide, removes it, gets the known cars and runs on_ready. Markers and
 * cars look their map up by name in one shared list, and the cars last received are kept by map
 * name, apart from the maps.
 */
#include "app/platform/maps.h"

#include <algorithm>
#include <cmath>
#include <list>
#include <map>
#include <set>

#include "app/display/look.h"
#include "app/display/properties.h"
#include "app/display/screens.h"
#include "app/display/visit.h"
#include "app/platform/map_tiles.h"
#include "app/platform/query.h"
#include "app/values/globals.h"
#include "app/values/numbers.h"
#include "engine/animation.h"
#include "engine/clock.h"
#include "engine/window.h"
#include "maps.sql.h"

namespace app {
namespace {

constexpr engine::Color ground = look::hex(0xF2F1EC);  // as in the map pictures

// An entry can outlive its object, which may be removed elsewhere, so the object is tested before
// the entry is relied on.
struct Map {
    std::string name;
    int screen;
    Object object;
    MapProjection projection;
    engine::Point center;  // in the object
    TouchHandler on_touch;
    std::function<void()> on_ready;
    VisitOf visit;
    std::set<MapTile> missing;  // a wider or coarser picture may stand in for them
    std::set<MapTile> blank;    // of these, those that none stands in for
    bool moves_on = false;      // it takes the place of another
    Glide glide;
    double overhang = 0;  // beyond its edges: how far it can glide
    // Set by stand and not cleared again, so that a later tile or timer does not finish the map
    // twice.
    bool stands = false;
};
// A list keeps references to the other entries valid when one goes: stand goes on using its map
// after remove_others has dropped others.
std::list<Map> maps;  // the newest last

// A timer or a posted call may bring an object that is gone by then. That gives null, even while
// its entry still waits for the sweep in remove_others.
Map* map_of(Object object) {
    const auto found =
        std::find_if(maps.begin(), maps.end(), [&](const Map& map) { return map.object == object; });
    return found == maps.end() || !object ? nullptr : &*found;
}

// The newest of the name: that of the screen, or else of any other.
Map* find_map(const std::string& name, const std::string& scene) {
    const int screen = screen_of(scene);
    Map* best = nullptr;
    // Later entries replace earlier ones, but one of the wanted screen yields only to another of
    // that screen. With maps on screens 3, 5 and 7 and screen 5 wanted, 3 is taken first, 5
    // replaces it and 7 does not. Whether a map stands plays no part: what is placed during a
    // change goes onto the new one.
    for (Map& map : maps)
        if (map.name == name && map.object && (!best || map.screen == screen || best->screen != screen))
            best = &map;
    return best;
}

void remove_others(const Map& map, bool also_standing) {
    for (const Map& other : maps)
        if (&other != &map && other.name == map.name && other.screen == map.screen &&
            (also_standing || !other.stands))
            other.object.remove();
    // Drops the entries of any name whose object is gone, also those removed through _Remove_Map,
    // which does not touch the list itself.
    maps.remove_if([](const Map& other) { return !other.object; });
}

void show_cars(const Map&);

// All that moves by itself on a map does it here: the cars on it, and the map below one that it follows.
void glide(Object object, engine::Point from, engine::Point to, double ms) {
    object.move(from.x, from.y);
    // Without time left the object rests at from, and to is not used.
    if (ms > 0) engine::animate(object, "glide", {.to = to, .ms = ms, .steady = true, .by_pixels = true});
}

// From where the map before it shows the car: its pictures may have let the new one wait.
void glide_on(const Map& map) {
    // The old map must still be in the list here, so stand calls this before it removes the
    // others.
    const auto before = std::ranges::find_if(maps, [&](const Map& other) {
        return &other != &map && other.name == map.name && other.screen == map.screen && other.stands;
    });
    if (before == maps.end() || !before->glide.has_begun()) return;
    // The place of a glide holds the latitude in x and the longitude in y.
    const engine::Point place = before->glide.place(), at = map.projection.place(place.x, place.y);
    const double dx = at.x - map.center.x, dy = at.y - map.center.y;
    // A shift beyond the overhang would bring an edge of the map into view, so the map then stays
    // where it is.
    if (std::hypot(dx, dy) > map.overhang) return;
    const auto [x, y] = map.object.position();
    // If the car lies 30 pixels right of the new map's centre, the map starts 30 pixels further
    // left. The car is then seen where the centre belongs, and the map slides back to its own
    // position in the time that is left.
    glide(map.object, {x - dx, y - dy}, {x, y}, map.glide.ms_left());
}

// ---- pictures

void lay_tiles(Map& map, const std::vector<MapTile>& tiles) {
    std::vector<engine::MapPiece> pieces;
    for (const MapTile& tile : tiles) {
        const TilePicture picture = picture_of(tile);
        if (is_worth_fetching(tile)) map.missing.insert(tile);
        if (picture.file.empty()) {
            map.blank.insert(tile);
            continue;
        }
        const engine::Point at = map.projection.on_sheet(tile);
        pieces.push_back(
            {picture.file, at.x, at.y, map_tile_side, picture.part_x, picture.part_y, picture.part});
    }
    engine::lay_on_map(map.object, pieces);
}

void fetch_missing(const Map& map) {
    for (const MapTile& tile : map.missing) fetch_tile(tile);
}

// A map that moves on finds the next pictures on the device.
void fetch_ahead(const Map& map) {
    const int across = int(_Default_Rendering_Tiles_X), down = int(_Default_Rendering_Tiles_Y);
    // A set, because the surroundings of neighbouring tiles overlap. With 1 across and 1 down, one
    // tile gives 9, and two side by side give 12 instead of 18.
    std::set<MapTile> around;
    for (const MapTile& tile : map.projection.tiles())
        for (int x = -across; x <= across; ++x)
            for (int y = -down; y <= down; ++y) around.insert({tile.level, tile.x + x, tile.y + y});
    for (const MapTile& tile : around)
        if (is_on_earth(tile) && is_worth_fetching(tile)) fetch_tile(tile);
}

void stand(Map& map) {
    map.stands = true;
    if (map.glide.ms_left() > 0) glide_on(map);
    remove_others(map, true);
    engine::unveil_map(map.object);
    on_tap(map.object, map.on_touch);
    show_cars(map);
    // Only once nothing that shows is missing, so that tiles out of sight do not compete with
    // those in view.
    if (map.moves_on && map.missing.empty()) fetch_ahead(map);
    const auto ready = map.on_ready;  // it may build the map anew
    // Copied like the handler: if on_ready removes this map and builds another, the entry that
    // held both is dropped while the handler still runs.
    const VisitOf visit = map.visit;
    if (ready) visit.run(ready);
}

// May be called any number of times for a map, from tile answers, the timer and the posted call;
// the first call that finds it complete lets it stand. It takes the object and not the entry,
// which may be gone by then.
void stand_when_complete(Object object) {
    Map* map = map_of(object);
    if (!map || map->stands) return;
    // Without blank tiles this holds at once. Blank tiles that are no longer expected do not delay
    // the map either: it stands with gaps, which take_tile fills later.
    if (std::none_of(map->blank.begin(), map->blank.end(), is_expected)) stand(*map);
}

void try_again_later() {
    constexpr double pause = 5000;
    static engine::TimerId timer = 0;
    if (timer) return;
    timer = engine::timer_start(pause, [] {
        // Cleared before the loop, or else the call below would take the timer for a running one
        // and return.
        timer = 0;
        for (const Map& map : maps) {
            // A hidden map asks for nothing but keeps the timer going until it shows again. For a
            // visible one the next failure starts the timer, by way of take_tile.
            if (map.object.is_visible())
                fetch_missing(map);
            else if (map.object && !map.missing.empty())
                try_again_later();
        }
    });
}

void take_tile(const MapTile& tile, TileAnswer answer) {
    // Collected first and made to stand after the loop, because standing removes entries from the
    // list and on_ready may add some.
    std::vector<Object> waiting;
    for (Map& map : maps) {
        if (!map.missing.contains(tile)) continue;
        waiting.push_back(map.object);
        // The tile stays in missing, which is what the next attempt fetches from.
        if (answer == TileAnswer::failed) continue;
        map.missing.erase(tile);
        // No longer missing, so this map does not ask for it again; if it was blank, it stays so.
        if (answer == TileAnswer::absent) continue;
        // Before lay_tiles, which enters the tile again if there is still no picture for it.
        map.blank.erase(tile);
        lay_tiles(map, {tile});
    }
    if (answer == TileAnswer::failed && !waiting.empty()) try_again_later();
    for (const Object& object : waiting) stand_when_complete(object);
}

// ---- places

struct Frame {
    engine::Place place;
    engine::Point center;  // of the map, in the frame
};

// One as wide as the screen reaches to the edges of the window, and no further. Its anchor stays the centre.
Frame frame_of(const MapView& view, double more) {
    const Object display = place_for(0, 0, 0, 0, view.scene).parent;
    engine::Edges edges{view.x - view.width / 2, view.y - view.height / 2, view.x + view.width / 2,
                        view.y + view.height / 2};
    if (edges.left <= 0 && edges.right >= look::width) {
        const engine::Edges window = engine::window_edges();
        edges.left = window.left, edges.right = window.right;
        if (edges.top <= 0) edges.top = window.top;
        if (edges.bottom >= look::height) edges.bottom = window.bottom;
        engine::open_scene(_scene_mainScene(screen_of(view.scene)));
    }
    // At least 1 before the overhang is added, as the anchor below is divided by these.
    const double width = std::max(edges.right - edges.left, 1.0) + 2 * more,
                 height = std::max(edges.bottom - edges.top, 1.0) + 2 * more;
    // The centre keeps its place on the screen when the edges move out. A frame from 0 to 200
    // around x = 100 that is widened to begin at -40 is 240 wide; its centre lies at 140 and its
    // anchor at 140 / 240.
    const engine::Point center{view.x - edges.left + more, view.y - edges.top + more};
    return {{display, view.x, view.y, width, height, center.x / width, center.y / height}, center};
}

// How far it has to glide, or 0 where that is too far: then it is there at once.
double overhang_of(const MapView& view, const MapProjection::View& at) {
    constexpr double farthest = 256, margin = 1;
    if (view.glide.ms_left() == 0) return 0;
    // The view has no frame or centre yet, so the projected place is itself the way from the
    // centre. A way of 30 and 40 pixels gives 50 and with the margin 51; one of 256 gives 257,
    // which is too far.
    const engine::Point place = view.glide.place(), way = MapProjection(at).place(place.x, place.y);
    const double distance = std::ceil(std::hypot(way.x, way.y)) + margin;
    return distance > farthest ? 0 : distance;
}

engine::Place place_on(const Map& map, double latitude, double longitude, double width, double height) {
    const engine::Point at = map.projection.place(latitude, longitude);
    return {map.object, at.x, at.y, width, height};
}

std::string marker_name(const Map& map, const std::string& name) {
    return "img_rectangle_" + map.name + "_m_" + name;
}

std::vector<Object> markers_on(const Map& map, const std::string& name) {
    std::vector<Object> found = Target(marker_name(map, name)).all();
    // While a map is being replaced, the old one may carry markers of the same names; those must
    // stay until it goes.
    std::erase_if(found, [&](const Object& marker) { return marker.parent() != map.object; });
    return found;
}

Object enter_marker(const Map& map, const std::string& name, Object marker) {
    // The new marker is not registered yet, so this does not find it. Registered first, it would
    // be removed with the others.
    for (const Object& other : markers_on(map, name)) other.remove();
    register_object(marker_name(map, name), marker, map.screen);
    return marker;
}

// Of a long route only a part lies on the map, which never moves below its frame: from where to where, in one
// direction.
std::pair<double, double> part_on_map(const std::vector<engine::Point>& points,
                                      double engine::Point::*direction, double size, double line_width) {
    const auto [first, last] = std::ranges::minmax(points, {}, direction);
    return {std::max(first.*direction - line_width, 0.0), std::min(last.*direction + line_width, size)};
}

// ---- cars

struct Car {
    std::string name;  // of its marker
    Glide glide;
    double heading;
};
struct KnownCars {
    std::vector<Car> cars;
    double since = 0;
};
// Keyed by the name of the map alone. It outlasts the maps, so a new one can show the cars before
// the next answer comes.
std::map<std::string, KnownCars> cars_by_map;
Response Resp_Get_Multiple_CarsNearby{"Resp_Get_Multiple_CarsNearby"};

// show_cars clears markers by this prefix, so a marker whose name begins with it is removed unless
// the last answer held that car.
const std::string car_prefix = "car_nearby_";

constexpr double car_size = 48;

void show_car(const Map& map, const Car& car) {
    const auto known = markers_on(map, car.name);
    const auto on_map = [&](engine::Point at) { return place_on(map, at.x, at.y, car_size, car_size); };
    const engine::Place now = on_map(car.glide.place()), end = on_map(car.glide.end());
    const Object marker =
        known.empty()
            ? enter_marker(map, car.name,
                           engine::make_picture(now, image_path("$R_Map_Icons/small_car_gps_icon.png")))
            : known.front();
    // A heading of 90 on a map turned by -90 gives 0.
    marker.rotate(car.heading + map.projection.rotation());
    glide(marker, {now.x, now.y}, {end.x, end.y}, car.glide.ms_left());
}

bool is_fresh(const KnownCars& known) {
    constexpr double fresh_ms = 10000;
    return engine::now_ms() - known.since <= fresh_ms;
}

void show_cars(const Map& map) {
    const auto known = cars_by_map.find(map.name);
    // Old cars are not put on a new map, but markers that already lie on a map stay.
    if (known == cars_by_map.end() || !is_fresh(known->second)) return;
    std::set<std::string> here;
    for (const Car& car : known->second.cars) {
        show_car(map, car);
        here.insert(marker_name(map, car.name));
    }
    // Cars that the last answer no longer held go; after an empty answer that is each marker with
    // the prefix.
    for (const Object& marker : markers_on(map, car_prefix + "*"))
        if (!here.contains(name_of(marker))) marker.remove();
}

std::vector<Car> read_cars(const Record& record, const KnownCars& before) {
    std::vector<Car> cars;
    for (const Row car : record) {
        const std::string name = car_prefix + car["ID"];
        const auto known = std::ranges::find(before.cars, name, &Car::name);
        // A car from a recent answer goes on from its present glide. One that is new, or comes
        // back after a longer pause, begins with a fresh glide instead of crossing the map from an
        // old place.
        const bool moves_on = known != before.cars.end() && is_fresh(before);
        Glide glide = moves_on ? known->glide : Glide();
        glide.go_on_to({_Val(car["CURRENT_LAT"]), _Val(car["CURRENT_LON"])});
        cars.push_back({name, glide, _Val(car["CURRENT_ANGLE"])});
    }
    return cars;
}

}  // namespace

Object _Create_Map2(const MapView& view) {
    constexpr int deepest = 22;
    on_tile_answer(take_tile);
    // The level loses its fraction and is kept from 0 to 22: 17.8 becomes 17, and 25 becomes 22.
    MapProjection::View at{view.latitude, view.longitude, std::clamp(int(view.level), 0, deepest),
                           std::max(view.digital_zoom, 0.1), view.rotation};
    // Has to come before the frame and centre are set, as it measures from a centre at zero; the
    // frame in turn needs its result.
    const double overhang = overhang_of(view, at);
    const Frame frame = frame_of(view, overhang);
    at.frame = {frame.place.width, frame.place.height};
    at.center = frame.center;
    const MapProjection projection(at);
    engine::MapSheet sheet = projection.sheet();
    sheet.ground = ground;
    sheet.density = map_density();
    // Looked up before the new map joins the list, or else it would find that one.
    const Map* before = find_map(view.name, view.scene);

    const Object object = engine::make_map(frame.place, sheet);
    if (before) engine::stack_over(object, before->object);
    const int screen = screen_of(view.scene);
    register_object(view.name, object, screen);  // beside the old one, which shows until the new one stands
    Map& map = maps.emplace_back(Map{view.name, screen, object, projection, frame.center, view.on_touch,
                                     view.on_ready, VisitOf::request()});
    map.moves_on = before != nullptr;
    map.glide = view.glide;
    map.overhang = overhang;
    // A map that never came to stand is given up here, while one that stands goes on showing. The
    // entry behind before may be gone after this.
    remove_others(map, false);

    lay_tiles(map, projection.tiles());
    fetch_missing(map);
    engine::post([object] { stand_when_complete(object); });
    // If the server stays silent, no tile answer comes to complete the map; this call ends the
    // wait.
    if (!map.blank.empty()) engine::timer_start(tile_patience_ms, [object] { stand_when_complete(object); });
    return object;
}

void _Remove_Map(const std::string& name) { _Remove(name); }

Object _Create_Map_Rectangle(const std::string& map_name, const std::string& name, double latitude,
                             double longitude, double width, double height, const std::string& image,
                             TouchHandler began, TouchHandler moved, TouchHandler ended,
                             const std::string& scene) {
    const Map* map = find_map(map_name, scene);
    if (!map) return {};
    const Object marker =
        engine::make_picture(place_on(*map, latitude, longitude, width, height), image_path(image));
    on_touches(marker, std::move(began), std::move(moved), std::move(ended));
    return enter_marker(*map, name, marker);
}

Object _Create_Map_Animation(const std::string& map_name, const std::string& name, const std::string& sheet,
                             double latitude, double longitude, double width, double height, int columns,
                             int rows, double time, int frame_count, int start, int count) {
    const Map* map = find_map(map_name, "");
    if (!map) return {};
    // Frames count from 1 for the caller and from 0 in the cut. Start 5 and count 0 with 12 frames
    // give 4 and 12.
    const engine::SpriteCut cut{columns, rows, start - 1, count > 0 ? count : frame_count, time};
    return enter_marker(
        *map, name,
        engine::make_sprite(place_on(*map, latitude, longitude, width, height), image_path(sheet), cut));
}

Object _Create_Map_Line(const std::string& map_name, const std::string& name, const MapWay& way,
                        const engine::Color& color, double width, const std::string& scene) {
    const Map* map = find_map(map_name, scene);
    if (!map || way.size() < 2) return {};
    std::vector<engine::Point> points;
    for (const auto& [latitude, longitude] : way)
        points.push_back(map->projection.place(latitude, longitude));
    const auto [left, right] = part_on_map(points, &engine::Point::x, map->object.size().width, width);
    const auto [top, bottom] = part_on_map(points, &engine::Point::y, map->object.size().height, width);
    if (left >= right || top >= bottom) return {};
    // The path has its own box, so its points count from the corner of that box: with left at 20,
    // a point at 50 moves to 30.
    for (engine::Point& point : points) point = {point.x - left, point.y - top};
    const Object line =
        engine::make_path({map->object, left, top, right - left, bottom - top, 0, 0}, points, color, width);
    register_object("line_" + map_name + "_" + name + "_", line, map->screen);
    return line;
}

void _Show_Car(const std::string& map_name, const std::string& name, const Glide& glide, double heading) {
    // This car is not kept in cars_by_map: after a change of map the caller has to show it again.
    if (const Map* map = find_map(map_name, "")) show_car(*map, {name, glide, heading});
}

void Get_Multiple_CarsNearby(const std::string& vehicle_type, double lat, double lon, double radius,
                             const std::string& map_name, const std::string& scene) {
    const auto show = [=] {
        KnownCars& known = cars_by_map[map_name];
        // The right side is complete before the assignment, so read_cars still sees the previous
        // cars and their time.
        known = {read_cars(Resp_Get_Multiple_CarsNearby.DB_REC, known), engine::now_ms()};
        const Map* map = find_map(map_name, scene);
        // A map that does not stand yet gets these cars from stand.
        if (map && map->stands) show_cars(*map);
    };
    // After a failure the cars stay where they were.
    _DB_Retrieve_Light(_Server_URL, sql::cars_nearby,
                       {{"Type", vehicle_type}, {"Lat", lat}, {"Lon", lon}, {"Radius", radius}},
                       Resp_Get_Multiple_CarsNearby, show, [] {});
}

}  // namespace app
