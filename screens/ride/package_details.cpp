#include "screens/ride/package_details.h"

#include "app/display/dialogs.h"
#include "app/display/visit.h"
#include "app/platform/photos.h"
#include "app/platform/transfers.h"
#include "app/values/dictionary.h"
#include "app/values/numbers.h"
#include "app/values/storage.h"
#include "app/values/text.h"

namespace app {
namespace {

const std::string chosen_photo = "$D_Delivery_Temp_Image.jpg", framed_photo = "$D_Delivery_Photo.jpg";

// Others load the photo by its id, so that is told only once the server has it.
void send_photo(const PackageQuestion& asked, const std::string& id) {
    asked.wait(true);
    _Upload_File("$T_Delivery_" + id + "_Image.jpg", [=](const Transfer& transfer) {
        if (visit_is_over() || !(transfer.done || transfer.failed)) return;
        asked.wait(false);
        if (transfer.failed)
            return network_error([=] { send_photo(asked, id); },
                                 {.on_cancel = [=] { ask_for_package_details(asked); }});
        asked.photo_id = id;
        ask_for_package_details(asked);
    });
}

void take_framed_photo(const PackageQuestion& asked) {
    const std::string id = _Random_Digits(30);
    _Copy_File(framed_photo, "$T_Delivery_" + id + "_Image.jpg");
    _Delete_File(framed_photo);
    send_photo(asked, id);
}

void ask_for_photo(const PackageQuestion& asked) {
    pick_photo(chosen_photo, [=](bool has_photo) {
        if (!has_photo) return ask_for_package_details(asked);
        _Resize_Picture_Max_Width_Height(chosen_photo, 480, 1040);
        _Resize_Picture_Tool(
            asked.photo_title, "", 480, 600, "", chosen_photo, framed_photo, "",
            [=] { take_framed_photo(asked); }, [=] { ask_for_package_details(asked); });
    });
}

void ask_for_description(const PackageQuestion& asked) {
    const auto received = [=] {
        asked.description = _Trim(_Inputbox_Text());
        ask_for_package_details(asked);
    };
    _Inputbox_Double(
        _Word("Delivery Description"), _Word("Description"), [=] { ask_for_package_details(asked); },
        received, look::center, look::height / 3, _Word("Cancel"), _Word("Continue"));
}

}  // namespace

void ask_for_package_details(const PackageQuestion& asked) {
    std::string text = asked.text;
    if (!asked.photo_id.empty()) text += "\n\n" + _Word("The photo has been added.");
    if (!asked.description.empty()) text += "\n\n" + asked.description;
    _Msgbox(asked.title, text, _Word("Add Photo"), _Word("Add Description"), _Word("Continue"),
            [=](const MsgboxEvent& event) {
                if (event.index == 1) return ask_for_photo(asked);
                if (event.index == 2) return ask_for_description(asked);
                asked.on_continue();
            });
}

}  // namespace app
