// Arabic
#include "app/Dictionaries/dictionaries.h"

namespace app {

void _Set_Dictionary_AR() {
    add_words({
    });
}

}  // namespace app
