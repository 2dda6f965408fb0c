#pragma once
#include <chrono>
#include <functional>

#include "engine/window.h"

// Lets the event loop run until it is so, however busy the machine is; false after ten minutes in vain.
inline bool wait_until(const std::function<bool()>& is_so) {
    const auto begun = std::chrono::steady_clock::now();
    while (!is_so() && std::chrono::steady_clock::now() - begun < std::chrono::minutes(10)) engine::pump(5);
    return is_so();
}
