// Chinese
#include "app/Dictionaries/dictionaries.h"

namespace app {

void _Set_Dictionary_ZH() {
    add_words({
    });
}

}  // namespace app
