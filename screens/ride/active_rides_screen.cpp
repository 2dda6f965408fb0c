// Active rides: to go back into one of them, or to begin another. A user without any goes on at once.
#include "active_rides_screen.sql.h"
#include "app/platform/runtime.h"
#include "screens/ride/ride_card.h"

namespace app::active_rides_screen {

static Response Resp_Active_Current_Rides{"Resp_Active_Current_Rides"};
static ServerList rides;
static Object button_initiate_new_ride;

static void img_back_to_home_ended_touch() { _Goto(screens::home); }

static void button_initiate_new_ride_onRelease() {
    _Forced_Rebuild_Order = 0;
    _Goto(screens::where_to);
}

static void resume(const Row& ride) {
    _Forced_Rebuild_Order = ride["ID"].number();
    _Forced_Rebuild_Restaurant_Order_Customer_Side = false;
    _Goto(screens::where_to);
}

constexpr double between_rows = 12;

static double height_of(const Row& ride) { return RideCard(ride).height() + between_rows; }

static void table_7784192_onRowRender(const Row& ride) {
    RideCard(ride).draw(between_rows / 2, [ride] { resume(ride); });
}

// Hidden until there is a ride to show: a user without one goes on at once, and would see the page flash by.
static void show_page(bool shown) {
    _Visible("label_page_title", shown);
    _Visible(button_initiate_new_ride, shown);
    shown ? _Create_Floating_Tabbar(0) : _Remove("_group_floating_tabbar");
}

static void Active_Current_Rides_Received() {
    if (Resp_Active_Current_Rides.none()) return button_initiate_new_ride_onRelease();
    show_page(true);
    rides.show_answer(Resp_Active_Current_Rides);
}

static void load() {
    rides.ask(sql::active_rides, {{"UID", UserID}}, Resp_Active_Current_Rides, Active_Current_Rides_Received);
}

static void create() {
    band_head("back_to_home", _Word("Current Active Rides"));
    button_initiate_new_ride = button("initiate_new_ride", page_top + look::button_height / 2,
                                      _Word("Initiate a new Ride"), button_initiate_new_ride_onRelease);
    rides.create(
        {.name = "7784192", .load = load, .draw_row = table_7784192_onRowRender, .height_of = height_of},
        page_top + 64, look::height - look::tabbar_height);
}

static void form44_Portrait_scene_beforeLoad() {
    deliver_what_is_due();  // a request that was deleted without connection is none of them
    show_page(false);
    rides.forget();
    rides.renew();
}

static const Screen screen{{.number = 44,
                            .create = create,
                            .before_load = form44_Portrait_scene_beforeLoad,
                            .back = img_back_to_home_ended_touch}};

}  // namespace app::active_rides_screen
