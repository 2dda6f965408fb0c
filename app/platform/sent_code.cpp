/*
 * Sends one code by phone message, by mail or by both, and reports a single result. Every way has
 * its own response variable, and one shared handler looks at all of them after each answer.
 */
#include "app/platform/sent_code.h"

#include <algorithm>
#include <memory>
#include <vector>

#include "app/platform/brand.h"
#include "app/platform/messaging.h"
#include "app/platform/settings.h"

namespace app {

static Response Resp_Whatsapp{"Resp_Whatsapp"}, Resp_SMS_Sent{"Resp_SMS_Sent"},
    Resp_Code_Mailed{"Resp_Code_Mailed"};

void send_code(const std::string& code, const CodeReceiver& to, std::function<void(bool)> on_end) {
    std::vector<Response*> ways;
    if (!to.phone.empty()) ways.push_back(to.by_template ? &Resp_Whatsapp : &Resp_SMS_Sent);
    if (!to.email.empty()) ways.push_back(&Resp_Code_Mailed);
    // A success left over from an earlier code would otherwise count for this one.
    for (Response* way : ways) way->clear();
    // The handler is copied for each way, so the flag is shared between the copies to let on_end
    // run once.
    const auto answered = [ways, on_end = std::move(on_end), is_told = std::make_shared<bool>(false)] {
        const bool is_sent = std::any_of(ways.begin(), ways.end(), [](Response* way) { return way->done(); });
        const bool is_lost =
            std::all_of(ways.begin(), ways.end(), [](Response* way) { return way->failed(); });
        // If the SMS fails while the mail is still open, nothing is reported yet; the mail then
        // decides. With no way at all any_of is false and all_of true, so on_end hears false.
        if ((is_sent || is_lost) && !std::exchange(*is_told, true)) on_end(is_sent);
    };
    if (ways.empty()) return answered();
    if (!to.phone.empty() && to.by_template)
        _Send_Whatsapp(_W_Notification_Sound_Registration, to.phone, _W_Notification_Sound_Registration_T, "",
                       "Para verificar su cuenta", " ingresa en el App el siguiente codigo " + code, "", "",
                       Resp_Whatsapp, answered);
    else if (!to.phone.empty())
        _Clickatell_SMS(_Clickatell_SMS_Key, to.phone,
                        "Su+Cod+de+verificacion+" + server_name_key() + "+es+" + code, Resp_SMS_Sent,
                        answered);
    // Goes out in addition to a phone message, not in place of it.
    if (!to.email.empty())
        _Send_Email("To Send Phone Verification to the User", to.email,
                    {{"NAME", to.name}, {"CODE", code}, {"MAIL_FOOTER", "Gracias"}}, Resp_Code_Mailed,
                    answered);
}

}  // namespace app
