// Portuguese
#include "app/Dictionaries/dictionaries.h"

namespace app {

void _Set_Dictionary_PT() {
    add_words({
    });
}

}  // namespace app
