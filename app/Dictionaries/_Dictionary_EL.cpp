// Greek
#include "app/Dictionaries/dictionaries.h"

namespace app {

void _Set_Dictionary_EL() {
    add_words({
    });
}

}  // namespace app
