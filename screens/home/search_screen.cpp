// Finds stores and their items near the user's address by up to three words. Before a search it offers what
// he has searched last, and what others search most.
#include <algorithm>
#include <set>

#include "app/platform/runtime.h"
#include "engine/letters.h"
#include "screens/home/portal.h"
#include "screens/store/store_card.h"
#include "screens/store/store_item.h"
#include "search_screen.sql.h"

namespace app::search_screen {

// The first of the two search answers holds the products, the second the businesses.
static Response Resp_Get_Most_Wanted{"Resp_Get_Most_Wanted"}, resp_search_inserted{"resp_search_inserted"},
    Resp_Get_Search_Results{"Resp_Get_Search_Results"}, Resp_Get_Search_Results2{"Resp_Get_Search_Results2"};

static Object textfield_search_item_or_store, label_what_to_type;
static ServerList suggestions, results;  // one of them shows

// ---- the words of a term

static bool has_two_letters(const std::string& text) {
    // Counts characters of UTF-8, not bytes: a continuation byte has the form 10xxxxxx and is
    // skipped. "ñ" takes two bytes but counts as one, so it is too short, while "ñu" passes.
    // Digits and inner spaces count too.
    return std::count_if(text.begin(), text.end(), [](char c) { return (c & 0xC0) != 0x80; }) >= 2;
}

// The first three that say something.
static List words_of(const std::string& term) {
    // Compared letter by letter, so a term should come in small letters, as the submit handler
    // makes it.
    static const std::set<std::string> stop_words{"a",    "al",  "con", "de",    "en",   "entre",
                                                  "para", "por", "sin", "sobre", "el",   "la",
                                                  "los",  "las", "un",  "una",   "unos", "unas"};
    List words;
    // "pan con queso de cabra fresca" gives "pan", "queso" and "cabra": "con" and "de" are
    // skipped, and the fourth word finds the list full. Double spaces yield empty words, which are
    // dropped.
    for (const std::string& word : _String_to_Table(term, " "))
        if (!word.empty() && !stop_words.contains(word) && words.count() < 3) words.add(word);
    return words;
}

// ---- suggestions

static const List recent_keys{"$D_Busqueda_1", "$D_Busqueda_2", "$D_Busqueda_3"};
static const KeptByUser kept_searches{"Busqueda_"};

static void remember(const std::string& term) {
    // Moves from the oldest end, or the newest term would overwrite the others before they were
    // copied. With A, B, C stored, a search for D leaves D, A, B. A repeated term is stored again;
    // `offer` drops the double when the terms are read.
    _Save_To_Disk(recent_keys[3], _Read_From_Disk(recent_keys[2]));
    _Save_To_Disk(recent_keys[2], _Read_From_Disk(recent_keys[1]));
    _Save_To_Disk(recent_keys[1], term);
}

// Each term once, and only one that finds something.
static void offer(List& terms, const std::string& term) {
    const bool is_new = std::find(terms.begin(), terms.end(), term) == terms.end();
    // A term without words, such as "de la" or the empty text of an unused key, would start no
    // search when touched.
    if (is_new && !words_of(term).empty()) terms.add(term);
}

// Newest first, and from none to three terms, since empty and repeated ones fall out.
static List recent_terms() {
    List terms;
    for (const std::string& key : recent_keys) offer(terms, _Read_From_Disk(key));
    return terms;
}

// From the first of `terms` that is no more among `others`.
static void add_block(const std::string& title, const std::string& icon, const List& terms, double first) {
    // Nothing from `first` on means no heading either, so no title stands over an empty block.
    if (!terms.has(first)) return;
    // `first` is above 1 just when recent terms stand above. With two of them the wanted block
    // begins at 3 and gets 32; without any it begins at 1 and gets 20, as the topmost block does.
    const double heading_y = first > 1 ? 32 : 20;  // away from the block above it
    // The third value means the heading's height position here, but the term's place in the list
    // in the rows below. `draw_suggestion` reads it according to the kind.
    _Insert_Row(suggestions.table, 0, heading_y + 24, true, "heading", title, heading_y);
    for (double i = first; i <= terms.count(); ++i)
        _Insert_Row(suggestions.table, 0, 56, true, icon, terms[i], i);
}

static void add_recent() { add_block(_Word("Your Most Recent Searches"), "recent", recent_terms(), 1); }

static void Display_Search_Words() {
    // The user's own terms go in first, so that `offer` rejects the phrases that are already among
    // them. With 2 recent terms and 5 different phrases, one of them equal to a recent term, the
    // list has 6 entries and rows are added for 3 to 6.
    List terms = recent_terms();
    const double own = terms.count();
    for (const std::string& phrase : suggestions.record["SEARCH_PHRASE"].list()) offer(terms, phrase);
    add_block(_Word("Most Wanted"), "wanted", terms, own + 1);
}

static void populate_search() {
    // Asks the server for the wanted phrases alone. The recent ones come from the device through
    // `add_recent`, which `create` sets as the list's head.
    suggestions.fill(sql::most_wanted, {}, Resp_Get_Most_Wanted, Display_Search_Words);
}

static void Automatic_Search_Selected(const std::string& term);

static void draw_suggestion(const RowEvent& event) {
    const std::string kind = event.data[1], term = event.data[2];
    if (kind == "heading") return (void)heading("suggestions", event.data[3].number(), term);
    constexpr double height = 48;
    // The number in the name keeps the cards apart. The touch comes after this event is over, so
    // the term is captured by value.
    const Object box = card("suggestion_" + event.data[3].text(), look::center, height / 2, look::inner_width,
                            height, [term] { Automatic_Search_Selected(term); });
    const Inside inside(box);
    picture("suggestion_icon", 32, height / 2, 24, 24, "Portal/" + kind + ".png");
    text("suggestion", 60, height / 2, look::inner_width - 76, 24, term, look::body, look::ink);
}

// ---- results

static List search_words;
static std::string term_under_way;  // a second touch begins no second search for it
static Record businesses, products;
static List titles;  // of the products, in the user's language
// Defined after the variables it refers to, because globals of one file are built in the order of
// their definition.
static const OfUser search_of_user{search_words, term_under_way, businesses, products, titles};

constexpr double text_width = look::inner_width - 120;  // of a card with nothing at its right

static std::string distance_of(const Row& found) {
    return portal::knows_address() ? distance_to_read(_Val(found["MTS"])) : "";
}

static void draw_business(const Row& business) {
    // The place in dotted form: BCODE 15 and BID 7 give "2.15.7". A product adds its own ID as a
    // fourth part.
    const std::string place = "2." + business["BCODE"] + "." + business["BID"];
    const StoreCard card{.of = StoreCard::Of::business,
                         .id = business["BID"],
                         .name = business["BUSINESS_NAME"],
                         .note = business["DESCRIPTION"],
                         .foot = distance_of(business),
                         .text_width = text_width};
    card.draw([place] { open_instruction(place); });
}

static void draw_product(const Row& product) {
    const std::string place = "2." + product["BCODE"] + "." + product["BID"] + "." + product["ID"],
                      distance = distance_of(product);
    // `titles` runs parallel to `products`, so the row's number finds its title. Without a
    // distance the separator is left out too.
    const StoreCard card{.id = product["ID"],
                         .name = titles[product.number()],
                         .note = product["BUSINESS_NAME"] + (distance.empty() ? "" : " · " + distance),
                         .foot = _Currency_Format(price_of(product["PRICE_WITHOUT_TAX"])),
                         .text_width = text_width,
                         .business = product["BID"]};
    card.draw([place] { open_instruction(place); });
}

static void table_search_results_onRowRender(const RowEvent& event) {
    const std::string kind = event.data[1];
    if (kind == "heading") return (void)heading("results", 24, event.data[2]);
    // A row carries just its number within `businesses` or `products`. Those records must
    // therefore stay the ones from which the rows were added.
    const double number = event.data[2].number();
    kind == "business" ? draw_business({businesses, number}) : draw_product({products, number});
}

static void add_section(const std::string& title, const std::string& kind, const Record& found) {
    // An empty section gets no heading. When both are empty, `show_rows` has already been told
    // that there is nothing to show.
    if (found.RECORDCOUNT == 0) return;
    _Insert_Row(results.table, 0, 48, true, "heading", title);
    for (const Row row : found)
        _Insert_Row(results.table, 0, StoreCard::row_height, true, kind, row.number());
}

static void add_results() {
    add_section(_Word("Businesses [found]"), "business", businesses);
    add_section(_Word("Products"), "product", products);
}

// The titles show as their business wrote them until they are translated.
static void translate_titles() {
    _Translate_Google(titles, _Base_Language_Code, "", results.in_this_load([](const List& translated) {
        // An unchanged list needs no second drawing. Otherwise the rows stay and are drawn again
        // with the new titles, since `draw_product` reads `titles` each time.
        if (translated == titles) return;
        titles = translated;
        _Reload_Rows(results.table);
    }));
}

static void Search_Business_Items_Results_Completed_Step2() {
    // Cleared before the failure check, so that the same term can be submitted again after an
    // error as well as after an answer.
    term_under_way = "";
    // When the first query failed the second was not sent, and its response may still hold an
    // earlier search. Neither record is touched in that case.
    if (Resp_Get_Search_Results.failed() || Resp_Get_Search_Results2.failed()) return results.show_failure();
    products = Resp_Get_Search_Results.DB_REC;
    businesses = Resp_Get_Search_Results2.DB_REC;
    // Has to be set before the rows are added, as `draw_product` takes its title from here. The
    // translation comes last because it redraws rows that already exist.
    titles = products["TITLE"].list();
    results.show_rows(products.RECORDCOUNT + businesses.RECORDCOUNT > 0, add_results);
    translate_titles();
}

static void search_nearby() {
    const portal::Address here = portal::current_address();
    // Captured by value for the second query, so both halves of a search use the same words and
    // the same position even if the user moves meanwhile.
    const Parameters wanted{{"W1", search_words[1]}, {"W2", search_words[2]},
                            {"W3", search_words[3]}, {"BSRM", _Business_Search_Radius_Mts},
                            {"gLat", here.lat},      {"gLon", here.lon}};
    const auto Search_Business_Items_Results_Completed = [wanted] {
        // The queries run one after the other, products first. If the first fails, the last step
        // is called directly to report it.
        if (Resp_Get_Search_Results.failed()) return Search_Business_Items_Results_Completed_Step2();
        results.ask(sql::search_businesses, wanted, Resp_Get_Search_Results2,
                    Search_Business_Items_Results_Completed_Step2);
    };
    results.ask(sql::search_items, wanted, Resp_Get_Search_Results, Search_Business_Items_Results_Completed);
}

// ---- a search begins, and ends

static void show_list(const ServerList& list) {
    // Compares addresses, not contents: the argument must be one of the two lists themselves. One
    // is shown and the other hidden in the same call.
    suggestions.show(&list == &suggestions);
    results.show(&list == &results);
}

static void ask_for_more(const std::string& what) {
    _Text(textfield_search_item_or_store, "");
    _Text(label_what_to_type, what);
    _Focus_Keyboard(textfield_search_item_or_store);
}

static void textfield_search_item_or_store_submitted() {
    // Small letters make "Pizza" and "pizza" the same term for the checks below, for the stop
    // words and for the recent searches.
    const std::string term = engine::in_small_letters(_Trim(_Get_Text(textfield_search_item_or_store)));
    if (!has_two_letters(term)) return ask_for_more(_Word("Please type at least two letters."));
    if (term == term_under_way) return;
    // The log entry runs beside the search: its answer is ignored, and nothing here waits for it.
    _DB_Retrieve_Light(
        _Server_URL, sql::log_search, {{"search", term}, {"rowid", _Random_Digits(15)}}, resp_search_inserted,
        [] {}, either_way);
    remember(term);
    const List words = words_of(term);
    // "de la" has enough letters to get this far but leaves no word to search for.
    if (words.empty()) return ask_for_more(_Word("Please type the name of a store or a product."));
    // Words and term are set before the list is renewed, because its load function `search_nearby`
    // reads the words. `term_under_way` then blocks a repeat until the last step clears it.
    search_words = words;
    term_under_way = term;
    _Text(label_what_to_type, "");
    show_list(results);
    results.forget();
    results.renew();
}

static void Automatic_Search_Selected(const std::string& term) {
    _Hide_Keyboard();
    // Goes through the field so that a touched suggestion passes the same checks as a typed term
    // and becomes the newest recent search.
    _Text(textfield_search_item_or_store, term);
    textfield_search_item_or_store_submitted();
}

static void form23_Portrait_scene_beforeLoad() {
    _Create_Floating_Tabbar(0);
    _Text(textfield_search_item_or_store, "");
    _Text(label_what_to_type, "");
    // A search that was left before its answer came would otherwise keep blocking its own term.
    term_under_way = "";
    show_list(suggestions);
    // Loaded afresh on every return, so that a term just searched appears among the recent ones.
    suggestions.forget();
    suggestions.renew();
}

static void button_cancel_search_onRelease() {
    _Hide_Keyboard();
    // Leaving takes up to two steps: from results back to the suggestions, and from there to the
    // home screen.
    const bool has_searched = results.table.is_visible();
    has_searched ? form23_Portrait_scene_beforeLoad() : _Goto(screens::home);
}

// ---- the screen

static void create() {
    // The field leaves room at its right for a gap and a button as wide as it is high, whose right
    // edge meets the margin.
    constexpr double field_y = page_top + look::button_height / 2,
                     field_width = look::inner_width - look::button_height - look::gap,
                     button_x = look::width - look::margin - look::button_height / 2, list_top = 192;
    band_head("cancel_search", _Word("Search"));
    // A change in the field removes the message that `ask_for_more` wrote below it.
    textfield_search_item_or_store =
        entry("search_item_or_store", look::margin + field_width / 2, field_y, field_width,
              engine::Typing::any, [] { _Text(label_what_to_type, ""); });
    _Set_Placeholder(textfield_search_item_or_store, _Word("Stores or Products"));
    button("search", button_x, field_y, look::button_height, "", textfield_search_item_or_store_submitted);
    picture("search_icon", button_x, field_y, 28, 28, "Portal/search_white.png");
    label_what_to_type =
        text("what_to_type", look::margin, 178, look::inner_width, 20, "", look::caption, look::danger);
    // Both lists take the same area, from `list_top` to the tab bar, and `show_list` decides which
    // one is seen.
    suggestions.create({.name = "suggestions",
                        .load = populate_search,
                        .on_row = draw_suggestion,
                        .nothing = _Word("Find stores and products near your address."),
                        .add_head = add_recent},
                       list_top, look::height - look::tabbar_height);
    results.create({.name = "search_results",
                    .load = search_nearby,
                    .on_row = table_search_results_onRowRender,
                    .nothing = _Word("No Results Found"),
                    .nothing_picture = "Other_Icons/NoResults.png"},
                   list_top, look::height - look::tabbar_height);
}

// The back key does the same as the cancel button, so it also returns from results to suggestions
// first.
static const Screen screen{{.number = 23,
                            .create = create,
                            .before_load = form23_Portrait_scene_beforeLoad,
                            .active = [] { _Focus_Keyboard(textfield_search_item_or_store); },
                            .back = button_cancel_search_onRelease}};

}  // namespace app::search_screen
