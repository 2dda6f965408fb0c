/*
 * Answers web requests for map tiles, map packs, routes, static maps, addresses and translations.
 * add_map_routes() ties each path to an answer function, which reads the request, refuses unusable
 * input with an error code and writes the reply in the form its clients expect. Tiles and packs
 * are kept on disk once made, and a pack is put together from the same stored tiles that single
 * requests get. Directions and addresses are worked out anew from the world for each request.
 */
#include <zip.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <cmath>
#include <cstdio>
#include <mutex>
#include <optional>
#include <sstream>
#include <thread>

#include "server/directions.h"
#include "server/disk.h"
#include "server/json.h"
#include "server/listener.h"
#include "server/map_drawing.h"
#include "server/web.h"

// Stands in for the outside map, directions, address and translation services, all from one invented world.
namespace server {

using world::Place;

namespace {

// Raise it when the map's look or the world changes, so that nobody gets tiles of the old one.
constexpr char drawing_version[] = "2";

// The version is part of the path, so raising it starts an empty store. Nothing here removes the
// old folder.
std::string map_folder() { return options().data_folder + "/maps/" + drawing_version; }

// One tile of the map. Its density is 1 or 2.
struct TileId {
    int level, x, y;
    int density = 1;

    std::string name() const {
        return std::to_string(level) + "/" + std::to_string(x) + "/" + std::to_string(y) +
               (density == 2 ? "@2x.png" : ".png");
    }
};

// A tile is drawn when it is first asked for and kept.
std::string picture(const TileId& tile) {
    const std::string path = map_folder() + "/" + tile.name();
    // A file that is missing and one that is empty are treated alike: the tile is drawn again.
    std::string bytes = read_file(path).value_or("");
    if (!bytes.empty()) return bytes;
    bytes = draw_tile(tile.level, tile.x, tile.y, tile.density);
    write_file(path, bytes);
    return bytes;
}

// The route lets only 1 to 7 digits through, so these conversions can neither fail nor overflow,
// and no number is negative.
void answer_tile(const Request& request, Response& response) {
    const int level = std::stoi(request.matches[1]);
    const long x = std::stol(request.matches[2]), y = std::stol(request.matches[3]);
    // A level has 2 to the power of the level tiles each way: at level 3, x and y go from 0 to 7.
    // The level is tested first, because a shift by a huge level would be undefined.
    if (level > deepest_level || x >= 1L << level || y >= 1L << level) return answer_error(response, 404);
    // Clients may keep a tile for a day, so they can show the old look that long after the drawing
    // version was raised.
    response.set_header("Cache-Control", "max-age=86400");
    // The fourth group is empty when the path has no "@2x".
    const int density = request.matches[4].empty() ? 1 : 2;
    response.set_content(picture({level, static_cast<int>(x), static_cast<int>(y), density}), "image/png");
}

// ---- Map packs

struct Pack {
    // Used in the route and as the file's name, so it must suit both.
    const char* name;
    Place center;
};
constexpr Pack packs[] = {{"Playa", {20.647554, -87.082966}}, {"Palenque", {17.510, -91.982}}};

// The tiles around a town at every level that the app shows: more of the closer ones. Nearly all phones have
// dense screens, and the others can show these too.
std::vector<TileId> pack_tiles(Place center) {
    // Pairs of a level and the number of tiles to go each way from the middle one. A reach of 8
    // gives 17 by 17 = 289 tiles; all seven levels make 671.
    constexpr std::array<std::pair<int, int>, 7> reaches{
        {{11, 1}, {12, 1}, {13, 2}, {14, 3}, {15, 5}, {16, 6}, {17, 8}}};
    std::vector<TileId> tiles;
    for (const auto& [level, reach] : reaches) {
        // A window with only a level begins at the corner of the whole map, so the pixel divided
        // by the tile size gives the tile: 1300 lies in tile 5.
        const Pixel middle = MapWindow{level}.pixel(center);
        const int x = static_cast<int>(middle.x / tile_size), y = static_cast<int>(middle.y / tile_size);
        for (int a = x - reach; a <= x + reach; a++)
            for (int b = y - reach; b <= y + reach; b++) tiles.push_back({level, a, b, 2});
    }
    return tiles;
}

// Fills the tile store with several threads. The pictures themselves are dropped here; what counts
// is that picture() has written them to disk.
void draw_all(const std::vector<TileId>& tiles) {
    // Declared before the workers, so that it outlives them: the threads are joined when their
    // vector is destroyed, at the end of this function.
    std::atomic<size_t> next = 0;
    std::vector<std::jthread> workers;
    // The number of cores can be reported as 0, and then one thread does the work.
    for (unsigned n = 0; n < std::clamp(std::thread::hardware_concurrency(), 1u, 8u); n++)
        workers.emplace_back([&] {
            // Each worker takes the next free index, so no tile of the list is handed out twice
            // and slow ones don't hold up the others.
            for (size_t i = next++; i < tiles.size(); i = next++) picture(tiles[i]);
        });
}

// Makes the zip file in memory: the archive writes into a buffer, which is read back once the
// archive is closed.
std::string build_pack(const std::vector<TileId>& tiles) {
    zip_error_t error;
    zip_error_init(&error);
    zip_source_t* buffer = zip_source_buffer_create(nullptr, 0, 0, &error);
    zip_t* archive = zip_open_from_source(buffer, ZIP_TRUNCATE, &error);
    if (!archive) throw std::runtime_error("The map pack can't be made.");
    // Closing the archive gives up its hold on the buffer. This second hold keeps the buffer for
    // reading afterwards and is given back by zip_source_free() at the end.
    zip_source_keep(buffer);
    std::vector<std::string> pictures;  // the archive reads them when it is closed
    // The archive keeps pointers into these strings. With the room set aside, adding more can't
    // move them.
    pictures.reserve(tiles.size());
    for (const TileId& tile : tiles) {
        const std::string& bytes = pictures.emplace_back(picture(tile));
        // The 0 leaves the bytes in our hands; the archive must not free them.
        zip_source_t* source = zip_source_buffer(archive, bytes.data(), bytes.size(), 0);
        const zip_int64_t entry = zip_file_add(archive, tile.name().c_str(), source, ZIP_FL_ENC_UTF_8);
        // PNG is compressed already, so the files are stored as they are.
        zip_set_file_compression(archive, static_cast<zip_uint64_t>(entry), ZIP_CM_STORE, 0);
    }
    // Only here are the pictures read and the archive written to the buffer, so the strings have
    // to live until this line.
    if (zip_close(archive) != 0) throw std::runtime_error("The map pack can't be written.");
    zip_source_open(buffer);
    // The position at the end tells the size; then it goes back to the start to read.
    zip_source_seek(buffer, 0, SEEK_END);
    std::string bytes(static_cast<size_t>(zip_source_tell(buffer)), '\0');
    zip_source_seek(buffer, 0, SEEK_SET);
    zip_source_read(buffer, bytes.data(), bytes.size());
    zip_source_close(buffer);
    zip_source_free(buffer);
    return bytes;
}

// Sends the stored pack or makes it first. One lock serves all packs: whoever asks while a pack is
// being made waits and then finds the file, instead of doing the same work again.
void answer_pack(const Pack& pack, Response& response) {
    static std::mutex one_at_a_time;
    const std::lock_guard lock(one_at_a_time);
    const std::string path = map_folder() + "/" + pack.name + ".zip";
    std::string bytes = read_file(path).value_or("");
    if (bytes.empty()) {
        const std::vector<TileId> tiles = pack_tiles(pack.center);
        // Draws the tiles in parallel first, so that build_pack(), which takes them one after the
        // other, finds them on disk.
        draw_all(tiles);
        bytes = build_pack(tiles);
        write_file(path, bytes);
    }
    response.set_content(bytes, "application/zip");
}

// ---- Directions and static maps

std::optional<Place> read_place(const std::string& text, bool longitude_first = false) {
    double a = 0, b = 0;
    int length = 0;
    // %n tells how far the text was read, and it must be to the end: "20.6,-87.1x" reads 10 of its
    // 11 characters and is refused. Blanks are allowed before the comma and at the end. %n doesn't
    // count in the result, so 2 means both numbers.
    if (std::sscanf(text.c_str(), "%lf ,%lf %n", &a, &b, &length) != 2 ||
        length != static_cast<int>(text.size()))
        return {};
    const Place place = longitude_first ? Place{b, a} : Place{a, b};
    const bool on_earth = std::abs(place.lat) <= 90 && std::abs(place.lon) <= 180;  // false for "nan" too
    return on_earth ? std::optional(place) : std::nullopt;
}

// The form must take exactly one double. Text over 39 characters is cut; a longitude such as
// -180.000000 needs 11.
std::string plain(const char* form, double value) {
    char text[40];
    std::snprintf(text, sizeof text, form, value);
    return text;
}

// Places come with the longitude first, in the request and in the answer. Unreadable places give
// an error, while two places without a route between them get a normal reply with the code
// NoRoute.
void answer_directions(const Request& request, Response& response) {
    const auto from = read_place(request.matches[1], true), to = read_place(request.matches[2], true);
    if (!from || !to) return answer_error(response, 400);
    const std::optional<Route> route = find_route(*from, *to);
    std::string json = R"({"code":"NoRoute"})";
    if (route) {
        json = R"({"code":"Ok","routes":[{"distance":)" + plain("%.1f", route->meters) + R"(,"duration":)" +
               plain("%.1f", route->seconds) + R"(,"geometry":{"type":"LineString","coordinates":[)";
        for (const Place& point : route->points)
            json += "[" + plain("%.6f", point.lon) + "," + plain("%.6f", point.lat) + "],";
        // Each point leaves a comma behind it, and the last one is turned into the bracket that
        // closes the list. This counts on a route with at least one point.
        json.back() = ']';
        json += "}}]}";
    }
    response.set_content(json, "application/json");
}

// Empty parts between two marks are kept, but a mark at the very end adds none: "a||b" gives three
// parts, "a|" gives one.
std::vector<std::string> split(const std::string& text, char mark) {
    std::vector<std::string> parts;
    std::istringstream rest(text);
    for (std::string part; std::getline(rest, part, mark);) parts.push_back(part);
    return parts;
}

// A line or a marker of a static map: options such as "color:blue" and places, parted by "|".
struct Overlay {
    std::map<std::string, std::string> options;
    // In the order of the text, which is the order in which a line joins them.
    std::vector<Place> places;

