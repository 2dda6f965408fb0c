// Writes the header of a statement file: one enciphered constant per statement, under the statement's name.
// Usage: statements screens/ride/ride.sql build/generated/ride.sql.h
#include <iostream>

#include "app/values/build_settings.h"
#include "app/values/encoding.h"
#include "tools/statement_file.h"

namespace {

// Two keys of 40 decimal digits that belong to this statement, the same at every build.
std::string key(const std::string& statement, const std::string& role) {
    std::string digits;
    for (const unsigned char c : app::_Sha256(role + statement).substr(0, 40))
        digits += static_cast<char>('0' + c % 10);
    return digits;
}

// A marker outside quotes would make the value part of the statement, and the server knows the statement by
// all that stands outside quotes.
void check_markers(const std::string& file, const StatementBlock& block) {
    auto refuse = [&](const std::string& why) {
        throw std::runtime_error(file + ": " + block.name + ": " + why);
    };
    bool quoted = false;
    for (size_t i = 0; i < block.text.size(); ++i) {
        if (block.text[i] == '\'') quoted = !quoted;
        if (!quoted && block.text.compare(i, 2, "@@") == 0) refuse("a marker stands outside single quotes");
    }
    if (quoted) refuse("a single quote is missing");
}

std::string constant(const StatementBlock& block) {
    const std::string key1 = key(block.name, "1"), key2 = key(block.name, "2");
    return "constexpr Statement " + block.name + "{\n    \"" +
           app::_dEnc(app::_Enc_base64(block.text), key1, key2) + "\",\n    \"" + key1 + "\", \"" + key2 +
           "\"};\n";
}

// "tickets_41368_36545" is asked for as tickets_41368 and as tickets_36545.
std::string numbered_constants(const StatementBlock& block, const std::vector<std::string>& numbers) {
    const app::build::KeyPair keys = app::build::script_statement_keys;
    const std::string words = block.name.substr(0, block.name.find_first_of("0123456789"));
    std::string text;
    for (const std::string& number : numbers)
        text += "constexpr NumberedStatement " + words + number + "{\"" + number + "\",\n    \"" +
                app::script_code(block.text, keys.first, keys.second) + "\"};\n";
    return text;
}

std::string header(const std::string& file) {
    std::string text = "#pragma once\n#include \"app/values/statement.h\"\n\nnamespace app::sql {\n";
    for (const StatementBlock& block : read_statement_file(file)) {
        check_markers(file, block);
        const std::vector<std::string> numbers = numbers_of(block);
        text += "\n// " + block.purpose + "\n" +
                (numbers.empty() ? constant(block) : numbered_constants(block, numbers));
    }
    return text + "\n}  // namespace app::sql\n";
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 3) {
        std::cerr << "usage: statements FILE.sql HEADER\n";
        return 2;
    }
    try {
        const std::string text = header(arguments[1]);
        std::ofstream file(arguments[2], std::ios::trunc);
        if (!(file << text).flush())
            throw std::runtime_error(std::string(arguments[2]) + ": can't be written");
    } catch (const std::exception& fault) {
        std::cerr << fault.what() << "\n";
        std::filesystem::remove(arguments[2]);
        return 1;
    }
}
