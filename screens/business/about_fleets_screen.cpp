// Tells an owner without a fleet what one is good for, and how to get it.
#include "app/platform/runtime.h"

namespace app::about_fleets_screen {

constexpr const char* paragraphs[] = {
    "If you have drivers for one or more of your vehicles, you can assign them a fleet business plan to be "
    "able "
    "to use our `Fleet Management` services.",
    "The first step is to add your vehicles and don`t forget to set a Fleet plan to each of them.",
    "To add the vehicles go to your Business main area.",
    "With your Fleet management system you can monitor the status of each vehicle, their plans, drivers, "
    "wallet "
    "ballances, current position, last ride and more."};

static void create() {
    constexpr double top = 152, most = look::height - look::tabbar_height - 40 - top, padding = 24,
                     between = 32, width = look::inner_width - 2 * padding;
    band_title(_Word("Fleet Management"));
    page_intro("fleet_instructions", 32, _Word("Fleet Instructions and Benefits"), look::heading, look::ink);

    engine::Font font{"", false, 20};
    const auto height_of = [&font](const char* paragraph) {
        return engine::measure_text(_Word(paragraph), font, width).height;
    };
    const auto height_of_all = [&] {
        double height = 2 * padding - between;
        for (const char* paragraph : paragraphs) height += height_of(paragraph) + between;
        return height;
    };
    while (height_of_all() > most) --font.size;  // some languages say it in more words

    const double height = height_of_all();
    const Inside inside(card("explained", look::center, top + height / 2, look::inner_width, height));
    double y = padding;
    for (int i = 0; i < 4; ++i) {
        const std::string number = _Str(i + 1);
        const double room = height_of(paragraphs[i]);
        if (i > 0)
            picture("line_above" + number, look::inner_width / 2, y - between / 2, width, 1,
                    "Logos/Div_Line.png");
        text("explain" + number, padding, y + room / 2, width, room, _Word(paragraphs[i]), font, look::ink);
        y += room + between;
    }
}

static const Screen screen{
    {.number = 71, .create = create, .before_load = [] { _Create_Floating_Tabbar(0); }}};

}  // namespace app::about_fleets_screen
