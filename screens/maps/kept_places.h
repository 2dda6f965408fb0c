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

// "Calle Mar 12, Centro" of "Calle Mar 12, Centro, Playa Caribe, ...": who chose the place knows the rest.
std::string short_address(const Place&);

// The 14 texts of two places, as the server and the phones of drivers read them.
std::string geodata_of(const Place& from, const Place& to);

// The user's own two places; without an address where there is none. Each is told apart by its type.
enum class Favourite { home, work };
const char* type_of(Favourite);  // "House", "Work"
Place favourite_place(Favourite);
void keep_favourite(Favourite, const Place&);

// The ten latest places that were chosen on the map, newest first.
Array<Place> recent_places();
void Add_To_History(const Place&);

}  // namespace app
