/*
 * Times the drawing of a map tile and the search for a route, both called directly in this process
 * and not through a listener. Both start from the same place, home.
 */
#include <benchmark/benchmark.h>

#include "server/directions.h"
#include "server/map_drawing.h"

using server::world::Place;

namespace {

const Place home{20.647554, -87.082966};

// A tile that nobody asked for yet; afterwards it comes from the disk.
void DrawTile(benchmark::State& state) {
    const int level = static_cast<int>(state.range(0));
    // The pixel is counted across the whole map of this level, and a tile has 256 on a side: pixel
    // 1000 lies in tile 3. It is found before the loop, so only the drawing is measured.
    const server::Pixel at = server::MapWindow{level}.pixel(home);
    for (auto _ : state)
        benchmark::DoNotOptimize(server::draw_tile(level, static_cast<int>(at.x / 256),
                                                   static_cast<int>(at.y / 256),
                                                   static_cast<int>(state.range(1))));
}
BENCHMARK(DrawTile)
    ->ArgNames({"level", "density"})
    ->ArgsProduct({{11, 14, 15, 17}, {1, 2}})
    ->Unit(benchmark::kMillisecond);

void FindRoute(benchmark::State& state, Place to) {
    for (auto _ : state) benchmark::DoNotOptimize(server::find_route(home, to));
}
BENCHMARK_CAPTURE(FindRoute, AcrossTown, Place{20.6260, -87.0723})->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(FindRoute, ToTheNextTown, Place{20.405, -87.262})->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(FindRoute, Far, Place{21.5, -89.0})->Unit(benchmark::kMillisecond);

}  // namespace
