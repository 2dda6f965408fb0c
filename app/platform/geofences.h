#pragma once
#include <functional>
#include <string>
#include <vector>

#include "app/values/record.h"
#include "app/values/value.h"

// Service areas ("work zones") and the zones of fixed fares, as polygons. Both sets are loaded at the start
// and stay in memory.
namespace app {

struct Corner {
    double x = 0, y = 0;  // longitude and latitude
};
using Polygon = std::vector<Corner>;

// True well inside a simple polygon, false well outside.
bool _Point_In_Polygon(double x, double y, const Polygon&);

struct GeoFence {
    std::string name;
    double area = 0;  // square kilometres
    bool main = false;
    Polygon corners;
};

// A set of zones as the server answered it. An answer without rows changes nothing.
class GeoFences {
  public:
    void take(const Record&);
    int count() const { return int(fences_.size()); }
    // The largest or smallest zone that holds the point; of equal ones the first. ("", 0) when none does.
    struct Found {
        std::string name;
        double area = 0;
    };
    Found find(double lat, double lon, bool largest, bool main_only) const;

  private:
    std::vector<GeoFence> fences_;
};

// The corners of a zone, written as "[1]=-87.20;[2]=20.55^[1]=-86.98;[2]=20.55^...".
Polygon read_corners(const std::string& text);

inline std::string _Current_Global_GeoFence;  // the largest main zone that held the first position
inline bool _First_Global_GeoFence_Assigned = false, _GeoFences_Retrieved = false;

void Get_GeoFences();  // and after them the settings
// And the surcharge zones. While both aren't known as they are now, nobody can tell what a ride costs.
void Get_GeoFences_fixed_rates(std::function<void()> on_end = {});
bool fare_zones_are_known();

// `main_only` "T" asks among main areas only.
GeoFences::Found _Find_GeoFence(double lat, double lon, bool largest, const std::string& main_only = "F");
// The service area of a point, or of the user's position; "" outside all of them. What is bought there goes
// by its settings.
std::string work_zone(double lat, double lon);
std::string work_zone();
GeoFences::Found _Find_GeoFence_Fixed_Rates(double lat, double lon, bool largest,
                                            const std::string& main_only = "F");

struct Surcharge {
    std::string name;
    double rate = 0;
};
// The surcharge for a ride that begins ("PickUp") or ends ("DropOff") at the point.
Surcharge _Find_GeoZone_Surcharge(double lat, double lon, const std::string& kind);

}  // namespace app
