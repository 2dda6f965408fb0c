/*
 * Lets the user choose, take and look at photos, in one dark view over the whole screen.
 * pick_photo() and take_photo() use the device where it can, then the simulator's icon, and
 * otherwise a message. The gallery and show_photo() share open_view and leave, so opening one view
 * closes the other. leave_photo_view() runs the opener's callback, while close_photo_view() drops
 * it.
 */
#include "app/platform/photos.h"

#include <algorithm>
#include <memory>

#include "app/display/dialogs.h"
#include "app/display/displays.h"
#include "app/display/layout.h"
#include "app/platform/photo_view.h"
#include "app/values/console.h"
#include "app/values/dictionary.h"
#include "app/values/globals.h"
#include "app/values/storage.h"
#include "engine/photos.h"
#include "engine/table.h"
#include "engine/window.h"

namespace app {
namespace {

Object open_view;
std::function<void()> leave;

void tell_whether_kept(bool is_kept, const PhotoListener& listener) {
    if (!is_kept) _Msgbox("", phone_is_full());
    listener(is_kept);
}

// The development simulator has neither photos nor a camera: the app's icon stands in.
void use_icon(const std::string& action, const std::string& file, const PhotoListener& listener) {
    _Print_Console(action + " using Simulator using $R_Icon-xxxhdpi.png !!");
    tell_whether_kept(_Copy_File("$R_Icon-xxxhdpi.png", file), listener);
}

void report_missing(const std::string& text, const PhotoListener& listener) {
    _Msgbox(_Word("Alert"), text, [listener] { listener(false); });
}

constexpr int columns = 3;
// Three pictures have four gaps around them: at a width of 480 the side is (480 - 4 * 6) / 3 =
// 152.
constexpr double gap = 6, side = (look::width - (columns + 1) * gap) / columns;

// Returns before the user has chosen. Leaving the view gives the listener false, a tap gives it
// the result of the copy, and a bare close_photo_view() gives it nothing.
void show_library(const std::string& file, const PhotoListener& listener) {
    const auto photos = engine::photo_library();
    const Object view = open_photo_view(_Word("Photo Gallery"), [listener] { listener(false); });
    photo_button(view, "cancel_photo", look::center, look::height - 56, look::inner_width, _Word("Cancel"),
                 false, leave_photo_view);
    if (photos.empty()) {
        engine::make_label({view, look::center, look::height / 2, look::inner_width, 60},
                           _Word("There are no pictures on this device."),
                           {.font = look::body, .color = look::white});
        return;
    }
    const auto choose = [file, listener](const std::string& photo) {
        // Closing clears the callback that reports false, so the listener hears the result of the
        // copy alone.
        close_photo_view();
        tell_whether_kept(engine::copy_photo(photo, disk_path(file)), listener);
    };
    const auto draw_row = [photos, choose](Object row, int position) {
        for (int column = 0; column < columns; ++column) {
            // Photos run from left to right, then down: row 2, column 1 shows photos[7],
            // registered as number 8. The last row ends early when the photos do.
            const size_t index = size_t(position) * columns + size_t(column);
            if (index >= photos.size()) return;
            const double x = gap + side / 2 + column * (side + gap);
            const Object picture =
                engine::make_picture({row, x, (side + gap) / 2, side, side}, photos[index], 8);
            register_object("img__photo_" + std::to_string(index + 1), picture, every_screen);
            on_tap(picture, [choose, photo = photos[index]] { choose(photo); });
        }
    };
    const double height = look::height - photo_header - 112;
    const Object table = engine::make_table(
        {view, look::center, photo_header + height / 2, look::width, height}, {.render = draw_row});
    // Seven photos give i = 0, 3 and 6, so three rows, the last with one picture.
    for (size_t i = 0; i < photos.size(); i += columns) {
        engine::insert_row(table, {.height = side + gap, .fill = look::clear, .heading = true});
    }
}

}  // namespace

Object open_photo_view(const std::string& title, std::function<void()> on_leave) {
    // Must come before leave is set, since closing clears it. The opener of an earlier view hears
    // nothing.
    close_photo_view();
    leave = std::move(on_leave);
    open_view = cover(engine::overlay(), look::ink);
    register_object("img__photo_view", open_view, every_screen);
    engine::make_label({open_view, look::center, 56, look::inner_width, 40}, title,
                       {.font = look::heading, .color = look::white});
    return open_view;
}

void close_photo_view() {
    leave = nullptr;
    open_view.remove();
}

bool leave_photo_view() {
    if (!open_view) return false;
    // Copied because close_photo_view() clears leave. It runs after the closing, so that it may
    // open a view of its own without losing it.
    const auto on_leave = leave;
    close_photo_view();
    if (on_leave) on_leave();
    return true;
}

Object photo_button(Object view, const std::string& name, double x, double y, double width,
                    const std::string& caption, bool filled, std::function<void()> on_release) {
    engine::ButtonLook button;
    button.font = look::strong;
    button.box = {.fill = filled ? look::brand : look::clear,
                  .border = filled ? look::brand : look::muted,
                  .border_width = 1,
                  .radius = look::button_radius};
    button.box_pressed = button.box;
    button.box_pressed.fill = filled ? look::brand_pressed : look::muted;
    const Object made =
        engine::make_button({view, x, y, width, look::button_height}, caption, button, std::move(on_release));
    register_object("button__" + name, made, every_screen);
    return made;
}

// ---- a picture to look at

namespace {

// The picture in show_photo() with its place and scale. size_ is its size at scale 1, already
// fitted to the screen; the fingers' scale comes on top and stays between 1 and 8.
class Zoom {
  public:
    Zoom(Object view, const std::string& file) {
        const engine::Size photo = engine::picture_size(file);
        if (photo.width <= 0) return;
        // The 1.0 keeps small pictures from being enlarged: on a 480 by 800 screen, 960 by 800
        // gets 0.5 and 100 by 100 keeps its size.
        const double scale = std::min({look::width / photo.width, look::height / photo.height, 1.0});
        size_ = {photo.width * scale, photo.height * scale};
        picture_ = engine::make_picture({view, center_.x, center_.y, size_.width, size_.height}, file);
        register_object("img__photo", picture_, every_screen);
    }
    void hear(const Touch& touch) {
        constexpr double most = 8;
        _Reset_Touches(touch);
        if (touch.phase == Touch::Phase::began) scale_at_pinch_ = scale_;
        // Counted from the scale at the start of the touch, so that the events of one pinch don't
        // multiply up: 2 times 1.5 gives 3, and 2 times 5 stops at 8. It is set before the centre
        // because kept() reads it.
        scale_ = std::clamp(scale_at_pinch_ * _Get_Multi_Touch_Scale(), 1.0, most);
        const engine::Point moved = _Get_Multi_Touch_Move();
        center_ = {kept(center_.x + moved.x, look::width, size_.width),
                   kept(center_.y + moved.y, look::height, size_.height)};
        picture_.move(center_.x, center_.y);
        picture_.set_scale(scale_, scale_);
    }

