/*
 * Draws a floating bar of five tabs on the current screen and opens the screen of the tab that is
 * tapped. _Create_Floating_Tabbar clears an earlier bar, then draw_tab makes a tap area, icon and
 * caption for each tab and lets draw_mark add its count. The counts and the caption font live in
 * file variables, so they carry over from one screen's bar to the next. Objects are found again by
 * their registered names, which is how mark_tab redraws one mark without touching the rest.
 */
#include "app/display/tabbar.h"

#include <algorithm>
#include <cmath>

#include "app/display/displays.h"
#include "app/display/look.h"
#include "app/display/objects.h"
#include "app/display/properties.h"
#include "app/display/screens.h"
#include "app/display/style.h"
#include "app/values/text.h"

namespace app {
namespace {

// The icon is part of a picture's name: "Home" gives Tabbar/Home_on.png when selected, else
// Tabbar/Home.png.
struct Tab {
    const char *icon, *screen;
};
// Tab numbers start at 1, so tab 1 is tabs[0]. The order must match that of tabbar_opciones.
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
    // Measured in bold, which the selected tab uses, so the size is the same whatever is selected.
    // With 50 units of room and a longest caption of 60, 13 * 50 / 60 = 10.8 becomes 10.
    double longest = 0;
    for (int tab = 1; tab <= count; ++tab)
        longest = std::max(
            longest,
            engine::measure_text(tabbar_opciones[tab], {label_font.file, true, label_font.size}).width);
    // Letters have whole pixels: rounded up, one caption would be too wide and shrink alone.
    return longest <= caption_width ? label_font.size : std::floor(label_font.size * caption_width / longest);
}

// Index 0 stays unused; a count of 0 means no mark.
double marks[count + 1] = {};  // by the tab

// At the upper right of its icon.
void draw_mark(Object area, int tab) {
    constexpr double height = 20, most = 99;
    const engine::Font font{"", true, 12};
    const std::string text = marks[tab] > most ? _Str(most) + "+" : _Str(marks[tab]),
                      name = "_floating_tabbar_mark_" + std::to_string(tab);
    if (marks[tab] == 0) return;
    // A short text keeps the width at 20, which with a radius of 10 makes a circle. A text 16 wide
    // gives a pill of 26.
    const double width = std::max(height, engine::measure_text(text, font).width + 10);
    const Object box = engine::make_shape({area, tab_width / 2 + 16, 16, width, height},
                                          {.fill = look::danger, .radius = height / 2});
    // Both names end in the same "_floating_tabbar_mark_" and number, so one pattern in mark_tab
    // finds box and text.
    register_object("img" + name, box, screen_in_use());
    register_object("label" + name,
                    engine::make_label({box, width / 2, height / 2, width, height}, text,
                                       {.font = font, .color = look::white}),
                    screen_in_use());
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
    draw_mark(area, tab);
}

}  // namespace

// The count is kept also where the current screen has no bar; the next bar drawn shows it.
void mark_tab(int tab, double count) {
    marks[tab] = count;
    const std::string number = std::to_string(tab);
    for (const Object& old : objects_of(screen_in_use(), "*_floating_tabbar_mark_" + number)) old.remove();
    for (const Object& area : objects_of(screen_in_use(), "button_floating_tabbar_" + number))
        draw_mark(area, tab);
}

void _default_font_floating_tabbar_(const std::string& name, bool bold, double size) {
    label_font = font_of(name, bold, size);
}

void _Create_Floating_Tabbar(double selection) {
    // The trailing star matters: it catches the bar, its tabs and their marks alike.
    for (const Object& earlier : objects_of(screen_in_use(), "*_floating_tabbar*")) earlier.remove();
    const Object view = _scene_mainScene(screen_in_use());
    const engine::BoxLook look{.fill = look::card, .radius = 22, .shadow = true};
    const Object bar = engine::make_shape({view, look::center, bar_y, bar_width, bar_height}, look);
    on_tap(bar, block_touches);
    register_object("_group_floating_tabbar", bar, screen_in_use());
    for (int tab = 1; tab <= count; ++tab) draw_tab(bar, tab, tab == selection);
}

static void open_tab(double tab) {
    Selected_Tabbar = tab;
    open_by_tab(tabs[int(tab) - 1].screen);
}

// Selected_Tabbar changes only inside the callback given to leave_form, so until that runs the old
// tab stays the selected one. Numbers outside 1 to 5 end here, before they could index tabs.
void tabbar_click(double tab) {
    if (tab < 1 || tab > count) return;
    leave_form([tab] { open_tab(tab); });
}

}  // namespace app
