#include "screens/business/business_map.h"

#include "app/platform/runtime.h"

namespace app {

static const Place default_place{.latitude = "12.5591608", .longitude = "-81.7331177"};

// The page tells fewer digits than it was given.
bool is_default_place(const Place& place) {
    constexpr double same = 0.00001;
    return _Abs(place.lat() - default_place.lat()) < same || _Abs(place.lon() - default_place.lon()) < same;
}

static MapPage page;
static std::optional<Place> chosen;  // none before the page has told its first point
static const OfUser place_of_user{chosen};
static std::function<void(const Place&)> on_accept;

static void accept() {
    _Close_Select();
    if (chosen) on_accept(*chosen);
}

void choose_business_place(const Place& start, std::function<void(const Place&)> then) {
    chosen.reset();
    on_accept = std::move(then);
    const Object all =
        entered(true, "img_", "business_map_background", cover(_scene_mainScene(screen_in_use()), look::ink));
    selection_opened([all] {
        page.close();
        all.remove();
    });
    const Inside inside(all);
    constexpr double icon_size = 52, icon_x = look::margin + look::touch_size / 2,
                     y = look::header_height / 2;
    header_band("business_map_band");
    text("business_map_title", look::center, y, look::width - 4 * icon_x, 44, _Word("Set Map Location"),
         look::heading, look::white, engine::Align::center);
    icon("Accept_Map", icon_x, y, icon_size, "Other_Icons/accept_icon.png", accept);
    icon("Cancel_Map", look::width - icon_x, y, icon_size, "Other_Icons/cancel.png", _Close_Select);

    const Object below = engine::make_group(
        {all, 0, look::header_height, look::width, look::height - look::header_height, 0, 0});
    const Inside area(below);
    page.create("business_map", look::width, look::height - look::header_height,
                [](const Place& point) { chosen = point; });
    page.open(start.latitude.empty() ? default_place.latitude : start.latitude,
              start.longitude.empty() ? default_place.longitude : start.longitude);
}

}  // namespace app
