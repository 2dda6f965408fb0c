/*
 * Finds which known statement a sent SQL text stands for and picks the values out of it.
 * Statements from the files and requests both go through take_apart, so they meet under the same
 * frame however their white space differs; the quoted texts are then compared place by place. A
 * match leads to the stored SQL and a list of values to bind. All adding has to be done before the
 * first find, since a later add may move the SQL that a Call points to.
 */
#include "server/statements.h"

#include <algorithm>
#include <filesystem>

#include "server/database.h"
#include "tools/statement_file.h"

namespace server {

namespace {

bool is_blank(char c) { return c == ' ' || c == '\n' || c == '\r' || c == '\t'; }

// The second "@@" must begin behind the first, so "@@@" is no marker. Signs around it don't
// matter: '%@@name@@%' is one as a whole, and the sent text is bound with its percent signs.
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
            // A doubled quote adds one and steps over the first; the loop steps over the second.
            // So 'it''s' gives it's.
            text += sql[at++];
        } else {
            at++;
            return text;
        }
    }
    return std::nullopt;
}

}  // namespace

// "SELECT A  FROM T WHERE B='x  y' ;" gives the frame "SELECT A FROM T WHERE B=''" and the text "x
// y": white space is folded only outside quotes, and blanks and semicolons at the end are dropped.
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
            // A file that can't be read costs one entry in the list, and the others are still
            // added.
            faults.push_back(error.what());
        }
    }
    return faults;
}

std::string Statements::add(const std::string& text) {
    const std::optional<QuotedTexts> parts = take_apart(text);
    if (!parts) return "a quoted text has no end";
    if (parts->frame.find("@@") != std::string::npos) return "a marker stands outside quotes";
    Statement statement;
    // Nothing in a place means that any sent text fits there; a fixed text must be sent exactly.
    for (const std::string& quoted : parts->texts)
        statement.texts.push_back(is_marker(quoted) ? std::nullopt : std::optional(quoted));
    // Goes through the file's own text again, so that its white space and fixed texts stay in the
    // SQL. The counter runs over fixed texts too, as it is an index into the sent ones: A='x' AND
    // B='@@n@@' gives A='x' AND B=? and the value index 1.
    for (size_t at = 0, quoted = 0; at < text.size();) {
        if (text[at] != '\'') {
            statement.sql += text[at++];
            continue;
        }
        const size_t start = at;
        // There is always a text here, since take_apart has found the end of each one above.
        if (!is_marker(*quoted_text(text, at))) {
            statement.sql += text.substr(start, at - start);
        } else {
            statement.sql += '?';
            statement.values.push_back(quoted);
        }
        ++quoted;
    }
    const std::string fault = Database::local().fault(statement.sql);
    // A statement that the database finds fault with is kept too; the fault is only reported.
    by_frame_[parts->frame].push_back(std::move(statement));
    return fault;
}

std::optional<Statements::Call> Statements::find(const std::string& request) const {
    std::optional<QuotedTexts> parts = take_apart(request);
    if (!parts) return std::nullopt;
    const auto found = by_frame_.find(parts->frame);
    if (found == by_frame_.end()) return std::nullopt;
    // Statements with the same frame are tried in the order they were added, and the first that
    // fits wins.
    for (const Statement& statement : found->second) {
        const auto is_sent = [](const std::optional<std::string>& text, const std::string& sent) {
            return !text || *text == sent;
        };
        // Equal frames hold equally many '' pairs, one for each quoted text, so both lists have
        // the same length.
        if (!std::equal(statement.texts.begin(), statement.texts.end(), parts->texts.begin(), is_sent))
            continue;
        Call call{&statement.sql, {}};
        for (const size_t value : statement.values) call.values.push_back(parts->texts[value]);
        return call;
    }
    return std::nullopt;
}

size_t Statements::size() const {
    size_t count = 0;
    for (const auto& [frame, statements] : by_frame_) count += statements.size();
    return count;
}

}  // namespace server
