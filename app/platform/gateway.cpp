#include "app/platform/gateway.h"

#include "app/platform/settings.h"
#include "app/values/encoding.h"
#include "app/values/numbers.h"
#include "app/values/text.h"

namespace app {

void signed_request(const std::string& path, const List& fields, Response& response,
                    std::function<void()> on_answer) {
    std::string text;
    for (double i = 1; i <= fields.count(); ++i)
        text += (i > 1 ? "|" : "") + replace_plain(fields[i], "|", " ");  // an address may hold one
    const std::string data = _Enc_base64(text);
    engine::HttpRequest request;
    request.url = _Server_URL + path + "?Hash256=" + _Sha256(data) + "&Data=" + data;  // as it was signed
    request.timeout_seconds = _default_network_timer_secs;
    request_text(std::move(request), response, std::move(on_answer));
}

void charge_card(const CardCharge& charge, Response& response, std::function<void()> on_answer) {
    signed_request(
        "/Process_Card_Payment",
        {_ZelPay_Merchant_Id, charge.customer_token, charge.card_token, _Base_Currency_Initials,
         _Str(_Cents(charge.amount)), "000", "", "000", charge.order_number, "F", charge.description},
        response, std::move(on_answer));
}

bool card_was_charged(const Response& response) {
    const auto says = [&](const char* words) { return _Instr(1, response.text(), words) > 0; };
    return !says("error:") && (says("\"approved\"") || says("\"OK\""));
}

}  // namespace app
