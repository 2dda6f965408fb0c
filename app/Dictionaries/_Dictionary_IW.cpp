// Hebrew
#include "app/Dictionaries/dictionaries.h"

namespace app {

void _Set_Dictionary_IW() {
    add_words({
    });
}

}  // namespace app
