// Spanish
#include "app/Dictionaries/dictionaries.h"

namespace app {

void _Set_Dictionary_ES() {
    add_words({
    });
}

}  // namespace app
