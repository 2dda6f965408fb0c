#pragma once
#include <optional>
#include <string>

namespace server {

// The whole file; nothing when there is none.
std::optional<std::string> read_file(const std::string& path);
// Makes the folders that are missing. Others see the whole file or none, never a part.
void write_file(const std::string& path, const std::string& bytes);

}  // namespace server
