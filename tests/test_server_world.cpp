/*
 * Checks the map services over real HTTP and against the drawing and routing code called directly.
 * One listener starts on a free port before the first test and serves them all, so what it keeps
 * in its folder passes from test to test. Answers are held to what their readers need: exact bytes
 * for tiles, bounds in meters for routes, the layout of the text for scanned addresses, and the
 * size read out of the picture itself.
 */
#include <gtest/gtest.h>
#include <httplib.h>
#include <zip.h>

#include <cmath>
#include <filesystem>
#include <nlohmann/json.hpp>

#include "build_paths.h"
#include "server/directions.h"
#include "server/listener.h"
#include "server/map_drawing.h"
#include "server/web.h"

using nlohmann::json;
using server::world::Place;

namespace {

// The map services as a phone sees them.
class World : public testing::Test {
  protected:
    // The options are set before the listener opens, so no request can be answered before the
    // folders are known. Port 0 lets the system choose a free port, which open returns for the
    // clients.
    static void SetUpTestSuite() {
        folder = std::filesystem::temp_directory_path() / ("world-" + std::to_string(getpid()));
        server::Options options;
        options.data_folder = folder;
        options.resources = SOURCE_FOLDER "/server/resources";
        server::set_options(options);
        listener = std::make_unique<server::Listener>();
        server::add_map_routes(*listener);
        port = listener->open(0);
    }
    // The listener goes first, so nothing serves from the folder while it is deleted.
    static void TearDownTestSuite() {
        listener.reset();
        std::filesystem::remove_all(folder);
    }

    static httplib::Client client() {
        httplib::Client client("127.0.0.1", port);
        client.set_read_timeout(std::chrono::hours(1));  // packing a town takes long on a busy machine
        return client;
    }
    static httplib::Result get(const std::string& address) { return client().Get(address.c_str()); }

    static inline std::filesystem::path folder;
    static inline std::unique_ptr<server::Listener> listener;
    static inline int port = 0;
};

const Place home{20.647554, -87.082966};

double off_street(Place place) { return server::world::nearest_street(server::world::flat(place)).distance; }

}  // namespace

TEST_F(World, KeepsATileAsItWasDrawn) {
    // The second request starts once the first has been answered, so it can get the tile that was
    // kept. Both must also equal a fresh drawing, which holds only while drawing a tile twice
    // gives the same bytes.
    const auto first = get("/Maps/15/8457/14459.png"), second = get("/Maps/15/8457/14459.png");
    ASSERT_EQ(first->status, 200);
    EXPECT_EQ(first->body.substr(1, 3), "PNG");
    EXPECT_EQ(first->body, second->body);
    EXPECT_EQ(first->body, server::draw_tile(15, 8457, 14459));
    EXPECT_EQ(get("/Maps/15/8457/14459@2x.png")->body, server::draw_tile(15, 8457, 14459, 2));
    // Level 15 has 2^15 = 32768 columns, numbered 0 to 32767, so 32768 is the first one outside.
    // Column 1 and row 1 would exist at level 20, so there the level itself is out of range.
    for (const char* outside :
         {"/Maps/15/32768/1.png", "/Maps/20/1/1.png", "/Maps/-1/0/0.png", "/Maps/3/../1.png"})
        EXPECT_EQ(get(outside)->status, 404) << outside;
}

TEST_F(World, TilesMeetWithoutASeam) {
    // A tile shows what one picture across its borders shows there, labels included.
    for (int level = 11; level <= 18; level++) {
        const server::Pixel middle = server::MapWindow{level}.pixel(Place{20.6300, -87.0700});
        const int x = static_cast<int>(middle.x / 256), y = static_cast<int>(middle.y / 256);
        // The wide window moves 128 pixels left and up from the tile's corner and grows to 512,
        // which puts the tile in its middle: pixel (0, 0) of the tile is (128, 128) of the wide
        // picture, and (255, 255) is (383, 383).
        server::MapWindow wide = server::MapWindow::of_tile(level, x, y);
        wide.left -= 128;
        wide.top -= 128;
        wide.width = wide.height = 512;
        server::Canvas whole(512, 512), part(256, 256);
        draw_map(whole, wide);
        draw_map(part, server::MapWindow::of_tile(level, x, y));
        int different = 0;
        for (int a = 0; a < 256; a++)
            for (int b = 0; b < 256; b++) {
                const server::Color one = part.color_at(a, b), other = whole.color_at(a + 128, b + 128);
                // The comparison is made last, so a pixel adds 0 or 1 however far its colors are
                // apart. Up to 3 of 65536 pixels may differ.
                different += std::abs(one.red - other.red) + std::abs(one.green - other.green) +
                                 std::abs(one.blue - other.blue) >
                             0.1;
            }
        EXPECT_LE(different, 3) << "level " << level;
    }
}

