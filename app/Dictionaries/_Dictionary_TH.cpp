// Thai
#include "app/Dictionaries/dictionaries.h"

namespace app {

void _Set_Dictionary_TH() {
    add_words({
    });
}

}  // namespace app
