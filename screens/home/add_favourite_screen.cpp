// Adds an item, or the business that sells it, to the user's favourites, or takes one of them out.
#include "screens/home/add_favourite_screen.h"

#include "add_favourite_screen.sql.h"
#include "app/platform/runtime.h"
#include "screens/home/home_screen.h"

namespace app {
namespace add_favourite_screen {

static Response Resp_Get_Item_Confirmation{"Resp_Get_Item_Confirmation"},
    Resp_Fav_Inserted{"Resp_Fav_Inserted"};

// change_favourites sets the item before the screen opens; the business is known only from the
// server's answer.
static std::string item, business;
static const OfUser favourite_of_user{item, business};
// Whether the user likes the item, as the portal knows, and the business, as the server tells.
static bool likes_item = false, likes_business = false;
static Object actions, img_wait_for_fav_results;

constexpr double picture_height = 252, picture_y = page_top + picture_height / 2,
                 name_y = page_top + picture_height + 36, description_y = name_y + 60, actions_y = 528;

// Cancel, the screen's back, an item that is gone and a saved change all go through here, so
// isLoaded is cleared in each case.
static void leave() {
    isLoaded = false;
    _Goto(screens::home);
}

// Shows either the buttons or the waiting picture. Hidden buttons keep the user from writing
// before the business is known, or twice.
static void show_waiting(bool waiting) {
    img_wait_for_fav_results.show(waiting);
    actions.show(!waiting);
}

// Each button does what can be done: a business may be liked without this item, and the other way round.
static void show_mode() {
    _Text("label_page_title", likes_item ? _Word("Remove from Favorites") : _Word("Add to Favorites"));
    _Text("button_add_item_to_favorites",
          likes_item ? _Word("Remove Item from Favorites") : _Word("Add Item to Favorites"));
    _Text("button_add_business_to_favs",
          likes_business ? _Word("Remove Business from Favorites") : _Word("Add Business to Favorites"));
}

// ---- the item

static void show_texts(const List& texts) {
    // The list counts from 1: first the title, then the description. The translation has to come
    // back in the same order.
    _Text("label_Product_Fav_Name", texts[1]);
    _Text("label_Product_Fav_Dsc", texts[2]);
}

static void load();

static void Get_Item_Confirmation() {
    const Response& answer = Resp_Get_Item_Confirmation;
    // Asked before none(), so that a failed connection isn't reported as an item that no longer
    // exists.
    if (answer.failed()) return network_error(load, {.on_left = leave});
    if (answer.none()) return _Msgbox("", _Word("This item is not available any more."), leave);
    business = answer["BUSINESS_ID"];
    // The server's word replaces what the portal knew, so the title and the button may change
    // here.
    likes_item = answer.is("LIKED");
    likes_business = answer.is("BUSINESS_LIKED");
    show_mode();
    const List texts{answer["TITLE"], answer["DESCRIPTION"]};
    // The original texts appear at once and are replaced when the translation arrives; the buttons
    // don't wait for it.
    show_texts(texts);
    _Translate_Google(texts, _Base_Language_Code, "", unless_left(show_texts));
    show_waiting(false);
}

static void load() {
    // One callback serves success and failure alike, which is why it has to ask failed() itself.
    _DB_Retrieve_Light(_Server_URL, sql::item_to_like, {{"Sid", item}, {"uid", UserID}},
                       Resp_Get_Item_Confirmation, unless_left(Get_Item_Confirmation), either_way);
}

// ---- the favourites

static void write(const std::string& liked_item, const std::string& liked_business, bool removes) {
    show_waiting(true);
    // Copies the texts, as the references may be gone when the answer comes. It also keeps
    // `removes`, so a retry repeats the same change instead of reversing it.
    const auto again = [=] { write(liked_item, liked_business, removes); };
    // Not wrapped in unless_left, unlike the load: the result matters even when the user has
    // already gone.
    const auto Fav_Insertion_Completed = [again, removes] {
        const bool is_done = Resp_Fav_Inserted.found();
        // The screen is no longer in view here, so nothing on it is touched; only a box that shows
        // anywhere tells of a doubtful result.
        if (visit_is_over()) {
            renew_portal();  // it may have asked before this was done
            if (!is_done)
                _Flying_Box(anywhere, _Word("Your last change to your favorites may not have been saved."));
            return;
        }
        if (is_done) {
            leave();
            return _Flying_Box(removes ? _Word("Removed from your favorites.")
                                       : _Word("Added to your favorites."));
        }
        // Gives the buttons back before the error is reported, so the user may also choose
        // something else.
        show_waiting(false);
        network_error(again);
    };
    // Only a row in the answer counts as done, so both statements have to return one.
    _DB_Retrieve_Light(_Server_URL, removes ? sql::remove_favourite : sql::add_favourite,
                       {{"uid", UserID}, {"sid", liked_item}, {"bid", liked_business}}, Resp_Fav_Inserted,
                       Fav_Insertion_Completed, either_way);
}

// "0" takes the place of the one that isn't meant: here the item, in the next method the business.
static void button_add_business_to_favs_onRelease() { write("0", business, likes_business); }
static void button_add_item_to_favorites_onRelease() { write(item, "0", likes_item); }

// ---- the screen

static void create() {
    band_head("back_from_favorites", _Word("Favorites"));
    text("Product_Fav_Name", look::center, name_y, look::inner_width, 56, "", look::heading, look::ink,
         engine::Align::center);
    paragraph("Product_Fav_Dsc", description_y, 64, "");
    // Centres within the group. As the group begins half a button above actions_y, the first
    // button's centre falls exactly on actions_y.
    constexpr double first = look::button_height / 2, second = first + look::button_height + 12;
    actions =
        engine::make_group({_scene_globalScene, 0, actions_y - first, look::width, second + first, 0, 0});
    {
        const Inside inside(actions);
        button("add_item_to_favorites", first, "", button_add_item_to_favorites_onRelease);
        button("add_business_to_favs", second, "", button_add_business_to_favs_onRelease,
               ButtonRole::outlined);
    }
    // Outside the group, so it can still be pressed while the buttons are hidden. It stands where
    // a third button would follow.
    button("cancel_favorites", actions_y + 2 * (look::button_height + 12), _Word("Cancel"), leave,
           ButtonRole::plain);
    img_wait_for_fav_results = wait_picture("wait_for_fav_results", look::center, actions_y + second / 2);
}

// A new one at each visit: the picture of an earlier item may still be on its way to the old one.
static void show_picture() {
    const std::string small = item_icon_key(item);
    // Starts with the small picture if there is one, or else a general one, until the large one
    // has been fetched.
    const Object shown =
        picture("fav_large_item_picture", look::center, picture_y, look::inner_width, picture_height,
                has_picture(small) ? small : "Portal/item_picture.png", {}, look::card_radius);
    show_remote_picture(shown, "Store_Item_1__" + item + ".jpg", item_picture_key(item));
}

static void form24_Portrait_scene_beforeLoad() {
    // likes_item is already set, so the title is right from the start. The button for the business
    // may have an old text, but stays hidden until load() is answered.
    show_mode();
    show_texts({"", ""});
    show_picture();
    show_waiting(true);
    _Create_Floating_Tabbar(0);
    load();
}

static const Screen screen{
    {.number = 24, .create = create, .before_load = form24_Portrait_scene_beforeLoad, .back = leave}};

}  // namespace add_favourite_screen

void change_favourites(const std::string& item, bool is_favourite) {
    // Comes first, so a guest's tap changes nothing of the state below.
    if (needs_account(_Word("Please sign in to keep your favorites."))) return;
    // Both are set before _Goto, since the screen reads them as it opens. The full name is needed
    // because the parameter is called item too.
    add_favourite_screen::item = item;
    add_favourite_screen::likes_item = is_favourite;
    _Goto(screens::add_favourite);
}

}  // namespace app
