/*
 * Runs the foot of a chat, which is either a row of icons with a text box or a panel for recording
 * and hearing a voice note. What is typed lives in the text box while the chat is open and in
 * typed_ while it is closed. A recording lives in spoken_, whose length stays 0 until it is
 * finished; create() goes straight to the preview if a finished one is left. end() has to run
 * while the text box still exists, because it reads it.
 */
#include "screens/chat/chat_input.h"

#include <utility>

#include "app/display/dialogs.h"
#include "app/display/displays.h"
#include "app/display/layout.h"
#include "app/display/properties.h"
#include "app/display/screens.h"
#include "app/platform/messaging.h"
#include "app/platform/photos.h"
#include "app/values/dictionary.h"
#include "app/values/numbers.h"
#include "app/values/storage.h"
#include "app/values/text.h"
#include "screens/chat/voice_notes.h"
#include "screens/maps/place_maps.h"

namespace app {
namespace {

constexpr double icons_y = ChatInput::top + 32, box_height = 100, box_y = look::height - 20 - box_height / 2;

// In a row above the text.
Object foot_icon(const std::string& name, int place, const std::string& image, TouchHandler on_tap) {
    constexpr double size = look::touch_size, step = size + 16;
    return icon(name, look::margin + size / 2 + place * step, icons_y, size, image, std::move(on_tap));
}

// Enter begins a line: those that stay empty around a message are no part of it.
std::string without_empty_ends(const std::string& typed) {
    const char* empty = " \t\r\n";
    const size_t first = typed.find_first_not_of(empty);
    // Blanks within the text stay. In " hi " the first character that counts is at 1 and the last
    // at 2, so 2 - 1 + 1 = 2 characters are kept; a text of nothing but blanks becomes empty.
    return first == typed.npos ? "" : typed.substr(first, typed.find_last_not_of(empty) - first + 1);
}

}  // namespace

void ChatInput::create(Object chat) {
    all_ = chat;
    typing_ = engine::make_group({all_, 0, 0, look::width, look::height, 0, 0});
    create_typing();
    create_recorder();
    if (spoken_.length > 0) preview();
}

void ChatInput::end() {
    drop_recording();
    // A recording cut off by closing has no length and can't be heard, so its number goes too. A
    // finished one stays for the next create().
    if (spoken_.length == 0) spoken_ = {};
    typed_ = _Get_Text(text_).text();
    menu_.remove();
}
void ChatInput::forget() {
    typed_ = "";
    spoken_ = {};
}

bool ChatInput::go_back() {
    // The false tells the chat that nothing lay on top of it, and so it closes itself.
    if (!menu_) return false;
    menu_.remove();
    return true;
}

// ---- typing

void ChatInput::create_typing() {
    const Inside inside(typing_);
    const std::string name = "_chat_" + chat_;
    foot_icon(name + "_send", 0, "_chat_send_icon.png", [this] { send_typed(); });
    foot_icon(name + "_attach", 1, "_chat_attach_image.png", [this] { open_menu(); });
    // Place 2 is left free for the record icon, which create_recorder() puts there in another
    // group.
    translate_icon_ = foot_icon(name + "_translate", 3, "_chat_translate.png", [this] { translate(); });
    const engine::Place place = place_for(look::center, box_y, look::inner_width, box_height);
    text_ = entered(true, "textbox_", "_Chat_" + chat_ + "_text",
                    engine::make_text_box(place, typed_, entry_look()));
    engine::set_hint(text_, _Word("Message"));
    engine::set_typing(text_, engine::Typing::no_emoji);
}

void ChatInput::say(const std::string& text) {
    constexpr size_t longest = 5000;  // it travels in an address
    // Refused before the box is emptied, so that a text which is too long is still there to be
    // shortened. size() counts bytes, not letters.
    if (text.size() > longest) return _Msgbox("", _Word("This message is too long."));
    _Text(text_, "");
    talk_.say(text);
}

void ChatInput::send_typed() {
    _Hide_Keyboard();
    const std::string typed = without_empty_ends(_Get_Text(text_));
    if (!typed.empty()) say(typed);
}

// The translation is dropped if the text was changed or sent meanwhile.
void ChatInput::translate() {
    const std::string typed = without_empty_ends(_Get_Text(text_));
    if (typed.empty()) return;
    // Hidden until the answer comes, which keeps a second tap from asking for the same translation
    // again.
    translate_icon_.show(false);
    _Translate_Text(typed, [this, typed](const std::string&, const std::string& translation) {
        translate_icon_.show(true);
        if (without_empty_ends(_Get_Text(text_)) != typed) return;
        _Hide_Keyboard();
        // Text and translation go as one message with a line of dots between them, and say()
        // measures them together. A translation that equals the text is left out.
        say(translation == typed ? typed : typed + "\n. . . . .\n" + translation);
    });
}

// ---- pictures

void ChatInput::open_menu() {
    constexpr double sheet_top = 712, left = look::width / 3, right = look::width - left, size = 80;
    menu_ = cover(_scene_mainScene(screen_in_use()), look::veil);
    on_tap(menu_, [this] { go_back(); });
    const Inside over_all(menu_);
    const Inside sheet(map_sheet(sheet_top));
    const auto choice = [&](const std::string& name, double x, const std::string& image,
                            const std::string& caption, auto get_photo) {
        captioned_icon(name, x, 116, size, left, image, caption, [this, get_photo] { attach(get_photo); });
    };
    text("attach_content", look::center, 40, look::inner_width, 32, _Word("Attach Content"), look::heading,
         look::ink, engine::Align::center);
    choice("attach_gallery", left, "_chat_photo_Gallery.png", _Word("Photo\nGallery"), pick_photo);
    choice("attach_camera", right, "_chat_photo_Camera.png", _Word("Take\nPhoto"), take_photo);
    button(
        "cancel_attachment", 254, _Word("Cancel"), [this] { go_back(); }, ButtonRole::plain);
}

void ChatInput::attach(void (*get_photo)(const std::string&, PhotoListener)) {
    constexpr double longest_side = 1000, quality = 0.8;
    go_back();
    // The number comes first because the file is named after it; send_picture() is later given the
    // number alone.
    const std::string number = new_order_number(), file = "$T_" + chat_file(number, ".jpg");
    get_photo(file, [this, number, file](bool is_there) {
        if (!is_there) return;
        _Resize_Picture_Max_Width_Height(file, longest_side, longest_side, quality);
        // A width of 0 or less means that the file couldn't be read as a picture. It is looked at
        // after the resizing, so that what is checked is the file as it will be sent.
        if (_Get_Image_Size(file).first <= 0) return _Msgbox("", _Word("This picture can't be opened."));
        talk_.send_picture(number);
    });
}

// ---- speaking: held down, heard again, and sent or dropped

void ChatInput::create_recorder() {
    // The icon belongs to all_ and not to typing_, so that it can stay while the rest of the row
    // is hidden.
    const Inside inside(all_);
    record_icon_ = foot_icon("_chat_" + chat_ + "_record", 2, "_chat_record_icon.png", block_touches);
    // Runs when the holding begins and answers with the file to record into. What is being played
    // is paused first, so that it doesn't sound into the recording. The new spoken_ has a number
    // but no length yet, which means that it is still being spoken.
    const auto begin = [this] {
        pause_voice_note();
        spoken_ = {new_order_number()};
        show_recording();
        return chat_recording(spoken_.number);
    };
    record_while_held(record_icon_, {begin, [this](const std::string& file) { recorded(file); }});
}

void ChatInput::show_typing() {
    speaking_.remove();
    typing_.show(true);
    record_icon_.show(true);
}

// The icon stays under the finger that holds it.
void ChatInput::show_recording() {
    _Hide_Keyboard();
    typing_.show(false);
    // A panel left from before has to go before its handle is overwritten, or nothing could remove
    // it any more.
    speaking_.remove();
    speaking_ = engine::make_group({all_, 0, top, look::width, look::height - top, 0, 0});
    const Inside inside(speaking_);
    text("recording", look::center, 96, look::inner_width, 28, _Word("Recording ..."), look::heading,
         look::danger, engine::Align::center);
    text("recording_hint", look::center, 132, look::inner_width, 40,
         _Word("Release to listen to it, slide away to drop it"), look::body, look::muted,
         engine::Align::center);
}

void ChatInput::recorded(const std::string& file) {
    // Takes the recording panel away in either case. If there is something to hear, preview() then
    // hides the row again and puts up its own panel.
    show_typing();
    spoken_.length = file.empty() ? 0 : sound_length_of(file);
    if (spoken_.length > 0) return preview();
    // No file or no length: without a number has_voice_note() is false again, and the chat won't
    // report a voice note as unsent.
    spoken_ = {};
    _Delete_File(file);
}

void ChatInput::preview() {
    constexpr double button_width = (look::inner_width - look::gap) / 2, buttons_y = 124;
    typing_.show(false);
    record_icon_.show(false);
    speaking_ = engine::make_group({all_, 0, top, look::width, look::height - top, 0, 0});
    const Inside inside(speaking_);
    draw_voice_bar(look::center - voice_bar_width / 2, 20, chat_recording(spoken_.number), spoken_.length);
    // The file is deleted before end_preview(), which clears the number that the file's name is
    // made from.
    const auto drop = [this] {
        _Delete_File(chat_recording(spoken_.number));
        end_preview();
    };
    // Sending reads spoken_ too and so also comes before end_preview(). The file is left where it
    // is.
    const auto send = [this] {
        talk_.send_voice(spoken_.number, spoken_.length);
        end_preview();
    };
    button("_Approved", look::margin + button_width / 2, buttons_y, button_width, _Word("Send"), send);
    button("_Rejected", look::width - look::margin - button_width / 2, buttons_y, button_width,
           _Word("Cancel"), drop, ButtonRole::outlined);
}

// Both buttons end here. Clearing spoken_ keeps the next create() from bringing the preview back.
void ChatInput::end_preview() {
    pause_voice_note();
    spoken_ = {};
    show_typing();
}

}  // namespace app
