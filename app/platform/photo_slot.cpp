#include "app/platform/photo_slot.h"

#include <algorithm>

#include "app/display/dialogs.h"
#include "app/display/displays.h"
#include "app/display/layout.h"
#include "app/display/properties.h"
#include "app/display/visit.h"
#include "app/platform/photos.h"
#include "app/platform/remote_pictures.h"
#include "app/platform/transfers.h"
#include "app/values/dictionary.h"
#include "app/values/globals.h"
#include "app/values/storage.h"

namespace app {

static const std::string picked = "$D_Picked_Photo.jpg";

static std::string shown_copy(const std::string& server_name) { return "$T_" + server_name; }
// The same, as long as the server lacks it.
static std::string framed_copy(const std::string& server_name) { return "$D_" + server_name; }

std::string PhotoSlot::server_name() const { return std::string(photo_.file) + "__" + id_ + ".jpg"; }

void PhotoSlot::create(const std::string& name, const RecordPhoto& photo, double x, double y, double width,
                       double height) {
    photo_ = photo;
    name_ = name;
    const double scale = std::min(width / photo.width, height / photo.height);
    const double w = photo.width * scale, h = photo.height * scale;
    frame_ = card(name + "_frame", x, y, w, h, [this] { choose(); });
    const Inside inside(frame_);
    app::picture(name + "_add", w / 2, h / 2, 32, 32, "Other_Icons/add_photo.png");
    waiting_ = wait_picture(name + "_wait", w / 2, h / 2, 44);
}

void PhotoSlot::open(const Value& id) {
    id_ = id.text();
    waiting_.show(false);
    show();
}

// On a new object each time: the picture of another record may still be on its way to the old one.
void PhotoSlot::show() {
    if (!frame_) return;  // its screen is gone
    const engine::Size size = frame_.size();
    const Inside inside(frame_);
    picture_ = app::picture(name_, size.width / 2, size.height / 2, size.width, size.height, "", {},
                            look::card_radius);
    waiting_.to_front();
    if (!id_.empty()) show_remote_picture(picture_, server_name(), shown_copy(server_name()));
}

void PhotoSlot::choose() {
    if (waiting_.is_visible()) return;
    pick_photo(picked, [this, id = id_](bool is_picked) {
        if (is_picked && id == id_) frame();
    });
}

void PhotoSlot::frame() {
    _Resize_Picture_Tool(
        _Word(photo_.caption), "", photo_.width, photo_.height, "", picked, framed_copy(server_name()), "",
        [this, id = id_] {
            _Delete_File(picked);
            if (id == id_) send(server_name());
        },
        [] { _Delete_File(picked); });
}

// What stays is what the server has: an owner must be able to believe it.
void PhotoSlot::send(const std::string& name) {
    const auto shows_it = [=, this] { return name == server_name(); };
    if (shows_it()) {
        waiting_.show(true);
        _Texture(picture_, framed_copy(name));
    }
    _Upload_File(framed_copy(name),
                 [=, this, user = UserID, life = std::weak_ptr(life_)](const Transfer& sent) {
                     if (!sent.done && !sent.failed) return;
                     if (sent.done) {
                         _Copy_File(framed_copy(name), shown_copy(name));
                         _Delete_File(framed_copy(name));
                     }
                     if (life.expired()) return;
                     if (shows_it()) {
                         waiting_.show(false);
                         show();
                     }
                     if (sent.failed && user == UserID) tell_missing(name);
                 });
}

// On any screen: he may have saved the form and left before the photo was there.
void PhotoSlot::tell_missing(const std::string& name) {
    const auto again = [=, this, life = std::weak_ptr(life_), form = workplace()] {
        if (!life.expired()) run_at(form, [&] { send(name); });
    };
    const auto forget = [name] { _Delete_File(framed_copy(name)); };
    whatever_shows([&] {
        network_error(again, {.title = _Word(photo_.caption), .can_wait = true, .on_cancel = forget});
    });
}

}  // namespace app
