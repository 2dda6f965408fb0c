// Turkish
#include "app/Dictionaries/dictionaries.h"

namespace app {

void _Set_Dictionary_TR() {
    add_words({
    });
}

}  // namespace app
