/*
 * Shows a sheet with what is known of a package and leads through adding a photo or a description.
 * Each button closes the sheet first; a finished or cancelled step then opens a new one, so that
 * its text and buttons match the answers. A photo is picked, made smaller, framed, moved to a name
 * with a new id and uploaded. The callbacks copy PackageQuestion, but its answers and its Wait are
 * references, so the caller has to keep those alive until the user has gone on.
 */
#include "screens/ride/package_details.h"

#include <algorithm>

#include "app/display/dialogs.h"
#include "app/display/displays.h"
#include "app/display/visit.h"
#include "app/platform/photos.h"
#include "app/platform/transfers.h"
#include "app/values/dictionary.h"
#include "app/values/numbers.h"
#include "app/values/storage.h"
#include "app/values/text.h"
#include "screens/maps/panel.h"
#include "screens/ride/step.h"

namespace app {
namespace {

const std::string chosen_photo = "$D_Delivery_Temp_Image.jpg", framed_photo = "$D_Delivery_Photo.jpg";

void send_photo(const PackageQuestion& asked, const std::string& id);

// Trying again sends the same file under the same id. Leaving shows the sheet again, with photo_id
// as it was before.
void tell_failure(const PackageQuestion& asked, const std::string& id) {
    network_error([=] { send_photo(asked, id); }, {.on_left = [=] { ask_for_package_details(asked); }});
    goes_with_step();
}

// Others load the photo by its id, so that is told only once the server has it.
void send_photo(const PackageQuestion& asked, const std::string& id) {
    asked.wait(true);
    const auto sent = [=](const Transfer& transfer) {
        // Reports also come while the upload is under way, neither done nor failed; they must not
        // end the waiting.
        if (!transfer.done && !transfer.failed) return;
        asked.wait(false);
        if (transfer.failed) return tell_failure(asked, id);
        // Possible although asked is const: photo_id is a reference, so this writes to the
        // caller's string.
        asked.photo_id = id;
        ask_for_package_details(asked);
    };
    _Upload_File("$T_Delivery_" + id + "_Image.jpg", unless_left(sent));
}

// A new id for each photo keeps a second one from taking the file name of the first.
void take_framed_photo(const PackageQuestion& asked) {
    const std::string id = _Random_Digits(30);
    move_to(framed_photo, "$T_Delivery_" + id + "_Image.jpg");
    send_photo(asked, id);
}

void ask_for_photo(const PackageQuestion& asked) {
    pick_photo(chosen_photo, [=](bool has_photo) {
        if (!has_photo) return;
        // Shrinks the picked file in place before the tool opens it to cut out the 480 by 600
        // picture.
        _Resize_Picture_Max_Width_Height(chosen_photo, 480, 1040);
        _Resize_Picture_Tool(
            asked.photo_title, "", 480, 600, "", chosen_photo, framed_photo, "",
            [=] { take_framed_photo(asked); }, [=] { ask_for_package_details(asked); });
    });
}

// An input of blanks is trimmed to nothing and so removes the description; cancelling keeps the
// old one.
void ask_for_description(const PackageQuestion& asked) {
    const auto received = [=](const std::string& typed) {
        asked.description = _Trim(typed);
        ask_for_package_details(asked);
    };
    _Inputbox(
        _Word("Delivery Description"), _Word("Description"),
        {.yes = _Word("Continue"), .on_yes = received, .on_no = [=] { ask_for_package_details(asked); }});
}

// From top to bottom.
class Sheet {
  public:
    explicit Sheet(const std::string& title, double height)
        : panel_(open_panel(look::height - panel_head - height, title, [] { leave_selection(); })) {
        // Captures a copy of the panel's object, not the Sheet, which is a local of
        // ask_for_package_details and gone by then.
        selection_opened([all = panel_.all] { all.remove(); });
    }
    // next_ is the upper edge of what comes next, while things are placed by their centre; hence
    // half the height is added.
    void add_text(const std::string& text, double height) {
        const Inside sheet(panel_.sheet);
        paragraph("package_details", next_ + height / 2, height, text);
        next_ += height + 2 * look::gap;
    }
    void add_button(const std::string& name, const std::string& caption, std::function<void()> go_on,
                    ButtonRole role) {
        const Inside sheet(panel_.sheet);
        const auto press = [go_on = std::move(go_on), tap = tap_] {
            const auto next = go_on;  // this goes with the sheet
            const Object asked_by = tap;
            leave_selection();
            engine::go_on_with_tap(asked_by, next);
        };
        button(name, next_ + look::button_height / 2, caption, press, role);
        next_ += row;
    }
    static constexpr double row = look::button_height + 12;

  private:
    Panel panel_;
    // Read when the sheet is made, so it is the tap that led here and not the one on a button of
    // the sheet.
    Object tap_ = engine::tapped();
    double next_ = panel_head;
};

std::string what_is_known(const PackageQuestion& asked) {
    std::string text = asked.text;
    if (!asked.photo_id.empty()) text += "\n\n" + _Word("The photo has been added.");
    if (!asked.description.empty()) text += "\n\n" + asked.description;
    return text;
}

}  // namespace

// Callbacks of dialogs and uploads end here too, perhaps after the user has left; then no sheet
// may open.
void ask_for_package_details(const PackageQuestion& asked) {
    if (visit_is_over()) return;
    constexpr double highest = 400;  // a longer description is set smaller
    const std::string text = what_is_known(asked);
    // A text 520 high gets 400, one of 90 keeps its 90. The sheet grows with it and adds room for
    // three buttons.
    const double height = std::min(engine::measure_text(text, look::body, look::inner_width).height, highest);
    const bool has_photo = !asked.photo_id.empty();
    Sheet sheet(asked.title, height + 3 * Sheet::row + 2 * look::margin);
    sheet.add_text(text, height);
    sheet.add_button(
        "package_photo", _Word("Add Photo"), [=] { ask_for_photo(asked); },
        has_photo ? ButtonRole::tinted : ButtonRole::filled);
    sheet.add_button(
        "package_text", _Word("Add Description"), [=] { ask_for_description(asked); }, ButtonRole::tinted);
    // Neither answer is required. The filled button just moves from the photo to this one once
    // there is a photo.
    sheet.add_button("package_done", _Word("Continue"), asked.on_continue,
                     has_photo ? ButtonRole::filled : ButtonRole::tinted);
}

}  // namespace app
