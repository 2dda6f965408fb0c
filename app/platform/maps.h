#pragma once
#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "app/display/objects.h"
#include "app/platform/glide.h"

// Maps that the app draws itself, from pictures of the platform server or of an installed pack.
namespace app {

struct MapView {
    std::string name;                     // registered as it stands
    double x = 0, y = 0;                  // of its centre
    double width = 0, height = 0;         // filled at every rotation
    double latitude = 0, longitude = 0;   // what lies at the centre
    double level = 17;                    // of the pictures; each deeper one shows half as far
    double digital_zoom = 1;              // enlarges the pictures
    double rotation = 0;                  // degrees; minus the heading turns the map with the vehicle
    Glide glide = {};                     // of a car that stays at the centre: the map moves along with it
    TouchHandler on_touch = {};           // without one, touches go to what lies below
    std::function<void()> on_ready = {};  // the map stands: time to place markers and bring controls to front
    std::string scene = "";
};

// Builds a map in the active display. One of the same name stays, with all that lies on it, until the new one
// can take its place: at once when the device has the pictures. on_ready comes in any case, never before
// this call returns; places without a picture stay blank until one comes.
Object _Create_Map2(const MapView&);
void _Remove_Map(const std::string& name);

// Markers and lines lie on the map of that name and go with it; without such a map nothing happens. Markers
// are registered as "img_rectangle_<map>_m_<name>", and one of the same name is replaced.
Object _Create_Map_Rectangle(const std::string& map, const std::string& name, double latitude,
                             double longitude, double width, double height, const std::string& image,
                             TouchHandler began = {}, TouchHandler moved = {}, TouchHandler ended = {},
                             const std::string& scene = "");
Object _Create_Map_Animation(const std::string& map, const std::string& name, const std::string& sheet,
                             double latitude, double longitude, double width, double height, int columns,
                             int rows, double time, int frame_count, int start = 1, int count = 0);
// A whole route, registered as "line_<map>_<name>_". Where none of it lies on the map, nothing is made.
using MapWay = std::vector<std::pair<double, double>>;  // latitudes and longitudes
Object _Create_Map_Line(const std::string& map, const std::string& name, const MapWay&, const engine::Color&,
                        double width, const std::string& scene = "");

// A car as a marker that moves by itself.
void _Show_Car(const std::string& map, const std::string& name, const Glide&, double heading);

// The vehicles online within `radius` metres, as markers on a map of the screen with that code. Type "" is
// every type. Called again and again, it moves the markers; a new map of the name has them at once.
void Get_Multiple_CarsNearby(const std::string& vehicle_type, double lat, double lon, double radius,
                             const std::string& map, const std::string& scene);

// A map over the current screen with a marker at (vLat, vLon) and _Current_Address below it. Its close button
// img_Cancel_Map removes it, then calls on_close.
inline double vLat = 0, vLon = 0;
inline std::string _Current_Address;
void _Display_Customer_Map(std::function<void()> on_close = {});
void _Remove_Customer_Map();

}  // namespace app
