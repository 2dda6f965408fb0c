#pragma once
#include <string>
#include <string_view>
#include <type_traits>

namespace app {

// A text, a number, true or false, or nothing: a column of an answer, a property, an argument that may be any
// of them. It passes wherever a text is expected; a missing one reads as "" and 0.
class Value {
  public:
    Value() = default;
    Value(std::string text) : text_(std::move(text)), kind_(Kind::text) {}
    Value(std::string_view text) : Value(std::string(text)) {}
    Value(const char* text) : Value(std::string(text)) {}
    template <class Number>
    requires std::is_arithmetic_v<Number> Value(Number number)
        : Value(static_cast<double>(number), std::is_same_v<Number, bool>) {}

    // A whole number digit by digit: an id may be longer than a number can hold.
    static Value whole(std::string digits);

    bool missing() const { return kind_ == Kind::missing; }
    bool is_text() const { return kind_ == Kind::text; }
    // True itself, the text "true", and every number but 0, written as a text or not.
    bool is_true() const;
    // As _Val reads it; true is 1.
    double number() const;
    // A number as _Str writes it; "true" or "false".
    const std::string& text() const { return text_; }
    bool empty() const { return text_.empty(); }
    operator const std::string&() const { return text_; }

    // Equal are values of equal texts. "5.00" and 5 differ as texts: compare numbers with _Val(value) == 5.
    friend bool operator==(const Value& a, const Value& b) { return a.text_ == b.text_; }
    template <class Number>
    requires std::is_arithmetic_v<Number>
    friend bool operator==(const Value&, Number) = delete;

    friend std::string operator+(const Value& a, const Value& b) { return a.text_ + b.text_; }

  private:
    enum class Kind : char { missing, text, number, truth };

    Value(double number, bool is_truth);

    std::string text_;
    double number_ = 0;
    Kind kind_ = Kind::missing;
};

}  // namespace app
