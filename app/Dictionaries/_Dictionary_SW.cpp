// Swahili
#include "app/Dictionaries/dictionaries.h"

namespace app {

void _Set_Dictionary_SW() {
    add_words({
    });
}

}  // namespace app
