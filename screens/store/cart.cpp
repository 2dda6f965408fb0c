#include "screens/store/cart.h"

#include <algorithm>

#include "app/display/visit.h"
#include "app/platform/photos.h"
#include "app/platform/query.h"
#include "app/platform/remote_pictures.h"
#include "app/values/dictionary.h"
#include "app/values/numbers.h"
#include "app/values/storage.h"
#include "app/values/text.h"
#include "cart.sql.h"
#include "screens/store/store_item.h"

namespace app {
namespace {

constexpr const char* index_key = "$D_Full_Cart";

std::string key_of(const std::string& line, const std::string& value) {
    return "$D_" + line + value + ".item";
}

List lines_of_cart() {
    List lines;
    for (const std::string& line : _String_to_Table(_Read_From_Disk(index_key), "|"))
        if (!line.empty()) lines.add(line);
    return lines;
}

bool keep_lines(const List& lines) {
    std::string index;
    for (const std::string& line : lines) index += "|" + line;
    return _Save_To_Disk(index_key, index);
}

// ---- a line in its files: one for each value, lists between brackets

// Brackets inside a text would end its item.
std::string listed(const std::string& text) { return replace_plain(replace_plain(text, "[", "("), "]", ")"); }

template <class Items, class Value>
std::string list_of(const Items& items, Value value) {
    std::string list;
    for (const auto& item : items) list += "[" + value(item) + "]";
    return list;
}

// Of each group a list with a value for each option, 50 at least.
template <class Value>
std::string slots_of(const StoreItem& item, const std::string& free, Value value) {
    constexpr size_t fewest = 50;
    return list_of(item.groups, [&](const OptionGroup& group) {
        std::string slots = list_of(group.options, value);
        for (size_t i = group.options.size(); i < fewest; ++i) slots += "[" + free + "]";
        return slots;
    });
}

std::vector<ItemOption> all_options(const StoreItem& item) {
    std::vector<ItemOption> all;
    for (const OptionGroup& group : item.groups)
        all.insert(all.end(), group.options.begin(), group.options.end());
    return all;
}

std::string ranges_of(const StoreItem& item) {
    size_t last = 0;
    return list_of(item.groups, [&](const OptionGroup& group) {
        const size_t first = last + 1;
        last += group.options.size();
        return "[" + _Str(double(first)) + "][" + _Str(double(last)) + "]";
    });
}

std::string truth(bool is_true) { return is_true ? "true" : "false"; }

Parameters values_of(const StoreItem& item) {
    constexpr double screen_width = 480, no_width = 280, no_height = 10;
    const std::string picture = item_picture_key(item.id);
    const auto [width, height] = _Exists(picture) ? _Get_Image_Size(picture) : std::pair(no_width, no_height);
    const std::vector<ItemOption> options = all_options(item);
    const auto title = [](const OptionGroup& g) { return listed(g.title); };
    const auto price = [](const ItemOption& o) { return _Str(o.price); };
    return {
        {"_Full_Item_Price_Including_Options", Calculate_New_Price(item)},
        {"item_Price_Without_Tax_Selected", item.price},
        {"_Total_Items_to_Add", item.amount},
        {"Business_Selected", item.business + field_separator + item.business_name},
        {"Item_Id_Selected", item.id},
        {"Item_Image_Number_Selected", "1"},
        {"w_imagen", width},
        {"h_imagen", height},
        {"px_imagen", screen_width - width},
        {"item_Title_Selected", item.title},
        {"item_Description_Selected", item.description},
        {"item_Title_Selected_Original", item.own_title},
        {"item_Description_Selected_Original", item.own_description},
        {"main_format_price", _Currency_Format(item.price)},
        {"item_Options_Selected", plain_options(item.options)},
        {"_n_All_p", options.size()},
        {"_n_Respuestas", item.groups.size()},
        {"_Preguntas", list_of(item.groups, title)},
        {"_Preguntas_Translated",
         list_of(item.groups, [](const OptionGroup& g) { return listed(g.shown_title); })},
        {"_FormulaGroup", list_of(item.groups, [](const OptionGroup& g) { return listed(g.rule); })},
        {"_Mandatory_Options",
         list_of(item.groups, [](const OptionGroup& g) { return truth(g.is_mandatory); })},
        {"_All_Options_Indexes", ranges_of(item)},
        {"_Respuestas",
         slots_of(item, "false", [](const ItemOption& o) { return truth(o.count > 0 && !o.is_counted()); })},
        {"_Respuestas_Amount", slots_of(item, "0", [](const ItemOption& o) { return _Str(o.count); })},
        {"_Respuestas_Prices", slots_of(item, "0", price)},
        {"_Limits", list_of(item.groups,
                            [](const OptionGroup& g) {
                                return "[" + _Str(g.at_most) + "][" + _Str(g.least) + "][" + _Str(g.most) +
                                       "]";
                            })},
        {"_All_Options_Prices", list_of(options, price)},
        {"_All_Options", list_of(options, [](const ItemOption& o) { return listed(o.name); })},
        {"_All_Options_Translated", list_of(options, [](const ItemOption& o) {
             return (o.is_counted() ? "*" : "") + listed(o.shown);
         })}};
}

// Everything that a line's files are named after.
const List& value_names() {
    static const List names = [] {
        List all;
        for (const auto& [name, value] : values_of({})) all.add(name);
        return all;
    }();
    return names;
}

void delete_files(const std::string& line) {
    for (const std::string& name : value_names()) _Delete_File(key_of(line, name));
}

std::string new_line() { return _RandomCod() + _RandomCod() + _RandomCod(); }

}  // namespace

CartBusiness cart_business() {
    const std::string kept = _Read_From_Disk(key_of(lines_of_cart()[1], "Business_Selected"));
    return {_Pick_Value(kept, 1), _Pick_Value(kept, 2)};
}

StoreItem Reload_Item_From_Cart(const std::string& line) {
    const auto text = [&](const char* name) { return _Read_From_Disk(key_of(line, name)); };
    const auto list = [&](const char* name) { return _Brackets_to_Array(text(name)); };
    const std::string business = text("Business_Selected");
    StoreItem item{text("Item_Id_Selected"),
                   _Pick_Value(business, 1),
                   _Pick_Value(business, 2),
                   text("item_Title_Selected"),
                   text("item_Description_Selected"),
                   text("item_Title_Selected_Original"),
                   text("item_Description_Selected_Original"),
                   _Val(text("item_Price_Without_Tax_Selected")),
                   text("item_Options_Selected"),
                   {},
                   _Val(text("_Total_Items_to_Add")),
                   line};
    const Tree titles = list("_Preguntas"), shown_titles = list("_Preguntas_Translated"),
               rules = list("_FormulaGroup"), mandatory = list("_Mandatory_Options"),
               ranges = list("_All_Options_Indexes"), counts = list("_Respuestas_Amount"),
               limits = list("_Limits"), prices = list("_All_Options_Prices"), names = list("_All_Options"),
               shown_names = list("_All_Options_Translated");
    for (double g = 1; g <= titles.count(); ++g) {
        OptionGroup group{titles[g],
                          shown_titles[g],
                          rules[g],
                          mandatory[g].value().is_true(),
                          _Val(limits[g][1].value()),
                          _Val(limits[g][2].value()),
                          _Val(limits[g][3].value()),
                          {}};
        const double first = _Val(ranges[g][1].value()), last = _Val(ranges[g][2].value());
        for (double i = first; i <= last; ++i) {
            const std::string& shown = shown_names[i];
            group.options.push_back({names[i], shown.starts_with("*") ? shown.substr(1) : shown,
                                     _Val(prices[i].value()), _Val(counts[g][i - first + 1].value())});
        }
        item.groups.push_back(std::move(group));
    }
    return item;
}

std::vector<StoreItem> cart_items() {
    std::vector<StoreItem> items;
    for (const std::string& line : lines_of_cart()) items.push_back(Reload_Item_From_Cart(line));
    return items;
}

double items_in_cart() {
    double count = 0;
    for (const std::string& line : lines_of_cart())
        count += _Val(_Read_From_Disk(key_of(line, "_Total_Items_to_Add")));
    return count;
}

// The index comes last and in one piece: the app may end at any moment, and no line is ever half there.
bool Save_Item_to_Cart(const StoreItem& item) {
    const List before = lines_of_cart();
    const bool is_there = std::find(before.begin(), before.end(), item.line) != before.end(),
               is_of_other = !before.empty() && cart_business().id != item.business;
    const std::string line = is_there ? item.line : new_line();
    bool is_kept = true;
    for (const auto& [name, value] : values_of(item))
        is_kept = is_kept && _Save_To_Disk(key_of(line, name), value);
    if (is_there) return is_kept;
    List lines = is_of_other ? List() : before;
    lines.add(line);
    if (!is_kept || !keep_lines(lines)) return delete_files(line), false;
    if (is_of_other)
        for (const std::string& replaced : before) delete_files(replaced);
    return true;
}

void remove_from_cart(const std::string& line) {
    List left;
    for (const std::string& other : lines_of_cart())
        if (other != line) left.add(other);
    if (left.empty()) return Delete_Shopping_Cart();
    keep_lines(left);
    delete_files(line);
}

void Delete_Shopping_Cart() {
    const List lines = lines_of_cart();
    _Delete_File(index_key);
    for (const std::string& line : lines) delete_files(line);
}

// ---- what the business has changed meanwhile

namespace {

Response Resp_Items_On_Offer{"Resp_Items_On_Offer"};

// Puts the choice among the options as they are now; false when it can't be had like that any more.
bool take_choice(const StoreItem& chosen, StoreItem& now) {
    double missing = 0;
    for (const OptionGroup& group : chosen.groups) missing += group.chosen();
    for (OptionGroup& group : now.groups) {
        const auto same_title = [&](const OptionGroup& other) { return other.title == group.title; };
        const auto old_group = std::find_if(chosen.groups.begin(), chosen.groups.end(), same_title);
        const OptionGroup old = old_group == chosen.groups.end() ? OptionGroup() : *old_group;
        if (!old.shown_title.empty()) group.shown_title = old.shown_title;
        for (ItemOption& option : group.options) {
            option.count = 0;
            for (const ItemOption& other : old.options) {
                if (other.own_name() != option.own_name()) continue;
                option.shown = other.shown;
                option.count = option.is_counted() ? other.count : std::min(other.count, 1.0);
            }
            missing -= option.count;
        }
    }
    const auto is_right = [](const OptionGroup& group) { return group.complaint().empty(); };
    return missing == 0 && std::all_of(now.groups.begin(), now.groups.end(), is_right);
}

double row_of(const Record& items, const std::string& id) {
    for (double row = 1; row <= items.RECORDCOUNT; ++row)
        if (items["ID"][row].text() == id) return row;
    return 0;
}

// What has changed, in words.
std::string renew_line(const StoreItem& item, const Record& items) {
    const double row = row_of(items, item.id);
    if (row == 0) {
        remove_from_cart(item.line);
        return captioned(item.title, _Word("not available any more"));
    }
    StoreItem now = item;
    now.price = _Val(items["PRICE_WITHOUT_TAX"][row]);
    now.options = items["OPTIONS_FORMULATION"][row].text();
    if (plain_options(now.options) != item.options) {
        now.groups = option_groups(now.options);
        if (!take_choice(item, now)) {
            remove_from_cart(item.line);
            return captioned(item.title, _Word("not available with these options any more"));
        }
    } else if (now.price == item.price) {
        return "";
    }
    Save_Item_to_Cart(now);
    const double price = Calculate_New_Price(now);
    if (price == Calculate_New_Price(item)) return "";
    return captioned(item.title, _Word("the price is now") + " " + _Currency_Format(price));
}

}  // namespace

void renew_cart(std::function<void(const std::string&)> on_known, std::function<void()> on_failed) {
    const std::string business = cart_business().id;
    const auto take_answer = [=] {
        if (visit_is_over() || cart_business().id != business) return;
        std::string changes;
        for (const StoreItem& item : cart_items()) {
            const std::string change = renew_line(item, Resp_Items_On_Offer.DB_REC);
            if (!change.empty()) changes += (changes.empty() ? "" : "\n") + change;
        }
        on_known(changes);
    };
    const auto fail = [=] {
        if (on_failed && !visit_is_over()) on_failed();
    };
    _DB_Retrieve_Light(_Server_URL, sql::items_on_offer, {{"business", business}}, Resp_Items_On_Offer,
                       take_answer, fail);
}

// ---- the receipt

namespace {

void add_options(const StoreItem& item, CartReceipt& receipt) {
    if (item.groups.empty()) return;
    const auto add = [&](const std::string& text, const std::string& base, const std::string& end) {
        receipt.text += text + end + "\r";
        receipt.base += base + end + "\r";
    };
    add("*****:", "*****:", "");
    for (const OptionGroup& group : item.groups) {
        add("   " + group.shown_title, "   " + group.title, "");
        for (const ItemOption& option : group.options) {
            if (option.count == 0) continue;
            add("      " + option.shown, "      " + option.own_name(), "(#=" + _Str(option.count) + ")");
        }
    }
}

}  // namespace

List summary_of(const StoreItem& item) {
    List summary;
    for (const OptionGroup& group : item.groups) {
        std::string chosen;
        for (const ItemOption& option : group.options) {
            if (option.count == 0) continue;
            chosen += (chosen.empty() ? "" : " , ") + option.shown;
            if (option.count != 1) chosen += "#=" + _Str(option.count);
        }
        if (!chosen.empty()) summary.add(captioned(group.shown_title, "( " + chosen + " ) "));
    }
    return summary;
}

CartReceipt receipt_of(const std::vector<StoreItem>& items) {
    CartReceipt receipt;
    const auto add = [&](const std::string& lines) {
        receipt.text += lines;
        receipt.base += lines;
    };
    for (const StoreItem& item : items) {
        const double price = Calculate_New_Price(item);
        receipt.items += item.amount;
        receipt.cost += price * item.amount;
        receipt.text += item.title;
        receipt.base += item.own_title;
        add("\r# " + _Str(item.amount) + "\r$ " + _Str(price) + "\r");
        add_options(item, receipt);
        add("\r");
    }
    add("\rTotal Items:" + _Str(receipt.items) + "\rTotal Cost:" + _Str(receipt.cost));
    return receipt;
}

}  // namespace app
