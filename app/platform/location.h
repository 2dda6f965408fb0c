#pragma once
#include <functional>
#include <optional>
#include <string>

#include "app/values/value.h"
#include "engine/location.h"

// The one position that every screen reads (_Global_Lat, _Global_Lon, _Global_Ang), and whether it still
// holds. Receivers fall silent in a garage, jump for a second, and begin with yesterday's place. What is too
// old, too coarse or a jump that no car makes is not taken over, until the receiver says it again.
namespace app {

// What "$D_Current_Location.txt" holds in place of an address until the user chooses one.
inline constexpr const char* no_address_yet = "Touch here to Select your Current Address";

// Follows the device's position from now on, and takes the brand's map centre when none comes. That stand-in
// ends with the first real position, for which zones, settings and stores are loaded again. The testers'
// switch (`_VirtualGPS_Set_ON`) keeps real positions out as long as it is on.
void start_location();

// Applies one position, real or virtual: it is shown, and handed to the listeners of on_position(). The first
// one of a run, and the first one after `Settings_Ready` was cleared, loads zones and settings. (0, 0) is
// none.
void Execute_Location_Functionality(const Value& lat, const Value& lon, const Value& heading);
void form0_Portrait_location(const engine::LocationEvent&);
// Seconds since the device was there; none while the map's centre stands in for it.
std::optional<double> position_age();
// False after ten minutes of silence: nobody is fetched, charged or searched where he was before.
bool position_is_known();
// True while the device gives no position of its own: the user is told how to change that.
bool needs_real_position();
// Keeps the position as the place where rides start and orders arrive, unless one is kept already.
void keep_first_place();
// Metres between two positions that are taken over.
void _Location_Threshold(double metres);

// Called for every position that is applied. Enter a listener once; it looks itself whether the position
// matters now.
void on_position(std::function<void()> listener);

// Where to look for somebody in danger: the best that the receiver has told, also what is too old or too
// coarse for all else. None while it has told nothing at all.
struct Whereabouts {
    double lat, lon;
    double metres;  // that it may be off; 0: the receiver doesn't say
    double age;     // in seconds
};
std::optional<Whereabouts> whereabouts();
void on_whereabouts(std::function<void()> listener);  // called whenever they are renewed

}  // namespace app
