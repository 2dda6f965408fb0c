// Russian
#include "app/Dictionaries/dictionaries.h"

namespace app {

void _Set_Dictionary_RU() {
    add_words({
    });
}

}  // namespace app
