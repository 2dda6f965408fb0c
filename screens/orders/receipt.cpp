/*
 * Turns the text of a receipt into labels on a white paper, either on a sheet over the screen or
 * in a place within it. The text is cut into lines, and Writer goes through them once, looking up
 * to two lines ahead to tell items, numbers and amounts apart, while its flags remember what the
 * lines before have opened. Since the height is known only after writing, the scroll view and the
 * paper are made first and resized afterwards. Two further functions compose receipt text in the
 * form that Writer reads.
 */
#include "screens/orders/receipt.h"

#include <utility>

#include "app/display/layout.h"
#include "app/display/objects.h"
#include "app/display/properties.h"
#include "app/display/screens.h"
#include "app/display/visit.h"
#include "app/values/dictionary.h"
#include "app/values/numbers.h"
#include "app/values/text.h"
#include "screens/wallet/earnings.h"

namespace app {
namespace {

constexpr const char *receipt_name = "_scroll_receipt", *section = "*****:";
constexpr double padding = 20;

// An option's line ends with "(#=2)": how many of it.
std::string counted(const std::string& option) {
    // "Olives(#=2)" becomes "2 × Olives", and "Olives(#=1)" just "Olives". The last mark counts,
    // so a name may hold one itself.
    const size_t mark = option.rfind("(#=");
    if (mark == std::string::npos || !option.ends_with(")")) return option;
    const std::string count = option.substr(mark + 3, option.size() - mark - 4),
                      name = option.substr(0, mark);
    return count == "1" ? name : count + " × " + name;
}

// The captions of Chinese and Japanese end with a wide one.
std::string with_plain_colon(std::string line) {
    const std::string wide_colon = "：";
    // Only a wide colon ahead of the first plain one is replaced, so one within a value stays.
    // When there is none, `at` is the largest size_t and the test fails.
    const size_t at = line.find(wide_colon);
    if (at < line.find(':')) line.replace(at, wide_colon.size(), ":");
    return line;
}

// Amounts are kept as "$ 1234.5", and the sum of a cart without the sign.
std::string value_to_read(const std::string& name, const std::string& value) {
    // The name is compared in English, so this must see it before _Word translates it. A value
    // with other characters than these, such as words beside a "$", is shown as it stands.
    const bool is_money = value.find('$') != value.npos || name == "Total Cost",
               is_number = value.find_first_not_of("$-0123456789., ") == value.npos;
    return is_money && is_number ? _Currency_Format(value) : value;
}

// Writes the lines from the top of the view down; empty ones only leave a gap.
class Writer {
  public:
    Writer(Object view, double width) : view_(view), width_(width) {}

    // An item takes three lines: "Pizza", "# 2", "$ 4.5". A name alone on its line with a single
    // value below it takes two, but only right after a section opens. The rest go one by one to
    // write_line.
    void write(const List& list) {
        std::vector<std::string> lines;
        for (const std::string& line : list) lines.push_back(with_plain_colon(line));
        for (size_t line = 0; line < lines.size(); ++line) {
            const auto after = [&](size_t n) {
                // Lines past the end read as empty, so the looks ahead need no check of their own.
                return line + n < lines.size() ? _Trim(lines[line + n]) : "";
            };
            if (after(1).starts_with("# ") && after(2).starts_with("$ ")) {
                write_item(_Trim(lines[line]), _Val(after(1).substr(2)), _Val(after(2).substr(2)));
                // With the step of the loop itself, this passes all three lines of the item.
                line += 2;
            } else if (opens_ && _Trim(lines[line]).ends_with(':') && !after(1).empty() && after(2).empty()) {
                write_number(_Trim(lines[line]), after(1));
                line += 1;
            } else {
                write_line(lines[line], !is_amount(after(1)));
            }
        }
    }
    // Takes back the gap after the last line and puts the padding in its place. With nothing
    // written, that leaves 20.
    double height() const { return y_ - gap_ + padding; }

  private:
    // "Name:value", with blanks or without
    static size_t end_of_name(const std::string& text) {
        // Without a colon, npos + 1 wraps to 0 and npos itself is returned. "Name:" with nothing
        // behind it also gives npos, as it names the lines that follow.
        const size_t colon = text.find(':');
        return colon + 1 < text.size() ? colon : std::string::npos;
    }
    static bool is_amount(const std::string& text) {
        return end_of_name(text) != std::string::npos && text.find('$') != std::string::npos;
    }

