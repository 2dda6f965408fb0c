#pragma once
#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "app/display/displays.h"
#include "app/display/layout.h"

namespace app {

// server: it asks nothing itself, but takes away what only the server can give back, such as a login.
enum class Needs { nothing, real_position, server };

struct MenuOption {
    std::string_view key = "";
    const char *label = "", *icon = "";  // in English; among the "Other_Icons"
    void (*run)() = nullptr;             // nothing: the heading of the next card; it may have no label
    Needs needs = Needs::nothing;
    bool (*is_offered)() = nullptr;      // nothing: always; a heading decides for all that is under it
    std::string (*caption)() = nullptr;  // what it says in place of its label
    double (*count)() = nullptr;         // of what waits there; 0 doesn't show
};

// The menu of a hub: cards of options under their headings, down to the tab bar. An option runs only with
// what it needs.
class HubMenu {
  public:
    HubMenu() = default;
    HubMenu(const HubMenu&) = delete;  // its rows know it

    // Takes the place below `top`. Options that ask the server use `wait_for_server`, which locks the menu
    // and shows `waiting`.
    void create(const std::string& name, std::span<const MenuOption>, double top, Object waiting);
    // At each visit, and whenever a caption changes: offers what there is now, and keeps its place.
    void renew();
    void show(bool shown);

    Wait wait_for_server;

  private:
    bool is_heading(size_t place) const;
    void draw(const RowEvent&) const;
    void draw_piece_of_card(Object row, size_t place) const;
    void choose(const MenuOption&);

    std::span<const MenuOption> options_;
    std::vector<const MenuOption*> offered_;
    Object table_;
};

}  // namespace app
