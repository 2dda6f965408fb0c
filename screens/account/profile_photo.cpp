#include "screens/account/profile_photo.h"

#include "app/display/screens.h"
#include "app/display/visit.h"
#include "app/platform/due_files.h"
#include "app/platform/photos.h"
#include "app/platform/transfers.h"
#include "app/values/globals.h"
#include "app/values/storage.h"
#include "app/values/text.h"

namespace app {

static std::string photo_name() { return "Profile__" + _Str(UserID) + ".jpg"; }
static std::string shown_photo() { return "$T_" + photo_name(); }
// One that has just been framed.
static std::string framed_photo() { return "$D_" + photo_name(); }

static const std::string picked_photo = "$D_Profile_Temp_Image.jpg";

// One that is still on its way shows also where a full phone has no room for a second copy.
static std::string photo_here() {
    const std::string due = due_file(photo_name());
    return !due.empty() ? due : has_picture(shown_photo()) ? shown_photo() : "";
}

bool has_profile_photo() { return UserID != 0 && !photo_here().empty(); }
std::string profile_photo() { return has_profile_photo() ? photo_here() : "Other_Icons/profile.png"; }

void load_profile_photo(std::function<void()> loaded) {
    if (const std::string due = due_file(photo_name()); !due.empty()) {
        _Copy_File(due, shown_photo());
        return loaded ? loaded() : void();
    }
    _Download_File(photo_name(), shown_photo(),
                   [shown = shown_photo(), loaded = std::move(loaded)](const Transfer& photo) {
                       if (!photo.done) return;
                       if (user_has_left()) return (void)_Delete_File(shown);
                       if (loaded) loaded();
                   });
}

// ---- choosing

static void frame_photo(const std::function<void()>& chosen) {
    constexpr double size = 300;
    _Resize_Picture_Max_Width_Height(picked_photo, 480, 1040);
    const auto keep = [chosen] {
        _Delete_File(picked_photo);
        send_file_until_there(framed_photo());
        chosen();
    };
    _Resize_Picture_Tool("Photo Profile", "", size, size, "", picked_photo, framed_photo(), screens::account,
                         keep, [] { _Delete_File(picked_photo); });
}

void choose_profile_photo(std::function<void()> chosen) {
    pick_photo(picked_photo, [chosen = std::move(chosen)](bool is_picked) {
        if (is_picked) frame_photo(chosen);
    });
}

}  // namespace app
