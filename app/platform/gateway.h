#pragma once
#include <functional>
#include <string>

#include "app/platform/query.h"
#include "app/platform/settings.h"
#include "app/values/array.h"

// The platform's card endpoints.
namespace app {

// Sends the fields, in the order that the endpoint wants, with a digest of them. Afterwards ask the response
// variable: without a whole answer of the endpoint it has failed.
void signed_request(const std::string& path, const List& fields, Response&, std::function<void()> on_answer);

struct CardCharge {
    std::string customer_token, card_token;
    double amount = 0;         // in the currency; charged in whole cents
    std::string order_number;  // the platform's server charges one number once; another one may not
    std::string description;
    bool is_watched_for_fraud = false;  // what fills the wallet or buys a ticket
    // As they hold where the payment is agreed on, wherever the phone is by the time that it is sent.
    std::string merchant = _ZelPay_Merchant_Id, currency = _Base_Currency_Initials;
};

enum class ChargeReply {
    none,  // lost, broken off or somebody else's: nobody knows whether the card was charged
    approved,
    cards_blocked,    // of this customer
    account_blocked,  // for fraud
    rejected,
    not_completed  // in words that nobody has agreed on
};

// Charges the card, and tells how the gateway has answered. All who charge one hear it from here.
void charge_card(const CardCharge&, Response&, std::function<void(ChargeReply)> on_reply);
// What a reply says. It may be of any form: the first known words in it decide, wherever they stand.
ChargeReply read_charge_reply(const std::string& reply, bool is_watched_for_fraud);

}  // namespace app
