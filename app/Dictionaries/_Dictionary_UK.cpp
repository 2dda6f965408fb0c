// Ukrainian
#include "app/Dictionaries/dictionaries.h"

namespace app {

void _Set_Dictionary_UK() {
    add_words({
    });
}

}  // namespace app
