/*
 * Keeps which brand the program runs as and derives picture and sound names from it, next to the
 * header, the version line and the position line of the first screens. `choose_brand` has to come
 * before whatever reads `brand()`, as the first table entry stands until then. News of a release
 * is independent of the brand: the number built in is compared with the one saved on the phone.
 */
#include "app/platform/brand.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <iterator>
#include <stdexcept>
#include <utility>

#include "app/display/dialogs.h"
#include "app/display/layout.h"
#include "app/display/properties.h"
#include "app/display/screens.h"
#include "app/display/timers.h"
#include "app/platform/query.h"
#include "app/values/build_settings.h"
#include "app/values/dictionary.h"
#include "app/values/globals.h"
#include "app/values/numbers.h"
#include "app/values/of_user.h"
#include "app/values/storage.h"
#include "app/values/text.h"

namespace app {

static const Brand brands[] = {{"quorvia", "Quorvia", "DodeRoz", 20.647554, -87.082966, "+52"},
                               {"zelt2", "Zelt2", "Zelt2", 25.761681, -80.191788, "+1"},
                               {"luma", "Luma", "LumaTest", 20.647554, -87.082966, "+57"}};
static const Brand* chosen = brands;

const Brand& brand() { return *chosen; }

void choose_brand(const std::string& name) {
    chosen = std::find_if(std::begin(brands), std::end(brands),
                          [&](const Brand& each) { return each.name == name; });
    if (chosen == std::end(brands)) throw std::invalid_argument("no brand " + name);
}

std::string server_name_key() {
    // A "://" found at position 6 makes the address begin at 9, counted from 1; without a scheme
    // the whole text is used.
    const double scheme = _Instr(1, _Server_URL, "://");
    const std::string address = scheme > 0 ? _Mid(_Server_URL, scheme + 3, _Len(_Server_URL)) : _Server_URL;
    return _Lcase(_Replace(address, ".", ""));
}

std::string brand_picture(const std::string& name) {
    return resource_or(name + "_" + brand().name + ".png", name + ".png");
}

std::string brand_greeting() { return "Sounds/" + brand().name + ".mp3"; }

void create_brand_header() {
    header_band("header_band");
    picture("header_logo", look::center, look::header_height / 2, look::width, look::header_height,
            "Logos/Image12.png");
}

// The header is created with the plain logo; this puts the brand's in its place and so needs the
// header to be there.
void renew_brand_header() { _Texture("img_header_logo", brand_picture("Logos/Image12")); }

std::string version_line() { return _Word("version") + " " + __v + _CrLf + _Server_URL; }

static const double _New_Version_Number = std::atof(build::release);
static const std::string _New_Version_Message = build::release_note;
static bool _Version_Checked = false;
static const OfPhone release_of_phone{"Release"};

void tell_new_release() {
    constexpr const char* last_release = "$D_Release";
    // During an alert it returns before `_Version_Checked` is set, so a later call can still tell
    // the news.
    if (Panic_Activated || std::exchange(_Version_Checked, true)) return;
    const double last = _Val(_Read_From_Disk(last_release));
    if (last == _New_Version_Number) return;
    _Save_To_Disk(last_release, _New_Version_Number);
    // The new number is saved by now either way, and 0 counts as no earlier release: from 0 to 3
    // is silent, from 2 to 3 tells the message, from 3 back to 2 is silent.
    const bool is_update = last > 0 && last < _New_Version_Number;
    if (is_update && !_New_Version_Message.empty()) _Msgbox("", _Word(_New_Version_Message));
}

// Cuts instead of rounding: 12.987 with 1 decimal becomes 129.87, then 129, then 12.9.
static std::string cut(double value, double decimals) {
    const double factor = std::pow(10, decimals);
    return _Str(_Int(value * factor) / factor);
}

std::string gps_status_line() {
    return _Word(GPS_Type_Detected) + " " + cut(_Global_Lat, 6) + " , " + cut(_Global_Lon, 6) + " , " +
           cut(_Global_Ang, 1) + "\n" + _Get_Text("label_App_Settings_Zone").text();
}

void create_gps_status(const std::string& name, const engine::Color& color) {
    const Object line = text(name, look::center, look::height - 40, look::inner_width, 36, "...",
                             look::caption, color, engine::Align::center);
    // The line reads "..." until the first second has passed.
    screen_timer(1000, [line] { _Text(line, gps_status_line()); });
}

}  // namespace app
