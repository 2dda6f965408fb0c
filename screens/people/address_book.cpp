/*
 * Brings phone numbers and names into one plain form, and with it makes a sorted list of the
 * phone's contacts that can be searched. phone_contacts builds the list from the phone's answer,
 * and phone_contacts_with picks from it without changing the order. Both rely on the same two
 * helpers, so stored and typed text stay comparable only while both sides pass through them.
 */
#include "address_book.h"

#include <algorithm>

#include "app/runtime.h"

namespace app {

// " +1 (20) 34" becomes "+12034". A plus counts only as the first character after the blanks.
static std::string plain_number(const std::string& typed) {
    std::string number = _Left(_Trim(typed), 1) == "+" ? "+" : "";
    for (const char c : typed)
        if (c >= '0' && c <= '9') number += c;
    return number;
}

std::string full_number(const std::string& typed) {
    const std::string number = plain_number(typed);
    // Too short a number comes back without a prefix, as does an empty one. Of the others, one of
    // exactly phone_length gets the default country code; any other length is taken to include its
    // code and gets only the plus.
    if (_Left(number, 1) == "+" || _Len(number) < shortest_number) return number;
    return (_Len(number) == phone_length ? default_country_code : "+") + number;
}

// For comparing and sorting: small letters without accents, whether these are in one piece with the letter or
// follow it.
static std::string plain_letters(const std::string& text) {
    // Indexed by the low six bits of the byte after 0xC3: "é" is C3 A9, A9 & 63 is 41, and there
    // stands "e". An accent that follows its letter starts with 0xCC and is dropped with both
    // bytes.
    constexpr std::string_view latin = "aaaaaaaceeeeiiiidnooooo ouuuuytsaaaaaaaceeeeiiiidnooooo ouuuuyty";
    std::string plain;
    for (size_t i = 0; i < text.size(); ++i) {
        const auto byte = static_cast<unsigned char>(text[i]);
        const bool is_latin = byte == 0xC3, is_accent = byte == 0xCC;
        if (i + 1 == text.size() || (!is_latin && !is_accent))
            plain += text[i];
        else if (++i; is_latin)
            plain += latin[text[i] & 63];
    }
    return _Lcase(plain);
}

static std::string mobile_number(const Tree& contact) {
    for (const Tree& phone : contact["phoneNumbers"].items()) {
        const std::string number = plain_number(phone["number"]);
        // The first mobile number that is long enough wins. Without one the result is empty, and
        // phone_contacts leaves the person out.
        if (phone["type"].value().text() == "mobile" && _Len(number) >= shortest_number) return number;
    }
    return "";
}

std::vector<PhoneContact> phone_contacts(const Tree& answer) {
    std::vector<std::pair<std::string, PhoneContact>> by_name;
    for (const Tree& contact : answer["contacts"].items()) {
        const PhoneContact person{_Trim(contact["name"]), mobile_number(contact)};
        if (person.name.empty() || person.number.empty()) continue;
        // The number in the key gives people of the same name a fixed order.
        by_name.emplace_back(plain_letters(person.name) + field_separator + person.number, person);
    }
    std::sort(by_name.begin(), by_name.end(),
              [](const auto& one, const auto& other) { return one.first < other.first; });
    std::vector<PhoneContact> people;
    for (const auto& [key, person] : by_name) people.push_back(person);
    return people;
}

std::vector<PhoneContact> phone_contacts_with(const std::vector<PhoneContact>& people,
                                              const std::string& text) {
    // Without this test, "Ana 2" would shrink to "2" and find everyone with a 2 in the number.
    const bool is_number = text.find_first_not_of("+0123456789 -().") == std::string::npos;
    const std::string letters = plain_letters(_Trim(text)), number = plain_number(text);
    std::vector<PhoneContact> found;
    std::copy_if(people.begin(), people.end(), std::back_inserter(found), [&](const PhoneContact& person) {
        return _Instr(1, plain_letters(person.name), letters) ||
               (is_number && _Instr(1, person.number, number));
    });
    return found;
}

}  // namespace app