    // From here to the next empty line, after_item_ sends what follows to write_option. The group
    // is cleared so that one left without options by the item before doesn't show under this one.
    void write_item(const std::string& name, double count, double price) {
        gap(12);
        pair(_Str(count) + " × " + name, _Currency_Format(count * price), look::strong, look::ink);
        in_section_ = opens_ = after_name_ = false;
        after_item_ = true;
        group_.clear();
    }
    // All that a section tells, such as the number of the order.
    void write_number(const std::string& name, const std::string& number) {
        pair(name.substr(0, name.size() - 1), number, look::body, look::muted);
        opens_ = after_name_ = false;
    }
    // Below an item, a section has its options in their groups. One without any doesn't show.
    void write_option(const std::string& line) {
        const std::string text = _Trim(line);
        // Below an item the mark opens nothing. A real section therefore needs an empty line
        // before it, which ends the item.
        if (text == section) return;
        const bool is_group = line.find_first_not_of(' ') == 3;
        if (is_group) return (void)(group_ = text);
        // A group's name waits until its first option comes, and the exchange empties it so that
        // it is written once.
        if (!group_.empty()) label(std::exchange(group_, ""), look::caption, look::muted);
        label(counted(text), look::body, look::muted);
    }
    void write_line(const std::string& line, bool is_last_amount) {
        const std::string text = _Trim(line);
        if (text.empty()) {
            after_item_ = false;
            return gap(12);
        }
        if (after_item_) return write_option(line);
        if (text == section) return open_section();
        const size_t indent = line.find_first_not_of(' '), colon = end_of_name(text);
        // Exactly three blanks make a group in a section, three or more a detail. Neither holds
        // right below a name, where the line is that name's content. The title is the first thing
        // written: empty lines at the top leave y_ at the padding, so they don't take its place.
        const bool is_name = text.back() == ':', is_detail = indent >= 3 && !after_name_,
                   is_group = in_section_ && indent == 3 && !after_name_,
                   is_title = y_ == padding && !is_name;
        // Below a name, a line with a colon is not split, since the colon may belong to the
        // content.
        if (colon != std::string::npos && !after_name_) {
            // The last of several amounts is their sum. An order keeps the names of its own in English.
            const bool is_sum = is_amount(text) && is_last_amount;
            const std::string name = _Trim(text.substr(0, colon));
            pair(_Word(name), value_to_read(name, _Trim(text.substr(colon + 1))),
                 is_sum ? look::strong : look::body, is_sum ? look::ink : look::muted);
        } else if (opens_ || is_group || is_title) {
            label(is_name ? text.substr(0, text.size() - 1) : text, look::strong, look::ink);
        } else if (is_name) {
            gap(12);
            label(text.substr(0, text.size() - 1), look::caption, look::muted);
        } else {
            label(counted(text), look::body, is_detail ? look::muted : look::ink);
        }
        // Set last, because the branches above still need what the previous line has left.
        after_name_ = is_name;
        opens_ = false;
    }
    // Gaps don't add up; the largest wins. After a label, which leaves 4, gap(12) adds only 8, and
    // a second gap(12) nothing.
    void gap(double height) {
        if (gap_ >= height) return;
        y_ += height - gap_;
        gap_ = height;
    }
    void open_section() {
        gap(16);
        engine::make_shape({view_, padding, y_, width_ - 2 * padding, 1, 0, 0}, {.fill = look::hairline});
        y_ += 1;
        // The line ends the gap above it, so the 14 below it count in full.
        gap_ = 0;
        gap(14);
        opens_ = in_section_ = true;
    }
    void label(const std::string& text, const engine::Font& font, const engine::Color& color,
               double room = 0) {
        // `room` is what a value at the right already takes. The height is measured for the
        // remaining width, so a long text pushes the next line down.
        const double inner = width_ - 2 * padding - room,
                     height = engine::measure_text(text, font, inner).height;
        engine::make_label({view_, padding, y_, inner, height, 0, 0}, text,
                           {.font = font, .color = color, .align = engine::Align::left, .fit = false});
        y_ += height + 4;
        gap_ = 4;
    }
    // The value of a name stands at the right. A long one follows it.
    void pair(const std::string& name, const std::string& value, const engine::Font& font,
              const engine::Color& color) {
        // The value is drawn first because label moves y_ on, and both must start at the same
        // height. A value wider than half the paper would leave its name too little room.
        const engine::Size size = engine::measure_text(value, font);
        if (size.width > width_ / 2) return label(captioned(name, value), font, color);
        engine::make_label({view_, width_ - padding, y_, size.width + 1, size.height, 1, 0}, value,
                           {.font = font, .color = look::ink, .align = engine::Align::right, .fit = false});
        label(name, font, color, size.width + 16);
    }

