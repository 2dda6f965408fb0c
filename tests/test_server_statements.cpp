// Every statement that the app sends, against the server's tables and against the code that sends it.
#include <gtest/gtest.h>
#include <sqlite3.h>

#include <filesystem>
#include <map>
#include <memory>
#include <regex>
#include <set>
#include <sstream>

#include "server/functions.h"
#include "server/schema.h"
#include "tools/statement_file.h"

namespace {

using Names = std::set<std::string>;

class Statements : public testing::Test {
  protected:
    static void SetUpTestSuite() {
        std::filesystem::create_directories(folder());
        const std::string file = folder() + "/platform.db";
        server::open_platform(file);
        sqlite3_open(file.c_str(), &connection);
        server::add_functions(connection);
    }
    static void TearDownTestSuite() {
        sqlite3_close(connection);
        std::filesystem::remove_all(folder());
    }
    static std::string folder() { return testing::TempDir() + "statements_" + std::to_string(getpid()); }

    // The columns that the statement answers. Throws the reason when it can't be run, or when two columns
    // have the same name.
    static Names columns_of(const std::string& text) {
        Names answered;
        for (const char* rest = text.c_str(); *rest;) {
            sqlite3_stmt* command = nullptr;
            if (sqlite3_prepare_v2(connection, rest, -1, &command, &rest) != SQLITE_OK)
                throw std::runtime_error(sqlite3_errmsg(connection));
            const std::unique_ptr<sqlite3_stmt, decltype(&sqlite3_finalize)> prepared(command,
                                                                                      sqlite3_finalize);
            Names names;
            for (int column = 0; column < sqlite3_column_count(command); ++column) {
                std::string name = sqlite3_column_name(command, column);
                for (char& c : name) c = static_cast<char>(std::toupper(static_cast<unsigned char>(c)));
                if (!names.insert(name).second) throw std::runtime_error("two columns are named " + name);
            }
            if (!names.empty()) answered = names;  // the last SELECT is answered
        }
        return answered;
    }

    static inline sqlite3* connection = nullptr;
};

std::vector<std::string> files_with(const std::string& ending) {
    std::vector<std::string> files;
    for (const char* room : {"/app", "/screens"}) {
        const std::string folder = std::string(SOURCE_FOLDER) + room;
        if (!std::filesystem::exists(folder)) continue;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
            if (entry.path().extension() == ending) files.push_back(entry.path().string());
    }
    return files;
}

std::string text_of(const std::string& path) {
    std::ostringstream text;
    text << std::ifstream(path).rdbuf();
    return text.str();
}

// The first group of every match.
Names all_matches(const std::string& text, const char* pattern) {
    const std::regex form(pattern);
    Names found;
    for (std::sregex_iterator match(text.begin(), text.end(), form), end; match != end; ++match)
        found.insert((*match)[1]);
    return found;
}

// A query as the code writes it: ... sql::statement, {{"Name", value}}, Response_variable ...
struct Call {
    std::string statement, parameters, response;
};

std::vector<Call> calls_in(const std::string& code) {
    std::vector<Call> calls;
    const std::regex form(R"(sql::(\w+)\s*,\s*)");
    for (std::sregex_iterator match(code.begin(), code.end(), form), end; match != end; ++match) {
        const size_t start = static_cast<size_t>(match->position() + match->length());
        size_t at = start;
        bool quoted = false;
        for (int depth = 0; at < code.size() && (quoted || depth > 0 || code[at] != ','); ++at) {
            if (code[at] == '\\') {
                ++at;
            } else if (code[at] == '"') {
                quoted = !quoted;
            } else if (!quoted) {
                depth += std::string("({[").find(code[at]) != std::string::npos;
                depth -= std::string(")}]").find(code[at]) != std::string::npos;
            }
        }
        std::smatch response;
        const std::string rest = code.substr(std::min(at, code.size()), 200);
        if (std::regex_search(rest, response, std::regex(R"(^,\s*(\w+))")))
            calls.push_back({(*match)[1], code.substr(start, at - start), response[1]});
    }
    return calls;
}

TEST_F(Statements, FitTheTables) {
    for (const std::string& file : files_with(".sql"))
        for (const StatementBlock& block : read_statement_file(file))
            EXPECT_NO_THROW(columns_of(block.text)) << file << ": " << block.name;
}

TEST_F(Statements, GetTheirParametersAndAnswerTheColumnsThatTheCodeReads) {
    std::map<std::string, std::string> statement_files;
    for (const std::string& file : files_with(".sql"))
        statement_files[std::filesystem::path(file).filename().string()] = file;

    std::map<std::string, Names> answered;  // by response variable
    for (const std::string& source : files_with(".cpp")) {
        const std::string code = text_of(source);
        std::map<std::string, std::string> texts;
        for (const std::string& name : all_matches(code, R"re(#include "(\w+\.sql)\.h")re"))
            for (const StatementBlock& block : read_statement_file(statement_files[name]))
                texts[block.name] = block.text;
        for (const Call& call : calls_in(code)) {
            const std::string& text = texts[call.statement];
            for (const std::string& column : columns_of(text)) answered[call.response].insert(column);
            if (call.parameters[0] != '{') continue;  // made elsewhere
            EXPECT_EQ(all_matches(call.parameters, R"re(\{\s*"(\w+)"\s*,)re"),
                      all_matches(text, "@@(\\w+)@@"))
                << source << ": sql::" << call.statement;
        }
    }
    for (const std::string& source : files_with(".cpp")) {
        const std::string code = text_of(source);
        for (const auto& [response, columns] : answered)
            for (const std::string& column :
                 all_matches(code, ("\\b" + response + R"re(\.DB_REC\["(\w+)"\])re").c_str()))
                EXPECT_TRUE(columns.count(column))
                    << source << ": " << response << " has no column " << column;
    }
}

}  // namespace
