// Persian
#include "app/Dictionaries/dictionaries.h"

namespace app {

void _Set_Dictionary_FA() {
    add_words({
    });
}

}  // namespace app
