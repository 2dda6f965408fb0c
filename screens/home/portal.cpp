/*
 * Loads the levels of the store portal into a ServerList and hands what the user picks to the
 * screens that come next. Each load is a chain: the first query brings types, categories or one
 * business, and its callback asks for the rows that the list shows. The answers stay in the shared
 * records and in `item_texts`, which the row functions read afterwards, so rows and texts must
 * come from the same load. `choose_business` has to run before `choose_item`, which takes the
 * store's id and name from `chosen_store`.
 */
#include "screens/home/portal.h"

#include "app/platform/runtime.h"
#include "portal.sql.h"
#include "screens/maps/kept_places.h"
#include "screens/store/store_item.h"

namespace app::portal {

static Response Resp_Portal_Types{"Resp_Portal_Types"}, Resp_Portal_Categories{"Resp_Portal_Categories"},
    Resp_Portal_Businesses{"Resp_Portal_Businesses"}, Resp_Portal_Items{"Resp_Portal_Items"};
Record types, categories;
Row business;

// Titles of the items as shown, then their descriptions: translated when the device has another language.
static List item_texts;
static const OfUser portal_of_user{types, categories, business, item_texts};

Address current_address() {
    const Place here = ride_origin();
    // Without an address the text is a placeholder, but the coordinates are still those of the
    // origin, so a search can go ahead.
    return {here.address.empty() ? _Word(no_address_yet) : short_address(here), here.lat(), here.lon()};
}

bool knows_address() { return position_is_known() || origin_was_chosen(); }

static Parameters near(const Address& here, Parameters others) {
    others.insert(others.end(), {{"lat", here.lat}, {"lon", here.lon}});
    return others;
}

static void ask_businesses(ServerList& list, const std::string& type, const std::string& category) {
    const Parameters place = near(
        current_address(), {{"radius", _Business_Search_Radius_Mts}, {"type", type}, {"category", category}});
    list.fill(sql::portal_businesses, place, Resp_Portal_Businesses);
}

void load_top(ServerList& list) {
    const Parameters place = near(current_address(), {{"radius", _Business_Search_Radius_Mts}});
    list.ask(sql::portal_types, place, Resp_Portal_Types, [&list] {
        // A failed answer leaves the former types in place, and the businesses are asked for all
        // the same. Empty type and category stand for no filter.
        if (Resp_Portal_Types.done()) types = Resp_Portal_Types.DB_REC;
        ask_businesses(list, "", "");
    });
}

void load_businesses(ServerList& list, const std::string& type, const std::string& category) {
    const Parameters place =
        near(current_address(), {{"radius", _Business_Search_Radius_Mts}, {"type", type}});
    list.ask(sql::portal_categories, place, Resp_Portal_Categories, [=, &list] {
        if (Resp_Portal_Categories.done()) categories = Resp_Portal_Categories.DB_REC;
        ask_businesses(list, type, category);
    });
}

// They show as their business wrote them until they are translated.
static void show_texts(ServerList& list) {
    item_texts = Resp_Portal_Items.DB_REC["TITLE"].list();
    // Titles and descriptions share one list so that a single translation covers both. With 3
    // items, places 1 to 3 hold the titles and 4 to 6 the descriptions: the description of item 2
    // is at 3 + 2 = 5.
    for (const std::string& text : Resp_Portal_Items.DB_REC["DESCRIPTION"].list()) item_texts.add(text);
    _Translate_Google(item_texts, _Base_Language_Code, "", list.in_this_load([&list](const List& translated) {
        if (translated == item_texts) return;
        item_texts = translated;
        _Reload_Rows(list.table);
    }));
}

void load_business(ServerList& list, const std::string& id, std::function<void(bool)> known,
                   std::function<void()> add_rows) {
    // The items wait for the business, so `business` is already set when `known` and later
    // `add_rows` run.
    const auto ask_items = [=, &list] {
        if (Resp_Portal_Businesses.none()) known(false);
        if (!Resp_Portal_Businesses.found()) return list.show_answer(Resp_Portal_Businesses);
        business = Resp_Portal_Businesses.DB_REC;
        known(true);
        list.fill(sql::portal_items, {{"business", id}, {"UID", UserID}}, Resp_Portal_Items,
                  [&list, add_rows] {
                      show_texts(list);
                      add_rows();
                  });
    };
    list.ask(sql::portal_business, near(current_address(), {{"business", id}}), Resp_Portal_Businesses,
             ask_items);
}

std::string item_title(const Row& item) { return item_texts[item.number()]; }
std::string item_description(const Row& item) { return item_texts[item_texts.count() / 2 + item.number()]; }

void choose_business(const Row& chosen) {
    // Any state but "F" counts as true here, an empty one included.
    chosen_store = {chosen["ID"], chosen["BUSINESS_NAME"], chosen["PHONE"], chosen["PLACE"],
                    chosen["CURRENT_STATE"] != "F"};
}

void choose_item(const Row& item) {
    const std::string options = item["OPTIONS_FORMULATION"];
    // Carries the texts twice: as shown to the user, then as the business wrote them. The item
    // must belong to the last load, as its number is the index into `item_texts`.
    chosen_item = {item["ID"],
                   chosen_store.id,
                   chosen_store.name,
                   item_title(item),
                   item_description(item),
                   item["TITLE"],
                   item["DESCRIPTION"],
                   price_of(item["PRICE_WITHOUT_TAX"]),
                   options,
                   option_groups(options)};
}

}  // namespace app::portal
