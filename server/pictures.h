#pragma once
#include <string>

namespace server {

// Draws a picture for every record that shows one, into the folder of the users' pictures. One that is there
// already stays.
void draw_demo_pictures(const std::string& folder);

// Of these only the icons of the vehicle types: nobody can choose a vehicle before they have come.
void draw_vehicle_type_icons(const std::string& folder);

// All of them once, while the folder is empty: people who join later choose their own pictures. It gets all
// or none, so a server that was ended meanwhile draws them at its next start.
void draw_first_pictures(const std::string& folder);

}  // namespace server
