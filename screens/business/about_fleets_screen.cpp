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
    constexpr double first_y = 232, step = 148, height = 132;
    band_title(_Word("Fleet Management"));
    title("fleet_instructions", 132, _Word("Fleet Instructions and Benefits"));
    for (int i = 0; i < 4; ++i) {
        const std::string name = "explain" + _Str(i + 1);
        const Inside inside(card(name, look::center, first_y + i * step, look::inner_width, height));
        text(name, look::inner_width / 2, height / 2, look::inner_width - 48, height - 24,
             _Word(paragraphs[i]), look::body, look::ink, engine::Align::center);
    }
}

static const Screen screen{
    {.number = 71, .create = create, .before_load = [] { _Create_Floating_Tabbar(0); }}};

}  // namespace app::about_fleets_screen
