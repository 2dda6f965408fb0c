#include "app/values/text.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <vector>

namespace app {

namespace {

// A count or position as a number of bytes between 0 and limit.
size_t bounded(double n, size_t limit) {
    if (!(n > 0)) return 0;
    return n >= static_cast<double>(limit) ? limit : static_cast<size_t>(n);
}

char upper(char c) { return c >= 'a' && c <= 'z' ? static_cast<char>(c - 32) : c; }
char lower(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c; }

template <class Change>
std::string changed(std::string t, Change change) {
    std::transform(t.begin(), t.end(), t.begin(), change);
    return t;
}

// Reads "%" and one of the characters that it protects as that character.
std::string without_escapes(const std::string& t) {
    static const std::string protected_characters = "^$()%.[]*+-?";
    std::string plain;
    for (size_t i = 0; i < t.size(); ++i) {
        const bool escapes =
            t[i] == '%' && i + 1 < t.size() && protected_characters.find(t[i + 1]) != std::string::npos;
        plain += escapes ? t[++i] : t[i];
    }
    return plain;
}

// Calls use(field) for each field until it answers false.
template <class Use>
void each_field(const std::string& t, const std::string& sep, Use use) {
    size_t start = 0;
    while (true) {
        const size_t end = sep.empty() ? std::string::npos : t.find(sep, start);
        if (!use(t.substr(start, end == std::string::npos ? end : end - start)) || end == std::string::npos)
            return;
        start = end + sep.size();
    }
}

// The digits of x with their decimal point in place: "1.5" and 2 are "150".
std::string plain_notation(std::string digits, int exponent) {
    digits.erase(digits.find_last_not_of('0') + 1);
    const int count = static_cast<int>(digits.size());
    if (exponent < 0) return "0." + std::string(-exponent - 1, '0') + digits;
    if (exponent >= count - 1) return digits + std::string(exponent - count + 1, '0');
    return digits.insert(exponent + 1, ".");
}

}  // namespace

double _Len(const std::string& t) { return static_cast<double>(t.size()); }

std::string _Left(const std::string& t, double n) { return t.substr(0, bounded(n, t.size())); }

std::string _Right(const std::string& t, double n) { return t.substr(t.size() - bounded(n, t.size())); }

std::string _Mid(const std::string& t, double start, double n) {
    return t.substr(bounded(start - 1, t.size()), bounded(n, t.size()));
}

double _Instr(double start, const std::string& t, const std::string& sub) {
    const size_t found = t.find(sub, bounded(start - 1, t.size()));
    return found == std::string::npos ? 0 : static_cast<double>(found + 1);
}

double _InstrRev(double start, const std::string& t, const std::string& sub) {
    const size_t end = bounded(start, t.size());
    if (sub.size() > end) return 0;
    const size_t found = t.rfind(sub, end - sub.size());
    return found == std::string::npos ? 0 : static_cast<double>(found + 1);
}

std::string _Trim(const std::string& t) {
    const size_t first = t.find_first_not_of(' ');
    if (first == std::string::npos) return "";
    return t.substr(first, t.find_last_not_of(' ') - first + 1);
}

std::string _Ucase(const std::string& t) { return changed(t, upper); }
std::string _Lcase(const std::string& t) { return changed(t, lower); }

std::string _Chr(double n) {
    return n >= 0 && n < 256 ? std::string(1, static_cast<char>(static_cast<int>(n))) : "";
}

double _Asc(const std::string& t) { return t.empty() ? 0 : static_cast<unsigned char>(t[0]); }

std::string _Space(double n) { return std::string(bounded(n, 1'000'000), ' '); }

std::string _Str(double x) {
    if (!std::isfinite(x) || x == 0) return "0";
    const double all_whole_numbers_are_exact_to = 9007199254740992;
    if (std::trunc(x) == x && std::abs(x) <= all_whole_numbers_are_exact_to)
        return std::to_string(static_cast<long long>(x));

    char written[32];  // "1.2345678901234e-05"
    const auto end =
        std::to_chars(written, written + sizeof written, std::abs(x), std::chars_format::scientific, 13);
    const std::string text(written, end.ptr);
    const size_t e = text.find('e');
    return (x < 0 ? "-" : "") +
           plain_notation(text[0] + text.substr(2, e - 2), std::stoi(text.substr(e + 1)));
}

std::string _Hex(double n) {
    if (!(n >= 0 && n < 18446744073709551616.0)) return "";
    char digits[16];
    const auto end = std::to_chars(digits, digits + sizeof digits, static_cast<unsigned long long>(n), 16);
    return _Ucase(std::string(digits, end.ptr));
}

std::string _Replace(const std::string& t, const std::string& find, const std::string& repl) {
    return replace_plain(t, without_escapes(find), without_escapes(repl));
}

std::string replace_plain(const std::string& t, const std::string& find, const std::string& repl) {
    if (find.empty()) return t;
    std::string result;
    size_t copied = 0;
    for (size_t at = t.find(find); at != std::string::npos; at = t.find(find, copied)) {
        result.append(t, copied, at - copied).append(repl);
        copied = at + find.size();
    }
    return result.append(t, copied);
}

std::string _Pick_Value(const std::string& t, double n) { return _Pick_Value_C(t, n, field_separator); }

std::string _Pick_Value_C(const std::string& t, double n, const std::string& sep) {
    std::string picked;
    double number = 0;
    each_field(t, sep, [&](std::string field) {
        if (++number != n) return true;
        picked = std::move(field);
        return false;
    });
    return picked;
}

List _String_to_Table(const std::string& t, const std::string& sep) {
    List fields;
    if (t.empty()) return fields;
    each_field(t, sep, [&](std::string field) {
        fields.add(std::move(field));
        return true;
    });
    return fields;
}

double _Explode(const std::string& t, const std::string& sep, List& list) {
    list = _String_to_Table(t, sep);
    return list.count();
}

std::string _Decrypt(const std::string& v, const std::string& names, const std::string& codes) {
    const List known = _String_to_Table(names, ",");
    const auto found = std::find(known.begin(), known.end(), v);
    return found == known.end() ? "" : _Pick_Value_C(codes, found - known.begin() + 1, ",");
}

Tree _Brackets_to_Array(const std::string& t, bool numeric) {
    const size_t deepest = 32;  // texts come from outside: a million brackets must not exhaust the stack
    Tree result = Tree::list();
    std::vector<Tree*> open = {&result};
    for (size_t i = 0; i < t.size(); ++i) {
        if (t[i] == ']' && open.size() > 1) open.pop_back();
        if (t[i] != '[') continue;
        if (i + 1 < t.size() && t[i + 1] == '[' && open.size() < deepest) {
            open.push_back(&open.back()->add(Tree::list()));
            continue;
        }
        const size_t end = std::min(t.find(']', i), t.size());
        const std::string value = t.substr(i + 1, end - i - 1);
        open.back()->add(numeric ? Tree(Value(value).number()) : Tree(value));
        i = end;
    }
    return result;
}

std::string _Array_to_Brackets(const Tree& list) {
    std::string text;
    for (const Tree& item : list.items())
        text += "[" + (item.count() > 0 ? _Array_to_Brackets(item) : item.value().text()) + "]";
    return text;
}

std::string _Array_to_Brackets(const List& list) {
    std::string text;
    for (const std::string& value : list) text += "[" + value + "]";
    return text;
}

}  // namespace app
