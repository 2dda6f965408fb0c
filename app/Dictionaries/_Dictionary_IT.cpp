// Italian
#include "app/Dictionaries/dictionaries.h"

namespace app {

void _Set_Dictionary_IT() {
    add_words({
    });
}

}  // namespace app
