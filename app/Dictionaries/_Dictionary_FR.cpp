// French
#include "app/Dictionaries/dictionaries.h"

namespace app {

void _Set_Dictionary_FR() {
    add_words({
    });
}

}  // namespace app
