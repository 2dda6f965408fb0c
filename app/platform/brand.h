#pragma once
#include <string>

#include "app/display/look.h"
#include "app/display/registry.h"

// What the first screens show of the brand, the version and the position.
namespace app {

// The server's address without scheme and dots, in lower case: it names the brand's own pictures and sounds.
std::string server_name_key();
// The brand's own file, or the plain one where the brand has none.
std::string brand_picture(const std::string& name);  // "Logos/Image12"
std::string brand_greeting();

// The brand's logo on a dark band at the top of a screen.
void create_brand_header();
void renew_brand_header();

std::string version_line();
void tell_new_release();  // once after each update, and not during an alert
// Where the position comes from, the position itself, and the area whose settings hold.
std::string gps_status_line();
// A small line at the foot of the current screen that follows the position every second.
void create_gps_status(const std::string& name, const engine::Color& color = look::muted);

}  // namespace app
