#pragma once
#include "engine/object.h"

namespace app {

// How a map shows a car between two news of it: on its way to where it was seen last, for about as long as
// the next news take. So it drives instead of jumping, and stands where they stay away. Places are latitudes
// and longitudes.
class Glide {
  public:
    bool go_on_to(engine::Point seen_at);  // false: the same place again is no news
    engine::Point end() const { return to_; }
    engine::Point place() const;  // at this moment
    double ms_left() const;
    bool has_begun() const { return has_begun_; }

  private:
    engine::Point from_, to_;
    bool has_begun_ = false;
    double heard_at_ = 0, lasts_ms_ = 0;
};

}  // namespace app
