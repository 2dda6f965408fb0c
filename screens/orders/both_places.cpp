#include "screens/orders/both_places.h"

#include "app/platform/runtime.h"

namespace app {

static void create_place(const std::string& name, double top, const std::string& caption,
                         const engine::Color& color) {
    constexpr double text_x = 44, text_width = look::inner_width - text_x - 16;
    engine::make_shape(place_for(24, top + 10, 12, 12), {.fill = color, .radius = 6});
    text(name + "_caption", text_x, top + 10, text_width, 20, caption, look::caption, look::muted);
    const engine::LabelLook address{
        .font = look::strong, .color = look::ink, .align = engine::Align::left, .center_vertically = false};
    engine::Place place = place_for(text_x, top + 24, text_width, 42);
    place.anchor_x = place.anchor_y = 0;
    entered(true, "label_", name, engine::make_label(place, "", address));
}

void create_places(double top) {
    const Object box =
        card("places", look::center, top + places_height / 2, look::inner_width, places_height);
    const Inside inside(box);
    engine::make_line(box, {24, 36}, {24, 86}, look::hairline, 2);
    create_place("starting_address", 14, _Word("Source Address"), look::success);
    create_place("ending_address", 92, _Word("Target Address"), look::brand);
}

void show_places(const std::string& origin, const std::string& destination) {
    _Text("label_starting_address", origin);
    _Text("label_ending_address", destination);
}

}  // namespace app
