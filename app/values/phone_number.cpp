#include "app/values/phone_number.h"

#include "app/values/globals.h"
#include "app/values/text.h"

namespace app {

std::string plain_number(const std::string& typed) {
    std::string number = _Left(_Trim(typed), 1) == "+" ? "+" : "";
    for (const char c : typed)
        if (c >= '0' && c <= '9') number += c;
    return number;
}

std::string without_dialled_plus(const std::string& digits) {
    return _Left(digits, 2) == "00" ? digits.substr(2) : digits;
}

std::string full_number(const std::string& typed) {
    const std::string number = plain_number(typed), digits = _Replace(number, "+", ""),
                      international = without_dialled_plus(digits);
    if (international != digits) return "+" + international;
    if (_Left(number, 1) == "+" || _Len(number) < shortest_number) return number;
    return (_Len(number) == phone_length ? default_country_code : "+") + number;
}

}  // namespace app
