/*
 * Works out which map tiles a view needs and where they lie, and finds or fetches their pictures.
 * `MapProjection` turns places into pixels of one level, seen from a rounded middle, and lists the
 * tiles in view. `picture_of` gives the best picture on the device, if need be a piece of a wider
 * tile. `fetch_tile` asks the server, and the answer is checked, kept and told to one listener.
 * `on_their_way` remembers each tile from the request to the final answer, so none is asked for
 * twice at once.
 */
#include "app/platform/map_tiles.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include <set>

#include "app/platform/query.h"
#include "app/platform/transfers.h"
#include "app/values/storage.h"
#include "engine/clock.h"
#include "engine/http.h"
#include "engine/photos.h"
#include "engine/window.h"

namespace app {
namespace {

constexpr double tile_side = map_tile_side;
constexpr double pi = 3.14159265358979323846;

// Mercator's projection, in pixels from the north-west corner of the earth.
engine::Point earth_pixel(double latitude, double longitude, int level) {
    constexpr double last_latitude = 85.05112878;  // the projection is square up to here
    // The side doubles with each level: at level 1 the earth is two tiles wide, and latitude 0,
    // longitude 0 lies one tile from its west and north edges.
    const double side = std::ldexp(tile_side, level);
    // Without the limit the poles would lie infinitely far away.
    const double phi = std::clamp(latitude, -last_latitude, last_latitude) * pi / 180;
    return {(longitude + 180) / 360 * side, (1 - std::asinh(std::tan(phi)) / pi) / 2 * side};
}

// As y grows downwards, positive degrees turn clockwise: (1, 0) turned by 90 becomes (0, 1).
engine::Point turn(engine::Point p, double degrees) {
    const double angle = degrees * pi / 180, c = std::cos(angle), s = std::sin(angle);
    return {p.x * c - p.y * s, p.x * s + p.y * c};
}

struct Box {
    // Begins inside out, so the first point sets all four sides.
    double left = 1e300, top = 1e300, right = -1e300, bottom = -1e300;
    explicit Box(const std::vector<engine::Point>& points) {
        for (const auto& [x, y] : points) {
            left = std::min(left, x), right = std::max(right, x);
            top = std::min(top, y), bottom = std::max(bottom, y);
        }
    }
};

}  // namespace

// ---- geometry

// The middle lies on a whole pixel: streets stay sharp.
MapProjection::MapProjection(const View& view) : view_(view) {
    const engine::Point exact = earth_pixel(view.latitude, view.longitude, view.level);
    middle_ = {std::round(exact.x), std::round(exact.y)};
}

engine::Point MapProjection::turned(engine::Point pixels) const {
    const engine::Point p = turn({pixels.x - middle_.x, pixels.y - middle_.y}, view_.rotation);
    return {view_.center.x + p.x * view_.zoom, view_.center.y + p.y * view_.zoom};
}

engine::Point MapProjection::place(double latitude, double longitude) const {
    return turned(earth_pixel(latitude, longitude, view_.level));
}

// The corners of the frame in earth pixels. It undoes `turned` in reverse order: first the shift
// to the centre, then the zoom, then the rotation.
std::vector<engine::Point> MapProjection::corners() const {
    std::vector<engine::Point> found;
    for (const auto& [x, y] :
         {engine::Point{0, 0}, engine::Point{view_.frame.width, 0}, engine::Point{0, view_.frame.height},
          engine::Point{view_.frame.width, view_.frame.height}}) {
        const engine::Point p =
            turn({(x - view_.center.x) / view_.zoom, (y - view_.center.y) / view_.zoom}, -view_.rotation);
        found.push_back({middle_.x + p.x, middle_.y + p.y});
    }
    return found;
}

engine::MapSheet MapProjection::sheet() const {
    const Box box(corners());
    engine::MapSheet sheet;
    // Rounded outwards to whole pixels, so the sheet covers the turned frame entirely: sides at
    // 10.4 and 20.2 become 10 and 21, a width of 11.
    sheet.left = std::floor(box.left) - middle_.x;
    sheet.top = std::floor(box.top) - middle_.y;
    sheet.width = int(std::ceil(box.right) - std::floor(box.left));
    sheet.height = int(std::ceil(box.bottom) - std::floor(box.top));
    sheet.zoom = view_.zoom;
    sheet.rotation = view_.rotation;
    return sheet;
}

engine::Point MapProjection::on_sheet(const MapTile& tile) const {
    const engine::MapSheet whole = sheet();
    return {tile.x * tile_side - middle_.x - whole.left, tile.y * tile_side - middle_.y - whole.top};
}

// Of the tiles under the sheet, a turned frame leaves out those in the corners.
bool MapProjection::shows(const MapTile& tile) const {
    const double x = tile.x * tile_side, y = tile.y * tile_side;
    // The upright box around a turned tile is larger than the tile. This may keep one that just
    // misses the frame, but loses none that shows.
    const Box box({turned({x, y}), turned({x + tile_side, y}), turned({x, y + tile_side}),
                   turned({x + tile_side, y + tile_side})});
    return box.right > 0 && box.bottom > 0 && box.left < view_.frame.width && box.top < view_.frame.height;
}

std::vector<MapTile> MapProjection::tiles() const {
    const Box box(corners());
    // Rounds down, not towards zero: pixel -1 belongs to tile -1, west of the first one.
    const auto index = [](double pixel) { return int(std::floor(pixel / tile_side)); };
    std::vector<MapTile> found;
    for (int y = index(box.top); y <= index(box.bottom); ++y)
        for (int x = index(box.left); x <= index(box.right); ++x)
            if (const MapTile tile{view_.level, x, y}; is_on_earth(tile) && shows(tile))
                found.push_back(tile);
    const auto distance = [this](const MapTile& t) {
        return std::hypot((t.x + 0.5) * tile_side - middle_.x, (t.y + 0.5) * tile_side - middle_.y);
    };
    // Nearest to the middle first, so whoever goes through the list in order begins where the user
    // looks.
    std::sort(found.begin(), found.end(),
              [&](const MapTile& a, const MapTile& b) { return distance(a) < distance(b); });
    return found;
}

// ---- pictures

constexpr int plain = 1, fine = 2;  // pixels of a picture for each of the projection

int map_density() {
    constexpr double dense = 1.5;
    return engine::pixels_per_unit() < dense ? plain : fine;
}

// The same for the server and the device. East of the last tile lies the first one.
static std::string path_of(const MapTile& tile, int density) {
    const int across = 1 << tile.level;
    // At level 2 there are four tiles across: x = -1 becomes 3, and x = 5 becomes 1. The second
    // remainder is needed because that of a negative number is negative.
    const int x = ((tile.x % across) + across) % across;
    return "Maps/" + std::to_string(tile.level) + "/" + std::to_string(x) + "/" + std::to_string(tile.y) +
           (density == fine ? "@2x.png" : ".png");
}

// Only y has limits, since x goes round the earth.
bool is_on_earth(const MapTile& tile) { return tile.y >= 0 && tile.y < 1 << tile.level; }

// Each is looked into once in a run: a map asks for many of them whenever it moves.
static bool is_on_device(const MapTile& tile, int density) {
    static std::set<std::string> whole;
    const std::string key = "$T_" + path_of(tile, density);
    const std::string file = disk_path(key);
    const bool is_held = engine::is_held_picture(file);
    if (!is_held && !_Exists(key)) return false;
    // Only good pictures are remembered, and only after the test that the file is still there. One
    // that is missing now can be found later.
    if (whole.contains(key)) return true;
    return (is_held ? !engine::is_refused_picture(file) : has_picture(key)) && whole.insert(key).second;
}

static std::string file_of(const MapTile& tile) {
    const int fitting = map_density();
    // The sum less the fitting density is the other one: 3 - 1 = 2 and 3 - 2 = 1. A picture of the
    // wrong density is better than none.
    for (const int density : {fitting, plain + fine - fitting})
        if (is_on_device(tile, density)) return disk_path("$T_" + path_of(tile, density));
    return {};
}

TilePicture picture_of(const MapTile& tile) {
    constexpr int widest = 6;  // sixty-four times enlarged there is nothing left to see
    for (int up = 0; up < widest && up <= tile.level; ++up) {
        const int scale = 1 << up;
        // For x = 13 and two levels up, the wider tile is 3 and the scale 4. The piece begins at
        // (13 - 12) / 4 = 0.25 of its width and is 0.25 wide.
        const MapTile wider{tile.level - up, tile.x >> up, tile.y >> up};
        const std::string file = file_of(wider);
        if (file.empty()) continue;
        return {file, double(tile.x - wider.x * scale) / scale, double(tile.y - wider.y * scale) / scale,
                1.0 / scale};
    }
    return {};
}

// ---- from the server

static std::map<MapTile, double> on_their_way;  // and when each was asked for
static std::function<void(const MapTile&, TileAnswer)> tell_answer;
static std::optional<bool> server_has_fine;  // as the first picture that comes in this run tells

void on_tile_answer(std::function<void(const MapTile&, TileAnswer)> listener) {
    tell_answer = std::move(listener);
}

// Asks about this very tile: a wider one that stands in for it doesn't count.
bool is_worth_fetching(const MapTile& tile) { return file_of(tile).empty(); }

bool is_expected(const MapTile& tile) {
    const auto asked = on_their_way.find(tile);
    // A tile that is late is no longer expected, but its entry stays until the answer, so
    // `fetch_tile` won't ask again before.
    return asked != on_their_way.end() && engine::now_ms() - asked->second < tile_patience_ms;
}

static TileAnswer keep_answer(const MapTile& tile, int density, const engine::HttpEvent& event) {
    constexpr int not_found = 404;
    if (event.status == not_found) return TileAnswer::absent;
    // A hotel's network answers every address with its sign-in page.
    if (!failure_of(event).empty() || !is_whole_picture(event.body)) return TileAnswer::failed;
    const std::string key = "$T_" + path_of(tile, density);
    // If the disk doesn't take it, the picture is held in memory under the same path, where
    // `is_on_device` looks too.
    if (!_Save_To_Disk(key, event.body)) engine::hold_picture(disk_path(key), event.body);
    return is_on_device(tile, density) ? TileAnswer::came : TileAnswer::failed;
}

static void ask_for(const MapTile& tile, int density);

static void take_answer(const MapTile& tile, int density, const engine::HttpEvent& event) {
    const TileAnswer answer = keep_answer(tile, density, event);
    const bool is_answered = event.status != 0;
    // A fine picture that was answered but can't be used is asked for once more as a plain one,
    // and the tile stays on its way. Status 0 means that no answer came, so a second request is
    // spared.
    if (density == fine && answer != TileAnswer::came && is_answered) return ask_for(tile, plain);
    // Dense screens ask for a plain one only where they were refused the fine one.
    if (answer == TileAnswer::came && map_density() == fine && !server_has_fine)
        server_has_fine = density == fine;
    // Erased before the listener hears of it, so that it may fetch the same tile again at once.
    on_their_way.erase(tile);
    if (tell_answer) tell_answer(tile, answer);
}

static void ask_for(const MapTile& tile, int density) {
    engine::HttpRequest request;
    request.url = _Server_URL + "/" + path_of(tile, density);
    request.timeout_seconds = _default_network_timer_secs;
    // The tile is copied into the callback, which runs when the caller's own may be gone.
    engine::http_send(request, [=](const engine::HttpEvent& event) {
        if (event.phase == engine::HttpEvent::Phase::ended) take_answer(tile, density, event);
    });
}

void fetch_tile(const MapTile& tile) {
    // Fine pictures are presumed until the first one that comes tells otherwise. After that, plain
    // ones are asked for directly, which saves a refused request for each tile.
    const int density = server_has_fine.value_or(true) ? map_density() : plain;
    if (on_their_way.emplace(tile, engine::now_ms()).second) ask_for(tile, density);
}

}  // namespace app
