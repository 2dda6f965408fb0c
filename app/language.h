#pragma once
#include <string>

namespace app {

// The device's language as a two-letter code in lower case: "es", "en".
std::string _System_Language_Code();

}  // namespace app
