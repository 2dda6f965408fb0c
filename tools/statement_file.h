#pragma once
#include <algorithm>
#include <cctype>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <stdexcept>
#include <string>
#include <vector>

// The SQL statements of a screen stand in a file beside it:
//
//   -- user_by_email: the user with this e-mail
//   SELECT ID, FULL_NAME FROM Users
//   WHERE EMAIL='@@Email@@'
//
// A block begins with a line "-- name: what it answers", not indented, and lasts to the next such line. App,
// server and tests read these files through this header only, so that all three mean the same text.

struct StatementBlock {
    std::string name, purpose, text;
};

namespace statement_file_details {

inline std::string trimmed(const std::string& line) {
    const char* blanks = " \t\r\n";
    const size_t first = line.find_first_not_of(blanks);
    if (first == std::string::npos) return "";
    return line.substr(first, line.find_last_not_of(blanks) - first + 1);
}

// The length of the name in a heading line, 0 when the line is none.
inline size_t heading_name_length(const std::string& line) {
    if (line.compare(0, 3, "-- ") != 0) return 0;
    size_t end = 3;
    auto is_name_part = [](unsigned char c) { return std::isalnum(c) || c == '_'; };
    while (end < line.size() && is_name_part(line[end])) ++end;
    return end < line.size() && line[end] == ':' ? end - 3 : 0;
}

}  // namespace statement_file_details

// The numbers at the end of a name, by which some statements are asked for: "tickets_41368_36545".
inline std::vector<std::string> numbers_of(const StatementBlock& block) {
    std::vector<std::string> numbers;
    std::istringstream parts(block.name);
    for (std::string part; std::getline(parts, part, '_');)
        if (!part.empty() && part.find_first_not_of("0123456789") == std::string::npos)
            numbers.push_back(part);
    return numbers;
}

// The statements of one file, in their order. Indentation, empty lines and comment lines are left out of the
// texts. Throws std::runtime_error, with file and line, when the file is not in this form.
inline std::vector<StatementBlock> read_statements(std::istream& file, const std::string& path) {
    using namespace statement_file_details;
    std::vector<StatementBlock> blocks;
    std::string raw;
    for (int number = 1; std::getline(file, raw); ++number) {
        auto refuse = [&](const std::string& why) {
            throw std::runtime_error(path + ":" + std::to_string(number) + ": " + why);
        };
        const std::string line = trimmed(raw);
        if (const size_t length = heading_name_length(raw)) {
            const std::string name = line.substr(3, length);
            if (std::isdigit(static_cast<unsigned char>(name[0]))) refuse("a name begins with a letter");
            for (const StatementBlock& block : blocks)
                if (block.name == name) refuse("the name " + name + " is taken");
            blocks.push_back({name, trimmed(line.substr(3 + length + 1)), ""});
            continue;
        }
        if (line.empty() || line.compare(0, 2, "--") == 0) continue;
        if (blocks.empty()) refuse("a statement needs a line \"-- name: what it answers\" before it");
        std::string& text = blocks.back().text;
        text += text.empty() ? line : "\n" + line;
    }
    for (const StatementBlock& block : blocks)
        if (block.text.empty()) throw std::runtime_error(path + ": " + block.name + " has no statement");
    return blocks;
}

// The same, of a file that lies there.
inline std::vector<StatementBlock> read_statement_file(const std::string& path) {
    std::ifstream file(path);
    if (!file) throw std::runtime_error(path + ": can't be read");
    return read_statements(file, path);
}

// All statement files below a folder, in the order of their paths.
inline std::vector<std::string> find_statement_files(const std::string& folder) {
    std::vector<std::string> found;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
        if (entry.is_regular_file() && entry.path().extension() == ".sql")
            found.push_back(entry.path().string());
    std::sort(found.begin(), found.end());
    return found;
}
