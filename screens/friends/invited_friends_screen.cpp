// The friends who came with the user's code in the current period.
#include "app/platform/runtime.h"
#include "invited_friends_screen.sql.h"
#include "screens/friends/person_card.h"

namespace app::invited_friends_screen {

static Response Resp_Get_Referrals{"Resp_Get_Referrals"};
static ServerList friends;

static void table_your_referrals_onRowRender(const RowEvent& event) {
    person_card(event.data[1], event.data[2]);
}

static void add_friends() {
    for (double row = 1; row <= friends.record.RECORDCOUNT; ++row)
        _Insert_Row(friends.table, 0, person_row_height, false, friends.record["FULL_NAME"][row],
                    friends.record["PHONE"][row]);
}

static void Get_Referrals() {
    friends.fill(sql::friends_of_period, {{"UID", UserID}}, Resp_Get_Referrals, add_friends);
}

static void back_to_profile() { _Goto(screens::account); }

static void create() {
    constexpr double picture_y = page_top + 75, list_top = 280;
    band_head("back_from_referrals", _Word("Referrals in this period"));
    picture("your_referrals", look::center, picture_y, 320, 150, "Refer_a_Friend.png");
    friends.create({.name = "your_referrals",
                    .load = Get_Referrals,
                    .on_row = table_your_referrals_onRowRender,
                    .nothing = _Word("There are no referrals in this period."),
                    .nothing_picture = "",
                    .waiting = band_wait("wait_for_referrals")},
                   list_top, look::height - look::tabbar_height - look::gap);
}

static void form58_Portrait_scene_beforeLoad() {
    Display_Ad_Campaign();
    _Create_Floating_Tabbar(0);
    friends.renew();
}

static const Screen screen{{.number = 58,
                            .create = create,
                            .before_load = form58_Portrait_scene_beforeLoad,
                            .back = back_to_profile}};

}  // namespace app::invited_friends_screen
