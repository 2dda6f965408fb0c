// The tab "Favorite": the businesses and items that the user likes. Each leads to its place in the portal.
#include "app/platform/runtime.h"
#include "favourites_screen.sql.h"
#include "screens/home/home_screen.h"
#include "screens/store/store_card.h"
#include "screens/store/store_item.h"
#include "screens/wallet/sos_plan.h"

namespace app::favourites_screen {

// Lists the user's favourites as cards and opens the touched one through an instruction text. Each
// visit renews the list: load() sends the query, and its answer goes to Retrieve_Favorites, which
// fills `texts` before it adds the rows that read them. A translation that arrives later replaces
// `texts` and has the rows drawn again.
static Response Resp_Get_Fav_List{"Resp_Get_Fav_List"};
static ServerList favorites;
static List texts;  // all titles, then all descriptions, in the user's language
static const OfUser texts_of_user{texts};

static bool is_item(const Row& favorite) { return favorite["TIPO"] == "i"; }

// Builds a path of level, category and business, and for an item its ID too: category "food",
// business 12 and item 7 give "2.food.12.7".
static void open_favorite(const Row& favorite) {
    std::string place = "2." + favorite["BUSINESS_CATEGORY_CODE1"] + "." + favorite["BID"];
    if (is_item(favorite)) place += "." + favorite["ID"];
    open_instruction(place);
}

static void table_favorites_onRowRender(const Row& favorite) {
    const bool of_item = is_item(favorite), is_available = favorite.is("AVAILABLE");
    StoreCard card{.of = of_item ? StoreCard::Of::item : StoreCard::Of::business,
                   .id = favorite["ID"],
                   .name = texts[favorite.number()],
                   .note = _Word("Not available right now")};
    // Row numbers start at 1 and descriptions follow the titles: with 3 favourites there are 6
    // texts, so row 2 has its title in texts[2] and its description in texts[3 + 2].
    if (is_available) card.note = texts[texts.count() / 2 + favorite.number()];
    if (is_available && of_item) card.foot = _Currency_Format(price_of(favorite["PRICE_WITHOUT_TAX"]));
    // Narrower text leaves the right side of a business card to the open or closed state.
    if (!of_item) card.text_width = 216;
    // The row is captured by value, because the touch comes after this function has returned.
    const Inside inside(card.draw([favorite] { open_favorite(favorite); }));
    if (is_available && !of_item)
        draw_state_of_business(favorite.is("CURRENT_STATE"), look::inner_width - 16, 39);
}

// They show as their business wrote them until they are translated.
static void show_texts() {
    texts = favorites.record["TITLE"].list();
    for (const std::string& text : favorites.record["DESCRIPTION"].list()) texts.add(text);
    _Translate_Google(texts, _Base_Language_Code, "", favorites.in_this_load([](const List& translated) {
        // An unchanged translation spares the rows a second drawing.
        if (translated == texts) return;
        texts = translated;
        _Reload_Rows(favorites.table);
    }));
}

static void Retrieve_Favorites() {
    // Texts go first, as drawing a row looks up its title and description there.
    show_texts();
    favorites.add_rows();
}

static void load() {
    // Without an account there is nothing to ask the server; the list shows empty and the sign-in
    // button is visible instead.
    if (UserID == 0) return favorites.show_rows(false, {});
    favorites.fill(sql::favourites, {{"Uid", UserID}}, Resp_Get_Fav_List, Retrieve_Favorites);
}

static void create() {
    band_title(_Word("Favorites"));
    favorites.create({.name = "favorites",
                      .load = load,
                      .draw_row = table_favorites_onRowRender,
                      .row_height = StoreCard::row_height,
                      .nothing = _Word("You have not added anything to your favorites list yet."),
                      .nothing_picture = "Other_Icons/NoFav_Icon.png",
                      .waiting = band_wait("wait_to_obtain_favorites")},
                     page_top - StoreCard::above, look::height - look::tabbar_height);
    button("sign_in", look::center, look::header_height + 240, 200, _Word("Sign In"),
           [] { _Goto(screens::sign_in); });
}

static void form35_Portrait_scene_beforeLoad() {
    constexpr double favorite_tab = 3;
    if (UserID != 0) Get_Alerta_SOS_Status(UserID, _Current_Alert_SOS_Status);
    _Visible("button_sign_in", UserID == 0);
    Display_Ad_Campaign();
    _Create_Floating_Tabbar(favorite_tab);
    favorites.renew();
}

static const Screen screen{
    {.number = 35, .create = create, .before_load = form35_Portrait_scene_beforeLoad, .back = [] {
         _Goto(screens::home);
     }}};

}  // namespace app::favourites_screen
