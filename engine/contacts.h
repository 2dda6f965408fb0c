#pragma once
#include <string>
#include <vector>

namespace engine {

struct PhoneNumber {
    std::string type;  // "mobile", "work", "home" or "other"
    std::string number;
};
struct Contact {
    std::string name;
    std::vector<PhoneNumber> numbers;
};

// The contacts of the phone. A desktop has those of the vCard or JSON file named by PHONE_CONTACTS, or those
// of contacts.vcf here.
std::vector<Contact> contacts();

}  // namespace engine
