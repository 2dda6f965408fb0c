/*
 * Translates between Card and the bracketed text in _User_CCs, and keeps the chosen payment method
 * in two globals. take_cards fills the text, and saved_cards parses it anew on each call. Changes
 * are made by replacing text, so a Card's record must match its entry exactly.
 */
#include "screens/wallet/cards.h"

#include <algorithm>

#include "app/values/build_settings.h"
#include "app/values/encoding.h"
#include "app/values/globals.h"
#include "app/values/numbers.h"
#include "app/values/text.h"
#include "engine/letters.h"

namespace app {

static std::string brand_name(const std::string& code) {
    static const List names{"Visa", "MasterCard", "Amex", "Discover"};
    return _Len(code) == 1 && names.has(_Val(code)) ? names[_Val(code)] : code;
}

static Card read_card(const Tree& fields) {
    // The eighth field holds amount and token with a space between: "12.5 TEST" gives 12.5 and
    // "TEST". The values below are set by position and must follow the order of Card's members.
    const std::string& last = fields[8];
    return {brand_name(fields[1]),
            fields[2],
            _Right(fields[3], 4),
            fields[4],
            fields[5],
            fields[7].value().text() == "T",
            _Val(last),
            _Pick_Value_C(last, 2, " "),
            _Array_to_Brackets(Tree(fields))};
}

bool Card::is_same_as(const Card& other) const {
    return brand == other.brand && engine::in_capitals(holder) == engine::in_capitals(other.holder) &&
           last4 == other.last4 && year == other.year && month == other.month;
}

Array<Card> saved_cards() {
    Array<Card> cards;
    if (UserID == 0) return cards;
    const Tree records = _Brackets_to_Array(_User_CCs);
    for (double i = 1; i <= records.count(); ++i) {
        Card card = read_card(records[i]);
        // Puts back the outer brackets, so that forget_card can find the record in _User_CCs.
        card.record = "[" + card.record + "]";
        cards.add(std::move(card));
    }
    return cards;
}

static std::string deciphered_cards(std::string stored) {
    // A leading bar would make the first item empty, and an empty item ends the loop.
    if (_Left(stored, 1) == "|") stored = _Mid(stored, 2, _Len(stored));
    std::string cards;
    for (double i = 1;; ++i) {
        const std::string item = _Pick_Value_C(stored, i, "|");
        if (item.empty()) return cards;
        cards += _dDen(item, build::card_keys.first, build::card_keys.second);
    }
}

void take_cards(const std::string& stored) { _User_CCs = deciphered_cards(stored); }

static std::string plain(std::string field) {
    for (const char* sign : {"[", "]", "|"}) field = replace_plain(field, sign, "");
    return field;
}

std::string card_record(const NewCard& card) {
    const std::string fields[] = {card.brand,
                                  engine::in_capitals(_Trim(card.holder)),
                                  card.number,
                                  card.year,
                                  card.month,
                                  "000",
                                  card.is_valid ? "T" : "F",
                                  _Str(card.test_charge) + " " + card.token};
    std::string record;
    for (const std::string& field : fields) record += "[" + plain(field) + "]";
    return "[" + record + "]";
}

std::string with_token(const std::string& record, const std::string& token) {
    // Cuts the closing "]]" and appends to the last field: "[12.5 ]]" with "abc" becomes "[12.5
    // abc]]". The record must have been made without a token.
    return _Left(record, _Len(record) - 2) + plain(token) + "]]";
}

std::string enciphered_card(const std::string& record) {
    return _dEnc(record, build::card_keys.first, build::card_keys.second);
}

std::string valid_record(const Card& card) {
    if (card.is_valid) return card.record;
    // Searched from the right, so a holder named "F" isn't taken for the flag. In "[a][F][b]" the
    // flag is 4: four signs are kept, "T" follows, and the rest starts at 6, which gives
    // "[a][T][b]".
    const double flag = _InstrRev(_Len(card.record), card.record, "[F]");
    return _Left(card.record, flag) + "T" + _Mid(card.record, flag + 2, _Len(card.record));
}

void select_method(const Card& card) {
    Selected_Credit_Card = card.method();
    _Credit_Card_Token = card.token;
}

void select_method(const std::string& kind) {
    // The bar lets payment_kind read the kind as the first item, as it does with a card's brand.
    Selected_Credit_Card = kind + "|";
    _Credit_Card_Token = "";
}

std::string payment_kind() {
    const std::string kind = _Pick_Value_C(Selected_Credit_Card, 1, "|");
    return kind == "Cash" || kind == "Wallet" ? kind : "Credit Card";
}

bool selected_card_is_gone() {
    // Without a token no card is selected, so none can be gone.
    if (_Credit_Card_Token.empty()) return false;
    const Array<Card> cards = saved_cards();
    return std::none_of(cards.begin(), cards.end(),
                        [](const Card& card) { return card.token == _Credit_Card_Token; });
}

void forget_card(const Card& card) {
    _User_CCs = replace_plain(_User_CCs, card.record, "");
    // Brand and last digits alone could fit two cards, so the token must match too.
    if (Selected_Credit_Card == card.method() && _Credit_Card_Token == card.token) select_method("Cash");
}

}  // namespace app
