#include "app/display/tabbar.h"

#include <algorithm>
#include <cmath>

#include "app/display/displays.h"
#include "app/display/look.h"
#include "app/display/objects.h"
#include "app/display/properties.h"
#include "app/display/screens.h"
#include "app/display/style.h"
#include "app/values/globals.h"

namespace app {
namespace {

struct Tab {
    const char *icon, *screen;
};
constexpr Tab tabs[] = {{"Home", screens::home},
                        {"Business", screens::business},
                        {"Favorite", screens::favourites},
                        {"Wallet", screens::wallet},
                        {"Profile", screens::account}};
constexpr int count = 5;
constexpr double bar_width = look::width - 2 * 16, bar_height = 72,
                 bar_y = look::height - bar_height / 2 - 12;

engine::Font label_font{"", false, 13};

constexpr double tab_width = bar_width / count, caption_width = tab_width - 10;

// All captions have the size that the longest one needs.
double caption_size() {
    double longest = 0;
    for (int tab = 1; tab <= count; ++tab)
        longest = std::max(
            longest,
            engine::measure_text(tabbar_opciones[tab], {label_font.file, true, label_font.size}).width);
    // Letters have whole pixels: rounded up, one caption would be too wide and shrink alone.
    return longest <= caption_width ? label_font.size : std::floor(label_font.size * caption_width / longest);
}

void draw_tab(Object bar, int tab, bool selected) {
    const double width = tab_width, x = width * (tab - 0.5);
    const std::string name = "_floating_tabbar_" + std::to_string(tab), icon = tabs[tab - 1].icon;
    const Object area = engine::make_group({bar, x, bar_height / 2, width, bar_height});
    on_tap(area, [tab] { tabbar_click(tab); });
    register_object("button" + name, area, screen_in_use());
    const std::string picture = image_path("Tabbar/" + icon + (selected ? "_on.png" : ".png"));
    register_object("img" + name, engine::make_picture({area, width / 2, 27, 28, 28}, picture),
                    screen_in_use());
    engine::LabelLook label;
    label.font = label_font;
    label.font.size = caption_size();
    label.font.bold = label_font.bold || selected;
    label.color = selected ? look::brand : look::muted;
    const Object text =
        engine::make_label({area, width / 2, 56, caption_width, 29}, tabbar_opciones[tab], label);
    register_object("label" + name, text, screen_in_use());
}

}  // namespace

void _default_font_floating_tabbar_(const std::string& name, bool bold, double size) {
    label_font = font_of(name, bold, size);
}

void _Create_Floating_Tabbar(double selection) {
    for (const Object& earlier : objects_of(screen_in_use(), "*_floating_tabbar*")) earlier.remove();
    const Object view = _scene_mainScene(screen_in_use());
    const engine::BoxLook look{.fill = look::card, .radius = 22, .shadow = true};
    const Object bar = engine::make_shape({view, look::center, bar_y, bar_width, bar_height}, look);
    on_tap(bar, block_touches);
    register_object("_group_floating_tabbar", bar, screen_in_use());
    for (int tab = 1; tab <= count; ++tab) draw_tab(bar, tab, tab == selection);
}

static void open_tab(double tab) {
    const std::string screen = tabs[int(tab) - 1].screen;
    Selected_Tabbar = tab;
    if (screen == _a) tab_touched_again();
    return_page = "";  // a hub that is opened by its tab serves no screen that once asked for a choice
    _Goto(screen);
}

void tabbar_click(double tab) {
    if (tab < 1 || tab > count) return;
    leave_form([tab] { open_tab(tab); });
}

}  // namespace app
