#include "app/values/numbers.h"

#include <sodium.h>

#include <algorithm>
#include <cctype>
#include <charconv>
#include <cmath>
#include <cstdint>
#include <cstring>
#include <numbers>
#include <vector>

#include "app/values/text.h"
#include "engine/letters.h"

namespace app {

namespace {

const std::string symbols = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz";

// n characters, each drawn from the first `choices` symbols by the system's random source.
std::string random_symbols(int n, uint32_t choices) {
    static const int ready = sodium_init();
    if (ready < 0) std::abort();  // a guessable code is worse than none
    std::string code;
    for (int i = 0; i < n; ++i) code += symbols[randombytes_uniform(choices)];
    return code;
}

Chances& chances() {
    static Chances of_the_app(_Val(_Random_Digits(15)));
    return of_the_app;
}

}  // namespace

double _Val(const std::string& text) {
    const char* at = text.data();
    const char* end = at + text.size();
    while (at < end && (*at == ' ' || *at == '\t' || *at == '\r' || *at == '\n')) ++at;
    const bool negative = at < end && *at == '-';
    if (at < end && (*at == '-' || *at == '+')) ++at;
    if (at == end || !((*at >= '0' && *at <= '9') || *at == '.')) return 0;
    double number = 0;  // stays so for what no double can hold
    std::from_chars(at, end, number, std::chars_format::fixed);
    return negative && number != 0 ? -number : number;
}

double _Int(double x) { return std::trunc(x) + 0.0; }  // + 0.0: no negative zero
double _Frac(double x) { return x - std::trunc(x); }
double _Abs(double x) { return std::abs(x); }
double _Mod(double a, double b) { return b == 0 ? 0 : _Val(a - b * std::floor(a / b)); }

double _Sin(double x) { return std::sin(x); }
double _Cos(double x) { return std::cos(x); }
double _Rad(double degrees) { return degrees * std::numbers::pi / 180; }
double _Deg(double radians) { return radians * 180 / std::numbers::pi; }

double _Cents(double amount) {
    const double cents = _Val(amount * 100);
    const double nearest = std::round(cents);
    const double noise = std::max(1e-6, std::abs(cents) * 1e-14);
    return (std::abs(cents - nearest) <= noise ? nearest : std::trunc(cents)) + 0.0;
}

double _Money(double amount) { return _Cents(amount) / 100; }

// ---- amounts as people write them

namespace {

bool is_digit(char c) { return c >= '0' && c <= '9'; }
bool is_letter(char c) { return std::isalpha(static_cast<unsigned char>(c)) || (c & 0x80); }
bool is_point(char c) { return c == '.' || c == ','; }

// A comma may part thousands or stand before the cents. Three digits after the only one are thousands.
bool has_cents(const std::vector<std::string>& groups, const std::string& signs) {
    if (signs.empty() || !is_point(signs.back())) return false;
    if (groups.back().size() != 3) return true;
    return signs.size() > 1 ? signs[signs.size() - 2] != signs.back() : signs == "." || groups.front() == "0";
}

// From its first digit to its last.
std::optional<double> number_of(const std::string& written) {
    std::vector<std::string> groups(1);
    std::string signs;
    for (const char c : written) {
        if (is_digit(c)) {
            groups.back() += c;
        } else if (is_point(c) || c == ' ' || c == '\'') {
            signs += c;
            groups.emplace_back();
        } else {
            return {};
        }
    }
    std::string cents;
    if (has_cents(groups, signs)) {
        cents = groups.back();
        groups.pop_back();
    }
    std::string whole = groups.front();
    if (groups.size() > 1 && whole.size() > 3) return {};
    for (size_t i = 1; i < groups.size(); ++i) {
        if (groups[i].size() != 3 || signs[i - 1] != signs.front()) return {};
        whole += groups[i];
    }
    return _Val(whole + "." + cents);
}

}  // namespace

std::optional<double> written_amount(const std::string& written) {
    const std::string text = engine::plain_figures(written);
    const auto first = std::find_if(text.begin(), text.end(), is_digit);
    const auto end = std::find_if(text.rbegin(), text.rend(), is_digit).base();
    if (first == text.end()) return {};
    std::string before(text.begin(), first), number(first, end);
    if (!before.empty() && is_point(before.back())) {
        number = "0." + number;
        before.pop_back();
    }
    const auto after = std::find_if_not(end, text.end(), is_point);
    if ((!before.empty() && is_letter(before.back())) || (after != text.end() && is_letter(*after)))
        return {};
    const auto word = std::find_if(before.rbegin(), before.rend(), is_letter);
    const bool is_negative = std::find(before.rbegin(), word, '-') != word;
    const std::optional<double> amount = number_of(number);
    return amount && is_negative ? -*amount : amount;
}

double typed_amount(const std::string& typed) { return _Money(written_amount(typed).value_or(0)); }

static double amount_of(const Value& amount) {
    std::string text = amount;
    if (text.find('$') == text.npos) return amount.number();
    std::erase_if(text, [](char c) { return c == '$' || c == ',' || c == ' '; });
    return _Val(text);
}

std::string _Currency_Format(const Value& amount) {
    const double cents = _Cents(amount_of(amount));
    const std::string plain = _Str(std::abs(cents) / 100);
    const size_t whole_digits = std::min(plain.find('.'), plain.size());
    std::string text = cents < 0 ? "-$" : "$";
    for (size_t i = 0; i < plain.size(); ++i) {
        if (i > 0 && i < whole_digits && (whole_digits - i) % 3 == 0) text += ',';
        text += plain[i];
    }
    return text;
}

Chances::Chances(double seed) {
    seed = _Val(seed) + 0.0;
    std::memcpy(&state_, &seed, sizeof seed);
}

// A generator of our own (SplitMix64): the standard library's distributions differ between devices.
uint64_t Chances::next() {
    uint64_t z = state_ += 0x9E3779B97F4A7C15;
    z = (z ^ (z >> 30)) * 0xBF58476D1CE4E5B9;
    z = (z ^ (z >> 27)) * 0x94D049BB133111EB;
    return z ^ (z >> 31);
}

// Drawn with 14 decimals, so that _Str writes the number in full and never as "1".
double Chances::part() {
    const uint64_t steps = 100'000'000'000'000;
    return static_cast<double>(next() % steps) / static_cast<double>(steps);
}

double Chances::between(double a, double b) {
    if (!(a < b)) return a;
    const uint64_t choices = static_cast<uint64_t>(b - a) + 1;
    const uint64_t uneven_rest = -choices % choices;
    uint64_t drawn = next();
    while (drawn < uneven_rest) drawn = next();
    return a + static_cast<double>(drawn % choices);
}

double _Rnd() { return chances().part(); }
double _Rnd_Between(double a, double b) { return chances().between(a, b); }
void _RandomSeed(double n) { chances() = Chances(n); }

std::string _RandomCod() { return random_symbols(6, 36); }
std::string _Random_Digits(int n) { return random_symbols(n, 10); }
std::string new_order_number() { return random_symbols(28, 36); }

std::string _Rset_Zero(const Value& x, double n) {
    const std::string& text = x.text();
    return _Replace(_Space(n - _Len(text)), " ", "0") + text;
}

std::string _Convert_to_any_base(double n, int base) {
    if (base < 2 || base > 62) return "";
    uint64_t rest = n >= 1 && n < 1e18 ? static_cast<uint64_t>(n) : 0;
    std::string text;
    do text += symbols[rest % base];
    while (rest /= base);
    return {text.rbegin(), text.rend()};
}

double _Convert_from_any_base(const std::string& t, int base) {
    double number = 0;
    for (const char symbol : t) {
        const size_t digit = symbols.find(symbol);
        if (digit >= static_cast<size_t>(base)) return 0;
        number = number * base + static_cast<double>(digit);
    }
    return _Val(number);
}

double _Geo_Distance(double lat1, double lon1, double lat2, double lon2, const std::string&) {
    const double earth_radius = 6371;
    const double across = _Sin(_Rad(lat2 - lat1) / 2), along = _Sin(_Rad(lon2 - lon1) / 2);
    const double h = across * across + _Cos(_Rad(lat1)) * _Cos(_Rad(lat2)) * along * along;
    return 2 * earth_radius * std::asin(std::sqrt(std::min(1.0, h)));
}

double _Distance_Between_Two_Points(double lat1, double lon1, double lat2, double lon2) {
    return std::hypot(lat2 - lat1, lon2 - lon1);
}

double _Angle_Between_Two_Points(double lat1, double lon1, double lat2, double lon2) {
    const double from = _Rad(lat1), to = _Rad(lat2), turn = _Rad(lon2 - lon1);
    const double east = _Sin(turn) * _Cos(to);
    const double north = _Cos(from) * _Sin(to) - _Sin(from) * _Cos(to) * _Cos(turn);
    return _Mod(std::atan2(east, north), 2 * std::numbers::pi);
}

std::pair<double, double> _Center_Between_Two_Points(double lat1, double lon1, double lat2, double lon2) {
    return {(lat1 + lat2) / 2, (lon1 + lon2) / 2};
}

}  // namespace app
