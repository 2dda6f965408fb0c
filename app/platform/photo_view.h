#pragma once
#include <functional>
#include <string>

#include "app/display/look.h"
#include "app/display/objects.h"

// For the photo services only: the dark full-screen view that they share.
namespace app {

inline constexpr double photo_header = 96;  // height of its title

// Opens the view; `on_leave` runs when the user gives up. One is open at a time.
Object open_photo_view(const std::string& title, std::function<void()> on_leave);
Object photo_button(Object view, const std::string& name, double x, double y, double width,
                    const std::string& caption, bool filled, std::function<void()> on_release);

}  // namespace app
