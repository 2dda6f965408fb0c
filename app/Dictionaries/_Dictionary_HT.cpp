// Haitian Creole
#include "app/Dictionaries/dictionaries.h"

namespace app {

void _Set_Dictionary_HT() {
    add_words({
    });
}

}  // namespace app
