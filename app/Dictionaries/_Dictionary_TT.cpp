// Tatar
#include "app/Dictionaries/dictionaries.h"

namespace app {

void _Set_Dictionary_TT() {
    add_words({
    });
}

}  // namespace app
