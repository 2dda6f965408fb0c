#include "app/values/record.h"

#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "app/values/console.h"
#include "app/values/numbers.h"
#include "app/values/text.h"
#include "app/values/web_text.h"

namespace app {

// A value as it stands in the answer text; nothing is copied before it is read.
struct RecordCell {
    enum class Kind : uint8_t { missing, plain, escaped, table };
    const char* at = nullptr;
    uint32_t size = 0;  // of a table: its place in RecordData::tables
    Kind kind = Kind::missing;
};

namespace {

using Cell = RecordCell;

struct Table {
    std::vector<Cell> list;  // item 1 first
    std::vector<std::pair<std::string, Cell>> named;

    Cell* find(std::string_view name) {
        for (auto& [key, cell] : named)
            if (key == name) return &cell;
        return nullptr;
    }
    const Cell* find(std::string_view name) const { return const_cast<Table*>(this)->find(name); }
};

std::string without_escapes(std::string_view text) {
    std::string plain;
    plain.reserve(text.size());
    auto is_digit = [&](size_t at) { return at < text.size() && text[at] >= '0' && text[at] <= '9'; };
    for (size_t i = 0; i < text.size(); ++i) {
        if (text[i] != '\\' || i + 1 == text.size()) {
            plain += text[i];
        } else if (is_digit(++i)) {
            int byte = 0;
            const size_t end = i + 3;
            while (i < end && is_digit(i)) byte = byte * 10 + (text[i++] - '0');
            plain += static_cast<char>(byte);
            --i;
        } else {
            plain += text[i] == 'n' ? '\n' : text[i];
        }
    }
    return plain;
}

std::string text_of(const Cell& cell) {
    const std::string_view text(cell.at, cell.size);
    return cell.kind == Cell::Kind::escaped ? without_escapes(text) : std::string(text);
}

}  // namespace

struct RecordData {
    std::shared_ptr<const std::string> text;  // the cells point into it
    std::vector<Table> tables;

    const Table* table(const Cell* cell) const {
        return cell && cell->kind == Cell::Kind::table ? &tables[cell->size] : nullptr;
    }
};

namespace {

constexpr int deepest_table = 16;
constexpr int longest_list = 1'000'000;  // for lists with a hole; a list written item by item may be longer

// One pass over the text. Every function answers false, and leaves the rest unread, when the text is not in
// the form it expects.
class Reader {
  public:
    Reader(RecordData& data, std::string_view variable)
        : data_(data), variable_(variable), at_(data.text->data()), end_(at_ + data.text->size()) {}

    std::optional<Cell> record;
    Flag warning;
    std::string message;

    bool read() {
        skip_blanks();
        if (at_ == end_) return false;
        while (at_ != end_) {
            if (!read_assignment()) return false;
            skip_blanks();
            if (at_ != end_ && *at_ == ';') ++at_;
            skip_blanks();
        }
        return true;
    }

  private:
    struct Key {
        std::string name;
        int index = 0;  // 0: the name counts
    };

    void skip_blanks() {
        while (at_ != end_ && (*at_ == ' ' || *at_ == '\t')) ++at_;
    }

    bool accept(char wanted) {
        skip_blanks();
        if (at_ == end_ || *at_ != wanted) return false;
        ++at_;
        return true;
    }

    bool accept_word(std::string_view word) {
        if (std::string_view(at_, end_ - at_).substr(0, word.size()) != word) return false;
        at_ += word.size();
        return true;
    }

