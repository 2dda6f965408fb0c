#pragma once
#include <string>

#include "app/values/tree.h"

namespace app {

// Objects become fields with names, in their order, arrays lists from 1; missing() when the text isn't JSON.
Tree _Json_to_Array(const std::string& text);
// A tree or a JSON text as indented JSON text; a text that isn't JSON stays as it is.
std::string _Json_Prettify(const Tree& json);

// The parameters of a particle effect among the resources ("smoke"); missing for an unknown one.
Tree _Get_Parameters(const std::string& name);

}  // namespace app
