/*
 * Reads and writes whole files as bytes, writing first to a temporary neighbour that is then
 * renamed.
 */
#include "server/disk.h"

#include <unistd.h>

#include <atomic>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <stdexcept>

namespace server {

std::optional<std::string> read_file(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    if (!file) return std::nullopt;
    std::ostringstream content;
    content << file.rdbuf();
    return std::move(content).str();
}

void write_file(const std::string& path, const std::string& bytes) {
    static std::atomic<int> count = 0;
    std::filesystem::create_directories(std::filesystem::path(path).parent_path());
    // Process id and counter keep writers of the same path apart. Staying in the same folder lets
    // rename work, which can't cross file systems.
    const std::string temporary = path + "." + std::to_string(getpid()) + "." + std::to_string(count++);
    std::ofstream file(temporary, std::ios::binary);
    file << bytes;
    file.close();
    // Closing flushes, so a full disk may show only now, before the old file is replaced.
    if (!file) {
        std::filesystem::remove(temporary);
        throw std::runtime_error("A file can't be written to " + path);
    }
    std::filesystem::rename(temporary, path);
}

}  // namespace server
