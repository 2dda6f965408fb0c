#include "app/startup.h"

#include <filesystem>

#include "app/display/device.h"
#include "app/display/dialogs.h"
#include "app/display/displays.h"
#include "app/display/properties.h"
#include "app/display/screens.h"
#include "app/display/style.h"
#include "app/display/tabbar.h"
#include "app/platform/brand.h"
#include "app/platform/campaigns.h"
#include "app/platform/location.h"
#include "app/platform/photos.h"
#include "app/platform/query.h"
#include "app/values/build_settings.h"
#include "app/values/dates.h"
#include "app/values/dictionary.h"
#include "app/values/encoding.h"
#include "app/values/globals.h"
#include "app/values/numbers.h"
#include "app/values/storage.h"
#include "app/values/text.h"
#include "engine/clock.h"
#include "engine/input.h"
#include "engine/system.h"
#include "engine/window.h"
#include "screens/business/new_orders.h"
#include "screens/chat/chat.h"
#include "screens/friends/panic.h"
#include "screens/ride/car_report.h"
#include "screens/trip/suspension.h"

namespace app {
namespace {

// Where the app keeps its files, and with them the login: a folder that its package names, so that no brand
// has another's. PHONE_FOLDER stands for a whole phone.
std::string device_folder(const std::string& package) {
    const char* phone = std::getenv("PHONE_FOLDER");
    const bool is_first = brand().name == "quorvia";
    if (phone && *phone) return is_first ? phone : std::string(phone) + "/" + package;
    return engine::private_folder(package);
}

// A copy of the program finds its pictures and sounds beside it; tests and measurements use those of the
// build.
std::string resources_folder() {
    const std::string own = engine::program_folder() + "/resources";
    return std::filesystem::is_directory(own) ? own : RESOURCES_FOLDER;
}

// Other users of the machine must not read what a phone keeps.
void make_private(const std::string& folder) {
    std::error_code not_ours;  // or the phone is full: the app then works without keeping anything
    std::filesystem::create_directories(folder, not_ours);
    std::filesystem::permissions(folder, std::filesystem::perms::owner_all, not_ours);
}

void open_folders(const std::string& package) {
    const std::string device = device_folder(package);
    const DeviceFolders folders{device + "/documents", device + "/temporary", resources_folder()};
    make_private(device);
    _Set_Device_Folders(folders);
    open_credential_storage(device);
}

const OfPhone first_run_of_phone{"First_Time_Running"}, launches_of_phone{"Conteo_Temp_Files"};

void read_kept_state() {
    _Delivery_Own_Driver_Vehicle = _Read_From_Disk("$D_Own_Driver_Vechicle") == "true";
    _Virtual_GPS_AdminUser = _Read_From_Disk("$D_Virtual_Admin_User");
    const bool first_run = _Read_From_Disk("$D_First_Time_Running").empty();
    if (first_run) _Save_To_Disk("$D_First_Time_Running", "F");
    nTimes_Wait_for_GPS = first_run ? 3 : 0;
}

// Temporary files go at every sixteenth start. Those of today may hold what a chat still has to send.
void count_launches() {
    constexpr double launches_between_purges = 15;
    const double launches = _Val(_Read_From_Disk("$D_Conteo_Temp_Files"));
    if (launches < launches_between_purges) {
        _Save_To_Disk("$D_Conteo_Temp_Files", launches + 1);
        return;
    }
    _Delete_All_Temporary_Files(1);
    _Save_To_Disk("$D_Conteo_Temp_Files", 0);
}

void find_version() {
    __v = _App_Version();
    _Simulator_Version = __v.empty();
    if (_Simulator_Version) __v = "Simulator";
}

void apply_brand() {
    _ASP_Set_DB_Pwd(brand().database, build::database_password);
    _Default_Lat = brand().latitude;
    _Default_Lon = brand().longitude;
    default_country_code = brand().country_code;
    phone_length = 10;
    _Server_URL_Hash = _Sha256(_Server_URL);
}

void set_device_defaults() {
    _default_network_timer_(30);
    _default_Android_System_UI_("immersiveSticky");
    _default_font_floating_tabbar_("", false, 17);
    _Idle_Timer(false);
    _default_keyboard_slide_dy_(0);
    _default_font_("", false, 15);
    _default_align_("center");
    _default_text_foreColor_RGB_Alpha_(0.5, 0.5, 0.5, 1);
    _default_align_center_vertical_(true);
    tabbar_opciones = {_Word("Home"), _Word("Business"), _Word("Favorite"), _Word("Wallet"),
                       _Word("Profile")};
}

// Takes the user out of what is on top: the typing, a message, a picture, a question, an advert, a list to
// pick from or the screen. A question that has no "Cancel" goes with its screen.
void go_back() {
    if (engine::focused_field()) return _Hide_Keyboard();
    if (back_key_is_late()) return;
    if (!leave_message() && !leave_photo_view() && !leave_question() && !leave_ad_campaign() &&
        !leave_selection() && !leave_chat())
        form0_Portrait_back_key_press();
}

// The arrow key acts as the back key; both are always ours, so that the system never closes the app with
// them.
bool hear_key(const engine::Key& key) {
    if (key.name != "back" && key.name != "left") return false;
    if (key.down) go_back();
    return true;
}

void join_services() {
    on_whereabouts([] {
        if (Panic_Activated) send_panic_position();
    });
    report_position();
    before_every_show([] {  // of the screen before
        _Remove("img__adpopup_block_background");
        close_photo_view();
    });
    after_every_show(ask_for_denied_permissions);
    after_every_show(watch_new_orders);
    engine::on_key(hear_key);
    engine::on_background([](bool away) { away ? _applicationSuspend() : _applicationResume(); });
}

}  // namespace

void start(int argc, char** argv, const Program& program) {
    choose_brand(program.brand);
    load_dictionary(_System_Language_Code());
    engine::start({.title = brand().title, .from_right = runs_leftwards()}, argc, argv);
    if (*build::version) engine::set_app_version(build::version);
    set_clock(engine::utc_time, engine::now_ms);
    open_folders(program.package);
    read_kept_state();
    set_device_defaults();
    count_launches();
    find_version();
    apply_brand();
    join_services();
    go_on_with_panic_alert();
    _Goto(screens::start_up);
}

}  // namespace app
