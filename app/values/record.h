#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <utility>

#include "app/values/answer_form.h"
#include "app/values/array.h"
#include "app/values/value.h"

namespace app {

struct RecordCell;
struct RecordData;

// The values of one column, by row from 1, as people read them: the markers of stored texts ("Panader~~i~~a")
// are characters again. An absent column, row or value reads as a missing Value.
class Column {
  public:
    Column() = default;
    Value operator[](double row) const;
    int size() const;   // rows
    List list() const;  // the texts, for services that take a list

  private:
    friend class Record;
    Column(std::shared_ptr<const RecordData> data, uint32_t list) : data_(std::move(data)), list_(list) {}
    std::shared_ptr<const RecordData> data_;
    uint32_t list_ = 0;
};

// The rows that the server answered. Copies share them: a record kept under another name stays as it is when
// the next answer comes.
class Record {
  public:
    Record() = default;

    int RECORDCOUNT = 0;
    int FIELDCOUNT = 0;
    struct {
        Column NAME;  // the names of the columns, from 1, as the statement writes them
    } FIELDS;

    // The column of that name, in upper case: record["EMAIL"][1]. Rows without such a column are a fault.
    Column operator[](std::string_view name) const;
    bool has(std::string_view name) const;            // for columns that not every server sends
    bool exists() const { return data_ != nullptr; }  // false until an answer has been read

  private:
    friend struct Answer;
    Record(std::shared_ptr<const RecordData> data, uint32_t root);
    Column column(const RecordCell*) const;
    std::shared_ptr<const RecordData> data_;
    uint32_t root_ = 0;
};

// One row of a record, for reading its columns: row["EMAIL"], row.is("PAID"). A record counts as its first
// row.
//
//     for (const Row row : orders) ...
class Row {
  public:
    Row() = default;
    Row(Record record, double number = 1) : record_(std::move(record)), number_(number) {}
    bool exists() const { return number_ <= record_.RECORDCOUNT; }  // false until the server has told of it
    Value operator[](std::string_view column) const { return record_[column][number_]; }
    bool is(std::string_view column) const { return (*this)[column].text() == "T"; }  // or "F"
    bool has(std::string_view column) const { return record_.has(column); }
    double number() const { return number_; }  // from 1

    // As the iterator of its record, too.
    Row operator*() const { return *this; }
    Row& operator++() { return ++number_, *this; }
    bool operator!=(const Row& other) const { return number_ != other.number_; }

  private:
    Record record_;
    double number_ = 1;
};
inline Row begin(const Record& record) { return {record, 1}; }
inline Row end(const Record& record) { return {record, record.RECORDCOUNT + 1.0}; }

// What the server reports of a statement: a warning or error (true), none (false), or nothing yet (unset).
class Flag {
  public:
    Flag() = default;
    Flag(bool value) : state_(value ? State::yes : State::no) {}
    bool is_set() const { return state_ != State::unset; }
    // Unset is neither true nor false.
    friend bool operator==(Flag flag, bool value) { return flag.state_ == Flag(value).state_; }

  private:
    enum class State { unset, no, yes } state_ = State::unset;
};

// An answer text, read.
struct Answer {
    bool readable = false;
    Record record;
    Flag warning;
    std::string message;

    // Reads the assignments of an answer for the variable of that name. Nothing in it is ever run. Text that
    // holds anything else is not readable, and then the rest of the answer is empty.
    static Answer read(std::shared_ptr<const std::string> text, std::string_view variable);
};

// A response variable: it keeps the last answer under its name, and tells how the request went. Until the
// next answer arrives all of it stays; a failure empties the record, so that old rows never pass for new
// ones.
class Response {
  public:
    explicit Response(std::string name, AnswerForm = answers::no_page);  // of plain texts
    ~Response();
    Response(const Response&) = delete;  // keep a copy of DB_REC instead
    Response& operator=(const Response&) = delete;

    Record DB_REC;
    Flag DB_WARNINGERROR;
    std::string DB_WARNINGERRORMESSAGE;

    // Of its first row: most answers have one.
    Value operator[](std::string_view column) const { return Row(DB_REC)[column]; }
    bool is(std::string_view column) const { return Row(DB_REC).is(column); }

    // All false before the first answer.
    bool found() const { return outcome_ == Outcome::answered && DB_REC.RECORDCOUNT > 0; }
    bool none() const { return outcome_ == Outcome::answered && DB_REC.RECORDCOUNT == 0; }
    bool done() const { return outcome_ == Outcome::answered; }  // for writes: the server has done it
    // No answer, an answer that can't be read, or a statement that the server refused.
    bool failed() const { return outcome_ == Outcome::failed; }

    // The answer text, or "Network error:" and the reason; "" before the first answer. An answer text may be
    // kept on the device and read again later.
    const std::string& text() const { return *text_; }
    operator const std::string&() const { return *text_; }
    friend bool operator==(const Response& response, std::string_view text) {
        return *response.text_ == text;
    }
    const std::string& name() const { return name_; }

    // For services that know better than their callers which form the answers have.
    void expect(AnswerForm form) { form_ = form; }
    void clear();                        // as before the first answer
    static void clear_all();             // those of the whole app
    bool read_answer(std::string text);  // of a query; false, and failed(), when it can't be read
    // Of an endpoint that answers plain text: no record. What stands around the text, such as the end of its
    // line, is no part of it. failed() when it hasn't the form of this one's answers.
    void take_reply(const std::string& reply);
    void fail(const std::string& reason);
    std::weak_ptr<Response> while_it_lives() const { return self_; }

  private:
    void reset(std::string text);

    enum class Outcome { nothing, answered, failed } outcome_ = Outcome::nothing;
    std::string name_;
    AnswerForm form_;
    std::shared_ptr<const std::string> text_;
    std::shared_ptr<Response> self_;  // owns nothing: it tells late answers that the variable still exists
};

}  // namespace app
