/*
 * Sends signed requests to the platform's server and sorts the answers to card charges into a few
 * verdicts. charge_card() puts the payment into an ordered list, signed_request() packs and sends
 * it, and read_charge_reply() looks at the words once the answer counts as whole. The response is
 * held by reference until then, so it must outlive the request.
 */
#include "app/platform/gateway.h"

#include <algorithm>

#include "app/values/encoding.h"
#include "app/values/numbers.h"
#include "app/values/text.h"

namespace app {

// The words that count may be in the part that is missing.
static bool is_cut(const std::string& reply) {
    // More braces opened than closed means an early end: {"a":{"b":1} has two against one. A reply
    // without braces passes.
    return reply.empty() ||
           std::count(reply.begin(), reply.end(), '{') > std::count(reply.begin(), reply.end(), '}');
}

void signed_request(const std::string& path, const List& fields, Response& response,
                    std::function<void()> on_answer) {
    std::string text;
    // List counts from 1. Replacing the separator inside a value keeps the fields in their places:
    // "a|b" and "c" become "a b|c".
    for (double i = 1; i <= fields.count(); ++i)
        text += (i > 1 ? "|" : "") + replace_plain(fields[i], "|", " ");  // an address may hold one
    const std::string data = _Enc_base64(text);
    engine::HttpRequest request;
    request.url = _Server_URL + path + "?Hash256=" + _Sha256(data) + "&Data=" + data;  // as it was signed
    request.timeout_seconds = _default_network_timer_secs;
    request_text(std::move(request), response, [&response, on_answer = std::move(on_answer)] {
        // Has to come before on_answer(), so that charge_card() reports `none` and not a verdict
        // from half a reply.
        if (!response.failed() && is_cut(response.text())) response.fail("the answer broke off");
        on_answer();
    });
}

ChargeReply read_charge_reply(const std::string& reply, bool is_watched_for_fraud) {
    const auto says = [&](const char* words) { return _Instr(1, reply, words) > 0; };
    // This text contains "error:" too, so it must be tested before the general rejection below.
    if (says("error: Customer_is_Blocked.")) return ChargeReply::cards_blocked;
    if (is_watched_for_fraud && says("fraude")) return ChargeReply::account_blocked;
    if (says("error:")) return ChargeReply::rejected;
    if (says("\"OK\"") || says("\"approved\"")) return ChargeReply::approved;
    return ChargeReply::not_completed;
}

void charge_card(const CardCharge& charge, Response& response, std::function<void(ChargeReply)> on_reply) {
    const auto answered = [&response, is_watched = charge.is_watched_for_fraud,
                           on_reply = std::move(on_reply)] {
        on_reply(response.failed() ? ChargeReply::none : read_charge_reply(response.text(), is_watched));
    };
    signed_request(
        "/Process_Card_Payment",
        {charge.merchant, charge.customer_token, charge.card_token, charge.currency,
         _Str(_Cents(charge.amount)), "000", "", "000", charge.order_number, "F", charge.description},
        response, answered);
}

}  // namespace app