    // A part with a colon is an option, cut at the first colon, and a later one of the same name
    // replaces the earlier. Any other part is tried as a place with the latitude first, and
    // dropped if it isn't one.
    explicit Overlay(const std::string& text) {
        for (const std::string& part : split(text, '|'))
            if (const size_t colon = part.find(':'); colon != std::string::npos)
                options[part.substr(0, colon)] = part.substr(colon + 1);
            else if (const auto place = read_place(part))
                places.push_back(*place);
    }
    // 3 if no weight is given. Text that is no number reads as 0 and is raised to 1.
    double weight() const {
        const auto found = options.find("weight");
        return found == options.end() ? 3 : std::clamp(std::atof(found->second.c_str()), 1.0, 20.0);
    }
    // Searches the values of all options, whatever their names, and for a part of the word, so
    // "darkgreen" counts as green. Without a match the last colour holds.
    Color color() const {
        for (const auto& [name, value] : options) {
            if (value.find("red") != std::string::npos) return Color(0xD92D20);
            if (value.find("green") != std::string::npos) return Color(0x12A150);
            if (value.find("black") != std::string::npos) return Color(0x14181F);
        }
        return Color(0x1557FF);
    }
};

// The closest level, up to the one asked for, that shows every place with a little room around it.
MapWindow window_showing(const std::vector<Overlay>& overlays, Place center, int level, int width,
                         int height) {
    constexpr double room = 36;
    // Starts at the level asked for and goes outwards. With no places the first level fits at
    // once. Level 1 is not tested but taken as the last resort, even if some places stay outside.
    for (; level > 1; level--) {
        const MapWindow window = MapWindow::around(center, level, width, height);
        const auto inside = [&](Place place) {
            const Pixel at = window.pixel(place);
            return at.x >= room && at.y >= room && at.x <= width - room && at.y <= height - room;
        };
        if (std::all_of(overlays.begin(), overlays.end(), [&](const Overlay& overlay) {
                return std::all_of(overlay.places.begin(), overlay.places.end(), inside);
            }))
            return window;
    }
    return MapWindow::around(center, level, width, height);
}

// The tip of the pin stands on the place. The head is a half circle of radius 13 around a point 26
// pixels higher, so the pin is 39 high, and two curves lead from the tip to its sides. The outline
// is kept after the fill for the white stroke.
void draw_pin(Canvas& canvas, Pixel at, Color color) {
    canvas.ellipse(at.x, at.y, 7, 2.5).fill(Color(0x14181F, 0.25));
    canvas.move_to(at.x, at.y)
        .curve_to(at.x - 4, at.y - 9, at.x - 13, at.y - 14, at.x - 13, at.y - 26)
        .arc(at.x, at.y - 26, 13, M_PI, 2 * M_PI)
        .curve_to(at.x + 13, at.y - 14, at.x + 4, at.y - 9, at.x, at.y)
        .close();
    canvas.fill(color, true);
    canvas.stroke(Color(0xFFFFFF), 2);
    canvas.circle(at.x, at.y - 26, 5).fill(Color(0xFFFFFF));
}

// Draws the map, then the lines, then the pins, so that a pin is never crossed by a line.
void answer_static_map(const Request& request, Response& response) {
    int width = 0, height = 0;
    const auto center = read_place(parameter(request, "center"));
    // A missing or unreadable size leaves zeros, which the test for at least 16 refuses.
    std::sscanf(parameter(request, "size").c_str(), "%dx%d", &width, &height);
    const int density = parameter(request, "scale") == "2" ? 2 : 1;  // for dense screens, as with tiles
    // Limits the finished picture to 2048 pixels each way: at density 2 a request may ask for
    // 1024.
    const int most = 2048 / density;
    if (!center || width < 16 || height < 16 || width > most || height > most)
        return answer_error(response, 400);
    const std::string zoom = parameter(request, "zoom");
    // This is the closest level allowed; window_showing() may go farther out. Text that is no
    // number reads as 0 and becomes 1.
    const int level = zoom.empty() ? 18 : std::clamp(std::atoi(zoom.c_str()), 1, 18);

    // A parameter may come several times, and each one becomes a line or a group of markers of its
    // own.
    const auto overlays = [&](const char* name) {
        const std::vector<std::string> texts = parameters(request, name);
        return std::vector<Overlay>(texts.begin(), texts.end());
    };
    const std::vector<Overlay> lines = overlays("path"), markers = overlays("markers");
    std::vector<Overlay> all = lines;
    all.insert(all.end(), markers.begin(), markers.end());

    Canvas canvas(width * density, height * density);
    canvas.scale(density, density);
    // Lines and markers count together for the level, so that both are in view.
    const MapWindow window = window_showing(all, *center, level, width, height);
    draw_map(canvas, window);
    for (const Overlay& line : lines) {
        std::vector<Pixel> points;
        for (Place place : line.places) points.push_back(window.pixel(place));
        canvas.polyline(points).stroke(line.color().faded(0.85), line.weight() + 1);
    }
    for (const Overlay& marker : markers)
        for (Place place : marker.places) draw_pin(canvas, window.pixel(place), marker.color());
    response.set_content(canvas.jpeg(), "image/jpeg");
}

// ---- Addresses

// Readers scan this text by its blanks: keep its layout. They take all that stands before "geometry" for the
// address, so no line ends there.
std::string address_component(const std::string& long_name, const std::string& short_name,
                              const std::string& type) {
    // The names are put in as they stand, so they must be free of quotes and backslashes.
    return "            {\n               \"long_name\" : \"" + long_name +
           "\",\n               \"short_name\" : \"" + short_name + "\",\n               \"types\" : [ \"" +
           type + "\", \"political\" ]\n            }";
}

// Gives the address that the world has for a place. The location in the reply is the one asked
// about, not that of the street found.
void answer_address(const Request& request, Response& response) {
    const auto place = read_place(parameter(request, "latlng"));
    if (!place) return answer_error(response, 400);
    const world::Address found = world::address(*place);
    const std::string whole =
        found.street + ", " + found.district + ", " + found.town + ", " + found.state + ", " + found.country;
    // Written by hand and not with the JSON library, because the blanks and line ends matter to
    // the readers.
    const std::string json =
        "{\n   \"results\" : [\n      {\n         \"address_components\" : [\n" +
        address_component(found.district, found.district, "neighborhood") + ",\n" +
        address_component(found.town, found.town, "locality") + ",\n" +
        address_component(found.state, found.state, "administrative_area_level_1") + ",\n" +
        address_component(found.country, found.country_code, "country") +
        "\n         ],\n         \"formatted_address\" : \"" + whole + "\", \"geometry\" : {\n" +
        "            \"location\" : {\n               \"lat\" : " + plain("%.6f", place->lat) +
        ",\n               \"lng\" : " + plain("%.6f", place->lon) +
        "\n            }\n         }\n      }\n   ],\n   \"status\" : \"OK\"\n}\n";
    response.set_content(json, "application/json; charset=utf-8");
}

// ---- Translation

// A few phrases of the chat, so that a translation can be seen; every other text comes back as it is.
constexpr std::pair<const char*, const char*> phrases[] = {
    {"Hello", "Hola"},
    {"Thank you", "Gracias"},
    {"I'm on my way", "Voy en camino"},
    {"I have arrived", "Ya llegué"},
    {"Where are you?", "¿Dónde estás?"},
    {"Wait for me, please", "Espérame, por favor"},
};

// Compares the whole text, letter by letter: a phrase with one more word comes back unchanged. The
// target language decides which side of the pairs is searched, so a text already in that language
// stays as it is.
std::string translated(const std::string& text, const std::string& language) {
    for (const auto& [english, spanish] : phrases) {
        if (language == "es" && text == english) return spanish;
        if (language == "en" && text == spanish) return english;
    }
    return text;
}

// Takes one text or a list of them and always answers with a list, in the order of the question.
void answer_translation(const Request& request, Response& response) {
    using nlohmann::json;
    const json asked = read_json(request.body);
    if (!asked.is_object() || !asked.contains("q")) return answer_error(response, 400);
    const std::string language =
        asked.contains("target") && asked["target"].is_string() ? asked["target"] : "";
    // A single text is wrapped in a list, so that the loop below serves both forms.
    const json texts = asked["q"].is_array() ? asked["q"] : json::array({asked["q"]});
    json answers = json::array();
    for (const json& text : texts) {
        // One entry that is no text refuses the whole request, since leaving it out would shift
        // the answers after it.
        if (!text.is_string()) return answer_error(response, 400);
        answers.push_back({{"translatedText", translated(text, language)}});
    }
    response.set_content(json{{"data", {{"translations", answers}}}}.dump(),
                         "application/json; charset=utf-8");
}

}  // namespace

// Ties the paths to their answer functions. The groups in a pattern become request.matches from 1
// on, so patterns and functions must change together.
void add_map_routes(Listener& server) {
    // At most 7 digits, which answer_tile() relies on when it turns them into numbers.
    const std::string number = R"((\d{1,7}))";
    server.get("/Maps/" + number + "/" + number + "/" + number + R"((@2x)?\.png)", answer_tile);
    // The handler keeps a reference to its pack. That holds because packs is a constant of the
    // whole program and not a copy made by the loop.
    for (const Pack& pack : packs)
        server.get_slowly(std::string("/") + pack.name + R"(\.zip)",
                          [&pack](const Request&, Response& response) { answer_pack(pack, response); });
    // Two places parted by a semicolon, each of 1 to 80 characters without a slash or another
    // semicolon.
    server.get(R"(/v1/directions/driving/([^;/]{1,80});([^;/]{1,80}))", answer_directions);
    server.get("/v3/staticmap", answer_static_map);
    server.get("/maps/api/geocode/json", answer_address);
    server.post("/language/translate/v2", answer_translation);
    // The page is read from disk for each request, so a changed file shows without a restart.
    server.get("/App_Map/?", [](const Request&, Response& response) {
        response.set_content(read_file(options().resources + "/app_map.html").value_or(""),
                             "text/html; charset=utf-8");
    });
}

}  // namespace server
