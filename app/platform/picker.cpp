/*
 * Shows a full-screen list of the server's records and hands the one touched to the caller.
 * pick_from() stores the request in picker, values, on_pick and on_leave, which the other
 * functions read until the next request replaces them. It opens the list at once, or asks for a
 * letter first and opens the list from that answer. The list gets its rows through load(), their
 * heights from height_of() and their contents from draw_record(), so the last two must agree on
 * the layout. A touch goes to pick(), which closes the list before it calls back.
 */
#include "app/platform/picker.h"

#include <algorithm>

#include "app/display/dialogs.h"
#include "app/display/layout.h"
#include "app/display/properties.h"
#include "app/display/screens.h"
#include "app/display/visit.h"
#include "app/platform/server_list.h"
#include "app/values/dictionary.h"
#include "app/values/storage.h"
#include "engine/photos.h"

namespace app {
namespace {

Response Records_List{"_Records_List"};

// One list is open at a time.
ServerList list;
Picker picker;
Parameters values;
std::function<void(const Row&)> on_pick;
std::function<void()> on_leave;

constexpr double padding = 16, between_rows = 8, between_lines = 4, value_picture_height = 100;
constexpr double line_width = look::inner_width - 2 * padding;

// ---- a row

const engine::Font& font_of(size_t line) { return line == 0 ? look::strong : look::body; }

double width_of(const PickerColumn& column, const PickerLine& line) {
    double shares = 0;
    for (const PickerColumn& each : line) shares += each.share;
    return line_width * column.share / shares;
}

// Of the app's own folders: no other file has a path.
bool is_picture(const std::string& value) {
    // The prefix spares measuring ordinary text. A value such as "$5_off" passes it, and still
    // shows as text unless a picture with a height is found there.
    const bool names_folder = value.size() > 3 && value[0] == '$' && value[2] == '_';
    return names_folder && engine::picture_size(disk_path(value)).height > 0;
}

std::string value_of(const PickerColumn& column, const Row& record) {
    if (column.made_of) return column.made_of(record);
    const std::string value = record[column.name];
    return column.shown_as ? column.shown_as(value) : value;
}

double height_of(const PickerLine& line, size_t place, const Row& record) {
    double height = 0;
    for (const PickerColumn& column : line) {
        const std::string value = value_of(column, record);
        // An empty value takes no room, so a line of nothing but empty values is 0 high, and both
        // height_of() and draw_record() leave it out.
        if (value.empty()) continue;
        height = std::max(height,
                          is_picture(value)
                              ? value_picture_height
                              : engine::measure_text(value, font_of(place), width_of(column, line)).height);
    }
    return height;
}

double height_of(const Row& record) {
    // One gap is taken off because each line adds one: lines of 20 and 18 give 28 + 24 + 22 = 74,
    // which is 16 + 20 + 4 + 18 + 16.
    double height = 2 * padding - between_lines;
    for (size_t place = 0; place < picker.lines.size(); ++place) {
        const double line = height_of(picker.lines[place], place, record);
        if (line > 0) height += line + between_lines;
    }
    return std::max(height, look::touch_size);
}

void draw_line(const PickerLine& line, size_t place, double top, double height, const Row& record) {
    double x = look::margin + padding;
    for (const PickerColumn& column : line) {
        const double width = width_of(column, line);
        const std::string value = value_of(column, record);
        if (is_picture(value)) {
            const engine::Size size = engine::picture_size(disk_path(value));
            // Fits the column's width and 100 in height, and may enlarge: 200 by 50 in a column of
            // 300 gets min(1.5, 2) = 1.5.
            const double scale = std::min(width / size.width, value_picture_height / size.height);
            picture(column.name, x + width / 2, top + height / 2, size.width * scale, size.height * scale,
                    value);
            x += width;
            continue;
        }
        const double at = column.align == engine::Align::left    ? x
                          : column.align == engine::Align::right ? x + width
                                                                 : x + width / 2;
        text(column.name, at, top + height / 2, width, height, value, font_of(place),
             place == 0 ? look::ink : look::muted, column.align);
        x += width;
    }
}

void pick(Row record) {  // its row goes with the list
    // Copied because the callback may call pick_from(), which replaces on_pick while it runs. The
    // list closes first, so that such a new list stays open.
    const auto next = on_pick;
    _Close_Select();
    next(record);
}

engine::ButtonLook card_look() {
    engine::ButtonLook button = button_look(ButtonRole::plain);
    button.box = {.fill = look::card, .radius = look::card_radius, .shadow = true};
    button.box_pressed = {.fill = look::brand_tint, .radius = look::card_radius, .shadow = true};
    return button;
}

void draw_record(const Row& record) {
    const double height = height_of(record);
    const engine::Place whole{_scene_globalScene, look::center, (height + between_rows) / 2,
                              look::inner_width, height};
    reached_by_keys(engine::make_button(whole, "", card_look(), [record] { pick(record); }));
    // The card is centred in a row that is between_rows higher, so its upper edge is 4 down and
    // the first line starts at 4 + 16 = 20.
    double top = between_rows / 2 + padding;
    for (size_t place = 0; place < picker.lines.size(); ++place) {
        const double line = height_of(picker.lines[place], place, record);
        if (line <= 0) continue;
        draw_line(picker.lines[place], place, top, line, record);
        top += line + between_lines;
    }
}

// ---- below the rows, and about them: an empty list says why, and has a picture of its own

std::string note() {
    std::string text;
    for (const char* paragraph : picker.note) text += (text.empty() ? "" : "\n\n") + _Word(paragraph);
    return text;
}
double note_height() { return engine::measure_text(note(), look::body, look::inner_width).height; }
double picture_height() {
    // An empty name means no picture; the pointer itself must not be null, here or in add_note().
    return *picker.picture ? engine::picture_size(image_path(picker.picture)).height : 0;
}

void draw_note() {
    const double height = note_height();
    paragraph("select_note", padding + height / 2, height, note());
    if (picture_height() <= 0) return;
    const engine::Size size = engine::picture_size(image_path(picker.picture));
    // Padding lies above the note, under it and under the picture: 60 of note and 100 of picture
    // need 60 + 100 + 48 = 208, the height that add_note() gives the row.
    picture("select_picture", look::center, 2 * padding + height + size.height / 2, size.width, size.height,
            picker.picture);
}

// ---- the list

void add_note() {
    const bool has_any = !picker.note.empty() || *picker.picture;
    if (list.is_stale() || list.record.RECORDCOUNT == 0 || !has_any) return;
    _Insert_Row(list.table, 0, note_height() + picture_height() + 3 * padding, true, "note");
}

void load() { list.fill(picker.rows, values, Records_List); }

void open(std::function<void()> on_back) {
    const Object all = entered(true, "img_", "_auto_select_background",
                               cover(_scene_mainScene(screen_in_use()), look::page));
    // The first function ends the list before its objects are removed; on_back is for leaving
    // without a pick.
    selection_opened(
        [all] {
            list.end();
            all.remove();
        },
        std::move(on_back));
    const Inside inside(all);
    band_head("_auto_form_cancel_button_", _Word(picker.title), [] { leave_selection(); });
    list.create({.name = std::string("select_") + picker.name,
                 .load = load,
                 .draw_row = draw_record,
                 .height_of = [](const Row& record) { return height_of(record) + between_rows; },
                 .on_row = [](const RowEvent&) { draw_note(); },
                 .nothing = _Word(picker.nothing),
                 .add_foot = add_note},
                page_top - between_rows / 2, look::height);
    list.forget();
    list.renew();
}

// The way back leads by the letters: there may be nothing with the one that was chosen.
void ask_for_letter() {
    // Static because open_at_letter holds no copy of it and may read it after this call.
    static std::string letter;
    constexpr double title_size = 20;
    // The copy is taken before the letter is added, and the way back restores it; otherwise a
    // second choice would send two letters.
    const auto open_at_letter = [without_letter = values] {
        values.emplace_back(picker.letter, letter);
        open([without_letter] {
            values = without_letter;
            ask_for_letter();
        });
    };
    _Select_Letter(_Word(picker.letter_title), "1,1,1", title_size, letter, "", "Other_Icons/cancel.png",
                   open_at_letter, on_leave, picker.picture);
}

}  // namespace

void pick_from(const Picker& which, Parameters with, std::function<void(const Row&)> then,
               std::function<void()> otherwise) {
    // Neither callback runs in this case.
    if (visit_is_over()) return;
    // The Picker is copied, but its texts are pointers, so they must outlive the list.
    picker = which;
    values = std::move(with);
    on_pick = std::move(then);
    on_leave = std::move(otherwise);
    *picker.letter ? ask_for_letter() : open(on_leave);
}

}  // namespace app
