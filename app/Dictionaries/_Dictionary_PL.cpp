// Polish
#include "app/Dictionaries/dictionaries.h"

namespace app {

void _Set_Dictionary_PL() {
    add_words({
    });
}

}  // namespace app
