#pragma once
#include <string>

#include "app/display/look.h"
#include "app/display/registry.h"

// What the first screens show of the brand, the version and the position.
namespace app {

struct Brand {
    std::string name;            // of its program and its pictures
    const char* title;           // as people read it
    const char* database;        // on its server
    double latitude, longitude;  // where its maps begin
    const char* country_code;
};

const Brand& brand();                        // that this program serves
void choose_brand(const std::string& name);  // start-up does, before all else

// The brand's own picture, "Logos/Mark_zelt2.png" for "Logos/Mark", or the plain one where it has none.
std::string brand_picture(const std::string& name);
std::string brand_greeting();
// The server's address without scheme and dots, in lower case: the server knows by it who is meant.
std::string server_name_key();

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
