#include "app/Dictionaries/dictionaries.h"

namespace app {

// The screens are written in English.
void _Set_Dictionary_EN() {}

}  // namespace app
