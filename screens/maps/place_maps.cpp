/*
 * Builds the parts that screens lay out around live maps: the maps with their markers, the sheet
 * below them and the cards on top. Both kinds of map go through show_place() and get their marker
 * in the map's ready callback, before the caller's own callback runs. Labels are made empty and
 * filled later by name, so create_route_card() has to come before show_route(). In the same way,
 * show_both_places() needs the area that create_both_places() returned.
 */
#include "screens/maps/place_maps.h"

#include "app/display/displays.h"
#include "app/display/layout.h"
#include "app/display/news.h"
#include "app/display/properties.h"
#include "app/display/screens.h"
#include "engine/window.h"

namespace app {

// Callers give the upper edge, but the map is placed by its middle: a top of 280 and a height of
// 280 become y = 420.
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
    // Captures by value, because the callback can run after this function has returned and its
    // parameters are gone.
    const auto add_marker = [=] {
        const Object marker = _Create_Map_Animation(map, "initial_target", "$R_Map_Icons/cross_animation.png",
                                                    place.lat(), place.lon(), 157, 160, 2, 1, 1000, 2, 1, 2);
        marker.set_scale(0.4, 0.4);
        marker.set_alpha(0.7);
        // `on_ready` is empty by default, and calling an empty std::function throws.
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

Object map_back(const std::string& name, TouchHandler on_back) {
    return icon(name, look::margin + look::touch_size / 2, 52, look::touch_size, "Other_Icons/Back_icon.png",
                std::move(on_back));
}

// The group begins at `top`, so what is put on the sheet counts from there. The paper reaches to
// the window's edges, which may differ from the layout's, and 24 beyond the lower one: with a top
// of 548 and a window that ends at 960 it is 436 high.
Object map_sheet(double top) {
    constexpr double corner = 24;  // those at the lower edge lie out of sight
    const engine::Edges window = engine::window_edges();
    const Object sheet =
        engine::make_group({_scene_globalScene, 0, top, look::width, look::height - top, 0, 0});
    engine::open_scene(_scene_globalScene);
    const Object paper = engine::make_shape(
        {sheet, window.left, 0, window.right - window.left, window.bottom - top + corner, 0, 0},
        {.fill = look::card, .radius = corner, .shadow = true});
    on_tap(paper, block_touches);
    return sheet;
}

// The parameter hides the function on_tap() in here. The text starts at 16 and ends 48 before the
// right edge; the icon, 24 wide around width - 28, begins 8 further on.
void create_place_card(const std::string& name, double x, double y, double width, const std::string& caption,
                       TouchHandler on_tap) {
    const double text_width = width - 64;
    const Inside box(card(name, x, y, width, place_card_height, std::move(on_tap)));
    text(name + "_caption", 16, 20, text_width, 18, caption, look::caption, look::muted);
    text(name + "_address", 16, 40, text_width, 20, "", look::strong, look::ink);
    picture(name + "_edit", width - 28, place_card_height / 2, 24, 24, "Map_Icons/Edit_Icon.png");
}

Object create_both_places() {
    const Object area =
        engine::make_group({_scene_globalScene, 0, 0, look::width, 2 * place_map_height, 0, 0});
    engine::make_shape({area, 0, 0, look::width, 2 * place_map_height, 0, 0}, {.fill = look::page});
    const engine::Edges window = engine::window_edges();
    _Create_Line(true, "between_maps", window.left, place_map_height, window.right, place_map_height, 1, 1, 1,
                 1, 4);
    // The sheet starts at 548 and so covers the last 12 of the lower map, which ends at 560.
    map_sheet(places_bottom);
    return area;
}

void show_both_places(Object area, const Place& origin, const Place& destination) {
    const Inside inside(area);
    show_origin("luc_map_initial", origin, 0, place_map_height);
    show_destination("luc_map_ending", destination, place_map_height, place_map_height);
}

// Without a comma find() gives npos, and substr() then returns the whole address; an empty address
// stays empty.
std::string street_of(const Place& place) { return place.address.substr(0, place.address.find(',')); }

// The card starts at 84 to leave the corner to map_back(). The text has 44 before it and 16 after
// it, hence the 60.
void create_route_card() {
    constexpr double left = 84, width = look::width - left - look::margin, text_width = width - 60;
    const Object box = card("route", left + width / 2, 70, width, 92);
    keep_free_of_news(box);
    const Inside inside(box);
    // The line is made before the dots and ends inside them: it runs from 30 to 62, while the dots
    // span 22 to 34 and 58 to 70.
    engine::make_line(box, {24, 30}, {24, 62}, look::hairline, 2);
    engine::make_shape({box, 24, 28, 12, 12}, {.fill = look::success, .radius = 6});
    engine::make_shape({box, 24, 64, 12, 12}, {.fill = look::brand, .radius = 6});
    text("route_origin", 44, 28, text_width, 24, "", look::body, look::ink);
    text("route_destination", 44, 64, text_width, 24, "", look::strong, look::ink);
}

void show_route(const Place& origin, const Place& destination) {
    _Text("label_route_origin", street_of(origin));
    _Text("label_route_destination", street_of(destination));
}

}  // namespace app
