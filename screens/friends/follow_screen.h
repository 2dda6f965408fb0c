#pragma once
#include "screens/friends/tracked.h"

namespace app {

// Shows on the map where somebody is, until his ride or his alert ends.
void follow(const Tracked&);

}  // namespace app