  private:
    // Some of it always shows.
    double kept(double center, double screen, double picture) const {
        // At either limit an edge of the picture lies on the middle of the screen: 480 wide at
        // scale 2 on a 480 screen, the centre may go from -240 to 720.
        const double play = picture * scale_ / 2;
        return std::clamp(center, screen / 2 - play, screen / 2 + play);
    }

    Object picture_;
    engine::Size size_;
    engine::Point center_{look::width / 2, look::height / 2};
    double scale_ = 1, scale_at_pinch_ = 1;
};

}  // namespace

void show_photo(const std::string& file) {
    constexpr double close_x = 445, close_y = 60, close_size = 40;
    const Object view = open_photo_view("", {});
    // The touch handler owns the Zoom, so place and scale last as long as the handler, and copies
    // of it share them.
    view.on_touch(
        [zoom = std::make_shared<Zoom>(view, disk_path(file))](const Touch& touch) { zoom->hear(touch); });
    const Object close = engine::make_picture({view, close_x, close_y, close_size, close_size},
                                              image_path("_chat_close_icon.png"));
    register_object("img__photo_close", close, every_screen);
    on_tap(close, leave_photo_view);
}

// The library is tried before the simulator flag, so the icon is used just where there is no
// library.
void pick_photo(const std::string& file, PhotoListener listener) {
    if (engine::has_photo_library()) return show_library(file, listener);
    if (_Simulator_Version) return use_icon("Select Photo", file, listener);
    report_missing(_Word("This device does not have a photo library."), listener);
}

void take_photo(const std::string& file, PhotoListener listener) {
    if (engine::has_camera()) return tell_whether_kept(engine::take_photo(disk_path(file)), listener);
    if (_Simulator_Version) return use_icon("Capture Photo", file, listener);
    report_missing(_Word("This device does not have a camera."), listener);
}

void _Resize_Picture_Max_Width_Height(const std::string& file, double max_width, double max_height,
                                      double quality) {
    engine::shrink_picture(disk_path(file), max_width, max_height, quality);
}

std::pair<double, double> _Get_Image_Size(const std::string& file) {
    const engine::Size size = engine::picture_size(disk_path(file));
    return {size.width, size.height};
}

}  // namespace app
