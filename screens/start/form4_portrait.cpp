// Home: the map and store portal, to which almost every flow returns.
#include "app/runtime.h"

namespace app::form4 {

static void form4_Portrait_scene_beforeLoad() { _Create_Floating_Tabbar(1); }

static const Screen screen{{.number = 4, .before_load = form4_Portrait_scene_beforeLoad}};

}  // namespace app::form4
