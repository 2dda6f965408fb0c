/*
 * Draws a card with two addresses, each of which may take one line or two. create_places() makes
 * the dots, captions, labels and the line between them at a provisional height of 0. show_places()
 * then measures both texts and moves the parts, which it finds by name, so the card has to exist
 * first.
 */
#include "screens/orders/both_places.h"

#include "app/platform/runtime.h"

namespace app {

constexpr double text_x = 44, text_width = look::inner_width - text_x - 16, caption_height = 24,
                 most_height = 42;  // of an address: two lines

static void create_place(const std::string& name, const std::string& caption, const engine::Color& color) {
    entered(true, "img_", name + "_dot",
            engine::make_shape(place_for(24, 0, 12, 12), {.fill = color, .radius = 6}));
    text(name + "_caption", text_x, 0, text_width, 20, caption, look::caption, look::muted);
    const engine::LabelLook address{
        .font = look::strong, .color = look::ink, .align = engine::Align::left, .center_vertically = false};
    // With its anchor at 0 the label hangs from its upper left corner, so show_place() can set
    // where the text begins, whatever its number of lines.
    engine::Place place = place_for(text_x, 0, text_width, most_height);
    place.anchor_x = place.anchor_y = 0;
    entered(true, "label_", name, engine::make_label(place, "", address));
}

void create_places(double top) {
    const Object box =
        card("places", look::center, top + places_height / 2, look::inner_width, places_height);
    const Inside inside(box);
    entered(true, "img_", "way_between",
            engine::make_shape(place_for(24, 0, 2, 1), {.fill = look::hairline}));
    create_place("starting_address", _Word("Source Address"), look::success);
    create_place("ending_address", _Word("Target Address"), look::brand);
}

// Measures with the font and width of the label itself. A text 20 high gives 44 with its caption;
// a longer one counts for at most 66.
static double height_of(const std::string& address) {
    const double height = engine::measure_text(address, look::strong, text_width).height;
    return caption_height + std::min(height, most_height);
}

static void show_place(const std::string& name, double top, const std::string& address) {
    _Y("img_" + name + "_dot", top + 10);
    _Y("label_" + name + "_caption", top + 10);
    _Y("label_" + name, top + caption_height);
    _Text("label_" + name, address);
}

// The room that short addresses leave is shared between the gaps above, between and below them.
void show_places(const std::string& origin, const std::string& destination) {
    // Two addresses of 44 leave 84, so the gaps are 28, `top` is 28 and `second` is 100. The cap
    // in height_of() keeps the gap above zero: 66 twice still leaves 40.
    const double from = height_of(origin), to = height_of(destination), gap = (places_height - from - to) / 3,
                 top = gap, second = gap + from + gap;
    show_place("starting_address", top, origin);
    show_place("ending_address", second, destination);
    const Object way = _objItem("img_way_between");
    // The line stops 12 short of the middle of each dot. With 28 and 100 the dots are at 38 and
    // 110, and the line is 48 long around 74, from 50 to 98.
    way.resize(2, second - top - 24);
    _Y(way, (top + second) / 2 + 10);
}

}  // namespace app
