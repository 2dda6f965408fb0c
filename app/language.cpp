/*
 * Passes on the language code that the engine reports, unchanged.
 */
#include "app/language.h"

#include "engine/system.h"

namespace app {

std::string _System_Language_Code() { return engine::language_code(); }

}  // namespace app
