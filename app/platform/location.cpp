/*
 * Decides which readings of the receiver become the app's one position, and what follows from a
 * new one. `hear_location` offers each usable reading to the whereabouts, then lets through only
 * what is believable and has moved far enough. `form0_Portrait_location` notes the receiver's
 * state, and `Execute_Location_Functionality` writes the globals, tells the listeners and has
 * zones and settings loaded. A timer puts the map centre in place while no position has come.
 * Exact position and whereabouts each have their own memory of jumps.
 */
#include "app/platform/location.h"

#include <algorithm>
#include <utility>

#include "app/display/dialogs.h"
#include "app/display/listeners.h"
#include "app/display/properties.h"
#include "app/display/screens.h"
#include "app/display/timers.h"
#include "app/display/visit.h"
#include "app/platform/geofences.h"
#include "app/platform/settings.h"
#include "app/values/dictionary.h"
#include "app/values/globals.h"
#include "app/values/numbers.h"
#include "app/values/storage.h"
#include "app/values/text.h"
#include "engine/clock.h"

namespace app {
namespace {

Timer timercode_waiting_for_gps = 0;
bool waits_at_map_centre = false;  // which stands in for a receiver that is still silent
double applied_at = 0;             // by engine::lasting_ms()
Listeners listeners, whereabouts_listeners;
double _n_GPS_Received = 0;

double _location_threshold = 0;
double _location_threshold_prev_lat = 1000, _location_threshold_prev_lon = 1000;  // far from everywhere

bool start_screens_show() { return _a == screens::start_up || _a == screens::launch; }

void show_state(const std::string& kind, const Value& lat, const Value& lon) {
    _Text("label_gps_type", kind);
    _Text("label_temp_lat", lat);
    _Text("label_temp_lon", lon);
}

std::string four_decimals(double x) { return _Str(_Int(x * 10000) / 10000); }

void show_position() {
    _Text("label_p12", "GPS #" + _Str(_n_GPS_Received) + " " + four_decimals(_Global_Lat) + " , " +
                           four_decimals(_Global_Lon));
}

// Zones and settings of the place before may not hold here. Zones that are still on their way are looked up
// for the position at which they arrive.
void ask_for_rules_of_place() {
    // With `Settings_Ready` cleared, the next pass through the end of
    // `Execute_Location_Functionality` asks for the zones again.
    _First_Global_GeoFence_Assigned = false;
    if (_GeoFences_Retrieved) Settings_Ready = false;
}

void begin_at_new_place() {
    if (_Pick_Value(_Read_From_Disk("$D_Current_Location.txt"), 1) != no_address_yet) return;
    _Delete_File("$D_Current_Location.txt");
    isLoaded = false;
}

// ---- what is believed of a receiver

bool tells_nothing(const engine::LocationEvent& event) {
    return !event.error.empty() || (event.latitude == 0 && event.longitude == 0);
}

struct Sight {
    double lat, lon, at_ms;  // by engine::lasting_ms()
    double metres = 0;       // that it may be off
};

// Whether one could have come from one sight to the other in the time between. Ten seconds apart
// and each 50 metres off, they may lie 0.3 + 0.07 * 10 = 1 km from each other. Without a first
// sight the answer is no.
bool leads_to(const std::optional<Sight>& from, const Sight& to) {
    constexpr double wavers_km = 0.3, fastest_km_per_s = 0.07;  // of cars and trains
    return from && _Geo_Distance(from->lat, from->lon, to.lat, to.lon) <=
                       std::max(wavers_km, (from->metres + to.metres) / 1000) +
                           fastest_km_per_s * (to.at_ms - from->at_ms) / 1000;
}

// One after the other. A jump that no car makes counts once the receiver says it again.
struct Sights {
    std::optional<Sight> latest, outlier;

