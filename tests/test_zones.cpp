/*
 * Checks how a point is matched to the zone around it and how a zone's corners are read. The
 * helpers write an answer with five zones, Response reads it, and GeoFences takes its rows and
 * searches them.
 */
#include <gtest/gtest.h>

#include "app/platform/geofences.h"

using namespace app;

namespace {

// A square around (x, y) as the server writes one.
std::string square(double x, double y, double half) {
    std::string text;
    for (const auto& [dx, dy] : {std::pair{-1, -1}, {1, -1}, {1, 1}, {-1, 1}})
        text += (text.empty() ? "" : "^") + std::string("_Coords[4~1]=") + std::to_string(x + dx * half) +
                "; _Coords[4~2]= " + std::to_string(y + dy * half);
    return text;
}

// Region and Twin have the same square and area, so they test a tie, which the first one wins.
// Empty has the largest area but no corners, so it must not be found.
std::string zones_answer() {
    return "V_DB_REC={RECORDCOUNT=5,GEOFENCE={\"City\",\"Region\",\"Twin\",\"Beach\",\"Empty\"},"
           "AREAKM2={\"80\",\"120\",\"120\",\"5\",\"900\"},MAIN_AREA={\"T\",\"T\",\"T\",\"F\",\"T\"},C={\"" +
           square(-87, 20, 1) + "\",\"" + square(-87, 20, 2) + "\",\"" + square(-87, 20, 2) + "\",\"" +
           square(-80, 20, 1) + "\",\"\"}}";
}

TEST(Zones, TheLargestOrSmallestThatHoldsThePointIsFound) {
    Response v{"V"};
    ASSERT_TRUE(v.read_answer(zones_answer()));
    GeoFences zones;
    EXPECT_EQ(zones.find(20, -87, true, true).name, "") << "nothing is loaded yet";
    zones.take(v.DB_REC);
    // A search takes the latitude first, while square() takes the longitude first; the last case
    // swaps them and finds nothing. Latitude 21.5 lies outside City, which ends at 21, but inside
    // Region, which ends at 22.
    const struct {
        double lat, lon;
        bool largest, main_only;
        const char* name;
        double area;
    } cases[] = {{20, -87, true, true, "Region", 120},
                 {20, -87, false, true, "City", 80},
                 {21.5, -87, false, true, "Region", 120},
                 {20, -80, true, true, "", 0},
                 {20, -80, true, false, "Beach", 5},
                 {20, -80, false, false, "Beach", 5},
                 {0, 0, true, false, "", 0},
                 {-87, 20, false, false, "", 0}};
    for (const auto& [lat, lon, largest, main_only, name, area] : cases) {
        const auto found = zones.find(lat, lon, largest, main_only);
        EXPECT_EQ(found.name, name) << lat << "," << lon;
        EXPECT_EQ(found.area, area) << lat << "," << lon;
    }
    zones.take({});
    EXPECT_EQ(zones.count(), 5) << "an answer without rows changes nothing";
}

TEST(Zones, ACornerThatCannotBeReadIsLeftOut) {
    // Corners are separated by "^", and index 1 is x and index 2 is y. The second has no number
    // for y, the third has no y at all, and the empty ones have neither. Three remain, and extra
    // fields in a corner don't matter.
    const Polygon polygon = read_corners(
        "a[1]=-88;a[2]=19^a[1]=-86;a[2]=north^a[1]=-86^b[7]=1;a[1]=-86;a[2]=21;junk^^a[1]=-88;a[2]=21^");
    // An ASSERT, because the lines below read the second corner.
    ASSERT_EQ(polygon.size(), 3u);
    EXPECT_EQ(polygon[1].x, -86);
    EXPECT_EQ(polygon[1].y, 21);
}

}  // namespace
