// The page of a business that only advertises: its picture, where it is, and ways to reach it.
#include "app/platform/runtime.h"
#include "screens/store/store_item.h"

namespace app::advertisement_screen {

// Shows one business as a poster, a map and three icons that lead to Google Maps, the user's
// Whatsapp and a phone call. Before loading, the chosen store is copied into `business`, and the
// poster, the map and the touch handlers read that copy. Sending the card runs from the touch
// handler, which turns the wait on, to Whatsapp_Enviado_Advertisement, which turns it off and
// reports the result. The fixed parts are made once in create(); poster and map are made anew at
// each load.
static Response Resp_Whatsapp2{"Resp_Whatsapp2"};

static Store business;  // as it was touched: a late answer may choose another one in the portal
static const OfUser business_of_user{business};
static Wait wait_for_whatsapp;

constexpr const char* map_name = "business_map";
// The poster fills 0 to 615 and the icons, centred on 657, span 617 to 697, so a taller poster
// would run into them.
constexpr double poster_height = 615, icon_size = 80, icons_y = 657, map_height = 340;

// Fields count from 1 in a text divided by "|": for "4.6|-74.1|Main St" field 1 is "4.6" and field
// 3 "Main St".
static std::string place(double field) { return _Pick_Value_C(business.place, field, "|"); }
static std::string latitude() { return place(1); }
static std::string longitude() { return place(2); }

static void img_back_to_4_ended_touch() { _Goto(screens::home); }

static void img_go_to_google_maps_ended_touch() {
    _OpenURL("https://www.google.com/maps/search/?api=1&query=" + latitude() + "," + longitude());
}

static void img_go_to_call_business_ended_touch() { _DialNumber(business.phone); }

// ---- the business card, to the user's own number

static void img_share_with_whatsapp_ended_touch();

static void Whatsapp_Enviado_Advertisement() {
    wait_for_whatsapp(false);
    // The touch handler itself is handed over as the action to repeat; it starts again with the
    // account check and turns the wait on again.
    if (Resp_Whatsapp2.failed()) return network_error(img_share_with_whatsapp_ended_touch);
    _Msgbox("", _Word("The information of this business has been sent to your Whatsapp"));
}

static void img_share_with_whatsapp_ended_touch() {
    // Checked before the wait is turned on, since no answer would come to turn it off.
    if (needs_account(_Word("Please sign in to get this business's information on your Whatsapp."))) return;
    wait_for_whatsapp(true);
    _Send_Whatsapp(_W_Notification_Sound_Referral_Prize, _User_Phone, _W_Notification_Sound_Referral_Prize_T,
                   "", business.name, " Tel: " + business.phone + " Dir: " + place(3) + " " + place(5), "",
                   "", Resp_Whatsapp2, Whatsapp_Enviado_Advertisement);
}

// ---- the screen

static void create() {
    constexpr double poster_y = poster_height / 2, first_x = 80;
    // Shows while there is no picture, and beside it in wide windows.
    engine::set_band(_scene_mainScene(screen_in_use()), look::ink, poster_height);
    picture("no_advertisement", look::center, poster_y - 40, 160, 160, "Portal/poster.png");
    text("business_name", look::center, poster_y + 80, look::inner_width, 80, "", look::title, look::white,
         engine::Align::center);
    icon("go_to_google_maps", first_x, icons_y, icon_size, "Other_Icons/google_maps.png",
         img_go_to_google_maps_ended_touch);
    const Object whatsapp = icon("share_with_whatsapp", look::center, icons_y, icon_size,
                                 "Other_Icons/whatsapp_icon.png", img_share_with_whatsapp_ended_touch);
    icon("go_to_call_business", look::width - first_x, icons_y, icon_size, "Other_Icons/call_business.png",
         img_go_to_call_business_ended_touch);
    // Pairs the icon with a wait picture of the same place and size; both must exist before the
    // load step first calls wait_for_whatsapp(false).
    wait_for_whatsapp = {whatsapp, wait_picture("wait_for_whatsapp", look::center, icons_y, icon_size)};
    icon("back_to_4", look::width - look::margin - 25, 52, 50, "_chat_close_icon.png",
         img_back_to_4_ended_touch);
}

// A new one at each visit: the picture of an earlier business may still be on its way to the old one.
static void show_poster() {
    _Text("label_business_name", business.name);
    const Object poster =
        picture("Business_Advertisement", look::center, poster_height / 2, look::width, poster_height, "");
    show_remote_picture(poster, "business_advertisement__" + business.id + ".jpg",
                        business_advertisement_key(business.id));
    // The poster is newer than the close icon and covers its place at y 52, so the icon has to be
    // raised again.
    _To_Front("img_back_to_4");
}

static void show_map() {
    // The map has the same name at each visit, so the former one goes before another is created.
    _Remove_Map(map_name);
    _Create_Map2({.name = map_name,
                  .x = look::center,
                  .y = look::height - map_height / 2,
                  .width = look::width,
                  .height = map_height,
                  .latitude = _Val(latitude()),
                  .longitude = _Val(longitude()),
                  .level = 15,
                  .on_ready = [] {
                      // The marker can be placed only once the map is ready.
                      _Create_Map_Rectangle(map_name, "Business_Adv_Map_Icon", _Val(latitude()),
                                            _Val(longitude()), 41, 120, "Map_Icons/green_target.png");
                  }});
}

static void form77_Portrait_scene_beforeLoad() {
    // Must come first: the poster and the map below read `business`.
    business = chosen_store;
    wait_for_whatsapp(false);
    show_poster();
    show_map();
}

static const Screen screen{{.number = 77,
                            .create = create,
                            .before_load = form77_Portrait_scene_beforeLoad,
                            .back = img_back_to_4_ended_touch}};

}  // namespace app::advertisement_screen