    // Say a reading lies 5 km off a second after the last: it is refused, but remembered as the
    // outlier. If the next one lies near that outlier, it is taken and becomes the latest. If it
    // fits the old place instead, that goes on and the outlier is forgotten.
    bool take(const Sight& now) {
        const bool is_jump = latest && !leads_to(latest, now) && !leads_to(outlier, now);
        if (is_jump) return outlier = now, false;
        latest = now;
        outlier.reset();
        return true;
    }
};
Sights exact, best;

bool is_believable(const engine::LocationEvent& event) {
    constexpr double oldest_seconds = 60, coarsest_metres = 500;
    // `take` changes what is remembered, so it comes last: a reading that is too old or too coarse
    // leaves no trace in `exact`.
    return event.age <= oldest_seconds && event.accuracy <= coarsest_metres &&
           exact.take({event.latitude, event.longitude, engine::lasting_ms()});
}

// From an exact place a car may have taken him further by now than a rough one may be off.
bool tells_more(const Sight& now, const Sight& known) {
    constexpr double wavers_metres = 50, car_metres_per_ms = 0.02;
    // After a place known to 10 metres, a reading at the same moment may be off by 60 metres at
    // most. A minute later 10 + 50 + 0.02 * 60000 = 1260 metres will do.
    return now.metres <= known.metres + wavers_metres + car_metres_per_ms * (now.at_ms - known.at_ms);
}

void look_for_whereabouts(const engine::LocationEvent& event) {
    // Dated back by its age, so a reading that comes late is compared by when it was true.
    const Sight now{event.latitude, event.longitude, engine::lasting_ms() - 1000 * event.age, event.accuracy};
    const bool is_news = !best.latest || tells_more(now, *best.latest);
    if (is_news && best.take(now)) whereabouts_listeners.tell();
}

// Fares, fees, currency and plans of another area hold as soon as he is there.
void check_area() {
    static std::string area;
    const std::string here = work_zone();
    // The exchange stores the new area before comparing, so each crossing is handled once.
    if (std::exchange(area, here) == here || here == _Current_Global_GeoFence) return;
    begin_at_new_place();
    if (!settings_hold()) return ask_for_rules_of_place();
    _Current_Global_GeoFence = here;  // he has been there before, or stands on the border
}

void take_map_centre() {
    if (_VirtualGPS_Set_ON) return;
    waits_at_map_centre = true;
    GPS_Type_Detected = "Virtual GPS";
    _Text("label_temp_lat2", _Str(_Default_Lat));
    _Text("label_temp_lon2", _Str(_Default_Lon));
    Execute_Location_Functionality(_Default_Lat, _Default_Lon, 0);
}

// Paused while it decides, and resumed only if another wait is due. Counted from 0, the third
// tick, after about three seconds, takes the map centre.
void timercode_waiting_for_gps_timer_listener() {
    constexpr double patience = 3;
    ++nTimes_Wait_for_GPS;
    _Timer_Pause(timercode_waiting_for_gps);
    if (_Global_Lat != 0 || _Global_Lon != 0) return;
    if (nTimes_Wait_for_GPS >= patience) return take_map_centre();
    _Timer_Resume(timercode_waiting_for_gps);
}

void hear_location(const engine::LocationEvent& event) {
    // An error goes straight on, past all filters, so that the loss of the receiver is shown.
    if (tells_nothing(event)) return form0_Portrait_location(event);
    if (!_VirtualGPS_Set_ON) look_for_whereabouts(event);
    if (!is_believable(event)) return;
    applied_at = engine::lasting_ms();  // also where it hasn't moved
    constexpr double metres_per_degree = 111 * 1000;
    const double moved = metres_per_degree * _Distance_Between_Two_Points(event.latitude, event.longitude,
                                                                          _location_threshold_prev_lat,
                                                                          _location_threshold_prev_lon);
    // The place compared with changes only when a reading is applied, so small steps add up. With
    // a threshold of 10 metres and steps of 4 in one direction, the third one passes.
    if (moved < _location_threshold) return;
    form0_Portrait_location(event);
    _location_threshold_prev_lat = event.latitude;
    _location_threshold_prev_lon = event.longitude;
}

}  // namespace

void start_location() {
    // The timer has to exist before readings begin, since the first real one pauses it.
    _Location_Threshold(0);
    work_for(nobody, [] {
        timercode_waiting_for_gps = _Timer_Create(1000, timercode_waiting_for_gps_timer_listener, 0);
    });
    engine::location_start(hear_location);
}

std::optional<double> position_age() {
    if (waits_at_map_centre || (_Global_Lat == 0 && _Global_Lon == 0)) return std::nullopt;
    return (engine::lasting_ms() - applied_at) / 1000;
}

bool position_is_known() {
    constexpr double long_silence_seconds = 600;
    // No age at all counts as the full ten minutes, and so as unknown.
    return position_age().value_or(long_silence_seconds) < long_silence_seconds;
}

bool needs_real_position() {
    if (GPS_Type_Detected == "Real GPS") return false;
    _Msgbox(_Word("Your location is disabled"),
            _Word("Please close the App completely and go to your phone settings to turn on your location "
                  "(GPS)."));
    return true;
}

void keep_first_place() {
    if (_Exists("$D_Current_Location.txt")) return;
    const std::string& s = field_separator;
    // The first field is the text that `begin_at_new_place` looks for; latitude and longitude
    // follow, and the rest stay empty.
    keep_latest("$D_Current_Location.txt",
                no_address_yet + s + _Str(_Global_Lat) + s + _Str(_Global_Lon) + s + s + s + s);
}

void _Location_Threshold(double metres) {
    _location_threshold = metres;
    // Forgetting the last place lets the next believable reading pass, rather than wait for a
    // move.
    _location_threshold_prev_lat = _location_threshold_prev_lon = 1000;
}

void on_position(std::function<void()> listener) { listeners.add(std::move(listener)); }

std::optional<Whereabouts> whereabouts() {
    if (!best.latest) return std::nullopt;
    const Sight& known = *best.latest;
    return Whereabouts{known.lat, known.lon, known.metres, (engine::lasting_ms() - known.at_ms) / 1000};
}
void on_whereabouts(std::function<void()> listener) { whereabouts_listeners.add(std::move(listener)); }

void form0_Portrait_location(const engine::LocationEvent& event) {
    const bool is_lost = tells_nothing(event);
    if (_VirtualGPS_Set_ON || (waits_at_map_centre && is_lost))
        return show_state(_Word("Virtual GPS"), "...", "...");
    if (is_lost) {
        GPS_Type_Detected = "GPS Fail";
        return show_state(_Word("Real GPS - Not Connecting"), "...", "...");
    }
    GPS_Type_Detected = "Real GPS";
    if (std::exchange(waits_at_map_centre, false)) {
        ask_for_rules_of_place();
        begin_at_new_place();
    }
    _Timer_Pause(timercode_waiting_for_gps);
    show_state(_Word("Real GPS - Connected"), event.latitude, event.longitude);
    Execute_Location_Functionality(event.latitude, event.longitude, event.heading);
}

void Execute_Location_Functionality(const Value& lat, const Value& lon, const Value& heading) {
    if (_Val(lat) == 0 && _Val(lon) == 0) return;
    _Global_Lat = _Val(lat);
    _Global_Lon = _Val(lon);
    _Global_Ang = _Val(heading);
    applied_at = engine::lasting_ms();
    // A tester's position replaces the best one outright: a leap across the world is no jump here.
    if (_VirtualGPS_Set_ON) best = {Sight{_Global_Lat, _Global_Lon, applied_at}, std::nullopt};
    ++_n_GPS_Received;
    if (start_screens_show()) show_position();
    keep_first_place();
    listeners.tell();
    if (_VirtualGPS_Set_ON) whereabouts_listeners.tell();
    // Set after the listeners were told, so during the first position they still find it false.
    _First_GPS_Position_Retrieved = true;
    // Must come before the test of `Settings_Ready`, which it may clear: the new area is then
    // loaded in this same pass.
    if (_GeoFences_Retrieved) check_area();
    if (Settings_Ready) return;
    // Set when the loading is asked for, not when it is done, so that positions arriving meanwhile
    // don't ask again.
    Settings_Ready = true;
    Get_GeoFences();
}

}  // namespace app
