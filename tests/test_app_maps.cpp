/*
 * Runs the app in an offscreen window against a test server and checks where maps, markers and
 * lines come to stand, which pictures are fetched or kept, and how map packs are installed. One
 * environment starts server and app once for the whole program; each test then enters screen 900p
 * and removes it at its end. Pictures stay on the device from test to test, so tests that depend
 * on a fetch use a level or a latitude of their own. Results are awaited with wait_until(), since
 * pictures and answers arrive while the test goes on.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "app/display/dialogs.h"
#include "app/display/layout.h"
#include "app/display/properties.h"
#include "app/display/screens.h"
#include "app/platform/map_tiles.h"
#include "app/platform/maps.h"
#include "app/platform/query.h"
#include "app/platform/transfers.h"
#include "app/startup.h"
#include "app/values/build_settings.h"
#include "app/values/globals.h"
#include "app/values/storage.h"
#include "engine/clock.h"
#include "engine/http.h"
#include "engine/photos.h"
#include "engine/window.h"
#include "screens/maps/offline_maps_screen.h"
#include "server/map_drawing.h"
#include "tests/patience.h"
#include "tests/phone.h"

// Maps on a screen of their own, dense as that of nearly all phones, against the real server.
namespace {

using namespace app;

constexpr double plaza_lat = 20.6476, plaza_lon = -87.0830;

const Screen map_screen{{.number = 900}};

tests::World* world;

// The server and the app, for all tests of the program.
class AppAndServer : public testing::Environment {
  public:
    // The order counts: the server has to run before its address can be told, and folder, location
    // and window are set before app::start() so that the app finds them.
    void SetUp() override {
        world = new tests::World;
        folder_ = (std::filesystem::temp_directory_path() / "maps_XXXXXX").string();
        // mkdtemp() writes the final name over the X's in folder_ itself, so everything after this
        // uses the real path.
        ASSERT_TRUE(mkdtemp(folder_.data()));
        setenv("QUORVIA_SERVER", world->address().c_str(), 1);
        setenv("PHONE_FOLDER", folder_.c_str(), 1);
        setenv("PHONE_LOCATION", "none", 1);
        setenv("QT_QPA_PLATFORM", "offscreen", 1);
        setenv("PHONE_WINDOW", "1200x2080", 1);  // dense, and wider than the content area
        _Server_URL = build::quorvia_server();
        app::start(0, nullptr);
        // A busy machine may draw the map of a town for longer than a phone waits.
        _default_network_timer_(3600);
    }
    void TearDown() override {
        delete world;
        std::filesystem::remove_all(folder_);
    }

  private:
    std::string folder_;
};
// Registered while globals are built, before main() runs any test. GoogleTest owns the environment
// and deletes it, so nobody else may.
const auto* const environment = testing::AddGlobalTestEnvironment(new AppAndServer);

class Maps : public testing::Test {
  protected:
    void SetUp() override {
        // A test may end with the network cut, so each one starts by restoring it.
        engine::http_cut_network(false);
        _Goto("900p");
    }
    void TearDown() override { remove_scene("900p"); }

    // Builds the map and waits until it stands.
    static void build(MapView view) {
        // Wraps the caller's on_ready, so that a test's own checks run within the wait below, at
        // the moment when the map stands.
        bool ready = false;
        const auto then = view.on_ready;
        view.on_ready = [&ready, then] {
            ready = true;
            if (then) then();
        };
        _Create_Map2(view);
        EXPECT_FALSE(ready) << "the map was ready before its screen had finished";
        EXPECT_TRUE(wait_until([&] { return ready; })) << "the map never stood";
    }
    // The map is centred on x 240, y 520, so a marker at the plaza is expected there. It is wider
    // than the window, whose 1200 dense pixels are 600 units, and is therefore cut at the edges.
    static MapView whole_screen() {
        return {.name = "town",
                .x = 240,
                .y = 520,
                .width = 1300,
                .height = 1400,
                .latitude = plaza_lat,
                .longitude = plaza_lon};
    }
    static void picture(const std::string& name) {
        const char* pictures = std::getenv("PHONE_PICTURES");
        if (!pictures) return;
        wait_until([] { return engine::http_pending() == 0; });
        engine::pump(400);  // what moves has come to rest
        engine::save_picture(std::string(pictures) + "/" + name + ".png");
    }
};

void expect_at(const std::string& marker, double x, double y, double tolerance = 1.5) {
    const auto at = _objItem(marker).place_on_screen();
    EXPECT_NEAR(at.x, x, tolerance) << marker;
    EXPECT_NEAR(at.y, y, tolerance) << marker;
}

TEST_F(Maps, MarkersStandWhereTheirPlacesLie) {
    // At level 17 a pixel is 360 / 2^25 degrees of longitude wide.
    constexpr double east = 100 * 360.0 / (1 << 25);
    // At level 17 the distance is 100 * zoom, turned about the centre. At zoom 2 and -45 degrees
    // each part is 200 * 0.7071 = 141.4, which leads right and up to 381.4, 378.6. Level 15
    // shrinks the distance to a quarter and zoom 2 doubles it: 50, hence 290.
    const struct {
        const char* name;
        double level, zoom, rotation, x, y;  // where a place 100 pixels east of the centre must lie
    } cases[] = {{"north_up", 17, 1, 0, 340, 520},
                 {"zoomed", 17, 1.5, 0, 390, 520},
                 {"quarter_turn", 17, 1, 90, 240, 620},
                 {"turned_and_zoomed", 17, 2, -45, 240 + 200 * M_SQRT1_2, 520 - 200 * M_SQRT1_2},
                 {"wider", 15, 2, 0, 290, 520}};
    // Integer division makes the stairs: i = 0, 1, 2 gives (0, 0), (0, 1), (1, 1) in steps north
    // and east. The other way lies a whole degree to the north, far outside the window, so no line
    // may come of it.
    MapWay stairs, far_away{{plaza_lat + 1, plaza_lon}, {plaza_lat + 1, plaza_lon + 1}};
    for (int i = 0; i <= 8; ++i)
        stairs.emplace_back(plaza_lat + (i / 2) * east, plaza_lon + (i + 1) / 2 * east);
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        MapView view = whole_screen();
        view.level = c.level, view.digital_zoom = c.zoom, view.rotation = c.rotation;
        // Lines and markers need a map that stands, so they are made in here; the end of the test
        // shows that without a map none is created.
        view.on_ready = [&] {
            const Object line = _Create_Map_Line("town", "drop_route", stairs, {1, 0, 0, 0.5}, 5);
            EXPECT_EQ(_objItem("town").size().width, 600) << "up to the edges of the window";
            EXPECT_LE(line.size().width, 600) << "of a long way only what shows is drawn";
            EXPECT_FALSE(_Create_Map_Line("town", "far_route", far_away, {1, 0, 0, 0.5}, 5));
            _Create_Map_Rectangle("town", "vehicle", plaza_lat, plaza_lon, 67, 67,
                                  "$R_Map_Icons/small_car_gps_icon.png");
            _Create_Map_Rectangle("town", "green_target", plaza_lat, plaza_lon + east, 41, 120,
                                  "$R_Map_Icons/green_target.png");
        };
        build(view);
        picture(std::string("map_") + c.name);
        expect_at("img_rectangle_town_m_vehicle", 240, 520);
        expect_at("img_rectangle_town_m_green_target", c.x, c.y);
        EXPECT_TRUE(_objItem("line_town_drop_route_"));
    }
    _Remove("*_m_green_target*");
    EXPECT_FALSE(_objItem("img_rectangle_town_m_green_target"));
    _Remove_Map("town");
    EXPECT_FALSE(_objItem("img_rectangle_town_m_vehicle")) << "markers go with their map";
    EXPECT_FALSE(_Create_Map_Rectangle("town", "late", plaza_lat, plaza_lon, 9, 9, ""));
}

TEST_F(Maps, AnOldMapStaysUntilTheNewOneStands) {
    build(whole_screen());
    // Keeps a handle to this very object, because the next map takes the same name.
    const Object old = _objItem("town");
    MapView next = whole_screen();
    next.latitude += 0.05;  // far away: nothing of it is on the device
    bool ready = false;
    next.on_ready = [&] {
        ready = true;
        EXPECT_FALSE(old.exists());
    };
    // Not through build(): the old map has to be checked between this call and the moment when the
    // new one stands.
    _Create_Map2(next);
    EXPECT_TRUE(old.is_visible());
    // Ends the wait also when the old map vanishes, so that a gap between the two maps fails at
    // the next line and not after the full time.
    ASSERT_TRUE(wait_until([&] { return ready || !old.exists(); }));
    EXPECT_TRUE(ready);
    EXPECT_EQ(Target("town").all().size(), 1u);
}

TEST_F(Maps, WithoutNetworkTheDeviceHasWhatWasSeenBefore) {
    build(whole_screen());
    // Pictures still on their way would be missing after the cut.
    wait_until([] { return engine::http_pending() == 0; });
    engine::http_cut_network(true);
    build(whole_screen());
    MapView closer = whole_screen();
    closer.level = 19;  // shown by the enlarged pictures of level 17
    build(closer);
    picture("map_offline_closer");
    MapView elsewhere = whole_screen();
    elsewhere.latitude = -30;
    build(elsewhere);  // blank, and yet ready
    picture("map_offline_blank");
}

TEST_F(Maps, ShowsPicturesThatAFullPhoneCannotKeep) {
    const std::string tile = "$T_Maps/13/2114/3615@2x.png", folder = disk_path("$T_Maps/13");
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(disk_path("$T_Maps"));
    std::ofstream(folder) << "no folder";  // so nothing can be written below it
    MapView view = whole_screen();
    view.level = 13;
    build(view);
    EXPECT_TRUE(wait_until([&] { return engine::picture_size(disk_path(tile)).width > 0; }));
    EXPECT_FALSE(_Exists(tile));
    EXPECT_FALSE(is_worth_fetching({13, 2114, 3615}));
    picture("map_on_full_phone");
    // The pack test expects pictures in this folder; a plain file left in its place would block
    // them.
    std::filesystem::remove(folder);
}

TEST_F(Maps, HalvesOfPicturesAreFetchedAgain) {
    const std::string tile = "$T_Maps/14/4228/7231@2x.png";  // where no other test comes
    // Begins like a PNG, so neither the existence of the file nor its first bytes are enough to
    // call it whole.
    _Save_To_Disk(tile, "\x89PNG, and the network was gone");
    MapView view = whole_screen();
    view.level = 14;
    build(view);
    EXPECT_TRUE(wait_until([&] { return has_picture(tile); }));
}

TEST_F(Maps, APlainPictureOfAPackSparesTheNetworkAFineOne) {
    const std::string packed = "$T_Maps/16/16915/28925", beside = "$T_Maps/16/16915/28926";
    // Only the plain picture is put there; its neighbour is not, and shows below that this level
    // was fetched with @2x.
    _Save_To_Disk(packed + ".png", server::draw_tile(16, 16915, 28925));
    MapView view = whole_screen();
    view.level = 16;  // no other test comes here
    build(view);
    EXPECT_TRUE(wait_until([&] { return has_picture(beside + "@2x.png"); }));
    // Waits for the last request, or the missing fine picture might merely be late.
    EXPECT_TRUE(wait_until([] { return engine::http_pending() == 0; }));
    EXPECT_FALSE(_Exists(packed + "@2x.png"));
}

TEST_F(Maps, AServerWithoutFinePicturesGivesPlainOnes) {
    world->let_in(tests::Stranger::error_page, "@2x", 1000);
    MapView view = whole_screen();
    view.level = 12;  // no other test comes here
    build(view);
    picture("map_plain");
    EXPECT_TRUE(wait_until([] { return has_picture("$T_Maps/12/1057/1807.png"); }));
    // With the stranger gone and the network cut, the second build has only the plain pictures on
    // the device.
    world->throw_out_strangers();
    engine::http_cut_network(true);
    build(view);
}

TEST_F(Maps, AMapThatMovesOnHasTheNextPicturesBefore) {
    constexpr double lat = 20.68;  // no other test comes here
    // Counts files and folders below level 17, so a picture that is newly stored raises the
    // number.
    const auto seen = [] {
        const std::filesystem::path tiles = disk_path("$T_Maps/17");
        return std::distance(std::filesystem::recursive_directory_iterator(tiles), {});
    };
    MapView view = whole_screen();
    view.latitude = lat;
    build(view);
    // The first build loads what shows, the second also what lies around it.
    build(view);
    wait_until([] { return engine::http_pending() == 0; });
    const auto before = seen();
    // About 150 pixels at this level and latitude: 0.0015 * 2^25 / 360 = 140, divided by the
    // cosine of the latitude, 0.936.
    view.latitude += 0.0015;
    view.on_ready = [&] { EXPECT_EQ(seen(), before) << "it had to wait for the server"; };
    build(view);
}

// What lies on it moves past the car, never back and never by a leap.
TEST_F(Maps, AMapGlidesAlongWithItsCar) {
    // Each step north is about 20 pixels, so the marker at the plaza ends near 520 + 4 * 20 = 600.
    constexpr double news_ms = 300, north = 0.0002;
    constexpr double fastest = 0.1;  // pixels in a millisecond: a busy machine may skip some frames
    // One Glide outlives all five maps and goes into each view, which lets a new map take up the
    // movement of the last.
    Glide car;
    MapView view = whole_screen();
    build(view);
    build(view);  // has what lies around too: no map waits for its pictures
    wait_until([] { return engine::http_pending() == 0; });
    view.on_ready = [] { _Create_Map_Rectangle("town", "corner", plaza_lat, plaza_lon, 9, 9, ""); };
    double last = 520, last_ms = engine::now_ms();
    for (int news = 0; news < 5; ++news) {
        view.latitude = plaza_lat + news * north;
        car.go_on_to({view.latitude, view.longitude});
        view.glide = car;
        build(view);
        for (double ms = 0; ms < news_ms; ms += 20) {
            engine::pump(20);
            const double y = _objItem("img_rectangle_town_m_corner").place_on_screen().y;
            EXPECT_GE(y, last - 1) << "news " << news;
            // A frame of 20 ms allows 12 + 2 = 14 pixels, less than the 20 of a whole step, so a
            // jump fails. A slow frame is granted more by the clock.
            EXPECT_LE(y, last + 12 + fastest * (engine::now_ms() - last_ms)) << "news " << news;
            last = y, last_ms = engine::now_ms();
        }
    }
    EXPECT_GT(last, 560);
}

TEST_F(Maps, CarsNearbyMoveOnTheMap) {
    // All vehicles are taken off first, so that the one put at the plaza is the only one that can
    // appear on the map.
    world->run(
        "UPDATE Vehicles SET CURRENT_STATE='F'; UPDATE Vehicles SET CURRENT_STATE='T', SUSPENDED='F',"
        " ONLY_FOR_BUSINESS='F', CURRENT_LAT='20.6476', CURRENT_LON='-87.0830', CURRENT_ANGLE='90'"
        " WHERE ID=(SELECT MIN(ID) FROM Cars_Ready)");
    const std::string id = world->value("SELECT ID FROM Cars_Free");
    ASSERT_FALSE(id.empty());
    const std::string car = "img_rectangle_town_m_car_nearby_" + id;
    const auto ask = [] { Get_Multiple_CarsNearby("", plaza_lat, plaza_lon, 2000, "town", _a); };

    ask();  // screens ask before they build their map
    build(whole_screen());
    ASSERT_TRUE(wait_until([&] { return _objItem(car).exists(); }));
    expect_at(car, 240, 520);
    EXPECT_EQ(_objItem(car).rotation(), 90);
    picture("map_cars");

    const Object marker = _objItem(car);
    // 0.001 degrees north is about 100 pixels up, from 520 to 420; the limit of 440 leaves some
    // margin.
    world->run("UPDATE Vehicles SET CURRENT_LAT='20.6486' WHERE ID=" + id);
    ask();
    EXPECT_TRUE(wait_until([&] { return marker.place_on_screen().y < 440; })) << "the same marker moves";
    build(whole_screen());
    EXPECT_LT(_objItem(car).place_on_screen().y, 440) << "a new map has the cars at once";

    world->run("UPDATE Vehicles SET CURRENT_STATE='F'");
    ask();
    EXPECT_TRUE(wait_until([&] { return !_objItem(car).exists(); }));
}

TEST_F(Maps, ShowsWhereACustomerLives) {
    vLat = plaza_lat, vLon = plaza_lon;
    _Current_Address = "Calle 10 Norte 112, Centro, Playa del Carmen, Quintana Roo";
    bool closed = false;
    const Object field = entry("note", 300, "Note");
    _Display_Customer_Map([&] { closed = true; });
    ASSERT_TRUE(wait_until([] { return _objItem("img_rectangle_customer_map_m_target").is_visible(); }));
    picture("map_customer");
    // The touch falls at the height of the note field, which would take the focus if the map let
    // it through.
    for (const auto phase : {engine::Touch::Phase::began, engine::Touch::Phase::ended})
        engine::touch_screen(phase, 100, 300);
    EXPECT_FALSE(engine::focused_field()) << "the map covers it";
    field.remove();
    const auto [x, y] = _objItem("img_Cancel_Map").place_on_screen();
    engine::touch_screen(engine::Touch::Phase::began, x, y);
    engine::touch_screen(engine::Touch::Phase::ended, x, y);
    EXPECT_TRUE(closed);
    EXPECT_FALSE(_objItem("customer_map"));
}

// ---- offline packs

std::string shown_texts() {
    // A line break after each text keeps the words of two objects from joining to a false match.
    std::string all;
    for (const Object& object : engine::all_objects())
        if (object.is_visible()) all += object.text() + "\n";
    return all;
}
bool sees(const std::string& text) { return shown_texts().find(text) != std::string::npos; }

void touch(const std::string& text) {
    engine::pump(200);  // a message that is still fading in takes no touch
    for (const Object& object : engine::all_objects()) {
        if (!object.is_visible() || object.text() != text) continue;
        const auto [x, y] = object.place_on_screen();
        engine::touch_screen(engine::Touch::Phase::began, x, y);
        engine::touch_screen(engine::Touch::Phase::ended, x, y);
        return;
    }
    ADD_FAILURE() << "nothing to touch: " << text;
}

class MapPacks : public Maps {
  protected:
    void SetUp() override {
        Maps::SetUp();
        map_to_download_text = "Playa del Carmen";
        map_to_download = world->address() + "/Playa.zip";
    }
    void TearDown() override {
        _Close_Msgbox();
        Maps::TearDown();
    }
};

TEST_F(MapPacks, IsInstalledAtTheSecondTryAndServesWithoutNetwork) {
    engine::http_cut_network(true);
    _Goto(screens::offline_maps);
    ASSERT_TRUE(wait_until([] { return sees("Network Error"); }));
    picture("pack_failed");
    EXPECT_FALSE(_Maps_Downloading);

    engine::http_cut_network(false);
    touch("Try again");
    ASSERT_TRUE(wait_until([] { return _Get_Text("label_status_map").number() > 10; }));
    ASSERT_TRUE(wait_until([] { return sees("Your maps have been installed"); }));
    picture("pack_installed");
    EXPECT_FALSE(_Maps_Downloading);
    EXPECT_FALSE(_Exists("$T_Playa.zip"));
    _Close_Msgbox();

    // From here on, pictures that are not on the device yet can come only from the pack.
    engine::http_cut_network(true);
    _Goto("900p");
    MapView view = whole_screen();
    view.level = 13;  // no test has loaded it
    build(view);
    picture("pack_in_use");
    EXPECT_TRUE(_Exists("$T_Maps/13/2114/3615@2x.png"));
}

TEST_F(MapPacks, ADamagedOneIsToldWhereverTheUserIs) {
    std::ofstream(world->folder() + "/users_image/broken.zip") << "no archive";
    map_to_download = world->address() + "/users_image/broken.zip";
    _Goto(screens::offline_maps);
    // Leaves the download screen at once, so that the fault is found while the user is elsewhere.
    _Goto("900p");
    ASSERT_TRUE(wait_until([] { return sees("could not be unpacked"); }));
    touch("Cancel");
    EXPECT_EQ(_a, "900p");
    EXPECT_FALSE(_Maps_Downloading);
    EXPECT_FALSE(_Exists("$T_broken.zip"));
}

TEST_F(MapPacks, TellsNothingToTheNextUser) {
    UserID = 1;
    _Goto(screens::offline_maps);
    // The user changes while the first one's download may still run; the waits below let it
    // finish, so that a message it raised late would be seen.
    UserID = 2;
    forget_user();
    EXPECT_FALSE(_Maps_Downloading) << "this one has a download of his own";
    ASSERT_TRUE(wait_until([] { return engine::http_pending() == 0; }));
    engine::pump(400);
    EXPECT_FALSE(msgbox_is_open());
    UserID = 0;
}

}  // namespace
