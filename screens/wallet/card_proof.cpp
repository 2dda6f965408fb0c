/*
 * Makes up the small charge for a new card and later checks it against what the user types.
 * prove_card asks, Confirmar_Tarjeta counts and compares, the platform confirms, and pay() books
 * the proved record; only after that does _User_CCs change. Each step hands on_end to the next.
 * One count on disk, shared by all cards, closes this path at ten.
 */
#include "screens/wallet/card_proof.h"

#include <algorithm>
#include <cmath>

#include "app/display/dialogs.h"
#include "app/display/look.h"
#include "app/platform/query.h"
#include "app/platform/settings.h"
#include "app/values/dictionary.h"
#include "app/values/globals.h"
#include "app/values/numbers.h"
#include "app/values/storage.h"
#include "app/values/text.h"
#include "card_proof.sql.h"
#include "screens/wallet/payments.h"

namespace app {

static Response Resp_Aut_Card{"Resp_Aut_Card"};

using OnEnd = std::function<void(bool is_proved)>;

// ---- the charge

static double random_below(double limit) { return std::fmod(_Val(_Random_Digits(9)), limit); }

// Units and decimals are drawn apart. With limits of 10 and 15 the range is 5, so the units run
// from 10 to 14; a draw of 12 and 5 gives 12.5. The floor of 1 keeps the divisor above zero where
// the limits are equal.
double new_test_charge() {
    const double range = std::max(1.0, _Max_Test_Charge - _Min_Test_Charge);
    const double units = _Int(_Min_Test_Charge + random_below(range));
    return _Val(_Str(units) + "." + _Str(random_below(100)));
}

static bool is_told_by_email(const Card& card) { return card.token == demo_card; }

// ---- wrong amounts

constexpr const char *wrong_charges_name = "Validation_Error", *wrong_charges = "$D_Validation_Error";
static const OfPhone wrong_charges_of_phone{wrong_charges_name};

bool cards_are_blocked() {
    constexpr double most_wrong_charges = 10;
    // A count of 9 still passes, 10 does not.
    if (_Val(_Read_From_Disk(wrong_charges)) < most_wrong_charges) return false;
    _Msgbox("", _Word("Our fraud prevention system has blocked the credit card validation process. To "
                      "continue, you must contact our customer service department at {address}",
                      {{"address", _Server_URL}}));
    return true;
}

// ---- the proof

static void refuse(const OnEnd& on_end, const std::string& text) {
    // The caller hears of the end first, so a screen it has locked can be freed before the message
    // comes.
    on_end(false);
    _Msgbox("", text);
}

static void refuse_proof(const OnEnd& on_end) {
    refuse(on_end, _Word("The activation system failed. Please check with your online banking system and try "
                         "again."));
}

static void Transaction_Confirmation_Amount_Completed(const PaymentEnd& end, const Card& card,
                                                      const OnEnd& on_end) {
    if (end.how == PaymentEnd::How::refused && end.was_asked) return refuse_proof(on_end);
    if (!end.is_done()) {
        on_end(false);
        return tell_payment(end);
    }
    // The list may have been read anew before this answer came.
    const std::string proved = valid_record(card);
    // Takes out both forms of the record, then puts the proved one in front: A, B becomes B, A
    // when B is proved, and a list that already holds the proved B doesn't get it twice.
    _User_CCs = proved + replace_plain(replace_plain(_User_CCs, proved, ""), card.record, "");
    on_end(true);
}

static void Aut_Card_Completed(const Card& card, const OnEnd& on_end) {
    if (Resp_Aut_Card.failed()) {
        on_end(false);
        return network_error({});
    }
    if (_Instr(1, Resp_Aut_Card.text(), "OK") == 0) return refuse_proof(on_end);
    pay({.booking = sql::confirm_card,
         .values = {{"GeoF", _Current_UserPay_Geofence},
                    {"tc", card.brand + " " + card.last4},
                    {"uid", UserID},
                    {"tcam", card.test_charge},
                    {"UCC", card.method()},
                    {"del_card", enciphered_card(card.record)},
                    {"add_card", enciphered_card(valid_record(card))}},
         .about = "proof of " + card.method(),
         .is_charged = true},
        [=](const PaymentEnd& end) { Transaction_Confirmation_Amount_Completed(end, card, on_end); });
}

static void Confirmar_Tarjeta(const Card& card, const std::string& typed, const OnEnd& on_end) {
    // An empty entry ends here and is not counted.
    if (typed.empty()) return on_end(false);
    // Counted as wrong before it is looked at: a full phone would let one try on and on.
    const double before = _Val(_Read_From_Disk(wrong_charges));
    if (!_Save_To_Disk(wrong_charges, before + 1))
        return refuse(on_end, _Word("Your phone's storage is full. Nothing has been charged: please free "
                                    "some space and try again."));
    // The amounts must be equal, with no tolerance. A mismatch leaves the raised count on disk.
    if (typed_amount(typed) != card.test_charge)
        return refuse(on_end, is_told_by_email(card)
                                  ? _Word("The provided code is not correct. Please check with your online "
                                          "banking system and try again. [email]")
                                  : _Word("The provided code is not correct. Please check with your online "
                                          "banking system and try again."));
    // The right amount gives the try back: 3 became 4 and is 3 again. Earlier wrong ones stay
    // counted.
    _Save_To_Disk(wrong_charges, before);
    // The callback holds its own copies of card and on_end, because the answer can come after this
    // call has returned.
    _Plain_Request(
        "/Autenticate_Card_From_App",
        {{"vEmail", replace_plain(_User_Email, "@", "__64__")}, {"vCodigo", _Str(card.test_charge)}},
        Resp_Aut_Card, [=] { Aut_Card_Completed(card, on_end); });
}

void prove_card(const Card& card, OnEnd on_end) {
    if (cards_are_blocked()) return on_end(false);
    _Inputbox(_Word("Validate Credit Card"),
              is_told_by_email(card) ? _Word("Credit Card Validation Amount [email]")
                                     : _Word("Credit Card Validation Amount"),
              {.yes = _Word("OK"),
               .on_yes = [=](const std::string& typed) { Confirmar_Tarjeta(card, _Trim(typed), on_end); },
               .no = ""});
}

}  // namespace app
