#pragma once
#include <functional>
#include <string>

#include "app/platform/maps.h"
#include "app/values/place.h"

namespace app {

// Maps of a ride's two places, from margin to margin of the screen, each with its place and marker in the
// middle. The name is that of _Create_Map2, and so is `on_ready`: there, controls come to the front again.
void show_origin(const std::string& map, const Place&, double top, double height,
                 std::function<void()> on_ready = {}, double level = 15, double digital_zoom = 1);
void show_destination(const std::string& map, const Place&, double top, double height,
                      std::function<void()> on_ready = {});

// What lies over and under such a map: the control that leads back, and the sheet with all else, from `top`
// to the lower edge of the screen. The map gets no touches through it.
Object map_back(const std::string& name, TouchHandler on_back);
Object map_sheet(double top);

// A card over such a map that names a place and is touched to choose another. On it are
// "label_<name>_caption", "label_<name>_address" and the icon "img_<name>_edit".
constexpr double place_card_height = 60;
void create_place_card(const std::string& name, double x, double y, double width, const std::string& caption,
                       TouchHandler on_tap);

// Both places of the ride, one above the other, and the edge of the sheet below them. The screen that looks
// for vehicles and the one that offers them share this picture, so that the offer appears on maps that stand.
constexpr double place_map_height = 280, places_bottom = 2 * place_map_height - 12;
Object create_both_places();  // the area for show_both_places()
void show_both_places(Object area, const Place& origin, const Place& destination);

// "Calle Mar 12" of "Calle Mar 12, Centro, ...": what tells a place at a glance.
std::string street_of(const Place&);

// The card that names both places at the top of such a map, beside the control that leads back.
void create_route_card();
void show_route(const Place& origin, const Place& destination);

}  // namespace app
