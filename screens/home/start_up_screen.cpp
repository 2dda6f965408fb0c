// Start-up: shows while the phone finds its position and the server sends zones and settings.
#include "app/platform/runtime.h"

namespace app::start_up_screen {

static void status(const std::string& name, double y, const std::string& t = "...") {
    text(name, look::center, y, look::inner_width, 20, t, look::caption, look::muted_on_dark,
         engine::Align::center);
}

static void create() {
    picture("start_logo", look::center, 400, 96, 96, brand_picture("Logos/Mark"));
    _Visible(wait_picture("wait_for_start", look::center, 520), true);
    // Up to here the fonts are read beside this: the first text waits for them.
    text("internet_check2", look::center, 48, look::width, 24, _Word("Connecting to our Servers"),
         {"", true, 15}, look::muted_on_dark, engine::Align::center);
    status("App_Settings_Zone", 704, "");
    status("gps_type", 760);
    status("temp_lat", 784);
    status("temp_lon", 808);
    status("temp_lat2", 832);
    status("temp_lon2", 856);
    text("version_number_main_page2", look::center, 960, 400, 48, "...", look::caption, look::muted_on_dark,
         engine::Align::center);
    start_location();
}

static void form0_Portrait_scene_beforeLoad() {
    Get_GeoFences_fixed_rates();
    bip = _PreLoaded_Sound_Short("$R_Sounds/bip.mp3");
    _Text("label_version_number_main_page2", version_line());
    _To_Front("label_version_number_main_page2");
}

static const Screen screen{{.number = 0,
                            .create = create,
                            .before_load = form0_Portrait_scene_beforeLoad,
                            .background = look::hex(0x000000)}};

}  // namespace app::start_up_screen
