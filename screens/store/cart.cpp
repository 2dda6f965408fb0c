/*
 * Keeps the shopping cart as a table on the device, and turns it into an order, a summary or a
 * receipt. There is no copy in memory: each change reads all the items, alters the list and writes
 * it back, and a false result means that it couldn't be kept. A line's code identifies it from the
 * moment it is added until it is ordered or removed. Before ordering, renew_cart compares the cart
 * with what the business offers now; afterwards take_out_ordered removes what was ordered.
 */
#include "screens/store/cart.h"

#include <algorithm>

#include "app/display/dialogs.h"
#include "app/display/visit.h"
#include "app/platform/query.h"
#include "app/values/dictionary.h"
#include "app/values/encoding.h"
#include "app/values/numbers.h"
#include "app/values/of_user.h"
#include "app/values/storage.h"
#include "app/values/text.h"
#include "cart.sql.h"
#include "screens/store/store_item.h"

namespace app {
namespace {

// ---- the file: a row for each line. The groups come from the options as the business wrote them; kept is
// how their texts show, and what was chosen.

constexpr const char* cart_key = "$D_Full_Cart";
const KeptByUser kept_cart{"Full_Cart"};

// Eleven fixed fields, then for each group its shown title, followed by a text and a count for
// each option. item_of reads by position, so a field that is added or moved here must change there
// too, and carts that are already on the device have the old order.
List row_of(const StoreItem& item) {
    List row{item.line,        item.id,          item.business,    item.business_name,
             item.title,       item.description, item.own_title,   item.own_description,
             _Str(item.price), item.options,     _Str(item.amount)};
    for (const OptionGroup& group : item.groups) {
        row.add(group.shown_title);
        for (const ItemOption& option : group.options) {
            row.add(option.shown);
            row.add(_Str(option.count));
        }
    }
    return row;
}

StoreItem item_of(const List& row) {
    StoreItem item{row[2], row[3],       row[4],  row[5], row[6],        row[7],
                   row[8], _Val(row[9]), row[10], {},     _Val(row[11]), row[1]};
    // The groups are built from the same options text as when the row was written, so they have
    // the same number and order, and the rest of the row fits them.
    item.groups = option_groups(item.options);
    // Stands on the last fixed field and moves on before each read. A first group with two options
    // has its title at 12 and the options at 13 to 16, so the next group's title is at 17.
    double place = 11;
    for (OptionGroup& group : item.groups) {
        group.shown_title = row[++place];
        for (ItemOption& option : group.options) {
            option.shown = row[++place];
            option.count = _Val(row[++place]);
        }
    }
    return item;
}

Rows rows_of(const std::vector<StoreItem>& items) {
    Rows rows;
    for (const StoreItem& item : items) rows.add(row_of(item));
    return rows;
}

bool keep(const std::vector<StoreItem>& items) { return save_rows(cart_key, rows_of(items)); }

// The code becomes part of an order's text, which is split at blanks and at "*", so it must
// contain neither.
std::string new_line() { return _RandomCod() + _RandomCod() + _RandomCod(); }

}  // namespace

std::vector<StoreItem> cart_items() {
    std::vector<StoreItem> items;
    // A row without a line code is no item: nothing could change it, remove it or order it.
    for (const List& row : read_rows(cart_key))
        if (!row[1].empty()) items.push_back(item_of(row));
    return items;
}

// The first item speaks for all, because Save_Item_to_Cart never lets two businesses into one
// cart. An empty cart gives an empty business.
CartBusiness cart_business() {
    const std::vector<StoreItem> items = cart_items();
    return items.empty() ? CartBusiness() : CartBusiness{items[0].business, items[0].business_name};
}

// Counts pieces, not lines: a line of 3 and a line of 1 make 4.
double items_in_cart() {
    double count = 0;
    for (const StoreItem& item : cart_items()) count += item.amount;
    return count;
}

// An item whose line is in the cart replaces it in its place; any other is added at the end. An
// item of another business empties the cart first. The same article with other options is a line
// of its own, as only the line's code is compared.
bool Save_Item_to_Cart(const StoreItem& item) {
    std::vector<StoreItem> items = cart_items();
    if (!items.empty() && items[0].business != item.business) items.clear();
    const auto is_same = [&](const StoreItem& other) { return other.line == item.line; };
    const auto before = std::find_if(items.begin(), items.end(), is_same);
    if (before != items.end()) {
        *before = item;
    } else {
        items.push_back(item);
        // Gets a new code even if it brings one: that line may have been ordered or removed while
        // the item was being edited.
        items.back().line = new_line();
    }
    return keep(items);
}

bool remove_from_cart(const List& lines) {
    std::vector<StoreItem> items = cart_items();
    const size_t removed = std::erase_if(items, [&](const StoreItem& item) {
        return std::find(lines.begin(), lines.end(), item.line) != lines.end();
    });
    // When none of the lines is there, the cart is already as wanted: that is a success, and
    // nothing is written.
    return removed == 0 || keep(items);
}

// ---- what is ordered of it: "line*amount*choice" for each, with blanks between them

// In the words of the business, so that neither another language nor new options make another choice of it.
static std::string choice_of(const StoreItem& item) {
    // One large size gives "Size|Large|1|", of which the first eight characters of the hash are
    // kept. Options that weren't chosen are left out, so a new one that the business adds doesn't
    // change the result.
    std::string choice;
    for (const OptionGroup& group : item.groups)
        for (const ItemOption& option : group.options)
            if (option.count > 0)
                choice += group.title + "|" + option.own_name() + "|" + _Str(option.count) + "|";
    return _Left(_Sha256(choice), 8);
}

std::string lines_to_order(const std::vector<StoreItem>& items) {
    std::string order;
    for (const StoreItem& item : items)
        order += (order.empty() ? "" : " ") + item.line + "*" + _Str(item.amount) + "*" + choice_of(item);
    return order;
}

// How much of this line the order covers. It is 0 when the line isn't in the order, and also when
// its choice has changed since: what was ordered is then no longer what lies in the cart, and the
// line stays whole.
static double ordered_amount(const StoreItem& item, const std::string& order) {
    for (const std::string& ordered : _String_to_Table(order, " ")) {
        const List parts = _String_to_Table(ordered, "*");
        if (parts[1] != item.line) continue;
        return parts[3] == choice_of(item) ? _Val(parts[2]) : 0;
    }
    return 0;
}

bool take_out_ordered(const std::string& order) {
    std::vector<StoreItem> items = cart_items();
    const Rows before = rows_of(items);
    // Subtracts instead of deleting the line: if 2 were ordered and the customer has raised it to
    // 3 meanwhile, 1 stays in the cart. At 0 or below the line goes.
    for (StoreItem& item : items) item.amount -= ordered_amount(item, order);
    std::erase_if(items, [](const StoreItem& item) { return item.amount <= 0; });
    return rows_of(items) == before || keep(items);
}

void Delete_Shopping_Cart() { keep({}); }

// ---- what the business has changed meanwhile

namespace {

Response Resp_Items_On_Offer{"Resp_Items_On_Offer"};

// Takes the first of them out. Where several have one name, each is found once, in their order.
template <class Named, class Test>
Named take_first(std::vector<Named>& all, Test is_same) {
    // Gives an empty one when there is none, which the callers recognise by its empty text or its
    // count of 0.
    const auto found = std::find_if(all.begin(), all.end(), is_same);
    if (found == all.end()) return {};
    Named taken = std::move(*found);
    all.erase(found);
    return taken;
}

// Puts the choice among the options as they are now; false when it can't be had like that any more.
bool take_choice(StoreItem chosen, StoreItem& now) {
    // Starts with all that was chosen and loses what finds its place among the new options;
    // anything but 0 at the end means that a part was lost. With 2 of cheese and 1 large size it
    // starts at 3; if cheese is gone, 2 remain and the choice fails.
    double missing = 0;
    for (const OptionGroup& group : chosen.groups) missing += group.chosen();
    for (OptionGroup& group : now.groups) {
        // Taken out of the copy of the old item, so that two groups with one title don't both
        // receive the first one's choice.
        OptionGroup old =
            take_first(chosen.groups, [&](const OptionGroup& other) { return other.title == group.title; });
        // The new groups come with the business's own words; texts that the customer has already
        // seen are carried over. A group or option that is new keeps its own.
        if (!old.shown_title.empty()) group.shown_title = old.shown_title;
        for (ItemOption& option : group.options) {
            const ItemOption other = take_first(
                old.options, [&](const ItemOption& each) { return each.own_name() == option.own_name(); });
            if (!other.shown.empty()) option.shown = other.shown;
            // An option that can no longer be counted takes 1 at most. If 2 were chosen, the other
            // one stays missing, and the choice is refused instead of quietly reduced.
            option.count = option.is_counted() ? other.count : std::min(other.count, 1.0);
            missing -= option.count;
        }
    }
    // Even when nothing is missing, the group's rules may be new, such as one more choice that has
    // to be made.
    const auto is_right = [](const OptionGroup& group) { return group.complaint().empty(); };
    return missing == 0 && std::all_of(now.groups.begin(), now.groups.end(), is_right);
}

Row on_offer(const std::string& id) {
    for (const Row item : Resp_Items_On_Offer.DB_REC)
        if (item["ID"] == id) return item;
    return {};
}

struct Renewal {
    std::vector<StoreItem> items;  // that can still be had
    std::string changes;           // in words

