// The driver's console: he goes online with one of his vehicles, gets offers, and drives to the passenger.
#include "screens/trip/console.h"

#include "app/runtime.h"

namespace app::form32 {

static Wait wait_for_job;

// ---- what the driver has in hand

static void take_up_job() {
    Vehic_Id_Selected = trip.vehicle_id;
    _Driving_a_Vehicle = true;
    report_position();
    if (trip_screen() != "32p") return show_trip();
    console_map.go_to(DriveMap::Mark::pickup, trip.origin);
    show_pickup(true);
}

static void show_rest() {
    show_trip_status(_Word("You can go online"), "");
    show_pickup(false);
}

void enter_console() {
    wait_for_job(true);
    show_pickup(false);
    load_trip(
        0,
        [] {
            if (visit_is_over()) return;
            wait_for_job(false);
            trip.id != 0 ? take_up_job() : show_rest();
        },
        [] { network_error(enter_console); });
}

// ---- the screen

static void show_position() {
    if (_a != "32p") return;
    console_map.move_car(_Global_Lat, _Global_Lon, _Global_Ang);
    pickup_position_changed();
}

static void create() {
    console_map.create();
    console_map.compass("compass2", 0);
    sos_control("sos2", 2);
    zoom_controls("map3", look::width - look::margin - 58, sheet_top - 44, [] { console_map.draw(); });
    create_trip_sheet(sheet_top);
    create_pickup();
    wait_for_job = {{}, wait_picture("1363881", look::center, 500)};
    on_position(show_position);
}

static void form32_Portrait_scene_beforeLoad() {
    console_map.begin();
    show_sos("sos2");
    _Create_Floating_Tabbar(0);
    show_position();
    enter_console();
}

static const Screen screen{{.number = 32, .create = create, .before_load = form32_Portrait_scene_beforeLoad}};

}  // namespace app::form32
