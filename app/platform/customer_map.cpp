// Where an order goes: a map over the screen that asks for it.
#include "app/display/displays.h"
#include "app/display/layout.h"
#include "app/display/properties.h"
#include "app/display/screens.h"
#include "app/platform/maps.h"

namespace app {

static const std::string map_name = "customer_map", layer = "_group_customer_map_layer";

void _Remove_Customer_Map() { _Remove(layer); }

static void create_address_card() {
    constexpr double height = 112, y = look::height - look::margin - height / 2;
    card("customer_map_card", look::center, y, look::inner_width, height);
    text("customer_map_address", look::center, y, look::inner_width - 2 * look::margin,
         height - 2 * look::gap, _Current_Address, look::body, look::ink, engine::Align::center);
}

void _Display_Customer_Map(std::function<void()> on_close) {
    _Remove_Customer_Map();
    const Object view = _scene_mainScene(screen_in_use());
    const Inside inside(entered(true, "", layer, cover(view, look::page)));
    _Create_Map2({.name = map_name,
                  .x = look::center,
                  .y = look::height / 2,
                  .width = look::width,
                  .height = look::height,
                  .latitude = vLat,
                  .longitude = vLon,
                  .on_ready = [] {
                      _Create_Map_Rectangle(map_name, "target", vLat, vLon, 41, 120,
                                            "$R_Map_Icons/green_target.png");
                  }});
    if (!_Current_Address.empty()) create_address_card();
    const double x = look::width - look::margin - look::touch_size / 2;
    icon("Cancel_Map", x, 52, look::touch_size, "Other_Icons/cancel.png", [on_close] {
        _Remove_Customer_Map();
        if (on_close) on_close();
    });
}

}  // namespace app
