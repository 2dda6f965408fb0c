// The rides that others have shared with the user before: to read, not to follow.
#include "app/platform/runtime.h"
#include "screens/ride/ride_card.h"
#include "tracking_screen.sql.h"

namespace app::past_tracking_screen {

static Response Resp_Past_Rides{"Resp_Past_Rides"};
static ServerList past_rides;

constexpr double between_rows = 12;

static RideCard card_of(const Row& ride) { return {ride, ride["FULL_NAME"]}; }
static double height_of(const Row& ride) { return card_of(ride).height() + between_rows; }
static void table_past_rides_onRowRender(const Row& ride) { card_of(ride).draw(between_rows / 2); }

static void load() { past_rides.fill(sql::shared_rides, {{"id", UserID}, {"now", "F"}}, Resp_Past_Rides); }

static void create() {
    band_title(_Word("Past Tracked Rides"));
    past_rides.create({.name = "past_rides",
                       .load = load,
                       .draw_row = table_past_rides_onRowRender,
                       .height_of = height_of,
                       .nothing = _Word("There are no previous trips found."),
                       .waiting = band_wait("loading_track_rides2")},
                      page_top - between_rows / 2, look::height - look::tabbar_height);
}

static void form48_Portrait_scene_beforeLoad() {
    Display_Ad_Campaign();
    _Create_Floating_Tabbar(0);
    past_rides.forget();
    past_rides.renew();
}

static const Screen screen{{.number = 48, .create = create, .before_load = form48_Portrait_scene_beforeLoad}};

}  // namespace app::past_tracking_screen
