// Hindi
#include "app/Dictionaries/dictionaries.h"

namespace app {

void _Set_Dictionary_HI() {
    add_words({
    });
}

}  // namespace app
