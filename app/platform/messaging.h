#pragma once
#include <functional>
#include <string>

#include "app/platform/query.h"

namespace app {

// Keys of the outside services and the language of the server's texts; all come with the settings.
extern std::string _Clickatell_SMS_Key, _Google_Cloud_Key, _Base_Language_Code;

// What every e-mail carries before its own values; comes with the settings.
extern Parameters _Email_Parameters;

// Gateways and the e-mail endpoint answer as they like, also with a page: a message is sent once any answer
// with a good status has come that doesn't say "error ...". A hotel's would do, too: where it matters that a
// message went out, ask our own server just before or after.

// Sends the e-mail of that purpose. Its values fill the template in their order.
void _Send_Email(const std::string& purpose, const std::string& recipient, const Parameters& values,
                 Response&, std::function<void()> on_sent = {});
void _Send_Email(const std::string& purpose, const std::string& recipient, const Parameters& values);

// Sends a template message: `system` and `name` are the two settings of its event. The number may be written
// with blanks and "+". on_sent runs in any case; ask the response variable whether it failed.
void _Send_Whatsapp(const std::string& system, const std::string& phone, const std::string& name,
                    const std::string& header, const std::string& p1, const std::string& p2,
                    const std::string& p3, const std::string& p4, Response&,
                    std::function<void()> on_sent = {});
// A notice with up to three texts, whose fate nobody waits for.
void _Send_Whatsapp(const std::string& system, const std::string& phone, const std::string& name,
                    const std::string& p1, const std::string& p2 = "", const std::string& p3 = "");

// The two halves of the above, for what is sent later: a template message as the gateway takes it, and
// sending one. It has a number, so that the gateway knows it again when it comes twice.
std::string template_message(const std::string& system, const std::string& phone, const std::string& name,
                             const List& texts, const std::string& header = "");
void send_to_gateway(const std::string& message, const std::string& key, Response&,
                     std::function<void()> on_sent = {});

// `text` has "+" for each blank.
void _Clickatell_SMS(const std::string& key, const std::string& phone, const std::string& text, Response&,
                     std::function<void()> on_sent = {});

// Tells a user ("User" and the id) by a push notice that a voice note waits.
void _Notification_System_Version_A_Message(const std::string& recipient, const std::string& url,
                                            const std::string& path, const std::string& sound);

// Translates texts and hands them on; "" is the device's language. on_done runs in any case, and what could
// not be translated stays as it was. Each text is asked for once: the device keeps the translations. A `key`
// of the service also holds for later calls; before there is one, that of the settings does.
void _Translate_Google(List texts, const std::string& source, const std::string& target,
                       std::function<void(const List&)> on_done, const std::string& key = "");

// For the chat: from the device's language into that of the platform, or into English where both are the
// same. Hands on the text and its translation.
void _Translate_Text(const std::string& text,
                     std::function<void(const std::string& text, const std::string& translation)> on_done);

// "{name:value}{name:value}": the form that some endpoints want. Values lose their braces, so that none can
// end its pair or begin another.
std::string pairs_text(const Parameters&);

}  // namespace app
