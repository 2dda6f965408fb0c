// The people whom the user can follow: first those who have raised an alert, then those who share their ride.
#include "app/platform/runtime.h"
#include "screens/friends/follow_screen.h"
#include "screens/ride/ride.h"
#include "tracking_screen.sql.h"

namespace app::tracking_screen {

static Response Resp_Track_Users{"Resp_Track_Users"}, Resp_Track_Rides{"Resp_Track_Rides"};
static ServerList tracked;
// Alerts and rides in the order shown. The table's rows carry only an index into this, so it must
// change together with them.
static std::vector<Tracked> rows;
static const OfUser rows_of_user{rows};
static Wait wait_for_list;

constexpr double list_top = 216, between_rows = 12;

static void table_track_rides_onRowRender(const RowEvent& event) {
    const Tracked& entry = rows.at(size_t(event.data[1].number()));
    // The touch handler keeps its own copy of the entry, so it stays valid when rows is filled
    // anew. Half of between_rows stays free above the card and half below.
    entry.draw(between_rows / 2, [entry] { follow(entry); });
}

static void add_rows() {
    for (size_t i = 0; i < rows.size(); ++i)
        _Insert_Row(tracked.table, 0, rows[i].height() + between_rows, true, double(i));
}

// An alert shows also when nothing is known of the rides.
static void show_list() {
    wait_for_list(false);
    const bool misses_something = Resp_Track_Users.failed() || Resp_Track_Rides.failed();
    // Found alerts are shown even if the rides failed. With no alert found, a failure of either
    // request shows as a failure, as "nobody to track" might be untrue.
    if (misses_something && !Resp_Track_Users.found()) return tracked.show_failure();
    // Filled before show_rows, because add_rows reads the heights from here.
    rows.clear();
    for (const Row alert : Resp_Track_Users.DB_REC) rows.push_back({Tracked::Kind::alert, alert});
    for (const Row ride : Resp_Track_Rides.DB_REC) rows.push_back({Tracked::Kind::ride, ride});
    tracked.show_rows(!rows.empty(), add_rows);
}

static void load() {
    wait_for_list(true);
    // The rides are asked for once the alerts have been answered, so show_list can judge both
    // answers together.
    const auto Track_Users_Received = [] {
        tracked.ask(sql::shared_rides, {{"id", UserID}, {"now", "T"}}, Resp_Track_Rides, show_list);
    };
    tracked.ask(sql::alerts, {{"id", UserID}}, Resp_Track_Users, Track_Users_Received);
}

static void create() {
    band_title(_Word("Track Rides - Users"));
    page_intro("track_hint", 24, _Word("Select the Ride - User you want to Track"));
    const Object button_refresh_tracking_list = button(
        "refresh_tracking_list", 172, _Word("Refresh List"), [] { tracked.renew(); }, ButtonRole::outlined);
    // Joins the refresh button and the picture in one waiting state. It is set before the list is
    // created, which takes the picture from it.
    wait_for_list = {button_refresh_tracking_list, band_wait("loading_track_rides")};
    tracked.create({.name = "track_rides",
                    .load = load,
                    .on_row = table_track_rides_onRowRender,
                    .nothing = _Word("There are no users to track at this time."),
                    .waiting = wait_for_list.picture},
                   list_top, look::height - look::tabbar_height);
}

static void form47_Portrait_scene_beforeLoad() {
    Display_Ad_Campaign();
    _Create_Floating_Tabbar(0);
    // Each visit asks again, as alerts and shared rides change in the meantime.
    tracked.forget();
    tracked.renew();
}

static const Screen screen{{.number = 47, .create = create, .before_load = form47_Portrait_scene_beforeLoad}};

}  // namespace app::tracking_screen
