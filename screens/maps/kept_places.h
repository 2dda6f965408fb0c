#pragma once
#include <string>

#include "app/values/array.h"
#include "app/values/place.h"

// Places travel between screens, and survive the app's end, as files of the device.
namespace app {

// Where rides start and orders arrive, and where a ride goes to. The origin follows the device until the user
// has chosen one.
inline constexpr const char *origin_file = "$D_Current_Location.txt",
                            *destination_file = "$D_Target_Location.txt";
Place kept_place(const std::string& file);
void keep_place(const std::string& file, const Place&);
Place ride_origin();
bool origin_was_chosen();

// "Calle Mar 12, Centro" of "Calle Mar 12, Centro, Playa Caribe, ...": the user knows the rest, as he has
// chosen the place.
std::string short_address(const Place&);

// The 14 texts of two places, as the server and the phones of drivers read them.
std::string geodata_of(const Place& from, const Place& to);

// The user's own two places; without an address where there is none. What he saves holds for him at once, and
// reaches the server however long that takes. Until then his phone knows better than the server.
enum class Favourite { home, work };
Place favourite_place(Favourite);
void save_favourite(Favourite, const Place&);
bool server_lacks_favourite(double user);

// The ten latest places that were chosen on the map, newest first.
Array<Place> recent_places();
void Add_To_History(const Place&);

}  // namespace app
