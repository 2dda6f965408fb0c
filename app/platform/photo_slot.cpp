/*
 * Shows the picture of one record and lets the user replace it. create() builds the frame and its
 * signs once; open() then sets the id and has show() draw. A tap on the frame leads through
 * choose() and frame() back to show(), each reached from the callback of the one before. The name
 * made from id_ ties them together: under it the picture is asked for, framed, sent and awaited.
 */
#include "app/platform/photo_slot.h"

#include <algorithm>

#include "app/display/displays.h"
#include "app/display/layout.h"
#include "app/display/properties.h"
#include "app/display/visit.h"
#include "app/platform/due_files.h"
#include "app/platform/photos.h"
#include "app/platform/remote_pictures.h"
#include "app/values/dictionary.h"
#include "app/values/storage.h"

namespace app {

static const std::string picked = "$D_Picked_Photo.jpg";

std::string PhotoSlot::server_name() const { return std::string(photo_.file) + "__" + id_ + ".jpg"; }

void PhotoSlot::create(const std::string& name, const RecordPhoto& photo, double x, double y, double width,
                       double height) {
    photo_ = photo;
    name_ = name;
    // The smaller ratio keeps the proportions: a 400 by 200 photo in a 200 by 200 box gets 0.5, so
    // the frame is 200 by 100.
    const double scale = std::min(width / photo.width, height / photo.height);
    const double w = photo.width * scale, h = photo.height * scale;
    frame_ = reached_by_keys(card(name + "_frame", x, y, w, h, [this] { choose(); }));
    const Inside inside(frame_);
    add_ = app::picture(name + "_add", w / 2, h / 2, 32, 32, "Other_Icons/add_photo.png");
    waiting_ = wait_picture(name + "_wait", w / 2, h / 2, 44);
    // The weak pointer is tested first, because nothing of the slot may be touched once it is
    // gone.
    on_file_arrival([this, life = std::weak_ptr(life_), form = workplace()](const std::string& file) {
        if (!life.expired() && file == server_name()) run_at(form, [this] { show(); });
    });
}

void PhotoSlot::open(const Value& id) {
    id_ = id.text();
    ask_again_for_picture("$T_" + server_name());
    show();
}

// On a new object each time: the picture of another record may still be on its way to the old one.
void PhotoSlot::show() {
    if (!frame_) return;  // its screen is gone
    const engine::Size size = frame_.size();
    const Inside inside(frame_);
    picture_ = app::picture(name_, size.width / 2, size.height / 2, size.width, size.height, "", {},
                            look::card_radius);
    // A file on its way goes before the server's picture, which it is to replace.
    const std::string due = due_file(server_name());
    waiting_.to_front();
    waiting_.show(!due.empty());
    add_.show(due.empty());
    if (!due.empty()) {
        constexpr double behind_the_sign = 0.3;
        picture_.set_alpha(behind_the_sign);
        _Texture(picture_, due);
    } else if (!id_.empty()) {
        show_remote_picture(picture_, server_name(), "$T_" + server_name());
    }
}

void PhotoSlot::choose() {
    // A pick that ends after open() has moved to another record is dropped.
    pick_photo(picked, [this, id = id_](bool is_picked) {
        if (is_picked && id == id_) frame();
    });
}

void PhotoSlot::frame() {
    const std::string framed = "$D_" + server_name();
    _Resize_Picture_Tool(
        _Word(photo_.caption), "", photo_.width, photo_.height, "", picked, framed, "",
        [this, framed] {
            _Delete_File(picked);
            // Comes before show(), which asks whether the file is due.
            send_file_until_there(framed);
            show();
        },
        [] { _Delete_File(picked); });
}

}  // namespace app