    void tell(const std::string& change) { changes += (changes.empty() ? "" : "\n") + change; }
};

// Adds the item to the renewed cart, or leaves it out and says why. The old item stays untouched,
// so that both prices can be compared at the end.
void renew(const StoreItem& item, Renewal& renewal) {
    const Row offer = on_offer(item.id);
    if (!offer.exists()) return renewal.tell(captioned(item.title, _Word("not available any more")));
    StoreItem now = item;
    now.price = price_of(offer["PRICE_WITHOUT_TAX"]);
    now.options = offer["OPTIONS_FORMULATION"].text();
    // With the same options text the groups and the choice still hold as they are.
    if (now.options != item.options) {
        now.groups = option_groups(now.options);
        if (!take_choice(item, now))
            return renewal.tell(captioned(item.title, _Word("not available with these options any more")));
    }
    renewal.items.push_back(now);
    // Compared with the choice included, so a change in what an option costs is told as well as
    // one in the item's own price.
    const double price = Calculate_New_Price(now);
    if (price != Calculate_New_Price(item))
        renewal.tell(
            captioned(item.title, _Word("the price is now {price}", {{"price", _Currency_Format(price)}})));
}

}  // namespace

void renew_cart(std::function<void(const std::string&)> on_known, std::function<void()> on_failed) {
    const std::string business = cart_business().id;
    const auto take_answer = [=] {
        // The customer may have begun a cart at another business while the question was under way.
        // This answer says nothing about that cart and would empty it, so it is dropped, and
        // neither callback is called.
        if (cart_business().id != business) return;
        // Read now and not when asking, so that what was added or removed in between is kept.
        const std::vector<StoreItem> before = cart_items();
        Renewal renewal;
        for (const StoreItem& item : before) renew(item, renewal);
        // The customer is told of the changes, but on a full phone the cart can't show them: he can't order
        // until it does.
        const bool is_kept = rows_of(renewal.items) == rows_of(before) || keep(renewal.items);
        if (!is_kept && !renewal.changes.empty()) renewal.tell(phone_is_full());
        on_known(renewal.changes);
    };
    _DB_Retrieve_Light(_Server_URL, sql::items_on_offer, {{"business", business}}, Resp_Items_On_Offer,
                       unless_left(take_answer), unless_left(on_failed));
}

// ---- the receipt

namespace {

// Writes the same lines twice, side by side: in the words that the customer sees, and in those of
// the business. A group's title stands there even if nothing was chosen in it, unlike in
// summary_of.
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

// One line for each group with a choice, such as "( Cheese#=2 , Bacon ) " after its title; a count
// of 1 isn't written.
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

std::string amount_in_receipt(double amount) { return "$ " + _Str(amount); }

// Builds both versions in one pass, so their lines and numbers agree and only the words differ.
// The price beside an item is for one piece, and the total takes the amount into account: 2 pieces
// at 4 show "# 2" and "$ 4", and add 8 to the cost.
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
        add("\r# " + _Str(item.amount) + "\r" + amount_in_receipt(price) + "\r");
        add_options(item, receipt);
        add("\r");
    }
    add("\rTotal Items:" + _Str(receipt.items) + "\rTotal Cost:" + _Str(receipt.cost));
    return receipt;
}

}  // namespace app
