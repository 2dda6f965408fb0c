// The friends who came with the user's code in the current period.
#include "app/platform/runtime.h"
#include "invited_friends_screen.sql.h"
#include "screens/friends/person_card.h"

namespace app::invited_friends_screen {

static Response Resp_Get_Referrals{"Resp_Get_Referrals"};
static ServerList friends;

static void table_your_referrals_onRowRender(const Row& who) { person_card(who["FULL_NAME"], who["PHONE"]); }

static void Get_Referrals() { friends.fill(sql::friends_of_period, {{"UID", UserID}}, Resp_Get_Referrals); }

static void back_to_profile() { _Goto(screens::account); }

static void create() {
    constexpr double picture_y = page_top + 75, list_top = 280;
    band_head("back_from_referrals", _Word("Referrals in this period"));
    picture("your_referrals", look::center, picture_y, 320, 150, "Refer_a_Friend.png");
    friends.create({.name = "your_referrals",
                    .load = Get_Referrals,
                    .draw_row = table_your_referrals_onRowRender,
                    .row_height = person_row_height,
                    .nothing = _Word("There are no referrals in this period."),
                    .nothing_picture = "",
                    .waiting = band_wait("wait_for_referrals")},
                   list_top, look::height - look::tabbar_height - look::gap);
}

static void form58_Portrait_scene_beforeLoad() {
    Display_Ad_Campaign();
    _Create_Floating_Tabbar(0);
    friends.forget();
    friends.renew();
}

static const Screen screen{{.number = 58,
                            .create = create,
                            .before_load = form58_Portrait_scene_beforeLoad,
                            .back = back_to_profile}};

}  // namespace app::invited_friends_screen
