/*
 * Loads zones as polygons from the server and finds the one that a position lies in. Three sets
 * are kept: general areas, fixed-rate zones and surcharge zones, each filled from a response of
 * its own that lives as long as the program. Get_GeoFences() loads the areas, then goes on to the
 * app settings; Get_GeoFences_fixed_rates() loads the other two together. The lookups search what
 * was loaded last and give an empty result when nothing fits, so they don't wait for the network.
 */
#include "app/platform/geofences.h"

#include <algorithm>
#include <limits>
#include <memory>
#include <optional>

#include "app/platform/query.h"
#include "app/platform/settings.h"
#include "app/values/dictionary.h"
#include "app/values/globals.h"
#include "app/values/numbers.h"
#include "app/values/text.h"
#include "engine/clock.h"
#include "geofences.sql.h"

namespace app {

// Counts the edges to the right of the point: an odd number means inside. For the square (0,0),
// (4,0), (4,4), (0,4) and the point (1,2), two edges span y = 2; the one at x = 4 lies to the
// right, the one at x = 0 doesn't, so `inside` flips once.
bool _Point_In_Polygon(double x, double y, const Polygon& polygon) {
    bool inside = false;
    // `before` starts at the last corner, which closes the polygon. For an empty one it wraps
    // around, but the loop never runs.
    for (size_t i = 0, before = polygon.size() - 1; i < polygon.size(); before = i++) {
        const Corner &a = polygon[i], &b = polygon[before];
        // One end lies above y and the other doesn't, so a.y and b.y differ and the division below
        // can't be by zero.
        const bool crosses = (a.y > y) != (b.y > y);
        if (crosses && x < (b.x - a.x) * (y - a.y) / (b.y - a.y) + a.x) inside = !inside;
    }
    return inside;
}

// One corner: "[...][1]=x;[...][2]=y". The last index of a path, behind "[" or "~", tells which value it is.
static std::optional<Corner> read_corner(const std::string& text) {
    // Optionals tell a missing coordinate from a real 0.
    std::optional<double> x, y;
    for (const std::string& assignment : _String_to_Table(text, ";")) {
        const double end = _Instr(1, assignment, "]=");
        if (!end) continue;
        const std::string path = _Left(assignment, end - 1);
        // The later of the two signs starts the last index: "[3][1]=2.5" gives the path "[3][1",
        // the index "1" and so x = 2.5.
        const double start = std::max(_InstrRev(_Len(path), path, "["), _InstrRev(_Len(path), path, "~"));
        const std::string index = _Trim(_Mid(path, start + 1, _Len(path)));
        const std::string number = _Trim(_Mid(assignment, end + 2, _Len(assignment)));
        // A value with other characters, such as null, is passed over; the corner then lacks a
        // coordinate and is dropped as a whole.
        const bool is_number =
            !number.empty() && number.find_first_not_of("+-.0123456789eE") == std::string::npos;
        if (!is_number) continue;
        if (index == "1") x = _Val(number);
        if (index == "2") y = _Val(number);
    }
    if (!x || !y) return std::nullopt;
    return Corner{*x, *y};
}

// Corners keep the order of the text, which the edges depend on. Incomplete ones are left out, and
// their neighbours become joined.
Polygon read_corners(const std::string& text) {
    Polygon polygon;
    for (const std::string& piece : _String_to_Table(text, "^"))
        if (const auto corner = read_corner(piece)) polygon.push_back(*corner);
    return polygon;
}

void GeoFences::take(const Record& record) {
    // An answer without rows keeps the fences that are already there.
    if (record.RECORDCOUNT == 0) return;
    fences_.clear();
    for (const Row zone : record)
        fences_.push_back(
            {zone["GEOFENCE"], _Val(zone["AREAKM2"]), zone.is("MAIN_AREA"), read_corners(zone["C"])});
}

// Picks by area among the fences that hold the point: of 10 and 50, `largest` gives 50, otherwise
// 10. Equal areas leave the earlier fence in place.
GeoFences::Found GeoFences::find(double lat, double lon, bool largest, bool main_only) const {
    const GeoFence* best = nullptr;
    for (const GeoFence& fence : fences_) {
        if (main_only && !fence.main) continue;
        // The excluded areas depend on the direction: zero or less can't be the largest, and
        // 999999999 or more can't be the smallest.
        if (largest ? fence.area <= 0 : fence.area >= 999999999) continue;
        if (best && (largest ? fence.area <= best->area : fence.area >= best->area)) continue;
        // The costly test comes last, for fences that would beat the best so far. Longitude is x
        // and latitude is y, as in the stored corners.
        if (!fence.corners.empty() && _Point_In_Polygon(lon, lat, fence.corners)) best = &fence;
    }
    return best ? Found{best->name, best->area} : Found{};
}

// ---- the app's sets

static GeoFences areas, fixed_rates;
struct SurchargeZone {
    std::string name;
    double rate, area;
    bool at_pickup, at_dropoff;
    Polygon corners;
};
static std::vector<SurchargeZone> surcharge_zones;
static Response Resp_Get_GeoFences_Coordinates{"Resp_Get_GeoFences_Coordinates"};
static Response Resp_Get_GeoFences_Coordinates_fixed_rates{"Resp_Get_GeoFences_Coordinates_fixed_rates"};
static Response Resp_Get_Surcharge_Zones{"Resp_Get_Surcharge_Zones"};

static void Get_GeoFences_Coordinates_Failed() {
    ask_for_settings_again(_Word("Network Error - Loading GeoFences Data"), Get_GeoFences);
}

static void Get_GeoFences_Coordinates() {
    if (Resp_Get_GeoFences_Coordinates.failed()) return Get_GeoFences_Coordinates_Failed();
    areas.take(Resp_Get_GeoFences_Coordinates.DB_REC);
    // Runs until a main area has been found. If the position lies in none, the flag stays false
    // and the next load tries again.
    if (_First_GPS_Position_Retrieved && !_First_Global_GeoFence_Assigned) {
        const auto found = areas.find(_Global_Lat, _Global_Lon, true, true);
        _Current_Global_GeoFence = found.name;
        _First_Global_GeoFence_Assigned = !found.name.empty();
    }
    _GeoFences_Retrieved = true;
    // Without these zones rides would cost too little or too much: the server answers again, so ask again.
    if (Resp_Get_GeoFences_Coordinates_fixed_rates.failed() || Resp_Get_Surcharge_Zones.failed())
        Get_GeoFences_fixed_rates();
    Get_App_Settings();
}

void Get_GeoFences() {
    _DB_Retrieve_Light(_Server_URL, sql::geofences, {}, Resp_Get_GeoFences_Coordinates,
                       Get_GeoFences_Coordinates, Get_GeoFences_Coordinates_Failed);
}

// Older than any real time, so in the std::min below a set that hasn't come yet outweighs one that
// has.
constexpr double never = -std::numeric_limits<double>::infinity();
static double rate_zones_came_at = never, surcharge_zones_came_at = never;  // by engine::lasting_ms()
bool fare_zones_are_known() {
    return !is_some_minutes_old(std::min(rate_zones_came_at, surcharge_zones_came_at));
}

static void take_rate_zones() {
    if (Resp_Get_GeoFences_Coordinates_fixed_rates.done()) rate_zones_came_at = engine::lasting_ms();
    fixed_rates.take(Resp_Get_GeoFences_Coordinates_fixed_rates.DB_REC);
}

static void take_surcharge_zones() {
    // Without a finished answer, both the former zones and their time stay. A finished one without
    // rows empties the set, unlike GeoFences::take().
    if (!Resp_Get_Surcharge_Zones.done()) return;
    surcharge_zones_came_at = engine::lasting_ms();
    surcharge_zones.clear();
    for (const Row zone : Resp_Get_Surcharge_Zones.DB_REC)
        surcharge_zones.push_back({zone["ZONE_NAME"], _Val(zone["SURCHARGE"]), _Val(zone["AREAKM2"]),
                                   zone.is("PICKUP"), zone.is("DROPOFF"), read_corners(zone["C"])});
}

void Get_GeoFences_fixed_rates(std::function<void()> on_end) {
    // Both callbacks share one counter, which goes from 2 to 1 to 0, so on_end runs once, after
    // the later answer, whichever that is. Each set is taken in before the count, so on_end finds
    // both handled.
    const auto end_of = [on_end, open = std::make_shared<int>(2)](void (*take)()) {
        return [=] {
            take();
            if (--*open == 0 && on_end) on_end();
        };
    };
    _DB_Retrieve_Light(_Server_URL, sql::fixed_rate_zones, {}, Resp_Get_GeoFences_Coordinates_fixed_rates,
                       end_of(take_rate_zones), either_way);
    _DB_Retrieve_Light(_Server_URL, sql::surcharge_zones, {}, Resp_Get_Surcharge_Zones,
                       end_of(take_surcharge_zones), either_way);
}

GeoFences::Found _Find_GeoFence(double lat, double lon, bool largest, const std::string& main_only) {
    return areas.find(lat, lon, largest, main_only == "T");
}

std::string work_zone(double lat, double lon) { return _Find_GeoFence(lat, lon, true, "T").name; }
std::string work_zone() { return work_zone(_Global_Lat, _Global_Lon); }

GeoFences::Found _Find_GeoFence_Fixed_Rates(double lat, double lon, bool largest,
                                            const std::string& main_only) {
    return fixed_rates.find(lat, lon, largest, main_only == "T");
}

// Where zones overlap, the smallest counts.
Surcharge _Find_GeoZone_Surcharge(double lat, double lon, const std::string& kind) {
    const SurchargeZone* best = nullptr;
    for (const SurchargeZone& zone : surcharge_zones) {
        // Every `kind` other than exactly "PickUp" is treated as a drop-off.
        if (!(kind == "PickUp" ? zone.at_pickup : zone.at_dropoff)) continue;
        if (best && zone.area >= best->area) continue;
        if (_Point_In_Polygon(lon, lat, zone.corners)) best = &zone;
    }
    return best ? Surcharge{best->name, best->rate} : Surcharge{};
}

}  // namespace app