TEST_F(World, LeadsAlongTheStreets) {
    struct Trip {
        Place from, to;
    };
    const Trip trips[] = {{home, {20.6260, -87.0723}},  // across the town
                          {home, {20.6470, -87.0820}},  // around the corner
                          {home, home},                 // nowhere
                          {home, {20.405, -87.262}},    // to the next town down the coast
                          {{25.7617, -80.1918}, {25.78, -80.2}}};
    for (const auto& [from, to] : trips) {
        const auto route = server::find_route(from, to);
        ASSERT_TRUE(route);
        // Even the trip to nowhere needs a start and an end. This check must stop the test,
        // because front and back may not be called on an empty route.
        ASSERT_GE(route->points.size(), 2u);
        EXPECT_LT(server::world::meters(from, route->points.front()), 120);
        EXPECT_LT(server::world::meters(to, route->points.back()), 120);
        const double straight = server::world::meters(from, to);
        // Either end may lie up to 120 meters from the place asked for, so a route can be 240
        // meters shorter than the straight line. For 1000 meters straight, 760 to 2100 are
        // accepted; for the trip to nowhere, anything below 500.
        EXPECT_GT(route->meters, straight - 240);
        EXPECT_LT(route->meters, straight * 1.6 + 500);
        EXPECT_NEAR(route->seconds, route->meters / (30 / 3.6), 0.1);
        for (size_t n = 1; n < route->points.size(); n++) {
            // The middle of each leg is tested because a leg that cuts a corner can have both ends
            // on a street and only its middle off it.
            const Place a = route->points[n - 1], b = route->points[n];
            EXPECT_LT(off_street({(a.lat + b.lat) / 2, (a.lon + b.lon) / 2}), 3)
                << "leaves the street after point " << n;
        }
    }
}

TEST_F(World, ReachesEveryPlaceOnLand) {
    // Places all over the demo area: no street may be cut off from the rest.
    for (unsigned n = 0; n < 300; n++) {
        const auto part = [n](unsigned salt) { return server::world::chance(n, 0, salt) % 1000 / 1000.0; };
        const Place place{20.55 + 0.2 * part(1), -87.20 + 0.22 * part(2)};
        if (server::world::at_sea(server::world::grid(server::world::flat(place)))) continue;
        EXPECT_TRUE(server::find_route(home, place)) << place.lat << " " << place.lon;
    }
}

TEST_F(World, AnswersDirections) {
    const json answer =
        json::parse(get("/v1/directions/driving/-87.082966,20.647554;-87.0723,20.6260?key=")->body);
    EXPECT_EQ(answer["code"], "Ok");
    const json& route = answer["routes"][0];
    // The straight line is about 2640 meters, so 2000 leaves room for both ends being moved to a
    // street.
    EXPECT_GT(route["distance"], 2000);
    EXPECT_NEAR(route["geometry"]["coordinates"][0][0], -87.083, 0.001);  // longitude first
    EXPECT_NEAR(route["geometry"]["coordinates"][0][1], 20.647, 0.001);
    EXPECT_EQ(get("/v1/directions/driving/-87.083,20.647;-91.98,17.51")->body, R"({"code":"NoRoute"})");
    // Common number parsers accept "nan", so parsing alone does not make a coordinate valid.
    EXPECT_EQ(get("/v1/directions/driving/-87.083,20.647;nan,17.51")->status, 400);
}

