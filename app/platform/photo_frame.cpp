// The view in which the user frames a picture: dragged and zoomed behind a frame of the wanted proportions.
#include <algorithm>
#include <cmath>

#include "app/display/dialogs.h"
#include "app/display/displays.h"
#include "app/display/properties.h"
#include "app/platform/due_files.h"
#include "app/platform/photo_view.h"
#include "app/platform/photos.h"
#include "app/values/dictionary.h"
#include "app/values/storage.h"
#include "app/values/text.h"
#include "engine/controls.h"
#include "engine/photos.h"

namespace app {
namespace {

using engine::Size;

constexpr double button_y = look::height - 56, slider_y = button_y - 72;
constexpr double room_top = photo_header, room_height = slider_y - 32 - room_top;  // where the picture shows
constexpr double frame_x = look::center, frame_y = room_height / 2;                // in that room
constexpr double most_zoom = 4;  // times the size at which the picture fills the frame

// The picture at hand and how it lies. `scale` stays between `fits` and most(), and `center` is
// the middle of the picture, counted from the top left of the room and not of the screen.
struct Framing {
    Object picture, frame_line, slider;
    Size photo;                  // pixels
    Size frame;                  // on the screen, as all below
    double fits = 1, fills = 1;  // screen units a pixel: the whole picture shows; no margin shows
    double scale = 1;
    engine::Point center;
    double scale_at_pinch = 1;
};
// One for all, as the touch and slider handlers get no other state; each opening starts it afresh.
Framing now;

// Keeps the picture over the frame or, where it is smaller, within it.
double kept(double center, double middle, double picture, double frame) {
    // A picture of 400 over a frame of 300 has 50 of play each way: at either end its edge meets
    // that of the frame. One of 200 has 50, too, and stays inside.
    const double play = std::abs(picture - frame) / 2;
    return std::clamp(center, middle - play, middle + play);
}

void lay_out() {
    const Size shown{now.photo.width * now.scale, now.photo.height * now.scale};
    now.center.x = kept(now.center.x, frame_x, shown.width, now.frame.width);
    now.center.y = kept(now.center.y, frame_y, shown.height, now.frame.height);
    now.picture.move(now.center.x, now.center.y);
    // The object was made at the size of `fills`, so its own factor is 1 there and 4 at the most.
    now.picture.set_scale(now.scale / now.fills, now.scale / now.fills);
}

double most() { return now.fills * most_zoom; }

void zoom_to(double scale) {
    // Down to `fits` and not `fills`: the user may choose margins to show the whole picture.
    scale = std::clamp(scale, now.fits, most());
    // The part in the middle of the frame stays there.
    const double ratio = scale / now.scale;
    now.center.x = frame_x + (now.center.x - frame_x) * ratio;
    now.center.y = frame_y + (now.center.y - frame_y) * ratio;
    now.scale = scale;
    // Comes last because the new size changes the play: near an edge the picture is pushed back
    // over the frame.
    lay_out();
}

// The slider runs evenly for the eye: each step zooms by the same factor.
double slider_place() { return 100 * std::log(now.scale / now.fits) / std::log(most() / now.fits); }
void hear_slider(Object) { zoom_to(now.fits * std::pow(most() / now.fits, now.slider.value() / 100)); }

void hear_touch(const Touch& touch) {
    _Reset_Touches(touch);
    // The pinch is multiplied with the scale at its beginning; with the current one, each event
    // would zoom on top of the last.
    if (touch.phase == Touch::Phase::began) now.scale_at_pinch = now.scale;
    const engine::Point moved = _Get_Multi_Touch_Move();
    now.center = {now.center.x + moved.x, now.center.y + moved.y};
    const double pinch = _Get_Multi_Touch_Scale();
    if (pinch == 1) return lay_out();
    zoom_to(now.scale_at_pinch * pinch);
    // Read back from the scale, which zoom_to() may have limited, so the slider stops at its end
    // when the pinch goes further.
    now.slider.set_value(slider_place());
}

// Needs the frame's size from place_photo(). The upper and lower shades take the full width and
// those at the sides just the frame's height, so that none overlap and darken a corner twice.
void draw_frame(Object room) {
    const double left = frame_x - now.frame.width / 2, top = frame_y - now.frame.height / 2;
    const double right = left + now.frame.width, bottom = top + now.frame.height;
    const auto shade = [room](double x, double y, double width, double height) {
        engine::make_shape({room, x, y, width, height, 0, 0}, {.fill = look::hex(0x14181F, 0.72)});
    };
    shade(0, 0, look::width, top);
    shade(0, bottom, look::width, room_height - bottom);
    shade(0, top, left, now.frame.height);
    shade(right, top, look::width - right, now.frame.height);
    // Kept because the cut is measured from where this line and the picture stand.
    now.frame_line = engine::make_shape({room, frame_x, frame_y, now.frame.width, now.frame.height},
                                        {.border = look::white, .border_width = 2});
}

// Forms hide their fields before they open this view, and some don't hear that the user gave up.
void show_form_again() {
    _Visible("textfield__auto_form_*", true);
    _Visible("textbox__auto_form_*", true);
}

void place_photo(Object room, const std::string& file, double width, double height) {
    // The wanted size gives only the proportions here: 800 by 400 in a width of 320 becomes a
    // frame of 320 by 160, or less where the height is short.
    const double shown = std::min(look::inner_width / width, (room_height - 2 * look::gap) / height);
    now.frame = {width * shown, height * shown};
    // A photo of 4000 by 3000 in a frame of 300 by 300 gives 0.075 across and 0.1 down. At 0.075
    // it shows whole, 300 by 225; at 0.1 it fills the frame, and there it starts.
    const double across = now.frame.width / now.photo.width, down = now.frame.height / now.photo.height;
    now.fits = std::min(across, down);
    now.fills = now.scale = std::max(across, down);
    now.center = {frame_x, frame_y};
    now.picture = engine::make_picture(
        {room, frame_x, frame_y, now.photo.width * now.fills, now.photo.height * now.fills}, file);
    register_object("img__photo_to_frame", now.picture, every_screen);
}

}  // namespace

void _Resize_Picture_Tool(const std::string& label, const std::string&, double width, double height,
                          const std::string& folder, const std::string& source, const std::string& target,
                          const std::string&, std::function<void()> on_done,
                          std::function<void()> on_cancel) {
    if (!on_cancel) on_cancel = show_form_again;
    now = {};
    now.photo = engine::picture_size(disk_path(source));
    // Before any view is open, and before these sizes are divided by.
    if (now.photo.width <= 0 || width <= 0 || height <= 0) {
        _Msgbox("", _Word("This picture can't be opened."));
        return on_cancel();
    }
    const Object view = open_photo_view(_Word(_Replace(label, "_", " ")), on_cancel);
    view.on_touch(hear_touch);
    const Object room = engine::make_group({view, 0, room_top, look::width, room_height, 0, 0}, true);
    // In this order: the frame is drawn from the size set here, and the slider's first place comes
    // from the scales set here.
    place_photo(room, disk_path(source), width, height);
    draw_frame(room);
    const double button = (look::inner_width - look::gap) / 2;
    now.slider = engine::make_slider({view, look::center, slider_y, look::inner_width, 44}, slider_place(),
                                     {}, hear_slider);
    register_object("slider__photo_zoom", now.slider, every_screen);
    photo_button(view, "cancel_photo", look::margin + button / 2, button_y, button, _Word("Cancel"), false,
                 leave_photo_view);
    // Decides whether the finished file is also handed on for sending; "$t_" counts like "$T_".
    const bool is_for_server = folder == "users_image" || _Ucase(_Left(target, 3)) == "$T_";
    photo_button(
        view, "use_photo", look::width - look::margin - button / 2, button_y, button, _Word("Done"), true,
        [=] {
            // Measured while the view is still open. If the file can't be written, the view stays
            // with the framing as it was, and on_done doesn't run.
            const engine::Cut framed = engine::part_behind(now.frame_line, now.picture);
            if (!engine::cut_picture(disk_path(source), framed, {width, height}, disk_path(target))) {
                return _Msgbox("", phone_is_full());
            }
            close_photo_view();
            if (is_for_server) send_file_until_there(target);
            if (on_done) on_done();
        });
}

}  // namespace app
