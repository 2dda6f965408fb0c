#include "screens/account/profile_photo.h"

#include "app/display/screens.h"
#include "app/display/timers.h"
#include "app/platform/photos.h"
#include "app/platform/transfers.h"
#include "app/values/globals.h"
#include "app/values/storage.h"
#include "app/values/text.h"

namespace app {

static std::string photo_name() { return "Profile__" + _Str(UserID) + ".jpg"; }
static std::string shown_photo() { return "$T_" + photo_name(); }
// The same photo, as long as the server lacks it.
static std::string due_photo() { return "$D_" + photo_name(); }

static const std::string picked_photo = "$D_Profile_Temp_Image.jpg";

bool has_profile_photo() { return UserID != 0 && _Exists(shown_photo()); }
std::string profile_photo() { return has_profile_photo() ? shown_photo() : "Other_Icons/profile.png"; }

// ---- sending

static bool is_sending = false;
static int choices = 0;  // one that is made during an upload is due after it

static void send_photo() {
    constexpr double pause_ms = 60000;
    if (is_sending || !_Exists(due_photo())) return;
    is_sending = true;
    _Upload_File(due_photo(),
                 [due = due_photo(), shown = shown_photo(), choice = choices](const Transfer& sent) {
                     if (!sent.done && !sent.failed) return;
                     is_sending = false;
                     if (sent.failed) return (void)_Timer_Create(pause_ms, send_photo);
                     if (choice != choices) return send_photo();
                     _Copy_File(due, shown);  // an older one may have arrived meanwhile
                     _Delete_File(due);
                 });
}

void load_profile_photo(std::function<void()> loaded) {
    if (_Copy_File(due_photo(), shown_photo())) {
        send_photo();
        return loaded ? loaded() : void();
    }
    _Download_File(photo_name(), shown_photo(),
                   [user = UserID, shown = shown_photo(), loaded = std::move(loaded)](const Transfer& photo) {
                       if (!photo.done) return;
                       if (user != UserID) return (void)_Delete_File(shown);  // he has signed off
                       if (loaded) loaded();
                   });
}

// ---- choosing

static void frame_photo(const std::function<void()>& chosen) {
    constexpr double size = 300;
    _Resize_Picture_Max_Width_Height(picked_photo, 480, 1040);
    const auto keep = [chosen] {
        _Delete_File(picked_photo);
        ++choices;
        _Copy_File(due_photo(), shown_photo());
        send_photo();
        chosen();
    };
    _Resize_Picture_Tool("Photo Profile", "", size, size, "", picked_photo, due_photo(), screens::account,
                         keep, [] { _Delete_File(picked_photo); });
}

void choose_profile_photo(std::function<void()> chosen) {
    pick_photo(picked_photo, [chosen = std::move(chosen)](bool is_picked) {
        if (is_picked) frame_photo(chosen);
    });
}

}  // namespace app
