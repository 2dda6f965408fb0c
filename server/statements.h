#pragma once
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

namespace server {

// A statement as a client sends it, taken apart: the text with its quoted texts blanked out and white space
// folded, and the quoted texts in their order, each with its doubled quotes turned back.
struct QuotedTexts {
    std::string frame;
    std::vector<std::string> texts;
};
// Nothing when a quoted text has no end.
std::optional<QuotedTexts> take_apart(const std::string& sql);

// The statements that the app may run: those of the .sql files that it is built from. A request holds a
// statement with values in place of its markers ('@@name@@'). What runs is always the text from the file,
// with the values bound: no value can become a part of a command.
class Statements {
  public:
    struct Call {
        const std::string* sql;  // with ? for each value
        std::vector<std::string> values;
    };

    // Reads all statement files below a folder. Answers what is wrong in them, also against the tables.
    std::vector<std::string> add_folder(const std::string& folder);
    // Answers what is wrong with the text, or "". One with a marker outside quotes is left out.
    std::string add(const std::string& text);
    std::optional<Call> find(const std::string& request) const;
    size_t size() const;

  private:
    struct Statement {
        std::string sql;
        std::vector<std::optional<std::string>> texts;  // of the file; nothing where a value stands
        std::vector<size_t> values;                     // which of the sent texts are bound, in this order
    };
    std::unordered_map<std::string, std::vector<Statement>> by_frame_;
};

}  // namespace server
