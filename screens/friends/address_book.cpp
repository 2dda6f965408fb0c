/*
 * Turns the contacts that the phone hands over as a tree into a list sorted by name, and searches
 * that list. phone_contacts builds it and drops whoever lacks a name or a usable mobile number;
 * phone_contacts_with filters such a list by what the user types and keeps its order. Names are
 * compared in the plain letters of the engine, numbers in the form that plain_number gives them.
 */
#include "screens/friends/address_book.h"

#include <algorithm>

#include "app/platform/runtime.h"
#include "engine/letters.h"

namespace app {

// The first number of type "mobile" that is long enough once it is plain; a shorter one is passed
// over for the next. "" makes phone_contacts leave the person out.
static std::string mobile_number(const Tree& contact) {
    for (const Tree& phone : contact["phoneNumbers"].items()) {
        const std::string number = plain_number(phone["number"]);
        if (phone["type"].value().text() == "mobile" && _Len(number) >= shortest_number) return number;
    }
    return "";
}

std::vector<PhoneContact> phone_contacts(const Tree& answer) {
    std::vector<std::pair<std::string, PhoneContact>> by_name;
    for (const Tree& contact : answer["contacts"].items()) {
        const PhoneContact person{_Trim(contact["name"]), mobile_number(contact)};
        if (person.name.empty() || person.number.empty()) continue;
        // The number in the key puts namesakes in a fixed order.
        by_name.emplace_back(engine::plain_letters(person.name) + field_separator + person.number, person);
    }
    std::sort(by_name.begin(), by_name.end(),
              [](const auto& one, const auto& other) { return one.first < other.first; });
    std::vector<PhoneContact> people;
    for (const auto& [key, person] : by_name) people.push_back(person);
    return people;
}

std::vector<PhoneContact> phone_contacts_with(const std::vector<PhoneContact>& people,
                                              const std::string& text) {
    // With any other character in it the text is looked for in names alone: "Ana 2" finds no
    // number by its 2.
    const bool is_number = text.find_first_not_of("+0123456789 -().") == std::string::npos;
    const std::string letters = engine::plain_letters(_Trim(text)), number = plain_number(text);
    std::vector<PhoneContact> found;
    std::copy_if(people.begin(), people.end(), std::back_inserter(found), [&](const PhoneContact& person) {
        return _Instr(1, engine::plain_letters(person.name), letters) ||
               (is_number && _Instr(1, person.number, number));
    });
    return found;
}

}  // namespace app
