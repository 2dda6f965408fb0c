/*
 * Puts a map of one place on the screen and, once the map is ready, adds an animated cross for an
 * origin or a green target for a destination, before the caller's `on_ready` runs.
 */
#include "app/people/ride_maps.h"

#include "app/display/look.h"
#include "app/display/properties.h"

namespace app {

// Callers give the upper edge, while the map is placed by its centre: a top of 100 and a height of
// 300 make a y of 250.
static void show_place(const std::string& map, const Place& place, double top, double height,
                       std::function<void()> on_ready, double level, double digital_zoom) {
    _Create_Map2({.name = map,
                  .x = look::center,
                  .y = top + height / 2,
                  .width = look::width,
                  .height = height,
                  .latitude = place.lat(),
                  .longitude = place.lon(),
                  .level = level,
                  .digital_zoom = digital_zoom,
                  .on_ready = std::move(on_ready)});
}

void show_origin(const std::string& map, const Place& place, double top, double height,
                 std::function<void()> on_ready, double level, double digital_zoom) {
    // Holds copies of the place and the map's name, as the caller's may be gone when the map is
    // ready.
    const auto add_marker = [=] {
        const Object marker = _Create_Map_Animation(map, "initial_target", "$R_Map_Icons/cross_animation.png",
                                                    place.lat(), place.lon(), 157, 160, 2, 1, 1000, 2, 1, 2);
        marker.set_scale(0.4, 0.4);
        marker.set_alpha(0.7);
        if (on_ready) on_ready();
    };
    show_place(map, place, top, height, add_marker, level, digital_zoom);
}

void show_destination(const std::string& map, const Place& place, double top, double height,
                      std::function<void()> on_ready) {
    const auto add_marker = [=] {
        _Create_Map_Rectangle(map, "green_target", place.lat(), place.lon(), 41, 120,
                              "$R_Map_Icons/green_target.png");
        if (on_ready) on_ready();
    };
    show_place(map, place, top, height, add_marker, 15, 1);
}

}  // namespace app
