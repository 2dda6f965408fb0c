#include "app/platform/glide.h"

#include <algorithm>

#include "engine/clock.h"

namespace app {

bool Glide::go_on_to(engine::Point seen_at) {
    constexpr double longest_ms = 6000;  // phones tell their places every five seconds or more often
    constexpr double longer = 1.1;       // than the last pause: news that are a little late find it moving
    if (has_begun_ && seen_at.x == to_.x && seen_at.y == to_.y) return false;
    const double now = engine::now_ms();
    from_ = has_begun_ ? place() : seen_at;
    lasts_ms_ = has_begun_ ? std::min(longer * (now - heard_at_), longest_ms) : 0;
    to_ = seen_at;
    heard_at_ = now;
    return has_begun_ = true;
}

double Glide::ms_left() const { return std::max(heard_at_ + lasts_ms_ - engine::now_ms(), 0.0); }

engine::Point Glide::place() const {
    if (ms_left() == 0) return to_;
    const double left = ms_left() / lasts_ms_;
    return {to_.x + (from_.x - to_.x) * left, to_.y + (from_.y - to_.y) * left};
}

}  // namespace app
