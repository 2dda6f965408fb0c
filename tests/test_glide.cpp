#include "app/platform/glide.h"

#include <gtest/gtest.h>

#include "engine/clock.h"

using app::Glide;

namespace {

struct News {
    double after_ms, seen_at;  // degrees, of latitude and longitude alike
    double shown_then;         // where the car is shown when they come
};

void expect_shown(const Glide& car, double place) {
    EXPECT_NEAR(car.place().x, place, 1e-9);
    EXPECT_NEAR(car.place().y, place, 1e-9);
}

TEST(Glide, DrivesOnUntilTheNextNews) {
    engine::clock_hold();
    Glide car;
    EXPECT_FALSE(car.has_begun());
    car.go_on_to({10, 10});
    expect_shown(car, 10);
    // News that come as late as the last ones find the car moving, and later ones find it where it was seen.
    for (const News& news : {News{5000, 21, 10}, {5000, 32, 20}, {5000, 40, 30.909090909}, {7000, 50, 40}}) {
        engine::clock_advance(news.after_ms);
        expect_shown(car, news.shown_then);
        EXPECT_TRUE(car.go_on_to({news.seen_at, news.seen_at}));
        expect_shown(car, news.shown_then);
        EXPECT_FALSE(car.go_on_to({news.seen_at, news.seen_at})) << "the same again is no news";
    }
}

TEST(Glide, StandsWhereTheNewsStayAway) {
    engine::clock_hold();
    Glide car;
    car.go_on_to({10, 10});
    engine::clock_advance(60000);  // at a red light
    car.go_on_to({16, 16});
    engine::clock_advance(3000);
    expect_shown(car, 13);
    engine::clock_advance(3000);
    expect_shown(car, 16);
    EXPECT_EQ(car.ms_left(), 0);
    engine::clock_advance(60000);
    expect_shown(car, 16);
}

}  // namespace
