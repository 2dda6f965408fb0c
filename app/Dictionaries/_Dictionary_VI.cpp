// Vietnamese
#include "app/Dictionaries/dictionaries.h"

namespace app {

void _Set_Dictionary_VI() {
    add_words({
    });
}

}  // namespace app