TEST_F(World, WritesAddressesForReadersThatScan) {
    const std::string text = get("/maps/api/geocode/json?key=&latlng=20.647554,-87.082966")->body;
    std::vector<std::string> types{"neighborhood", "locality", "administrative_area_level_1", "country"};
    // Each search goes on from the end of the last mark, so the order counts: long name, short
    // name, types, and the parts from neighborhood up to country. The blanks around the colons are
    // part of the marks.
    size_t at = 0;
    for (const std::string& type : types) {
        for (const std::string& mark : {std::string(R"("long_name" : ")"), std::string(R"("short_name" : ")"),
                                        R"("types" : [ ")" + type + R"(", "political" ])"}) {
            const size_t found = text.find(mark, at);
            ASSERT_NE(found, std::string::npos) << mark;
            at = found + mark.size();
        }
    }
    const size_t address = text.find(R"("formatted_address" : ")", at);
    EXPECT_LT(address, text.find(R"("geometry" : )", at));
    EXPECT_EQ(text.substr(address, text.find("geometry") - address).find('\n'), std::string::npos);
    const json answer = json::parse(text);
    EXPECT_EQ(answer["results"][0]["address_components"][3]["short_name"], "MX");
    EXPECT_EQ(get("/maps/api/geocode/json?latlng=here")->status, 400);
}

TEST_F(World, TranslatesOrReturnsTheText) {
    const auto translate = [](const std::string& body) {
        return client().Post("/language/translate/v2?key=k", body, "application/json");
    };
    EXPECT_EQ(
        translate(R"({"q":["Nos vemos \"allí\"","Hello"],"target":"es"})")->body,
        R"({"data":{"translations":[{"translatedText":"Nos vemos \"allí\""},{"translatedText":"Hola"}]}})");
    for (const char* broken : {"", "[]", R"({"q":[1]})", R"({"q":)"})
        EXPECT_EQ(translate(broken)->status, 400) << broken;
}

TEST_F(World, DrawsAStaticMapOfTheAskedSize) {
    const auto map =
        get("/v3/staticmap?key=&size=480x702&format=jpg&center=20.6367,-87.0776&zoom=18"
            "&markers=icon%3Alarge-red-cutout%7C20.647554,-87.082966&markers=icon%3Alarge-green-cutout%7C20."
            "626,-87.0723"
            "&path=weight%3A3%7Ccolor%3Ablue%7C20.647554%2C-87.082966%7C20.626%2C-87.0723");
    ASSERT_EQ(map->status, 200);
    ASSERT_GT(map->body.size(), 1000u);
    // After the two marker bytes come two for the length and one for the precision, so the height
    // starts at 5 and the width at 7.
    const size_t frame = map->body.find("\xFF\xC0");  // holds height and width
    // The high byte comes first: 2 and 190 give 2 * 256 + 190 = 702. Without the cast, 190 would
    // count as -66 where char is signed.
    const auto pair = [&](size_t at) {
        return static_cast<unsigned char>(map->body[at]) * 256 +
               static_cast<unsigned char>(map->body[at + 1]);
    };
    EXPECT_EQ(pair(frame + 5), 702);
    EXPECT_EQ(pair(frame + 7), 480);
    for (const char* size : {"0x0", "99999x99999", "", "-5x20"})
        EXPECT_EQ(get(std::string("/v3/staticmap?center=20,-87&size=") + size)->status, 400) << size;
}

TEST_F(World, PacksTheMapOfATown) {
    const std::string pack = get("/Palenque.zip")->body;
    zip_error_t error;
    // The archive reads straight from pack, which must outlive it; the 0 tells libzip not to free
    // that memory.
    zip_t* archive = zip_open_from_source(zip_source_buffer_create(pack.data(), pack.size(), 0, &error),
                                          ZIP_RDONLY, &error);
    ASSERT_TRUE(archive);
    for (int level = 11; level <= 17; level++) {
        const server::Pixel middle = server::MapWindow{level}.pixel(Place{17.510, -91.982});
        const std::string name = std::to_string(level) + "/" +
                                 std::to_string(static_cast<int>(middle.x / 256)) + "/" +
                                 std::to_string(static_cast<int>(middle.y / 256)) + "@2x.png";
        // The result is an index, so 0 is a hit and -1 a miss.
        EXPECT_GE(zip_name_locate(archive, name.c_str(), 0), 0) << name;
    }
    zip_discard(archive);
}
