#pragma once
#include <nlohmann/json.hpp>
#include <string>

namespace server {

// Discarded when the text is no JSON. What is nested deeper than any request needs is left out: to copy or
// write it could exhaust the stack.
inline nlohmann::json read_json(const std::string& text) {
    constexpr int deepest = 20;
    const auto keep = [](int depth, nlohmann::json::parse_event_t, nlohmann::json&) {
        return depth < deepest;
    };
    return nlohmann::json::parse(text, keep, false);
}

}  // namespace server
