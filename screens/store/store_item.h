#pragma once
#include <optional>
#include <string>
#include <vector>

#include "app/values/of_user.h"

// What a store sells, as its customer chooses it: the item, its options and how many of it.
namespace app {

struct ItemOption {
    // As the business wrote it, with its marks: "~" for the default of its group, "*" for a counted one.
    std::string name;
    std::string shown;  // in the user's language, without the marks
    double price = 0, count = 0;

    std::string marks() const { return name.substr(0, name.find_first_not_of("~* ")); }
    bool is_default() const { return marks().find('~') != std::string::npos; }
    bool is_counted() const { return marks().find('*') != std::string::npos; }  // may be chosen several times
    std::string own_name() const;                          // as the business wrote it, without the marks
    bool has_name() const { return !own_name().empty(); }  // a bar too many leaves one that nobody can choose
};

// Options under one title, and the rule for how many of them are chosen.
struct OptionGroup {
    std::string title, shown_title;  // as the business wrote it, and in the user's language
    std::string rule;                // in the user's language
    bool is_mandatory = false;
    double at_most = 0;          // of an optional group;
    double least = 0, most = 0;  // without that limit, these two hold
    std::vector<ItemOption> options;

    bool takes_one() const { return is_mandatory && least == 1 && most == 1; }  // it has radio buttons
    double chosen() const;
    // A touch on an option: the only one of its group is chosen, others are switched on and off.
    void touch(size_t option);
    void add(size_t option, double by);  // to a counted one, within 0 and 99
    std::string complaint() const;       // what is wrong with the choice, in words; "" when it is right
};

struct StoreItem {
    std::string id, business, business_name;
    std::string title, description;          // in the user's language
    std::string own_title, own_description;  // as the business wrote them
    double price = 0;                        // of one without options
    std::string options;                     // as the business wrote them, see option_groups()
    std::vector<OptionGroup> groups;
    double amount = 1;  // 1 to 99
    std::string line;   // of the cart that it is in; "" while it is in none
};

// Reads "[Size|Choose 1|~Small|Large +40][Extras|Choose up to 3|Olives +12]": groups of a title, a rule in
// English or Spanish, and options. The marked default of a group that must have something is chosen.
std::vector<OptionGroup> option_groups(const std::string& options);

// A price as businesses write it: "12,50", "$ 1,250", "40 pesos". Nothing for what may mean another one, such
// as "25o" or "1.250".
std::optional<double> written_price(const std::string& written);
// What an item costs, as the server has it: a text that may mean several prices counts by its first figures.
double price_of(const std::string& stored);

// Of one, with its options.
double Calculate_New_Price(const StoreItem&);

// The groups of a store's items as "[Starters][Salads]", which its owner may also type as a list, one a line
// or between commas. No group is empty unless he has written its brackets.
std::string item_groups(const std::string& typed);

// The store and the item that a customer looks at: the portal chooses them, the screens of both show them.
struct Store {
    std::string id, name, phone;
    std::string place;  // latitude, longitude, address, country, city, zone, state by "|"
    bool is_open = false;
};
inline Store chosen_store;
inline StoreItem chosen_item;
inline const OfUser choice_of_user{chosen_store, chosen_item};

}  // namespace app