    Object view_;
    // The padding at the top counts as a gap already made, so empty lines at the start add
    // nothing.
    double width_, y_ = padding, gap_ = padding;
    std::string group_;  // of the options that may follow
    // Just after the mark of a section; anywhere within one; right below a name; below an item
    // until an empty line.
    bool opens_ = false, in_section_ = false, after_name_ = false, after_item_ = false;
};

// A scroll view with the receipt, as high as it needs and at most as told. Answers its height.
double write_receipt(Object paper, double y, double most) {
    const double width = look::inner_width;
    const Object view = engine::make_scroll({paper, 0, y, width, most, 0, 0}, true, false, {width, most});
    register_object(receipt_name, view, screen_in_use());
    Writer writer(view, width);
    writer.write(_String_to_Table(replace_plain(_Current_Receipt, "\r", line_end), line_end));
    const double height = std::min(most, writer.height());
    view.resize(width, height);
    // The content keeps its full height, even where the view is cut to `most`, so the rest can be
    // scrolled to.
    engine::set_scroll_content(view, {width, writer.height()});
    return height;
}

// The height given here is provisional. Who calls this must resize the paper once the receipt is
// written.
Object make_paper(Object parent, double y) {
    const Object paper =
        engine::make_shape({parent, look::margin, y, look::inner_width, look::touch_size, 0, 0},
                           {.fill = look::card, .radius = look::card_radius, .shadow = true});
    register_object("img_receipt_fondo_blanco", paper, screen_in_use());
    return paper;
}

void remove_receipt() { _Remove(receipt_name); }

void show_sheet() {
    // At its highest, the sheet leaves 96 free above and below, with the header counted in.
    constexpr double header = 68, most = look::height - 2 * 96 - header;
    const Object veil = cover(_scene_mainScene(screen_in_use()), look::veil);
    register_object(receipt_name, veil, screen_in_use());
    const Object paper = make_paper(veil, 0);

    engine::make_label({paper, padding, header / 2 + 4, 300, 32, 0, 0.5}, _Word("Receipt"),
                       {.font = look::heading, .color = look::ink, .align = engine::Align::left});
    const Object close = engine::make_picture(
        {paper, look::inner_width - 36, header / 2 + 4, look::touch_size, look::touch_size},
        image_path("Other_Icons/cancel.png"));
    on_tap(close, remove_receipt);
    register_object("img_close_receipt", close, screen_in_use());

    const double height = header + write_receipt(paper, header, most);
    paper.resize(look::inner_width, height);
    // Centred only now that the height is known: 300 of receipt make a sheet of 368, starting at
    // (look::height - 368) / 2.
    paper.move(look::margin, (look::height - height) / 2);
}

}  // namespace

std::string shares_in_receipt(const Shares& shares) {
    // The two line ends leave an empty line, without which Writer would pass over the section if
    // an item came before. With 90 for the business and a usage fee of 5, the last line tells 85.
    return line_end + line_end + section + line_end +
           receipt_of({.others = {{"For the platform:", shares.for_platform},
                                  {"Platform Usage Fee", shares.usage_fee}},
                       .own = {"For your business:", _Money(shares.for_business - shares.usage_fee)}});
}

std::string platform_receipt(const std::string& text) {
    const size_t end = std::min(text.find(line_end), text.size());
    const std::string what = text.substr(0, end), rest = text.substr(end);
    const size_t colon = what.find(": ");
    const std::string caption = what.substr(0, colon);
    // If _Word gives the caption back unchanged, the first line is looked up as a whole; otherwise
    // its two halves are translated apart. The lines after it stay as they are.
    if (colon == what.npos || _Word(caption) == caption) return _Word(what) + rest;
    return captioned(_Word(caption), _Word(what.substr(colon + 2))) + rest;
}

void _Display_Customer_Receipt(double top, double bottom) {
    if (visit_is_over()) return;
    // An earlier receipt goes first, as the new one takes the same name.
    remove_receipt();
    if (top <= 0) return show_sheet();
    const double most = bottom - top;
    const Object group = engine::make_group({_scene_globalScene, 0, top, look::width, most, 0, 0});
    register_object(receipt_name, group, screen_in_use());
    const Object paper = make_paper(group, 0);
    paper.resize(look::inner_width, write_receipt(paper, 0, most));
}

}  // namespace app
