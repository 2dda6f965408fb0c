#pragma once
#include "app/values/array.h"

namespace app {

inline List tabbar_opciones;  // the labels, in the device's language
inline double Selected_Tabbar = 0;

// Draws the bar of the five hubs at the bottom of the current screen, in place of one that is there.
// `selection` is the highlighted tab from 1, or 0.
void _Create_Floating_Tabbar(double selection);
// Something waits there: its count stands at the tab, on every screen with the bar, until it is 0.
void mark_tab(int tab, double count);
// The tab's screen opens: Home, Business, Favorite, Wallet or Profile.
void tabbar_click(double tab);

void _default_font_floating_tabbar_(const std::string& name, bool bold, double size);

}  // namespace app
