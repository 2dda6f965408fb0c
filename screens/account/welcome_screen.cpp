// Welcome: where a visitor without a stored login starts.
#include "app/platform/runtime.h"

namespace app::welcome_screen {

static Object button_continue_as_guest, button_goto_login, button_goto_registration;
static bool audio_played = false;  // the greeting plays once in a run

static void button_goto_login_onRelease() { _Goto(screens::sign_in); }
static void button_goto_registration_onRelease() { _Goto(screens::sign_up); }
static void button_continue_as_guest_onRelease() {
    UserID = 0;
    _User_Email = "";
    Get_Ad_Campaigns();
    _Goto(screens::home);
}

static void create() {
    picture("welcome_logo", look::center, 260, 300, 189, "Logos/Image13.png");
    text("welcome_title", look::center, 430, look::inner_width, 72, _Word("Welcome to our Platform"),
         look::title, look::white, engine::Align::center);
    text("version_number", look::center, 500, look::inner_width, 40, _Word("version") + " ...", look::caption,
         look::muted_on_dark, engine::Align::center);
    button_goto_login = button("goto_login", 690, _Word("Login"), button_goto_login_onRelease);
    button_goto_registration = button("goto_registration", 758, _Word("Register"),
                                      button_goto_registration_onRelease, ButtonRole::outlined);
    button_continue_as_guest = button("continue_as_guest", 826, _Word("Continue as Guest"),
                                      button_continue_as_guest_onRelease, ButtonRole::plain);
    _Text_Color_RGB_Alpha(button_continue_as_guest, 1, 1, 1, 1);
    create_gps_status("current_gps_situation3", look::muted_on_dark);
}

// The brand's own background, once the device has it.
static std::string splash_file() { return "$T_Splash_" + _Server_URL_Hash + "_Background.png"; }

static void show_splash() {
    const std::string splash = splash_file();
    _Remove("img_fondo_foto");
    if (!has_picture(splash)) return;
    picture("fondo_foto", look::center, look::height / 2, look::width, look::height, splash);
    _To_Back("img_fondo_foto");
}

static void fetch_splash() {
    static bool is_asked_for = false;  // once in a run
    if (std::exchange(is_asked_for, true)) return;
    _Download_File("Splash_" + server_name_key() + "_Background.png", splash_file(),
                   [](const Transfer& splash) {
                       if (splash.done) show_splash();
                   });
}

static void form1_Portrait_scene_beforeLoad() {
    show_splash();
    fetch_splash();
    for (const Object& control : {button_continue_as_guest, button_goto_login, button_goto_registration}) {
        _To_Front(control);
        _Enabled(control, true);
    }
    _Texture("img_welcome_logo", brand_picture("Logos/Image13"));
    _Text("label_version_number", version_line());
    _default_keyboard_slide_dy_(70);
}

static void form1_Portrait_scene_active() {
    if (audio_played) return;
    audio_played = true;
    _Play_Sound(brand_greeting());
}

static const Screen screen{{.number = 1,
                            .create = create,
                            .before_load = form1_Portrait_scene_beforeLoad,
                            .active = form1_Portrait_scene_active,
                            .background = look::ink}};

}  // namespace app::welcome_screen
