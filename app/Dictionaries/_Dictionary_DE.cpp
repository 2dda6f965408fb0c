// German
#include "app/Dictionaries/dictionaries.h"

namespace app {

void _Set_Dictionary_DE() {
    add_words({
    });
}

}  // namespace app
