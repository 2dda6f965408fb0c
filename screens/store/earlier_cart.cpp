/*
 * Turns a cart that was kept as many small files into items, and deletes those files. The index
 * gives the names of the lines, and each line's values are read and put together with its options.
 * Deleting finds the files by the line names that the items carry.
 */
#include "screens/store/earlier_cart.h"

#include "app/values/numbers.h"
#include "app/values/storage.h"
#include "app/values/text.h"

namespace app {

static StoreItem item_of_files(const std::string& line) {
    const auto text = [&](const char* value) { return _Read_From_Disk("$D_" + line + value + ".item"); };
    const auto list = [&](const char* value) { return _Brackets_to_Array(text(value)); };
    const std::string business = text("Business_Selected");
    // The values go in by position, so their order has to follow the fields of StoreItem.
    StoreItem item{text("Item_Id_Selected"),
                   _Pick_Value(business, 1),
                   _Pick_Value(business, 2),
                   text("item_Title_Selected"),
                   text("item_Description_Selected"),
                   text("item_Title_Selected_Original"),
                   text("item_Description_Selected_Original"),
                   price_of(text("item_Price_Without_Tax_Selected")),
                   text("item_Options_Selected"),
                   {},
                   _Val(text("_Total_Items_to_Add")),
                   line};
    item.groups = option_groups(item.options);
    const Tree titles = list("_Preguntas_Translated"), options = list("_All_Options_Translated"),
               counts = list("_Respuestas_Amount");
    // The options' texts run on through all groups, while the counts are kept by group. After a
    // group of three, the next group's first option has text 4 but count 1 of list 2.
    double group_place = 0, option_place = 0;
    for (OptionGroup& group : item.groups) {
        group.shown_title = titles[++group_place].value();
        double place = 0;
        for (ItemOption& option : group.options) {
            const std::string shown = options[++option_place].value();
            // Drops one leading star: true counts as 1, so "*Cheese" becomes "Cheese", while
            // "Cheese" is cut at 0 and stays.
            option.shown = shown.substr(shown.starts_with("*"));
            option.count = _Val(counts[group_place][++place].value());
        }
    }
    return item;
}

std::vector<StoreItem> items_of_earlier_cart(const std::string& index) {
    std::vector<StoreItem> items;
    if (!index.starts_with("|")) return items;
    // The leading "|" yields an empty first part, which is skipped.
    for (const std::string& line : _String_to_Table(index, "|"))
        if (!line.empty()) items.push_back(item_of_files(line));
    return items;
}

void delete_earlier_files(const std::vector<StoreItem>& items) {
    for (const StoreItem& item : items)
        for (const std::string& file : _String_to_Table(_Dir("$D_", item.line), field_separator))
            if (file.ends_with(".item")) _Delete_File("$D_" + file);
}

}  // namespace app
