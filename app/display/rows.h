#pragma once

namespace app {

// An answer has come: the rows that it lists take the place of those that stand (displays.h), also where the
// answer before it has come in the same moment.
void begin_new_lists();

}  // namespace app
