#pragma once
#include <string>

// The card that names both places of a trip on the screens after its end.
namespace app {

constexpr double places_height = 172;
void create_places(double top);
void show_places(const std::string& origin, const std::string& destination);

}  // namespace app
