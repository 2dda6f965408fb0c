// Uzbek
#include "app/Dictionaries/dictionaries.h"

namespace app {

void _Set_Dictionary_UZ() {
    add_words({
    });
}

}  // namespace app
