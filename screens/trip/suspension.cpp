#include "screens/trip/suspension.h"

#include "app/display/device.h"
#include "app/display/displays.h"
#include "app/display/listeners.h"
#include "app/display/timers.h"
#include "app/platform/query.h"
#include "app/platform/settings.h"
#include "app/values/globals.h"
#include "screens/ride/trips.h"
#include "screens/trip/shift.h"
#include "suspension.sql.h"

namespace app {

static Response Resp_Veh_Suspendido{"Resp_Veh_Suspendido"};
static Response Resp_Veh_NoSuspendido{"Resp_Veh_NoSuspendido"};
static Response Resp_Veh_Ver_State{"Resp_Veh_Ver_State"};

static bool is_away = false, is_telling = false;

// One after the other: of two that are under way together, the older may arrive last and leave a driver who
// is back without jobs. And until the server has heard it: no passenger sees a driver who counts as away.
static void tell_whether_away() {
    constexpr double pause_ms = 2000;
    static Timer again;
    if (is_telling || !Vehic_Id_Selected) return;
    is_telling = true;
    _Timer_Cancel(again);
    Response& answer = is_away ? Resp_Veh_Suspendido : Resp_Veh_NoSuspendido;
    const auto told = [&answer, told = is_away] {
        is_telling = false;
        if (!answer.done())
            again = _Timer_Create(pause_ms, tell_whether_away);
        else if (told != is_away)
            tell_whether_away();
    };
    _DB_Retrieve_Light(_Server_URL, is_away ? sql::vehicle_suspended : sql::vehicle_resumed,
                       {{"VID", *Vehic_Id_Selected}, {"shift", shift()}}, answer, told, either_way);
}

void _applicationSuspend() {
    is_away = true;
    _Hide_Keyboard();
    tell_whether_away();
}

static Listeners vehicle_off;

static void _Veh_Ver_State(const std::string& asked_for) {
    if (asked_for == shift() && Resp_Veh_Ver_State["CURRENT_STATE"] == "F") vehicle_off.tell();
}

void on_vehicle_off(std::function<void()> show) { vehicle_off.add(std::move(show)); }

void check_vehicle() {
    if (!Vehic_Id_Selected) return;
    _DB_Retrieve_Light(
        _Server_URL, sql::vehicle_state, {{"VID", *Vehic_Id_Selected}, {"UID", UserID}, {"shift", shift()}},
        Resp_Veh_Ver_State, [asked_for = shift()] { _Veh_Ver_State(asked_for); }, either_way);
}

void _applicationResume() {
    is_away = false;
    _Hide_Keyboard();
    restore_system_bars();
    tell_whether_away();
    check_vehicle();
    look_at_trips();
    renew_old_settings();
}

}  // namespace app
