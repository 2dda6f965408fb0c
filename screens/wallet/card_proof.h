#pragma once
#include <functional>

#include "screens/wallet/cards.h"

// How a card is proved to be the user's own.
//
// - A card that is added is charged a small random amount, which only its owner can read at his bank. While
//   payments are a demo, an e-mail tells it.
// - Until he has told that amount in the wallet, the card is listed there and pays nothing (Card::is_valid).
// - The right amount puts the card in front of the others, and the money of the charge into the wallet, once.
// - After ten wrong ones this phone adds and proves no more cards, whoever uses it: that keeps thieves out.
//
// A card that came by direct debit needs none of this: its bank has asked the owner
// (direct_debit_screen.cpp).
namespace app {

// For a card that is about to be added.
double new_test_charge();

// Asks for the amount, has the platform confirm it, and tells the user how it went. Keep the screen locked
// until `on_end` is called.
void prove_card(const Card&, std::function<void(bool is_proved)> on_end);

// True after too many wrong amounts; the user is told so.
bool cards_are_blocked();

}  // namespace app
