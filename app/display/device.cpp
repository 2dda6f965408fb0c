/*
 * Passes the app's requests for system information, permissions, the stored login, sounds and
 * recordings on to the engine. Most functions are a single call that at most turns a file name
 * into a path or a channel into a whole number. Permissions take a longer way:
 * ask_for_denied_permissions joins the denied names, _Android_Request_Permission shows the reason,
 * and the engine asks for them once that message has been read.
 */
#include "app/display/device.h"

#include "app/display/dialogs.h"
#include "app/display/objects.h"
#include "app/display/style.h"
#include "app/display/timers.h"
#include "app/display/visit.h"
#include "app/values/dictionary.h"
#include "app/values/storage.h"
#include "app/values/text.h"
#include "engine/credentials.h"
#include "engine/system.h"

namespace app {

// ---- the device itself

std::string _System_Info(const std::string& key) { return engine::system_info(key); }
std::string _System_Language_Code() { return engine::language_code(); }
std::string _App_Version() { return engine::app_version(); }
void _Idle_Timer(bool on) { engine::set_idle_timer(on); }
// Just stores the mode; the bars change when __hide_bottom_menu or restore_system_bars runs next.
void _default_Android_System_UI_(const std::string& mode) { _default_Android_System_UI = mode; }
void __hide_bottom_menu() { engine::set_system_bars(_default_Android_System_UI); }
void restore_system_bars() {
    engine::set_status_bar(_default_Status_Bar.empty() ? "hidden" : _default_Status_Bar);
    __hide_bottom_menu();
}
bool _OpenURL(const std::string& address) { return engine::open_address(address); }
bool _DialNumber(const std::string& phone) { return engine::dial(phone); }

void _Android_Request_Permission(const std::string& names, const std::string&, const std::string& title,
                                 const std::string& message) {
    const List wanted = _String_to_Table(names, ",");
    // The list is copied into the function, because the button is pressed long after this call has
    // returned.
    const auto grant = [wanted] { engine::grant_permissions({wanted.begin(), wanted.end()}); };
    whatever_shows([&] { _Msgbox(title, message, grant); });
}

void ask_for_denied_permissions() {
    if (_System_Info("platform") != "android") return;
    if (msgbox_is_open()) return;  // perhaps with this question; the next screen asks again
    std::string names;
    // Joins the names with the comma at which _Android_Request_Permission splits them: "a", then
    // "a,b".
    for (const std::string& name : engine::denied_permissions()) names += (names.empty() ? "" : ",") + name;
    if (names.empty()) return;
    if (_System_Language_Code() == "es")
        _Android_Request_Permission(
            names, "Critical", "Esta Aplicacion Requiere Algunos Permisos",
            "Es crucial autorizar estos permisos para que esta aplicacion funcione correctamente.");
    else
        _Android_Request_Permission(
            names, "Critical", "This Application Requires some Permissions",
            "It is crucial to authorize these permissions so this application can work properly.");
}

namespace {
// Lets the app's login storage work on the engine's credentials, without keeping a copy of its
// own.
class DeviceCredentials : public CredentialStore {
  public:
    bool exists(const std::string& name) override { return engine::read_credential(name).has_value(); }
    // A missing entry reads as "", so exists is what tells it from one that was stored empty.
    std::string read(const std::string& name) override { return engine::read_credential(name).value_or(""); }
    bool write(const std::string& name, const std::string& value) override {
        return engine::save_credential(name, value);
    }
    bool remove(const std::string& name) override {
        engine::delete_credential(name);
        return true;
    }
};
}  // namespace

void open_credential_storage(const std::string& folder) {
    // The engine's storage is opened first, so that it is ready for whatever uses the store from
    // the next line on.
    engine::open_credentials(folder);
    set_credential_store(std::make_unique<DeviceCredentials>());
}

// ---- sounds

void _Play_Sound(const std::string& file) {
    // Loads the file anew for each call and frees it on completion, which also comes when the
    // channel is stopped, so no sound stays behind. One that didn't load is left out.
    const Sound sound = _PreLoaded_Sound_Short(file);
    if (sound) engine::sound_play(sound, 0, [sound] { engine::sound_free(sound); });
}

Sound _PreLoaded_Sound_Short(const std::string& file) { return engine::sound_load(image_path(file)); }
Sound _PreLoaded_Sound_Long(const std::string& file) { return engine::sound_load(image_path(file)); }
void _PreLoaded_Play(Sound sound, std::function<void()> on_complete) {
    engine::sound_play(sound, 0, std::move(on_complete));
}
void _PreLoaded_Play_In_Channel(Sound sound, double channel, std::function<void()> on_complete) {
    // Channels come as doubles, the app's number type, and are cut to whole numbers.
    engine::sound_play(sound, int(channel), std::move(on_complete));
}
void _PreLoaded_Stop(double channel) { engine::sound_stop(int(channel)); }
void _PreLoaded_Volume(double channel, double volume) { engine::set_sound_volume(int(channel), volume); }
void _PreLoaded_Seek(double channel, double ms) { engine::sound_seek(int(channel), ms); }
bool _Is_PreLoaded_Playing(double channel) { return engine::is_sound_playing(int(channel)); }
double _Get_PreLoaded_Duration(Sound sound) { return engine::sound_length(sound); }
void _PreLoaded_Dispose(Sound sound) { engine::sound_free(sound); }
void _Reserve_Channels(double count) { engine::reserve_sound_channels(int(count)); }

// ---- recordings

Recording _Start_Recording(const std::string& file) { return engine::recording_start(disk_path(file)); }
void _Stop_Recording(Recording recording) { engine::recording_stop(recording); }

}  // namespace app
