#pragma once
#include <functional>
#include <string>

#include "engine/sound.h"

// What the device offers. Files are named by device keys; a name without prefix is one of the resources.
namespace app {

// ---- the device itself

std::string _System_Info(const std::string& key);  // "platform", "model", "manufacturer", "build"
std::string _System_Language_Code();               // two small letters: "es", "en"
std::string _App_Version();                        // "" in the simulator
void _Idle_Timer(bool on);                         // off: the screen stays on while the app runs
void _default_Android_System_UI_(const std::string& mode);
void __hide_bottom_menu();
void restore_system_bars();  // both bars as the style defaults say; the system brings them back now and then
bool _OpenURL(const std::string& address);  // in the app that handles it
bool _DialNumber(const std::string& phone);

void _Android_Request_Permission(const std::string& names, const std::string& urgency,
                                 const std::string& title, const std::string& message);
// Asks again for what the user has denied; done each time a screen has appeared.
void ask_for_denied_permissions();

// Keeps the stored login in the device's protected storage, beside the app's folder.
void open_credential_storage(const std::string& folder);

// ---- sounds

using Sound = engine::SoundId;
inline Sound bip = 0;  // the short signal of the sharing and receipt screens

void _Play_Sound(const std::string& file);
Sound _PreLoaded_Sound_Short(const std::string& file);
Sound _PreLoaded_Sound_Long(const std::string& file);
// on_complete comes once: at the end of the sound, or within the call that stops its channel.
void _PreLoaded_Play(Sound, std::function<void()> on_complete = {});
void _PreLoaded_Play_In_Channel(Sound, double channel, std::function<void()> on_complete = {});
void _PreLoaded_Stop(double channel);
void _PreLoaded_Volume(double channel, double volume);
void _PreLoaded_Seek(double channel, double ms);
bool _Is_PreLoaded_Playing(double channel);
double _Get_PreLoaded_Duration(Sound);  // milliseconds
void _PreLoaded_Dispose(Sound);
void _Reserve_Channels(double count);

// ---- recordings; the file is complete when _Stop_Recording returns

using Recording = engine::RecordingId;
Recording _Start_Recording(const std::string& file);
void _Stop_Recording(Recording);

}  // namespace app
