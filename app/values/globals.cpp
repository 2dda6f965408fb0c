#include "app/values/globals.h"

namespace app {

static std::map<std::string, std::function<void(bool)>>& functions() {
    static std::map<std::string, std::function<void(bool)>> by_name;
    return by_name;
}

void register_function(const std::string& name, std::function<void(bool)> function) {
    functions()[name] = std::move(function);
}

bool run_function(const std::string& name, bool argument) {
    const auto found = functions().find(name);
    if (found == functions().end()) return false;
    found->second(argument);
    return true;
}

}  // namespace app
