#include "app/platform/contacts.h"

#include <algorithm>

#include "app/display/dialogs.h"
#include "app/display/timers.h"
#include "app/values/dictionary.h"
#include "engine/contacts.h"
#include "engine/system.h"

namespace app {
namespace {

constexpr const char* permission = "Contacts";
const std::string granted = "access granted";

Tree numbers_of(const engine::Contact& contact) {
    Tree numbers = Tree::list();
    for (const engine::PhoneNumber& phone : contact.numbers) {
        Tree& number = numbers.add(Tree::fields());
        number.add("type", phone.type);
        number.add("number", phone.number);
    }
    return numbers;
}

Tree all_contacts() {
    Tree list = Tree::list();
    for (const engine::Contact& person : engine::contacts()) {
        Tree& contact = list.add(Tree::fields());
        contact.add("name", person.name);
        contact.add("phoneNumbers", numbers_of(person));
        contact.add("addresses", Tree::list());
        contact.add("emailAddresses", Tree::list());
    }
    return list;
}

}  // namespace

std::string contacts_access() {
    const auto denied = engine::denied_permissions();
    const bool is_denied = std::find(denied.begin(), denied.end(), permission) != denied.end();
    return is_denied ? "access denied" : granted;
}

void ask_for_contacts(std::function<void(const std::string&)> listener) {
    if (contacts_access() == granted) {
        _Timer_Create(0, [listener = std::move(listener)] { listener(granted); });
        return;
    }
    const auto go_on = [listener = std::move(listener)] { listener(contacts_access()); };
    const auto allow = [go_on] {
        engine::grant_permissions({permission});
        go_on();
    };
    ask(_Word("Allow this application to read your contacts?"), {.title = _Word("Contacts Access"),
                                                                 .yes = _Word("Yes"),
                                                                 .on_yes = allow,
                                                                 .no = _Word("No"),
                                                                 .on_left = go_on});
}

void fetch_contacts(std::function<void(const Tree&)> listener) {
    _Timer_Create(0, [listener = std::move(listener)] {
        const std::string access = contacts_access();
        Tree answer = Tree::fields();
        answer.add("name", "contacts");
        answer.add("status", access == granted ? "success" : access);
        answer.add("type", "getContacts");
        answer.add("contacts", access == granted ? all_contacts() : Tree::list());
        listener(answer);
    });
}

}  // namespace app