    static bool is_digit(char c) { return c >= '0' && c <= '9'; }
    static bool begins_name(char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_'; }

    std::string_view read_name() {
        skip_blanks();
        const char* start = at_;
        if (at_ != end_ && begins_name(*at_))
            while (at_ != end_ && (begins_name(*at_) || is_digit(*at_))) ++at_;
        return {start, static_cast<size_t>(at_ - start)};
    }

    bool read_assignment() {
        const std::string_view target = read_name();
        if (target.substr(0, variable_.size()) != variable_) return false;
        const std::string_view part = target.substr(variable_.size());
        if (part == "_DB_REC") return read_record();
        if (!accept('=')) return false;
        skip_blanks();
        if (part == "_DB_WARNINGERROR") return read_flag();
        if (part == "_DB_WARNINGERRORMESSAGE") return read_message();
        return false;
    }

    bool read_flag() {
        if (accept_word("true")) {
            warning = true;
        } else if (accept_word("false")) {
            warning = false;
        } else if (accept_word("nil")) {
            warning = Flag();
        } else {
            return false;
        }
        return true;
    }

    bool read_message() {
        Cell cell;
        if (accept_word("nil")) {
            message.clear();
            return true;
        }
        if (!read_quoted(cell)) return false;
        message = text_of(cell);
        return true;
    }

    bool read_record() {
        std::vector<Key> path;
        Key key;
        for (;;) {
            if (accept('.')) {
                key = {std::string(read_name()), 0};
                if (key.name.empty()) return false;
            } else if (!accept('[')) {
                break;
            } else if (!read_key(key)) {
                return false;
            }
            path.push_back(std::move(key));
        }
        Cell value;
        if (!accept('=') || !read_value(value, 0)) return false;
        if (!path.empty()) return set_member(path, value);
        record = value;
        return value.kind == Cell::Kind::table;
    }

    bool set_member(const std::vector<Key>& path, const Cell& value) {
        if (!record) record = new_table({});
        uint32_t table = record->size;
        for (size_t i = 0; i + 1 < path.size(); ++i) {
            Cell member = get(data_.tables[table], path[i]);
            if (member.kind == Cell::Kind::missing) {
                member = new_table({});
                if (!set(data_.tables[table], path[i], member)) return false;
            }
            if (member.kind != Cell::Kind::table) return false;
            table = member.size;
        }
        return set(data_.tables[table], path.back(), value);
    }

    static Cell get(const Table& table, const Key& key) {
        if (key.index > 0)
            return static_cast<size_t>(key.index) <= table.list.size() ? table.list[key.index - 1] : Cell();
        const Cell* found = table.find(key.name);
        return found ? *found : Cell();
    }

    static bool set(Table& table, const Key& key, const Cell& value) {
        if (key.index > longest_list) return false;
        if (key.index > 0) {
            if (static_cast<size_t>(key.index) > table.list.size()) table.list.resize(key.index);
            table.list[key.index - 1] = value;
        } else if (Cell* found = table.find(key.name)) {
            *found = value;
        } else {
            table.named.emplace_back(key.name, value);
        }
        return true;
    }

    Cell new_table(Table table) {
        data_.tables.push_back(std::move(table));
        return {nullptr, static_cast<uint32_t>(data_.tables.size() - 1), Cell::Kind::table};
    }

    // What stands between "[" and "]", the closing one included.
    bool read_key(Key& key) {
        skip_blanks();
        Cell cell;
        if (at_ != end_ && *at_ == '"') {
            if (!read_quoted(cell)) return false;
            key = {text_of(cell), 0};
            return accept(']');
        }
        int index = 0;
        const char* start = at_;
        for (; at_ != end_ && is_digit(*at_); ++at_)
            if (index <= longest_list) index = index * 10 + (*at_ - '0');
        key = {"", index};
        return at_ != start && index > 0 && accept(']');
    }

    bool read_quoted(Cell& cell) {
        if (at_ == end_ || *at_ != '"') return false;
        const char* start = ++at_;
        cell.kind = Cell::Kind::plain;
        for (; at_ != end_; ++at_) {
            if (*at_ == '"') {
                cell.at = start;
                cell.size = static_cast<uint32_t>(at_++ - start);
                return true;
            }
            if (*at_ != '\\') continue;
            cell.kind = Cell::Kind::escaped;
            if (++at_ == end_) return false;
        }
        return false;
    }

    bool read_digits() {
        const char* start = at_;
        while (at_ != end_ && is_digit(*at_)) ++at_;
        return at_ != start;
    }

    bool read_number(Cell& cell) {
        const char* start = at_;
        if (*at_ == '-') ++at_;
        if (!read_digits()) return false;
        if (at_ != end_ && *at_ == '.') {
            ++at_;
            if (!read_digits()) return false;
        }
        if (at_ != end_ && (*at_ == 'e' || *at_ == 'E')) {
            const char* exponent = at_++;
            if (at_ != end_ && (*at_ == '-' || *at_ == '+')) ++at_;
            if (!read_digits()) at_ = exponent;  // the "e" begins the next name
        }
        cell = {start, static_cast<uint32_t>(at_ - start), Cell::Kind::plain};
        return true;
    }

    bool read_value(Cell& cell, int depth) {
        skip_blanks();
        if (at_ == end_) return false;
        const char* start = at_;
        if (*at_ == '"') return read_quoted(cell);
        if (*at_ == '{') return read_table(cell, depth + 1);
        if (*at_ == '-' || is_digit(*at_)) return read_number(cell);
        if (accept_word("nil")) {
            cell = Cell();
            return true;
        }
        if (!accept_word("true") && !accept_word("false")) return false;
        cell = {start, static_cast<uint32_t>(at_ - start), Cell::Kind::plain};
        return true;
    }

    bool read_table(Cell& cell, int depth) {
        if (depth > deepest_table) return false;
        ++at_;
        Table table;
        if (!data_.tables.empty())
            table.list.reserve(data_.tables.back().list.size());  // columns are equally long
        size_t position = 0;
        while (!accept('}')) {
            if (!read_item(table, position, depth)) return false;
            if (accept(',') || accept(';')) continue;
            if (!accept('}')) return false;
            break;
        }
        cell = new_table(std::move(table));
        return true;
    }

    bool read_item(Table& table, size_t& position, int depth) {
        Cell value;
        if (at_ == end_) return false;
        if (*at_ == '[') {
            ++at_;
            Key key;
            return read_key(key) && accept('=') && read_value(value, depth) && set(table, key, value);
        }
        if (begins_name(*at_)) {
            const char* start = at_;
            const std::string_view name = read_name();
            if (accept('=')) return read_value(value, depth) && set(table, {std::string(name), 0}, value);
            at_ = start;  // the word true, false or nil
        }
        if (!read_value(value, depth)) return false;
        if (position++ == table.list.size()) {
            table.list.push_back(value);
        } else {
            table.list[position - 1] = value;
        }
        return true;
    }

    RecordData& data_;
    std::string_view variable_;
    const char* at_;
    const char* end_;
};

}  // namespace

Value Column::operator[](double row) const {
    if (!data_ || !(row >= 1)) return {};
    const std::vector<Cell>& list = data_->tables[list_].list;
    if (row >= static_cast<double>(list.size()) + 1) return {};
    const Cell& cell = list[static_cast<size_t>(row) - 1];
    if (cell.kind == Cell::Kind::missing || cell.kind == Cell::Kind::table) return {};
    return _auto_form_from_web_data(text_of(cell));
}

int Column::size() const { return data_ ? static_cast<int>(data_->tables[list_].list.size()) : 0; }

List Column::list() const {
    List texts;
    for (int row = 1; row <= size(); ++row) texts.add((*this)[row]);
    return texts;
}

Record::Record(std::shared_ptr<const RecordData> data, uint32_t root) : data_(std::move(data)), root_(root) {
    const Table& record = data_->tables[root_];
    auto count = [&](const char* name) {
        const Cell* cell = record.find(name);
        return cell && cell->kind != Cell::Kind::table ? static_cast<int>(_Val(text_of(*cell))) : 0;
    };
    RECORDCOUNT = count("RECORDCOUNT");
    FIELDCOUNT = count("FIELDCOUNT");
    if (const Table* fields = data_->table(record.find("FIELDS"))) FIELDS.NAME = column(fields->find("NAME"));
}

Column Record::column(const RecordCell* cell) const {
    return data_->table(cell) ? Column(data_, cell->size) : Column();
}

Column Record::operator[](std::string_view name) const {
    if (has(name)) return column(data_->tables[root_].find(name));
    if (RECORDCOUNT > 0) print_fault("an answer has no column ", name);
    return {};
}

bool Record::has(std::string_view name) const { return data_ && data_->tables[root_].find(name); }

Answer Answer::read(std::shared_ptr<const std::string> text, std::string_view variable) {
    auto data = std::make_shared<RecordData>();
    data->text = std::move(text);
    Reader reader(*data, variable);
    Answer answer;
    answer.readable = reader.read();
    if (!answer.readable) return answer;
    answer.warning = reader.warning;
    answer.message = std::move(reader.message);
    if (reader.record) answer.record = Record(std::move(data), reader.record->size);
    return answer;
}

static std::set<Response*>& all_responses() {
    static std::set<Response*> all;
    return all;
}

Response::Response(std::string name, AnswerForm form)
    : name_(_Trim(name)), form_(form), text_(std::make_shared<std::string>()), self_(this, [](Response*) {}) {
    all_responses().insert(this);
}

Response::~Response() { all_responses().erase(this); }

void Response::reset(std::string text) {
    text_ = std::make_shared<const std::string>(std::move(text));
    DB_REC = Record();
    DB_WARNINGERROR = Flag();
    DB_WARNINGERRORMESSAGE.clear();
    outcome_ = Outcome::nothing;
}

void Response::clear() { reset(""); }

void Response::clear_all() {
    for (Response* response : all_responses()) response->clear();
}

bool Response::read_answer(std::string text) {
    reset(std::move(text));
    Answer answer = Answer::read(text_, name_);
    if (!answer.readable) {
        fail("the answer can't be read");
        return false;
    }
    DB_WARNINGERROR = answer.warning;
    DB_WARNINGERRORMESSAGE = std::move(answer.message);
    const bool refused = DB_WARNINGERROR == true;
    if (!refused) DB_REC = std::move(answer.record);
    outcome_ = refused ? Outcome::failed : Outcome::answered;
    return true;
}

// Servers end their texts with a line, and some begin them with the mark of their encoding.
static std::string without_surroundings(const std::string& reply) {
    constexpr const char* around = " \t\r\n\xEF\xBB\xBF";
    const size_t first = reply.find_first_not_of(around);
    return first == reply.npos ? "" : reply.substr(first, reply.find_last_not_of(around) - first + 1);
}

void Response::take_reply(const std::string& reply) {
    std::string text = without_surroundings(reply);
    if (!form_(text)) return fail("the answer comes from somebody else");
    reset(std::move(text));
    outcome_ = Outcome::answered;
}

void Response::fail(const std::string& reason) {
    reset("Network error:" + reason);
    outcome_ = Outcome::failed;
}

}  // namespace app
