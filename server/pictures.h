#pragma once
#include <string>

namespace server {

// Draws a picture for every record that shows one, into the folder of the users' pictures. One that is there
// already stays.
void draw_demo_pictures(const std::string& folder);

// The same once, while the folder is empty: people who join later choose their own pictures. It gets all or
// none, so a server that was ended meanwhile draws the rest at its next start.
void draw_first_pictures(const std::string& folder);

}  // namespace server
