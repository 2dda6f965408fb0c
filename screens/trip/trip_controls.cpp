/*
 * Builds named controls beside a trip's map and later fills them by those names. The create
 * functions make the controls with empty texts; the show functions find them again as "label_" or
 * "img_" plus the name, so creation must come first and the names must match. The panic card also
 * follows changes of the alert by itself. A spoken note goes from a recording on the phone to the
 * upload and then to a notification, with its own name and recipient carried along. The shown
 * codes come from the shared `trip`.
 */
#include "screens/trip/trip_controls.h"

#include <utility>

#include "app/display/device.h"
#include "app/display/dialogs.h"
#include "app/display/displays.h"
#include "app/display/news.h"
#include "app/display/properties.h"
#include "app/display/screens.h"
#include "app/display/timers.h"
#include "app/display/visit.h"
#include "app/platform/messaging.h"
#include "app/values/dictionary.h"
#include "app/values/globals.h"
#include "app/values/numbers.h"
#include "app/values/storage.h"
#include "app/values/text.h"
#include "screens/chat/voice_notes.h"
#include "screens/friends/panic.h"
#include "screens/maps/drive_map.h"
#include "screens/ride/step.h"
#include "screens/ride/trips.h"

namespace app {

// ---- the panic alert

// While nobody has heard of the alert, or of its end, this stands beside the control, which tells more.
static void show_unheard_alert(const std::string& name) {
    const PanicState state = panic_state();
    _Text("label_" + name + "_news", panic_notice().title);
    // The card shows in these two states only; its text is set in all of them, so it is right by
    // the time the card appears.
    _Visible("img_" + name + "_news", state == PanicState::being_sent || state == PanicState::ending);
}

Object sos_control(const std::string& name, int place) {
    constexpr double left = control_size + look::gap, width = 296;  // up to the controls on the right
    const Object control =
        map_control(name, Side::left, place, "Other_Icons/icons8-sos-button-60.png", ask_for_alert);
    // Positions now count from the control: the card's centre is at left + 148, which puts its
    // left edge just past the gap.
    const Inside beside(control);
    const Object news = card(name + "_news", left + width / 2, control_size / 2, width, control_size);
    keep_free_of_news(news);
    news.set_color(look::danger);
    const Inside inside(news);
    text(name + "_news", width / 2, control_size / 2, width - 32, control_size - 8, "", look::strong,
         look::white, engine::Align::center);
    // The name is copied, because the callback outlives this call.
    on_panic_change([name] { show_unheard_alert(name); });
    return control;
}

void show_sos(const std::string& name) {
    _Visible("img_" + name, _SOS_System);
    show_unheard_alert(name);
}

// ---- voice notes

namespace {

// Copied into every callback, so that a note on its way keeps its name and recipient when the next
// one is recorded.
struct Note {
    std::string name;  // without its ending
    double recipient = 0;
};

// Runs only after the upload has succeeded, so that the notification doesn't point to a recording
// that isn't there yet. Recipient 57 is reached as "User57".
void tell_recipient(const Note& note) {
    const std::string path = "/users_image/" + note.name + ".wav";
    _Notification_System_Version_A_Message("User" + _Str(note.recipient), _Server_URL + path, path,
                                           "$R__chat_beep.mp3");
}

// The ride may have gone on by the time that it fails.
void send(const Note& note) {
    const std::string recording = "$D_" + note.name + ".wav2";
    const auto sent = [note, recording] {
        _Delete_File(recording);
        tell_recipient(note);
    };
    // On failure the recording stays on the phone, because another try builds the same path from
    // the note's name and needs the file. It is deleted once it is sent or the retry is given up.
    upload_recording(recording, sent, [note, recording] {
        network_error(anywhere, [note] { send(note); },
                      {.on_left = [recording] { _Delete_File(recording); }});
    });
}

}  // namespace

void voice_control(const std::string& name, int place, std::function<double()> recipient) {
    static std::string number;  // stays: of the one that is spoken; each has a new one
    const auto begin = [] {
        _Flying_Box(_Word("Keep Pressed to Record") + "\n" + _Word("and [then]") + "\n" +
                    _Word("Release to Send"));
        number = new_order_number();
        return "$D_" + number + ".wav2";
    };
    // The end of a word is still on its way to the file when the finger is lifted.
    const auto end = [recipient = std::move(recipient)](const std::string& file) {
        constexpr double closing_ms = 1000;
        // The number and the recipient are read when the finger is lifted, not when the timer
        // fires: a recording begun within that second replaces `number`, but this note already has
        // its copy. An empty file name sends nothing.
        if (!file.empty()) _Timer_Create(closing_ms, [note = Note{number, recipient()}] { send(note); });
    };
    record_while_held(map_control(name, Side::left, place, "Map_Icons/voice_icon.png", block_touches),
                      {begin, end});
}

// ---- other apps that navigate

static void leave_for(const std::string& address, std::string text, const std::string& warning) {
    const std::string blank_line = "\n\n";
    text += blank_line;
    // Without a warning, a single blank line separates the text from the closing sentence.
    if (!warning.empty()) text += warning + blank_line;
    text += _Word("Once you have reached your destination you must return to the App.");
    ask(text, {.yes = _Word("OK"), .on_yes = [address] { _OpenURL(address); }});
    goes_with_step();
}

void navigation_controls(const NavigationNames& names, int place, std::function<Place()> target,
                         const std::string& warning) {
    // The target is asked at each tap, so a destination that has changed since the controls were
    // made is the one that opens.
    const auto position = [target = std::move(target)] {
        return target().latitude + "," + target().longitude;
    };
    // Captured by value: `warning` is a reference that may be gone by the time of the tap.
    map_control(names.waze, Side::right, place, "Other_Icons/icons8-waze-60.png", [=] {
        leave_for("https://waze.com/ul?ll=" + position() + "&navigate=yes",
                  _Word("You are going to be redirected to Waze. SOS Alerts and share you route will be "
                        "temporarily disabled."),
                  warning);
    });
    // The pair takes two places on the right: with `place` 3, they are 3 and 4.
    map_control(names.google, Side::right, place + 1, "Other_Icons/icons8-google-maps-60.png", [=] {
        leave_for(
            "https://www.google.com/maps/dir/?api=1&destination=" + position(),
            _Word("You are going to be redirected to Google Maps. SOS Alerts and share you route will be "
                  "temporarily disabled."),
            warning);
    });
}

// ---- codes

static void create_code(const std::string& name, double x, double y, const std::string& caption) {
    text(name + "_caption", x, y, 200, 20, caption, look::caption, look::muted, engine::Align::center);
    text(name, x, y + 28, 200, 32, "", look::title, look::ink, engine::Align::center);
}

void create_trip_codes(double y) {
    // The columns are centred on a quarter and three quarters of the width, each moved 12 towards
    // the middle.
    create_code("seccode", look::width / 4 + 12, y, _Word("Pickup [code]"));
    create_code("seccode2", look::width * 3 / 4 - 12, y, _Word("Delivery [code]"));
}

void show_trip_codes() {
    _Text("label_seccode", trip.pickup_code);
    _Text("label_seccode2", trip.delivery_code);
    // A caption without a code is hidden; the code's own label is then just empty.
    _Visible("label_seccode_caption", !trip.pickup_code.empty());
    _Visible("label_seccode2_caption", !trip.delivery_code.empty());
}

}  // namespace app
