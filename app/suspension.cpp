/*
 * Tells the server that the app has gone to the background or come back, for the vehicle in
 * Vehic_Id_Selected. Without a selected vehicle both handlers only tidy the screen and send
 * nothing. On the way back a second query asks for the vehicle's state, and its answer may end in
 * setting_vehicles_off_completed.
 */
#include "app/suspension.h"

#include "app/device.h"
#include "app/displays.h"
#include "app/globals.h"
#include "app/query.h"
#include "suspension.sql.h"

namespace app {

static Response Resp_Veh_Suspendido{"Resp_Veh_Suspendido"};
static Response Resp_Veh_NoSuspendido{"Resp_Veh_NoSuspendido"};
static Response Resp_Veh_Ver_State{"Resp_Veh_Ver_State"};

void _applicationSuspend() {
    _Hide_Keyboard();
    if (!Vehic_Id_Selected) return;
    _DB_Retrieve_Light(_Server_URL, sql::vehicle_suspended, {{"VID", *Vehic_Id_Selected}},
                       Resp_Veh_Suspendido, [] {});
}

// Runs as the callback of the vehicle_state query, so it reads Resp_Veh_Ver_State.
static void _Veh_Ver_State() {
    const bool is_off = Resp_Veh_Ver_State.DB_REC["CURRENT_STATE"][1].text() == "F";
    if (is_off) run_function("setting_vehicles_off_completed");
}

void _applicationResume() {
    _Hide_Keyboard();
    __hide_bottom_menu();
    if (!Vehic_Id_Selected) return;
    _DB_Retrieve_Light(_Server_URL, sql::vehicle_resumed, {{"VID", *Vehic_Id_Selected}},
                       Resp_Veh_NoSuspendido, [] {});
    _DB_Retrieve_Light(_Server_URL, sql::vehicle_state, {{"VID", *Vehic_Id_Selected}}, Resp_Veh_Ver_State,
                       _Veh_Ver_State);
}

}  // namespace app
