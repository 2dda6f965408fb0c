// Japanese
#include "app/Dictionaries/dictionaries.h"

namespace app {

void _Set_Dictionary_JA() {
    add_words({
    });
}

}  // namespace app
