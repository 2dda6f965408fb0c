#include "app/values/value.h"

#include "app/values/numbers.h"
#include "app/values/text.h"

namespace app {

Value::Value(double number, bool is_truth)
    : text_(is_truth ? (number != 0 ? "true" : "false") : _Str(number)),
      number_(number),
      kind_(is_truth ? Kind::truth : Kind::number) {}

Value Value::whole(std::string digits) {
    Value value(_Val(digits), false);
    value.text_ = std::move(digits);
    return value;
}

bool Value::is_true() const { return text_ == "true" || number() != 0; }

double Value::number() const { return kind_ == Kind::text ? _Val(text_) : _Val(number_); }

}  // namespace app
