// Korean
#include "app/Dictionaries/dictionaries.h"

namespace app {

void _Set_Dictionary_KO() {
    add_words({
    });
}

}  // namespace app
