#pragma once
#include <functional>
#include <string>

#include "app/values/array.h"

// The payment cards that the user has saved, and the method with which the next charge is paid.
namespace app {

// The token of a card that was saved where payments are a demo. It pays nothing where cards are charged.
constexpr const char* demo_card = "TEST";

// One card as the platform stores it: eight texts in brackets. The full number and the CVC are in none of
// them.
struct Card {
    std::string brand, holder, last4, year, month;
    bool is_valid = false;   // the user has proved that it is his
    double test_charge = 0;  // what he reads at his bank to do so
    std::string token;       // of the card gateway, or `demo_card`
    std::string record;      // its text in `_User_CCs`

    std::string method() const { return brand + "|" + last4; }
    bool is_same_as(const Card& other) const;  // as printed on it
};

// Those in `_User_CCs`, in their order. A guest has none.
Array<Card> saved_cards();
// Fills `_User_CCs` with the platform's list: enciphered records joined by "|".
void take_cards(const std::string& stored);

struct NewCard {
    std::string brand;  // "1" Visa, "2" MasterCard, "3" Amex, "4" Discover, or a name
    std::string holder, number, year, month;
    bool is_valid = false;
    double test_charge = 0;
    std::string token;  // with_token() adds it where it comes later
};
// What it is stored as; signs that would break the record are left out.
std::string card_record(const NewCard&);
std::string with_token(const std::string& record, const std::string& token);
std::string enciphered_card(const std::string& record);
std::string valid_record(const Card&);  // of a card, once its user has proved that it is his

// `Selected_Credit_Card` and `_Credit_Card_Token`, which every charge reads: a card, or "Cash", "Wallet" ...
void select_method(const Card&);
void select_method(const std::string& kind);
// Lets the user choose in his wallet how he pays. `then` goes on, also where he has left it as it was. The
// other one has the wallet begin with a new card.
void choose_method(std::function<void()> then);
void add_card(std::function<void()> then);
std::string payment_kind();  // of the selected one: "Cash", "Wallet" or, for all others, "Credit Card"
// Another phone of the user may have removed the card. It pays nothing any more, and the server says why.
bool selected_card_is_gone();
// Takes a card out of `_User_CCs`, and the selection back to cash if it was that card.
void forget_card(const Card&);

}  // namespace app
