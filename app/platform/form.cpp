#include "app/platform/form.h"

#include <algorithm>

#include "app/display/controls.h"
#include "app/display/dialogs.h"
#include "app/display/displays.h"
#include "app/display/properties.h"
#include "app/display/screens.h"
#include "app/display/style.h"
#include "app/display/visit.h"
#include "app/values/dictionary.h"
#include "app/values/globals.h"
#include "app/values/text.h"
#include "app/values/web_text.h"

namespace app {
namespace {

Response Db_Auto_Resp{"_Db_Auto_Resp"};

constexpr double caption_height = 20, photo_caption_height = 24, fixed_height = 28, lines_height = 132,
                 photo_height = 132, heading_height = 4, above_heading = 10, below_heading = 8,
                 above_note = 6, between_fields = 14, mark_size = 26, top = page_top - look::header_height,
                 bottom = 120;

constexpr const char* unchanged = "~~Same~~";

// The button of a choice that hasn't been made. Records of long ago hold these words themselves.
std::string to_be_chosen() { return _Word("Select ..."); }
bool is_no_choice(const std::string& text) { return text == "Select ..." || text == to_be_chosen(); }

double control_height(FieldKind kind) {
    switch (kind) {
        case FieldKind::fixed:
            return fixed_height;
        case FieldKind::lines:
            return lines_height;
        case FieldKind::heading:
            return heading_height;
        case FieldKind::photos:
            return below_heading + photo_caption_height + photo_height;
        case FieldKind::mark:
            return look::touch_size;
        default:
            return look::button_height;
    }
}

bool is_typed(FieldKind kind) {
    return kind == FieldKind::text || kind == FieldKind::words || kind == FieldKind::number ||
           kind == FieldKind::phone || kind == FieldKind::lines;
}

bool is_value(FieldKind kind) {
    return kind != FieldKind::heading && kind != FieldKind::photos && kind != FieldKind::action;
}
bool is_sent(FieldKind kind) { return is_value(kind) && kind != FieldKind::fixed; }
bool is_control(FieldKind kind) {
    return kind != FieldKind::fixed && kind != FieldKind::hidden && kind != FieldKind::heading;
}

double note_height(const FormField& field) {
    return *field.note
               ? above_note + engine::measure_text(_Word(field.note), look::caption, look::inner_width).height
               : 0;
}

engine::Typing typing_of(FieldKind kind) {
    if (kind == FieldKind::number) return engine::Typing::number;
    if (kind == FieldKind::phone) return engine::Typing::phone;
    return kind == FieldKind::words ? engine::Typing::no_emoji : engine::Typing::any;
}

engine::ButtonLook choice_look() {
    engine::ButtonLook look = button_look(ButtonRole::outlined);
    look.font = look::body;
    look.align = engine::Align::left;
    look.left = entry_look().margin;
    look.right = look::touch_size;
    return look;
}

// On a card, because it lies over what the form says.
Object wait_card(const std::string& name) {
    constexpr double size = 88;
    const Object box = card(name + "_card", look::center, look::height / 2, size, size);
    const Inside inside(box);
    wait_picture(name, size / 2, size / 2).show(true);
    box.show(false);
    return box;
}

}  // namespace

// ---- its parts

std::string Form::object_name(const std::string& rest) const {
    return std::string("_auto_form_") + parts_.name + "_" + rest;
}

void Form::make_text(Field& field, double y) {
    const std::string name = object_name(field.is.column);
    const bool has_lines = field.is.kind == FieldKind::lines;
    const auto make = has_lines ? engine::make_text_box : engine::make_field;
    const engine::Place place{field.row, look::center, y, look::inner_width, control_height(field.is.kind)};
    field.control = entered(true, has_lines ? "textbox_" : "textfield_", name,
                            make(place, "", entry_look(), [this, column = field.is.column](auto phase) {
                                if (phase == engine::InputPhase::submitted) enter(column);
                            }));
    engine::set_hint(field.control, _Word(field.is.caption));
    engine::set_typing(field.control, typing_of(field.is.kind));
}

void Form::make_control(Field& field, double y) {
    const std::string name = object_name(field.is.column), caption = _Word(field.is.caption);
    switch (field.is.kind) {
        case FieldKind::text:
        case FieldKind::words:
        case FieldKind::number:
        case FieldKind::phone:
        case FieldKind::lines:
            make_text(field, y);
            break;
        case FieldKind::choice: {
            const engine::Place place{field.row, look::center, y, look::inner_width, look::button_height};
            const auto touched = after_typing([this, column = field.is.column] { choose(column); });
            field.control = reached_by_keys(
                entered(true, "button_", name, engine::make_button(place, "", choice_look(), touched)));
            picture(name + "_ARROW", look::width - look::margin - look::touch_size / 2, y, 24, 24,
                    "Map_Icons/Arrow_Icon.png");
            break;
        }
        case FieldKind::mark: {
            constexpr double beside = mark_size + 14;
            const Object mark =
                reached_by_keys(_Create_Checkbox(true, name, look::margin + mark_size / 2, y, false));
            const Object label = text(name + "_NO_DB", look::margin + beside, y, look::inner_width - beside,
                                      look::touch_size, caption, look::body, look::ink);
            on_tap(label, [mark] { mark.set_value(mark.value() == 0); });
            field.control = mark;
            break;
        }
        case FieldKind::fixed:
            field.control = text(object_name(std::string("protected_textfield_") + field.is.column),
                                 look::margin, y, look::inner_width, fixed_height, "", look::body, look::ink);
            break;
        case FieldKind::action:
            field.control = reached_by_keys(button(
                name, y, caption,
                [this, run = field.is.run] {
                    if (scroll_.is_enabled()) run();
                },
                ButtonRole::outlined));
            break;
        case FieldKind::photos:
            make_photos(field, y - control_height(FieldKind::photos) / 2);
            break;
        case FieldKind::heading:
        case FieldKind::hidden:
            break;
    }
}

// All of one height, each as wide as its picture.
void Form::make_photos(Field& of, double y) {
    const FormField& field = of.is;
    constexpr double apart = 12, end = look::width - look::margin;
    const double gaps = (double(field.photos.size()) - 1) * apart;
    double shares = 0;
    for (const RecordPhoto& photo : field.photos) shares += photo.width / photo.height;
    const double height = std::min(photo_height, (look::inner_width - gaps) / shares);
    double left = look::margin;
    y += below_heading;
    for (const RecordPhoto& photo : field.photos) {
        const std::string name = object_name(photo.name);
        const double width = height * photo.width / photo.height, next = left + width + apart;
        const bool is_last = &photo == &field.photos.back();
        text(name + "_NO_DB", left, y + caption_height / 2, (is_last ? end : next - 4) - left, caption_height,
             _Word(photo.caption), look::caption, look::muted);
        photos_.emplace_back().create(name, photo, left + width / 2, y + photo_caption_height + height / 2,
                                      width, height);
        if (!of.control) of.control = photos_.back().control();
        left = next;
    }
}

void Form::add(const FormField& is) {
    Field field{.is = is};
    if (is.kind != FieldKind::hidden) {
        const bool is_heading = is.kind == FieldKind::heading || is.kind == FieldKind::photos,
                   has_caption = *is.caption && is.kind != FieldKind::action && is.kind != FieldKind::mark;
        const double above = is_heading && has_caption ? above_heading : 0,
                     caption = above + (has_caption ? caption_height : 0), control = control_height(is.kind),
                     note = note_height(is);
        field.height = caption + control + note + between_fields;
        field.row = engine::make_group({scroll_, 0, 0, look::width, field.height, 0, 0});
        const Inside row(field.row);
        if (has_caption)
            text(object_name(std::string(is.column) + "_NO_DB"), look::margin, above + caption_height / 2,
                 look::inner_width, caption_height, _Word(is.caption),
                 is_heading ? look::strong : look::caption, is_heading ? look::ink : look::muted);
        make_control(field, caption + control / 2);
        if (note > 0)
            text(object_name(std::string(is.column) + "_NOTE_NO_DB"), look::margin,
                 caption + control + (above_note + note) / 2, look::inner_width, note - above_note,
                 _Word(is.note), look::caption, look::muted);
    }
    fields_.push_back(std::move(field));
}

void Form::add_buttons() {
    constexpr double first = look::button_height / 2, second = first + look::button_height + 12;
    buttons_ = engine::make_group({scroll_, 0, 0, look::width, second + first + bottom, 0, 0});
    const Inside buttons(buttons_);
    update_ = reached_by_keys(
        button(object_name("UPDATE_DATA_NO_DB"), first, _Word("Update Data"), [this] { save(); }));
    reached_by_keys(button(
        object_name("CANCELA_UPDATE_NO_DB"), second, _Word("Cancel"), [this] { give_up(parts_.cancel); },
        ButtonRole::plain));
}

void Form::create(Parts parts) {
    parts_ = std::move(parts);
    if (!parts_.cancel) parts_.cancel = parts_.leave;
    if (!parts_.close) parts_.close = parts_.cancel;
    if (!parts_.after_save) parts_.after_save = [this] { return parts_.leave; };
    fields_.clear();
    photos_.clear();
    constexpr double icon_size = 52, icon_x = look::margin + look::touch_size / 2,
                     y = look::header_height / 2;
    const std::string name = parts_.name;
    header_band("_auto_form_" + name + "_FONDO_TITULO");
    text(object_name("LABEL_NAME_NO_DB"), look::center, y, look::inner_width - 2 * icon_size - 2 * look::gap,
         44, _Word(parts_.title), look::heading, look::white, engine::Align::center);
    icon(parts_.save_icon, icon_x, y, icon_size, "Other_Icons/accept_icon.png", [this] { save(); });
    icon(parts_.cancel_icon, look::width - icon_x, y, icon_size, "Other_Icons/cancel.png",
         [this] { give_up(parts_.close); });

    constexpr double height = look::height - look::header_height;
    scroll_ = engine::make_scroll({_scene_globalScene, 0, look::header_height, look::width, height, 0, 0},
                                  true, false, {look::width, height});
    for (const FormField& field : parts_.fields) add(field);
    add_buttons();
    lay_out();
    wait_ = {scroll_, wait_card("_auto_form_spinner_" + name)};
}

// Hidden fields leave no gap. A caption without a value is hidden, too.
void Form::lay_out() {
    double y = top;
    for (const Field& field : fields_) {
        const bool is_shown = field.is_shown && (field.is.kind != FieldKind::fixed || !field.value.empty());
        field.row.show(is_shown);
        field.row.move(0, y);
        if (is_shown) y += field.height;
    }
    buttons_.move(0, y + look::gap);
}

void Form::show(std::string_view column, bool shown) {
    field(column).is_shown = shown;
    lay_out();
}

void Form::set_title(const std::string& title) { _Text("label_" + object_name("LABEL_NAME_NO_DB"), title); }

// A save that is on its way then leads to nothing more.
void Form::give_up(const std::function<void()>& leave) {
    leave_form([this, leave] {
        if (after_save_) *after_save_ = [] {};
        is_checked_ = false;
        leave();
    });
}

// ---- what stands in it

Form::Field& Form::field(std::string_view column) {
    return const_cast<Field&>(static_cast<const Form*>(this)->field(column));
}

const Form::Field& Form::field(std::string_view column) const {
    for (const Field& field : fields_)
        if (field.is.column == column) return field;
    static const Field none{};
    return none;
}

std::string Form::operator[](std::string_view column) const {
    const Field& of = field(column);
    if (is_typed(of.is.kind)) return of.control.text();
    if (of.is.kind == FieldKind::mark) return of.control.value() != 0 ? "T" : "F";
    return of.value;
}

std::string Form::was(std::string_view column) const { return Row(record_)[column]; }

bool Form::is_changed(std::string_view column) const { return (*this)[column] != field(column).filled; }

void Form::correct(std::string_view column, const std::string& value) {
    if (is_changed(column)) set(column, value);
}

bool Form::is_empty(std::string_view column) const {
    const std::string text = _Trim((*this)[column]);
    return text.empty() || is_no_choice(text);
}

void Form::set(std::string_view column, const std::string& value) {
    Field& of = field(column);
    if (!is_value(of.is.kind)) return;
    of.value = value;
    if (of.is.kind == FieldKind::mark) return of.control.set_value(value == "T");
    if (of.is.kind == FieldKind::fixed) lay_out();
    if (of.is.kind != FieldKind::choice) return of.control.set_text(value);
    if (is_no_choice(value)) of.value = "";
    of.control.set_text(of.value.empty() ? to_be_chosen() : of.value);
    of.control.set_color(of.value.empty() ? look::muted : look::ink);
}

void Form::choose(std::string_view column) {
    const Choice& choice = field(column).is.choice;
    if (*choice.after && is_empty(choice.after)) return choose(choice.after);
    if (const std::string why = choice.obstacle ? choice.obstacle() : ""; !why.empty())
        return _Msgbox("", why);
    const bool by_keys = bool(engine::framed_control());  // a finger has taken the frame away
    const auto picked = [this, &choice, column, by_keys](const Row& row) {
        take(choice, row);
        if (by_keys) go_on_after_pick(column);
    };
    const auto left = [this, column, by_keys] {
        if (by_keys) lead_to(column);
    };
    pick_from(*choice.list, choice.among ? choice.among() : Parameters{}, opening_.unless_over(picked),
              opening_.unless_over(left));
}

void Form::take(const Choice& choice, const Row& row) {
    bool is_another = false;
    for (const auto& [column, taken] : choice.takes) {
        is_another |= (*this)[column] != row[taken];
        set(column, row[taken]);
    }
    if (*choice.name) show_name(field(choice.takes.front().field), row[choice.name]);
    if (is_another)
        for (const char* column : choice.clears) set(column, "");
    choice.on_pick(row);
}

void Form::show_name(Field& of, const std::string& name) {
    if (!of.value.empty() && !name.empty()) of.control.set_text(name);
}

// ---- reading

void Form::go_on() {
    is_checked_ = false;
    wait_(false);
}

// What is still being checked is never sent.
void Form::close() {
    opening_.end();
    if (std::exchange(is_checked_, false)) _Msgbox(anywhere, _Word(parts_.title), _Word(parts_.save_error));
}

void Form::open(const Value& id) {
    id_ = id;
    record_ = {};
    after_save_ = nullptr;  // what follows an earlier save is no part of this opening
    engine::frame_for_keys({});
    for (const Field& field : fields_) set(field.is.column, "");
    for (PhotoSlot& photo : photos_) photo.open(id);
    engine::scroll_to(scroll_, {0, 0});
    _default_keyboard_slide_dy_(0);  // its fields scroll
    keep_as_filled();
    form_opened([this] { close(); }, [this] { return is_changed(); });
    opening_.begin();
    const auto answered = [this] {
        if (!Db_Auto_Resp.found()) {
            parts_.leave();
            return _Msgbox("", _Word(parts_.read_error));
        }
        record_ = Db_Auto_Resp.DB_REC;
        parts_.on_read(record_);
        fill();
    };
    wait_(true);
    _DB_Retrieve_Light(_Server_URL, parts_.read, {{"id", id}, {"UID", UserID}}, Db_Auto_Resp,
                       opening_.unless_over(answered), either_way);
}

void Form::fill() {
    for (Field& field : fields_) {
        if (is_value(field.is.kind)) set(field.is.column, was(field.is.column));
        if (*field.is.choice.name) show_name(field, was(field.is.choice.name));
    }
    keep_as_filled();
    wait_(false);
}

void Form::keep_as_filled() {
    for (Field& field : fields_) {
        field.filled = (*this)[field.is.column];
        field.is_sent = false;
    }
}

bool Form::is_changed() const {
    return std::any_of(fields_.begin(), fields_.end(), [this](const Field& field) {
        return is_sent(field.is.kind) && is_changed(field.is.column);
    });
}

// ---- what is missing or wrong

std::string Form::slip_in(const Field& of) const {
    if (!of.is_shown) return "";
    if (*of.is.needed && is_empty(of.is.column)) return _Word(of.is.needed);
    return of.is.slip ? of.is.slip((*this)[of.is.column]) : "";
}

const Form::Field* Form::first_slip() const {
    const auto found = std::find_if(fields_.begin(), fields_.end(),
                                    [this](const Field& field) { return !slip_in(field).empty(); });
    return found == fields_.end() ? nullptr : &*found;
}

void Form::complain(std::string_view column, const std::string& text, const std::string& title) {
    _Msgbox(title, text, opening_.unless_over([this, column = std::string(column)] { lead_to(column); }));
}

void Form::lead_to(std::string_view column) {
    const Field& of = field(column);
    constexpr double above_keyboard = 460, room_above = 100, ms = 200;
    const double bottom_of_view = is_typed(of.is.kind) ? above_keyboard : scroll_.size().height;
    const double y = of.row.position().y, shown_at = y - engine::scroll_position(scroll_).y;
    if (shown_at < 0 || shown_at + of.height > bottom_of_view)
        engine::scroll_to(scroll_, {0, std::max(0.0, y - room_above)}, ms);
    is_typed(of.is.kind) ? _Focus_Keyboard(of.control) : engine::frame_for_keys(of.control);
}

bool Form::is_missing(const Field& of) const { return is_empty(of.is.column) && !slip_in(of).empty(); }

// The next text, unless something is missing before it. After the last one what is missing anywhere, or else
// what follows; nothing where that was all.
const Form::Field* Form::after_text(const Field& text) const {
    const Field* following = nullptr;
    for (const Field* next = &text + 1; next != fields_.data() + fields_.size(); ++next) {
        if (!next->is_shown || !is_control(next->is.kind)) continue;
        if (is_typed(next->is.kind) || is_missing(*next)) return next;
        if (!following) following = next;
    }
    for (const Field& field : fields_)
        if (is_missing(field)) return &field;
    return following;
}

void Form::enter(std::string_view column) {
    const Field* next = after_text(field(column));
    if (!next || !is_typed(next->is.kind)) _Hide_Keyboard();
    next ? lead_to(next->is.column) : save();
}

// Only Enter in a text saves by itself: a pick may have been the wrong one.
void Form::go_on_after_pick(std::string_view column) {
    if (const Field* next = after_text(field(column))) return lead_to(next->is.column);
    engine::scroll_to(scroll_, {0, buttons_.position().y}, 200);
    engine::frame_for_keys(update_);
}

// ---- saving

void Form::save() {
    if (!scroll_.is_enabled()) return;  // it is being read or saved
    _Hide_Keyboard();
    if (const Field* wrong = first_slip()) return complain(wrong->is.column, slip_in(*wrong));
    wait_(true);
    is_checked_ = true;
    parts_.before_save(opening_.unless_over([this] { send(); }));
}

void Form::send() {
    is_checked_ = false;
    Parameters values{{"id", id_}, {"UID", UserID}};
    for (Field& field : fields_) {
        if (!is_sent(field.is.kind)) continue;
        const std::string value = (*this)[field.is.column];
        field.is_sent |= value != field.filled;
        values.emplace_back(field.is.column, field.is_sent ? _auto_form_web_data(value) : unchanged);
    }
    after_save_ = std::make_shared<std::function<void()>>(parts_.after_save());
    const auto answered = [this, opening = opening_, after_save = after_save_] {
        if (Db_Auto_Resp.found()) {
            parts_.on_saved(Db_Auto_Resp.DB_REC);
            return (*after_save)();
        }
        // A user who has left the form has lost what he typed: he is told wherever he is.
        if (!opening.goes_on()) return _Msgbox(anywhere, _Word(parts_.title), _Word(parts_.save_error));
        wait_(false);
        _Msgbox("", _Word(parts_.save_error));
    };
    _DB_Retrieve_Light(_Server_URL, parts_.save, values, Db_Auto_Resp, answered, either_way);
}

}  // namespace app
