#pragma once
#include <compare>
#include <functional>
#include <string>
#include <vector>

#include "engine/make.h"
#include "engine/map.h"

// The pictures that maps are made of: squares of the earth's surface, twice as many in each direction at each
// deeper level. They come from the platform server, and stay on the device beside those of installed packs.
// Dense screens ask for fine ones, which show the same in twice as many pixels each way. A server or a pack
// that has only plain ones gives a map too.
namespace app {

constexpr double map_tile_side = 256;  // pixels of a plain one

struct MapTile {
    int level = 0, x = 0, y = 0;
    auto operator<=>(const MapTile&) const = default;
};

// Where positions fall in the frame of one map.
class MapProjection {
  public:
    struct View {
        double latitude = 0, longitude = 0;
        int level = 17;
        double zoom = 1, rotation = 0;
        engine::Size frame;
        engine::Point center;  // where the position lies in the frame
    };
    explicit MapProjection(const View&);

    engine::Point place(double latitude, double longitude) const;
    // The sheet that fills the frame, and the tiles of it that show, those near the centre first.
    engine::MapSheet sheet() const;
    std::vector<MapTile> tiles() const;
    engine::Point on_sheet(const MapTile&) const;
    double rotation() const { return view_.rotation; }

  private:
    engine::Point turned(engine::Point pixels) const;
    bool shows(const MapTile&) const;
    std::vector<engine::Point> corners() const;  // of the frame, in pixels of the level

    View view_;
    engine::Point middle_;  // in pixels of the level
};

// What to lay on the sheet for a tile: its own picture, or the part of a wider one that stands in for it.
// Nothing when the device has neither.
struct TilePicture {
    std::string file;
    double part_x = 0, part_y = 0, part = 1;
};
TilePicture picture_of(const MapTile&);
bool is_on_earth(const MapTile&);  // not beyond the poles
int map_density();                 // 2 where fine pictures fit the screen, or else 1
// While the device has no picture of it, fine or plain: what a pack has brought spares the network.
bool is_worth_fetching(const MapTile&);

// Asks the server for a tile, unless it is on its way, and tells the listener how that ended.
enum class TileAnswer { came, failed, absent };  // absent: the server has none
void fetch_tile(const MapTile&);
void on_tile_answer(std::function<void(const MapTile&, TileAnswer)> listener);
// True while it is worth waiting for: the first moments after it was asked for.
bool is_expected(const MapTile&);
constexpr double tile_patience_ms = 1500;

}  // namespace app
