#include "server/statements.h"

#include <filesystem>

#include "server/database.h"
#include "tools/statement_file.h"

namespace server {

namespace {

bool is_blank(char c) { return c == ' ' || c == '\n' || c == '\r' || c == '\t'; }

bool is_marker(const std::string& text) {
    const size_t start = text.find("@@");
    return start != std::string::npos && text.find("@@", start + 2) != std::string::npos;
}

// Reads the quoted text that begins at a position and moves the position behind it.
std::optional<std::string> quoted_text(const std::string& sql, size_t& at) {
    std::string text;
    for (at++; at < sql.size(); at++) {
        if (sql[at] != '\'') {
            text += sql[at];
        } else if (at + 1 < sql.size() && sql[at + 1] == '\'') {
            text += sql[at++];
        } else {
            at++;
            return text;
        }
    }
    return std::nullopt;
}

}  // namespace

std::optional<QuotedTexts> take_apart(const std::string& sql) {
    QuotedTexts result;
    std::string& frame = result.frame;
    for (size_t at = 0; at < sql.size();) {
        if (sql[at] == '\'') {
            std::optional<std::string> text = quoted_text(sql, at);
            if (!text) return std::nullopt;
            result.texts.push_back(std::move(*text));
            frame += "''";
        } else if (!is_blank(sql[at])) {
            frame += sql[at++];
        } else {
            at++;
            if (!frame.empty() && frame.back() != ' ') frame += ' ';
        }
    }
    while (!frame.empty() && (frame.back() == ' ' || frame.back() == ';')) frame.pop_back();
    return result;
}

std::vector<std::string> Statements::add_folder(const std::string& folder) {
    std::vector<std::string> faults;
    if (!std::filesystem::is_directory(folder)) return faults;
    for (const std::string& path : find_statement_files(folder)) {
        try {
            for (const StatementBlock& block : read_statement_file(path)) {
                const std::string fault = add(block.text);
                if (!fault.empty()) faults.push_back(path + ": " + block.name + ": " + fault);
            }
        } catch (const std::runtime_error& error) {
            faults.push_back(error.what());
        }
    }
    return faults;
}

std::string Statements::add(const std::string& text) {
    std::optional<QuotedTexts> parts = take_apart(text);
    if (!parts) return "a quoted text has no end";
    if (parts->frame.find("@@") != std::string::npos) return "a marker stands outside quotes";
    Statement statement;
    std::string& sql = statement.sql;
    for (size_t at = 0; at < text.size();) {
        if (text[at] != '\'') {
            sql += text[at++];
            continue;
        }
        const size_t start = at;
        std::string quoted = *quoted_text(text, at);
        if (is_marker(quoted)) {
            sql += '?';
            statement.texts.emplace_back();
        } else {
            sql += text.substr(start, at - start);
            statement.texts.emplace_back(std::move(quoted));
        }
    }
    const std::string fault = Database::local().fault(sql);
    by_frame_[parts->frame].push_back(std::move(statement));
    return fault;
}

std::optional<Statements::Call> Statements::find(const std::string& request) const {
    std::optional<QuotedTexts> parts = take_apart(request);
    if (!parts) return std::nullopt;
    const auto found = by_frame_.find(parts->frame);
    if (found == by_frame_.end()) return std::nullopt;
    for (const Statement& statement : found->second) {
        Call call{&statement.sql, {}};
        bool same = true;
        for (size_t i = 0; same && i < statement.texts.size(); i++) {
            if (!statement.texts[i])
                call.values.push_back(parts->texts[i]);
            else
                same = *statement.texts[i] == parts->texts[i];
        }
        if (same) return call;
    }
    return std::nullopt;
}

size_t Statements::size() const {
    size_t count = 0;
    for (const auto& [frame, statements] : by_frame_) count += statements.size();
    return count;
}

}  // namespace server
