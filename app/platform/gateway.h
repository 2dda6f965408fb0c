#pragma once
#include <functional>
#include <string>

#include "app/platform/query.h"
#include "app/values/array.h"

// The platform's card endpoints.
namespace app {

// Sends the fields, in the order that the endpoint wants, with a digest of them. Afterwards ask the response
// variable: a failed request has no text of the endpoint.
void signed_request(const std::string& path, const List& fields, Response&, std::function<void()> on_answer);

struct CardCharge {
    std::string customer_token, card_token;
    double amount = 0;         // in the currency; charged in whole cents
    std::string order_number;  // repeats of a number are charged once
    std::string description;
};
void charge_card(const CardCharge&, Response&, std::function<void()> on_answer);
// The answer says that the charge went through.
bool card_was_charged(const Response&);

}  // namespace app
