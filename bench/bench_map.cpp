// A map is built anew at every position of a trip: it should stand within a frame, 16 ms.
#include <benchmark/benchmark.h>

#include <filesystem>

#include "app/display/displays.h"
#include "app/display/screens.h"
#include "app/platform/map_tiles.h"
#include "app/platform/maps.h"
#include "app/values/storage.h"
#include "engine/window.h"
#include "server/map_drawing.h"

using namespace app;

namespace {

constexpr double town_lat = 20.6476, town_lon = -87.0830;
const Screen map_screen{{.number = 900}};

MapView view(double rotation, double zoom) {
    return {.name = "town",
            .x = 240,
            .y = 520,
            .width = 1300,
            .height = 1400,
            .latitude = town_lat,
            .longitude = town_lon,
            .digital_zoom = zoom,
            .rotation = rotation};
}

// A phone whose device has the tiles around the town.
void open_phone() {
    static bool open = false;
    if (std::exchange(open, true)) return;
    const auto folder = std::filesystem::temp_directory_path() / "bench_map";
    _Set_Device_Folders({folder / "documents", folder / "temporary", ""});
    setenv("QT_QPA_PLATFORM", "offscreen", 1);
    engine::start({});
    const MapProjection wide({town_lat, town_lon, 17, 1, 0, {3000, 3000}, {1500, 1500}});
    for (const MapTile& tile : wide.tiles()) {
        const std::string key = "$T_Maps/17/" + std::to_string(tile.x) + "/" + std::to_string(tile.y) +
                                (map_density() == 2 ? "@2x.png" : ".png");
        if (!_Exists(key)) _Save_To_Disk(key, server::draw_tile(tile.level, tile.x, tile.y, map_density()));
    }
    _Goto("900p");
}

// A file that was written anew is read anew.
void touch_tiles() {
    const auto now = std::filesystem::file_time_type::clock::now();
    for (const auto& file : std::filesystem::recursive_directory_iterator(disk_path("$T_Maps")))
        if (file.is_regular_file()) std::filesystem::last_write_time(file, now);
}

void build(MapView next) {
    bool ready = false;
    next.on_ready = [&] { ready = true; };
    _Create_Map2(next);
    while (!ready) engine::pump();
}

void draw_a_frame() {
    const int drawn = engine::frames_drawn();
    while (engine::frames_drawn() == drawn) engine::pump();
}

// Each round the vehicle has moved on by 80 metres.
void next_position(benchmark::State& state) {
    open_phone();
    MapView next = view(double(state.range(0)), double(state.range(1)) / 10);
    int round = 0;
    for (auto _ : state) {
        next.latitude = town_lat + (++round % 10) * 0.00072;
        build(next);
        draw_a_frame();
    }
}
BENCHMARK(next_position)
    ->ArgNames({"rotation", "zoom_x10"})
    ->Args({0, 10})
    ->Args({45, 10})
    ->Args({45, 15})
    ->MeasureProcessCPUTime()
    ->Unit(benchmark::kMillisecond);

// The first map of a place: its pictures are on the device, but were not read before.
void unseen_place(benchmark::State& state) {
    open_phone();
    const MapView next = view(double(state.range(0)), 1);
    for (auto _ : state) {
        state.PauseTiming();
        touch_tiles();
        state.ResumeTiming();
        build(next);
        draw_a_frame();
    }
}
BENCHMARK(unseen_place)
    ->ArgName("rotation")
    ->Arg(0)
    ->Arg(45)
    ->MeasureProcessCPUTime()
    ->Unit(benchmark::kMillisecond);

}  // namespace
