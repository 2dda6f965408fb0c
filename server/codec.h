#pragma once
#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace server {

// Nothing when the text holds anything but base64; missing "=" at the end is forgiven.
std::optional<std::string> base64_decode(std::string_view text);

// "{name:value}{name:value}..."; a value never holds "}".
std::map<std::string, std::string> pairs_of(const std::string& text);

// 64 lower-case hexadecimal digits.
std::string sha256(std::string_view bytes);

// Codes, tokens and references come from the system's random source.
std::string random_digits(int count);
std::string random_token();  // 32 hexadecimal digits

// Compares secrets in a time that does not tell where they differ.
bool same_secret(std::string_view a, std::string_view b);

}  // namespace server
