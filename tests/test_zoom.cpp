/*
 * Checks the steps of the map's zoom, whose state is two globals: the level of the tiles and a
 * digital zoom on top. The tests overwrite both, so each sets its own starting point.
 */
#include "app/platform/zoom.h"

#include <gtest/gtest.h>

#include "app/values/globals.h"

using namespace app;

namespace {

using Step = std::pair<double, double>;
Step shown() { return {_Map_Tiles_Level, _Map_Digital_Zoom}; }

TEST(Zoom, ClimbsNineStepsAndStaysAtBothEnds) {
    const Step steps[] = {{11, 1},   {11, 1.5}, {13, 1},   {13, 1.5}, {15, 1},
                          {15, 1.5}, {17, 1},   {17, 1.5}, {17, 2}};
    begin_zoom();
    // The first step in shows entry 5, so begin_zoom starts at entry 4, (15, 1). The repeated 8 is
    // a step in at the top that changes nothing.
    for (int i : {5, 6, 7, 8, 8}) {
        zoom_in();
        EXPECT_EQ(shown(), steps[i]);
    }
    for (int i : {7, 6, 5, 4, 3, 2, 1, 0, 0}) {
        zoom_out();
        EXPECT_EQ(shown(), steps[i]);
    }
}

TEST(Zoom, KeepsWhatIsNoStepButLeadsUpFromBelow) {
    // Level 16 lies between two steps and must not be drawn to 15 or 17.
    std::tie(_Map_Tiles_Level, _Map_Digital_Zoom) = Step(16, 1);
    zoom_in();
    zoom_out();
    EXPECT_EQ(shown(), Step(16, 1));
    _Map_Tiles_Level = 9;
    zoom_out();
    EXPECT_EQ(shown(), Step(9, 1));
    // Below the first step the level rises by one at a time, from 9 over 10 to 11, and goes on
    // from there by the usual steps.
    for (const Step& step : {Step(10, 1), Step(11, 1), Step(11, 1.5)}) {
        zoom_in();
        EXPECT_EQ(shown(), step);
    }
}

}  // namespace
